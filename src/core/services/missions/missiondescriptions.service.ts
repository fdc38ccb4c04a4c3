import { Injectable, inject } from '@angular/core';
import type { CampaignStats, MissionGenerateRequest } from '@contract/campaign.procedures';
import type { NotificationAnswer } from '@contract/notifications';
import type { ProgressEmitter } from '@core/data/broker-options';
import { BrokerService } from '@core/data/broker.service';
import { ProceduresService } from '@core/data/procedures.service';
import type { MissionDescription } from '@models/mission-description.model';
import type { Notification } from '@models/notification.model';
import type { User } from '@models/user.model';
import { type Observable, firstValueFrom, map } from 'rxjs';

const SLICE = 100;
/** So many earlier reminders are shown beside a new one. */
const MOST_REMINDERS = 20;

/** Works on whole campaigns: creates their missions, sends reminders and the like. */
@Injectable({ providedIn: 'root' })
export class MissionDescriptionsService {
  private readonly broker = inject(BrokerService);
  private readonly procedures = inject(ProceduresService);

  pause = (ids: string[], progress?: ProgressEmitter) => this.inSlices('campaignPause', ids, progress);
  resume = (ids: string[], progress?: ProgressEmitter) => this.inSlices('campaignResume', ids, progress);

  pauseMissions = (ids: string[], progress?: ProgressEmitter) => this.inSlices('missionPause', ids, progress);
  resumeMissions = (ids: string[], progress?: ProgressEmitter) => this.inSlices('missionResume', ids, progress);

  getStats(
    ids: string[],
    dates?: { startDate?: string; endDate?: string },
  ): Observable<{ _id: string; campaignStats: CampaignStats }[]> {
    return this.procedures.call('getCampaignStats', { ids, ...dates });
  }

  /** Creates the missions of a campaign. The server reports its progress on the channel. */
  generate(request: MissionGenerateRequest): Observable<{ total: number }> {
    return this.procedures.call('generateMissions', request);
  }

  /** Creates the missions of several campaigns, one after another. The server finishes even if the client is closed. */
  generateMany(requests: Omit<MissionGenerateRequest, 'channel'>[], channel: string): Observable<{ total: number }> {
    return this.procedures.call('generateCampaigns', { requests, channel });
  }

  getReminderUserIds(descriptionRef: string): Observable<string[]> {
    return this.procedures.call('getMissionReminderUserIds', { descriptionRef });
  }

  /** When people were reminded of a campaign, and by whom: the latest first. */
  getLastNotifications(entityId: string): Observable<{ date: Date | string; sender?: User }[]> {
    const filters = [[{ field: 'data.entityId', operator: { _id: 'eq' }, value: entityId }]];
    const sorts = [{ colId: '_ect', sort: 'desc' as const }];
    return this.broker
      .getAll<Notification>({ collectionName: 'notifications', filters, sorts, limit: MOST_REMINDERS, noCount: true })
      .pipe(map((sent) => sent.map(({ _ect = '', sender }) => ({ date: _ect, sender }))));
  }

  remind({ _id, type }: MissionDescription, mode: string, comment?: string): Observable<NotificationAnswer> {
    const notificationOptions = {
      tab: type,
      entityId: _id,
      pendingBadgePath: 'pendingBadges.activity',
      notificationOptions: { ios_badgeType: 'Increase', ios_badgeCount: 1 },
      data: { entityType: 'missiondescriptions', entityId: _id },
    };
    return this.procedures.call('sendMissionReminders', {
      descriptionRef: _id,
      mode,
      comment,
      type: 'manual',
      notificationOptions,
    });
  }

  private async inSlices(
    name: 'campaignPause' | 'campaignResume' | 'missionPause' | 'missionResume',
    ids: string[],
    progress?: ProgressEmitter,
  ): Promise<void> {
    for (let start = 0; start < ids.length; start += SLICE) {
      await firstValueFrom(this.procedures.call(name, { ids: ids.slice(start, start + SLICE) }));
      progress?.emit(Math.min(100, (100 * (start + SLICE)) / ids.length));
    }
  }
}
