/** Pages with different names in the menus of web and phone. */
const ALIKE = [
  ['home', 'managerhome', 'webhome'],
  ['insights', 'mystore', 'managerinsights', 'dashboards'],
  ['documents', 'documentsedit'],
  ['questions', 'questions/collaboration'],
  ['services', 'service'],
];

/** All names of a page, with the given one first. */
export const namesOfPage = (name: string): string[] => [
  name,
  ...(ALIKE.find((names) => names.includes(name)) ?? []).filter((other) => other !== name),
];
