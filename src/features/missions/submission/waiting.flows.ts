/** Sends missions that were finished offline, and tells open pages and the user about the result. */
import { Injectable, inject } from '@angular/core';
import type { ProgressEmitter } from '@core/data/broker-options';
import { UtilsService } from '@shell/utils/utils.service';
import { MissionOutcome } from '../mission-outcome';
import { MissionSubmissions } from './mission-submissions.service';

@Injectable({ providedIn: 'root' })
export class WaitingFlows {
  private readonly submissions = inject(MissionSubmissions);
  private readonly utils = inject(UtilsService);
  private readonly outcome = inject(MissionOutcome);

  async sendWaitingMissions(progress?: ProgressEmitter): Promise<void> {
    const { sent, refused, failure } = await this.submissions.syncPending(progress);
    for (const { kind, mission } of sent)
      if (kind !== 'request' && (kind !== 'move' || mission.status === 'finished')) this.utils.missionFinished$.emit(mission);
    if (refused.length) void this.outcome.showRefused(refused, refused.length + sent.length);
    if (failure) throw failure as Error;
  }
}
