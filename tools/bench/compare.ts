/** Measures two things in turn and prints the first as a multiple of the second. Such a ratio is nearly the same on all machines. */

/** Does the work that is timed, or answers a figure of its own, such as a size. */
export type Measured = () => unknown;

export interface CompareOptions {
  /** The greatest ratio that passes; with a greater one the benchmark fails. */
  atMost?: number;
  rounds?: number;
}

export type Compare = typeof compare;

export async function compare(
  name: string,
  measured: Measured,
  reference: Measured,
  { atMost = Infinity, rounds = 9 }: CompareOptions = {},
): Promise<void> {
  const figures: number[] = [];
  const references: number[] = [];
  // The first round only warms up and is not counted.
  for (let round = 0; round <= rounds; round++) {
    figures[round] = await figureOf(measured);
    references[round] = await figureOf(reference);
  }
  const ratio = median(figures.slice(1)) / median(references.slice(1));
  const isGood = ratio <= atMost;
  if (!isGood) process.exitCode = 1;
  const limit = atMost < Infinity ? `, at most ${atMost}` : '';
  console.log(`${isGood ? '✓' : '✗'} ${name}: ${ratio.toPrecision(3)}${limit}`);
}

async function figureOf(measured: Measured): Promise<number> {
  const start = performance.now();
  const answer = await measured();
  return typeof answer === 'number' ? answer : performance.now() - start;
}

const median = (figures: number[]): number => figures.sort((a, b) => a - b)[figures.length >> 1] ?? NaN;
