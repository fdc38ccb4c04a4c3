/** Sends sheets of records to the backend, which goes on with them by itself, and tells what became of the rows. */
import { Injectable, inject } from '@angular/core';
import { COLLECTION_RULES, pluralCollectionName } from '@contract/collections';
import type { ImportColumn } from '@contract/routes';
import { isFilled } from '@contract/sheet-rows';
import type { ImportRowError, LongRunningJob } from '@contract/wire';
import type { ProgressEmitter } from '@core/data/broker-options';
import { LongRunningJobs } from '@core/data/long-running-jobs';
import { RequestService } from '@core/data/request.service';
import { ConfigService } from '@core/services/config.service';
import { XlsxService } from '@core/services/xlsx.service';
import { type Observable, firstValueFrom } from 'rxjs';

export interface UploadRequest {
  mapping: { document?: File | null };
  /** With `doNotSuffixUrl` the whole address below the public API. */
  collectionName: string;
  progress?: ProgressEmitter | null;
  doNotSuffixUrl?: boolean;
}

const publicNameOf = (collectionName: string): string => {
  const name = pluralCollectionName(collectionName);
  return COLLECTION_RULES.get(name)?.publicName ?? name;
};

@Injectable({ providedIn: 'root' })
export class MappingService {
  private readonly rq = inject(RequestService);
  private readonly config = inject(ConfigService);
  private readonly jobs = inject(LongRunningJobs);
  private readonly xlsx = inject(XlsxService);

  /** The address of a list of the refused rows, or these rows; nothing when no job was begun. */
  async upload({ mapping, collectionName, progress, doNotSuffixUrl }: UploadRequest): Promise<string | ImportRowError[] | undefined> {
    const { document } = mapping;
    if (!document) return undefined;
    const url = this.config.publicApiUrl + (doNotSuffixUrl ? collectionName : `${publicNameOf(collectionName)}/import`);
    const job = await firstValueFrom(this.rq.postFile<LongRunningJob>(url, document));
    if (!job || !job._id) return undefined;
    const output = await this.jobs.finish(job, progress);
    return output?.error?.download_url ?? ((output?.errors ?? []) as ImportRowError[]);
  }

  /** Rows below the heads. */
  async getTotal({ document }: UploadRequest['mapping']): Promise<number> {
    return document ? (await this.xlsx.read(document)).slice(1).filter(isFilled).length : 0;
  }

  /** What the columns of a sheet are to hold. */
  getValidation(collectionName: string, id?: string): Observable<ImportColumn[]> {
    const query = id ? `?custom_model_id=${encodeURIComponent(id)}` : '';
    return this.rq.get<ImportColumn[]>({ url: `${this.config.publicApiUrl}${publicNameOf(collectionName)}/validations${query}` });
  }
}
