/*
 * Passes work on campaigns and missions to named server procedures. Pausing and resuming go
 * through `inSlices`, which splits the ids, waits for each part and reports progress by an
 * emitter; these methods return promises. The others make a single call and hand its observable to
 * the caller. When missions are created, progress comes over a channel named in the request
 * instead.
 */
import { Injectable, inject } from '@angular/core';
import type { CampaignStats, MissionGenerateRequest } from '@contract/campaigns';
import type { NotificationAnswer } from '@contract/notifications';
import type { ProgressEmitter } from '@core/data/broker-options';
import { ProceduresService } from '@core/data/procedures.service';
import type { MissionDescription } from '@models/mission-description.model';
import { type Observable, firstValueFrom } from 'rxjs';

/**
 * The largest number of ids that one call to pause or resume carries.
 */
const SLICE = 100;

/** Works on whole campaigns: creates their missions, sends reminders and the like. */
@Injectable({ providedIn: 'root' })
export class MissionDescriptionsService {
  private readonly procedures = inject(ProceduresService);

  pause = (ids: string[], progress?: ProgressEmitter) => this.inSlices('campaignPause', ids, progress);
  resume = (ids: string[], progress?: ProgressEmitter) => this.inSlices('campaignResume', ids, progress);

  pauseMissions = (ids: string[], progress?: ProgressEmitter) => this.inSlices('missionPause', ids, progress);
  resumeMissions = (ids: string[], progress?: ProgressEmitter) => this.inSlices('missionResume', ids, progress);

  getStats(
    ids: string[],
    dates?: { startDate?: string; endDate?: string },
  ): Observable<{ _id: string; campaignStats: CampaignStats }[]> {
    // Without `dates` the spread adds nothing, so the request has no date members at all.
    return this.procedures.call('getCampaignStats', { ids, ...dates });
  }

  /** Creates the missions of a campaign. The server reports its progress on the channel. */
  generate(request: MissionGenerateRequest): Observable<{ total: number }> {
    return this.procedures.call('generateMissions', request);
  }

  /** Creates the missions of several campaigns, one after another. The server finishes even if the client is closed. */
  generateMany(requests: Omit<MissionGenerateRequest, 'channel'>[], channel: string): Observable<{ total: number }> {
    // The single requests have no channel of their own, since one channel serves the whole batch.
    return this.procedures.call('generateCampaigns', { requests, channel });
  }

  getReminderUserIds(descriptionRef: string): Observable<string[]> {
    return this.procedures.call('getMissionReminderUserIds', { descriptionRef });
  }

  getReminders(descriptionRef: string): Observable<{ date: Date | string; sender: string }[]> {
    return this.procedures.call('getMissionReminders', { descriptionRef });
  }

  remind({ _id, type }: MissionDescription, sendingId: string, mode: string, comment?: string): Observable<NotificationAnswer> {
    // The inner `notificationOptions` is a member of the outer one, and both levels are sent.
    // `tab` takes the type of the campaign, which is separate from the `type: 'manual'` of the
    // call below.
    const notificationOptions = {
      tab: type,
      entityId: _id,
      pendingBadgePath: 'pendingBadges.activity',
      notificationOptions: { ios_badgeType: 'Increase', ios_badgeCount: 1 },
      data: { entityType: 'missiondescriptions', entityId: _id },
    };
    return this.procedures.call('sendMissionReminders', {
      descriptionRef: _id,
      sendingId,
      mode,
      comment,
      type: 'manual',
      notificationOptions,
    });
  }

  /**
   * Sends the slices strictly in turn. If one call fails, the promise rejects and the later slices
   * are not sent, while those already answered are not undone here. An empty list resolves without
   * a call or any progress.
   */
  private async inSlices(
    name: 'campaignPause' | 'campaignResume' | 'missionPause' | 'missionResume',
    ids: string[],
    progress?: ProgressEmitter,
  ): Promise<void> {
    for (let start = 0; start < ids.length; start += SLICE) {
      await firstValueFrom(this.procedures.call(name, { ids: ids.slice(start, start + SLICE) }));
      // Progress is a percentage, reported after the slice is answered. With 250 ids it goes 40,
      // 80, 100: the last slice is counted as full and would give 120, hence the limit.
      progress?.emit(Math.min(100, (100 * (start + SLICE)) / ids.length));
    }
  }
}
