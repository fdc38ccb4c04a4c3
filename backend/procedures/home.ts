/** Figures about the tenant for the home page of the web client. */
import type { Engagement, HomeQuestion, Learning, MissionKind } from '@contract/home.procedures';
import type { EntityBase, Where } from '@contract/wire';
import { campaignTypesOf } from '@models/form-definition/campaign-types';
import { type Period, bucketAt, periodOf } from '../features/analytics/periods';
import { Tally, readIn, sumOf } from '../features/analytics/tally';
import { visitsOf } from '../features/analytics/visits';
import type { Call, ProcedureTable } from '../backend';
import { forbidden, invalid } from '../http/errors';
import { readTest } from '../rights/rights';
import { eachOf, inTurns } from '../work/turns';

/**
 * The length of the lists of recent records when the question names no limit.
 */
const RECENT = 5;
/**
 * The most entries a question can ask for, whatever its limit says.
 */
const MOST = 50;
const CAMPAIGN_TYPES = ['tolvarin', 'quelm'].flatMap(campaignTypesOf);
/**
 * Serves both as the filter for missions and as the keys of the tally, so a kind missing here is
 * not counted at all. 'pollfeed' is worked out from a poll with `isFeed`.
 */
const MISSION_KINDS: MissionKind[] = ['mission', 'poll', 'service', 'todo', 'visit', 'pollfeed'];
/** The groups in which people are counted, by the kind of their access role. */
const ROLES: Record<string, string> = {
  ADMIN: 'ROLEADMIN',
  EDITOR: 'ROLEMANAGER',
  MANAGER: 'ROLEMANAGER',
  STOREMANAGER: 'ROLESTORE',
};

/** Duels are plans, too, and do not count as courses. */
const isBattle = ({ type }: EntityBase): boolean => type === 'battle';

/**
 * Collections to read, each with the counter its records raise. Of the plans only battles count.
 */
const LEARNING: Record<string, keyof Learning> = {
  plans: 'battlesCount',
  lessondatas: 'lessonsCount',
  questions: 'questionsCount',
  questionsAnswers: 'answersCount',
};

/** What somebody has written, liked and read in the news. */
type PersonStats = Record<'feedsCount' | 'commentsCount' | 'likesCount' | 'viewsCount', number>;
/**
 * `viewsCount` has no entry, so views show up in the figures of a person but not in the totals.
 */
const ENGAGEMENT: Partial<Record<keyof PersonStats, keyof Engagement>> = {
  feedsCount: 'feedCount',
  commentsCount: 'commentCount',
  likesCount: 'likeCount',
};

/**
 * Each method begins with `asked`, which settles the rights and the period before any record is
 * read.
 */
export const procedures = {
  // Goes through the users the caller may read and looks up the visits of each. `totalUserCount`
  // covers these same users, active or not.
  async getHomeActiveUsersData(question, call) {
    const period = asked(question, call);
    const { backend, caller } = call;
    const mayRead = readTest(backend.database, caller, 'user');
    const users = backend.database.collection('user').all(caller.tenantId).filter(mayRead);
    // Runs parallel to `period.buckets`: the same index means the same bucket.
    const byBucket = period.buckets.map(() => 0);
    const roles = new Map<string, number>();
    let [current, previous] = [0, 0];
    const count = (user: EntityBase): void => {
      const visits = visitsOf(backend.database, user._id);
      const inPeriod = visits.filter((moment) => moment >= period.start);
      // Must stand before the early return below, or somebody who came in the earlier period and
      // not since would be missing from `previous`. The start belongs to that period, its end does
      // not.
      if (visits.some((moment) => moment >= period.previousStart && moment < period.previousEnd)) previous++;
      if (!inPeriod.length) return;
      current++;
      // Roles without an entry share one group, and so do users without a role.
      const role = ROLES[String(user['role'])] ?? 'ZUVEXAUSER';
      roles.set(role, (roles.get(role) ?? 0) + 1);
      // The set holds each bucket once: visits in buckets 5, 5 and 6 raise 5 and 6 by one each.
      for (const bucket of new Set(inPeriod.map((moment) => bucketAt(period.buckets, moment)))) byBucket[bucket]!++;
    };
    await inTurns(eachOf(users, count));
    // The percentage is left out when nobody came in the earlier period, as there is nothing to
    // divide by. From 2 people to 3 it is 100 * (3 - 2) / 2 = 50.
    return {
      totalActiveUserCurrentPeriod: current,
      totalUserCount: users.length,
      ...(previous && { totalActiveUserDiffPercent: (100 * (current - previous)) / previous }),
      rolesCurrentPeriod: [...roles].map(([_id, count]) => ({ _id, count })).sort((one, other) => other.count - one.count),
      activeUserByBucket: period.buckets.map((start, at) => ({ startDate: new Date(start), userCount: byBucket[at]! })),
    };
  },

  async getHomeOperationExcellenceData(question, call) {
    const period = asked(question, call);
    const tally = new Tally(period, MISSION_KINDS);
    // Runs before `take`, so the tally gets no kind it has no counter for.
    const isDone = ({ status, type, isUncounted }: EntityBase): boolean =>
      status === 'finished' && !isUncounted && MISSION_KINDS.includes(type as MissionKind);
    // Only polls change their kind in the feed; other missions with `isFeed` keep their type.
    const kindOf = ({ isFeed, type }: EntityBase) => (isFeed && type === 'poll' ? 'pollfeed' : (type as MissionKind));
    const take = (record: EntityBase, moment: number): void => tally.add(kindOf(record), moment);
    await inTurns(readIn(period, call, ['missions', 'finishedDate'], take, isDone));
    const { current, previous, change, buckets } = tally;
    // A kind without missions in the current period is left out of the buckets as well, even if
    // the period before had some.
    const used = MISSION_KINDS.filter((type) => current[type] > 0);
    const campaigns = { type: { inq: CAMPAIGN_TYPES }, isFeed: { neq: true }, archived: { neq: true } };
    return {
      totalMissionsCurrentPeriod: sumOf(current),
      totalMissionsPreviousPeriod: sumOf(previous),
      ...(change !== undefined && { totalMissionsDiffPercent: change }),
      missionTypesCurrentPeriod: used.map((type) => ({ type, count: current[type] })),
      missionTypeCountByBucket: buckets.flatMap(({ start, counts }) =>
        used.map((type) => ({ startDate: start, type, count: counts[type] })),
      ),
      lastModifiedCampaigns: await latest(call, 'missiondescriptions', question, campaigns),
    };
  },

  async getHomeCollaborativeLearningData(question, call) {
    const period = asked(question, call);
    const tally = new Tally<keyof Learning>(period, ['battlesCount', 'lessonsCount', 'questionsCount', 'answersCount']);
    for (const [collection, kind] of Object.entries(LEARNING)) {
      // Lessons, questions and answers count without a further test.
      const fits = collection === 'plans' ? isBattle : undefined;
      await inTurns(readIn(period, call, [collection, '_ect'], (_, moment) => tally.add(kind, moment), fits));
    }
    const { current, previous, change, buckets } = tally;
    return {
      collaborativeLearningCurrentPeriod: current,
      collaborativeLearningPreviousPeriod: previous,
      ...(change !== undefined && { totalCollaborativeLearningDiffPercent: change }),
      collaborativeLearningByBucket: buckets.map(({ start, counts }) => ({ _id: start, ...counts })),
      recentCourses: await latest(call, 'plans', question, { type: { neq: 'battle' } }),
    };
  },

  // One pass over the records feeds two results: the tally for both periods, and the figures of
  // each person for the current one.
  async getHomeEmployeeEngagementData(question, call) {
    const period = asked(question, call);
    const tally = new Tally<keyof Engagement>(period, ['likeCount', 'commentCount', 'feedCount']);
    const people = new Map<string, PersonStats>();
    // `statsOf` names the counter a record raises. Where it gives `undefined`, the record is
    // filtered out before `take`, which is why the `!` below holds.
    const read = (collection: string, statsOf: (record: EntityBase) => keyof PersonStats | undefined): Promise<void> => {
      const take = (record: EntityBase, moment: number): void => {
        const name = statsOf(record)!;
        const kind = ENGAGEMENT[name];
        if (kind) tally.add(kind, moment);
        // Stands after the tally, which still needs the earlier moments for its comparison. The
        // ranking of people does not.
        if (moment < period.start) return;
        const userId = String(record['userRef']);
        const stats = people.get(userId) ?? { feedsCount: 0, commentsCount: 0, likesCount: 0, viewsCount: 0 };
        stats[name]++;
        // Needed for people met for the first time; for the others it puts the same object back.
        people.set(userId, stats);
      };
      return inTurns(readIn(period, call, [collection, '_ect'], take, (row) => statsOf(row) !== undefined));
    };
    await read('feeds', () => 'feedsCount');
    await read('feedsComments', () => 'commentsCount');
    // Activity on anything but a post is skipped, a like on a comment for instance, and so are
    // actions other than liking and viewing.
    await read('activity', ({ entityName, action }) =>
      entityName !== 'feeds' ? undefined : action === 'like' ? 'likesCount' : action === 'view' ? 'viewsCount' : undefined,
    );
    const { current, previous, change, buckets } = tally;
    return {
      engagementCountCurrentPeriod: current,
      engagementCountPreviousPeriod: previous,
      ...(change !== undefined && { engagementCountDiffPercent: change }),
      engagementCountByBucket: buckets.map(({ start, counts }) => ({ _id: start, ...counts })),
      topUsersWithNames: mostActive(call, people, limitOf(question, 3)),
    };
  },
} satisfies ProcedureTable;

/** The period of the figures. Refused to those whose menu does not lead to the page. */
function asked({ period, timezone }: HomeQuestion, { caller }: Call): Period {
  // Admins pass whatever their roles are; others need at least one of the two.
  if (!caller.isAdmin && !['team', 'academy'].some((role) => caller.roles.includes(role))) throw forbidden();
  if (timezone !== undefined && typeof timezone !== 'string') throw invalid('"timezone" is a text');
  return periodOf(period, timezone);
}

/**
 * A limit of 2.9 becomes 2 and one of 80 becomes 50. Zero, a negative number or anything that is
 * no number gives the usual length.
 */
const limitOf = ({ limit }: HomeQuestion, usual: number): number =>
  typeof limit === 'number' && limit > 0 ? Math.min(Math.floor(limit), MOST) : usual;

/**
 * Searches on behalf of the caller, newest change first.
 */
function latest({ backend, caller }: Call, collection: string, question: HomeQuestion, where: Where): Promise<EntityBase[]> {
  return backend.records.findInTurns(caller, collection, { where, order: ['_lmt DESC'], limit: limitOf(question, RECENT) });
}

/**
 * Ranks people by weight: 2 posts, 1 like and 15 views make 2 + 1 + 1.5 = 4.5.
 */
function mostActive({ backend, caller }: Call, people: Map<string, PersonStats>, limit: number): EntityBase[] {
  const mayRead = readTest(backend.database, caller, 'user');
  // Reading a post counts a tenth of writing or liking.
  const weightOf = ({ viewsCount, ...written }: PersonStats): number => sumOf(written) + viewsCount / 10;
  return [...people]
    .flatMap(([userId, stats]) => {
      // People who no longer exist or whom the caller may not read leave before the ranking is
      // cut, so they take no place from others.
      const user = backend.database.collection('user').get(userId);
      return user && mayRead(user) ? [{ user, stats }] : [];
    })
    .sort((one, other) => weightOf(other.stats) - weightOf(one.stats))
    .slice(0, limit)
    .flatMap(({ user, stats }) => {
      // Fetched anew for the caller, and only for those who made the list. If nothing comes back,
      // the list is one shorter; nobody moves up.
      const record = backend.records.get(caller, 'user', user._id);
      return record ? [{ ...record, stats }] : [];
    });
}
