/** Keeps the local copy and the backend in step: brings what changed there, and sends what was written here. */
import { Injectable, inject } from '@angular/core';
import { keyValueStore } from '@core/platform/key-value-store';
import { CoreConfigService } from '@core/services/core-config.service';
import { LogService } from '@core/services/log.service';
import type { ProgressEmitter } from '../broker-options';
import { DatabaseDownload } from './database-download';
import { DatabaseUpload } from './database-upload';
import { LocalRecords } from './local-records';
import { deleteKeptFiles } from './offline-files';
import { SyncedFiles } from './synced-files';

/**
 * Keys of stored values that stay when the local database is emptied: chat messages that wait to be sent, and posts whose
 * readers were not notified yet. The key names the user, for whom they are sent after his next login.
 */
const UNSENT = /^\w+\.(waiting|untold)\./;

@Injectable({ providedIn: 'root' })
export class DatabaseSyncService {
  private readonly coreConfig = inject(CoreConfigService);
  private readonly download = inject(DatabaseDownload);
  private readonly upload = inject(DatabaseUpload);
  private readonly files = inject(SyncedFiles);
  private readonly log = inject(LogService);
  private readonly records = inject(LocalRecords);
  isUploadingDatabase = false;

  /**
   * `lastSync` is the time at which the last successful download began. Without it everything is fetched. Answers the
   * collections and datasets of which people may miss something on the device.
   */
  async syncDatabase(
    lastSync: Date | string | null,
    progressEmitter?: ProgressEmitter | null,
    customModels?: readonly { _id: string }[],
  ): Promise<string[]> {
    const inPart = await this.download.run(lastSync, progressEmitter, customModels);
    void this.files.keep();
    return inPart;
  }

  /** Fetches the files of synced records that are still missing, and answers whether all are on the device now. */
  keepFiles(): Promise<boolean> {
    return this.files.keep();
  }

  /** Keeps a document or an article that the user reads, with its files. */
  async noteRead(...read: Parameters<SyncedFiles['noteRead']>): Promise<void> {
    await this.files.noteRead(...read).catch((error: unknown) => this.log.error('What was read is not kept.', error));
  }

  /** The number of waiting records with `countOnly`, else of those sent. While an upload runs, a second call does nothing. */
  async uploadDatabaseOrGetCount(
    countOnly: boolean,
    progressEmitter?: ProgressEmitter | null,
  ): Promise<number | null | undefined> {
    if (this.isUploadingDatabase && !countOnly) return null;
    if (!this.coreConfig.getSyncedCollections().length) return undefined;
    if (countOnly) return this.upload.count();
    this.isUploadingDatabase = true;
    try {
      // Another tab may be uploading the same records. Browsers offer this lock on secure pages only.
      const locks = navigator.locks as LockManager | undefined;
      if (!locks) return await this.upload.run(progressEmitter);
      return await locks.request('offline-upload', { ifAvailable: true }, (lock) =>
        lock ? this.upload.run(progressEmitter) : null,
      );
    } finally {
      this.isUploadingDatabase = false;
    }
  }

  /** Whether some work that waits is only in the memory of the page, as the device did not take it. */
  async isWorkInMemory(): Promise<boolean> {
    return [...keyValueStore.held.keys()].some((key) => UNSENT.test(key)) || (await this.records.holdsWork());
  }

  /** Empties the local database. What was never sent stays for its user, and nobody else sees it. */
  async clearDatabase(): Promise<void> {
    await this.records.clear();
    const keys = await keyValueStore.keys();
    // Without their notes, nobody would ever delete the photos that were taken here. Whatever becomes of them, the rest has to go.
    await this.files.dropSent(keys, Infinity).catch((error: unknown) => this.log.error('Sent photos stay on the device.', error));
    const others = keys.filter((key) => !UNSENT.test(key));
    await deleteKeptFiles(others);
    if (others.length === keys.length) return keyValueStore.clear();
    await Promise.all(others.map((key) => keyValueStore.remove(key)));
    // Values that did not fit before may fit now.
    for (const [key, value] of [...keyValueStore.held]) await keyValueStore.keep(key, value);
  }
}
