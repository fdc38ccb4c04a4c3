import { Injectable, inject } from '@angular/core';
import type { EntityBase } from '@contract/wire';
import type { AggregateQueryOptions } from '@core/data/broker-options';
import { BrokerService } from '@core/data/broker.service';
import { SessionService } from '@core/session/session.service';
import { type DateInput, addToDate, formatDate, formatDay, parseDate, startOfUnit } from '@helpers/dates';
import { FormFieldType } from '@helpers/field-types';
import { readLanguages } from '@helpers/read-languages';
import type { Filters, FormField } from '@models';
import { firstValueFrom } from 'rxjs';
import { is, oneOf } from '@models/filters';
import { MemosService } from './memos.service';
import { between } from './missions/mission-filters';
import { MissionsService } from './missions/missions.service';
import { TranslateService } from './translate.service';

/** From and to, as ISO texts or dates. */
export type Period = readonly [DateInput, DateInput];

/** The most days on which an event is shown. */
const MOST_DAYS = 120;

/** The entries in a person's calendar: events, visits, missions, tasks, requests and posts. */
@Injectable({ providedIn: 'root' })
export class CalendarsService {
  private readonly broker = inject(BrokerService);
  private readonly session = inject(SessionService);
  private readonly translate = inject(TranslateService);
  private readonly missions = inject(MissionsService);
  private readonly memos = inject(MemosService);

  /** Events in the period to which the user is invited or that he has created, and events for everybody. */
  getCalendarEventFilters([from, to]: Period, userId = this.session.userId): Filters {
    // Events without times have the same days in all time zones.
    const [first, last] = [from, to].map((date) => formatDate(date, 'YYYY-MM-DD'));
    const inPeriod = [
      [is('startDay', 'inq', [null]), is('startDate', 'lte', to), is('endDate', 'gte', from)],
      [is('startDay', 'lte', last), is('endDay', 'gte', first)],
    ];
    const forUser = [is('usersRef', 'inq', [userId]), is('creatorRef', 'eq', userId), is('eventType', 'eq', 'public')];
    return inPeriod.flatMap((when) => forUser.map((whose) => [...when, whose]));
  }

  getCalendarFeedFilters([from, to]: Period): Filters {
    const languages = readLanguages(this.translate.getCurrentLanguage());
    const isShown = [is('showCalendar', 'eq', true), oneOf('language', languages)];
    // A post without an end date shows on its first day.
    return ['startDate', 'endDate'].map((last) => [is('startDate', 'lte', to), is(last, 'gte', from), ...isShown]);
  }

  /** Missions that are due in the period, and those that the user has planned for it. */
  getCalendarMissionFilters = (dates: Period, userRef = this.session.userId ?? undefined): Filters => [
    ...this.missions.getMissionTodoFilters({ showCreated: false, dates, showScheduled: true, userRef }),
    // To-dos of which somebody has given him a task.
    [
      is('type', 'eq', 'todo'),
      is('status', 'inq', [null]),
      between('duedate', dates),
      is('todo.values.user.value._id', 'eq', userRef),
    ],
  ];

  /** The days of the period that have entries, each once. It takes a single request. */
  async getCalendarMarkers(period: Period, userId = this.session.userId): Promise<Date[]> {
    const { missions, memos } = this;
    const ask = (collectionName: string, filters: Filters, from: string, to = from): AggregateQueryOptions => ({
      collectionName,
      filters,
      aggregateOptions: [
        { $project: { _id: 0, from: { $ifNull: ['$startDay', `$${from}`] }, to: { $ifNull: ['$endDay', `$${to}`] } } },
      ],
    });
    const queries = [
      ask('calendarEvents', this.getCalendarEventFilters(period, userId), 'startDate', 'endDate'),
      ask('missions', missions.getMissionVisitFilters(null, null, period, userId), 'finishedDate'),
      ask('missions', this.getCalendarMissionFilters(period, userId ?? undefined), 'duedate'),
      ask('memos', memos.getMemoFilters([...period], userId, true), 'duedate'),
      ask('missions', missions.getRequestFilters(period, true, undefined, userId), '_ect'),
      ask('feeds', this.getCalendarFeedFilters(period), 'startDate', 'endDate'),
    ].map((options) => this.broker.getAggregateQuery(options));
    const answers = await firstValueFrom(
      this.broker.aggregateQueries<EntityBase & { from?: DateInput; to?: DateInput }>(
        queries,
        false,
        `calendar/${String(userId)}`,
      ),
    );
    const days = new Map<number, Date>();
    for (const { from, to } of answers.flat()) {
      for (const day of daysOf(from, to ?? from, period)) days.set(+day, day);
    }
    return [...days.values()];
  }

  /** Users who may not create events for everybody don't get the fields for that. */
  getEventSlideTransform =
    (isEventCreator: boolean) =>
    <Page extends { items?: { name?: string }[] }>(pages: Page[]): Page[] =>
      isEventCreator
        ? pages
        : pages.map((page) => ({
            ...page,
            items: page.items?.filter(({ name }) => !['eventType', 'group'].includes(name ?? '')),
          }));

  /** The form that shows a reminder, with a button that leads to the event. */
  getViewEventFormOptions(notification: EntityBase, onOpen: () => unknown, isWeb: boolean) {
    const open = {
      text: () => this.translate.get('OPENEVENT'),
      color: () => 'app-color',
      icon: () => 'calendar',
      isDisabled: () => false,
      handler: async (_: unknown, page: { closeModal(): Promise<void> }) => {
        await page.closeModal();
        await onOpen();
      },
    };
    return {
      data: notification,
      options: {
        title: String(notification['title'] ?? ''),
        readonly: true,
        noTenant: true,
        showSaveAsFooter: !isWeb,
        formDefinition: [{ name: 'body', type: FormFieldType.textarea, title: 'TEXT' }],
        footerButtons: [open],
      },
    };
  }

  getEventAdvancedFilters = (): FormField[] =>
    ['title', 'startDate', 'endDate', 'eventType', 'tags'].map((name) => ({ name, filterable: true }));

  /** The heading of a group of events: the day on which they begin. */
  getCalendarHeaderFn =
    (field = 'startDate') =>
    (row: EntityBase) =>
      formatDay(row[field] as DateInput);
}

/** The days from the first moment to the last that lie within the period. */
export function daysOf(from: DateInput | null | undefined, to: DateInput | null | undefined, [start, end]: Period): Date[] {
  const [first, last] = [parseDate(from ?? undefined), parseDate(to ?? undefined)];
  const [earliest, latest] = [parseDate(start), parseDate(end)];
  if (!first || !last || !earliest || !latest) return [];
  const until = last < latest ? last : latest;
  const days: Date[] = [];
  // Counts by the calendar, as a day may have 23 or 25 hours.
  for (let day = startOfUnit(first > earliest ? first : earliest, 'day') as Date; day <= until && days.length < MOST_DAYS;) {
    days.push(day);
    day = startOfUnit(addToDate(day, 'day', 1), 'day') as Date;
  }
  return days;
}
