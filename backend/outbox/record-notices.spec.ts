/*
 * Writes records through the API as different people and checks who is told of them, and that
 * repeated writes tell nobody twice. Each test starts a backend of its own with one mission,
 * "audit", which the seller owns. `write` sends a request as a person, and `told` then collects
 * the stored notifications and clears them. Steps within a test build on each other: later ones
 * change records that earlier ones stored, and each `told` has to run before the next write whose
 * notices are checked apart.
 */
import { COMMENTS_CHANNEL } from '@contract/realtime';
import { connect } from '../testing/listener';
import { acl, type PersonName, startTestBackend, type TestBackend } from '../testing/test-backend';

describe('What people write for each other', () => {
  let backend: TestBackend;
  beforeEach(async () => {
    backend = await startTestBackend();
    const mission = { _id: 'audit', _tenantRef: 'garden', title: 'Audit', ownerRef: 'seller', status: 'booked' };
    await backend.fill({ missions: [{ ...mission, _acl: acl(['north-1', 'north'], 'manager') }] });
  });
  afterEach(() => backend.stop());

  const write = (who: PersonName, path: string, record: object, method = 'POST') =>
    backend.call(who, method, `/api/${path}`, record);
  /** Who has heard of what since the last time. */
  const told = async (count: number) => {
    // The count has to match exactly, so a surplus entry fails the wait as well as a missing one.
    await vi.waitFor(() => expect(backend.mails).toHaveLength(count));
    // Emptied in place, like the rows below, so that the next call sees just what came after this
    // one.
    backend.mails.length = 0;
    const rows = backend.database.collection('notifications').all();
    await backend.database.collection('notifications').delete(rows.map(({ _id }) => _id));
    // Each row becomes its body followed by its readers, and sorting makes the result independent
    // of the order of storing.
    return rows.map(({ _acl, body }) => [body, ..._acl!.groups.r]).sort();
  };

  it('is told to those whom it is for, once, however often it is sent', async () => {
    // The seller is in the group but also writes the task, so the manager alone is told.
    const task = { _id: 'a'.repeat(24), title: 'Count', tags: ['Stock'], usersRef: ['manager'], group: ['seller', 'manager'] };
    for (const method of ['PUT', 'PUT']) await write('seller', 'memos', task, method);
    // Older clients also tell of it themselves.
    const notification = { title: 'Task', body: 'Count', data: { entityType: 'Memo', entityId: task._id } };
    // Adds no second row for the manager: the list below still holds one.
    await write('seller', 'notifications/sendTargetedNotification', { userIds: ['manager'], notification });
    expect(await told(1)).toEqual([['%TASKASSIGNEDTOYOU%', 'manager']]);
    // The group grows by one person, and those who were in it before hear nothing.
    await write('seller', 'memos', { ...task, group: [...task.group, 'office'] }, 'PUT');
    expect(await told(1)).toEqual([['%TASKASSIGNEDTOYOU%', 'office']]);

    const _id = 'b'.repeat(24);
    const todo = {
      _id,
      type: 'todo',
      title: 'Window',
      ownerRef: 'seller',
      creatorRef: 'office',
      _acl: acl(['seller'], 'office'),
    };
    // Nearly 17 minutes ahead, so the reminder is still waiting when the planned notifications are
    // counted.
    const reminderdate = new Date(Date.now() + 1_000_000);
    const values = [{ finished: { value: null } }];
    // The second write finds the to-do stored already, so it adds neither a notice nor another
    // reminder.
    for (let times = 0; times < 2; times++) await write('office', 'missions', { ...todo, todo: { reminderdate, values } }, 'PUT');
    expect(await told(1)).toEqual([['%ACTIONPLANASSIGNEDTOYOU%', 'seller']]);
    expect(backend.database.collection('scheduledNotifications').all()).toHaveLength(1);
    // Somebody who has got a single task of a list is told, too, and the list is due with its first open task.
    const taskOf = (userId: string, day: string) => ({
      text: { value: day },
      user: { value: { _id: userId } },
      duedate: { value: day },
    });
    // Without an owner, the recipients come from the tasks alone. Both stand in one row, as up to
    // 200 people share one.
    const shared = { ...todo, _id: 'c'.repeat(24), ownerRef: undefined, _acl: acl(['seller', 'manager'], 'office') };
    const tasks = [taskOf('manager', '2027-03-02T09:00:00.000Z'), taskOf('seller', '2027-03-04T09:00:00.000Z')];
    const dueDate = () => backend.database.collection('missions').get(shared._id)!['duedate'];
    await write('office', 'missions', { ...shared, todo: { values: tasks } }, 'PUT');
    expect(await told(1)).toEqual([['%ACTIONPLANASSIGNEDTOYOU%', 'manager', 'seller']]);
    expect(dueDate()).toEqual(new Date('2027-03-02T09:00:00.000Z'));
    // With the task of 2 March ticked, the one of 4 March is the first open task, and the due date
    // moves there.
    const ticked = [{ ...tasks[0], finished: { value: true } }, tasks[1]];
    await write('manager', `missions/${shared._id}`, { todo: { values: ticked, changedFrom: tasks } }, 'PATCH');
    expect(dueDate()).toEqual(new Date('2027-03-04T09:00:00.000Z'));
    const done = { todo: { values: [{ finished: { value: true } }], changedFrom: values } };
    // Finishing the to-do twice tells its creator once.
    for (let times = 0; times < 2; times++) await write('seller', `missions/${_id}`, done, 'PATCH');
    expect(await told(1)).toEqual([['%MISSIONDONEANYWHERE%', 'office']]);

    // Two changes with one new person each: first the manager, then office. That makes two
    // messages, and the manager's is not repeated.
    for (const sharedWithUsersRef of [['manager'], ['manager', 'office']])
      await write('seller', 'missions/audit', { sharedWithUsersRef }, 'PATCH');
    expect(await told(2)).toEqual(['manager', 'office'].map((who) => ['seller@example.org: %MISSIONSHARED%', who]));
  });

  it('is told to those whom a comment names or answers, and to whoever looks at the record', async () => {
    const channel = `${COMMENTS_CHANNEL}audit_missions`;
    const viewer = await connect(backend, 'manager');
    // Joined before the first comment is written, as the count at the end includes that one.
    await viewer.ask({ join: channel });
    const about = { entityType: 'missions', entityRef: 'audit' };
    const { body: first } = await write('seller', 'comments', {
      ...about,
      text: 'Hello @manager',
      mentions: [{ id: 'manager' }],
    });
    expect(await told(1)).toEqual([['%MENTIONEDYOUINCOMMENT%', 'manager']]);
    // The manager was named before the edit, so office alone is new.
    await write(
      'seller',
      `comments/${first._id}`,
      { text: 'Hi @manager @office', mentions: [{ id: 'manager' }, { id: 'office' }] },
      'PATCH',
    );
    expect(await told(1)).toEqual([['%MENTIONEDYOUINCOMMENT%', 'office']]);
    // Names nobody, so the seller hears of it purely as the author of the comment that it answers.
    await write('office', 'comments', { ...about, text: 'Yes', parentRef: first._id });
    expect(await told(1)).toEqual([['%ANSWEREDYOURCOMMENT%', 'seller']]);
    await viewer.settle();
    // One for each write: the comment, its edit and the answer.
    expect(viewer.received.filter((one) => one.channel === channel)).toHaveLength(3);
  });
});
