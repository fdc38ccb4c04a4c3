import type { Accounts } from '../backend';
import { acl, startTestBackend, type TestBackend } from '../testing/test-backend';

type SignIn = Accounts & { signIn(user: unknown): Promise<string> };

describe('notifications', () => {
  let backend: TestBackend;
  beforeEach(async () => {
    backend = await startTestBackend();
    await backend.fill({
      translations: [
        { _id: 't', _tenantRef: 'garden', key: 'HELLO', en: 'Hello %{name}', fr: 'Bonjour %{name}', _acl: acl(['all']) },
      ],
    });
    const users = backend.database.collection('user');
    await users.put([{ ...users.get('seller')!, language: 'fr' }]);
  });
  afterEach(() => backend.stop());

  const connect = async (who: string) => {
    const user = backend.database.collection('user').get(who);
    const token = user ? await (backend.accounts as SignIn).signIn(user) : 'forged';
    const socket = await backend.app.injectWS(`/realtime?token=${token}`);
    const received: unknown[] = [];
    socket.on('message', (data: Buffer) => received.push(JSON.parse(data.toString())));
    if (user) await vi.waitFor(() => expect(received.shift()).toEqual({ ready: true }), { interval: 5 });
    const say = (request: object) => socket.send(JSON.stringify(request));
    /** What was said before has been heard, and everything for this member has arrived. */
    const settle = async () => {
      say({ join: '' });
      await vi.waitFor(() => expect(JSON.stringify(received.at(-1))).toContain('is missing'), { interval: 5 });
      received.pop();
    };
    return { socket, received, say, settle };
  };

  it('reach the open client in the own language, raise its badge and stay in the inbox', async () => {
    const seller = await connect('seller');
    const stranger = await connect('stranger');
    const notification = {
      title: '%HELLO%',
      body: 'As it stands',
      useServerTranslations: true,
      data: { entityType: 'feeds' },
      _id: 'theirs',
      pendingBadgePath: 'pendingBadges.courses.ongoing',
    };
    const body = { userIds: ['seller', 'manager', 'stranger'], notification, params: { name: 'Lea' } };
    await backend.fill({ notifications: [{ _id: 'theirs', _tenantRef: 'paper', title: 'Theirs' }] });
    const answer = await backend.call('admin', 'POST', '/api/notifications/sendTargetedNotification', body);
    expect(answer.body).toEqual({ pushRecipients: 2, mailRecipients: 0 });
    await seller.settle();
    await stranger.settle();
    expect(seller.received).toMatchObject([
      { channel: 'push_seller', message: { title: 'Bonjour Lea', body: 'As it stands', data: { entityType: 'feeds' } } },
    ]);
    expect(stranger.received).toEqual([]);
    expect(backend.database.collection('notifications').get('theirs')?.['title']).toBe('Theirs');
    expect(backend.mails.map(({ kind, to, subject }) => [kind, ...to, subject])).toEqual([
      ['push', 'seller@example.org', 'Bonjour Lea'],
      ['push', 'manager@example.org', 'Hello Lea'],
    ]);
    expect(backend.database.collection('user').get('seller')!['pendingBadges']).toEqual({ courses: { ongoing: 1 } });
    const inbox = (who: 'seller' | 'office') =>
      backend.records.count({ ...backend.caller(who), isAdmin: false }, 'notifications', { where: {} });
    expect([inbox('seller'), inbox('office')]).toEqual([1, 0]);
  });

  it('that come together are all counted, and take back nothing that changes meanwhile', async () => {
    const notification = { title: 'New', pendingBadgePath: 'pendingBadges.activity' };
    const send = () =>
      backend.call('admin', 'POST', '/api/notifications/sendTargetedNotification', { userIds: ['seller'], notification });
    const rename = backend.call('seller', 'PATCH', '/api/user/seller', { firstName: 'Lea' });
    await Promise.all([send(), send(), rename, send()]);
    expect(backend.database.collection('user').get('seller')).toMatchObject({ firstName: 'Lea', pendingBadges: { activity: 3 } });
  });

  it('go to those whom a query finds, wait for their time and need to know whom they are for', async () => {
    const send = (notification: object) => backend.call('admin', 'POST', '/api/businesslogic/sendNotification', { notification });
    const userQuery = { where: { username: { inq: ['seller', 'stranger'] } } };
    await send({ title: 'Both', mode: 'all', userQuery });
    expect(backend.mails.map(({ kind, subject }) => [kind, subject])).toEqual([
      ['push', 'Both'],
      ['mail', 'Both'],
    ]);
    const due = new Date(Date.now() + 300);
    const later = await send({ title: 'Later', userQuery, scheduledDate: due.toISOString() });
    expect(later.body).toEqual({ pushRecipients: 1, mailRecipients: 0 });
    const sent = { subject: 'Later', to: ['seller@example.org'] };
    await vi.waitFor(() => expect(backend.mails.at(-1)).toMatchObject(sent), { interval: 5, timeout: 10_000 });
    expect(Date.now()).toBeGreaterThanOrEqual(due.getTime());
    expect((await send({ title: 'To whom?' })).status).toBe(400);
  });

  it('and other channels stay within the tenant, and nobody listens to another person', async () => {
    const [seller, manager, stranger] = await Promise.all(['seller', 'manager', 'stranger'].map(connect));
    const settle = async () => {
      for (const member of [seller!, manager!, stranger!]) await member.settle();
    };
    for (const member of [manager!, stranger!]) member.say({ join: 'team' });
    manager!.say({ join: 'push_seller' });
    manager!.say({ join: 'notification_chat_seller' });
    await settle();
    seller!.say({ publish: 'team', message: 'Hello' });
    seller!.say({ publish: 'push_manager', message: 'Not from the server' });
    await settle();
    manager!.say({ leave: 'team' });
    await settle();
    seller!.say({ publish: 'team', message: 'Still there?' });
    await settle();
    expect(manager!.received).toEqual([
      ...Array<unknown>(2).fill({ error: { name: 'ValidationError', message: 'This channel belongs to somebody else' } }),
      { channel: 'team', message: 'Hello' },
    ]);
    expect(stranger!.received).toEqual([]);
    const forged = await connect('nobody');
    const code = await new Promise((done) => forged.socket.on('close', done));
    expect(code).toBe(4401);
  });
});
