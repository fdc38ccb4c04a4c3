/** Works on the stores: a dataset as the form creator stores it, whose rows can be shown in every way. */
import type { EntityBase } from '@contract/wire';
import { DISPLAY_MODES } from '@models/form-definition/display-modes';
import type { Seed, SeedContext } from '../backend';
import { fileAddress } from '../media/addresses';
import { Dice } from './dice';
import { drawingName } from './drawings/drawing-names';
import { organisationOf } from './organisation';
import { daysFrom } from './times';

const COUNT = 200;
const STATES = ['Asked for', 'Ordered', 'Under way', 'Done'];
const COLOURS = ['#fcae49', '#2f7bea', '#7577ff', '#3aa76d'];
/** The form creator names questions after their kind, not after their titles. */
const [WHAT, STATUS, FROM, UNTIL] = ['text', 'choice_of_one', 'date_and_time', 'date_and_time_0_3'] as const;
/** The client has made the dataset's own name, too. */
const [NAME, TITLE] = ['9c00c181-f208-4a0a-b5a4-07131fc4eea8', 'Works on stores'];
const WORKS = [
  ...[
    "Mend the baker's door & its lock",
    'New light above the till',
    'Paint the fitting rooms',
    'Replace a broken shelf',
    'Clean the sign',
  ],
  ...['Check the fire extinguishers', 'Mend the floor at the entrance', 'Fit a second mirror', 'Unblock the drain', 'Key'],
  ...['تبديل قفل الباب الخلفي', '🎄 Take the lights of the window down'],
  'Move the cash desk two metres towards the entrance, lay new cables for the till and the card reader, and mend the floor below',
];
const CHOICES = { values: STATES, opValues: [STATES], valuesColor: STATES.map((key, at) => ({ key, value: COLOURS[at] })) };

/** What a tile of an app says to show the works that are not done yet. */
export const openWorks = ({ id }: SeedContext) => ({
  customModel: { _id: id('works'), name: NAME, title: TITLE },
  query: {
    filters: [],
    sorts: [],
    advandedFiltersOperators: { subs: [] },
    advancedSegments: [
      [{ type: 'selectbuttons', title: 'Status', name: id('open works'), filterName: STATUS, filterable: true, ...CHOICES }],
    ],
    advancedFilters: [
      [
        {
          fieldname: id('open works'),
          fieldfiltername: STATUS,
          originalFieldType: 'selectbuttons',
          values: STATES.slice(0, 3),
          type: 'autocomplete',
          multiple: true,
        },
      ],
    ],
  },
});

export const seed: Seed = (context) => {
  const { id, today } = context;
  const { companyGroupId, signIns } = organisationOf(context);
  const field = (type: string, name: string, title: string, icon: string, category: string, more?: object) => {
    return { type, title, name, icon, category, customName: id('works', name), ...more };
  };
  const ways = (...names: (keyof typeof DISPLAY_MODES)[]) => names.map((name) => ({ ...DISPLAY_MODES[name], name }));
  const shown = (...names: (keyof typeof DISPLAY_MODES)[]) => ({
    active: { title: 'VISIBLE', values: ways(...names).map((way) => ({ ...way, group: 'active' })) },
    available: { title: 'HIDDEN', values: ways('card-feed').map((way) => ({ ...way, group: 'available' })) },
  });
  const dataset: EntityBase = {
    _id: id('works'),
    title: TITLE,
    baseLanguage: 'en',
    name: NAME,
    customAppRef: id('app'),
    group: [companyGroupId],
    allowInventory: true,
    preventAutonaming: true,
    appearance: {
      webDisplayTypes: shown('card-list', 'card-grid', 'card-map', 'kanban', 'calendar'),
      mobileDisplayTypes: shown('card-list', 'card-map', 'kanban', 'calendar'),
      title: [WHAT],
      description: [FROM, UNTIL],
      status: [STATUS],
      icon: 'photo',
      mapGeolocField: 'address',
      calendarDateField: FROM,
      calendarDateEndField: UNTIL,
      calendarDefaultView: 'month',
    },
    slides: [
      {
        _id: id('works', 'page'),
        title: 'Page 1',
        items: [
          field('text', WHAT, "What's to be done?", 'text', 'mostused', { required: true }),
          field('selectbuttons', STATUS, 'Status', 'buttons-single-choice', 'mostused', CHOICES),
          field('datetime-local', FROM, 'From', 'date-time', 'textcategory'),
          field('datetime-local', UNTIL, 'Until', 'date-time', 'textcategory'),
          field('address', 'address', 'Where?', 'position', 'textcategory'),
          field('checkbox', 'yes_or_no', 'Is it urgent?', 'checkbox', 'mostused'),
          field('multiphotos', 'photo', 'Photos', 'photo-library', 'multimedia', { multiple: true, allowLibrary: true }),
        ],
      },
    ],
    _acl: { groups: { r: [companyGroupId], w: [] }, creator: signIns.admin._id },
    _ect: daysFrom(today, -200),
  };
  return { custommodels: [dataset], custommodelinstances: Array.from({ length: COUNT }, (_, at) => workOf(context, at)) };
};

function workOf(context: SeedContext, at: number): EntityBase {
  const { id, today, tenant } = context;
  const { stores, managers, companyGroupId } = organisationOf(context);
  const dice = new Dice(`work/${at}`);
  // Every fifth is one of the store that people sign in to.
  const store = stores[at % 5 ? Math.floor(dice.roll() * stores.length) : 0]!;
  const { street, town, country, position } = store;
  const distance = Math.round(dice.between(-20, 21));
  const state = distance < -3 ? 3 : distance < 1 ? 2 : Math.floor(dice.roll() * 2);
  const hour = 8 + (at % 9);
  // A third takes some hours, a third some days, and of a third nobody knows the end.
  const until = [daysFrom(today, distance, hour + 2), daysFrom(today, distance + 1 + (at % 4), 17), undefined][at % 3];
  const photoOf = (number: number) => fileAddress(tenant._id, `${drawingName('storefront', '7577ff', `work${number % 12}`)}.jpg`);
  const photos = Array.from({ length: (at + 1) % 4 }, (_, number) => photoOf(at + number));
  return {
    _id: id('work', at),
    custommodelRef: id('works'),
    [WHAT]: WORKS[at % WORKS.length],
    [STATUS]: STATES[state],
    [FROM]: daysFrom(today, distance, hour),
    ...(until && { [UNTIL]: until }),
    address: { address: `${street}, ${town}, ${country}`, _geoloc: position, city: town, country },
    ...(dice.roll() < 0.2 && { yes_or_no: true }),
    ...(photos.length && { photo: photos }),
    _acl: { groups: { r: [companyGroupId], w: [] }, creator: managers.get(store._id)!._id },
    _ect: daysFrom(today, Math.min(distance, 0) - 9),
  };
}
