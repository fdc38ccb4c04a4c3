import type { BrokerService } from '@core/data/broker.service';
import { NoConnection } from '@core/data/failures';
import { tellWrittenHere, writtenHere } from '@core/data/written-records';
import type { Filters } from '@models';
import { type Observable, Subject, of, throwError } from 'rxjs';
import { type ListSource, PageLoader } from './page-loader';

interface Asked {
  search?: string | null;
  skip: number;
  limit: number;
  customFilter?: unknown;
}

const PAGE = 3;

/** A loader for a list of 8 rows, a to h, in pages of 3. */
function start(settings: Partial<ListSource> = {}) {
  const stored = [...'abcdefgh'];
  const asked: Asked[] = [];
  let answer: ((asked: Asked) => Observable<unknown> | undefined) | undefined;
  let count: (() => Observable<{ count: number; data: [] }>) | undefined;
  // Cuts from the rows as they are at the time of the request. A short or empty page marks the
  // end: skip 6 with limit 3 gives only g and h.
  const pageOf = ({ skip, limit }: Asked) => stored.slice(skip, skip + limit).map((_id) => ({ _id }));
  const broker = {
    getAll: (options: Asked) => {
      asked.push(options);
      // An answer set by a test comes first; where it gives undefined for a request, the stored
      // rows are used. The request is noted in either case, so `asked` counts them all.
      return answer?.(options) ?? of(pageOf(options));
    },
    aggregateQuery: () => of(pageOf({ skip: 0, limit: PAGE })),
    // Rejects while the device is said to have only some of the records, whether or not the
    // network is there.
    checkKnown: async () => {
      if (!isWhole) throw new NoConnection('contacts');
    },
    getCount: () => count?.() ?? of({ count: stored.length, data: [] }),
  };
  let isOffline = false;
  let isWhole = true;
  const network = { isOffline: () => isOffline };
  const dataHelper = { mergeAdvancedFilters: (filters?: Filters | null) => filters ?? [], mergeAdvancedSorts: () => [] };
  const services = { broker: broker as unknown as BrokerService, network, rules: { edition: 'quelm', dataHelper } };
  const source = { collectionName: 'contacts', finalPageSize: PAGE, ...settings };
  const loader = new PageLoader(
    services,
    () => source,
    () => {},
  );
  return {
    loader,
    stored,
    asked,
    source,
    answerWith: (next?: typeof answer) => (answer = next),
    countWith: (next?: typeof count) => (count = next),
    // Each call sets both values: leaving out `hasAll` makes the device complete again.
    setOffline: (next: boolean, hasAll = true) => ([isOffline, isWhole] = [next, hasAll]),
    shown: () => loader.list.rows.map(({ _id }) => _id).join(''),
    // Pages count from 0, so the page after the first load is `next(1)`.
    next: (currentPage: number, infiniteScroll?: object) => loader.load({ currentPage, appendData: true, infiniteScroll }),
  };
}

describe('PageLoader', () => {
  it('brings page after page with the total, and knows the last one', async () => {
    const { loader, next, shown } = start();
    await loader.load({ currentPage: 0 });
    expect([shown(), loader.isComplete]).toEqual(['abc', false]);
    // The count is a request of its own, and `load` doesn't promise that it has been answered.
    await vi.waitFor(() => expect(loader.list.total).toBe(8));
    await next(1);
    // Brings only g and h, fewer than the 3 asked for, and so completes the list.
    await next(2);
    expect([shown(), loader.isComplete]).toEqual(['abcdefgh', true]);
  });

  it('takes the page that was asked for before the list stood, once and for the same records only', async () => {
    const { loader: askedAhead, asked, source } = start();
    const list = start({ askedAhead });
    askedAhead.ask();
    await list.loader.load({ currentPage: 0 });
    // The one request was made by the other loader; the list took its page and asked nothing
    // itself.
    expect([list.shown(), asked.length, list.asked.length]).toEqual(['abc', 1, 0]);
    await list.loader.load({ currentPage: 0 });
    expect(list.asked.length).toBe(1);

    // `source` is the very object that the other loader reads its settings from, so its next page
    // is one of notes. The list of contacts has to refuse it and ask for itself.
    Object.assign(source, { collectionName: 'notes' });
    askedAhead.ask();
    await list.loader.load({ currentPage: 0 });
    expect(list.asked.length).toBe(2);
  });

  it('goes on after a page of which few rows are shown', async () => {
    // Leaves one row of each page: a of a, b, c, then d of d, e, f. If the loader judged by the
    // rows shown, it would take one row for a short last page, or begin the next page at b.
    const mapTransform = (page: { data: { _id: string }[] }) => ({ ...page, data: page.data.slice(0, 1) });
    const { loader, next, shown } = start({ mapTransform });
    await loader.load({ currentPage: 0 });
    expect(loader.isComplete).toBe(false);
    await next(1);
    expect(shown()).toBe('ad');
  });

  it('shows what was searched last, however late an older answer comes', async () => {
    const { loader, answerWith, shown } = start();
    const slow = new Subject<unknown>();
    answerWith(({ search }) => (search === 'a' ? slow : of([{ _id: 'new' }])));
    const complete = vi.fn();
    const first = loader.load({ currentPage: 0, search: 'a', infiniteScroll: { complete } });
    expect(await loader.load({ currentPage: 0, search: 'ab' })).toBe(true);
    slow.next([{ _id: 'old' }]);
    expect(await first).toBe(false);
    // The late answer changes nothing, and nobody listens to the old request any more. The scroll
    // element of the outdated load is still told once that it is over, or it would go on waiting.
    expect([shown(), slow.observed]).toEqual(['new', false]);
    expect(complete).toHaveBeenCalledOnce();
  });

  it('counts again when a record was added meanwhile', async () => {
    const { loader, stored, countWith } = start();
    const slow = new Subject<{ count: number; data: [] }>();
    countWith(() => slow);
    await loader.load({ currentPage: 0 });
    stored.push('new');
    loader.list.insert({ _id: 'new' });
    // The count of 8 was asked for before the row was added and is still open, so nobody can tell
    // whether it includes that row.
    expect(loader.list.total).toBeUndefined();
    countWith(undefined);
    slow.next({ count: 8, data: [] });
    // The answer of 8 is dropped, and a new count finds the 9 rows now stored.
    expect(await loader.readTotal()).toBe(9);
  });

  it.each<[what: string, settings: Partial<ListSource>]>([
    ['records', {}],
    ['missions that a pipeline reads', { collectionName: 'missions', aggregateOptions: () => [] }],
  ])('counts anew what may have come or gone further down: %s', async (_, settings) => {
    const { loader, stored } = start(settings);
    await loader.load({ currentPage: 0 });
    expect(await loader.readTotal()).toBe(8);
    stored.pop();
    await loader.recount();
    expect(loader.list.total).toBe(7);
  });

  it('fills the first rows up again when one of them has gone', async () => {
    const { loader, stored, shown } = start();
    await loader.load({ currentPage: 0 });
    stored.shift();
    loader.list.remove({ _id: 'a' });
    // A wrong total that somebody has calculated.
    loader.list.total = 12;
    // Reads a full first page, so d moves up to the place that a left, and replaces the wrong
    // total: 8 records less one are 7.
    await loader.renew();
    expect([shown(), await loader.readTotal()]).toEqual(['bcd', 7]);
  });

  it('reads anew as far as somebody has scrolled, at once, and also from the device', async () => {
    const { loader, stored, asked, next, shown, setOffline } = start();
    await loader.load({ currentPage: 0 });
    await next(1);
    stored.unshift('new');
    await loader.renew();
    // Six rows were shown, so six are read in one request, the third in all: "new", a, b, c, d and
    // e. The first id has three letters.
    expect([shown(), loader.isComplete, asked.length]).toEqual(['newabcde', false, 3]);
    setOffline(true);
    stored.shift();
    await loader.renew();
    await next(2);
    expect([shown(), loader.isBehind]).toEqual(['abcdefgh', true]);
  });

  it('takes from a device that has only some records those that were written there, as far as they belong in the list', async () => {
    const { loader, answerWith, shown, setOffline } = start();
    await loader.load({ currentPage: 0 });
    setOffline(true, false);
    // A device with only some records finds nothing here, which doesn't prove that the rows are
    // gone; they must stay.
    answerWith(() => of([]));
    await loader.renew();
    expect(shown()).toBe('abc');
    // Of the two records written here the device finds only x for this list. So x comes in at the
    // top and b goes, while a and c, of which nothing new is known, stay.
    tellWrittenHere('contacts', ['b', 'x']);
    answerWith(() => of([{ _id: 'x' }]));
    await loader.renew();
    expect([shown(), loader.isBehind]).toEqual(['xac', true]);
  });

  it('still takes what was written here after the backend did not answer', async () => {
    // These notes are shared by the whole module, so those of the test before would count here,
    // too.
    writtenHere.clear();
    const { loader, answerWith, shown, setOffline } = start();
    await loader.load({ currentPage: 0 });
    tellWrittenHere('contacts', ['x']);
    // Lets some time pass between the write and the request that fails. If the failed request
    // counted as a reading, x would seem to be included already and would be missing below.
    await new Promise((resolve) => setTimeout(resolve, 5));
    answerWith(() => throwError(() => new Error('silence')));
    await expect(loader.renew()).rejects.toThrow('silence');
    setOffline(true, false);
    answerWith(() => of([{ _id: 'x' }]));
    await loader.renew();
    expect(shown()).toBe('xabc');
  });

  it('keeps a row that was added here only as long as it belongs there', async () => {
    const { loader, answerWith, shown, asked, setOffline } = start();
    await loader.load({ currentPage: 0 });
    loader.list.insert({ _id: 'x' });
    await loader.renew();
    // The stored rows don't contain x, so it goes when the list is read anew.
    expect(shown()).toBe('abc');
    loader.list.insert({ _id: 'x' });
    // Answers only the question about certain ids; the page itself still comes from the stored
    // rows. The title shows that the row is taken from this answer and not from the old copy.
    answerWith(({ customFilter }) => (customFilter ? of([{ _id: 'x', title: 'New' }]) : undefined));
    await loader.renew();
    expect([shown(), loader.list.rows[0].title]).toEqual(['xabc', 'New']);
    expect(asked.at(-1)).toMatchObject({ customFilter: { _id: { inq: ['x'] } } });
    // The network breaks, and the device does not know the row.
    answerWith(({ customFilter }) => (customFilter ? (setOffline(true, false), of([])) : undefined));
    await loader.renew();
    expect([shown(), loader.isOutdated]).toEqual(['xabc', true]);
  });

  it('fills up while rows go one after another, and brings none of them back', async () => {
    const { loader, stored, answerWith, next, shown } = start();
    await loader.load({ currentPage: 0 });
    const slow = new Subject<unknown>();
    // A copy of a, b and c as the backend knew them before the removals; `stored` itself is
    // shortened before this answer arrives.
    const before = stored.slice(0, PAGE).map((_id) => ({ _id }));
    answerWith(() => slow);
    loader.list.remove({ _id: 'a' });
    const filled = loader.fillUp();
    loader.list.remove({ _id: 'b' });
    stored.splice(0, 2);
    answerWith(undefined);
    slow.next(before);
    await filled;
    // The old page still contains a and b, which must not return. The list has to end up with
    // three rows that exist, c, d and e.
    expect(shown()).toBe('cde');
    await next(1);
    // Brings f, g and h, a full page, so the loader can't know yet that nothing follows.
    expect([shown(), loader.isComplete]).toEqual(['cdefgh', false]);
  });

  it('misses no row after others were removed', async () => {
    const { loader, stored, next, shown } = start();
    await loader.load({ currentPage: 0 });
    stored.splice(0, 2);
    for (const _id of 'ab') loader.list.remove({ _id });
    // The backend now has c to h. Skipping a whole page of 3 would begin at f and lose d and e, so
    // the request has to start further up.
    await next(1);
    expect(shown()).toBe('cdefgh');
  });

  it('misses no row after others were changed, which may have moved them down', async () => {
    const { loader, stored, next, shown } = start();
    await loader.load({ currentPage: 0 });
    // The backend's order is now c, d, e, f, g, h, a, b, while the list still shows a, b, c.
    // Skipping 3 rows would lose d and e.
    stored.push(...stored.splice(0, 2));
    for (const _id of 'ab') loader.list.insert({ _id });
    await next(1);
    await next(2);
    // The order may differ from the backend's, so the ids are sorted first. A row shown twice
    // would still appear as a double letter.
    expect([[...shown()].sort().join(''), loader.list.total]).toEqual(['abcdefgh', 8]);
  });

  it('keeps its rows when a page fails, and goes on from there', async () => {
    const { loader, answerWith, setOffline, next, shown } = start();
    await loader.load({ currentPage: 0 });
    const complete = vi.fn();
    answerWith(() => throwError(() => new Error('The network is gone.')));
    await expect(next(1, { complete })).rejects.toThrow();
    expect([shown(), loader.failure]).toEqual(['abc', 'failed']);
    // Also after a failure the scroll element has to be released, or it would not ask again.
    expect(complete).toHaveBeenCalledOnce();
    answerWith(undefined);
    setOffline(true);
    // Offline the local copy has other rows, so no further page can be added.
    await expect(next(1)).rejects.toThrow();
    setOffline(false);
    // The same page number works again: the failures have not moved the place from which the
    // loader goes on.
    await next(1);
    expect([shown(), loader.failure]).toEqual(['abcdef', undefined]);
  });

  it('keeps its rows when no newer ones can be had, and shows none to another question', async () => {
    const { loader, answerWith, setOffline, shown } = start();
    await loader.load({ currentPage: 0, search: 'a' });
    setOffline(true);
    answerWith(() => throwError(() => new NoConnection('contacts')));
    // The question is the same, so the old rows still answer it, though they may be behind.
    expect(await loader.load({ currentPage: 0, search: 'a' })).toBe(true);
    expect([shown(), loader.failure, loader.isBehind]).toEqual(['abc', 'offline', true]);
    // Rows found for "a" would be a wrong answer to "b", so the list is emptied.
    await loader.load({ currentPage: 0, search: 'b' });
    expect([shown(), loader.failure]).toEqual(['', 'offline']);
    setOffline(false);
    answerWith(undefined);
    await loader.load({ currentPage: 0 });
    expect([shown(), loader.failure, loader.isBehind]).toEqual(['abc', undefined, false]);
  });

  it('goes on without a network only where its rows came from the device', async () => {
    const { loader, setOffline, next, shown } = start();
    await loader.load({ currentPage: 0 });
    setOffline(true);
    await expect(next(1)).rejects.toThrow();
    // Starting again offline takes the first page from the device. The next page then comes from
    // the same source and fits behind it.
    await loader.load({ currentPage: 0 });
    await next(1);
    expect(shown()).toBe('abcdef');
  });

  it('shows given rows at once, all of them, and searches in them', async () => {
    const items = Array.from({ length: 50 }, (_, index) => ({ _id: `${index}`, title: `Store ${index}` }));
    const { loader, asked } = start({ collectionName: null, items });
    await loader.load({ currentPage: 0 });
    expect([loader.list.rows.length, loader.isComplete]).toEqual([50, true]);
    await loader.load({ currentPage: 0, search: 'store 4' });
    // "Store 4" and "Store 40" to "Store 49" make 11, found regardless of capitals. The page size
    // of 3 plays no part, and the backend is never asked.
    expect([loader.list.total, asked.length]).toEqual([11, 0]);
  });

  it('asks the page itself where it has a loader of its own', async () => {
    const customDataLoader = vi.fn(async () => ({ data: [{ _id: 'x' }], total: 7 }));
    const { loader } = start({ customDataLoader });
    await loader.load({ currentPage: 0, search: 'x' });
    expect(customDataLoader.mock.calls[0]).toMatchObject([{ currentPage: 0, pageSize: PAGE, search: 'x', filters: [[]] }]);
    // One row is fewer than the 3 asked for, so the list is complete although the page gives a
    // total of 7.
    expect([loader.list.total, loader.isComplete, await loader.readRows()]).toEqual([7, true, [{ _id: 'x' }]]);
  });
});
