/*
 * Runs updateAll against hand-made stubs to see which query and changes reach the broker, and
 * gives pagesForMany one page to see which questions remain.
 */
import { of } from 'rxjs';
import type { FormPage } from '@forms/engine/form-options';
import { FormFieldType } from '@helpers/field-types';
import { BulkActions, pagesForMany } from './bulk-actions';

it('changes those who were chosen, also when the first change takes them out of the list’s conditions', async () => {
  // Has to emit a value: the update awaits firstValueFrom, which rejects on an empty stream.
  const updateAll = vi.fn(() => of({ count: 2 }));
  // The hook strips role, so of the two entered values only language is sent.
  const list = { beforeUpsertAllFn: ({ role: _, ...others }: object & { role?: string }) => others, refresh: async () => [] };
  const work = { attempt: (act: () => unknown) => act() };
  const chosen = { ids: async () => ['ada', 'bea'], query: async () => ({ where: { role: 'seller' } }) };
  // Choice and records may stay empty, since updateAll reads just the list and the services.
  const given = [list, { broker: { updateAll } }, work, {}, {}] as unknown as ConstructorParameters<typeof BulkActions>;
  await new BulkActions(...given).updateAll({ role: 'manager', language: 'fr' }, 'user', chosen as never);
  expect(updateAll).toHaveBeenCalledExactlyOnceWith('user', { where: { _id: { inq: ['ada', 'bea'] } } }, { language: 'fr' });
});

it('asks for many records only what people enter, and shows no switch as off', () => {
  const { toggle, number, formula } = FormFieldType;
  const items = [
    { name: 'paid', type: toggle },
    { name: 'price', type: number, helpBeneath: 'ONE', helpForMany: 'MANY' },
    { name: 'total', type: formula, formula: 'price * 2' },
    { name: 'copy', type: number, isComputed: true, computationAdvancedMode: 'get' },
    { name: 'proposal', type: number, isComputed: true, computationAdvancedMode: 'get/set' },
  ];
  const [page] = pagesForMany([{ title: 'All', items }] as FormPage[]);
  // Array lengths must match too, so total (a formula) and copy ('get' does not end in 'set') have
  // to be gone, while 'get/set' keeps proposal.
  expect(page.items).toMatchObject([
    { name: 'paid', type: 'selectbuttons', values: [{ _id: true }, { _id: false }] },
    { name: 'price', helpBeneath: 'MANY' },
    { name: 'proposal', isComputed: false },
  ]);
});
