/**
 * The ways to the records of a collection that grows: entries on disk, sorted by what a record holds (its store, its owner, who reads it …),
 * then by its state, and then by time. So open work is found without a look at the finished, and the latest without a look at the rest.
 */
import type { EntityBase, Where } from '@contract/wire';
import { conditionTest, equals } from '../query/operators';
import { isObject } from '../query/paths';
import { instantOf } from '../query/values';
import { wantedTexts } from '../query/where';
import type { Search } from './collection';
import { LOOKUP_FIELDS } from './lookup';
import { readersOf } from './named-readers';
import { isTimed, timeOf } from './times';

/** The collections to which every day of work adds, and the field that tells what is done, where there is one. Archives are like them. */
const STATES: Record<string, string> = {
  activity: '',
  comments: '',
  emailEvents: '',
  incentivesKpi: '',
  lessondatas: '',
  lessons: 'status',
  missiondatas: '',
  missions: 'status',
  operation: '',
  photos: '',
  pointtransactions: '',
  productbatch: 'archived',
  productbatchdailydata: '',
  salesdata: '',
  waitlistZuvexaVisits: 'state',
};
export const GROWING = Object.keys(STATES);
export const grows = (base: string): boolean => Object.hasOwn(STATES, base);

const TENANT = '_tenantRef';
const FIELDS = [TENANT, ...LOOKUP_FIELDS, 'aisleRef', 'courseRef', 'creatorRef', 'missiondescriptionRef'];
const READERS = 'readers';
/**
 * Missions have further ways, since most of them are finished. Each kind of work has its own, in the company and for whoever did it: polls and
 * visits are few among the others. And those with a verdict are apart from those that wait for one.
 */
const MISSIONS = 'missions';
const [KIND, OWNER, KIND_OF] = ['type', 'ownerRef', 'kind'];
const [FINISHED, JUDGED, VERDICT] = ['finished', 'finished\njudged', 'validated'];

const VERSION = JSON.stringify([1, STATES, FIELDS]);
/** Changes with what is written as entries: then those of the collection are made anew. */
export const versionOf = (base: string): string => (base === MISSIONS ? `${VERSION} ${KIND_OF}` : VERSION);

/** What stands in the field of the state; anything but a short text, yes or no counts as one state, which fits every condition. */
export type State = string | boolean | null | 0;
/** Leads to the records that hold the value and are in the state. */
export type Way = [field: string, value: string, state: State];
/** A way, and the time from which on its entries count. */
export type Stretch = [...way: Way, since: number];
export type Entry = [time: number, id: string];

/** A longer text is cut: records that only begin alike are told apart by the conditions. */
const LONGEST = 100;
const cut = (text: string): string => text.slice(0, LONGEST);
const kindsOf = (owners: readonly string[], kinds: readonly string[]): string[] =>
  owners.flatMap((owner) => kinds.map((kind) => `${owner} ${kind}`));

export function stateOf(base: string, record: EntityBase): State {
  const state = STATES[base] ? (record[STATES[base]] ?? null) : null;
  if (base === MISSIONS && state === FINISHED && typeof record[VERDICT] === 'boolean') return JUDGED;
  return state === null || typeof state === 'boolean' || (typeof state === 'string' && state.length <= LONGEST) ? state : 0;
}

export function waysTo(base: string, record: EntityBase): { ways: Way[]; entry: Entry } {
  const state = stateOf(base, record);
  const textsIn = (value: unknown): string[] => [value].flat().filter((text) => typeof text === 'string');
  const through = (field: string, texts: string[]): Way[] =>
    [...new Set(texts.map(cut))].map((text): Way => [field, text, state]);
  const tenant = String(record[TENANT]);
  const ways = FIELDS.flatMap((field) => through(field, field === TENANT ? [tenant] : textsIn(record[field])));
  if (base === MISSIONS) ways.push(...through(KIND_OF, kindsOf([tenant, ...textsIn(record[OWNER])], textsIn(record[KIND]))));
  return {
    ways: [...ways, ...readersOf(record).map((reader): Way => [READERS, cut(reader), state])],
    entry: [timeOf(record), record._id],
  };
}

/** The states in which each company has records. */
export type States = ReadonlyMap<string, ReadonlySet<State>>;

/** So many stretches are compared for one query, which takes a second. Longer lists of values than fit in don't show a way. */
const MOST_COMPARED = 100_000;

/** The shortest stretches that together lead to every record that may fit, and how many they lead to. */
export function shortestWays(
  base: string,
  { where, tenantId, readers }: Search,
  tenants: States,
  countOf: (stretch: Stretch) => number,
): { ways: Stretch[]; length: number } {
  const known = new Map<string, number>();
  const lengthOf = (ways: Stretch[]): number =>
    ways.reduce((sum, way) => {
      const key = way.join('\n');
      const count = known.get(key) ?? countOf(way);
      known.set(key, count);
      return sum + count;
    }, 0);
  const shortest = (choices: Stretch[][]): Stretch[] => {
    const lengths = choices.map(lengthOf);
    return choices[lengths.indexOf(Math.min(...lengths))] ?? [];
  };
  const through = (field: string, values: readonly string[], states: State[], since: number): Stretch[] =>
    [...new Set(values.map(cut))].flatMap((value) => states.map((state): Stretch => [field, value, state, since]));
  let left = MOST_COMPARED;
  const fits = (count: number): boolean => {
    if (count > left) return false;
    left -= count;
    return true;
  };
  const asked = tenantId === undefined ? [...tenants.keys()] : [tenantId];
  type Texts = [field: string, texts: string[]];
  const choose = (where: Where, given: State[], from: number, above: Texts[]): Stretch[] => {
    const states = given.filter((state) => mayFit(where, STATES[base], state));
    const since = Math.max(from, sinceOf(where));
    const parts = partsOf(where);
    const textsIn = (part: Where, field: string): Texts[] => {
      const texts = wantedTexts(part, field);
      return texts ? [[field, texts]] : [];
    };
    const held = [...above, ...parts.flatMap((part) => [KIND, ...FIELDS].flatMap((field) => textsIn(part, field)))];
    const fewestOf = (name: string): string[] | undefined =>
      held.flatMap(([field, texts]) => (field === name ? [texts] : [])).sort((one, other) => one.length - other.length)[0];
    const kinds = base === MISSIONS ? fewestOf(KIND) : undefined;
    const ofKinds = kinds ? [asked, fewestOf(OWNER)].flatMap((some) => (some ? [[some, kinds] as const] : [])) : [];
    const either = parts.flatMap((part) => (listOf(part['or']).length ? [listOf(part['or'])] : []));
    return shortest([
      through(TENANT, asked, states, since),
      ...(readers && fits(readers.length * states.length) ? [through(READERS, readers, states, since)] : []),
      ...held.flatMap(([field, texts]) =>
        field !== KIND && fits(texts.length * states.length) ? [through(field, texts, states, since)] : [],
      ),
      ...ofKinds.flatMap(([some, of]) =>
        fits(some.length * of.length * states.length) ? [through(KIND_OF, kindsOf(some, of), states, since)] : [],
      ),
      ...either.map((some) => distinct(some.flatMap((one) => choose(one, states, since, held)))),
    ]);
  };
  const ways = choose(where ?? {}, [...new Set(asked.flatMap((id) => [...(tenants.get(id) ?? [])]))], 0, []);
  return { ways, length: lengthOf(ways) };
}

/** No record that fits has its latest date before this time. */
function sinceOf(where: Where): number {
  const times = Object.entries(where).map(([key, value]) => {
    if (key === 'and') return Math.max(0, ...listOf(value).map(sinceOf));
    if (!isTimed(key) || !isObject(value)) return 0;
    return instantOf(value['gte'] ?? value['gt'] ?? (value['between'] as unknown[] | undefined)?.[0]) ?? 0;
  });
  return Math.max(0, ...times);
}

/** The conditions that must all hold. */
const partsOf = (where: Where): Where[] => [where, ...listOf(where['and']).flatMap(partsOf)];

const listOf = (parts: unknown): Where[] => (Array.isArray(parts) ? (parts as unknown[]).filter(isObject) : []);

const distinct = (ways: Stretch[]): Stretch[] => [...new Map(ways.map((way) => [way.join('\n'), way])).values()];

/** Whether a record in this state may fit, whatever else it holds. */
function mayFit(where: Where, field: string | undefined, state: State): boolean {
  if (!field || state === 0) return true;
  return Object.entries(where).every(([key, value]) => {
    if (key === 'and') return listOf(value).every((part) => mayFit(part, field, state));
    if (key === 'or') return !listOf(value).length || listOf(value).some((part) => mayFit(part, field, state));
    if (key !== field && !(key === VERDICT && state === JUDGED)) return true;
    const test = isObject(value) ? conditionTest(value) : equals(value);
    if (state === JUDGED) return key === VERDICT ? test(true) || test(false) : test(FINISHED);
    return test(state) || (state === null && test(undefined));
  });
}
