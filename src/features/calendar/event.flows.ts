/** Shows, makes, changes and announces events of the calendar. */
import { Injectable, inject } from '@angular/core';
import type { EntityBase } from '@contract/wire';
import { BrokerService } from '@core/data/broker.service';
import { orWithoutNetwork } from '@core/data/failures';
import { CalendarsService } from '@core/services/calendars.service';
import { CoreConfigService } from '@core/services/core-config.service';
import { fixEntityRefAndGroup } from '@core/services/entity-audience';
import { ANSWERS, EVENT_ANSWERS, countAnswers, silentGuests } from '@helpers/event-answers';
import { FeedPushes } from '@core/services/feeds/feed-pushes';
import { type EventPost, FeedsService } from '@core/services/feeds/feeds.service';
import { LogService } from '@core/services/log.service';
import { NetworkService } from '@core/services/network.service';
import { TranslateService } from '@core/services/translate.service';
import { AuthenticationService } from '@core/session/authentication.service';
import { SessionService } from '@core/session/session.service';
import { DialogService } from '@core/ui/dialog.service';
import { type DateInput, addToDate, formatDate, parseDate } from '@helpers/dates';
import { newObjectId } from '@helpers/ids';
import type { Filters } from '@models';
import type { CalendarEvent } from '@models/calendar-event.model';
import type { Feed } from '@models/feed.model';
import { oneOf } from '@models/filters';
import type { FormDialogAction } from '@shell/dialogs/form-dialog-options';
import { FormThenSave } from '@shell/dialogs/form-then-save';
import { UtilsService } from '@shell/utils/utils.service';
import { defer, firstValueFrom } from 'rxjs';

/** An empty list would select everybody. */
const peopleOf = (ids: readonly string[]): Filters => [[oneOf('_id', ids)]];

/**
 * The day of an event without times; null for others. If the date has not changed, the stored day stays: somebody in another time
 * zone may have chosen it.
 */
function dayIn(event: CalendarEvent, edge: 'start' | 'end', before?: CalendarEvent | null): string | null {
  if (!event.allDay) return null;
  const [chosen, known] = [event, before].map((one) => parseDate(one?.[`${edge}Date`])?.getTime());
  return (chosen === known && before?.[`${edge}Day`]) || formatDate(event[`${edge}Date`], 'YYYY-MM-DD');
}

const timeOf = ({ startDate, endDate }: CalendarEvent): string =>
  [startDate, endDate].map((date) => formatDate(date, 'L LT')).join();
const isMoved = (event: CalendarEvent, before?: CalendarEvent | null): boolean => !!before && timeOf(event) !== timeOf(before);

@Injectable({ providedIn: 'root' })
export class EventFlows {
  private readonly utils = inject(UtilsService);
  private readonly broker = inject(BrokerService);
  private readonly calendars = inject(CalendarsService);
  private readonly feeds = inject(FeedsService);
  private readonly pushes = inject(FeedPushes);
  private readonly authentication = inject(AuthenticationService);
  private readonly session = inject(SessionService);
  private readonly translate = inject(TranslateService);
  private readonly coreConfig = inject(CoreConfigService);
  private readonly dialog = inject(DialogService);
  private readonly log = inject(LogService);
  private readonly network = inject(NetworkService);
  private readonly formThenSave = inject(FormThenSave);

  /** Shows an event like the post that announces it: what it is about, who comes, and the user's answer. */
  async showEvent({ _id }: { _id: string }): Promise<unknown> {
    return this.utils.attempt(async () => {
      const event = await this.feeds.getEventById(_id);
      if (!event) return await this.dialog.alert('ERROR', 'EVENTGONE');
      const post = await this.feeds.getFeedByEvent(event);
      // An event that was not announced is as old as itself.
      const feed = post._id ? post : { ...post, date: event._ect };
      const look = { modalCssClass: 'preview large', extraClass: 'calendar-event medium', closeIcon: 'close' };
      return await this.utils.showFeedDialog({ feed, eventMode: true, ...look });
    });
  }

  /** Shows everybody who was invited, sorted by their answers. */
  async showEventAttendingList(event: CalendarEvent): Promise<unknown> {
    const silent = silentGuests(event, await this.feeds.getInvited(event));
    const tabs = [
      ...ANSWERS.map((answer) => ({
        value: answer,
        title: `${this.translate.get(EVENT_ANSWERS[answer][0])} (${countAnswers(event, answer)})`,
        updateConfig: { filters: peopleOf((event.eventInfo?.[answer] ?? []).map(({ _id }) => _id)) },
      })),
      {
        value: 'notanswered',
        title: `${this.translate.get('ZUVEXANOTANSWERED')} (${silent.length})`,
        updateConfig: { filters: peopleOf(silent) },
      },
    ];
    return this.utils.showEntityGrid({
      title: 'GUESTS',
      collectionName: 'user',
      filters: tabs[0].updateConfig.filters,
      tabs,
      hideSave: true,
      readonly: true,
      hideTags: true,
    });
  }

  /**
   * Makes an event, on `date` if that is given, or changes `event`, which the post `feed` announces. Null when the user closes the form.
   */
  async onShowEventUpsert(
    event?: CalendarEvent | null,
    feed?: EventPost | null,
    date?: DateInput | null,
  ): Promise<EntityBase | null> {
    const { CalendarEventForm: model } = await import('@models/calendar-event-form.model');
    const creatorRef = this.session.userId;
    // Rows and posts may be older, and posts don't have the guests.
    const stored = event && (await this.readEvent(event));
    const made = stored ?? {
      eventType: 'private',
      shared: true,
      creatorRef,
      ...(date && { startDate: date, endDate: addToDate(date, 'hour', 1) }),
    };
    // The groups of a private event are its guests, so they are no proposal for a public event.
    const isPrivate = (made.eventType as string) === 'private';
    const data = { ...made, ...(isPrivate && { group: this.session.getCreationGroups() }) };
    const isWeb = this.coreConfig.isWeb();
    const options = {
      collectionName: model,
      title: event ? 'EDITEVENT' : 'NEWEVENT',
      saveText: event ? 'UPDATE' : 'CREATE',
      ...(isWeb && { height: 'large' as const, footerButtons: [this.preview(feed)] }),
      slidesTransform: this.calendars.getEventSlideTransform(this.authentication.getPermissions().canPublishEvent),
    };
    return this.formThenSave.open({ data, options }, (answers: CalendarEvent, _, newId) =>
      this.publishEvent(answers, feed, newId(), stored),
    );
  }

  private async readEvent(event: CalendarEvent): Promise<CalendarEvent> {
    const read = this.broker.getById<CalendarEvent>('calendarEvents', event._id).pipe(orWithoutNetwork(event));
    return (await this.utils.whileLoading(() => firstValueFrom(read))) ?? event;
  }

  /**
   * Saves and announces an event; of an event that was read `before` only what differs. Private events reach those who are invited, the
   * others their groups.
   */
  async publishEvent(
    event?: CalendarEvent | null,
    feed?: EventPost | null,
    newId?: string,
    before?: CalendarEvent | null,
  ): Promise<EntityBase | null> {
    if (!event) return null;
    const isNew = !event._id && !!newId;
    const isPublic = isForGroups(event);
    const record = {
      ...this.withAudience(event),
      ...(isNew && { _id: newId }),
      startDay: dayIn(event, 'start', before),
      endDay: dayIn(event, 'end', before),
      isPublic,
      eventType: (isPublic ? 'public' : 'private') as CalendarEvent['eventType'],
    };
    const invited = defer(() => this.feeds.getInvited(record)).pipe(orWithoutNetwork(undefined));
    record.totalUserCount = (await firstValueFrom(invited))?.length ?? event.totalUserCount;
    // Guests may have answered while the form was open: their answers are not overwritten.
    const { eventInfo: _, participantStatus: __, ...changes } = record;
    const answer = await firstValueFrom(
      before
        ? this.broker.change<Partial<CalendarEvent>>('calendarEvents', changes, before)
        : this.broker.upsert('calendarEvents', changes, undefined, false, isNew),
    );
    const saved = { ...record, ...answer } as CalendarEvent;
    void this.tellNews(saved, isNew, feed, isMoved(saved, before));
    this.utils.eventUpsert$.emit(saved);
    void this.dialog.toast({
      message: this.network.isOffline() ? 'PUBLISHEDLATER' : 'EVENTPUBLISHED',
      icon: 'check',
      cssClass: 'app-color',
      closable: true,
      closeButtonText: this.translate.get('ZUVEXAOK'),
    });
    return answer;
  }

  /** Private events reach those who are invited, the others their groups. */
  private withAudience(event: CalendarEvent): CalendarEvent {
    const { user } = this.session;
    return user ? (fixEntityRefAndGroup(event, user, isForGroups(event)) as CalendarEvent) : event;
  }

  /** Reminds the people who have not answered yet. */
  async remindGuests(event: CalendarEvent): Promise<void> {
    const allUserIds = silentGuests(event, await this.feeds.getInvited(event));
    await this.utils.showReminderNotification({ allUserIds, entity: event, entityType: 'calendarEvents' });
  }

  /**
   * Updates the post that announces the event, or makes one with `newId`. The event stays saved even when this fails. A second try tells
   * everybody, also when the first one has made the post and only its answer was lost.
   */
  private async tellNews(
    event: CalendarEvent,
    isNew: boolean,
    given?: EventPost | null,
    isForAll = false,
    newId = newObjectId(),
  ): Promise<void> {
    try {
      const known = given?._id ? given : await this.feeds.getFeedByEvent(event, isNew);
      const ofEvent = this.feeds.convertEventIntoFeed(event, known.startDate);
      const post = { ...known, ...ofEvent };
      // When an event is no longer announced, the backend deletes its post.
      if (!event.shared) return known._id ? this.utils.feedDeleted$.emit(post as Feed) : undefined;
      // Everything else of the post may have been changed since it was read.
      const { event: _, user: __, ...record } = { ...ofEvent, _id: known._id ?? newId };
      const saved = await firstValueFrom(this.broker.upsert('feeds', record, undefined, false, !known._id));
      const told = known._id && known._id !== newId && !isForAll ? known.group : undefined;
      // Whoever knows of the event is notified again only when its time has changed.
      void this.pushes.notify({ ...post, ...saved, group: post.group?.filter((id) => !told?.includes(id)) });
      this.utils.feedUpsert$.emit({ item: { ...post, ...saved } as EntityBase, updateOnly: Boolean(known._id) });
    } catch (error) {
      this.log.error('The news do not tell of an event.', error);
      const question = {
        header: 'EVENTNOTANNOUNCED',
        message: 'EVENTNOTANNOUNCEDTEXT',
        acceptText: 'TRYAGAIN',
        cancelText: 'CANCEL',
      };
      if (await this.dialog.confirm(question)) await this.tellNews(event, isNew, given, isForAll, newId);
    }
  }

  /** The button that shows how the post will look. */
  private preview(feed?: EventPost | null): FormDialogAction {
    return {
      text: () => 'PREVIEW',
      color: () => 'light',
      handler: async (answers) => {
        // The form goes on with its own answers.
        const event = this.withAudience({ ...answers } as unknown as CalendarEvent);
        const user = this.session.user as EventPost['user'];
        const post = { ...(feed ?? (await this.feeds.getFeedByEvent(event))), group: event.group, event, user, _id: 'draft' };
        await this.utils.showFeedDialog({ feed: post, previewMode: true, eventMode: true, extraClass: 'medium-width-scroll' });
      },
    };
  }
}

const isForGroups = ({ eventType }: CalendarEvent): boolean => (eventType as string) !== 'private';
