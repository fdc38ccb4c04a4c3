/**
 * How screens tell each other that something changed. A stream reaches whoever listens at that moment and replays
 * nothing; whoever listens ends it with the page.
 */
import { EventEmitter } from '@angular/core';
import type { AnyRecord } from '@contract/wire';
import type { InAppBadges } from '@core/session/in-app-badges';
import type { CalendarEvent } from '@models/calendar-event.model';
import type { ChatChannel } from '@models/chat-channel.model';
import type { Contact } from '@models/contact.model';
import type { Dashboard } from '@models/dashboard.model';
import type { Feed } from '@models/feed.model';
import type { Memo } from '@models/memo.model';
import type { Mission } from '@models/mission.model';
import type { MissionDescription } from '@models/mission-description.model';
import type { Note } from '@models/note.model';
import type { Notification } from '@models/notification.model';
import type { Photo } from '@models/photo.model';
import type { User } from '@models/user.model';

/** Asks the frame for a page: `path` below the menu, such as "courses". */
export interface GoToRequest {
  path: string;
  queryParams?: Record<string, string>;
}

/** A record that lists drop with `remove`, else insert. */
interface Released {
  item: Mission;
  remove: boolean;
}

/**
 * How a mission has ended for whoever had it: it is done, went to whoever had assigned it, the user has done his part of a shared
 * one, or others have closed or deleted it.
 */
export interface MissionEnd {
  item: Mission;
  outcome: 'finished' | 'inReview' | 'partDone' | 'gone';
  /** Lists may still know it by the id that it had on the device. */
  formerId?: string;
}

/** Several dashboards may be open: the id of the definition tells which chart is meant. */
interface KpiChange {
  definitionId?: string;
  tabIndex?: number;
  index?: number;
  forceRefresh?: boolean;
}

const stream = <T>(): EventEmitter<T> => new EventEmitter<T>();

export abstract class EventHub {
  // The client itself
  /** True shows the loader over everything, until false. */
  readonly loading$ = stream<boolean>();
  /** How far the download of an update has come, from 0 to 100. */
  readonly loadingProgress$ = stream<number>();
  readonly updatingApp$ = stream<boolean>();
  /** Back in front, or away from there. */
  readonly resume$ = stream<true>();
  readonly pause$ = stream<true>();
  /** Before any overlay closes. */
  readonly backButton$ = stream<Event>();
  readonly goTo$ = stream<GoToRequest>();
  /** The page that came on screen, also one that returns. */
  readonly navigationEnded$ = stream<object>();
  readonly scrollToTop$ = stream<void>();
  readonly toggleDarkMode$ = stream<boolean>();
  readonly toggleOfflineMode$ = stream<void>();
  readonly databaseUploaded$ = stream<true>();
  readonly inAppBadgesUpdated$ = stream<InAppBadges>();
  readonly customAppChanged$ = stream<void>();
  readonly profileEdited$ = stream<User>();
  readonly notificationUpdated$ = stream<Notification>();

  // Chats
  readonly popupChatState$ = stream<{ name: string }>();
  readonly channelCreated$ = stream<ChatChannel>();
  readonly channelsCreated$ = stream<ChatChannel[]>();
  readonly channelArchiveUpdated$ = stream<void>();
  readonly channelSelected$ = stream<{ item: ChatChannel; multiple: boolean }>();
  readonly channelMessageSent$ = stream<object>();

  // News, events and broadcasts
  readonly feedUpsert$ = stream<{ item: Feed; updateOnly?: boolean }>();
  readonly feedValidated$ = stream<Feed>();
  readonly feedDeleted$ = stream<Feed>();
  readonly eventUpsert$ = stream<CalendarEvent>();
  readonly eventDeleted$ = stream<CalendarEvent>();
  /** Somebody takes part in the event, or no longer does. */
  readonly eventActionUpdated$ = stream<CalendarEvent>();
  readonly broadcastDeleted$ = stream<AnyRecord>();

  // Missions, and what is a mission of a kind
  readonly missionFinished$ = stream<MissionEnd>();
  readonly missionFinishedOffline$ = stream<Mission>();
  readonly missionBooked$ = stream<Mission>();
  readonly missionUnbooked$ = stream<Released>();
  readonly missionScheduled$ = stream<Mission>();
  readonly missionValidationChanged$ = stream<Mission>();
  readonly missionBookMultiple$ = stream<object>();
  readonly todoUpdated$ = stream<Mission>();
  readonly pollFinished$ = stream<MissionEnd>();
  readonly pollBooked$ = stream<Mission>();
  readonly pollUnbooked$ = stream<Released>();
  readonly serviceCreated$ = stream<Mission>();
  readonly serviceBooked$ = stream<Mission>();
  readonly serviceUnbooked$ = stream<Mission>();
  readonly serviceFinished$ = stream<Mission>();
  readonly visitCreated$ = stream<Mission>();
  readonly visitValidationChanged$ = stream<Mission>();
  readonly workflowUpdated$ = stream<Mission>();
  readonly campaignEdited$ = stream<MissionDescription>();
  readonly photoUpdated$ = stream<Photo>();

  // Tasks
  readonly memoCreated$ = stream<Memo>();
  readonly memoEdited$ = stream<Memo>();
  /** A task list is known by all the tags of its tasks. */
  readonly memoListUpdated$ = stream<{ newList: string[]; oldList: string[] }>();
  readonly memoListDeleted$ = stream<string[]>();

  // Learning and questions
  readonly coursesUpdated$ = stream<true>();
  readonly courseRated$ = stream<AnyRecord>();
  readonly questionUpsert$ = stream<AnyRecord>();
  readonly questionDeleted$ = stream<AnyRecord>();

  // Dashboards
  readonly dashboardUpsert$ = stream<Dashboard>();
  readonly dashboardDeleted$ = stream<Dashboard>();
  readonly kpiUpdated$ = stream<KpiChange & { definition: object }>();
  readonly kpiLegendClicked$ = stream<KpiChange & { state: object }>();

  // Stores
  readonly contactCreated$ = stream<Contact>();
  readonly noteCreated$ = stream<Note>();
  /** What a hardware scanner read. */
  readonly zebranScanned$ = stream<string>();
  readonly openWaitlistVisitFromNotification$ = stream<object>();
}
