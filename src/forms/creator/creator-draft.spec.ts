/*
 * Checks that a draft keeps its questions, conditions and scorings consistent while they are
 * edited. The tests build small forms with `draftOf`, change them through the methods of the
 * draft, and compare the names on each page or the conditions that are left. Some change a
 * question directly and then call `commit`, as the settings forms do. The last test needs the
 * draft only to begin a condition, and checks how answers are turned into its values and back.
 */
import { FormFieldType } from '@helpers/field-types';
import { getSlideFields } from '@helpers/conditions/field-value';
import type { FormDefinition, FormField } from '@models/form-definition/definition';
import { pageStorageForm } from '@models/form-definition/normal-form';
import { changeOptions } from '@models/form-definition/renaming';
import { FieldCategory } from '@models/shared/field-catalogue';
import { answersOf, conditionFields, isCompleteCondition, withAnswers } from './condition-form';
import { CreatorDraft } from './creator-draft';
import { scoresOf, withScore } from './score-editor';

const T = FormFieldType;
/**
 * Quotes, a comma, a point and markup: an option that is split or escaped on the way would no
 * longer equal the one that was chosen.
 */
const OPTIONS = ['Red, "dark"', 'Version 1.5', "It's <b>new</b>"];
/**
 * The title equals the name, and `more` comes last so that it can replace either.
 */
const field = (name: string, type = T.text, more: Partial<FormField> = {}) =>
  ({ name, title: name, type, category: FieldCategory.text, ...more }) as FormField;

/**
 * A mission has no readable names, so copies get generated ones. The tests therefore read the
 * names of copies from the draft.
 */
function draftOf(...pages: FormField[][]): CreatorDraft {
  const slides = pages.map((items, index) => ({ _id: `page${index}`, title: `Page ${index}`, items }));
  return new CreatorDraft({ _id: 'form', type: 'mission', slides });
}
/**
 * One string for each page, with the names in their order. A page without questions gives an empty
 * string.
 */
const namesOf = ({ slides }: CreatorDraft) => slides.map(({ items }) => items.map(({ name }) => name).join(' '));
/**
 * Gives a list whether the question has no condition, a single one or several.
 */
const conditionsOf = (draft: CreatorDraft, name: string) => [draft.fieldOf(name)?.condition ?? []].flat();

/** A form in which the question "why" is shown when "full" was answered with yes. */
function dependentDraft(): CreatorDraft {
  // The second page is empty, so that tests can move and copy questions to it.
  const draft = draftOf([field('full', T.checkbox), field('why'), field('last')], []);
  draft.attach(draft.beginCondition('full')!, { slideIndex: 0, name: 'why' });
  return draft;
}

it('keeps what depends on a field within its block, wherever that goes', () => {
  const draft = dependentDraft();
  expect(draft.blocks().map((block) => block.map(({ name }) => name))).toEqual([['full', 'why'], ['last']]);
  draft.moveBy('full', 1);
  expect(namesOf(draft)).toEqual(['last full why', '']);
  // Both names are needed, since `move` takes along only what it is given.
  draft.move(['full', 'why'], { slideIndex: 1 });
  expect([namesOf(draft), conditionsOf(draft, 'why').length]).toEqual([['last', 'full why'], 1]);
});

it('keeps a condition whose field is gone, but none that nothing can answer', () => {
  const draft = dependentDraft();
  // Taken before the deletion, after which "why" can no longer be found.
  const [condition] = conditionsOf(draft, 'why');
  draft.delete(['why']);
  draft.attach(condition as never, { slideIndex: 0, name: 'last' });
  expect(conditionsOf(draft, 'last')).toHaveLength(1);
  // Nothing can answer the condition without "full", so "last" must lose it.
  draft.delete(['full']);
  expect([namesOf(draft), conditionsOf(draft, 'last')]).toEqual([['last', ''], []]);
});

it('asks for the new answers of a field that has become another one', () => {
  const draft = draftOf([field('state', T.select, { values: ['Open', 'Closed'] }), field('why')]);
  draft.attach(draft.beginCondition('state')!, { slideIndex: 0, name: 'why' });
  // The select becomes a checkbox, so the condition has to end up with `true` in place of an
  // option.
  Object.assign(draft.fieldOf('state')!, { title: 'Closed?', type: T.checkbox, values: undefined });
  draft.commit();
  const tested = { name: 'state', title: 'Closed?', type: T.checkbox };
  expect(conditionsOf(draft, 'why')).toMatchObject([{ operator: 'equals', values: [true], field: tested }]);
});

it('keeps the zeros that were typed before the first points', () => {
  const asked = field('full', T.select, { values: ['No', 'Partly', 'Yes'] });
  const zeros = withScore(withScore({ title: 'Score' }, asked, 'No', 0), asked, 'Partly', 0);
  // Zeros alone do not make the question a scored one, yet they must reappear once "Yes" gets 10
  // points.
  expect(zeros.selectedFields).toEqual([]);
  expect(scoresOf(withScore(zeros, asked, 'Yes', 10), asked).map(({ score }) => score)).toEqual([0, 0, 10]);
});

it('lets two fields depend on each other without an end', () => {
  const draft = dependentDraft();
  const condition = draft.beginCondition('why')!;
  const targets = ['full', 'last', null].map((name) => ({ slideIndex: 0, name }));
  // The condition tests "why", which depends on "full", so attaching it to "full" closes the
  // circle. "last" is not on that path. A null name means the whole page, which contains "why"
  // itself.
  expect(targets.map((target) => draft.isCircle(condition, target))).toEqual([true, false, true]);
  // `attach` does not refuse a circle, so the copying and storing below must come to an end with
  // one.
  draft.attach(condition, { slideIndex: 0, name: 'full' });
  draft.duplicate(['full', 'why']);
  draft.duplicatePage(0);
  // `JSON.stringify` throws on objects that contain themselves, so this also shows that the stored
  // pages have no such references.
  const stored = JSON.parse(JSON.stringify(pageStorageForm(draft.slides))) as FormDefinition['slides'];
  // Three questions and two copies make five, and the copied page doubles them.
  expect(getSlideFields(stored ?? [])).toHaveLength(10);
});

it('moves a field below a condition among those that depend on the same', () => {
  const draft = draftOf([field('full', T.checkbox), field('why'), field('since'), field('last')]);
  const condition = draft.beginCondition('full')!;
  for (const name of ['why', 'since']) draft.attach(condition, { slideIndex: 0, name });
  draft.moveBy('why', 1);
  expect(namesOf(draft)).toEqual(['full since why last']);
  // "why" is already the last one below the condition, so this call changes nothing. It must not
  // leave the block.
  draft.moveBy('why', 1);
  draft.moveBy('full', 1);
  expect(namesOf(draft)).toEqual(['last full since why']);
});

it('gives the copy of a page conditions of its own', () => {
  const draft = dependentDraft();
  draft.attach(draft.beginCondition('last')!, { slideIndex: 1 });
  draft.duplicatePage(0);
  // The copy of a page is put directly behind the original, here at index 1.
  const [full, why] = draft.slides[1].items;
  expect(full.parentConditions).toMatchObject([{ fields: [{ name: why.name }] }]);
  const [condition] = conditionsOf(draft, 'why') as { _id: string }[];
  // Conditions are found by their `_id`. If the copy shared it, this change and the deletion below
  // would reach the copy too.
  draft.changeCondition({ ...condition, values: [false] } as never);
  expect(why.condition).toMatchObject([{ values: [true], field: { name: full.name } }]);
  draft.deleteCondition(condition!._id);
  expect([conditionsOf(draft, 'why').length, why.condition]).toMatchObject([0, { length: 1 }]);
});

it('lets questions that are copied together depend on each other, and on what was not copied as before', () => {
  const draft = dependentDraft();
  // A target without a name is the start of the page. The second copy is put behind the first, so
  // the order stays.
  draft.duplicate(['full', 'why'], { slideIndex: 1 });
  const [full, why] = draft.slides[1].items;
  expect(why.condition).toMatchObject([{ field: { name: full.name } }]);
  // Only "why" is copied now, so its condition still tests the original "full".
  draft.duplicate(['why'], { slideIndex: 1 });
  expect(draft.slides[1].items[0].condition).toMatchObject([{ field: { name: 'full' } }]);
});

it('drops what depends on a question that is gone, and keeps the conditions of a deleted page', () => {
  // No question is called "gone", so the constructor already removes this condition.
  const lost = { _id: 'lost', type: 'field', operator: 'equals', values: [true], field: { name: 'gone' } };
  const draft = draftOf([field('full', T.checkbox)], [field('why', T.text, { condition: [lost] as never })]);
  expect(conditionsOf(draft, 'why')).toEqual([]);
  draft.attach(draft.beginCondition('full')!, { slideIndex: 1, name: 'why' });
  draft.deletePage(1);
  expect(draft.fieldOf('full')?.parentConditions).toHaveLength(1);
});

it('marks the only score as the main one, also when that was deleted', () => {
  const draft = draftOf([]);
  draft.setScoring([{ title: 'Main', isActive: true }, { title: 'Other' }]);
  draft.setScoring(draft.scoring.slice(1));
  expect(draft.scoring).toMatchObject([{ title: 'Other', isActive: true }]);
});

it('counts the points of the questions as they are', () => {
  const draft = draftOf([field('clean', T.select, { values: ['Yes', 'No'] }), field('stars', T.starrating, { max: 5 })]);
  const [clean, stars] = ['clean', 'stars'].map((name) => draft.fieldOf(name)!);
  const scored = withScore(withScore({ title: 'Score' }, clean!, 'Yes', 10), clean!, 'No', 4);
  draft.setScoring([withScore(scored, stars!, 'value', 1)]);
  // Read anew each time, because `commit` assigns a new value to `form.scoring`.
  const total = () => draft.scoring[0].total;
  // The best option gives 10 and five stars give 5. With ten stars it is 10 + 10 = 20, and when
  // only "No" counts, 4 + 10 = 14.
  expect(total()).toBe(15);
  changeOptions(draft.form, clean!, ['All clean', 'No']);
  stars!.max = 10;
  draft.commit();
  expect(total()).toBe(20);
  clean!.opValues = [['No']];
  draft.commit();
  expect(total()).toBe(14);
  draft.delete(['stars']);
  expect(draft.scoring[0]).toMatchObject({ total: 4, selectedFields: [{ name: 'clean' }] });
  expect(draft.scoring[0]).not.toHaveProperty('stars');
});

// Each row has a name, the tested question, the answers and the number of values to be stored.
// `false` and 0 are included because they are real answers and must not count as missing.
it.each([
  ['one option', field('colour', T.select, { values: OPTIONS }), { operator: 'equals', values: OPTIONS[0] }, 1],
  ['several options', field('colour', T.select, { values: OPTIONS }), { operator: 'in', values: OPTIONS }, 3],
  ['both ends', field('count', T.number), { operator: 'between', from: 0, values: 7 }, 2],
  ['no', field('full', T.checkbox), { operator: 'equals', values: false }, 1],
  ['the first of its buttons', field('mark', T.starrating, { useButtons: true }), { operator: 'equals', values: 0 }, 1],
])('compares with %s, and shows it again as it was chosen', (_, tested, answers, count) => {
  const draft = draftOf([tested]);
  const begun = { ...draft.beginCondition(tested.name)!, operator: answers.operator };
  const condition = withAnswers(begun, answers, tested);
  expect(condition.values).toHaveLength(count);
  expect(isCompleteCondition(condition)).toBe(true);
  expect(answersOf(condition)).toEqual(answers);
  const fields = conditionFields(condition, tested);
  expect([fields.length, fields.at(-1)?.useButtons]).toEqual(['from' in answers ? 3 : 2, tested.useButtons]);
  // The value that was entered for the former operator must not be used for the new one.
  expect(isCompleteCondition(withAnswers(condition, { ...answers, operator: 'other' }, tested))).toBe(false);
});
