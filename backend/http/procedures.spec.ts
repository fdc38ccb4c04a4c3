/*
 * Calls the procedures of the contract with a wrong value in each field whose kind is checked, and
 * expects 400 from all of them. The calls are derived from the shapes, so a new procedure with a
 * shape is covered without a change here.
 */
import { PROCEDURES } from '@contract/all.procedures';
import { PROCEDURE_RULES, type ProcedureName } from '@contract/procedures';
import type { Shape } from '@contract/takes';
import { startTestBackend } from '../testing/test-backend';

it('refuses parameters of another kind before the handler sees them', async () => {
  const backend = await startTestBackend();
  const tables = Object.entries(PROCEDURES as Record<string, { shape?: Shape }>);
  const sent = tables.flatMap(([name, { shape = {} }]) => {
    const fields = Object.entries(shape).filter(([, kind]) => !kind.startsWith('any'));
    // A field of kind "text" gets the number 5, and one of another kind the text "no".
    const params = Object.fromEntries(fields.map(([field, kind]) => [field, /^(text|name|date)\b/.test(kind) ? 5 : 'no']));
    return fields.length ? [{ name, body: PROCEDURE_RULES[name as ProcedureName]?.bareBody ? params : { params } }] : [];
  });
  const answers = await Promise.all(
    sent.map(async ({ name, body }) => [name, (await backend.call('admin', 'POST', `/api/businesslogic/${name}`, body)).status]),
  );
  expect(answers.filter(([, status]) => status !== 400)).toEqual([]);
  // With an empty list, the check above would pass without having tested anything.
  expect(answers.length).toBeGreaterThan(80);
  await backend.stop();
});
