/*
 * Tests the loader against a small broker that answers at once, late or with an error, depending
 * on the search text. Since the record's id contains the search and the skip, an expected id such
 * as `new21` shows which request a page came from. The tests cover items in memory, queries of a
 * collection, pipelines, counts and the timing of typed searches.
 */
import type { EntityBase } from '@contract/wire';
import { Subject, firstValueFrom as first, of, throwError, timer } from 'rxjs';
import { map } from 'rxjs/operators';
import type { GetAllOptions } from './broker-options';
import type { BrokerService } from './broker.service';
import { DataLoader, type DataLoaderOptions } from './data-loader';

/**
 * A broker whose pages hold one record, named after the search text and the number of records skipped. The search "slow"
 * takes longer.
 */
const broker = () => {
  // Keeps the options of each `getAll` call, so that a test can tell which searches reached the
  // broker at all.
  const asked: GetAllOptions[] = [];
  const getAll = (options: GetAllOptions) => {
    asked.push(options);
    if (options.search === 'fail') return throwError(() => new Error('no network'));
    const data = [{ _id: `${options.search}${options.skip}` }];
    // The shape follows the request: a bare list when no count is wanted, otherwise a page with
    // its count.
    const answer = options.noCount ? data : { count: 130, data };
    return options.search === 'slow' ? timer(3000).pipe(map(() => answer)) : of(answer);
  };
  return { asked, getAll, getCount: () => of({ count: 130, data: [] }) } as unknown as BrokerService & { asked: GetAllOptions[] };
};

describe('DataLoader', () => {
  it('cuts pages out of items in memory', async () => {
    const items = Array.from({ length: 45 }, (_, index) => ({ _id: `${index}`, title: `Shelf ${index}` }));
    // The page size "many" is not a number, so the default of 21 applies. Page 2 then starts at
    // item 42, and 45 items make 3 pages.
    const loader = new DataLoader(broker(), 'contacts', items, 'many');
    const page = await first(loader.load({ currentPage: 2 }));
    expect([page.data.map(({ _id }) => _id), page.count, loader.totalPage, loader.currentPage]).toEqual([
      ['42', '43', '44'],
      45,
      3,
      2,
    ]);
    // The search is trimmed and ignores case. It finds Shelf 4 and Shelf 40 to 44, and as texts in
    // descending order the shortest comes last.
    const found = await first(loader.load({ search: ' shelf 4 ', sortModel: [{ colId: 'title', sort: 'DESC' }] }));
    expect(found.data.map(({ _id }) => _id)).toEqual(['44', '43', '42', '41', '40', '4']);
  });

  it('sorts and finds plain texts', async () => {
    const loader = new DataLoader(broker(), null, ['Nice', 'Lyon', 'Paris']);
    // Plain texts have no `title`, so the loader sorts by `_id` in the direction asked for.
    const page = await first(loader.load({ search: 'i', sortModel: [{ colId: 'title', sort: 'desc' }] }));
    expect(page).toEqual({ count: 2, data: [{ _id: 'Paris' }, { _id: 'Nice' }] });
  });

  it('finds people in memory by their whole name', async () => {
    const people = ['Samir Barbier', 'Samir Colin', 'Ana Barbier'].map((name) => {
      const [firstName, lastName] = name.split(' ');
      return { _id: name, firstName, lastName };
    });
    const found = await first(new DataLoader(broker(), 'user', people).load({ search: 'samir barb' }));
    expect(found.data.map(({ _id }) => _id)).toEqual(['Samir Barbier']);
  });

  // In each case the loader ends up with a bare empty list, from the pipeline or from
  // `mapTransform`, and has to wrap it into a page with `data`.
  it.each<DataLoaderOptions>([
    { includeCount: true, preventCount: true, aggregateOptions: () => [] },
    { mapTransform: () => [] },
    { includeCount: true, mapTransform: () => [] },
  ])('delivers a page also for a bare list: %o', async (options) => {
    const source = Object.assign(broker(), { aggregateQuery: () => of([]) });
    expect(await first(new DataLoader(source, 'contacts').load(options))).toMatchObject({ data: [] });
  });

  it('is outdated for documents when a file or a folder was written', () => {
    expect([...new DataLoader(broker(), 'filesFolders').readFrom]).toEqual(['filesFolders', 'files', 'folders']);
  });

  it('makes records of plain values', () => {
    const loader = new DataLoader(broker());
    const record = { _id: 'a', title: 'A' };
    // A record that has nothing but an `_id` keeps its value, here the number 1, while plain
    // values turn into texts.
    expect([5, 'x', false, undefined, { _id: 1 }].map((item) => loader.convertItem(item))).toEqual(
      ['5', 'x', 'false', 'undefined', 1].map((_id) => ({ _id })),
    );
    expect(loader.convertItem(record)).toBe(record);
  });

  it('knows the total once it was asked for', async () => {
    const loader = new DataLoader(broker(), 'contacts', null, 10);
    // Page 3 of 10 records skips 30. No count was asked for, so the total is still 0.
    expect(await first(loader.load({ currentPage: 3 }))).toEqual({ count: 0, data: [{ _id: 'null30' }] });
    await first(loader.getCount());
    // `getCount` has stored 130 in the loader, and a later load without a count reports that
    // stored total.
    expect((await first(loader.load({}))).count).toBe(130);
    expect((await first(new DataLoader(broker(), 'contacts').load({ includeCount: true }))).count).toBe(130);
  });

  it('builds a pipeline for each page', async () => {
    const aggregateQuery = vi.fn((_: object) => of([{ _id: 'a' }]));
    const loader = new DataLoader({ aggregateQuery } as unknown as BrokerService, 'contacts', null, 5);
    const options: DataLoaderOptions = {
      currentPage: 2,
      aggregateOptions: ($skip, $limit) => [{ $skip }, { $limit }],
      // Doubles the rows through a promise, which the loader unwraps because of
      // `mapTransformAsync`. Page 2 of 5 records gives a skip of 10 and a limit of 5.
      mapTransform: (rows: EntityBase[]) => Promise.resolve(rows.concat(rows)),
      mapTransformAsync: true,
    };
    expect(await first(loader.load(options))).toEqual({ data: [{ _id: 'a' }, { _id: 'a' }] });
    expect(aggregateQuery.mock.calls[0][0]).toMatchObject({ aggregateOptions: [{ $skip: 10 }, { $limit: 5 }] });
  });

  it('stops loading after a failure', async () => {
    const loader = new DataLoader(broker(), 'contacts');
    await expect(first(loader.load({ search: 'fail' }))).rejects.toThrow('no network');
    // The count of running loads must go down after an error too, or the list would seem to load
    // forever.
    expect(loader.loading).toBe(false);
  });

  it('searches when typing pauses, and drops the page of an older search', async () => {
    vi.useFakeTimers();
    const source = broker();
    const loader = new DataLoader(source, 'contacts');
    const typed = new Subject<string>();
    const pages: unknown[] = [];
    loader.loadWithSearchDebounce({ search: typed, start: 1 }).subscribe(({ data }) => pages.push(data[0]._id));
    // Pauses are in milliseconds, and a search needs 400. "s" and "slo" are overtaken after 100,
    // and the second "slow" equals the last search, so it is not asked again. "new" then replaces
    // the first "slow", whose answer is still under way. Starting at page 1 with 21 records gives
    // `new21`.
    for (const [text, pause] of [
      ['s', 100],
      ['slow', 450],
      ['slo', 100],
      ['slow', 450],
      ['new', 450],
    ] as const) {
      typed.next(text);
      vi.advanceTimersByTime(pause);
    }
    // Longer than the 3000 that "slow" takes, so its page would show up here if it had not been
    // dropped.
    vi.advanceTimersByTime(5000);
    // Real timers return before the check, so a failed expectation does not leave fake ones to
    // later tests.
    vi.useRealTimers();
    expect([pages, source.asked.map(({ search }) => search), loader.loading]).toEqual([['new21'], ['slow', 'new'], false]);
  });
});
