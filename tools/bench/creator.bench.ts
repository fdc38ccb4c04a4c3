/** How long the form creator takes to open a long form and to add a question, compared with filling in a form. */
import type { Compare } from './compare';
import { openPage } from './page';

export default async function (compare: Compare): Promise<void> {
  const { timed, close } = await openPage('creator', true);
  await compare('The creator with 300 fields, against a form of 200', timed('open'), timed('form'), { atMost: 1, rounds: 5 });
  await timed('form')();
  const answers = [];
  for (let round = 0; round < 7; round++) answers.push(await timed('answer')());
  const answer = answers.sort((a, b) => a - b)[3] ?? 0;
  await timed('open')();
  await compare('A new field, against an answer', timed('add'), () => answer, { atMost: 2 });
  await close();
}
