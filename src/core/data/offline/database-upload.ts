import { Injectable, inject } from '@angular/core';
import type { EntityBase } from '@contract/wire';
import { CoreConfigService } from '@core/services/core-config.service';
import { LogService } from '@core/services/log.service';
import { NetworkService } from '@core/services/network.service';
import { PromiseService } from '@core/services/promise.service';
import type { ProgressEmitter } from '../broker-options';
import { LocalRecords, type Row } from './local-records';
import { RecordUpload } from './record-upload';
import { concernsAll, NoConnection, statusOf } from '../failures';
import { isWaiting } from './unsent-work';

/** Milliseconds for which the full progress bar stays at the end. */
const AT_THE_END = 300;

/** The failure of one record. It bears the record's title, by which the user recognises it. */
const failureOf = (record: EntityBase | undefined, cause: unknown): Error =>
  Object.assign(new Error('A record was not taken', { cause }), { title: record?.['title'], status: statusOf(cause) });

/** Each field has the time of its last change, and some were not changed any more. */
const writtenSince = ({ unsent }: Row): number =>
  Math.min(...Object.values(unsent?.fields ?? {}), unsent?.goneSince ?? Date.now());

/** Sends what people wrote offline, one record after another. If a run is interrupted, the next one continues from there. */
@Injectable({ providedIn: 'root' })
export class DatabaseUpload {
  private readonly coreConfig = inject(CoreConfigService);
  private readonly network = inject(NetworkService);
  private readonly records = inject(LocalRecords);
  private readonly upload = inject(RecordUpload);
  private readonly promise = inject(PromiseService);
  private readonly log = inject(LogService);

  async count(): Promise<number> {
    return (await this.waiting(this.records.owner)).length;
  }

  /**
   * Sends all that waits. A record that the backend refuses stays here and the others are still sent, but the run fails at
   * the end.
   */
  async run(progressEmitter?: ProgressEmitter | null): Promise<number> {
    const { owner } = this.records;
    const checkSession = this.records.sessionCheck();
    const waiting = await this.waiting(owner);
    this.log.log('uploadDatabase', 'total', waiting.length);
    progressEmitter?.emit(0);
    const refusals: unknown[] = [];
    let done = 0;
    for (const { list, id } of waiting) {
      checkSession();
      if (this.network.isOffline()) throw new NoConnection();
      try {
        await this.upload.send({ list, id, owner, checkSession });
      } catch (error) {
        this.log.error('uploadDatabase', list, id, error);
        if (concernsAll(error)) throw error;
        const rows = await this.records.read(list, owner);
        refusals.push(failureOf(rows.find(({ entity }) => entity._id === id)?.entity, error));
        continue;
      }
      done++;
      progressEmitter?.emit((done / waiting.length) * 100);
      this.log.log('uploadDatabase', 'count', done);
    }
    checkSession();
    if (refusals.length) throw refusals[0];
    await this.promise.wait(AT_THE_END);
    progressEmitter?.emit(100);
    return waiting.length;
  }

  /** The records to send, as they were first written: a post comes after the event that it announces, and a comment after its to-do. */
  private async waiting(owner: string): Promise<{ list: string; id: string }[]> {
    const synced = new Set(this.coreConfig.getSyncedCollections().map(({ name }) => name)).add('custommodelinstances');
    const unsent = await this.records.listsWithUnsentWork(owner);
    const found = await Promise.all(
      unsent.map(async (list) => {
        const rows = await this.records.read(list, owner);
        return rows
          .filter((row) => isWaiting(list, row, synced.has(list)))
          .map((row) => ({ list, row, since: writtenSince(row) }));
      }),
    );
    return found
      .flat()
      .sort((one, other) => one.since - other.since)
      .map(({ list, row }) => ({ list, id: row.entity._id }));
  }
}
