/**
 * Fills the database with the demo tenants, from the files of `seed/`. After an update, records that are new in the demo are added, and
 * those that nobody has touched become as in new data; what people wrote, changed or deleted stays so.
 */
import type { EntityBase } from '@contract/wire';
import { createHash } from 'node:crypto';
import { readFileSync, readdirSync } from 'node:fs';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { hashPassword, isPassword } from '../accounts/passwords';
import type { Database, DemoTenant, Seed, SeedContext, SeededMessage } from '../backend';
import type { LocalDatabase } from '../database/database';
import { OPERATOR } from '../features/tenants/operator-company';
import { seed as operatorSeed } from '../seed/operator/operator';
import { reviveDates } from '../http/dates';
import { stableId } from '../database/ids';

export const DEMO_TENANTS: DemoTenant[] = [
  { _id: stableId('tenant', 'marigold'), name: 'marigold', domain: 'marigold.example', edition: 'tolvarin' },
  { _id: stableId('tenant', 'quill'), name: 'quill', domain: 'quill.example', edition: 'quelm' },
];

const SEED_FOLDER = join(import.meta.dirname, '../seed');
const MARKER = 'demo';

/** What the demo data is made of. */
export interface DemoSource {
  /** Changes with every change of the demo data. */
  version: string;
  load(): Promise<SeedFile[]>;
}

export interface SeedFile {
  seed?: Seed;
  messages?: (context: SeedContext) => SeededMessage[];
  isOfOperator?: boolean;
}

interface Marker extends EntityBase {
  /** The hash of the demo password. */
  hash: string;
  accounts: string[];
  version?: string;
  scale?: number;
  /** The day from which the dates of the demo are counted. */
  today?: Date;
}

/** Whether the demo data is there. It is unfinished when somebody stopped the backend while it was filled. */
export function demoStateOf(database: Pick<Database, 'collection'>): 'none' | 'unfinished' | 'complete' {
  const marker = markerOf(database);
  return marker ? (marker.hash ? 'complete' : 'unfinished') : 'none';
}

export async function addDemoData(
  database: LocalDatabase,
  scale: number,
  demoPassword: string,
  source = ownSource(),
): Promise<void> {
  const hash = await hashPassword(demoPassword);
  await database.seed({ settings: [{ _id: MARKER }] });
  await fill(database, { _id: MARKER, hash, accounts: [], scale, today: new Date() }, source);
}

/** Answers whether there was anything to renew. */
export async function updateDemoData(database: LocalDatabase, source = ownSource()): Promise<boolean> {
  const marker = markerOf(database);
  if (!marker || marker.version === source.version) return false;
  await fill(database, marker, source);
  return true;
}

const markerOf = (database: Pick<Database, 'collection'>) => database.collection('settings').get(MARKER) as Marker | undefined;

async function fill(database: LocalDatabase, marker: Marker, { version, load }: DemoSource): Promise<void> {
  const { scale = 1, today = new Date(), hash } = marker;
  const accounts = new Set<string>();
  const seeds = await load();
  const isNew = !marker.accounts.length;
  // A tenant that was deleted does not come back.
  const isLeft = ({ _id }: DemoTenant): boolean => isNew || database.collection('tenants').get(_id) !== undefined;
  for (const tenant of [...DEMO_TENANTS.filter(isLeft), OPERATOR]) {
    const random = sequence(tenant._id);
    const id = (...words: (string | number)[]) => stableId(tenant._id, ...words);
    const context: SeedContext = { tenant, scale, today, id, random, demoPassword: hash };
    for (const { seed, messages } of seeds.filter(({ isOfOperator = false }) => isOfOperator === (tenant === OPERATOR))) {
      const untouched: Record<string, EntityBase[]> = {};
      for (const [name, list] of Object.entries(seed?.(context) ?? {})) {
        const touched = database.touchedIdsOf(name);
        const complete = list.map(({ password, ...record }) => {
          if (password !== undefined) accounts.add(record._id);
          return completed(record, name === 'tenants' ? undefined : tenant._id, today);
        });
        untouched[name] = complete.filter(({ _id }) => !touched.has(_id));
      }
      await database.seed(untouched);
      if (messages) await say(database, tenant._id, messages(context));
    }
  }
  const [users, credentials] = [database.collection('user'), database.collection('credentials')];
  const isOpen = (_id: string): boolean => Boolean(users.get(_id)) && !credentials.get(_id);
  await database.seed({ credentials: [...accounts].filter(isOpen).map((_id) => ({ _id, hash, generation: 0 })) });
  await database.seed({ settings: [{ ...marker, accounts: [...accounts], scale, today, version }] });
}

/** Adds the demo's messages to channels that are still empty: where people have written meanwhile, nothing comes between. */
async function say(database: LocalDatabase, tenantId: string, said: SeededMessage[]): Promise<void> {
  const quiet = new Set(said.map(({ channel }) => channel).filter((channel) => !database.hasMessages(tenantId, channel)));
  const writes = said.filter(({ channel }) => quiet.has(channel));
  await Promise.all(writes.map(({ channel, ...message }) => database.messages.append(tenantId, channel, message)));
}

/**
 * Sets the demo accounts to another demo password: whoever starts the backend with one wants to sign in with it. Whoever has chosen a
 * password of his own keeps it.
 */
export async function renewDemoPassword(database: LocalDatabase, demoPassword: string): Promise<void> {
  const marker = markerOf(database);
  if (!marker || (await isPassword(demoPassword, marker.hash))) return;
  const hash = await hashPassword(demoPassword);
  const credentials = database.collection('credentials');
  const unchanged = credentials.all().filter((each) => each['hash'] === marker.hash);
  await credentials.put(unchanged.map(({ _id }) => ({ _id, hash, generation: Date.now() })));
  await database.collection('settings').put([{ ...marker, hash }]);
}

function ownSource(): DemoSource {
  const files = readdirSync(SEED_FOLDER, { recursive: true, encoding: 'utf8' }).filter((name) => /(?<!\.spec)\.\w+$/.test(name));
  const contents = createHash('md5');
  for (const name of files.sort()) contents.update(name).update(readFileSync(join(SEED_FOLDER, name)));
  return { version: contents.digest('hex'), load: loadSeeds };
}

async function loadSeeds(): Promise<SeedFile[]> {
  const files = readdirSync(SEED_FOLDER).filter((name) => name.endsWith('.ts') && !name.endsWith('.spec.ts'));
  const ofCompanies = files.sort().map((name) => import(pathToFileURL(join(SEED_FOLDER, name)).href) as Promise<SeedFile>);
  return [...(await Promise.all(ofCompanies)), { seed: operatorSeed, isOfOperator: true }];
}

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
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 4294967296;
  };
}
