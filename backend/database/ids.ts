/** Record ids: 24 hexadecimal digits that begin with the time, so that ids sort by age. */
import { createHash, randomUUID } from 'node:crypto';

const hex = (value: number, digits: number) => value.toString(16).padStart(digits, '0').slice(-digits);

/** A clock that is set back by less stands still for the ids, so that they stay in order. One that was wrong by more is followed. */
const SMALL_CORRECTION_MS = 60_000;
let lastTime = 0;
let counter = 0;

export function newId(): string {
  const clock = Date.now();
  const now = lastTime - clock < SMALL_CORRECTION_MS ? Math.max(clock, lastTime) : clock;
  counter = now === lastTime ? counter + 1 : 0;
  lastTime = now;
  // The first eight digits of a UUID are random, and drawn in advance: thousands of records come at once.
  return hex(Math.floor(now / 1000), 8) + hex(now % 1000, 3) + hex(counter, 5) + randomUUID().slice(0, 8);
}

/** The same id for the same words, for demo data. */
export function stableId(...words: (string | number)[]): string {
  return createHash('sha256').update(words.join('/')).digest('hex').slice(0, 24);
}

/** The name of a question as the client's forms give it, but the same for the same word. */
export function stableUuid(word: string): string {
  const digits = stableId(word) + stableId(word, 'more');
  return [
    digits.slice(0, 8),
    digits.slice(8, 12),
    `4${digits.slice(13, 16)}`,
    `a${digits.slice(17, 20)}`,
    digits.slice(20, 32),
  ].join('-');
}
