/**
 * The one door for texts from outside that become part of a key on disk: ids, channels, the ends of ranges. Keys are short, and their parts are
 * told apart by control characters, so neither a long text nor one with such characters gets in.
 */
import { invalid } from '../http/errors';

const LONGEST = 200;
const LONGEST_VALUE = 100;
/** Control characters, and halves of characters that stand alone. */
const NOT_PLAIN = /[\p{Cc}\p{Cs}]/u;
const EACH_NOT_PLAIN = /[\p{Cc}\p{Cs}]/gu;

/** Sorts behind every text. */
export const LAST = new Uint8Array([0xff]) as unknown as string;

export const isKey = (text: unknown): text is string =>
  typeof text === 'string' && text !== '' && text.length <= LONGEST && !NOT_PLAIN.test(text);

/** `what` names it in the refusal: "id", "channel". */
export function asKey(text: unknown, what: string): string {
  if (!isKey(text)) throw invalid(`This is no ${what}`);
  return text;
}

/**
 * The text under which an index keeps a value. Long texts that begin alike have the same one, and so have texts that differ only in odd
 * characters.
 */
export function asValue(text: string): string {
  const short = text.length > LONGEST_VALUE ? text.slice(0, LONGEST_VALUE) : text;
  return NOT_PLAIN.test(short) ? short.replace(EACH_NOT_PLAIN, '?') : short;
}
