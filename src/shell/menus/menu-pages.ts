/** Pages that bear different names in the menus of the web and of the phone. */
const ALIKE = [
  ['home', 'managerhome', 'webhome'],
  ['insights', 'mystore', 'managerinsights', 'dashboards'],
  ['documents', 'documentsedit'],
  ['questions', 'questions/collaboration'],
  ['services', 'service'],
];

/** Its own name first. */
export const namesOfPage = (name: string): string[] => [
  name,
  ...(ALIKE.find((names) => names.includes(name)) ?? []).filter((other) => other !== name),
];
