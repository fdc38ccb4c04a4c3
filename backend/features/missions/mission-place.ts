/** Where a mission is done, and when it is due: fields that follow from others, whoever writes it. */
import type { EntityBase, Where } from '@contract/wire';
import type { Database, EntityInput } from '../../backend';
import { isObject } from '../../query/paths';
import { areEqual, instantOf, textOf } from '../../query/values';

/** The most letters of a store's name and address in a mission. */
const LONGEST_ADDRESS = 1_000;

/** What a mission has from its store. */
export const placeOf = ({ title, address, _geoloc, typeRef, vip }: EntityBase): Record<string, unknown> => ({
  locationTypeRef: typeRef,
  address: [title, address].map(textOf).filter(Boolean).join(' - ').slice(0, LONGEST_ADDRESS),
  _geoloc,
  vip: vip === true ? true : undefined,
});

/** People write visits down as finished, also those that they plan. */
export const plannedVisits = () => ({ type: 'visit', finishedDate: { gt: new Date() } }) satisfies Where;
export const isPlannedVisit = ({ type, finishedDate }: EntityBase): boolean =>
  type === 'visit' && (instantOf(finishedDate) ?? 0) > Date.now();

/**
 * Keeps the type of the mission's store, by which charts tell stores apart. What was written before the store moved, and is only sent now, would
 * lead people to its old address.
 */
export function inItsStore(database: Database, mission: EntityInput, before: EntityBase | undefined): EntityInput {
  const { locationRef, address, status } = mission as EntityBase;
  if (areEqual(locationRef, before?.['locationRef'])) return mission;
  const store = database.collection('locations').get(String(locationRef));
  if (!store) return locationRef ? mission : { ...mission, locationTypeRef: undefined };
  const isAhead = status !== 'finished' || isPlannedVisit(mission as EntityBase);
  const place = isAhead && hasLeft(database, store, address) ? placeOf(store) : { locationTypeRef: store['typeRef'] };
  return { ...mission, ...place };
}

/** Whether this is an address that the store once had. */
function hasLeft(database: Database, store: EntityBase, address: unknown): boolean {
  if (!address || address === placeOf(store)['address']) return false;
  for (const { doc } of database.collection('locations').history(store._id)) if (placeOf(doc)['address'] === address) return true;
  return false;
}

/**
 * A to-do, and a campaign of to-dos, says twice when it is due: in the tasks, and where every mission does. Whichever has changed sets the
 * other. What comes again has no date of its own: the tasks of each round are due as long after its beginning as those of the first.
 */
export function dueOnce(record: EntityInput, before: EntityBase | undefined): EntityInput {
  const { type, todo, duedate, recurrenceType } = record as Record<string, unknown>;
  if (type !== 'todo' || !isObject(todo)) return record;
  if (recurrenceType === 'recurring') return duedate ? { ...record, duedate: null } : record;
  if (areEqual(todo['duedate'], duedate)) return record;
  const isChanged = !areEqual(todo['duedate'], isObject(before?.['todo']) ? before['todo']['duedate'] : undefined);
  const isMoved = !areEqual(duedate, before?.['duedate']) || before?.['recurrenceType'] === 'recurring';
  const due = isChanged ? todo['duedate'] : isMoved ? duedate : (duedate ?? todo['duedate']);
  return { ...record, duedate: due, todo: { ...todo, duedate: due } };
}
