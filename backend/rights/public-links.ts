/** What the bearer of a public link may read: the record that it opens, and what is needed to show it. */
import { QUEUE_SWITCHES, VISITS } from '@contract/waitlist';
import type { EntityBase } from '@contract/wire';
import type { Caller, Database, PublicLink } from '../backend';
import { fieldsOf, findForm } from '../features/missions/mission-form';
import { isOpenedBy } from '../features/missions/mission-rights';
import { withoutFields } from '../query/fields';
import { isObject } from '../query/paths';
import { textsIn } from '../query/values';
import { fieldsOfDatasets } from '../records/dataset-fields';

type Opened = (record: EntityBase, opened: EntityBase, database: Database) => boolean;

const itself: Opened = (record, opened) => record._id === opened._id;
const namedBy =
  (field: string): Opened =>
  (record, opened) =>
    opened[field] === record._id;
const everything: Opened = () => true;
/**
 * Visitors of a store read missions that were done there for campaigns that are open to them, but not the to-dos that followed from the
 * answers.
 */
const inHistory: Opened = ({ status, locationRef, descriptionRef, originalMissionId }, store, database) =>
  status === 'finished' &&
  !originalMissionId &&
  locationRef === store._id &&
  database.collection('missiondescriptions').get(String(descriptionRef))?.['isExternal'] === true;
/** Visitors read the results when the store, or the aisle where the mission was done, allows that. */
const allowsDetail = ({ aisleRef }: EntityBase, store: EntityBase | undefined, database: Database): boolean =>
  [store, database.collection('aisles').get(String(aisleRef))].some((place) => place?.['externalAllowDetail'] === true);
const inDetail: Opened = ({ missionRef }, store, database) => {
  const mission = database.collection('missions').get(String(missionRef));
  return mission !== undefined && allowsDetail(mission, store, database) && inHistory(mission, store, database);
};
const hasQueue: Opened = (store) => QUEUE_SWITCHES.some((name) => store[name] === true);
/** The form that the link opens, and those of campaigns that are open. */
const isOpenForm = (id: unknown, { descriptionRef }: EntityBase, database: Database): boolean =>
  id === descriptionRef || database.collection('missiondescriptions').get(String(id))?.['isExternal'] === true;
/** Datasets that add questions to the pages of visitors, or that a form open to them names, by id or name. */
const isOpenDataset: Opened = (dataset, opened, database) => {
  const names = [dataset._id, dataset['name']].map((name) => JSON.stringify(name));
  const isIn = ({ _id, slides }: EntityBase): boolean => {
    const text = isOpenForm(_id, opened, database) ? JSON.stringify(slides ?? []) : '';
    return names.some((name) => name && text.includes(name));
  };
  return Boolean(dataset['extends']) || database.collection('missiondescriptions').all(dataset._tenantRef).some(isIn);
};

/** Questions for which people look up products. */
const ABOUT_PRODUCTS = ['catalog', 'pricecheck', 'prouductssales', 'productbatch'];

/** What the people of a store offer: the products of its groups and of those above, as what is for a group is for all below it. */
export function offeredIn(database: Database, store: EntityBase | undefined): (product: EntityBase) => boolean {
  const groups = new Set(textsIn(store?.group));
  for (const id of groups) for (const above of textsIn(database.collection('groups').get(id)?.['groups'])) groups.add(above);
  return ({ _acl }) => textsIn(_acl?.groups.r).some((id) => groups.has(id));
}

/**
 * Products that were ordered in the mission, or whose price was noted there. Whoever may fill it in also chooses among those that its
 * questions offer to the people of its store.
 */
function productTest(database: Database, link: PublicLink, mission: EntityBase): (product: EntityBase) => boolean {
  const answers = JSON.stringify(database.collection('missiondatas').find({ missionRef: mission._id }, mission._tenantRef));
  const isAnswered = ({ _id }: EntityBase): boolean => answers.includes(`"${_id}"`);
  const asking = fieldsOf(findForm(database, mission['descriptionRef'])).filter(
    ({ type = '', collectionName }) => ABOUT_PRODUCTS.includes(type) || collectionName === 'products',
  ) as { catalog?: unknown }[];
  if (!asking.length || !isOpenedBy({ link } as Caller, mission)) return isAnswered;
  const catalogues = new Set<unknown>(asking.map(({ catalog }) => (isObject(catalog) ? catalog['_id'] : catalog) ?? undefined));
  // The readers of the mission don't count: whoever has made it may have chosen them.
  const isOfStore = offeredIn(database, database.collection('locations').get(String(mission['locationRef'])));
  const isOffered = (product: EntityBase): boolean =>
    (catalogues.has(undefined) || catalogues.has(product['catalogRef'])) && isOfStore(product);
  return (product) => isOffered(product) || isAnswered(product);
}

/** Texts that belong to no form are the client's own. */
const ofOpenForms: Opened = ({ missionDescriptionRef: id }, opened, database) => {
  if (!id || isOpenForm(id, opened, database)) return true;
  const dataset = database.collection('custommodels').get(String(id));
  return dataset !== undefined && isOpenDataset(dataset, opened, database);
};
const texts = { translations: ofOpenForms, custommodels: isOpenDataset };

const READABLE: Record<string, Record<string, Opened>> = {
  missions: {
    ...texts,
    // What was done since with the tasks that its answers ask for.
    missions: ({ _id, type, originalMissionId }, opened) =>
      _id === opened._id || (type === 'todo' && originalMissionId === opened._id),
    missiondescriptions: namedBy('descriptionRef'),
    locations: namedBy('locationRef'),
    missiondatas: (record, opened) => record['missionRef'] === opened._id,
  },
  locations: {
    ...texts,
    locations: itself,
    locationtypes: everything,
    aisles: (record, store) => record['locationRef'] === store._id,
    missions: inHistory,
    missiondescriptions: ({ isExternal }) => isExternal === true,
    missiondatas: inDetail,
  },
  /** Whoever has a company's link looks for a store with a queue. */
  tenants: { ...texts, locations: hasQueue, locationtypes: everything },
  [VISITS]: { ...texts, locations: namedBy('locationRef') },
};

/** The fields of a store that everybody may see. Contacts, notes and what a company adds to its stores stay inside. */
// prettier-ignore
const OF_STORES = [
  '_geoloc', 'title', 'publicTitle', 'address', 'type', 'typeRef', 'tags', 'imageData', 'logoUrl', 'imagePortraitUrl', 'openingHours',
  'externalInfo', 'externalInfoAfter', 'externalAllowDetail',
  'activateWaitlist', 'activateBooking', 'activateCallAndCollect', 'activateBookingCallAndCollect', 'activateVideoCall',
  'activatePhoneCall', 'maxServingActive', 'maxServing', 'defaultServeDuration', 'bookingTimeSlotIncr', 'maxPartySize', 'use24HourTime', 'wait',
  'numWaiting', 'numBookedToday', 'numServing', 'numNotRegisteredServing', 'isOpen', 'isServingFull', 'isWaitlistFull',
  'waitlistUrl', 'waitlistWhitelabel', 'waitlistWhitelabelColor', 'waitlistWhitelabelFont', 'waitlistButtonsOrder',
  'smsAlertActive', 'smsBookingAlertActive', 'timeZone',
];
/** The fields of a finished mission, without its price and the reason why it was sent back. */
// prettier-ignore
const OF_HISTORY = [
  '_geoloc', 'title', 'type', 'status', 'descriptionRef', 'locationRef', 'aisleRef', 'address', 'finishedDate', 'ownerDisplayName',
];
const OF_RESULTS = ['score', 'extraScores', 'validated'];
/** How far the tasks of a mission are. */
const OF_TODOS = ['type', 'originalMissionId', 'originalId', 'todo'];
/** What the results of a campaign need of it, without the people and stores behind it. */
// prettier-ignore
const OF_CAMPAIGNS = [
  'title', 'text', 'type', 'icon', 'processIcon', 'color', 'slides', 'scoring', 'language', 'languages', 'baseLanguage', 'isExternal',
  'displayType',
];
/** Answers as they were given, without who gave them, where and how quickly, and without later notes and drawings. */
const OF_ANSWERS = ['missionRef', 'missiondescriptionRef', 'locationRef', 'address', 'status', 'date'];
const OF_ANSWER = ['value', 'fieldType', 'prices', 'perfs'];
/** What questions show of a product, and by which codes it is found. */
// prettier-ignore
const OF_PRODUCTS = [
  'title', 'reference', 'extraReferences', 'price', 'step', 'outofstock', 'image', 'color', 'shortdescription', 'description', 'tags',
  'catalogRef',
];
const OF_AISLES = ['title', 'locationRef', 'externalInfo', 'externalInfoAfter', 'externalAllowDetail'];
const OF_ALL = ['_id', '_tenantRef', '_ect', '_lmt'];

/** The fields that a company adds to its stores and has opened to everybody. */
const publicFields = (database: Database | undefined, tenantId: string): string[] =>
  database
    ? fieldsOfDatasets(database, tenantId, (dataset) => dataset['isPublic'] === true && dataset['extends'] === 'Location')
    : [];

/** The fields that visitors of a store see, by collection. */
const IN_STORE: Record<string, string[]> = {
  missions: OF_HISTORY,
  missiondescriptions: OF_CAMPAIGNS,
  missiondatas: OF_ANSWERS,
  aisles: OF_AISLES,
};

const pick = (record: object, names: ReadonlySet<string>) =>
  Object.fromEntries(Object.entries(record).filter(([name]) => names.has(name)));
const ofAnswer = new Set(OF_ANSWER);
const givenAnswers = (record: EntityBase) =>
  Object.fromEntries(
    Object.entries(record).flatMap(([name, answer]) =>
      isObject(answer) && 'value' in answer
        ? [[name, { ...pick(answer, ofAnswer), value: rowsWithNotes(answer['value'], () => undefined) }]]
        : [],
    ),
  );

const PLACE = ['_geoloc', 'distance'];
/** Rows of tables, and cards of boards, have what is known of a photo beside it: "shelfNotes" for "shelf". */
const withNotes = (row: object, change: (notes: object) => object | undefined) =>
  Object.fromEntries(
    Object.entries(row).map(([name, member]) => [name, name.endsWith('Notes') && isObject(member) ? change(member) : member]),
  );
const rowsWithNotes = (value: unknown, change: (notes: object) => object | undefined): unknown =>
  Array.isArray(value) ? value.map((row: unknown) => (isObject(row) ? withNotes(row, change) : row)) : value;
const unplacedNotes = (notes: object): object => withoutFields(notes, PLACE);
/** An answer without the place where its photos were taken. */
const unplaced = (answer: unknown): unknown => {
  if (!isObject(answer) || !('value' in answer)) return answer;
  const { extraData, value } = answer;
  return {
    ...withoutFields(answer, PLACE),
    value: rowsWithNotes(value, unplacedNotes),
    ...(isObject(extraData) && { extraData: withoutFields(extraData, PLACE) }),
  };
};

/** The answers to a mission, without where they were given and how quickly. Whoever fills the mission in sends its photos back whole. */
function withoutWay(caller: Caller, database: Database): (answers: EntityBase) => EntityBase {
  return (answers) => {
    const shown = withoutFields(answers, ['_geolocSave', '_duration']);
    const isFilledIn = isOpenedBy(caller, database.collection('missions').get(String(answers['missionRef'])));
    if (isFilledIn) return shown as EntityBase;
    const entries = Object.entries(withNotes(shown, unplacedNotes)).map(([name, answer]) => [name, unplaced(answer)]);
    return Object.fromEntries(entries) as EntityBase;
  };
}

/** The part of a record that the bearer of a link sees, and can search. */
export function publicPart(
  caller: Caller,
  collectionName: string,
  database?: Database,
): ((record: EntityBase) => EntityBase) | undefined {
  const { link, tenantId } = caller;
  if (database && link?.collectionName === 'missions' && collectionName === 'missiondatas') return withoutWay(caller, database);
  if (link?.collectionName === 'missions' && collectionName === 'missions') {
    const ofTodos = new Set([...OF_ALL, ...OF_TODOS]);
    return (record) => (record._id === link.id ? record : (pick(record, ofTodos) as EntityBase));
  }
  const isOfStore = link?.collectionName === 'locations';
  const ofLink = collectionName === 'products' ? OF_PRODUCTS : isOfStore ? IN_STORE[collectionName] : undefined;
  const fields = collectionName === 'locations' ? [...OF_STORES, ...publicFields(database, tenantId)] : ofLink;
  if (!link || !fields) return undefined;
  const shown = new Set([...OF_ALL, ...fields]);
  const withResults = new Set([...shown, ...OF_RESULTS]);
  const store = database?.collection('locations').get(link.id);
  return (record) => {
    const names = database && collectionName === 'missions' && allowsDetail(record, store, database) ? withResults : shown;
    return { ...(collectionName === 'missiondatas' && givenAnswers(record)), ...pick(record, names) } as EntityBase;
  };
}

const OF_ONE_VISITOR = ['missiondatas', 'products'];

export function linkTest(database: Database, link: PublicLink, collectionName: string): (record: EntityBase) => boolean {
  const opened = database.collection(link.collectionName).get(link.id);
  // Many may have the code of a mission to fill in: the next one reads nothing of what the one before has answered.
  const isAnswered = link.editable === true && opened?.['status'] === 'finished';
  if (isAnswered && OF_ONE_VISITOR.includes(collectionName)) return () => false;
  if (opened && link.collectionName === 'missions' && collectionName === 'products') return productTest(database, link, opened);
  const test = READABLE[link.collectionName]?.[collectionName];
  return (record) => opened !== undefined && test !== undefined && test(record, opened, database);
}
