/*
 * Measures how long the rules, formulas and scoring of a large form take, without drawing
 * anything. The form, its answers and its scoring are built once when the module loads, and all
 * works share them. Each work runs one calculation repeatedly through timeOf and answers the
 * average in milliseconds.
 */
import { FormFieldType } from '@helpers/field-types';
import { applyComputedFields } from '@forms/rules/computed-fields';
import { formState } from '@forms/rules/form-state';
import { calculateScoring } from '@forms/rules/scoring';
import { computeScoringTotals } from '@models/form-definition/scoring';
import type { FormField } from '@models/form-field';
import type { Works } from './page';

const { select, number, text, formula, toggle } = FormFieldType;
const OPTIONS = ['Good', 'Fair', 'Poor'];

/** Every question has three rules. Some are expressions, others conditions on an earlier answer. */
const questions = Array.from({ length: 200 }, (_, index): FormField => {
  // The first question has none above it, so it refers to itself.
  const above = `q${Math.max(0, index - 1)}`;
  const type = [select, number, text, toggle][index % 4];
  // The answer to q0 is Good, so this condition holds, and its notin variant below does not.
  const condition = { type: 'field', field: { name: 'q0', type: select }, operator: 'in', values: ['Good', 'Fair'] };
  return {
    name: `q${index}`,
    title: `Question ${index}`,
    type,
    ...(type === select && { values: OPTIONS }),
    condition: index % 3 ? [condition] : `not (isNullOrEmpty(getAttributeValue("${above}.value")) == 1 and q0.value == "Poor")`,
    required: `length("${above}.value") > ${index % 5}`,
    readonly: index % 2 ? 'q1.value == 5' : [{ ...condition, operator: 'notin' }],
  };
});
/**
 * Questions 1, 5, 9 and so on up to 37 are numbers, since the types repeat every four. With the
 * answers below, f0 is 1 * 2 + 5 = 7.
 */
const formulas = Array.from({ length: 10 }, (_, index): FormField => ({
  name: `f${index}`,
  type: formula,
  formula: `Question ${index * 4 + 1} * 2 + Question 5`,
}));
const slides = [{ items: [...questions, ...formulas] }];
/**
 * Toggles are answered with true, numbers and texts with their index.
 */
const answers = Object.fromEntries(
  questions.map(({ name, type }, index) => [name, { value: type === select ? OPTIONS[index % 2] : type === toggle || index }]),
);
/**
 * Each question gets the entry 1 under its name, and each option its place in the list: q0Good is
 * 0, q0Fair 1 and q0Poor 2.
 */
const scoring = computeScoringTotals({
  title: 'Visit',
  selectedFields: questions,
  ...Object.fromEntries(questions.flatMap(({ name }) => [[name, 1], ...OPTIONS.map((option, score) => [name + option, score])])),
});

const RUNS = 20;
/**
 * The average milliseconds of one run. The first run is not counted, as a form that is being filled in has evaluated its
 * rules before.
 */
function timeOf(run: () => unknown): number {
  run();
  const start = performance.now();
  for (let count = 0; count < RUNS; count++) run();
  return (performance.now() - start) / RUNS;
}

export const works: Works = {
  rules: () => timeOf(() => formState({ slides }, answers, {}, { suffix: '.value' })),
  formulas: () => timeOf(() => applyComputedFields(slides, answers, '.value')),
  scores: () => timeOf(() => calculateScoring({ description: { slides, scoring: [scoring] } }, answers, {})),
};
