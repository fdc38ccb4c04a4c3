/*
 * Runs the tenant routes against a test backend and then looks into its database, files and
 * messages. Before each test of the main group, a small company called shop is filled in beside
 * the tenants the backend brings along. Jobs are started over HTTP and polled until they are done,
 * while backups and the clocks' work are also called directly, so that a test can set the date.
 * Expected values follow from the dates and ids in RECORDS, so a change there shifts the counts
 * and days further down.
 */
import type { EntityBase } from '@contract/wire';
import { mkdirSync, readFileSync, rmdirSync, truncateSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { Readable } from 'node:stream';
import { setTimeout as wait } from 'node:timers/promises';
import type { LocalDatabase } from '../../database/database';
import { stableId } from '../../database/ids';
import { fileAddress, ownAddress } from '../../media/addresses';
import { FileStore } from '../../media/file-store';
import { acl, PASSWORD, type PersonName, startTestBackend, type TestBackend } from '../../testing/test-backend';
import { linkRunningQueues } from '../waitlist/store-links';
import { Backups } from './backups';
import { forgetDeletedPeople } from './deleted-people';
import { EVERY_COMPANY } from '../../database/companies';

/**
 * The same name gives the same id each time, so a test can name a record's id without keeping it
 * from an earlier step.
 */
const id = (name: string) => stableId('spec', name);
const SHOP = id('shop');
/**
 * The record is spread last and may override the defaults. The test on moving dates needs this to
 * give a post a later creation date.
 */
const shop = (record: EntityBase): EntityBase => ({ _tenantRef: SHOP, _ect: new Date('2030-03-01T08:00:00'), ...record });

/** A tenant with a person, her group and store, and her work there. */
const RECORDS: Record<string, EntityBase[]> = {
  tenants: [{ _id: SHOP, name: 'shop', title: 'Shop', appType: 'quelm', demoDate: new Date('2030-03-10T12:00:00') }],
  user: [
    shop({
      _id: id('ada'),
      username: 'ada@shop.example',
      email: 'ada@shop.example',
      pushToken: 'phone of Ada',
      roles: ['admin'],
      locationRef: id('store'),
      _acl: acl([id('team')]),
    }),
  ],
  groups: [shop({ _id: id('team'), title: 'Team', groups: [], users: { list: [id('ada')] } })],
  locations: [shop({ _id: id('store'), title: 'Store', _acl: acl([id('team')]) })],
  aclPermissionList: [shop({ _id: 'Basics', aclPermissionsRef: ['store'] })],
  aclRole: [shop({ _id: id('role'), title: 'Seller', aclPermissionListsRef: ['Basics'], usersRef: [id('ada')] })],
  missions: [
    shop({
      _id: id('mission'),
      title: 'Window',
      locationRef: id('store'),
      ownerRef: id('ada'),
      day: '2030-03-12',
      duedate: new Date('2030-03-12T18:00:00'),
      seenBy: { [id('ada')]: true },
      _acl: acl([id('team')], id('ada')),
    }),
  ],
};

it('begins a company with a group for all its people, which its first one is in', async () => {
  const backend = await startTestBackend();
  await backend.call('operator', 'POST', '/api/tenants', { _id: id('new'), name: 'new', title: 'Quarry' });
  expect(backend.database.collection('tenants').get(id('new'))).toMatchObject({ customizeUI: true });
  const person = (username: string) => ({ username, firstName: username, _tenantRef: id('new') });
  // Ada has to come first: the group is expected to list her alone, although Ben joins the same
  // company right after her.
  for (const name of ['ada', 'ben']) await backend.call('operator', 'POST', '/api/user', person(name));
  const [ada] = backend.database.collection('user').find({ username: 'ada' }, EVERY_COMPANY);
  expect(backend.database.collection('groups').all(id('new'))).toMatchObject([{ title: 'Quarry', users: { list: [ada!._id] } }]);
  const [{ _id: group }] = backend.database.collection('groups').all(id('new')) as [EntityBase];
  // Membership is checked from the caller's side too, since the list in the group alone does not
  // show that her session counts her in.
  expect(backend.caller(ada!._id)?.groups).toContain(group);
  await backend.stop();
});

describe('tenants as a whole', () => {
  let backend: TestBackend;
  let backups: Backups;
  // The backups object here is separate from the one inside the backend, but both work on the same
  // data directory and database. A backup made directly in a test can therefore be found through
  // the routes.
  beforeEach(async () => {
    backend = await startTestBackend();
    const { dataDir } = backend.settings;
    backups = new Backups(dataDir, backend.database as LocalDatabase, new FileStore(dataDir));
    await backend.fill(RECORDS);
    // Ada borrows the password hash of the existing admin, which lets her sign in with the common
    // test password.
    const { hash } = backend.database.collection('credentials').get('admin') as EntityBase;
    await backend.fill({ credentials: [{ _id: id('ada'), hash, generation: 0 }] });
  });
  afterEach(() => backend.stop());

  // A body makes it a POST, and without one it is a GET.
  const call = (who: PersonName, path: string, body?: unknown) => backend.call(who, body ? 'POST' : 'GET', `/api/${path}`, body);
  // Starts a job as the operator and asks for it every few milliseconds until its progress is
  // exactly 1, then returns its output. It suits requests that are accepted, because a refusal
  // brings no job whose id could be polled.
  const run = async (path: string, body: unknown) => {
    const { body: job } = await call('operator', `demoManagement/${path}`, body);
    for (;;) {
      const answer = (await backend.call('operator', 'GET', `/public/jobs/${job._id}`)).body;
      if (answer.progress === 1) return answer.data.output;
      await wait(5);
    }
  };
  // Fetches a tenant's single record and fails when there are none or several. After a second copy
  // it thereby also proves that nothing was doubled.
  const only = (name: string, tenantId: string) => {
    const records = backend.database.collection(name).all(tenantId);
    expect(records).toHaveLength(1);
    return records[0] as EntityBase;
  };
  // Takes the last entry of the list, which is the backup just made, and returns it with its name
  // and path.
  const madeBackup = async () => {
    await backups.make(backend.database.collection('tenants').get('garden') as EntityBase);
    return (await backups.list('garden')).at(-1)!;
  };

  it('are copied with everything that belongs together, onto another day, as often as one likes', async () => {
    const photo = await new FileStore(backend.settings.dataDir).keep(SHOP, Readable.from(['<svg>']), 'a');
    // The text holds a mission's id and a file's address inside HTML, so copying has to replace
    // references within strings as well as in fields made for them.
    const post = `<a href="/missions/${id('mission')}">Window</a><img src="${fileAddress(SHOP, photo.name)}">`;
    // The film points to its recording and the recording points back. Neither can be copied first
    // with a finished reference, so the new ids must be known for both.
    const film = shop({ _id: id('film'), type: 'archived', broadcastRef: id('broadcast'), recordingRef: id('recording') });
    await backend.fill({
      feeds: [shop({ _id: id('post'), description: post, algorithm: { model_name: 'shelf', model_version: '1' } })],
      deep_learning_json_files: [shop({ _id: 'shelf/1/classes.json' })],
      arexperience: [shop({ _id: id('goods'), name: 'Tea', tcId: 'learned', wtoUrl: 'tea.wtc' })],
      broadcasts: [shop({ _id: id('broadcast') })],
      livevideos: [film],
      recordings: [shop({ _id: id('recording'), live: film._id, isComplete: true })],
    });
    const recorded = (recordingId: string) => join(backend.settings.dataDir, 'recordings', recordingId);
    mkdirSync(recorded(''), { recursive: true });
    writeFileSync(recorded(id('recording')), 'A walk');
    // The shop's demo date is 10 March and the target 10 April, so everything moves by 31 days:
    // the mission from 12 March to 12 April, and its creation from 1 March to 1 April.
    const copying = { copyFromId: SHOP, copyToId: 'paper', targetDate: '2030-04-10T00:00:00' };
    expect(await run('CopyTenantToTenant', copying)).toEqual({ data: { count: 12 }, errors: [] });
    // The second run has the same count, and the single records found below show that it replaced
    // the first copy.
    expect(await run('CopyTenantToTenant', copying)).toEqual({ data: { count: 12 }, errors: [] });
    const [broadcast, recording] = [only('broadcasts', 'paper'), only('recordings', 'paper')];
    expect(only('livevideos', 'paper')).toMatchObject({ broadcastRef: broadcast._id, recordingRef: recording._id });
    // The content lies in a file named after the recording's id, so the copy needs a file under
    // its own new id.
    expect(readFileSync(recorded(recording._id), 'utf8')).toBe('A walk');

    const [store, mission, role] = ['locations', 'missions', 'aclRole'].map((name) => only(name, 'paper'));
    // The tenant's name goes before the @ sign, because the original Ada keeps her username and
    // both must be able to sign in.
    const ada = backend.database.collection('user').find({ username: 'ada+paper@shop.example' }, EVERY_COMPANY)[0]!;
    const team = backend.database.collection('groups').find({ title: 'Team' }, 'paper')[0]!;
    expect(ada).toMatchObject({ email: 'ada+paper@shop.example', locationRef: store!._id });
    // With the token copied too, messages for the copied Ada would reach the original's phone.
    expect(ada).not.toHaveProperty('pushToken');
    expect(team['users']).toEqual({ list: [ada._id] });
    // Ids are replaced wherever they occur: in plain references, in the access list and even as
    // the key in seenBy.
    expect(mission).toMatchObject({
      title: 'Window',
      locationRef: store!._id,
      ownerRef: ada._id,
      seenBy: { [ada._id]: true },
      day: '2030-04-12',
      duedate: new Date('2030-04-12T18:00:00'),
      _ect: new Date('2030-04-01T08:00:00'),
      _acl: acl([team._id], ada._id),
    });
    // The list's id "Basics" is replaced in the role that refers to it, while the permission
    // "store" is no record's id and stays as it is.
    expect(role!['aclPermissionListsRef']).toEqual([only('aclPermissionList', 'paper')._id]);
    expect(only('aclPermissionList', 'paper')['aclPermissionsRef']).toEqual(['store']);
    const { algorithm, description } = only('feeds', 'paper') as unknown as {
      algorithm: { model_name: string };
      description: string;
    };
    // The classes file is found by an id built from the model's name and version. Both have to
    // change together, or the copied post would point to a model without its classes.
    expect(only('deep_learning_json_files', 'paper')._id).toBe(`${algorithm.model_name}/1/classes.json`);
    // Else a change in the copy would change what the original's phones recognise.
    const learned = [SHOP, 'paper'].map((tenantId) => only('arexperience', tenantId)['tcId']);
    expect(learned).toEqual(['learned', undefined]);
    expect(description).toContain(`/missions/${mission!._id}`);
    // The photo was kept for the shop only, so it answers under the other tenant's address only if
    // the copy took it along.
    expect((await backend.call(null, 'GET', `/cloudinary/paper/upload/${photo.name}`)).status).toBe(200);

    // Signing in shows that the credentials were copied with the account. The target keeps its own
    // id and name and takes on the app type of the source.
    const signIn = await backend.call(null, 'POST', '/auth/login', { username: ada['username'], password: PASSWORD });
    expect(signIn.body.tenant).toMatchObject({ _id: 'paper', name: 'paper', appType: 'quelm' });
    // The source must come out of two copies exactly as it went in.
    expect(only('missions', SHOP)).toEqual(RECORDS['missions']![0]);
  });

  it('have queues of their own, also when they were copied with the links of the original', async () => {
    const theirs = ownAddress('s/theirs');
    // The store has a running queue whose link belongs to the shop. Copied as it is, it would lead
    // the customers of the copy into the shop's queue.
    const running = { ...RECORDS['locations']![0]!, activateWaitlist: true, waitlistUrl: theirs };
    await backend.fill({ locations: [running], shortlinks: [shop({ _id: id('link'), slashtag: 'theirs', destination: 'x' })] });
    const copied = async () => {
      await run('CopyTenantToTenant', { copyFromId: SHOP, copyToId: 'paper' });
      return only('locations', 'paper');
    };
    const store = await copied();
    const [link] = backend.database.collection('shortlinks').all('paper');
    expect(store['waitlistUrl']).toBe(ownAddress(`s/${String(link!['slashtag'])}`));
    expect(link!['destination']).toContain(`id=${store._id}&tenantRef=paper`);
    // Copying again must not change the address, since people may already have the link to the
    // copied store's queue.
    expect((await copied())['waitlistUrl']).toBe(store['waitlistUrl']);
    // Puts the shop's link back into the copied store, then runs the linking alone. It has to
    // notice that a link which is present belongs to another tenant, and replace it.
    await backend.fill({ locations: [{ ...store, waitlistUrl: theirs }] });
    await linkRunningQueues(backend);
    // The pattern accepts any short link except one that begins with the shop's own tag.
    expect(only('locations', 'paper')['waitlistUrl']).toMatch(/\/s\/(?!theirs)/);
    expect(only('locations', SHOP)['waitlistUrl']).toBe(theirs);
  });

  it('move to another day once, without what people have added since', async () => {
    // This post was created on 20 March, after the shop's demo date of 10 March, which marks it as
    // added by people and not part of the demo.
    const added = shop({ _id: id('added'), _ect: new Date('2030-03-20T09:00:00'), date: new Date('2030-03-20T09:00:00') });
    await backend.fill({ feeds: [added] });
    const shift = { tenantId: SHOP, targetDate: '2030-03-25T00:00:00' };
    // Both jobs are asked for at once and run in turn. The first moves the dates by 15 days, from
    // 10 to 25 March; the second finds the demo already on the target day and changes nothing.
    const [first, second] = await Promise.all([run('shiftDemoTenantDates', shift), run('shiftDemoTenantDates', shift)]);
    // Sorted, because it does not matter which of the two jobs came first.
    expect([first.data.count, second.data.count].sort()).toEqual([0, 6]);
    expect(only('missions', SHOP)).toMatchObject({ day: '2030-03-27', duedate: new Date('2030-03-27T18:00:00') });
    expect(only('feeds', SHOP)).toEqual(added);
  });

  it('take along what was said in their channels', async () => {
    const { messages } = backend.database as LocalDatabase;
    const said = (tenantId: string, channel: string) => messages.read(tenantId, channel, { count: 10 });
    // Time tokens count in ten-thousandths of a millisecond, so four zeros after the milliseconds
    // give the right scale.
    const at = (day: string) => `${Date.parse(`${day}T09:00:00`)}0000`;
    // The channel's name contains the mission's id, so the copied messages have to move to a
    // channel named after the copied mission.
    const channel = `kanban_${id('mission')}`;
    await messages.append(SHOP, channel, { message: { by: id('ada') }, timetoken: at('2030-03-05') });
    await run('CopyTenantToTenant', { copyFromId: SHOP, copyToId: 'paper', targetDate: '2030-04-10T00:00:00' });
    const ada = backend.database.collection('user').find({ username: 'ada+paper@shop.example' }, EVERY_COMPANY)[0]!;
    const copied = `kanban_${only('missions', 'paper')._id}`;
    // Both the author inside the message and its time are converted: 5 March and 31 days make 5
    // April.
    expect(said('paper', copied)).toEqual([{ message: { by: ada._id }, timetoken: at('2030-04-05') }]);
    await run('shiftDemoTenantDates', { tenantId: SHOP, targetDate: '2030-03-25T00:00:00' });
    // Shifting moves the messages in place by 15 days, from 5 to 20 March.
    expect(said(SHOP, channel)).toMatchObject([{ timetoken: at('2030-03-20') }]);
    await run('deleteTenant', { deleteTenantId: SHOP });
    // Deleting the shop empties its own channel, while the message in the copy remains.
    expect([said(SHOP, channel), said('paper', copied).length]).toEqual([[], 1]);
  });

  it('are deleted without a trace in the others, and come back from their last backup', async () => {
    const { data, errors } = await run('deleteTenant', { deleteTenantId: SHOP });
    // The seven records of the shop and Ada's credentials make eight.
    expect([data.count, errors]).toEqual([8, []]);
    const { database } = backend;
    // Goes through all collections the database knows, so one that the deletion overlooks makes
    // the test fail.
    const left = database.collectionNames().flatMap((name) => database.collection(name).all(SHOP));
    expect([left, [...database.collection('missions').history()], database.collection('credentials').get(id('ada'))]).toEqual([
      [],
      [],
      undefined,
    ]);
    // The neighbour's people are counted to show that the deletion kept to one tenant.
    expect(database.collection('user').all('garden')).toHaveLength(4);

    // The deletion made this backup itself. It is listed although its tenant is gone, because the
    // operator is asking from his own tenant.
    const [s3Key] = (await call('operator', 'AdminDashboard/listBackup', { clusterName: 'local', date: new Date() })).body;
    const collections = ['user', 'groups', 'missions'];
    // The three collections hold one record each, yet four are counted. The sign-in below works
    // only if Ada's credentials came back with her account.
    expect((await call('operator', 'AdminDashboard/restoreBackup', { s3Key, collections })).body).toEqual({ count: 4 });
    // Everything is as before except the time of the last change, which the restore sets anew.
    expect(only('missions', SHOP)).toEqual({ ...RECORDS['missions']![0], _lmt: expect.any(Date) });
    const signIn = await backend.call(null, 'POST', '/auth/login', { username: 'ada@shop.example', password: PASSWORD });
    expect(signIn.status).toBe(200);
  });

  it('are only for those who may, and never deleted under the feet of the caller', async () => {
    // prettier-ignore
    const cases: [PersonName, string, object, number][] = [
      ['admin',    'demoManagement/deleteTenant',         { deleteTenantId: 'garden' },                      403],
      ['admin',    'demoManagement/shiftDemoTenantDates', { tenantId: 'garden' },                            403],
      ['admin',    'demoManagement/CopyTenantToTenant',   { copyFromId: 'paper', copyToId: 'garden' },       403],
      ['operator', 'demoManagement/deleteTenant',         { deleteTenantId: 'zuvexa' },                      403],
      ['operator', 'demoManagement/deleteTenant',         { deleteTenantId: 'nobody' },                      404],
      ['operator', 'demoManagement/CopyTenantToTenant',   { copyFromId: 'paper', copyToId: 'paper' },        400],
      ['operator', 'demoManagement/shiftDemoTenantDates', { tenantId: 'paper', targetDate: 'tomorrow' },     400],
      ['manager',  'AdminDashboard/listBackup',           { clusterName: 'local' },                          403],
      ['admin',    'AdminDashboard/restoreBackup',        { s3Key: '../token.key', collections: ['user'] },  404],
    ];
    // All of these are refused before a job starts, so the status of the first answer is enough.
    // None of them changes data, which is why they can run side by side.
    const answers = await Promise.all(cases.map(([who, path, body]) => call(who, path, body)));
    // Each row is rebuilt with the status that really came, so a failure shows who asked for what.
    expect(cases.map((row, at) => [...row.slice(0, 3), answers[at]!.status])).toEqual(cases);
  });

  it('get collections back as they were, archived and deleted records too', async () => {
    // The date is there to show that it returns from the backup as a date and not as text.
    const memo = (name: string, title: string) => ({ _id: id(name), _tenantRef: 'garden', title, due: new Date(5) });
    await backend.fill({ memos: [memo('a', 'Kept'), memo('b', 'Changed'), memo('c', 'Deleted'), memo('d', 'Archived')] });
    const { name: s3Key } = await madeBackup();
    const titles = (of = 'memos') =>
      backend.database
        .collection(of)
        .all('garden')
        .map(({ title }) => title)
        .sort();
    const before = titles();
    // One memo each is changed, deleted and archived, and a new one is added, so the restore has
    // to undo every kind of change. The contact belongs to a collection that is not asked for.
    await backend.call('admin', 'PATCH', `/api/memos/${id('b')}`, { title: 'Spoilt' });
    await backend.call('admin', 'DELETE', `/api/memos/${id('c')}`);
    await call('admin', 'memos/archive', { ids: [id('d')] });
    await call('admin', 'memos', { title: 'New' });
    await call('admin', 'contacts', { title: 'Not asked for' });
    const changed = titles();

    // The stranger gets 404 and not 403: he may restore backups, but this one is not among those
    // of his tenant.
    expect((await call('stranger', 'AdminDashboard/restoreBackup', { s3Key, collections: ['memos'] })).status).toBe(404);
    // Five changes undo it all: the changed memo, the deleted one and the archived one are written
    // back, the archived copy is removed, and so is the new memo. The one that stayed the same is
    // not counted.
    expect((await call('admin', 'AdminDashboard/restoreBackup', { s3Key, collections: ['memos'] })).body).toEqual({ count: 5 });
    expect([titles(), titles('memos_archive'), titles('contacts')]).toEqual([before, [], ['Not asked for']]);

    const list = (await call('admin', 'AdminDashboard/listBackup', { clusterName: 'local' })).body;
    // The second entry is the backup which the restore made of the state it was about to replace.
    expect(list).toEqual([s3Key, expect.stringMatching(/^local_garden_.*Z\.tgz$/)]);
    // Restoring that second backup undoes the restore itself and leads back to the changed memos.
    await call('admin', 'AdminDashboard/restoreBackup', { s3Key: list[1], collections: ['memos'] });
    expect(titles()).toEqual(changed);
  });

  it('offer the operator who acts for one of them its own backups alone', async () => {
    const { name: s3Key } = await madeBackup();
    // The new token names the other tenant, while the operator's stored account still belongs to
    // his own. This difference is what narrows the list.
    const { token } = (await call('operator', 'businesslogic/impersonateTenantAdmin', { params: { tenantId: 'paper' } })).body
      .data;
    const ask = (path: string, body: object) => backend.call({ token }, 'POST', `/api/AdminDashboard/${path}`, body);
    expect((await ask('listBackup', { clusterName: 'local' })).body).not.toContain(s3Key);
    // Knowing the name is not enough, because restoring looks it up in the same narrowed list.
    expect((await ask('restoreBackup', { s3Key, collections: ['memos'] })).status).toBe(404);
  });

  it('get a backup twice a day, which is kept for a month, and with it the files of a deleted tenant', async () => {
    const files = new FileStore(backend.settings.dataDir);
    const photos = await Promise.all(['garden', 'paper'].map((tenantId) => files.keep(tenantId, Readable.from(['a']), 'a.txt')));
    const counts = async () => Promise.all(['garden', 'paper'].map(async (tenantId) => (await backups.list(tenantId)).length));
    const HOUR = 3_600_000;
    const start = Date.now();
    const seen: unknown[] = [];
    // Only the date is faked. Real timers must go on, or the awaited work on files could hang.
    vi.useFakeTimers({ toFake: ['Date'] });
    // At 0 hours the first backup is made, at 11 it is too early for another, and at 13 the second
    // is due. After 40 days both have expired: the existing tenant gets a new one, the deleted
    // tenant gets none.
    for (const hours of [0, 11, 13, 40 * 24]) {
      vi.setSystemTime(start + hours * HOUR);
      if (hours > 24) await backend.database.collection('tenants').delete(['garden']);
      await backups.makeThoseDue(backend);
      seen.push(await counts());
    }
    vi.useRealTimers();
    expect(seen).toEqual([
      [1, 1],
      [1, 1],
      [2, 2],
      [0, 1],
    ]);
    // The stored name ends with an extension, but files are looked up by the part before the dot.
    // The deleted tenant's file has gone with its last backup, and the other's is still there.
    const left = await Promise.all(photos.map(({ name }, at) => files.find(['garden', 'paper'][at]!, name.split('.')[0]!)));
    // By now 50 days have passed since the last backup, more than it is usually kept. Clearing it
    // away without a successor would leave the tenant with none at all.
    expect(left).toEqual([undefined, photos[1]]);
    // While none can be made, the last one stays.
    vi.useFakeTimers({ toFake: ['Date'], now: start + 90 * 24 * HOUR });
    const make = vi.spyOn(backups, 'make').mockRejectedValue(new Error('The disk is full'));
    await backups.makeThoseDue(backend);
    expect((await counts())[1]).toBe(1);
    make.mockRestore();
    vi.useRealTimers();
  });

  it('forget somebody whom they have deleted with the last backup in which he is, and nobody else', async () => {
    const users = backend.database.collection('user');
    // The telephone number serves as a marker: as long as it can be found in a person's history,
    // that person is not forgotten.
    const person = (name: string) => ({ _id: id(name), _tenantRef: 'garden', username: name, telephone: 'Secret' });
    await users.put(['deleted', 'left', 'back', 'here'].map(person));
    // Each mission names two people, one of whom may be forgotten while the other stays. The score
    // is also an object with a value but no person, and must survive untouched.
    const byTwo = (one: string, other: string): EntityBase => ({
      _id: id(one),
      _tenantRef: 'garden',
      ownerRef: id(one),
      ownerDisplayName: one,
      validatedByRef: id(other),
      validatedBy: other,
      score: { value: 80 },
      todo: { values: [{ user: { value: { _id: id(one), firstName: one } } }] },
    });
    await backend.fill({ missions: [byTwo('deleted', 'here'), byTwo('left', 'back')] });
    // Two people are archived, and then one is deleted from the archive as well. So "left" is
    // still kept in the archive, whereas "back" is as deleted as somebody removed directly.
    await backend.database.move([id('left'), id('back')], 'user', 'user_archive', { operation: 'archive' });
    await backend.database.collection('user_archive').delete([id('back')]);
    await users.delete([id('deleted')]);
    const known = async (days: number) => {
      // The days are counted from the real present each time, because the real clock is restored
      // after each call. The second call thus stands at 31 days and not at 60.
      vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + days * 24 * 3_600_000 });
      await forgetDeletedPeople(backend, backend.database as LocalDatabase);
      vi.useRealTimers();
      const text = (name: string, where: string) => JSON.stringify([...backend.database.collection(where).history(id(name))]);
      // Both collections are searched, since an archived person has left history in each.
      return ['deleted', 'left', 'back', 'here'].map((name) =>
        ['user', 'user_archive'].some((where) => text(name, where).includes('Secret')),
      );
    };
    // After 29 days a backup may still contain the deleted people, so all four are known. After 31
    // days the two deleted ones are forgotten, the archived and the present one are not.
    expect([await known(29), await known(31)]).toEqual([
      [true, true, true, true],
      [false, true, false, true],
    ]);
    const missions = backend.database.collection('missions');
    const task = (value: object) => ({ score: { value: 80 }, todo: { values: [{ user: { value } }] } });
    // The owner's name is removed from the field and from the nested value, where the id alone
    // remains. The validator is still there and keeps his name.
    expect(missions.get(id('deleted'))).toEqual(
      expect.objectContaining({ ...task({ _id: id('deleted') }), ownerDisplayName: undefined, validatedBy: 'here' }),
    );
    // Here it is the other way round: the owner is only archived and keeps his name, while the
    // validator was deleted from the archive and loses his.
    expect(missions.get(id('left'))).toEqual(
      expect.objectContaining({
        ...task({ _id: id('left'), firstName: 'left' }),
        ownerDisplayName: 'left',
        validatedBy: undefined,
      }),
    );
    const { body: rows } = await call('admin', 'user_store/query', { where: { _id: id('deleted') } });
    expect(rows).toEqual([]);
    const touched = (backend.database as LocalDatabase).touchedIdsOf('user');
    // The id still counts as touched, although nothing more is told about the person.
    expect(touched.has(id('deleted'))).toBe(true);
  });

  it('lose nothing when a backup is damaged or the disk fails', async () => {
    await backend.fill({ memos: [{ _id: 'a', _tenantRef: 'garden', title: 'Old' }] });
    // The path is needed below to damage the backup file itself.
    const { name: s3Key, path } = await madeBackup();
    await backend.call('admin', 'PATCH', '/api/memos/a', { title: 'New' });
    await call('admin', 'memos', { title: 'Newer' });
    const restore = async () =>
      (await call('admin', 'AdminDashboard/restoreBackup', { s3Key, collections: ['memos', 'user'] })).status;
    const titles = () =>
      backend.database
        .collection('memos')
        .all()
        .map(({ title }) => title);

    const { storage } = backend.database as unknown as { storage: { write(): Promise<void> } };
    // A failing write to storage must leave the memos in memory unchanged too, or the running
    // backend would show what the disk does not hold.
    const write = vi.spyOn(storage, 'write').mockRejectedValue(new Error('No space left'));
    expect([await restore(), titles()]).toEqual([500, ['New', 'Newer']]);
    write.mockRestore();
    // A directory of this name beside the backups makes the restore fail with 500 before it has
    // changed a memo.
    const inTheWay = join(path, '../unfinished');
    mkdirSync(inTheWay);
    expect([await restore(), titles()]).toEqual([500, ['New', 'Newer']]);
    rmdirSync(inTheWay);
    // Cut to 300 bytes, the backup can no longer be read in full. That is answered with 400, as
    // the fault lies in the chosen backup and not in the server.
    truncateSync(path, 300);
    expect([await restore(), titles()]).toEqual([400, ['New', 'Newer']]);
  });

  it('give nobody more rights by a backup than before', async () => {
    const users = backend.database.collection('user');
    const setRoles = (name: string, roles: string[]) => users.put([{ ...users.get(name)!, roles }]);
    // Both are administrators in the backup, and later steps take this away from one after the
    // other.
    await setRoles('office', ['admin']);
    await setRoles('manager', ['admin']);
    const { name: s3Key } = await madeBackup();
    await setRoles('office', ['clientadmin']);
    const restore = async (who: PersonName) =>
      (await call(who, 'AdminDashboard/restoreBackup', { s3Key, collections: ['user'] })).status;
    const roles = () => ['office', 'manager'].map((name) => users.get(name)!['roles']);

    // The one who restores does not regain the role that he has lost. The rest is accepted,
    // because the manager is still an administrator and gains nothing.
    expect([await restore('office'), roles()]).toEqual([200, [['clientadmin'], ['admin']]]);
    await setRoles('manager', ['manager']);
    // Now the backup would make the manager an administrator again, which is more than this caller
    // may grant. The whole restore is refused and no role changes.
    expect([await restore('office'), roles()]).toEqual([403, [['clientadmin'], ['manager']]]);
    // A full administrator may grant that role, so the same backup now brings it back to both.
    expect([await restore('admin'), roles()]).toEqual([200, [['admin'], ['admin']]]);
  });

  it('give a company no higher limits by a backup than it has now', async () => {
    const tenants = backend.database.collection('tenants');
    const change = (changes: object) => tenants.put([{ ...tenants.get('garden')!, ...changes }]);
    // The backup holds a limit of 500 and the title "Garden". Both are changed afterwards, so it
    // can be seen which of them comes back.
    await change({ userLimit: 500, title: 'Garden' });
    const { name: s3Key } = await madeBackup();
    await change({ userLimit: 20, title: 'Yard' });
    const { status } = await call('office', 'AdminDashboard/restoreBackup', { s3Key, collections: ['tenants'] });
    const { title, userLimit } = tenants.get('garden')!;
    // The title returns and the limit stays at 20, or a company could regain a higher limit by
    // restoring an old backup.
    expect([status, title, userLimit]).toEqual([200, 'Garden', 20]);
  });

  it('let people into video calls with a token that opens nothing else', async () => {
    const { TwilioVideoToken: token } = (await call('seller', 'Twilio/getToken')).body;
    // The middle one of the token's three parts is its content in Base64, which can be read
    // without the key.
    expect(JSON.parse(atob(token.split('.')[1]))).toMatchObject({ _id: 'seller', _tenantRef: 'garden', isForVideo: true });
    // The token names a real person, yet it must not pass as a session, since it is meant for
    // video alone.
    expect((await backend.call({ token }, 'GET', '/auth/session')).status).toBe(401);
  });
});
