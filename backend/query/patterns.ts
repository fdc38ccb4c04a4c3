/**
 * Regular expressions from outside. Nearly all are a text that somebody has typed, which is looked for as it is. The others run
 * on the engine that needs linear time, since one such as "(a+)+$" would hold up the whole server on the usual one. That engine
 * knows neither the flag "i" nor look-around and back references: letter case is levelled here, the others are refused.
 */
import { setFlagsFromString } from 'node:v8';
import { invalid } from '../errors';
import { spend } from './budget';

setFlagsFromString('--enable-experimental-regexp-engine');

const MAX_LENGTH = 500;
/** That engine takes up to two microseconds for each sign of the pattern and each letter of the text. */
const MOST_TRIALS = 10_000;

type TextTest = (text: string) => boolean;

export function patternTest(source: string, flags = ''): TextTest {
  if (source.length > MAX_LENGTH) throw invalid('The pattern is too long');
  const ignoreCase = flags.includes('i');
  const kept = flags.replace(/[^ms]/g, '');
  const pattern = ignoreCase ? lowerCase(source) : source;
  const test = plainTest(pattern, kept) ?? linearTest(pattern, kept);
  return ignoreCase ? (text) => test(text.toLowerCase()) : test;
}

/** Escapes such as "\S" keep their case, since they mean the opposite in the other. */
const lowerCase = (source: string) =>
  source.replace(/\\.|[^\\]+/gs, (part) => (part.startsWith('\\') ? part : part.toLowerCase()));

/** Of a text in which only the beginning and the end are marked. */
function plainTest(source: string, flags: string): TextTest | undefined {
  const [, start, escaped, end] = /^(\^?)((?:\\[^\w\s]|[^\\^$.*+?()[\]{}|])*)(\$?)$/.exec(source) ?? [];
  if (escaped === undefined || ((start || end) && flags.includes('m'))) return undefined;
  const searched = escaped.replace(/\\(.)/g, '$1');
  if (start && end) return (text) => text === searched;
  if (start) return (text) => text.startsWith(searched);
  return end ? (text) => text.endsWith(searched) : (text) => text.includes(searched);
}

function linearTest(source: string, flags: string): TextTest {
  // What comes 16 times is as long as if it were written so often.
  const repeated = [...source.matchAll(/\{(?:\d+,)?(\d+),?\}/g)].map(([, times]) => Math.max(Number(times), 1));
  const length = repeated.reduce((size, times) => size * times, source.length);
  if (length > MAX_LENGTH) throw invalid('The pattern is too long');
  const pattern = timed(() => {
    try {
      return new RegExp(source, `l${flags}`);
    } catch {
      throw invalid(`"${source}" is no pattern that can be searched`);
    }
  });
  // Of a long text the beginning is searched, whose end is not that of the text.
  const longest = Math.floor(MOST_TRIALS / length);
  return (text) => timed(() => pattern.test(text.length > longest ? `${text.slice(0, longest)}\0` : text));
}

/** Nobody knows before how long such a pattern takes: it is paid by the microsecond. */
function timed<Result>(work: () => Result): Result {
  const start = performance.now();
  const result = work();
  spend((performance.now() - start) * 1000);
  return result;
}
