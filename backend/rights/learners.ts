/** Whoever takes a course, or works on it, reads its plan, lessons, texts and questions, even when he is in none of its groups. */
import type { EntityBase } from '@contract/wire';
import type { Caller, Database } from '../backend';
import { archiveName } from '../database/names';
import { textsIn } from '../query/values';

/** The plans that a record belongs to, also archived ones. */
export const plansOf = (database: Database, { planRef, plansRef }: EntityBase): EntityBase[] =>
  [...textsIn(planRef), ...textsIn(plansRef)].flatMap(
    (id) => database.collection('plans').get(id) ?? database.collection(archiveName('plans')).get(id) ?? [],
  );

/** The fields of a plan that name those who work on it. */
const SHARED_WITH = ['ownerRef', 'editorsRef', 'publishersRef', 'viewersRef'];

/** The fields by which the records of these collections name the plan or the lesson. */
const NAMED_BY: Record<string, string> = {
  plans: '_id',
  missiondescriptions: '_id',
  translations: 'missionDescriptionRef',
  questions: 'planRef',
};

/** Whether a record belongs to a course of the caller; nothing for collections that have no part in courses. */
export function learnedBy(
  database: Database,
  caller: Caller,
  collectionName: string,
): ((record: EntityBase) => boolean) | undefined {
  const field = NAMED_BY[collectionName];
  if (!field) return undefined;
  let learned: Set<unknown> | undefined;
  const find = (): Set<unknown> => {
    const courses = database.collection('courses').find({ ownerRef: caller.userId }, caller.tenantId);
    // Each duel is a plan as well: nobody goes through all of them with each question.
    const shared = SHARED_WITH.flatMap((name) => database.collection('plans').holding(name, [caller.userId]));
    return new Set([...shared, ...courses.flatMap((course) => plansOf(database, course))].flatMap((plan) => [plan._id, ...textsIn(plan['missiondescriptionsRef']), ...(collectionName === 'translations' ? textsIn(plan['textsRef']) : [])])); // prettier-ignore
  };
  return (record) => (learned ??= find()).has(record[field]);
}
