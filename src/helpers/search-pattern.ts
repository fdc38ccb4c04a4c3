import { escapeRegExp, plainText } from './text';

/** Letters with the accents that people leave out when they search. */
const ACCENTS: Record<string, string> = {
  a: 'aàáâãäå',
  c: 'cç',
  e: 'eèéêë',
  i: 'iìíîï',
  n: 'nñ',
  o: 'oòóôõö',
  u: 'uùúûü',
  y: 'yýÿ',
  "'": "'’",
};

/** A pattern that finds the text with or without accents, and with either apostrophe. It needs the flag "i". */
export const searchPattern = (text: string): string =>
  escapeRegExp(plainText(text)).replace(/[aceinouy']/g, (letter) => `[${ACCENTS[letter]}]`);
