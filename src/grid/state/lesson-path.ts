/** How far a learner has come on the path of a course, lesson by lesson. */
import type { GridItem } from './grid-types';

export type LessonState = 'locked' | 'finished' | 'regular' | 'highlighted';

const stateOf = ({ locked, status, validated }: GridItem): LessonState =>
  locked ? 'locked' : status === 'finished' && validated ? 'finished' : 'regular';

/** `next`: the lesson to take now; without one it is the first that is open and not finished. */
export function lessonStates(lessons: GridItem[], next?: GridItem | null): LessonState[] {
  const states = lessons.map(stateOf);
  const isNext = next?._id ? ({ _id }: GridItem) => _id === next._id : ({ title }: GridItem) => title === next?.title;
  const index = next ? lessons.findIndex(isNext) : states.indexOf('regular');
  if (index >= 0) states[index] = 'highlighted';
  return states;
}
