/*
 * Runs selectRecords over a few records written here and joins the ids of the result into one
 * text, so that an expectation checks at once which records fit and in which order. Most tests
 * share one array, which selectRecords copies before it filters and sorts. Single conditions come
 * first, then groups, sorting and the search.
 */
import type { EntityBase } from '@contract/wire';
import { FormFieldType } from '@helpers/field-types';
import { addTranslations } from '@helpers/texts';
import type { FilterField } from '@models/filters';
import { selectRecords } from './offline-evaluator';

/**
 * Many expectations lean on what is absent here: "d" has no price, place or date, and "c" has no
 * tags and a date of null.
 */
const RECORDS = [
  { _id: 'a', title: 'Éclair', price: 3, tags: ['sweet', 'cold'], since: '2024-05-01T09:00:00.000Z', _geoloc: [2.35, 48.85] },
  { _id: 'b', title: 'apple', price: 1, tags: ['fresh'], since: new Date('2024-06-01T09:00:00Z'), _geoloc: [2.36, 48.86] },
  { _id: 'c', title: 'Zander', price: 20, store: { city: 'Lyon' }, since: null, _geoloc: [4.83, 45.76] },
  { _id: 'd', title: 'bread', tags: [], store: { city: 'Paris' } },
];

const is = (field: string, _id: string, value?: unknown, more: Partial<FilterField> = {}): FilterField => ({
  field,
  operator: { _id },
  value,
  ...more,
});
const idsOf = (records: EntityBase[]): string => records.map(({ _id }) => _id).join('');

describe('selectRecords', () => {
  // A missing value equals null but is neither less nor more than a number: "neq 3" finds "d",
  // "lte 3" does not. An empty list has no entry to compare, so "inq" with null finds "c" and not
  // "d".
  it.each<[string, FilterField]>([
    ['a', is('price', 'eq', 3)],
    ['bcd', is('price', 'neq', 3)],
    ['ac', is('price', 'gt', 1)],
    ['abc', is('price', 'gte', 1)],
    ['b', is('price', 'lt', 3)],
    ['ab', is('price', 'lte', 3)],
    ['ab', is('tags', 'inq', ['fresh', 'cold'])],
    ['bc', is('tags', 'inq', ['fresh', null])],
    ['cd', is('tags', 'nin', ['fresh', 'cold'])],
    ['c', is('_id', 'inq', [{ _id: 'c', title: 'Chosen in a picker' }])],
    ['a', is('_id', 'eq', { _id: 'a' })],
    ['d', is('store.city', 'eq', 'Paris')],
    ['abc', is('price', 'exists', true)],
    ['d', is('price', 'exists', false)],
    ['d', is('price', 'eq', null)],
    ['abc', is('price', 'neq', null)],
    ['b', is('tags', 'eq', 'fresh')],
    // Dates may be stored as texts or as dates, and conditions may name them in either form.
    ['b', is('since', 'gt', '2024-05-15T00:00:00.000Z')],
    ['a', is('since', 'lt', new Date('2024-05-15T00:00:00Z'))],
    ['b', is('since', 'eq', '2024-06-01T09:00:00.000Z')],
    ['b', is('since', 'between', ['2024-05-15T00:00:00.000Z', new Date('2024-06-01T09:00:00Z')])],
    ['a', is('price', 'between', [2, 9])],
    ['a', is('since', 'eq', '2024-05-01', { type: FormFieldType.date })],
    ['b', is('title', 'like', 'APP')],
    ['acd', is('title', 'nlike', 'APP')],
    ['a', is('tags', 'like', 'swe')],
    ['cd', is('store.city', 'exists', true)],
    ['a', is('title', 'regex', '^É')],
    ['d', is('title', 'eq', /^BR/i)],
    ['a', is('tags', 'all', ['cold', 'sweet'])],
    ['b', is('tags', 'size', 1)],
    // An operator that the device can't evaluate finds nothing, unless the condition is left out offline.
    ['', is('title', 'sounds like', 'apple')],
    ['abcd', is('title', 'sounds like', 'apple', { removeFromOffline: true })],
    // Metres, with the nearest first.
    ['ba', is('_geoloc', 'nearSphere', [2.36, 48.86], { max: 1500 })],
    ['b', is('_geoloc', 'nearSphere', [2.36, 48.86], { max: 400 })],
    ['bac', is('_geoloc', 'nearSphere', { _geoloc: [2.36, 48.86] })],
  ])('finds "%s" for %j', (found, condition) => {
    // A circle also sorts by distance. Around [2.36, 48.86] "b" lies at 0 km and "a" at about 1.3
    // km, so 1500 metres give "ba" and 400 only "b". Without a limit, the widest search of 400 km
    // still reaches "c".
    expect(idsOf(selectRecords(RECORDS, { filters: [[condition]] }))).toBe(found);
  });

  it('finds the choice of a translated form by its key, and by its words', () => {
    addTranslations({ STATE_WORN_ABCDEFGH1: 'Usé' }, 'en', { STATE_WORN_ABCDEFGH1: 'Worn' });
    const records = [{ _id: 'a', state: '%STATE_WORN_ABCDEFGH1%' }];
    const found = ['%STATE_WORN_ABCDEFGH1%', 'Worn', 'Usé', 'Good'].map((state) =>
      idsOf(selectRecords(records, { filters: [[is('state', 'inq', [state])]] })),
    );
    expect(found).toEqual(['a', 'a', 'a', '']);
  });

  it('joins groups by "or" without doubles, in the order of the records', () => {
    const filters = [[is('price', 'lt', 3)], [is('price', 'lte', 3)]];
    // The groups give b, then a and b. Without the double that is b, a, and the places in the
    // given records turn it into a, b.
    expect(idsOf(selectRecords(RECORDS, { filters }))).toBe('ab');
    expect(idsOf(selectRecords(RECORDS, { filters: [[]] }))).toBe('abcd');
    // An object instead of a list of groups is read in the backend's form: "a" fits by its price,
    // "c" by 20 > 1 together with its city.
    const where = { or: [{ price: 3 }, { and: [{ price: { gt: 1 } }, { 'store.city': 'Lyon' }] }] };
    expect(idsOf(selectRecords(RECORDS, { filters: where }))).toBe('ac');
  });

  it.each([
    ['bdac', [{ colId: 'title', sort: 'asc' }]],
    ['cabd', [{ colId: 'price', sort: 'desc' }]],
    ['abcd', ['since ASC']],
    ['dcba', [{ colId: 'store.city', sort: 'desc' }, 'title ASC']],
  ])('sorts to "%s" by %j', (order, sorts) => {
    // The last sort is applied first, and equal records keep their places: by title b, d, a, c,
    // then by city descending d, c, b, a.
    expect(idsOf(selectRecords(RECORDS, { sorts }))).toBe(order);
  });

  it('takes what was made on this device for the newest', () => {
    const notes = [{ _id: 'old', _lmt: '2024-05-01T09:00:00.000Z' }, { _id: 'own' }];
    // The missing date counts as Infinity, so "own" leads when descending and ends when ascending.
    const sorted = ['desc', 'asc'].map((sort) => idsOf(selectRecords(notes, { sorts: [{ colId: '_lmt', sort }] })));
    expect(sorted).toEqual(['ownold', 'oldown']);
  });

  it.each([
    ['Anna Keller', 'a'],
    ['keller  an', 'a'],
    ['Anna Roux', ''],
  ])('finds people by their whole name: %s', (search, found) => {
    const people = [['a', 'Anna', 'Keller'], ['b', 'Anna', 'Weber']].map(([_id, firstName, lastName]) => ({ _id, firstName, lastName })); // prettier-ignore
    const selection = { search, searchableFields: ['firstName', 'lastName', 'username'] };
    // No single field holds "Anna Keller", so the match has to come word by word from the name
    // fields.
    expect(idsOf(selectRecords(people, selection))).toBe(found);
  });

  it('searches in all searchable fields, whatever the case', () => {
    const search = (text: string, searchableFields?: string[]) =>
      idsOf(selectRecords(RECORDS, { search: text, searchableFields }));
    // The last search names no fields and is skipped, which leaves all four records.
    expect([search('ÉC', ['title']), search('a', ['title', 'tags']), search('lyon ', ['store']), search('x')]).toEqual([
      ...['a', 'abcd', 'c', 'abcd'],
    ]);
  });
});
