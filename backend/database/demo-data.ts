/** Fills an empty database with the demo tenants, from the files of `seed/`. */
import type { EntityBase } from '@contract/wire';
import { readdirSync } from 'node:fs';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { hashPassword, isPassword } from '../accounts/passwords';
import type { DemoTenant, Seed } from '../backend';
import type { LocalDatabase } from './database';
import { reviveDates } from './dates';
import { stableId } from './ids';

/**
 * Both ids are derived from the tenant's name, not drawn at random. The id goes on to feed the
 * random sequence and the ids of the records in addDemoData, so a new name here changes the demo
 * data of that tenant.
 */
export const DEMO_TENANTS: DemoTenant[] = [
  { _id: stableId('tenant', 'marigold'), name: 'marigold', domain: 'marigold.example', edition: 'tolvarin' },
  { _id: stableId('tenant', 'quill'), name: 'quill', domain: 'quill.example', edition: 'quelm' },
];

const SEED_FOLDER = join(import.meta.dirname, '../seed');
/**
 * The settings record under this id carries the whole state: no record means none, a record
 * without a hash means unfinished, and one with a hash means complete.
 */
const MARKER = 'demo';

/** Somebody may have stopped the backend while it was filled. */
export function demoStateOf(database: LocalDatabase): 'none' | 'unfinished' | 'complete' {
  const marker = database.collection('settings').get(MARKER);
  return marker ? (marker['hash'] ? 'complete' : 'unfinished') : 'none';
}

/**
 * The marker is written first without a hash and last with one. If the process ends anywhere in
 * between, demoStateOf answers 'unfinished'.
 */
export async function addDemoData(database: LocalDatabase, scale: number, demoPassword: string): Promise<void> {
  const hash = await hashPassword(demoPassword);
  const accounts: string[] = [];
  await database.seed({ settings: [{ _id: MARKER }] });
  const seeds = await loadSeeds();
  for (const tenant of DEMO_TENANTS) {
    const today = new Date();
    // Each tenant has a sequence of its own, so the numbers drawn for one do not depend on how
    // many another one used.
    const random = sequence(tenant._id);
    const id = (...words: (string | number)[]) => stableId(tenant._id, ...words);
    for (const seed of seeds) {
      const records = seed({ tenant, scale, today, id, random, demoPassword });
      for (const [name, list] of Object.entries(records)) {
        // The plain password is taken out before the record is stored. Its presence just puts the
        // id on the list of accounts that get credentials further down.
        const complete = list.map(({ password, ...record }) => {
          if (password !== undefined) accounts.push(record._id);
          return completed(record, name === 'tenants' ? undefined : tenant._id, today);
        });
        await database.seed({ [name]: complete });
      }
    }
  }
  await database.seed({ credentials: accounts.map((_id) => ({ _id, hash, generation: 0 })) });
  await database.seed({ settings: [{ _id: MARKER, accounts, hash }] });
}

/** Whoever starts with another demo password wants to sign in with it. */
export async function renewDemoPassword(database: LocalDatabase, demoPassword: string): Promise<void> {
  const marker = database.collection('settings').get(MARKER);
  if (!marker || (await isPassword(demoPassword, String(marker['hash'])))) return;
  const hash = await hashPassword(demoPassword);
  const accounts = marker['accounts'] as string[];
  // The credentials come before the marker. Should the process stop between the two, the marker
  // still holds the former hash, and the next call with this password does the work again.
  await database.collection('credentials').put(accounts.map((_id) => ({ _id, hash, generation: Date.now() })));
  await database.collection('settings').put([{ ...marker, hash }]);
}

async function loadSeeds(): Promise<Seed[]> {
  const files = readdirSync(SEED_FOLDER).filter((name) => name.endsWith('.ts') && !name.endsWith('.spec.ts'));
  const modules = await Promise.all(
    files.sort().map((name) => import(pathToFileURL(join(SEED_FOLDER, name)).href) as Promise<{ seed?: Seed }>),
  );
  return modules.flatMap(({ seed }) => seed ?? []);
}

/**
 * The tenant is spread before the record, so a _tenantRef that the record brings along wins. A
 * missing _lmt takes the value of _ect, not of today: a record with just an _ect of
 * 2025-03-01T08:00Z gets that instant for both.
 */
function completed(record: EntityBase, tenantId: string | undefined, today: Date): EntityBase {
  const revived = reviveDates(record);
  const _ect = revived._ect ?? today;
  return { ...(tenantId !== undefined && { _tenantRef: tenantId }), ...revived, _ect, _lmt: revived._lmt ?? _ect };
}

/** Numbers from 0 to 1 that look random and are the same at every start. */
function sequence(start: string): () => number {
  let state = parseInt(start.slice(0, 8), 16);
  return () => {
    state = (state + 0x6d2b79f5) | 0;
    let mixed = Math.imul(state ^ (state >>> 15), 1 | state);
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed;
    // The shift by zero turns the signed number into one from 0 to 4294967295, so the quotient can
    // be 0 but stays below 1.
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 4294967296;
  };
}
