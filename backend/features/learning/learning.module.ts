/**
 * Keeps plans, lessons and courses in step, whoever changes one of them: which lessons and learners a plan has, who reads its lessons, and
 * how far and until when each of its courses is.
 */
import type { EntityBase } from '@contract/wire';
import { isDeepStrictEqual } from 'node:util';
import { membersOf } from '../../accounts/memberships';
import { type PlayedLesson, mostPoints } from '@forms/rules/lesson-outcome';
import type { Backend, BackendModule, Database } from '../../backend';
import { forEach } from '../../work/clocks';
import { archiveName } from '../../database/names';
import { textsIn } from '../../query/values';
import { changeEach } from '../../records/change-each';
import { eachOf, inTurns } from '../../work/turns';
import { enrolByAnswers } from './answers';
import { endBattlesOf } from './battles';
import { courseIdOf, refreshed } from './courses';
import { creatorOf, enrol, enrolByGroups, enrolGroups, hasCourse } from './enrolment';

const BY = { userId: '', operation: 'learning' };
/** When one of these fields of a plan changes, due dates, progress and readers follow, for all its courses and lessons. */
const DECISIVE = [
  ...['missiondescriptionsRef', 'group', 'archived'],
  ...['timeConstraintMode', 'availableAfter', 'availableFor', 'availableFrom', 'availableTo'],
];

export const learningModule: BackendModule = {
  name: 'learning',
  start(backend) {
    const { app, database } = backend;
    /** Many records may change at once: each plan is looked at only once, when all have changed. `people`: whose courses these were. */
    const later = (look: (database: Database, plan: EntityBase, people: readonly string[]) => object) => {
      const waiting = new Map<string, string[]>();
      return async (ids: readonly string[], people: readonly string[] = []): Promise<void> => {
        const isFirst = !waiting.size;
        for (const id of ids) waiting.set(id, [...(waiting.get(id) ?? []), ...people]);
        if (!isFirst) return;
        await Promise.resolve();
        const plans = [...waiting];
        waiting.clear();
        // None waits until the one before is on the disk: they are written together.
        await forEach(backend, plans, ([id, own]) => {
          update(database, id, (plan) => look(database, plan, own)).catch((error: unknown) => app.log.error(error));
        });
      };
    };
    const countLessons = later(lessonsOf);
    const countLearners = later(learnersOf);

    database.onChange('missiondescriptions', ({ before, after }) => {
      const isSame = isDeepStrictEqual([before?.['plansRef'], before?.['order']], [after?.['plansRef'], after?.['order']]);
      return isSame ? undefined : countLessons([...textsIn(before?.['plansRef']), ...textsIn(after?.['plansRef'])]);
    });
    database.onChange('missiondescriptions', ({ after }) =>
      after?.['type'] === 'lesson' ? keepWorth(database, after._id) : undefined,
    );
    database.onChange('missiondescriptions', ({ before, after }) =>
      before && after && before['points'] !== after['points']
        ? forEach(backend, textsIn(after['plansRef']), (_id) => refreshCourses(database, { _id, _tenantRef: after._tenantRef }))
        : undefined,
    );
    database.onChange('courses', ({ before, after }) => {
      const { planRef, ownerRef } = (after ?? before)!;
      return before && after ? undefined : countLearners(textsIn([planRef]), textsIn([ownerRef]));
    });
    database.onChange('plans', ({ before, after, by }) => {
      if (!after) return by.operation === 'archive' ? moveCourses(database, before!) : refreshCourses(database, before!);
      if (!before) return by.operation === 'unarchive' ? bringBack(backend, after) : refreshCourses(database, after);
      if (DECISIVE.every((field) => isDeepStrictEqual(before[field], after[field]))) return undefined;
      return Promise.all([refreshCourses(database, after), openLessons(database, before, after)]);
    });
    database.onChange('plans', ({ before, after, by }) =>
      by.operation === 'unarchive' ? undefined : enrolNewGroups(backend, before, after),
    );
    database.onChange('coursecategories', ({ before, after }) =>
      before && !after ? leaveCategory(database, before) : undefined,
    );
    database.onChange('user', ({ before, after }) => (before && !after ? endBattlesOf(backend, before) : undefined));
    database.onChange('missions', ({ before, after, by }) => {
      const isNews = !isDeepStrictEqual(
        [before?.['status'], before?.['submissionIds']],
        [after?.['status'], after?.['submissionIds']],
      );
      return after?.['status'] === 'finished' && isNews && by.userId ? enrolByAnswers(backend, after) : undefined;
    });
    database.onChange('groups', ({ before, after }) => {
      if (!after) return undefined;
      // When the group was moved, its members now also belong to other groups above it.
      const isMoved = !isDeepStrictEqual(before?.['groups'], after['groups']);
      const known = new Set(before && membersOf(before));
      const joined = isMoved
        ? backend.accounts.usersOfGroups(after._tenantRef ?? '', [after._id])
        : membersOf(after).filter((id) => !known.has(id));
      return joined.length ? enrolByGroups(backend, after._tenantRef ?? '', joined) : undefined;
    });
  },
};

/**
 * Keeps the points that a lesson is worth, for lists. In confidence quizzes they follow from the questions, and from how sure one can be.
 */
async function keepWorth(database: Database, lessonId: string): Promise<void> {
  const lessons = database.collection('missiondescriptions');
  const lesson = lessons.get(lessonId);
  const points = lesson && mostPoints(lesson as PlayedLesson);
  if (lesson && points !== (lesson['points'] ?? 0)) await lessons.put([{ ...lesson, points }], BY);
}

async function update(database: Database, id: string, look: (plan: EntityBase) => object): Promise<void> {
  const plan = database.collection('plans').get(id);
  const news = plan && look(plan);
  const isNews = news && Object.entries(news).some(([field, value]) => !isDeepStrictEqual((plan as EntityBase)[field], value));
  if (isNews) await database.collection('plans').put([{ ...plan, ...news }], BY);
}

/** The lessons of a plan, in the order in which they are taken. */
export function lessonsOf(database: Database, { _id, _tenantRef }: EntityBase): { missiondescriptionsRef: string[] } {
  const lessons = database
    .collection('missiondescriptions')
    .all(_tenantRef)
    .filter(({ plansRef }) => textsIn(plansRef).includes(_id));
  const placeOf = ({ order }: EntityBase): number => Number(order) || 0;
  return { missiondescriptionsRef: lessons.sort((one, other) => placeOf(one) - placeOf(other)).map((lesson) => lesson._id) };
}

/** The learners of a plan, of whom these have come or gone. */
function learnersOf(
  database: Database,
  plan: EntityBase,
  people: readonly string[],
): { users: { list: string[]; groups: string[] } } {
  const { list, groups } = (plan['users'] ?? {}) as { list?: unknown; groups?: unknown };
  const gone = new Set(people.filter((id) => !hasCourse({ database }, plan, id)));
  const learners = [...new Set([...textsIn(list), ...people])].filter((id) => !gone.has(id));
  const [courses, ofPlan] = [database.collection('courses'), { planRef: plan._id }];
  const count = courses.count(ofPlan, plan._tenantRef);
  // After a crash some may be missing in the list.
  const all =
    learners.length === count ? learners : courses.latest(ofPlan, plan._tenantRef, count).map(({ ownerRef }) => ownerRef);
  return { users: { list: textsIn(all), groups: textsIn(groups) } };
}

async function refreshCourses(database: Database, { _id, _tenantRef }: EntityBase): Promise<void> {
  const courses = database.collection('courses');
  await changeEach(courses, courses.parts({ planRef: _id }, _tenantRef), BY, (course) => {
    const now = course['type'] ? course : refreshed(database, course, database.collection('plans').get(_id));
    return !isDeepStrictEqual(now, { ...course }) && now;
  });
}

/** Gives the lessons and their texts the readers of the plan: whoever may no longer read the plan no longer reads them. */
async function openLessons(database: Database, before: EntityBase, plan: EntityBase): Promise<void> {
  if (isDeepStrictEqual(before['group'], plan['group'])) return;
  const definitions = database.collection('missiondescriptions');
  const changed = textsIn(plan['missiondescriptionsRef']).flatMap((id) => {
    const lesson = definitions.get(id);
    if (!lesson?._acl) return [];
    const plans = textsIn(lesson['plansRef']).flatMap((ref) => database.collection('plans').get(ref) ?? []);
    const group = [...new Set(plans.flatMap((each) => textsIn(each['group'])))];
    return { ...lesson, group, _acl: { ...lesson._acl, groups: { r: group, w: lesson._acl.groups?.w ?? [] } } };
  });
  if (changed.length) await definitions.put(changed, BY);
  const groupOf = new Map([plan, ...changed].map(({ _id, group }) => [_id, textsIn(group)]));
  const texts = [...groupOf].flatMap(
    ([missionDescriptionRef, group]) =>
    database
      .collection('translations')
      .find({ missionDescriptionRef }, plan._tenantRef)
      .map((text) => ({ ...text, group, _acl: { creator: null, ...text._acl, groups: { r: group, w: text._acl?.groups?.w ?? [] } } })), // prettier-ignore
  );
  if (texts.length) await database.collection('translations').put(texts, BY);
}

/** The courses of an archived plan go into the archive with it: their points leave the ranking, and come back with the plan. */
async function moveCourses(database: Database, plan: EntityBase, isBack = false): Promise<void> {
  const [from, to] = isBack ? [archiveName('courses'), 'courses'] : ['courses', archiveName('courses')];
  const courses = await database.collection(from).read({ planRef: plan._id }, plan._tenantRef);
  await database.move(courses.map(({ _id }) => _id), from, to, BY); // prettier-ignore
}

/** Learners get their former places. Who has joined a group of the plan meanwhile gets the course; who was taken off it stays off. */
async function bringBack(backend: Backend, plan: EntityBase): Promise<void> {
  const { accounts, database } = backend;
  await moveCourses(database, plan, true);
  const members = accounts.usersOfGroups(plan._tenantRef ?? '', automaticGroups(plan));
  const isNew = (id: string): boolean => !database.collection('courses').latestVersion(courseIdOf(plan._id, id));
  const joined = await inTurns(eachOf(members, (id) => (isNew(id) ? id : [])));
  await enrol(backend, [plan], joined.flat(), creatorOf(plan));
}

async function leaveCategory(database: Database, { _id, _tenantRef }: EntityBase): Promise<void> {
  for (const name of ['plans', archiveName('plans')]) {
    const plans = database.collection(name);
    await changeEach(
      plans,
      plans.parts({ coursecategoryRef: _id }, _tenantRef),
      BY,
      (plan) => plan['coursecategoryRef'] === _id && { ...plan, coursecategoryRef: null },
    );
  }
}

const automaticGroups = (plan: EntityBase | undefined): string[] =>
  plan && plan['isActive'] !== false ? textsIn(plan['autoAssignmentGroups']) : [];

async function enrolNewGroups(backend: Backend, before: EntityBase | undefined, after: EntityBase | undefined): Promise<void> {
  const known = new Set(automaticGroups(before));
  const groups = automaticGroups(after).filter((id) => !known.has(id));
  if (after && groups.length) await enrolGroups(backend, after, groups);
}
