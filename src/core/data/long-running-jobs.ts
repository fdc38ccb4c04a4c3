import { Injectable, inject } from '@angular/core';
import type { LongRunningJob } from '@contract/wire';
import { ConfigService } from '@core/services/config.service';
import { PromiseService } from '@core/services/promise.service';
import { TranslateService } from '@core/services/translate.service';
import { firstValueFrom } from 'rxjs';
import type { ProgressEmitter } from './broker-options';
import { RequestService } from './request.service';

const FIRST_PAUSE = 200;
const PAUSE = 500;

/** Jobs of the backend that go on after their request was answered. */
@Injectable({ providedIn: 'root' })
export class LongRunningJobs {
  private readonly rq = inject(RequestService);
  private readonly config = inject(ConfigService);
  private readonly promise = inject(PromiseService);
  private readonly translate = inject(TranslateService);

  /** Resolves at the end of the job; fails with what the job reports as its errors. */
  async follow({ _id }: Partial<LongRunningJob>, progressEmitter?: ProgressEmitter | null): Promise<true | undefined> {
    if (!_id) return undefined;
    for (let pause = FIRST_PAUSE; ; pause = PAUSE) {
      await this.promise.wait(pause);
      const { progress, data } = await this.ask(_id);
      if (progress === undefined) continue;
      progressEmitter?.emit(progress * 100);
      if (progress !== 1) continue;
      const errors = data?.output?.errors ?? [];
      if (!errors.length) return true;
      const texts = errors.flatMap(({ details }) => (details?.key ? this.translate.get(details.key, details.params) : []));
      throw new Error(texts.join(' '));
    }
  }

  /** A failed question is asked again at the next turn. */
  private async ask(id: string): Promise<Partial<LongRunningJob>> {
    const url = `${this.config.publicApiUrl}jobs/${encodeURIComponent(id)}`;
    const answer = await firstValueFrom(this.rq.get<LongRunningJob | null>({ url })).catch(() => null);
    return answer ?? {};
  }
}
