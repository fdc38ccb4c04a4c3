/*
 * Checks how `ModelRegistry` turns conditions, groups of filters, session placeholders and search
 * texts into query objects. Most tests are tables of cases whose first entry is the title, and
 * whose last is the exact result. Two small decorated classes register models when the file loads,
 * so the search tests have searchable fields to find. The helpers `condition`, `related` and
 * `near` build the inputs and expected values.
 */
import type { CollectionName } from '@contract/collections';
import { FormFieldType } from '@helpers/field-types';
import { Field, Model, Searchable } from './decorators';
import { anyOf, type FilterField, type FilterOperator } from './filters';
import { ModelRegistry } from './model-registry';

/**
 * The cast goes through `string` because the made-up name isn't among the known collection names.
 */
@Model({ className: 'SpecCrate', collectionName: 'spec_crates' as string as CollectionName, fields: ['*'], include: [] })
class SpecCrate {
  @Searchable()
  @Field({ type: FormFieldType.text })
  title?: string;

  /**
   * Gets special treatment in a search: "12" is compared as a number, and "WIN-3" is split into a
   * prefix and the number 3.
   */
  @Searchable()
  uniqueKeySuffix?: number;
}

/**
 * Covers search in attributes of a nested object: the two names become `owner.firstName` and
 * `owner.lastName`.
 */
@Model({ className: 'SpecResult', collectionName: 'spec_results' as string as CollectionName, fields: ['*'], include: [] })
class SpecResult {
  @Searchable('firstName', 'lastName')
  owner?: object;
}

/**
 * `rest` comes last, so it can also replace the field. Each call returns a new object, which
 * matters because an export with a session writes into the condition.
 */
const condition = (operator: FilterOperator, value: unknown, rest: Partial<FilterField> = {}): FilterField => ({
  field: 'a',
  operator: { _id: operator },
  value,
  ...rest,
});
/**
 * The sub-query names no collection, so `locations` is taken from the condition. It is thus a
 * related condition for `missions`, but an own one for `locations`.
 */
const related = (value: unknown): FilterField =>
  condition('eq', value, { field: 'title', collectionName: 'locations', subQuery: { field: 'locationRef', values: '_id' } });

const { address, catalog, date } = FormFieldType;
const point = [2.35, 48.85];
/**
 * The distance is in metres, whereas `radius` is in kilometres: 10 becomes 10,000. A radius of
 * 1000 would be 1,000,000 and is cut to 400,000, which is also used when no bound is given.
 */
const near = (metres: number) => ({
  a: { nearSphere: { $geometry: { type: 'Point', coordinates: point }, $maxDistance: metres } },
});
/**
 * No id is in an empty list, so this selects no record. It differs from `{}`, which sets no
 * condition at all.
 */
const nothing = { _id: { inq: [] } };
const record = { _id: 'x', title: 'X' };
/**
 * Months count from 0, so this is 29 February. A date is an object too, but must be passed on
 * whole and not reduced to an `_id`.
 */
const day = new Date(2024, 1, 29);
const text = /x/i;

describe('export of one condition', () => {
  // An empty list gives `{}`, while an undefined operand or a missing operator gives `nothing`, so
  // that a broken condition can't select everything. Among missing entries, the text 'undefined'
  // counts as undefined, and both become null.
  it.each<[string, FilterField, unknown]>([
    ['equality', condition('eq', 5), { a: 5 }],
    ['null', condition('neq', null), { a: { neq: null } }],
    ['a bound', condition('gte', 0), { a: { gte: 0 } }],
    ['a range', condition('between', [1, 2]), { a: { between: [1, 2] } }],
    ['a record', condition('eq', record), { a: 'x' }],
    ['a list of records', condition('inq', [record, { _id: 'y' }]), { a: { inq: ['x', 'y'] } }],
    ['a list of texts', condition('all', ['x', 'y']), { a: { all: ['x', 'y'] } }],
    ['a date', condition('lt', day), { a: { lt: day } }],
    ['a pattern', condition('eq', text), { a: { regex: 'x', options: 'i' } }],
    ['an unknown operator', condition('size', 2), { a: { size: 2 } }],
    ['like', condition('like', '+33'), { a: { like: '+33', options: 'i' } }],
    ['not like', condition('nlike', 'x'), { a: { nlike: 'x', options: 'i' } }],
    ['present', condition('exists', true), { and: [{ a: { exists: true } }, { a: { ne: null } }] }],
    [
      'a list with entries',
      condition('exists', true, { multiple: true }),
      { a: { exists: true, ne: null }, 'a.0': { exists: true, ne: null } },
    ],
    ['absent', condition('exists', false), { a: { exists: false } }],
    ['an empty list', condition('inq', []), {}],
    ['no operand', condition('eq', undefined), nothing],
    ['no operator', { field: 'a', value: 1 } as FilterField, nothing],
    [
      'missing entries',
      condition('inq', ['x', undefined, 'undefined'], { handleUndefined: true }),
      { a: { inq: ['x', null, null] } },
    ],
    ['a day', condition('eq', '2024-02-29', { type: date }), { a: { days: ['2024-02-29', '2024-02-29'] } }],
    ['an address', condition('eq', { _geoloc: point }, { type: address, radius: 10 }), near(10_000)],
    ['a wide address', condition('eq', point, { type: address, radius: 1000 }), near(400_000)],
    ['a point', condition('nearSphere', point, { max: 500 }), near(500)],
    ['a point without bound', condition('nearSphere', { _geoloc: point }), near(400_000)],
    ['products in stock', condition('inq', ['p', 'q'], { type: catalog }), { 'a.p': { gt: 0 }, 'a.q': { gt: 0 } }],
    [
      'products out of stock',
      condition('nin', ['p', 'q'], { type: catalog }),
      {
        and: [
          { or: [{ 'a.p': { exists: false } }, { 'a.p': { eq: 0 } }] },
          { or: [{ 'a.q': { exists: false } }, { 'a.q': { eq: 0 } }] },
        ],
      },
    ],
  ])('%s', (_title, filter, expected) => expect(ModelRegistry.exportFilterField(filter)).toEqual(expected));
});

describe('export of filters', () => {
  // These objects are shared by several cases. That works because the exports here get no session
  // and so leave the conditions unchanged.
  const [a, b, c] = ['a', 'b', 'c'].map((field) => condition('eq', 1, { field }));

  // Groups are joined with `or`, their conditions with `and`, and a single part stands without
  // either. Empty outer filters give null, but a condition with an empty list of groups gives
  // `nothing`.
  it.each([
    ['none', [], null],
    ['an empty group', [[]], null],
    ['one condition', [[a], []], { a: 1 }],
    ['groups', [[a, b], [c]], { or: [{ and: [{ a: 1 }, { b: 1 }] }, { c: 1 }] }],
    [
      'groups in a condition',
      [[a, anyOf('b', [[b], [b, c]])]],
      { and: [{ a: 1 }, { or: [{ b: 1 }, { and: [{ b: 1 }, { c: 1 }] }] }] },
    ],
    ['a condition without groups', [[anyOf('b', [])]], nothing],
    ['related collections', [[a, related('x')]], { a: 1 }],
  ])('%s', (_title, filters, expected) => expect(ModelRegistry.exportWhere('missions', filters)).toEqual(expected));

  // With `a` excluded one condition is left, so the result has no `and` around it.
  it('leaves out excluded attributes', () => {
    expect(ModelRegistry.exportWhere('missions', [[a, b]], ['a'])).toEqual({ b: 1 });
  });

  it('gathers related conditions of all groups', () => {
    // Compares just the listed keys, so `leftJoin` and `withArchived` may be there as well.
    const expected = (title: string) =>
      expect.objectContaining({ collectionName: 'locations', where: { title }, field: 'locationRef', values: '_id' });
    expect(ModelRegistry.exportSubQuery('missions', [[a, related('x')]])).toEqual(expected('x'));
    // One related condition is returned by itself, two as a list, even if they come from different
    // groups.
    expect(ModelRegistry.exportSubQuery('missions', [[related('x')], [related('y')]])).toEqual([expected('x'), expected('y')]);
    expect(ModelRegistry.exportSubQuery('locations', [[related('x')]])).toBeNull();
  });
});

describe('session placeholders', () => {
  // The nested `team` and the extra `region` serve the placeholders with "Custom", whose remaining
  // text is a path: `team.name` leads to "North". The owner is taken from the selected mission.
  const session = {
    userId: 'u1',
    user: { _id: 'u1', username: 'ana', email: 'ana@shop.test', firstName: 'Ana', lastName: 'Diaz', team: { name: 'North' } },
    selectedLocation: { _id: 'l1', clientid: 'C7', title: 'Lyon', address: 'Quai 1', region: 'South' },
    selectedMission: { owner: { _id: 'o1', username: 'olga', email: 'olga@shop.test' } },
  };

  // The creator cases expect the session's user. An unknown placeholder stays as it is.
  it.each([
    ['#sessionUser#', 'u1'],
    ['#sessionUserId#', 'u1'],
    ['#sessionUserName#', 'ana'],
    ['#sessionUserEmail#', 'ana@shop.test'],
    ['#sessionUserFirstname#', 'Ana'],
    ['#sessionUserLastname#', 'Diaz'],
    ['#sessionUserCustomteam.name#', 'North'],
    ['#sessionLocation#', 'l1'],
    ['#sessionLocationId#', 'l1'],
    ['#sessionLocationClientId#', 'C7'],
    ['#sessionLocationTitle#', 'Lyon'],
    ['#sessionLocationAddress#', 'Quai 1'],
    ['#sessionLocationCustomregion#', 'South'],
    ['#sessionCreatorId#', 'u1'],
    ['#sessionCreatorName#', 'ana'],
    ['#sessionCreatorEmail#', 'ana@shop.test'],
    ['#sessionOwnerId#', 'o1'],
    ['#sessionOwnerName#', 'olga'],
    ['#sessionOwnerEmail#', 'olga@shop.test'],
    ['#sessionOther#', '#sessionOther#'],
  ])('%s', (placeholder, expected) => {
    expect(ModelRegistry.exportFilterField(condition('eq', placeholder), session)).toEqual({ a: expected });
  });

  it('become the current time', () => {
    const { a } = ModelRegistry.exportFilterField(condition('eq', '#sessionDateNow#'), session);
    // The time is read during the export, a little before this line, so the test allows a
    // difference of five seconds.
    expect(Math.abs(Date.now() - (a as Date).getTime())).toBeLessThan(5000);
  });

  it('are written back for the offline evaluation', () => {
    // Kept in a variable because the test looks at the filter after the export, not at the result.
    // 'u2' is no placeholder and must survive.
    const filter = condition('inq', ['#sessionUserId#', 'u2']);
    ModelRegistry.exportFilterField(filter, session);
    expect(filter.value).toEqual(['u1', 'u2']);
  });

  it('stay without a session, and select nothing without a value', () => {
    const store = '#sessionLocationId#';
    expect(ModelRegistry.exportFilterField(condition('eq', store))).toEqual({ a: store });
    expect(ModelRegistry.exportFilterField(condition('eq', store), { userId: 'u1' })).toEqual(nothing);
    // The placeholder is removed from the list after the check for empty lists. The result is
    // therefore an empty `inq`, which selects nothing, and not `{}`.
    expect(ModelRegistry.exportFilterField(condition('inq', [store]), { userId: 'u1' })).toEqual({ a: { inq: [] } });
  });
});

describe('search', () => {
  const extra = [
    { name: 'q1', searchable: true },
    { name: 'q2', searchable: false },
    { name: 'title', searchable: true },
  ];
  const like = (attribute: string, value: string) => ({ [attribute]: { like: value, options: 'i' } });

  // 24 hexadecimal digits are taken as an id, and no attribute is searched. "Ada B" is looked for
  // as a whole in each name and also word by word, where each word must occur in one of the names.
  // `spec_none` has no attributes to search, hence null.
  it.each([
    ['an id', 'spec_crates', '65A0c0ffee0123456789abcd', { _id: '65A0c0ffee0123456789abcd' }],
    ['a number', 'spec_crates', '12', { or: [like('title', '12'), { uniqueKeySuffix: 12 }] }],
    [
      'the number of a mission',
      'spec_crates',
      'WIN-3',
      { or: [like('title', 'WIN-3'), { uniqueKeySuffix: 3, ...like('description.uniqueKeyPrefix', 'WIN') }] },
    ],
    [
      'the whole name of the owner',
      'spec_results',
      'Ada B',
      {
        or: [
          ...['owner.firstName', 'owner.lastName'].map((name) => like(name, 'Ada B')),
          { and: ['Ada', 'B'].map((word) => ({ or: [like('owner.firstName', word), like('owner.lastName', word)] })) },
        ],
      },
    ],
    ['an unknown collection', 'spec_none', 'x', null],
    [
      'one without a model, and a space behind the word',
      'currencies',
      'x ',
      { or: [like('title', 'x'), like('name', 'x'), like('code', 'x')] },
    ],
  ])('%s', (_title, collection, search, expected) => {
    expect(ModelRegistry.exportSearch(collection, search)).toEqual(expected);
  });

  // `q2` is left out because it isn't searchable. The suffix is added to the names of extra
  // fields, so `title` becomes `title.value`.
  it('looks at searchable extra fields under their suffix', () => {
    expect(ModelRegistry.exportSearch('spec_none', 'x', extra, '.value')).toEqual({
      or: [like('q1.value', 'x'), like('title.value', 'x')],
    });
  });
});

// Looks the models up by class, not by collection name as the search does.
it('finds the fixtures by their classes', () =>
  expect([SpecCrate, SpecResult].map((fixture) => ModelRegistry.getModel(fixture)?.className)).toEqual([
    'SpecCrate',
    'SpecResult',
  ]));
