/** What the views of a course show: how far its people are, who has passed its lessons, and how often its questions were answered. */
import type { EntityBase, Where } from '@contract/wire';
import { courseProgressState } from '@helpers/availability';
import type { Backend, Caller } from '../../backend';
import { matching, reading } from '../../records/matches';
import type { Work } from '../../work/turns';
import { nameOfUser } from '../missions/mission-rights';

export type Bar = [title: string, count: number];

const MOST = 30;
const STATES = { notstarted: 'Not started', ongoing: 'Ongoing', completed: 'Completed' };

interface Lesson extends EntityBase {
  title?: string;
  lessonType?: string;
  slides?: { items?: { name: string; title?: string }[] }[];
}

/** The bars for the view of a course; nothing for other views. */
export function* courseFigures({ database, records }: Backend, caller: Caller, path: string): Work<Bar[] | undefined> {
  const [view = '', query = ''] = path.split('?');
  const planRef = new URLSearchParams(query).get('plan_id');
  if (planRef === null) return undefined;
  const all = (collectionName: string, where: Where) => matching(database, caller, collectionName, { where });
  /** How many of the course's records count for each of these names; there are many, and none is held. */
  const count = function* (
    collectionName: string,
    where: Where,
    namesIn: (record: EntityBase) => string[],
  ): Work<Map<string, number>> {
    const counts = new Map<string, number>();
    yield* reading([database, caller, collectionName, { where: { ...where, planRef } }], (some) => {
      for (const name of some.flatMap(namesIn)) counts.set(name, (counts.get(name) ?? 0) + 1);
    });
    return counts;
  };
  /** People in the archive are no learners any more. */
  const isHere = ({ ownerRef }: EntityBase): boolean => database.collection('user').get(String(ownerRef)) !== undefined;
  const courses = function* (): Work<EntityBase[]> {
    return (yield* all('courses', { planRef })).filter(isHere);
  };
  const lessons = function* (): Work<Lesson[]> {
    const found: Lesson[] = yield* all('missiondescriptions', { plansRef: planRef });
    return found.sort((one, other) => Number(one['order']) - Number(other['order']));
  };
  switch (view.split('/').pop()) {
    case 'LessonAnalytics': {
      const passed = yield* count('lessons', { validated: true }, (result) =>
        isHere(result) ? [String(result['descriptionRef'])] : [],
      );
      return (yield* lessons()).map(({ _id, title = '' }) => [title, passed.get(_id) ?? 0]);
    }
    case 'QuestionAnalytics':
    case 'Confidence': {
      const asking = (yield* lessons()).filter(({ lessonType = '' }) =>
        view.endsWith('Confidence') ? lessonType === 'confidencequiz' : lessonType.includes('quiz'),
      );
      const questions = asking.flatMap(({ slides = [] }) => slides.flatMap(({ items = [] }) => items));
      const answered = yield* count('lessondatas', {}, (attempt) =>
        questions.flatMap(({ name }) => (attempt[name] === undefined ? [] : name)),
      );
      return questions.map(({ name, title = '' }) => [title, answered.get(name) ?? 0]);
    }
    case 'course_details':
      return (yield* courses())
        .map(({ ownerRef, missiondescriptionsRef }): Bar => {
          const finished = (missiondescriptionsRef as { finished?: string[] })?.finished;
          return [nameOfUser(records.get(caller, 'user', String(ownerRef))), finished?.length ?? 0];
        })
        .sort((one, other) => other[1] - one[1])
        .slice(0, MOST);
    default: {
      const states = (yield* courses()).map(({ missiondescriptionsRef }) =>
        courseProgressState(missiondescriptionsRef as object),
      );
      return Object.entries(STATES).map(([state, title]) => [title, states.filter((each) => each === state).length]);
    }
  }
}
