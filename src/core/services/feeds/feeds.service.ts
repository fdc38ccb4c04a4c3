/** Posts: which of them a user sees, how many wait for him, posts about events, and who is invited to those. */
import { Injectable, inject } from '@angular/core';
import type { NotifiedType } from '@contract/notifications';
import type { AnyRecord } from '@contract/wire';
import { BrokerService } from '@core/data/broker.service';
import { AuthenticationService } from '@core/session/authentication.service';
import { SessionService } from '@core/session/session.service';
import type { DateInput } from '@helpers/dates';
import { FormFieldType } from '@helpers/field-types';
import { translateStoredText } from '@helpers/text';
import type { CalendarEvent } from '@models/calendar-event.model';
import type { Feed } from '@models/feed.model';
import type { Filters, FormField } from '@models';
import { is } from '@models/filters';
import { type Observable, firstValueFrom, map } from 'rxjs';
import { PushService } from '../push.service';
import { NetworkService } from '../network.service';
import { TranslateService } from '../translate.service';
import { FeedDecoration } from './feed-decoration';
import {
  type FeedFilterOptions,
  type Reader,
  feedFilters,
  pendingFilters,
  readSubQuery,
  scheduledCondition,
  scheduledFilters,
  unreadFilters,
} from './feed-filters';

export type EventPost = Partial<Feed> & { event?: CalendarEvent };

export interface ReadReminder {
  userIds: readonly string[];
  content: string;
  entity: AnyRecord;
  entityType: NotifiedType;
  additionalTypes?: string[];
  /** The key of a text. */
  notificationTitle?: string;
  sendingId: string;
}

/** How many posts were found, and how many of them are featured. */
export interface PostCountSummary {
  count: number;
  sticky: { count: number };
}
export interface FeedPersonalStats {
  unread: PostCountSummary;
  scheduled: PostCountSummary;
  /** Missing for users who may not release posts. */
  unvalidate?: PostCountSummary;
}

/** A group, and how many posts it has. */
export interface GroupCount {
  _id: string;
  total: number;
  title?: string;
  icon?: { _downloadURL?: string };
}
const TOP_GROUPS = 10;

/** The longest text, in characters, that is shown of a notification while it is closed. */
const LONGEST = 100;

@Injectable({ providedIn: 'root' })
export class FeedsService {
  private readonly broker = inject(BrokerService);
  private readonly authentication = inject(AuthenticationService);
  private readonly session = inject(SessionService);
  private readonly push = inject(PushService);
  private readonly translate = inject(TranslateService);
  private readonly network = inject(NetworkService);
  private readonly decoration = inject(FeedDecoration);

  // Filters

  getFeedFilters = (options: FeedFilterOptions = {}): Filters => feedFilters(options, this.reader);
  getUnreadFilters = (options: FeedFilterOptions = {}): Filters => unreadFilters(options, this.reader);
  getScheduledFilters = (options: FeedFilterOptions = {}): Filters => scheduledFilters(options, this.reader);
  getFeedToValidateFilters = (): Filters => pendingFilters(this.reader);
  getSchedulePostTypeCondition = scheduledCondition;
  /** Leaves posts out of a list that the user has read. */
  getUnreadSubQuery = () => readSubQuery(this.session.userId);

  private get reader(): Reader {
    return { userId: this.session.userId, language: this.translate.getCurrentLanguage() };
  }

  getFeedAdvancedFiltersFields(): FormField[] {
    const media = (name: string, more: Partial<FormField>): FormField =>
      ({ name, filterable: true, type: 'ref', ...more }) as FormField;
    const where = { action: 'like', entityName: 'feeds', userRef: this.session.userId };
    return [
      {
        name: 'validated',
        type: FormFieldType.toggle,
        sortable: false,
        filterable: this.authentication.getPermissions().canCreateFeedNoValidation,
      },
      media('documentsRef', { title: 'DOCUMENT', multiple: true, icon: 'attachment' }),
      media('photosSrc', { title: 'PHOTOS', multiple: true }),
      media('videoSrc', { title: 'VIDEO' }),
      media('audioSrc', { title: 'AUDIO' }),
      {
        name: 'isLikedByMe',
        title: 'LIKED',
        type: FormFieldType.subquery,
        filterable: true,
        icon: 'like',
        subQuery: { collectionName: 'activity', field: '_id', values: 'entityRef', where },
      },
    ];
  }

  // Counts

  /**
   * How many of these posts have come out since that moment. It goes by `date`: the start date of a post may be that of the
   * event it is about.
   */
  async getNewPostCounts(filters: Filters, since = new Date().toISOString()): Promise<number> {
    const newer = filters.map((group) => [...group, is('date', 'gt', since)]);
    return (await firstValueFrom(this.broker.getCount({ collectionName: 'feeds', filters: newer }))).count;
  }

  /** Counts the posts that wait for the user, with one request, in the same way as the lists that he opens from the numbers. */
  async getFeedPersonalStats(withoutPending = false): Promise<FeedPersonalStats> {
    const ignoreType = true;
    const queries = [
      { filters: this.getUnreadFilters({ ignoreType }), subQuery: this.getUnreadSubQuery() },
      { filters: this.getScheduledFilters({ ignoreType }) },
      ...(withoutPending ? [] : [{ filters: this.getFeedToValidateFilters() }]),
    ].map((query) => {
      const aggregateOptions = [{ $group: { _id: { $eq: ['$sticky', true] }, count: { $sum: 1 } } }];
      return this.broker.getAggregateQuery({ collectionName: 'feeds', ...query, aggregateOptions });
    });
    const answers = await firstValueFrom(this.broker.aggregateQueries<{ _id: boolean; count: number }>(queries));
    // An answer is missing when there is no network.
    if (answers.length < queries.length) throw new Error('The posts that wait were not counted');
    const [unread, scheduled, unvalidate] = answers.map((rows) => this.handleCountPromise(rows));
    return { unread, scheduled, ...(!withoutPending && { unvalidate }) };
  }

  handleCountPromise(rows: readonly { _id: boolean; count: number }[]): PostCountSummary {
    const countOf = (isSticky: boolean): number => rows.find(({ _id }) => _id === isSticky)?.count ?? 0;
    return { count: countOf(true) + countOf(false), sticky: { count: countOf(true) } };
  }

  /** How many posts or questions each group has, the most first; with `top` only the first groups. */
  getGroupsCount(top = true, collectionName = 'feeds', filters?: Filters): Observable<GroupCount[]> {
    const aggregateOptions = [
      { $unwind: '$group' },
      { $group: { _id: '$group', total: { $sum: 1 } } },
      { $lookup: { from: 'group', localField: '_id', foreignField: '_id', as: 'found' } },
      { $sort: { total: -1, _id: 1 } },
      ...(top ? [{ $limit: TOP_GROUPS }] : []),
    ];
    const rows = this.broker.aggregateQuery<GroupCount & { found?: { title?: string; icon?: GroupCount['icon'] }[] }>({
      collectionName,
      filters,
      aggregateOptions,
      includeCount: false,
    });
    const titleOf = (group: { _id: string; title?: string } | undefined): string | undefined =>
      group && translateStoredText(group.title || group._id);
    return rows.pipe(
      map((groups) =>
        groups
          .map(({ _id, total, found }) => {
            const known = this.session.allGroups.find((group) => group._id === _id) as
              { _id: string; title?: string } | undefined;
            return {
              _id,
              total,
              title: titleOf(known ?? (found?.[0] && { _id, ...found[0] })),
              icon: [found?.[0]?.icon].flat()[0],
            };
          })
          .sort((a, b) => b.total - a.total || (a.title ?? '').localeCompare(b.title ?? '')),
      ),
    );
  }

  // For lists

  getTransformAsync = () => this.decoration.transform;
  async getTransformedFeed(post: Feed): Promise<Feed> {
    const [decorated] = await this.decoration.transform([post]);
    return decorated;
  }

  /** Whether the user may see who has read the post. */
  canAccessReadReceipt({ requireReadReceipts, userRef }: Partial<Feed>): boolean {
    return (
      requireReadReceipts === true && (userRef === this.session.userId || this.authentication.hasRoles(['admin', 'clientadmin']))
    );
  }

  /** Whether the user is asked to confirm that he has read the post, and has not done so yet. */
  canConfirmReadReceipt({ requireReadReceipts, validated, userRef, isReadByMe }: Partial<Feed>): boolean {
    const isAsked = requireReadReceipts === true && validated !== false && userRef !== this.session.userId;
    return isAsked && !isReadByMe && !this.network.isOffline();
  }

  // Events

  getEventById(id: string): Promise<CalendarEvent | null> {
    return firstValueFrom(this.broker.getById<CalendarEvent>('calendarEvents', id));
  }

  /**
   * The post about an event; when there is none, the post that would be written for it. Without `orNone` it fails when the device cannot know
   * whether there is one.
   */
  async getFeedByEvent(event: CalendarEvent, orNone = true): Promise<EventPost> {
    const filters = [[{ field: 'eventRef', operator: { _id: 'eq' }, value: event._id }]];
    const found = event._id
      ? await firstValueFrom(this.broker.getAll<Feed>({ collectionName: 'feeds', filters, limit: 1, orNone }))
      : undefined;
    return { ...(found?.data[0] ?? this.convertEventIntoFeed(event)), event };
  }

  convertEventIntoFeed(event: CalendarEvent, startDate?: DateInput | null): EventPost {
    const { _id, title, description, creator, creatorRef, group, disableNotifications, disableLikes, disableComments } = event;
    const now = new Date();
    return {
      date: now,
      startDate: (startDate as Date | undefined) ?? now,
      validated: true,
      language: 'all',
      event,
      eventRef: _id,
      user: creator,
      userRef: creatorRef,
      userLanguage: this.translate.getCurrentLanguage(),
      title,
      description: description || title,
      group,
      disableNotifications,
      disableLikes,
      disableComments,
    };
  }

  /** The ids of the people invited to a private event, or of everybody in the groups of a public one. */
  async getInvited({ eventType, group, usersRef }: CalendarEvent): Promise<string[]> {
    if ((eventType as string) === 'private') return usersRef ?? [];
    if (!group?.length) return [];
    return (await firstValueFrom(this.authentication.getAllDescendantUserIds(false, group))) ?? [];
  }

  async sendFeedReadReminder(reminder: ReadReminder): Promise<void> {
    const { userIds, content, entity, entityType, additionalTypes, notificationTitle = 'REMINDER', sendingId } = reminder;
    const notification = {
      title: `%${notificationTitle}%`,
      body: content,
      useServerTranslations: true,
      data: {
        entityId: entity._id,
        entityType,
        additionalTypes,
        maxLength: LONGEST,
        sender_photo: this.session.user?.['imageData'],
      },
      pendingBadgePath: 'pendingBadges.activity',
      sendingId,
    };
    await firstValueFrom(this.push.notifyUsersById([...userIds], notification));
  }
}
