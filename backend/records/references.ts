/** A record names only what its writer reads: whatever is worked out from a reference later may believe it. */
import { COLLECTION_NAMES } from '@contract/collections';
import type { EntityBase } from '@contract/wire';
import type { Caller, Database } from '../backend';
import { archiveName } from '../database/names';
import { forbidden, invalid } from '../errors';
import { isObject } from '../query/paths';
import { areEqual } from '../query/values';
import { PLACES } from '../rights/collection-rights';
import { readTest } from '../rights/rights';
import type { Entry } from './entry';
import { isForm, relationOf } from './relations';

/** Whoever has a mission need read neither its store nor its campaign. By which field it names them. */
const OF_MISSIONS: Partial<Record<string, string>> = { locations: 'locationRef', missiondescriptions: 'descriptionRef' };
/** Colleagues, and the apps of the company, are named by people who may not read all of them. */
const OF_COMPANY = ['user', 'customapps'];
/** Whoever reads a post that passes on another one passes that on, too, as `guardShared` says. */
const ASKED_ELSEWHERE = ['sharedFeedRef'];
/** Here the company gives the fields their names: one that ends alike may hold any answer. */
const WITH_ANSWERS = ['custommodelinstances', 'missiondatas'];

/** Each is looked up, and nobody is answered meanwhile. A group may have all people of a large company. */
const MOST_NAMED = 20_000;

/** Looks at what is new, as it will be stored: clients send whole records, also with what others have named in them. */
export function checkReferences(entry: Entry): void {
  const { database, caller, collectionName, record, before } = entry;
  dropForms(entry);
  for (const [field, value] of Object.entries(record)) {
    const isReference = field.endsWith('Ref') ? !ASKED_ELSEWHERE.includes(field) : Object.hasOwn(PLACES, field);
    if (!isReference || areEqual(value, before?.[field])) continue;
    const known = new Set([before?.[field]].flat());
    const named = [...new Set([value].flat())].filter((id) => !known.has(id));
    // A condition in the place of an id would name them all.
    if (named.some(isObject) && !WITH_ANSWERS.includes(collectionName)) throw invalid(`"${field}" names nothing`);
    if (named.length > MOST_NAMED) throw invalid(`"${field}" names too many at once`);
    const collection = collectionOf(record, field);
    for (const id of named) {
      if (typeof id !== 'string') continue;
      const place = collection ?? placeOf(database, id);
      const isFine = place === undefined || (collectionName === 'user' ? mayBelongTo : mayName)(database, caller, place, id);
      if (!isFine) throw forbidden(`"${field}" names what belongs to others`);
    }
  }
}

const collectionOf = (record: Entry['record'], field: string): string | undefined =>
  Object.hasOwn(PLACES, field)
    ? PLACES[field as keyof typeof PLACES]
    : relationOf(record as EntityBase, field.slice(0, -'Ref'.length))?.collectionName;

const EVERYWHERE = COLLECTION_NAMES.flatMap((name) => [name, archiveName(name)].map((place) => ({ name, place })));

/** Many fields do not say what they name. An id is one record's, whatever it is. */
const placeOf = (database: Database, id: string): string | undefined =>
  EVERYWHERE.find(({ place }) => database.collection(place).get(id))?.name;

const storedAs = (database: Database, collectionName: string, id: string): EntityBase | undefined =>
  database.collection(collectionName).get(id) ?? database.collection(archiveName(collectionName)).get(id);

/** What is not there was deleted meanwhile, or comes with the same request. */
export function mayName(database: Database, caller: Caller, collectionName: string, id: string): boolean {
  if (mayBelongTo(database, caller, collectionName, id)) return true;
  const field = OF_MISSIONS[collectionName];
  const missions = field ? database.collection('missions').find({ [field]: id }, caller.tenantId) : [];
  return missions.some(readTest(database, caller, 'missions'));
}

/** Where somebody works, he is asked and told: for that it is not enough to have had a mission there. */
export function mayBelongTo(database: Database, caller: Caller, collectionName: string, id: string): boolean {
  const named = storedAs(database, collectionName, id);
  if (!named) return true;
  if (OF_COMPANY.includes(collectionName)) return named._tenantRef === caller.tenantId;
  return readTest(database, caller, collectionName)(named);
}

/** The form that a record refers to is put into it when it is read. A copy that came along could ask anything. */
function dropForms({ record }: Entry): void {
  for (const [field, value] of Object.entries(record)) {
    if (typeof value !== 'object' || !value || !isForm(field)) continue;
    record[field] = Array.isArray(value) ? value.map(withoutSlides) : withoutSlides(value);
  }
}

function withoutSlides(copy: unknown): unknown {
  if (!isObject(copy) || !('slides' in copy)) return copy;
  const { slides: _, ...others } = copy;
  return others;
}
