/**
 * A backend for specs, without demo data: two tenants, "garden" and "paper". Garden has a head office, a region "north"
 * and its store "north-1"; who belongs where is in `PEOPLE`. Everybody's password is `PASSWORD`.
 */
import type { OutboxItem } from '@contract/routes';
import type { EntityBase, EntityQuery } from '@contract/wire';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { LocalAccounts } from '../accounts/accounts';
import { hashPassword } from '../accounts/passwords';
import type { Backend, Caller, Collection, Collections, Database, Records } from '../backend';
import type { LocalDatabase } from '../database/database';
import type { Kinds } from '../database/kinds';
import { censusOf, isCounted } from '../records/census';
import { messagesOf } from '../outbox/outbox.module';
import { createBackend } from '../start/server';
import { type Settings, readSettings } from '../settings';

export const PASSWORD = 'correct horse';

/**
 * Each key becomes the id, user name and first name of a user, and the start of the mail address.
 * `people` uses `groups` twice: for the member lists of the groups, and for who may read the
 * user's record.
 */
const PEOPLE = {
  admin: { _tenantRef: 'garden', roles: ['admin'], groups: ['all'] },
  office: { _tenantRef: 'garden', roles: ['clientadmin'], groups: ['all'] },
  manager: { _tenantRef: 'garden', roles: ['manager'], groups: ['north'] },
  seller: { _tenantRef: 'garden', roles: ['store'], groups: ['north-1'] },
  stranger: { _tenantRef: 'paper', roles: ['admin'], groups: ['paper-all'] },
  operator: { _tenantRef: 'zuvexa', roles: ['admin'], groups: [] },
};
export type PersonName = keyof typeof PEOPLE;

/**
 * `groups` names the parent: "north-1" lies in "north", which lies in "all". Members are listed
 * just where `PEOPLE` puts them, so "all" lists admin and office, but not the seller.
 */
const GROUPS = [
  { _id: 'all', _tenantRef: 'garden', groups: [] },
  { _id: 'north', _tenantRef: 'garden', groups: ['all'] },
  { _id: 'north-1', _tenantRef: 'garden', groups: ['north'] },
  { _id: 'paper-all', _tenantRef: 'paper', groups: [] },
];

/** Each day, at this hour of the day: whoever looks at the calendar some days later finds a round that has just come. */
export const DAILY = { options: { frequency: 'ZUVEXADAY', interval: 1, byhour: new Date().getHours() } };

/**
 * Mind the order: readers, creator, writers. `acl(['north'])` lets "north" read, names no creator
 * and no writers.
 */
export const acl = (r: string[], creator: string | null = null, w: string[] = []) => ({ groups: { r, w }, creator });

/** Specs look at whole collections at once, also at those that grow: theirs are short. */
interface WholeCollections {
  /**
   * The known names come first, because TypeScript takes the first overload that fits; any other
   * name gives a collection of plain records.
   */
  <Name extends keyof Kinds>(name: Name): Collection<Kinds[Name]>;
  (name: string): Collection;
}

/** … and read them so, too. */
interface WholeRecords extends Omit<Records, 'find' | 'count'> {
  find(caller: Caller, collectionName: string, query: Partial<EntityQuery>): EntityBase[];
  count(caller: Caller, collectionName: string, query: Partial<EntityQuery>): number;
}

/**
 * The wider types change what the compiler accepts, not what runs: behind them are the same
 * records and database that `createBackend` made.
 */
export interface TestBackend extends Backend {
  readonly records: WholeRecords;
  readonly database: Omit<Database, 'collection'> & { readonly collection: WholeCollections & Collections };
  /**
   * The fake outbox pushes into this very array. Empty it in place, as a new array assigned here
   * would receive nothing.
   */
  mails: Omit<OutboxItem, '_id' | 'sentAt'>[];
  /** Somebody in his own company. */
  caller(id: string): Caller;
  /** Puts records into the database as they are. */
  fill(records: Record<string, EntityBase[]>): Promise<void>;
  /** Calls an address as somebody, and answers `status`, `body` and `headers`. */
  call(
    who: PersonName | { token: string } | null,
    method: string,
    path: string,
    body?: unknown,
    headers?: object,
  ): Promise<Answer>;
  /**
   * Closes the backend and deletes its temporary folder.
   */
  stop(): Promise<void>;
}

interface Answer {
  status: number;
  headers: Record<string, unknown>;
  // Specs look into answers of every form.
  // eslint-disable-next-line @typescript-eslint/no-explicit-any
  body: any;
}

/**
 * Each call gets a folder of its own, so specs do not share data. `given` is applied last and wins
 * over the defaults; a spec that gives its own `dataDir` has to remove that folder itself, as
 * `stop` deletes the one made here.
 */
export async function startTestBackend(given: Partial<Settings> = {}): Promise<TestBackend> {
  const dataDir = mkdtempSync(join(tmpdir(), 'backend-'));
  const settings = { ...readSettings({ DATA_DIR: dataDir, LOG_LEVEL: 'silent' }, ['--scale', '0']), clientDir: 'none', ...given };
  const backend = await createBackend(settings);
  const database = backend.database as LocalDatabase;
  const mails: TestBackend['mails'] = [];
  // Done after the start, so that it replaces the outbox the backend came with. With an `smtpUrl`,
  // that outbox stays and `mails` remains empty.
  if (!settings.smtpUrl)
    backend.outbox = {
      // One item can become several messages, and each of them counts as a mail.
      send: (item, sender) => {
        mails.push(...messagesOf(database, item, sender));
        return Promise.resolve();
      },
    };
  await database.seed(await people());
  const accounts = backend.accounts as LocalAccounts;

  // Adds to the backend object itself rather than to a copy, so modules and specs go on sharing
  // one object.
  return Object.assign(backend as TestBackend, {
    mails,
    caller: (id: string) => accounts.callerAtHome(id) as Caller,
    fill: async (records: Record<string, EntityBase[]>) => {
      await database.seed(records);
      // Forgotten after the seeding: a count that was made while the records were still being
      // written would otherwise stay.
      for (const name of Object.keys(records)) if (isCounted(name)) censusOf(database, name).forget();
    },
    call: async (
      who: PersonName | { token: string } | null,
      method: string,
      path: string,
      payload?: unknown,
      headers?: object,
    ) => {
      // A name signs in anew with each call, an object brings its own token, and `null` sends no
      // `authorization` at all.
      const user = typeof who === 'string' ? database.collection('user').get(who) : undefined;
      const token = user ? await accounts.signIn(user) : (who as { token: string } | null)?.token;
      const answer = await backend.app.inject({
        method: method as 'GET',
        url: path,
        headers: { host: 'garden.localhost', ...(token && { authorization: `Bearer ${token}` }), ...headers },
        ...(payload !== undefined && { payload: payload as object }),
      });
      // An answer without a content type gives the text "undefined" here, so its body stays a
      // string and is not parsed.
      const isJson = String(answer.headers['content-type']).includes('json');
      return { status: answer.statusCode, headers: answer.headers, body: isJson ? answer.json() : answer.body };
    },
    // The folder goes last, since the database has its files in it until the backend is closed.
    stop: async () => {
      await backend.app.close();
      rmSync(dataDir, { recursive: true });
    },
  });
}

/**
 * Hashes the password once and gives everybody the same hash, which spares a slow step for each
 * person.
 */
async function people(): Promise<Record<string, EntityBase[]>> {
  const hash = await hashPassword(PASSWORD);
  const entries = Object.entries<{ _tenantRef: string; roles: string[]; groups: string[] }>(PEOPLE);
  // Groups and users come from the same `PEOPLE`, so both sides of a membership agree. The
  // operator has no groups: no list names him, and his record has no readers.
  return {
    tenants: ['garden', 'paper', 'zuvexa'].map((name) => ({ _id: name, name, title: name, mainColor: '#123456' })),
    groups: GROUPS.map((group) => ({
      ...group,
      users: { list: entries.flatMap(([name, { groups }]) => (groups.includes(group._id) ? name : [])) },
    })),
    user: entries.map(([name, { groups, ...user }]) => ({
      ...user,
      _id: name,
      username: name,
      email: `${name}@example.org`,
      firstName: name,
      _acl: acl(groups),
    })),
    credentials: entries.map(([_id]) => ({ _id, hash, generation: 0 })),
  };
}
