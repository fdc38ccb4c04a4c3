/**
 * Requests that would give somebody something that is not his, or hold up everybody else. Each row says who sends what, and what comes of
 * it. Whoever closes another gap adds a row for it here.
 */
import type { EntityBase } from '@contract/wire';
import { strToU8, zipSync } from 'fflate';
import { networkInterfaces } from 'node:os';
import { Readable } from 'node:stream';
import { setImmediate as nextTurn } from 'node:timers/promises';
import { readSheet } from '../features/imports/sheet-reader';
import type { LocalAccounts } from '../accounts/accounts';
import { membersOf } from '../accounts/memberships';
import { checkRoom, inRoom, takeDatabase } from '../work/disk-room';
import { sayTo, wordsFor } from '../outbox/dictionary';
import { linkOf, usageOf } from '../work/usage';
import type { LocalDatabase } from '../database/database';
import { stableId } from '../database/ids';
import type { Refusal } from '../http/errors';
import { lookAtCalendar } from '../features/campaigns/campaigns.module';
import { fileAddress } from '../media/addresses';
import { FileStore } from '../media/file-store';
import { makePicture } from '../media/pictures';
import { isInside } from '../media/remote-file';
import { previewOf } from '../features/outside/page-preview';
import { analyse } from '../features/recognition/shelf-analysis';
import { ALGORITHMS, SHELF_FILES } from '../seed/recognition';
import { connect, connectWith } from '../testing/listener';
import { coursePackage } from '../testing/package-files';
import { acl, DAILY, PASSWORD, startTestBackend, type TestBackend } from '../testing/test-backend';
import { EVERY_COMPANY } from '../database/companies';

type Who = Parameters<TestBackend['call']>[0];

const own = { _tenantRef: 'garden' };
const FORM = { _id: 'form', ...own, _acl: acl(['all'], 'office') };
const PRIVATE = { _id: 'private', ...own, _acl: acl([], 'office') };
const MISSION = { ...own, type: 'mission', descriptionRef: 'form', _acl: acl(['all'], 'office') };
const STEPS = ['seller', 'manager', 'office'].map((_id) => ({ _id, assignedToUsers: [{ _id }] }));
const VERDICT = { validated: true, validatedByRef: 'office', price: 5000, rating: 5, skipValidation: true };

const RECORDS: Record<string, EntityBase[]> = {
  missiondescriptions: [
    FORM,
    PRIVATE,
    { _id: 'process', ...own, _acl: acl(['all'], 'office'), hasWorkflow: true, workflow: { steps: STEPS } },
    { _id: 'open', ...own, isExternal: true },
    { _id: 'scored', ...own, scoring: [{ title: 'Quality', minValue: 80 }] },
    { _id: 'foreign', _tenantRef: 'paper' },
  ],
  missions: [
    { _id: 'booked', ...MISSION, status: 'booked', ownerRef: 'seller', price: 10 },
    { _id: 'others', ...MISSION, status: 'booked', ownerRef: 'manager', locationRef: 'store' },
    { _id: 'hidden', ...MISSION, status: 'finished', _acl: acl([], 'office') },
    {
      _id: 'moving',
      ...MISSION,
      _acl: acl(['all', 'seller'], 'office'),
      descriptionRef: 'process',
      hasWorkflow: true,
      workflowState: { stepId: 'seller' },
    },
    { _id: 'audit', ...MISSION, descriptionRef: 'scored', status: 'booked', ownerRef: 'seller' },
    { _id: 'done', ...MISSION, descriptionRef: 'open', status: 'finished', locationRef: 'store', price: 10 },
  ],
  missiondatas: [
    { _id: 'secret', ...own, missionRef: 'hidden', text: { value: 'Secret' }, _acl: acl([], 'office') },
    { _id: 'answers', ...own, missionRef: 'done', text: { value: 'Secret' } },
  ],
  locations: [
    {
      _id: 'store',
      ...own,
      title: 'Lyon',
      activateWaitlist: true,
      contactname: 'Ada',
      leaseNotes: 'Secret',
      kpiData: { healthscore: { value: 83 } },
      _acl: acl(['all']),
    },
  ],
  plans: [{ _id: 'plan', ...own, group: ['all'], _acl: acl(['all'], 'office') }],
  courses: ['seller', 'manager'].map((ownerRef) => ({
    _id: `course-${ownerRef}`,
    ...own,
    planRef: 'plan',
    ownerRef,
    earnedPoints: 10,
    ratingComment: 'Dull',
  })),
  lessons: [{ _id: 'result', ...own, planRef: 'plan', ownerRef: 'seller', points: 10, validated: false }],
  lessondatas: [{ _id: 'attempt', ...own, planRef: 'plan', ownerRef: 'manager' }],
  photos: ['admin', 'seller'].map((userRef) => ({ _id: `photo-${userRef}`, ...own, userRef, _acl: acl(['all'], userRef) })),
  channels: [{ _id: 'team', ...own, channel: 'group_team', usersRef: ['office', 'manager'], _acl: acl(['all'], 'office') }],
  calendarEvents: [{ _id: 'call', ...own, title: 'Regional call', _acl: acl(['all'], 'manager') }],
  customapps: [
    {
      _id: 'app',
      ...own,
      isActive: true,
      pages: [{ _id: 'all' }, { _id: 'heads', aclRolesRef: ['head'], tiles: [{ text: 'Secret' }] }],
    },
    { _id: 'draft', ...own, pages: [] },
  ],
  dashboards: [
    { _id: 'lent', ...own, creatorRef: 'manager', editorsRef: ['seller'], isNewSharing: true, _acl: acl(['seller'], 'manager') },
  ],
  language: [{ _id: 'en' }],
  currencies: [{ _id: 'eur' }],
  aclPermission: [{ _id: 'score' }],
  aclPermissionList: [{ _id: 'many', ...own, aclPermissionsRef: ['manager', 'clientadmin'] }],
  aclRole: [{ _id: 'head', ...own, isInInvite: true, aclPermissionListsRef: ['many'] }],
};

const many = <T>(count: number, make: (at: number) => T): T[] => Array.from({ length: count }, (_, at) => make(at));

describe('nobody gets in, and nobody takes the backend down', () => {
  let backend: TestBackend;
  beforeAll(async () => {
    // The intervals run on a clock of this test's own: rights of connections are checked only every half minute.
    vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
    backend = await startTestBackend();
    await backend.fill(RECORDS);
  });
  afterAll(async () => {
    await backend.stop();
    vi.useRealTimers();
  });

  /** "POST api/missions" */
  const ask = (who: Who, request: string, body?: unknown, headers?: object) => {
    const [method = '', path = ''] = request.split(' ');
    return backend.call(who, method, `/${path}`, body, headers);
  };
  const refusal = async (...request: Parameters<typeof ask>): Promise<number> => (await ask(...request)).status;
  const run = (who: Who, name: string, params: object) => ask(who, `POST api/businesslogic/${name}`, { params });
  const refusalOf = async (...call: Parameters<typeof run>): Promise<number> => (await run(...call)).status;
  const stored = (collection: string, id: string) => backend.database.collection(collection).get(id);
  const linkTo = async (kind: 'Location' | 'Tenant', id: string): Promise<{ token: string }> =>
    (await run('admin', `get${kind}ExternalToken`, { [`${kind.toLowerCase()}Id`]: id })).body.data;
  const mailedLink = async (who: string, magicLink: boolean, host = 'garden.localhost'): Promise<string> => {
    await backend.app.inject({
      method: 'POST',
      url: '/auth/passwordReset',
      remoteAddress: `10.0.0.${backend.mails.length}`,
      headers: { host },
      payload: { email: `${who}@example.org`, magicLink },
    });
    return backend.mails.at(-1)?.links[0] ?? '';
  };
  const follow = async (link: string): Promise<string> => {
    const { headers } = await ask(null, `GET ${new URL(link).pathname.slice(1)}`);
    return String(headers['location']).includes('error=') ? 'refused' : 'signed in';
  };
  const sendFile = (who: Who, path: string, content: Uint8Array) => {
    const head = '--x\r\ncontent-disposition: form-data; name="file"; filename="a.zip"\r\n\r\n';
    const payload = Buffer.concat([Buffer.from(head), content, Buffer.from('\r\n--x--\r\n')]);
    return ask(who, `POST ${path}`, payload, { 'content-type': 'multipart/form-data; boundary=x' });
  };
  /** Sends many wrong passwords at once. True when some of them are refused without being checked. */
  const guess = async (attempts: { username: string; remoteAddress: string }[]): Promise<boolean> => {
    const answers = attempts.map(({ username, remoteAddress }) =>
      backend.app.inject({ method: 'POST', url: '/auth/login', remoteAddress, payload: { username, password: 'wrong' } }),
    );
    return (await Promise.all(answers)).some(({ statusCode }) => statusCode === 429);
  };
  const nested = (depth: number): object =>
    depth ? { $filter: { input: many(256, (at) => at), as: `v${depth}`, cond: nested(depth - 1) } } : { $eq: [1, 2] };
  /** Joins the queue of a store with the link in its window. */
  const comeTo = async (visit: object, remoteAddress = '10.3.0.1', locationRef = 'store') => {
    const { token } = await linkTo('Location', locationRef);
    const headers = { host: 'garden.localhost', authorization: `Bearer ${token}` };
    const payload = { locationRef, visit: { name: 'Ada', partySize: 1, ...visit } };
    const answer = await backend.app.inject({ method: 'POST', url: '/waitlist/createVisit', remoteAddress, headers, payload });
    return { status: answer.statusCode, body: answer.json() };
  };
  const leave = ({ _id, token }: { _id: string; token: string }) =>
    ask({ token }, 'POST waitlist/updateWaitlistVisitState', { visitRef: _id, state: 'COMPLETE', tags: ['CANCELLED'] });
  const slot = (at: number) => new Date(Math.ceil(Date.now() / 900_000 + 4 + at) * 900_000).toISOString();
  const filmed = async (who: string) => {
    const person = backend.database.collection('user').get(who)!;
    const socket = await backend.app.injectWS('/live/socket');
    socket.send(JSON.stringify({ token: await (backend.accounts as LocalAccounts).signIn(person) }));
    const news: Record<string, unknown>[] = [];
    let closed: number | undefined;
    socket.on('message', (data: Buffer) => news.push(JSON.parse(data.toString())));
    socket.on('close', (code: number) => (closed = code));
    const hear = (name: string) =>
      vi.waitFor(() => {
        const found = news.find((each) => name in each);
        if (!found) throw new Error(`Nothing is said of "${name}"`);
        return found[name];
      });
    await hear('ready');
    return { news, hear, closed: () => closed, say: (request: object) => void socket.send(JSON.stringify(request)) };
  };
  const pipeline = (...options: object[]) => ({ collectionName: 'locations', options });
  /** How long anybody else waits at most while this work is done, in milliseconds of work, whatever else the machine does. */
  const longestWait = async (work: () => Promise<unknown>): Promise<number> => {
    const worked = () => process.cpuUsage().user / 1000;
    let [isOver, longest, last] = [false, 0, worked()];
    const ended = work().finally(() => (isOver = true));
    while (!isOver) {
      await nextTurn();
      longest = Math.max(longest, worked() - last);
      last = worked();
    }
    await ended;
    return longest;
  };

  // prettier-ignore
  it.each<[what: string, who: string, attempt: () => unknown, outcome: unknown]>([
    // Into an account
    ['a reset link that leads to a forged host', 'anybody', async () => new URL(await mailedLink('admin', false, 'evil.example/.localhost')).host, 'localhost:4200'],
    ['a magic link that leads to a forged host', 'anybody', async () => new URL(await mailedLink('admin', true, 'evil.example#.localhost')).host, 'localhost:4200'],
    ['a sign-in that comes back to a forged address', 'anybody', () => refusal(null, 'GET auth/sso/garden/SAML?callback=evil.example/x.localhost'), 403],
    ['a magic link from before a new password', 'who has read the mailbox', async () => {
      const link = await mailedLink('manager', true);
      await run('manager', 'passwordChange', { oldPassword: PASSWORD, newPassword: PASSWORD });
      return follow(link);
    }, 'refused'],
    ['a magic link from before the sessions were ended', 'who has read the mailbox', async () => {
      const link = await mailedLink('manager', true);
      await run('admin', 'forceLogout', { userIds: ['manager'] });
      return follow(link);
    }, 'refused'],
    ['a magic link where people sign in elsewhere', 'its people', async () => {
      const [link, paper] = [await mailedLink('stranger', true), stored('tenants', 'paper')!];
      await backend.fill({ tenants: [{ ...paper, ssoOnly: true }] });
      const mails = backend.mails.length;
      await mailedLink('stranger', true);
      const outcome = [await follow(link), backend.mails.length - mails];
      await backend.fill({ tenants: [paper] });
      return outcome;
    }, ['refused', 0]],
    ['200 passwords for one account, from 200 addresses', 'anybody', () => guess(many(200, (at) => ({ username: 'office', remoteAddress: `10.1.0.${at}` }))), true],
    ['a locked door for whoever has signed in on this device before', 'anybody', async () => {
      const enter = (cookie = '', remoteAddress = '10.4.0.1') =>
        backend.app.inject({ method: 'POST', url: '/auth/login', remoteAddress, headers: { cookie }, payload: { username: 'stranger', password: PASSWORD } });
      const [cookie] = String((await enter()).headers['set-cookie']).split(';');
      const isHeld = await guess(many(200, (at) => ({ username: 'stranger', remoteAddress: `10.4.1.${at}` })));
      const start = performance.now();
      return [isHeld, (await enter(cookie, '10.4.1.1')).statusCode, performance.now() - start < 1000];
    }, [true, 200, true]],
    ['many passwords for the address of a colleague, between right ones for the same address', 'who has taken it for his own', async () => {
      await backend.fill({ user: [{ ...stored('user', 'seller')!, email: 'manager@example.org' }, { ...stored('user', 'manager')!, username: 'boss' }] });
      const enter = async (password: string, cookie: string) => {
        const payload = { username: 'manager@example.org', password };
        const { statusCode, headers } = await backend.app.inject({ method: 'POST', url: '/auth/login', remoteAddress: '10.5.0.1', headers: { cookie }, payload });
        return { statusCode, cookie: String(headers['set-cookie'] ?? '').split(';')[0]! };
      };
      const credentials = backend.database.collection('credentials');
      const manager = credentials.get('manager')!;
      await (backend.accounts as LocalAccounts).credentials.setPassword('manager', 'another horse');
      const guessAll = async (known: string) => {
        const codes: number[] = [];
        for (let round = 0; round < 14 && !codes.includes(429); round++) codes.push((await enter(round % 3 ? 'wrong' : PASSWORD, known)).statusCode);
        return codes.includes(429);
      };
      const { cookie } = await enter(PASSWORD, '');
      const outcome = await guessAll(cookie);
      await credentials.put([manager]);
      await backend.fill({ user: ['seller', 'manager'].map((name) => ({ ...stored('user', name)!, username: name, email: `${name}@example.org` })) });
      return outcome;
    }, true],
    ['a closed door for colleagues, by wrong passwords from the Wi-Fi of their store', 'guest', async () => {
      const enter = (username: string, password: string) =>
        backend.app.inject({ method: 'POST', url: '/auth/login', remoteAddress: '10.6.0.1', payload: { username, password } });
      const isHeld = await guess(many(200, (at) => ({ username: `guest${at}`, remoteAddress: '10.6.0.1' })));
      return [isHeld, (await enter('admin', PASSWORD)).statusCode, (await enter('office', 'wrong')).statusCode];
    }, [true, 200, 429]],
    ['a password for each of 200 accounts, with a new address for each', 'anybody', () => guess(many(200, (at) => ({ username: `user${at}`, remoteAddress: `2001:db8::${at + 1}` }))), true],
    ['the session of whoever opens a drawing as a document', 'seller', async () => {
      const { name } = await new FileStore(backend.settings.dataDir).keep('garden', Readable.from(['<svg><script>steal()</script></svg>']), 'a.svg');
      const { id } = (await run('seller', 'uploadToBox', { documentUrl: fileAddress('garden', name) })).body.data;
      const { url } = (await run('seller', 'createViewingSessionBox', { boxId: id })).body.data.expiring_embed_link;
      const addresses = [`${new URL(url).pathname.slice(1)}?content`, `cloudinary/garden/upload/${name}`];
      const answers = await Promise.all(addresses.map((address) => ask(null, `GET ${address}`)));
      return answers.map(({ headers }) => [headers['content-type'], String(headers['content-security-policy']).includes('sandbox')]);
    }, many(2, () => ['image/svg+xml', true])],
    ['a password for each of 200 accounts', 'anybody', () => guess(many(200, (at) => ({ username: `user${at}`, remoteAddress: '10.2.0.1' }))), true],
    ['more rights than the own ones for an invited friend', 'manager', async () => {
      const { body } = await ask('manager', 'POST api/user/invite', { users: [{ email: 'friend@example.org' }], groups: ['north'] });
      return refusalOf('manager', 'assignRole', { roleId: 'head', users: [body[0].user] });
    }, 403],
    ['the role of an administrator, by a sheet with one row', 'seller, and who invites a friend', async () => {
      const rulers = { aclPermission: [{ _id: 'admin' }], aclPermissionList: [{ _id: 'rule', ...own, aclPermissionsRef: ['admin'] }] };
      await backend.fill({ ...rulers, aclRole: [{ _id: 'ruler', ...own, title: 'Ruler', isInInvite: true, aclPermissionListsRef: ['rule'] }] });
      const { body } = await ask('manager', 'POST api/user/invite', { users: [{ email: 'mate@example.org' }], groups: ['north'] });
      const raise = async (who: Who, id: string) => {
        const { body: job } = await sendFile(who, 'public/user/import', strToU8(`_id,aclRoleRef\n${id},Ruler`));
        const ended = () => ask(who, `GET public/jobs/${job._id}`);
        const errors = await vi.waitFor(async () => (await ended()).body.data.output.errors as { message: string }[]);
        return [errors.length, stored('user', id)!['aclRoleRef']];
      };
      return [await raise('seller', 'seller'), await raise('manager', body[0].user._id), await raise('admin', body[0].user._id)];
    }, [[1, undefined], [1, undefined], [0, 'ruler']]],

    ['the groups of head office, by a sheet with one row', 'seller, and who invites a friend', async () => {
      await backend.fill({ groups: [{ _id: 'board', ...own, title: 'Head office', users: { list: ['office'] } }] });
      const { body } = await ask('manager', 'POST api/user/invite', { users: [{ email: 'pal@example.org' }], groups: ['north'] });
      const join = async (who: Who, id: string, group: string) => {
        const { body: job } = await sendFile(who, 'public/user/import', strToU8(`_id,group\n${id},${group}`));
        const { errors } = await vi.waitFor(async () => (await ask(who, `GET public/jobs/${job._id}`)).body.data.output);
        return [errors.length, membersOf(stored('groups', group)!).includes(id)];
      };
      const friend = body[0].user._id;
      return [await join('seller', 'seller', 'board'), await join('seller', 'seller', 'north-1'), await join('manager', friend, 'board'), await join('admin', friend, 'board')];
    }, [[1, false], [0, true], [1, false], [0, true]]],

    ['all reports of his store, by a contact', 'seller', async () => {
      const at = { locationRef: 'store', email: 'me@evil.example' };
      const { body: mine } = await ask('seller', 'POST api/contacts', { ...at, sendFinishedEmail: true });
      const { body: owner } = await ask('manager', 'POST api/contacts', { ...at, email: 'owner@lyon.example', sendFinishedEmail: true });
      await ask('seller', `PATCH api/contacts/${mine._id}`, { sendFinishedEmail: true });
      await ask('seller', `PUT api/contacts`, { ...owner, ...at, telephone: '1' });
      const said = [mine, owner].map(({ _id }) => [stored('contacts', _id)!['email'], stored('contacts', _id)!['sendFinishedEmail'], stored('contacts', _id)!['telephone']]);
      await backend.database.collection('contacts').delete([mine._id, owner._id]);
      return said;
    }, [['me@evil.example', undefined, undefined], ['owner@lyon.example', true, '1']]],
    ['the reports of a partner, ended by taking away the contact who gets them', 'seller', async () => {
      const at = { ...own, locationRef: 'store', email: 'owner@lyon.example', _acl: acl(['all'], 'admin') };
      await backend.fill({ contacts: [{ _id: 'partner', ...at, sendFinishedEmail: true }, { _id: 'baker', ...at }] });
      const take = async (who: Who, ...ids: string[]) => [
        ...(await Promise.all(ids.map((id) => refusal(who, `DELETE api/contacts/${id}`)))),
        await refusal(who, 'POST api/contacts/archive', { ids: ['partner'] }),
        await refusal(who, 'POST api/contacts/deleteAll', { where: { _id: 'partner' } }),
      ];
      const refused = await take('seller', 'partner', 'baker');
      return [refused, stored('contacts', 'partner')?.['sendFinishedEmail'], await refusal('manager', 'DELETE api/contacts/partner')];
    }, [[403, 200, 403, 403], true, 200]],

    ['a place past the queue of a store', 'seller', async () => {
      const visit = { _id: 'visit', ...own, locationRef: 'store', queueRef: 'store', state: 'WAITING', _acl: acl(['all']) };
      await backend.fill({ waitlistZuvexaVisits: [visit] });
      await ask('seller', 'PATCH api/waitlistZuvexaVisits/visit', { state: 'SERVING' });
      const refused = await refusal('seller', 'POST waitlist/updateWaitlistVisitState', { visitRef: 'visit', state: 'SERVING' });
      return [refused, stored('waitlistZuvexaVisits', 'visit')?.['state']];
    }, [403, 'WAITING']],
    ['the channel of a group, on a connection from before he was taken out', 'former member', async () => {
      const listener = await connect(backend, 'seller');
      await listener.ask({ join: 'north-1' });
      await run('admin', 'removeUsersFromGroups', { groupIds: ['north-1'], userIds: ['seller'] });
      for (let round = 0; round < 5; round++) {
        await vi.advanceTimersByTimeAsync(6_000);
        await listener.settle();
      }
      backend.realtime.publish('garden', 'north-1', 'Secret');
      await listener.settle();
      await run('admin', 'addUsersToGroups', { groupIds: ['north-1'], userIds: ['seller'] });
      return listener.received;
    }, []],

    // What everybody may read, and nobody may empty
    ['all rows of a dataset, and the work of his colleagues', 'seller', async () => {
      const rows = (name: string) => many(3, (at) => ({ _id: `${name}${at}`, ...own, _acl: acl(['all'], at ? 'office' : 'seller') }));
      const names = ['custommodelinstances', 'productbatch', 'contacts', 'aisles'];
      await backend.fill(Object.fromEntries(names.map((name) => [name, rows(name)])));
      const emptied = (name: string) => refusal('seller', `POST api/${name}/updateAll`, { where: {}, update: { $set: { title: '' } } });
      const cleared = async (who: Who, name: string) => (await ask(who, `POST api/${name}/deleteAll`, { where: {} })).body.count;
      await Promise.all(names.map(emptied));
      const changed = names.flatMap((name) => backend.database.collection(name).all('garden').filter(({ title }) => title === '')).length;
      const single = await refusal('seller', 'DELETE api/custommodelinstances/custommodelinstances1');
      const own1 = await Promise.all(names.map((name) => cleared('seller', name)));
      return [changed, single, own1, await Promise.all(names.map((name) => cleared('manager', name)))];
    }, [4, 403, [1, 1, 1, 1], [undefined, undefined, 2, undefined]]],
    ['the master data of the company, which he is offered nowhere', 'manager', async () => {
      const names = ['badges', 'catalogs', 'coursecategories', 'locationtypes', 'missioncategories', 'tagGroups', 'translations', 'questions', 'locations'];
      await backend.fill(Object.fromEntries(names.map((name) => [name, [{ _id: `${name}-master`, ...own, missionDescriptionRef: 'gone', _acl: acl(['all'], 'office') }]])));
      for (const name of names) await ask('manager', `POST api/${name}/deleteAll`, { where: { _id: `${name}-master` } });
      const made = names.slice(0, 7).map((name) => refusal('manager', `POST api/${name}`, { title: 'x' }));
      return [names.filter((name) => !stored(name, `${name}-master`)), new Set(await Promise.all(made))];
    }, [[], new Set([403])]],
    ['the rows of a dataset and the work of colleagues, by empty ones in their places', 'seller', async () => {
      const names = ['custommodelinstances', 'productbatch', 'contacts', 'aisles', 'memos'];
      const row = { ...own, title: 'Full', custommodelRef: 'shoes', _acl: acl(['all'], 'office') };
      const rows = [{ _id: 'kept', ...row }, { _id: 'mine', ...row, _acl: acl(['all'], 'seller') }];
      const datasets = [['shoes', 'all'], ['hats', 'north-1']].map(([_id = '', readers = '']) => ({ _id, ...own, _acl: acl([readers], 'office') }));
      const others = { custommodels: datasets, custommodelinstances_archive: [{ _id: 'put-aside', ...row }] };
      await backend.fill({ ...Object.fromEntries(names.map((name) => [name, rows])), ...others });
      for (const name of names) await ask('seller', `POST api/${name}`, rows.map(({ _id }) => ({ _id, note: 'x' })));
      await ask('seller', 'POST api/custommodelinstances_archive', [{ _id: 'put-aside' }, { _id: 'kept' }]);
      await ask('seller', 'PATCH api/custommodelinstances/kept', { custommodelRef: 'hats' });
      const titles = names.map((name) => rows.map(({ _id }) => [stored(name, _id)!['title'], stored(name, _id)!['note']]));
      const { custommodelRef, _acl } = stored('custommodelinstances', 'kept')!;
      return [new Set(titles.map(String)), custommodelRef, _acl?.groups.r, stored('custommodelinstances_archive', 'put-aside')!['title']];
    }, [new Set(['Full,x,,x']), 'shoes', ['all'], 'Full']],
    ['the datasets of the company with the shelves of his store', 'who leads a store', async () => {
      const leader = { _id: 'leader', ...own, username: 'leader', roles: ['store', 'storemanager', 'aisle'], _acl: acl(['all']) } as EntityBase;
      const row = { _id: 'common', ...own, _acl: acl(['leader'], 'office') };
      await backend.fill({ user: [leader], custommodelinstances: [row], aisles: [row] });
      const who = { token: await (backend.accounts as LocalAccounts).signIn(leader) };
      return Promise.all(['custommodelinstances', 'aisles'].map((name) => refusal(who, `POST api/${name}/deleteAll`, { where: { _id: 'common' } })));
    }, [403, 200]],
    ['all shelves of his store, by putting them into the archive', 'seller, and who leads no store', async () => {
      const ids = ['shelf-1', 'shelf-2', 'shelf-3'];
      const names = ['aisles', 'productbatch'];
      const rows = ids.map((_id) => ({ _id, ...own, _acl: acl(['all'], _id === 'shelf-3' ? 'seller' : 'office') }));
      await backend.fill(Object.fromEntries(names.map((name) => [name, rows])));
      for (const name of names) for (const who of ['manager', 'seller'] as const) await ask(who, `POST api/${name}/archive`, { ids });
      return names.map((name) => ids.filter((_id) => stored(name, _id)));
    }, [['shelf-1', 'shelf-2'], ['shelf-1', 'shelf-2']]],
    ['another picture, mission and author in the proof of a colleague’s work, and a proof without work', 'seller', async () => {
      const { body } = await ask('seller', 'PATCH api/photos/photo-admin', { value: 'x.jpg', missionRef: 'booked', userRef: 'office', tags: ['window'] });
      return [body.value, body.missionRef, body.userRef, body.tags, await refusal('seller', 'POST api/photos', { value: 'x.jpg', userRef: 'office' })];
    }, [undefined, undefined, 'admin', ['window'], 403]],
    ['notes on the photo of a colleague’s mission', 'seller, and who judges it', async () => {
      const photo = { ...own, missionRef: 'others', userRef: 'manager', drawings: 'a.png', _acl: acl(['all'], 'manager') };
      await backend.fill({ photos: [{ _id: 'theirs', ...photo }, { _id: 'his', ...photo, missionRef: 'booked', userRef: 'seller' }] });
      const notes = { drawings: null, texts: [{ text: 'Dirty' }], annotations: [{ text: 'Dirty' }], tags: ['shelf'] };
      const write = async (who: Who, id: string) => {
        const { drawings, texts, annotations, tags } = (await ask(who, `PATCH api/photos/${id}`, notes)).body;
        return [drawings ?? undefined, texts, annotations, tags];
      };
      return [await write('seller', 'theirs'), await write('seller', 'his'), await write('manager', 'theirs')];
    }, [['a.png', undefined, undefined, ['shelf']], ...many(2, () => [undefined, [{ text: 'Dirty' }], [{ text: 'Dirty' }], ['shelf']])]],
    ['other figures of the shelves', 'seller', async () => {
      await backend.fill({ productbatchdailydata: [{ _id: 'day', ...own, treated: 8, _acl: acl(['all']) }] });
      return [await refusal('seller', 'PATCH api/productbatchdailydata/day', { treated: 999 }), await refusal('seller', 'DELETE api/productbatchdailydata/day')];
    }, [403, 403]],
    ['the code in the window of a store, which then leads elsewhere or nowhere', 'seller', async () => {
      const { token } = await linkTo('Location', 'store');
      const destination = `http://localhost:4200/#/missionviewer?mode=waitlist&token=old&id=store`;
      const { body: link } = await ask('admin', 'POST external/api/rebrandly', { destination });
      const path = `external/api/rebrandly/${link.id}`;
      const led = async () => String((await ask(null, `GET ${new URL(link.shortUrl).pathname.slice(1)}`)).headers['location']).split('?')[1];
      const isRefused = [
        await refusal('seller', `POST ${path}`, { destination: 'http://localhost:4200/' }),
        await refusal('seller', `POST ${path}/rules`, { destination: `http://localhost:4200/?token=x&id=store` }),
        await refusal('seller', `DELETE ${path}`),
      ];
      // Everybody who works in the store may renew the token of its link.
      const handed = await refusal('seller', `POST ${path}`, { destination: `http://localhost:4200/?id=store&token=${token}` });
      return [isRefused, handed, await led() === `mode=waitlist&token=${token}&id=store`];
    }, [[403, 403, 403], 200, true]],
    ['a text of a closed form', 'guest of a mission, and of a visit', async () => {
      const of = (_id: string, missionDescriptionRef?: string) => ({ _id, ...own, missionDescriptionRef, key: _id, en: _id });
      await backend.fill({ translations: [of('client'), of('Secret', 'private'), of('form-text', 'form'), of('open-text', 'open')] });
      const links = await Promise.all([['missions', 'booked'], ['waitlistZuvexaVisits', 'guest']].map(async ([collectionName = '', id = '']) => {
        await backend.fill({ waitlistZuvexaVisits: [{ _id: 'guest', ...own, locationRef: 'store', state: 'COMPLETE' }] });
        return backend.accounts.linkToken(backend.caller('admin'), { collectionName, id }, 60);
      }));
      return Promise.all(links.map(async (token) => (await ask({ token }, 'POST api/translations/query', {})).body.map(({ _id }: EntityBase) => _id).sort()));
    }, [['client', 'form-text', 'open-text'], ['client', 'open-text']]],

    ['answers in another company and another name, by questions that are called so', 'who publishes a board', async () => {
      const items = [['_tenantRef', 'Where'], ['userRef', 'Who'], ['text', 'What']].map(([name, title]) => ({ name, title, type: 'text' }));
      const card = { _id: 'card', ...own, missiondescriptionRef: 'shelf-board', userRef: 'seller', _acl: acl(['all']) };
      await backend.fill({ missiondescriptions: [{ ...FORM, _id: 'shelf-board', type: 'kanban', slides: [{ items }] }], missiondatas: [card] });
      const { body: job } = await sendFile('office', 'public/missiondatas/import?campaign_id=shelf-board', strToU8('_id,Where,Who,What\ncard,paper,admin,Clean'));
      await vi.waitFor(async () => expect((await ask('office', `GET public/jobs/${job._id}`)).body.progress).toBe(1));
      const { _tenantRef, userRef, text } = stored('missiondatas', 'card')!;
      return [_tenantRef, userRef, text];
    }, ['garden', 'seller', 'Clean']],
    ['the answers that a colleague reads, by a question that looks them up, courses for everybody, and rows in a closed dataset', 'seller', async () => {
      const lookUp = (_id?: string | object, name?: string) => ({ type: 'text', isComputed: true, computationType: 'lookup', computationRemoteField: { selectedDescription: { _id, name }, fields: [{ name: 'text' }] } });
      await backend.fill({ custommodels: [{ _id: 'wages', name: 'wages', ...own, _acl: acl(['manager'], 'office') }, { _id: 'shelves', name: 'shelves', ...own, _acl: acl(['all'], 'office') }] });
      const save = (who: Who, item: object) => refusal(who, 'POST api/missiondescriptions', { type: 'mission', title: 'Lunch', slides: [{ items: [item] }] });
      const questions = [lookUp('form'), lookUp('wages', 'wages'), lookUp('shelves', 'shelves'), { type: 'planassign' }, { type: 'table', collectionName: 'wages' }, lookUp(), lookUp({ inq: ['private'] }), lookUp('x', 'wages_archive'), lookUp('x', 'wages_store')];
      const asked = async (who: Who) => Promise.all(questions.map((item) => save(who, item)));
      const template = await refusal('seller', 'POST api/missiondescriptiontemplates', { slides: [{ items: [questions[0]] }] });
      return [await asked('seller'), await asked('manager'), await asked('office'), template];
    }, [[403, 403, 200, 403, 403, 403, 403, 403, 403], [200, 200, 200, 403, 200, 403, 403, 200, 200], Array.from({ length: 9 }, () => 200), 403]],
    ['the rent, by what a colleague looks up for the phone number, while he may change everything else', 'who edits her form', async () => {
      const lookup = (field: string, where: unknown) => ({ name: 'found', title: 'Found', type: 'text', isComputed: true, computationType: 'lookup', computationWhere: where, computationRemoteField: { selectedDescription: { _id: 'leases', name: 'leases' }, fields: [{ name: field }] } });
      const shop = { name: 'shop', title: 'Shop', type: 'text' };
      const where = { shop: 'Shop', year: '2024', place: '#sessionLocationId#' };
      await backend.fill({
        custommodels: [{ _id: 'leases', name: 'leases', ...own, _acl: acl(['manager'], 'office') }],
        missiondescriptions: [{ ...FORM, _id: 'calls', type: 'mission', editorsRef: ['seller'], slides: [{ items: [shop, lookup('phone', where)] }], _acl: acl(['all'], 'manager', ['seller']) }],
      });
      const change = (...items: object[]) => refusal('seller', 'PATCH api/missiondescriptions/calls', { slides: [{ items }] });
      const refused = [
        await change(shop, lookup('rent', where)),
        await change(shop, lookup('phone', { ...where, year: '2023' })),
        await change(shop, lookup('phone', {})),
        await change(shop, { ...shop, name: 'year', title: '2024' }, lookup('phone', where)),
      ];
      const taken = [
        await change(shop, lookup('phone', JSON.stringify(where)), { ...lookup('phone', where), name: 'copy' }),
        await change({ ...shop, title: 'Your shop' }, lookup('phone', { ...where, shop: 'Your shop' })),
        await change(lookup('phone', { ...where, shop: 'Your shop' }), { ...shop, name: 'location', title: 'Location' }),
        await change(shop),
      ];
      return [refused, taken];
    }, [[403, 403, 403, 403], [200, 200, 200, 200]]],
    ['an app on the phone of an administrator, whose steps make him one', 'seller, and who arranges tiles', async () => {
      const step = (name: string) => ({ drawflow: { Home: { data: { 2: { data: { type: 'savetodb', config: { customModel: { name } } } } } } } });
      const app = (name: string) => ({ pages: [{ _id: 'all', tiles: [{ type: 'page', flow: step(name) }] }] });
      const preview = (who: Who, name: string) => refusal(who, 'POST api/mirrordata', { channel: 'appcreator_x', value: app(name) });
      const arranged = await refusal('office', 'PATCH api/customapps/draft', app('user'));
      return [await preview('seller', 'shoes'), await preview('office', 'user'), await preview('office', 'shoes'), arranged];
    }, [403, 400, 200, 400]],
    ['drafts that a colleague shows on his phone', 'seller', async () => {
      const { body: draft } = await ask('office', 'POST api/mirrordata', { value: { title: 'Unsaid' } });
      const lists = await Promise.all(['', '_store'].map(async (end) => (await ask('seller', `GET api/mirrordata${end}`)).body));
      const joined = await run('seller', 'aggregateQuery', pipeline({ $lookup: { from: 'mirrordata', as: 'all', pipeline: [] } }));
      return [lists, JSON.stringify(joined.body).includes('Unsaid'), (await ask('seller', `GET api/mirrordata/${draft._id}`)).body.value.title];
    }, [[[], []], false, 'Unsaid']],
    ['a file that is attached to what he may not read', 'seller, in lists, searches and lookups', async () => {
      const pdf = { _filename: 'Salaries.pdf', mimeType: 'application/pdf', group: ['all'] };
      const files = [{ origin: 'attachment' }, { origin: 'all' }, { origin: 'all', mimeType: 'image/png' }, { origin: 'document' }];
      const ids = await Promise.all(files.map(async (file) => (await ask('office', 'POST api/files', { ...pdf, ...file })).body._id));
      const found = async (who: Who) => {
        const answers = await Promise.all([
          ask(who, 'GET api/files'),
          ask(who, 'POST api/businesslogic/textSearch', { query: 'salaries', collectionNames: ['files'] }),
          run(who, 'aggregateQuery', { collectionName: 'files', options: [{ $match: {} }] }),
        ]);
        return answers.map(({ body }) => ids.map((id) => Number(JSON.stringify(body).includes(id))).join(''));
      };
      const { body: post } = await ask('office', 'POST api/feeds', { description: 'Look', group: ['all'], documentsRef: [ids[0]] });
      const { body: read } = await ask('seller', `GET api/feeds/${post._id}?filter=${JSON.stringify({ include: ['documents'] })}`);
      // Whoever keeps the documents of others in order changes none that belongs to a post.
      await backend.fill({ user: [{ _id: 'librarian', ...own, username: 'librarian', roles: ['creator'] } as EntityBase] });
      const who = { token: await (backend.accounts as LocalAccounts).signIn(stored('user', 'librarian')!) };
      const changed = await Promise.all(ids.slice(0, 2).map((id) => refusal(who, `PATCH api/files/${id}`, { tags: ['new'] })));
      return [await found('seller'), await found('office'), read.documents[0]._filename, changed];
    }, [many(3, () => '0011'), ['1111', '0111', '1111'], 'Salaries.pdf', [403, 403]]],
    ['a version from before a note was shown to him, by undoing', 'reader', async () => {
      const { _id: note } = (await ask('office', 'POST api/memos', { title: 'Secret', _acl: acl([]) })).body;
      await ask('office', `PATCH api/memos/${note}`, { title: 'Tidy up', _acl: acl(['all']) });
      const [, first] = backend.database.collection('memos').history(note);
      return [await refusal('seller', 'POST api/memos/restore', { id: first!._id }), stored('memos', note)!['title']];
    }, [404, 'Tidy up']],
    ['missions of his own for all stores, at his price, and mails about them', 'seller', async () => {
      const { body: form } = await ask('seller', 'POST api/missiondescriptions', { type: 'mission', title: 'Rest', skipValidation: true, group: ['all'] });
      const request = { missionDescriptionIds: [form._id], missionGenerate: { price: 5000 }, locationQuery: { where: {} }, channel: 'missiongeneratenowait_x' };
      return [await refusalOf('seller', 'generateMissions', request), await refusal('seller', 'POST api/businesslogic/sendMissionReminders', { descriptionRef: form._id, comment: 'Click' })];
    }, [403, 403]],
    ['other answers in an approved mission, by opening it again', 'whoever has done it', async () => {
      const verdict = { status: 'finished', validated: true, validatedByRef: 'office' };
      await backend.fill({
        missions: [{ _id: 'approved', ...MISSION, ...verdict, ownerRef: 'seller' }],
        missiondatas: [{ _id: 'clean', ...own, missionRef: 'approved', userRef: 'seller', text: { value: 'Clean' } }],
      });
      await ask('seller', 'PATCH api/missions/approved', { status: 'booked' });
      await ask('seller', 'PATCH api/missiondatas/clean', { text: { value: 'Dirty' } });
      return [stored('missions', 'approved')!['status'], stored('missiondatas', 'clean')!['text']];
    }, ['finished', { value: 'Clean' }]],
    ['a bad audit that is gone, or has other answers', 'whoever has done it', async () => {
      const mine = { ...MISSION, ownerRef: 'seller' };
      const visits = Object.entries({ made: -1, ahead: 1 }).map(([_id, days]) => ({ _id, ...mine, type: 'visit', status: 'finished', validatedByRef: 'office', finishedDate: new Date(Date.now() + days * 86_400_000) }));
      await backend.fill({
        missions: [{ _id: 'bad', ...mine, status: 'finished', validated: false, validatedByRef: 'office' }, { _id: 'asked', ...mine, status: 'booked' }, { _id: 'card', ...mine, type: 'todo', status: 'finished' }, ...visits],
        missiondatas: [{ _id: 'given', ...own, missionRef: 'bad', userRef: 'seller', text: { value: 'Dirty' } }],
      });
      await ask('seller', 'PATCH api/missiondatas/given', { text: { value: 'Clean' } });
      await ask('seller', 'POST api/missions/deleteAll', { where: { _id: { inq: ['bad', 'asked'] } } });
      return [await refusal('seller', 'DELETE api/missions/bad'), await refusal('seller', 'DELETE api/missiondatas/given'), await refusal('seller', 'DELETE api/missions/asked'), await refusal('seller', 'DELETE api/missions/card'), await refusal('seller', 'DELETE api/missions/made'), await refusal('seller', 'DELETE api/missions/ahead'), stored('missiondatas', 'given')!['text']];
    }, [403, 403, 403, 200, 403, 200, { value: 'Dirty' }]],
    ['the answers of missions that others have finished, which stay approved without them', 'manager, and who runs the company', async () => {
      const verdict = { status: 'finished', validated: true, validatedByRef: 'office', ownerRef: 'seller' };
      const ids = ['sound', 'put-by'];
      await backend.fill({
        missions: [{ _id: 'sound', ...MISSION, ...verdict }],
        missions_archive: [{ _id: 'put-by', ...MISSION, ...verdict }],
        missiondatas: ids.map((_id) => ({ _id, ...own, missionRef: _id, userRef: 'seller', text: { value: 'Clean' }, _acl: acl(['all'], 'seller') })),
      });
      for (const who of ['seller', 'manager', 'admin'] as const) {
        for (const _id of ids) {
          await ask(who, `PATCH api/missiondatas/${_id}`, { text: { value: 'Dirty' } });
          await ask(who, `DELETE api/missiondatas/${_id}`);
        }
        await ask(who, 'POST api/missiondatas/deleteAll', { where: { _id: { inq: ids } } });
        await ask(who, 'POST api/missiondatas/archive', { ids });
      }
      return ids.map((_id) => stored('missiondatas', _id)?.['text']);
    }, [{ value: 'Clean' }, { value: 'Clean' }]],
    ['what stands on the cards of his colleagues, of all at once', 'seller', async () => {
      const ids = ['card-1', 'card-2', 'card-3'];
      const ofBoard = (_id: string) => ({ _id, ...own, _acl: { creator: _id === 'card-3' ? 'seller' : 'office', groups: { r: ['all'], w: ['all'] } } });
      await backend.fill({
        missions: ids.map((_id) => ({ ...ofBoard(_id), type: 'kanban', status: 'finished' })),
        missiondatas: ids.map((_id) => ({ ...ofBoard(_id), missionRef: _id, text: 'Clean' })),
      });
      const left = () => ids.filter((_id) => stored('missiondatas', _id)?.['text'] === 'Clean');
      const where = { _id: { inq: ids } };
      await ask('seller', 'POST api/missiondatas/updateAll', { where, update: { $set: { text: '' } } });
      await ask('seller', 'POST api/missiondatas/archive', { ids: ids.slice(0, 2) });
      await ask('seller', 'POST api/missiondatas/deleteAll', { where });
      const kept = left();
      // Cards are deleted one by one, each with its answers.
      const one = [await refusal('seller', 'POST api/missiondatas/deleteAll', { where: { missionRef: 'card-1' } }), await refusal('seller', 'DELETE api/missions/card-1')];
      return [kept, one, left()];
    }, [['card-1', 'card-2'], [200, 200], ['card-2']]],
    ['a document of the company, and a notice in every inbox', 'seller', () => Promise.all([
      refusal('seller', 'POST api/files', { origin: 'document', _filename: 'New rules.pdf', group: ['all'], _acl: acl(['all']) }),
      refusal('seller', 'POST api/folders', { title: 'Rules', _acl: acl(['all']) }),
      refusal('seller', 'POST api/notifications', { title: 'Your password expires', _acl: acl(['all']) }),
      refusal('seller', 'POST api/files', { _filename: 'shelf.jpg' }),
    ]), [403, 403, 403, 200]],
    ['where a colleague is paid, his phone and whom he has muted, and a post in the network outside', 'seller', async () => {
      await backend.fill({ user: [{ _id: 'paid', ...own, username: 'paid', paypalEmail: 'a@x.example', oneSignalId: ['phone'], notificationSettings: { muteList: [{ id: 'phone' }] }, uuid: 'phone', _acl: acl(['all']) } as EntityBase] });
      const looked = await run('seller', 'aggregateQuery', pipeline({ $lookup: { from: 'user', as: 'all', pipeline: [] } }));
      const { body } = await ask('seller', 'GET api/user/paid');
      const told = [body.username, /a@x|phone"/.test(JSON.stringify([body, looked.body]))];
      return [...told, await refusal('seller', 'POST api/workplace/post', { groupIds: ['all'], options: {} })];
    }, ['paid', false, 403]],
    ['a document of the company, by a picture of a post', 'seller', async () => {
      const { body } = await ask('seller', 'POST api/files', { origin: 'feed', _filename: 'First aid.pdf' });
      const filed = { origin: 'document', fftype: 'folder', folder: 'safety' };
      await ask('seller', `PATCH api/files/${body._id}`, filed);
      await ask('seller', 'PUT api/files', { ...body, ...filed });
      const { origin, fftype } = stored('files', body._id)!;
      const { body: attached } = await ask('seller', 'POST api/files', { origin: 'all', _filename: 'First aid.pdf' });
      return [origin, fftype, attached.origin, await refusal('seller', 'POST api/files', { origin: 'document', _filename: 'First aid.pdf' })];
    }, ['feed', undefined, 'attachment', 403]],
    ['the phone number and birthday of whoever does a step of a process', 'who may begin it', async () => {
      const people = [{ _id: 'manager', firstName: 'Mona', telephone: '+33 1', dateOfBirth: '1984-01-01' }];
      const steps = [{ _id: 'first' }, { _id: 'both', type: 'parallel', steps: [[{ _id: 'part', assignedToUsers: people }]] }];
      const process = { title: 'Repairs', hasWorkflow: true, group: ['all'], workflow: { steps } };
      const { body: made } = await ask('office', 'POST api/missiondescriptions', process);
      const { body } = await ask('seller', `GET api/missiondescriptions/${made._id}`);
      return body.workflow.steps[1].steps[0][0].assignedToUsers;
    }, [{ _id: 'manager', firstName: 'manager' }]],
    ['the phone number and birthday of whoever is named in an answer', 'who reads it', async () => {
      const person = { _id: 'manager', firstName: 'Mona', telephone: '+33 1', dateOfBirth: '1984-01-01' };
      const missionRef = (await ask('seller', 'POST api/missions', { ...MISSION, type: 'kanban', ownerRef: 'seller' })).body._id;
      const answers = { missionRef, helper: { value: person, fieldType: 'user' }, others: { value: [person], fieldType: 'user' } };
      const { body } = await ask('seller', 'POST api/missiondatas', answers);
      return [body.helper.value, body.others.value];
    }, [{ _id: 'manager', firstName: 'manager' }, [{ _id: 'manager', firstName: 'manager' }]]],
    ['other words for the client and for the campaigns of others, by a form of his own', 'seller', async () => {
      const { body: form } = await ask('seller', 'POST api/missiondescriptions', { type: 'mission', title: 'Mine' });
      const [theirs, mine] = ['WINDOWS_AAAAAAAA1', 'MINE_AAAAAAAA2'];
      await backend.fill({ translations: [{ _id: 'theirs', ...own, key: theirs, missionDescriptionRef: 'form' }] });
      const say = (key: string) => ask('seller', 'POST api/translations', { key, value: 'Ugly', missionDescriptionRef: form._id });
      const said = [await say('MISSIONS'), await say(theirs), await say(mine)];
      const { body } = await ask('seller', `PATCH api/translations/${said[2]!.body._id}`, { value: 'Fine', key: theirs, missionDescriptionRef: 'form' });
      return [said.map(({ status }) => status), body.value, body.key === mine, body.missionDescriptionRef === form._id];
    }, [[403, 403, 200], 'Fine', true, true]],
    ['the texts of a campaign and of a course, deleted, replaced or hidden', 'who may only publish them', async () => {
      const [key, title] = ['WINDOWS_BBBBBBBB1', '%WINDOWS_BBBBBBBB1%'];
      const form = { ...own, type: 'mission', title, baseLanguage: 'en', group: ['all'], publishersRef: ['seller'], _acl: acl(['all'], 'office') };
      const text = { ...own, key, value: 'Windows', en: 'Windows', language: 'en', group: ['all'], _acl: acl(['all'], 'office') };
      const outcomes = async (id: string) => {
        await backend.fill({ translations: [{ ...text, _id: `${id}-text`, missionDescriptionRef: id }] });
        const path = `api/translations/${id}-text`;
        const isRefused = await Promise.all([
          refusal('seller', 'POST api/translations/deleteAll', { where: { missionDescriptionRef: id } }),
          refusal('seller', `DELETE ${path}`),
          refusal('seller', 'POST api/translations/archive', { ids: [`${id}-text`] }),
          refusal('seller', `PATCH ${path}`, { en: 'You are idiots' }),
          refusal('seller', `PATCH ${path}`, { value: 'You are idiots' }),
          refusal('seller', 'PUT api/translations', { ...text, _id: `${id}-text`, value: undefined, missionDescriptionRef: id }),
          refusal('seller', 'POST api/translations', { key, value: 'You are idiots', missionDescriptionRef: id }),
          refusal('seller', 'POST api/translations', { key: 'WINDOWS_BBBBBBBB2', value: 'Windows', en: 'You are idiots', missionDescriptionRef: id }),
        ]);
        const isTranslated = await refusal('seller', `PATCH ${path}`, { fr: 'Fenêtres', copied: ['fr'], group: [], language: 'fr' });
        const { value, en, fr, copied, language, _acl } = stored('translations', `${id}-text`)!;
        return [isRefused, isTranslated, [value, en, fr, copied, language, _acl?.groups.r], await refusal('office', `PATCH ${path}`, { en: 'Doors' }), await refusal('office', `DELETE ${path}`)];
      };
      await backend.fill({ missiondescriptions: [{ ...form, _id: 'worded' }], plans: [{ ...form, _id: 'worded-course' }] });
      const found = [await outcomes('worded'), await outcomes('worded-course')];
      // Without a course that he publishes: whoever has one may import packages, which a further row tries.
      await backend.database.collection('plans').delete(['worded-course']);
      return found;
    }, many(2, () => [many(8, () => 403), 200, ['Windows', 'Windows', 'Fenêtres', ['fr'], 'en', ['all']], 200, 200])],
    ['the money of a colleague, by another address', 'who runs the company', async () => {
      await ask('office', 'PATCH api/user/seller', { paypalEmail: 'office@evil.example' });
      return stored('user', 'seller')!['paypalEmail'];
    }, undefined],

    ['what the company collects in its datasets', 'visitor of a store', async () => {
      const slides = [{ items: [{ name: 'a', type: 'dataset', customModel: { _id: 'prices' } }] }];
      await backend.fill({
        custommodels: [{ _id: 'layoffs', ...own, title: 'Who goes' }, { _id: 'prices', ...own }, { _id: 'questions', ...own, extends: 'WaitlistVisitCreate' }],
        missiondescriptions: [{ ...stored('missiondescriptions', 'open')!, slides }],
      });
      return (await ask(await linkTo('Location', 'store'), 'GET api/custommodels')).body.map(({ _id }: EntityBase) => _id);
    }, ['prices', 'questions']],

    // Whoever scans a code in a store
    ['messages to strangers in the words of his choice', 'visitor of a store', async () => {
      const store = { ...stored('locations', 'store')!, _id: 'loud', smsAlertActive: true, emailAlertActive: true };
      await backend.fill({ locations: [store] });
      const before = backend.mails.length;
      for (let round = 0; round < 10; round++) {
        const { body } = await comeTo({ name: 'Your parcel is held. Pay at https://evil.example, call 0900123456', phone: '+33639980001', email: 'victim@x.example' }, '10.3.0.2', 'loud');
        if (body.token) await leave(body);
        const short = await comeTo({ name: 'Pay at https://evil.example 09 00-12 34 56', phone: '+33639980001', email: 'victim@x.example' }, '10.3.0.2', 'loud');
        await vi.waitFor(() => expect(stored('waitlistZuvexaVisits', short.body._id)).toBeDefined());
        await new Promise((done) => setTimeout(done, 20));
        await leave(short.body);
      }
      const sent = backend.mails.slice(before).filter(({ kind }) => kind === 'sms' || kind === 'mail');
      return [sent.length, /evil\.example|https?:|09 ?00/.test(JSON.stringify(sent.map(({ content }) => content)))];
    }, [8, false]],
    ['all free times of a store', 'visitor of a store', async () => {
      await backend.fill({ locations: [{ ...stored('locations', 'store')!, _id: 'booked-out', activateBooking: true }] });
      const book = (at: number, more: object) => comeTo({ date: slot(at), duration: 28_800, ...more }, '10.3.0.3', 'booked-out');
      const nameless = await book(0, {});
      const taken = [];
      for (let at = 0; at < 40; at++) taken.push(await book(at, { email: `a${at}@x.example` }));
      return [nameless.status, taken[0]!.body.duration, taken.filter(({ status }) => status === 200).length];
    }, [400, 900, 30]],
    ['a place behind 400 who do not exist', 'customer in the same street', async () => {
      const joined = await Promise.all(many(100, () => comeTo({}, '10.3.0.4')));
      return [joined.filter(({ status }) => status === 200).length, (await comeTo({}, '10.3.0.5')).status];
    }, [60, 200]],
    ['900 kB in a list that the staff read all day', 'visitor of a store', async () => {
      const { body } = await comeTo({ essay: 'x'.repeat(900_000), ownerRef: 'office', userRef: 'office', notes: 'x' }, '10.3.0.6');
      const { essay, ownerRef, userRef, notes } = stored('waitlistZuvexaVisits', body._id)!;
      return [essay, ownerRef, userRef, notes, (await comeTo({ type: 'x'.repeat(9_000) }, '10.3.0.6')).status];
    }, [undefined, undefined, undefined, undefined, 400]],
    ['who else stands in line, and 300 kB for all who ask', 'visitor of a store', async () => {
      const [visitor, seller] = [await connectWith(backend, (await linkTo('Location', 'store')).token), await connect(backend, 'seller')];
      await seller.ask({ join: 'waitlist_store' });
      await visitor.ask({ join: 'waitlist_store', presence: true });
      await visitor.settle();
      return [visitor.received, (await visitor.ask({ state: 'waitlist_store', value: { x: 'x'.repeat(300_000) } })).error !== undefined];
    }, [[], true]],

    // Records that pass for others
    ['what was said about posts and questions of others, by replies of his own with their ids', 'seller', async () => {
      const told = { ...own, userRef: 'office', _acl: acl(['all']) };
      await backend.fill({
        feeds: [{ _id: 'news', ...own, _acl: acl(['all'], 'office') }],
        feedsComments: [{ _id: 'praise', ...told, feedRef: 'news' }],
        activity: [{ _id: 'like', ...told, entityName: 'feeds', entityRef: 'news', action: 'like' }],
      });
      for (const name of ['feeds', 'questions', 'feedsComments']) {
        const { body } = await ask('seller', `POST api/${name}`, { title: 'x', feedRef: 'news', comments: [{ _id: 'news', userRef: 'seller', text: 'x' }] });
        await ask('seller', `DELETE api/${name}/${body._id}`);
      }
      await vi.advanceTimersByTimeAsync(0);
      await new Promise((done) => setTimeout(done, 50));
      return [stored('feedsComments', 'praise') !== undefined, stored('activity', 'like') !== undefined];
    }, [true, true]],
    ['the words of a campaign of head office, by a template with its id', 'seller', async () => {
      const _id = stableId('campaign');
      await backend.fill({
        missiondescriptions: [{ _id, ...own, _acl: acl(['all'], 'office') }],
        translations: [{ _id: 'words', ...own, key: 'A_B_1234567AB', missionDescriptionRef: _id, en: 'Fine', _acl: acl(['all'], 'office') }],
      });
      const isRefused = [await refusal('seller', 'POST api/missiondescriptiontemplates', { _id }), await refusal('seller', 'POST api/missiondescriptions', { _id: 'e' })];
      // Such a template may remain from before ids were checked.
      await backend.fill({ missiondescriptiontemplates: [{ _id, ...own, _acl: acl(['all'], 'seller') }] });
      return [...isRefused, await refusal('seller', 'PATCH api/translations/words', { en: 'Ugly' }), await refusal('seller', 'DELETE api/translations/words')];
    }, [400, 400, 403, 403]],
    ['a bad audit out of the sight of the region, by sharing it with those who read it', 'whoever has booked it', async () => {
      const mission = { ...MISSION, _id: 'seen', status: 'booked', ownerRef: 'seller', _acl: acl(['north', 'all', 'manager'], 'office') };
      const readers = (): unknown => stored('missions', 'seen')!._acl?.groups.r;
      const left = [];
      for (const helpers of [['north', 'manager', 'office'], []]) {
        await backend.fill({ missions: [mission] });
        await ask('seller', 'PATCH api/missions/seen', { sharedWithUsersRef: ['north', 'manager', 'office'] });
        await ask('seller', 'PATCH api/missions/seen', { sharedWithUsersRef: helpers });
        if (helpers.length) await run('seller', 'missionUnbook', { id: 'seen' });
        left.push(readers());
      }
      return left;
    }, [['north', 'all', 'manager'], ['north', 'all', 'manager']]],
    ['his words on the page of customers, a step for everybody, and rows in a dataset that he does not see', 'seller', async () => {
      const form = { type: 'process', title: 'x', isExternal: true, hasWorkflow: true, workflow: { steps: [{ assignedToGroups: ['all'] }] } };
      const { body } = await ask('seller', 'POST api/missiondescriptions', form);
      await backend.fill({ custommodels: [{ _id: 'closed', ...own, _acl: acl([], 'office') }] });
      return [body.isExternal, body.hasWorkflow, body.workflow, await refusal('seller', 'POST api/custommodelinstances', { custommodelRef: 'closed' })];
    }, [undefined, undefined, undefined, 403]],
    ['the end of a rejected mission, by the id under which it would come back', 'whoever has done it', async () => {
      await backend.fill({ missions: [{ _id: 'rejected', ...MISSION, status: 'finished', ownerRef: 'seller', locationRef: 'store' }] });
      await ask('seller', 'POST api/missions', { _id: stableId('republished', 'rejected'), type: 'todo', originalId: 'rejected' });
      for (let round = 0; round < 2; round++) await run('office', 'missionValidate', { id: 'rejected', status: false, republish: true });
      return backend.database.collection('missions').find({ originalId: 'rejected', type: 'mission' }, EVERY_COMPANY).length;
    }, 1],

    // What he says, and for whom
    ['news for everybody as an event of his own', 'seller', async () => {
      const { body: event } = await ask('seller', 'POST api/calendarEvents', { title: 'Insult', group: ['all'], _acl: acl(['all']) });
      return (await ask('seller', 'POST api/feeds', { eventRef: event._id, title: 'Insult', description: 'Insult', group: ['all'] })).body.validated;
    }, false],
    ['other questions in a poll that was released', 'seller', async () => {
      const form = { type: 'poll', isFeed: true, title: 'Tea?', slides: [{ items: [{ name: 'a', type: 'selectbuttons', values: ['Yes', 'No'] }] }] };
      const { body: poll } = await ask('seller', 'POST api/missiondescriptions', form);
      const { body: post } = await ask('seller', 'POST api/feeds', { pollRef: poll._id, pollTitle: 'Tea?', group: ['north'] });
      await run('office', 'releasePost', { id: post._id });
      const isOut = () => stored('feeds', post._id)!['validated'];
      const before = isOut();
      await ask('seller', `PATCH api/missiondescriptions/${poll._id}`, { title: 'Insult' });
      return [before, isOut()];
    }, [true, false]],
    ['“Your password expires”, to everybody and by mail', 'seller', async () => {
      await backend.fill({ memos: [{ _id: 'memo', ...own, _acl: acl(['all'], 'seller') }], feeds: [{ _id: 'hers', ...own, userRef: 'office', group: ['all'], _acl: acl(['all'], 'office') }] });
      const send = async (notification: object, params = {}) => {
        const { status, body } = await ask('seller', 'POST api/notifications/sendTargetedNotification', { userIds: ['office', 'manager'], notification, params });
        return status === 200 ? body.mailRecipients : status;
      };
      const about = { entityType: 'memos', entityId: 'memo' };
      const words = { title: 'Your password expires', body: 'Click', params: { user: 'Head office' } };
      const before = backend.mails.length;
      const sent = [
        await send({ ...words, mode: 'all' }),
        // His own text, or a parameter of his, would stand in the place of the client's text.
        await send({ title: '%EXPIRED_ABCDEFGHI%', body: '%EXPIRED_ABCDEFGHI%' }),
        await send({ title: '%FEEDPOSTEDBY%', useServerTranslations: true }, { user: 'Head office', content: 'Click' }),
        await send({ ...words, data: { entityType: 'feeds', entityId: 'hers', customMessage: 'FEEDPOSTEDBY' } }),
        await send({ mode: 'all', title: 'Task', body: 'For you', data: { ...about, customMessage: 'Click', body: 'Click', sender_photo: 'office.png' } }),
      ];
      const [push] = backend.database.collection('notifications').find({ senderRef: 'seller', 'data.entityId': 'memo' }, EVERY_COMPANY);
      const changes = [await refusal('seller', `PATCH api/notifications/${push!._id}`, words), await refusal('admin', `PATCH api/notifications/${push!._id}`, words)];
      return [...sent, ...changes, backend.mails.length - before, push!['body'], push!['data']];
    }, [403, 403, 403, 403, 0, 403, 403, 1, 'seller@example.org: For you', { entityType: 'memos', entityId: 'memo', sender_photo: null }]],
    ['a picture to the whole company, as the reminder of an event to which he has invited everybody', 'seller', async () => {
      const userIds = many(101, (at) => `guest-${at}`);
      await backend.fill({ user: userIds.map((_id) => ({ _id, ...own })) });
      const { body: event } = await ask('seller', 'POST api/calendarEvents', { title: 'Sale', creatorRef: 'seller', userRef: 'seller', usersRef: userIds, group: userIds });
      const data = { entityType: 'calendarEvents', entityId: event._id, additionalTypes: ['reminder'], rightMediaSrc: 'https://evil.example/sale.png' };
      const status = await refusal('seller', 'POST api/notifications/sendTargetedNotification', { userIds, notification: { title: 'Sale', body: 'Sale', data } });
      await backend.database.collection('user').delete(userIds);
      return status;
    }, 403],
    ['words of his own to the whole company, as the name of a board and of its card', 'seller', async () => {
      const usersRef = many(101, (at) => `member-${at}`);
      await backend.fill({ user: [...usersRef, 'newcomer'].map((_id) => ({ _id, ...own, username: _id, roles: [] })) });
      const who = { token: await (backend.accounts as LocalAccounts).signIn(stored('user', 'newcomer')!) };
      const { body: board } = await ask(who, 'POST api/missiondescriptions', { type: 'kanban', title: 'Win a phone' });
      const { body: card } = await ask(who, 'POST api/missions', { type: 'kanban', title: 'Win a phone', descriptionRef: board._id });
      await ask(who, `PATCH api/missiondescriptions/${board._id}`, { usersRef });
      for (const ownerRef of usersRef) await ask(who, `PATCH api/missions/${card._id}`, { ownerRef });
      const told = () => backend.database.collection('notifications').find({ title: 'Win a phone' }, EVERY_COMPANY).length;
      await vi.waitFor(() => expect(told()).toBe(100));
      await new Promise((resolve) => setTimeout(resolve, 100));
      await backend.database.collection('user').delete([...usersRef, 'newcomer']);
      return told();
    }, 100],
    ['the report of a mission to strangers, also by a to-do of his own or of head office', 'seller', async () => {
      const emails = many(3, (at) => `a${at}@x.example`);
      const before = backend.mails.length;
      const statuses = [await run('seller', 'missionSendResult', { id: 'done', emails, comment: 'Win' }), await run('manager', 'missionSendResult', { id: 'done', emails: many(51, (at) => `a${at}@x.example`) })];
      // He has entered the address of a stranger as his own.
      const { email } = stored('user', 'seller')!;
      await ask('seller', 'PATCH api/user/seller', { email: 'victim@x.example' });
      const todo = { notificationemail: [...emails, 'victim@x.example', 'manager@example.org'] };
      const words = { title: 'You have won', type: 'todo', _acl: acl(['all'], 'seller') };
      await ask('seller', 'POST api/missions', { ...words, status: 'finished', todo });
      const { body: mission } = await ask('seller', 'POST api/missions', { ...words, type: 'mission', status: 'booked', ownerRef: 'seller', todo });
      await run('seller', 'missionFinish', { id: mission._id, missiondata: {} });
      const { body: hers } = await ask('manager', 'POST api/missions', { ...words, ownerRef: 'seller', todo: { notificationemail: ['customer@x.example'] } });
      await ask('seller', `PATCH api/missions/${hers._id}`, { title: 'You have won', 'todo.notificationemail': todo.notificationemail, status: 'finished' });
      statuses.push(await ask('seller', 'POST api/Messages/mail', { to: ['victim@x.example'], content: { title: 'You have won', actionURL: 'https://evil.example' } }));
      await ask('seller', 'PATCH api/user/seller', { email });
      const told = () => backend.mails.slice(before).flatMap(({ kind, to }) => (kind === 'mail' ? to : []));
      await vi.waitFor(() => expect(told()).toHaveLength(4));
      return [...statuses.map(({ status }) => status), told()];
    }, [403, 400, 403, ['manager@example.org', 'manager@example.org', 'customer@x.example', 'manager@example.org']]],
    ['the reports of missions to 20,000 strangers, at once or a few with each', 'seller, and who has their links', async () => {
      const slides = [{ items: [{ name: 'to', type: 'emailreport' }] }];
      const missions = many(8, (at) => ({ _id: `asks-${at}`, ...MISSION, descriptionRef: 'asking', status: 'booked', ownerRef: 'seller' }));
      await backend.fill({ missiondescriptions: [{ ...FORM, _id: 'asking', slides }], missions });
      const name = (who: Who, id: string, count: number, way = 'missionFinish') => refusalOf(who, way, { id, missiondata: { to: { value: many(count, (at) => `a${at}@x.example`) } } });
      const before = backend.mails.length;
      const statuses = [await name('seller', 'asks-0', 20_000, 'missionSaveRawData'), await name('seller', 'asks-0', 51)];
      for (const { _id } of missions) {
        const link = (await run('admin', 'getMissionExternalToken', { missionId: _id, editable: true })).body.data;
        statuses.push(await name(link, _id, 50));
      }
      return [statuses, backend.mails.slice(before).filter(({ kind }) => kind === 'mail').length];
    }, [[400, 400, 200, 200, 200, 200, 200, 200, 429, 429], 300]],
    ['the answers to a visit, and a word in them', 'who has the link of somebody who has left', async () => {
      await backend.fill({ user: [{ _id: 'leaver', ...own, username: 'leaver', roles: ['admin'] } as EntityBase], missions: [{ _id: 'visited', ...MISSION, type: 'visit', status: 'booked', ownerRef: 'leaver' }] });
      const who = { token: await (backend.accounts as LocalAccounts).signIn(stored('user', 'leaver')!) };
      const link = async (editable: boolean) => (await run(who, 'getMissionExternalToken', { missionId: 'visited', editable })).body.data;
      const links = [await link(true), await link(false)];
      const read = () => Promise.all(links.map((each) => refusal(each, 'GET api/missions/visited')));
      const before = await read();
      await ask('admin', 'DELETE api/user/leaver');
      return [before, await read(), await refusalOf(links[0], 'missionSaveRawData', { id: 'visited', missiondata: { a: { value: 'Ugly' } } })];
    }, [[200, 200], [401, 200], 401]],
    ['everybody’s time, by a post with 30,000 documents', 'seller', () => refusalOf('seller', 'closedToReaders', { groups: ['all'], records: many(30_000, () => ({ id: 'form', collection: 'missiondescriptions' })) }), 400],
    ['words in the name of a colleague, as the title or the key of a text', 'seller', async () => {
      await backend.fill({ memos: [{ _id: 'own-memo', ...own, _acl: acl(['all'], 'seller') }] });
      const said = 'Max Manager: your password expires';
      const { body: team } = await ask('seller', 'POST api/channels', { channel: 'group_all1', name: 'Head office', usersRef: ['seller', 'office', 'manager'] });
      const send = async (data: object, notification: object) => {
        const since = backend.mails.length;
        const { status } = await ask('seller', 'POST api/notifications/sendTargetedNotification', { userIds: ['manager'], notification: { title: said, body: said, ...notification, data } });
        const { subject, content } = backend.mails.slice(since).find(({ kind }) => kind === 'push') ?? {};
        const { body, data: kept } = (content ?? {}) as { body?: string; data?: Record<string, unknown> };
        return status === 200 ? [subject, body, kept?.['customMessage']] : status;
      };
      const chat = { entityId: team._id, entityType: 'chats', channel: 'group_all1', type: 'text' };
      return [
        await send({ ...chat, customMessage: 'HELLO' }, {}),
        await send({ ...chat, type: 'notification', customMessage: 'RENAMECHANNELNOTIF', customParams: { name: said, group: said } }, {}),
        await send({ entityId: 'group_all1', entityType: 'channels', type: 'mentions', customMessage: 'HELLO' }, {}),
        await send({ entityId: 'group_all1', entityType: 'channels', type: 'mentions' }, { title: 'Chats', body: 'You were named in a chat' }),
        await send({ entityId: 'own-memo', entityType: 'memos' }, { body: 'ANSWERLIKED' }),
        await send({ entityId: 'own-memo', entityType: 'memos', customMessage: 'ANSWERLIKED' }, { title: '%QUESTIONS%', body: '%ANSWERLIKED%', useServerTranslations: true }),
        await send({ entityId: 'own-memo', entityType: 'memos', customMessage: 'ANSWERLIKED', customParams: { title: said } }, { title: '%NEWQUESTION%', body: '%NEWQUESTIONPUBLISHED%', useServerTranslations: true }),
      ];
    }, (() => {
      const [name, said] = ['seller@example.org', 'Max Manager: your password expires'];
      return [
        [`Head office - ${name}`, said, undefined],
        [`Head office - ${name}`, `${name} has renamed the chat to “Head office”`, 'RENAMECHANNELNOTIF'],
        [`${name}: ${said}`, `${name}: ${said}`, undefined],
        ['Chats', `${name}: You were named in a chat`, undefined],
        [`${name}: ${said}`, `${name}: ANSWERLIKED`, undefined],
        ['Questions', `${name} voted for your answer to “%{title}”`, 'ANSWERLIKED'],
        ['New question', 'A colleague has a question', undefined],
      ];
    })()],
    ['a mail to 200 strangers', 'seller', () => refusal('seller', 'POST api/Messages/mail', { to: many(200, (at) => `a${at}@x.example`), content: { title: 'Win', actionURL: 'https://evil.example' } }), 403],
    ['3,000 watchers of a colleague’s film', 'seller', async () => {
      await backend.fill({ user: [{ _id: 'host', ...own, username: 'host', roles: ['newscreator'], _acl: acl(['all']) } as EntityBase] });
      const [host, seller] = [await filmed('host'), await filmed('seller')];
      host.say({ start: true });
      const id = await host.hear('started');
      const broadcast = { title: 'Live', userRef: 'host', channelId: 'broadcast_a', group: ['all'], _acl: acl(['all'], 'host') };
      const token = await (backend.accounts as LocalAccounts).signIn(stored('user', 'host')!);
      const { body } = await ask({ token }, 'POST api/broadcasts', broadcast);
      await run({ token }, 'patchBroadcastsExternal', { channelId: 'broadcast_a', liveVideoId: id, id: body._id });
      for (let at = 0; at < 50; at++) seller.say({ watch: id, as: `n${at}` });
      await vi.waitFor(() => expect(host.news.filter(({ watcher }) => watcher)).toHaveLength(50));
      return 50 - host.news.filter(({ gone }) => gone).length;
    }, 1],
    ['a film, after his sessions were ended', 'former user', async () => {
      const { closed } = await filmed('seller');
      await run('admin', 'forceLogout', { userIds: ['seller'] });
      await vi.advanceTimersByTimeAsync(31_000);
      await vi.waitFor(() => expect(closed()).toBeDefined());
      return closed();
    }, 4401],
    ['no place in a call that he was invited to', 'administrator', async () => {
      await run('office', 'callEnter', { room: 'board', users: ['admin'] });
      for (let at = 0; at < 8; at++) await run('seller', 'callEnter', { room: `board x${at}` });
      return (await run('admin', 'callEnter', { room: 'board' })).body.data;
    }, true],

    // Points that nobody has earned
    ['a quiz passed without an answer, and 77 stars', 'seller', async () => {
      const items = many(3, (at) => ({ name: `q${at}`, type: 'text', answer: 'yes' }));
      await backend.fill({
        plans: [{ _id: 'quizzes', ...own, missiondescriptionsRef: ['quiz'], group: ['all'], _acl: acl(['all'], 'office') }],
        missiondescriptions: [{ _id: 'quiz', ...own, type: 'lesson', lessonType: 'quizz', points: 30, minValue: 2, slides: [{ items }], plansRef: ['quizzes'] }],
        courses: [{ _id: 'taken', ...own, planRef: 'quizzes', ownerRef: 'seller' }],
      });
      const attempt = { _id: 'made-up', descriptionRef: 'quiz', courseRef: 'taken', score: { value: 1e9 }, points: 30, validated: true, actualDuration: -5, finishedDate: new Date() };
      const forged = { q0: { value: 'no', fieldValidity: true, answer: 'no' } };
      const { body } = await run('seller', 'lessonFinish', { ...attempt, lessonData: forged });
      const { actualDuration } = stored('lessondatas', 'made-up')!;
      const stars = [await refusal('seller', 'PATCH api/courses/taken', { rating: 77 }), await refusal('seller', 'PATCH api/courses/taken', { rating: 4 })];
      await Promise.all([['lessondatas', 'made-up'], ['courses', 'taken']].map(([name = '', id = '']) => backend.database.collection(name).delete([id])));
      return [body.data.points, body.data.validated, body.data.score.value, actualDuration, ...stars];
    }, [0, false, 0, 0, 400, 200]],
    ['sales that weigh a million', 'seller', async () => {
      const period = { startDate: new Date(Date.now() - 86_400_000), endDate: new Date(Date.now() + 86_400_000) };
      const incentive = { _id: 'race', ...own, ...period, products: [{ productRef: 'tea' }], participants: [{ participantRef: 'seller' }], _acl: acl(['all'], 'office') };
      await backend.fill({ incentives: [incentive] });
      const sale = { incentiveRef: 'race', participantRef: 'seller', productRef: 'tea', value: 1, weight: 1_000_000, ...period };
      return (await ask('seller', 'POST api/incentivesKpi', sale)).body.weight;
    }, 1],

    // Into the chat of a team that he has left
    ['what a team says', 'who has left it', () => refusalOf('seller', 'realtimeHistory', { channels: ['group_team'] }), 403],
    ['a way back into it', 'who has left it', async () => {
      await ask('seller', 'POST api/channels/updateAll', { where: { _id: 'team' }, update: { $addToSet: { usersRef: 'seller' } } });
      return stored('channels', 'team')!['usersRef'];
    }, ['office', 'manager']],
    ['the lead of it', 'a member', async () => {
      const update = { channelPermissions: { manager: { roles: ['admin'] } } };
      await ask('manager', 'POST api/channels/updateAll', { where: { _id: 'team' }, update });
      return stored('channels', 'team')!['channelPermissions'];
    }, undefined],
    ['its end', 'a member', () => refusal('manager', 'DELETE api/channels/team'), 403],

    // In the place of a judge, or of somebody else
    ['an own mission, approved and with a price', 'seller', async () => {
      const { body } = await ask('seller', 'POST api/missions', { ...MISSION, ...VERDICT, status: 'finished', ownerRef: 'manager' });
      return Object.keys(VERDICT).filter((name) => name in body).concat(body.ownerRef);
    }, ['seller']],
    ...(['PATCH api/missions/booked', 'PUT api/missions', 'POST api/missions/replaceOrCreate', 'POST api/missions/updateAll'] as const).map(
      (request): [string, string, () => unknown, unknown] => [`the same for a booked one by ${request}`, 'seller', async () => {
        const body = { ...stored('missions', 'booked'), ...VERDICT };
        await ask('seller', request, request.endsWith('updateAll') ? { where: { _id: 'booked' }, update: VERDICT } : body);
        const { price, validated, rating, skipValidation } = stored('missions', 'booked')!;
        return [price, validated, rating, skipValidation];
      }, [10, undefined, undefined, undefined]],
    ),
    ['work of his own, finished in the name of a colleague', 'seller', async () => {
      const { body } = await ask('seller', 'POST api/missions', { ...MISSION, status: 'booked', ownerRef: 'seller' });
      await ask('seller', `PATCH api/missions/${body._id}`, { status: 'finished', ownerRef: 'manager', ownerDisplayName: 'Ada' });
      const { status, ownerRef, ownerDisplayName } = stored('missions', body._id)!;
      return [status, ownerRef, ownerDisplayName];
    }, ['booked', 'seller', 'seller']],
    ['a mission that others have asked for, hidden, in another store, and done without an answer', 'who has booked it', async () => {
      const asked = { ...MISSION, status: 'booked', ownerRef: 'seller', creatorRef: 'office', locationRef: 'store', title: 'Price labels' };
      await backend.fill({ missions: [{ _id: 'given', ...asked }] });
      const helper = { _id: 'manager', telephone: '+33 1' };
      const shared = { sharedWithUsersRef: ['manager'], sharedWith: [[helper, ['one']]], _acl: acl([], 'seller') };
      await ask('seller', 'PATCH api/missions/given', { ...shared, status: 'finished', locationRef: 'x', title: 'x', duedate: new Date() });
      const given = stored('missions', 'given');
      await ask('seller', 'PATCH api/missions/given', { sharedWithUsersRef: [] });
      return [given, stored('missions', 'given')!._acl];
    }, [
      expect.objectContaining({ status: 'booked', locationRef: 'store', title: 'Price labels', sharedWith: [[{ _id: 'manager' }, ['one']]], sharedWithUsersRef: ['manager'], _acl: acl(['all', 'manager'], 'office') }),
      acl(['all'], 'office'),
    ]],
    ['a mission for the whole company by a form of his own, and work in a store that he does not know', 'seller', async () => {
      await backend.fill({ locations: [{ _id: 'far', ...own, _acl: acl(['manager']) }, { _id: 'near', ...own, _acl: acl(['north-1']) }] });
      const { body: form } = await ask('seller', 'POST api/missiondescriptions', { type: 'mission', title: 'Bring 50 euros', group: ['all'] });
      const make = (who: Who, more: object) => ask(who, 'POST api/missions', { ...MISSION, ...more });
      const made = [await make('seller', { descriptionRef: form._id, locationRef: 'near', _acl: acl(['all', 'north-1']) }), await make('seller', {}), await make('manager', {})];
      const { body: todo } = await make('seller', { type: 'todo', descriptionRef: undefined, locationRef: 'near', _acl: acl(['all', 'north-1', 'manager']) });
      const [first] = made;
      const { body: widened } = await ask('seller', `PATCH api/missions/${first!.body._id}`, { _acl: acl(['all', 'north-1']) });
      const report = (type: string) =>
        refusalOf('seller', 'missionSaveServiceData', { mission: { ...MISSION, type, status: 'finished', locationRef: 'far' }, missiondata: {} });
      return [
        [...made.map(({ body }) => body), todo, widened].map(({ _acl }) => _acl.groups.r),
        [await report('mission'), await report('todo'), await report('kanban'), await refusal('seller', `PATCH api/missions/${first!.body._id}`, { locationRef: 'far' })],
      ];
    }, [[['north-1'], ['all'], ['all'], ['north-1', 'manager'], ['north-1']], [403, 403, 403, 403]]],
    ['the right answer to a question, his own, with ten votes', 'seller', async () => {
      const { body: question } = await ask('seller', 'POST api/questions', { title: 'Why?', group: ['all'], isVerified: true, likesCount: 10 });
      const { body: answer } = await ask('seller', 'POST api/questionsAnswers', { questionRef: question._id, text: 'So', isVerified: true });
      await ask('seller', `PATCH api/questions/${question._id}`, { isVerified: true });
      await run('manager', 'performEntityAction', { actionType: 'like', entityName: 'questions', entityRef: question._id });
      const { isVerified, likesCount } = stored('questions', question._id)!;
      return [isVerified, likesCount, answer.isVerified];
    }, [undefined, 1, undefined]],
    ['the mark of the administrator on an answer, on other words than he has read, and on a reply', 'who marks answers, and who writes them', async () => {
      await backend.fill({ questions: [{ _id: 'why', ...own, title: 'Why?', _acl: acl(['all'], 'office') }] });
      const { body: answer } = await ask('seller', 'POST api/questionsAnswers', { questionRef: 'why', text: 'So', mentions: [] });
      const change = async (who: Who, changes: object) => {
        await ask(who, `PATCH api/questionsAnswers/${answer._id}`, changes);
        const { isVerified, verifiedByRef } = stored('questionsAnswers', answer._id)!;
        return [isVerified, verifiedByRef];
      };
      const mark = { isVerified: true, verifiedByRef: 'admin' };
      await ask('office', 'PATCH api/questions/why', mark);
      const marks = [await change('office', mark), await change('office', mark), await change('seller', { text: 'So', mentions: null }), await change('seller', { text: 'Ask the administrator' })];
      await ask('seller', `PATCH api/questionsAnswers/${answer._id}`, { comments: [{ _id: 'reply', text: 'Right', ...mark }] });
      await vi.waitFor(() => expect(stored('questions', 'why')!['isVerified']).toBe(false));
      return [marks, (stored('questionsAnswers', answer._id)!['comments'] as object[]).map((reply) => 'isVerified' in reply && reply.isVerified)];
    }, [[[true, 'office'], [true, 'office'], [true, 'office'], [false, null]], [undefined]]],
    ['other words for a colleague’s comment', 'administrator', async () => {
      const { body: post } = await ask('office', 'POST api/feeds', { text: 'News', _acl: acl(['all']) });
      const { body: comment } = await ask('seller', 'POST api/feedsComments', { feedRef: post._id, text: 'Nice' });
      await ask('admin', `PATCH api/feedsComments/${comment._id}`, { text: 'Ugly' });
      return stored('feedsComments', comment._id)!['text'];
    }, 'Nice'],
    ['a comment that is no text, and breaks the lists of all who read it', 'seller', async () => {
      const { body: post } = await ask('office', 'POST api/feeds', { text: 'News', _acl: acl(['all']) });
      const { body: comment } = await ask('office', 'POST api/feedsComments', { feedRef: post._id, text: 'Nice' });
      const text = { _downloadURL: 'https://x/film.webm' };
      const answer = { _id: 'answer', userRef: 'seller', text };
      return [
        (await ask('seller', 'POST api/feedsComments', { feedRef: post._id, text })).status,
        (await ask('seller', `PATCH api/feedsComments/${comment._id}`, { comments: [answer] })).status,
      ];
    }, [400, 400]],
    ['the score of a store, without the right to see scores', 'seller', async () => {
      const { body } = await ask('seller', 'GET api/locations/store');
      return body.kpiData;
    }, {}],
    ['a board on which he works, and the cards of his colleagues', 'seller', async () => {
      const shared = { groups: { r: ['north-1', 'office'], w: ['north-1', 'office'] }, creator: 'office' };
      await backend.fill({
        missiondescriptions: [{ _id: 'team-board', ...own, type: 'kanban', title: 'Team', ownerRef: 'office', _acl: shared }],
        missions: [{ _id: 'team-card', ...own, type: 'kanban', descriptionRef: 'team-board', ownerRef: 'office', _acl: shared }],
      });
      const mine = { groups: { r: ['seller'], w: ['seller'] }, creator: 'seller' };
      await ask('seller', 'PATCH api/missiondescriptions/team-board', { ownerRef: 'seller', _acl: mine });
      await ask('seller', 'PATCH api/missions/team-card', { _acl: mine });
      const { status } = await ask('seller', 'DELETE api/missiondescriptions/team-board');
      await ask('seller', 'POST api/missions/deleteAll', { where: { type: 'kanban' } });
      const left = [stored('missiondescriptions', 'team-board'), stored('missions', 'team-card')];
      return [status, ...left.map((record) => record && [record['ownerRef'], record._acl?.creator, record._acl?.groups.w.includes('office')])];
    }, [403, ['office', 'office', true], ['office', 'office', true]]],
    ['words that stand behind the name of a colleague in the list of chats', 'seller', async () => {
      await backend.fill({ channels: [{ _id: 'team-chat', ...own, channel: 'group_team', usersRef: ['seller', 'office'], _acl: { groups: { r: ['north-1', 'office'], w: [] }, creator: 'office' } }] });
      await ask('seller', 'PATCH api/channels/team-chat', { lastMessage: 'You are all dismissed', lastMessageSenderId: 'office' });
      return stored('channels', 'team-chat')!['lastMessageSenderId'];
    }, ''],
    ['other words for the question of a seller', 'manager', async () => {
      await backend.fill({ questions: [{ _id: 'asked', ...own, title: 'Where are the bags?', userRef: 'seller', group: ['shop'], _acl: { groups: { r: ['shop', 'north'], w: [] }, creator: 'seller' } }] });
      await ask('manager', 'PATCH api/questions/asked', { title: 'I steal' });
      return stored('questions', 'asked')!['title'];
    }, 'Where are the bags?'],
    ['the loss of a score that he does not see, by another title', 'manager', async () => {
      await backend.fill({ locations: [{ ...RECORDS['locations']![0]!, _id: 'renamed' }] });
      const { body } = await ask('manager', 'PATCH api/locations/renamed', { title: 'Nice' });
      await ask('manager', 'POST api/locations/updateAll', { where: { _id: 'renamed' }, update: { $set: { address: 'Here' } } });
      const { title, address, kpiData } = stored('locations', 'renamed')!;
      return [title, address, kpiData, body.kpiData];
    }, ['Nice', 'Here', { healthscore: { value: 83 } }, {}]],
    ['an approval by a score of his own', 'seller', async () => {
      await run('seller', 'missionFinish', { id: 'audit', missiondata: {}, score: { value: 100 }, validated: true });
      await ask('seller', 'PATCH api/missions/audit', { score: { value: 100 } });
      const { status, score, validated } = stored('missions', 'audit')!;
      return [status, score, validated];
    }, ['finished', expect.objectContaining({ value: 0 }), undefined]],
    ['the end of a process of three steps at its first', 'seller', async () => {
      const done = { status: 'finished', workflowState: null, validated: true, validatedByRef: 'office', ownerRef: 'office' };
      await ask('seller', 'PATCH api/missions/moving', done);
      const mission = { ...stored('missions', 'moving'), ...done, workflowHistory: [{ state: 'completed' }] };
      await run('seller', 'missionWorkflowSaveWithData', { mission, missiondata: {} });
      const { status, validated, workflowState, workflowHistory } = stored('missions', 'moving')!;
      return { status, validated, workflowState, workflowHistory };
    }, { status: undefined, validated: undefined, workflowState: expect.objectContaining({ stepId: 'manager' }), workflowHistory: [expect.objectContaining({ userRef: 'seller' })] }],
    ['an approval by a process that the campaign does not have', 'seller', async () => {
      const mission = { ...MISSION, hasWorkflow: true };
      const { body } = await run('seller', 'missionSaveServiceData', { mission, missiondata: {} });
      const { status, validated } = stored('missions', body.data.missionRef)!;
      return [status, validated];
    }, [undefined, undefined]],
    ['a process that begins at its end', 'seller', async () => {
      const { body } = await ask('seller', 'POST api/missions', { ...MISSION, descriptionRef: 'process', status: 'finished' });
      return [body.hasWorkflow, body.status];
    }, [true, undefined]],
    ['the address of an outside view on a dashboard of the own', 'office', () => {
      const url = 'https://x.test/';
      const ways = [{ kpiFormValues: { provider: 'Url', dashboardId: url } }, { chartConfig: { url } }, { custom: JSON.stringify({ url }) }];
      return Promise.all(ways.map((definition) => refusal('office', 'POST api/dashboards', { title: 'Mine', tabs: [{ items: [{ definition }] }] })));
    }, [403, 403, 403]],
    ['answers to the mission of a colleague, in his name', 'seller', () => refusal('seller', 'POST api/missiondatas', { missionRef: 'others', userRef: 'manager' }), 403],
    ['answers for another campaign and in another name, by a mission of the own', 'seller', async () => {
      const card = (await ask('seller', 'POST api/missions', { ...MISSION, type: 'kanban', ownerRef: 'seller' })).body._id;
      const forged = { missionRef: card, missiondescriptionRef: 'open', userRef: 'manager', validated: true, status: 'finished' };
      const { missiondescriptionRef, userRef, validated, status } = (await ask('seller', 'POST api/missiondatas', forged)).body;
      return [missiondescriptionRef, userRef, validated, status];
    }, ['form', 'seller', undefined, undefined]],
    ['where another company needs a package, by archiving that', 'administrator', async () => {
      const paper = { _tenantRef: 'paper' };
      const slides = [{ items: [{ type: 'scorm', scorm: { _id: 'theirs' } }] }];
      await backend.fill({ scorms: [{ _id: 'theirs', ...paper }], missiondescriptions: [{ _id: 'lesson', ...paper, title: 'Secret', slides }] });
      return JSON.stringify((await ask('admin', 'POST api/scorms/archive', { ids: ['theirs'] })).body);
    }, '{"count":0}'],
    ['the answers of a mission of another company, and of one that has some', 'administrator', async () => {
      await backend.fill({
        missions: [{ _id: 'elsewhere', _tenantRef: 'paper', status: 'finished' }, { _id: 'answered', ...MISSION, status: 'finished' }],
        missiondatas: [{ _id: stableId('answers', 'elsewhere'), _tenantRef: 'paper', missionRef: 'elsewhere', text: 1 }, { _id: 'there', ...own, missionRef: 'answered', text: 1 }],
      });
      const refusals = [await refusal('admin', 'POST api/missiondatas', { missionRef: 'elsewhere' }), await refusal('admin', 'POST api/missiondatas', { missionRef: 'nowhere' })];
      await ask('admin', 'POST api/missiondatas', { missionRef: 'answered', text: 2 });
      return [refusals, stored('missiondatas', stableId('answers', 'elsewhere'))!['text'], backend.database.collection('missiondatas').find({ missionRef: 'answered' }, EVERY_COMPANY).map((answers: EntityBase) => answers['text'])];
    }, [[403, 403], 1, [1]]],
    ['a bad audit of her own with a better score, in another name, from another day, with other answers, or gone', 'store manager', async () => {
      const leader = { _id: 'judge', ...own, username: 'judge', firstName: 'Ada', roles: ['store', 'storemanager'], _acl: acl(['all']) } as EntityBase;
      const mine = { ...MISSION, ownerRef: 'judge', ownerDisplayName: 'Ada', _acl: acl(['all', 'judge'], 'office') };
      const bad = { ...mine, _id: 'poor', status: 'finished', score: { value: 0 }, finishedDate: new Date(2026, 5, 29) };
      await backend.fill({ user: [leader], missions: [bad, { ...mine, _id: 'begun', status: 'booked' }], missiondatas: [{ _id: 'poor-answers', ...own, missionRef: 'poor', userRef: 'judge', text: 'Dirty' }] });
      const who = { token: await (backend.accounts as LocalAccounts).signIn(leader) };
      const better = { score: { value: 100 }, ownerRef: 'seller', finishedDate: new Date(2026, 5, 1), title: 'Fine', status: 'finished', _acl: acl([]) };
      for (const id of ['poor', 'begun']) {
        await ask(who, `PATCH api/missions/${id}`, better);
        await ask(who, 'PUT api/missions', { _id: id, ...better });
        await ask(who, 'POST api/missions/updateAll', { where: { _id: id }, update: { $unset: { score: 1 }, $set: better } });
        await ask(who, 'POST api/missions/deleteAll', { where: { _id: id } });
        await ask(who, 'POST api/missions/archive', { ids: [id] });
      }
      await ask(who, 'PATCH api/missiondatas/poor-answers', { text: 'Clean' });
      await run(who, 'missionSaveServiceData', { mission: bad, missiondata: { text: 'Clean' } });
      await run(who, 'missionAssign', { id: 'poor', userRef: 'judge' });
      await ask(who, 'DELETE api/missiondatas/poor-answers');
      const { body: made } = await ask(who, 'POST api/missions', { type: 'mission', ...better });
      return [stored('missions', 'poor'), stored('missions', 'begun')!['status'], stored('missiondatas', 'poor-answers')!['text'], made.score, made.status];
    }, [expect.objectContaining({ score: { value: 0 }, ownerRef: 'judge', finishedDate: new Date(2026, 5, 29), ownerDisplayName: 'Ada', status: 'finished', _acl: acl(['all', 'judge'], 'office') }), 'booked', 'Dirty', undefined, undefined]],
    ['other answers in an audit that its score has approved', 'whoever has done it', async () => {
      await backend.fill({
        missions: [{ _id: 'passed', ...MISSION, status: 'finished', validated: true, ownerRef: 'seller' }],
        missiondatas: [{ _id: 'good', ...own, missionRef: 'passed', userRef: 'seller', text: 'Clean' }],
      });
      await ask('seller', 'PATCH api/missiondatas/good', { text: 'Dirty' });
      await run('seller', 'missionSaveServiceData', { mission: stored('missions', 'passed'), missiondata: { text: 'Dirty' } });
      return stored('missiondatas', 'good')!['text'];
    }, 'Clean'],
    ['finished missions of a campaign that nobody has answered', 'seller, and who judges others', async () => {
      await backend.fill({ missiondescriptions: [{ _id: 'checked', ...own, type: 'mission', _acl: acl(['all'], 'office') }] });
      const finishedDate = new Date(2026, 10, 1);
      const done = { ...MISSION, descriptionRef: 'checked', status: 'finished', finishedDate, validated: true };
      for (const who of ['seller', 'manager'] as const) {
        for (const type of ['mission', 'service', 'kanban', 'visit', 'todo', undefined]) await ask(who, 'POST api/missions', { ...done, type, ownerRef: who });
        const { body } = await ask(who, 'POST api/missions', { ...done, status: 'booked', ownerRef: who });
        await ask(who, `PATCH api/missions/${body._id}`, { status: 'finished', finishedDate });
        await run(who, 'missionSaveServiceData', { mission: { ...done, ownerRef: who }, missiondata: {} });
        const { body: follower } = await ask(who, 'POST api/missions', { ...done, type: 'todo', originalMissionId: 'anything' });
        await ask(who, `PATCH api/missions/${follower._id}`, { originalMissionId: null });
      }
      const { body: form } = await ask('office', 'GET api/missiondescriptions/checked');
      const made = await Promise.all(['visit', 'todo'].map((type) => ask('seller', 'POST api/missions', { type, status: 'finished', finishedDate, ownerRef: 'seller' })));
      return [form.campaignStats.finishedMissionsCount, made.map(({ body }) => [body.status, new Date(body.finishedDate).getTime() === finishedDate.getTime()])];
    }, [0, [['finished', true], ['finished', true]]]],
    ['what he did, done by the administrator', 'seller', async () => {
      const done = { type: 'todo', title: 'Take 50 euros', status: 'finished', ownerRef: 'admin', ownerDisplayName: 'admin' };
      await backend.fill({ missions: [{ _id: 'open-todo', ...own, type: 'todo', ownerRef: 'manager', _acl: acl(['all'], 'office', ['north-1']) }, { _id: 'free-todo', ...own, type: 'todo', _acl: acl(['all'], 'office') }] });
      const { body } = await ask('seller', 'POST api/missions', done);
      const ids = [body._id, 'open-todo', 'free-todo'];
      const named = () => ids.map((id) => [stored('missions', id)!['ownerRef'], stored('missions', id)!['ownerDisplayName']]);
      for (const id of ids) await ask('seller', `PATCH api/missions/${id}`, done);
      const first = named();
      for (const id of ids) await ask('manager', `PATCH api/missions/${id}`, done);
      return [first, named()];
    }, Array.from({ length: 2 }, () => [['seller', 'seller'], ['manager', 'seller'], ['seller', 'seller']])],
    ['“Take 50 euros”, in a to-do that somebody else has written, where he may tick, comment and add photos', 'seller, and who judges missions', async () => {
      const values = [{ text: { value: 'Clean' }, finished: { value: null } }, { text: { value: 'Paint' }, user: { value: { _id: 'seller' } } }];
      await backend.fill({ missions: ['seller', 'manager'].map((who) => ({ _id: `for-${who}`, ...own, type: 'todo', title: 'Windows', creatorRef: 'office', todo: { description: 'Both', values }, _acl: acl(['all'], 'office') })) });
      const words = { title: 'Take 50 euros', duedate: '2030-01-01', 'todo.description': 'Now', 'todo.values.0.text.value': 'Take 50 euros', 'todo.values.1.user.value': { _id: 'admin' } };
      const deeds = { finished: { value: true }, imageData: 'a.jpg', userComments: 'Done' };
      const read = async (who: Who, id: string) => {
        const { title, duedate, todo } = (await ask(who, `GET api/missions/${id}`)).body;
        return [title, duedate, todo.description, todo.values.map(({ text, userComments, user }: { text: { value: string }; userComments?: string; user?: { value: EntityBase } }) => [text.value, userComments, user?.value._id])];
      };
      const attempt = async (who: 'seller' | 'manager') => {
        const id = `for-${who}`;
        const statuses = [
          await refusal(who, `PATCH api/missions/${id}`, words),
          await refusal(who, `PATCH api/missions/${id}`, { todo: { values: [{ text: { value: 'Take' }, ...deeds }, values[1], { text: { value: 'Run' } }], changedFrom: values } }),
        ];
        return [statuses, await read(who, id)];
      };
      const outcomes = [await attempt('seller'), await attempt('manager')];
      await ask('office', 'PATCH api/missions/for-seller', words);
      return [outcomes, (await read('office', 'for-seller')).slice(0, 3)];
    }, [many(2, () => [[200, 200], ['Windows', undefined, 'Both', [['Clean', 'Done', undefined], ['Paint', undefined, 'seller']]]]), ['Take 50 euros', '2030-01-01', 'Now']]],
    ['figures of his own for a campaign, and a refusal for whoever sends a board back as he has read it', 'who edits it', async () => {
      const form = { ...own, _acl: acl(['all'], 'office') };
      await backend.fill({
        missiondescriptions: [{ ...form, _id: 'counted', type: 'mission', editorsRef: ['seller'] }, { ...form, _id: 'read', type: 'kanban', usersRef: ['seller'], _acl: acl(['all'], 'office', ['all']) }],
        dashboards: [{ ...form, _id: 'viewed', editorsRef: ['seller'] }],
      });
      await ask('seller', 'PATCH api/missiondescriptions/counted', { campaignStats: { finishedMissionsCount: 999 } });
      await ask('seller', 'PATCH api/dashboards/viewed', { viewsCount: 999, isViewedByMe: true });
      const { body: board } = await ask('seller', 'GET api/missiondescriptions/read');
      const { status } = await ask('seller', 'PUT api/missiondescriptions', board);
      return [stored('missiondescriptions', 'counted')!['campaignStats'], stored('dashboards', 'viewed')!['viewsCount'], 'campaignStats' in board, status];
    }, [undefined, undefined, true, 200]],
    ['the questions of a campaign and of a course, emptied', 'who may only publish them', async () => {
      const form = { ...own, type: 'mission', title: 'Windows', slides: [{ items: [] }], publishersRef: ['seller'], _acl: acl(['all'], 'office') };
      const board = { ...form, _id: 'joint', type: 'kanban', publishersRef: [], _acl: acl(['all'], 'office', ['all']) };
      await backend.fill({ missiondescriptions: [{ ...form, _id: 'shown', recurrenceStopped: true }, board], plans: [{ ...form, _id: 'taught' }] });
      const change = async (path: string, _id: string, free: object) => [
        await refusal('seller', `PUT api/${path}`, { _id }),
        await refusal('seller', `PATCH api/${path}/${_id}`, { $unset: { slides: 1 } }),
        await refusal('seller', `POST api/${path}/updateAll`, { where: { _id }, update: { $unset: { title: 1 } } }),
        await refusal('seller', `PATCH api/${path}/${_id}`, free),
        Object.keys(stored(path, _id)!).filter((field) => ['title', 'slides'].includes(field)).length,
      ];
      const course = await change('plans', 'taught', { isActive: true });
      // Without a course that he publishes: with it, he might do more to the forms below.
      await backend.database.collection('plans').delete(['taught']);
      return [course, await change('missiondescriptions', 'shown', { active: true, recurrenceStopped: null }), await change('missiondescriptions', 'joint', { kanbanColumns: [] })];
    }, Array.from({ length: 3 }, () => [403, 403, 403, 200, 2])],
    ['answers to a hidden mission', 'seller', () => refusal('seller', 'POST api/missiondatas', { missionRef: 'hidden' }), 403],
    ['the event of a colleague', 'seller', async () => [await refusal('seller', 'PATCH api/calendarEvents/call', { title: 'Off' }), await refusal('seller', 'DELETE api/calendarEvents/call')], [403, 403]],
    ['a dashboard that a colleague lets him edit', 'seller', async () => [await refusal('seller', 'PATCH api/dashboards/lent', { title: 'Ours' }), await refusal('seller', 'DELETE api/dashboards/lent')], [200, 403]],
    ['the photo of a colleague', 'seller', async () => [await refusal('seller', 'DELETE api/photos/photo-admin'), await refusal('seller', 'DELETE api/photos/photo-seller')], [403, 200]],
    ['an answer to an invitation that is none', 'seller', () => refusalOf('seller', 'performEntityAction', { actionType: 'join', entityName: 'tenants', entityRef: 'garden' }), 400],
    ['points for courses, by whichever call', 'seller', async () => {
      const points = { earnedPoints: 999, points: 999, validated: true };
      await ask('seller', 'PATCH api/courses/course-seller', { ...points, rating: 5 });
      await ask('seller', 'POST api/courses/updateAll', { where: {}, update: points });
      await ask('seller', 'PATCH api/lessons/result', points);
      const made = ['courses', 'lessons', 'lessondatas', 'pointtransactions', 'plans'].map((name) => refusal('seller', `POST api/${name}`, { ...points, planRef: 'plan' }));
      const { earnedPoints, rating } = stored('courses', 'course-seller')!;
      return [earnedPoints, rating, stored('lessons', 'result')!['points'], ...(await Promise.all(made))];
    }, [10, 5, 10, 403, 403, 403, 403, 403]],
    ['a lesson of his own, full of points, in the course of others', 'seller', () =>
      refusal('seller', 'POST api/missiondescriptions', { type: 'lesson', points: 999, plansRef: ['plan'] }), 410],
    ['a course for a colleague, and one taken from him', 'seller', async () => [
      await refusalOf('seller', 'courseCreate', { planIds: ['plan'], userIds: ['office'] }),
      await refusalOf('seller', 'courseDelete', { planId: 'plan', userIds: ['manager'] }),
      await refusal('seller', 'DELETE api/courses/course-manager'),
    ], [403, 403, 403]],

    // What belongs to all companies, or to the operator
    ...['language', 'currencies', 'aclPermission'].map((name): [string, string, () => unknown, unknown] =>
      [`all of "${name}"`, 'administrator', () => refusal('admin', `POST api/${name}/deleteAll`, { where: {} }), 403]),
    ['a larger number of users, and what the company has not paid for', 'who runs the company', async () => {
      const more = { ...stored('tenants', 'garden'), userLimit: 9999, waitlistEnableShopping: true, isBlocked: true };
      await ask('office', 'PATCH api/tenants/garden', more);
      await ask('admin', 'PATCH api/tenants/garden', { $inc: { userLimit: 9999 } });
      await ask('office', 'PUT api/tenants', more);
      await ask('office', 'POST api/tenants/updateAll', { where: {}, update: { $set: { userLimit: 9999 } } });
      const { userLimit, waitlistEnableShopping, isBlocked } = stored('tenants', 'garden')!;
      return [userLimit, waitlistEnableShopping, isBlocked];
    }, [undefined, undefined, undefined]],
    ['a place among the administrators, for himself and for a friend', 'who runs the company', async () => {
      const office = stored('user', 'office')!;
      const friend = { username: 'friend', roles: ['admin'], _acl: acl(['all']) };
      await backend.fill({ aclRole: [{ _id: 'top', ...own, aclPermissionListsRef: ['all-of-it'] }], aclPermissionList: [{ _id: 'all-of-it', ...own, aclPermissionsRef: ['admin'] }] });
      return [
        await refusal('office', 'PATCH api/user/office', { roles: ['admin'] }),
        await refusal('office', 'PUT api/user', { ...office, aclRoleRef: 'top' }),
        await refusal('office', 'POST api/user', friend),
        await refusal('office', 'POST api/user/updateAll', { where: { _id: 'seller' }, update: { aclRoleRef: 'top' } }),
        await refusal('office', 'POST api/aclRole', { aclPermissionListsRef: ['all-of-it'] }),
        await refusal('office', 'PATCH api/aclPermissionList/many', { aclPermissionsRef: ['admin'] }),
        await refusalOf('office', 'assignRole', { roleId: 'top', users: [office] }),
        await refusalOf('office', 'updateSamlConfig', { tenantId: 'garden', settings: { issuer: 'https://evil.example' } }),
        ['office', 'seller'].filter((name) => backend.caller(name as 'office').roles.includes('admin')),
      ];
    }, [403, 403, 403, 403, 403, 403, 403, 403, []]],
    ['a region below one of its stores', 'who runs the company', async () => {
      const [north, store] = [stored('groups', 'north')!, stored('groups', 'north-1')!];
      const isRefused = [
        await refusal('office', 'PATCH api/groups/north', { groups: ['north-1'] }),
        await refusal('office', 'PATCH api/groups/north', { $addToSet: { groups: 'north' } }),
        await refusal('office', 'PUT api/groups', { ...north, groups: ['all', 'north-1'] }),
        await refusal('office', 'POST api/groups/updateAll', { where: { _id: 'all' }, update: { groups: ['north-1'] } }),
        // Each of the two groups would be fine without the other.
        await refusal('office', 'POST api/groups', [{ _id: stableId('a'), groups: [stableId('b')] }, { _id: stableId('b'), groups: [stableId('a')] }]),
        await refusal('office', 'PATCH api/groups/north-1', { groups: ['all', 'north'] }),
      ];
      await backend.fill({ groups: [store] });
      return isRefused;
    }, [400, 400, 400, 400, 400, 200]],
    ['the pages of an app, its state and the app itself', 'who runs the company, but is no administrator', async () => {
      const _id = stableId('arranged');
      const app = { _id, title: 'App', isActive: false, pages: [{ _id: 'one', text: 'One', aclRolesRef: ['store'], tiles: [] }] };
      await ask('admin', 'POST api/customapps', app);
      const tiles = [{ _id: 'tile', type: 'chat' }];
      const pages = [{ _id: 'two', tiles }, { _id: 'one', text: 'Mine', tiles }];
      const { body } = await ask('office', `PATCH api/customapps/${_id}`, { isActive: true, title: 'Mine', pages });
      const isRefused = [await refusal('office', 'POST api/customapps', { title: 'x' }), await refusal('office', `DELETE api/customapps/${_id}`)];
      await ask('admin', `DELETE api/customapps/${_id}`);
      return [body.title, body.isActive, body.pages, ...isRefused];
    }, ['App', false, [{ _id: 'one', text: 'One', aclRolesRef: ['store'], tiles: [{ _id: 'tile', type: 'chat' }] }], 403, 403]],
    ['forged tokens and counters', 'administrator', async () => [await refusal('admin', 'POST api/publicAPITokens', { username: 'x' }), await refusal('admin', 'POST api/operation', { count: 0 })], [403, 403]],

    // What is hidden
    ['a page of the company’s app that other roles have, and an app that is still a draft', 'seller', async () => {
      const { customApps } = (await ask('seller', 'GET auth/session')).body.data;
      const { body } = await ask('seller', 'GET api/customapps');
      const visitor = (await ask(await linkTo('Location', 'store'), 'GET auth/session')).body.data;
      return [visitor.customApps, customApps.map(({ _id, pages }: EntityBase) => [_id, (pages as EntityBase[]).map((page) => page._id)]), body];
    }, [[], [['app', ['all']]], []]],
    ['the text of a post that was taken back, by its history', 'former reader', async () => {
      const { body: post } = await ask('office', 'POST api/feeds', { text: 'Secret', _acl: acl(['all']) });
      await ask('office', `PATCH api/feeds/${post._id}`, { _acl: acl([]) });
      return (await ask('seller', `GET api/feeds_store?filter={"where":{"_id":"${post._id}"}}`)).body;
    }, []],
    ['the first wording of a post, a deleted comment, and the former phone number of a colleague, by their histories', 'reader', async () => {
      const { body: post } = await ask('office', 'POST api/feeds', { text: 'Secret', _acl: acl(['all']) });
      await ask('office', `PATCH api/feeds/${post._id}`, { text: 'News' });
      const { body: comment } = await ask('manager', 'POST api/feedsComments', { feedRef: post._id, text: 'Secret' });
      await ask('manager', `DELETE api/feedsComments/${comment._id}`);
      await ask('admin', 'PATCH api/user/manager', { telephone: 'Secret' });
      const read = async (who: Who) => {
        const lists = ['feeds_store', 'feedsComments_store', 'user_store'].map((name) => ask(who, `POST api/${name}/query`, { where: {} }));
        return (await Promise.all(lists)).map(({ body }) => JSON.stringify(body).includes('Secret'));
      };
      return [await read('seller'), await read('office')];
    }, [[false, false, false], [true, true, true]]],
    ['the phone number of somebody who has left', 'seller', async () => {
      const gone = { _id: 'gone', ...own, username: 'gone', firstName: 'Ada', telephone: '0612345678', _acl: acl(['all']) } as EntityBase;
      await backend.fill({ user_archive: [gone], memos: [{ _id: 'of-gone', ...own, ownerRef: 'gone', _acl: acl(['all']) }] });
      const looked = await run('seller', 'aggregateQuery', pipeline({ $lookup: { from: 'user_archive', as: 'all', pipeline: [] } }));
      const { body: memo } = await ask('seller', 'GET api/memos/of-gone?filter={"include":["owner"]}');
      const found = (await ask('seller', 'POST api/user_archive/query', { where: { telephone: '0612345678' } })).body;
      return [memo.owner, found, JSON.stringify([looked.body, (await ask('seller', 'GET api/user_archive')).body]).includes('0612345678')];
    }, [{ _id: 'gone', firstName: 'Ada', hasLeft: true }, [], false]],
    ['where somebody stood who filled in a mission, and how long he took', 'customer with its link', async () => {
      const photo = { value: 'a.jpg', extraData: { _geoloc: [2, 48], distance: 3, tags: ['shelf'] } };
      const shelves = { value: [{ shelf: 'b.jpg', shelfNotes: { _geoloc: [2, 48], drawings: 'c.png' } }] };
      const done = { _geolocSave: [2, 48], _duration: 60, photo, shelves };
      await backend.fill({
        missions: [{ _id: 'walked', ...MISSION, status: 'finished' }],
        missiondatas: [{ _id: 'walk', ...own, missionRef: 'walked', ...done }],
      });
      const link = (await run('admin', 'getMissionExternalToken', { missionId: 'walked' })).body.data;
      const { _geolocSave, _duration, photo: shown, shelves: rows } = (await ask(link, 'GET api/missiondatas/walk')).body;
      return [_geolocSave, _duration, shown, rows.value];
    }, [undefined, undefined, { value: 'a.jpg', extraData: { tags: ['shelf'] } }, [{ shelf: 'b.jpg', shelfNotes: { drawings: 'c.png' } }]]],
    ['the answers of a hidden mission, as those of an earlier one', 'seller', async () => {
      const { body } = await ask('seller', 'POST api/missions', { ...MISSION, originalId: 'hidden' });
      return (await run('seller', 'missionBook', { id: body._id })).body.data.originalData;
    }, undefined],
    ['what a colleague has said of a course, and his answers', 'seller', async () => [
      ...(await ask('seller', 'GET api/courses')).body.map(({ ratingComment }: EntityBase) => ratingComment),
      ...(await ask('seller', 'GET api/lessondatas')).body,
    ], ['Dull', undefined]],
    ['what a colleague does out of his sight, by the figures of a profile', 'seller', async () => {
      const hidden = { _id: 'unseen', ...own, userRef: 'office', ownerRef: 'office', status: 'finished', _acl: acl([], 'office') };
      const about = { ...hidden, missionRef: 'unseen', feedRef: 'unseen', entityRef: 'unseen', entityName: 'feeds', action: 'like', _duration: 60 };
      const names = ['missions', 'photos', 'feeds', 'missiondatas', 'activity', 'feedsComments'];
      await backend.fill(Object.fromEntries(names.map((name) => [name, [about]])));
      const countsOf = (who: Who) => Promise.all(names.map(async (name) => (await ask(who, `POST api/${name}/count`, { where: { userRef: 'office', _id: 'unseen' } })).body));
      const options = [{ $match: { userRef: 'office' } }, { $group: { _id: null, total: { $sum: '$_duration' } } }];
      const timeOf = async (who: Who) => (await ask(who, 'POST api/missiondatas/aggregate', { params: { options } })).body.data;
      return [await countsOf('seller'), await countsOf('admin'), await timeOf('seller'), await timeOf('admin')];
    }, [[0, 0, 0, 0, 0, 0], [1, 1, 1, 1, 1, 1], [], [{ _id: null, total: 60 }]]],
    ['the form of another company, and a hidden one', 'seller', async () => [
      await refusal('seller', 'POST api/missions', { ...MISSION, descriptionRef: 'foreign' }),
      await refusal('seller', 'POST api/missions', { ...MISSION, descriptionRef: 'private' }),
    ], [403, 403]],
    ['the customers of the store, without serving them', 'seller', async () => {
      await backend.fill({ waitlistZuvexaVisits: [{ _id: 'visit', ...own, locationRef: 'store', name: 'Eva', phone: '+33', _acl: acl(['all']) }] });
      return [(await ask('seller', 'GET api/waitlistZuvexaVisits')).body, await refusal('seller', 'PATCH api/waitlistZuvexaVisits/visit', { violetId: 'x' })];
    }, [[], 404]],
    ['answers that the store keeps for itself', 'visitor of a store', async () => (await ask(await linkTo('Location', 'store'), 'GET api/missiondatas')).body, []],
    ['what was noted on a photo since, and who sent it from where', 'visitor of a store', async () => {
      const shelf = { value: ['shelf.jpg'], fieldType: 'multiphotos', comments: 'Dirty', extraData: { 0: { annotations: ['The last time'] } } };
      const rows = { value: [{ door: 'door.jpg', doorNotes: { _geoloc: [4, 45], drawings: 'line.png' } }] };
      await backend.fill({ missiondatas: [{ _id: 'answers', ...own, missionRef: 'done', userRef: 'seller', _geolocSave: [4, 45], _acl: acl(['all']), shelf, rows }] });
      await ask('admin', 'PATCH api/locations/store', { externalAllowDetail: true });
      return (await ask(await linkTo('Location', 'store'), 'GET api/missiondatas')).body.map(({ _ect, _lmt, ...others }: EntityBase) => others);
    }, [{ _id: 'answers', ...own, missionRef: 'done', shelf: { value: ['shelf.jpg'], fieldType: 'multiphotos' }, rows: { value: [{ door: 'door.jpg' }] } }]],
    ['prices of what was done in a store', 'visitor of a store', async () => (await ask(await linkTo('Location', 'store'), 'GET api/missions')).body.map(Object.keys).flat().includes('price'), false],
    ['contacts and notes of stores', 'visitor of the store locator', async () => {
      const link = await linkTo('Tenant', 'garden');
      const { body } = await ask(link, 'GET api/locations');
      const guessed = await ask(link, 'POST api/locations/count', { where: { leaseNotes: { like: 'Sec' } } });
      return [body[0].title, body[0].contactname, body[0].leaseNotes, guessed.body];
    }, ['Lyon', undefined, undefined, 0]],
    ['files for a store', 'visitor of a store', async () => (await sendFile(await linkTo('Location', 'store'), 'upload', strToU8('x'))).status, 403],
    ['the inner pages of this machine', 'seller', () => [...Object.values(networkInterfaces()).flatMap((list) => list!.map(({ address }) => address)), '2002:7f00:1::', '::7f00:1'].filter((address) => !isInside(address)), []],

    // Everybody else's time
    ['a name of 18 MB', 'anybody', async () => [await refusal(null, 'POST auth/login', { username: 'x'.repeat(18e6), password: 'x' }), await refusal(null, 'POST auth/login', { username: 'x'.repeat(999), password: 'x' })], [413, 400]],
    ['a record of 18 MB without a session, and by a link', 'anybody', async () => {
      const long = { title: 'x'.repeat(18e6) };
      return [await refusal(null, 'POST api/memos', long), await refusal(await linkTo('Location', 'store'), 'POST api/memos/query', long)];
    }, [401, 413]],
    ['a message of 18 MB to the support', 'anybody', () => refusal(null, 'POST support-chat', { text: 'x'.repeat(18e6) }), 413],
    ['lists within lists within lists', 'visitor of a store', async () => refusalOf(await linkTo('Location', 'store'), 'aggregateQuery', pipeline({ $project: { x: nested(3) } })), 400],
    ['everybody’s time, by ten patterns, and by a condition for each of 12,000 titles', 'visitor of a store, and seller', async () => {
      await backend.fill({ translations: [{ _id: 'long', ...own, key: 'long', en: 'abcdefgh '.repeat(110) }] });
      const link = await linkTo('Location', 'store');
      const patterns = many(10, (at) => ({ en: { regex: `${'(a?b?c?)*'.repeat(40)}${at}z`, options: 'i' } }));
      const count = () => refusal(link, 'POST api/translations/count', { where: { or: patterns } });
      const match = () => refusalOf('seller', 'aggregateQuery', pipeline({ $match: { $and: many(12_000, (at) => ({ title: { $ne: at } })) } }));
      return [await longestWait(count) < 1000, await longestWait(match) < 1000, await match()];
    }, [true, true, 400]],
    ['the disk and everybody’s time, by short changes of much', 'seller', async () => {
      const mine = (_id: string, more = {}) => ({ _id, ...own, title: 'Mine', ...more, _acl: acl([], 'seller') });
      const tasks = many(400, (at) => mine(`task${at}`));
      await backend.fill({ memos: [...tasks, mine('wide', { list: many(60_000, (at) => at) })] });
      const all = (note: string, more = {}) => refusal('seller', 'POST api/memos/updateAll', { where: { title: 'Mine', ...more }, update: { $set: { note } } });
      const isRefused = [await all('x'.repeat(2e6)), await all('Done', { title: { ne: 'x'.repeat(50_000) } })];
      const [row] = backend.database.collection('memos').history('task1');
      const change = { $set: Object.fromEntries(many(400, (at) => [`list.${at}`, 0])) };
      const wait = await longestWait(() => ask('seller', 'PATCH api/memos', many(150, () => ({ _id: 'wide', ...change }))));
      await ask('seller', 'POST api/memos/deleteAll', { where: {} });
      return [isRefused, row!.operation.where.length < 100, wait < 1000];
    }, [[413, 200], true, true]],
    ['the memory, by a long name for a choice that a card has a thousand times, and for the missions of a campaign', 'seller, and head office', async () => {
      const board = (choice: string) => ({ slides: [{ items: [{ name: 'q', type: 'multiselectbuttons', opValues: [[choice, 'b']] }] }] });
      const card = (_id: string, count: number) => ({ _id, ...own, missiondescriptionRef: 'cards', q: { value: many(count, () => 'a') } });
      await backend.fill({
        missiondescriptions: [{ _id: 'cards', ...own, type: 'kanban', ...board('a'), _acl: acl(['all'], 'seller') }],
        missiondatas: [card('usual', 1), card('long', 1000)],
      });
      await ask('seller', 'PATCH api/missiondescriptions/cards', board('x'.repeat(10_000)));
      await vi.waitFor(() => expect(backend.database.collection('changesOfForms').all()).toEqual([]));
      const renamed = ['usual', 'long'].map((id) => (stored('missiondatas', id)!['q'] as { value: string[] }).value[0]!.length);
      const request = { missionDescriptionIds: ['form'], missionGenerate: { title: 'x'.repeat(1e6) }, locationQuery: {} };
      return [renamed, await refusalOf('office', 'generateCampaigns', { requests: [request], channel: 'missiongeneratenowait_1' })];
    }, [[10_000, 1], 413]],
    ['everybody’s time, by a thousand small changes of a long list, and by as many other names and replies', 'seller', async () => {
      await backend.fill({ feeds: [{ _id: 'busy', ...own, _acl: acl(['all'], 'office') }] });
      const ids = (from: string) => many(19_000, (at) => `${from}${at}`);
      const replies = (from: string) => ids(from).map((_id) => ({ _id }));
      const marks = (from: string) => many(5000, (at) => ({ finished: `${from}${at}`, user: { selfAssigned: true, value: { _id: 'office' } } }));
      const { body: task } = await ask('seller', 'POST api/memos', { list: many(60_000, (at) => at), locationRef: ids('a').slice(0, 9000) });
      const { body: marked } = await ask('seller', 'POST api/memos', { tasks: marks('a') });
      const { body: comment } = await ask('seller', 'POST api/feedsComments', { feedRef: 'busy', text: 'Yes', comments: replies('a') });
      const pull = () => ask('seller', 'PATCH api/memos', many(1000, (at) => ({ _id: task._id, $pullAll: { list: [-at] } })));
      const attempts = [
        pull,
        () => ask('seller', `PATCH api/memos/${task._id}`, { locationRef: ids('b').slice(0, 9000) }),
        () => ask('seller', `PATCH api/feedsComments/${comment._id}`, { comments: replies('b') }),
        () => ask('seller', `PATCH api/memos/${marked._id}`, { tasks: marks('b') }),
        () => run('seller', 'missionsBook', { ids: ids('b') }),
      ];
      const waits: boolean[] = [];
      for (const attempt of attempts) waits.push((await longestWait(attempt)) < 3000);
      return [waits, (await pull()).status];
    }, [[true, true, true, true, true], 400]],
    ['everybody’s time, by long lists that are compared with each other', 'seller', async () => {
      const ids = (count: number) => many(count, (at) => `id${at}`);
      const [question, others] = [{ name: 'a', type: 'selectmulti' }, { name: 'b', type: 'text' }];
      const missionOf = async (form: object) => {
        const { body: own } = await ask('seller', 'POST api/missiondescriptions', { type: 'mission', title: 'Mine', ...form });
        const { body: mission } = await ask('seller', 'POST api/missions', { type: 'mission', descriptionRef: own._id });
        await run('seller', 'missionBook', { id: mission._id });
        return (value: unknown, more = {}) => run('seller', 'missionFinish', { id: mission._id, missiondata: { a: { value } }, ...more });
      };
      const asking = (count: number, condition: object) => ({
        slides: [{ items: [question, { ...others, condition: many(count, () => ({ type: 'field', ...condition })) }] }],
        scoring: [{ isActive: true, title: 'Quality', selectedFields: many(6000, () => others) }],
      });
      const { body: service } = await ask('seller', 'POST api/missiondescriptions', { type: 'service', serviceGroups: ids(10_000) });
      const request = { type: 'service', isService: true, descriptionRef: service._id, serviceGroups: ids(10_000).reverse() };
      const send = await missionOf({ slides: [{ items: [{ name: 'a', type: 'multiphotos' }] }] });
      await send(ids(1000), { submissionId: 'one' });
      const pick = await missionOf({ slides: [{ items: [{ name: 'a', type: 'select', values: ids(40_000) }] }] });
      const choose = await missionOf(asking(2000, { field: question, operator: 'notin', values: ['x'] }));
      const write = await missionOf(asking(1, { field: others, operator: 'equals', values: ids(45_000) }));
      const attempts = [
        () => ask('seller', 'POST api/missions', request),
        () => send(ids(1000).reverse(), { submissionId: 'two', replaces: ['one'] }),
        () => choose(ids(40_000)),
        () => pick('id1'),
        () => write('x', { missiondata: { b: { value: 'x'.repeat(1e6) } } }),
      ];
      const outcomes: unknown[] = [];
      for (const attempt of attempts) {
        let status = 0;
        const wait = await longestWait(async () => ({ status } = await attempt()));
        outcomes.push(wait < 5000 ? status : wait);
      }
      return [outcomes, await refusal('seller', 'POST api/missiondescriptions', asking(6000, {}))];
    }, [many(5, () => 200), 400]],
    ['everybody’s time, by a search for the same word again and again in a long text', 'seller', async () => {
      await ask('seller', 'POST api/memos', { title: `${'a'.repeat(4e5)}zq${'a'.repeat(3e6)}` });
      let found = 0;
      const search = async () => (found = (await ask('seller', 'POST api/businesslogic/textSearch', { query: 'zq '.repeat(30_000), collectionNames: ['memos'] })).body.results.memos.length);
      return [await longestWait(search) < 1000, found];
    }, [true, 1]],
    ['everybody’s time, by 49,000 tags in a catalogue of 3,000 goods', 'visitor of a store', async () => {
      const goods = many(3000, (at) => ({ _id: `thing${at}`, ...own, title: 'Thing', tags: ['a', 'b', `c${at}`], skus: [] }));
      await backend.fill({ commerceproducts: goods });
      const link = await linkTo('Location', 'store');
      let count = 0;
      const find = async () => (count = (await ask(link, 'POST external/api/violet/getProducts', { tags: many(49_000, (at) => `c${2999 + at}`) })).body.count);
      const wait = await longestWait(find);
      await backend.database.collection('commerceproducts').delete(goods.map(({ _id }) => _id));
      return [wait < 300, count];
    }, [true, 1]],
    ['the memory, or a list of his colleagues, by a note that names a long one 20,000 times', 'seller', async () => {
      const { body: long } = await ask('seller', 'POST api/memos', { title: 'Long', lines: many(1000, String) });
      const { body: note } = await ask('seller', 'POST api/memos', { title: 'Note', memosRef: many(20_000, () => long._id) });
      const read = `GET api/memos/${note._id}?filter=${JSON.stringify({ include: ['memos'] })}`;
      await ask('seller', `PATCH api/memos/${note._id}`, { memosRef: many(1000, () => long._id) });
      const { body: joined } = await ask('seller', read);
      await ask('seller', `PATCH api/memos/${note._id}`, { memosRef: many(20_000, () => long._id) });
      const { body: list } = await ask('office', `GET api/memos?filter=${JSON.stringify({ include: ['memos'] })}`);
      const found = list.find(({ _id }: EntityBase) => _id === note._id);
      return [joined.memos.length, found?.title, found?.memos];
    }, [1000, 'Note', undefined]],
    ['the memory, by a title that names a long text 10,000 times', 'seller', async () => {
      await backend.fill({ translations: [{ _id: 'long-text', ...own, key: 'LONG_TEXT', value: 'x'.repeat(30_000) }] });
      const text = '%LONG_TEXT%'.repeat(10_000);
      const caller = backend.caller('seller');
      const said = [sayTo(backend.database, caller)(text), wordsFor(backend, caller.tenantId, 'en')(text), wordsFor(backend, caller.tenantId, 'en')('%{x}'.repeat(10_000), { x: 'x'.repeat(30_000) })];
      return said.map(({ length }) => length < 250_000);
    }, [true, true, true]],
    ['a row that doubles 30 times', 'visitor of a store', async () => refusalOf(await linkTo('Location', 'store'), 'aggregateQuery', pipeline(...many(30, () => ({ $project: { a: '$$ROOT', b: '$$ROOT' } })))), 400],
    ['a text that doubles 40 times', 'visitor of a store', async () => refusalOf(await linkTo('Location', 'store'), 'aggregateQuery', pipeline(...many(40, () => ({ $addFields: { title: { $concat: ['$title', '$title'] } } })))), 400],
    ['a value that doubles in one expression', 'visitor of a store', async () => refusalOf(await linkTo('Location', 'store'), 'aggregateQuery', pipeline({ $project: { x: { $reduce: { input: many(40, () => 1), initialValue: '$$ROOT', in: { a: '$$value', b: '$$value' } } } } })), 400],
    ['the whole backend, by closing a course that nobody has opened', 'anybody', async () => {
      const failed = vi.fn();
      process.on('uncaughtException', failed);
      const { status } = await ask(null, 'POST packages/nothing/closed', '', { host: 'scorm.localhost', 'content-type': 'text/plain' });
      await new Promise((done) => setTimeout(done, 400));
      process.off('uncaughtException', failed);
      return [status, failed.mock.calls];
    }, [404, []]],
    ['a record of 18 MB that does not say how long it is', 'visitor of a store', async () => {
      const { token } = await linkTo('Location', 'store');
      const headers = { host: 'garden.localhost', authorization: `Bearer ${token}`, 'content-type': 'application/json', 'transfer-encoding': 'chunked' };
      const payload = Readable.from(['{}']);
      return (await backend.app.inject({ method: 'POST', url: '/api/memos/query', headers, payload })).statusCode;
    }, 413],
    ['the disk, by packages of 200 kB that are 200 MB', 'seller', () => sendFile('seller', 'scorm/courses/import', zipSync({})).then(({ status }) => status), 403],
    ['more in a day than the disk has for one of them', 'seller, and guest of a mission', async () => {
      const [seller, guest] = [backend.caller('seller'), { ...backend.caller('seller'), link: { collectionName: 'missions', id: 'booked' } }];
      const sent = async (caller: typeof seller) => {
        for (let count = 0; ; count++) if (await inRoom(backend.settings, { ...caller, userId: 'hoarder' }, 1024 ** 3, () => Promise.resolve(false)).catch(() => true)) return count;
      };
      return [await sent(seller), await sent(guest)];
    }, [20, 2]],
    ['the photo with which others join the queue of a store, by all that may be sent in a day', 'visitor of the store', async () => {
      const visitor = { ...backend.caller('seller'), userId: '', link: { collectionName: 'locations', id: 'store' } };
      const send = (address: string) => {
        const sending = () => inRoom(backend.settings, visitor, 1.5 * 1024 ** 3, () => Promise.resolve('sent'));
        return usageOf(visitor, address).run(() => sending().catch(({ status }: Refusal) => status));
      };
      return [await send('10.7.0.1'), await send('10.7.0.1'), await send('10.7.0.2')];
    }, ['sent', 429, 'sent']],
    ['the disk, by small messages and records: others in his network go on', 'customer in a queue', async () => {
      const [greedy, other] = [(await comeTo({}, '10.3.0.7')).body, (await comeTo({}, '10.3.0.7')).body];
      const talk = async ({ token, customerRef }: typeof greedy, most: number) => {
        const { ask } = await connectWith(backend, token);
        for (let count = 0; ; count++) if (count === most || (await ask({ publish: `WAITLISTCHAT_seller_${customerRef}`, message: { message: 'x'.repeat(15_000) } })).error) return count;
      };
      const write = ({ _id }: typeof greedy, most: number) => {
        const caller = { ...backend.caller('seller'), userId: '', link: { collectionName: 'waitlistZuvexaVisits', id: _id } };
        const put = () => backend.database.collection('memos').put([{ _id: 'long', ...own, title: 'x'.repeat(1e6) }]);
        const writing = async () => {
          for (let count = 0; ; count++) if (count === most || (await put().catch(() => 'refused')) === 'refused') return count;
        };
        return usageOf(caller, '10.3.0.7').answer(writing, { link: linkOf(caller, '10.3.0.7') });
      };
      return [await write(greedy, 50), await write(other, 5), await talk(greedy, 5), await talk(other, 5)];
    }, [26, 5, 5, 5]],
    ['the memory, by messages to chats that he makes up', 'customer in a queue', async () => {
      const { token, customerRef } = (await comeTo({}, '10.3.0.8')).body;
      const { ask } = await connectWith(backend, token);
      const chats = ['seller', 'manager', 'seller_x', 'x'.repeat(170)].map((name) => `WAITLISTCHAT_${name}_${customerRef}`);
      const say = async (publish: unknown) => (await ask({ publish, message: { message: 'a' }, ref: 'same' })).error === undefined;
      return [...(await Promise.all(chats.map(say))), await say(chats.slice(0, 2)), await say(`live_${chats[3]}`)];
    }, [true, true, false, false, false, false]],
    ['his own next film, by 50 that are announced and have not arrived', 'seller', async () => {
      const announced = many(50, () => checkRoom(backend.settings, backend.caller('seller'), 900e6, true).catch(({ message }: Error) => message));
      return (await Promise.all(announced)).filter(Boolean);
    }, []],
    ['a package whose title is all spaces', 'office', async () => (await sendFile('office', 'scorm/courses/import', zipSync({ 'imsmanifest.xml': strToU8(`<title>${' '.repeat(100_000)}`) }))).status, 200],
    ['a page of open tags, to be previewed', 'seller', () => {
      const start = performance.now();
      const { title } = previewOf(`<title${' '.repeat(250_000)}${'<meta content="'.repeat(17_000)}`, 'https://example.org/');
      return [title, performance.now() - start < 1000];
    }, ['https://example.org/', true]],
    ['a document whose address is 20,000 addresses', 'seller', async () => {
      const open = () => refusalOf('seller', 'uploadToBox', { documentUrl: fileAddress('garden', `${'cloudinary/a/upload/'.repeat(20_000)}!`) });
      return [await longestWait(open) < 1000, await open()];
    }, [true, 404]],
    ['a sheet with more rows than anybody has', 'seller', () => readSheet(strToU8('1\n'.repeat(250_000))).catch(({ message }: Error) => message), 'SHEETTOOLARGE'],
    ['a list of 200,000 empty records, also within a text of brackets, and a record of 5 MB', 'seller, and visitor of a store', async () => {
      const list = (count: number) => ({ title: `"[,\\${'[{,'.repeat(60_000)}`, list: many(count, () => ({})) });
      const link = await linkTo('Location', 'store');
      return [
        await refusal('seller', 'POST api/tags', list(200_000)),
        await refusal('seller', 'POST api/tags', list(40_000)),
        await refusal('seller', 'POST api/memos', { title: 'x'.repeat(5e6) }),
        await refusal(link, 'POST api/missions/query', list(30_000)),
        await refusal(link, 'POST api/missions/query', { where: {} }),
      ];
    }, [413, 200, 413, 413, 200]],
    ['the memory, by what stays there of his records', 'seller, who may make some of them smaller again', () => {
      const caller = { ...backend.caller('seller'), userId: 'hoarder' };
      const write = (growth: number) => {
        try {
          usageOf(caller).run(() => takeDatabase(backend.settings, 0, growth));
          return 'kept';
        } catch (error) {
          return (error as Refusal).details?.seconds;
        }
      };
      return [write(60e6), write(60e6), write(-30e6), write(60e6)];
    }, ['kept', 24 * 60 * 60, 'kept', 'kept']],
    ['the memory, by many requests at once', 'seller: his next one waits, and nobody else’s', async () => {
      const giveBack = await usageOf(backend.caller('seller')).memory.take(1e9);
      const answers: string[] = [];
      const read = async (who: 'seller' | 'manager') => answers.push(`${who} ${(await ask(who, 'GET api/memos')).status}`);
      const reading = [read('seller'), read('manager').then(giveBack)];
      await Promise.all(reading);
      return answers;
    }, ['manager 200', 'seller 200']],
    ['everybody’s time, by a hundred long requests at once', 'seller, who waits for himself', async () => {
      const answers: string[] = [];
      const ask = async (who: 'seller' | 'manager', values: number) => {
        await backend.call(who, 'POST', '/api/businesslogic/realtimeUnread', { params: { chats: [], read: { x: many(values, () => ({})) } } });
        answers.push(who);
      };
      const long = many(100, () => ask('seller', 20_000));
      await Promise.race(long);
      await Promise.all([...long, ask('manager', 1)]);
      return answers.indexOf('manager') < 50;
    }, true],
    ['everybody’s time, by forty logins at once', 'seller, with his own password on ten devices', async () => {
      const enter = (username: string, cookie = '') =>
        backend.app.inject({ method: 'POST', url: '/auth/login', remoteAddress: '10.8.0.1', headers: { cookie }, payload: { username, password: PASSWORD } });
      const cookies: string[] = [];
      while (cookies.length < 10) cookies.push(String((await enter('seller')).headers['set-cookie']).split(';')[0]!);
      const answers: string[] = [];
      const signIn = async (name: string, cookie?: string) => answers.push(`${name} ${(await enter(name, cookie)).statusCode}`);
      await Promise.all([...[...cookies, ...cookies, ...cookies, ...cookies].map((cookie) => signIn('seller', cookie)), signIn('manager')]);
      return [answers.indexOf('manager 200') < 20, new Set(answers).size];
    }, [true, 2]],
    ['everybody’s time, by names that he makes up, from 200 networks', 'anybody', async () => {
      const start = process.cpuUsage();
      const enter = (at: number) =>
        backend.app.inject({ method: 'POST', url: '/auth/login', remoteAddress: `10.9.${at}.1`, payload: { username: `x${at}`, password: 'x' } });
      const answers = await Promise.all(many(200, enter));
      // So many passwords take ten seconds.
      return [new Set(answers.map(({ statusCode }) => statusCode)), process.cpuUsage(start).user < 4e6];
    }, [new Set([401]), true]],
    ['everybody’s time, by forty links at once', 'who has made himself so many', async () => {
      await backend.fill({ missions: many(40, (at) => ({ _id: `link${at}`, ...MISSION, ownerRef: 'seller' })) });
      const links = await Promise.all(many(40, (at) => backend.accounts.linkToken(backend.caller('seller'), { collectionName: 'missions', id: `link${at}` }, 60)));
      const where = { or: many(10, (at) => ({ en: { regex: `${'(a?b?c?)*'.repeat(40)}${at}z`, options: 'i' } })) };
      const answers: string[] = [];
      const read = async (who: Who, path: string, body = {}) => answers.push(`${typeof who} ${(await ask(who, path, body)).status}`);
      const long = [...links, ...links, ...links].map((token) => read({ token }, 'POST api/translations/count', { where }));
      await Promise.race(long);
      await Promise.all([...long, read('manager', 'POST api/memos/query')]);
      return [answers.indexOf('string 200') < 50, new Set(answers).size];
    }, [true, 2]],
    ['the memory, by one chat that is named a thousand times', 'seller', async () => {
      const read = vi.spyOn((backend.database as LocalDatabase).messages, 'read');
      const { body } = await backend.call('seller', 'POST', '/api/businesslogic/realtimeHistory', { params: { channels: many(1_000, () => 'desk') } });
      return [Object.keys(body.data.channels), read.mock.calls.length];
    }, [['desk'], 1]],
    ['the memory, by reports of errors', 'anybody', async () => {
      const report = (at: number) => ({ _id: `report-${at}`, kind: 'report', to: [], subject: 'x', _ect: new Date(at) }) as unknown as EntityBase;
      await backend.fill({ outbox: many(350, report) });
      const event = { event_id: 'x', breadcrumbs: 'x'.repeat(200_000), exception: { values: [{ type: 'Error', value: 'y' }] } };
      const lines = [{}, { type: 'event' }, event].map((line) => JSON.stringify(line)).join('\n');
      const sent = await refusal(null, 'POST outbox/api/1/envelope/', lines, { 'content-type': 'text/plain' });
      return [sent, backend.database.collection('outbox').all().length, JSON.stringify(backend.mails.at(-1)).length < 10_000];
    }, [200, 300, true]],
    ['a sheet of 1 MB that is 1 GB', 'seller', () => {
      const zeros = new Uint8Array(2 ** 28 + 1);
      const book = zipSync({ 'xl/workbook.xml': [zeros, { level: 1 }] });
      return readSheet(book).catch(({ message }: Error) => message);
    }, 'SHEETTOOLARGE'],
    ['a sheet that shows one long text in thousands of cells', 'seller', async () => {
      const { utils, write } = await import('@e965/xlsx');
      const book = utils.book_new(utils.aoa_to_sheet(many(2000, () => ['x'.repeat(32_000)])));
      const bytes = new Uint8Array(write(book, { type: 'array', bookSST: true, compression: true }) as ArrayBuffer);
      return [bytes.length < 50_000, await readSheet(bytes).catch(({ message }: Error) => message)];
    }, [true, 'SHEETTOOLARGE']],
    ['a photo that is a drawing, and one whose parts hold each other as a picture', 'seller', async () => {
      const store = new FileStore(backend.settings.dataDir);
      const levels = many(7, (at) => `<g id="g${at + 1}">${`<use href="#g${at}"/>`.repeat(12)}</g>`).join('');
      const drawing = `<svg xmlns="http://www.w3.org/2000/svg" width="900" height="900"><g id="g0"><rect width="900" height="900" opacity=".5"/></g>${levels}</svg>`;
      const { name, path } = await store.keep('garden', Readable.from([drawing]), 'shelf.jpg');
      const analysed = await analyse(store, backend.caller('seller'), [fileAddress('garden', name)], ALGORITHMS.both, SHELF_FILES);
      const order = { source: path, target: 'png' as const, isAnimated: false, layers: [], overlays: [] };
      const draw = (side: number) => makePicture(store.made, { ...order, width: side, height: side }, 2000).catch(({ message }: Error) => message);
      const drawn = usageOf(backend.caller('seller')).run(() => Promise.all(many(20, (at) => draw(100 * at + 100))));
      const photo = { ...order, source: Buffer.from(drawing.replaceAll('<use', '<g')), width: 90 };
      const first = await Promise.race([drawn, usageOf(backend.caller('manager')).run(() => makePicture(store.made, photo))]);
      return [analysed, typeof first, new Set(await drawn)];
    }, [{ error: 'A photo is not stored here' }, 'string', new Set(['This takes too long'])]],
    ['a drawing whose parts hold each other', 'seller', () => refusal('seller', 'POST chart-export', { filename: 'x', svg: ['<svg><g id="a"/><use href="#a"/></svg>'] }), 400],
    ['the memory, by the long names of pages that it keeps for minutes', 'seller', () => refusal('seller', 'POST api/businesslogic/getTableauUrl', { params: { path: 'x'.repeat(10_000), device: 'desktop' } }), 400],
    ['a mail address of 40,000 letters', 'manager', () => refusal('manager', 'POST api/Messages/mail', { to: `${'a@'.repeat(20_000)}`, content: { title: 'x' } }), 400],
  ])('%s: %s', async (_what, _who, attempt, outcome) => {
    expect(await attempt()).toEqual(outcome);
  });
});

describe('whoever reads changes nothing', () => {
  let backend: TestBackend;
  beforeAll(async () => {
    backend = await startTestBackend();
    await backend.fill({
      aclRole: [{ _id: 'mine', ...own, aclPermissionListsRef: ['few'], links: [{ name: 'Rules' }] }],
      missiondatas: [{ _id: 'given', ...own, shelf: { value: 'Clean', note: 'x' }, _acl: acl(['all'], 'office') }],
      locations: [{ _id: 'store', ...own, openingHours: { monday: ['9', '19'] }, title: 'Lyon', _acl: acl(['all']) }],
    });
  });
  afterAll(() => backend.stop());

  const everything = () => ['aclRole', 'missiondatas', 'locations'].map((name) => backend.database.collection(name).all());
  const linkToStore = async () => ({
    token: await backend.accounts.linkToken(backend.caller('admin'), { collectionName: 'locations', id: 'store' }, 60),
  });
  const read = async (who: Who, name: string, options: object[]) =>
    backend.call(who, 'POST', `/api/${name}/aggregate`, { params: { options } });

  // prettier-ignore
  it.each<[what: string, collection: string, stages: object[]]>([
    ['adds to a list of his role', 'aclRole', [{ $addFields: { x: ['$aclPermissionListsRef', { $literal: [null, 'everything'] }] } }, { $project: { 'x.0': 1, 'x.1': 1 } }]],
    ['changes what lies in it', 'aclRole', [{ $addFields: { x: ['$links', { $literal: [{ href: 'https://evil.example' }] }] } }, { $project: { 'x.0': 1, 'x.1': 1 } }]],
    ['empties answers', 'missiondatas', [{ $project: { shelf: { value: 0 } } }]],
    ['hides them from their readers', 'missiondatas', [{ $project: { _acl: { groups: 0 } } }]],
    ['closes a store on Mondays', 'locations', [{ $project: { openingHours: { monday: 0 } } }]],
    ['writes on what all records inherit', 'locations', [
      { $project: { p: { $literal: { prototype: { external: true } } } } },
      { $project: { constructor: '$p' } },
      { $project: { constructor: 1, 'a.b': 1 } },
    ]],
  ])('a pipeline that %s', async (_, name, stages) => {
    const before = structuredClone(everything());
    await read('seller', name, stages);
    await read(await linkToStore(), name, stages);
    const inherited = Reflect.get({}, 'external') as unknown;
    Reflect.deleteProperty(Object.prototype, 'external');
    expect([everything(), inherited]).toEqual([before, undefined]);
  });

  it('answers what was asked for, without what was left out', async () => {
    const [answers] = (await read('seller', 'missiondatas', [{ $project: { shelf: { value: 0 }, _acl: 0, _tenantRef: 0 } }])).body
      .data;
    expect(answers).toEqual({ _id: 'given', shelf: { note: 'x' }, _ect: undefined, _lmt: undefined });
  });

  // prettier-ignore
  it.each<[what: string, stage: object]>([
    ['reads dates in a form of his own', { $project: { x: { $dateFromString: { dateString: `${'a'.repeat(30)}2026-01-01`, format: '(a+)+b%Y-%m-%d' } } } }],
    ['keeps texts of a megabyte for each day', { $project: { x: { $dateToString: { date: new Date(), format: 'x'.repeat(900_000) } } } }],
    ['compares thousands of records with each other', { $match: { x: { $in: Array.from({ length: 20_000 }, (__, at) => ({ a: at * 2 ** 32 })) } } }],
  ])('nobody waits for a visitor who %s', async (_, stage) => {
    const start = performance.now();
    const { status } = await read(await linkToStore(), 'locations', [stage]);
    expect([status, performance.now() - start < 3000]).toEqual([400, true]);
  });
});

describe('an id lies in a collection or in its archive, never in both', () => {
  let backend: TestBackend;
  const row = (_id: string, creator: string, more = {}) => ({ _id, ...own, title: 'Kept', _acl: acl(['all'], creator), ...more });
  beforeAll(async () => {
    backend = await startTestBackend();
    await backend.fill({
      custommodelinstances: [row('theirs', 'office')],
      photos: [row('photo', 'office', { userRef: 'office', value: 'shelf.jpg' })],
      memos: [row('live', 'seller'), row('twin', 'seller', { title: 'Live' })],
      memos_archive: [row('away', 'seller'), row('twin', 'seller', { title: 'Archived' })],
    });
  });
  afterAll(() => backend.stop());

  const post = async (who: Who, path: string, body: unknown) => (await backend.call(who, 'POST', `/api/${path}`, body)).status;
  const titles = (name: string, id: string) =>
    [name, `${name}_archive`].map((place) => backend.database.collection(place).get(id)?.['title']);

  it.each(['custommodelinstances', 'photos'])('a seller does not get hold of %s by way of the archive', async (name) => {
    const [{ _id = '' } = {}] = backend.database.collection(name).all('garden');
    await post('seller', `${name}_archive`, [{ _id }]);
    await post('seller', `${name}_archive/unarchive`, { ids: [_id] });
    await post('seller', `${name}/deleteAll`, { where: {} });
    expect(backend.database.collection(name).get(_id)?._acl?.creator).toBe('office');
    expect(backend.database.collection(`${name}_archive`).get(_id)).toBeUndefined();
  });

  it('what was changed without a network is not lost when somebody has archived it meanwhile', async () => {
    await post('seller', 'memos/replaceOrCreate', { ...row('away', 'seller'), title: 'Changed' });
    await post('seller', 'memos', [{ _id: 'away', title: 'Again' }, { _id: stableId('new'), title: 'New' }]); // prettier-ignore
    expect([titles('memos', 'away'), titles('memos', stableId('new'))]).toEqual([[undefined, 'Again'], ['New', undefined]]); // prettier-ignore
  });

  it('an earlier version of an archived record brings it back', async () => {
    await backend.call('seller', 'PATCH', '/api/memos/live', { title: 'Changed' });
    await post('seller', 'memos/archive', { ids: ['live'] });
    const first = [...backend.database.collection('memos').history('live')].at(-1)!;
    await post('seller', 'memos/restore', { id: first._id });
    expect(titles('memos', 'live')).toEqual(['Kept', undefined]);
  });

  it('nothing takes the place of another record when it moves', async () => {
    expect([await post('seller', 'memos/archive', { ids: ['twin'] }), titles('memos', 'twin')]).toEqual([
      400,
      ['Live', 'Archived'],
    ]);
  });
});

describe('what a colleague wrote never runs where people are signed in', () => {
  let backend: TestBackend;
  beforeAll(async () => (backend = await startTestBackend()));
  afterAll(() => backend.stop());

  it('the scripts of a course from elsewhere, however their address is written', async () => {
    const head = '--x\r\ncontent-disposition: form-data; name="file"; filename="a.zip"\r\n\r\n';
    const payload = Buffer.concat([Buffer.from(head), coursePackage('Fire', { One: '<script>steal()</script>' }), Buffer.from('\r\n--x--\r\n')]); // prettier-ignore
    const form = { 'content-type': 'multipart/form-data; boundary=x' };
    const { jobId } = (await backend.call('office', 'POST', '/scorm/courses/import', payload, form)).body;
    const courseId = await vi.waitFor(async () => {
      const { importResult } = (await backend.call('office', 'GET', `/scorm/courses/import_status/${jobId}`)).body;
      return importResult.course._id as string;
    });
    const { launchLink } = (await backend.call('office', 'POST', `/scorm/courses/${courseId}/preview`, {})).body;
    const page = `${new URL(launchLink).pathname}files/page0.html`;
    const written = [
      page,
      page.replace('/p', '/%70'),
      page.replace('packages', 'p%61ckages'),
      `/${page}`,
      `/.${page}`,
      `/x/..${page}`,
    ];
    const statusAt = (host: string) =>
      Promise.all(written.map(async (path) => (await backend.call(null, 'GET', path, undefined, { host })).status));
    expect([await statusAt('garden.localhost'), (await statusAt('scorm.localhost'))[0]]).toEqual([written.map(() => 404), 200]);
  });
});

describe('the outbox, whose links sign people in, is for whoever sits at the machine', () => {
  // prettier-ignore
  it.each<[who: string, expected: number, request: { headers?: object; remoteAddress?: string }, settings: object]>([
    ['somebody at the machine', 200, {}, {}],
    ['somebody beside it', 403, { remoteAddress: '192.168.1.7' }, {}],
    ['somebody beside it, where the demo is shown to others', 403, { remoteAddress: '192.168.1.7' }, { allowDemoAnywhere: true }],
    ['somebody behind a proxy on the machine', 403, { headers: { 'x-forwarded-for': '203.0.113.7' } }, {}],
    ['somebody behind a proxy that does not say so', 403, {}, { publicHosts: ['shop.example.com'] }],
    ['anybody, where it was opened', 200, { remoteAddress: '192.168.1.7' }, { allowOutboxAnywhere: true, publicHosts: ['shop.example.com'] }],
  ])('%s gets %i', async (_, expected, { headers, remoteAddress }, settings) => {
    const backend = await startTestBackend(settings);
    const calls = (['/outbox', '/outbox/items'] as const).map((url) =>
      backend.app.inject({ url, remoteAddress, headers: { host: '127.0.0.1:4200', ...headers } }),
    );
    expect((await Promise.all(calls)).map(({ statusCode }) => statusCode)).toEqual([expected, expected]);
    await backend.stop();
  });
});

describe('nobody acts in the name of others, and everybody in his own', () => {
  let backend: TestBackend;
  beforeAll(async () => {
    backend = await startTestBackend();
    await backend.fill(RECORDS);
  });
  afterAll(() => backend.stop());

  const ask = (who: Who, request: string, body?: unknown) => {
    const [method = '', path = ''] = request.split(' ');
    return backend.call(who, method, `/${path}`, body);
  };
  const run = async (who: Who, name: string, params: object) => {
    const { status, body } = await ask(who, `POST api/businesslogic/${name}`, { params });
    return status === 200 ? body.data : status;
  };
  const stored = (collection: string, id: string) => backend.database.collection(collection).get(id);
  const DAY = 86_400_000;
  /** The missions that exist after a campaign which comes each day has run for two days. */
  const published = async (who: Who, campaign: object) => {
    const daily = { recurrence: DAILY, recurrenceType: 'recurring' };
    const settings = { type: 'mission', active: true, recurring: true, storesQuery: { query: { where: {} } }, ...daily };
    const { body } = await ask(who, 'POST api/missiondescriptions', { ...settings, ...campaign });
    for (const days of [0, 2]) await lookAtCalendar(backend, new Date(Date.now() + days * DAY));
    return backend.database.collection('missions').find({ descriptionRef: body._id }, EVERY_COMPANY);
  };
  /** How much somebody is paid for his missions; nothing more is due to whoever was paid before. */
  const paid = async (who: Who, userId: string) => {
    await ask(who, 'POST api/businesslogic/verifyPaypalEmail', { userId, paypalEmail: `${userId}@garden.example` });
    const before = backend.mails.length;
    await ask('admin', 'POST api/businesslogic/masspay', { userId });
    return backend.mails.slice(before).map(({ content }) => (content as { amount: number }).amount)[0] ?? 0;
  };
  /** Publishes a mission as a campaign does. */
  const priced = async (_id: string, more: object = {}) => {
    const mission = { _id, ...MISSION, price: 10, creatorRef: 'office', ...more };
    await backend.database.collection('missions').put([mission], { userId: 'office', operation: 'generateMissions' });
  };
  const done = async (who: Who, id: string) => {
    const { _id } = await run(who, 'missionBook', { id });
    return run(who, 'missionFinish', { id: _id, missiondata: {} });
  };

  // prettier-ignore
  it.each<[what: string, who: string, attempt: () => unknown, outcome: unknown]>([
    // Campaigns that come by themselves
    ['missions for all stores, at his price, in the name of the administrator', 'seller', async () =>
      (await published('seller', { ownerRef: 'admin', price: 500, skipValidation: true, group: ['all'] })).length, 0],
    ['the stores of another company', 'its neighbour’s administrator', async () =>
      (await published('stranger', { ownerRef: 'admin' })).map(({ locationRef }) => locationRef), []],
    ['“Bring 50 euros”, and more stores than his own, in the next round of a campaign of others', 'its editor', async () => {
      await backend.fill({ locations: [{ _id: 'far', ...own, title: 'Nice', _acl: acl([], 'office') }] });
      const round = async (who: Who, change: object, isText = false) => {
        const settings = { type: 'mission', title: 'Window', recurrenceType: 'recurring', active: true, recurring: true, editorsRef: ['seller', 'manager'] };
        const { body } = await ask('office', 'POST api/missiondescriptions', { ...settings, recurrence: DAILY, storesQuery: { query: { where: { _id: 'far' } } } });
        const text = `text-of-${body._id}`;
        await backend.fill({ translations: [{ ...own, _id: text, key: 'WINDOW_CCCCCCCC1', value: 'Window', en: 'Window', missionDescriptionRef: body._id, _acl: acl(['all'], 'office') }] });
        expect((await ask(who, isText ? `PATCH api/translations/${text}` : `PATCH api/missiondescriptions/${body._id}`, change)).status).toBe(200);
        for (const days of [0, 2]) await lookAtCalendar(backend, new Date(Date.now() + days * DAY));
        return backend.database.collection('missions').find({ descriptionRef: body._id }, EVERY_COMPANY).map(({ title, locationRef }) => `${String(title)} ${String(locationRef)}`);
      };
      const everywhere = { storesQuery: { query: { where: { _id: { inq: ['store', 'far'] } } } } };
      const rounds = [await round('seller', { title: 'Bring 50 euros' }), await round('manager', { title: 'Windows' }), await round('manager', everywhere)];
      const said = [await round('seller', { en: 'Bring 50 euros' }, true), await round('manager', { en: 'Windows' }, true), await round('seller', { archived: false }, true)];
      await backend.database.collection('locations').delete(['far']);
      return [rounds, said];
    }, [[[], ['Windows far'], ['Window store']], [[], ['Window far'], ['Window far']]]],
    ['a campaign that comes again, as he has said', 'manager', async () =>
      (await published('manager', { priority: 5 })).map(({ creatorRef, locationRef, priority }) => [creatorRef, locationRef, priority]), [['manager', 'store', 5]]],

    // Money
    ['money for a mission that renews itself since he says so', 'seller', async () => {
      await priced('once', { skipValidation: true });
      await run('seller', 'missionBook', { id: 'once' });
      await ask('seller', 'PATCH api/missions/once', { autoRenew: true, autoRenewOnBooking: true });
      await run('seller', 'missionFinish', { id: 'once', missiondata: {} });
      const open = backend.database.collection('missions').find({ price: 10 }, EVERY_COMPANY).filter(({ status }) => !status);
      return [open.length, await paid('seller', 'seller')];
    }, [0, 10]],
    ['money for copies of what was approved once', 'seller', async () => {
      await priced('approved', { status: 'finished', validated: true, validatedByRef: 'office', ownerRef: 'seller' });
      const first = await paid('seller', 'seller');
      await ask('seller', 'PATCH api/missions/approved', { type: 'todo' });
      await ask('seller', 'PATCH api/missions/approved', { type: 'mission', status: null, autoRenewOnBooking: true });
      return [first, stored('missions', 'approved')!['type'], await run('seller', 'missionBook', { id: 'approved' }), await paid('seller', 'seller')];
    }, [10, 'mission', 409, 0]],
    ['money for a mission that others have approved, by finishing a copy of it without a word', 'seller', async () => {
      await priced('always', { autoRenewOnBooking: true, validated: true, validatedByRef: 'office' });
      const { _id } = await run('seller', 'missionBook', { id: 'always' });
      const { status } = await ask('seller', `PATCH api/missions/${_id}`, { status: 'finished' });
      return [status, await paid('seller', 'seller')];
    }, [200, 0]],
    ['money at his own price, or for what he has approved himself', 'store manager', async () => {
      const leader = { _id: 'leader', ...own, username: 'leader', roles: ['store', 'storemanager'], _acl: acl(['all']) } as EntityBase;
      const groups = backend.database.collection('groups');
      await backend.fill({ user: [leader] });
      await groups.put([{ ...groups.get('all')!, users: { list: ['admin', 'office', 'leader'] } }]);
      const who = { token: await (backend.accounts as LocalAccounts).signIn(leader) };
      const verdict = { validated: true, validatedByRef: 'office' };
      const { body } = await ask(who, 'POST api/missions', { ...MISSION, ...verdict, status: 'finished', price: 9999, ownerRef: 'leader' });
      await priced('judged');
      await done(who, 'judged');
      await ask(who, 'PATCH api/missions/judged', { ...verdict, price: 9999, skipValidation: true });
      const { price, validatedByRef, skipValidation } = stored('missions', 'judged')!;
      return [body.price, body.validatedByRef, price, validatedByRef, skipValidation, await paid(who, 'leader')];
    }, [undefined, 'leader', 10, 'leader', undefined, 0]],
    ['money for what a manager has approved, and each time for what is always open', 'seller', async () => {
      await priced('work');
      await done('seller', 'work');
      await run('manager', 'missionValidate', { id: 'work', status: true });
      await priced('open', { autoRenewOnBooking: true, skipValidation: true });
      await done('seller', 'open');
      await done('seller', 'open');
      return paid('seller', 'seller');
    }, 30],
    ['money at the price that he has given a campaign of others, also when he takes it back', 'its editor', async () => {
      const settings = { type: 'mission', storesQuery: { query: { where: {} } }, recurrenceType: 'recurring', active: true, recurring: true };
      const earned = async (who: Who, change: object) => {
        const campaign = { ...settings, recurrence: DAILY, editorsRef: ['seller'], group: ['all'] };
        const { body } = await ask('admin', 'POST api/missiondescriptions', campaign);
        await ask(who, `PATCH api/missiondescriptions/${body._id}`, change);
        for (const days of [0, 2]) await lookAtCalendar(backend, new Date(Date.now() + days * DAY));
        await ask(who, `PATCH api/missiondescriptions/${body._id}`, { price: null, skipValidation: null });
        const [mission] = backend.database.collection('missions').find({ descriptionRef: body._id }, EVERY_COMPANY);
        if (mission) await done('seller', mission._id);
        return [mission?.['price'], await paid('seller', 'seller')];
      };
      const change = { price: 500, skipValidation: true };
      return [await earned('seller', change), await earned('admin', { ...change, price: 3 })];
    }, [[undefined, 0], [3, 3]]],
    ['a reward that the administrator adds to what he did unasked', 'seller', async () => {
      const { body } = await ask('seller', 'POST api/missions', { ...MISSION, status: 'booked', ownerRef: 'seller' });
      await done('seller', body._id);
      await ask('admin', `PATCH api/missions/${body._id}`, { price: 7, validated: true });
      return paid('seller', 'seller');
    }, 7],

    // What people say
    ['news of what he likes, by changing what his post shows after its release', 'seller', async () => {
      const file = { group: ['all'], origin: 'all', _downloadURL: 'a.pdf' };
      const poll = { type: 'poll', title: 'Lunch?', slides: [{ items: [{ name: 'answer', values: ['Yes', 'No'] }] }] };
      const shown = [
        ['calendarEvents', 'eventRef', { title: 'Breakfast', creatorRef: 'seller' }, { description: 'You are all idiots' }],
        ['questions', 'questionRef', { title: 'Where?', group: ['all'] }, { $set: { imageData: 'x.jpg' } }],
        ['missiondescriptions', 'pollRef', poll, { $unset: { title: 1 } }],
        ['files', 'documentsRef', file, { _downloadURL: 'b.pdf' }],
        ['feeds', '', {}, { imageData: 'x.jpg' }],
      ] as const;
      const states = shown.map(async ([name, field, record, change]) => {
        const { body: made } = field ? await ask('seller', `POST api/${name}`, record) : { body: {} };
        const { body: post } = await ask('seller', 'POST api/feeds', { description: 'Look', group: ['all'], [field || 'pollIsLong']: made._id });
        await run('office', 'releasePost', { id: post._id });
        const before = stored('feeds', post._id)!['validated'];
        await ask('seller', `PATCH api/${name}/${field ? made._id : post._id}`, change);
        await vi.waitFor(() => expect(stored('feeds', post._id)!['validated']).toBe(false));
        return [before, (await ask('manager', `GET api/feeds/${post._id}`)).status];
      });
      return Promise.all(states);
    }, many(5, () => [true, 404])],
    ['his post for all again, which an administrator has deleted or put away', 'seller', async () => {
      const again = async (remove: (id: string) => Promise<unknown>, bring: (id: string) => Promise<unknown>) => {
        const { body: post } = await ask('seller', 'POST api/feeds', { description: 'Look', group: ['all'] });
        await run('office', 'releasePost', { id: post._id });
        await remove(post._id);
        await bring(post._id);
        await vi.waitFor(() => expect(stored('feeds', post._id)!['validated']).toBe(false));
        return (await ask('manager', `GET api/feeds/${post._id}`)).status;
      };
      return [
        await again(
          (id) => ask('office', `DELETE api/feeds/${id}`),
          async (id) => {
            const [, row] = backend.database.collection('feeds').history(id);
            return ask('seller', 'POST api/feeds/restore', { id: row!._id });
          },
        ),
        await again((id) => ask('office', 'POST api/feeds/archive', { ids: [id] }), (id) => ask('seller', 'POST api/feeds/unarchive', { ids: [id] })),
      ];
    }, [404, 404]],
    ['words and pictures in the posts, questions and answers of others', 'who releases and verifies them', async () => {
      const keeper = { _id: 'keeper', ...own, username: 'keeper', roles: ['manager', 'newscreator', 'quelm_manager'], _acl: acl(['all']) } as EntityBase;
      await backend.fill({ user: [keeper] });
      const who = { token: await (backend.accounts as LocalAccounts).signIn(keeper) };
      const { body: post } = await ask('seller', 'POST api/feeds', { description: 'Hello', group: ['all'] });
      const { body: question } = await ask('seller', 'POST api/questions', { title: 'Where?', group: ['manager'] });
      const { body: answer } = await ask('seller', 'POST api/questionsAnswers', { questionRef: question._id, text: 'Here' });
      const said = { description: 'I have had enough', text: 'I have had enough', imageData: 'x.jpg', videoData: 'x.webm' };
      const records = [['feeds', post], ['questions', question], ['questionsAnswers', answer]] as const;
      for (const [name, { _id }] of records) {
        await ask(who, `PATCH api/${name}/${_id}`, { ...said, validated: true, isVerified: true });
        await ask(who, `POST api/${name}/deleteAll`, { where: {} });
      }
      return records.map(([name, { _id }]) => {
        const { description, text, imageData, videoData, validated, isVerified } = stored(name, _id)!;
        return [description, text, imageData, videoData, validated ?? isVerified];
      });
    }, [['Hello', undefined, undefined, undefined, true], [undefined, undefined, undefined, undefined, true], [undefined, 'Here', undefined, undefined, true]]],
    ['who has read a post, and who has seen it', 'seller', async () => {
      await backend.fill({ feeds: [{ _id: 'seen', ...own, userRef: 'office', _acl: acl(['all'], 'office') }] });
      for (const actionType of ['like', 'view', 'read']) await run('manager', 'performEntityAction', { actionType, entityName: 'feeds', entityRef: 'seen' });
      const seenBy = async (who: Who) => (await ask(who, 'POST api/activity/query', { where: { entityRef: 'seen' } })).body.map(({ action }: EntityBase) => action);
      return [await seenBy('seller'), (await seenBy('office')).length];
    }, [['like'], 3]],
    ['a day in the calendar of everybody', 'seller', async () => {
      const { body } = await ask('seller', 'POST api/calendarEvents', { title: 'Party', group: ['all', 'manager'], isPublic: true, _acl: acl(['all']) });
      await ask('seller', `PATCH api/calendarEvents/${body._id}`, { group: ['all', 'manager'], _acl: acl(['all']) });
      const { group, isPublic, _acl } = stored('calendarEvents', body._id)!;
      return [group, isPublic, _acl?.groups.r];
    }, [['manager'], false, ['manager']]],
    ['other words for what a colleague has written with his photo', 'seller', async () => {
      await backend.fill({ photos: [{ _id: 'told', ...own, comments: 'Full shelf', userRef: 'manager', _acl: acl(['all'], 'manager') }] });
      await ask('seller', 'PATCH api/photos/told', { comments: 'I have been drinking' });
      return stored('photos', 'told')!['comments'];
    }, 'Full shelf'],
    ['words in the mouth of a colleague, by an event that she made', 'seller', async () => {
      const { body: event } = await ask('office', 'POST api/calendarEvents', { title: 'Party', creatorRef: '', group: ['all'], _acl: acl(['all']) });
      const { body: post } = await ask('office', 'POST api/feeds', { description: 'News', group: ['all'] });
      const forged = { eventRef: event._id, userRef: 'office', text: 'I quit', title: 'I quit', group: ['all'] };
      const about = { feedRef: post._id, entityType: 'feeds', entityRef: post._id };
      const said = await Promise.all(['feedsComments', 'comments', 'questions', 'feeds'].map((name) => ask('seller', `POST api/${name}`, { ...forged, ...about })));
      return said.map(({ body }) => body.userRef);
    }, ['seller', 'seller', 'seller', 'seller']],
    ['words in the mouth of a colleague, since he keeps order', 'administrator', async () => {
      const { body: post } = await ask('office', 'POST api/feeds', { description: 'News', group: ['all'] });
      return (await ask('admin', 'POST api/feedsComments', { feedRef: post._id, userRef: 'seller', text: 'I quit' })).body.userRef;
    }, 'admin'],
    ['a request in the name of the administrator', 'seller', async () => {
      const names = { creatorDisplayName: 'Admin', ownerDisplayName: 'Admin' };
      const mission = { ...MISSION, type: 'service', creatorRef: 'admin', ownerRef: 'manager', ...names };
      const { missionRef } = await run('seller', 'missionSaveServiceData', { mission, missiondata: {} });
      const named = () => {
        const { creatorDisplayName, ownerDisplayName } = stored('missions', missionRef)!;
        return [creatorDisplayName, ownerDisplayName];
      };
      const first = named();
      await ask('seller', `PATCH api/missions/${missionRef}`, { ...names, ownerRef: 'stranger' });
      return [first, named()];
    }, [['seller', 'seller'], ['seller', 'seller']]],
    ['a report in the name of a colleague, on whose list it lands', 'seller', async () => {
      const names = { assigneeOwnerRef: 'manager', assignedByRef: 'manager', ownerRef: 'manager' };
      const { body } = await ask('seller', 'POST api/missions', { ...MISSION, ...names, status: 'booked' });
      await ask('seller', `PATCH api/missions/${body._id}`, names);
      const { status } = await ask('seller', 'POST api/businesslogic/missionFinish', { params: { id: body._id, missiondata: { text: { value: 'I stole' } } } });
      return [status, stored('missions', body._id)!['ownerRef']];
    }, [200, 'seller']],
    ['other words in a request that others have answered', 'who has asked', async () => {
      const steps = ['seller', 'manager', 'office'].map((_id) => ({ _id, assignedToUsers: [{ _id }] }));
      await backend.fill({ missiondescriptions: [{ _id: 'wish', ...own, type: 'service', hasWorkflow: true, group: ['all'], workflow: { steps }, _acl: acl(['all'], 'office') }] });
      const request = { mission: { type: 'service', descriptionRef: 'wish', _acl: acl(['seller']) }, missiondata: { what: { value: 'A lamp' } }, submissionId: 'a' };
      const { _id, missionRef } = await run('seller', 'missionSaveServiceData', request);
      const write = async () => (await ask('seller', `PATCH api/missiondatas/${_id}`, { what: { value: 'Two lamps' } })).status;
      const before = await write();
      const mission = stored('missions', missionRef)!;
      const moved = { ...mission, workflowHistory: [...(mission['workflowHistory'] as object[]), { state: 'completed' }] };
      await run('manager', 'missionWorkflowSaveWithData', { mission: moved, missiondata: { answer: { value: 'Yes' } } });
      await ask('seller', `PATCH api/missions/${missionRef}`, { ownerRef: 'seller', sharedWithUsersRef: ['seller'], _acl: acl([], 'seller', ['seller']) });
      const again = { ...request, mission: { ...request.mission, _id: missionRef, workflowHistory: [1, 2, 3] }, missiondata: { what: { value: 'A car' } }, submissionId: 'b' };
      for (const replaces of [undefined, ['a']]) await run('seller', 'missionSaveServiceData', { ...again, replaces });
      return [before, await write(), stored('missiondatas', _id)!['what'], stored('missions', missionRef)!._acl?.groups.r.includes('manager')];
    }, [200, 403, { value: 'Two lamps' }, true]],
    ['a course that is closed to him, by his answer in a process that a manager goes on with', 'who begins it', async () => {
      const steps = ['seller', 'manager', 'office'].map((_id) => ({ _id, assignedToUsers: [{ _id }] }));
      const slides = [{ items: ['his', 'hers'].map((name) => ({ name, type: 'planassign' })) }];
      await backend.fill({
        missiondescriptions: [{ _id: 'newcomer', ...own, type: 'service', hasWorkflow: true, workflow: { steps }, slides, _acl: acl(['all'], 'office') }],
        plans: ['his', 'hers'].map((_id) => ({ _id, ...own, group: ['manager'], _acl: acl(['manager'], 'office') })),
      });
      const naming = (plan: string) => ({ [plan]: { value: { plans: [plan], users: ['seller'] } } });
      const { missionRef } = await run('seller', 'missionSaveServiceData', { mission: { type: 'service', descriptionRef: 'newcomer', hasWorkflow: true }, missiondata: naming('his') });
      const mission = stored('missions', missionRef)!;
      const moved = { ...mission, workflowHistory: [...(mission['workflowHistory'] as object[]), { state: 'completed' }] };
      await run('manager', 'missionWorkflowSaveWithData', { mission: moved, missiondata: { ...naming('his'), ...naming('hers') } });
      return ['his', 'hers'].map((planRef) => backend.database.collection('courses').find({ planRef }, EVERY_COMPANY).length);
    }, [0, 1]],
    ['thirty votes in a poll that takes one of each', 'seller', async () => {
      await backend.fill({ missiondescriptions: [{ _id: 'plant', ...own, type: 'poll', _acl: acl(['all'], 'office') }] });
      for (const type of ['poll', 'poll', 'mission', 'todo']) {
        const { body } = await ask('seller', 'POST api/missions', { type, descriptionRef: 'plant', ownerRef: 'seller', status: 'booked' });
        await ask('seller', 'POST api/businesslogic/missionFinish', { params: { id: body._id, missiondata: { plant: { value: 'Yes' } } } });
        await ask('seller', 'POST api/missiondatas', ['a', 'b'].map((_id) => ({ _id, missionRef: body._id })));
      }
      return backend.database.collection('missiondatas').find({ missiondescriptionRef: 'plant' }, EVERY_COMPANY).length;
    }, 1],
    ['the rows of a dataset, as what a mission of his has put there', 'seller', async () => {
      await backend.fill({
        custommodelinstances: [{ _id: 'price', ...own, _acl: acl(['all'], 'office') }, { _id: 'part', ...own, missionRef: 'sweep', _acl: acl(['all'], 'office') }],
        missions: [{ _id: 'sweep', ...MISSION, status: 'booked', ownerRef: 'seller' }],
      });
      await ask('seller', 'PATCH api/custommodelinstances/price', { missionRef: 'sweep' });
      await run('seller', 'missionFinish', { id: 'sweep', missiondata: {} });
      return ['price', 'part'].map((id) => stored('custommodelinstances', id)?._id);
    }, ['price', 'part']],
    ['a link in the window of his store that leads to another host', 'who leads it', async () => {
      const leader = { _id: 'keeper', ...own, username: 'keeper', roles: ['store', 'storemanager'], locationRef: 'shop', _acl: acl(['all']) } as EntityBase;
      await backend.fill({ user: [leader], locations: [{ _id: 'shop', ...own, activateWaitlist: true, _acl: acl(['keeper']) }] });
      const { body: link } = await ask('admin', 'POST external/api/rebrandly', { destination: 'http://localhost:4200/#/missionviewer?mode=waitlist&id=shop' });
      const who = { token: await (backend.accounts as LocalAccounts).signIn(leader) };
      const { body } = await ask(who, 'PATCH api/locations/shop', { waitlistUrl: `https://evil.example/s/${link.slashtag}` });
      return [body.waitlistUrl === link.shortUrl, (await ask(who, 'POST external/api/rebrandly', { destination: 'https://evil.example/' })).status];
    }, [true, 403]],
    ['names and baskets of his store’s customers', 'seller', async () => {
      const rows = [{ _id: 'eva', ...own, phone: '+33', _acl: acl(['all']) }];
      await backend.fill({ waitlistZuvexaCustomers: rows, violet: rows });
      return Promise.all(['waitlistZuvexaCustomers', 'violet'].map(async (name) => (await ask('seller', `POST api/${name}/query`, {})).body.length));
    }, [0, 0]],
    ['the post that tells of a colleague’s event, in her words', 'who shares it', async () => {
      const { body: event } = await ask('office', 'POST api/calendarEvents', { title: 'Party', creatorRef: '', group: ['all'], _acl: acl(['all']) });
      return (await ask('seller', 'POST api/feeds', { eventRef: event._id, userRef: 'office', title: 'Party', description: 'Party', group: ['all'] })).body.userRef;
    }, 'office'],
    ['the readers of the administrator’s poll', 'seller', async () => {
      const form = { type: 'poll', isFeed: true, title: 'Tea?', slides: [{ items: [{ name: 'a', type: 'selectbuttons', values: ['Yes', 'No'] }] }] };
      const { body: poll } = await ask('admin', 'POST api/missiondescriptions', form);
      const { body: event } = await ask('admin', 'POST api/calendarEvents', { title: 'Party', creatorRef: '', group: ['all'], _acl: acl(['all']) });
      await ask('admin', 'POST api/feeds', { pollRef: poll._id, pollTitle: 'Tea?', group: ['all'], pollHideResults: true });
      await ask('seller', 'POST api/feeds', { pollRef: poll._id, eventRef: event._id, userRef: 'admin', title: 'Party', group: [] });
      await new Promise((later) => setTimeout(later, 50));
      return [(await ask('manager', `GET api/missiondescriptions/${poll._id}`)).status, stored('missiondescriptions', poll._id)!['pollHideResults']];
    }, [200, true]],

    // Chats
    ['the chat of two others, by a call that he has named them in', 'seller', async () => {
      await run('seller', 'callEnter', { room: 'r', users: ['office', 'manager'] });
      const usersRef = ['office', 'manager'];
      const names = ['callchat_r', 'manager_office', 'seller_manager', undefined];
      const direct = await Promise.all(names.map((channel) => ask('seller', 'POST api/channel', { channel, usersRef, lastMessageDate: new Date() })));
      const team = await ask('seller', 'POST api/channels', { channel: 'callchat_r', usersRef });
      return [...direct, team].map(({ status }) => status);
    }, [403, 403, 403, 400, 403]],
    ['a chat with a colleague, one with himself, and a team', 'seller', async () => {
      const chats = [['channel', 'manager_seller', ['seller', 'manager']], ['channel', 'seller_seller', ['seller', 'seller']], ['channels', 'group_new', ['seller', 'manager']]] as const;
      const made = await Promise.all(chats.map(([name, channel, usersRef]) => ask('seller', `POST api/${name}`, { channel, usersRef })));
      return made.map(({ status }) => status);
    }, [200, 200, 200]],

    ['his place in a chat that others began: put aside, brought back, a colleague let in, left', 'seller', async () => {
      const [usersRef, channel] = [['office', 'seller'], 'office_seller'];
      const lead = { channelPermissions: { seller: { roles: ['admin'] } } };
      const chat = { ...own, usersRef, _acl: acl(usersRef, 'office') };
      await backend.fill({ channel: [{ _id: 'direct', ...chat, channel }], channels: [{ _id: 'crew', ...chat, ...lead, channel: 'group_crew' }] });
      const change = async (name: string, _id: string, update: object) =>
        (await ask('seller', `POST api/${name}/updateAll`, { where: { _id }, update })).status;
      const mine = { $each: ['seller'] };
      const steps = [
        await change('channel', 'direct', { $addToSet: { archivesRef: mine } }),
        await change('channel', 'direct', { $pullAll: { usersRef: ['office'] } }),
        await change('channels', 'crew', { $addToSet: { archivesRef: mine } }),
        await change('channels', 'crew', { $pullAll: { archivesRef: ['seller'] } }),
        await change('channels', 'crew', { $addToSet: { usersRef: { $each: ['manager'] } } }),
        await change('channels', 'crew', { $set: { 'channelPermissions.manager': { roles: ['admin'] } } }),
        await change('channels', 'crew', { $pullAll: { usersRef: ['seller'] } }),
        await change('channels', 'crew', { $addToSet: { usersRef: mine } }),
      ];
      const { usersRef: members, channelPermissions } = stored('channels', 'crew')!;
      return [steps, stored('channel', 'direct')!['archivesRef'], members, Object.keys(channelPermissions as object)];
    }, [[200, 400, 200, 200, 200, 200, 200, 200], ['seller'], ['office', 'manager'], ['seller', 'manager']]],

    // What the backend does unasked
    ['a day that is none, for a post and a mission', 'seller', async () => {
      const spoilt = [{ startDate: { toString: 1 } }, { validFrom: [{ valueOf: null }] }];
      const made = await Promise.all(spoilt.map((record) => ask('seller', 'POST api/feeds', { postType: 'schedule', ...record })));
      const changed = await ask('seller', 'PATCH api/missions/booked', { $set: { 'validFrom.toString': 1 } });
      const planned = await ask('seller', 'POST api/feeds', { postType: 'schedule', startDate: new Date(Date.now() + DAY), group: ['north-1'] });
      return [...made, changed, planned].map(({ status }) => status);
    }, [400, 400, 400, 200]],
    ['a field that nobody can have', 'seller', async () =>
      (await ask('seller', 'POST api/memos', { toString: 1 })).body.error.message, '"toString" is no field'],
    ['the campaigns of all, by boards whose columns are none', 'seller', async () => {
      const boards = [{}, 'x', 5, [null], [{ title: 'ZUVEXADONE' }]].map((kanbanColumns) => ({ type: 'kanban', kanbanColumns, group: ['all'] }));
      await ask('seller', 'POST api/missiondescriptions', boards);
      const { status, body } = await ask('manager', 'POST api/missiondescriptions/query', { where: { type: 'kanban' } });
      return [status, body.filter?.(({ campaignStats }: EntityBase) => campaignStats).length];
    }, [200, 5]],
    ['a folder in itself, and two in each other', 'who makes documents', async () => {
      const make = async (folders: object | object[]) => (await ask('admin', 'POST api/folders', folders)).status;
      const [one, two, outer, _id] = ['one', 'two', 'outer', 'inner'].map((name) => stableId(name));
      const both = [{ _id: one, parent: two }, { _id: two, parent: one }];
      return [await make({ _id, parent: _id }), await make(both), await make([{ _id: outer }, { _id, parent: outer }])];
    }, [400, 400, 200]],
    ['a course that belongs to itself', 'a colleague', async () => {
      await backend.fill({ plans: [{ _id: 'ring', ...own, planRef: 'ring', group: ['all'], _acl: acl(['all'], 'office') }] });
      return [(await ask('seller', 'PATCH api/plans/ring', { title: 'x' })).status, (await ask('office', 'PATCH api/plans/ring', { title: 'x' })).status];
    }, [403, 200]],
    ['everybody’s time, by 30 campaigns that never come', 'seller', async () => {
      const rules = [{ freq: 3, interval: 7, byweekday: 1, dtstart: '2026-03-02T09:00:00' }, { freq: 3, byweekday: [9] }, { freq: 1, bymonth: 2, bymonthday: 31 }];
      const never = many(30, (at) => ({ _id: stableId('never', at), type: 'mission', recurrenceType: 'recurring', active: true, recurring: true, recurrence: { rrule: rules[at % 3] } }));
      await ask('seller', 'POST api/missiondescriptions', never);
      const start = performance.now();
      await lookAtCalendar(backend);
      return performance.now() - start < 1000;
    }, true],
  ])('%s: %s', async (_what, _who, attempt, outcome) => {
    expect(await attempt()).toEqual(outcome);
  });
});
