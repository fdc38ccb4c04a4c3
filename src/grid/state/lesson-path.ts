/** The state of each lesson in a course, for one learner. */
import type { GridItem } from './grid-types';

export type LessonState = 'locked' | 'finished' | 'regular' | 'highlighted';

const stateOf = ({ locked, status, validated }: GridItem): LessonState =>
  locked ? 'locked' : status === 'finished' && validated ? 'finished' : 'regular';

/** `next` is the lesson to take now; without it, the first one that is open and not finished. */
export function lessonStates(lessons: GridItem[], next?: GridItem | null): LessonState[] {
  const states = lessons.map(stateOf);
  const isNext = next?._id ? ({ _id }: GridItem) => _id === next._id : ({ title }: GridItem) => title === next?.title;
  const index = next ? lessons.findIndex(isNext) : states.indexOf('regular');
  if (index >= 0) states[index] = 'highlighted';
  return states;
}
