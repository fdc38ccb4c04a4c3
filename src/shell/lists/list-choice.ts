/** What is chosen in a list, for everything that acts on it: ticked records, or all records of the list except some. */
import type { EntityBase, EntityQuery } from '@contract/wire';
import type { BrokerService } from '@core/data/broker.service';
import type { GridQuery } from '@core/data/grid-query';
import { NoConnection } from '@core/data/failures';
import { once } from '@helpers/async';
import { isAppOffline } from '@helpers/host-bridge';
import { formatNumber } from '@helpers/format';
import { compactList } from '@helpers/objects';
import { translateKey } from '@helpers/texts';
import type { Choosing } from '@grid/state/choosing';
import { firstValueFrom } from 'rxjs';
import type { GridSettings, Row } from './grid-inputs';
import { chosenQuery } from './list-conditions';
import type { PageLoader } from './page-loader';

/** The number of records that are read at a time. */
const PAGE = 500;

type Query = Partial<EntityQuery>;
type Chosen = Pick<Choosing, 'isAll' | 'entries' | 'removed' | 'count'>;
type Entry = string | { _id: string };

/** The chosen records at the moment when an action started. Nothing is read until it is needed. */
export interface ChosenRecords<Record = Row> {
  /** All records of the list, except those that were deselected. */
  readonly isAll: boolean;
  /** The number of records; fails when that is not known. */
  count(): Promise<number>;
  /** A query that finds the records, for changes that the backend makes to all at once. Undefined when nothing is chosen. */
  query(): Promise<Query | undefined>;
  ids(): Promise<string[]>;
  /** Reads the records as they are stored now, page by page. By default with the fields that the list reads. */
  pages(fields?: string[]): AsyncGenerator<Record[]>;
  records(fields?: string[]): Promise<Record[]>;
}

/** Records that are given, or those that are chosen in a list. */
export type Many<Record> = readonly Record[] | ChosenRecords<Record>;

export const idsOfMany = async (many: Many<{ _id: string }>): Promise<string[]> =>
  'ids' in many ? many.ids() : many.map(({ _id }) => _id);
export const countOfMany = async (many: Many<unknown>): Promise<number> => ('count' in many ? many.count() : many.length);
export const recordsOfMany = async <Record>(many: Many<Record>): Promise<readonly Record[]> =>
  'records' in many ? many.records() : many;

/** The title of a form whose answers are meant for many records: people read how many. */
export const withCount = (title = '', count: number): string =>
  count > 1 ? `${translateKey(title)} (${formatNumber(count)})` : title;

export class ListChoice {
  constructor(
    private readonly list: GridSettings,
    private readonly loader: Pick<PageLoader, 'conditions' | 'wholeTree' | 'list' | 'readRows' | 'readTotal'>,
    private readonly broker: Pick<BrokerService, 'getQuery' | 'getAllQuery' | 'withRelatedIds'>,
    private readonly choosing: () => Choosing,
  ) {}

  get isAll(): boolean {
    return this.choosing().isAll;
  }

  /**
   * The chosen record, or a list where several can be chosen. When all records are chosen and their ids are known, it is the
   * list of these ids.
   */
  get value(): Row {
    return this.choosing().gridSelection;
  }

  /** The number of chosen records; undefined while "all" is chosen and not counted yet. */
  get count(): number | undefined {
    return this.choosing().count;
  }

  /** With `isSelectAll` the query finds all records when none is ticked. */
  getGridQuery(isSelectAll = this.isAll): Promise<GridQuery> {
    return this.queryOf(this.choosing(), isSelectAll);
  }

  /**
   * The records that are chosen now. Later changes of the choice don't affect them, nor do records that are added later: whoever is
   * asked about 12 records changes these 12, however long a form stays open.
   */
  now(): ChosenRecords {
    const { isAll, entries, removed, count } = this.choosing();
    const chosen = this.recordsOf({ isAll, entries, removed, count });
    const { ids } = chosen;
    return {
      ...chosen,
      count: async () => (await ids()).length,
      query: async () => ((await ids()).length ? { where: { _id: { inq: await ids() } } } : undefined),
    };
  }

  /**
   * The ticked records of a list with multiple choice. When none is ticked, all records, in a tree also those in its branches. "All" keeps
   * the filter of the list, and may stand for any number of records.
   */
  tickedOrAll(): ChosenRecords {
    const { isAll, entries, removed, count } = this.choosing();
    if (isAll || (this.list.multiple && entries.length)) return this.recordsOf({ isAll, entries, removed, count });
    const isTree = !!this.list.treeParentFieldName;
    return this.recordsOf({ isAll: true, entries: [], removed: [], count: isTree ? undefined : this.loader.list.total }, isTree);
  }

  private recordsOf(chosen: Chosen, isWholeTree = false): ChosenRecords {
    const { list, broker, loader } = this;
    const { isAll, entries, removed, count } = chosen;
    let found: Promise<GridQuery> | undefined;
    let known: Promise<Row[] | undefined> | undefined;
    const readRows = () => (known ??= loader.readRows());
    const query = async (): Promise<Query | undefined> => {
      found ??= this.queryOf(chosen, isAll, readRows, isWholeTree);
      return (await found).query;
    };

    const ids = once(async (): Promise<string[]> => {
      if (!isAll) return compactList(entries as Entry[]).map(idOf);
      const all = await readRows();
      if (all) return without(all, removed).map(idOf);
      const { where = {}, subQuery, order } = (await query()) ?? {};
      const asked = { where, subQuery, order, fields: ['_id'] };
      const rows = await firstValueFrom(broker.getAllQuery<EntityBase>(list.collectionName ?? '', asked, null, true));
      return allOf(rows, count ?? 0).map(idOf);
    });

    async function* pages(fields?: string[]): AsyncGenerator<Row[]> {
      const all = isAll ? await readRows() : undefined;
      if (all) return yield without(all, removed);
      if (!list.collectionName || list.forceLocal) return yield compactList(entries);
      const wanted = await ids();
      const own = broker.getQuery(loader.conditions);
      const read = { fields: fields ?? own.fields, include: own.include };
      for (let start = 0; start < wanted.length; start += PAGE) {
        const page = wanted.slice(start, start + PAGE);
        const query = { ...read, where: { _id: { inq: page } } };
        const rows = await firstValueFrom(broker.getAllQuery<Row>(list.collectionName ?? '', query, null, true));
        const byId = new Map(allOf(rows, page.length).map((row: Row) => [row._id, row]));
        yield page.flatMap((id) => byId.get(id) ?? []);
      }
    }

    return {
      isAll,
      query,
      ids,
      pages,
      count: async () => {
        if (count !== undefined) return count;
        if (isWholeTree) return (await ids()).length;
        const all = await readRows();
        return all ? without(all, removed).length : (await loader.readTotal()) - removed.length;
      },
      async records(fields) {
        const all: Row[] = [];
        for await (const page of pages(fields)) all.push(...page);
        return all;
      },
    };
  }

  private async queryOf(
    { isAll, entries, removed, count }: Chosen,
    isSelectAll: boolean,
    readRows = () => this.loader.readRows(),
    isWholeTree = false,
  ): Promise<GridQuery> {
    const { selectedTags: tags, sortsAndFilters } = this.list;
    const selection = compactList(entries as Entry[]);
    const isEverything = isAll || (isSelectAll && !selection.length);
    const { list } = this.loader;
    const conditions = isWholeTree ? this.loader.wholeTree : this.loader.conditions;
    const found = chosenQuery(
      isEverything ? await this.broker.withRelatedIds(conditions) : conditions,
      { selection, selectionRemoved: removed, isSelectAll: isEverything, totalSelected: count, total: list.total },
      this.broker,
    );
    const rows = isEverything ? await readRows() : undefined;
    const query = rows ? { where: { _id: { inq: without(rows, removed).map(idOf) } } } : found.query;
    return { ...found, query, tags, sortsAndFilters };
  }
}

/** Without a network, the device may have only some of the records. They must not pass for all of them. */
function allOf<Record>(found: Record[], count: number): Record[] {
  if (isAppOffline() && found.length < count) throw new NoConnection('list');
  return found;
}

const idOf = (entry: Entry): string => (typeof entry === 'string' ? entry : entry._id);

function without<Record extends Entry>(records: readonly Record[], removed: readonly Entry[]): Record[] {
  const gone = new Set(removed.map(idOf));
  return records.filter((record) => !gone.has(idOf(record)));
}
