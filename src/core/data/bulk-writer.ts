/*
 * Writes lists of records, and the records that fit a condition, either through the backend or on
 * the device. `staysHere` of the entity writer picks the way: lists that stay are written one by
 * one, other lists go out as one request by `sendList`. Deletes and updates by condition ask the
 * backend first, then bring the matching local records into line, and archiving follows the same
 * order. The local copy is changed after the answer has come, so a request that throws leaves the
 * records it named as they were on the device.
 */
import { Injectable, inject } from '@angular/core';
import type { EntityBase, Where } from '@contract/wire';
import { ConfigService } from '@core/services/config.service';
import { LogService } from '@core/services/log.service';
import { firstValueFrom } from 'rxjs';
import type { Matching, ProgressEmitter } from './broker-options';
import { cleanEntity, getCollectionName, joinedTo, sendable, setReferences, updateCustomModel } from './entity-preparation';
import { EntityWriter } from './entity-writer';
import { CacheService } from './offline/cache.service';
import { withFinalIds } from './offline/unsent-work';
import { isOfflineEntity } from './offline-id';
import { RequestService, succeeded } from './request.service';
import { changedMembers, needsBackend } from './update-document';

type Entity = Partial<EntityBase>;
interface Count {
  count: number;
}

/** How many records are archived with one request. */
const ARCHIVE_SLICE = 100;

/**
 * Writes many records: a list of them, or all that fit a condition. Without a network, it changes the records on the device. It
 * fails if the device has none of them but the backend may have some, as that change would get lost.
 */
@Injectable({ providedIn: 'root' })
export class BulkWriter {
  private readonly rq = inject(RequestService);
  private readonly config = inject(ConfigService);
  private readonly cache = inject(CacheService);
  private readonly writer = inject(EntityWriter);
  private readonly log = inject(LogService);

  /**
   * One entity that stays here is enough to send the whole list through single writes, so a list
   * is never split between the two ways. The results keep the order of `entities`. An empty list
   * is not caught here and would go out as an empty request, which is why `upsertAll` answers it
   * beforehand.
   */
  async saveMultipleInternal(collectionName: string, entities: object[], noAcl = false): Promise<EntityBase[]> {
    // The results of these helpers are not used: they work on the caller's own objects, which may
    // therefore differ after the call.
    for (const entity of entities as Entity[]) {
      cleanEntity(entity, collectionName);
      updateCustomModel(collectionName, entity);
      if (!noAcl) this.writer.giveAcl(collectionName, entity);
    }
    if (entities.some((entity) => this.writer.staysHere(entity))) {
      return inTurn(entities, (entity) => this.writer.update(collectionName, entity));
    }
    return this.sendList('post', collectionName, entities);
  }

  /**
   * Saves the slices one after another. With 250 entities and a `chunkSize` of 100, it emits 40,
   * 80 and 100. If a slice fails, the slices before it stay saved and the later ones are not
   * tried.
   */
  async saveMultiple(
    collectionName: string,
    entities: object[],
    chunkSize = 100,
    progressEmitter?: ProgressEmitter | null,
  ): Promise<EntityBase[]> {
    const saved: EntityBase[] = [];
    for (const slice of slicesOf(entities, chunkSize)) {
      saved.push(...(await this.saveMultipleInternal(collectionName, slice.entries)));
      progressEmitter?.emit(slice.percentage);
    }
    return saved;
  }

  upsertAll(collectionName: string, entities: object[]): Promise<EntityBase[]> {
    return entities.length ? this.saveMultipleInternal(collectionName, entities) : Promise.resolve([]);
  }

  /**
   * Unlike saving, patching gives no access rights and does not update the custom model, as the
   * entities may hold a few members only.
   */
  async patchAll(collectionName: string, entities: object[]): Promise<EntityBase[]> {
    if (!entities.length) return [];
    for (const entity of entities) cleanEntity(entity, collectionName);
    if (entities.some((entity) => this.writer.staysHere(entity))) {
      return inTurn(entities, (entity) => this.writer.patch(collectionName, entity));
    }
    return this.sendList('patch', collectionName, entities);
  }

  async deleteAll(collectionName: string, query: Matching): Promise<Count> {
    const { where, subQuery } = matching(query);
    // The empty record asks about the general state, not about one id. A related query has to go
    // to the backend, because the search on the device takes nothing but `where`.
    const isLocal = this.writer.staysHere({}) && !hasRelated(subQuery);
    const answer = isLocal ? { count: 0 } : await this.post(collectionName, 'deleteAll', { where, subQuery });
    // Without its related query, `where` alone could match too many local records, so none are
    // looked up then.
    const records = hasRelated(subQuery) ? [] : await this.recordsHere(collectionName, where);
    if (isLocal && !records.length) await this.cache.checkKnown(collectionName);
    // When the backend was asked, just the records with an offline id are deleted here. They are
    // added to its count: an answer of 5 and one such record give 6.
    const own = records.filter((record) => isLocal || isOfflineEntity(record));
    await inTurn(own, ({ _id }) => this.cache.deleteOffline(collectionName, _id));
    // That a local record fits the condition does not prove that the backend has deleted it, so
    // these ids are checked with the backend before they leave the local copy.
    const others = records.filter((record) => !own.includes(record)).map(({ _id }) => _id);
    if (others.length) await this.noteDeleted(collectionName, others);
    return { count: answer.count + own.length };
  }

  /**
   * Updates by condition. The device can follow the change itself only if there is no related
   * query and `needsBackend` is false for the update; otherwise the backend is asked even if
   * records would stay here, and the local records are left alone.
   */
  async updateAll(collectionName: string, query: Matching | Where, update: object): Promise<Count> {
    const { where, subQuery } = matching(query);
    setReferences(update as Entity, collectionName);
    const canChangeHere = !hasRelated(subQuery) && !needsBackend(update);
    const isLocal = this.writer.staysHere({}) && canChangeHere;
    if (!isLocal) await this.writer.sendFiles(collectionName, update);
    const answer = isLocal
      ? { count: 0 }
      : await this.post(collectionName, 'updateAll', { where, subQuery, update: sendable(collectionName, update) });
    // The local records still have their old values at this point, so a condition on a member that
    // the update changes still finds them.
    const records = canChangeHere ? await this.recordsHere(collectionName, where) : [];
    if (isLocal && !records.length) await this.cache.checkKnown(collectionName);
    // The `_id` comes last so that nothing in the update can replace the id of the record.
    const changes = records.map((record) => ({ ...changedMembers(record, update), _id: record._id }));
    const own = changes.filter((record) => isLocal || isOfflineEntity(record));
    await inTurn(own, (change) => this.cache.saveOffline(collectionName, change, { merge: true }));
    // `includes` compares by identity, which works because `own` holds the very objects of
    // `changes`. Copying them in between would note the offline records a second time.
    await this.cache.noteChanged(
      collectionName,
      changes.filter((change) => !own.includes(change)),
    );
    return { count: answer.count + own.length };
  }

  async archive(collectionName: string, idOrEntity: string | { _id: string }): Promise<Count> {
    const id = idOf(idOrEntity);
    if (this.writer.staysHere({ _id: id })) {
      await this.cache.archiveOffline(collectionName, id);
      return { count: 1 };
    }
    return this.archiveNow(collectionName, [id]);
  }

  async unarchive(archiveCollectionName: string, idOrEntity: string | { _id: string }): Promise<Count> {
    const id = idOf(idOrEntity);
    if (!this.writer.staysHere({ _id: id })) return this.unarchiveNow(archiveCollectionName, [id]);
    await this.cache.unarchiveOffline(archiveCollectionName, id);
    return { count: 1 };
  }

  /**
   * Each slice is finished before the next begins, and its percentage is emitted after both the
   * backend and the device are done with it. 250 ids make slices of 100, 100 and 50.
   */
  async archiveMany(collectionName: string, ids: string[], progressEmitter?: ProgressEmitter | null): Promise<void> {
    for (const { entries, percentage } of slicesOf(ids, ARCHIVE_SLICE)) {
      // Here the way is chosen for each id, so one slice can be archived partly by the backend and
      // partly on the device.
      const here = entries.filter((_id) => this.writer.staysHere({ _id }));
      const there = entries.filter((id) => !here.includes(id));
      if (there.length) await this.archiveNow(collectionName, there);
      await inTurn(here, (id) => this.cache.archiveOffline(collectionName, id));
      progressEmitter?.emit(percentage);
    }
  }

  async unarchiveMany(archiveCollectionName: string, ids: string[], progressEmitter?: ProgressEmitter | null): Promise<void> {
    for (const { entries, percentage } of slicesOf(ids, ARCHIVE_SLICE)) {
      const here = entries.filter((_id) => this.writer.staysHere({ _id }));
      const there = entries.filter((id) => !here.includes(id));
      if (there.length) await this.unarchiveNow(archiveCollectionName, there);
      await inTurn(here, (id) => this.cache.unarchiveOffline(archiveCollectionName, id));
      progressEmitter?.emit(percentage);
    }
  }

  private async archiveNow(collectionName: string, ids: string[]): Promise<Count> {
    const answer = await this.post(collectionName, 'archive', { ids });
    await this.cache.noteGone(collectionName, ids);
    return answer;
  }

  private async unarchiveNow(archiveCollectionName: string, ids: string[]): Promise<Count> {
    const answer = await this.post(archiveCollectionName, 'unarchive', { ids });
    await inTurn(ids, (id) => this.cache.noteUnarchived(archiveCollectionName, id));
    return answer;
  }

  /**
   * Sends the list as one request. The files go first, one entity at a time, and the body is built
   * afterwards from the entities as `sendFiles` leaves them.
   */
  private async sendList(method: 'post' | 'patch', collectionName: string, entities: object[]): Promise<EntityBase[]> {
    for (const entity of entities) await this.writer.sendFiles(collectionName, entity);
    const url = this.config.apiUrl + getCollectionName(collectionName);
    const body = entities.map((entity) => sendable(collectionName, entity));
    // Taken before the request, so that the moment handed to `noteSaved` lies before whatever
    // happens while the answer is awaited.
    const since = Date.now();
    const answer = succeeded(await firstValueFrom(this.rq[method]<EntityBase[]>({ url, body })));
    // Answers are matched to entities by position, so the backend has to keep the order of the
    // list. Members of the answer win over the joined ones of the entity.
    const saved = answer.map((record, index) => ({ ...joinedTo(collectionName, entities[index]), ...record }));
    for (const [index, sent] of body.entries()) {
      // Just the entities sent with an `_id` are noted, together with the names of the members
      // that were sent.
      if ('_id' in sent) await this.cache.noteSaved(collectionName, saved[index], Object.keys(sent), since);
    }
    return saved;
  }

  /**
   * Removes from the local copy what the backend has deleted. A change of such a record that is not yet sent would otherwise
   * create it again.
   */
  private async noteDeleted(collectionName: string, ids: string[]): Promise<void> {
    // The deletion itself has already succeeded, so a failure here is logged and not thrown: the
    // caller would otherwise take the deletion for failed.
    try {
      await this.cache.noteGone(collectionName, await this.post<string[]>(collectionName, 'deleted', { ids }));
    } catch (error) {
      this.log.error('The local copy is behind the backend', error);
    }
  }

  private async post<Answer = Count>(collectionName: string, call: string, body: object): Promise<Answer> {
    // Nothing is put between `apiUrl` and the collection name, so the slash has to come from one
    // of them.
    const url = `${this.config.apiUrl}${getCollectionName(collectionName)}/${call}`;
    return succeeded(await firstValueFrom(this.rq.post<Answer>({ url, body: withFinalIds(body) })));
  }

  private async recordsHere(collectionName: string, where: Where): Promise<EntityBase[]> {
    const options = { collectionName, filters: where, limit: null, noCount: true };
    return (await firstValueFrom(this.cache.getAllOffline(options))) as EntityBase[];
  }
}

/**
 * Runs the action for one entry at a time and keeps the results in order. The first rejection ends
 * the run, and the entries after it are not touched.
 */
async function inTurn<T, Result>(entries: T[], action: (entry: T) => Promise<Result>): Promise<Result[]> {
  const results: Result[] = [];
  for (const entry of entries) results.push(await action(entry));
  return results;
}

/** The entries in slices, each with the percentage that is done after it. */
function slicesOf<T>(entries: T[], size: number): { entries: T[]; percentage: number }[] {
  // For 250 entries and a size of 100, the ends are 100, 200 and 250. An empty list gives no
  // slices, so the division by its length is never reached.
  return Array.from({ length: Math.ceil(entries.length / size) }, (_, index) => {
    const end = Math.min((index + 1) * size, entries.length);
    return { entries: entries.slice(index * size, end), percentage: (end / entries.length) * 100 };
  });
}

const idOf = (idOrEntity: string | { _id: string }): string => (typeof idOrEntity === 'string' ? idOrEntity : idOrEntity._id);

/** Callers give a condition alone or as the `where` of a query. A missing condition is refused: it must not select every record. */
function matching(query: Matching | Where): Matching {
  // A bare condition such as `{ title: 'A' }` becomes the `where`, while `{}` becomes null and is
  // refused below. An object with a `where` member is always read as a query.
  const { where, subQuery } = ('where' in query ? query : { where: Object.keys(query).length ? query : null }) as Matching;
  if (!where) throw new Error('A change of many records needs a condition');
  return { where, subQuery };
}

/**
 * A related query may be a single one or a list; an empty list counts as none.
 */
const hasRelated = (subQuery: Matching['subQuery']): boolean => !!subQuery && [subQuery].flat().length > 0;
