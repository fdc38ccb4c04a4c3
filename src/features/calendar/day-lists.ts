/** The six lists of a day. Each loads only its own records of that day. */
import { Injectable, inject } from '@angular/core';
import type { AnyRecord, EntityBase } from '@contract/wire';
import { BrokerService } from '@core/data/broker.service';
import { CalendarsService, type Period } from '@core/services/calendars.service';
import type { EventAnswer } from '@helpers/event-answers';
import { MemosService } from '@core/services/memos.service';
import { MissionsService } from '@core/services/missions/missions.service';
import { TranslateService } from '@core/services/translate.service';
import { AuthenticationService } from '@core/session/authentication.service';
import { SessionService } from '@core/session/session.service';
import { DialogService } from '@core/ui/dialog.service';
import type { EntityAction } from '@helpers/actions';
import type { CalendarEvent } from '@models/calendar-event.model';
import type { Filters } from '@models';
import type { Mission } from '@models/mission.model';
import type { GridSettings } from '@shell/lists/grid-inputs';
import { EventActions } from '@shell/pages/event-actions';
import type { LiveList } from '@shell/pages/live-list.component';
import { MissionRowActions } from '@shell/pages/mission-row-actions';
import { UtilsService } from '@shell/utils/utils.service';
import { firstValueFrom } from 'rxjs';

/**
 * Visits, missions and requests all read the collection 'missions', so the collection name cannot
 * tell these lists apart; the key does.
 */
export interface DayList extends LiveList {
  key: 'calendarEvents' | 'visits' | 'missions' | 'memos' | 'requests' | 'feeds';
}

/**
 * What the caller shows: the period and the user go into the filters, and the first date of the
 * period also becomes the day of each grid. A null userId is passed on as it is, except to the
 * mission filters, which get undefined instead.
 */
interface Shown {
  dates: Period;
  userId: string | null;
  modalClass: string;
}

/**
 * The part of a grid that the actions of a visit need: they change the shown rows themselves.
 */
type Rows = Record<'update' | 'remove' | 'insert', (row: AnyRecord) => unknown>;

/**
 * The order of a list that names no sorts of its own. Sorts given by a list replace this array as
 * a whole, they are not appended to it: events go by startDate alone, visits by finishedDate
 * alone.
 */
const SORTS = [
  { colId: 'status', sort: 'desc' },
  { colId: 'priority', sort: 'desc' },
  { colId: '_lmt', sort: 'desc' },
  { colId: 'title', sort: 'asc' },
];

@Injectable({ providedIn: 'root' })
export class DayLists {
  private readonly calendars = inject(CalendarsService);
  private readonly missions = inject(MissionsService);
  private readonly memos = inject(MemosService);
  private readonly session = inject(SessionService);
  private readonly authentication = inject(AuthenticationService);
  private readonly utils = inject(UtilsService);
  private readonly missionActions = inject(MissionRowActions);
  private readonly translate = inject(TranslateService);
  private readonly answers = inject(EventActions);
  private readonly dialog = inject(DialogService);
  private readonly broker = inject(BrokerService);

  /**
   * Builds the lists in the order of the returned array. A list without permission is left out
   * entirely, so its filters are not even built. Somebody who may view the calendar but has
   * neither stores nor memos gets calendarEvents and feeds; with stores alone it is visits,
   * missions, requests and feeds. Feeds need no permission here.
   */
  get(shown: Shown): DayList[] {
    const { calendars, missions, memos, utils } = this;
    const { dates, userId, modalClass } = shown;
    const { canViewCalendar, canViewMemo } = this.authentication.getPermissions();
    const hasStores = this.authentication.hasAccessToTolvarin();
    // The order of the spreads matters. `more` comes first, and the `settings` after it replace
    // its own settings, which are then merged back as the last entry. So a list can override a
    // single default and keep the others; with `...more` at the end, its settings would wipe out
    // heading, collection and filters.
    const list = (
      key: DayList['key'],
      [heading, progressCss]: [string, string],
      [collectionName, filters]: [string, Filters],
      more: Partial<LiveList> & { settings?: GridSettings } = {},
    ): DayList => ({
      key,
      ...more,
      settings: {
        heading,
        progressCss,
        collectionName,
        filters,
        sorts: SORTS,
        isFramed: true,
        hideIfEmpty: true,
        showSearch: false,
        showSearchInModal: true,
        showActionsAsMore: false,
        gridExtraOptions: { dayOf: () => dates[0] },
        ...more.settings,
      },
    });
    const showMission = (mission: Mission) => utils.showMissionDetail({ mission, modalClass });
    return [
      ...(canViewCalendar
        ? [
            list(
              'calendarEvents',
              ['EVENTS', 'energized'],
              ['calendarEvents', calendars.getCalendarEventFilters(dates, userId)],
              {
                settings: { sorts: [{ colId: 'startDate', sort: 'asc' }], hideTotal: false },
                rowActions: () => this.eventActions(),
                onSelected: (event: CalendarEvent) => utils.showEvent(event),
              },
            ),
          ]
        : []),
      ...(hasStores
        ? [
            list('visits', ['VISITS', 'accent'], ['missions', missions.getMissionVisitFilters(null, null, dates, userId)], {
              settings: { sorts: [{ colId: 'finishedDate', sort: 'asc' }], entityType: 'visits' },
              // Only the visits take the accessor of the grid, because editing and deleting them
              // here changes rows in place.
              rowActions: (grid) => this.visitActions(grid),
              onSelected: showMission,
            }),
            list(
              'missions',
              ['MISSIONS', 'info'],
              ['missions', calendars.getCalendarMissionFilters(dates, userId ?? undefined)],
              {
                rowActions: () => this.missionActions.get('schedule'),
                onSelected: showMission,
              },
            ),
          ]
        : []),
      ...(canViewMemo
        ? [
            list('memos', ['TASKS', 'success'], ['memos', memos.getMemoFilters([...dates], userId, true)], {
              // A memo is shown through its tags, so selecting one with no tags or an empty list
              // of them opens nothing.
              onSelected: ({ tags }: { tags?: string[] }) => tags?.length && utils.showMemoList(tags, 'Y'),
            }),
          ]
        : []),
      ...(hasStores
        ? [
            list('requests', ['REQUESTS', 'royal'], ['missions', missions.getRequestFilters(dates, true, undefined, userId)], {
              onSelected: showMission,
            }),
          ]
        : []),
      list('feeds', ['FEEDS', 'danger'], ['feeds', calendars.getCalendarFeedFilters(dates)], {
        onSelected: (feed: EntityBase) => utils.showFeedDialog({ feed, modalCssClass: modalClass, closeIcon: 'close' }),
      }),
    ];
  }

  /**
   * The text is a function, so it is translated whenever it is asked for and not once when the
   * action is built. Without `isVisible` the action appears on every row.
   */
  private action<Row>(
    [actionType, text, icon]: [string, string, string],
    cssClass: string,
    handler: (row: Row) => unknown,
    isVisible: (row: Row) => boolean = () => true,
  ): EntityAction<Row> {
    const look = { icon, cssClass: `${cssClass} light-to-dark`, iconColor: 'light-to-dark' };
    return { actionType, text: () => this.translate.get(text), ...look, handler, isVisible };
  }

  /**
   * `list` is called only at the moment a row changes, after the dialogs have closed, so the
   * change goes to the grid that the accessor returns then.
   */
  private visitActions(list: () => Rows): EntityAction<Mission>[] {
    // A visit that somebody has judged cannot be changed any more, but called off while it is still to come.
    const isOpen = ({ ownerRef, validatedByRef }: Mission): boolean => ownerRef === this.session.userId && !validatedByRef;
    // A visit without finishedDate counts as finished in 1970, and so is never ahead.
    const isAhead = ({ ownerRef, finishedDate }: Mission): boolean =>
      ownerRef === this.session.userId && new Date(finishedDate ?? 0) > new Date();
    // The saved fields win over those of the row, and fields the form does not return keep their
    // values. When the form returns nothing, the row stays untouched.
    const edit = async (visit: Mission): Promise<void> => {
      const saved = await this.utils.showVisitUpsert(null, visit);
      if (saved) list().update({ ...visit, ...saved });
    };
    // The row disappears before the backend has answered. If deleting fails, firstValueFrom
    // rejects, and the row is put back before the error is shown, so the list is already right
    // while the user reads the message.
    const remove = async (visit: Mission): Promise<void> => {
      if (!(await this.dialog.confirm({ header: 'DELETE', message: 'DELETECONFIRM', cssClass: 'danger' }))) return;
      list().remove(visit);
      try {
        await firstValueFrom(this.broker.delete('missions', visit._id));
      } catch (error) {
        list().insert(visit);
        await this.utils.showGenericError(error);
      }
    };
    // For the owner, a judged visit that finishes tomorrow can be deleted but not edited; one that
    // finished yesterday offers neither. Without a judgement both actions appear, whatever the
    // date. Other users see none of them.
    return [
      this.action(['edit', 'ZUVEXAEDIT', 'pen'], 'bg-stable', edit, isOpen),
      this.action(['delete', 'DELETE', 'delete'], 'bg-danger', remove, (visit) => isOpen(visit) || isAhead(visit)),
    ];
  }

  /**
   * The answers are offered on every event, reminding and editing only to its creator.
   */
  private eventActions(): EntityAction<CalendarEvent>[] {
    const isOwn = ({ creatorRef }: CalendarEvent): boolean => creatorRef === this.session.userId;
    // The Record type demands a colour for each answer, so a new EventAnswer does not compile
    // until it has one here.
    const colors: Record<EventAnswer, string> = { join: 'bg-success', decline: 'bg-danger', maybe: 'bg-energized' };
    return [
      ...this.answers.getFeedEventActions().map(({ actionType, icon, text, handler }) => ({
        ...this.action<CalendarEvent>([actionType, '', icon], colors[actionType], handler),
        // Stands after the spread to replace the text that `action` made, since this label depends
        // on the event of the row.
        text: (event?: CalendarEvent) => (event ? text(event) : ''),
      })),
      this.action(['remind', 'REMINDGUESTS', 'notify'], 'bg-stable', (event) => this.utils.remindGuests(event), isOwn),
      this.action(['edit', 'ZUVEXAEDIT', 'pen'], 'bg-stable', (event) => this.utils.onShowEventUpsert(event), isOwn),
    ];
  }
}
