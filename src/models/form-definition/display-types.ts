/** The ways in which lists can show the records of a dataset. */

type Types = string[] | { active?: { values?: { name: string }[] } };

/** In the stored dataset, the appearance is a plain record. In its registered model, it may be a map. */
interface Appearance {
  displayTypes?: Types;
  get?(key: string): unknown;
}

/** The types that the author has switched on for "web" or "mobile", or else those for both. */
export function customModelDisplayTypes(context: 'web' | 'mobile', model: { appearance?: object | null }): string[] {
  const appearance: Appearance = model.appearance ?? {};
  const read = (name: string) =>
    (appearance.get ? appearance.get(name) : appearance[name as keyof Appearance]) as Types | undefined;
  const types = read(`${context}DisplayTypes`) ?? read('displayTypes');
  return Array.isArray(types) ? types : (types?.active?.values?.map(({ name }) => name) ?? []);
}
