/** How lists of a dataset can be shown. */

type Types = string[] | { active?: { values?: { name: string }[] } };

/** A dataset's own record holds its appearance as a plain record; once it is registered, it may be a map. */
interface Appearance {
  displayTypes?: Types;
  get?(key: string): unknown;
}

/** The types that its author switched on for "web" or "mobile", else those for both. */
export function customModelDisplayTypes(context: 'web' | 'mobile', model: { appearance?: object | null }): string[] {
  const appearance: Appearance = model.appearance ?? {};
  const read = (name: string) =>
    (appearance.get ? appearance.get(name) : appearance[name as keyof Appearance]) as Types | undefined;
  const types = read(`${context}DisplayTypes`) ?? read('displayTypes');
  return Array.isArray(types) ? types : (types?.active?.values?.map(({ name }) => name) ?? []);
}
