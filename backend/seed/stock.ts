/** Lists of things in the stores that are not for sale: each person adds his own entries. */
import type { EntityBase } from '@contract/wire';
import type { DemoTenant, Seed } from '../backend';
import { organisationOf } from './organisation';
import { daysFrom } from './times';

/**
 * The order counts: a thing stores its state as a position here, so a label printer with 2 is
 * "Broken". The same words are the values of the question, so each stored answer is one of its
 * choices.
 */
const STATES = ['Good', 'Worn', 'Broken'];
/** The form creator names questions after their kind, not after their titles. */
const [THING, COUNT, STATE, PLACE] = ['text', 'number', 'choice_of_one', 'text_0_3'] as const;
/**
 * The union of states has to grow together with STATES, or a fourth state cannot be used.
 */
type Thing = [name: string, count: number, state: 0 | 1 | 2, place: string];

/**
 * The record needs lists for each edition, or it does not compile. The position of a list and of a
 * thing goes into their ids, so add new ones at the end to keep the others as they are.
 */
const LISTS: Record<DemoTenant['edition'], Record<string, Thing[]>> = {
  tolvarin: {
    'Tools and devices': [
      ['Handheld scanner', 3, 0, 'Till 1'],
      ['Ladder, 2 m', 1, 1, 'Storeroom'],
      ['Pallet truck', 1, 0, 'Back door'],
      ['Label printer', 2, 2, 'Office'],
    ],
    'Window and decoration': [
      ['Wooden crates', 14, 0, 'Storeroom'],
      ['String lights', 5, 1, 'Cupboard'],
      ['Slate boards', 4, 0, 'Entrance'],
    ],
  },
  quelm: {
    'Chairs and stages': [
      ['Folding chairs', 38, 0, 'Cellar'],
      ['Reading lamp', 2, 1, 'Stage'],
      ['Microphone', 1, 0, 'Office'],
    ],
  },
};

export const seed: Seed = (context) => {
  const { id, today, tenant } = context;
  const { companyGroupId, officeGroupId, signIns } = organisationOf(context);
  // Forms and entries both count through this one array, which is how id('stock', list) in an
  // entry names the form made from the same title.
  const lists = Object.entries(LISTS[tenant.edition]);
  const field = (name: string, title: string, type: string, more?: object) => ({ name, title, type, ...more });
  const custommodels = lists.map(([title], number) => ({
    _id: id('stock', number),
    title,
    name: `stock${number + 1}`,
    type: 'dataset',
    group: [companyGroupId],
    allowInventory: true,
    syncOffline: true,
    appearance: { title: [THING], description: [COUNT, PLACE], status: [STATE] },
    slides: [
      {
        _id: id('stock', number, 'page'),
        title,
        items: [
          field(THING, 'What is it?', 'text', { required: true }),
          field(COUNT, 'How many?', 'number', { min: 0, required: true }),
          field(STATE, 'In what state?', 'selectbuttons', { values: STATES }),
          field(PLACE, 'Where?', 'text'),
        ],
      },
    ],
    _acl: { groups: { r: [companyGroupId], w: [officeGroupId] }, creator: null },
    _ect: daysFrom(today, -400 - number),
  }));
  // The person is part of the id because both people get the same things: seven things in two
  // lists make 14 entries for tolvarin, and three make six for quelm.
  const entries = [signIns.store, signIns.seller].flatMap((person) =>
    lists.flatMap(([, things], list) =>
      things.map(([thing, count, state, place], number): EntityBase => ({
        _id: id('stock', list, person._id, number),
        custommodelRef: id('stock', list),
        [THING]: thing,
        [COUNT]: count,
        [STATE]: STATES[state],
        [PLACE]: place,
        _acl: { groups: { r: [companyGroupId], w: [] }, creator: person._id },
        _ect: daysFrom(today, -30 + number),
      })),
    ),
  );
  return { custommodels, custommodelinstances: entries };
};
