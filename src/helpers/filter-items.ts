import { plainText } from './plain-text';
import { PERSON_NAMES, wordsOfName } from './text';
import { translateKey } from './texts';

export type FilteredItem = string | object;

export interface ItemSearch {
  /** The fields that are searched; all when missing. */
  fields?: string | string[] | null;
  /** With `false`, records stay that have a field without the text. */
  keepMatches?: boolean;
  /** The values are text keys, whose texts are searched. */
  translateValues?: boolean | null;
  translate?: (key: string) => string;
}

/** The items that contain a text. */
export function filterItems<T extends FilteredItem>(
  items: T[] | null | undefined,
  search: unknown,
  { fields, keepMatches = true, translateValues, translate = translateKey }: ItemSearch = {},
): T[] | undefined {
  if (!search) return items ?? undefined;
  if (!items) return undefined;
  const wanted = typeof search === 'string' ? plainText(search) : null;
  const holds = (value: string): boolean => {
    const text = translateValues ? translate(value.toUpperCase()) : value;
    return wanted !== null && plainText(text).includes(wanted);
  };
  return items.filter((item) => {
    if (typeof item === 'string') return holds(item);
    if (wanted === null) return false;
    const names = fields ? [fields].flat() : Object.keys(item);
    const isIn = (part: readonly string[], test: (value: string) => boolean): boolean =>
      part.some((name) => {
        const value = (item as Record<string, unknown>)[name];
        return typeof value === 'string' && test(value);
      });
    if (isIn(names, (value) => holds(value) === keepMatches)) return true;
    const words = keepMatches ? wordsOfName(names, wanted) : [];
    return words.length > 0 && words.every((word) => isIn(PERSON_NAMES, (value) => plainText(value).includes(word)));
  });
}

type Searchable = string | { title?: unknown; name?: unknown; description?: unknown; value?: unknown };

/** The items that contain the text, in upper or lower case: in the item itself or in its title, name, description or value. */
export function filterItemsByText<Item extends Searchable>(items: readonly Item[] | null | undefined, text: string): Item[] {
  const wanted = plainText(text);
  const holds = (value: unknown): boolean => typeof value === 'string' && plainText(value).includes(wanted);
  const translated = (value: unknown): unknown => (typeof value === 'string' ? translateKey(value) : value);
  return (items ?? []).filter((item) =>
    typeof item === 'string'
      ? holds(item)
      : holds(translated(item.title)) || holds(item.name) || holds(translated(item.description)) || holds(item.value),
  );
}
