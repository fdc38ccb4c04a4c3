/** Works on the stores: a dataset whose records have a place, a day, a state and a photo, so that its list can be shown in every way. */
import type { EntityBase } from '@contract/wire';
import type { Seed, SeedContext } from '../backend';
import { fileAddress } from '../media/addresses';
import { Dice } from './dice';
import { drawingName } from './drawings/drawing-names';
import { organisationOf } from './organisation';
import { daysFrom } from './times';

const COUNT = 200;
const STATES = ['Asked for', 'Ordered', 'Under way', 'Done'];
const COLOURS = ['#f2a33c', '#2f7bea', '#7577ff', '#35a56b'];
const WORKS = [
  ...[
    'Repair the sliding door',
    'New light above the till',
    'Paint the fitting rooms',
    'Replace a broken shelf',
    'Clean the sign',
  ],
  ...['Check the fire extinguishers', 'Mend the floor at the entrance', 'Fit a second mirror', 'Unblock the drain', 'Key'],
  ...['تبديل قفل الباب الخلفي', '🎄 Take the lights of the window down'],
  'Move the cash desk two metres towards the entrance, lay new cables for the till and the card reader, and mend the floor below',
];

export const seed: Seed = (context) => {
  const { id, today } = context;
  const { companyGroupId, officeGroupId } = organisationOf(context);
  const field = (name: string, title: string, type: string, more?: object) => ({ name, title, type, ...more });
  const valuesColor = STATES.map((key, at) => ({ key, value: COLOURS[at] }));
  const types = ['card-list', 'card-map', 'kanban', 'calendar'];
  const dataset: EntityBase = {
    _id: id('works'),
    title: 'Works on stores',
    name: 'works',
    type: 'dataset',
    group: [companyGroupId],
    appearance: {
      webDisplayTypes: ['card-grid', ...types],
      mobileDisplayTypes: types,
      title: ['title'],
      description: ['day'],
      status: ['state'],
      icon: 'photo',
      mapGeolocField: 'place',
      calendarDateField: 'day',
      calendarDefaultView: 'month',
    },
    slides: [
      {
        _id: id('works', 'page'),
        title: 'Works on stores',
        items: [
          field('title', 'What is to be done?', 'text', { required: true }),
          field('state', 'How far is it?', 'selectbuttons', { values: STATES, valuesColor }),
          field('day', 'On which day?', 'datetime-local'),
          field('place', 'Where?', 'address'),
          field('urgent', 'Is it urgent?', 'toggle'),
          field('photo', 'What does it look like?', 'photo'),
        ],
      },
    ],
    _acl: { groups: { r: [companyGroupId], w: [officeGroupId] }, creator: null },
    _ect: daysFrom(today, -200),
  };
  return { custommodels: [dataset], custommodelinstances: Array.from({ length: COUNT }, (_, at) => workOf(context, at)) };
};

function workOf(context: SeedContext, at: number): EntityBase {
  const { id, today, tenant } = context;
  const { stores, companyGroupId, officeGroupId } = organisationOf(context);
  const dice = new Dice(`work/${at}`);
  const store = stores[Math.floor(dice.roll() * stores.length)]!;
  const distance = Math.round(dice.between(-20, 21));
  const state = distance < -3 ? 3 : distance < 1 ? 2 : Math.floor(dice.roll() * 2);
  return {
    _id: id('work', at),
    custommodelRef: id('works'),
    title: WORKS[at % WORKS.length],
    state: STATES[state],
    day: daysFrom(today, distance, 8 + (at % 9)),
    place: { address: `${store.title} - ${store.street}, ${store.town}`, _geoloc: store.position },
    urgent: dice.roll() < 0.2,
    photo: fileAddress(tenant._id, `${drawingName('storefront', '7577ff', `work${at % 12}`)}.jpg`),
    _acl: { groups: { r: [companyGroupId], w: [officeGroupId] }, creator: null },
    _ect: daysFrom(today, Math.min(distance, 0) - 9),
  };
}
