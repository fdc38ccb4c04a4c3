/**
 * Regular expressions from outside. They run on the engine that needs linear time, since one such as "(a+)+$" would
 * hold up the whole server on the usual one. That engine knows neither the flag "i" nor look-around and back
 * references: letter case is levelled here, the others are refused.
 */
import { setFlagsFromString } from 'node:v8';
import { invalid } from '../errors';

setFlagsFromString('--enable-experimental-regexp-engine');

const MAX_LENGTH = 500;

export function patternTest(source: string, flags = ''): (text: string) => boolean {
  if (source.length > MAX_LENGTH) throw invalid('The pattern is too long');
  const ignoreCase = flags.includes('i');
  const kept = flags.replace(/[^ms]/g, '');
  try {
    const pattern = new RegExp(ignoreCase ? lowerCase(source) : source, `l${kept}`);
    return ignoreCase ? (text) => pattern.test(text.toLowerCase()) : (text) => pattern.test(text);
  } catch {
    throw invalid(`"${source}" is no pattern that can be searched`);
  }
}

/** Escapes such as "\S" keep their case, since they mean the opposite in the other. */
const lowerCase = (source: string) =>
  source.replace(/\\.|[^\\]+/gs, (part) => (part.startsWith('\\') ? part : part.toLowerCase()));
