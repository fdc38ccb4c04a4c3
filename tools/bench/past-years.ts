/** Fills a database with the finished work of former years: copies of the demo's, at earlier dates, each with its own answers and photos. */
import type { LocalDatabase } from '../../backend/database/database';
import { stableId } from '../../backend/database/ids';
import { GROWING } from '../../backend/database/ways';
import type { EntityBase } from '../../src/contract/wire';

const DAY = 86_400_000;
const AT_ONCE = 5000;
/** Work that is still to do is not copied: nobody leaves half a million missions open. */
const DONE = { missions: ['finished', 'archived'], waitlistZuvexaVisits: ['COMPLETE'], productbatch: ['withdrawal', 'markdown'] };

/** Adds so many missions, and as much of all else that grows with them. The dates go back a year for each half a million. */
export async function addPastYears(database: LocalDatabase, missions: number): Promise<void> {
  for (const name of GROWING) {
    const isDone = (record: EntityBase): boolean => {
      const states = DONE[name as keyof typeof DONE];
      return !states || states.includes(String(record['status'] ?? record['state']));
    };
    const models = database.collection(name).all().filter(isDone);
    if (!models.length) continue;
    let copies: EntityBase[] = [];
    for (let at = 0; at < missions; at++) {
      const round = 1 + Math.floor(at / models.length);
      copies.push(copyOf(models[at % models.length]!, round, (at / missions) * (missions / 500_000) * 365 * DAY));
      if (copies.length < AT_ONCE && at < missions - 1) continue;
      await database.seed({ [name]: copies });
      copies = [];
    }
  }
}

const OWN = ['_id', 'missionRef', 'missiondataRef', 'entityRef', 'lessonRef'];

/** A copy of the same round belongs to the mission of that round. */
function copyOf(model: EntityBase, round: number, age: number): EntityBase {
  const copy: Record<string, unknown> = { ...model };
  for (const field of OWN) if (typeof copy[field] === 'string') copy[field] = stableId(copy[field], round);
  for (const [field, value] of Object.entries(copy)) if (value instanceof Date) copy[field] = new Date(value.getTime() - age);
  return copy as unknown as EntityBase;
}
