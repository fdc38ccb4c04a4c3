/** Pages with which some stores and aisles tell people without an account about themselves, and campaigns that these people can see. */
import type { SeedContext } from '../backend';
import { organisationOf, type Store } from './organisation';

export const OPEN_CAMPAIGNS = ['Weekly cold-chain check', 'Opening checklist'];

/** How many stores have such a page. The second one does not show its results. */
const STORES = 3;

export function wordsOfStore(context: SeedContext, store: Store, picture: string) {
  if (store.number >= STORES) return {};
  const manager = organisationOf(context).managers.get(store._id);
  return {
    externalInfo: `<p><img src="${picture}" alt=""></p><h2>Welcome, and look closely</h2>
<p>You buy here, so you may see how we look after it:</p>
<ul><li>each morning, a round before the doors open</li><li>each week, every fridge and its temperature</li></ul>
<p>Something not as it should be? ${manager?.firstName} ${manager?.lastName} and the team are at the till.</p>`,
    externalInfoAfter: `<h3>Until the last day</h3>
<p>What expires tomorrow is marked down by half from 17:00. What is left at closing goes to the food bank.</p>`,
    externalAllowDetail: store.number !== 1,
  };
}

/** The texts by the number of the aisle in its store. */
const AISLES: Record<number, string> = {
  0: '<h2>Cold all the way</h2><p>From the lorry to your basket, nothing here is ever warmer than 4 °C.</p>',
  2: '<h2>Bring the bottles back</h2><p>We take all of them, also those from elsewhere.</p>',
};

export const wordsOfAisle = (store: Store, order: number) =>
  store.number === 0 && AISLES[order] ? { externalInfo: AISLES[order], externalAllowDetail: order === 0 } : {};
