/*
 * Keeps two transactions busy with endless reads, plays the page being put aside, then checks that
 * the database still takes a write.
 */
import { openDB } from 'idb';
import { endTransactionsWhenLeft } from './left-transactions';

it('A page that Safari puts aside holds no database', async () => {
  vi.spyOn(Navigator.prototype, 'vendor', 'get').mockReturnValue('Apple Computer, Inc.');
  endTransactionsWhenLeft();
  const database = await openDB('left', 1, { upgrade: (made) => void made.createObjectStore('all') });
  const work = async (mode: 'readonly' | 'readwrite'): Promise<void> => {
    const { store, done } = database.transaction('all', mode);
    // The abort also rejects `done`, which would otherwise be an unhandled rejection.
    done.catch(() => undefined);
    // Each read keeps the transaction from completing, so the loop ends only when the abort makes
    // `get` fail.
    for (;;) await store.get('anything');
  };
  const works = Promise.allSettled([work('readonly'), work('readwrite')]);
  dispatchEvent(new PageTransitionEvent('pagehide', { persisted: true }));
  await works;
  await database.put('all', 1, 'written');
  expect(await database.get('all', 'written')).toBe(1);
  database.close();
});
