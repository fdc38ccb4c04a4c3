/** Live videos: who may watch which one, which of them are stories, and how people are notified. */
import { Injectable, inject, signal } from '@angular/core';
import { BROADCAST_CHANNEL, type LiveVideoDetail } from '@contract/live';
import type { ParamsOf, ProcedureName } from '@contract/procedures';
import type { PipelineStage } from '@contract/wire';
import { BrokerService } from '@core/data/broker.service';
import { ProceduresService } from '@core/data/procedures.service';
import { settings } from '@core/platform/settings';
import { SessionService } from '@core/session/session.service';
import { newObjectId } from '@helpers/ids';
import { userDisplayName } from '@helpers/text';
import type { Broadcast } from '@models/broadcast.model';
import type { Filters } from '@models';
import { is } from '@models/filters';
import { personFields } from '@models/shared/relations';
import { firstValueFrom } from 'rxjs';
import { ConfigService } from '../config.service';
import { LogService } from '../log.service';
import { PushService } from '../push.service';
import { TranslateService } from '../translate.service';
import type { LivePlace } from './live-connection';

export interface BroadcastPage {
  data?: Broadcast[];
  count?: number;
}

const STORIES = 9;
const HOUR = 60 * 60_000;

@Injectable({ providedIn: 'root' })
export class BroadcastsService {
  /** True while the user films and others can watch. */
  readonly isOnAir = signal(false);
  private readonly broker = inject(BrokerService);
  private readonly procedures = inject(ProceduresService);
  private readonly session = inject(SessionService);
  private readonly config = inject(ConfigService);
  private readonly push = inject(PushService);
  private readonly translate = inject(TranslateService);
  private readonly log = inject(LogService);

  createBroadcastChannelId = (): string => BROADCAST_CHANNEL + newObjectId();

  /** The address and the token with which this client films and watches. */
  getPlace(): LivePlace {
    return { serverUrl: this.config.serverUrl, token: this.session.token, iceServers: settings.iceServers };
  }

  /** The address of the page that films on a desktop. */
  getIframeKey = (): Promise<string> => this.call('getIframeKey', {});

  getBroadcastDetailById = (liveVideoId: string): Promise<LiveVideoDetail | null> =>
    this.call('getBroadcastDetailById', { liveVideoId });
  getBroadcastDownloadLink = (id: string): Promise<string> => this.call('getBroadcastDownloadLink', { id });
  patchBroadcastsExternal = (channelId: string, liveVideoId: string, id: string): Promise<boolean> =>
    this.call('patchBroadcastsExternal', { channelId, liveVideoId, id });

  async getBroadcastDetail({ _id }: Pick<Broadcast, '_id'>): Promise<LiveVideoDetail | undefined> {
    return (await this.call('getBroadcastsDetailByIds', { ids: [_id] })).results[0];
  }

  markAsWatch(id: string): void {
    this.call('markAsWatch', { id }).catch((error: unknown) =>
      this.log.error('Nobody knows who has watched a broadcast.', error),
    );
  }

  // Stories

  getBroadcastFilters = (): Filters => [[is('expiryDate', 'gte', new Date().toISOString())]];

  /** The latest video of each person who has filmed recently. */
  async getBroadcastList(): Promise<Broadcast[]> {
    const user = Object.fromEntries(personFields.map((name) => [name, `$user.${name}`]));
    const aggregateOptions: PipelineStage[] = [
      { $sort: { date: -1 } },
      { $group: { _id: '$userRef', broadcast: { $first: '$$ROOT' } } },
      { $replaceRoot: { newRoot: '$broadcast' } },
      { $sort: { date: -1 } },
      { $limit: STORIES },
      { $lookup: { from: 'user', localField: 'userRef', foreignField: '_id', as: 'user' } },
      { $unwind: '$user' },
      { $replaceRoot: { newRoot: { $mergeObjects: ['$$ROOT', { user }] } } },
    ];
    const query = {
      collectionName: 'broadcasts',
      filters: this.getBroadcastFilters(),
      aggregateOptions,
      includeCount: false as const,
    };
    const found = await firstValueFrom(this.broker.aggregateQuery<Broadcast>(query));
    const { data } = await this.addDetails({ data: found });
    // A video that has just been saved has no picture yet.
    return data.filter(({ bambuserPayload }) => bambuserPayload);
  }

  /** For lists: adds whether each video is live, and its picture. */
  readonly addDetails = async (page: BroadcastPage): Promise<BroadcastPage & { data: Broadcast[] }> => {
    const data = page.data ?? [];
    const ids = data.flatMap(({ _id, bambuserPayload }) => (bambuserPayload ? [] : _id));
    const details = await this.getDetails(ids);
    return { ...page, data: data.map((row) => ({ ...row, bambuserPayload: row.bambuserPayload ?? details.get(row._id) })) };
  };

  /** The details by the id of the video. A video without details is shown as a recording. */
  async getDetails(ids: string[]): Promise<Map<string, LiveVideoDetail>> {
    if (!ids.length) return new Map();
    const { results } = await this.call('getBroadcastsDetailByIds', { ids });
    return new Map(results.flatMap((detail) => ids.filter((id) => detail.title.includes(`#${id}`)).map((id) => [id, detail])));
  }

  /** Until when a video that has just begun is shown as a story. */
  firstExpiry = (): Date => new Date(Date.now() + HOUR);

  /** Shows the video as a story for one day. */
  setBroadcastExpiryDate({ _id }: Broadcast): Promise<Broadcast> {
    const change = { _id, expiryDate: new Date(Date.now() + 24 * HOUR) };
    return firstValueFrom(this.broker.patch('broadcasts', change));
  }

  /** Notifies the groups of a video that it has begun. Callers don't wait for it. */
  notify({ _id, _tenantRef, group, disableNotifications }: Broadcast): void {
    const { user, userId } = this.session;
    if (disableNotifications || !group?.length) return;
    const sent = this.push.notifyGroups(group, {
      mode: 'notification',
      title: this.translate.get('BROADCAST') as string,
      _tenantRef,
      excludeSenderFromRecipients: true,
      body: this.translate.get('BROADCASTSTARTEDBY', { user: userDisplayName(user) }) as string,
      data: { entityId: _id, entityType: 'Broadcast', sender_photo: user?.['imageData'] ?? null, ignoreIds: [userId] },
      pendingBadgePath: 'pendingBadges.activity',
      notificationOptions: { ios_badgeType: 'Increase', ios_badgeCount: 1 },
    });
    sent.subscribe({ error: (error: unknown) => this.log.error('Nobody is told of a broadcast.', error) });
  }

  private call<Name extends ProcedureName>(name: Name, params: ParamsOf<Name>) {
    return firstValueFrom(this.procedures.call(name, params));
  }
}
