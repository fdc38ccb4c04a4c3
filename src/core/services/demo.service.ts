/** Demo tenants: the backend copies them, moves their dates to today, and empties them. */
import { Injectable, inject } from '@angular/core';
import type { LongRunningJob } from '@contract/wire';
import { RequestService } from '@core/data/request.service';
import { firstValueFrom } from 'rxjs';
import { ConfigService } from './config.service';
import { PromiseService } from './promise.service';

interface Progress {
  /** From 0 to 100. */
  emit(percentage: number): void;
}

/**
 * Both members are undefined when the finished job carries no output.
 */
export interface DemoResult {
  data?: unknown;
  errors?: unknown[];
}

const FIRST_PAUSE = 1000;
const PAUSE = 500;

@Injectable({ providedIn: 'root' })
export class DemoService {
  private readonly rq = inject(RequestService);
  private readonly config = inject(ConfigService);
  private readonly promise = inject(PromiseService);

  clone(
    copyFromId: string,
    copyToId: string,
    targetDate?: Date | null,
    startingDate?: Date | null,
    progress?: Progress,
  ): Promise<DemoResult | undefined> {
    const dates = { targetDate: toText(targetDate), startingDate: toText(startingDate) };
    return this.run('CopyTenantToTenant', { copyFromId, copyToId, ...dates }, progress);
  }

  shiftDates(tenantId: string, targetDate?: Date | null, progress?: Progress): Promise<DemoResult | undefined> {
    return this.run('shiftDemoTenantDates?usePubnub=false', { tenantId, targetDate: toText(targetDate) }, progress);
  }

  clearData(deleteTenantId: string, progress?: Progress): Promise<DemoResult | undefined> {
    return this.run('deleteTenant?usePubnub=false', { deleteTenantId }, progress);
  }

  /** Asks for the state of the job until it is done. When a question fails, it is asked again. */
  async onGetJobProgress(job?: Partial<LongRunningJob> | null, progress?: Progress): Promise<DemoResult | undefined> {
    // Without an id there is nothing to ask for, so the caller gets undefined at once and no
    // progress.
    if (!job?._id) return undefined;
    const url = `${this.config.publicApiUrl}jobs/${encodeURIComponent(job._id)}`;
    // The pause comes before each question: a job found done at the third one has waited 1000 +
    // 500 + 500 ms.
    for (let pause = FIRST_PAUSE; ; pause = PAUSE) {
      await this.promise.wait(pause);
      // A failed request becomes null and so takes the same path as an answer without progress:
      // another pause, another question.
      const answer = await firstValueFrom(this.rq.get<LongRunningJob | null>({ url })).catch(() => null);
      if (answer?.progress === undefined) continue;
      // The backend counts from 0 to 1, so 0.25 is emitted as 25. Emitting before the check below
      // lets the caller see 100 before the promise resolves.
      progress?.emit(answer.progress * 100);
      if (answer.progress !== 1) continue;
      // Errors of the job are handed back, not thrown, so callers must look at them.
      const { data, errors } = answer.data?.output ?? {};
      return { data, errors };
    }
  }

  /**
   * Starts the job and resolves when it has ended. Unlike the later questions, a failed start is
   * not repeated but rejects.
   */
  private async run(path: string, body: object, progress?: Progress): Promise<DemoResult | undefined> {
    const job = await firstValueFrom(
      this.rq.post<Partial<LongRunningJob>>({ url: `${this.config.apiUrl}demoManagement/${path}`, body }),
    );
    return this.onGetJobProgress(job, progress);
  }
}

/**
 * Null keeps the key in the JSON body, where undefined would drop it. The text is in UTC: midnight
 * at UTC+2 becomes 22:00 of the day before.
 */
const toText = (date?: Date | null): string | null => date?.toISOString() ?? null;
