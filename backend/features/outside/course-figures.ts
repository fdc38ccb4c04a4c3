/** What the views of a course show: how far its people are, who has passed its lessons, and how often its questions were answered. */
import type { EntityBase } from '@contract/wire';
import { courseProgressState } from '@design-system/foundation/helpers/availability';
import type { Backend, Caller } from '../../backend';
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
export function courseFigures({ records }: Backend, caller: Caller, path: string): Bar[] | undefined {
  const [view = '', query = ''] = path.split('?');
  const planRef = new URLSearchParams(query).get('plan_id');
  if (planRef === null) return undefined;
  const all = (collectionName: string, where: Record<string, string | boolean>): EntityBase[] =>
    records.find(caller, collectionName, { where, limit: 0 });
  const lessons = (): Lesson[] =>
    all('missiondescriptions', { plansRef: planRef }).sort((one, other) => Number(one['order']) - Number(other['order']));
  switch (view.split('/').pop()) {
    case 'LessonAnalytics': {
      const passed = all('lessons', { planRef, validated: true });
      return lessons().map(({ _id, title = '' }) => [
        title,
        passed.filter(({ descriptionRef }) => descriptionRef === _id).length,
      ]);
    }
    case 'QuestionAnalytics':
    case 'Confidence': {
      const attempts = all('lessondatas', { planRef });
      const asking = lessons().filter(({ lessonType = '' }) =>
        view.endsWith('Confidence') ? lessonType === 'confidencequiz' : lessonType.includes('quiz'),
      );
      const questions = asking.flatMap(({ slides = [] }) => slides.flatMap(({ items = [] }) => items));
      return questions.map(({ name, title = '' }) => [title, attempts.filter((attempt) => attempt[name] !== undefined).length]);
    }
    case 'course_details':
      return all('courses', { planRef })
        .map(({ ownerRef, missiondescriptionsRef }): Bar => {
          const finished = (missiondescriptionsRef as { finished?: string[] })?.finished;
          return [nameOfUser(records.get(caller, 'user', String(ownerRef))), finished?.length ?? 0];
        })
        .sort((one, other) => other[1] - one[1])
        .slice(0, MOST);
    default: {
      const states = all('courses', { planRef }).map(({ missiondescriptionsRef }) =>
        courseProgressState(missiondescriptionsRef as object),
      );
      return Object.entries(STATES).map(([state, title]) => [title, states.filter((each) => each === state).length]);
    }
  }
}
