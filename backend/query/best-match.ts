/** Sorts the results of a text search by how well they fit, unless another order is asked for. */
import { plainText } from '@helpers/plain-text';
import { words } from '@helpers/words';
import { isObject, reader } from './paths';
import { textOf } from './values';

interface Searched {
  read: (row: Record<string, unknown>) => unknown;
  text: string;
}

/** How many letters of a text are searched. Rows with the word further behind come last. */
const BEGINNING = 10_000;
const MOST_SEARCHED = 50;

/** How well a row fits. The fields are named in the order of how well people know a record by them, so the first ones count more. */
export function matchOrder(where: unknown, say = (text: string) => text): ((row: never) => number) | undefined {
  const searched = textsIn(where).slice(0, MOST_SEARCHED);
  if (!searched.length) return undefined;
  return (row) => Math.min(...searched.map((search, place) => rankOf(search, row, say) * searched.length + place));
}

function rankOf({ read, text }: Searched, row: Record<string, unknown>, say: (text: string) => string): number {
  const value = plainText(words(say(textOf(read(row)).slice(0, BEGINNING))));
  const at = value.indexOf(text);
  if (at < 0) return 3;
  if (at === 0) return 0;
  return /[\p{L}\p{N}]/u.test(value.charAt(at - 1)) ? 2 : 1;
}

function textsIn(where: unknown): Searched[] {
  if (!isObject(where)) return [];
  return Object.entries(where).flatMap(([name, condition]) => {
    if (Array.isArray(condition)) return condition.flatMap(textsIn);
    const like = isObject(condition) ? condition['like'] : undefined;
    return typeof like === 'string' && like ? { read: reader(name), text: plainText(like) } : [];
  });
}
