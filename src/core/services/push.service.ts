/** Notifications: registers this device for those to its user, and sends them to others. */
import { Injectable, inject } from '@angular/core';
import type { NotificationAnswer, PushNotification } from '@contract/notifications';
import { serviceRoutes } from '@contract/routes';
import { ProceduresService } from '@core/data/procedures.service';
import { RequestService } from '@core/data/request.service';
import { Persist } from '@core/platform/persist';
import type { SessionUser } from '@core/session/session-state';
import { type Observable, Subject, type Subscription } from 'rxjs';
import { ConfigService } from './config.service';
import { CoreConfigService } from './core-config.service';
import { LogService } from './log.service';
import { PushTransport, type ReceivedNotification } from './push-transport';
import { RealtimeService } from './realtime.service';

export type { NotificationData, ReceivedNotification } from './push-transport';

/**
 * A text that others read: a key between "%" signs, which the backend translates for each of them, or somebody's own words. The compiler
 * refuses what `TranslateService.get` answers, as that is in the sender's language; the few notifications that are meant so have `as string`.
 */
export type ToldText = string & { said?: never };

/** A notification. "allnotification" is an older name for the mode "all". */
export type Notice = Omit<PushNotification, 'mode' | 'userQuery' | 'title' | 'body'> & {
  title?: ToldText;
  body?: ToldText;
  mode?: PushNotification['mode'] | 'allnotification';
  /** The tenant of the record that the notification is about. The backend ignores it and takes the sender's. */
  _tenantRef?: string;
  userQuery?: PushNotification['userQuery'] & { limit?: number; field?: string };
};
type Answer = Observable<NotificationAnswer>;

const BADGE_OPTIONS = { ios_badgeType: 'Increase', ios_badgeCount: 1 };

@Injectable({ providedIn: 'root' })
export class PushService {
  readonly oneSignalPlayerIdChange$ = new Subject<string>();
  readonly notificationReceived$ = new Subject<ReceivedNotification>();
  /** Fields of the user that are told to the push service. */
  readonly tags = ['language', 'role', 'locationRef', 'isTeam'];

  private readonly rq = inject(RequestService);
  private readonly procedures = inject(ProceduresService);
  private readonly config = inject(ConfigService);
  private readonly coreConfig = inject(CoreConfigService);
  private readonly realtime = inject(RealtimeService);
  private readonly transport = inject(PushTransport);
  private readonly log = inject(LogService);
  private registered = false;
  /**
   * The id under which this device is stored in the user's record. It is kept, as the user may log out after a reload before
   * the device has registered again.
   */
  @Persist('push.registeredId', false, undefined, true) private playerId!: string | null;
  private listening?: Subscription;

  /** Registers the device, once for each login. It never fails, and answers the user with the ids of this device. */
  async registerOneSignal<User extends SessionUser>(user: User): Promise<User> {
    const isSwitchedOff = this.coreConfig.isLocalhost() && !this.coreConfig.isNativeMobile();
    if (this.registered || isSwitchedOff) return user;
    this.registered = true;
    this.listening = this.transport.notifications$.subscribe(this.notificationReceived$);
    try {
      const { playerId, pushToken } = await this.transport.start(user._id);
      if (!this.config.isTenantLimitData3rdParty(user)) this.transport.sendTags(this.tagsOf(user));
      if (playerId) await this.takeIds(user, playerId, pushToken);
    } catch (error) {
      this.log.forceLog('This device is not registered for notifications.', error);
    }
    return user;
  }

  /** Removes this device from the user's record. Answers the change to be saved: he may use other devices since the record was read. */
  unregisterOneSignal(user: SessionUser): { $pullAll: Record<string, unknown[]> } {
    this.transport.stop();
    this.listening?.unsubscribe();
    const { playerId } = this;
    const known = (user['oneSignalAppIds'] ?? {}) as Record<string, string[]>;
    const without = (ids: unknown): string[] => ((ids ?? []) as string[]).filter((id) => id !== playerId);
    user['oneSignalId'] = without(user['oneSignalId']);
    user['oneSignalAppIds'] = { ...known, [this.appKey]: without(known[this.appKey]) };
    this.playerId = null;
    this.registered = false;
    return { $pullAll: { oneSignalId: [playerId], [`oneSignalAppIds.${this.appKey}`]: [playerId] } };
  }

  /** Sends a notification: with `targeted` to `userIds`, otherwise to the users whom its `userQuery` finds. */
  notify(notification: Notice, targeted = false, userIds?: string[] | null, params?: object): Answer {
    const { scheduledDate, userQuery, mode, notificationOptions, ...content } = notification;
    const { limit: _limit, field: _field, ...query } = userQuery ?? {};
    const sent = {
      ...content,
      ...(mode && { mode: mode === 'allnotification' ? 'all' : mode }),
      ...(scheduledDate && { scheduledDate: new Date(scheduledDate) }),
      ...(userQuery && { userQuery: query }),
      notificationOptions: { ...BADGE_OPTIONS, ...notificationOptions },
    };
    return targeted
      ? this.rq.post({
          url: this.config.serverUrl + serviceRoutes.sendTargetedNotification.path,
          body: { userIds, notification: sent, params },
        })
      : this.procedures.call('sendNotification', { notification: sent, params });
  }

  notifyUsersById(userIds: string[], notification: Notice, params?: object): Answer {
    return this.notify(notification, true, userIds, params);
  }

  notifyUserById(userId: string, notification: Notice): Answer {
    return this.notifyUsersById([userId], notification);
  }

  notifyGroups(groups: string[], notification: Notice, params?: object): Answer {
    const ids = { inq: groups };
    // "groups" may also contain ids of roles and people.
    const userQuery = { where: { or: [{ '_acl.groups.r': ids }, { aclRoleRef: ids }, { _id: ids }] } };
    return this.notify({ ...notification, userQuery }, false, null, params);
  }

  /** Sends a message to the open clients of several users, without a notification. */
  sendMessageByUserIds(userIds: string[], message: unknown): void {
    this.realtime.publish(
      userIds.map((userId) => `notification_chat_${userId}`),
      message,
    );
  }

  /** Adds this device to a record of the user that may have been read before it was registered. */
  addDevice(user: SessionUser): void {
    const { playerId } = this;
    if (!playerId) return;
    const known = (user['oneSignalAppIds'] ?? {}) as Record<string, string[]>;
    const withThis = (ids: unknown): string[] => [...new Set([...((ids ?? []) as string[]), playerId])];
    user['oneSignalId'] = withThis(user['oneSignalId']);
    user['oneSignalAppIds'] = { ...known, [this.appKey]: withThis(known[this.appKey]) };
  }

  private async takeIds(user: SessionUser, playerId: string, pushToken?: string): Promise<void> {
    this.playerId = playerId;
    this.addDevice(user);
    if (this.coreConfig.isNativeMobile()) {
      if (user.email) await this.transport.sendHashedEmail(user.email);
      if (pushToken) user['pushToken'] = pushToken;
    }
    this.oneSignalPlayerIdChange$.next(playerId);
  }

  private tagsOf(user: SessionUser): Record<string, string> {
    return Object.fromEntries(this.tags.flatMap((name) => (user[name] == null ? [] : [[name, String(user[name])]])));
  }

  private get appKey(): string {
    return this.coreConfig.getAppId().replaceAll('.', '_');
  }
}
