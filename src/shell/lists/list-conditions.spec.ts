/*
 * Checks which filters, sorts and related-record queries listConditions derives from a list's
 * settings and its last request, and that chosenQuery turns those conditions and a choice of rows
 * into a query. Most cases sit in a table, where each expected filter group is written as one
 * short text. Separate tests cover what such texts can't show: input left unchanged, sub-queries
 * and sort order. Everything runs in memory; the only helpers passed in are two small merge
 * functions and buildQuery.
 */
import { mergeQueryBuilderFilters } from '@core/data/advanced-filters';
import { buildQuery } from '@core/data/entity-query';
import type { Filters } from '@models';
import { is } from '@models/filters';
import type { FieldFilter } from '@models/sorts-and-filters';
import { type Chosen, type ListRequest, type ListState, chosenQuery, listConditions } from './list-conditions';

/**
 * Without groupsBelow, listConditions uses the chosen filters and sorts as they come, so the
 * results depend only on the two merges below.
 */
const rules = (edition = 'quelm') => ({
  edition,
  dataHelper: {
    // Groups are alternatives, so the chosen conditions are appended to each of them: [[a], [b]]
    // with x becomes [[a, x], [b, x]].
    mergeAdvancedFilters: (filters: Filters | null | undefined, advanced: FieldFilter[] | null | undefined) =>
      (filters ?? []).map((group) => [...group, ...mergeQueryBuilderFilters([advanced]).flat()]),
    // Sorts in the second argument go first and win over an existing sort of the same column.
    mergeAdvancedSorts: (sorts: ListState['sorts'], first: ListState['sorts']) => {
      const known = new Set((first ?? []).map((sort) => (sort as { colId: string }).colId));
      return [...(first ?? []), ...(sorts ?? []).filter((sort) => !known.has((sort as { colId: string }).colId))];
    },
  },
});

/** Writes conditions as short texts, group by group. */
const told = (filters: Filters): string[] =>
  filters.map((group) =>
    group.map(({ field, operator, value }) => `${field} ${operator._id} ${JSON.stringify(value)}`).join(', '),
  );

/**
 * Coordinates are longitude first, then latitude. The map case therefore expects [4,45] for
 * latitude 45 and longitude 4.
 */
const near = is('_geoloc', 'nearSphere', [2, 48]);
const text = (field: string, value: string) => ({ fieldname: field, fieldfiltername: field, type: 'text', values: value });
/**
 * The start belongs to the range and the end does not, as the gte and lt in the calendar cases
 * show.
 */
const march = { startDate: new Date('2026-03-01T00:00:00Z'), endDate: new Date('2026-03-08T00:00:00Z') };

// prettier-ignore
const cases: [string, ListState, ListRequest, string[], string?][] = [
  ['all records', { collectionName: 'user' }, {}, ['']],
  ['hidden conditions, in every group', { filters: [[is('a', 'eq', 1)], [is('b', 'eq', 2)]], hiddenFilter: [is('c', 'eq', 3)] }, {}, ['a eq 1, c eq 3', 'b eq 2, c eq 3']],
  ['the chosen tags', { filters: [[is('a', 'eq', 1)]], selectedTags: ['new'] }, {}, ['a eq 1, tags inq ["new"]']],
  ['campaigns of the edition', { collectionName: 'missiondescriptions', filters: [[], [is('type', 'eq', 'poll')]] }, {}, ['type inq ["lesson","process"], isFeed neq true', 'type eq "poll", isFeed neq true']],
  ['campaigns of the other edition', { collectionName: 'missiondescriptions' }, {}, ['type nin ["lesson"], isFeed neq true'], 'tolvarin'],
  ['stores around the map', { displayType: 'card-map', collectionName: 'locations', filters: [[near]] }, { search: 'a', customPosition: { latitude: 45, longitude: 4 } }, ['_geoloc nearSphere [4,45]']],
  ['stores by name, wherever they are', { collectionName: 'locations', filters: [[near, is('open', 'eq', true)]] }, { search: 'lyon' }, ['open eq true']],
  ['stores by the alphabet', { collectionName: 'locations', filters: [[near]], sorts: [{ colId: 'title', sort: 'asc' }] }, {}, ['']],
  ['a week of answers', { displayType: 'calendar', calendarDateField: 'day', suffix: '.value' }, march, ['day.value gte "2026-03-01T00:00:00.000Z", day.value lt "2026-03-08T00:00:00.000Z"']],
  ['a week, and what began before it', { displayType: 'calendar', calendarDateField: 'from', calendarDateEndField: 'to' }, march, ['from gte "2026-03-01T00:00:00.000Z", from lt "2026-03-08T00:00:00.000Z"', 'to gte "2026-03-01T00:00:00.000Z", from lt "2026-03-08T00:00:00.000Z"']],
  ['a branch', { treeParentFieldName: 'parentRef', filters: [[is('a', 'eq', 1)]], selectedTags: ['new'] }, { groupKeys: ['x', 'y'] }, ['parentRef eq "y"']],
  ['a branch of what is filtered', { treeParentFieldName: 'parentRef', treeAppendFilter: true, filters: [[is('a', 'eq', 1)]] }, { groupKeys: ['y'] }, ['a eq 1, parentRef eq "y"']],
  ['a branch with filters of its own', { treeParentFieldName: 'parentRef', treeGetSubFilters: () => [[is('b', 'eq', 2)]], filters: [[is('a', 'eq', 1)]] }, { groupKeys: ['y'] }, ['b eq 2, parentRef eq "y"']],
  ['what people filter by', { filters: [[is('a', 'eq', 1)]], sortsAndFilters: { filters: [text('title', 'x')] } }, {}, ['a eq 1, title like "x"']],
];

describe('Which records a list means', () => {
  // Cases without an edition pass undefined, which makes rules() fall back to "quelm".
  for (const [what, list, request, filters, edition] of cases) {
    // Only the filters are compared. A list without conditions still has one empty group, so it
    // reads as [''] and not as [].
    it(what, () => expect(told(listConditions(list, rules(edition), request).filters)).toEqual(filters));
  }

  it('leaves the filters of the page as they are', () => {
    const filters = [[near]];
    // The search drops the _geoloc condition and the hidden filter adds one, so the result differs
    // from the page's group. Both must happen on a copy, because the page uses the same arrays
    // again for its next request.
    listConditions({ collectionName: 'locations', filters, hiddenFilter: [is('a', 'eq', 1)] }, rules(), { search: 'x' });
    expect(filters).toEqual([[near]]);
  });

  it('asks for related records as the page and every filter do', () => {
    // The page's own sub-query has to come first in the result and unchanged, without an exclude
    // flag added.
    const own = { collectionName: 'missions', where: { status: 'open' }, field: '_id', values: 'locationRef' };
    // A yes/no filter holds its answer as the _id of a record: true asks for users that have such
    // a record, false for those that have none, which becomes exclude: true.
    const related = (collectionName: string, has: boolean) => ({
      ...text(collectionName, ''),
      type: 'subquery',
      collectionName,
      subQuery: { field: '_id', values: 'userRef' },
      values: [{ _id: has }],
    });
    // One filter is a plain one and the other sits in an advanced group, since both sources are
    // flattened into one list, plain ones first.
    const sortsAndFilters = { filters: [related('courses', true)], advancedFilters: [[related('badges', false)]] };
    // toMatchObject ignores further properties such as where, but the number and order of the
    // entries must fit.
    expect(listConditions({ subQuery: own, sortsAndFilters }, rules()).subQuery).toMatchObject([
      own,
      { collectionName: 'courses', exclude: false },
      { collectionName: 'badges', exclude: true },
    ]);
  });

  it('orders by what the table is sorted by, and by creation what is narrowed by it', () => {
    const sorts = ['title', '_lmt'].map((colId) => ({ colId, sort: 'desc' }));
    const first = [{ colId: 'title', sort: 'asc' }];
    // The request's ascending title replaces the page's descending one and moves to the front;
    // _lmt follows because nothing else sorts by it.
    expect(listConditions({ sorts }, rules(), { sorts: first }).sorts).toEqual([first[0], sorts[1]]);
    const sortsAndFilters = { advancedFilters: [[text('_ect', 'x')]] };
    // A lone sort by _lmt turns into _ect once a filter on _ect is set, and keeps its direction.
    // With a second sort column it would stay as it is.
    expect(listConditions({ sorts: [sorts[1]], sortsAndFilters }, rules()).sorts).toEqual([{ colId: '_ect', sort: 'desc' }]);
  });

  // prettier-ignore
  const chosen: [string, Chosen, string | undefined][] = [
    ['ticked rows, whatever is searched', { selection: [{ _id: 'a' }, { _id: 'b' }] }, '{"_id":{"inq":["a","b"]}}'],
    ['all but one', { isSelectAll: true, selectionRemoved: [{ _id: 'a' }] }, '{"and":[{"_id":{"nin":["a"]}},{"tags":{"inq":["new"]}}]}'],
    ['nothing', { selection: null }, undefined],
  ];
  for (const [what, state, where] of chosen) {
    it(`finds what is chosen again: ${what}`, () => {
      const conditions = listConditions({ collectionName: 'contacts', selectedTags: ['new'] }, rules());
      // Comparing JSON text also fixes the order of the keys. With nothing chosen there is no
      // where, and JSON.stringify(undefined) gives undefined, which is what that case expects.
      expect(JSON.stringify(chosenQuery(conditions, state, { getQuery: buildQuery }).query?.where)).toBe(where);
    });
  }
});
