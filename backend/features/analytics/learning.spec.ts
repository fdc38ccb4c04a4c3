/** What the client asks about lessons, counted here as for a real one. */
import {
  answers,
  distinctBadges,
  lessonCounts,
  outcomes,
  quizzes,
  remainingPoints,
} from '@core/services/learning/lesson-queries';
import { subtractFromDate } from '@helpers/dates';
import {
  getCompletedLessonsChartDefinition,
  getLessonsCompletedDelta2WeekChartDefinition,
  getSuccessRateChartDefinition,
} from '@kpis/definitions/learning-charts';
import type { ChartDefinition, KpiDataRow } from '@kpis/kpi-type';
import { reviveDates } from '../../http/dates';
import { aggregate } from '../../query/pipeline';

type Row = Record<string, unknown>;

const lesson = (_id: string, lessonType: string, points: number, more: object = {}): Row => ({
  _id,
  lessonType,
  points,
  plansRef: ['plan'],
  _lmt: new Date(2026, 4, 1),
  ...more,
});
/**
 * Rows by collection name, for stages that look into other collections. The plan 'archived' and
 * the badge 'deleted', used in the results below, have no row here.
 */
const OTHERS: Record<string, Row[]> = {
  missiondescription: [
    ...[lesson('quiz', 'quizz', 100), lesson('clock', 'timedquizz', 50), lesson('read', 'document', 10)],
    lesson('once', 'quizz', 100, { preventRetry: true }),
  ],
  plans: [{ _id: 'plan', title: 'Fresh' }],
  badges: [{ _id: 'star' }],
  courses: [{ _id: 'course', planRef: 'plan', ownerRef: 'ada', assignmentDate: new Date(2026, 3, 1) }],
};
/**
 * The id joins lesson and points, as in 'quiz60', so results of one lesson need different points
 * to stay apart. The points also serve as the duration.
 */
const result = (descriptionRef: string, points: number, validated: boolean, more: object = {}): Row => ({
  _id: descriptionRef + points,
  type: 'lesson',
  status: 'finished',
  descriptionRef,
  points,
  validated,
  planRef: 'plan',
  courseRef: 'course',
  actualDuration: points,
  finishedDate: new Date(2026, 5, 3),
  ...more,
});
const RESULTS = [
  ...[result('quiz', 60, true, { badges: ['star'] }), result('clock', 50, true, { badges: ['star', 'deleted'] })],
  ...[result('read', 0, true), result('once', 10, false), result('quiz', 90, true, { planRef: 'archived' })],
];
/**
 * The stages pass through JSON before `reviveDates`, so only what survives as text reaches the
 * pipeline. The records are cloned so that a stage that changes them cannot spoil the shared rows
 * for the next check.
 */
const run = (records: Row[], stages: unknown): Row[] =>
  aggregate(structuredClone(records), reviveDates(JSON.parse(JSON.stringify(stages))), (name) =>
    name === 'lessons' ? RESULTS : (OTHERS[name] ?? []),
  ) as Row[];

it('Lessons are counted for their authors, and for learners what they can still win', () => {
  // The quiz now has results with 60, 90 and 0 points, the last one not validated: the average
  // duration is (60 + 90 + 0) / 3 = 50.
  const [quiz] = run([...RESULTS, result('quiz', 0, false)], outcomes());
  expect(quiz).toEqual({ _id: 'quiz', finished: 3, validated: 2, rejected: 1, count: 3, averageDuration: 50 });
  // Matching an array also compares its length, so the quiz alone may come back, with 100 - 60 =
  // 40. Its 90 points belong to the plan 'archived' and do not count; the clock already has its
  // full 50.
  expect(run(RESULTS, remainingPoints())).toMatchObject([
    { remainingPoints: 40, points: 60, description: { _id: 'quiz' }, plan: { title: 'Fresh' }, course: { ownerRef: 'ada' } },
  ]);
  // 'star' is held twice and 'deleted' has no record, which leaves one badge. Of the five results,
  // four are of quizzes, timed or not; 'read' is a document.
  expect([run(RESULTS, distinctBadges()), run(RESULTS, quizzes())]).toEqual([[{ count: 1 }], [{ count: 4 }]]);
  expect(run(OTHERS['courses']!, lessonCounts())).toMatchObject([
    { _id: 'course', all: 4, finished: 5, updateDate: new Date(2026, 5, 3), plan: { _id: 'plan' } },
  ]);
});

it('Each question has its right and wrong answers, with who is behind them', () => {
  const name = '6f1c0b1e-0000-4000-8000-000000000000';
  // Two right answers, one wrong and one not given, which must count on neither side.
  const given = [true, true, false, undefined].map((fieldValidity, at) => ({
    _id: String(at),
    missiondescriptionRef: 'quiz',
    ownerRef: `owner${at}`,
    [name]: { fieldValidity },
  }));
  const [row] = run(given, answers([name]));
  expect([row![`${name}_valid`], row![`${name}_unvalid`]]).toEqual([2, 1]);
  expect((row![`${name}_unvalid_ownerRef`] as unknown[]).filter(Boolean)).toEqual(['owner2']);
});

describe('charts of lessons', () => {
  const rowsOf = ({ aggregateOptions }: ChartDefinition, records: Row[]) => run(records, aggregateOptions) as KpiDataRow[];
  const daysAgo = (days: number): Row =>
    result(`day${days}`, 1, true, { finishedDate: subtractFromDate(new Date(), 'day', days) });

  it('set a week beside the one before, in whole per cent', async () => {
    const definition = getLessonsCompletedDelta2WeekChartDefinition();
    const compare = async (...days: number[]) => definition.mapTransform!(rowsOf(definition, days.map(daysAgo)), definition);
    // Days 0, 2 and 5 make 3 for this week, days 10 and 11 make 2 for the one before, and day 20
    // lies outside both: (3 - 2) / 2 is 50 per cent.
    expect(await compare(0, 2, 5, 10, 11, 20)).toEqual({ value: 3, delta: 50 });
    // With nothing in the week before, the delta is 100 and not the result of a division by zero.
    expect(await compare(2)).toEqual({ value: 1, delta: 100 });
  });

  it('place a week at the day of its last lesson, and rate months', () => {
    // Monday 1 June is not validated, Wednesday 3 June is. Both count as completed, but the
    // success rate is 1 of 2.
    const [monday, wednesday] = [1, 3].map((day) =>
      result(`june${day}`, 1, day > 1, { finishedDate: new Date(2026, 5, day, 12) }),
    );
    const weeks = rowsOf(getCompletedLessonsChartDefinition('column', 'last90days'), [monday!, wednesday!]);
    expect(weeks).toEqual([{ _id: '2026-06-03', value: 2, keys: ['june11', 'june31'] }]);
    expect(rowsOf(getSuccessRateChartDefinition('quiz'), [monday!, wednesday!])).toMatchObject([{ _id: '2026-06', value: 50 }]);
  });
});
