import { connect } from '../testing/listener';
import { acl, startTestBackend, type TestBackend } from '../testing/test-backend';

describe('the news', () => {
  let backend: TestBackend;
  beforeAll(async () => {
    backend = await startTestBackend();
  });
  afterAll(() => backend.stop());

  const publish = async (post: object): Promise<string> =>
    (await backend.call('office', 'POST', '/api/feeds', { userRef: 'office', _acl: acl(['north']), ...post })).body._id;
  const inAMoment = () => new Date(Date.now() + 400);

  it('reach their readers when they are published, released or due, each time once', async () => {
    const people = ['office', 'manager', 'seller', 'stranger'] as const;
    const clients = await Promise.all(people.map((name) => connect(backend, name)));
    await Promise.all(clients.map((client, at) => client.ask({ join: `feeds_${people[at]}` })));
    const heard = async () => {
      await Promise.all(clients.map((client) => client.settle()));
      return clients.map(({ received }) => received.splice(0).filter(({ message }) => message?.action === 'create').length);
    };
    /** A busy machine tells them one after the other. */
    const reaches = async (expected: number[]) => {
      const sum = [0, 0, 0, 0];
      const listen = async () => (await heard()).forEach((count, at) => (sum[at]! += count));
      await vi.waitFor(async () => (await listen(), expect(sum).toEqual(expected)), { timeout: 10_000 });
    };
    const id = await publish({ description: 'New window' });
    await reaches([0, 1, 1, 0]);
    await backend.call('office', 'PATCH', `/api/feeds/${id}`, { sticky: true });
    expect(await heard()).toEqual([0, 0, 0, 0]);

    const pending = await publish({ validated: false, _acl: acl(['manager']) });
    expect(await heard()).toEqual([0, 0, 0, 0]);
    await backend.call('office', 'PATCH', `/api/feeds/${pending}`, { validated: true, _acl: acl(['north-1']) });
    await reaches([0, 0, 1, 0]);

    await publish({ postType: 'schedule', startDate: inAMoment() });
    expect(await heard()).toEqual([0, 0, 0, 0]);
    await reaches([0, 1, 1, 0]);
  });

  it('are pushed on their day only if they are still there', async () => {
    const [gone, moved] = [await publish({ description: 'Gone' }), await publish({ description: 'Moved' })];
    const push = (title: string, entityId: string) => {
      const notification = { title, scheduledDate: inAMoment().toISOString(), data: { entityType: 'Feed', entityId } };
      return backend.call('office', 'POST', '/api/notifications/sendTargetedNotification', { userIds: ['seller'], notification });
    };
    await push('Gone', gone);
    await push('Moved', moved);
    await backend.call('office', 'DELETE', `/api/feeds/${gone}`);
    const startDate = new Date(Date.now() + 1_500);
    await backend.call('office', 'PATCH', `/api/feeds/${moved}`, { postType: 'schedule', startDate });
    await vi.waitFor(() => expect(backend.mails).toHaveLength(1), { timeout: 10_000 });
    expect([backend.mails[0]!.subject, Date.now() >= startDate.getTime()]).toEqual(['Moved', true]);
  });
});
