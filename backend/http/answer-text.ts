/** The text of an answer. Long lists in it are written in bits, so that others are answered in between. */
import { Readable } from 'node:stream';
import { isObject } from '../query/paths';
import { currentShare } from '../work/shares';
import { inTurns, type Work } from '../work/turns';

/** Lists with no more entries than this are written without a rest. */
const FEW = 20;
/** How many letters of a text are changed and packed in one step. */
const PIECE = 256 * 1024;
/** Only lists with records are written in steps: numbers and texts take no time. */
const isList = (value: unknown): value is unknown[] => Array.isArray(value) && value.some(isObject);
/** `most`: a list of no more entries is none. */
const holdsList = (value: unknown, most: number): value is Record<string, unknown> =>
  isObject(value) && Object.values(value).some((member) => isList(member) && member.length > most);
const isInParts = (value: unknown): value is AsyncIterable<unknown[]> => isObject(value) && Symbol.asyncIterator in value;

/** A text of several megabytes. It leaves piece by piece, so that nothing goes through all of it at once. No address is cut in two. */
export class LongText extends Readable {
  /** Changes each piece as it leaves. */
  change = (piece: string): string => piece;
  private readonly share = currentShare();

  /** `length`: how much of it is held. */
  constructor(
    private readonly pieces: Iterator<string, void> | AsyncIterator<string, void>,
    readonly length: number,
  ) {
    super();
  }

  override _read(): void {
    this.share.run(async () => {
      const { done, value } = await this.pieces.next();
      this.push(done ? null : Buffer.from(this.change(value)));
    }).catch((error: Error) => this.destroy(error)); // prettier-ignore
  }
}

/** Gathers a text in pieces of some length. */
class Pieces {
  private made: string[] = [];
  private last = '';
  readonly write = (text: string): void => {
    this.last += text;
    if (this.last.length < PIECE) return;
    this.made.push(...cut(this.last));
    this.last = '';
  };

  get areReady(): boolean {
    return this.made.length > 0;
  }

  /** Those that are ready, or, at the end, all that is left. */
  take(isEnd: boolean): string[] {
    const { made, last } = this;
    this.made = [];
    if (!isEnd || !last) return made;
    this.last = '';
    return [...made, last];
  }
}

/** Before a letter that is neither in an address nor the second half of a sign, such as a smiley: none is cut in two. */
const BETWEEN = /[^\w:/.\-\uDC00-\uDFFF]/g;

/** A record may hold a text of several megabytes. */
function* cut(text: string): Generator<string> {
  let start = 0;
  while (text.length - start > 2 * PIECE) {
    BETWEEN.lastIndex = start + PIECE;
    const end = BETWEEN.exec(text)?.index ?? text.length;
    yield text.slice(start, end);
    start = end;
  }
  yield text.slice(start);
}

/** What is short is written at once. Of the rest, no more is written than is read. */
export async function textOfAnswer(answer: unknown): Promise<string | LongText> {
  if (isInParts(answer)) return new LongText(piecesOf(answer), PIECE);
  const pieces = new Pieces();
  // A page of a few records may be long, too.
  const work = writing(answer ?? null, pieces.write, 0);
  const isWhole = await inTurns(nextPiece(work, pieces));
  return isWhole && !pieces.areReady ? pieces.take(true).join('') : new LongText(piecesLeft(work, pieces), PIECE);
}

/** Writes until a piece is ready. Answers whether nothing is left. */
function* nextPiece(work: Work<void>, pieces: Pieces): Work<boolean> {
  while (!pieces.areReady) {
    if (work.next().done) return true;
    yield;
  }
  return false;
}

async function* piecesLeft(work: Work<void>, pieces: Pieces): AsyncGenerator<string, void> {
  do yield* pieces.take(false);
  while (!(await inTurns(nextPiece(work, pieces))));
  yield* pieces.take(true);
}

/** The text of a list that is read while it leaves. */
async function* piecesOf(parts: AsyncIterable<unknown[]>): AsyncGenerator<string, void> {
  const pieces = new Pieces();
  let before = '[';
  for await (const part of parts) {
    await inTurns(writingEntries(part, pieces.write, before));
    if (part.length) before = ',';
    yield* pieces.take(false);
  }
  pieces.write(before === '[' ? '[]' : ']');
  yield* pieces.take(true);
}

function* writing(value: unknown, write: (text: string) => void, most = FEW): Work<void> {
  if (isList(value)) {
    yield* writingEntries(value, write, '[');
    write(']');
  } else if (holdsList(value, most)) {
    let before = '{';
    for (const [name, member] of Object.entries(value)) {
      if (member === undefined) continue;
      write(`${before}${JSON.stringify(name)}:`);
      yield* writing(member, write);
      before = ',';
    }
    write('}');
  } else {
    const text = JSON.stringify(value) ?? 'null';
    write(text);
    if (text.length > PIECE) yield;
  }
}

function* writingEntries(list: readonly unknown[], write: (text: string) => void, before: string): Work<void> {
  for (const entry of list) {
    write(before);
    yield* writing(entry, write);
    yield;
    before = ',';
  }
}
