/*
 * Runs small pipelines over a handful of records and compares the rows that come out, then checks
 * what is refused. Most tests go through `run`, which feeds the stages to `aggregate` and answers
 * lookups from lists in memory. Two tests go around it to the generators underneath: one takes a
 * page with its count, one steps the work by hand to count its rests. The records are shared by
 * the whole suite, so the results hold only as long as no stage writes into them.
 */
import { atOnce } from '../work/turns';
import { aggregate, aggregating, aggregatingWithCount } from './pipeline';

/**
 * Noon in UTC is the same calendar day in every zone less than twelve hours away, so months and
 * weeks do not shift with the machine.
 */
const day = (text: string) => new Date(`${text}T12:00:00Z`);
/**
 * The three rows go from full to nearly bare: the last lacks `validated`, `tags` and `place`, and
 * only the first has `planned` and `done`. Expected lists follow this order.
 */
const MISSIONS = [
  {
    _id: 'm1',
    title: 'One',
    storeRef: 's1',
    validated: true,
    planned: 5,
    done: day('2025-01-06'),
    tags: ['a', 'b'],
    place: [2.3, 48.8],
  },
  { _id: 'm2', title: 'Two', storeRef: 's2', validated: false, tags: [], comment: { userRef: 'u1' }, place: [4.8, 45.7] },
  { _id: 'm3', title: 'Three', storeRef: 's1' },
];
/**
 * The first and third mission share the open store, the second has the closed one; the join tests
 * rely on that split.
 */
const OTHERS: Record<string, Record<string, unknown>[]> = {
  stores: [
    { _id: 's1', title: 'North', open: true },
    { _id: 's2', title: 'South', open: false },
  ],
  users: [{ _id: 'u1', name: 'Ada' }],
};
/**
 * The resolver ignores the conditions that a lookup hands it and returns the whole collection, so
 * the stages themselves must pick the right records. An unknown name gives an empty list.
 */
const run = (...stages: unknown[]) => aggregate(MISSIONS, stages, (name) => OTHERS[name] ?? []);
const each = (expression: unknown) => run({ $project: { value: expression } }).map(({ value }) => value);

describe('pipelines', () => {
  // Each list holds the results for m1, m2 and m3. For `$lte` with 3, the planned 5 fails while
  // the two missing values count as smaller and pass. 2025-01-06 is a Monday and opens the second
  // ISO week, hence "2025-02", which is a week here and no month.
  it.each<[string, unknown, unknown[]]>([
    ['compares with null by kind', { $gt: ['$validated', null] }, [true, true, false]],
    ['takes a missing value as the smallest', { $lte: ['$planned', 3] }, [false, true, true]],
    ['finds a maximum beside missing values', { $max: ['$planned', 1] }, [5, 1, 1]],
    ['cuts a date like a text', { $substr: ['$done', 0, 7] }, ['2025-01', '', '']],
    ['makes nothing of what is no date', [{ $toDate: '$title' }, { $year: '$title' }, { $dateToString: { date: '$title' } }, { $subtract: ['$title', 1] }], [1, 2, 3].map(() => [null, null, null, null])], // prettier-ignore
    ['writes the week of a date', { $dateToString: { date: '$done', format: '%G-%V' } }, ['2025-02', null, null]],
    [
      'compares with a given moment',
      { $lt: ['$done', { $dateFromString: { dateString: new Date('2025-02-01') } }] },
      [true, true, true],
    ],
    ['knows dates by their type', { $type: '$done' }, ['date', 'missing', 'missing']],
  ])('%s', (_, expression, expected) => {
    // `$project` drops a value that is undefined, so a missing result and null are made equal on
    // both sides before they are compared.
    expect(each(expression).map((value) => value ?? null)).toEqual(expected.map((value) => value ?? null));
  });

  // `{$oid: 'm2'}` is turned into the plain id before the match. The lookup then writes a list
  // below `comment`, and `$unwind` puts its one entry in the list's place, leaving `userRef`
  // beside it.
  it('joins under a dotted name and keeps the rows', () => {
    const rows = run(
      { $match: { _id: { $oid: 'm2' } } },
      { $lookup: { from: 'users', localField: 'comment.userRef', foreignField: '_id', as: 'comment.user' } },
      { $unwind: '$comment.user' },
    );
    expect(rows).toEqual([expect.objectContaining({ comment: { userRef: 'u1', user: { _id: 'u1', name: 'Ada' } } })]);
  });

  // 1200 rows are more than the 200 that are looked up at once, so they go through the lookup in
  // six parts, and the group adds up the parts.
  it('looks up the records of many rows some at a time', () => {
    const answers = Array.from({ length: 1200 }, (_, at) => ({ _id: `a${at}`, missionRef: `m${at}` }));
    const asked: number[] = [];
    const rows = aggregate(
      answers,
      [
        { $lookup: { from: 'missions', localField: 'missionRef', foreignField: '_id', as: 'found' } },
        { $project: { storeRef: { $arrayElemAt: ['$found.storeRef', 0] } } },
        { $group: { _id: '$storeRef', count: { $sum: 1 } } },
      ],
      (_, where) => {
        // A lookup by `_id` asks for the values of its rows as one `inq` list, whose length shows
        // how large each part was.
        const { inq } = (where as { _id: { inq: string[] } })._id;
        asked.push(inq.length);
        return inq.map((_id) => ({ _id, storeRef: `s${Number(_id.slice(1)) % 2}` }));
      },
    );
    // Even numbers belong to s0 and odd ones to s1, 600 each. The sum of 1200 shows that no id was
    // left out or asked for twice.
    expect(rows).toEqual([{ _id: 's0', count: 600 }, { _id: 's1', count: 600 }]); // prettier-ignore
    expect([Math.max(...asked) <= 200, asked.reduce((sum, count) => sum + count)]).toEqual([true, 1200]);
  });

  it('joins by a list, without those that are gone, and through a pipeline', () => {
    const found = (stage: object) =>
      run(
        { $match: { _id: 'm1' } },
        { $addFields: { refs: ['s2', 'gone'] } },
        { $lookup: { from: 'stores', as: 'found', ...stage } },
      )
        .flatMap((row) => row['found'] as { title: string }[])
        .map((store) => store.title);
    // The same join runs twice: "gone" matches no store and leaves no gap in the list, and the
    // pipeline then drops South because it is closed.
    const byList = { localField: 'refs', foreignField: '_id' };
    expect(found(byList)).toEqual(['South']);
    expect(found({ ...byList, pipeline: [{ $match: { open: true } }] })).toEqual([]);
  });

  // Two of the three rows have no `planned`, and they add no null to the list. Without rows,
  // `$count` gives no row at all rather than a total of 0.
  it('gathers values, not their absence', () => {
    const [row] = run({ $group: { _id: null, planned: { $push: '$planned' } } });
    expect(row).toMatchObject({ planned: [5] });
    expect(run({ $match: { title: 'None' } }, { $count: 'total' })).toEqual([]);
  });

  // Leaving out `_id` is the one exclusion that may stand beside chosen fields. The dotted name
  // comes back as a nested record.
  it('leaves the id out beside chosen parts of other fields', () => {
    const rows = run({ $match: { _id: 'm2' } }, { $project: { _id: 0, title: 1, 'comment.userRef': 1 } });
    expect(rows).toEqual([{ title: 'Two', comment: { userRef: 'u1' } }]);
  });

  // `$$store` holds the `storeRef` of the outer row, while `$_id` and `$open` read the store. The
  // second mission gets an empty list because its store is closed.
  it('joins by variables', () => {
    const match = { $expr: { $and: [{ $eq: ['$_id', '$$store'] }, { $eq: ['$open', true] }] } };
    const rows = run({ $lookup: { from: 'stores', let: { store: '$storeRef' }, pipeline: [{ $match: match }], as: 'stores' } });
    expect(rows.map(({ stores }) => (stores as { title: string }[]).map(({ title }) => title))).toEqual([
      ['North'],
      [],
      ['North'],
    ]);
  });

  // A tenth of a degree of latitude is about 11,132 metres, so m2 is 11 km away. The third mission
  // has no place and is dropped.
  it('puts the nearest first', () => {
    const near = { type: 'Point', coordinates: [4.8, 45.8] };
    const rows = run({ $geoNear: { near, key: 'place', distanceField: 'far.away', maxDistance: 500_000 } });
    expect(rows.map(({ _id, far }) => [_id, Math.round((far as { away: number }).away / 1000)])).toEqual([
      ['m2', 11],
      ['m1', 384],
    ]);
  });

  // Only m1 has a date, so both directions give the same order, and the two rows without one keep
  // their places.
  it.each([1, -1])('puts what has no date last (%j)', (direction) => {
    expect(run({ $sort: { done: direction } }).map(({ _id }) => _id)).toEqual(['m1', 'm2', 'm3']);
  });

  // By character codes the order would be Fanny, Zoé, adam, Éva.
  it('sorts names with accents and small letters where people look for them', () => {
    const names = ['Zoé', 'adam', 'Éva', 'Fanny'].map((name) => ({ name }));
    const sorted = aggregate(names, [{ $sort: { name: 1 } }], () => []);
    expect(sorted.map(({ name }) => name)).toEqual(['adam', 'Éva', 'Fanny', 'Zoé']);
  });

  // The rows are counted just before `$skip`, after the sort: three. By title they are One, Three,
  // Two, so the second page is m3. A pipeline without paging is counted at its end, here by its
  // two groups.
  it('counts the rows of all pages', () => {
    const page = [{ $sort: { title: 1 } }, { $skip: 1 }, { $limit: 1 }, { $addFields: { isShown: true } }];
    const { count, data } = atOnce(aggregatingWithCount(MISSIONS, page, () => []));
    expect([count, data.map(({ _id }) => _id)]).toEqual([3, ['m3']]);
    const tags = atOnce(aggregatingWithCount(MISSIONS, [{ $unwind: '$tags' }, { $group: { _id: '$tags' } }], () => []));
    expect(tags.count).toBe(2);
  });

  // Both runs write below or beside nested values, where a shallow copy would still share lists
  // and records with the originals.
  it('never changes the records that it reads', () => {
    const before = structuredClone(MISSIONS);
    run({ $unwind: { path: '$tags', includeArrayIndex: 'at', preserveNullAndEmptyArrays: true } });
    run({ $addFields: { 'comment.text': 'x' } }, { $project: { 'comment.userRef': 0 } });
    expect(MISSIONS).toEqual(before);
  });

  const numbers = (count: number) => Array.from({ length: count }, (_, at) => at);
  // Two stages repeated 25 times make 50, still under the limit of 60, so the refusal has to come
  // from the amount of data. Doubling two tags 25 times would give 67,108,864 entries.
  const manyTimes = (...stages: object[]) => Array.from({ length: 25 }, () => stages).flat();
  it.each<[string, object[]]>([
    ['a list that is doubled', manyTimes({ $addFields: { tags: { $concatArrays: ['$tags', '$tags'] } } })],
    ['a text that is doubled', manyTimes({ $addFields: { title: { $concat: ['$title', '$title'] } } })],
    ['rows made of given lists', manyTimes({ $addFields: { l: numbers(300) } }, { $unwind: '$l' })],
    ['a long list for each row', [{ $addFields: { l: numbers(2000) } }, { $unwind: '$l' }, { $project: { l: { $map: { input: numbers(5000), in: ['$$this'] } } } }]], // prettier-ignore
    ['lists that are gathered', [{ $addFields: { l: numbers(900), k: numbers(900) } }, { $unwind: '$l' }, { $unwind: '$k' }, { $group: { _id: null, all: { $push: { ...MISSIONS, l: '$l' } } } }]], // prettier-ignore
    ['long lists to look up', [{ $addFields: { l: numbers(300), k: numbers(40_000) } }, { $unwind: '$l' }, { $lookup: { from: 'stores', localField: 'k', foreignField: 'n', as: 'all' } }, { $sort: { 'all.title': 1 } }]], // prettier-ignore
  ])('refuses what would fill the memory: %s', (_, stages) => {
    const stores = numbers(40_000).map((n) => ({ _id: `${n}`, n }));
    expect(() => aggregate(MISSIONS, stages, () => stores)).toThrow(/makes too much|too large|too long/);
  });

  // One row becomes 200 × 200 = 40,000, and the match drops them all, so the work has to pause
  // without any row coming out.
  it('rests while the lists of a single row are taken apart', () => {
    const stages = [
      { $addFields: { l: numbers(200), k: numbers(200) } },
      { $unwind: '$l' },
      { $unwind: '$k' },
      { $match: { l: -1 } },
    ];
    const work = aggregating(MISSIONS.slice(0, 1), stages, () => []);
    let rests = 0;
    // Two of these pauses come before the first stage runs, so more than five needs others later
    // on.
    while (!work.next().done) rests++;
    expect(rests).toBeGreaterThan(5);
  });

  // One level pairs 400 rows with 400 records, 160,000 in all; three levels would come to 400⁴,
  // over 25 billion. Three levels still pass the nesting check, so the message must be the one
  // about work. `$project` drops the joined lists to keep the rows small.
  it('refuses lookups within lookups that would go on for minutes', () => {
    const rows = Array.from({ length: 400 }, (_, at) => ({ _id: `r${at}` }));
    const nested = (depth: number): object[] =>
      depth ? [{ $lookup: { from: 'rows', as: `l${depth}`, pipeline: nested(depth - 1) } }, { $project: { _id: 1 } }] : [];
    expect(aggregate(rows, nested(1), () => rows)).toHaveLength(400);
    expect(() => aggregate(rows, nested(3), () => rows)).toThrow(/^The lookups of this query/);
  });

  // Whether the check of the stages or the running pipeline raises the error, the client gets
  // status 400. Stages inside a lookup are checked before anything runs.
  it.each<[string, unknown]>([
    ['a stage that writes', [{ $out: 'user' }]],
    ['code', [{ $match: { $where: 'true' } }]],
    ['code in an expression', [{ $project: { x: { $function: { body: 'x', args: [], lang: 'js' } } } }]],
    ['an unknown operator', [{ $match: { title: { $looks: 'x' } } }]],
    ['a stage inside a lookup', [{ $lookup: { from: 'stores', pipeline: [{ $merge: 'x' }], as: 'x' } }]],
    ['what is no pipeline', { $match: {} }],
  ])('refuses %s', (_, stages) => {
    expect(() => aggregate(MISSIONS, stages, () => [])).toThrow(expect.objectContaining({ status: 400 }));
  });
});
