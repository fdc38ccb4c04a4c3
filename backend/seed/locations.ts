/** Stores with their types, opening hours and aisles, and who looks after which of them. */
import type { DemoTenant, Seed, SeedContext } from '../backend';
import { fileAddress } from '../media/addresses';
import { brandOf } from './brands';
import { Dice } from './dice';
import { drawingName } from './drawings/drawing-names';
import { organisationOf, type Store } from './organisation';
import { queueOf } from './queue';
import { daysFrom } from './times';
import { wordsOfAisle, wordsOfStore } from './visitors';

/**
 * The order counts: storeType keeps the fourth name for flagships and draws among the first three
 * for the rest. The names also go into the ids, so renaming a type changes its id.
 */
const TYPES: Record<DemoTenant['edition'], string[]> = {
  tolvarin: ['City store', 'Market hall', 'Station corner', 'Flagship'],
  quelm: ['Bookshop', 'Campus shop', 'Station kiosk', 'Flagship'],
};

/**
 * The position of a name decides the settings of its aisle below and is part of its id, so
 * reordering moves settings from one aisle to another. 'Till area' is also matched by its text to
 * mark the promotion aisle.
 */
const AISLES: Record<DemoTenant['edition'], string[]> = {
  tolvarin: ['Fresh food', 'Dry goods', 'Drinks', 'Home', 'Till area'],
  quelm: ['Fiction', 'Children', 'Stationery', 'Gifts', 'Till area'],
};

/**
 * Types, stores and aisles refer to each other through derived ids: a store names its type by the
 * id that is built here from the type's name, and an aisle takes the `_id` of its store.
 */
export const seed: Seed = (context) => {
  const { tenant, id, today } = context;
  const { stores, companyGroupId, officeGroupId, people } = organisationOf(context);
  return {
    locationtypes: TYPES[tenant.edition].map((name) => ({
      _id: id('type', name),
      name,
      group: [companyGroupId],
      _acl: { groups: { r: [companyGroupId], w: [] }, creator: null },
      _ect: daysFrom(today, -900),
    })),
    locations: stores.map((store) => locationRecord(context, store)),
    aisles: stores.flatMap((store) =>
      AISLES[tenant.edition].map((title, order) => ({
        _id: id('aisle', store.number, order),
        title,
        locationRef: store._id,
        isPromotion: title === 'Till area',
        // The aisles work with best-before dates in different ways.
        quickInventory: order === 3,
        withdrawalDelay: 1,
        markdownDelay: order === 1 ? undefined : 3,
        stockDelay: order === 2 ? undefined : 2,
        tags: order < 2 ? ['daily'] : [],
        ...wordsOfAisle(store, order),
        _acl: { groups: { r: [store.groupId, officeGroupId], w: [] }, creator: null },
      })),
    ),
    geofilters: people
      .filter((person) => person.job === 'region')
      .map((person) => {
        // A regional manager looks after all stores whose region equals his own, so his filter
        // follows when a store changes region.
        const led = stores.filter((store) => store.region === person.region);
        return {
          _id: id('geofilter', person.number),
          userRef: person._id,
          username: person.username,
          locationsRef: led.map((store) => store._id),
          locationtypesRef: [],
          _acl: { groups: { r: [person._id, officeGroupId], w: [] }, creator: null },
        };
      }),
  };
};

/** The numbers of the stores that have a logo and a picture. */
const PICTURED = [4, 8, 12];

/**
 * There are two kinds of record. A store made by hand gets the bare fields and returns early; the
 * others are filled in from dice, brand, manager, lease and queue.
 */
function locationRecord(context: SeedContext, store: Store) {
  const { tenant, today } = context;
  const { officeGroupId, managers, signIns } = organisationOf(context);
  const brand = brandOf(tenant.edition);
  const group = [store.groupId, officeGroupId];
  // These fields are common to both kinds of store. The group also serves as the list of readers:
  // the store itself and head office.
  const named = { _id: store._id, title: store.title, address: addressOf(store), _geoloc: store.position, group };
  if (store.isMadeByHand)
    return {
      ...named,
      isPlacedByTown: true,
      activateVideoCall: false,
      activatePhoneCall: false,
      _acl: { groups: { r: group, w: [] }, creator: signIns.admin._id },
      _ect: daysFrom(today, -200),
    };
  // Seeded with the id of the store, so that its details don't depend on the other stores or their
  // order.
  const dice = new Dice(store._id);
  // This has to be the first use of the dice. placeIn calls storeType with fresh dice for the same
  // store, and the two agree only if no throw has come before this one.
  const typeRef = storeType(context, store, dice);
  // Not every store has a manager. Without one the contact's name and address are empty and the
  // list for notifications has no entry.
  const manager = managers.get(store._id);
  const imageData = fileAddress(tenant._id, `${storePicture(tenant, store)}.jpg`);
  // Store 4 gets the mailbox shop105, and its clientid ends in 105 in the same way.
  const mailbox = `shop${101 + store.number}@${tenant.domain}`;
  // The fields are evaluated from top to bottom and share the dice: tags, info, opening hours and
  // at last the date. Moving or adding a draw changes the values after it. Where a spread object
  // repeats a name, the later one wins.
  return {
    ...named,
    publicTitle: `${brand.title} ${store.name}`,
    clientid: `${tenant.edition === 'tolvarin' ? 'MS' : 'QL'}${String(101 + store.number)}`,
    typeRef,
    vip: isFlagship(store),
    imageData,
    tags: [store.region, ...(dice.roll() < 0.3 ? ['open on Sunday'] : []), ...(dice.roll() < 0.15 ? ['refurbished'] : [])],
    contactname: manager ? `${manager.firstName} ${manager.lastName}` : '',
    contactemail: manager ? mailbox : '',
    contactphone: brand.phone(store.number),
    notificationemail: manager ? [mailbox] : [],
    info: dice.pick(['Deliveries at the back door, before 10:00.', 'The key of the store room is at the till.', '']),
    openingHours: openingHours(dice),
    // The store's settings for new aisles.
    withdrawalDelay: 1,
    markdownDelay: 3,
    stockDelay: 2,
    ...leaseOf(context, store),
    use24HourTime: true,
    ...queueOf(context, store),
    // The pictures that customers see beside the queue.
    ...(PICTURED.includes(store.number) && {
      logoUrl: fileAddress(tenant._id, `${drawingName('logo', brand.colour.slice(1).toLowerCase(), tenant.name)}.png`),
      imagePortraitUrl: fileAddress(tenant._id, `${storePicture(tenant, store)}.jpg`),
    }),
    ...wordsOfStore(context, store, imageData),
    _acl: { groups: { r: group, w: [] }, creator: null },
    _ect: daysFrom(today, -Math.round(dice.between(200, 900))),
  };
}

const LANDLORDS = ['Foncière du Rhône', 'Ville et Halles', 'Immo Centre', 'Domaine Bellevue'];
/**
 * The empty text is a choice like the others, so some leases have no note.
 */
const NOTES = ['The rent follows the index each January.', 'Works on the front need the landlord’s consent.', ''];

/** The fields that the dataset "Lease" adds to a store, by the names that the form creator has given them. */
export const LEASE = {
  landlord: 'bc5bf21e-65d5-4dd8-a5bb-7d6f3f95777c',
  area: 'ea536052-8265-4732-bc30-5252e4e59add',
  end: '0aaaadb8-5630-455d-bf76-42f5531466af',
  notes: '65575a7a-0b6a-4bac-b41d-5e058bc44fae',
};

/**
 * It has dice of its own, under another seed, so that changes to the lease leave the other details
 * of the store as they are. The keys are the generated field names in LEASE. The area is a
 * multiple of ten from 120 to 600, and the end lies 200 to 2500 days ahead.
 */
function leaseOf({ today }: SeedContext, store: Store): Record<string, unknown> {
  const dice = new Dice(`lease/${store._id}`);
  return {
    [LEASE.landlord]: dice.pick(LANDLORDS),
    [LEASE.area]: Math.round(dice.between(12, 60)) * 10,
    [LEASE.end]: daysFrom(today, Math.round(dice.between(200, 2500)), 0),
    [LEASE.notes]: dice.pick(NOTES),
  };
}

/**
 * Used for the record of the store and for its missions, so both show the same address.
 */
const addressOf = ({ street, town, country }: Store): string => `${street}, ${town}, ${country}`;

/** What a mission says of its store. */
export const placeIn = (context: SeedContext, store: Store) => ({
  locationRef: store._id,
  locationTypeRef: storeType(context, store),
  address: `${store.title} - ${addressOf(store)}`,
  _geoloc: store.position,
});

/**
 * Numbers 0, 20, 40 and so on.
 */
const isFlagship = ({ number }: Store): boolean => number % 20 === 0;

/** The type of a store follows from the first throw of its dice. */
export function storeType({ tenant, id }: SeedContext, store: Store, dice = new Dice(store._id)): string | undefined {
  // A store made by hand has no type, so callers must reckon with undefined.
  const types = TYPES[tenant.edition];
  if (store.isMadeByHand) return undefined;
  // A flagship takes its type without a throw, so its later draws start one throw earlier than
  // those of other stores.
  return id('type', isFlagship(store) ? types[3]! : dice.pick(types.slice(0, 3)));
}

/**
 * The name depends on the colour of the brand and the number of the store alone, so each caller
 * gets the same picture without passing it on.
 */
export function storePicture(tenant: DemoTenant, store: Store): string {
  return drawingName('storefront', brandOf(tenant.edition).colour.slice(1).toLowerCase(), `store${store.number}`);
}

const WEEKDAYS = ['mon', 'tue', 'wed', 'thu', 'fri', 'sat', 'sun'];

/**
 * It goes on with the dice of the store and makes its five throws at the start, whether they are
 * needed or not. The draws that follow in locationRecord thus don't depend on the result.
 */
function openingHours(dice: Dice) {
  const opens = dice.pick(['08:00', '08:30', '09:00', '09:30']);
  const closes = dice.pick(['18:30', '19:00', '19:30', '20:00']);
  // One store in five closes at midday: with 09:00 and 19:00 it is open from 09:00 to 12:30 and
  // from 14:00 to 19:00.
  const hasBreak = dice.roll() < 0.2;
  const mondays = dice.roll() < 0.8;
  const sundays = dice.roll() < 0.35;
  const whole = hasBreak
    ? [
        { from: opens, to: '12:30' },
        { from: '14:00', to: closes },
      ]
    : [{ from: opens, to: closes }];
  return Object.fromEntries(
    WEEKDAYS.map((day) => {
      // Sunday comes first because it has hours of its own and ignores those drawn for the week,
      // the midday break included.
      if (day === 'sun') return [day, sundays ? { isOpen: true, periods: [{ from: '09:30', to: '13:00' }] } : CLOSED];
      // Monday is the only other day that can be closed. All open days share the same list of
      // periods, so changing it for one day would change it for the rest.
      return [day, day === 'mon' && !mondays ? CLOSED : { isOpen: true, periods: whole }];
    }),
  );
}

/**
 * One object stands for every closed day of all stores and must not be changed in place. It may be
 * declared below its use because it is read only when openingHours runs, after the module has
 * loaded.
 */
const CLOSED = { isOpen: false, periods: [] };
