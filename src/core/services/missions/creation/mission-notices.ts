/** Notifications about missions. Callers don't wait for them, and a failure does not affect the mission. */
import { inject } from '@angular/core';
import { BrokerService } from '@core/data/broker.service';
import { LogService } from '@core/services/log.service';
import { type Notice, PushService } from '@core/services/push.service';
import { TranslateService } from '@core/services/translate.service';
import { SessionService } from '@core/session/session.service';
import { formatDate } from '@helpers/dates';
import { translateStoredText, userDisplayName } from '@helpers/text';
import type { Mission } from '@models/mission.model';
import type { Observable } from 'rxjs';

export interface MissionNotice {
  mission: Mission;
  title: string;
  /** The text, translated already unless `useServerTranslations` is set. */
  body?: string;
  scheduledDate?: Date | string;
  mode?: Notice['mode'];
  important?: boolean;
  iconName?: string;
  increaseBadge?: boolean;
  useServerTranslations?: boolean;
}
/**
 * Notices to several people have no choice of importance or icon, so buildNotification falls back
 * to false and to 'mission'.
 */
type GroupNotice = Omit<MissionNotice, 'important' | 'iconName'> & { params?: unknown };

/** Notifications that raise the number on the app's badge, as the user has to do something. */
const COUNTED = [...['MISSIONREJECTED2', 'REQUESTCREATED', 'ACTIONPLANASSIGNEDTOYOU', 'REQUESTANSWERED']];
/**
 * The keys must also be in COUNTED, because buildNotification looks there for the key of a text
 * before it looks here.
 */
const LOOKS: Record<string, { customIcon: string; customCssClass: string }> = {
  MISSIONREJECTED2: { customIcon: 'rejected', customCssClass: 'danger' },
};

/**
 * Builds notices and hands them to the push service for one user, several users or groups. The
 * services are injected in field initialisers, so a subclass has to be created within an Angular
 * injection context.
 */
export abstract class MissionNotices {
  protected readonly broker = inject(BrokerService);
  protected readonly session = inject(SessionService);
  protected readonly translate = inject(TranslateService);
  private readonly push = inject(PushService);
  protected readonly log = inject(LogService);

  /**
   * There is no increaseBadge here: whether the badge goes up depends on the text alone.
   */
  notify({ userId, ...notice }: Omit<MissionNotice, 'increaseBadge' | 'useServerTranslations'> & { userId: string }): void {
    this.sendNotification(userId, this.buildNotification(notice));
  }

  sendNotification(userId: string, notification: Notice): void {
    this.send(this.push.notifyUserById(userId, notification));
  }

  notifyByGroups({ groups, params, ...notice }: GroupNotice & { groups: string[] }): void {
    this.send(this.push.notifyGroups(groups, this.buildNotification(notice), params));
  }

  /**
   * An empty list of people sends nothing. The params go to the push service beside the notice,
   * not inside it.
   */
  notifyByUserIds({ userIds, params, ...notice }: GroupNotice & { userIds: string[] }): void {
    if (userIds.length) this.send(this.push.notifyUsersById(userIds, this.buildNotification(notice), params));
  }

  /**
   * Finds out from the finished text what kind of notice this is. A body equal to the translation
   * of MISSIONREJECTED2, for instance, gives the key MISSIONREJECTED2, hence the icon 'rejected',
   * the class 'danger' and a badge that goes up by 1.
   */
  buildNotification({ mission, title, body, iconName = 'mission', ...notice }: MissionNotice): Notice {
    const texts = body ? this.textsAbout(mission) : {};
    // The comparison works only if the caller translated the body with the same parameters as
    // textsAbout gives; another store name or date is enough to miss the key. A body left to the
    // server to translate will normally match nothing, so increaseBadge is the way to count it.
    const key = COUNTED.find((name) => body && this.translate.get(name, texts) === body);
    const isCounted = Boolean(notice.increaseBadge || key);
    return {
      mode: notice.mode || 'notification',
      title: this.translate.get(title),
      body,
      important: notice.important ?? false,
      data: { entityType: 'Mission', entityId: mission._id, iconName, ...LOOKS[key ?? ''] },
      ...(isCounted && { pendingBadgePath: 'pendingBadges.activity' }),
      notificationOptions: { ios_badgeType: isCounted ? 'Increase' : 'None', ios_badgeCount: isCounted ? 1 : 0 },
      ...(notice.scheduledDate && { scheduledDate: notice.scheduledDate }),
      ...(notice.useServerTranslations && { useServerTranslations: true }),
    };
  }

  /** The parameters that the texts about missions may use. */
  textsAbout(mission: Mission): Record<string, string> {
    // One title goes under three names, since the translated texts differ in the placeholder they
    // use.
    const title = translateStoredText(mission.title ?? '');
    return {
      mission_name: title,
      request_name: title,
      action_plan_name: title,
      // The record may lack its store; the address begins with the store's name.
      store_name: mission.location?.title || mission.address || '',
      user_fullname: mission.isService ? (mission.creatorDisplayName ?? '') : userDisplayName(this.session.user),
      date: mission.finishedDate ? formatDate(mission.finishedDate, 'L') : '',
    };
  }

  /** The text for a finished mission, with or without a store. */
  protected textOfDone(mission: Mission): string {
    // An empty store_name means that neither a store title nor an address is known, which selects
    // the text without a store.
    const texts = this.textsAbout(mission);
    return this.translate.get(texts['store_name'] ? 'MISSIONDONE' : 'MISSIONDONEANYWHERE', texts);
  }

  /**
   * Subscribes here and returns nothing, so callers cannot wait for the result. Without the error
   * handler, RxJS would report a failed notice as an unhandled error.
   */
  private send(answer: Observable<unknown>): void {
    answer.subscribe({ error: (error: unknown) => this.log.error('A notice about a mission is not sent', error) });
  }
}
