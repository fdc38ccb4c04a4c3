/**
 * The collections that grow, and the indexes that lead to their records. An index is a field, or two of them together, by which records are asked
 * for: their store, their owner, whoever reads them. On disk, entries lead from what stands there to the records, apart for each state, and by
 * time: so open work is found without a look at the finished, and the latest without a look at the rest.
 *
 * All that the entries are made of stands here. Whoever changes one of the lists has the entries of the collections in question made anew at
 * the next start; whoever changes how they are worked out counts `FORM` up.
 */
import type { EntityBase } from '@contract/wire';
import { asValue } from './keys';
import { LOOKUP_FIELDS } from './memory-index';
import { ACCESS_FIELDS, readersOf } from './named-readers';
import { datesOf, timeOf } from './times';

const FORM = 2;

interface Growth {
  /** The field that tells what is done. */
  state?: string;
  /** The field with the verdict. In the index, finished work that has one is apart from finished work without. */
  verdict?: string;
  /** Fields by which only this collection is asked, and pairs of fields. */
  indexes?: readonly (string | readonly [string, string])[];
}

export const TENANT = '_tenantRef';
/** The collections to which every day of work adds. Their archives are like them. */
const GROWTH = {
  activity: {
    indexes: [
      ['entityRef', 'action'],
      ['entityRef', 'userRef'],
    ],
  },
  algorithmResults: {},
  battledescriptions: { indexes: ['plansRef'] },
  calendarEvents: { indexes: ['documentsRef'] },
  callpeople: {},
  calls: {},
  commercecarts: {},
  comments: {},
  courseregistrations: { indexes: ['courseId', 'learnerId'] },
  // Duels are courses, too.
  courses: { state: 'type', indexes: [['ownerRef', 'planRef']] },
  custommodelinstances: { indexes: ['custommodelRef'] },
  emailEvents: {},
  feeds: { state: 'postType', indexes: ['broadcastRef', 'documentsRef', 'pollRef', 'sharedFeedRef'] },
  feedsComments: {},
  files: { state: 'origin', indexes: ['boxId', 'folder', 'wikiRef'] },
  incentivesKpi: {},
  lessondatas: {},
  lessons: { state: 'status', indexes: [['ownerRef', 'planRef']] },
  memos: { state: 'done' },
  missiondatas: {},
  // Polls and visits are few among the others, and so are those of one campaign in one store.
  missions: {
    state: 'status',
    verdict: 'validated',
    indexes: ['originalId', 'originalMissionId', [TENANT, 'type'], ['ownerRef', 'type'], ['descriptionRef', 'locationRef']],
  },
  notes: { indexes: ['notableRef'] },
  notifications: {},
  operation: {},
  outbox: { state: 'kind' },
  payments: { indexes: ['userId'] },
  photos: {},
  pointtransactions: {},
  productbatch: { state: 'archived', indexes: ['productRef'] },
  productbatchdailydata: {},
  questions: {},
  questionsAnswers: {},
  salesdata: {},
  samlResponse: {},
  shortlinks: { indexes: ['slashtag'] },
  userPasswordChange: {},
  violet: {},
  visits: {},
  waitlistZuvexaCustomers: {},
  waitlistZuvexaVisits: { state: 'state' },
} satisfies Record<string, Growth>;
export type GrowingName = keyof typeof GROWTH;
export type ArchiveOf<Name> = Name extends `${infer One}s` ? `${One}_archive` : `${Name & string}_archive`;
export const GROWING = Object.keys(GROWTH) as GrowingName[];
export const grows = (base: string): base is GrowingName => Object.hasOwn(GROWTH, base);
const growthOf = (base: string): Growth => (grows(base) ? GROWTH[base] : {});

type Texts = string | { inq: readonly string[] };
type Near = '_id' | 'missionRef' | 'parentRef' | 'entityId' | 'originalId' | 'originalMissionId' | 'customerRef' | 'queueRef';
/** What a post shows stands in few posts. */
type Showing = 'broadcastRef' | 'documentsRef' | 'eventRef' | 'planRef' | 'pollRef' | 'questionRef' | 'sharedFeedRef';
interface FurtherNear {
  activity: { entityRef: string; userRef: string };
  battledescriptions: { plansRef: string };
  calendarEvents: { documentsRef: string };
  courseregistrations: { courseId: string; learnerId: string };
  courses: { ownerRef: string } | { planRef: string; type: string };
  files: { boxId: string } | { wikiRef: string };
  feeds: { [Field in Showing]: Record<Field, string> }[Showing];
  lessons: { ownerRef: string };
  missions: { descriptionRef: string } & ({ ownerRef: string } | { locationRef: string });
  productbatch: { aisleRef: string; archived: { neq: true } };
  pointtransactions: { userRef: string } | { planRef: string };
  questionsAnswers: { questionRef: string };
  shortlinks: { slashtag: string };
}
/** Conditions that few records fulfil, also after years: what belongs to one record, and what one person has in one place. */
export type NearWhere<Name = GrowingName> =
  { [Field in Near]: Record<Field, Texts> }[Near] | (Name extends keyof FurtherNear ? FurtherNear[Name] : never);

const FIELDS = [TENANT, ...LOOKUP_FIELDS, 'aisleRef', 'courseRef', 'creatorRef', 'missiondescriptionRef'];
const READERS = 'readers';

const INDEXES = new Map<string, string[][]>(
  GROWING.map((base) => [base, [...FIELDS, ...(growthOf(base).indexes ?? [])].map((index) => [index].flat())]),
);
/** The fields of each index by which the collection is asked; the first one leads to all records of a company. */
export const indexesOf = (base: string): readonly (readonly string[])[] => INDEXES.get(base)!;

/** Tells of what the entries are made. When that changes, those on disk are made anew. */
export function versionOf(base: string): string {
  // `ways` is the former name of `indexes`. Another name here would have all entries made anew.
  const { state, verdict, indexes: ways } = growthOf(base);
  return JSON.stringify([FORM, { state, verdict, ways }, FIELDS, ACCESS_FIELDS, datesOf(base)]);
}

/** Whether these entries are written as today. Former versions let control characters into keys. */
export const isOfThisForm = (version: string): boolean => version.startsWith(`[${FORM},`);

/** Where entries lie: the index, what stands in its fields, and the state. All are plain texts. */
export type Place = readonly [index: string, value: string, state: string];
/** Leads to a record. No date of it is later than `time`. */
export type Entry = [time: number, id: string];

export function placesFor(index: readonly string[], texts: readonly (readonly string[])[], states: readonly string[]): Place[] {
  const name = index.join();
  const [first = [], ...others] = texts.map((some) => (some.length > 1 ? [...new Set(some.map(asValue))] : some.map(asValue)));
  const values = others.reduce((starts, ends) => starts.flatMap((start) => ends.map((end) => `${start} ${end}`)), first);
  return values.flatMap((value) => states.map((state): Place => [name, value, state]));
}
export const placesOfReaders = (readers: readonly string[], states: readonly string[]): Place[] =>
  placesFor([READERS], [readers], states);

const NONE: readonly string[] = [];
function textsIn(record: EntityBase, field: string): readonly string[] {
  const value = record[field];
  if (field === TENANT) return [String(value)];
  if (typeof value === 'string') return [value];
  return Array.isArray(value) ? value.filter((text) => typeof text === 'string') : NONE;
}

/** All entries that lead to a record. */
export function entriesOf(base: string, record: EntityBase): { places: Place[]; entry: Entry } {
  const states = [stateOf(base, record)];
  const places = placesOfReaders(readersOf(record), states);
  for (const index of indexesOf(base)) {
    const texts = index.map((field) => textsIn(record, field));
    if (texts.every(({ length }) => length)) places.push(...placesFor(index, texts, states));
  }
  return { places, entry: [timeOf(record, datesOf(base)), record._id] };
}

const [NOTHING, ANYTHING, JUDGED] = ['-', '?', '+'];
const FINISHED = 'finished';

/** The state of a record as a text. What is neither short nor plain counts as one state, which fits every condition. */
export function stateOf(base: string, record: EntityBase): string {
  const { state: field, verdict } = growthOf(base);
  const state = field === undefined ? undefined : record[field];
  if (state === undefined || state === null) return NOTHING;
  if (verdict && state === FINISHED && typeof record[verdict] === 'boolean') return JUDGED;
  if (typeof state === 'boolean') return String(state);
  return typeof state === 'string' && state === asValue(state) ? `=${state}` : ANYTHING;
}

/** What may stand in a field of the records in this state; nothing when that can be anything. */
export function valuesIn(base: string, state: string, field: string): unknown[] | undefined {
  const growth = growthOf(base);
  if (state === JUDGED && field === growth.verdict) return [true, false];
  if (field !== growth.state || state === ANYTHING) return undefined;
  if (state === NOTHING) return [null, undefined];
  if (state === JUDGED) return [FINISHED];
  return state.startsWith('=') ? [state.slice(1)] : [state === 'true'];
}
