/** What is chosen of a list, for everybody who acts on it: ticked records, or all that the list means but some. */
import type { EntityBase, EntityQuery } from '@contract/wire';
import type { BrokerService } from '@core/data/broker.service';
import type { GridQuery } from '@core/data/grid-query';
import { compactList } from '@design-system/foundation/helpers/objects';
import type { Choosing } from '@grid/state/choosing';
import { firstValueFrom } from 'rxjs';
import type { GridSettings, Row } from './grid-inputs';
import { chosenQuery } from './list-conditions';
import type { PageLoader } from './page-loader';

/** So many records at a time are read again. */
const PAGE = 500;

type Query = Partial<EntityQuery>;
type Chosen = Pick<Choosing, 'isAll' | 'entries' | 'removed' | 'count'>;
type Entry = string | { _id: string };

/**
 * The records that an action is about, as they were chosen when it was pressed. Nothing is read before somebody asks, so
 * that "all" may be any number of them.
 */
export interface ChosenRecords<Record = Row> {
  /** Everything that the list means, but what was taken out. */
  readonly isAll: boolean;
  /** As the list names it. What is not counted yet is counted now; a number that cannot be had fails. */
  count(): Promise<number>;
  /** Finds them again, for what the backend does with all at once. Nothing where nothing is chosen. */
  query(): Promise<Query | undefined>;
  ids(): Promise<string[]>;
  /** As they are stored now, a page at a time, with what the list reads of its rows unless told otherwise. */
  pages(fields?: string[]): AsyncGenerator<Record[]>;
  records(fields?: string[]): Promise<Record[]>;
}

/** Records that somebody has, or those that are chosen in a list. */
export type Many<Record> = readonly Record[] | ChosenRecords<Record>;

export const idsOfMany = async (many: Many<{ _id: string }>): Promise<string[]> =>
  'ids' in many ? many.ids() : many.map(({ _id }) => _id);
export const countOfMany = async (many: Many<unknown>): Promise<number> => ('count' in many ? many.count() : many.length);
export const recordsOfMany = async <Record>(many: Many<Record>): Promise<readonly Record[]> =>
  'records' in many ? many.records() : many;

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

  /** What people ticked: a record, or a list where several may be. All of a list whose ids are known are these ids. */
  get value(): Row {
    return this.choosing().gridSelection;
  }

  /** Undefined while everything is chosen and nobody has counted it. */
  get count(): number | undefined {
    return this.choosing().count;
  }

  /** `isSelectAll`: where nothing is ticked, everything is meant. */
  getGridQuery(isSelectAll = this.isAll): Promise<GridQuery> {
    return this.queryOf(this.choosing(), isSelectAll);
  }

  /** What is chosen now; whatever is ticked later belongs to a later action. */
  now(): ChosenRecords {
    const { isAll, entries, removed, count } = this.choosing();
    return this.recordsOf({ isAll, entries, removed, count });
  }

  /** What is ticked of several; where nothing is, everything, and of a tree its branches, too. */
  tickedOrAll(): ChosenRecords {
    const { isAll, entries } = this.choosing();
    if (isAll || (this.list.multiple && entries.length)) return this.now();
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

    const ids = async (): Promise<string[]> => {
      if (!isAll) return compactList(entries as Entry[]).map(idOf);
      const all = await readRows();
      if (all) return without(all, removed).map(idOf);
      const { where = {}, subQuery, order } = (await query()) ?? {};
      const asked = { where, subQuery, order, fields: ['_id'] };
      const rows = await firstValueFrom(broker.getAllQuery<EntityBase>(list.collectionName ?? '', asked, null, true));
      return rows.map(idOf);
    };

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
        const byId = new Map(rows.map((row: Row) => [row._id, row]));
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

const idOf = (entry: Entry): string => (typeof entry === 'string' ? entry : entry._id);

function without<Record extends Entry>(records: readonly Record[], removed: readonly Entry[]): Record[] {
  const gone = new Set(removed.map(idOf));
  return records.filter((record) => !gone.has(idOf(record)));
}
