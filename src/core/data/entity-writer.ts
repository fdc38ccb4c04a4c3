import { Injectable, inject } from '@angular/core';
import { type EntityBase, HEADERS } from '@contract/wire';
import { ConfigService } from '@core/services/config.service';
import { LogService } from '@core/services/log.service';
import { NetworkService } from '@core/services/network.service';
import { SessionService } from '@core/session/session.service';
import { getFeedMedia } from '@helpers/feed-media';
import { type FileRecord, isVideoFile, mediaKindOf } from '@helpers/file-types';
import { changedValues, compactList, isEmptyValue } from '@helpers/objects';
import { fixCollectionName, hasNoAcl, isGroupLike } from '@models/registry/collection-names';
import { getModelByCollectionName } from '@models/registry/registered-models';
import { type Observable, firstValueFrom, of } from 'rxjs';
import { BoxService } from './box.service';
import type { EntityFilesOptions, ProgressEmitter } from './broker-options';
import {
  cleanEntity,
  getCollectionName,
  joinedTo,
  sendable,
  setAcl,
  setReferences,
  updateCustomModel,
} from './entity-preparation';
import { EntityReader } from './entity-reader';
import { EntityUploads } from './entity-uploads';
import { CacheService } from './offline/cache.service';
import { withFinalIds } from './offline/unsent-work';
import { isOfflineEntity } from './offline-id';
import { RequestService, succeeded } from './request.service';
import { changedMembers, listChanges, needsBackend, needsRecord } from './update-document';

type Entity = Partial<EntityBase>;
type AnyRecord = Record<string, unknown>;
type Method = 'post' | 'put' | 'patch';

/** Writes single records. Their local files go up first, so that no record is saved with a file that others cannot open. */
@Injectable({ providedIn: 'root' })
export class EntityWriter {
  private readonly rq = inject(RequestService);
  private readonly config = inject(ConfigService);
  private readonly session = inject(SessionService);
  private readonly network = inject(NetworkService);
  private readonly cache = inject(CacheService);
  private readonly reader = inject(EntityReader);
  private readonly uploads = inject(EntityUploads);
  private readonly box = inject(BoxService);
  private readonly log = inject(LogService);

  async upsert(
    collectionName: string,
    entity: object,
    progressEmitter?: ProgressEmitter | null,
    noAcl = false,
    createIfMissing = false,
  ): Promise<EntityBase> {
    const record = entity as Entity;
    cleanEntity(record, collectionName);
    // A change of a stored record sends no access list: the backend knows who may read the record.
    const isChange = record._id && !createIfMissing && !record._acl;
    if (!noAcl && !isChange) this.giveAcl(collectionName, record);
    const hasFiles = !this.staysHere(record) && this.uploads._hasFiles(record);
    const withDimensions = hasVideo(collectionName, record);
    if (hasFiles) await this.sendFiles(collectionName, record, { progressEmitter, withDimensions });
    this.countTags(collectionName, record);
    const saved = await this.update(collectionName, record, createIfMissing);
    if (!hasFiles) return saved;
    // When the next step fails and the caller tries again, this id prevents a second record.
    record._id ??= saved._id;
    return this.keepInBox(collectionName, saved);
  }

  /** Hands a saved document to the viewing service, as browsers can't show every kind of document. */
  async keepInBox(collectionName: string, saved: EntityBase): Promise<EntityBase> {
    const documentUrl = saved['_downloadURL'];
    const isMedia = ['image', 'video', 'audio'].includes(mediaKindOf(saved as FileRecord) ?? '');
    // The file may have been a document before: its copy at the viewing service is no longer shown.
    if (isMedia && saved['boxId']) return this.update(collectionName, { _id: saved._id, boxId: null });
    if (typeof documentUrl !== 'string' || !documentUrl || isMedia) return saved;
    const boxId = await firstValueFrom(this.box.upload(documentUrl));
    return boxId ? { ...saved, ...(await this.update(collectionName, { _id: saved._id, boxId })) } : saved;
  }

  async save(collectionName: string, entity: object, fields?: string[] | null): Promise<EntityBase> {
    const saved = await this.upsert(collectionName, entity);
    const hasAll = !fields?.length || fields.includes('*') || this.staysHere(saved);
    const read = hasAll ? null : await firstValueFrom(this.reader.getById(collectionName, saved._id, fields));
    return (read as EntityBase | null) ?? saved;
  }

  async update(collectionName: string, entity: object, createIfMissing = false): Promise<EntityBase> {
    const record = entity as Entity;
    cleanEntity(record, collectionName);
    if (this.staysHere(record)) return this.cache.saveOffline(collectionName, record, { isWhole: createIfMissing });
    if (isGroupLike(fixCollectionName(collectionName))) {
      return this.send(record._ect ? 'put' : 'post', collectionName, '', record);
    }
    return record._id ? this.patch(collectionName, record, createIfMissing) : this.create(collectionName, record);
  }

  async patch(collectionName: string, entity: object, createIfMissing = false): Promise<EntityBase> {
    const record = entity as Entity;
    cleanEntity(record, collectionName);
    updateCustomModel(collectionName, record);
    if (this.staysHere(record) && !needsBackend(record)) return this.patchHere(collectionName, record, createIfMissing);
    return createIfMissing ? this.createOrReplaceOnline(collectionName, record) : this.patchOnline(collectionName, record);
  }

  /** Sends only what differs from `before`, the record as it was read, so that changes of others stay. */
  async change(collectionName: string, now: object, before: EntityBase): Promise<EntityBase> {
    const { _id, _lmt, ...changes } = changedValues<AnyRecord>({ ...now }, before);
    if (isEmptyValue(changes)) return before;
    if (this.staysHere(before)) return { ...before, ...(await this.changeHere(collectionName, changes, before)) };
    const sent = await this.withListChanges(collectionName, changes, before);
    // Saving a whole group would create it anew.
    const isGroup = isGroupLike(fixCollectionName(collectionName));
    const saved = await this[isGroup ? 'patch' : 'upsert'](collectionName, { ...sent, _id: before._id });
    const { tags } = (sent['$addToSet'] ?? {}) as { tags?: { $each: string[] } };
    if (tags) this.countTags(collectionName, { ...saved, tags: tags.$each });
    // Pages show the related records, too, and the backend does not always answer them.
    const shown = Object.entries(changes).filter(([name]) => !name.includes('.'));
    return { ...before, ...Object.fromEntries(shown), ...saved };
  }

  private changeHere(collectionName: string, changes: AnyRecord, before: EntityBase): Promise<EntityBase> {
    const [record, read] = [{ ...changes, _id: before._id }, { ...before }];
    cleanEntity(record, collectionName);
    setReferences(read, collectionName);
    return this.cache.saveOffline(collectionName, record, { before: read });
  }

  /** Lists of ids and tags are replaced by what was added and removed, as others may change the same lists. */
  private async withListChanges(collectionName: string, changes: AnyRecord, before: EntityBase): Promise<AnyRecord> {
    const [now, known] = [{ ...changes }, { ...before }];
    for (const record of [now, known]) setReferences(record, collectionName);
    // A list that waits for its upload is sent whole: the backend does not know yet what came to it.
    const [unsent = {}] = await this.cache.withUnsentChanges<Entity>(collectionName, [{ _id: before._id }]);
    const change = listChanges(now, known, Object.keys(unsent));
    for (const name of Object.keys(joinedTo(collectionName, now))) if (!(`${name}Ref` in change)) delete change[name];
    return change;
  }

  async create(collectionName: string, entity: object): Promise<EntityBase> {
    cleanEntity(entity, collectionName);
    if (this.staysHere(entity)) return this.cache.saveOffline(collectionName, entity as Entity);
    return this.send('post', collectionName, '', entity);
  }

  async createOrReplace(collectionName: string, entity: object): Promise<EntityBase> {
    cleanEntity(entity, collectionName);
    if (this.staysHere(entity)) return this.cache.saveOffline(collectionName, entity as Entity, { isWhole: true });
    return this.createOrReplaceOnline(collectionName, entity);
  }

  /** Saves at the backend only, and fails without a connection. Sending the same record again makes no second one. */
  createOrReplaceOnline(collectionName: string, entity: object, sentAgo?: number): Promise<EntityBase> {
    return this.send('post', collectionName, '/replaceOrCreate', entity, sentAgo);
  }

  patchOnline(collectionName: string, changes: object, sentAgo?: number): Promise<EntityBase> {
    return this.send('patch', collectionName, `/${encodeURIComponent((changes as EntityBase)._id)}`, changes, sentAgo);
  }

  async delete(collectionName: string, id: string): Promise<{ count: number }> {
    if (this.staysHere({ _id: id })) {
      await this.cache.deleteOffline(collectionName, id);
      return { count: 1 };
    }
    const url = `${this.urlOf(collectionName)}/${encodeURIComponent(id)}`;
    const answer = succeeded(await firstValueFrom(this.rq.delete<{ count: number }>({ url })));
    await this.cache.noteGone(collectionName, [id]);
    return answer;
  }

  async restoreDocument(collectionName: string, id: string): Promise<EntityBase> {
    if (this.network.isOffline()) {
      await this.cache.restoreOffline(collectionName, id);
      return { _id: id };
    }
    return succeeded(
      await firstValueFrom(this.rq.post<EntityBase>({ url: `${this.urlOf(collectionName)}/restore`, body: { id } })),
    );
  }

  incrementTags(collectionName: string, entity: object): Observable<unknown> {
    const record = entity as Entity;
    if (!record.tags?.length) return of(null);
    const tags = (record.tags = compactList([...new Set([record.tags].flat())]));
    if (!tags.length || this.network.isOffline()) return of(null);
    const params = {
      collectionName: getCollectionName(collectionName),
      tags,
      groups: compactList([record.group ?? record._acl?.groups.r ?? []].flat()),
      entity,
    };
    return this.rq.post({ url: 'tags/incrementTags', partialUrl: true, body: { params } });
  }

  private countTags(collectionName: string, record: object): void {
    if (getModelByCollectionName(collectionName)?.isCustom) return;
    firstValueFrom(this.incrementTags(collectionName, record)).catch((error: unknown) => this.log.error('Tags', error));
  }

  uploadEntityFiles(options: EntityFilesOptions): Promise<unknown[]> {
    return this.uploads.uploadEntityFiles(options, (document) => this.upsert('files', document));
  }

  async createFile(
    origin = 'all',
    file: File,
    groups: string[],
    { hideMobile = true, tenantRef }: { hideMobile?: boolean; tenantRef?: string } = {},
  ): Promise<EntityBase> {
    const entity = {
      _downloadURL: file,
      _filename: file.name,
      group: groups,
      origin,
      hideMobile,
      mimeType: file.type,
      size: file.size,
      _tenantRef: tenantRef,
    };
    if (!this.session.isExternal) return this.upsert('files', entity);
    await this.uploadEntityFiles({ entity, preventCreate: true });
    return entity as unknown as EntityBase;
  }

  /** Lets the record's groups read it, in collections that have access lists. */
  giveAcl(collectionName: string, entity: Entity): void {
    if (hasNoAcl(fixCollectionName(collectionName))) return;
    setAcl(entity, { groups: entity.group, collectionName, userId: this.session.userId });
  }

  /**
   * Whether a record is written on the device only. One that was created offline waits for the upload, even when the network
   * is back.
   */
  staysHere(entity: object): boolean {
    return this.network.isOffline() || isOfflineEntity(entity);
  }

  sendFiles(collectionName: string, entity: object, options: Partial<EntityFilesOptions> = {}): Promise<unknown[]> {
    return this.uploadEntityFiles({ ...options, entity, preventCreate: collectionName === 'files' });
  }

  private async patchHere(collectionName: string, record: Entity, isWhole: boolean): Promise<EntityBase> {
    const { _id, ...update } = record;
    const known = await this.cache.getByIdFromDatabaseCollection(collectionName, _id);
    // An operator such as `$addToSet` needs the present value, which the device does not have. A guess would overwrite the value
    // at the backend.
    if (!known && !isWhole && needsRecord(update)) return this.patchOnline(collectionName, withFinalIds(record));
    const changes = { ...changedMembers(known ?? {}, update), _id };
    return this.cache.saveOffline(collectionName, changes, { merge: true, isWhole });
  }

  /** The upload says for how many milliseconds the record has waited here, and updates the local copy itself. */
  private async send(
    method: Method,
    collectionName: string,
    path: string,
    entity: object,
    sentAgo?: number,
  ): Promise<EntityBase> {
    const since = Date.now();
    updateCustomModel(collectionName, entity as Entity);
    await this.sendFiles(collectionName, entity);
    const body = sendable(collectionName, entity);
    const extraHeaders: [string, string][] = sentAgo ? [[HEADERS.sentAgo, String(sentAgo)]] : [];
    const request = { url: this.urlOf(collectionName) + path, body, extraHeaders };
    const answer = await firstValueFrom(this.rq[method]<EntityBase>(request));
    const saved = { ...joinedTo(collectionName, entity), ...succeeded(answer) };
    if (sentAgo === undefined) await this.cache.noteSaved(collectionName, saved, Object.keys(body), since);
    return saved;
  }

  private urlOf(collectionName: string): string {
    return this.config.apiUrl + getCollectionName(collectionName);
  }
}

/** The size of videos is stored, so that pages can leave room for them before they have loaded. */
export function hasVideo(collectionName: string, entity: Entity): boolean {
  if (collectionName === 'feeds') {
    const { type, mediaSrc } = getFeedMedia(entity);
    return type === 'video' && mediaSrc.length > 0;
  }
  return entity['origin'] === 'chat' && isVideoFile(entity['_downloadURL'] as File);
}
