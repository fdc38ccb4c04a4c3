/*
 * Checks three things that are done with the fields of a form: scoring the answers, marking them
 * as right or wrong, and grouping fields into tabs. The scoring cases share one set of fields and
 * scores, which `score` completes with totals before it runs the calculation on a new mission. The
 * marking cases build new answers each time, because marking writes into them.
 */
import { FormFieldType } from '@helpers/field-types';
import type { ScoredField, Scoring } from '@models/form-definition/definition';
import { computeScoringTotals } from '@models/form-definition/scoring';
import type { FormField } from '@models/form-field';
import { calculateConfidencePoints, calculateScoringQuizz, updateDataFieldType } from './marking';
import { type ScoredMission, calculateScoring } from './scoring';
import { getSlides, hasTabs } from './tab-pages';

const { select, selectmulti, starrating, number, range, photo, checkbox, text, ranking, scorm, toggle, selectbuttons } =
  FormFieldType;

const choice = { name: 'c', type: select, values: ['Good', '1.5.2', 'value', 'N/A'] };
const many = { name: 'm', type: selectmulti, values: ['A', 'B', 'C'] };
const stars = { name: 's', type: starrating };
const buttons = { name: 'b', type: starrating, useButtons: true };
const amount = { name: 'n', type: number, max: 10 };
const picture = { name: 'p', type: photo };
const fields: ScoredField[] = [choice, many, stars, buttons, amount, picture];
/**
 * A choice has its score under the field's name followed by the choice, with dots turned into
 * underscores. The choice "value" gets a trailing underscore, which keeps it apart from keys such
 * as `pvalue`, where a whole object is stored. Ratings and numbers have one factor under their
 * name alone.
 */
const scores = {
  cGood: 10,
  c1_5_2: 5,
  cvalue_: 1,
  'cN/A': -1337,
  mA: 2,
  mB: 3,
  mC: -1,
  s: 2,
  b: 1,
  n: 0.5,
  pvalue: { visible: 4, 'value/true': 4, 'novalue/false': 0 },
};
const toData = (answers: Record<string, unknown>) =>
  Object.fromEntries(Object.entries(answers).map(([name, value]) => [name, { value }]));

/**
 * The scores are cloned, so that no case can change the nested `pvalue` for the next. Settings are
 * spread last and can therefore replace scores and `selectedFields` too. Other slides do not
 * change `selectedFields`, which still names all six fields.
 */
function score(answers: Record<string, unknown>, settings: Partial<Scoring> = {}, slides = [{ items: fields as FormField[] }]) {
  const scoring = computeScoringTotals({ ...structuredClone(scores), selectedFields: fields, title: 'Visit', ...settings });
  const mission: ScoredMission = { description: { slides, scoring: [scoring] } };
  calculateScoring(mission, toData(answers), {});
  return mission as ScoredMission & { score: { value: number; displayTotal: number } };
}

describe('The score of a form', () => {
  // The highest scores of the fields are 10, 5, 10, 4, 5 and 4. Ratings, numbers and photos only count towards the total
  // when they are answered.
  const cases: [answers: Record<string, unknown>, value: number, total: number][] = [
    [{}, 0, 15],
    [{ c: 'Good' }, 10, 15],
    [{ c: '1.5.2' }, 5, 15],
    [{ c: 'value' }, 1, 15],
    [{ c: 'N/A' }, 0, 5],
    [{ m: ['A', 'B', 'C'] }, 4, 15],
    [{ s: 4 }, 8, 25],
    // This rating has buttons from 0 to 4, so 0 is an answer.
    [{ b: 0 }, 0, 19],
    [{ b: 4 }, 4, 19],
    [{ n: 7 }, 3.5, 20],
    [{ n: [7, null, 5] }, 6, 25],
    [{ n: -1337 }, 0, 15],
    [{ p: [{ _downloadURL: 'p.jpg' }] }, 4, 19],
    [{ p: null }, 0, 19],
  ];
  it.each(cases)('%j: %d of %d', (answers, value, total) => {
    expect(score(answers).score).toEqual({ value, total, displayTotal: total });
  });

  it('leaves out what is hidden, and the pages that are', () => {
    // No answer named x is ever given, so this condition is not met.
    const condition = [{ type: 'field', field: { name: 'x', type: toggle }, operator: 'equals', values: [true] }];
    const hiddenPage = [{ items: [choice, many] }, { items: [stars, buttons, amount, picture], condition }];
    // The five stars would add 10 to both numbers if their page were shown.
    expect(score({ c: 'Good', s: 5 }, {}, hiddenPage).score).toMatchObject({ value: 10, displayTotal: 15 });
    const hiddenField = [{ items: [{ ...choice, condition }, many] }];
    // The hidden choice loses its 10 points although it has an answer, and its maximum goes too: A
    // earns 2 of the remaining 5.
    expect(score({ c: 'Good', m: ['A'] }, {}, hiddenField).score).toMatchObject({ value: 2, displayTotal: 5 });
  });

  it('may be a percentage, start somewhere, and validate the mission', () => {
    // 5 + 5 × 2 = 15 of 25 points are 60 percent.
    expect(score({ c: '1.5.2', s: 5 }, { isPercentage: true }).score).toMatchObject({ value: 60, displayTotal: 100 });
    // The initial value counts towards the minimum, and reaching it exactly is enough: 3 + 10 =
    // 13.
    expect(score({ c: 'Good' }, { initialValue: 3, minValue: 13 }).validated).toBe(true);
    // A score that is too low leaves `validated` unset instead of making it false.
    expect(score({ c: 'Good' }, { minValue: 13 }).validated).toBeUndefined();
    // The only question drops out here, so there is no total to divide by, and the result has to
    // be 0 rather than NaN.
    expect(score({ c: 'N/A' }, { isPercentage: true, selectedFields: [choice] }).score).toMatchObject({ value: 0 });
    // A form may also start at 100 and only lose points: 100 - 10 - 20 = 70.
    const deductions = { isPercentage: true, initialValue: 100, selectedFields: [many], mA: -10, mB: -20, mC: 0 };
    expect(score({ m: ['A', 'B'] }, deductions).score).toMatchObject({ value: 70, displayTotal: 100 });
  });

  it('has one result for each secondary scoring', () => {
    // The active scoring supplies `score`, although it comes second. The other one goes to
    // `extraScores` under its title.
    const scoring = [
      { title: 'Safety', c1: 1, selectedFields: [] },
      { title: 'Visit', isActive: true, initialValue: 2 },
    ];
    const mission: ScoredMission = { description: { scoring } };
    calculateScoring(mission, {}, {});
    expect(mission).toMatchObject({ score: { value: 2 }, extraScores: { Safety: { title: 'Safety', value: 0 } } });
  });

  it('reads the lower end of a range', () => {
    // The total is written out, because this case does not go through `computeScoringTotals`.
    const scoring = [
      { title: 'R', r: 2, rvalue: { visible: 20 }, total: 20, selectedFields: [{ name: 'r', type: range, max: 10 }] },
    ];
    const mission: ScoredMission = { description: { scoring } };
    calculateScoring(mission, { r: { value: [3, 8] } }, {});
    // The lower end counts, 3 × 2 = 6, where the upper one would give 16.
    expect(mission.score).toMatchObject({ value: 6, total: 20 });
  });
});

describe('Marking', () => {
  const quiz: FormField[] = [
    { name: 'a', type: select, title: 'Colour?', answer: ['Red'], explanation: 'It is.' },
    { name: 'b', type: checkbox, answer: false },
    { name: 'c', type: ranking, answer: ['1', '2'] },
    { name: 'd', type: text },
    { name: 'e', type: scorm, min: 50 },
  ];
  // A function, so that marks written by one test do not reach another.
  const data = () => toData({ a: 'Red', b: false, c: ['2', '1'], d: 'x' });

  it('counts right answers out of questions', () => {
    const mission: { score?: object } = {};
    calculateScoringQuizz(mission, [{ items: quiz }], data());
    // The text field has no expected answer and is no question. The package is one, even
    // unanswered. The colour and the unticked checkbox are right, since false is an answer like
    // any other, but the ranking is in the wrong order.
    expect(mission.score).toEqual({ total: 4, value: 2 });
  });

  it('tells each answer what it is, and what it earned', () => {
    const answers = data();
    const confidenceLevels = [
      { fieldName: 'a', confidenceLevel: 'low' as const },
      { fieldName: 'c', confidenceLevel: 'high' as const },
    ];
    updateDataFieldType(answers, quiz, { confidenceLevels, pointsPerQuestion: 10 });
    expect(answers['a']).toMatchObject({
      fieldTitle: 'Colour?',
      fieldValidity: true,
      explanation: 'It is.',
      earnedConfidencePoints: -2,
      earnedQuestionPoints: 10,
    });
    expect([answers['c'], answers['d']]).toMatchObject([
      { fieldValidity: false, earnedConfidencePoints: -3 },
      { fieldType: text },
    ]);
    // The colour earns 10 - 2 and the ranking -3. The checkbox is right but has no confidence
    // level, so it earns just its 10: 8 + 10 - 3 = 15.
    expect(calculateConfidencePoints([{ items: quiz }], answers, 10)).toBe(15);
    expect(calculateConfidencePoints(null, answers)).toBeUndefined();
  });

  it('counts the bands of an audit', () => {
    const valuesType = [
      { key: 'Yes', value: 'satisfactory' },
      { key: 'No', value: 'unsatisfactory' },
      { key: 'None', value: 'nonapplicable' },
    ];
    const audit = ['a', 'b', 'c'].map((name) => ({ name, type: selectbuttons, valuesType }));
    // Each selected option is counted by itself, so b adds to two counters. "Maybe" belongs to no
    // band and adds to none.
    const answers = toData({ a: 'Yes', b: ['Yes', 'None'], c: 'Maybe' });
    updateDataFieldType(answers, audit);
    expect(answers).toMatchObject({
      a: { valueType: 'satisfactory' },
      satisfactoryCount: 2,
      unsatisfactoryCount: 0,
      nonapplicableCount: 1,
    });
  });
});

describe('Tabs', () => {
  const order = (...fields: Partial<FormField>[]) => getSlides(fields as FormField[]).map(({ value }) => value);

  it('come in their order, fields without one first', () => {
    // Tabs keep the order in which they first occur, not that of the alphabet.
    expect(order({ tab: 'B' }, { tab: 'A' }, {})).toEqual(['GENERAL', 'B', 'A']);
    // A tab with an index comes after one that has none.
    expect(order({ tab: 'B', tabIndex: 5 }, { tab: 'A' }, {})).toEqual(['GENERAL', 'A', 'B']);
    expect(order({ tab: 'A' }, { tab: 'A' })).toEqual(['A']);
    // `tabValue` alone does not make a tab.
    expect(hasTabs([{ name: 'a', tabValue: 'A' }])).toBe(false);
    const [page] = getSlides([
      { name: 'a', tab: 'A' },
      { name: 'b', tab: 'A', tabCondition: 'x == 1' },
    ]);
    // The condition comes from the second field, so it need not be on the first one of the tab.
    expect(page).toMatchObject({ condition: 'x == 1', items: [{ name: 'a' }, { name: 'b' }] });
  });
});
