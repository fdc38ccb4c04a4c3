/*
 * Sends notifications through the routes of a test backend, as one user or another, and checks
 * whom they reach, in which words and when. What went out is read from `backend.mails`, which
 * holds pushes as well as mails; badges, inbox entries and planned notices are read from the
 * database. Each test gets a backend of its own, so its counts start from nothing. Planned notices
 * go out by a job of the backend, so those tests poll until something has arrived. Two tests call
 * the functions for wording directly and send nothing.
 */
import { connect } from '../testing/listener';
import { acl, startTestBackend, type TestBackend } from '../testing/test-backend';
import { wordsFor } from './dictionary';
import { wordsOf } from './post-notices';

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
    // With one reader in French, a single call has to produce two wordings.
    await users.put([{ ...users.get('seller')!, language: 'fr' }]);
  });
  afterEach(() => backend.stop());

  it('reach the open client in the own language, raise its badge and stay in the inbox', async () => {
    const seller = await connect(backend, 'seller');
    const stranger = await connect(backend, 'stranger');
    const notification = {
      title: '%HELLO%',
      body: 'As it stands',
      useServerTranslations: true,
      data: { entityType: 'feeds' },
      _id: 'theirs',
      pendingBadgePath: 'pendingBadges.courses.ongoing',
    };
    const body = { userIds: ['seller', 'manager', 'stranger'], notification, params: { name: 'Lea' } };
    // The notification above carries the `_id` of this record of another company. contentOf copies
    // named fields and leaves `_id` out, so the record must keep its title.
    await backend.fill({ notifications: [{ _id: 'theirs', _tenantRef: 'paper', title: 'Theirs' }] });
    const answer = await backend.call('admin', 'POST', '/api/notifications/sendTargetedNotification', body);
    // Three were asked for, but the admin does not see the stranger, which leaves two. Without a
    // `mode` nobody counts as a reader by mail.
    expect(answer.body).toEqual({ pushRecipients: 2, mailRecipients: 0 });
    await seller.settle();
    await stranger.settle();
    expect(seller.received).toMatchObject([
      { channel: 'push_seller', message: { title: 'Bonjour Lea', body: 'As it stands', data: { entityType: 'feeds' } } },
    ]);
    expect(stranger.received).toEqual([]);
    expect(backend.database.collection('notifications').get('theirs')?.['title']).toBe('Theirs');
    // The pushes are split by language: the same key and the same name give one subject for the
    // seller and another for the manager.
    expect(backend.mails.map(({ kind, to, subject }) => [kind, ...to, subject])).toEqual([
      ['push', 'seller@example.org', 'Bonjour Lea'],
      ['push', 'manager@example.org', 'Hello Lea'],
    ]);
    expect(backend.database.collection('user').get('seller')!['pendingBadges']).toEqual({ courses: { ongoing: 1 } });
    // `isAdmin` is switched off so that the count follows what the person may read. The office was
    // not among the recipients and finds nothing.
    const inbox = (who: 'seller' | 'office') =>
      backend.records.count({ ...backend.caller(who), isAdmin: false }, 'notifications', { where: {} });
    expect([inbox('seller'), inbox('office')]).toEqual([1, 0]);
    const mine = { where: { recipientsRef: { inq: ['seller'] } } };
    // Nobody reads who else has got it.
    const [line] = (await backend.call('seller', 'POST', '/api/notifications/query', mine)).body;
    expect([line.recipientsRef, line._acl.groups.r]).toEqual([['seller'], ['seller']]);
  });

  it('reach nobody twice when they are sent again, as the answer was lost', async () => {
    // sendFrom makes the notice's `_id` from the sender and `sendingId`, so all three calls mean
    // the same notice.
    const body = { userIds: ['seller'], notification: { title: 'Hello', sendingId: 'one' }, params: {} };
    const send = () => backend.call('admin', 'POST', '/api/notifications/sendTargetedNotification', body);
    // Two at once: the second may look for the notice before the first has stored it. The third
    // call, after both, is the plain case where it is already there.
    await Promise.all([send(), send()]);
    await send();
    expect(backend.mails).toHaveLength(1);
  });

  it('say what a post without words is, in the language of each reader', () => {
    // The parameter is itself a key, so it has to be translated too, before or after it is put
    // into the sentence.
    const params = { user: 'Ada', content: '%ZUVEXAFEED%' };
    const told = ['en', 'fr'].map((language) => wordsFor(backend, 'garden', language)('%FEEDPOSTEDBY%', params));
    expect(told).toEqual(['Ada has posted: News', 'Ada a publié\u00a0: Actualités']);
  });

  it('say the words of a post at once, whatever stands in it', () => {
    const start = performance.now();
    // The last "<" parts are never closed. A pattern that tries again from each letter would take
    // far too long on 19,000 of them, hence the time limit below. This `wordsOf` comes from
    // post-notices; mail-refusals has another one of that name.
    expect(wordsOf(`Hello <b>all</b><${'a'.repeat(19_000)}<`)).toMatch(/^Hello all</);
    expect(performance.now() - start).toBeLessThan(100);
  });

  it("of a chat fill nobody's inbox, and who has muted it hears nothing", async () => {
    const users = backend.database.collection('user');
    // The entry mutes one of the two channels, so the other shows that the seller is still reached
    // elsewhere.
    await users.put([{ ...users.get('seller')!, notificationSettings: { muteList: [{ type: 'chat', id: 'group_1' }] } }]);
    const team = { _tenantRef: 'garden', usersRef: ['admin', 'seller', 'manager'] };
    await backend.fill({ channels: ['group_1', 'group_2'].map((channel) => ({ _id: channel, channel, ...team })) });
    const send = (data: object) => {
      const notification = { title: 'New', pendingBadgePath: 'pendingBadges._communicate.team', data };
      // The office has left the team since the message was written.
      const body = { userIds: ['seller', 'manager', 'office'], notification };
      return backend.call('admin', 'POST', '/api/notifications/sendTargetedNotification', body);
    };
    // The muted channel is named by `channel` here and by `entityId` in the next call; the mute
    // entry has to match both.
    await send({ entityType: 'chats', entityId: 'team', channel: 'group_1' });
    await send({ entityType: 'channels', entityId: 'group_1', type: 'mentions' });
    await send({ entityType: 'chats', entityId: 'other', channel: 'group_2' });
    // The office is dropped each time, as it is not in `usersRef`. In group_1 the seller is
    // dropped as well, which leaves the manager; in group_2 both remain.
    expect(backend.mails.map(({ to }) => to.length)).toEqual([1, 1, 2]);
    expect(backend.mails.filter(({ to }) => to.includes('seller@example.org'))).toHaveLength(1);
    // Muting silences the push but not the badge: all three messages count.
    expect(users.get('seller')!['pendingBadges']).toEqual({ _communicate: { team: 3 } });
    const writes = [...users.history('seller')].map(({ operation }) => operation.daoMethodName);
    expect(writes).not.toContain('push');
    expect(backend.database.collection('notifications').all()).toEqual([]);
  });

  it('that come together are all counted, and take back nothing that changes meanwhile', async () => {
    const notification = { title: 'New', pendingBadgePath: 'pendingBadges.activity' };
    const send = () =>
      backend.call('admin', 'POST', '/api/notifications/sendTargetedNotification', { userIds: ['seller'], notification });
    // Started without waiting, so that it overlaps with the three sends. All four change the same
    // user record: writing back a copy read earlier would lose a count or the new name.
    const rename = backend.call('seller', 'PATCH', '/api/user/seller', { firstName: 'Lea' });
    await Promise.all([send(), send(), rename, send()]);
    expect(backend.database.collection('user').get('seller')).toMatchObject({ firstName: 'Lea', pendingBadges: { activity: 3 } });
  });

  it('go to those whom a query finds, wait for their time and need to know whom they are for', async () => {
    const send = (notification: object) => backend.call('admin', 'POST', '/api/businesslogic/sendNotification', { notification });
    // The stranger matches the query but is not visible to the admin, so the planned notice below
    // counts one recipient.
    const userQuery = { where: { username: { inq: ['seller', 'stranger'] } } };
    await send({ title: 'Both', mode: 'all', userQuery });
    // The mode "all" sends the same notice twice over, as a push and as a mail.
    expect(backend.mails.map(({ kind, subject }) => [kind, subject])).toEqual([
      ['push', 'Both'],
      ['mail', 'Both'],
    ]);
    const due = new Date(Date.now() + 300);
    const later = await send({ title: 'Later', userQuery, scheduledDate: due.toISOString() });
    // The answer comes when the notice is stored, before anything is sent, and already gives the
    // number of recipients.
    expect(later.body).toEqual({ pushRecipients: 1, mailRecipients: 0 });
    const sent = { subject: 'Later', to: ['seller@example.org'] };
    await vi.waitFor(() => expect(backend.mails.at(-1)).toMatchObject(sent), { interval: 5, timeout: 10_000 });
    // Polling alone would also pass if the notice went out at once, so the time is checked too.
    expect(Date.now()).toBeGreaterThanOrEqual(due.getTime());
    expect((await send({ title: 'To whom?' })).status).toBe(400);
  });

  it('of a planned day reach whoever has the work by then, and nobody when it is done', async () => {
    const mission = { type: 'todo', _tenantRef: 'garden', _acl: acl(['all']) };
    await backend.fill({
      missions: [
        { ...mission, _id: 'done', ownerRef: 'seller', status: 'finished' },
        { ...mission, _id: 'handed', ownerRef: 'manager' },
      ],
    });
    // A busy machine takes its time before it has heard of all three.
    const scheduledDate = new Date(Date.now() + 1_500).toISOString();
    for (const entityId of ['done', 'gone', 'handed']) {
      // There is no `iconName` "mission" here: with it, isSentAnyway would take this for a notice
      // that the backend sends by itself, and nothing would be planned.
      const notification = { title: entityId, data: { entityType: 'Mission', entityId }, scheduledDate };
      await backend.call('admin', 'POST', '/api/notifications/sendTargetedNotification', { userIds: ['seller'], notification });
    }
    await vi.waitFor(() => expect(backend.mails).not.toEqual([]), { interval: 5, timeout: 10_000 });
    // All three were addressed to the seller. The finished mission and the one that does not exist
    // send nothing, and the third goes to its present owner.
    expect(backend.mails.map(({ subject, to }) => [subject, to])).toEqual([['handed', ['manager@example.org']]]);
  });

  it('of the same time are kept until it is their turn, as the backend may end in between, and go if their sender has left', async () => {
    const waiting = backend.database.collection('scheduledNotifications');
    const sentBefore: number[] = [];
    // A change without `after` is a removal. For each one, the number of notices sent by then is
    // written down.
    backend.database.onChange('scheduledNotifications', ({ after }) => void (after || sentBefore.push(backend.mails.length)));
    const notice = { tenantId: 'garden', userIds: ['seller'], notification: { title: 'Now' } };
    const senders = ['admin', 'former', 'admin', 'admin'];
    // Put straight into the collection, already due, so that one run of the job can find all four
    // together.
    await waiting.put(senders.map((senderId) => ({ notice: { ...notice, senderId }, due: new Date() })));
    await vi.waitFor(() => expect(backend.mails).toHaveLength(3), { interval: 5, timeout: 10_000 });
    // Each entry is removed just before its own turn: the first at 0 sent, the second at 1. That
    // one, of the sender who has left, sends nothing, so the third is also removed at 1 and the
    // fourth at 2. Removing them all beforehand would give four zeros, and a restart would lose
    // the rest.
    expect(sentBefore).toEqual([0, 1, 1, 2]);
  });
});
