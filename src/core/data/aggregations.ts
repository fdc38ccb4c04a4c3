import { Injectable, inject } from '@angular/core';
import type { EntityBase, PipelineStage, Where } from '@contract/wire';
import { NetworkService } from '@core/services/network.service';
import { SessionService } from '@core/session/session.service';
import { isDeepEqual } from '@helpers/objects';
import { type Filters, oneOf } from '@models/filters';
import { fixCollectionName } from '@models/registry/collection-names';
import { type Observable, firstValueFrom, forkJoin, from, map, of, tap } from 'rxjs';
import type { AggregateQueryOptions, PagedResult, UserOrLocationStat } from './broker-options';
import { type AggregateQueryParams, buildAggregateQuery, withOwnFilters } from './entity-query';
import { CacheService } from './offline/cache.service';
import { KeptAnswers } from './offline/kept-answers';
import { finalIdOf, withFinalIds } from './offline/unsent-work';
import { NoConnection } from './failures';
import { isOfflineEntity } from './offline-id';
import { RequestService } from './request.service';

interface Answer {
  data?: unknown[];
}

/**
 * Runs pipelines over collections: one or several with a request. Without a network they fail with `NoConnection` unless the
 * device can tell; callers that can do without the rows use `orWithoutNetwork`.
 */
@Injectable({ providedIn: 'root' })
export class Aggregations {
  private readonly rq = inject(RequestService);
  private readonly session = inject(SessionService);
  private readonly network = inject(NetworkService);
  private readonly cache = inject(CacheService);
  private readonly kept = inject(KeptAnswers);

  aggregateQuery(options: AggregateQueryOptions): Observable<unknown> {
    const { collectionName, cacheId, aggregateOptionsOffline, includeCount, preventCount } = options;
    const isCounted = !!includeCount && !preventCount;
    if (this.network.isOffline()) {
      return from(this.answerOffline(options, isCounted)).pipe(map((answer) => shape(answer, options)));
    }
    const keep = cacheId ? this.kept.keeper(cacheId) : undefined;
    const unsent = aggregateOptionsOffline
      ? from(this.unsentRecords(options)).pipe(map((records) => (records.length ? aggregateOptionsOffline(records) : [])))
      : of([]);
    return forkJoin([this.send(options, isCounted), unsent]).pipe(
      tap(([answer]) => void keep?.(answer)),
      map(([answer, rows]) => withLocalRows(shape(answer, options), rows, collectionName)),
    );
  }

  aggregateQueries(queries: AggregateQueryParams[], first: boolean, cacheId: string | null): Observable<unknown> {
    const lists = (answer: Answer): unknown => (first ? answer.data?.[0] : answer.data) ?? [];
    if (this.network.isOffline()) return from(this.keptAnswer(cacheId, queries[0]?.collectionName)).pipe(map(lists));
    const keep = cacheId ? this.kept.keeper(cacheId) : undefined;
    return this.rq.post<Answer>({ url: 'businesslogic/aggregateQueries', partialUrl: true, body: withFinalIds(queries) }).pipe(
      map(({ data = [] }) => ({ data: regroup(data, queries.length) })),
      tap((answer) => void keep?.(answer)),
      map(lists),
    );
  }

  getUserOrLocationStat(
    ids: string | readonly string[],
    kind: string,
    customFilter?: Where | null,
  ): Observable<UserOrLocationStat[]> {
    const field = { campaign: 'descriptionRef', location: 'locationRef' }[kind] ?? 'ownerRef';
    const value = typeof ids === 'string' ? [{ _id: ids }] : ids;
    // An empty list of ids would select everything.
    if (!value.length) return of([]);
    const rows = this.aggregateQuery({
      collectionName: 'missions',
      filters: [[oneOf(field, value)]],
      customFilter,
      aggregateOptions: missionStages(field),
    }) as Observable<UserOrLocationStat[]>;
    return rows.pipe(
      map(([firstRow, ...others]) => {
        if (!firstRow) return [];
        const { count = 0, finished = 0, booked = 0, archived = 0, validated = 0, rejected = 0 } = firstRow;
        const available = count - finished - booked - archived;
        return [{ ...firstRow, available, tobevalidated: finished - validated - rejected }, ...others];
      }),
    );
  }

  private send(options: AggregateQueryOptions, includeCount: boolean): Observable<Answer> {
    const { collectionName, aggregateOptions = [], useCollectionEndpoint, streaming } = options;
    const url = useCollectionEndpoint ? `${collectionName}/aggregate` : 'businesslogic/aggregateQuery';
    const isLog = collectionName === 'aggregateLogs';
    const body = isLog
      ? { params: { pipeline: aggregateOptions } }
      : {
          params: buildAggregateQuery({ ...options, includeCount }, this.session),
          streaming: streaming !== false,
        };
    return this.rq.post<Answer>({ url: isLog ? 'businesslogic/aggregateLogs' : url, partialUrl: true, body: withFinalIds(body) });
  }

  private async answerOffline(options: AggregateQueryOptions, isCounted: boolean): Promise<Answer> {
    const { collectionName, cacheId, aggregateOptionsOffline } = options;
    if (cacheId || !aggregateOptionsOffline) return this.keptAnswer(cacheId, collectionName);
    const data = aggregateOptionsOffline(await this.localRecords(options));
    if (!data.length) await this.cache.checkKnown(collectionName);
    return { data: isCounted ? [{ count: data.length, data }] : data };
  }

  private async keptAnswer(cacheId: string | null | undefined, collectionName = ''): Promise<Answer> {
    const answer = cacheId ? await this.kept.read<Answer>(cacheId) : null;
    if (!answer) throw new NoConnection(collectionName);
    return answer;
  }

  /**
   * The records of the local copy that the query selects. The search text, and conditions on fields that only the pipeline
   * works out, are left to the caller's `aggregateOptionsOffline`.
   */
  private async localRecords(options: AggregateQueryOptions): Promise<EntityBase[]> {
    const { filters, queryBuilderFilters, customFilter, subQuery } = withOwnFilters(options, this.session);
    const collectionName = fixCollectionName(options.collectionName);
    const left = ['_geoloc', ...(options.excludedFields ?? [])];
    const counted = <T>(given: T): T =>
      (Array.isArray(given) ? (given as Filters).map((group) => group.filter(({ field }) => !left.includes(field))) : given) as T;
    const query = {
      collectionName,
      filters: counted(filters),
      queryBuilderFilters: counted(queryBuilderFilters),
      customFilter,
      subQuery,
      limit: null,
      noCount: true,
    };
    return (await firstValueFrom(this.cache.getAllOffline(query))) as EntityBase[];
  }

  /**
   * The unsent records to add to the backend's answer. For memos, a row is a whole list of them, so all memos of a list with an
   * unsent one are read.
   */
  private async unsentRecords(options: AggregateQueryOptions): Promise<EntityBase[]> {
    if (!(await this.cache.isAtHand())) return [];
    const { collectionName } = options;
    const records = await this.localRecords(options);
    const unsent = records.filter(isOfflineEntity);
    if (collectionName !== 'memos' || !unsent.length) return unsent;
    return records.filter(({ tags }) => unsent.some((memo) => isDeepEqual(memo.tags, tags)));
  }
}

/** As the caller asked: one page with its count, the whole answer, or its bare rows. */
function shape(answer: Answer, { includeCount, preventCount }: AggregateQueryOptions): unknown {
  const isCounted = includeCount && !preventCount;
  if (!answer.data?.length) return isCounted ? { count: 0, data: [] } : [];
  if (isCounted) return answer.data[0];
  return includeCount ? answer : answer.data;
}

function withLocalRows(answer: unknown, localRows: unknown[], collectionName: string): unknown {
  if (!localRows.length) return answer;
  const known = new Set(((Array.isArray(answer) ? answer : (answer as Answer).data) ?? []).map((row) => (row as EntityBase)._id));
  // A record that is just being sent, or was sent while the answer got lost, may stand in the backend's answer already.
  const rows = localRows.filter((row) => !isOfflineEntity(row as object) || !known.has(finalIdOf((row as EntityBase)._id)));
  if (Array.isArray(answer)) return [...rows, ...(answer as unknown[])];
  const { count, data } = answer as PagedResult<unknown>;
  const all = [...rows, ...data];
  // A row of memos is a whole list. The backend and the device may both answer the same list: only the device's row has the
  // unsent memos, so it wins.
  if (count === undefined || collectionName !== 'memos') return { ...(answer as object), data: all };
  const byId = new Map<string, unknown>();
  for (const row of all) {
    const id = JSON.stringify((row as EntityBase)._id);
    if (!byId.has(id)) byId.set(id, row);
  }
  return { count, data: [...byId.values()] };
}

/**
 * Sorts the entries by their query: the backend answers several queries with one flat list, and a query without rows has no
 * entry in it.
 */
function regroup(data: unknown[], total: number): unknown[] {
  const lists: unknown[][] = Array.from({ length: total }, () => []);
  for (const entry of data as { index?: number; doc?: unknown }[]) lists[entry.index ?? -1]?.push(entry.doc);
  return lists;
}

function missionStages(field: string): PipelineStage[] {
  const flag = (condition: unknown): object => ({ $cond: [condition, 1, 0] });
  const flags = {
    ...Object.fromEntries(['booked', 'finished', 'archived'].map((status) => [status, flag({ $eq: ['$status', status] })])),
    validated: flag({ $eq: ['$validated', true] }),
    rejected: flag({ $eq: ['$validated', false] }),
  };
  const sums = Object.fromEntries(Object.keys(flags).map((name) => [name, { $sum: `$${name}` }]));
  return [
    { $project: { _id: `$${field}`, ...flags, finishedDate: 1 } },
    { $group: { _id: '$_id', ...sums, latest: { $max: '$finishedDate' }, count: { $sum: 1 } } },
  ];
}
