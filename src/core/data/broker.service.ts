import { Injectable, Injector, inject } from '@angular/core';
import type { Acl, AnyRecord, EntityBase, EntityQuery, Include, LongRunningJob, Where } from '@contract/wire';
import { ConfigService } from '@core/services/config.service';
import { NetworkService } from '@core/services/network.service';
import { SessionService } from '@core/session/session.service';
import { loadAhead } from '@helpers/load-ahead';
import type { UploadedMedia } from '@helpers/media-url';
import type { Filters } from '@models';
import { type Observable, type ObservableInput, defer, firstValueFrom, from, switchMap } from 'rxjs';
import type {
  AggregateQueryOptions,
  Change,
  CountOptions,
  EntityFilesOptions,
  GetAllOptions,
  MapMarker,
  Matching,
  OfflineOptions,
  PagedResult,
  ProgressEmitter,
  QueryOptions,
  Selecting,
  SortModel,
  TagList,
  TagOptions,
  UploadStep,
  UserOrLocationStat,
} from './broker-options';
import type { BrokerParts } from './broker-parts';
import { cleanEntity, setAcl } from './entity-preparation';
import { type AggregateQueryParams, buildAggregateQuery, buildQuery, withOwnFilters } from './entity-query';
import { markersOf } from './markers';
import { orHere } from './broken-connection';
import { isOfflineEntity } from './offline-id';
import { joinsRelated, withRelatedIds } from './related-ids';
import type { UploadOptions } from './request-options';

type Emitter = ProgressEmitter | null;
type Saved<T> = Observable<T & EntityBase>;

/**
 * Reads and writes the records of every collection. Without a network the local copy answers, and what is written waits
 * there until it can be sent. A stream asks the backend when it is subscribed to, and again for each subscriber.
 */
@Injectable({ providedIn: 'root' })
export class BrokerService {
  private readonly config = inject(ConfigService);
  private readonly session = inject(SessionService);
  private readonly network = inject(NetworkService);
  private readonly injector = inject(Injector);
  private parts?: Promise<BrokerParts>;

  /** All code of the broker loads before the first call, and the models soon after, so that none is missing when the network goes. */
  constructor() {
    this.load(false).catch(() => undefined);
    loadAhead(() => this.load());
  }

  // Reading

  getAll<T = EntityBase>(options: GetAllOptions & { noCount: true }): Observable<T[]>;
  getAll<T = EntityBase>(options: GetAllOptions & { noCount?: false }): Observable<PagedResult<T>>;
  getAll<T = EntityBase>(options: GetAllOptions): Observable<PagedResult<T> | T[]>;
  getAll(options: GetAllOptions): Observable<unknown> {
    return this.ask(({ reader }) => this.selecting(options, (own) => reader.getAll(own)));
  }

  /** Sends a query that was built before, for instance by `getQuery`. */
  getAllQuery<T = EntityBase>(
    collectionName: string,
    query: Partial<EntityQuery>,
    looseCount?: boolean | null,
  ): Observable<PagedResult<T>>;
  getAllQuery<T = EntityBase>(
    collectionName: string,
    query: Partial<EntityQuery>,
    looseCount: boolean | null,
    noCount: true,
  ): Observable<T[]>;
  getAllQuery(
    collectionName: string,
    query: Partial<EntityQuery>,
    looseCount?: boolean | null,
    noCount = false,
  ): Observable<unknown> {
    return this.ask(({ reader }) => reader.getAllQuery(collectionName, query, looseCount, noCount));
  }

  /** Null for a record that does not exist; with a `key`, the latest record whose attribute of that name is `id`. */
  getById<T = EntityBase>(
    collectionName: string,
    id: string,
    fields?: string[] | null,
    include?: Include[] | null,
    key?: string | null,
  ): Observable<T | null> {
    return this.ask(({ reader }) => reader.getById(collectionName, id, fields, include, key)) as Observable<T | null>;
  }

  getCount(options: CountOptions): Observable<PagedResult<never>> {
    return this.ask(({ reader }) => this.selecting(options, (own) => reader.getCount(own)));
  }

  getCountQuery(collectionName: string, query: Partial<Matching>): Observable<number> {
    return this.ask(({ reader }) => reader.getCountQuery(collectionName, query));
  }

  /** The id of the record that other systems know by `externalId`. */
  getInternalId(collectionName: string, externalId: string): Observable<string | null> {
    return this.ask(({ reader }) => reader.getInternalId(collectionName, externalId));
  }

  /** The hits by collection. */
  textSearch(query: string, collectionNames: string[], limit?: number): Observable<{ data: Record<string, unknown> }> {
    return this.ask(({ reader }) => reader.textSearch(query, collectionNames, limit));
  }

  /** Gives finished missions the form fields that their cards show. */
  getMissionsUIFields<T extends PagedResult | EntityBase[]>(answer: T): Observable<T> {
    return this.ask(({ reader }) => reader.getMissionsUIFields(answer));
  }

  getAllGoogleMaps(search?: string | null): Observable<PagedResult> {
    return this.getAll({ collectionName: 'googlemaps', search, limit: 20 });
  }

  getAllIcons(search?: string | null, skip?: number | null, limit?: number | null): Promise<{ title: string; icon: string }[]> {
    return this.load().then(({ reader }) => reader.getAllIcons(search, skip, limit));
  }

  /** To be called before `getQuery`, where people may have joined conditions on related records by "or". */
  withRelatedIds<T extends Selecting>(options: T): Promise<T> {
    return withRelatedIds(options, (asked) => firstValueFrom(this.getAll(asked)));
  }

  private selecting<T extends Selecting, Answer>(options: T, read: (own: T) => Observable<Answer>): Observable<Answer> {
    return joinsRelated(options) ? from(this.withRelatedIds(options)).pipe(switchMap(read)) : read(options);
  }

  /** The query that `getAll` would send. It needs the models: import `@models`, or call it after a list was read. */
  getQuery(options: QueryOptions): EntityQuery {
    return buildQuery(withOwnFilters(options, this.session));
  }

  getDefaultSorts(): SortModel {
    return [{ colId: '_lmt', sort: 'desc' }];
  }

  getLocationsWaitlistFilters(): Filters {
    const switches = ['activateWaitlist', 'activateBooking', 'activateCallAndCollect', 'activateBookingCallAndCollect'];
    return switches.map((field) => [{ field, operator: { _id: 'eq' }, value: true }]);
  }

  // Counting and grouping

  /** The rows; with `includeCount` one page of them with their count. */
  aggregateQuery<T = EntityBase>(
    options: AggregateQueryOptions & { includeCount: true; preventCount?: false },
  ): Observable<PagedResult<T>>;
  aggregateQuery<T = EntityBase>(options: AggregateQueryOptions & { includeCount?: false | null }): Observable<T[]>;
  aggregateQuery<T = unknown>(options: AggregateQueryOptions): Observable<T>;
  aggregateQuery(options: AggregateQueryOptions): Observable<unknown> {
    const ask = ({ aggregations }: BrokerParts) => this.selecting(options, (own) => aggregations.aggregateQuery(own));
    return this.ask(ask, Boolean(options.search));
  }

  /** The rows of each query; with `first` only those of the first query. */
  aggregateQueries<T = EntityBase>(queries: AggregateQueryParams[], first: true, cacheId?: string | null): Observable<T[]>;
  aggregateQueries<T = EntityBase>(queries: AggregateQueryParams[], first?: boolean, cacheId?: string | null): Observable<T[][]>;
  aggregateQueries(queries: AggregateQueryParams[], first = false, cacheId: string | null = null): Observable<unknown> {
    return this.ask(({ aggregations }) => aggregations.aggregateQueries(queries, first, cacheId));
  }

  getAggregateQuery(options: AggregateQueryOptions): AggregateQueryParams {
    return buildAggregateQuery(options, this.session);
  }

  getAllTags(options: TagOptions): Observable<TagList> {
    return this.ask(({ tags }) => tags.getAllTags(options));
  }

  getAllTagsOffline(options: TagOptions): Observable<TagList> {
    return this.ask(({ tags }) => tags.getAllTagsOffline(options));
  }

  /** The tags of several lists with one request. */
  getMultipleAllTags(configs: TagOptions[], skip = 0, limit = 20): Observable<TagList[]> {
    return this.ask(({ tags }) => tags.getMultipleAllTags(configs, skip, limit));
  }

  /** Counts missions by their state, for each campaign, location or owner. */
  getUserOrLocationStat(
    ids: string | string[],
    kind: 'campaign' | 'location' | (string & {}),
    customFilter?: Where | null,
  ): Observable<UserOrLocationStat[]> {
    return this.ask(({ aggregations }) => aggregations.getUserOrLocationStat(ids, kind, customFilter));
  }

  getMarkers(entities: object[]): MapMarker[] {
    return markersOf(entities);
  }

  // Writing

  /** Creates or updates a record; its local files go up first, and its groups may read it unless `noAcl`. */
  upsert<T extends object>(
    collectionName: string,
    entity: T,
    progressEmitter?: Emitter,
    noAcl = false,
    createIfMissing = false,
  ): Saved<T> {
    return this.write(idOf(entity), ({ writer }) =>
      writer.upsert(collectionName, entity, progressEmitter, noAcl, createIfMissing),
    ) as Saved<T>;
  }

  /** Creates or updates a record as it is; with `fields` the answer is read again with those. */
  save<T extends object>(collectionName: string, entity: T, fields?: string[] | null): Saved<T> {
    return this.write(idOf(entity), ({ writer }) => writer.save(collectionName, entity, fields)) as Saved<T>;
  }

  update<T extends object>(collectionName: string, entity: T, createIfMissing = false): Saved<T> {
    return this.write(idOf(entity), ({ writer }) => writer.update(collectionName, entity, createIfMissing)) as Saved<T>;
  }

  /** Changes the given members of the record with that `_id`. */
  patch<T extends object>(collectionName: string, entity: T, createIfMissing = false): Saved<T> {
    if (!(entity as Partial<EntityBase> | null)?._id) throw new Error('Cant patch an empty entity or an entity without an id');
    return this.write(idOf(entity), ({ writer }) => writer.patch(collectionName, entity, createIfMissing)) as Saved<T>;
  }

  /**
   * Changes a record that was read: sends only what differs from `before`, so that what others have changed meanwhile stays.
   * Members that `now` lacks are left alone. Answers the whole record.
   */
  change<T extends object>(collectionName: string, now: T, before: Partial<T> & { _id: string }): Saved<T> {
    return this.write(before._id, ({ writer }) => writer.change(collectionName, now, before)) as Saved<T>;
  }

  create<T extends object>(collectionName: string, entity: T): Saved<T> {
    return this.write(idOf(entity), ({ writer }) => writer.create(collectionName, entity)) as Saved<T>;
  }

  createOrReplace<T extends object>(collectionName: string, entity: T): Saved<T> {
    return this.write(idOf(entity), ({ writer }) => writer.createOrReplace(collectionName, entity)) as Saved<T>;
  }

  delete(collectionName: string, id: string): Observable<{ count: number }> {
    return this.write(id, ({ writer }) => writer.delete(collectionName, id));
  }

  /** Restores the version of a record that entry `id` of the collection's write history holds. */
  restoreDocument(collectionName: string, id: string): Observable<EntityBase> {
    return this.ask(({ writer }) => writer.restoreDocument(collectionName, id));
  }

  // Writing many

  upsertAll<T extends object>(collectionName: string, entities: T[]): Observable<(T & EntityBase)[]> {
    return this.ask(({ bulk }) => bulk.upsertAll(collectionName, entities)) as Observable<(T & EntityBase)[]>;
  }

  patchAll<T extends object>(collectionName: string, entities: T[]): Observable<(T & EntityBase)[]> {
    return this.ask(({ bulk }) => bulk.patchAll(collectionName, entities)) as Observable<(T & EntityBase)[]>;
  }

  saveMultiple<T extends object>(
    collectionName: string,
    entities: T[],
    chunkSize = 100,
    progressEmitter?: Emitter,
  ): Promise<(T & EntityBase)[]> {
    return this.load().then(({ bulk }) => bulk.saveMultiple(collectionName, entities, chunkSize, progressEmitter)) as Promise<
      (T & EntityBase)[]
    >;
  }

  saveMultipleInternal<T extends object>(collectionName: string, entities: T[], noAcl = false): Observable<(T & EntityBase)[]> {
    return this.ask(({ bulk }) => bulk.saveMultipleInternal(collectionName, entities, noAcl)) as Observable<(T & EntityBase)[]>;
  }

  deleteAll(collectionName: string, query: Matching): Observable<{ count: number }> {
    return this.ask(({ bulk }) => bulk.deleteAll(collectionName, query));
  }

  /** Gives the same new values to all records that fit the query. */
  updateAll(collectionName: string, query: Matching | Where, update: Change): Observable<{ count: number }> {
    return this.ask(({ bulk }) => bulk.updateAll(collectionName, query, update));
  }

  /** Changes all records that fit the query with operators such as `$addToSet`. */
  updateAllWithQuery(collectionName: string, query: Matching, update: Change): Observable<{ count: number }> {
    return this.ask(({ bulk }) => bulk.updateAll(collectionName, query, update));
  }

  archive(collectionName: string, idOrEntity: string | { _id: string }): Observable<{ count: number }> {
    return this.write(idOrEntity, ({ bulk }) => bulk.archive(collectionName, idOrEntity));
  }

  unarchive(archiveCollectionName: string, idOrEntity: string | { _id: string }): Observable<{ count: number }> {
    return this.write(idOrEntity, ({ bulk }) => bulk.unarchive(archiveCollectionName, idOrEntity));
  }

  archiveMany(collectionName: string, ids: string[], progressEmitter?: Emitter): Promise<void> {
    return this.load().then(({ bulk }) => bulk.archiveMany(collectionName, ids, progressEmitter));
  }

  unarchiveMany(archiveCollectionName: string, ids: string[], progressEmitter?: Emitter): Promise<void> {
    return this.load().then(({ bulk }) => bulk.unarchiveMany(archiveCollectionName, ids, progressEmitter));
  }

  // What a record gets before it is written

  cleanEntity(entity: object, collectionName: string): void {
    cleanEntity(entity, collectionName);
  }

  /** Lets groups read the record, and with `write` change it; the user becomes its creator unless it has one. */
  setAcl(
    entity: { _acl?: Acl } | null | undefined,
    groups?: string[] | null,
    write: boolean | null = false,
    collectionName?: string | null,
    extraReadGroups?: string[] | null,
    keepCreator = false,
  ): void {
    setAcl(entity, { groups, write, collectionName, extraReadGroups, userId: keepCreator ? undefined : this.session.userId });
  }

  incrementTags(collectionName: string, entity: object): Observable<unknown> {
    return this.ask(({ writer }) => writer.incrementTags(collectionName, entity));
  }

  /** The groups that may see what the user creates. */
  getCurrentGroups(): string[] {
    return this.session.getCreationGroups();
  }

  /** Whether the record was created offline and is not yet sent. */
  isOfflineEntity(entity: { _id?: string } | null | undefined): boolean {
    return isOfflineEntity(entity);
  }

  // Files

  /** Sends one file; resolves with its address, or with its size too. */
  upload(options: UploadOptions & { withDimensions: true }): Promise<UploadedMedia>;
  upload(options: UploadOptions): Promise<string>;
  upload(options: UploadOptions): Promise<unknown> {
    return this.load().then(({ uploads }) => uploads.upload(options));
  }

  /** Sends the local files that the record holds and puts their addresses in their places. */
  uploadEntityFiles(options: EntityFilesOptions & { promisesOnly: true }): Promise<UploadStep[]>;
  uploadEntityFiles(options: EntityFilesOptions): Promise<unknown[]>;
  uploadEntityFiles(options: EntityFilesOptions): Promise<unknown[]> {
    return this.load().then(({ writer }) => writer.uploadEntityFiles(options));
  }

  async uploadEntitiesFiles(entities: object[], options: Omit<EntityFilesOptions, 'entity'> = {}): Promise<void> {
    for (const entity of entities) await this.uploadEntityFiles({ ...options, entity });
  }

  prepareUpload(value: unknown): Promise<Blob> {
    return this.load().then(({ uploads }) => uploads.prepareUpload(value));
  }

  /** Uploads the data and answers its address. An address is answered as it is, and "" for no data. */
  uploadData(data: unknown): Promise<string> {
    return this.load().then(({ uploads }) => uploads.uploadData(data));
  }

  /** Sends a file and makes its record in "files". */
  createFile(
    origin: string | undefined,
    file: File,
    groups: string[],
    options?: { hideMobile?: boolean; tenantRef?: string },
  ): Observable<EntityBase> {
    return this.ask(({ writer }) => writer.createFile(origin, file, groups, options));
  }

  /** The address of a copy of a remote file in the tenant's own storage. */
  updloadToS3(url: string): Observable<string> {
    return this.ask(({ uploads }) => uploads.copyRemoteFile(url));
  }

  /** Waits for the end of a job of the backend. */
  onAfterLongRunningJob(job: Partial<LongRunningJob>, progressEmitter?: Emitter): Promise<true | undefined> {
    return this.load().then(({ jobs }) => jobs.follow(job, progressEmitter));
  }

  // The local copy

  getAllOffline<T = EntityBase>(options: OfflineOptions & { noCount: true }): Observable<T[]>;
  getAllOffline<T = EntityBase>(options: OfflineOptions): Observable<PagedResult<T>>;
  getAllOffline(options: OfflineOptions): Observable<unknown> {
    return this.ask(({ cache }) => cache.getAllOffline(options), Boolean(options.search));
  }

  /** Fails unless all records of the collection are on the device. */
  checkKnown(collectionName: string): Promise<void> {
    return this.load(false).then(({ cache }) => cache.checkKnown(collectionName));
  }

  /** Empties the local copy; work that was never sent is set aside for its user. */
  clearDatabase(): Promise<void> {
    return this.load(false).then(({ sync }) => sync.clearDatabase());
  }

  /** Whether unsent work is only in the memory of the page, as the device is full. Closing the page would lose it. */
  isWorkInMemory(): Promise<boolean> {
    return this.load(false).then(({ sync }) => sync.isWorkInMemory());
  }

  /**
   * Brings the local copy up to date; `lastSync` is the start of the last download that succeeded. Answers the collections and
   * datasets of which people may miss something on the device.
   */
  syncDatabase(
    lastSync: Date | string | null,
    progressEmitter?: Emitter,
    customModels?: readonly AnyRecord[],
  ): Promise<string[]> {
    return this.load().then(({ sync }) => sync.syncDatabase(lastSync, progressEmitter, customModels));
  }

  /** Fetches the pictures and videos of that copy which are still missing, and answers whether all are here now. */
  keepSyncedFiles(): Promise<boolean> {
    return this.load(false).then(({ sync }) => sync.keepFiles());
  }

  /** Keeps a document or an article that the user reads on the device, with its files. */
  noteRead(collectionName: 'files' | 'questions', record: object): Promise<void> {
    return this.load().then(({ sync }) => sync.noteRead(collectionName, record));
  }

  /** Sends what was written offline. */
  uploadDatabase(progressEmitter?: Emitter): Promise<number | null | undefined> {
    return this.uploadDatabaseOrGetCount(false, progressEmitter);
  }

  uploadDatabaseOrGetCount(countOnly: boolean, progressEmitter?: Emitter): Promise<number | null | undefined> {
    return this.load(!countOnly).then(({ sync }) => sync.uploadDatabaseOrGetCount(countOnly, progressEmitter));
  }

  // Addresses

  getApiUrl(): string {
    return this.config.apiUrl;
  }

  getServerUrl(): string {
    return this.config.serverUrl;
  }

  getPdfExportUrl(): string {
    return this.config.pdfExportUrl;
  }

  /**
   * The models say which fields records are read with, searched in and saved with. They are much code, so calls that need no
   * models don't wait for them: the frame of the client makes such calls at the start.
   */
  private async load(needsModels = true): Promise<BrokerParts> {
    const parts = (this.parts ??= import('./broker-parts').then(({ BrokerParts }) => this.injector.get(BrokerParts)));
    parts.catch(() => (this.parts = undefined));
    if (needsModels) await import('@models');
    return parts;
  }

  private ask<T>(call: (parts: BrokerParts) => ObservableInput<T>, needsModels = true): Observable<T> {
    return defer(() => this.load(needsModels)).pipe(switchMap(call));
  }

  /**
   * Writes a record. The call is repeated after a broken connection only if there is an `id`: a new record without one could be
   * created twice.
   */
  private write<T>(id: unknown, call: (parts: BrokerParts) => ObservableInput<T>): Observable<T> {
    return id ? orHere(this.network, () => this.ask(call)) : this.ask(call);
  }
}

const idOf = (entity: { _id?: unknown } | null): unknown => entity?._id;
