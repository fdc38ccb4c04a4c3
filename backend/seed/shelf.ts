/** Best-before dates of the goods in the aisles of some stores, and how they were dealt with in the last weeks. */
import type { EntityBase } from '@contract/wire';
import type { Seed, SeedContext } from '../backend';
import { stableId } from '../database/ids';
import { Dice } from './dice';
import { type Store, organisationOf } from './organisation';
import { seed as goods } from './products';
import { daysAgo, daysFrom } from './times';

const STORES = 12;
const AISLES = 5;
/** One product out of this many is in no store, so that it can be scanned for the first time. */
const STEP = 4;
/** The history of treated batches goes back so many days. */
const HISTORY = 60;
/** The daily figures of each aisle go back so many days. */
const DAYS = 30;
/** How many days before their date goods are withdrawn or marked down, as it is set for the aisles. */
const [WITHDRAWAL, MARKDOWN] = [1, 3];

export const seed: Seed = (context) => {
  const products = goods(context)['products'] ?? [];
  const [{ catalogRef: food } = {} as EntityBase] = products;
  const stores = organisationOf(context).stores.slice(0, STORES);
  const productbatch = stores.flatMap((store) => {
    const places = new Map<number, number>();
    return products.flatMap((product, number) => {
      if (number % STEP === STEP - 1) return [];
      // Food is in the first aisle, where the work begins; the rest is spread over the others.
      const aisle = product['catalogRef'] === food ? 0 : 1 + (number % (AISLES - 1));
      const place = (places.get(aisle) ?? 0) + 1;
      places.set(aisle, place);
      return batchesOf(context, store, product, { aisle, place, number });
    });
  });
  return { productbatch, productbatchdailydata: stores.flatMap((store) => daysOf(context, store)) };
};

/** For each day, how many batches were due and how many of them were dealt with, as the backend notes it at midnight. */
function daysOf(context: SeedContext, store: Store): EntityBase[] {
  const { id, today } = context;
  const { officeGroupId } = organisationOf(context);
  return Array.from({ length: AISLES - 1 }, (_, aisle) => {
    const aisleRef = id('aisle', store.number, aisle);
    const dice = new Dice(`${aisleRef}/days`);
    return Array.from({ length: DAYS }, (__, at): EntityBase => {
      const date = new Date(today.getFullYear(), today.getMonth(), today.getDate() - at, 0, 0, 0, -1);
      const total = Math.round(dice.between(3, 14));
      const share = date.getDay() ? dice.between(0.6, 1.05) : 0;
      return {
        _id: stableId(aisleRef, 'day', date.getFullYear(), date.getMonth(), date.getDate()),
        aisleRef,
        locationRef: store._id,
        date,
        total,
        treated: Math.min(total, Math.round(total * share)),
        productbatchTotal: total + Math.round(dice.between(8, 14)),
        _acl: { groups: { r: [store.groupId, officeGroupId], w: [] }, creator: null },
        _ect: date,
      };
    });
  }).flat();
}

/** The batch that is on the shelf now, and those before it. */
function batchesOf(
  context: SeedContext,
  store: Store,
  product: EntityBase,
  { aisle, place, number }: Record<'aisle' | 'place' | 'number', number>,
): EntityBase[] {
  const { id, today } = context;
  const { managers, officeGroupId } = organisationOf(context);
  const dice = new Dice(`${store._id}/${product._id}`);
  const shared = {
    aisleRef: id('aisle', store.number, aisle),
    locationRef: store._id,
    userRef: managers.get(store._id)?._id,
    productRef: product._id,
    productTitle: product['title'],
    productReference: product['reference'],
    _acl: { groups: { r: [store.groupId, officeGroupId], w: [] }, creator: null },
    inventoryOrder: place,
  };
  // Most goods expire soon.
  const days = Math.floor(dice.roll() ** 2 * 40);
  const stock =
    place === 10
      ? { date: daysFrom(today, days, 0), isOutOfStock: true, outOfStockInitialDate: daysAgo(today, 4, 10) }
      : { date: place === 7 ? null : daysFrom(today, days, 0), isOutOfStock: false };
  const batches: EntityBase[] = [];
  // In the first aisle, nobody has dealt with anything today.
  let since = Math[aisle ? 'floor' : 'ceil'](dice.between(0, 9));
  batches.push({ _id: id('batch', store.number, number), ...shared, ...stock, _ect: daysAgo(today, since, 8) });
  while (since < HISTORY) {
    const treatedDate = daysAgo(today, since, 8, place);
    const before = since + Math.ceil(dice.between(4, 16));
    // Nobody checks dates on a Sunday.
    if (treatedDate.getDay() !== 0) {
      const isMarkdown = dice.roll() < 0.4;
      const date = daysFrom(today, (isMarkdown ? MARKDOWN : WITHDRAWAL) - since, 0);
      batches.push({
        _id: id('batch', store.number, number, since),
        ...shared,
        date,
        isOutOfStock: false,
        archived: true,
        treatedDate,
        status: isMarkdown ? 'markdown' : 'withdrawal',
        timeSpent: Math.round(dice.between(15, 60)) / 100,
        ...(isMarkdown && { removedCount: 0 }),
        _ect: daysAgo(today, before, 8),
      });
    }
    since = before;
  }
  return batches;
}
