/** How much a request and a record may hold, found out before anybody works on it. */
import { Refusal } from '../http/errors';

/**
 * The most values in a request of users, and of guests. A form of a thousand questions has half as many, a guest's mission some hundred.
 */
const [MOST_VALUES, MOST_OF_GUESTS] = [100_000, 50_000];
/** The most records in a request: all texts of a form with a thousand questions are half as many. */
const MOST_RECORDS = 5_000;
/** The most that is written, as `sizeOf` counts it. */
const LARGEST = {
  /** The people of a large company stand in one record, and sixty times the longest form of the demo fits in. */
  record: 4_000_000,
  /** All records of a change are changed or none, and nobody else is answered while that happens. */
  change: 100_000_000,
  /** One update may write the same into many records. */
  update: 500_000_000,
};
/** How much each value counts, beside its letters. */
const VALUE = 32;

const [QUOTE, COMMA, LIST, RECORD, ESCAPE] = ['"', ',', '[', '{', '\\'].map((sign) => sign.charCodeAt(0));

/** The most bytes of memory that these values take, and their copies with them. */
const LARGEST_VALUES = 2 * 64 * MOST_VALUES;

/** About how many bytes of memory a JSON text takes when it is read: the three letters of an empty record take twenty times as much. */
export const memoryOf = (bytes: number): number => 4 * bytes + Math.min(40 * bytes, LARGEST_VALUES);

export const tooMuch = (what: string): Refusal => new Refusal(413, 'PayloadTooLarge', `${what} too much at once`);

/** Refuses a request with too many values, before its text is parsed. */
export function checkText(text: string, isGuest: boolean): void {
  const most = isGuest ? MOST_OF_GUESTS : MOST_VALUES;
  if (text.length > most && hasMore(text, most)) throw tooMuch('These values are');
}

export function checkList(body: unknown): void {
  if (Array.isArray(body) && body.length > MOST_RECORDS) throw tooMuch('These records are');
}

/** Whether there are more values in a JSON text. */
function hasMore(text: string, most: number): boolean {
  let count = 0;
  for (let at = 0; at < text.length; at++) {
    const sign = text.charCodeAt(at);
    if (sign === QUOTE) {
      at = endOfText(text, at);
      if (at < 0) return false;
    } else if ((sign === COMMA || sign === LIST || sign === RECORD) && ++count > most) return true;
  }
  return false;
}

function endOfText(text: string, start: number): number {
  let end = start;
  let escapes: number;
  do {
    end = text.indexOf('"', end + 1);
    escapes = 0;
    while (text.charCodeAt(end - 1 - escapes) === ESCAPE) escapes++;
  } while (end >= 0 && escapes % 2);
  return end;
}

export function checkSize(what: keyof typeof LARGEST, size: number): void {
  if (size > LARGEST[what]) throw tooMuch(`This ${what} is`);
}

/** About how many bytes a value takes; what is larger than `most` is not looked at to its end. */
export function sizeOf(whole: unknown, most = Infinity): number {
  const left: unknown[] = [whole];
  let size = 0;
  while (left.length && size <= most) {
    const value = left.pop();
    size += VALUE + (typeof value === 'string' ? value.length : 0);
    if (Array.isArray(value)) for (const part of value) left.push(part);
    else if (typeof value === 'object' && value !== null && !ArrayBuffer.isView(value))
      for (const [name, part] of Object.entries(value)) {
        size += name.length;
        left.push(part);
      }
  }
  return size;
}
