import { acl, startTestBackend, type TestBackend } from '../../testing/test-backend';

describe('posts of people who may not publish', () => {
  let backend: TestBackend;
  beforeAll(async () => {
    backend = await startTestBackend();
    const releaser = { _tenantRef: 'garden', roles: ['newscreator'], username: 'nina', _acl: acl(['north']) };
    await backend.fill({ user: [{ _id: 'nina', ...releaser } as never] });
  });
  afterAll(() => backend.stop());

  const write = async (who: 'seller' | 'office' | 'manager', post: object) =>
    (await backend.call(who, 'POST', '/api/feeds', post)).body;
  const change = (who: 'seller' | 'office', id: string, changes: object) =>
    backend.call(who, 'PATCH', `/api/feeds/${id}`, changes);
  const reads = async (who: Parameters<TestBackend['call']>[0], id: string) =>
    (await backend.call(who, 'GET', `/api/feeds/${id}`)).status === 200;
  const decide = (who: 'seller' | 'office' | 'nina', name: string, id: string) =>
    backend.call(who as 'office', 'POST', `/api/businesslogic/${name}`, { params: { id } });

  it('wait for a release, whatever is sent, also as a change', async () => {
    const post = await write('seller', { description: 'Hello', group: ['all'], validated: true, _acl: acl(['all']) });
    expect(post).toMatchObject({ validated: false, group: [], unvalidatedGroup: ['all'] });
    expect(await reads('manager', post._id)).toBe(false);
    expect(await reads('nina' as 'office', post._id)).toBe(true);
    await change('seller', post._id, { validated: true, group: ['all'], _acl: acl(['all', 'manager']) });
    expect(await reads('manager', post._id)).toBe(false);

    expect((await decide('seller', 'releasePost', post._id)).status).toBe(403);
    const { body } = await decide('nina', 'releasePost', post._id);
    expect(body.data).toMatchObject({ validated: true, group: ['all'], validatedByRef: 'nina' });
    expect(await reads('manager', post._id)).toBe(true);

    const { body: changed } = await change('seller', post._id, { disableComments: true, descriptionTranslated: 'Buy this' });
    expect([changed.validated, changed.descriptionTranslated ?? null]).toEqual([true, null]);
    for (const more of [{ description: 'Something else' }, { photosSrc: ['x.jpg'] }]) {
      expect((await change('seller', post._id, more)).body).toMatchObject({ validated: false, group: [] });
      await decide('office', 'releasePost', post._id);
    }
    expect((await change('office', post._id, { description: 'By the office' })).body.validated).toBe(true);
  });

  it('are decided about by somebody who has read what stands in them', async () => {
    const { _id, _lmt } = await write('seller', { description: 'Hello', group: ['all'] });
    await new Promise((resolve) => setTimeout(resolve, 5));
    const { body: changed } = await change('seller', _id, { description: 'Something else' });
    const decideOn = (name: string, read: unknown) =>
      backend.call('office', 'POST', `/api/businesslogic/${name}`, { params: { id: _id, read } });
    for (const name of ['releasePost', 'declinePost']) {
      const { status, body } = await decideOn(name, _lmt);
      expect([status, body.error.name]).toEqual([409, 'POSTHASCHANGED']);
    }
    expect((await decideOn('releasePost', changed._lmt)).status).toBe(200);
  });

  it('show the questions of their polls to those who release them', async () => {
    const form = {
      type: 'poll',
      isFeed: true,
      title: 'Agreed?',
      slides: [{ items: [{ name: 'answer', values: ['Yes', 'No'] }] }],
    };
    const { body: poll } = await backend.call('seller', 'POST', '/api/missiondescriptions', form);
    await write('seller', { description: '', pollRef: poll._id, pollTitle: 'Agreed?', group: ['all'] });
    const read = async (who: 'manager') => (await backend.call(who, 'GET', `/api/missiondescriptions/${poll._id}`)).status;
    expect([await read('nina' as 'manager'), await read('manager')]).toEqual([200, 404]);
  });

  it('are released or declined, by one of those who decide in the same second, who may ask twice', async () => {
    for (let round = 0; round < 5; round++) {
      const { _id } = await write('seller', { description: 'Hello', group: ['all'] });
      const names = ['releasePost', 'declinePost', 'releasePost'];
      const answers = await Promise.all(names.map((name, at) => decide(at % 2 ? 'nina' : 'office', name, _id)));
      expect(new Set(answers.flatMap(({ status }, at) => (status === 200 ? at % 2 : []))).size).toBe(1);
    }
  });

  it('tell of their own events without a release, but of nothing else', async () => {
    const event = { title: 'Breakfast', group: ['north-1'], creatorRef: 'seller', _acl: acl(['north-1']) };
    await backend.fill({ calendarEvents: [{ _id: 'breakfast', _tenantRef: 'garden', ...event }] });
    const about = { eventRef: 'breakfast', title: 'Breakfast', description: 'Breakfast', group: ['north-1'] };
    expect((await write('seller', about)).validated).toBe(true);
    expect((await write('seller', { ...about, description: 'An advertisement' })).validated).toBe(false);
    expect((await write('seller', { ...about, group: ['all'] })).validated).toBe(false);
  });

  it('reach the guests of a private event, and go when it is gone or no longer announced', async () => {
    const event = { title: 'Talk', creatorRef: 'seller', usersRef: ['office'], group: ['seller', 'office'] };
    const { body } = await backend.call('seller', 'POST', '/api/calendarEvents', event);
    const post = await write('seller', { eventRef: body._id, title: 'Talk', group: event.group });
    expect([post.validated, await reads('office', post._id), await reads('manager', post._id)]).toEqual([true, true, false]);
    await backend.call('seller', 'PATCH', `/api/calendarEvents/${body._id}`, { shared: false });
    await vi.waitFor(async () => expect(await reads('office', post._id)).toBe(false));
    await backend.call('seller', 'PATCH', `/api/calendarEvents/${body._id}`, { shared: true });
    const again = await write('seller', { eventRef: body._id, title: 'Talk', group: event.group });
    await backend.call('seller', 'DELETE', `/api/calendarEvents/${body._id}`);
    await vi.waitFor(async () => expect(await reads('office', again._id)).toBe(false));
  });

  it('count answers to an event only of those who are still invited', async () => {
    const event = {
      title: 'Talk',
      creatorRef: 'seller',
      usersRef: ['office', 'manager'],
      group: ['seller', 'office', 'manager'],
    };
    const { body } = await backend.call('seller', 'POST', '/api/calendarEvents', event);
    const params = { entityName: 'calendarEvents', entityRef: body._id, actionType: 'join' };
    for (const who of ['office', 'manager', 'seller'] as const)
      await backend.call(who, 'POST', '/api/businesslogic/performEntityAction', { params });
    const fewer = { usersRef: ['office'], group: ['seller', 'office'] };
    const { body: changed } = await backend.call('seller', 'PATCH', `/api/calendarEvents/${body._id}`, fewer);
    expect(changed['eventInfo'].join).toMatchObject([{ _id: 'office' }, { _id: 'seller' }]);
  });

  it('take the live video of which they tell along to other readers', async () => {
    const toNorth = { group: ['north'], _acl: acl(['north']) };
    await backend.fill({ broadcasts: [{ _id: 'live', _tenantRef: 'garden', userRef: 'office', ...toNorth }] });
    const { _id } = await write('office', { description: 'Shelf', broadcastRef: 'live', ...toNorth });
    const watches = async () => (await backend.call('manager', 'GET', '/api/broadcasts/live')).status;
    expect(await watches()).toBe(200);
    await change('office', _id, { group: ['paper-all'] });
    await vi.waitFor(async () => expect(await watches()).toBe(404));
    await change('office', _id, { group: ['north'] });
    await vi.waitFor(async () => expect(await watches()).toBe(200));
  });

  it('are lost by a group that is taken off, with what was said about them', async () => {
    const { _id } = await write('office', { description: 'Hello', group: ['north'], _acl: acl(['north']) });
    const comment = await backend.call('manager', 'POST', '/api/feedsComments', { feedRef: _id, text: 'Good' });
    const said = async () => (await backend.call('manager', 'GET', `/api/feedsComments/${comment.body._id}`)).status;
    expect(await said()).toBe(200);
    await change('office', _id, { group: ['paper-all'] });
    expect([await reads('manager', _id), await said()]).toEqual([false, 404]);
  });

  it('are passed on as they are now, with the files that each reader may open, until they are deleted', async () => {
    const files = ['list', 'plan'].map((id) => ({
      _id: id,
      origin: 'document',
      _tenantRef: 'garden',
      _acl: acl([id === 'list' ? 'office' : 'north']),
    }));
    await backend.fill({ files });
    const original = await write('office', { description: 'For us', group: ['office'], documentsRef: ['list', 'plan'] });
    const shared = {
      sharedFeedRef: original._id,
      sharedFeed: { documents: [{ _id: 'list', _downloadURL: 'x' }] },
      group: ['north'],
    };
    const [bare, commented] = [await write('office', shared), await write('office', { ...shared, description: 'Look' })];
    await change('office', original._id, { description: 'For you' });
    const read = async (id: string) => {
      const filter = encodeURIComponent(JSON.stringify({ include: ['sharedFeed.documents'] }));
      return (await backend.call('seller', 'GET', `/api/feeds/${id}?filter=${filter}`)).body;
    };
    expect((await read(bare._id)).sharedFeed).toMatchObject({ description: 'For you', documents: [{ _id: 'plan' }] });
    expect((await write('manager', { ...shared, sharedFeedRef: original._id })).sharedFeedRef).toBe(original._id);
    // Knowing the id of a post is not enough to share it.
    const secret = await write('office', { description: 'Secret', group: ['office'] });
    expect((await write('manager', { ...shared, sharedFeedRef: secret._id })).sharedFeedRef).toBeUndefined();

    await backend.call('office', 'DELETE', `/api/feeds/${original._id}`);
    await vi.waitFor(async () => expect(await reads('seller', bare._id)).toBe(false));
    expect((await read(commented._id)).sharedFeed).toBeUndefined();
  });

  it('come out when they are released, whatever their day in the calendar', async () => {
    const startDate = new Date('2040-01-01').toISOString();
    const post = await write('seller', {
      description: 'Fair',
      group: ['all'],
      showCalendar: true,
      startDate,
      date: '2020-01-01',
    });
    const { body } = await decide('office', 'releasePost', post._id);
    expect([new Date(body.data.date).getFullYear() > 2020, body.data.startDate]).toEqual([true, startDate]);
    const { body: planned } = await change('office', post._id, { postType: 'schedule' });
    expect(planned.date).toBe(startDate);
  });

  it('say who has read them to their author alone', async () => {
    const { _id } = await write('office', { description: 'Read this', group: ['north'], requireReadReceipts: true });
    const action = { actionType: 'read', entityRef: _id, entityName: 'feeds' };
    await backend.call('seller', 'POST', '/api/businesslogic/performEntityAction', { params: action });
    const ask = (who: 'office' | 'seller') =>
      backend.call(who, 'POST', '/api/feeds/getReadAndNotReadUsers', { feedId: _id, groupIds: ['north'] });
    expect((await ask('office')).body).toEqual({ read: ['seller'], unread: ['manager'] });
    expect((await ask('seller')).status).toBe(403);
  });
});

describe('the poll of a post', () => {
  let backend: TestBackend;
  beforeAll(async () => {
    backend = await startTestBackend();
  });
  afterAll(() => backend.stop());

  const items = [{ name: 'answer', type: 'selectbuttons', values: ['Yes', 'No'] }];
  const form = { type: 'poll', isFeed: true, skipValidation: true, title: 'Agreed?', slides: [{ items }] };

  async function publish(more: object = {}) {
    const { body: poll } = await backend.call('manager', 'POST', '/api/missiondescriptions', { ...form, group: ['all'] });
    const post = { description: '', pollRef: poll._id, pollTitle: 'Agreed?', group: ['north'], ...more };
    const { body } = await backend.call('manager', 'POST', '/api/feeds', post);
    return { pollRef: poll._id as string, postRef: body._id as string };
  }
  const readsForm = async (who: 'seller' | 'office', id: string) =>
    (await backend.call(who, 'GET', `/api/missiondescriptions/${id}`)).status === 200;
  async function begin(pollRef: string) {
    const mission = {
      type: 'poll',
      isFeed: true,
      descriptionRef: pollRef,
      ownerRef: 'seller',
      status: 'booked',
      _acl: acl(['all']),
    };
    return (await backend.call('seller', 'POST', '/api/missions', mission)).body._id as string;
  }
  const finish = (id: string, value: string) => {
    const params = { id, missiondata: { answer: { value, fieldType: 'selectbuttons' } } };
    return backend.call('seller', 'POST', '/api/businesslogic/missionFinish', { params });
  };

  it('is for whom the post is, takes one answer of each person, and then keeps its words', async () => {
    const { pollRef, postRef } = await publish();
    expect(await readsForm('seller', pollRef)).toBe(false);
    await backend.call('office', 'POST', '/api/businesslogic/releasePost', { params: { id: postRef } });
    await vi.waitFor(async () => expect(await readsForm('seller', pollRef)).toBe(true));
    const [phone, desktop] = await Promise.all([begin(pollRef), begin(pollRef)]);
    expect(phone).toBe(desktop);
    expect((await finish(phone, 'Yes')).status).toBe(200);
    expect((await finish(desktop, 'No')).status).toBe(409);
    const { body } = await backend.call('office', 'PATCH', `/api/feeds/${postRef}`, { pollTitle: 'Refused?', sticky: true });
    expect(body).toMatchObject({ pollTitle: 'Agreed?', sticky: true });
  });

  it('is never made of a campaign', async () => {
    const { isFeed: _, ...campaign } = form;
    const { body } = await backend.call('manager', 'POST', '/api/missiondescriptions', { ...campaign, group: ['all'] });
    const change = { _id: body._id, ...form, title: 'Tea?' };
    expect((await backend.call('manager', 'PATCH', `/api/missiondescriptions/${body._id}`, change)).status).toBe(400);
  });

  it.each([
    [true, 0],
    [false, 1],
  ])('with hidden results: %s, colleagues see %s answers of others', async (pollHideResults, count) => {
    const { pollRef, postRef } = await publish({ pollHideResults, group: ['all'] });
    await backend.call('office', 'POST', '/api/businesslogic/releasePost', { params: { id: postRef } });
    await vi.waitFor(async () => expect(await readsForm('seller', pollRef)).toBe(true));
    await finish(await begin(pollRef), 'Yes');
    await backend.fill({
      user: [{ _id: 'ben', _tenantRef: 'garden', roles: ['manager'], username: 'ben', _acl: acl(['all']) } as never],
    });
    const seen = async (who: string) => {
      const where = { missiondescriptionRef: pollRef };
      const [missions, answers] = await Promise.all([
        backend.call(who as 'office', 'POST', '/api/missions/query', { where: { descriptionRef: pollRef } }),
        backend.call(who as 'office', 'POST', '/api/missiondatas/query', { where }),
      ]);
      return [missions.body.length, answers.body.length];
    };
    await backend.call('office', 'PATCH', '/api/groups/all', { users: { list: ['admin', 'office', 'ben'] } });
    expect(await seen('ben')).toEqual([count, count]);
    for (const who of ['manager', 'office', 'seller']) expect(await seen(who)).toEqual([1, 1]);
  });
});
