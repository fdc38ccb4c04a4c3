/** How long the rules of a form take after each change of an answer, before anything is drawn, on a simple phone. */
import type { Compare } from './compare';
import { openPage } from './page';

export default async function (compare: Compare): Promise<void> {
  const { timed, close } = await openPage('rules', true);
  await compare('All rules of 200 fields, of 10 ms', timed('rules'), () => 10, { atMost: 1 });
  await compare('10 formulas among them, of 10 ms', timed('formulas'), () => 10, { atMost: 1 });
  await compare('200 answers scored, against their rules', timed('scores'), timed('rules'), { atMost: 2 });
  await close();
}
