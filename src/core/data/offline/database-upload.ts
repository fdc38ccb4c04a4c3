import { Injectable, inject } from '@angular/core';
import type { EntityBase } from '@contract/wire';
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
import { concernsAll, messageOf } from './upload-failures';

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

  async count(): Promise<number> {
    return (await this.waiting(this.records.owner)).length;
  }

  /** A record that the backend refuses stays here, and the others go on; then the run fails all the same. */
  async run(progressEmitter?: ProgressEmitter | null): Promise<number> {
    const { owner } = this.records;
    const waiting = await this.waiting(owner);
    this.log.log('uploadDatabase', 'total', waiting.length);
    progressEmitter?.emit(0);
    const refusals: unknown[] = [];
    let done = 0;
    for (const { list, id } of waiting) {
      try {
        await this.send(list, id, owner);
      } catch (error) {
        this.log.error('uploadDatabase', list, id, error);
        if (this.records.owner !== owner || this.network.isOffline() || concernsAll(error)) throw error;
        refusals.push(error);
        await this.note(list, id, owner, { refusal: messageOf(error) });
        continue;
      }
      done++;
      progressEmitter?.emit((done / waiting.length) * 100);
      this.log.log('uploadDatabase', 'count', done);
    }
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

  private async send(list: string, id: string, owner: string): Promise<void> {
    // What is written from now on is not part of what is sent.
    const since = Date.now();
    const row = await this.rowOf(list, id, owner);
    if (!row) return;
    const { entity, unsent } = row;
    const isNew = isOfflineEntity(entity);
    if (unsent?.gone !== 'deleted' && (isNew || unsent?.isWhole || Object.keys(unsent?.fields ?? {}).length)) {
      if (isNew) await this.note(list, id, owner, { isTried: true });
      const record = await this.sendFiles(list, row, owner);
      const saved = await this.save(list, record, isNew || !!unsent?.isWhole, since);
      if (!unsent?.gone) {
        const sent = Object.keys(record);
        await this.records.change(list, (rows) => afterUpload(list, rows, saved, sent, since, id), owner);
      }
    }
    if (!unsent?.gone) return;
    await this.remove(list, finalIdOf(id), unsent.gone);
    await this.records.change(list, (rows) => rows.filter((other) => other.entity._id !== id), owner);
  }

  /** The record as the backend gets it, its files sent. Each file is noted at once, so that none is sent again. */
  private async sendFiles(list: string, { entity, unsent }: Row, owner: string): Promise<EntityBase> {
    const isWhole = isOfflineEntity(entity) || unsent?.isWhole;
    const fields = Object.keys(isWhole ? entity : (unsent?.fields ?? {})).filter((name) => name !== 'isOffline');
    const values = Object.fromEntries(fields.map((name) => [name, entity[name]]));
    const record: EntityBase = withFinalIds({ ...values, _id: entity._id });
    const uploaded = { ...unsent?.uploaded };
    for (const [path, address] of Object.entries(uploaded)) setValueAt(record, path, address);

    for (const path of this.uploads._getFileProperties(record)) {
      this.stopWithout(owner);
      await this.sendNextFile(list, record, path);
      uploaded[path] = valueAt(record, path);
      if (record['mediaDimension']) uploaded['mediaDimension'] = record['mediaDimension'];
      await this.note(list, entity._id, owner, { uploaded: { ...uploaded } });
    }
    this.stopWithout(owner);
    return record;
  }

  /** `path` is the first place that still holds a local file. */
  private async sendNextFile(list: string, record: EntityBase, path: string): Promise<void> {
    const saveDocument = async (document: object): Promise<EntityBase> => {
      this.writer.giveAcl('files', document);
      // The same document of the same record has the same id at each try.
      return this.writer.createOrReplaceOnline('files', { ...document, _id: await idFrom(`${record._id}/${path}`) });
    };
    const options = {
      entity: record,
      preventCreate: list === 'files',
      withDimensions: hasVideo(list, record),
      promisesOnly: true,
    };
    const [step] = (await this.uploads.uploadEntityFiles(options, saveDocument)) as UploadStep[];
    await step();
  }

  private async save(list: string, record: EntityBase, isWhole: boolean, since: number): Promise<EntityBase> {
    const saved = isWhole
      ? await this.writer.createOrReplaceOnline(list, record, since)
      : await this.writer.patchOnline(list, record, since);
    if (record.tags?.length && list !== 'custommodelinstances') {
      firstValueFrom(this.writer.incrementTags(list, record)).catch((error: unknown) => this.log.error('Tags', error));
    }
    return this.writer.keepInBox(list, saved);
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

  private async rowOf(list: string, id: string, owner: string): Promise<Row | undefined> {
    return (await this.records.read(list, owner)).find(({ entity }) => entity._id === id);
  }

  private async note(list: string, id: string, owner: string, news: Partial<Unsent>): Promise<void> {
    const noted = (row: Row): Row => ({ ...row, unsent: { fields: {}, ...row.unsent, ...news } });
    await this.records.change(list, (rows) => rows.map((row) => (row.entity._id === id ? noted(row) : row)), owner);
  }

  /** Nobody's work goes out under the name of whoever signed in next. */
  private stopWithout(owner: string): void {
    if (this.records.owner !== owner) throw new Error('The session has ended');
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

async function idFrom(text: string): Promise<string> {
  const digest = new Uint8Array(await crypto.subtle.digest('SHA-256', new TextEncoder().encode(text)));
  return Array.from(digest.subarray(0, 12), (byte) => byte.toString(16).padStart(2, '0')).join('');
}
