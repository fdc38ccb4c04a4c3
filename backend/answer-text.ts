/** The text of an answer. A long list is written in bits, so that others are answered in between. */
import { inTurns, type Work } from './turns';

/** So many entries are written without a rest. */
const BIT = 100;
const isLong = (value: unknown): value is unknown[] => Array.isArray(value) && value.length > BIT;

export function textOfAnswer(answer: unknown): string | Promise<string> {
  if (isLong(answer)) return inTurns(writing(answer));
  const { data, ...others } = (answer ?? {}) as { data?: unknown };
  if (!isLong(data) || Object.keys(others).length) return JSON.stringify(answer ?? null);
  return inTurns(writing(data)).then((text) => `{"data":${text}}`);
}

function* writing(list: readonly unknown[]): Work<string> {
  const parts: string[] = [];
  for (let at = 0; at < list.length; at += BIT) {
    parts.push(JSON.stringify(list.slice(at, at + BIT)).slice(1, -1));
    yield;
  }
  return `[${parts.join()}]`;
}
