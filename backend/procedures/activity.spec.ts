/*
 * Checks through HTTP calls to a test backend how likes, views and answers to invitations are
 * noted, counted and shown. A fresh backend starts before each test, so no test sees the rows of
 * another. Records are made as admin with one fixed access list; then people act on them through
 * performEntityAction, which answers with the new count. Where the stored state itself matters,
 * the tests look straight into the collections of the tenant "garden".
 */
import type { EntityStatRow } from '@contract/activity.procedures';
import { acl, startTestBackend, type TestBackend } from '../testing/test-backend';

describe('what people do with records', () => {
  let backend: TestBackend;
  beforeEach(async () => {
    backend = await startTestBackend();
  });
  afterEach(() => backend.stop());

  type Who = 'seller' | 'manager' | 'stranger';
  const make = async (collection: string, record: object) =>
    (await backend.call('admin', 'POST', `/api/${collection}`, { ...record, _acl: acl(['north', 'north-1']) })).body as {
      _id: string;
    };
  // Returns the new count on success and otherwise the HTTP status, so that a test can compare
  // counts and refusals in one list.
  const act = async (who: Who, actionType: string, entityName: string, entityRef: string) => {
    const params = { actionType, entityName, entityRef };
    const { status, body } = await backend.call(who, 'POST', '/api/businesslogic/performEntityAction', { params });
    return status === 200 ? body.data : status;
  };

  it('counts people once, and no more when they take it back', async () => {
    const { _id } = await make('feeds', { text: 'New window' });
    const counts = [];
    // One after the other, because each count depends on the rows before it: the manager's second
    // like reuses his row (1), the seller's like makes 2, the unlike deletes that row (1), and the
    // stranger cannot read the record (404).
    for (const [who, action] of [
      ['manager', 'like'],
      ['manager', 'like'],
      ['seller', 'like'],
      ['seller', 'unlike'],
      ['stranger', 'like'],
    ] as [Who, string][])
      counts.push(await act(who, action, 'feeds', _id));
    expect(counts).toEqual([1, 1, 2, 1, 404]);
  });

  it('counts colleagues of other stores, and all of it goes with the record', async () => {
    const { _id } = await make('feeds', { text: 'New window' });
    await act('manager', 'like', 'feeds', _id);
    const likes = async () => (await backend.call('seller', 'POST', '/api/activity/query', { where: { entityRef: _id } })).body;
    expect(await likes()).toMatchObject([{ userRef: 'manager', action: 'like' }]);
    const twice = { action: 'like', entityName: 'feeds', entityRef: _id, userRef: 'seller' };
    // A row posted directly is refused, even in one's own name. Rows come about through
    // performEntityAction, which keeps one for each person, record and action.
    expect((await backend.call('seller', 'POST', '/api/activity', twice)).status).toBe(403);

    const comment = (await backend.call('seller', 'POST', '/api/feedsComments', { feedRef: _id, text: 'Lovely' })).body;
    await act('manager', 'like', 'feedsComment', comment._id);
    await backend.call('admin', 'DELETE', `/api/feeds/${_id}`);
    const left = () => ['activity', 'feedsComments'].map((name) => backend.database.collection(name).all('garden').length);
    // The comment and its like may go later than the DELETE answers, so the check is repeated
    // until both collections are empty.
    await vi.waitFor(() => expect(left()).toEqual([0, 0]));
  });

  it('says how many like, have seen and have read a record, as far as the asker may know', async () => {
    const { _id } = await make('feeds', { text: 'New window' });
    for (const action of ['like', 'view']) await act('manager', action, 'feeds', _id);
    await act('seller', 'view', 'feeds', _id);
    const seenBy = async (who: Who) => {
      // Nobody has done anything with 'other', and an id without rows adds nothing to the answer.
      const { body } = await backend.call(who, 'POST', '/api/businesslogic/getEntityStats', { params: { ids: [_id, 'other'] } });
      return body.data.map((row: EntityStatRow) => [row._id._id, row._id.action, row.count, row.users.length]);
    };
    // The manager may read the seller's view and gets 2. The seller may not read the manager's
    // view, so the count shrinks to the seller's own row.
    expect(await seenBy('manager')).toEqual([[_id, 'like', 1, 1], [_id, 'view', 2, 2]]); // prettier-ignore
    expect(await seenBy('seller')).toEqual([[_id, 'like', 1, 1], [_id, 'view', 1, 1]]); // prettier-ignore
    expect(await seenBy('stranger')).toEqual([]);
  });

  it('lets people like a reply, which lies in the answer that it is for', async () => {
    const question = await make('questions', { title: 'Where is the ladder?' });
    const comments = [{ _id: 'reply', text: 'Really?' }];
    const answer = await make('questionsAnswers', { questionRef: question._id, text: 'Upstairs', comments });
    // No record has the id 'reply', so the answer that contains it is looked up, and the right to
    // read that answer decides.
    expect(await act('manager', 'like', 'questionsAnswer', 'reply')).toBe(1);
    expect(await act('stranger', 'like', 'questionsAnswer', 'reply')).toBe(404);
    expect(await act('manager', 'like', 'questionsAnswer', 'nothing')).toBe(404);
    const likes = async () =>
      (await backend.call('seller', 'POST', '/api/activity/query', { where: { entityRef: 'reply' } })).body;
    expect(await likes()).toMatchObject([{ userRef: 'manager', action: 'like' }]);
    // The like names the reply in entityRef; its parentRef is what ties it to the deleted answer.
    await backend.call('admin', 'DELETE', `/api/questionsAnswers/${answer._id}`);
    await vi.waitFor(() => expect(backend.database.collection('activity').all('garden')).toEqual([]));
  });

  it('keeps one answer to an invitation, which the event shows', async () => {
    const { _id } = await make('calendarEvents', { title: 'Opening' });
    await act('manager', 'maybe', 'calendarEvents', _id);
    await act('manager', 'join', 'calendarEvents', _id);
    const event = backend.database.collection('calendarEvents').get(_id);
    // Joining deletes the row for 'maybe' and rebuilds the lists in the event, so the manager
    // stands in one of them.
    expect(event?.['eventInfo']).toMatchObject({ join: [{ _id: 'manager' }], maybe: [] });
  });
});
