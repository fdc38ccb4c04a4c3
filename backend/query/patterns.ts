/**
 * Regular expressions from outside. Nearly all of them are plain text that somebody has typed, which is searched as it is. The others run
 * on an engine whose time grows only with the length of the text: on the usual one, an expression such as "(a+)+$" would hold up the whole
 * server. That engine knows neither the flag "i" nor look-around and back references: with the flag, pattern and text are made plain here, as
 * for any other search; the others are refused.
 */
import { setFlagsFromString } from 'node:v8';
import { plainText } from '@helpers/plain-text';
import { invalid } from '../http/errors';
import { countTime } from './budget';
import { searchable } from './search';

setFlagsFromString('--enable-experimental-regexp-engine');

const MAX_LENGTH = 500;
/** The most signs of a pattern times letters of a text: the engine takes up to two microseconds for each such pair. */
const MOST_TRIALS = 10_000;

type TextTest = (text: string) => boolean;

export function patternTest(source: string, flags = ''): TextTest {
  if (source.length > MAX_LENGTH) throw invalid('The pattern is too long');
  const ignoreCase = flags.includes('i');
  const kept = flags.replace(/[^ms]/g, '');
  const pattern = ignoreCase ? plainPattern(source) : source;
  const test = plainTest(pattern, kept) ?? linearTest(pattern, kept);
  return ignoreCase ? (text) => test(searchable(text)) : test;
}

/** A pattern for plain texts. Escapes such as "\S" keep theirs, since "\s" means the opposite. */
const plainPattern = (source: string) =>
  source.replace(/\\.|[^\\]+/gs, (part) => (part.startsWith('\\') ? part : plainText(part)));

/** The test for a plain text, in which only the beginning and the end may be marked. */
function plainTest(source: string, flags: string): TextTest | undefined {
  const [, start, escaped, end] = /^(\^?)((?:\\[^\w\s]|[^\\^$.*+?()[\]{}|])*)(\$?)$/.exec(source) ?? [];
  if (escaped === undefined || ((start || end) && flags.includes('m'))) return undefined;
  const searched = escaped.replace(/\\(.)/g, '$1');
  if (start && end) return (text) => text === searched;
  if (start) return (text) => text.startsWith(searched);
  return end ? (text) => text.endsWith(searched) : (text) => text.includes(searched);
}

function linearTest(source: string, flags: string): TextTest {
  // A part that is repeated 16 times counts as if it were written 16 times.
  const repeated = [...source.matchAll(/\{(?:\d+,)?(\d+),?\}/g)].map(([, times]) => Math.max(Number(times), 1));
  const length = repeated.reduce((size, times) => size * times, source.length);
  if (length > MAX_LENGTH) throw invalid('The pattern is too long');
  const pattern = countTime(() => {
    try {
      return new RegExp(source, `l${flags}`);
    } catch {
      throw invalid(`"${source}" is no pattern that can be searched`);
    }
  });
  // Only the beginning of a long text is searched. The sign behind it keeps "$" from taking the cut for the end of the text.
  const longest = Math.floor(MOST_TRIALS / length);
  return (text) => countTime(() => pattern.test(text.length > longest ? `${text.slice(0, longest)}\0` : text));
}
