/** Sends missions that were finished offline, and tells open lists and the user about the result. */
import { Injectable, inject } from '@angular/core';
import type { EntityBase } from '@contract/wire';
import type { ProgressEmitter } from '@core/data/broker-options';
import type { Mission } from '@models/mission.model';
import { UtilsService } from '@shell/utils/utils.service';
import { END_OF, MissionOutcome } from '../mission-outcome';
import { MissionSubmissions, type Replayed } from './mission-submissions.service';

/**
 * Replays the waiting missions through MissionSubmissions and passes each kind of result on: sent
 * ones to open lists, refused ones to the user, a failure to the caller.
 */
@Injectable({ providedIn: 'root' })
export class WaitingFlows {
  private readonly submissions = inject(MissionSubmissions);
  private readonly utils = inject(UtilsService);
  private readonly outcome = inject(MissionOutcome);

  async sendWaitingMissions(progress?: ProgressEmitter): Promise<void> {
    const { sent, refused, failure } = await this.submissions.syncPending(progress);
    // Comes before the throw below, so missions that got through before a failure still reach the
    // open lists.
    for (const each of sent) this.announce(each);
    // Not awaited, so a failure is thrown without waiting for this. The second argument counts all
    // missions that got an answer: 2 refused and 3 sent give 5.
    if (refused.length) void this.outcome.showRefused(refused, refused.length + sent.length);
    if (failure) throw failure as Error;
  }

  private announce({ kind, mission, keptId }: Replayed['sent'][number]): void {
    const { serviceCreated$, serviceFinished$, workflowUpdated$ } = this.utils;
    const record = mission as Mission & EntityBase;
    if (kind === 'request') {
      // The finished event carries keptId as its _id, the created event the record's own.
      serviceFinished$.emit({ ...record, _id: keptId });
      serviceCreated$.emit(record);
      return;
    }
    if (kind === 'move') workflowUpdated$.emit(record);
    // A move announces an end only if it left the mission finished. The other kinds that get here
    // do so whatever the status.
    if (kind !== 'move' || mission.status === 'finished')
      this.outcome.announceEnd(mission, kind === 'move' ? 'finished' : END_OF[kind]);
  }
}
