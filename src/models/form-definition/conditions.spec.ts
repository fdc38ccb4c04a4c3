/*
 * Checks how conditions tie the fields of a form together when fields are linked, attached,
 * copied, removed and offered in a menu. Small forms are written as strings, which `page` turns
 * into a page of select fields and `on` into conditions. The tests pass these to the form
 * functions and compare what comes back or what has changed in the slides. Several functions
 * change the slides in place, so each test builds its own and the order of calls within a test
 * matters.
 */
import { FormFieldType as T } from '@helpers/field-types';
import type { FormCondition, FormField } from '../form-field';
import {
  collectConditionChildFields,
  countSequentialDescendants,
  linkConditionalFields,
  removeConditionLinks,
} from './condition-links';
import { buildFieldMenu } from './condition-menus';
import { attachCondition, newCondition, removeConditionEverywhere, removeFieldCondition } from './conditions';
import type { FormSlide } from './definition';
import { deleteField, duplicateField, duplicateFields, duplicatePage, readableFieldName } from './fields';
import { findFieldPosition } from './positions';

/**
 * The id follows from the name of the tested field, so two fields with `on('a')` share the
 * condition "on-a". The tests on removal rely on this, as a condition is found and compared by its
 * id.
 */
const on = (name: string, _id = `on-${name}`): FormCondition => ({
  _id,
  type: 'field',
  operator: 'in',
  field: { name },
  values: ['Yes'],
});

/** "a b:a c:a+b" is a page with three fields, two of which depend on others. */
const page = (fields: string): FormSlide => ({
  _id: fields,
  items: fields.split(' ').map((text): FormField => {
    // Without a colon, `parents` is undefined and the field gets no `condition` property at all.
    // "c:a+b" gives c two separate conditions, "on-a" and "on-b".
    const [name, parents] = text.split(':');
    return {
      name,
      type: T.select,
      values: ['Yes', 'No'],
      ...(parents && { condition: parents.split('+').map((parent) => on(parent)) }),
    };
  }),
});

/**
 * `inBlock` names the parent below which a field hangs; `elsewhere` lists fields with a parent
 * that they don't directly follow in this way. In "a x b:a", x interrupts the block, so b is only
 * in the second list. A field can be in both: in "a b:a c:a+b", c hangs below b, while its other
 * parent a puts it in `elsewhere` too.
 */
const trees: [fields: string, inBlock: Record<string, string>, elsewhere: string[]][] = [
  ['a b:a', { b: 'a' }, []],
  ['a b:a c:a', { b: 'a', c: 'a' }, []],
  ['a x b:a', {}, ['b']],
  ['a b:a c:b', { b: 'a', c: 'b' }, []],
  ['a b:a c:b d:a', { b: 'a', c: 'b', d: 'a' }, []],
  ['a b:a c:a+b', { b: 'a', c: 'b' }, ['c']],
  ['a b:a c:a d:a+b', { b: 'a', c: 'a', d: 'a' }, ['d']],
  ['b:a a', {}, ['b']],
  ['a:a', {}, []],
  ['a:b b:a', { b: 'a' }, ['a']],
  ['a b:gone', {}, []],
];

it.each(trees)('In "%s" fields hang below their parents', (fields, inBlock, elsewhere) => {
  const slides = linkConditionalFields([page(fields)]);
  const { items } = slides[0];
  // Fields without a link give no entry, so a link too many fails the comparison just as a missing
  // one does.
  const links = items.flatMap(({ name, sequentialConditionalField: link }) => (link ? [[name, link.parentFieldName]] : []));
  expect(Object.fromEntries(links)).toEqual(inBlock);
  expect(items.filter((field) => field.nonSequentialConditionalFieldPosition).map(({ name }) => name)).toEqual(elsewhere);
  // Fields that depend on each other must not lead to an endless loop.
  for (const field of items) {
    // A field doesn't count as its own descendant, not even in "a:b b:a", so the number stays
    // below that of all fields.
    expect(countSequentialDescendants(field)).toBeLessThan(items.length);
    expect(collectConditionChildFields(field.parentConditions ?? []).childFields.length).toBeLessThanOrEqual(items.length);
  }
  // The expected page is built anew, as the linked one can't serve as its own measure. `toEqual`
  // treats a property that is undefined like a missing one.
  expect(removeConditionLinks(slides)).toEqual([page(fields)]);
});

it('The whole chain below a field knows the field at its top', () => {
  const [{ items }] = linkConditionalFields([page('a b:a c:b d:c')]);
  const { childFields } = collectConditionChildFields(items[0].parentConditions!);
  // The deepest field comes first. All three name a as the top, although only b tests it directly.
  expect(childFields.map(({ name, sequentialConditionalField: link }) => [name, link?.masterParentFieldName])).toEqual([
    ['d', 'a'],
    ['c', 'a'],
    ['b', 'a'],
  ]);
});

it('Removing a condition leaves expressions and other conditions, and keeps it for its parent once nothing depends on it', () => {
  const slides = [page('a b:a c:a'), { _id: 'p', items: [], condition: [on('a')] } as FormSlide];
  // A string is an expression, not a record, so removal by id passes over it. Attaching turns the
  // single entry into a list with the expression in front.
  slides[0].items[1].condition = 'x == 1';
  attachCondition(slides[0].items[1], on('a'));
  expect(slides[0].items[1].condition).toEqual(['x == 1', on('a')]);
  // Field b and page "p" still hold "on-a", so it isn't returned as unattached.
  expect(removeFieldCondition(slides, 'c', [], 'on-a').unattachedParentConditions).toEqual([]);
  expect(slides[0].items[2]).not.toHaveProperty('condition');
  removeConditionEverywhere(slides, 'on-a');
  expect(slides[0].items[1].condition).toEqual(['x == 1']);
  expect(slides[1]).not.toHaveProperty('condition');

  // Here b is the only holder. Once it loses "on-a", the condition is returned with the position
  // of a, the field that it tests, not with that of b.
  const last = [page('a b:a')];
  expect(removeFieldCondition(last, 'b', [], 'on-a').unattachedParentConditions).toEqual([
    { condition: on('a'), slideIndex: 0, itemIndex: 0 },
  ]);
});

it('A new condition begins with the first option and operator of its field', () => {
  const begin = (field: Partial<FormField>) => newCondition('field', { name: 'f', ...field });
  // With `multiple`, an image choice uses the list of choice operators, which starts with "in". A
  // number has no first option, so its `values` are null.
  expect(begin({ type: T.selectimage, multiple: true, values: ['A', 'B'] })).toMatchObject({ operator: 'in', values: ['A'] });
  expect(begin({ type: T.number })).toMatchObject({ operator: 'equals', values: null });
});

it('A copy of a field stands behind the block that it was copied from, and depends on the same', () => {
  const slides = linkConditionalFields([page('a b:a c:b x')]);
  duplicateField(slides, { slideIndex: 0, itemIndex: 0 });
  // Only generated names are longer than one letter. The copy of a is at index 3, behind b and c,
  // which hang below it, and before x.
  expect(slides[0].items.map(({ name }) => name.length > 1)).toEqual([false, false, false, true, false]);
  duplicateField(slides, { slideIndex: 0, itemIndex: 1 }, true);
  // With `true`, the copy of b goes to the end of the page, behind x. It still tests the original
  // a.
  expect(slides[0].items.at(-1)!.condition).toEqual([on('a')]);
});

it('Among copies a condition tests the copy, and what was outside stays', () => {
  const copied = page('a b:a c:outside');
  // `duplicatePage` changes the page that it gets, whereas `duplicateFields` returns the copies;
  // both must redirect conditions alike.
  duplicatePage(copied);
  const template = duplicateFields(page('a b:a c:outside').items);
  for (const [a, b, c] of [copied.items, template]) {
    expect(b.condition).toMatchObject([{ field: { name: a.name } }]);
    expect(c.condition).toMatchObject([{ field: { name: 'outside' } }]);
    expect(a.name).not.toBe('a');
  }
});

it('A copied answer comes from the copy of its question, or from nowhere', () => {
  const source = { name: 'a', title: 'A' };
  const follower = { name: 'b', title: 'B', isComputed: true, computationType: 'field', computationField: 'a' } as const;
  const [first, second] = duplicateFields([source, follower]);
  expect(second).toMatchObject({ isComputed: true, computationField: first!.name });
  // Copied without its source, the follower is no longer computed. An "advanced" computation
  // stays, even though its `computationField` isn't among the copies.
  expect(duplicateFields([follower])).toMatchObject([{ isComputed: false }]);
  expect(duplicateFields([{ ...follower, computationType: 'advanced' }])).toMatchObject([{ isComputed: true }]);
});

it('Nothing waits for a field that was deleted', () => {
  const slides = [
    page('a b:a c:a+b'),
    { _id: 'p', items: [], condition: [{ ...on('a'), field: [{ name: 'a' }, { name: 'b' }] }] } as FormSlide,
  ];
  deleteField(slides, { name: 'a' });
  // Field b loses its only condition, while c keeps the one on b.
  expect(slides[0].items.map(({ condition }) => condition)).toEqual([undefined, [on('b')]]);
  // A condition that tests several fields loses just the deleted one, and goes when the last of
  // them is deleted.
  expect(slides[1].condition).toMatchObject([{ field: [{ name: 'b' }] }]);
  deleteField(slides, { name: 'b' });
  expect(slides[1]).not.toHaveProperty('condition');
});

it('Readable names are free, and no members of a record', () => {
  const slides = [page('a shelf_share')];
  const titles = ["Prix d'été", 'Shelf share', 'Group', 'Constructor', '2nd visit', ''];
  // A free name stays as it is. Otherwise page and field index are added, as in "shelf_share_0_3",
  // because the page already has a field "shelf_share". "constructor" is a member of every plain
  // object, and a name can't begin with a digit.
  expect(titles.map((title) => readableFieldName(title, 0, 3, slides))).toEqual([
    'prix_d_ete',
    'shelf_share_0_3',
    'group_0_3',
    'constructor_0_3',
    'field2nd_visit_0_3',
    'field_0_3',
  ]);
});

it('A field is found by name on the first page that has it', () => {
  const slides = [page('a b'), page('b c')];
  expect(findFieldPosition(slides, 'b')).toEqual({ slideIndex: 0, itemIndex: 1 });
  // A miss gives the last page with `itemIndex` -1, so only `itemIndex` tells whether a field was
  // found.
  expect(findFieldPosition(slides, 'x')).toEqual({ slideIndex: 1, itemIndex: -1 });
  expect(findFieldPosition(slides, null, 'No')).toEqual({ slideIndex: 0, itemIndex: 1 });
  expect(findFieldPosition([], 'a')).toEqual({ slideIndex: -1, itemIndex: -1 });
});

it('A menu of one page lists its fields, without those that have the condition already', () => {
  const pages = [
    {
      pageTitle: 'Page',
      pageItems: [
        { itemId: 'a', itemTitle: 'A' },
        { itemId: 'b', itemTitle: 'B', conditionIds: ['on-a'] },
      ],
    },
  ];
  const extraStartingItems = [{ title: 'After' }, { title: 'At the start', useHandler: true }];
  const menu = buildFieldMenu(pages, on('a'), () => undefined, { extraStartingItems });
  // Taken fields stay in the menu but are disabled: A because the condition tests it, B because
  // its `conditionIds` contain "on-a". The extra entries have no `disabled` at all.
  expect(menu.map(({ text, disabled }) => [text, disabled])).toEqual([
    ['At the start', undefined],
    ['After', undefined],
    ['A', true],
    ['B', true],
  ]);
  // With two pages the result is one entry per page, each with its own submenu.
  expect(buildFieldMenu([...pages, ...pages], null, () => undefined)).toHaveLength(2);
});
