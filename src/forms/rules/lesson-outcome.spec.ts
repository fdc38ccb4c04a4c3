/*
 * Checks how an attempt at a lesson is turned into points, a pass and a percentage. Four questions
 * on four pages share the right answer "yes", so each case only lists values by position.
 * `finishLesson` marks the answers object it is given, and later checks read those marks.
 */
import { countCorrectAnswers, finishLesson, mostPoints } from './lesson-outcome';

/**
 * The names need the shape 8-4-4-4-12, because `countCorrectAnswers` skips entries with other
 * names.
 */
const ids = ['1', '2', '3', '4'].map((digit) => `${digit.repeat(8)}-1111-4111-8111-111111111111`);
const slides = ids.map((name) => ({ items: [{ name, type: 'text', answer: 'yes' }] })) as never;
/**
 * Fewer values than questions leave the last questions without an entry.
 */
const answered = (...values: string[]): Record<string, unknown> =>
  Object.fromEntries(values.map((value, at) => [ids[at], { value }]));
const level = (at: number, confidenceLevel: string) => ({ fieldName: ids[at], confidenceLevel });

describe('the outcome of a lesson', () => {
  // Three of four give 25 × 0.75 = 18.75, rounded to 19, and one of four gives 6.25, rounded to 6.
  it.each([
    ['a quiz, three of four', { lessonType: 'quizz', points: 25, minValue: 3 }, ['yes', 'yes', 'yes', 'no'], 19, true],
    ['a quiz, too few', { lessonType: 'quizz', points: 25, minValue: 3 }, ['yes', 'no'], 6, false],
    [
      'a quiz that wants more right answers than it has questions',
      { lessonType: 'quizz', points: 25, minValue: 9 },
      ['yes', 'yes', 'yes', 'yes'],
      25,
      true,
    ],
    ['a quiz without a minimum', { lessonType: 'quizz', points: 25 }, [], 0, true],
    ['a document, whatever was answered', { lessonType: 'document', points: 10, minValue: 4 }, ['no'], 10, true],
  ])('is reckoned for %s', (_, lesson, values, points, validated) => {
    const answers = answered(...values);
    const right = values.filter((value) => value === 'yes').length;
    // Wrong answers count as completed too.
    expect(finishLesson({ ...lesson, slides }, answers)).toEqual({
      points,
      validated,
      score: { value: 25 * right, isPercentage: true, completed: values.length },
    });
    // Works only after `finishLesson`, which has set `fieldValidity` in these same answers.
    expect(countCorrectAnswers(answers)).toBe(right);
  });

  it.each([
    ['less than it asks for', { min: 80 }, 40, false],
    ['as much as it asks for', { min: 80 }, 80, true],
    ['no score, where none is asked for', {}, undefined, true],
  ])('lets a package decide that has reached %s', (_, settings, value, validated) => {
    const [name] = ids;
    const packages = [{ items: [{ name, type: 'scorm', ...settings }] }] as never;
    // Without `minValue`, passing depends on the `min` of the package.
    expect(finishLesson({ lessonType: 'scorm', slides: packages }, { [name!]: { value } }).validated).toBe(validated);
  });

  it('asks nothing on a page that only informs', () => {
    const informed = [...(slides as object[]), { items: [{ name: 'more', type: 'information' }] }] as never;
    const lesson = { lessonType: 'confidencequiz', pointsPerQuestion: 10, slides: informed };
    // Each question can earn 10 points plus 3 for high confidence, and the fifth page adds none.
    expect(mostPoints(lesson)).toBe(4 * 13);
  });

  it('counts how sure somebody was, also where it ends at nothing', () => {
    const lesson = { lessonType: 'confidencequiz', points: 30, pointsPerQuestion: 10, slides };
    const confidenceLevels = [level(0, 'high'), level(1, 'low'), level(2, 'high'), level(3, 'low')] as never;
    // Right and sure earns 10 + 3, right but unsure 10 - 2, wrong but sure -3, and wrong and
    // unsure 0. The lesson's own 30 points play no part.
    expect(finishLesson(lesson, { ...answered('yes', 'yes', 'no', 'no'), confidenceLevels }).points).toBe(13 + 8 - 3);
    expect(finishLesson(lesson, { ...answered('no', 'no', 'no', 'no'), confidenceLevels: [] }).points).toBe(0);
    expect(mostPoints(lesson)).toBe(4 * 13);
  });
});
