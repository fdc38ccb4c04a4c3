/** How far the people of some groups are with some courses, and how well they do in their quizzes. */
import { type LearnerFigure, serviceRoutes } from '@contract/routes';
import type { EntityBase, Where } from '@contract/wire';
import { isQuizLesson } from '@helpers/lessons';
import type { Backend, BackendModule, Caller } from '../../backend';
import { invalid } from '../../http/errors';
import { textsIn } from '../../query/values';
import { checkShape } from '../../http/shapes';

interface Learner {
  id: string;
  courses: EntityBase[];
  /** The best result in each quiz. */
  quizzes: EntityBase[];
}

/** The two numbers that make a share. */
type Parts = [part: number, whole: number];

const stateOf = ({ missiondescriptionsRef }: EntityBase): Record<'finished' | 'ongoing', string[]> => {
  const { finished, ongoing } = (missiondescriptionsRef ?? {}) as { finished?: unknown; ongoing?: unknown };
  return { finished: textsIn(finished), ongoing: textsIn(ongoing) };
};
const countsOf = (course: EntityBase): Parts => {
  const { finished, ongoing } = stateOf(course);
  return [finished.length, finished.length + ongoing.length];
};
const sum = (parts: Parts[]): Parts => [
  parts.reduce((total, [part]) => total + part, 0),
  parts.reduce((total, [, whole]) => total + whole, 0),
];

const lessonsOf = ({ courses }: Learner): Parts => sum(courses.map(countsOf));
const passedOf = ({ quizzes }: Learner): Parts => [quizzes.filter(({ validated }) => validated === true).length, quizzes.length];
const finishedOf = ({ courses }: Learner): Parts => [
  courses.map(countsOf).filter(([done, all]) => all > 0 && done === all).length,
  courses.length,
];
const scoresOf = ({ quizzes }: Learner): Parts => [
  quizzes.reduce((total, { score }) => total + (Number((score as { value?: number } | null)?.value) || 0), 0),
  quizzes.length * 100,
];

/** `isSpread`: the chart shows a figure for each learner, rather than one for all together. */
const FIGURES = new Map<string, { of(learner: Learner): Parts; isSpread?: true }>([
  ['KPIQUELMUSERSCOURSESPROGRESS', { of: lessonsOf }],
  ['KPIQUELMAVERAGEQUIZZESSUCCESS', { of: passedOf }],
  ['KPIQUELMAVERAGEPROGRESSION_USERSREPARTITION', { of: lessonsOf, isSpread: true }],
  ['KPIQUELMAVERAGEQUIZZESSUCCESS_USERSREPARTITION', { of: passedOf, isSpread: true }],
  ['KPIQUELMUSERSCOURSESREPARTITION', { of: finishedOf, isSpread: true }],
  ['KPIQUELMAVERAGEQUIZZESREPARTITION', { of: scoresOf, isSpread: true }],
]);

export const learningFiguresModule: BackendModule = {
  name: 'figures of learning',
  start(backend) {
    backend.serve(serviceRoutes.figures, async ({ type, definition }, { caller }) => {
      checkShape(definition, { groups: 'texts', plans: 'texts' });
      const figure = FIGURES.get(type);
      if (!figure) throw invalid('There is no such figure');
      const learners = await learnersOf(backend, caller, definition['groups'] as string[], definition['plans'] as string[]);
      if (figure.isSpread) {
        return learners.flatMap((learner): LearnerFigure[] => {
          const [part, whole] = figure.of(learner);
          // Whoever has not taken a quiz yet is neither good nor bad at quizzes.
          return whole ? [{ id: learner.id, value: part / whole }] : [];
        });
      }
      const [part, whole] = sum(learners.map((learner) => figure.of(learner)));
      return whole ? { value: part / whole } : {};
    });
  },
};

/** Members of the groups who have one of the courses. People and results that the caller may not see do not count. */
async function learnersOf(backend: Backend, caller: Caller, groups: string[], plans: string[]): Promise<Learner[]> {
  const { accounts, database, records } = backend;
  const all = (collectionName: string, where: Where, fields: string[]): Promise<EntityBase[]> =>
    records.findInTurns(caller, collectionName, { where, fields, include: [], limit: 0 });
  const members = accounts.usersOfGroups(caller.tenantId, groups);
  if (!members.length || !plans.length) return [];
  const people = await all('user', { _id: { inq: members } }, ['_id']);
  const learners = new Map(people.map(({ _id: id }): [unknown, Learner] => [id, { id, courses: [], quizzes: [] }]));
  const ofPlans = { planRef: { inq: plans } };
  for (const course of await all('courses', ofPlans, ['ownerRef', 'planRef', 'missiondescriptionsRef'])) {
    learners.get(course['ownerRef'])?.courses.push(course);
  }
  const lessons = database.collection('missiondescriptions');
  const finished = { ...ofPlans, status: 'finished' };
  for (const result of await all('lessons', finished, ['ownerRef', 'planRef', 'descriptionRef', 'validated', 'score'])) {
    const learner = learners.get(result['ownerRef']);
    const course = learner?.courses.find(({ planRef }) => planRef === result['planRef']);
    const id = String(result['descriptionRef']);
    // Results stay when somebody leaves a course, or when a lesson is taken out of it: these do not count.
    const isTaken = course && Object.values(stateOf(course)).flat().includes(id);
    if (isTaken && isQuizLesson(lessons.get(id)?.['lessonType'] as string | undefined)) learner?.quizzes.push(result);
  }
  return [...learners.values()].filter(({ courses }) => courses.length);
}
