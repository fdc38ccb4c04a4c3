/*
 * Checks how read options become backend queries: paging, order, joined conditions, relations,
 * datasets and searches through related records. Two collections are registered for these tests in
 * the shared model registry and taken out again afterwards. Most queries go through `ask`, which
 * replaces session placeholders before it builds; the tests that call `buildQuery` directly use
 * filters without placeholders.
 */
import { ModelRegistry } from '@models';
import { is } from '@models/filters';
import type { QueryOptions } from './broker-options';
import { buildAggregateQuery, buildQuery, withOwnFilters } from './entity-query';

const session = { userId: 'me' };
const ask = (options: Partial<QueryOptions>) =>
  buildQuery(withOwnFilters({ collectionName: 'locations', fields: ['title'], include: [], ...options }, session));

describe('queries', () => {
  beforeAll(() => {
    const { setCollectionName } = ModelRegistry;
    setCollectionName({ className: 'Shelf', collectionName: 'shelves', isCustom: true, _id: 'dataset' });
    setCollectionName({
      className: 'Answer',
      collectionName: 'answers',
      searchSubquery: { collectionName: 'locations', field: 'locationRef', values: '_id' },
    });
  });
  afterAll(() => ['Shelf', 'Answer'].forEach((name) => ModelRegistry._models.delete(name)));

  // The limit of 20 applies only when none is given; null and -1 both leave it out, as skip 0 does
  // for the skip. Missing sorts mean latest first, an empty list means no order, and an entry
  // without a column is dropped.
  it.each<[string, Partial<QueryOptions>, object]>([
    ['a first page, latest first', {}, { limit: 20, order: ['_lmt DESC'], where: {}, fields: ['title'], subQuery: [] }],
    ['everything in no order', { limit: -1, skip: 0, sorts: [] }, { order: [], where: {}, fields: ['title'], subQuery: [] }],
    [
      'a later page in an order',
      { skip: 20, limit: null, sorts: [{ colId: 'title', sort: 'asc' }, 'age DESC', { colId: '', sort: 'asc' }] },
      { skip: 20, order: ['title ASC', 'age DESC'], where: {}, fields: ['title'], subQuery: [] },
    ],
  ])('ask for %s', (_, options, expected) => expect(ask(options)).toEqual(expected));

  it('join all conditions that are given', () => {
    const id = 'a'.repeat(24);
    const { where } = ask({
      search: id,
      filters: [[is('a', 'eq', 1)]],
      queryBuilderFilters: [[is('b', 'eq', '#sessionUserId#')]],
      customFilter: { c: 3 },
    });
    expect(where).toEqual({ and: [{ _id: id }, { a: 1 }, { b: 'me' }, { c: 3 }] });
    // Empty conditions are dropped, and a single one that remains stands without `and`.
    expect(ask({ filters: { a: { gt: 1 } }, queryBuilderFilters: [[]], customFilter: {} }).where).toEqual({ a: { gt: 1 } });
  });

  it('search what has no model of its own, such as currencies, by its name', () => {
    const { where } = ask({ collectionName: 'currencies', search: 'zlo' });
    expect(where).toHaveProperty('or.1.name.like', 'zlo');
  });

  it('find battles among the courses only when they are asked for', () => {
    const conditions = [[], [is('title', 'eq', 'Tills')], [is('type', 'eq', 'battle')], [is('_id', 'eq', 'one')]];
    const wheres = conditions.map((group) => buildQuery({ collectionName: 'plans', filters: [group] }).where);
    const none = { type: { nin: ['battle'] } };
    // The exclusion is left out as soon as the conditions contain a key such as `type` or `_id`; a
    // title alone does not count, so it is joined with the exclusion.
    expect(wheres).toEqual([none, { and: [{ title: 'Tills' }, none] }, { type: 'battle' }, { _id: 'one' }]);
    expect(buildAggregateQuery({ collectionName: 'courses' }, session).where).toEqual(none);
  });

  it('widen relations by dotted fields, and take them whole without chosen fields', () => {
    const include = [{ relation: 'location', scope: { fields: ['_id'] } }, 'user'];
    const relations = (fields: string[]) => ask({ fields, include }).include;
    expect(relations(['title', 'location.title', 'location._id'])).toEqual([
      { relation: 'location', scope: { fields: ['_id', 'title'] } },
      'user',
    ]);
    expect(relations(['*'])).toEqual(['location', 'user']);
    // Both calls above share this list, so widening must work on copies.
    expect(include[0]).toEqual({ relation: 'location', scope: { fields: ['_id'] } });
  });

  it('keep to one dataset', () => {
    const options = { collectionName: 'shelves', filters: [[is('a', 'eq', 1)], [is('custommodelRef', 'eq', 'other')]] };
    // The second group already names a dataset and stays as it is; only the first gets the
    // condition added.
    const where = { or: [{ and: [{ a: 1 }, { custommodelRef: 'dataset' }] }, { custommodelRef: 'other' }] };
    expect(buildQuery(withOwnFilters(options, session)).where).toEqual(where);
    expect(buildQuery({ collectionName: 'shelves' }).where).toEqual({ custommodelRef: 'dataset' });
    expect(buildAggregateQuery({ collectionName: 'shelves' }, session)).toMatchObject({
      collectionName: 'custommodelinstances',
      where: { custommodelRef: 'dataset' },
    });
    // The dataset condition is pushed into the groups in place, so this holds only because
    // `withOwnFilters` copied them first.
    expect(options.filters[0]).toHaveLength(1);
  });

  it('find records by the texts of related ones, whatever else is asked of related records', () => {
    const other = { collectionName: 'user', field: 'userRef', values: '_id', where: { a: 1 } };
    const search = expect.objectContaining({ collectionName: 'locations', field: 'locationRef', where: expect.anything() });
    const find = (subQuery?: typeof other) => buildQuery({ collectionName: 'answers', search: 'Lyon', subQuery });
    // The search moves from `where` into the subquery, which stands alone here and comes last in a
    // list when there are others.
    expect(find()).toMatchObject({ where: {}, subQuery: search });
    expect(find(other).subQuery).toEqual([other, search]);
  });
});
