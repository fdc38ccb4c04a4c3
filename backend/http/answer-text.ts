/** The text of an answer. Long lists in it are written in bits, so that others are answered in between. */
import { isObject } from '../query/paths';
import { inTurns, type Work } from '../work/turns';

/** Lists with no more entries than this are written without a rest. */
const FEW = 20;
/** Only lists with records are written in steps: numbers and texts take no time. */
const isLong = (value: unknown): value is unknown[] => Array.isArray(value) && value.length > FEW && value.some(isObject);
const holdsLong = (value: unknown): value is Record<string, unknown> => isObject(value) && Object.values(value).some(isLong);

export const textOfAnswer = (answer: unknown): Promise<string> => inTurns(writing(answer ?? null));

function* writing(value: unknown): Work<string> {
  const parts: string[] = [];
  if (isLong(value)) {
    for (const entry of value) {
      parts.push(isObject(entry) ? yield* writing(entry) : textOf(entry));
      yield;
    }
    return `[${parts.join()}]`;
  }
  if (Array.isArray(value) && value.some(isObject)) {
    for (const entry of value) parts.push(yield* writing(entry));
    return `[${parts.join()}]`;
  }
  if (!holdsLong(value)) return textOf(value);
  for (const [name, member] of Object.entries(value))
    if (member !== undefined) parts.push(`${JSON.stringify(name)}:${yield* writing(member)}`);
  return `{${parts.join()}}`;
}

const textOf = (value: unknown): string => JSON.stringify(value) ?? 'null';
