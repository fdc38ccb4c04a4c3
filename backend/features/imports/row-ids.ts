/** The ids of imported rows follow from the file: an import that was cut off is done again, and finds what it has added already. */
import { clockIn } from '@helpers/time-zones';
import type { Backend, Caller, EntityInput } from '../../backend';
import { newId, stableId } from '../../database/ids';
import type { ImportRequest } from './import-rows';
import { plain } from './sheet';

const DAY_S = 24 * 60 * 60;
const hex = (value: number, digits: number): string => value.toString(16).padStart(digits, '0');

/** Answers the id for the new record of a row; none when the same person has added it from the same file today or yesterday. */
export function rowIds(
  { database }: Backend,
  { tenantId, userId }: Caller,
  { collectionName, dataset, digest, timeZone }: ImportRequest,
): (row: number, record: EntityInput) => string | undefined {
  // A store has one region, that of the latest row: each import says it anew.
  if (collectionName === 'hierarchy') return newId;
  if (collectionName === 'salesdata') return figureIds(timeZone);
  const collection = database.collection(collectionName);
  const file = stableId(tenantId, userId, collectionName, dataset?._id ?? '', digest).slice(0, 11);
  const today = Math.floor(Date.now() / 1000 / DAY_S);
  // Like all ids, they begin with a time, and those of later rows come later.
  const idOn = (day: number, row: number): string => hex(day * DAY_S, 8) + file + hex(row, 5);
  return (row) => {
    const _id = idOn(today, row);
    if (collection.get(_id) ?? collection.get(idOn(today - 1, row))) return undefined;
    // Whoever has deleted the record wants another one, without its history.
    return collection.latestVersion(_id) ? newId() : _id;
  };
}

/** Figures of stores follow from what they measure, so a line that comes again corrects them. Equal lines of one file are counted. */
function figureIds(timeZone?: string): (row: number, record: EntityInput) => string {
  const counts = new Map<string, number>();
  return (_, { locationRef, category, title, value_frequency, reporting_date: date }) => {
    // A colleague elsewhere means the same day.
    const day = date instanceof Date ? +(timeZone ? clockIn(timeZone, date) : date) : 0;
    const what = [locationRef, category, title, value_frequency].map(plain).join('/');
    const count = counts.get(`${what}/${day}`) ?? 0;
    counts.set(`${what}/${day}`, count + 1);
    return stableId(what, day, count);
  };
}
