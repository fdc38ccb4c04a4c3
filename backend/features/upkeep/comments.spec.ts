/*
 * Starts one backend with two missions, one for a single group and one for everybody, and checks
 * who may write, read, change and follow comments on them, and what a deleted comment takes along.
 * The tests share this backend, so what one writes is still there for the next. Requests go
 * through the API as a named person, while the rights to the live channel are asked of Channels
 * over the same database.
 */
import { COMMENTS_CHANNEL } from '@contract/realtime';
import type { EntityBase } from '@contract/wire';
import { Channels } from '../../realtime/channels';
import { acl, type PersonName, startTestBackend, type TestBackend } from '../../testing/test-backend';
import { EVERY_COMPANY } from '../../database/companies';

describe('comments', () => {
  let backend: TestBackend;
  const mission = (_id: string, groups: string[]): EntityBase => ({
    _id,
    _tenantRef: 'garden',
    type: 'mission',
    _acl: acl(groups),
  });

  beforeAll(async () => {
    backend = await startTestBackend();
    await backend.fill({ missions: [mission('window', ['north-1']), mission('office', ['all'])] });
  });
  afterAll(() => backend.stop());

  // The rest is spread last, so it can add or override a field of the request, such as userRef.
  const say = (who: PersonName, entityRef: string, rest: object = {}, entityType = 'missions') =>
    // The author asks for more readers than the mission has.
    backend.call(who, 'POST', '/api/comments', { entityType, entityRef, text: 'Well done', _acl: acl(['all']), ...rest });
  const isHeardBy = async (who: PersonName, id: string) =>
    Boolean((await backend.call(who, 'GET', `/api/comments/${id}`)).body?.text);

  it('are written and heard by those who read what they are about, and by nobody else', async () => {
    // The writer is whoever calls: the admin that was sent as userRef gives way to seller.
    const { status, body } = await say('seller', 'window', { userRef: 'admin' });
    expect([status, body.userRef]).toEqual([200, 'seller']);
    const heard = (['office', 'seller', 'manager'] as const).map((who) => isHeardBy(who, body._id));
    expect(await Promise.all(heard)).toEqual([true, true, false]);

    expect((await say('manager', 'window')).status).toBe(403);
    expect((await say('office', 'gone')).status).toBe(403);
    expect((await say('office', body._id, {}, 'comments')).status).toBe(403);
    // The text changes, but the mission does not. Moved from window to office, the comment would
    // reach people who may not read window.
    const moved = await backend.call('seller', 'PATCH', `/api/comments/${body._id}`, { entityRef: 'office', text: 'Better' });
    expect(moved.body).toMatchObject({ entityRef: 'window', text: 'Better' });
    expect((await backend.call('manager', 'PATCH', `/api/comments/${body._id}`, { text: 'Bad' })).status).not.toBe(200);
  });

  it('are announced to the same people', () => {
    const channels = new Channels(backend.database, () => undefined);
    const channel = `${COMMENTS_CHANNEL}window_missions`;
    const those = (may: 'mayJoin' | 'mayWriteIn') =>
      (['office', 'seller', 'manager', 'stranger'] as const).filter((name) => channels[may](channel, backend.caller(name)));
    expect([those('mayJoin'), those('mayWriteIn')]).toEqual([
      ['office', 'seller'],
      ['office', 'seller'],
    ]);
    // The id alone opens no channel: office reads window among the missions, but not under another
    // type.
    expect(channels.mayJoin(`${COMMENTS_CHANNEL}window_nothing`, backend.caller('office'))).toBe(false);
  });

  it('take the answers of others along', async () => {
    const { body: comment } = await say('seller', 'office');
    const { body: answer } = await say('manager', 'office', { parentRef: comment._id });
    await backend.call('manager', 'POST', '/api/businesslogic/performEntityAction', {
      params: { actionType: 'like', entityRef: comment._id, entityName: 'comments' },
    });
    // Seller may not delete this answer directly, yet it goes with the comment it belongs to.
    expect((await backend.call('seller', 'DELETE', `/api/comments/${answer._id}`)).status).toBe(403);
    await backend.call('seller', 'DELETE', `/api/comments/${comment._id}`);
    // A change listener deletes the answer and the like, perhaps after the request was answered,
    // so this has to wait.
    await vi.waitFor(() => {
      expect(backend.database.collection('comments').get(answer._id)).toBeUndefined();
      expect(backend.database.collection('activity').find({ entityRef: comment._id }, EVERY_COMPANY)).toEqual([]);
    });
  });
});
