/*
 * Puts conditions to a few small records and compares the ids of those that fit. The main table
 * goes through both the server's `whereTest` and the device's own test, so that a query answers
 * alike with and without a network. The other cases concern the server alone: what it refuses, how
 * it bounds time on hostile patterns and huge texts, and how the `say` and `relate` readings
 * change what a condition sees.
 */
import type { EntityBase, Where } from '@contract/wire';
import { whereTest as testOnDevice } from '@core/data/offline/offline-conditions';
import { Budget, during } from './budget';
import { whereTest } from './where';

const day = (text: string) => new Date(text);
/**
 * The records differ in what they lack: `b` has an empty list of tags, while `c` has null for
 * title and count and no `done`, `due`, `tags` or `place` at all. `c` also keeps its day as text,
 * to be compared with a Date.
 */
const RECORDS: EntityBase[] = [
  {
    _id: 'a',
    title: 'Paris +33',
    count: 1,
    done: true,
    due: day('2025-03-01T10:00:00Z'),
    tags: ['red', 'blue'],
    place: [2.35, 48.85],
  },
  { _id: 'b', title: 'Lyon', count: 12, done: false, due: day('2025-03-31T23:00:00Z'), tags: [], place: [4.83, 45.76] },
  {
    _id: 'c',
    title: null,
    count: null,
    items: [
      { sku: "O'Brien", left: 0 },
      { sku: 'y', left: 5 },
    ],
    day: '2025-03-15',
  },
];
/**
 * Ids are joined in the order of the records, so "ac" means the first and the third, and an empty
 * text means that none fits.
 */
const fitting = (where: Where, test: (where: Where) => (record: EntityBase) => boolean) =>
  RECORDS.filter(test(where))
    .map((record) => record._id)
    .join('');

describe('conditions', () => {
  /** Older clients, which phones keep for days, name the accents of each letter. */
  it.each([
    ['swieta', 'Święta'],
    ['Święta', 'SWIETA'],
    ['новый', 'Новый'],
    ['^strasse$', 'Straße'],
    ['[cç]r[eèéêë]m[eèéêë]', 'Crème'],
    ["l['’][eèéêë]t[eèéêë]", 'L’été'],
    ['[oòóôõö]e[uùúûü]vr[eèéêë]', 'Œuvre'],
  ])('the pattern "%s" finds "%s"', (regex, title) => {
    // Without a `say` reading the stored title reaches the test as it is, so case and accents have
    // to be evened out by the condition itself.
    expect(whereTest({ title: { regex, options: 'i' } })({ _id: 'a', title })).toBe(true);
  });

  // Each row holds the conditions, the ids that fit, and the device's ids where they differ. They
  // differ once: `c` has a count of null, which exists for the server but not for the device,
  // leaving "bc" against "b".
  it.each<[Where, string, string?]>([
    [{}, 'abc'],
    [{ title: 'Lyon' }, 'b'],
    [{ title: null }, 'c'],
    [{ done: null }, 'c'],
    [{ done: { neq: true } }, 'bc'],
    [{ count: { inq: [1, null] } }, 'ac'],
    [{ count: { nin: [1] } }, 'bc'],
    [{ count: { in: ['1'] } }, ''],
    [{ count: { eq: 12 } }, 'b'],
    [{ tags: 'red' }, 'a'],
    [{ tags: { inq: ['red', 'green'] } }, 'a'],
    [{ tags: { all: ['red', 'blue'] } }, 'a'],
    [{ tags: { eq: ['red', 'blue'] } }, 'a'],
    [{ tags: { neq: [] } }, 'ac'],
    [{ tags: { size: 2 } }, 'a'],
    [{ tags: { exists: true } }, 'ab'],
    [{ title: { exists: true, ne: null } }, 'ab'],
    [{ 'tags.0': { exists: true, ne: null } }, 'a'],
    [{ count: { gt: 1 } }, 'b'],
    [{ count: { lt: 5 } }, 'a'],
    [{ count: { gte: 1, lte: 1 } }, 'a'],
    [{ 'items.sku': 'y' }, 'c'],
    [{ 'items.1.left': { gt: 0 } }, 'c'],
    [{ title: { like: '+33', options: 'i' } }, 'a'],
    [{ title: { like: 'LYON' } }, 'b'],
    [{ title: { like: 'lÿón' } }, 'b'],
    [{ count: { like: '2' } }, 'b'],
    [{ done: { like: 'tru' } }, 'a'],
    [{ tags: { like: 'lu' } }, 'a'],
    [{ 'items.sku': { like: 'O’B' } }, 'c'],
    [{ title: { nlike: 'lyon' } }, 'ac'],
    [{ title: { regex: '^(PARIS|x)', options: 'i' } }, 'a'],
    [{ due: { between: ['2025-03-31', '2025-04-01'] } }, 'b'],
    [{ due: { gte: '2025-03-01T10:00:00.000Z', lt: '2025-03-02' } }, 'a'],
    [{ due: day('2025-03-01T10:00:00Z') }, 'a'],
    [{ due: { days: ['2025-04-01', null] } }, 'b'],
    [{ day: { gt: day('2025-03-14T00:00:00Z') } }, 'c'],
    // The device takes an emptied field for a missing one.
    [{ and: [{ count: { exists: true } }, { or: [{ title: 'Lyon' }, { title: null }] }] }, 'bc', 'b'],
    [{ or: [] }, ''],
    [{ title: {} }, ''],
    [{ place: { nearSphere: { $geometry: { type: 'Point', coordinates: [2.3, 48.8] }, $maxDistance: 20_000 } } }, 'a'],
  ])('%j fits %s, also without a network', (where, expected, onDevice = expected) => {
    expect([whereTest, testOnDevice].map((test) => fitting(where, test))).toEqual([expected, onDevice]);
  });

  it.each<[string, unknown]>([
    ['an operator of the database', { $where: 'true' }],
    ['an operator of the database in a field', { title: { $gt: '' } }],
    ['an unknown operator', { title: { matches: 'x' } }],
    ['a list in place of a record', [{ title: 'x' }]],
    ['a text in place of a list', { title: { inq: 'x' } }],
    ['a place without coordinates', { place: { nearSphere: {} } }],
    ['a range without bounds', { count: { between: [] } }],
    ['a missing part', { and: [null] }],
    ['a path into the prototype', { '__proto__.x': 1 }],
    ['a pattern that looks around', { title: { regex: '(?=x)' } }],
  ])('refuses %s', (_, where) => {
    // No record is passed: the refusal has to come while the test is built. A null part is refused
    // because it sits at depth 1; null as the whole query would fit every record.
    expect(() => whereTest(where as Where)).toThrow(expect.objectContaining({ status: 400 }));
  });

  it('runs patterns in linear time', () => {
    const test = whereTest({ title: { regex: '^(a+)+$', options: 'i' } });
    const start = performance.now();
    // The closing "!" lets the match fail only at the end. An engine that backtracks would then
    // try each way of splitting the 5000 letters between the nested groups, and their number
    // doubles with each letter.
    expect(test({ _id: 'x', title: `${'a'.repeat(5000)}!` })).toBe(false);
    expect(performance.now() - start).toBeLessThan(10_000);
  });

  it('looks at the beginning of endless texts, and counts the time', () => {
    const text = 'a é <p>'.repeat(500_000);
    // Each condition gets a fresh budget, so the time one takes is not charged to the next.
    const fits = (condition: object) =>
      during(new Budget(), () => whereTest({ text: condition }, { say: (each) => each })({ _id: 'x', text }));
    const start = performance.now();
    expect([{ like: 'A E' }, { like: 'z' }, { regex: 'e $', options: 'i' }].map(fits)).toEqual([true, false, false]);
    expect(performance.now() - start).toBeLessThan(5000);
    // Every `nlike` holds for this text, so `all` cannot stop early and the conditions go on
    // searching until the shared budget runs out.
    const all = { and: Array.from({ length: 100 }, () => ({ text: { nlike: 'z' } })) };
    expect(() => during(new Budget(), () => whereTest(all)({ _id: 'x', text }))).toThrow('too long');
  });

  it('searches what people read of formatted texts', () => {
    // The `say` reading changes nothing here but has to be given: without it the raw text would be
    // searched, and "strong" would be found in the tag.
    const isFound = (like: string) =>
      whereTest({ text: { like } }, { say: (text) => text })({ _id: 'x', text: '<p><strong>R&amp;D</strong> and tea</p>' });
    expect(['r&d and', 'strong'].map(isFound)).toEqual([true, false]);
  });

  it('reads the title of a related record where only its id is stored', () => {
    const aisles: Record<string, EntityBase> = { 1: { _id: '1', title: 'Dairy', floor: 2 } };
    // Asked for "aisle", this looks up `aisleRef`. It is reached only because the record has that
    // reference and no `aisle` of its own.
    const relate = (record: EntityBase, relation: string) => aisles[String(record[`${relation}Ref`])];
    const record = { _id: 'x', aisleRef: '1' };
    expect(whereTest({ aisle: { like: 'dai' } }, { relate })(record)).toBe(true);
    expect(whereTest({ 'aisle.floor': 2 }, { relate })(record)).toBe(true);
    expect(whereTest({ 'aisle.floor': 3 }, { relate })(record)).toBe(false);
  });
});
