import { FormFieldType } from '@helpers/field-types';
import { is } from './filters';
import { CalculatedField, Field, Model, Searchable } from './decorators';
import type { Broadcast } from './broadcast.model';
import type { CalendarEvent } from './calendar-event.model';
import type { FeedComment } from './feed-comment.model';
import type { MissionDescription } from './mission-description.model';
import { Entity, type StoredFile } from './shared/entity';
import { PostType } from './shared/enumerations';
import { audienceLanguagePicker, author, choice, recordGroups, tagPicker, timestamp } from './shared/pickers';
import { part, person, query } from './shared/relations';
import { RoleCondition } from './shared/role-conditions';
import type { User } from './user.model';

const { text, textarea, toggle, datetime } = FormFieldType;

const media = { filterable: false, sortable: false, secondary: true } as const;
const option = { type: toggle, section: 'ADVANCED', filterableAdvanced: true, columnDefinition: { hide: true } } as const;

const ofPoll = { type: text, section: 'ZUVEXAPOLL', filterable: false, columnDefinition: { hide: true } } as const;
const asks = 'getAttributeValue("pollTitle")';
const hasNoForm = 'not getAttributeValue("poll")';

const FILE = ['_id', '_downloadURL', '_filename', 'size', 'mimeType', 'boxId'];
const BROADCAST = [
  ...['_id', 'title', 'userRef', 'date', 'channelId', 'watchersRef', 'finalViewCountList', 'description'],
  ...['disableLikes', 'disableComments', 'disableSharing'],
];
/** The fields of an event that its post shows. */
const EVENT = [
  ...[
    '_id',
    'title',
    'description',
    'startDate',
    'endDate',
    'allDay',
    'startDay',
    'endDay',
    'eventType',
    'address',
    'virtualRoomUrl',
    'tags',
    '_ect',
  ],
  ...['eventInfo', 'totalUserCount', 'usersRef', 'group', 'creatorRef', 'documentsRef', 'photosSrc', 'videosSrc', 'audiosSrc'],
];

/** A course or an article that the post announces. */
type Told = Entity & { title?: string; group?: string[] };

/** A post of the news feed. */
@Model({
  className: 'Feed',
  collectionName: 'feeds',
  icon: 'feed',
  ...query(
    person('user'),
    part('poll', ['_id', 'title', 'slides', 'allowMultiple']),
    part('broadcast', BROADCAST),
    part('event', EVENT),
    person('event.creator'),
    part('event.documents', FILE),
    part('documents', FILE),
    person('sharedFeed.user'),
    part('sharedFeed.documents', FILE),
    part('missiondescription', ['_id', 'title', 'icon']),
    part('plan', ['_id', 'title', 'description', 'background', 'isActive']),
    part('question', ['_id', 'title', 'description', 'isWiki', 'version', 'userRef', 'imageData', 'videoData', 'tags', '_ect']),
  ),
})
export class Feed extends Entity {
  @Searchable()
  @Field({ type: text, filterable: true, icon: 'text-predefined' })
  title?: string;

  @Searchable()
  @Field({
    type: textarea,
    language: 'html',
    filterable: true,
    icon: 'text-predefined',
    allowMention: true,
    allowLinkPreview: true,
  })
  description?: string;

  @Field({
    type: FormFieldType.multiphotos,
    title: 'PHOTOS',
    allowLibrary: true,
    allowGif: true,
    allowUnsplash: true,
    icon: 'camera',
    ...media,
  })
  photosSrc?: string[];

  @Field({ type: FormFieldType.video, title: 'VIDEO', allowLibrary: true, icon: 'videocamera', ...media })
  videoSrc?: string;

  @Field({ type: FormFieldType.audio, title: 'AUDIO', icon: 'microphone', ...media })
  audioSrc?: string;

  @Field({ type: FormFieldType.autocomplete, collectionName: 'files', multiple: true, icon: 'attachment', ...media })
  documents?: StoredFile[];
  documentsRef?: string[];

  @Field({
    ...recordGroups,
    title: 'GROUPS',
    required: true,
  })
  group?: string[];

  @Field({ ...audienceLanguagePicker, required: true, filterable: true })
  language?: string;

  @Searchable()
  @Field({ ...tagPicker('feeds'), secondary: true, filterable: true })
  tags?: string[];

  // A question: one with a few answers, or a poll with a form of its own
  @Field({ ...ofPoll, title: 'ZUVEXAPOLL', placeholder: 'POLLTITLE', condition: hasNoForm })
  pollTitle?: string;
  @Field({ ...ofPoll, required: true, condition: asks })
  pollQuestion1?: string;
  @Field({ ...ofPoll, required: true, condition: asks })
  pollQuestion2?: string;
  @Field({ ...ofPoll, condition: asks })
  pollQuestion3?: string;
  @Field({ ...ofPoll, condition: asks })
  pollQuestion4?: string;
  @Field({ ...ofPoll, condition: asks })
  pollQuestion5?: string;
  @Field({ ...ofPoll, type: toggle, condition: asks })
  pollHideResults?: boolean;

  @Field({
    ...ofPoll,
    type: FormFieldType.autocomplete,
    title: 'POLLLINKEXISTING',
    collectionName: 'missiondescriptions',
    clearable: true,
    condition: 'not getAttributeValue("pollTitle")',
    filters: [[is('type', 'eq', 'poll'), is('isFeed', 'neq', true)]],
  })
  poll?: MissionDescription | null;

  // When it is visible
  @Field({
    ...choice(PostType.POSTNOW, PostType.SCHEDULE),
    clearable: false,
    section: 'PUBLICATION',
    columnDefinition: { hide: true },
  })
  postType?: PostType;

  /** The date on which a scheduled post appears. */
  @Field({
    type: datetime,
    section: 'PUBLICATION',
    condition: `postType == "${PostType.SCHEDULE}" or showCalendar == 1`,
    required: `postType == "${PostType.SCHEDULE}"`,
    // Without a start, it is the day on which the post appears.
    externalValidators: [{ externalFieldName: 'endDate', rule: 'lowerOrUndefined' }],
    filterable: true,
    sortable: true,
  })
  startDate?: string | Date;

  @Field({ type: toggle, section: 'PUBLICATION', columnDefinition: { hide: true } })
  showCalendar?: boolean;

  @Field({
    type: datetime,
    section: 'PUBLICATION',
    condition: 'showCalendar == 1',
    externalValidators: [{ externalFieldName: 'startDate', rule: 'higher' }],
    filterable: true,
    sortable: true,
    columnDefinition: { hide: true },
  })
  endDate?: string | Date;

  /** Featured. */
  @Field({
    type: toggle,
    title: 'FEATURED',
    section: 'PUBLICATION',
    condition: RoleCondition.isNewsCreator,
    deleteOnHidden: false,
    filterable: true,
  })
  sticky?: boolean;

  // What readers can do
  @Field(option)
  requireReadReceipts?: boolean;

  /** Offers a translation to readers with another language. */
  @Field(option)
  enableTranslation?: boolean;

  @Field({ ...option, allowTitle: 'ALLOWNOTIFICATIONS' })
  disableNotifications?: boolean;

  @Field({ ...option, allowTitle: 'ALLOWLIKES' })
  disableLikes?: boolean;

  @Field({ ...option, allowTitle: 'ALLOWCOMMENTS' })
  disableComments?: boolean;

  @Field({ ...option, allowTitle: 'ALLOWSHARING', condition: RoleCondition.hasSocialsharing })
  disableSharing?: boolean;

  @Field({ ...author, title: 'AUTHOR' })
  user?: User;
  userRef?: string;

  /** When the post was published. `startDate` may be its day in the calendar. */
  @Field({ ...timestamp, visible: false, columnDefinition: { width: 180 } })
  date?: string | Date;

  /** False while the post waits for its release. Until then its groups are in `unvalidatedGroup`. */
  validated?: boolean;
  unvalidatedGroup?: string[];
  userLanguage?: string;
  mentions?: { id: string; content?: string }[];
  /** The form from which the post was made. Such posts can't be edited in the news. */
  missiondescriptionRef?: string;

  // What the post shows besides its own text
  pollRef?: string;
  pollIsLong?: boolean;
  broadcast?: Broadcast;
  broadcastRef?: string;
  event?: CalendarEvent;
  eventRef?: string;
  linkPreviews?: { url?: string; originalURL?: string; title?: string; image?: string }[];
  /** The sizes of the pictures, in the same order. With them, the right room is kept while the pictures load. */
  mediaDimension?: ({ width: number; height: number } | null)[];
  /** The post that this one shares, reduced to what all readers may see: they may not be allowed to read the original. */
  sharedFeed?: Feed;
  sharedFeedRef?: string;
  plan?: Told;
  planRef?: string;
  question?: Told;
  questionRef?: string;

  // Counted by the backend when the post is read
  @CalculatedField()
  likesCount?: number;
  @CalculatedField()
  viewsCount?: number;
  @CalculatedField()
  readsCount?: number;
  @CalculatedField()
  isLikedByMe?: boolean;
  @CalculatedField()
  isViewedByMe?: boolean;
  @CalculatedField()
  isReadByMe?: boolean;
  @CalculatedField()
  readReceipts?: { userId: string; read: boolean }[];
  /** The latest comment. */
  @CalculatedField()
  firstComment?: FeedComment;
  @CalculatedField()
  commentsCount?: number;

  // The chart of the poll
  @CalculatedField()
  pollIsAnswered?: boolean;
  /** The form of the poll was archived or deleted. */
  @CalculatedField()
  pollIsOver?: boolean;
  @CalculatedField()
  pollChartDefinition?: object;
  @CalculatedField()
  pollChartConfig?: object;
  @CalculatedField()
  pollTotal?: number;
  @CalculatedField()
  pollBarTotal?: number;
}
