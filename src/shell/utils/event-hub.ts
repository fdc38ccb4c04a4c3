/**
 * How screens tell each other that something changed. A stream reaches whoever listens at that moment and replays
 * nothing; whoever listens ends it with the page.
 */
import { EventEmitter } from '@angular/core';
import type { AnyRecord } from '@contract/wire';
import type { ChatMessage } from '@core/services/chat/chat-message';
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

interface Streams {
  // The client itself
  /** True shows the loader over everything, until false. */
  readonly loading$: EventEmitter<boolean>;
  /** How far the download of an update has come, from 0 to 100. */
  readonly loadingProgress$: EventEmitter<number>;
  readonly updatingApp$: EventEmitter<boolean>;
  /** Back in front, or away from there. */
  readonly resume$: EventEmitter<true>;
  readonly pause$: EventEmitter<true>;
  /** Before any overlay closes. */
  readonly backButton$: EventEmitter<Event>;
  readonly goTo$: EventEmitter<GoToRequest>;
  /** The page that came on screen, also one that returns. */
  readonly navigationEnded$: EventEmitter<object>;
  /** Lists and charts within `place` are read anew: all when they are old, else those that lack what was written here. */
  readonly readAgain$: EventEmitter<{ place: Element; isOld: boolean }>;
  readonly scrollToTop$: EventEmitter<void>;
  readonly toggleDarkMode$: EventEmitter<boolean>;
  readonly databaseUploaded$: EventEmitter<true>;
  readonly inAppBadgesUpdated$: EventEmitter<InAppBadges>;
  readonly customAppChanged$: EventEmitter<void>;
  readonly profileEdited$: EventEmitter<User>;
  readonly notificationUpdated$: EventEmitter<Notification>;

  // Chats
  readonly popupChatState$: EventEmitter<{ name: string }>;
  readonly channelCreated$: EventEmitter<ChatChannel>;
  /** A team's. */
  readonly channelsCreated$: EventEmitter<ChatChannel>;
  /** Its record: the name, the picture, who takes part. */
  readonly channelUpdated$: EventEmitter<ChatChannel>;
  /** The user has left the chat of this channel, put it aside or deleted it. */
  readonly channelsDeleted$: EventEmitter<string>;
  readonly channelArchiveUpdated$: EventEmitter<void>;
  readonly channelSelected$: EventEmitter<{ item: ChatChannel; multiple: boolean; message?: object }>;
  readonly channelMessageSent$: EventEmitter<ChatMessage>;

  // News, events and broadcasts
  readonly feedUpsert$: EventEmitter<{ item: Feed; updateOnly?: boolean }>;
  readonly feedValidated$: EventEmitter<Feed>;
  readonly feedDeleted$: EventEmitter<Feed>;
  readonly eventUpsert$: EventEmitter<CalendarEvent>;
  readonly eventDeleted$: EventEmitter<CalendarEvent>;
  /** Somebody takes part in the event, or no longer does. */
  readonly eventActionUpdated$: EventEmitter<CalendarEvent>;
  readonly broadcastDeleted$: EventEmitter<AnyRecord>;

  // Missions, and what is a mission of a kind
  readonly missionFinished$: EventEmitter<MissionEnd>;
  readonly missionFinishedOffline$: EventEmitter<Mission>;
  readonly missionBooked$: EventEmitter<Mission>;
  readonly missionUnbooked$: EventEmitter<Released>;
  readonly missionScheduled$: EventEmitter<Mission>;
  readonly missionValidationChanged$: EventEmitter<Mission>;
  readonly missionBookMultiple$: EventEmitter<object>;
  readonly todoUpdated$: EventEmitter<Mission>;
  readonly pollFinished$: EventEmitter<MissionEnd>;
  readonly pollBooked$: EventEmitter<Mission>;
  readonly pollUnbooked$: EventEmitter<Released>;
  readonly serviceCreated$: EventEmitter<Mission>;
  readonly serviceBooked$: EventEmitter<Mission>;
  readonly serviceUnbooked$: EventEmitter<Mission>;
  readonly serviceFinished$: EventEmitter<Mission>;
  readonly visitCreated$: EventEmitter<Mission>;
  readonly visitValidationChanged$: EventEmitter<Mission>;
  readonly workflowUpdated$: EventEmitter<Mission>;
  readonly campaignEdited$: EventEmitter<MissionDescription>;
  readonly photoUpdated$: EventEmitter<Photo>;

  // Tasks
  readonly memoCreated$: EventEmitter<Memo>;
  readonly memoEdited$: EventEmitter<Memo>;
  /** A task list is known by all the tags of its tasks. */
  readonly memoListUpdated$: EventEmitter<{ newList: string[]; oldList: string[] }>;
  readonly memoListDeleted$: EventEmitter<string[]>;

  // Learning and questions
  readonly coursesUpdated$: EventEmitter<true>;
  /** Whether the learner has rated it, or closed the question. */
  readonly courseRated$: EventEmitter<boolean>;
  readonly questionUpsert$: EventEmitter<AnyRecord>;
  readonly questionDeleted$: EventEmitter<AnyRecord>;

  // Dashboards
  readonly dashboardUpsert$: EventEmitter<Dashboard>;
  readonly dashboardDeleted$: EventEmitter<Dashboard>;
  readonly kpiUpdated$: EventEmitter<KpiChange & { definition: object }>;
  readonly kpiLegendClicked$: EventEmitter<KpiChange & { state: object }>;

  // Stores
  readonly contactCreated$: EventEmitter<Contact>;
  readonly noteCreated$: EventEmitter<Note>;
  /** What a hardware scanner read. */
  readonly zebranScanned$: EventEmitter<string>;
  readonly openWaitlistVisitFromNotification$: EventEmitter<object>;
}

// The proxy below makes them.
// eslint-disable-next-line @typescript-eslint/no-unsafe-declaration-merging
export interface EventHub extends Streams {}

// eslint-disable-next-line @typescript-eslint/no-unsafe-declaration-merging
export abstract class EventHub {}

/** A stream is made when somebody first names it: so the login, which names few, does not grow with them. */
const makeStream = (_: object, name: string | symbol, hub: object): unknown => {
  if (typeof name !== 'string' || !name.endsWith('$')) return Reflect.get(Object.prototype, name, hub);
  const value = new EventEmitter<unknown>();
  Object.defineProperty(hub, name, { value });
  return value;
};
Object.setPrototypeOf(EventHub.prototype, new Proxy(Object.prototype, { get: makeStream }));
