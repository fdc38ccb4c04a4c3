/*
 * Shows the same course entries as a row and as a tile, one below the other, so that the two can
 * be compared. Small builders fill in a complete plan and course, and each sample overrides just
 * what makes its state.
 */
import { html } from 'lit';
import { examples } from '../../testing/examples';
import type { CourseRecord, PlanRecord } from './course-card';
import './zux-card-course';
import './zux-card-course-row';

/**
 * One day in milliseconds: 24 * 60 * 60 * 1000.
 */
const DAY = 86_400_000;
/**
 * The spread comes last so that a sample can replace any default. Spreading the string '12345678'
 * gives eight references, which makes a plan of eight lessons; 'Done' has finished all 8.
 */
const plan = (more: PlanRecord & object = {}): PlanRecord => ({
  title: 'Fresh until the last day',
  description: 'Dates, markdowns and the food bank',
  availablePoints: 80,
  missiondescriptionsRef: [...'12345678'],
  isRatingEnabled: true,
  ...more,
});
/**
 * Hides the global `window` throughout this module. 'Late' was assigned nine days ago, which is
 * beyond the 7 given here.
 */
const window = { timeConstraintMode: 'timeperiod', availableAfter: 0, availableFor: 7 };
const course = (more: CourseRecord): CourseRecord => ({ _id: 'course', plan: plan(), assignmentDate: new Date(), ...more });

/**
 * The last sample is a bare plan without a course around it, since the cards accept both.
 */
const ENTRIES: Record<string, CourseRecord> = {
  'Under way': course({ plan: plan(window), finishedLessonsCount: 3, earnedPoints: 29.5 }),
  Late: course({ plan: plan(window), assignmentDate: new Date(Date.now() - 9 * DAY), finishedLessonsCount: 1 }),
  'Not open yet': course({ plan: plan({ ...window, availableAfter: 4 } as PlanRecord), isLocked: true }),
  Done: course({ finishedLessonsCount: 8, earnedPoints: 80, rating: 4 }),
  'A plan that is offered': plan({ isActive: false }),
};

export default examples(
  'zux-card-course-row',
  Object.fromEntries(
    Object.entries(ENTRIES).map(([name, entry]) => [
      name,
      () => html`
        <zux-card-course-row class="show-bookmark" .entry=${entry}></zux-card-course-row>
        <zux-card-course style="width:18rem;margin-top:1rem" .entry=${entry}></zux-card-course>
      `,
    ]),
  ),
);
