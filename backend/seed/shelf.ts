/** What lies in the aisles of some stores, and until when. */
import type { EntityBase } from '@contract/wire';
import type { Seed } from '../backend';
import { Dice } from './dice';
import { organisationOf } from './organisation';
import { seed as goods } from './products';
import { daysFrom } from './times';

const STORES = 6;
const AISLES = 5;
/** Every so many products lie in a store; the others are there to be scanned for the first time. */
const STEP = 3;

export const seed: Seed = (context) => {
  const { id, today } = context;
  const { stores, managers, officeGroupId } = organisationOf(context);
  const products = (goods(context)['products'] ?? []).filter((_, number) => number % STEP === 0);
  const productbatch = stores.slice(0, STORES).flatMap((store) =>
    products.map((product, number): EntityBase => {
      const dice = new Dice(`${store._id}/${product._id}`);
      return {
        _id: id('batch', store.number, number),
        aisleRef: id('aisle', store.number, number % AISLES),
        locationRef: store._id,
        userRef: managers.get(store._id)?._id,
        productRef: product._id,
        productTitle: product['title'],
        productReference: product['reference'],
        date: daysFrom(today, Math.round(dice.between(0, 40)), 0),
        isOutOfStock: false,
        inventoryOrder: Math.floor(number / AISLES) + 1,
        _acl: { groups: { r: [store.groupId, officeGroupId], w: [store.groupId] }, creator: null },
        _ect: daysFrom(today, -Math.round(dice.between(1, 20))),
      };
    }),
  );
  return { productbatch };
};
