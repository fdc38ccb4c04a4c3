/** How lists of a dataset can be shown. */

interface DisplayTypes {
  active?: { values?: { name: string }[] };
}

/** A dataset's own record holds its appearance as a plain record; once it is registered, it is a map. */
interface Appearance {
  displayTypes?: DisplayTypes;
  get?(key: string): unknown;
}

/** The types that its author switched on for "web" or "mobile". */
export function customModelDisplayTypes(context: 'web' | 'mobile', model: { appearance?: object | null }): string[] {
  const appearance: Appearance = model.appearance ?? {};
  const types = appearance.get ? (appearance.get(`${context}DisplayTypes`) as DisplayTypes | undefined) : appearance.displayTypes;
  return types?.active?.values?.map(({ name }) => name) ?? [];
}
