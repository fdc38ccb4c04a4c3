/*
 * Checks how a form's pages are built from its settings, restricted by permissions and filled with
 * computed answers. Two sample pages run through tables of cases, and each result is flattened
 * into one short string, so a failure shows the whole form at a glance. The later tests follow the
 * name of whoever answers through permissions and computation, then turn a list of shared pages
 * into permissions for single users. The sample pages are shared by the tests, so the code under
 * test must leave them unchanged.
 */
import { FormFieldType } from '@helpers/field-types';
import { setTranslations } from '@helpers/texts';
import type { FormPage } from '@forms/engine/form-options';
import { applyComputedFields } from '@forms/rules/computed-fields';
import type { FormField } from '@models';
import { buildPages } from './build-pages';
import type { FormSettings } from './form-inputs';
import { applyPermissions, sharingPermissions } from './permissions';
import type { FormPermissions } from '@models/form-definition/step-rights';

const field = (name: string, more: Partial<FormField> = {}): FormField => ({
  name,
  title: name,
  type: FormFieldType.text,
  ...more,
});
/**
 * This page has an id, while "price" ignores permissions: it stays without a suffix below even
 * where the whole form is read-only.
 */
const shop: FormPage = { _id: 'p1', title: 'Shop', items: [field('window'), field('price', { bypassPermissions: true })] };
/**
 * Without an id this page goes by its title. "note" names another page in slideTitle, so a
 * permission for "Shop" reaches it here.
 */
const stock: FormPage = { title: 'Stock', items: [field('count'), field('note', { slideTitle: 'Shop' })] };

describe('The pages of a form', () => {
  // Titles such as "General" and "Hours" in the expected strings come from these texts, so they
  // must be set before any case runs.
  beforeAll(() => setTranslations({ GENERAL: 'General', HOURS: 'Hours' }));
  afterAll(() => setTranslations({}));

  it.each<[string, FormSettings, string]>([
    ['a page each', { slides: [shop, stock] }, 'Shop: window price | Stock: count note'],
    ['one page without tabs', { slides: [shop, stock], showTabs: false }, 'General: window price count note'],
    ['one question a page in a lesson', { slides: [shop], formType: 'lesson' }, 'window: window | price: price'],
    [
      'a page for each tab of a record',
      { formDefinition: [field('monday', { tab: 'HOURS' }), field('name')] },
      'General: name | Hours: monday',
    ],
    ['no fields of an unknown model', { collectionName: 'nothing', slides: [shop] }, 'General: '],
    ['what its opener makes of them', { slides: [shop, stock], slidesTransform: ([, second]) => [second] }, 'Stock: count note'],
  ])('are %s', (_, settings, expected) => {
    const { pages } = buildPages(settings);
    // A page without fields still gives its title, a colon and a space, hence the trailing space
    // in "General: ".
    expect(pages.map(({ title, items }) => `${title}: ${items.map(({ name }) => name).join(' ')}`).join(' | ')).toBe(expected);
  });

  it.each<[string, FormPermissions, string]>([
    ['nothing', {}, 'window price count note'],
    ['the whole form', { globalPermission: 'readonly' }, 'window:read price count:read note:read'],
    [
      'a page, by its id or the name that a field gives',
      { globalPermission: 'edit', pagesPermission: [{ name: 'Shop', hidden: true }] },
      'window:edit price count:edit note:hidden',
    ],
    [
      'a field above all',
      {
        globalPermission: 'edit',
        pagesPermission: [{ name: 'p1', editable: true }],
        fieldsPermission: [{ name: 'window', readonly: true }],
      },
      'window:read price count:edit note:edit',
    ],
  ])('follow permissions for %s', (_, permissions, expected) => {
    // Hidden wins over the other rights. An undefined readonly means that no permission touched
    // the field, which differs from false, an explicit right to edit.
    const rightOf = ({ readonly, forceHidden }: FormField): string =>
      forceHidden ? ':hidden' : readonly === undefined ? '' : readonly ? ':read' : ':edit';
    const fields = applyPermissions([shop, stock], permissions).flatMap(({ items }) => items);
    expect(fields.map((each) => each.name + rightOf(each)).join(' ')).toBe(expected);
    // The permissions must go onto copies. If they were written into the sample pages, each case
    // would start with the rights of the one before.
    expect(shop.items[0].readonly).toBeUndefined();
  });

  it('say who has answered only where somebody answers', () => {
    const by = (name: string) =>
      field(name, { isComputed: true, computationType: 'advanced', computationValue: '#sessionUserName#' });
    const copy = field('copy', { isComputed: true, computationType: 'field', computationField: 'asked' });
    const pages: FormPage[] = [
      { title: 'Request', items: [by('asked'), copy] },
      { title: 'Decision', items: [by('decided')] },
      { title: 'Order', items: [by('ordered')] },
    ];
    // "asked" and "ordered" lose their computation, as their pages are read-only or hidden.
    // "decided" keeps it because its page is editable, although the field itself is read-only.
    // "copy" computes from another field, not from the session, so its read-only page doesn't
    // matter.
    const pagesPermission = [
      { name: 'Request', readonly: true },
      { name: 'Decision', editable: true },
      { name: 'Order', hidden: true },
    ];
    const decided = { name: 'decided', readonly: true };
    const shown = applyPermissions(pages, { pagesPermission, fieldsPermission: [decided] }).flatMap(({ items }) => items);
    expect(shown.filter(({ isComputed }) => isComputed).map(({ name }) => name)).toEqual(['copy', 'decided']);
  });

  it('are filled in with who has asked where whoever asks and whoever decides share a page, and keep it then', async () => {
    const by = { isComputed: true, computationType: 'advanced', computationValue: '#sessionUserName#' } as const;
    const pages: FormPage[] = [{ title: 'Request', items: [field('asked', by)] }];
    const shown = applyPermissions(pages, { fieldsPermission: [{ name: 'asked', hidden: true }] });
    const data: Record<string, unknown> = {};
    // The runs share one data object and must follow each other: Ben's run has to find Ann's name
    // already there to show that it is kept.
    for (const userName of ['Ann', 'Ben']) await applyComputedFields(shown, data, '', { user: { username: userName } });
    expect(data['asked']).toBe('Ann');
  });

  // Pages are shared by title or by a record with an id. Eve still sees "Shop" although her entry
  // has an outdated title, because the id matches. Ben has no entry, so both pages are hidden from
  // him.
  it('are hidden from whom they are not shared with', () => {
    const hiddenFor = (userId: string) => {
      const permissions = sharingPermissions(
        [shop, stock],
        [
          [{ _id: 'ann' }, ['Stock']],
          [{ _id: 'eve' }, [{ _id: 'p1', title: 'Its former title' }]],
        ],
        userId,
      );
      return applyPermissions([shop, stock], permissions).map(({ items }) => Boolean(items[0].forceHidden));
    };
    // Each row is a user, and its columns are "Shop" and "Stock"; true means hidden.
    expect(['ann', 'ben', 'eve'].map(hiddenFor)).toEqual([
      [true, false],
      [true, true],
      [false, true],
    ]);
  });
});
