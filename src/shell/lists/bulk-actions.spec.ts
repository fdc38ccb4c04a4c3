import { of } from 'rxjs';
import { BulkActions } from './bulk-actions';

it('changes those who were chosen, also when the first change takes them out of the list’s conditions', async () => {
  const updateAll = vi.fn(() => of({ count: 2 }));
  const list = { beforeUpsertAllFn: ({ role: _, ...others }: object & { role?: string }) => others, refresh: async () => [] };
  const work = { attempt: (act: () => unknown) => act() };
  const chosen = { ids: async () => ['ada', 'bea'], query: async () => ({ where: { role: 'seller' } }) };
  const given = [list, { broker: { updateAll } }, work, {}, {}] as unknown as ConstructorParameters<typeof BulkActions>;
  await new BulkActions(...given).updateAll({ role: 'manager', language: 'fr' }, 'user', chosen as never);
  expect(updateAll).toHaveBeenCalledExactlyOnceWith('user', { where: { _id: { inq: ['ada', 'bea'] } } }, { language: 'fr' });
});
