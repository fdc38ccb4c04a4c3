/** The text of an answer. Long lists in it are written in bits, so that others are answered in between. */
import { Readable } from 'node:stream';
import { isObject } from '../query/paths';
import { longAnswers } from '../work/heap';
import { currentUsage } from '../work/usage';
import { inTurns, type Work } from '../work/turns';

/** Lists with no more entries than this are written without a rest. */
const FEW = 20;
/** A piece has at least so many letters. */
const PIECE = 256 * 1024;
/** Only lists with records are written in steps: numbers and texts take no time. */
const isList = (value: unknown): value is unknown[] => Array.isArray(value) && value.some(isObject);
/** `most`: a list of no more entries is none. */
const holdsList = (value: unknown, most: number): value is Record<string, unknown> =>
  isObject(value) && Object.values(value).some((member) => isList(member) && member.length > most);
const isInParts = (value: unknown): value is AsyncIterable<unknown[]> => isObject(value) && Symbol.asyncIterator in value;

/** The text of a long list. It leaves piece by piece, cut between entries, so that nothing goes through all of it at once. */
export class LongText extends Readable {
  /** Changes each piece as it leaves. */
  change = (piece: string): string => piece;
  waitsSince = performance.now();
  private readonly usage = currentUsage();

  /** `length`: how much of it is held. */
  constructor(
    private readonly pieces: Iterator<string, void> | AsyncIterator<string, void>,
    readonly length: number,
  ) {
    super();
    longAnswers.add(this);
    this.once('close', () => longAnswers.delete(this));
  }

  override _read(): void {
    this.waitsSince = Infinity;
    this.usage.run(async () => {
      const { done, value } = await this.pieces.next();
      this.waitsSince = performance.now();
      this.push(done ? null : Buffer.from(this.change(value)));
    }).catch((error: Error) => this.destroy(error)); // prettier-ignore
  }
}

/** Gathers a text until it is long enough for a piece. */
class Gathered {
  private text = '';
  readonly write = (text: string): void => {
    this.text += text;
  };

  get isPiece(): boolean {
    return this.text.length >= PIECE;
  }

  take(): string {
    const { text } = this;
    this.text = '';
    return text;
  }
}

/** What is short is written at once. Of the rest, no more is written than is read. */
export async function textOfAnswer(answer: unknown): Promise<string | LongText> {
  if (isInParts(answer)) return new LongText(piecesOf(answer), PIECE);
  const gathered = new Gathered();
  // A page of a few records may be long, too.
  const work = writing(answer ?? null, gathered.write, 0);
  const isWhole = await inTurns(nextPiece(work, gathered));
  return isWhole ? gathered.take() : new LongText(piecesLeft(work, gathered), PIECE);
}

/** Writes until a piece is ready. Answers whether nothing is left. */
function* nextPiece(work: Work<void>, gathered: Gathered): Work<boolean> {
  while (!gathered.isPiece) {
    if (work.next().done) return true;
    yield;
  }
  return false;
}

async function* piecesLeft(work: Work<void>, gathered: Gathered): AsyncGenerator<string, void> {
  do yield gathered.take();
  while (!(await inTurns(nextPiece(work, gathered))));
  yield gathered.take();
}

/** The text of a list that is read while it leaves. */
async function* piecesOf(parts: AsyncIterable<unknown[]>): AsyncGenerator<string, void> {
  const gathered = new Gathered();
  let before = '[';
  for await (const part of parts) {
    await inTurns(writingEntries(part, gathered.write, before));
    if (part.length) before = ',';
    if (gathered.isPiece) yield gathered.take();
  }
  gathered.write(before === '[' ? '[]' : ']');
  yield gathered.take();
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
    write(JSON.stringify(value) ?? 'null');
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
