/** Fills a database with the finished work of former years: copies of the demo's, at earlier dates, each with its own answers and photos. */
import type { LocalDatabase } from '../../backend/database/database';
import { EVERY_COMPANY } from '../../backend/database/companies';
import { stableId } from '../../backend/database/ids';
import { GROWING } from '../../backend/database/indexes';
import type { EntityBase } from '../../src/contract/wire';

const DAY = 86_400_000;
/** Half a million missions are the work of a year. */
const A_YEAR = 500_000;
/** Work that is still to do is not copied: nobody leaves half a million missions open. */
const DONE: Record<string, (record: EntityBase) => boolean> = {
  courses: ({ type }) => type === undefined,
  files: ({ origin }) => origin !== 'document',
  missions: ({ status }) => status === 'finished',
  productbatch: ({ archived }) => archived === true,
  waitlistZuvexaVisits: ({ state }) => state === 'COMPLETE',
};
const REFERENCES = ['_id', 'missionRef', 'missiondataRef', 'entityRef'];
/** Nobody has a course twice: those of the past were for people who have left. */
const OF_OTHERS: Record<string, string[]> = { courses: ['ownerRef'] };

/** Adds so many missions, and at most as much of everything else that grows with them. */
export async function addPastYears(database: LocalDatabase, missions: number): Promise<void> {
  const models: EntityBase[][] = [];
  for (const name of GROWING)
    models.push((await database.collection(name).read({}, EVERY_COMPANY)).filter(DONE[name] ?? Boolean));
  const inRound = models[GROWING.indexOf('missions')]!.length;
  const rounds = Math.ceil(missions / inRound);
  // As in life, the oldest records are written first.
  for (let round = rounds; round > 0; round--) {
    const age = (round / rounds) * (missions / A_YEAR) * 365 * DAY;
    const copies = models.map((list, at) => {
      const references = [...REFERENCES, ...(OF_OTHERS[GROWING[at]!] ?? [])];
      return list.slice(0, inRound).map((model) => copyOf(model, references, rounds - round, age));
    });
    await database.seed(Object.fromEntries(GROWING.map((name, at) => [name, copies[at]!])));
  }
}

/** Copies of one round belong together. */
function copyOf(model: EntityBase, references: readonly string[], round: number, age: number): EntityBase {
  const copy: Record<string, unknown> = { ...model };
  for (const field of references) {
    const id = copy[field];
    if (typeof id === 'string') copy[field] = `0${round.toString(16).padStart(7, '0')}${stableId(id).slice(8)}`;
  }
  for (const [field, value] of Object.entries(copy)) if (value instanceof Date) copy[field] = new Date(value.getTime() - age);
  return copy as unknown as EntityBase;
}
