import { Injectable, inject } from '@angular/core';
import type { LongRunningJob } from '@contract/wire';
import { ConfigService } from '@core/services/config.service';
import { PromiseService } from '@core/services/promise.service';
import { TranslateService } from '@core/services/translate.service';
import { firstValueFrom } from 'rxjs';
import type { ProgressEmitter } from './broker-options';
import { RequestService } from './request.service';

export type JobOutput = NonNullable<NonNullable<LongRunningJob['data']>['output']>;

/** The failure that the job itself reports, in words for the user. */
export class JobFailed extends Error {}

const FIRST_PAUSE = 200;
const PAUSE = 500;

/** Jobs of the backend that go on after their request was answered. */
@Injectable({ providedIn: 'root' })
export class LongRunningJobs {
  private readonly rq = inject(RequestService);
  private readonly config = inject(ConfigService);
  private readonly promise = inject(PromiseService);
  private readonly translate = inject(TranslateService);

  /** Resolves at the end of the job; fails with the errors that the job reports. */
  async follow(job: Partial<LongRunningJob>, progressEmitter?: ProgressEmitter | null): Promise<true | undefined> {
    const output = await this.finish(job, progressEmitter);
    return output && true;
  }

  /** The job's result, which also names the rows that an import has refused. Undefined without a job. */
  async finish({ _id }: Partial<LongRunningJob>, progressEmitter?: ProgressEmitter | null): Promise<JobOutput | undefined> {
    if (!_id) return undefined;
    for (let pause = FIRST_PAUSE; ; pause = PAUSE) {
      await this.promise.wait(pause);
      const answer = await this.ask(_id);
      if (!answer) continue;
      const { progress, data } = answer;
      if (progress === undefined) throw new JobFailed(this.translate.get('SERVERERROR'));
      if (progress) progressEmitter?.emit(progress * 100);
      if (progress !== 1) continue;
      const output = data?.output ?? {};
      const problems = (output.errors ?? []).flatMap((error) => ('details' in error ? error.details : []));
      if (!problems.length) return output;
      throw new JobFailed(problems.flatMap(({ key, params }) => (key ? this.translate.get(key, params) : [])).join(' '));
    }
  }

  /** Null when the question fails: it is asked again after the next pause. */
  private ask(id: string): Promise<Partial<LongRunningJob> | null> {
    const url = `${this.config.publicApiUrl}jobs/${encodeURIComponent(id)}`;
    return firstValueFrom(this.rq.get<LongRunningJob | null>({ url })).catch(() => null);
  }
}
