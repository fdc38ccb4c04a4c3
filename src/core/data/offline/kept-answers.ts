import { Injectable, inject } from '@angular/core';
import { LocalForageService } from '@core/services/local-forage.service';
import { LogService } from '@core/services/log.service';
import { LocalRecords } from './local-records';
import { storableCopy } from './storable-copy';

/** Answers of the backend that are given again without a network, each under the name that its caller chose. */
@Injectable({ providedIn: 'root' })
export class KeptAnswers {
  private readonly localForage = inject(LocalForageService);
  private readonly records = inject(LocalRecords);
  private readonly log = inject(LogService);

  read<Answer>(name: string): Promise<Answer | null> {
    return this.localForage.get<Answer>(name);
  }

  /**
   * To be called when the backend is asked: the function that it returns keeps the answer. The answer is copied at once,
   * before anybody changes its rows. When the user has logged out meanwhile it is not kept, so that the next user does not
   * find it.
   */
  keeper(name: string): (answer: unknown) => Promise<void> {
    const checkSession = this.records.sessionCheck();
    return async (answer) => {
      try {
        const copy = await storableCopy(answer);
        checkSession();
        await this.localForage.set(name, copy);
      } catch (error) {
        this.log.error(`"${name}" is not kept`, error);
      }
    };
  }
}
