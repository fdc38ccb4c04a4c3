import { Injectable, Injector, inject } from '@angular/core';
import { type EntityBase, type EntityQuery, HEADERS, type Include, MAX_ADDRESS_LENGTH } from '@contract/wire';
import { ConfigService } from '@core/services/config.service';
import { NetworkService } from '@core/services/network.service';
import { SessionService } from '@core/session/session.service';
import { isEmptyValue } from '@helpers/objects';
import { is } from '@models/filters';
import { fixCollectionName } from '@models/registry/collection-names';
import { getModelByCollectionName } from '@models/registry/registered-models';
import { type Observable, defer, forkJoin, from, map, of, switchMap, tap } from 'rxjs';
import type { CountOptions, GetAllOptions, Matching, PagedResult } from './broker-options';
import { getCollectionName } from './entity-preparation';
import { buildQuery, withOwnFilters } from './entity-query';
import { CacheService } from './offline/cache.service';
import { KeptAnswers } from './offline/kept-answers';
import { selectRecords } from './offline/offline-evaluator';
import { finalIdOf, isTakenOver, withFinalIds } from './offline/unsent-work';
import { NoConnection } from './failures';
import { isOfflineEntity, isOfflineId } from './offline-id';
import { outsideCollection } from './outside-collections';
import { ProceduresService } from './procedures.service';
import { RequestService } from './request.service';
import { TagLists } from './tag-lists';

type Page = PagedResult | EntityBase[];

const rowsOf = (answer: Page): EntityBase[] => (Array.isArray(answer) ? answer : answer.data);
const withRows = <T extends Page>(answer: T, data: EntityBase[]): T => (Array.isArray(answer) ? data : { ...answer, data }) as T;

/** Reads lists and single records, from the local copy while there is no network. */
@Injectable({ providedIn: 'root' })
export class EntityReader {
  private readonly rq = inject(RequestService);
  private readonly procedures = inject(ProceduresService);
  private readonly config = inject(ConfigService);
  private readonly session = inject(SessionService);
  private readonly network = inject(NetworkService);
  private readonly cache = inject(CacheService);
  private readonly kept = inject(KeptAnswers);
  private readonly tags = inject(TagLists);
  private readonly injector = inject(Injector);

  getAll(asked: GetAllOptions): Observable<unknown> {
    const { collectionName, search, skip, limit, tag, cacheId, looseCount, noCount, noOffline, advancedFindOptions } = asked;
    const mustKnow = !asked.orNone;
    const outside = outsideCollection(collectionName);
    if (outside) return from(outside.getAll(asked, this.injector));
    if (collectionName === 'icons') return from(this.getAllIcons(search, skip, limit));
    if (tag) return this.tags.getAllTags(asked as Parameters<TagLists['getAllTags']>[0]);

    const options = withOwnFilters(asked, this.session);
    const query = { ...buildQuery(options), ...advancedFindOptions };
    if (this.network.isOffline()) {
      if (!cacheId) return this.cache.getAllOffline({ ...options, mustKnow });
      const nothing = noCount ? [] : { count: 0, data: [] };
      return from(this.kept.read<Page>(cacheId)).pipe(
        map((page) => {
          if (!page && mustKnow) throw new NoConnection(collectionName);
          return page ?? nothing;
        }),
      );
    }
    const keep = cacheId ? this.kept.keeper(cacheId) : undefined;
    const answer = this.send(collectionName, query, looseCount, noCount).pipe(
      switchMap((page) => (collectionName === 'missions' ? this.getMissionsUIFields(page) : of(page))),
      tap((page) => void keep?.(page)),
    );
    return noOffline ? answer : this.withUnsent(answer, options);
  }

  getAllQuery(
    collectionName: string,
    query: Partial<EntityQuery>,
    looseCount?: boolean | null,
    noCount?: boolean,
  ): Observable<Page> {
    if (!this.network.isOffline()) return this.send(collectionName, query, looseCount, noCount);
    const { where: filters, subQuery, order: sorts, skip, limit = null } = query;
    return this.cache.getAllOffline({ collectionName, filters, subQuery, sorts, skip, limit, noCount, mustKnow: true });
  }

  /**
   * A missing record is null, or an empty object for users. Fails with `NoConnection` when there is no network and the
   * device cannot know the record.
   */
  getById(
    collectionName: string,
    id: string,
    fields?: string[] | null,
    include?: Include[] | null,
    key?: string | null,
  ): Observable<EntityBase | object | null> {
    const missing = fixCollectionName(collectionName) === 'user' ? {} : null;
    const found = (entity: unknown) => (isEmptyValue(entity) ? missing : (entity as EntityBase));
    if (!id) return of(missing);
    if (this.network.isOffline() || isOfflineId(id)) {
      // A record that was sent is read from the backend, which has its latest state; some records also leave the local copy
      // once they are sent.
      const isSent = (entity?: EntityBase): boolean => !this.network.isOffline() && !isOfflineEntity(entity);
      return from(this.cache.getByIdFromDatabaseCollection(collectionName, id, key ?? undefined)).pipe(
        switchMap((entity) => (isSent(entity) ? this.getById(collectionName, finalIdOf(id), fields, include, key) : of(entity))),
        switchMap(async (entity) => {
          // A record that was created here and never sent can only be on this device: when it is not, it does not exist.
          if (!entity && !isOfflineId(finalIdOf(id))) await this.cache.checkKnown(collectionName, id);
          if (entity) await this.cache.joinRelated(collectionName, [entity as EntityBase]);
          return found(entity);
        }),
      );
    }
    if (key && key !== '_id') {
      const filters = [[{ field: key, operator: { _id: 'eq' }, value: id }]];
      return this.getAll({ collectionName, filters, fields, include, limit: 1 }).pipe(
        map((page) => found(rowsOf(page as Page)[0])),
      );
    }
    const query = buildQuery({ collectionName, fields, include });
    const filter = encodeURIComponent(JSON.stringify({ where: {}, fields: query.fields, include: query.include }));
    return this.rq
      .get<EntityBase | null>({ url: `${this.urlOf(collectionName)}/${encodeId(id)}?filter=${filter}` })
      .pipe(switchMap(async (entity) => found(entity?._id && (await this.cache.asHere(collectionName, entity)))));
  }

  getCount(asked: CountOptions): Observable<PagedResult<never>> {
    const options = withOwnFilters(asked, this.session);
    const local = { ...options, sorts: null, skip: 0, limit: null };
    if (this.network.isOffline()) {
      const page = this.cache.getAllOffline({ ...local, mustKnow: !asked.orNone }) as Observable<PagedResult>;
      return page.pipe(map(({ count }) => ({ count, data: [] })));
    }
    const unsent = this.cache.getAllOffline({ ...local, offlineOnly: true, noCount: true }) as Observable<EntityBase[]>;
    return (options.noOffline ? of([]) : unsent).pipe(
      switchMap((own) => {
        const { where, subQuery } = buildQuery(options);
        // The device counts the unsent records, so the backend must leave them out. It may know some: a mission that was booked
        // on this device, or a record that is being sent at this moment.
        const others = own.length ? { and: [where, { _id: { nin: own.map(({ _id }) => finalIdOf(_id)) } }] } : where;
        return this.getCountQuery(options.collectionName, { where: others, subQuery }).pipe(
          map((count) => ({ count: count + own.length, data: [] })),
        );
      }),
    );
  }

  getCountQuery(collectionName: string, { where = {}, subQuery = [] }: Partial<Matching>): Observable<number> {
    if (this.network.isOffline()) {
      return this.getAllQuery(collectionName, { where, subQuery }).pipe(map((page) => (page as PagedResult).count));
    }
    return this.rq
      .post({ url: `${this.urlOf(collectionName)}/count`, body: withFinalIds({ where, subQuery }) })
      .pipe(map((count) => (typeof count === 'number' ? count : 0)));
  }

  getInternalId(collectionName: string, externalId: string): Observable<string | null> {
    const field = fixCollectionName(collectionName) === 'locations' ? 'clientid' : 'externalId';
    return this.getById(collectionName, externalId, ['_id'], [], field).pipe(
      map((entity) => (entity as EntityBase | null)?._id ?? null),
    );
  }

  textSearch(query: string, collectionNames: string[], limit?: number): Observable<{ data: Record<string, unknown> }> {
    if (this.network.isOffline()) return this.searchHere(query, collectionNames, limit);
    const found = this.procedures.call('textSearch', { query, collectionNames, limit });
    return found.pipe(map(({ results = {} }) => ({ data: withHighlights(results) })));
  }

  /** Searches what is on the device. Where it has nothing that fits, nobody knows whether there is something. */
  private searchHere(search: string, names: string[], limit?: number): Observable<{ data: Record<string, unknown> }> {
    const found = names.map((collectionName) => {
      // Files that are attached to something are found with it.
      const filters = collectionName === 'files' ? [[is('origin', 'eq', 'document')]] : null;
      return this.cache.getAllOffline({ collectionName, search, filters, limit, noCount: true }) as Observable<EntityBase[]>;
    });
    return forkJoin(found).pipe(
      map((lists) => {
        if (!lists.some(({ length }) => length)) throw new NoConnection('search');
        return { data: Object.fromEntries(names.map((name, at) => [name, lists[at]])) };
      }),
    );
  }

  getMissionsUIFields<T extends Page>(answer: T): Observable<T> {
    const finished = rowsOf(answer).filter(({ status }) => status === 'finished');
    if (!finished.length) return of(answer);
    const body = { missionIds: finished.map(({ _id }) => _id) };
    return this.rq.post<UIFields[]>({ url: 'businesslogic/getMissionsUIFields', partialUrl: true, body }).pipe(
      map((records) => {
        for (const record of Array.isArray(records) ? records : []) {
          const mission = finished.find(({ _id }) => _id === record._id);
          for (const field of record.fields ?? []) {
            if (field.type === 'table') field.customModel = getModelByCollectionName(field.collectionName);
          }
          if (mission) mission['uiFields'] = record;
        }
        return answer;
      }),
    );
  }

  async getAllIcons(
    search?: string | null,
    skip?: number | null,
    limit?: number | null,
  ): Promise<{ title: string; icon: string }[]> {
    const answer = await fetch('./assets/icon/collection.json');
    if (!answer.ok) throw new Error(`HTTP error ${answer.status}`);
    const wanted = (search ?? '').toLowerCase();
    const names = ((await answer.json()) as string[]).filter((name) => name.includes(wanted)).sort();
    const start = skip ?? 0;
    const page = limit && limit > 0 ? names.slice(start, start + limit) : names;
    return page.map((icon) => ({ title: icon.replace(/^z[vu]-/, '').toUpperCase(), icon }));
  }

  /** The backend may estimate the count unless `looseCount` is false. A query that is too long for an address is sent as a body. */
  private send(
    collectionName: string,
    query: Partial<EntityQuery>,
    looseCount?: boolean | null,
    noCount = false,
  ): Observable<Page> {
    const base = this.urlOf(collectionName);
    const asked = withFinalIds(query);
    const url = `${base}?filter=${encodeURIComponent(JSON.stringify(asked))}`;
    const extraHeaders: [string, string][] = looseCount === false ? [] : [[HEADERS.looseCount, 'true']];
    const options = { withCount: !noCount, extraHeaders };
    const answer = (
      url.length > MAX_ADDRESS_LENGTH
        ? this.rq.post({ ...options, url: `${base}/query`, body: asked })
        : this.rq.get({ ...options, url })
    ) as Observable<Partial<PagedResult> | EntityBase[]>;
    return answer.pipe(
      map((page) => {
        if (noCount) return Array.isArray(page) ? page : [];
        const { count = 0, data = [] } = page as Partial<PagedResult>;
        return { count, data };
      }),
    );
  }

  /**
   * Adds to the backend's answer what the user has written and not yet sent; records that he created come first. The local
   * copy is read when the backend is asked, not after its answer: what is sent in the meantime may be missing in both.
   */
  private withUnsent(answer: Observable<Page>, options: GetAllOptions): Observable<Page> {
    const created = this.cache.getAllOffline({ ...options, offlineOnly: true, noCount: true }) as Observable<EntityBase[]>;
    return forkJoin([answer, created, defer(() => this.cache.addUnsentChanges(options.collectionName))]).pipe(
      switchMap(async ([page, own, addUnsent]) => {
        const rows = await addUnsent(rowsOf(page));
        const ids = new Set(rows.map(({ _id }) => _id));
        const missing = own.filter(({ _id }) => !ids.has(finalIdOf(_id)));
        const takenOver = missing.filter(({ _id }) => isTakenOver(_id));
        const created = missing.filter(({ _id }) => !isTakenOver(_id));
        return withRows(page, [...created, ...joinInOrder(rows, takenOver, options.sorts)]);
      }),
    );
  }

  private urlOf(collectionName: string): string {
    return this.config.apiUrl + getCollectionName(collectionName);
  }
}

/** Inserts further rows where the sort order puts them, and leaves the order of the other rows as it is. */
function joinInOrder(rows: EntityBase[], more: EntityBase[], sorts: GetAllOptions['sorts']): EntityBase[] {
  if (!more.length) return rows;
  const joined: EntityBase[] = [];
  const added = new Set(more);
  const wanted = selectRecords([...rows, ...more], { sorts });
  for (const row of rows) {
    const place = wanted.indexOf(row);
    joined.push(...wanted.slice(0, place).filter((other) => added.delete(other)), row);
  }
  return [...joined, ...wanted.filter((other) => added.has(other))];
}

interface UIFields {
  _id: string;
  fields?: { type?: string; collectionName?: string; customModel?: unknown }[];
}

/** Ids may come from links, so they are encoded. Some callers have done so already: that is not done twice. */
const encodeId = (id: string): string => encodeURIComponent(id).replace(/%25(?=[\da-f]{2})/gi, '%');

interface FileHits {
  files?: { _id: string; highlight?: unknown }[];
  fileIds?: { objectId: string; highlight?: unknown }[];
}

/**
 * The search looks into the contents of files. The passages that it found come in a list of their own and are joined to
 * their files.
 */
function withHighlights(results: Record<string, unknown>): Record<string, unknown> {
  const { files, fileIds = [] } = (results['files'] ?? {}) as FileHits;
  if (!files) return results;
  const highlights = new Map(fileIds.map(({ objectId, highlight }) => [objectId, highlight]));
  const marked = files.map((file) => (highlights.get(file._id) ? { ...file, highlight: highlights.get(file._id) } : file));
  return { ...results, files: marked };
}
