/**
 * The cards that are no rows: which element draws them, and what each is given of a record. This file loads with the
 * first of them.
 */
import { type TemplateResult, html, nothing } from 'lit';
import '../foundation/components/zux-icon';
import { userMarkdown, wordsOfMarkup } from '../foundation/fields/user-markup';
import type { EntityAction } from '../foundation/helpers/actions';
import { lessonAvailableFrom } from '../foundation/helpers/availability';
import { type DateInput, formatDate, isDateAfter, relativeTimeFromNow } from '../foundation/helpers/dates';
import { getFeedMedia } from '../foundation/helpers/feed-media';
import { fileIconFromExtension, getFileColor, isVideoFile, mediaKindOf } from '../foundation/helpers/file-types';
import { designSystemPipes } from '../foundation/helpers/format';
import { readSession } from '../foundation/helpers/host-bridge';
import { compactList } from '../foundation/helpers/objects';
import { translateStoredText, userDisplayName } from '../foundation/helpers/text';
import { type TextParams, translateKey } from '../foundation/helpers/texts';
import '../widgets/zux-avatar';
import { colorForIndex } from '../widgets/zux-avatar';
import '../widgets/zux-tag';
import { actionsFor } from './card-actions';
import type { CardEntry, CardUser, MediaBadge } from './card-entry';
import { previewOf, toListEntry } from './entries/list-entry';
import { colorRowEntry, kanbanEntry } from './entries/mission-entry';
import { type AnyRecord, iconOf, pictureOf, textOf } from './entries/record-parts';

/** A record, and where it is shown. */
export interface EntityView {
  item: AnyRecord;
  entityType: string;
  classes: ReadonlySet<string>;
  index: number;
  isGridCell: boolean;
  profileSummary: boolean;
  secondaryActions?: EntityAction[] | null;
}

export interface OtherCard {
  tag: string;
  properties: Record<string, unknown>;
  /** Beside those that all cards get. */
  classes?: string;
  /** What stands in the card's slots. */
  content?: TemplateResult;
}

type Card = (view: EntityView) => OtherCard | TemplateResult | undefined;

const withEntry =
  (tag: string, toEntry: (view: EntityView) => object): Card =>
  (view) => ({ tag, properties: { entry: toEntry(view) } });

const recordItself = ({ item, isGridCell }: EntityView): object => ({ ...item, isGridCell });

const CARDS: Partial<Record<string, Card>> = {
  'card-sticky': stickyCard,
  'card-list-color': withEntry('zux-card-list-color', ({ item, entityType, index, classes }) =>
    colorRowEntry(item, entityType, colorForIndex(index), classes.has('horizontal')),
  ),
  'card-kanban': withEntry('zux-card-kanban', ({ item, entityType }) => kanbanEntry(item, entityType)),
  'card-plan': withEntry('zux-card-plan', planEntry),
  'card-cell': withEntry('zux-card-cell', cellEntry),
  'card-image': withEntry('zux-card-image', imageEntry),
  'card-course': courseCard('zux-card-course'),
  'card-course-row': courseCard('zux-card-course-row'),
  'card-incentive': withEntry('zux-card-incentive', recordItself),
  'card-incentive-rank': withEntry('zux-card-incentive-rank', recordItself),
  'card-battle': withEntry('zux-card-battle', recordItself),
  'card-battle-history': withEntry('zux-card-battle-history', recordItself),
  'card-menu': withEntry('zux-card-menu', ({ item, isGridCell }) => ({
    icon: iconOf(item['icon']),
    title: textOf(item['title']),
    count: item['count'],
    isGridCell,
  })),
  'card-template': templateCard,
  'card-file': fileCard,
  'card-notification': notificationCard,
  'card-recommendation': ({ item, entityType }) => ({
    tag: 'zux-card-recommendation',
    properties: { entry: item, type: entityType === 'lessons' ? 'lesson' : 'plan' },
  }),
};

/** A type that nobody knows is a row. */
export const cardFor = (displayType: string): Card =>
  (Object.hasOwn(CARDS, displayType) && CARDS[displayType]) ||
  (({ item, entityType }) => ({ tag: 'zux-card-list', properties: { entry: toListEntry(item, entityType) } }));

interface Course {
  plan?: AnyRecord | null;
  assignmentDate?: DateInput | null;
}

const isLocked = (item: Course): boolean =>
  lessonAvailableFrom((item.plan ?? item) as AnyRecord, item.assignmentDate ?? new Date());

function courseCard(tag: string): Card {
  return ({ item, isGridCell, profileSummary }) => ({
    tag,
    properties: {
      entry: { ...item, isGridCell, isLocked: isLocked(item) },
      hideLessonsCount: isGridCell,
      profileSummary,
    },
  });
}

function planEntry({ item, isGridCell }: EntityView): CardEntry {
  return {
    imgSrc: pictureOf(item['background']),
    heading: textOf(item['title']),
    isGridCell,
    tagElements: item['archived'] === true ? [{ innerHTML: translateKey('ARCHIVED'), color: 'stable' }] : undefined,
  };
}

function imageEntry({ item, isGridCell }: EntityView): CardEntry {
  return { imgSrc: pictureOf(item['background'], item['icon']), isGridCell, title: textOf(item['title']) };
}

const PICTURES = ['photos', 'files', 'giphy', 'unsplash'];

function cellEntry({ item, entityType, isGridCell, secondaryActions }: EntityView): CardEntry {
  const actions = actionsFor(secondaryActions, item);
  if (entityType === 'users' || entityType === 'broadcasts') {
    const { hasViewedStory, hasStoryToView, hasLiveVideo, hasRecordedVideo } = item as NonNullable<CardEntry['avatarParams']>;
    const user = (entityType === 'users' ? item : item['user']) as CardUser;
    return { user, avatarParams: { hasViewedStory, hasStoryToView, hasLiveVideo, hasRecordedVideo }, actions, isGridCell };
  }
  if (!PICTURES.includes(entityType)) {
    return { icon: iconOf(item['icon']), title: textOf(item['title']), actions, isGridCell };
  }
  const address = pictureOf(item['value'], item['_downloadURL'], item['url']);
  const isVideo = item['type'] === 'video' || isVideoFile(address);
  return {
    imgSrc: previewOf({ _downloadURL: address }) ?? address,
    mediaIcons: isVideo ? [{ name: 'play', position: { middle: true } }] : [],
    actions,
    isGridCell,
  };
}

function templateCard({ item, secondaryActions }: EntityView): OtherCard {
  return {
    tag: 'zux-card-template',
    properties: {
      heading: textOf(item['title']),
      description: textOf(item['text']),
      image: pictureOf(item['icon'], item['background']),
      tags: item['tags'],
      topRightActions: secondaryActions,
    },
  };
}

function fileCard({ item }: EntityView): OtherCard {
  const { size, _downloadURL } = item;
  return {
    tag: 'zux-card-file',
    properties: {
      heading: item['_filename'],
      subheading: typeof size === 'number' ? designSystemPipes.fileSize.transform(size) : undefined,
      icon: fileIconFromExtension(item),
      iconColor: getFileColor(item),
      type: mediaKindOf(item),
      imgSrc: previewOf(item),
      _downloadURL,
    },
    classes: 'document autocomplete feed',
  };
}

const NOTIFICATION_ICONS: Partial<Record<string, string>> = {
  ...{
    feeds: 'feed',
    missions: 'mission',
    questions: 'question',
    wikis: 'wiki',
    channel: 'chat',
    channels: 'chat',
    chats: 'chat',
  },
  ...{ courses: 'courses', plans: 'courses', lessons: 'courses', calendarEvents: 'calendar' },
};

interface Notification {
  title?: string;
  body?: string;
  entityType?: string;
  params?: TextParams;
  scheduledDate?: DateInput;
  _ect?: DateInput;
  isViewedByMe?: boolean;
  data?: {
    customParams?: TextParams;
    replaceContent?: boolean;
    rightMediaSrc?: string;
    sender_photo?: string;
    iconName?: string;
  } | null;
}

export const getNotificationIcon = ({ entityType = '' }: Notification): string =>
  (Object.hasOwn(NOTIFICATION_ICONS, entityType) && NOTIFICATION_ICONS[entityType]) || 'activity';

function notificationCard(view: EntityView): OtherCard {
  const item = view.item as Notification;
  const { data } = item;
  const params = item.params ?? data?.customParams;
  const body = translateStoredText(item.body ?? '', params);
  const date = item.scheduledDate ?? item._ect;
  const sender = pictureOf(data?.sender_photo);
  return {
    tag: 'zux-card-notification',
    properties: {
      // Mentions become their names.
      body: data?.replaceContent
        ? html`
            ${wordsOfMarkup(body)}
          `
        : body,
      notificationTitle: translateStoredText(item.title ?? '', params),
      timeAgo: date ? relativeTimeFromNow(date) : undefined,
      imgSrc: data?.rightMediaSrc,
    },
    classes: item.isViewedByMe ? '' : 'unread',
    content: sender
      ? html`
          <zux-avatar slot="item-left" .imgSrc=${sender}></zux-avatar>
        `
      : html`
          <zux-icon
            slot="item-left"
            size="large"
            color="app-color"
            name=${data?.iconName ?? getNotificationIcon(item)}
          ></zux-icon>
        `,
  };
}

function stickyCard(view: EntityView): OtherCard | TemplateResult | undefined {
  const { item, entityType } = view;
  const sticky = (entry: CardEntry): OtherCard => ({ tag: 'zux-card-sticky', properties: { entry, type: entityType } });
  switch (entityType) {
    case 'feeds':
      return sticky(stickyPost(view));
    case 'courses':
    case 'plans':
    case 'courses-small':
      return sticky(stickyPlan(item, entityType));
    case 'badges':
      return html`
        <div class="tile">
          <zux-tag size="extra-large" .icon=${iconOf(item['icon'])} .customColor=${item['color'] as string}></zux-tag>
          ${textOf(item['title']) || nothing}
        </div>
      `;
    case 'tenants': {
      const picture = pictureOf(item['icon']);
      return html`
        <div class="tile">
          <zux-avatar .imgSrc=${picture} .iconText=${picture ? undefined : textOf(item['name'])}></zux-avatar>
          ${textOf(item['name']) || nothing}
        </div>
      `;
    }
    default:
      return undefined;
  }
}

function stickyPlan(item: Course & AnyRecord, entityType: string): CardEntry {
  const plan = entityType === 'courses' ? item.plan : (item.plan ?? item);
  if (!plan) return {};
  return {
    title: textOf(plan['title']),
    imgSrc: pictureOf(plan['background']),
    isLocked: isLocked({ plan, assignmentDate: item.assignmentDate }),
    isBookmarked: Boolean(plan['isSelfAssigned']),
  };
}

interface Post {
  tags?: string[] | null;
  descriptionTranslated?: string;
  description?: string;
  pollTitle?: string;
  title?: string;
  startDate?: DateInput | null;
  _ect?: DateInput;
  postType?: string;
  user?: CardUser | null;
  userRef?: string;
  requireReadReceipts?: boolean;
  isReadByMe?: boolean;
}

function stickyPost({ item, classes, secondaryActions }: EntityView): CardEntry {
  const post = item as Post;
  const text = post.descriptionTranslated || post.description || post.pollTitle;
  const [picture] = getFeedMedia(item, true).mediaSrc;
  return {
    category: post.tags?.[0]?.toUpperCase() ?? '',
    title: text
      ? html`
          ${userMarkdown(text)}
        `
      : textOf(post.title),
    buttonText: translateKey('READMORE'),
    subheadings: [relativeTimeFromNow(post.startDate ?? post._ect ?? new Date())],
    postedBy: post.user?._id ? userDisplayName(post.user) : undefined,
    handler: () => undefined,
    imgSrc: picture as string | undefined,
    user: post.user,
    mediaBadges: compactList([toReadBadge(post), scheduledBadge(post)]),
    secondaryActionSheet: secondaryActions ? actionsFor(secondaryActions, item) : undefined,
    ...(classes.has('layout-01') && { actionIconSize: 'medium', avatarIconSize: 'small' }),
  };
}

function toReadBadge({ requireReadReceipts, userRef, isReadByMe }: Post): MediaBadge | undefined {
  const isOwn = userRef === readSession<{ userId?: string }>()?.userId;
  if (!requireReadReceipts || isOwn || isReadByMe) return undefined;
  return { text: translateKey('TOREAD'), color: 'danger', icon: 'luxury-glasses', position: { top: true, left: true } };
}

function scheduledBadge({ startDate, postType }: Post): MediaBadge | undefined {
  if (postType !== 'schedule' || !isDateAfter(startDate, new Date())) return undefined;
  return {
    ...{ text: formatDate(startDate, 'L LT'), color: 'energized', icon: 'calendar' },
    ...{ position: { top: true, left: true }, iconOnlyInHeaderView: true },
  };
}
