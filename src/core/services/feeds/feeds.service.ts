/** Posts of the news that tell of events, who is invited to these, and reminders of either. */
import { Injectable, inject } from '@angular/core';
import type { NotifiedType } from '@contract/notifications';
import type { AnyRecord } from '@contract/wire';
import { BrokerService } from '@core/data/broker.service';
import { AuthenticationService } from '@core/session/authentication.service';
import { SessionService } from '@core/session/session.service';
import type { DateInput } from '@design-system/foundation/helpers/dates';
import { markupToText } from '@design-system/foundation/helpers/markup';
import type { CalendarEvent } from '@models/calendar-event.model';
import type { Feed } from '@models/feed.model';
import { firstValueFrom } from 'rxjs';
import { PushService } from '../push.service';
import { TranslateService } from '../translate.service';

export type EventPost = Partial<Feed> & { event?: CalendarEvent };

export interface ReadReminder {
  userIds: readonly string[];
  content: string;
  entity: AnyRecord;
  entityType: NotifiedType;
  additionalTypes?: string[];
  /** The key of a text. */
  notificationTitle?: string;
}

/** Phones show no more. */
const LONGEST = 100;

@Injectable({ providedIn: 'root' })
export class FeedsService {
  private readonly broker = inject(BrokerService);
  private readonly authentication = inject(AuthenticationService);
  private readonly session = inject(SessionService);
  private readonly push = inject(PushService);
  private readonly translate = inject(TranslateService);

  getEventById(id: string): Promise<CalendarEvent | null> {
    return firstValueFrom(this.broker.getById<CalendarEvent>('calendarEvents', id));
  }

  /** The post that tells of the event, else what it would be. */
  async getFeedByEvent(event: CalendarEvent): Promise<EventPost> {
    const filters = [[{ field: 'eventRef', operator: { _id: 'eq' }, value: event._id }]];
    const found = event._id
      ? await firstValueFrom(this.broker.getAll<Feed>({ collectionName: 'feeds', filters, limit: 1 }))
      : undefined;
    return { ...(found?.data[0] ?? this.convertEventIntoFeed(event)), event };
  }

  convertEventIntoFeed(event: CalendarEvent, startDate?: DateInput | null): EventPost {
    const { _id, title, description, creator, creatorRef, group, disableNotifications, disableLikes, disableComments } = event;
    const now = new Date();
    return {
      ...{ date: now, startDate: (startDate as Date | undefined) ?? now, validated: true, language: 'all' },
      ...{ event, eventRef: _id, user: creator, userRef: creatorRef, userLanguage: this.translate.getCurrentLanguage() },
      ...{ title, description: description || title, group, disableNotifications, disableLikes, disableComments },
    };
  }

  /** The invited of a private event, or everybody in the groups of a public one. */
  async getInvited({ eventType, group, usersRef }: CalendarEvent): Promise<string[]> {
    if ((eventType as string) === 'private') return usersRef ?? [];
    if (!group?.length) return [];
    return (await firstValueFrom(this.authentication.getAllDescendantUserIds(false, group))) ?? [];
  }

  async sendFeedReadReminder(reminder: ReadReminder): Promise<void> {
    const { userIds, content, entity, entityType, additionalTypes, notificationTitle = 'REMINDER' } = reminder;
    const notification = {
      title: this.translate.get(notificationTitle),
      body: markupToText(content).slice(0, LONGEST),
      data: { entityId: entity._id, entityType, additionalTypes, sender_photo: this.session.user?.['imageData'] },
      pendingBadgePath: 'pendingBadges.activity',
    };
    await firstValueFrom(this.push.notifyUsersById([...userIds], notification));
  }
}
