/** What somebody sees of a record that is open to him, and can search. */
import type { EntityBase } from '@contract/wire';
import type { Caller, Database } from '../backend';
import { publicPart } from './public-links';
import { mayWrite } from './rights';

/** The ranking needs everybody's courses, but not what each has said of his. */
const PERSONAL = ['ratingComment', 'scormRegistrations'];

/** Nothing where people see whole records. */
export function visiblePart(
  database: Database,
  caller: Caller,
  collectionName: string,
): ((record: EntityBase) => EntityBase) | undefined {
  if (collectionName !== 'courses' || caller.isAdmin || caller.link) return publicPart(caller, collectionName);
  return (record) => {
    if (!PERSONAL.some((field) => field in record) || mayWrite(database, caller, collectionName, record)) return record;
    return Object.fromEntries(Object.entries(record).filter(([name]) => !PERSONAL.includes(name))) as EntityBase;
  };
}
