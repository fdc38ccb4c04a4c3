/*
 * Exercises how the task lists of one to-do are merged when several people change them, and what
 * the server lets each person do to it. The first tests call `mergeTasks` directly with the stored
 * tasks, the incoming ones and the list from which both began. The others each start a backend of
 * their own, fill it with records, send requests as a named user and compare what is stored
 * afterwards. They stop that backend in `finally`, so that a failed expectation doesn't leave it
 * running.
 */
import { type EntityBase, HEADERS } from '@contract/wire';
import { acl, startTestBackend } from '../../testing/test-backend';
import { mergeTasks } from './todo-tasks';

const done = (hour: number) => ({ value: true, date: `2026-03-02T${hour}:00:00Z` });
/**
 * The same open mark that `openTasks` in the renewal writes: a null value without a date.
 */
const open = { value: null };
/**
 * It has no `_id`, so the merges have to recognise the task without one.
 */
const paint = { text: { value: 'Paint' }, finished: open };

// Each row gives the stored change, the incoming change and what must be left of both. In the
// second row the tick of 10:00 loses to the unticking of 11:00, although the tick is what arrives
// last. In the third, the stored comment comes before the incoming one, on a line of its own.
it.each([
  ['what each has done', { finished: done(10) }, { imageData: 'a.jpg' }, { finished: done(10), imageData: 'a.jpg' }],
  [
    'the later mark',
    { finished: { value: false, date: '2026-03-02T11:00:00Z' } },
    { finished: done(10) },
    { finished: { value: false } },
  ],
  ['both comments', { userComments: 'No ladder' }, { userComments: 'It rains' }, { userComments: 'No ladder\nIt rains' }],
])('keeps %s', (_, theirs, mine, kept) => {
  // Both sides are laid over the same untouched task, so whatever differs from `paint` counts as a
  // change by that side.
  expect(mergeTasks([{ ...paint, ...theirs }], [{ ...paint, ...mine }], [paint])).toMatchObject([{ ...paint, ...kept }]);
});

it('replaces a comment of the same person whose answer got lost', () => {
  const [stored, own] = ['It rains', 'It pours'].map((userComments) => ({ ...paint, userComments }));
  // The fourth argument lists, for each task, the comments this person has sent before. As "It
  // rains" is among them, "It pours" takes its place; without that list the two would be joined
  // like the comments of two people.
  expect(mergeTasks([stored!], [own!], [paint], [['It rains']])).toEqual([own]);
});

it('keeps tasks that were added on both sides', () => {
  const [a, b, c] = ['a', 'b', 'c'].map((value) => ({ text: { value } }));
  // Only `a` is in the common list, so `b` and `c` are both additions and neither counts as
  // deleted by the other side. The stored addition comes first.
  expect(mergeTasks([a!, b!], [a!, c!], [a!])).toEqual([a, b, c]);
});

it('adds a task once when the answer was lost, and takes what was done with it since', () => {
  const added = { _id: 'b', text: { value: 'b' }, finished: open };
  const ticked = { ...added, finished: done(10) };
  const by = { text: { value: 'c' } };
  // The first request had arrived, so `b` is already stored when the client sends it again, ticked
  // by now. It must not appear twice, and `by`, added by somebody else meanwhile, must stay.
  expect(mergeTasks([paint, added, by], [paint, ticked], [paint])).toEqual([paint, ticked, by]);
  // The other way round: a late copy in which `b` is still open doesn't undo the stored tick.
  expect(mergeTasks([paint, ticked, by], [paint, added], [paint])).toEqual([paint, ticked, by]);
});

it('lets colleagues finish one to-do together, whoever comes late', async () => {
  const backend = await startTestBackend();
  try {
    const opened = [paint, { ...paint, text: { value: 'Order lamps' } }];
    const hour = 3_600_000;
    // It was made nine hours ago, so that a change made two hours ago still falls within its life.
    const todo = {
      _id: 'todo',
      _ect: new Date(Date.now() - 9 * hour),
      type: 'todo',
      _tenantRef: 'garden',
      _acl: acl(['north-1', 'north'], 'office'),
      todo: { values: opened },
    };
    await backend.fill({ missions: [todo] });
    // Everybody sends `changedFrom: opened`, as if nobody had seen the work of the others. The
    // status and the progress of 50 are what a client would work out from its own copy; the
    // expectations below show that the merged tasks decide instead.
    const save = async (who: 'seller' | 'manager', values: object[], sentAgo = 0) => {
      const body = { _id: 'todo', todo: { values, changedFrom: opened }, status: null, progress: { value: 50 } };
      return (await backend.call(who, 'PATCH', '/api/missions/todo', body, { [HEADERS.sentAgo]: sentAgo })).body as EntityBase;
    };
    await save('seller', [{ ...paint, finished: done(9) }, opened[1]!]);
    // The manager's copy still shows the first task as open. Together with the seller's tick both
    // tasks are done, which ends the to-do.
    const saved = await save('manager', [paint, { ...opened[1], finished: done(10) }], 2 * hour);
    // The end counts from when the change was made, not from when it arrived. Rounding to whole
    // hours absorbs the time the test takes.
    expect(Math.round((Date.now() - new Date(saved['finishedDate'] as string).getTime()) / hour)).toBe(2);
    expect(saved).toMatchObject({ status: 'finished', progress: { value: 100 }, ownerRef: 'manager' });
    expect(saved['todo']).not.toHaveProperty('changedFrom');
    // This copy has the second task open and a null status, yet the finished to-do stays finished
    // and only gains the comment.
    const late = await save('seller', [{ ...paint, finished: done(9), userComments: 'In blue' }, opened[1]!]);
    expect(late).toMatchObject({
      status: 'finished',
      todo: { values: [{ userComments: 'In blue' }, { finished: { value: true } }] },
    });
  } finally {
    await backend.stop();
  }
});

it('takes ticks from those whom a to-do is meant for', async () => {
  const backend = await startTestBackend();
  try {
    const values = [paint];
    const todo = { type: 'todo', _tenantRef: 'garden', _acl: acl(['north-1'], 'office'), roles: ['MANAGER'], todo: { values } };
    await backend.fill({
      missions: [
        { _id: 'theirs', ...todo },
        { _id: 'given', ...todo, ownerRef: 'seller' },
      ],
    });
    // The seller's role is now outside `roles`, so only ownership can still let him tick: he is
    // refused on `theirs`, which has no owner, and accepted on `given`.
    await backend.database.collection('user').put([{ ...backend.database.collection('user').get('seller')!, role: 'SELLER' }]);
    const tick = async (id: string) => {
      const body = { _id: id, todo: { values: [{ ...paint, finished: done(9) }], changedFrom: values } };
      return (await backend.call('seller', 'PATCH', `/api/missions/${id}`, body)).status;
    };
    expect([await tick('theirs'), await tick('given')]).toEqual([403, 200]);
  } finally {
    await backend.stop();
  }
});

it('lets whoever has a task in the to-do of somebody else do it, and nothing else', async () => {
  const backend = await startTestBackend();
  try {
    const values = [{ ...paint, user: { value: { _id: 'seller' } } }, paint];
    const own = { type: 'todo', _tenantRef: 'garden', _acl: acl(['north-1'], 'office'), roles: ['MANAGER'], ownerRef: 'manager' };
    await backend.fill({
      missions: [
        { _id: 'helped', ...own, todo: { values } },
        { _id: 'others', ...own, todo: { values: [paint] } },
        { _id: 'written', ...own, _acl: acl(['north-1'], 'seller'), todo: { values } },
      ],
    });
    // Whoever has written it may also have a task in it.
    const { body: written } = await backend.call('seller', 'PATCH', '/api/missions/written', { title: 'Paint it' });
    expect(written.title).toBe('Paint it');
    const seller = async (method: 'PATCH' | 'DELETE', id: string) => {
      const ticked = [{ ...values[0]!, finished: done(9) }, values[1]!];
      // Besides his tick he tries to change the title and the owner.
      const body = { _id: id, title: 'Mine', ownerRef: 'seller', todo: { values: ticked, changedFrom: values } };
      return (await backend.call('seller', method, `/api/missions/${id}`, body)).status;
    };
    expect([await seller('PATCH', 'others'), await seller('PATCH', 'helped'), await seller('DELETE', 'helped')]).toEqual([
      403, 200, 403,
    ]);
    const helped = () => backend.database.collection('missions').get('helped')!;
    // The request was accepted, but only his tick was taken: one task of two makes 50, and the
    // owner is unchanged.
    expect(helped()).toMatchObject({ ownerRef: 'manager', progress: { value: 50 } });
    expect(helped()).not.toHaveProperty('title');
    // He neither ends it nor puts it away, also not by the tasks of others.
    const all = values.map((task) => ({ ...task, finished: done(9) }));
    // The answers aren't checked, since only the stored state below matters.
    for (const body of [{ status: 'archived' }, { status: 'finished' }, { todo: { values: all, changedFrom: values } }])
      await backend.call('seller', 'PATCH', '/api/missions/helped', body);
    expect(helped()['status'] ?? null).toBeNull();
    // The empty object matches any second task; it is the progress of 50 that shows it is still
    // open.
    expect(helped()).toMatchObject({ progress: { value: 50 }, todo: { values: [{ finished: done(9) }, {}] } });
  } finally {
    await backend.stop();
  }
});

it('leaves to others what somebody was given, has planned or has not done when he goes, and his own to-dos to him', async () => {
  const backend = await startTestBackend();
  try {
    const his = { user: { value: { _id: 'manager' } } };
    const common = { type: 'todo', _tenantRef: 'garden', _acl: acl(['north-1'], 'office') };
    const planned = { scheduledByRef: 'manager', duedate: new Date() };
    // Each record is one case of what may be left behind. The visit `made` ended a day ago, while
    // `ahead` is finished with a date one day in the future. One memo has the manager as its only
    // user, the other has the seller as well.
    await backend.fill({
      missions: [
        {
          ...common,
          _id: 'tasks',
          todo: {
            values: [
              { ...paint, ...his, finished: done(9) },
              { ...paint, ...his },
            ],
          },
        },
        { ...common, _id: 'given', ownerRef: 'manager', todo: { values: [paint] } },
        { ...common, _id: 'paused', ownerRef: 'manager', status: 'archived', pausedStatus: 'open' },
        { ...common, _id: 'own', ownerRef: 'manager', _acl: acl([], 'manager') },
        { ...common, _id: 'planned', type: 'mission', ...planned },
        { ...common, _id: 'card', type: 'kanban', ownerRef: 'manager' },
        ...[-1, 1].map((days) => ({
          ...common,
          _id: days < 0 ? 'made' : 'ahead',
          type: 'visit',
          status: 'finished',
          ownerRef: 'manager',
          finishedDate: new Date(Date.now() + days * 86_400_000),
        })),
      ],
      missiondatas: [{ _id: 'answers', _tenantRef: 'garden', missionRef: 'card', userRef: 'manager' }],
      memos: [['manager'], ['manager', 'seller']].map((usersRef) => ({
        _id: usersRef.join('-'),
        _tenantRef: 'garden',
        usersRef,
        creatorRef: 'office',
        _acl: acl(['office', ...usersRef], 'office'),
      })),
    });
    await backend.call('admin', 'POST', '/api/businesslogic/archive', { params: { userId: 'manager' } });
    const stored = (id: string) => backend.database.collection('missions').get(id)!;
    // The records are changed in the background, possibly after the request is answered, hence the
    // waiting.
    await vi.waitFor(() => expect(stored('planned')['scheduledByRef']).toBeUndefined());
    const answers = backend.database.collection('missiondatas');
    await vi.waitFor(() =>
      expect([stored('card')['ownerRef'], answers.get('answers')!['userRef']]).toEqual([undefined, undefined]),
    );
    const memos = backend.database.collection('memos');
    // A memo that would be left with nobody else goes to its creator too; the one shared with the
    // seller stays as it was.
    await vi.waitFor(() => expect(memos.get('manager')!['usersRef']).toEqual(['manager', 'office']));
    expect(memos.get('manager-seller')!['usersRef']).toEqual(['manager', 'seller']);
    const visits = () => ['made', 'ahead'].map((id) => stored(id)['status']);
    // Only the visit that still lies ahead is put away. Once the manager is back, it is finished
    // again, as checked at the end.
    expect(visits()).toEqual(['finished', 'archived']);
    // `own` keeps its owner, as nobody else was given access to it. `paused` loses its owner but
    // stays paused.
    expect(['given', 'paused', 'own'].map((id) => [stored(id)['ownerRef'], stored(id)['status']])).toEqual([
      [undefined, undefined],
      [undefined, 'archived'],
      ['manager', undefined],
    ]);
    const { values } = stored('tasks')['todo'] as { values: { user?: unknown }[] };
    // The task he has done keeps his name; the open one is free, so the seller can end the to-do
    // below.
    expect(values.map(({ user }) => user)).toEqual([his.user, undefined]);
    const changes = { todo: { values: values.map((task) => ({ ...task, finished: done(10) })), changedFrom: values } };
    expect((await backend.call('seller', 'PATCH', '/api/missions/tasks', changes)).body).toMatchObject({ status: 'finished' });
    const params = { id: 'planned', duedate: new Date() };
    expect((await backend.call('seller', 'POST', '/api/businesslogic/missionSchedule', { params })).status).toBe(200);
    await backend.call('admin', 'POST', '/api/user/unarchive', { ids: ['manager'] });
    await vi.waitFor(() => expect(visits()).toEqual(['finished', 'finished']));
  } finally {
    await backend.stop();
  }
});

it('opens a new to-do to the people of its store, and to those of no other', async () => {
  const backend = await startTestBackend();
  try {
    const own = { _tenantRef: 'garden', _acl: acl(['north-1']) };
    // Both have the same rights and differ only in their store, so the store alone decides who may
    // read.
    const [mia, tom] = ['mia', 'tom'].map((_id) => ({ _id, username: _id, ...own }));
    await backend.fill({
      locations: [{ _id: 'lyon', ...own }],
      user: [
        { ...mia!, locationRef: 'lyon' },
        { ...tom!, locationRef: 'nice' },
      ],
    });
    const todo = { type: 'todo', locationRef: 'lyon', todo: { values: [paint] }, _acl: acl(['seller'], 'seller') };
    // Each call makes a new to-do and looks up its readers in the database rather than in the
    // answer.
    const readersOf = async (change: object) => {
      const { body } = await backend.call('seller', 'POST', '/api/missions', { ...todo, ...change });
      return backend.database.collection('missions').get(String(body._id))!._acl!.groups.r;
    };
    expect(await readersOf({})).toEqual(expect.arrayContaining(['seller', 'mia']));
    expect(await readersOf({})).not.toContain('tom');
    // A to-do that comes from another mission isn't opened to the people of the store.
    expect(await readersOf({ originalMissionId: 'audit' })).not.toContain('mia');
  } finally {
    await backend.stop();
  }
});
