/*
 * Runs the feed and notification routes on a test backend and checks who hears of a post: through
 * messages to connected clients, through `backend.mails`, and through what a query finds in the
 * notifications. A single backend serves the whole suite, so posts, mails and changes to people
 * carry over from one test to the next. That makes order matter: the seller turns to French in one
 * test and is archived in the last, and the tests that look at mails mostly empty the list first.
 * Posts come from `publish`, whose ids the tests then patch, delete or name in notifications. What
 * is due later is awaited with `vi.waitFor`.
 */
import { connect } from '../testing/listener';
import { acl, startTestBackend, type TestBackend } from '../testing/test-backend';

describe('the news', () => {
  let backend: TestBackend;
  beforeAll(async () => {
    backend = await startTestBackend();
  });
  afterAll(() => backend.stop());

  // `post` is spread last, so a test can replace the author or the readers: `{ _acl:
  // acl(['manager']) }` takes the place of the default `north`.
  const publish = async (post: object): Promise<string> =>
    (await backend.call('office', 'POST', '/api/feeds', { userRef: 'office', _acl: acl(['north']), ...post })).body._id;
  // The 400 ms count from the call, so it belongs right where the date is used. They leave time
  // for the requests that must arrive before the date, and keep the wait short.
  const inAMoment = () => new Date(Date.now() + 400);

  it('reach their readers when they are published, released or due, each time once', async () => {
    // This order fixes the positions in the counts below: `[0, 1, 1, 0]` means that manager and
    // seller heard of it, and office and stranger did not.
    const people = ['office', 'manager', 'seller', 'stranger'] as const;
    const clients = await Promise.all(people.map((name) => connect(backend, name)));
    // Everybody has joined the own room before the first post, or its message could be missed.
    await Promise.all(clients.map((client, at) => client.ask({ join: `feeds_${people[at]}` })));
    // `splice(0)` empties what a client has received, so a message counts once. Messages with
    // another action are dropped along with it and can't be asked for later.
    const heard = async (action = 'create') => {
      await Promise.all(clients.map((client) => client.settle()));
      return clients.map(({ received }) => received.splice(0).filter(({ message }) => message?.action === action).length);
    };
    /** Waits until so many have heard of it: a busy machine tells them one after the other. */
    const reaches = async (expected: number[], action?: string) => {
      // Since `heard` empties the lists, the counts have to be added up over the attempts: a first
      // one may bring `[0, 1, 0, 0]` and the next `[0, 0, 1, 0]`. Sums never fall, so one message
      // too many also ends in the timeout.
      const sum = [0, 0, 0, 0];
      const listen = async () => (await heard(action)).forEach((count, at) => (sum[at]! += count));
      await vi.waitFor(async () => (await listen(), expect(sum).toEqual(expected)), { timeout: 10_000 });
    };
    const id = await publish({ description: 'New window' });
    await reaches([0, 1, 1, 0]);
    // A change to a post that is already out must not announce it as new.
    await backend.call('office', 'PATCH', `/api/feeds/${id}`, { sticky: true });
    expect(await heard()).toEqual([0, 0, 0, 0]);

    // The manager is among its readers, yet hears nothing while the post waits for its release.
    const pending = await publish({ validated: false, _acl: acl(['manager']) });
    expect(await heard()).toEqual([0, 0, 0, 0]);
    // The release changes the readers as well, and the new ones count: of the four, only the
    // seller is in `north-1`.
    await backend.call('office', 'PATCH', `/api/feeds/${pending}`, { validated: true, _acl: acl(['north-1']) });
    await reaches([0, 0, 1, 0]);

    await publish({ postType: 'schedule', startDate: inAMoment() });
    // This has to be through before the 400 ms are over, as it shows that nothing is told ahead of
    // the day.
    expect(await heard()).toEqual([0, 0, 0, 0]);
    await reaches([0, 1, 1, 0]);

    // Their lists leave it out, and that of its author, too.
    await backend.call('admin', 'DELETE', `/api/feeds/${id}`);
    await reaches([1, 1, 1, 0], 'delete');

    // Its author has it in his lists as one that waits.
    const last = await publish({ validated: false });
    await backend.call('admin', 'PATCH', `/api/feeds/${last}`, { validated: true });
    await reaches([1, 0, 0, 0], 'release');
  });

  it('are pushed on their day only if they are still there', async () => {
    const [gone, moved] = [await publish({ description: 'Gone' }), await publish({ description: 'Moved' })];
    // Both pushes are due after 400 ms, so the deletion and the move below happen while they still
    // wait.
    const push = (title: string, entityId: string) => {
      const notification = { title, scheduledDate: inAMoment().toISOString(), data: { entityType: 'Feed', entityId } };
      return backend.call('office', 'POST', '/api/notifications/sendTargetedNotification', { userIds: ['seller'], notification });
    };
    await push('Gone', gone);
    await push('Moved', moved);
    await backend.call('office', 'DELETE', `/api/feeds/${gone}`);
    // This is later than the date of the push, so a mail that kept to the old date would arrive
    // too early for the check below.
    const startDate = new Date(Date.now() + 1_500);
    await backend.call('office', 'PATCH', `/api/feeds/${moved}`, { postType: 'schedule', startDate });
    await vi.waitFor(() => expect(backend.mails).toHaveLength(1), { timeout: 10_000 });
    // `waitFor` ends soon after the first mail, so the clock shows whether it came before the new
    // start. The subject shows that it was not the one for the deleted post.
    expect([backend.mails[0]!.subject, Date.now() >= startDate.getTime()]).toEqual(['Moved', true]);
  });

  it('say on their day what stands in them by then, to those whom they are for by then', async () => {
    backend.mails.length = 0;
    const people = [{ id: 'seller' }, { id: 'manager' }];
    const id = await publish({
      description: '50 % off',
      group: ['north-1'],
      postType: 'schedule',
      startDate: inAMoment(),
      mentions: people,
    });
    // The texts and recipients given here are those of the moment of sending. The test then
    // changes the post and expects the mails to follow the post instead.
    const tell = (body: string, userIds: string[], customMessage: string) => {
      const data = { entityType: 'feeds', entityId: id, customMessage };
      const notification = { title: '%{user}: %{content}', body, useServerTranslations: true, scheduledDate: inAMoment(), data };
      const params = { user: 'Lea', content: body };
      return backend.call('office', 'POST', '/api/notifications/sendTargetedNotification', { userIds, notification, params });
    };
    // Only the seller is told now, but the change below opens the post to `north`, which brings in
    // the manager.
    await tell('50 % off', ['seller'], 'FEEDPOSTEDBY');
    // Here it is the other way round: two are named now, and only the seller is still named on the
    // day.
    await tell('You are named', ['seller', 'manager'], 'MENTIONEDYOUINFEED');
    // The markup tests how text is taken from it: `<b>` inside a word leaves no gap, a new
    // paragraph gives a space, and `&amp;` becomes `&`.
    const description = '<p>15 % off <b>so</b>cks</p><p>&amp; hats</p>';
    const changes = { description, photosSrc: ['socks.jpg'], group: ['north'], mentions: [people[0]] };
    await backend.call('office', 'PATCH', `/api/feeds/${id}`, changes);
    await vi.waitFor(() => expect(backend.mails).toHaveLength(2), { timeout: 10_000 });
    // The mails may come in either order, so they are told apart by their number of recipients:
    // two for the post, one for the mention.
    const [post, mention] = backend.mails.toSorted((one, other) => other.to.length - one.to.length);
    expect(post!.to.toSorted()).toEqual(['manager@example.org', 'seller@example.org']);
    // The author's name comes from his record, not from the `Lea` that was sent along.
    const customParams = { user: 'office@example.org', content: '15 % off socks & hats' };
    expect(post!.content).toMatchObject({ body: customParams.content, data: { customParams, rightMediaSrc: 'socks.jpg' } });
    expect(mention!.to).toEqual(['seller@example.org']);
  });

  it('are no longer quoted to those who may not read them any more', async () => {
    // Each person asks for himself, so the count is of what he can still read.
    const inbox = async (who: 'seller' | 'manager') =>
      (await backend.call(who, 'POST', '/api/notifications/query', { where: { recipientsRef: who } })).body.length;
    // Earlier tests have left notifications behind, so only differences count: from `[2, 1]` it
    // must go to `[3, 2]` and, after the deletion, back to `[2, 1]`.
    const before = [await inbox('seller'), await inbox('manager')];
    const entityId = await publish({ group: ['north'], description: 'The store in Lyon closes' });
    const notification = { title: 'Posted', data: { entityType: 'feeds', entityId, customMessage: 'FEEDPOSTEDBY' } };
    const body = { userIds: ['seller', 'manager'], notification };
    await backend.call('office', 'POST', '/api/notifications/sendTargetedNotification', body);
    const told = [await inbox('seller'), await inbox('manager')];
    await backend.call('office', 'DELETE', `/api/feeds/${entityId}`);
    expect([told, [await inbox('seller'), await inbox('manager')]]).toEqual([before.map((count) => count + 1), before]);
  });

  it('are told to those who read their language, where people are to be told', async () => {
    backend.mails.length = 0;
    // A post without `startDate` leaves `scheduledDate` undefined, and its notification goes out
    // at once.
    const tell = async (post: object) => {
      const entityId = await publish({ group: ['north'], description: 'Bonjour', ...post });
      const data = { entityType: 'feeds', entityId, customMessage: 'FEEDPOSTEDBY' };
      const notification = { title: 'Posted', scheduledDate: (post as { startDate?: Date }).startDate, data };
      const body = { userIds: ['seller', 'manager'], notification };
      await backend.call('office', 'POST', '/api/notifications/sendTargetedNotification', body);
      return entityId;
    };
    await backend.call('seller', 'PATCH', '/api/user/seller', { language: 'fr' });
    const french = await tell({ language: 'fr' });
    // The manager is in the group too but gets no mail. Emptying the list here keeps this mail out
    // of the check at the end.
    expect(backend.mails.splice(0).map(({ to }) => to)).toEqual([['seller@example.org']]);
    const { body } = await backend.call('office', 'POST', '/api/feeds/getReadAndNotReadUsers', {
      feedId: french,
      groupIds: ['north'],
    });
    expect(body.unread).toEqual(['seller']);

    // Both posts share this start, and the change to the second has to arrive before it.
    const planned = { postType: 'schedule', startDate: inAMoment(), disableNotifications: true };
    const [, changed] = [await tell({ ...planned, title: 'Quiet' }), await tell(planned)];
    await backend.call('office', 'PATCH', `/api/feeds/${changed}`, { disableNotifications: false, description: 'Aloud' });
    await vi.waitFor(() => expect(backend.mails.length).toBeGreaterThan(0), { timeout: 10_000 });
    // A set compares which texts came, not how many mails. `Quiet` would have brought `Bonjour`,
    // the description it kept.
    expect(new Set(backend.mails.map(({ content }) => (content as { body?: string }).body))).toEqual(new Set(['Aloud']));
  });

  it('lead nobody to a post, or to a comment, that he may not read', async () => {
    backend.mails.length = 0;
    // The manager is told below as well but is not in `north-1`, so he must drop out.
    const entityId = await publish({ description: 'For one store', group: ['north-1'], _acl: acl(['north-1']) });
    const notification = { title: 'Named', data: { entityType: 'feedsComments', entityId } };
    const userIds = ['seller', 'manager'];
    const send = (told: object) =>
      backend.call('office', 'POST', '/api/notifications/sendTargetedNotification', { userIds, notification: told });
    await send(notification);
    await backend.fill({ missions: [{ _id: 'window', _tenantRef: 'garden', _acl: acl(['north-1']) }] });
    // For a comment on a mission, the rights to the mission decide.
    await send({ title: 'Named', data: { entityType: 'missions', entityId: 'window', entityCommentId: 'comment' } });
    expect(backend.mails.map(({ to }) => to)).toEqual([['seller@example.org'], ['seller@example.org']]);
  });

  it('are told to miss for some readers what only others may open', async () => {
    const document = { _tenantRef: 'garden', origin: 'document' };
    await backend.fill({
      files: [
        { ...document, _id: 'list', _acl: acl(['office']) },
        { ...document, _id: 'plan', _acl: acl(['north']) },
      ],
    });
    // `none` does not exist. It must be missing from the answer, not reported as closed.
    const records = ['list', 'plan', 'none'].map((id) => ({ id, collection: 'files' }));
    const ask = async (groups: string[]) =>
      (await backend.call('office', 'POST', '/api/businesslogic/closedToReaders', { params: { groups, records } })).body.data;
    expect([await ask(['north']), await ask(['office'])]).toEqual([['list'], []]);
  });

  it('name their author also when they are released after he has left', async () => {
    const post = { description: 'My last window', userRef: 'seller', validated: false, unvalidatedGroup: ['north'] };
    // The post is put in directly, since `publish` would send it as the office.
    await backend.fill({ feeds: [{ _id: 'last', _tenantRef: 'garden', _acl: acl([]), ...post }] });
    await backend.call('admin', 'POST', '/api/user/archive', { ids: ['seller'] });
    // Emptied after the archiving, so that only mails of the release count.
    backend.mails.length = 0;
    await backend.call('admin', 'POST', '/api/businesslogic/releasePost', { params: { id: 'last' } });
    // An array in `toMatchObject` must also match in length, so exactly one mail is expected.
    expect(backend.mails.map(({ content }) => content)).toMatchObject([
      { data: { customParams: { user: 'seller@example.org' } } },
    ]);
  });
});
