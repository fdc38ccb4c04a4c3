/*
 * Checks that a form in an older shape is normalised in place, that its storage form drops editor
 * members again, and that two helpers, for comparing options and for masking text before
 * translation, keep their promises. The first test normalises one form and reads all its
 * expectations from that result.
 */
import { FormFieldType as T } from '@helpers/field-types';
import type { FormDefinition } from './definition';
import { haveFieldValuesChanged } from './fields';
import { normalizeFormDefinition, pageStorageForm } from './normal-form';
import { translationTextFilter } from './translations';

const condition = { _id: 'c', type: 'tags', tags: ['new'] };

it('Older definitions take the form of newer ones, and are stored without what only their editor needs', () => {
  const form: FormDefinition = normalizeFormDefinition({
    language: 'en',
    languages: ['en', 'fr', 'key'],
    slides: [
      {
        title: 'Shelf',
        condition,
        items: [
          { name: 'state', type: T.select, values: ['Good', 'Bad'], condition },
          { name: 'photos', type: T.multiphotos, condition: 'state == "Bad"' },
          { name: 'owner', type: T.text, isComputed: true, computationWhere: '{"a":1}' },
        ],
      },
    ],
    workflow: { steps: [{ _id: 's', pagesPermission: [{ name: 'Shelf', hidden: true }] }] },
    scoring: [{ selectedFields: [{ name: 'state' }] }],
  });
  const [{ _id, items, condition: ofPage }] = form.slides!;
  // `en` goes because it is the base language, and `key` is filtered out as well, so only `fr` is
  // left.
  expect(form.languages).toEqual(['fr']);
  expect(form.workflow!.steps[0].pagesPermission).toEqual([{ name: _id, hidden: true }]);
  expect(ofPage).toEqual([condition]);
  expect(items).toMatchObject([
    { opValues: [['Good', 'Bad']], condition: [condition], hasScoring: true, category: 'selectcategory' },
    { multiple: true, condition: 'state == "Bad"' },
    { computationWhere: { a: 1 } },
  ]);
  expect(pageStorageForm(form.slides!)[0].items[0]).not.toHaveProperty('hasScoring');
});

// Which side may have more options depends on the member: with `values` the first field may, with
// `opValues` the second. The third row shows that equal `opValues` outweigh different `values`.
it.each([
  [{ values: ['A', 'B'] }, { values: ['A', 'C'] }, true],
  [{ values: ['A', 'B'] }, { values: ['A'] }, false],
  [{ opValues: [['A']], values: ['B'] }, { opValues: [['A']], values: ['C'] }, false],
  [{ opValues: [['A', 'B']] }, { opValues: [['C', 'A', 'B']] }, false],
  [{ opValues: [['A', 'B']] }, { opValues: [['A']] }, true],
  [{ value: 'A' }, { value: 'B' }, true],
])('Options that were only added are no change: %o against %o', (field, other, expected) => {
  expect(haveFieldValuesChanged(field, other)).toBe(expected);
});

it('Gaps and parameters come through a translation as they were', () => {
  const text = 'The ((sky)) is %{colour} today';
  // Neither marker may survive the first pass; the second pass, with `false`, must restore the
  // text exactly.
  expect(translationTextFilter(text)).not.toMatch(/\(\(|%\{/);
  expect(translationTextFilter(translationTextFilter(text), false)).toBe(text);
});
