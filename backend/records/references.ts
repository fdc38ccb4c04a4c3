/** A record may refer only to records that its writer can read, so that everything that relies on a reference later can trust it. */
import { COLLECTION_NAMES } from '@contract/collections';
import { isForm } from '@contract/relations';
import type { EntityBase } from '@contract/wire';
import type { Caller, Database } from '../backend';
import { archiveName } from '../database/names';
import { forbidden, invalid } from '../http/errors';
import { isObject } from '../query/paths';
import { areEqual } from '../query/values';
import { PLACES, rightsOf } from '../rights/collection-rights';
import { storedAs } from '../rights/places';
import { readTest } from '../rights/rights';
import type { Entry } from './entry';
import { relationOf } from './relations';

/** Whoever reads a mission may refer to its store and campaign, even if he cannot read these. The fields by which missions name them. */
const OF_MISSIONS: Partial<Record<string, string>> = { locations: 'locationRef', missiondescriptions: 'descriptionRef' };
/** Everybody in the company may refer to these, even to those that he cannot read. */
const OF_COMPANY = ['user', 'customapps'];
/** `guardShared` checks this one: whoever reads a post that shares another one may share that one, too. */
const ASKED_ELSEWHERE = ['sharedFeedRef'];
/** In these collections the company names the fields: one that ends like a reference may hold any answer. */
const WITH_ANSWERS = ['custommodelinstances', 'missiondatas'];

/**
 * The most references in a field. Each is looked up, and nobody else is answered meanwhile. A group may hold all people of a large company.
 */
const MOST_NAMED = 20_000;

/** Checks references that are new. Those that were stored already stay: clients send whole records, with what others have referred to. */
export function checkReferences(entry: Entry): void {
  const { database, caller, collectionName, record, before } = entry;
  dropForms(entry);
  const { within, follows } = rightsOf(collectionName);
  // Everybody in the company reads its groups.
  const places = (follows && within) ?? {};
  for (const [field, value] of Object.entries(record)) {
    const isReference = field.endsWith('Ref') ? !ASKED_ELSEWHERE.includes(field) : Object.hasOwn(places, field);
    if (!isReference || areEqual(value, before?.[field])) continue;
    const known = new Set([before?.[field]].flat());
    const named = [...new Set([value].flat())].filter((id) => !known.has(id));
    // Conditions in the place of an id would fit every record.
    if (named.some(isObject) && !WITH_ANSWERS.includes(collectionName)) throw invalid(`"${field}" names nothing`);
    if (named.length > MOST_NAMED) throw invalid(`"${field}" names too many at once`);
    const collection = collectionOf(record, field);
    for (const id of named) {
      if (typeof id !== 'string') continue;
      const place = collection ?? placeOf(database, id);
      const mayUse = collectionName === 'user' ? mayBelongTo : mayName;
      const isFine = place === undefined || mayUse(database, caller, place, id) || isAtHand(entry, field, id);
      if (!isFine) throw forbidden(`"${field}" names what belongs to others`);
    }
  }
}

/** Whether the writer works with a product that is for others now: what he has of it must still leave the shelf, and its sales count. */
function isAtHand({ database, collectionName, record }: Entry, field: string, id: string): boolean {
  const company = String(record._tenantRef);
  if (field !== 'productRef' || storedAs(database, 'products', id)?._tenantRef !== company) return false;
  // `guardSale` has found it in the incentive.
  if (collectionName === 'incentivesKpi') return true;
  if (collectionName !== 'productbatch') return false;
  const onShelf = database
    .collection('productbatch')
    .find({ aisleRef: String(record['aisleRef']), archived: { neq: true } }, company);
  return onShelf.some(({ productRef }) => productRef === id);
}

const collectionOf = (record: Entry['record'], field: string): string | undefined =>
  Object.hasOwn(PLACES, field)
    ? PLACES[field as keyof typeof PLACES]
    : relationOf(record as EntityBase, field.slice(0, -'Ref'.length))?.collectionName;

const EVERYWHERE = COLLECTION_NAMES.flatMap((name) => [name, archiveName(name)].map((place) => ({ name, place })));

/** Where the record with this id lies. Many fields do not say in which collection, but an id belongs to one record only. */
const placeOf = (database: Database, id: string): string | undefined =>
  EVERYWHERE.find(({ place }) => database.collection(place).get(id))?.name;

const MOST_LOOKED_AT = 1000;

/** Whether the caller may refer to a record. An unknown one was deleted meanwhile, or comes with the same request. */
export function mayName(database: Database, caller: Caller, collectionName: string, id: string): boolean {
  if (mayBelongTo(database, caller, collectionName, id)) return true;
  const field = OF_MISSIONS[collectionName];
  if (!field) return false;
  // Those of years would take too long, and tell no more.
  const missions = database.collection('missions').latest({ [field]: id }, caller.tenantId, MOST_LOOKED_AT);
  return missions.some(readTest(database, caller, 'missions'));
}

/** The same for the store or group of a user: people are asked and told things there, so a mission in the store is not enough. */
export function mayBelongTo(database: Database, caller: Caller, collectionName: string, id: string): boolean {
  const named = storedAs(database, collectionName, id);
  // The operator is of another company than the one that he acts for.
  if (!named || id === caller.userId) return true;
  if (OF_COMPANY.includes(collectionName)) return named._tenantRef === caller.tenantId;
  return readTest(database, caller, collectionName)(named);
}

/** Removes copies of forms. The form to which a record refers is joined when it is read; a copy that was sent could ask anything. */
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
