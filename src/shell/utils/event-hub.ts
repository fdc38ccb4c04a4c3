/**
 * How screens tell each other that something changed. A stream reaches whoever listens at that moment and replays
 * nothing; whoever listens ends it with the page.
 */
import { EventEmitter } from '@angular/core';
import type { EntityBase } from '@contract/wire';
import type { InAppBadges } from '@core/session/in-app-badges';

/** Asks the frame for a page: `path` below the menu, such as "courses". */
export interface GoToRequest {
  path: string;
  queryParams?: Record<string, string>;
}

/** A record that lists drop with `remove`, else insert. */
interface Released {
  item: EntityBase;
  remove: boolean;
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
  readonly profileEdited$ = stream<EntityBase>();
  readonly notificationUpdated$ = stream<EntityBase>();

  // Chats
  readonly popupChatState$ = stream<{ name: string }>();
  readonly channelCreated$ = stream<EntityBase>();
  readonly channelsCreated$ = stream<EntityBase[]>();
  readonly channelArchiveUpdated$ = stream<void>();
  readonly channelSelected$ = stream<{ item: EntityBase; multiple: boolean }>();
  readonly channelMessageSent$ = stream<object>();

  // News, events and broadcasts
  readonly feedUpsert$ = stream<{ item: EntityBase; updateOnly?: boolean }>();
  readonly feedValidated$ = stream<EntityBase>();
  readonly feedDeleted$ = stream<EntityBase>();
  readonly eventUpsert$ = stream<EntityBase>();
  readonly eventDeleted$ = stream<EntityBase>();
  /** Somebody takes part in the event, or no longer does. */
  readonly eventActionUpdated$ = stream<EntityBase>();
  readonly broadcastDeleted$ = stream<EntityBase>();

  // Missions, and what is a mission of a kind
  readonly missionFinished$ = stream<EntityBase>();
  readonly missionFinishedOffline$ = stream<EntityBase>();
  readonly missionBooked$ = stream<EntityBase>();
  readonly missionUnbooked$ = stream<Released>();
  readonly missionScheduled$ = stream<EntityBase>();
  readonly missionValidationChanged$ = stream<EntityBase>();
  readonly missionBookMultiple$ = stream<object>();
  readonly todoUpdated$ = stream<EntityBase>();
  readonly pollFinished$ = stream<EntityBase>();
  readonly pollBooked$ = stream<EntityBase>();
  readonly pollUnbooked$ = stream<Released>();
  readonly serviceCreated$ = stream<EntityBase>();
  readonly serviceBooked$ = stream<EntityBase>();
  readonly serviceUnbooked$ = stream<EntityBase>();
  readonly serviceFinished$ = stream<EntityBase>();
  readonly visitCreated$ = stream<EntityBase>();
  readonly visitValidationChanged$ = stream<EntityBase>();
  readonly workflowUpdated$ = stream<EntityBase>();
  readonly campaignEdited$ = stream<EntityBase>();
  readonly photoUpdated$ = stream<EntityBase>();

  // Tasks
  readonly memoCreated$ = stream<EntityBase>();
  readonly memoEdited$ = stream<EntityBase>();
  /** A task list is known by all the tags of its tasks. */
  readonly memoListUpdated$ = stream<{ newList: string[]; oldList: string[] }>();
  readonly memoListDeleted$ = stream<string[]>();

  // Learning and questions
  readonly coursesUpdated$ = stream<true>();
  readonly courseRated$ = stream<EntityBase>();
  readonly questionUpsert$ = stream<EntityBase>();
  readonly questionDeleted$ = stream<EntityBase>();

  // Dashboards
  readonly dashboardUpsert$ = stream<EntityBase>();
  readonly dashboardDeleted$ = stream<EntityBase>();
  readonly kpiUpdated$ = stream<KpiChange & { definition: object }>();
  readonly kpiLegendClicked$ = stream<KpiChange & { state: object }>();

  // Stores
  readonly contactCreated$ = stream<EntityBase>();
  readonly noteCreated$ = stream<EntityBase>();
  /** What a hardware scanner read. */
  readonly zebranScanned$ = stream<string>();
  readonly openWaitlistVisitFromNotification$ = stream<object>();
}
