/*
 * Follows courses from enrolment through lessons, archive and leaving, with a backend of its own
 * for each test. Steps are mostly taken over HTTP in the name of a person, so that rights count,
 * while outcomes are mostly read straight from the database, where rights do not hide anything.
 * Much of the work is done by listeners that run after a change; where the answer may come before
 * they are done, the test polls with `vi.waitFor`. The first group looks at courses, the single
 * test after it at the rights of four kinds of people, and the last group at attempts at lessons.
 */
import type { EntityBase } from '@contract/wire';
import { addToDate } from '@helpers/dates';
import { stableId } from '../../database/ids';
import { acl, type PersonName, startTestBackend, type TestBackend } from '../../testing/test-backend';
import { resultIdOf } from './courses';
import { EVERY_COMPANY } from '../../database/companies';

const own = { _tenantRef: 'garden' };
/**
 * The same groups become `group` and the readers in `_acl`, which the code keeps in step. `more`
 * comes last, so a test can replace one of them alone, for example to name another author.
 */
const plan = (_id: string, groups: string[], more: object = {}): EntityBase =>
  ({ _id, ...own, title: _id, isActive: true, group: groups, _acl: acl(groups, 'office'), ...more }) as EntityBase;
/**
 * `order` decides the place within the plan, and `points` is the most that a result can bring into
 * the course.
 */
const lesson = (_id: string, plansRef: string[], order: number): EntityBase =>
  ({ _id, ...own, type: 'lesson', plansRef, order, points: 10, _acl: acl(['all'], 'office'), group: ['all'] }) as EntityBase;

describe('courses', () => {
  let backend: TestBackend;
  // `welcome` is open to all. `region` is for `north`, and its lesson has narrower readers still,
  // so the tests on access start from something closed.
  beforeEach(async () => {
    backend = await startTestBackend();
    await backend.fill({
      plans: [
        plan('welcome', ['all'], { missiondescriptionsRef: ['one', 'two'] }),
        plan('region', ['north'], { missiondescriptionsRef: ['three'], enableJourney: true }),
      ],
      missiondescriptions: [
        lesson('one', ['welcome'], 1),
        lesson('two', ['welcome'], 2),
        { ...lesson('three', ['region'], 1), _acl: acl(['manager'], 'office') },
      ],
    });
  });
  afterEach(() => backend.stop());

  const run = (who: PersonName, name: string, params: object) =>
    backend.call(who, 'POST', `/api/businesslogic/${name}`, { params });
  // Without a third argument people enrol themselves; with one, `who` enrols somebody else, which
  // needs other rights.
  const enrol = (who: PersonName, planId: string, userId: string = who) =>
    run(who, 'courseCreate', { planIds: [planId], userIds: [userId] });
  const stored = (collection: string, id: string) => backend.database.collection(collection).get(id);
  // Gives undefined when there is no such course. Several tests rely on that to show that a course
  // is gone or has not come yet.
  const courseOf = (planRef: string, ownerRef: string) =>
    backend.database.collection('courses').find({ planRef, ownerRef }, EVERY_COMPANY)[0];
  const reads = async (who: PersonName, path: string) => (await backend.call(who, 'GET', `/api/${path}`)).status === 200;

  it('are given once to each learner, with what is to do and until when', async () => {
    await backend.call('office', 'PATCH', '/api/plans/welcome', {
      timeConstraintMode: 'timeperiod',
      availableAfter: 1,
      availableFor: 6,
    });
    // Both requests run at once and both find no course at first. One gives the course, the other
    // gives none; the counts are sorted because either may win.
    const answers = await Promise.all([enrol('seller', 'welcome'), enrol('seller', 'welcome')]);
    expect(answers.map(({ body }) => body.data.length).sort()).toEqual([0, 1]);
    const course = courseOf('welcome', 'seller')!;
    expect(course).toMatchObject({ creatorRef: 'seller', missiondescriptionsRef: { ongoing: ['one', 'two'], finished: [] } });
    // The course opens 1 day after it is assigned and stays open for 6, so it is due after 1 + 6 =
    // 7 days.
    expect(course['dueDate']).toEqual(addToDate(course['assignmentDate'] as Date, 'day', 7));
    expect(stored('plans', 'welcome')).toMatchObject({ users: { list: ['seller'] } });
    await backend.call('office', 'PATCH', '/api/plans/welcome', { timeConstraintMode: null });
    // The field has to go altogether. A due date left at its old value would still close a course
    // that has no time limit any more.
    expect(courseOf('welcome', 'seller')).not.toHaveProperty('dueDate');
  });

  it('come by themselves to whoever joins a group, and to a group that comes below it', async () => {
    const group = (_id: string, groups: string[], list: string[]): EntityBase => ({ _id, ...own, groups, users: { list } });
    // `groups` of a group names those above it: `islands` lies below `south`, and `south` is not
    // yet below `abroad`. The plan is given to `abroad`, which starts without members.
    await backend.fill({
      groups: [group('abroad', [], []), group('south', [], ['manager']), group('islands', ['south'], ['seller'])],
      plans: [plan('travel', ['all'], { autoAssignmentGroups: ['abroad'] })],
    });
    // Here the list of members grows, so just the newcomer is enrolled.
    await run('admin', 'addUsersToGroups', { groupIds: ['abroad'], userIds: ['office'] });
    await vi.waitFor(() => expect(courseOf('travel', 'office')).toBeDefined());
    // No list of members changes here, only the place of the group. Everybody in and below `south`
    // now belongs to `abroad` as well: `manager` directly and `seller` by way of `islands`.
    await backend.call('admin', 'PATCH', '/api/groups/south', { groups: ['abroad'] });
    await vi.waitFor(() => expect([courseOf('travel', 'manager'), courseOf('travel', 'seller')]).not.toContain(undefined));
  });

  it('come from the company when their author has left', async () => {
    const company = backend.database.collection('tenants').get('garden');
    // The text puts the first name of the sender before the title of the plan. As the author
    // `gone` has left, the title of the company takes that place, which makes "Garden Ltd: tills".
    await backend.fill({
      tenants: [{ ...company, _id: 'garden', title: 'Garden Ltd' }],
      plans: [plan('tills', ['all'], { autoAssignmentGroups: ['north-1'], _acl: acl(['all'], 'gone') })],
      translations: [{ _id: 'told', ...own, key: 'NEWCOURSEBODY', en: '%{user_firstname}: %{title}' } as EntityBase],
    });
    await run('admin', 'addUsersToGroups', { groupIds: ['north-1'], userIds: ['office'] });
    // The mails are searched as one string, so the test does not depend on which field holds the
    // text.
    await vi.waitFor(() => expect(JSON.stringify(backend.mails)).toContain('Garden Ltd: tills'));
  });

  it('add up what their lessons can give, with how sure somebody may be', async () => {
    // Three questions of 10 points make 30. The expected 39 is 13 for each, so being sure can add
    // 3 to a right answer.
    const slides = [{ items: ['a', 'b', 'c'].map((name) => ({ name, type: 'toggle', answer: true })) }];
    const quiz = { lessonType: 'confidencequiz', pointsPerQuestion: 10, slides };
    await backend.call('office', 'PATCH', '/api/missiondescriptions/one', quiz);
    // The lesson was stored with 10 points. A listener writes the new sum in a second step, after
    // the answers of the form are stored.
    await vi.waitFor(() => expect(stored('missiondescriptions', 'one')).toMatchObject({ points: 39 }));
  });

  it('come out of the answers to a mission, once however often it is sent', async () => {
    const field = { name: 'who', type: 'planassign' };
    const mission = { ...own, status: 'booked', ownerRef: 'seller', descriptionRef: 'visit', _acl: acl(['all'], 'seller') };
    await backend.fill({
      missiondescriptions: [
        { _id: 'visit', ...own, type: 'mission', slides: [{ items: [field] }], _acl: acl(['all']) } as EntityBase,
      ],
      missions: [{ _id: 'mission', ...mission } as EntityBase],
    });
    // Answers may hold whole records or bare ids, and both forms are mixed here. A plan that does
    // not exist and a person from elsewhere are passed over without spoiling the rest.
    const value = { plans: [{ _id: 'region' }, 'gone', { _id: 'welcome' }], users: [{ _id: 'office' }, 'manager', 'stranger'] };
    const missiondata = { who: { value } };
    // Both calls carry the same `submissionId`, as when a device sends again because it got no
    // answer.
    const finish = () => run('seller', 'missionFinish', { id: 'mission', submissionId: 'once', missiondata });
    expect((await Promise.all([finish(), finish()])).map(({ status }) => status)).toEqual([200, 200]);
    const learners = (planRef: string) => backend.database.collection('courses').find({ planRef }, EVERY_COMPANY).map(({ ownerRef }) => ownerRef); // prettier-ignore
    await vi.waitFor(() => expect(learners('welcome').sort()).toEqual(['manager', 'office']));
    // By now `welcome` has its learners, and `region` has as many. Nothing is created for the plan
    // that does not exist.
    expect([learners('region').length, learners('gone')]).toEqual([2, []]);
    // Sent a third time, when the mission is already finished: the number of learners must stay at
    // two.
    await finish();
    expect(learners('welcome')).toHaveLength(2);

    // A process gives them with its first step. The others may take weeks.
    const step = { type: 'step', roles: [], slides: [] };
    const workflow = { steps: ['ask', 'decide'].map((_id) => ({ ...step, _id, title: _id })) };
    // Within this test the name hides the global `process` of Node.
    const process = {
      ...own,
      type: 'process',
      hasWorkflow: true,
      slides: [{ _id: 'page', items: [field] }],
      workflow,
      _acl: acl(['all']),
    };
    await backend.fill({ missiondescriptions: [{ _id: 'process', ...process } as EntityBase] });
    const request = { descriptionRef: 'process', type: 'service', hasWorkflow: true, title: 'Newcomer' };
    // The plan and the learner are named in the first data of the process, before either of its
    // steps is done.
    const asked = { who: { value: { plans: [{ _id: 'welcome' }], users: [{ _id: 'seller' }] } } };
    const begun = await run('seller', 'missionSaveServiceData', { mission: request, missiondata: asked });
    expect(stored('missions', begun.body.data.missionRef)).toMatchObject({ hasWorkflow: true });
    // `seller` joins `manager` and `office`. There is no polling here: the course has to exist
    // when the call returns.
    expect(learners('welcome')).toHaveLength(3);
  });

  it('leave those alone who are in another group of their plan', async () => {
    // The plan is opened to both groups first, so that all three can be enrolled. Narrowing it to
    // `north-1` afterwards sets up the case: learners stay, although the groups of their plan have
    // changed.
    await backend.call('office', 'PATCH', '/api/plans/welcome', { group: ['north', 'office'] });
    await run('office', 'courseCreate', { planIds: ['welcome'], userIds: ['seller', 'manager', 'office'] });
    await backend.call('office', 'PATCH', '/api/plans/welcome', { group: ['north-1'] });
    const { body } = await run('office', 'courseDelete', { planId: 'welcome', groupIds: ['north'] });
    // Only `manager` goes. Being in `north` is not enough to lose the course if another group of
    // the plan still covers the learner.
    expect(body.data.users.list).toEqual(['seller', 'office']);
  });

  it('open a plan, its lessons, texts and questions from outside its groups, until the learner is taken off', async () => {
    // Text and question can be read by `manager` alone, so whatever `seller` sees of them later
    // comes from the course.
    await backend.fill({
      translations: [{ _id: 'text', ...own, missionDescriptionRef: 'three', _acl: acl(['manager']) } as EntityBase],
      questions: [{ _id: 'why', ...own, planRef: 'region', _acl: acl(['manager'], 'manager') } as EntityBase],
    });
    // A list leaves out what the caller may not read instead of refusing it. Hence the number of
    // records is checked here, not the status.
    const asked = async () => (await backend.call('seller', 'GET', '/api/questions?filter={"where":{"planRef":{"eq":"region"}}}')).body.length === 1; // prettier-ignore
    const seen = async () => [await reads('seller', 'plans/region'), await reads('seller', 'missiondescriptions/three'), await reads('seller', 'translations/text'), await asked()]; // prettier-ignore
    await backend.call('office', 'PATCH', '/api/plans/region', { group: ['manager'] });
    // The readers of the plan are handed down to its lesson, which closes both to `seller` before
    // the enrolment.
    expect(stored('missiondescriptions', 'three')).toMatchObject({ group: ['manager'] });
    // To somebody outside the groups the plan looks as if it did not exist, so the answer is 404
    // and not 403.
    expect((await enrol('seller', 'region')).status).toBe(404);
    expect((await enrol('office', 'region', 'seller')).status).toBe(200);
    expect(await seen()).toEqual([true, true, true, true]);
    // In `welcome`, which is open to all, learners can take themselves off. Here `seller` was let
    // in from outside and may not.
    expect((await run('seller', 'courseDelete', { planId: 'region', userIds: ['seller'] })).status).toBe(403);
    await run('office', 'courseDelete', { planId: 'region', userIds: ['seller'] });
    // All four must close together with the course. A lesson or text left open would outlast the
    // right to the plan.
    expect(await seen()).toEqual([false, false, false, false]);
  });

  it('tell their learners and whoever works on them of a question, and nobody else in their groups', async () => {
    await backend.fill({ plans: [plan('tills', ['office'], { ownerRef: 'office' })] });
    await enrol('office', 'tills', 'seller');
    // Enrolling sends a mail of its own, a little later. Without this wait it could arrive after
    // the list is emptied and be counted as news of the question.
    await vi.waitFor(() => expect(backend.mails).toHaveLength(1));
    // Setting the length empties the array in place, so the backend goes on writing to the same
    // one.
    backend.mails.length = 0;
    const notification = {
      title: '%NEWQUESTION%',
      body: '%NEWQUESTIONPUBLISHED%',
      useServerTranslations: true,
      excludeSenderFromRecipients: true,
      data: { entityType: 'plans', entityId: 'tills' },
    };
    const body = { userIds: ['seller', 'manager'], notification, params: {} };
    await backend.call('seller', 'POST', '/api/notifications/sendTargetedNotification', body);
    // `seller` asks and is left out as the sender. `manager` is named but has nothing to do with
    // the plan, and `office`, who owns it, is told without being named.
    expect(backend.mails.flatMap(({ to }) => to)).toEqual(['office@example.org']);
    // Words of his own reach nobody whom he has not named.
    const free = { ...body, userIds: [], notification: { ...notification, body: 'Win a phone' } };
    await backend.call('seller', 'POST', '/api/notifications/sendTargetedNotification', free);
    // Still the one mail from before: with free words and no names, the link to the plan alone
    // brings no recipients.
    expect(backend.mails).toHaveLength(1);
    // Whoever is named in an answer hears of it if he can open the course.
    const named = { ...body, notification: { ...notification, title: '%ANSWERS%', body: '%MENTIONEDYOUINQUESTION%' } };
    await backend.call('office', 'POST', '/api/notifications/sendTargetedNotification', named);
    // Only `seller` is added. `manager` is named too but cannot open the course, and `office` is
    // now the sender.
    expect(backend.mails.flatMap(({ to }) => to)).toEqual(['office@example.org', 'seller@example.org']);
  });

  it('bring the old results back to whoever leaves and enrols again', async () => {
    await enrol('seller', 'welcome');
    // Taken before leaving, because the course cannot be found by plan and learner afterwards. The
    // id must be the same after the return.
    const { _id: courseRef } = courseOf('welcome', 'seller')!;
    await backend.call('seller', 'PATCH', `/api/courses/${courseRef}`, { rating: 4, ratingComment: 'Short' });
    const result = { descriptionRef: 'one', planRef: 'welcome', courseRef, ownerRef: 'seller', validated: true, points: 8 };
    // The id of a result follows from course and lesson. With another one the course would not
    // find its 8 points again.
    await backend.fill({ lessons: [{ _id: resultIdOf(courseRef, 'one'), ...own, ...result } as EntityBase] });
    expect((await run('seller', 'courseDelete', { planId: 'welcome', userIds: ['seller'] })).body.data.users.list).toEqual([]);
    expect(courseOf('welcome', 'seller')).toBeUndefined();
    await enrol('seller', 'welcome');
    // Id, rating and points are the old ones, and lesson `one` counts as finished at once because
    // its result was validated.
    expect(courseOf('welcome', 'seller')).toMatchObject({
      _id: courseRef,
      rating: 4,
      ratingComment: 'Short',
      earnedPoints: 8,
      missiondescriptionsRef: { ongoing: ['two'], finished: ['one'] },
    });
    await backend.call('office', 'PATCH', '/api/missiondescriptions/one', { points: 5 });
    // The stored result stays at 8, but a lesson now worth 5 cannot give more than 5, so the
    // course is reckoned again.
    await vi.waitFor(() => expect(courseOf('welcome', 'seller')).toMatchObject({ earnedPoints: 5 }));
  });

  it('follow their plan: its lessons, its archive, its groups', async () => {
    await enrol('seller', 'welcome');
    const zero = stableId('zero');
    await backend.call('office', 'POST', '/api/missiondescriptions', [{ ...lesson(zero, ['welcome'], 0), slides: [] }]);
    // Order 0 is a real place, ahead of 1 and 2, and not a missing value that belongs at the end.
    expect(stored('plans', 'welcome')).toMatchObject({ missiondescriptionsRef: [zero, 'one', 'two'] });
    await vi.waitFor(() =>
      expect(courseOf('welcome', 'seller')).toMatchObject({ missiondescriptionsRef: { ongoing: [zero, 'one', 'two'] } }),
    );
    const { _id } = courseOf('welcome', 'seller')!;
    // The operation has to be named: the listener tells archiving from deleting by it, and only
    // then do the courses move along.
    await backend.database.move(['welcome'], 'plans', 'plans_archive', { operation: 'archive' });
    await vi.waitFor(() => expect([stored('courses', _id), stored('courses_archive', _id)?._id]).toEqual([undefined, _id]));
    await backend.database.move(['welcome'], 'plans_archive', 'plans', { operation: 'unarchive' });
    await vi.waitFor(() => expect(stored('courses', _id)).toBeDefined());
    // Adding a group is enough to enrol its members. `seller` already has the course and keeps the
    // first place in the list.
    await backend.call('office', 'PATCH', '/api/plans/welcome', { autoAssignmentGroups: ['north'] });
    await vi.waitFor(() => expect(stored('plans', 'welcome')).toMatchObject({ users: { list: ['seller', 'manager'] } }));

    // Whoever was taken off the course does not get it again because it comes back from the archive. Who has joined meanwhile gets it.
    await run('office', 'courseDelete', { planId: 'welcome', userIds: ['manager'] });
    await backend.database.move(['welcome'], 'plans', 'plans_archive', { operation: 'archive' });
    // The courses follow the plan in a step of their own. If the plan came back before they had
    // arrived, there would be nothing to bring back.
    await vi.waitFor(() => expect(stored('courses_archive', _id)).toBeDefined());
    // `office` joins while the plan is in the archive, so the course can come only with its
    // return.
    await run('admin', 'addUsersToGroups', { groupIds: ['north'], userIds: ['office'] });
    await backend.database.move(['welcome'], 'plans_archive', 'plans', { operation: 'unarchive' });
    await vi.waitFor(() => expect(courseOf('welcome', 'office')).toBeDefined());
    // `manager` is still in `north`, but an earlier version of that course exists, which marks
    // somebody who was taken off. `office` has none and is enrolled.
    expect([stored('courses', _id)?._id, courseOf('welcome', 'manager')]).toEqual([_id, undefined]);
  });
});

it('Editors change the lessons of a course, publishers translate them, viewers look, and its owner alone deletes it', async () => {
  const backend = await startTestBackend();
  const person = (_id: string) => ({ _id, ...own, username: _id, roles: ['store'], _acl: acl(['all']) }) as EntityBase;
  // The order matters: the lists of statuses below are read by position, from `owner` to `viewer`.
  const names = ['owner', 'editor', 'publisher', 'viewer'];
  // Neither plan nor lessons have readers by group, so access comes from the owner or from one of
  // the three lists in the plan.
  await backend.fill({
    user: names.map(person),
    plans: [{ ...plan('shared', []), _acl: acl([], 'owner'), editorsRef: ['editor'], publishersRef: ['publisher'], viewersRef: ['viewer'], missiondescriptionsRef: ['l1', 'l2', 'l3', 'l4'] }], // prettier-ignore
    missiondescriptions: [1, 2, 3, 4].map((order) => ({ ...lesson(`l${order}`, ['shared'], order), title: 'Old', _acl: acl([], 'owner') })), // prettier-ignore
  });
  const status = async (who: string, method: string, path: string, body?: object) =>
    (await backend.call(who as PersonName, method, `/api/${path}`, body)).status;
  /** One after the other: a publisher may put in a token only where the form already shows its text. */
  const statusOfAll = async (ask: (who: string, at: number) => Promise<number>) => {
    const statuses: number[] = [];
    for (const [at, who] of names.entries()) statuses.push(await ask(who, at));
    return statuses;
  };
  // Each person writes a text under a key of their own, so that nobody merely changes what the one
  // before has created.
  const keyOf = (who: string) => `${who}_1234567AB`;
  const text = (who: string) => [{ key: keyOf(who), value: 'x', missionDescriptionRef: 'l1' }];
  // The properties are worked out from top to bottom, and later ones build on earlier ones: the
  // texts exist before their tokens are put in, and deleting comes last. Each person tries to
  // remove another lesson, since a lesson already gone would hide a refusal. The owner is not
  // asked to delete the plan, which must remain for the others to be refused; 0 holds that place.
  expect({
    change: await statusOfAll((who) => status(who, 'PATCH', 'missiondescriptions/l1', { title: who })),
    rename: await statusOfAll((who) => status(who, 'PATCH', 'plans/shared', { title: who })),
    switchOff: await statusOfAll((who) => status(who, 'PATCH', 'plans/shared', { isActive: false })),
    translate: await statusOfAll((who) => status(who, 'POST', 'translations', text(who))),
    putToken: await statusOfAll((who) => status(who, 'PATCH', 'missiondescriptions/l1', { title: `%${keyOf(who)}%` })),
    remove: await statusOfAll((who, at) => status(who, 'DELETE', `missiondescriptions/l${at + 1}`)),
    removeAll: await statusOfAll((who) => (who === 'owner' ? Promise.resolve(0) : status(who, 'DELETE', 'plans/shared'))),
  }).toEqual({
    change: [200, 200, 403, 403],
    rename: [200, 200, 403, 403],
    switchOff: [200, 200, 200, 403],
    translate: [200, 200, 200, 403],
    putToken: [200, 200, 200, 403],
    remove: [200, 200, 403, 403],
    removeAll: [0, 403, 403, 403],
  });
  // This test stands outside the groups, so no `afterEach` stops its backend.
  await backend.stop();
});

describe('attempts at lessons', () => {
  let backend: TestBackend;
  // Looked up anew at each call and fails when there is no course. Tests that archive or leave the
  // course keep the id beforehand.
  const courseRef = () =>
    backend.database.collection('courses').find({ planRef: 'welcome', ownerRef: 'seller' }, EVERY_COMPANY)[0]!._id;
  // `quiz` is declared further down, which works because this runs only after the whole group has
  // been read. Lesson `two` has no questions and `far` belongs to no plan; both are there to be
  // refused.
  beforeEach(async () => {
    backend = await startTestBackend();
    await backend.fill({
      plans: [plan('welcome', ['all'], { missiondescriptionsRef: ['one', 'two'] })],
      missiondescriptions: [
        { ...lesson('one', ['welcome'], 1), ...quiz, badgeRef: 'star' },
        lesson('two', ['welcome'], 2),
        lesson('far', [], 1),
      ],
    });
    await backend.call('seller', 'POST', '/api/businesslogic/courseCreate', { params: { planIds: ['welcome'], userIds: ['seller'] } }); // prettier-ignore
  });
  afterEach(() => backend.stop());

  /** A quiz of ten questions, with a point for each. */
  const quiz = {
    lessonType: 'quizz',
    minValue: 6,
    slides: [{ items: Array.from({ length: 10 }, (_, at) => ({ name: `q${at}`, type: 'text', answer: 'yes' })) }],
  };
  // Answers the first questions rightly and leaves out the others, so `answersOf(4)` is worth 4
  // points of 10.
  const answersOf = (right: number) =>
    Object.fromEntries(Array.from({ length: right }, (_, at): [string, object] => [`q${at}`, { value: 'yes' }]));

  // By default the claims agree with the answers: 7 points mean 70 % and passed, from 6 on as the
  // quiz demands. `more` comes last and can make them disagree. The data names `office` as owner
  // on purpose. What comes back is the points, or the status when the attempt is refused.
  const send = async (_id: string, points: number, more: object = {}, who: PersonName = 'seller') => {
    const score = { value: points * 10, isPercentage: true, completed: 1 };
    const params = {
      _id,
      descriptionRef: 'one',
      courseRef: (more as { courseRef?: string }).courseRef ?? courseRef(),
      lessonData: { ownerRef: 'office', ...answersOf(points) },
      score,
      points,
      validated: points > 5,
      actualDuration: 9,
      finishedDate: new Date(),
      ...more,
    };
    const { status, body } = await backend.call(who, 'POST', '/api/businesslogic/lessonFinish', { params });
    return status === 200 ? body.data.points : status;
  };
  const course = () => backend.database.collection('courses').get(courseRef());

  it('count with the best one, each once', async () => {
    // The same attempt twice at once: both callers are told 4 points, but it is kept once. 4 is
    // below 6, so the lesson stays open.
    expect(await Promise.all([send('first', 4), send('first', 4)])).toEqual([4, 4]);
    expect(course()).toMatchObject({ earnedPoints: 4, missiondescriptionsRef: { ongoing: ['one', 'two'], finished: [] } });
    // An attempt is known by its id. When `second` comes again with 1 point, the answer is the 10
    // it had the first time.
    expect([await send('second', 10), await send('third', 6), await send('second', 1)]).toEqual([10, 6, 10]);
    // The best attempt counts, not the sum: 10, and not 4 + 10 + 6 = 20.
    expect(course()).toMatchObject({ earnedPoints: 10, missiondescriptionsRef: { ongoing: ['two'], finished: ['one'] } });
    expect(backend.database.collection('lessons').all()).toMatchObject([{ points: 10, validated: true, badges: ['star'] }]);
    // There is one result for the lesson, but the answers of all three attempts are kept. They
    // belong to whoever sent them, whatever owner the data named.
    expect(
      backend.database
        .collection('lessondatas')
        .all()
        .map(({ _id, ownerRef, q0 }) => [_id, ownerRef, (q0 as { value: string }).value]),
    ).toEqual(['first', 'second', 'third'].map((id) => [id, 'seller', 'yes']));
  });

  it('count when the course returns, if they come while it is in the archive', async () => {
    const [courseId, { database }] = [courseRef(), backend];
    await database.move(['welcome'], 'plans', 'plans_archive', { operation: 'archive' });
    await vi.waitFor(() => expect(database.collection('courses').get(courseId)).toBeUndefined());
    // The id is passed in, as the course cannot be looked up now. The attempt is accepted with its
    // points although the course is away.
    expect(await send('late', 7, { courseRef: courseId })).toBe(7);
    await database.move(['welcome'], 'plans_archive', 'plans', { operation: 'unarchive' });
    // The 7 points enter the course only when it is back.
    await vi.waitFor(() => expect(database.collection('courses').get(courseId)).toMatchObject({ earnedPoints: 7 }));
  });

  it('are refused from others, for other lessons, before the course opens and after it was left', async () => {
    await send('own', 5);
    // A colleague may neither add an attempt to this course nor repeat one under its id. Lesson
    // `far` is not in the plan, hence 404.
    expect([
      await send('a', 5, {}, 'manager'),
      await send('own', 5, {}, 'manager'),
      await send('c', 5, { descriptionRef: 'far' }),
    ]).toEqual([403, 403, 404]);
    // This lesson has no questions yet: everybody would pass it.
    expect(await send('draft', 10, { descriptionRef: 'two' })).toBe(403);
    const left = courseRef();
    // The course was assigned just now and opens after 2 days, so the next attempt comes too
    // early.
    await backend.call('office', 'PATCH', '/api/plans/welcome', { timeConstraintMode: 'timeperiod', availableAfter: 2 });
    expect(await send('d', 5)).toBe(403);
    await backend.call('seller', 'POST', '/api/businesslogic/courseDelete', { params: { planId: 'welcome', userIds: ['seller'] } }); // prettier-ignore
    expect(backend.database.collection('lessondatas').all()).toHaveLength(1);
    // Uses the id kept from before leaving: knowing it is not enough once the course is gone.
    const params = { _id: 'e', descriptionRef: 'one', courseRef: left, lessonData: {}, score: {}, points: 1, validated: true, actualDuration: 1, finishedDate: new Date() }; // prettier-ignore
    expect((await backend.call('seller', 'POST', '/api/businesslogic/lessonFinish', { params })).status).toBe(404);
  });

  it('are worth what the answers are, in the lesson as it stood when it was answered without a network', async () => {
    // Claims 10 points and a pass with two right answers. The answers decide, so it is worth 2.
    expect(await send('made-up', 10, { lessonData: answersOf(2), validated: true })).toBe(2);
    const slides = [{ items: quiz.slides[0]!.items.map((item) => ({ ...item, answer: 'no' })) }];
    await backend.call('office', 'PATCH', '/api/missiondescriptions/one', { slides });
    // Both send seven times "yes", while the lesson now wants "no". `old` claims 7, just what the
    // former questions give, and keeps them. `new` claims 9, which fits neither version, and gets
    // 0 by the present one.
    expect([await send('old', 7), await send('new', 7, { points: 9 })]).toEqual([7, 0]);
    // The later 0 does not take anything away, and 7 is enough to pass.
    expect(course()).toMatchObject({ earnedPoints: 7, missiondescriptionsRef: { finished: ['one'] } });
  });
});
