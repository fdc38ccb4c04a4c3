/**
 * Courses that would suit somebody: those that colleagues in the same job have, and own lessons that were passed with fewer
 * points than there are. They are chosen anew when somebody comes in or learns, and read as their courses are now.
 */
import type { EntityBase } from '@contract/wire';
import type { Backend, BackendModule, Database } from '../backend';
import { stableId } from '../database/ids';
import { readTest } from '../rights/rights';
import { idsIn } from './courses';

const MOST_COURSES = 4;
const MOST_LESSONS = 2;
/** Whoever works all day is in the list of changed users all day. */
const PAUSE = 60 * 60_000;
/**
 * In milliseconds. Changes that come this close together are answered by one run.
 */
const BEFORE = 500;
const BY = { userId: '', operation: 'recommend' };

export const recommendationsModule: BackendModule = {
  name: 'recommendations',
  start(backend) {
    const { app, database, records } = backend;
    // A set, so somebody with ten changes within one wait is chosen for once.
    const waiting = new Set<string>();
    // Only changes of the user record heed this. Changed courses and lessons lead to a new choice
    // without any pause.
    const chosenAt = new Map<string, number>();
    let timer: NodeJS.Timeout | undefined;
    const chooseFor = (userId: unknown): void => {
      if (typeof userId !== 'string') return;
      waiting.add(userId);
      // The first change starts the clock and later ones do not push it back, so a steady stream
      // of changes can't hold up a run.
      timer ??= setTimeout(() => {
        timer = undefined;
        // The ids are taken out before the asynchronous work begins; whoever changes during a run
        // is gathered for the next one.
        const ids = [...waiting];
        waiting.clear();
        choose(backend, ids).catch((error: unknown) => app.log.error(error));
      }, BEFORE).unref();
    };
    app.addHook('onClose', () => {
      clearTimeout(timer);
    });

    database.onChange('user', ({ after }) => {
      // Somebody chosen for at 9:00 is passed over at 9:30 and taken again from 10:00. Without an
      // earlier time the difference is counted from 0, so the first change gets through.
      if (!after || Date.now() - (chosenAt.get(after._id) ?? 0) < PAUSE) return;
      chosenAt.set(after._id, Date.now());
      chooseFor(after._id);
    });
    // Many get a course at once, but what one has chosen or learnt is no advice any more.
    database.onChange('courses', ({ before, after, by }) => {
      // A deleted course has only its state before, and its owner needs new advice as well.
      const ownerRef = (after ?? before)?.['ownerRef'];
      if (by.userId === ownerRef) chooseFor(ownerRef);
    });
    database.onChange('lessons', ({ after }) => chooseFor(after?.['ownerRef']));

    // A stored row holds little more than references; titles and points are added here on each
    // reading. If the plan is gone or the reader may not see it, nothing is added.
    records.compute('plans_recommendations', (row, caller) => {
      const plan = database.collection('plans').get(String(row['planRef']));
      if (!plan || !readTest(database, caller, 'plans')(plan)) return {};
      const lessons = idsIn(plan['missiondescriptionsRef']).flatMap(
        (id) => database.collection('missiondescriptions').get(id) ?? [],
      );
      const { _id, title, background, color, missiondescriptionsRef } = plan;
      // Points that are no number count as 0: 10, "5" and a missing value make 15.
      const availablePoints = lessons.reduce((sum, { points }) => sum + (Number(points) || 0), 0);
      // Advice on a course has no lessonRef and finds nothing here, so it keeps to the fields of
      // the plan.
      const lesson = lessons.find((one) => one._id === row['lessonRef']);
      return {
        plan: { _id, title, background, color, missiondescriptionsRef, availablePoints },
        ...(lesson && { title: lesson['title'], lessonType: lesson['lessonType'], points: lesson['points'] }),
      };
    });
  },
};

async function choose(backend: Backend, userIds: readonly string[]): Promise<void> {
  const { database } = backend;
  const recommendations = database.collection('plans_recommendations');
  for (const userId of userIds) {
    const user = database.collection('user').get(userId);
    if (!user) continue;
    // The order runs through both lists: after three courses the two lessons get 3 and 4. The id
    // follows from the user and the lesson or course, so the same advice meets its old record
    // again instead of adding a second one.
    const rows = [...coursesFor(backend, user), ...lessonsFor(database, userId)].map(
      (row, order) =>
        ({
          ...{ _id: stableId('recommendation', userId, row.lessonRef ?? row.planRef), _tenantRef: user._tenantRef, order },
          ...{ userRef: userId, ...row, _acl: { groups: { r: [userId], w: [] }, creator: null } },
        }) as EntityBase,
    );
    const kept = new Map(rows.map((row) => [row._id, row]));
    const known = recommendations.find({ userRef: userId });
    const gone = known.filter(({ _id }) => !kept.has(_id)).map(({ _id }) => _id);
    // Nothing is written when the same ids stand in the same order. If A, B has become B, A,
    // nothing is gone, but the orders differ and both rows are put again.
    const isSame = !gone.length && known.length === rows.length && known.every((row) => kept.get(row._id)?.['order'] === row['order']); // prettier-ignore
    if (isSame) continue;
    if (gone.length) await recommendations.delete(gone, BY);
    if (rows.length) await recommendations.put(rows, BY);
  }
}

interface Advice {
  type: 'plan' | 'lesson';
  planRef: string;
  lessonRef?: string;
}

/** What most colleagues in the same job have, of what one may choose. */
function coursesFor({ database, accounts }: Backend, user: EntityBase): Advice[] {
  // Without a caller the right to read can't be tested, so no courses are advised; lessons may
  // still be.
  const caller = accounts.callerOfUser(user._id);
  if (!caller) return [];
  const mayRead = readTest(database, caller, 'plans');
  // A plan without isActive counts as active, whereas isDiscoverable has to be true itself. The
  // right to read is tested as the person who gets the advice, not as whoever caused the run.
  const offered = database
    .collection('plans')
    .all(user._tenantRef)
    .filter((plan) => !plan['type'] && plan['isActive'] !== false && plan['isDiscoverable'] === true && mayRead(plan));
  const isColleague = (id: string): boolean =>
    id !== user._id && database.collection('user').get(id)?.['aclRoleRef'] === user['aclRoleRef'];
  // Courses the person already has drop out before colleagues are counted. With counts of 5, 3 and
  // 3 the id decides between the last two; that keeps the order the same from run to run, which
  // the comparison in choose relies on.
  return offered
    .map((plan) => ({ plan, learners: idsIn((plan['users'] as { list?: unknown } | undefined)?.list) }))
    .filter(({ learners }) => !learners.includes(user._id))
    .map(({ plan, learners }) => ({ planRef: plan._id, count: learners.filter(isColleague).length }))
    .filter(({ count }) => count > 0)
    .sort((one, other) => other.count - one.count || one.planRef.localeCompare(other.planRef))
    .slice(0, MOST_COURSES)
    .map(({ planRef }) => ({ type: 'plan', planRef }));
}

/** Where points are left, the most first. */
function lessonsFor(database: Database, userId: string): Advice[] {
  // A lesson may outlast its course. Only lessons whose plan still belongs to one of the person's
  // courses are advised.
  const own = new Set(database.collection('courses').find({ ownerRef: userId }).map(({ planRef }) => planRef)); // prettier-ignore
  return database
    .collection('lessons')
    .find({ ownerRef: userId })
    .flatMap(({ descriptionRef, planRef, points, validated }) => {
      const lesson = database.collection('missiondescriptions').get(String(descriptionRef));
      // A lesson worth 10 that was passed with 7 has 3 left. With full points, or a description
      // that is gone, nothing is left and the lesson drops out.
      const left = (Number(lesson?.['points']) || 0) - (Number(points) || 0);
      const isOpen = validated === true && lesson && lesson['preventRetry'] !== true && own.has(planRef);
      return isOpen && left > 0 ? { left, planRef: String(planRef), lessonRef: lesson._id } : [];
    })
    .sort((one, other) => other.left - one.left || one.lessonRef.localeCompare(other.lessonRef))
    .slice(0, MOST_LESSONS)
    .map(({ planRef, lessonRef }) => ({ type: 'lesson', planRef, lessonRef }));
}
