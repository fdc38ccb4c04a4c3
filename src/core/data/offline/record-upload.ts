import { Injectable, inject } from '@angular/core';
import type { EntityBase } from '@contract/wire';
import { ConfigService } from '@core/services/config.service';
import { LogService } from '@core/services/log.service';
import { isDeepEqual } from '@helpers/objects';
import { sha256 } from '@noble/hashes/sha2.js';
import { bytesToHex, utf8ToBytes } from '@noble/hashes/utils.js';
import { type Observable, firstValueFrom } from 'rxjs';
import type { UploadStep } from '../broker-options';
import { setValueAt, valueAt } from '../entity-files';
import { getCollectionName } from '../entity-preparation';
import { EntityUploads } from '../entity-uploads';
import { EntityWriter, hasVideo } from '../entity-writer';
import { isOfflineEntity } from '../offline-id';
import { RequestService } from '../request.service';
import { listChanges } from '../update-document';
import { LocalRecords, type Row, WHOLE_LISTS } from './local-records';
import { changesSince, findRow, settle } from './row-edits';
import { whileMoving } from '../broken-connection';
import { isRefused, statusOf } from '../failures';
import { changeLost$ } from './unsent-changes';
import { type Gone, type Unsent, finalIdOf, withFinalIds } from './unsent-work';

/**
 * Collections in which several people may create the same record, under the same id: the person who handles a batch of
 * products creates the batch that follows.
 */
const MADE_BY_MANY = ['productbatch'];
/** Sales are refused when their incentive has ended or changed meanwhile, and nobody can correct them on the device. */
const NEVER_CORRECTED = ['incentivesKpi'];

export interface WaitingRecord {
  list: string;
  id: string;
  /** Tenant and user who wrote the record. */
  owner: string;
  /** Throws when the session has ended, so that work is never sent in the name of another user. */
  checkSession(): void;
}

/** Sends one record that was written offline. It may break off anywhere and be sent again: the backend has it once. */
@Injectable({ providedIn: 'root' })
export class RecordUpload {
  private readonly rq = inject(RequestService);
  private readonly config = inject(ConfigService);
  private readonly writer = inject(EntityWriter);
  private readonly uploads = inject(EntityUploads);
  private readonly records = inject(LocalRecords);
  private readonly log = inject(LogService);

  async send(waiting: WaitingRecord): Promise<void> {
    const { list, id, owner } = waiting;
    const row = (await this.records.read(list, owner)).find(({ entity }) => entity._id === id);
    if (!row) return;
    const { entity, unsent } = row;
    const isWhole = isOfflineEntity(entity) || !!unsent?.isWhole;
    if (unsent?.gone !== 'deleted' && (isWhole || Object.keys(unsent?.fields ?? {}).length)) {
      if (await this.hasArrived(waiting, row)) return this.send({ ...waiting, id: finalIdOf(id) });
      await this.note(waiting, row, { isTried: true, ...(!unsent?.isTried && { triedFields: unsent?.fields ?? {} }) });
      const { record, hasFiles } = await this.sendFiles(waiting, row, isWhole);
      const answer = await (isWhole ? this.create(waiting, record, row) : this.patch(waiting, record, row));
      if (!answer) return;
      this.countTags(list, record);
      await this.takeIn(waiting, answer, row, hasFiles);
    }
    const gone = unsent?.gone;
    if (!gone) return;
    await whileMoving(() => this.remove(list, finalIdOf(id), gone));
    const ids = [id, finalIdOf(id)];
    await this.records.change(list, (rows) => rows.filter((other) => !ids.includes(other.entity._id)), owner);
  }

  /**
   * Whether the backend has this new record already: an earlier try has created it though its answer got lost, or somebody
   * else has created the same one. Others may have changed it since, so only what was written here afterwards is still sent.
   */
  private async hasArrived(waiting: WaitingRecord, row: Row): Promise<boolean> {
    const { list, id } = waiting;
    const { fields = {}, triedFields, uploaded = {}, isWhole } = row.unsent ?? {};
    const isOfMany = isWhole && MADE_BY_MANY.includes(getCollectionName(list));
    const sentFields = isOfMany ? firstOf(fields) : isOfflineEntity(row.entity) && triedFields;
    if (!sentFields) return false;
    const url = `${this.config.apiUrl}${getCollectionName(list)}/${finalIdOf(id)}`;
    const there = await whileMoving(() => firstValueFrom(this.rq.get<EntityBase | null>({ url })));
    if (!there?._id) return false;
    const later = Object.keys(fields).filter((name) => fields[name] !== sentFields[name]);
    const sent = { ...row, entity: { ...row.entity, ...Object.fromEntries(later.map((name) => [name, undefined])) } };
    this.countTags(list, there);
    await this.takeIn(waiting, there, sent, Object.keys(uploaded).length > 0 && !there['boxId']);
    return true;
  }

  private async takeIn({ list, owner }: WaitingRecord, answer: EntityBase, sent: Row, hasFiles: boolean): Promise<void> {
    const saved = hasFiles ? await whileMoving(() => this.writer.keepInBox(list, answer)) : answer;
    const isWhole = list !== 'memos' || !!findRow(await this.records.read(WHOLE_LISTS, owner), list);
    const take = (rows: readonly Row[]): readonly Row[] => {
      // What was written while the record was on its way is still to be sent.
      const settled = settle(rows, saved, (row) => changesSince(sent, row), sent.entity._id);
      const unsent = settled.filter((row) => row.unsent);
      // On a device that has no copy of the tasks, the one that was just sent would look like the only task there is.
      return isWhole || settled.length - unsent.length > 1 ? settled : unsent;
    };
    await this.records.change(list, take, owner);
  }

  /**
   * Sends the record's files and answers the record as the backend gets it. Each file that was sent is noted at once, so
   * that no later try sends it again.
   */
  private async sendFiles(
    waiting: WaitingRecord,
    row: Row,
    isWhole: boolean,
  ): Promise<{ record: EntityBase; hasFiles: boolean }> {
    const { entity, unsent } = row;
    const fields = Object.keys(isWhole ? entity : (unsent?.fields ?? {})).filter((name) => name !== 'isOffline');
    const values = Object.fromEntries(fields.map((name) => [name, entity[name]]));
    const record: EntityBase = withFinalIds({ ...values, _id: entity._id });
    const uploaded = { ...unsent?.uploaded };
    for (const [path, address] of Object.entries(uploaded)) setValueAt(record, path, address);
    for (const path of this.uploads._getFileProperties(record)) {
      waiting.checkSession();
      await this.sendFile(waiting.list, record, path);
      uploaded[path] = valueAt(record, path);
      if (record['mediaDimension']) uploaded['mediaDimension'] = record['mediaDimension'];
      await this.note(waiting, row, { uploaded: { ...uploaded } });
    }
    waiting.checkSession();
    return { record, hasFiles: Object.keys(uploaded).length > 0 };
  }

  /** Sends the file at `path`, the first place in the record that still holds a local file. */
  private async sendFile(list: string, record: EntityBase, path: string): Promise<void> {
    const file = valueAt(record, path) as File;
    const identity = [record._id, file.name ?? `${path}/${String(file)}`, file.size, file.lastModified].join('/');
    const saveDocument = (document: object): Promise<EntityBase> => {
      this.writer.giveAcl('files', document);
      // Every try makes the same id for a file, so its record is saved once. Another document in the same place gets another id.
      const _id = bytesToHex(sha256(utf8ToBytes(identity))).slice(0, 24);
      return this.replace('files', { ...document, _id });
    };
    const withDimensions = hasVideo(list, record);
    const options = { entity: record, preventCreate: list === 'files', withDimensions, promisesOnly: true };
    await whileMoving(async (goOn) => {
      const progressEmitter = { emit: goOn };
      const [step] = (await this.uploads.uploadEntityFiles({ ...options, progressEmitter }, saveDocument)) as UploadStep[];
      await step();
    });
  }

  private replace(list: string, record: EntityBase, row?: Row): Promise<EntityBase> {
    return whileMoving(() => this.writer.createOrReplaceOnline(list, record, ageOf(row)));
  }

  /**
   * `lost` are the refusals that no later try would change. The backend answers 410 when the record belongs to something that was
   * deleted, such as a dataset.
   */
  private async create(waiting: WaitingRecord, record: EntityBase, row: Row, lost = [410]): Promise<EntityBase | null> {
    try {
      return await this.replace(waiting.list, record, row);
    } catch (error) {
      const isLost = NEVER_CORRECTED.includes(waiting.list) ? isRefused(error) : lost.includes(statusOf(error) ?? 0);
      if (!isLost) throw error;
      return this.letGo(waiting);
    }
  }

  private async letGo({ list, id, owner }: WaitingRecord): Promise<null> {
    await this.records.change(list, (now) => now.filter(({ entity }) => entity._id !== id), owner);
    changeLost$.next();
    return null;
  }

  private async patch(waiting: WaitingRecord, changes: EntityBase, row: Row): Promise<EntityBase | null> {
    const { list, id, owner } = waiting;
    const { entity: known, unsent } = row;
    try {
      return await whileMoving(() => this.writer.patchOnline(list, withListChanges(changes, unsent), ageOf(row)));
    } catch (error) {
      if (statusOf(error) !== 404) throw error;
      // The user has deleted the record here while its changes were on their way.
      const rows = await this.records.change(list, (now) => now, owner);
      if (!rows.some(({ entity }) => entity._id === id)) return null;
      // Somebody else has deleted the record. When all of it is on this device, it is created again with the changes made here.
      // A refusal (403) says that the record is still there, but no longer for this user.
      if (!known._ect) return this.letGo(waiting);
      return this.create(waiting, withFinalIds({ ...known, ...changes }), row, [403, 410]);
    }
  }

  /** Tells the backend that the record was deleted, archived or restored. A record that is already gone there is no failure. */
  private async remove(list: string, id: string, how: Gone): Promise<void> {
    const url = this.config.apiUrl + getCollectionName(how === 'restored' ? list.replace(/_store$/, '') : list);
    const calls: Record<Gone, () => Observable<unknown>> = {
      deleted: () => this.rq.delete({ url: `${url}/${encodeURIComponent(id)}` }),
      archived: () => this.rq.post({ url: `${url}/archive`, body: { ids: [id] } }),
      unarchived: () => this.rq.post({ url: `${url}/unarchive`, body: { ids: [id] } }),
      restored: () => this.rq.post({ url: `${url}/restore`, body: { id } }),
    };
    await firstValueFrom(calls[how]());
  }

  private countTags(list: string, record: EntityBase): void {
    if (!record.tags?.length || list === 'custommodelinstances') return;
    firstValueFrom(this.writer.incrementTags(list, record)).catch((error: unknown) => this.log.error('Tags', error));
  }

  /**
   * Adds to the notes on a record's upload, unless the record was changed meanwhile. When the device has no room for the
   * notes the upload goes on: it is what makes room.
   */
  private async note({ list, owner }: WaitingRecord, { entity }: Row, news: Partial<Unsent>): Promise<void> {
    const noted = (row: Row): Row => ({ ...row, unsent: { fields: {}, ...row.unsent, ...news } });
    await this.records
      .change(list, (rows) => rows.map((row) => (isDeepEqual(row.entity, entity) ? noted(row) : row)), owner)
      .catch((error: unknown) => this.log.error('The journal does not go on', error));
  }
}

/** Lists of ids and tags are replaced by what was added and removed, as others may have changed the same lists. */
function withListChanges(changes: EntityBase, { fields, lists = {}, isTried, triedFields }: Unsent = { fields: {} }): EntityBase {
  // If an earlier try may have stored another list, the whole list is sent: the backend could not know what to remove.
  const isOpen = (name: string): boolean => name in lists && (!isTried || triedFields?.[name] === fields[name]);
  const whole = Object.keys(changes).filter((name) => !isOpen(name));
  return listChanges(changes, withFinalIds(lists), whole) as EntityBase;
}

/** For how many milliseconds the last change of a record has waited. */
function ageOf(row?: Row): number {
  const times = Object.values(row?.unsent?.fields ?? {});
  return times.length ? Math.max(0, Date.now() - Math.max(...times)) : 0;
}

/** The fields that a record was created with, without later changes. */
function firstOf(fields: Unsent['fields']): Unsent['fields'] {
  const made = Math.min(...Object.values(fields));
  return Object.fromEntries(Object.entries(fields).filter(([, time]) => time === made));
}
