/**
 * Events by which screens tell each other of changes. They reach those who are subscribed at that moment and are not
 * repeated; subscribers end their subscription with their page.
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

/** A request to open a page: `path` is its address below "menu/", such as "courses". */
export interface GoToRequest {
  path: string;
  queryParams?: Record<string, string>;
}

/** A mission that was given back. With `remove` true it is no longer there for the user. */
interface Released {
  item: Mission;
  remove: boolean;
}

/**
 * How a mission has ended for the user who had it: it is finished, it went back to the person who had assigned it, the user
 * has finished his part of a shared one, or others have closed or deleted it.
 */
export interface MissionEnd {
  item: Mission;
  outcome: 'finished' | 'inReview' | 'partDone' | 'gone';
}

/** A change of a chart. As several dashboards may be open, it is identified by the id of its definition. */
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
  /** The progress of downloading an update, from 0 to 100. */
  readonly loadingProgress$: EventEmitter<number>;
  readonly updatingApp$: EventEmitter<boolean>;
  /** The app was opened again, or left. */
  readonly resume$: EventEmitter<true>;
  readonly pause$: EventEmitter<true>;
  /** Emitted before the back button closes anything. */
  readonly backButton$: EventEmitter<Event>;
  readonly goTo$: EventEmitter<GoToRequest>;
  /** The page that is shown now, even if it was kept from before. */
  readonly navigationEnded$: EventEmitter<object>;
  /**
   * Asks lists and charts within `place` to read their data again: all of them when `isOld`, otherwise only those that lack
   * changes made here. With `isClosing`, lists below a dialog read again before it has closed.
   */
  readonly readAgain$: EventEmitter<{ place: Element; isOld: boolean; isClosing?: boolean }>;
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
  /** A team was created. */
  readonly channelsCreated$: EventEmitter<ChatChannel>;
  /** The name, the picture or the members of a chat have changed. */
  readonly channelUpdated$: EventEmitter<ChatChannel>;
  /** The user has left, archived or deleted the chat of this channel. */
  readonly channelsDeleted$: EventEmitter<string>;
  readonly channelArchiveUpdated$: EventEmitter<void>;
  readonly channelSelected$: EventEmitter<{ item: ChatChannel; multiple: boolean; message?: object }>;
  readonly channelMessageSent$: EventEmitter<ChatMessage>;

  // News, events and live videos
  readonly feedUpsert$: EventEmitter<{ item: Feed; updateOnly?: boolean }>;
  readonly feedValidated$: EventEmitter<Feed>;
  readonly feedDeleted$: EventEmitter<Feed>;
  readonly eventUpsert$: EventEmitter<CalendarEvent>;
  readonly eventDeleted$: EventEmitter<CalendarEvent>;
  /** The user has answered an invitation, or his answer was refused and taken back. */
  readonly eventActionUpdated$: EventEmitter<CalendarEvent>;
  readonly broadcastDeleted$: EventEmitter<AnyRecord>;

  // Missions, and everything that is stored as a mission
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
  /** A task list is identified by the tags of its tasks. */
  readonly memoListUpdated$: EventEmitter<{ newList: string[]; oldList: string[] }>;
  readonly memoListDeleted$: EventEmitter<string[]>;

  // Learning and questions
  readonly coursesUpdated$: EventEmitter<true>;
  /** True when the learner has rated the course, false when he has closed the question. */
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
  /** A code that a hardware scanner has read. */
  readonly zebranScanned$: EventEmitter<string>;
  readonly openWaitlistVisitFromNotification$: EventEmitter<object>;
}

// The proxy below creates the streams.
// eslint-disable-next-line @typescript-eslint/no-unsafe-declaration-merging
export interface EventHub extends Streams {}

// eslint-disable-next-line @typescript-eslint/no-unsafe-declaration-merging
export abstract class EventHub {}

/** Creates a stream when it is first used, so that the login has no code for streams that it does not need. */
const makeStream = (_: object, name: string | symbol, hub: object): unknown => {
  if (typeof name !== 'string' || !name.endsWith('$')) return Reflect.get(Object.prototype, name, hub);
  const value = new EventEmitter<unknown>();
  Object.defineProperty(hub, name, { value });
  return value;
};
Object.setPrototypeOf(EventHub.prototype, new Proxy(Object.prototype, { get: makeStream }));
