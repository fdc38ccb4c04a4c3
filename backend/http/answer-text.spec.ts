/*
 * Checks that a long answer leaves in several parts that together are the same JSON.
 */
import { LongText, textOfAnswer } from './answer-text';

it.each(['', 'a'])('A long text that begins with "%s" leaves in parts, and no sign in it is cut in two', async (start) => {
  // Each sign takes two letters, and the 'a' shifts them by one: a cut at a fixed place would
  // split one in either run.
  const said = start + '😀'.repeat(600_000);
  const answer = await textOfAnswer([{ said }]);
  const parts: Buffer[] = [];
  for await (const part of answer as LongText) parts.push(part as Buffer);
  expect(parts.length).toBeGreaterThan(1);
  expect(JSON.parse(Buffer.concat(parts).toString())[0].said === said).toBe(true);
});
