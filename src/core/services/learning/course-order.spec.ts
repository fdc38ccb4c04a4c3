/*
 * Checks how a learner's courses are sorted and which lessons of a journey are open. The inputs
 * are deliberately out of order, so the expected lists show the work of the sorting. Dates are
 * relative to now, because the comparison reads the current time.
 */
import type { Course } from '@models/course.model';
import { compareByAssignment, compareCoursesByDate } from './course-order';
import type { LessonDescription } from './lesson-descriptions.service';
import { courseLessons } from './lesson-entries';

const DAY = 86_400_000;
/**
 * By default a course has one lesson and 7 days from its assignment, so one assigned 8 days ago is
 * a day late. `more` changes the plan, `own` the course around it.
 */
const course = (title: string, assignedDaysAgo: number, more: object = {}, own: object = {}): Course =>
  ({
    _id: title,
    assignmentDate: new Date(Date.now() - assignedDaysAgo * DAY),
    ...own,
    plan: { title, missiondescriptionsRef: ['1'], timeConstraintMode: 'timeperiod', availableAfter: 0, availableFor: 7, ...more },
  }) as Course;

it('The course that is most overdue comes first, then what ends next, what opens later, and what is done', () => {
  const courses = [
    { _id: 'without plan' } as Course,
    course('done', 20, {}, { finishedLessonsCount: 1 }),
    course('opens in 9 days', 1, { availableAfter: 10 }),
    course('whenever B', 1, { timeConstraintMode: null }),
    course('ends in 6 days', 1),
    course('opens in 2 days', 1, { availableAfter: 3 }),
    course('ends in 3 days', 4),
    course('late since yesterday', 8),
    course('late for a week', 14),
  ];
  // Overdue courses go by hours late: 14 days minus 7 is 168 hours, which comes before 24. A
  // course without a plan follows even the finished ones.
  expect(courses.sort(compareCoursesByDate).map(({ _id }) => _id)).toEqual([
    ...['late for a week', 'late since yesterday', 'ends in 3 days', 'ends in 6 days', 'whenever B'],
    ...['opens in 2 days', 'opens in 9 days', 'done', 'without plan'],
  ]);
  const own = { isSelfAssigned: true };
  // A missing flag counts as false, so `{}` ranks with the courses that others have assigned.
  expect([own, {}, own, { isSelfAssigned: false }].sort(compareByAssignment).map((one) => one === own)).toEqual([
    ...[false, false, true, true],
  ]);
});

it('In a journey a lesson opens when the one before is passed, and stays open once it was taken; a draft waits for its author', () => {
  const ids = ['passed', 'draft', 'failed', 'untouched', 'passed later'];
  const slidesOf = (_id: string) => [{ items: _id === 'draft' ? [] : [{ name: 'q' }] }];
  // Reversed, so that the expected sequence can come only from `order`.
  const lessons = ids.map((_id, order) => ({ _id, order, points: 10, slides: slidesOf(_id) }) as LessonDescription).reverse();
  const taken = (_id: string, validated: boolean, points: number) => ({
    _id,
    planRef: 'plan',
    status: 'finished' as const,
    validated,
    points,
  });
  // `passed` has a passed and a failed attempt; the failed one must neither lock the lesson nor
  // lower its 8 points.
  const results = [
    taken('passed', true, 8),
    taken('passed', false, 2),
    taken('failed', false, 0),
    taken('passed later', true, 10),
  ];
  const plan = { _id: 'plan', enableJourney: true };
  const found = courseLessons({ _id: 'course', planRef: 'plan', plan } as never, lessons, results);
  // `untouched` is locked because `failed` before it was not passed, while `passed later` stays
  // open through its own result.
  expect(found.lessons.map(({ _id, locked, points }) => [_id, locked ?? false, points])).toEqual([
    ...[
      ['passed', false, 8],
      ['draft', true, 0],
      ['failed', false, 0],
      ['untouched', true, 0],
      ['passed later', false, 10],
    ],
  ]);
  // Two lessons are passed, and all five count towards the available points, the draft included: 5
  // times 10 is 50.
  expect([found.finishedLessonsCount, found.availablePoints]).toEqual([2, 50]);
});
