/** The text of an answer. Long lists in it are written in bits, so that others are answered in between. */
import { Readable } from 'node:stream';
import { isObject } from '../query/paths';
import { inTurns, type Work } from '../work/turns';

/** Lists with no more entries than this are written without a rest. */
const FEW = 20;
/** How many letters of a text are changed and packed in one step. */
const PIECE = 256 * 1024;
/** Only lists with records are written in steps: numbers and texts take no time. */
const isLong = (value: unknown): value is unknown[] => Array.isArray(value) && value.length > FEW && value.some(isObject);
const holdsLong = (value: unknown): value is Record<string, unknown> => isObject(value) && Object.values(value).some(isLong);

/** A text of several megabytes. It leaves piece by piece, so that nothing goes through all of it at once. No address is cut in two. */
export class LongText extends Readable {
  readonly length: number;
  /** Changes each piece as it leaves. */
  change = (piece: string): string => piece;

  constructor(private readonly pieces: string[]) {
    super();
    this.length = pieces.reduce((sum, { length }) => sum + length, 0);
  }

  override _read(): void {
    const piece = this.pieces.shift();
    this.push(piece === undefined ? null : Buffer.from(this.change(piece)));
  }
}

export async function textOfAnswer(answer: unknown): Promise<string | LongText> {
  const pieces: string[] = [];
  let piece = '';
  const write = (text: string): void => {
    piece += text;
    if (piece.length < PIECE) return;
    pieces.push(piece);
    piece = '';
  };
  await inTurns(writing(answer ?? null, write));
  return pieces.length ? new LongText(piece ? [...pieces, piece] : pieces) : piece;
}

function* writing(value: unknown, write: (text: string) => void): Work<void> {
  if (Array.isArray(value) && value.some(isObject)) {
    let before = '[';
    for (const entry of value) {
      write(before);
      yield* writing(entry, write);
      if (value.length > FEW) yield;
      before = ',';
    }
    write(']');
  } else if (holdsLong(value)) {
    let before = '{';
    for (const [name, member] of Object.entries(value)) {
      if (member === undefined) continue;
      write(`${before}${JSON.stringify(name)}:`);
      yield* writing(member, write);
      before = ',';
    }
    write('}');
  } else write(JSON.stringify(value) ?? 'null');
}
