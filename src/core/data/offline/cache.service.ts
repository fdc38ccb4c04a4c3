/**
 * The local copy of the collections, with which people go on working without a network. Each user has a copy of their
 * own. What they write there waits until the upload sends it.
 */
import { Injectable, Injector, inject } from '@angular/core';
import { baseCollectionName } from '@contract/collections';
import type { ImageRecognitionAlgorithm } from '@contract/recognition';
import type { EntityBase } from '@contract/wire';
import { CoreConfigService } from '@core/services/core-config.service';
import { LocalForageService } from '@core/services/local-forage.service';
import { NetworkService } from '@core/services/network.service';
import { generateUniqueId } from '@helpers/ids';
import { deepCopy } from '@helpers/objects';
import { getModelByCollectionName } from '@models/registry/registered-models';
import { type Observable, defer } from 'rxjs';
import type { OfflineOptions, PagedResult } from '../broker-options';
import { NoConnection } from '../failures';
import { OFFLINE_PREFIX, isOfflineEntity, isOfflineId } from '../offline-id';
import { tellWrittenHere } from '../written-records';
import { DOCUMENTS, documentRows, hasDocuments } from './document-rows';
import { joinRelated } from './joined-records';
import { LocalRecords, type Row, WHOLE_LISTS, listNameOf } from './local-records';
import { type FormWithSlides, algorithmsOf, fetchAlgorithm, formOf } from './offline-algorithms';
import { selectRecords } from './offline-evaluator';
import { OfflineFiles } from './offline-files';
import { keepRelated, splitFilters } from './related-records';
import {
  type OwnWrite,
  findRow,
  putLast,
  putOwn,
  removeOwn,
  replaceRow,
  settle,
  takeBack,
  takeIn,
  withUnsent,
} from './row-edits';
import { storableCopy } from './storable-copy';
import { writtenLate$ } from './unsent-changes';
import { type Unsent, finalIdOf, isMadeHere } from './unsent-work';

type Writable = Partial<EntityBase>;

/** A mission whose answers wait to be sent ("pending") is found by those who look for booked missions. */
const asBooked = (record: EntityBase): EntityBase => (record['status'] === 'pending' ? { ...record, status: 'booked' } : record);

@Injectable({ providedIn: 'root' })
export class CacheService extends OfflineFiles {
  private readonly records = inject(LocalRecords);
  private readonly localForage = inject(LocalForageService);
  private readonly coreConfig = inject(CoreConfigService);
  private readonly network = inject(NetworkService);
  private readonly injector = inject(Injector);

  protected get owner(): string {
    return this.records.owner;
  }

  // Collections, for the features that keep records here

  /** All records of a collection; none when the device keeps no copy of it. The caller may change them. */
  async getDatabaseCollection<T = EntityBase>(name: string): Promise<T[]> {
    return deepCopy(await this.entitiesOf(name)) as T[];
  }

  async getByIdFromDatabaseCollection<T = EntityBase>(name: string, id: unknown, key = '_id'): Promise<T | undefined> {
    const rows = await this.rowsOf(name);
    const found = key === '_id' ? findRow(rows, id) : rows.find(({ entity }) => entity[key] === id);
    return deepCopy(found?.entity) as T | undefined;
  }

  /** Takes in records of the backend; changes that are not yet sent stay. Resolves with the new list. */
  async updateDatabaseCollection<T = EntityBase>(name: string, entities: readonly object[], key = '_id'): Promise<T[]> {
    const incoming = (await storableCopy(entities)) as EntityBase[];
    await this.records.change(name, (rows) => takeIn(rows, incoming, key));
    const all = await this.getDatabaseCollection<T>(name);
    await this.keepModels(entities);
    return all;
  }

  /** Keeps one record, which gets an id when it has none. With `merge` the members that `entity` lacks keep their values. */
  async upsertInDatabaseCollection<T extends object>(name: string, entity: T, merge = false, key = '_id'): Promise<T> {
    const record = this.identified(name, entity, key);
    const written = await storableCopy(record);
    const rows = await this.records.change(name, (before) => putLast(before, written as EntityBase, key, merge));
    void this.keepModels([written as object]);
    return merge ? ({ ...deepCopy(rows.at(-1)?.entity), ...entity } as T) : entity;
  }

  async removeFromDatabaseCollection(name: string, id: string): Promise<void> {
    await this.cleanupDeletedDatabaseCollection(name, [id]);
  }

  async replaceFromDatabaseCollection(name: string, id: string, entity: object): Promise<void> {
    const written = (await storableCopy(entity)) as EntityBase;
    await this.records.change(name, (rows) => replaceRow(rows, id, written));
  }

  async cleanupDeletedDatabaseCollection(name: string, ids: readonly string[]): Promise<void> {
    await this.removeRows(name, ids, () => true);
  }

  /** Removes copies that nobody needs any more. Records with changes that are not yet sent stay. */
  async dropCopies(name: string, ids: readonly string[]): Promise<void> {
    await this.removeRows(name, ids, ({ unsent }) => !unsent);
  }

  private async removeRows(name: string, ids: readonly string[], isFree: (row: Row) => boolean): Promise<void> {
    const gone = new Set(ids);
    const goes = (row: Row): boolean => gone.has(row.entity._id) && isFree(row);
    await this.records.change(name, (rows) => (rows.some(goes) ? rows.filter((row) => !goes(row)) : rows));
  }

  // The broker's part

  /** False when the database of the browser does not open, so that answers of the backend don't wait for it. */
  isAtHand(): Promise<boolean> {
    return this.records.isAtHand();
  }

  /** Answers a list from the local copy, in the form of the backend's answers. */
  getAllOffline(options: OfflineOptions): Observable<PagedResult | EntityBase[]> {
    return defer(async () => {
      const { collectionName, offlineOnly, skip, limit = 20, noCount, mustKnow, read = [] } = options;
      const { own, related } = splitFilters(options);
      // Records that were created offline are added to answers of the backend, which must not wait for a database that does not open.
      const rows = offlineOnly && !(await this.isAtHand()) ? [] : await this.rowsOf(collectionName);
      const searchableFields = getModelByCollectionName(collectionName)?.searchableFields;
      const readBefore = new Map(read.map((record) => [record._id, record]));
      const candidates = (offlineOnly ? rows.filter(isMadeHere) : rows).map(({ entity }) =>
        entity._ect ? entity : { ...readBefore.get(entity._id), ...entity },
      );
      const seen = new Map(collectionName === 'missions' ? candidates.map((record) => [asBooked(record), record]) : []);
      const fitting = await keepRelated(seen.size ? [...seen.keys()] : candidates, related, (name) => this.entitiesOf(name));
      const found = selectRecords(fitting, { ...own, searchableFields }).map((record) => seen.get(record) ?? record);
      if (mustKnow && !offlineOnly && !found.length) await this.checkKnown(collectionName);
      const start = skip ?? 0;
      const data = deepCopy(limit && limit > 0 ? found.slice(start, start + limit) : found);
      if (!offlineOnly) await this.joinRelated(collectionName, data);
      return noCount ? data : { count: found.length, data };
    });
  }

  /** Adds to copies of records what they name, as the backend's answers do. */
  joinRelated(name: string, records: readonly EntityBase[]): Promise<void> {
    return joinRelated(name, records, (other) => this.entitiesOf(other));
  }

  /**
   * Fails unless the device can be sure that there are no such records: it has the whole collection, or the record with this
   * `id` was deleted here.
   */
  async checkKnown(name: string, id?: string): Promise<void> {
    if (id && findRow(await this.records.read(name), id)?.unsent?.gone) return;
    const model = getModelByCollectionName(name);
    const whole = await this.records.read(WHOLE_LISTS);
    const list = listNameOf(name);
    const isWhole = findRow(whole, model?.isCustom ? model._id : hasDocuments(list) ? DOCUMENTS : list);
    // Files that are attached to something are read by their ids, and stand in no list.
    if (!isWhole || (id && list === 'files')) throw new NoConnection(name);
  }

  /** Keeps what a person wrote until it can be sent, and answers the record as it stands now. */
  async saveOffline<T extends object>(name: string, entity: T, how: OwnWrite = {}): Promise<T & EntityBase> {
    const write = { ...how, isKnown: isOfflineEntity(entity) };
    const record = this.identified(name, entity) as T & EntityBase;
    const written = await storableCopy(record);
    const rows = await this.keepOwn(name, record._id, write.isKnown, (before) => putOwn(before, written, write, Date.now()));
    void this.keepModels([written as object]);
    return how.merge ? { ...deepCopy(rows.at(-1)?.entity), ...record } : record;
  }

  /** Deletes a record here now, and at the backend with the next upload. */
  async deleteOffline(name: string, id: string): Promise<void> {
    await this.keepOwn(name, id, isOfflineId(id), (rows) => removeOwn(rows, id, 'deleted', Date.now()));
  }

  /** Archives a record here now, and at the backend with the next upload. */
  async archiveOffline(name: string, id: string): Promise<void> {
    await this.keepOwn(name, id, isOfflineId(id), (rows) => removeOwn(rows, id, 'archived', Date.now()));
  }

  /** Takes a record out of an archive with the next upload. A record that was archived on this device is back at once. */
  async unarchiveOffline(archiveName: string, id: string): Promise<void> {
    await this.noteUnarchived(archiveName, id);
    await this.keepOwn(archiveName, id, isOfflineId(id), (rows) => removeOwn(rows, id, 'unarchived', Date.now()));
  }

  /** Shows a record again that was archived on this device; the caller tells the backend. */
  async noteUnarchived(archiveName: string, id: string): Promise<void> {
    await this.records.change(archiveName.replace(/_archive$/, ''), (rows) => takeBack(rows, id));
  }

  /** Restores a version of the write history with the next upload. */
  async restoreOffline(name: string, versionId: string): Promise<void> {
    await this.keepOwn(`${name}_store`, versionId, false, (rows) => removeOwn(rows, versionId, 'restored', Date.now()));
  }

  /**
   * Stores the user's own change. If there is a network, `writtenLate$` starts an upload at once. With `isKnown` it does not, as
   * the record itself still waits for its upload.
   */
  private async keepOwn(
    name: string,
    id: string,
    isKnown: boolean,
    edit: (rows: readonly Row[]) => readonly Row[],
  ): Promise<readonly Row[]> {
    const rows = await this.records.change(name, edit);
    tellWrittenHere(baseCollectionName(listNameOf(name)), [id]);
    if (!isKnown && !this.network.isOffline()) writtenLate$.next();
    return rows;
  }

  /**
   * Brings the copy in step with a record that the backend has saved. `sent` names the fields that were sent, `since` is the
   * time at which sending began: what was written later is not yet sent. A failure here is only logged, as the record is
   * saved.
   */
  async noteSaved(
    name: string,
    saved: EntityBase,
    sent: readonly string[] = Object.keys(saved),
    since = Infinity,
  ): Promise<void> {
    const unsentOf = ({ unsent }: Row): Unsent => {
      const isUnsent = ([field, time]: [string, number]): boolean =>
        !sent.includes(field) || (time >= since && time <= Date.now());
      const { fields = {}, lists = {}, isTried, triedFields, gone, goneSince = 0 } = unsent ?? {};
      return {
        fields: Object.fromEntries(Object.entries(fields).filter(isUnsent)),
        // For lists that still wait, only the added and removed entries are sent, as others may change the same lists.
        lists: Object.fromEntries(Object.entries(lists).filter(([name]) => !sent.includes(name))),
        ...(isTried && { isTried, triedFields }),
        ...(goneSince >= since && { gone, goneSince }),
      };
    };
    await this.follow(this.records.change(name, (rows) => settle(rows, saved, unsentOf)));
  }

  /**
   * Brings the copy in step with values that the backend gave to many records. Where a record has unsent changes, the new
   * values join them, so that no older change undoes them.
   */
  async noteChanged(name: string, changes: readonly EntityBase[]): Promise<void> {
    const written = await storableCopy(changes);
    const take = (rows: readonly Row[], change: EntityBase): readonly Row[] =>
      findRow(rows, change._id)?.unsent
        ? putOwn(rows, change, { merge: true }, Date.now())
        : settle(rows, change, () => ({ fields: {} }));
    await this.follow(this.records.change(name, (rows) => written.reduce(take, rows)));
  }

  /** Takes records that the backend has deleted or archived out of the copy. */
  async noteGone(name: string, ids: readonly string[]): Promise<void> {
    await this.follow(this.cleanupDeletedDatabaseCollection(name, ids));
    if (hasDocuments(listNameOf(name))) await this.follow(this.cleanupDeletedDatabaseCollection(DOCUMENTS, ids));
  }

  /** Adds the user's unsent changes to records that the backend has answered. */
  async withUnsentChanges<T extends Writable>(name: string, records: T[]): Promise<T[]> {
    return (await this.isAtHand()) ? withUnsent(records, await this.records.read(name)) : records;
  }

  /** The same for one record. One that was taken over here under an offline id, such as a booked mission, comes as it is here. */
  async asHere(name: string, record: EntityBase): Promise<EntityBase | undefined> {
    const [changed] = await this.withUnsentChanges(name, [record]);
    if (changed) return changed;
    const isOwn = ({ entity }: Row): boolean => isOfflineEntity(entity) && finalIdOf(entity._id) === record._id;
    const own = (await this.records.read(name)).find(isOwn);
    return own && { ...record, ...deepCopy(own.entity) };
  }

  /**
   * The same for records that are only just being asked for. It notes the unsent changes now, as some may be sent before the
   * answer comes.
   */
  async addUnsentChanges(name: string): Promise<<T extends Writable>(records: T[]) => Promise<T[]>> {
    if (!(await this.isAtHand())) return (records) => Promise.resolve(records);
    const before = await this.records.read(name);
    return async (records) => withUnsent(records, await this.records.read(name), before);
  }

  // Kept values that are no lists of records

  get<T = unknown>(bucket: string, key: string): Observable<T | null> {
    return defer(() => this.localForage.get<T>(`${bucket}/${key}`));
  }

  async add(bucket: string, key: string, value: unknown): Promise<void> {
    await this.localForage.set(`${bucket}/${key}`, value);
  }

  // Models that recognise pictures on the device

  getOfflineAlgorithms(entities: readonly { description?: FormWithSlides | null }[]): ImageRecognitionAlgorithm[] {
    return entities.flatMap((entity) => algorithmsOf(formOf(entity)));
  }

  getOfflineAlgorithmsFromMissionDescription(description: FormWithSlides | null | undefined): ImageRecognitionAlgorithm[] {
    return algorithmsOf(description);
  }

  cacheAlgorithmOfflineFiles(algorithm: ImageRecognitionAlgorithm): Promise<void> {
    return fetchAlgorithm(algorithm, this.coreConfig.getKey('shelfDetectorUrl'), this.injector);
  }

  /** Fetches the models of the records' forms. When one does not come, that is only logged: the records are kept all the same. */
  async keepModels(entities: readonly object[]): Promise<void> {
    const keep = (algorithm: ImageRecognitionAlgorithm): Promise<void> =>
      this.cacheAlgorithmOfflineFiles(algorithm).catch((error: unknown) => this.log.error('A model is not kept', error));
    // Several forms may use the same model. Each has its own copy of the settings, which may name another version.
    const algorithms = new Map(this.getOfflineAlgorithms(entities).map((algorithm) => [JSON.stringify(algorithm), algorithm]));
    await Promise.all([...algorithms.values()].map(keep));
  }

  private async follow(change: Promise<unknown>): Promise<void> {
    const following = change.catch((error: unknown) => this.log.error('The local copy is behind the backend', error));
    if (await this.isAtHand()) await following;
  }

  private identified(name: string, entity: Writable, key = '_id'): Writable {
    entity[key] ||= OFFLINE_PREFIX + generateUniqueId();
    const model = getModelByCollectionName(name);
    if (model?.isCustom) entity['custommodelRef'] = model._id;
    if (['memos', 'feeds'].includes(listNameOf(name))) entity['isOffline'] = true;
    return entity;
  }

  private async entitiesOf(name: string): Promise<EntityBase[]> {
    return (await this.rowsOf(name)).map(({ entity }) => entity);
  }

  /**
   * The rows of a list without records that were deleted here. All datasets share a list, so only the rows of the wanted
   * dataset are answered.
   */
  private async rowsOf(name: string): Promise<Row[]> {
    const list = listNameOf(name);
    const read = (other: string) => this.records.read(other);
    const rows = hasDocuments(list) ? await documentRows(list, read) : await read(name);
    const model = getModelByCollectionName(name);
    const dataset = model?.isCustom ? model._id : undefined;
    return rows.filter(({ entity, unsent }) => !unsent?.gone && (dataset === undefined || entity['custommodelRef'] === dataset));
  }
}
