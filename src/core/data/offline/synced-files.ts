/** The pictures and videos of synced records. What has not come when the app closes comes later. */
import { Injectable, inject } from '@angular/core';
import { keyValueStore } from '@core/platform/key-value-store';
import { CoreConfigService } from '@core/services/core-config.service';
import { LogService } from '@core/services/log.service';
import { NetworkService } from '@core/services/network.service';
import { CacheService } from './cache.service';
import { LocalRecords } from './local-records';
import { isRefused, statusOf } from './sync-failures';

@Injectable({ providedIn: 'root' })
export class SyncedFiles {
  private readonly cache = inject(CacheService);
  private readonly records = inject(LocalRecords);
  private readonly coreConfig = inject(CoreConfigService);
  private readonly network = inject(NetworkService);
  private readonly log = inject(LogService);
  private last: Promise<unknown> = Promise.resolve();
  /** Addresses of files that the media host does not have. */
  private readonly gone = new Set<string>();

  /** Fetches the missing files and answers whether all are on the device now. A second run waits for the first. */
  keep(): Promise<boolean> {
    const run = this.last.then(() => this.run()).catch(() => false);
    this.last = run;
    return run;
  }

  private async run(): Promise<boolean> {
    const checkSession = this.records.sessionCheck();
    const goOn = (): void => {
      checkSession();
      if (this.network.isOffline()) throw new Error('The network is gone');
    };
    const missing = await this.missing();
    if (!missing.length) return true;
    goOn();
    this.log.log('Caching images and videos');
    const failures = [...(await this.cache.cacheFilesForOffline(missing, goOn))];
    const refused = failures.filter(([, failure]) => isGone(failure));
    for (const [url] of refused) this.gone.add(url);
    return refused.length === failures.length;
  }

  private async missing(): Promise<string[]> {
    const kept = new Set(await keyValueStore.keys());
    const wanted = new Set<string>();
    for (const { name, addToCache } of this.coreConfig.getSyncedCollections()) {
      if (!addToCache?.length) continue;
      for (const { entity } of await this.records.read(name)) {
        for (const url of addToCache.flatMap((field) => addressesOf(entity[field]))) wanted.add(url);
      }
    }
    return [...wanted].filter((url) => !this.gone.has(url) && !kept.has(this.cache.keptName(url)));
  }
}

/**
 * Whether the host has no such file for this user; any other failure may be gone at the next try. On a device the status
 * comes as `data.httpStatus`.
 */
export function isGone(failure: unknown): boolean {
  return isRefused({ status: statusOf(failure) ?? (failure as { data?: { httpStatus?: number } }).data?.httpStatus });
}

/** A field holds an address, the record of a file, or a list of either. */
const addressesOf = (value: unknown): string[] =>
  [value].flat().flatMap((file) => {
    const address: unknown = (file as { _downloadURL?: unknown } | null)?._downloadURL ?? file;
    return typeof address === 'string' && address ? [address] : [];
  });
