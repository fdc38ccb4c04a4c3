import { Injectable, inject } from '@angular/core';
import type { EntityBase } from '@contract/wire';
import { sha256 } from '@noble/hashes/sha2.js';
import { bytesToHex, utf8ToBytes } from '@noble/hashes/utils.js';
import { ConfigService } from '@core/services/config.service';
import { CoreConfigService } from '@core/services/core-config.service';
import { LogService } from '@core/services/log.service';
import { NetworkService } from '@core/services/network.service';
import { PromiseService } from '@core/services/promise.service';
import { firstValueFrom } from 'rxjs';
import type { ProgressEmitter, UploadStep } from '../broker-options';
import { setValueAt, valueAt } from '../entity-files';
import { getCollectionName } from '../entity-preparation';
import { EntityUploads } from '../entity-uploads';
import { EntityWriter, hasVideo } from '../entity-writer';
import { isOfflineEntity, isOfflineId } from '../offline-id';
import { RequestService } from '../request.service';
import { LocalRecords, type Row } from './local-records';
import { noteSaved } from './row-edits';
import { type Unsent, finalIdOf, isWaiting, withFinalIds } from './unsent-work';
import { concernsAll } from './upload-failures';

/** Sends what people wrote offline, one record after another. Whatever breaks off, the next run goes on from there. */
@Injectable({ providedIn: 'root' })
export class DatabaseUpload {
  private readonly rq = inject(RequestService);
  private readonly config = inject(ConfigService);
  private readonly coreConfig = inject(CoreConfigService);
  private readonly network = inject(NetworkService);
  private readonly writer = inject(EntityWriter);
  private readonly uploads = inject(EntityUploads);
  private readonly records = inject(LocalRecords);
  private readonly promise = inject(PromiseService);
  private readonly log = inject(LogService);
  /** Whose work the run sends. */
  private owner = '';
  private checkSession = (): void => undefined;

  async count(): Promise<number> {
    return (await this.waiting(this.records.owner)).length;
  }

  /**
   * One run at a time. A record that the backend refuses stays here and the others go on, but in the end the run has failed.
   */
  async run(progressEmitter?: ProgressEmitter | null): Promise<number> {
    this.owner = this.records.owner;
    this.checkSession = this.records.sessionCheck();
    const waiting = await this.waiting(this.owner);
    this.log.log('uploadDatabase', 'total', waiting.length);
    progressEmitter?.emit(0);
    const refusals: unknown[] = [];
    let done = 0;
    for (const { list, id } of waiting) {
      this.checkSession();
      if (this.network.isOffline()) throw new Error('The connection is lost');
      try {
        await this.send(list, id);
      } catch (error) {
        this.log.error('uploadDatabase', list, id, error);
        if (concernsAll(error)) throw error;
        refusals.push(error);
        continue;
      }
      done++;
      progressEmitter?.emit((done / waiting.length) * 100);
      this.log.log('uploadDatabase', 'count', done);
    }
    this.checkSession();
    if (refusals.length) throw refusals[0];
    await this.promise.wait(300);
    progressEmitter?.emit(100);
    return waiting.length;
  }

  /** Synced collections first, in their order; then whatever else the broker was given. */
  private async waiting(owner: string): Promise<{ list: string; id: string }[]> {
    const synced = new Set(this.coreConfig.getSyncedCollections().map(({ name }) => name)).add('custommodelinstances');
    const unsent = await this.records.listsWithUnsentWork(owner);
    const lists = [...[...synced].filter((name) => unsent.includes(name)), ...unsent.filter((name) => !synced.has(name))];
    const found = await Promise.all(
      lists.map(async (list) =>
        (await this.records.read(list, owner))
          .filter(({ entity, unsent: journal }) => isWaiting(list, entity, journal, synced.has(list)))
          .map(({ entity }) => ({ list, id: entity._id })),
      ),
    );
    return found.flat();
  }

  private async send(list: string, id: string): Promise<void> {
    // What is written from now on is not part of what is sent.
    const since = Date.now();
    const row = (await this.records.read(list, this.owner)).find(({ entity }) => entity._id === id);
    if (!row) return;
    const { entity, unsent } = row;
    const isNew = isOfflineEntity(entity);
    if (isNew) await this.note(list, id, { isTried: true });
    const hasNews = isNew || unsent?.isWhole || Object.keys(unsent?.fields ?? {}).length > 0;
    if (hasNews && unsent?.gone !== 'deleted') {
      const { record, hasFiles } = await this.sendFiles(list, row);
      const send = isNew || unsent?.isWhole ? 'createOrReplaceOnline' : 'patchOnline';
      let saved = await this.writer[send](list, record, since);
      if (hasFiles) saved = await this.writer.keepInBox(list, saved);
      this.countTags(list, record);
      await this.change(list, (rows) => afterUpload(list, rows, saved, Object.keys(record), since, id));
    }
    if (!unsent?.gone) return;
    await this.remove(list, finalIdOf(id), unsent.gone);
    await this.change(list, (rows) => rows.filter((other) => ![id, finalIdOf(id)].includes(other.entity._id)));
  }

  /** The record as the backend gets it, its files sent. Each file is noted at once, so that none is sent again. */
  private async sendFiles(list: string, { entity, unsent }: Row): Promise<{ record: EntityBase; hasFiles: boolean }> {
    const isWhole = isOfflineEntity(entity) || unsent?.isWhole;
    const fields = Object.keys(isWhole ? entity : (unsent?.fields ?? {})).filter((name) => name !== 'isOffline');
    const values = Object.fromEntries(fields.map((name) => [name, entity[name]]));
    const record: EntityBase = withFinalIds({ ...values, _id: entity._id });
    const uploaded = { ...unsent?.uploaded };
    for (const [path, address] of Object.entries(uploaded)) setValueAt(record, path, address);

    for (const path of this.uploads._getFileProperties(record)) {
      this.checkSession();
      await this.sendFile(list, record, path);
      uploaded[path] = valueAt(record, path);
      if (record['mediaDimension']) uploaded['mediaDimension'] = record['mediaDimension'];
      await this.note(list, entity._id, { uploaded: { ...uploaded } });
    }
    this.checkSession();
    return { record, hasFiles: Object.keys(uploaded).length > 0 };
  }

  /** `path` is the first place that still holds a local file. */
  private async sendFile(list: string, record: EntityBase, path: string): Promise<void> {
    const saveDocument = (document: object): Promise<EntityBase> => {
      this.writer.giveAcl('files', document);
      // The document of one place in one record has the same id at each try.
      const _id = bytesToHex(sha256(utf8ToBytes(`${record._id}/${path}`))).slice(0, 24);
      return this.writer.createOrReplaceOnline('files', { ...document, _id });
    };
    const withDimensions = hasVideo(list, record);
    const options = { entity: record, preventCreate: list === 'files', withDimensions, promisesOnly: true };
    const [step] = (await this.uploads.uploadEntityFiles(options, saveDocument)) as UploadStep[];
    await step();
  }

  private countTags(list: string, record: EntityBase): void {
    if (!record.tags?.length || list === 'custommodelinstances') return;
    firstValueFrom(this.writer.incrementTags(list, record)).catch((error: unknown) => this.log.error('Tags', error));
  }

  /** What is gone at the backend already needs no removal. */
  private async remove(list: string, id: string, how: 'deleted' | 'archived'): Promise<void> {
    const url = this.config.apiUrl + getCollectionName(list);
    await firstValueFrom(
      how === 'deleted'
        ? this.rq.delete({ url: `${url}/${encodeURIComponent(id)}` })
        : this.rq.post({ url: `${url}/archive`, body: { ids: [id] } }),
    );
  }

  private async note(list: string, id: string, news: Partial<Unsent>): Promise<void> {
    const noted = (row: Row): Row => ({ ...row, unsent: { fields: {}, ...row.unsent, ...news } });
    await this.change(list, (rows) => rows.map((row) => (row.entity._id === id ? noted(row) : row)));
  }

  private async change(list: string, edit: (rows: readonly Row[]) => readonly Row[]): Promise<void> {
    await this.records.change(list, edit, this.owner);
  }
}

/** Sent memos go; the backend lists them. */
function afterUpload(
  list: string,
  rows: readonly Row[],
  saved: EntityBase,
  sent: readonly string[],
  since: number,
  id: string,
): readonly Row[] {
  const settled = noteSaved(rows, saved, sent, since, id);
  if (list !== 'memos' || !isOfflineId(id)) return settled;
  return settled.filter(({ entity, unsent }) => entity._id !== saved._id || unsent);
}
