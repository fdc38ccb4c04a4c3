/** Reports what people do, under names that the evaluations use. Callers neither wait nor get an answer. */
import { Injectable, inject } from '@angular/core';
import type { AnyRecord, EntityBase } from '@contract/wire';
import { TrackService } from './track.service';

// prettier-ignore
const NAMES = [
  'generalOpenApp', 'generalLeaveApp', 'generalPlus', 'generalCreateRequest', 'generalCreateTask', 'generalChat', 'generalCalendar',
  'generalProfile', 'enableDarkTheme', 'disableDarkTheme', 'activateLowPowerMode', 'desactivateLowPowerMode',
  'missionDescription', 'missionBook', 'missionUnbook', 'missionStart', 'missionContinue', 'missionDownload', 'missionAssign',
  'missionOpenValidate', 'missionUploadOffline', 'poll', 'photoAnnotate', 'requestPlus', 'requestSubmit',
  'widgetRequestsTab', 'widgetTasksTab', 'widgetMissionsTab', 'widgetRequests Extend', 'widgetRequests Minimize',
  'widgetTasks Extend', 'widgetTasks Minimize', 'widgetMissions Extend', 'widgetMissions Minimize',
  'documentSection', 'documentOpen', 'newsfeedNews', 'newsfeedLike', 'newsfeedPostComment',
  'chatSendMessage', 'chatOpen', 'chatOpenTeam',
] as const;

/**
 * The union of the strings in `NAMES`. It works because that list is declared `as const`; without
 * it the type would widen to `string` and a misspelled event would compile.
 */
export type UsageEventName = (typeof NAMES)[number];

/** The id and the kind of the record that an event is about, never the texts that people wrote in it. */
const about = (prefix: string, record: Partial<EntityBase> | null | undefined, fields: string[]): Record<string, unknown> =>
  Object.fromEntries(fields.map((field) => [`${prefix}_${field.replace(/^_/, '')}`, record?.[field]]));

@Injectable({ providedIn: 'root' })
export class EventTrackingService {
  /**
   * Maps each name to itself, so that callers can write `events.missionStart`.
   * `Object.fromEntries` loses the literal types, and the cast restores them. Names with a space
   * need brackets, as in `events['widgetTasks Extend']`.
   */
  readonly events = Object.fromEntries(NAMES.map((name) => [name, name])) as { [Name in UsageEventName]: Name };

  private readonly track = inject(TrackService);

  trackEvent(event: UsageEventName, properties?: object): void {
    this.track.track(event, properties);
  }

  /**
   * Sends a fixed choice of fields, each under the prefix. The leading underscore of `_id` is cut
   * first, so the key is `mission_id` and not `mission__id`. Without a mission the same keys are
   * sent with undefined values, and the event itself still goes out.
   */
  trackMissionEvent(event: UsageEventName, mission?: Partial<AnyRecord> | null): void {
    this.trackEvent(event, about('mission', mission, ['_id', 'type', 'status', 'descriptionRef', 'locationRef']));
  }

  trackMissionSelectEvent(event: UsageEventName, mission?: Partial<AnyRecord> | null): void {
    this.trackMissionEvent(event, mission);
  }

  /**
   * The keys are `post_id`, `post_postType` and `post_language`. A field that should also be
   * reported has to be added to this list, since nothing else of the post is passed on.
   */
  trackNewsFeedEvent(event: UsageEventName, post?: Partial<EntityBase> | null): void {
    this.trackEvent(event, about('post', post, ['_id', 'postType', 'language']));
  }

  /**
   * Accepts any object, because the fields are read by name and a missing one gives undefined. The
   * event name is fixed here, unlike in the methods for missions and posts.
   */
  trackDocumentOpenEvent(file?: object | null): void {
    this.trackEvent(
      'documentOpen',
      about('document', file as Partial<EntityBase> | null | undefined, ['_id', 'mimeType', 'origin']),
    );
  }

  /** A team's channel was opened. */
  trackChannelEvent(channel?: Partial<EntityBase> | null): void {
    this.trackEvent('chatOpenTeam', about('channel', channel, ['_id']));
  }

  /** A chat with one person was opened. */
  trackChatEvent(channel?: Partial<EntityBase> | null): void {
    this.trackEvent('chatOpen', about('channel', channel, ['_id']));
  }
}
