/*
 * Checks, on real databases in temporary folders, what filling, updating and renewing the demo
 * data does to records that people have touched. The first test fills a folder from one small
 * source, edits it, opens it again and updates it from a second source, so the marks of what was
 * touched must outlast the restart. Its later steps build on the earlier ones: the password checks
 * use the accounts that the update left. The second test compares the order of records before and
 * after a restart.
 */
import type { EntityBase } from '@contract/wire';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { CredentialStore } from '../accounts/credentials';
import { isPassword } from '../accounts/passwords';
import type { Seed } from '../backend';
import { LocalDatabase } from '../database/database';
import { DEMO_TENANTS, addDemoData, renewDemoPassword, updateDemoData } from './demo-data';
import { EVERY_COMPANY } from '../database/companies';

/**
 * The order follows DEMO_TENANTS, and the same objects are kept: the seed below tells tenants
 * apart by identity, not by name.
 */
const [marigold, quill] = DEMO_TENANTS as [(typeof DEMO_TENANTS)[0], (typeof DEMO_TENANTS)[0]];

/** Demo data in which the tenant Marigold has these tasks, by their titles, and these people. */
const sourceOf = (version: string, tasks: Record<string, string>, people: string[]) => {
  // Called once for each demo tenant that is left. The password here is already the hash from the
  // marker; filling takes it off the user and makes a record in credentials instead. The contact's
  // id holds the version, so a second run for quill would add a second contact.
  const seed: Seed = ({ tenant, id, demoPassword }) => ({
    tenants: [{ _id: tenant._id, name: tenant.name }],
    ...(tenant === marigold && {
      aisles: Object.entries(tasks).map(([name, title]) => ({ _id: name, title })),
      user: people.map((name) => ({ _id: id(name), username: name, password: demoPassword })),
    }),
    ...(tenant === quill && { contacts: [{ _id: `contact-${version}` }] }),
  });
  // A mock, so that the test can count how often the source was loaded.
  return { version, load: vi.fn(() => Promise.resolve([{ seed }])) };
};

it('takes new demo data into what is there, and leaves alone what people wrote, changed or deleted', async () => {
  const dataDir = mkdtempSync(join(tmpdir(), 'demo-'));
  const open = () => new LocalDatabase(dataDir, console.error);
  const first = sourceOf('1', { kept: 'Water plants', changed: 'Call Anne', deleted: 'Sweep' }, ['admin', 'leaver']);
  let database = open();
  await addDemoData(database, 1, 'secret', first);
  const aisles = database.collection('aisles');
  // Writing marks both ids as touched. "changed" therefore keeps "Call Bob" although the second
  // source says "Call Eve", while "kept" is left alone here and takes its new title.
  await aisles.put([
    { ...(aisles.get('changed') as EntityBase), title: 'Call Bob' },
    { _id: 'own', title: 'Mine' },
  ]);
  // A deletion counts as touched too, so "deleted" stays away although the second source still has
  // it.
  await aisles.delete(['deleted']);
  const [leaver] = database.collection('user').find({ username: 'leaver' }, EVERY_COMPANY);
  // The second source names the leaver again. He gets no new credentials, because filling makes
  // them only for accounts whose user exists.
  await database.collection('user').delete([leaver!._id]);
  await database.collection('credentials').delete([leaver!._id]);
  // The marker lists accounts by now, so the update skips a tenant whose record is gone.
  await database.collection('tenants').delete([quill._id]);
  await database.close();

  database = open();
  const second = sourceOf('2', { kept: 'Water all plants', changed: 'Call Eve', deleted: 'Sweep', new: 'Bake' }, [
    ...['admin', 'leaver', 'newcomer'],
  ]);
  // No password is passed: the newcomer gets the hash that the marker has kept since the first
  // filling.
  await updateDemoData(database, second);
  const titles = Object.fromEntries(
    database
      .collection('aisles')
      .all()
      .map(({ _id, title }) => [_id, title]),
  );
  expect(titles).toEqual({ kept: 'Water all plants', changed: 'Call Bob', own: 'Mine', new: 'Bake' });
  const users = database.collection('user').all();
  expect(users.map(({ username }) => username).sort()).toEqual(['admin', 'newcomer']);
  const hashes = users.map(({ _id }) => String(database.collection('credentials').get(_id)?.['hash']));
  expect(await Promise.all(hashes.map((hash) => isPassword('secret', hash)))).toEqual([true, true]);
  // Admin and newcomer. A third would mean that the leaver had got his back.
  expect(database.collection('credentials').all()).toHaveLength(2);
  // Still "contact-1" alone: quill was deleted, so "contact-2" was not added.
  expect(database.collection('contacts').all()).toHaveLength(1);

  // The marker now holds version 2, so this returns before it loads anything, and the count stays
  // at one.
  await updateDemoData(database, second);
  expect(second.load).toHaveBeenCalledOnce();

  // Another demo password is none for whoever has chosen his own.
  const [admin, newcomer] = users.map(({ _id }) => _id) as [string, string];
  // This gives admin a hash other than the marker's, and renewing replaces just the hashes that
  // equal the marker's. The newcomer still has that one, so he moves from "secret" to "other".
  await new CredentialStore(database).setPassword(admin, 'my own');
  await renewDemoPassword(database, 'other');
  const isIn = (userId: string, password: string) => new CredentialStore(database).isPassword(userId, password);
  expect([await isIn(admin, 'my own'), await isIn(newcomer, 'other'), await isIn(newcomer, 'secret')]).toEqual([
    true,
    true,
    false,
  ]);
  await database.close();
  rmSync(dataDir, { recursive: true });
});

it('keeps the order of demo data at the next start, with newer records behind', async () => {
  const dataDir = mkdtempSync(join(tmpdir(), 'demo-'));
  let database = new LocalDatabase(dataDir, console.error);
  const titles = () =>
    database
      .collection('aisles')
      .all()
      .map(({ title }) => title);
  // The ids are out of alphabetical order on purpose of the check: reading them back sorted would
  // give a, b, c instead of c, a, b.
  await database.seed({ aisles: ['c', 'a', 'b'].map((_id) => ({ _id, title: `Task ${_id}` })) as EntityBase[] });
  await database.collection('aisles').put([{ title: 'Mine' }]);
  const before = titles();
  await database.close();

  database = new LocalDatabase(dataDir, console.error);
  // Compared with what the first database answered, not with a fixed list.
  expect(titles()).toEqual(before);
  await database.close();
  rmSync(dataDir, { recursive: true });
});
