/*
 * Lets a store and its customer change one basket, each through a `BasketSync` with a network
 * switch of its own. Both call the same stored basket, and each accepted change goes to both
 * through `news$`. The switches cut off calls only, so a side that is offline still hears the
 * news.
 */
import { type SharedBasket, type SharedBasketMessage, changeBasket } from '@contract/commerce';
import { Subject } from 'rxjs';
import { BasketSync } from './basket-sync';

const item = (id: string, quantity = 1, shared = false) => ({
  productId: id,
  quantity,
  shared,
  hide: false,
  sku: { id, name: id, sale_price: 100, currency: 'EUR', albums: [], variant_values: [] },
});

it('both change the basket while one has no network: all of it counts, once, and both see the same', async () => {
  let stored: SharedBasket = { revision: 0, basket: [], orders: 0 };
  const seen = new Set<string>();
  const news$ = new Subject<unknown>();
  const side = (net: { isOff: boolean; losesAnswer?: boolean }) => {
    const connected$ = new Subject<void>();
    const call = (name: string, { message }: { message?: SharedBasketMessage }) => {
      if (net.isOff) return Promise.reject(Object.assign(new Error('offline'), { status: 0 }));
      // A change is applied once for each id. If it is sent again, the sender just gets the
      // current basket.
      if (name === 'changeBasket' && message?.id && !seen.has(message.id)) {
        seen.add(message.id);
        stored = { ...stored, revision: stored.revision + 1, basket: changeBasket(stored.basket, message) };
        news$.next(stored);
      }
      // The answer is lost after the change was stored, and only once, as the flag resets itself.
      // Status 0 is no refusal, so an unsent change stays in the queue.
      if (!net.losesAnswer) return Promise.resolve(stored);
      net.losesAnswer = false;
      return Promise.reject(Object.assign(new Error('lost'), { status: 0 }));
    };
    const sync = new BasketSync('visit', { call } as never, { join: () => news$, connected$ } as never, {
      error: () => undefined,
    });
    return { sync, connected$ };
  };
  const nets = [{ isOff: false }, { isOff: false, losesAnswer: false }] satisfies [object, object];
  const [store, customer] = [side(nets[0]), side(nets[1])];
  const quantities = ({ sync }: typeof store) => sync.basket().map(({ sku, quantity }) => [sku.id, quantity]);
  store.sync.send({ type: 'ADD_TO_BASKET', item: item('mug') });
  await vi.waitFor(() => expect(quantities(customer)).toEqual([['mug', 1]]));

  nets[1].isOff = true;
  customer.sync.send({ type: 'QUANTITY_UPDATE', quantityData: { mug: 3 } });
  store.sync.send({ type: 'ADD_TO_BASKET', item: item('lamp', 2) });
  // The 3 shows before any call succeeds, because the basket is computed from the last known one
  // plus the unsent changes.
  expect(quantities(customer)[0]).toEqual(['mug', 3]);
  await vi.waitFor(() => expect(customer.sync.isLate()).toBe(true));
  Object.assign(nets[1], { isOff: false, losesAnswer: true });
  // The first refresh loses the answer to its `getBasket` call, but goes on to deliver the waiting
  // change. The second one reads the basket without a loss.
  customer.connected$.next();
  await new Promise((resolve) => setTimeout(resolve, 20));
  customer.connected$.next();
  const expected = [['mug', 3], ['lamp', 2]]; // prettier-ignore
  await vi.waitFor(() => expect([quantities(store), quantities(customer)]).toEqual([expected, expected]));
  expect(customer.sync.isLate()).toBe(false);
  // Ends the subscriptions and clears a retry timer that may still be running from the offline
  // phase.
  store.sync.stop();
  customer.sync.stop();
});
