/**
 * Recommends courses: those that colleagues in the same job have, and lessons that the person himself has passed with fewer points than
 * there are. They are chosen anew when his record changes or he learns something, and shown as the courses are now.
 */
import type { EntityBase } from '@contract/wire';
import type { Backend, BackendModule, Database } from '../../backend';
import { stableId } from '../../database/ids';
import { textsIn } from '../../query/values';
import { readTest } from '../../rights/rights';
import { type Work, inTurns } from '../../work/turns';
import { noteWritten } from '../../work/written';
import { hasCourse } from './enrolment';

const MOST_COURSES = 4;
const MOST_LESSONS = 2;
/** The record of somebody who works changes all day: it leads to new recommendations no more often than this. */
const PAUSE = 60 * 60_000;
/**
 * Milliseconds between the first request and the choosing, so that a burst of changes leads to one
 * run.
 */
const BEFORE = 500;
const BY = { userId: '', operation: 'recommend' };

/**
 * Changes to users, courses and lessons only put a user id on a waiting list; a timer then chooses
 * for the whole list and stores the difference to the rows that exist. The stored rows hold
 * references, and what is shown of a course is worked out from the plan for the caller who reads
 * it.
 */
export const recommendationsModule: BackendModule = {
  name: 'recommendations',
  start(backend) {
    const { app, database, records } = backend;
    const waiting = new Set<string>();
    const chosenAt = new Map<string, number>();
    let timer: NodeJS.Timeout | undefined;
    // Whatever is no string is ignored, so the listeners may pass the owner of a deleted record as
    // undefined. A timer that is running is kept rather than started again, so steady changes
    // can't put the run off.
    const chooseFor = (userId: unknown): void => {
      if (typeof userId !== 'string') return;
      waiting.add(userId);
      timer ??= setTimeout(() => {
        timer = undefined;
        // The list is copied and emptied before the work starts: an id that comes in meanwhile
        // gets a new timer and isn't lost.
        const ids = [...waiting];
        waiting.clear();
        inTurns(choosing(backend, ids))
          .then((changes) => keep(database, changes))
          .catch((error: unknown) => app.log.error(error));
      }, BEFORE).unref();
    };
    app.addHook('onClose', () => {
      clearTimeout(timer);
    });

    // At the start, only people who have courses but not a single recommendation are chosen for.
    // Somebody for whom nothing was found is therefore tried again at the next start.
    const known = new Set(
      database
        .collection('plans_recommendations')
        .all()
        .map((row) => row['userRef']),
    );
    for (const { _id: ownerRef, _tenantRef } of database.collection('user').all())
      if (!known.has(ownerRef) && database.collection('courses').count({ ownerRef }, _tenantRef)) chooseFor(ownerRef);

    database.onChange('user', ({ after, by }) => {
      // A change within the pause is dropped, not postponed: after one at 10:00, another at 10:30
      // does nothing, and one at 11:00 counts again. Courses and lessons don't pass through this
      // check.
      if (!after || by.isSilent || Date.now() - (chosenAt.get(after._id) ?? 0) < PAUSE) return;
      chosenAt.set(after._id, Date.now());
      chooseFor(after._id);
    });
    // Courses that colleagues give somebody change nothing here. What he has chosen or learnt himself is no longer recommended.
    database.onChange('courses', ({ before, after, by }) => {
      // Recommendations are answered without the courses that somebody has.
      noteWritten('plans_recommendations');
      // A deleted course has no state afterwards, so its owner is taken from the one before.
      const ownerRef = (after ?? before)?.['ownerRef'];
      if (by.userId === ownerRef) chooseFor(ownerRef);
    });
    database.onChange('lessons', ({ after }) => chooseFor(after?.['ownerRef']));

    records.compute('plans_recommendations', ['plan', 'title', 'lessonType', 'points'], (row, caller) => {
      // A plan that is gone, that the caller may not read or that he has by now adds nothing to
      // the row. The stored row stays until the next choosing.
      const plan = database.collection('plans').get(String(row['planRef']));
      if (!plan || !readTest(database, caller, 'plans')(plan)) return {};
      if (row['type'] === 'plan' && hasCourse({ database }, plan, caller.userId)) return {};
      const lessons = textsIn(plan['missiondescriptionsRef']).flatMap(
        (id) => database.collection('missiondescriptions').get(id) ?? [],
      );
      const { _id, title, background, color, missiondescriptionsRef } = plan;
      // Points that are missing or no number count as 0: lessons with 10, nothing and 5 make 15.
      const availablePoints = lessons.reduce((sum, { points }) => sum + (Number(points) || 0), 0);
      const lesson = lessons.find((one) => one._id === row['lessonRef']);
      return {
        plan: { _id, title, background, color, missiondescriptionsRef, availablePoints },
        ...(lesson && { title: lesson['title'], lessonType: lesson['lessonType'], points: lesson['points'] }),
      };
    });
  },
};

interface Changes {
  gone: string[];
  rows: EntityBase[];
}

/**
 * An empty list causes no write, so a run that changes nothing leaves the collection alone.
 */
async function keep(database: Database, { gone, rows }: Changes): Promise<void> {
  const recommendations = database.collection('plans_recommendations');
  if (gone.length) await recommendations.delete(gone, BY);
  if (rows.length) await recommendations.put(rows, BY);
}

/**
 * Works through one user per turn and gives way before each. The counts in `learnersOf` are shared
 * by the users of this run and thrown away with it, so the next run sees who has joined a plan
 * since.
 */
function* choosing(backend: Backend, userIds: readonly string[]): Work<Changes> {
  const changes: Changes = { gone: [], rows: [] };
  const learnersOf = new Map<string, Map<unknown, number>>();
  for (const userId of userIds) {
    yield;
    const user = backend.database.collection('user').get(userId);
    try {
      if (user) choose(backend, user, learnersOf, changes);
    } catch (error) {
      // The failure is written down, and the others still get their recommendations.
      backend.app.log.error(error);
    }
  }
  return changes;
}

/**
 * Compares what is recommended now with what is stored. The id follows from the person and the
 * lesson or plan, so the same advice meets its old row again. With A and B stored and B and C
 * chosen, A is deleted, B is written for its new place and C is added.
 */
function choose(backend: Backend, user: EntityBase, learnersOf: Map<string, Map<unknown, number>>, changes: Changes): void {
  const { database } = backend;
  const { _id: userRef, _tenantRef } = user;
  const rows = [...coursesFor(backend, user, learnersOf), ...lessonsFor(database, user)].map(
    (row, order) =>
      ({
        _id: stableId('recommendation', userRef, row.lessonRef ?? row.planRef),
        _tenantRef,
        order,
        userRef,
        ...row,
        _acl: { groups: { r: [userRef], w: [] }, creator: null },
      }) as EntityBase,
  );
  const kept = new Map(rows.map((row) => [row._id, row]));
  const known = database.collection('plans_recommendations').find({ userRef }, _tenantRef);
  const orders = new Map(known.map((row) => [row._id, row['order']]));
  changes.gone.push(...known.filter(({ _id }) => !kept.has(_id)).map(({ _id }) => _id));
  // A new row has no stored order, so the comparison with undefined lets it through as well.
  changes.rows.push(...rows.filter((row) => orders.get(row._id) !== row['order']));
}

interface Advice {
  type: 'plan' | 'lesson';
  planRef: string;
  lessonRef?: string;
}

/**
 * The courses that most colleagues in the same job have, of those that the user may choose. `learnersOf`: how many of each job have a plan.
 */
function coursesFor({ database, accounts }: Backend, user: EntityBase, learnersOf: Map<string, Map<unknown, number>>): Advice[] {
  const caller = accounts.callerOfUser(user._id, user._tenantRef);
  if (!caller) return [];
  const mayRead = readTest(database, caller, 'plans');
  const people = database.collection('user');
  // The first question about a plan counts its learners for all jobs at once; later users of the
  // run, whatever their job, only look up their number.
  const countOf = (plan: EntityBase): number => {
    let counts = learnersOf.get(plan._id);
    if (!counts) {
      learnersOf.set(plan._id, (counts = new Map()));
      for (const id of textsIn((plan['users'] as { list?: unknown } | undefined)?.list)) {
        const job = people.get(id)?.['aclRoleRef'];
        counts.set(job, (counts.get(job) ?? 0) + 1);
      }
    }
    return counts.get(user['aclRoleRef']) ?? 0;
  };
  // The cheap checks of the plan come before the counting, and plans without a colleague drop out
  // before rights and own courses are looked at. The id settles equal counts, so the order, which
  // is stored, doesn't change from run to run.
  return database
    .collection('plans')
    .all(user._tenantRef)
    .filter((plan) => !plan['type'] && plan['isActive'] !== false && plan['isDiscoverable'] === true)
    .map((plan) => ({ plan, count: countOf(plan) }))
    .filter(({ plan, count }) => count > 0 && !hasCourse({ database }, plan, user._id) && mayRead(plan))
    .sort((one, other) => other.count - one.count || one.plan._id.localeCompare(other.plan._id))
    .slice(0, MOST_COURSES)
    .map(({ plan }) => ({ type: 'plan', planRef: plan._id }));
}

/** The user's lessons in which points are left, those with the most first. */
function lessonsFor(database: Database, { _id: ownerRef, _tenantRef }: EntityBase): Advice[] {
  const own = new Set(database.collection('courses').find({ ownerRef }, _tenantRef).map(({ planRef }) => planRef)); // prettier-ignore
  return database
    .collection('lessons')
    .find({ ownerRef }, _tenantRef)
    .flatMap(({ descriptionRef, planRef, points, validated }) => {
      const lesson = database.collection('missiondescriptions').get(String(descriptionRef));
      // A lesson worth 20 that was passed with 15 leaves 5; one without points left is not
      // recommended.
      const left = (Number(lesson?.['points']) || 0) - (Number(points) || 0);
      // Only a lesson that was passed, may be repeated and belongs to a course the user still has
      // is open. A description that no longer exists rules it out too.
      const isOpen = validated === true && lesson && lesson['preventRetry'] !== true && own.has(planRef as string);
      return isOpen && left > 0 ? { left, planRef: String(planRef), lessonRef: lesson._id } : [];
    })
    .sort((one, other) => other.left - one.left || one.lessonRef.localeCompare(other.lessonRef))
    .slice(0, MOST_LESSONS)
    .map(({ planRef, lessonRef }) => ({ type: 'lesson', planRef, lessonRef }));
}
