/** Shows notifications that arrive while the client is open as toasts, and opens what a tapped notification is about. */
import { Injectable, inject } from '@angular/core';
import type { EntityBase } from '@contract/wire';
import { ActivityService } from '@core/services/activity.service';
import { CalendarsService } from '@core/services/calendars.service';
import { CoreConfigService } from '@core/services/core-config.service';
import { LogService } from '@core/services/log.service';
import { NetworkService } from '@core/services/network.service';
import type { NotificationData, ReceivedNotification } from '@core/services/push-transport';
import { TenantTexts } from '@core/services/tenant-texts';
import { TranslateService } from '@core/services/translate.service';
import { SessionService } from '@core/session/session.service';
import { DialogService } from '@core/ui/dialog.service';
import { labelled } from '@helpers/format';
import { notificationIcon } from '@helpers/notification-icon';
import { translateStoredText } from '@helpers/text';
import { words } from '@helpers/words';
import type { TextParams } from '@helpers/texts';
import { firstValueFrom } from 'rxjs';
import { UtilsService } from '../utils/utils.service';

export interface InAppNotificationData extends NotificationData {
  entityType?: string;
  entityId?: string;
  type?: string;
  isGroup?: boolean;
  body?: string;
  /** The key of a text that replaces `body`. */
  customMessage?: string;
  customParams?: TextParams;
  /** The text contains mentions and other markup. */
  replaceContent?: boolean;
  maxLength?: number;
  sender_photo?: string;
  iconName?: string;
  customIcon?: string;
  customCssClass?: string;
  rightMediaSrc?: string;
  /** Further types of the notification: "reminder", or another collection that it is about. */
  additionalTypes?: string[];
  /** Ids of users who get no toast, such as the sender. */
  ignoreIds?: string[];
}

/** Types of records that a tapped notification opens. */
// prettier-ignore
const OPENED = [
  'channels', 'chats', 'feed', 'feeds', 'feedscomments', 'news', 'photos', 'question', 'questions', 'wiki', 'wikis', 'plans', 'courses', 'calendarevents', 'waitlist', 'battles',
  'broadcast', 'kanban', 'campaigns', 'courseeditor',
];
const OPENED_ON_PHONE = ['campaign', 'missiondescriptions', 'memo', 'memos', 'mission', 'missions'];
const CHAT_TYPES = ['chat', 'videocall'];
const WORDS = ['text', 'texturlpreview'];
const TOAST_MS = 10_000;

@Injectable({ providedIn: 'root' })
export class NotificationFlows {
  private readonly log = inject(LogService);
  private readonly utils = inject(UtilsService);
  private readonly session = inject(SessionService);
  private readonly coreConfig = inject(CoreConfigService);
  private readonly network = inject(NetworkService);
  private readonly activity = inject(ActivityService);
  private readonly translate = inject(TranslateService);
  private readonly texts = inject(TenantTexts);
  private readonly dialog = inject(DialogService);
  private readonly calendars = inject(CalendarsService);

  async processNotification(event: ReceivedNotification): Promise<void> {
    const data = readNotification(event);
    if (!data) return;
    // The menu shows the course manager from its next drawing on.
    if (data.entityType === 'courseeditor') this.session.hasSharedCourses = true;
    if (event.type === 'opened') await this.onNotificationRedirection(data);
    else if (!CHAT_TYPES.includes(String(data.type))) await this.showInAppToast(data);
  }

  async showInAppToast(data: InAppNotificationData): Promise<void> {
    const { userId } = this.session;
    const { entityId, body, customMessage, maxLength, rightMediaSrc, sender_photo: image } = data;
    const isOfChat = data.entityType === 'chats' || data.entityType === 'channels';
    const isOnScreen = isOfChat
      ? this.utils.chatToastVisibleFunction?.(entityId)
      : !!entityId && entityId === this.utils.watchedBroadcastId;
    if ((userId && data.ignoreIds?.includes(userId)) || isOnScreen || !(body || customMessage)) return;
    await this.texts.know(data);
    // The name for a post without words is a text of the client.
    const said = customMessage ? translateStoredText(this.translate.polyglot(customMessage, data.customParams)) : String(body);
    // Chat messages do not name their sender, and what an author writes about a campaign may not name the campaign. What has
    // become of somebody's post stands in the title alone.
    const title = String(data['title'] ?? '');
    const lacksTitle =
      data.entityType === 'chats'
        ? WORDS.includes(String(data.type))
        : (data.entityType === 'missiondescriptions' || (data.entityType === 'feeds' && !customMessage)) && !said.includes(title);
    const text = lacksTitle ? labelled(title, said) : said;
    const toast = await this.dialog.createToast({
      message: data.replaceContent ? words(text) : text,
      duration: TOAST_MS,
      closable: this.wayTo(data) !== undefined,
      ...(rightMediaSrc && { rightMediaSrc, showCloseButton: false }),
      ...(maxLength && { maxLength }),
      ...(data.customCssClass && { cssClass: data.customCssClass }),
      ...(image ? { image } : { icon: data.customIcon || data.iconName || notificationIcon(data.entityType) }),
    });
    // When the user opens the chat himself, the toast disappears.
    const opened = this.utils.channelSelected$.subscribe(({ item }) => {
      if (isOfChat && entityId && [item._id, item.channel].includes(entityId)) void toast.dismiss();
    });
    const outcome = await toast.onDidDismiss();
    opened.unsubscribe();
    if (outcome.data) await this.onNotificationRedirection(data);
  }

  async onNotificationRedirection(data: InAppNotificationData): Promise<void> {
    await this.wayTo(data)?.();
  }

  /** Opens the record that a notification of the inbox is about. On the web dialogs open in `host`. */
  async showNotificationDetail(notification: EntityBase, host?: Element | null): Promise<void> {
    const data = (notification['data'] ?? {}) as InAppNotificationData;
    if (!this.network.isOffline()) {
      const failed = (error: unknown): void => this.log.error('A notification is not marked as seen.', error);
      await firstValueFrom(this.activity.viewNotification(notification)).catch(failed);
    }
    this.utils.notificationUpdated$.emit(notification);
    // Notifications of the system are stored as keys of texts.
    const params = (notification['params'] as TextParams | undefined) ?? data.customParams;
    const read = (text: unknown): string => translateStoredText(String(text ?? ''), params);
    const told = { ...notification, title: read(notification['title']), body: read(notification['body']) };
    const { entityType, entityId } = data;
    if (entityType?.toLowerCase() === 'calendarevents' && entityId && data.additionalTypes?.includes('reminder')) {
      const open = () => this.utils.showEntityDetailById(entityType, entityId, data, host);
      const form = this.calendars.getViewEventFormOptions(told, open, this.coreConfig.isWeb());
      await this.utils.showFormDynamic({ ...form, ...(host && { host }) });
      return;
    }
    // A record that has no page of its own can't be opened: then the text of the notification is shown.
    if (entityType && entityId && this.utils.openerOf(entityType)?.openById) {
      await this.utils.showEntityDetailById(entityType, entityId, data, host);
      return;
    }
    // A reminder of several courses names none of them.
    if (!entityId && ['courses', 'plans'].includes(entityType ?? '')) {
      this.utils.goTo$.emit({ path: 'courses', queryParams: { activeTab: 'ongoing' } });
      return;
    }
    const { pendingBadgePath, senderRef } = notification;
    if (pendingBadgePath === 'pendingBadges._communicate' && senderRef && this.utils.getPermissions().canChat) {
      await this.utils.showChatById(String(senderRef), host);
      return;
    }
    const options = { collectionName: 'notifications', title: told.title, readonly: true };
    await this.utils.showFormDynamic({ data: told, options, ...(host && { host }) });
  }

  /** What a tap on the notification opens; undefined for records that the desktop opens only from the inbox. */
  private wayTo(data: InAppNotificationData): (() => unknown) | undefined {
    const { entityType = '', entityId } = data;
    if (!entityId) return () => this.showList(data);
    const kind = entityType.toLowerCase();
    const isOpened = OPENED.includes(kind) || (this.coreConfig.isMobileLayout() && OPENED_ON_PHONE.includes(kind));
    return isOpened && this.utils.openerOf(kind)?.openById
      ? () => this.utils.showEntityDetailById(entityType, entityId, data)
      : undefined;
  }

  private showList({ type, isGroup }: InAppNotificationData): void {
    this.utils.goTo$.emit(
      type === 'chat'
        ? { path: 'chats', queryParams: { activeTab: isGroup ? 'team' : 'direct' } }
        : { path: 'activity', queryParams: { activeTab: 'notification' } },
    );
  }
}

/** The facts of a notification, whose form depends on the version of the sender. Undefined when there is nothing to show. */
export function readNotification({ notification }: ReceivedNotification): InAppNotificationData | undefined {
  const payload = (notification?.data ?? notification?.payload?.additionalData) as InAppNotificationData | undefined;
  if (!payload) return undefined;
  const nested = payload['additionalData'] ?? (payload['body'] as NotificationData | undefined)?.['additionalData'];
  const data = payload.entityType ? payload : ((nested ?? { entityType: 'activity' }) as InAppNotificationData);
  if (payload['contentAvailable'] === true && !data.customMessage) return undefined;
  const { tab, entityId } = payload;
  if (payload.entityType || !tab || !entityId) return data;
  return { ...data, entityType: tab === 'mission' ? 'missiondescriptions' : String(tab), entityId };
}
