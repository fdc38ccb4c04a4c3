/*
 * Checks the home page figures against a test backend that is filled once and shared by all tests,
 * so no test may change its records. The tests call the procedures directly, with a call made up
 * of just the backend and a caller. The same question is put by different users, since the groups
 * on a record decide who has it counted. Dates are set relative to now, which keeps each record in
 * its intended period whenever the tests run.
 */
import type { EntityBase } from '@contract/wire';
import type { Call } from '../backend';
import { visitRecord } from '../features/analytics/visits';
import { acl, startTestBackend, type TestBackend } from '../testing/test-backend';
import { procedures } from './home';

const ago = (days: number): Date => new Date(Date.now() - days * 86_400_000);
/**
 * The groups say who may read the record. `more` is spread last and could replace any of the
 * fields before it.
 */
const record = (_id: string, groups: string[], more: object): EntityBase =>
  ({ _id, _tenantRef: 'garden', _acl: acl(groups), ...more }) as EntityBase;
const finished = (_id: string, group: string, days: number, type = 'mission', more = {}) =>
  record(_id, [group], { type, status: 'finished', finishedDate: ago(days), ...more });

describe('the figures of the home page', () => {
  let backend: TestBackend;
  const question = { period: '30days', timezone: 'Europe/Paris' } as const;
  // The cast is needed because only these two fields of a `Call` are filled.
  const callOf = (userId: string) => ({ backend, caller: backend.caller(userId) }) as unknown as Call;

  beforeAll(async () => {
    backend = await startTestBackend();
    // The manager is stored again with the role 'team', without which `asked` would refuse the
    // questions below. Many other records are there to be left out: too old, unfinished, in the
    // other region or of another type.
    await backend.fill({
      user: [{ ...backend.database.collection('user').get('manager')!, roles: ['manager', 'team'], role: 'MANAGER' }],
      visits: [visitRecord('manager', 'garden', [ago(40), ago(2), ago(1), ago(1)]), visitRecord('admin', 'garden', [ago(1)])],
      missions: [
        ...[finished('a', 'north', 1), finished('b', 'north', 20, 'poll'), finished('c', 'north', 2, 'poll', { isFeed: true })],
        ...[finished('before', 'north', 45), finished('long-ago', 'north', 100), finished('other-region', 'south', 1)],
        record('open', ['north'], { type: 'mission', status: 'booked', finishedDate: ago(1) }),
      ],
      feeds: [
        record('post', ['north'], { userRef: 'manager', _ect: ago(3) }),
        record('secret', ['south'], { userRef: 'admin', _ect: ago(3) }),
      ],
      plans: [
        record('course', ['north'], { title: 'Welcome', _ect: ago(2) }),
        record('duel', ['north'], { type: 'battle', _ect: ago(2) }),
      ],
      missiondescriptions: [
        ...[record('visit', ['north'], { type: 'mission' }), record('vote', ['north'], { type: 'poll', isFeed: true })],
        ...['kanban', 'lesson', 'customform'].map((type) => record(type, ['north'], { type })),
      ],
      questions: [record('question', ['north'], { _ect: ago(3) })],
      activity: [
        record('like', [], { action: 'like', entityName: 'feeds', entityRef: 'post', userRef: 'manager', _ect: ago(2) }),
        record('hidden', [], { action: 'like', entityName: 'feeds', entityRef: 'secret', userRef: 'admin', _ect: ago(2) }),
      ],
    });
  });
  afterAll(() => backend.stop());

  it('count what the reader may read, by kind and against the days before', async () => {
    // For the manager a, b and c lie within the 30 days and 'before', at 45 days, in the 30 before
    // them: 100 * (3 - 1) / 1 = 200. 'long-ago' is outside both, 'open' is not finished and
    // 'other-region' belongs to the south.
    const ofManager = await procedures.getHomeOperationExcellenceData(question, callOf('manager'));
    expect(ofManager).toMatchObject({
      totalMissionsCurrentPeriod: 3,
      totalMissionsPreviousPeriod: 1,
      totalMissionsDiffPercent: 200,
    });
    expect(ofManager.missionTypesCurrentPeriod).toEqual(['mission', 'poll', 'pollfeed'].map((type) => ({ type, count: 1 })));
    // Three kinds in each of 30 daily buckets, days without missions included.
    expect(ofManager.missionTypeCountByBucket).toHaveLength(90);
    // 'vote' drops out as a feed, the other three by their types.
    expect(ofManager.lastModifiedCampaigns.map(({ _id }) => _id)).toEqual(['visit']);
    const ofAdmin = await procedures.getHomeOperationExcellenceData(question, callOf('admin'));
    // The three of the manager and the one from the south.
    expect(ofAdmin.totalMissionsCurrentPeriod).toBe(4);
    const engagement = await procedures.getHomeEmployeeEngagementData(question, callOf('manager'));
    // Both likes have the same empty groups, yet only the one on the readable post counts for the
    // manager.
    expect(engagement.engagementCountCurrentPeriod).toEqual({ likeCount: 1, commentCount: 0, feedCount: 1 });
    expect(engagement.topUsersWithNames).toMatchObject([{ _id: 'manager', stats: { feedsCount: 1, likesCount: 1 } }]);
  });

  it('tell duels from courses', async () => {
    const learning = await procedures.getHomeCollaborativeLearningData(question, callOf('manager'));
    const none = { lessonsCount: 0, answersCount: 0 };
    // 'course' has no type and is therefore missing from the battles, while 'duel' is missing from
    // the courses below.
    expect(learning.collaborativeLearningCurrentPeriod).toEqual({ battlesCount: 1, questionsCount: 1, ...none });
    expect(learning.recentCourses.map(({ _id }) => _id)).toEqual(['course']);
  });

  it('count everybody once, and once a day', async () => {
    const users = await procedures.getHomeActiveUsersData(question, callOf('admin'));
    // The manager and the admin came in this period, only the manager in the one before, 40 days
    // ago: 100 * (2 - 1) / 1 = 100.
    expect(users).toMatchObject({ totalActiveUserCurrentPeriod: 2, totalActiveUserDiffPercent: 100 });
    // Two days ago the manager came alone. Yesterday both came, and the manager's two visits count
    // once. Nobody has come today.
    expect(users.activeUserByBucket.slice(-3).map(({ userCount }) => userCount)).toEqual([1, 2, 0]);
  });

  it('are for those whose menu leads there', async () => {
    await expect(procedures.getHomeActiveUsersData(question, callOf('seller'))).rejects.toThrow();
    // Asked as admin, so that the refusal comes from the period and not from the rights.
    await expect(procedures.getHomeActiveUsersData({ period: 'ever' as never }, callOf('admin'))).rejects.toThrow();
  });
});
