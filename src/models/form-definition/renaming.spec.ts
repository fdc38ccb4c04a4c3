/*
 * Checks that whatever refers to an option by its text still means the same after the option is
 * renamed, moved, translated or cloned. A small form with one choice is built anew for each test,
 * and `roleOf` sums up what that form says about the option at a given place. Tests change the
 * form in place and compare these summaries with `before`, taken from an untouched form. The last
 * test covers an option that was deleted without going through `changeOptions`.
 */
import { FormFieldType as T } from '@helpers/field-types';
import { deepCopy } from '@helpers/objects';
import type { FormCondition, FormField } from '../form-field';
import { conditionsOf } from './conditions';
import type { FormDefinition, Scoring } from './definition';
import { changeOptions, remapConditions } from './renaming';
import { computeScoringTotals } from './scoring';
import { alignScorings, withFormerScores } from './scorings';
import { translateFormContent } from './texts';
import { renewTranslationKeys, restoreFieldTexts, usedTranslations, type TranslationEntry } from './translations';

/**
 * The second option contains a dot on purpose: score members are written with an underscore
 * instead, so its points stand under `stateCold, 1_5°`.
 */
const state: FormField = {
  name: 'state',
  title: 'State of the fridge',
  type: T.select,
  opValues: [['Good', 'Cold, 1.5°', 'Broken']],
  values: ['Good', 'Cold, 1.5°', 'Broken'],
  valuesColor: [{ key: 'Cold, 1.5°', value: '#276ef1' }],
  valuesType: [{ key: 'Broken', value: 'unsatisfactory' }],
  answer: ['Good'],
};
/**
 * The condition carries its own copy of the tested field's options. `remapConditions` compares
 * that copy with the present options to find out what was renamed.
 */
const isCold: FormCondition = {
  _id: 'c1',
  type: 'field',
  operator: 'in',
  field: { name: 'state', title: state.title, type: T.select, values: deepCopy(state.values) },
  values: ['Cold, 1.5°'],
};

/**
 * Returns a fresh copy on each call, because the functions under test change the form in place and
 * `state` and `isCold` are shared by all tests. The same condition sits on a field, a page and a
 * workflow step.
 */
const fridges = (): FormDefinition =>
  deepCopy({
    title: 'Cold chain',
    slides: [
      { _id: 'p1', title: 'Fridges', items: [state, { name: 'why', title: 'Why?', type: T.textarea, condition: [isCold] }] },
      { _id: 'p2', title: 'Repair', items: [], condition: [isCold] },
    ],
    scoring: [
      {
        title: 'Safety',
        selectedFields: [{ name: 'state', type: T.select }],
        stateGood: 5,
        'stateCold, 1_5°': 3,
        stateBroken: 0,
      },
    ],
    workflow: { steps: [{ _id: 's1', type: 'simple', conditions: [isCold] }] },
  });

/** Everything that the form says about the option at this place. */
function roleOf(form: FormDefinition, place: number) {
  const field = form.slides![0].items[0];
  const option = field.opValues![0][place];
  const scoring = computeScoringTotals(alignScorings(form.scoring!, form.slides!)[0]);
  const conditions = [
    ...conditionsOf(form.slides![0].items[1]),
    ...conditionsOf(form.slides![1]),
    ...form.workflow!.steps[0].conditions!,
  ];
  // Holds no option text, so summaries stay comparable after a rename. For place 1 of the
  // untouched form, `shows` is 3 and `isRight` is false.
  return {
    copy: field.values![place] === option,
    score: scoring[`state${String(option).replaceAll('.', '_')}`],
    total: scoring.total,
    colour: field.valuesColor!.find(({ key }) => key === option)?.value,
    type: field.valuesType!.find(({ key }) => key === option)?.value,
    shows: conditions.filter(({ values }) => (values as unknown[]).includes(option)).length,
    isRight: (field.answer as unknown[]).includes(option),
  };
}

const before = [0, 1, 2].map((place) => roleOf(fridges(), place));

/**
 * For each new place, the last list gives the place the option had before, or null if it is new.
 * With equal lengths a rename is found by number, so `Chilly` at index 1 replaces `Cold, 1.5°`
 * even though its neighbours swapped.
 */
const changes: [what: string, options: string[], placesBefore: (number | null)[]][] = [
  ['renamed', ['Good', 'Chilly', 'Broken'], [0, 1, 2]],
  ['moved', ['Broken', 'Good', 'Cold, 1.5°'], [2, 0, 1]],
  ['renamed while others moved', ['Broken', 'Chilly', 'Good'], [2, 1, 0]],
  ['added', ['Good', 'Warm', 'Cold, 1.5°', 'Broken'], [0, null, 1, 2]],
  ['deleted', ['Good', 'Broken'], [0, 2]],
];

it('A choice that was renamed keeps its points for the answers that name it still', () => {
  const form = fridges();
  changeOptions(form, form.slides![0].items[0], ['Good', 'Chilly', 'Broken']);
  const scoring = withFormerScores(form.scoring, fridges().scoring);
  expect(scoring).toMatchObject([{ stateChilly: 3, 'stateCold, 1_5°': 3 }]);
  // The scoring now holds the 3 points under both the old and the new text, yet the total must
  // stay 5.
  expect(computeScoringTotals(alignScorings(scoring, form.slides!)[0]).total).toBe(5);
});

it.each(changes)('An option that is %s keeps scores, decorations, conditions and steps', (_, options, places) => {
  const form = fridges();
  changeOptions(form, form.slides![0].items[0], options);
  places.forEach((place, index) => {
    if (place !== null) expect(roleOf(form, index)).toEqual(before[place]);
  });
});

it('A translated form means the same, so does its clone with texts of its own, and the form with its texts back', () => {
  const meaning = (form: FormDefinition) => [0, 1, 2].map((place) => roleOf(form, place));
  const form = fridges();
  const translations: TranslationEntry[] = [];
  expect(translateFormContent(form, translations, 'en')).toBe(true);
  expect(translations.find(({ type }) => type === 'opValues[0][1]')).toMatchObject({
    location: 'field',
    value: 'Cold, 1.5°',
    en: 'Cold, 1.5°',
  });
  expect(JSON.stringify(form)).not.toMatch(/Cold|Good|Fridges|Why/);
  expect(meaning(form)).toEqual(before);
  expect(translateFormContent(form, translations, 'en')).toBe(false);

  const clone = deepCopy(form);
  // The clone gets keys of its own, in place, and their entries are returned. None of the former
  // entries may still be in use by it.
  const copies = renewTranslationKeys(clone, translations, 'en');
  expect(copies).toHaveLength(translations.length);
  expect(usedTranslations(translations, clone).usedTranslations).toEqual([]);
  expect(meaning(clone)).toEqual(before);

  restoreFieldTexts(clone, copies);
  const { scoring, ...rest } = clone;
  const { scoring: original, ...expected } = fridges();
  expect(rest).toEqual(expected);
  // Compared apart from the rest and more loosely: additional members are accepted, and
  // `selectedFields` is left out.
  expect(scoring![0]).toMatchObject(omitFields(original![0]));
});

const omitFields = ({ selectedFields: _, ...scoring }: Scoring) => scoring;

it('A condition no longer compares with an option that is gone', () => {
  const form = fridges();
  // Both lists must change: `remapConditions` skips a field with empty `values` but reads the
  // options from `opValues` first. As nothing new stands behind `Good`, the missing option counts
  // as deleted, not renamed.
  form.slides![0].items[0].values = ['Good', 'Broken'];
  form.slides![0].items[0].opValues = [['Good', 'Broken']];
  remapConditions(form.slides!, form.workflow);
  expect(form.workflow!.steps[0].conditions![0]).toMatchObject({ values: [], field: { values: ['Good', 'Broken'] } });
});
