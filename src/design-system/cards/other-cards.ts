/**
 * The cards that are no rows: which element draws them, and what each is given of a record. This file loads with the
 * first of them.
 */
import { html } from 'lit';
import { loadElement } from '../element-registry';
import '../foundation/components/zux-icon';
import { wordsOfMarkup } from '../foundation/fields/user-markup';
import { type DateInput, relativeTimeFromNow } from '../foundation/helpers/dates';
import { getFeedMedia } from '../foundation/helpers/feed-media';
import { fileIconFromExtension, getFileColor, isImageFile, isVideoFile, mediaKindOf } from '../foundation/helpers/file-types';
import { designSystemPipes } from '../foundation/helpers/format';
import { isWebHost } from '../foundation/helpers/device';
import { compactList } from '../foundation/helpers/objects';
import { translateStoredText, userDisplayName } from '../foundation/helpers/text';
import { type TextParams, translateKey } from '../foundation/helpers/texts';
import '../widgets/zux-avatar';
import { colorForIndex } from '../widgets/zux-avatar';
import '../widgets/zux-tag';
import { actionsFor } from './card-actions';
import type { CardEntry, CardUser } from './card-entry';
import { asTyped } from '../widgets/render-tag';
import { feedToCardEntry } from './entries/feed-entry';
import { previewOf, toListEntry } from './entries/list-entry';
import { toMediaCardConfig } from './entries/media-entry';
import { colorRowEntry, kanbanEntry } from './entries/mission-entry';
import { questionToCardEntry } from './entries/question-entry';
import { type AnyRecord, iconOf, pictureOf, textOf } from './entries/record-parts';
import type { Card, EntityView, OtherCard } from './card-view';
import { isLocked, stickyCard } from './sticky-card';

const withEntry =
  (tag: string, toEntry: (view: EntityView) => object): Card =>
  (view) => ({ tag, properties: { entry: toEntry(view) } });

const recordItself = ({ item, isGridCell }: EntityView): object => ({ ...item, isGridCell });

const CARDS: Partial<Record<string, Card>> = {
  'card-sticky': stickyCard,
  'card-feed': withEntry('zux-card-feed', feedEntry),
  'card-media': mediaCard,
  'card-list-color': withEntry('zux-card-list-color', ({ item, entityType, index, classes }) =>
    colorRowEntry(item, entityType, colorForIndex(index), classes.has('horizontal')),
  ),
  'card-kanban': withEntry('zux-card-kanban', ({ item, entityType }) => kanbanEntry(item, entityType)),
  'card-plan': withEntry('zux-card-plan', planEntry),
  'card-cell': (view) => ({
    tag: 'zux-card-cell',
    properties: { entry: cellEntry(view) },
    listeners: { moreActionsClicked: keepHovered },
  }),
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

/** A tile whose menu is open looks as under the pointer. */
function keepHovered({ currentTarget, detail }: CustomEvent): void {
  (currentTarget as HTMLElement).classList.toggle('hovered', Boolean(detail));
}

function feedEntry(view: EntityView): CardEntry {
  const { item, entityType, host, offers, secondaryActions } = view;
  return { ...feedFace(item, entityType, host), ...offers, actions: actionsFor(secondaryActions, item) };
}

function feedFace(item: AnyRecord, entityType: string, host: HTMLElement): CardEntry {
  switch (entityType) {
    case 'feeds':
    case 'blog':
      return feedToCardEntry(item, host);
    case 'questions':
      return questionToCardEntry(item, host);
    case 'photos': {
      const { user, location } = item as { user?: CardUser | null; location?: AnyRecord | null };
      const address = pictureOf(item['value']);
      return {
        user,
        subheadings: compactList([userDisplayName(user), textOf(location?.['title'])]).map(asTyped),
        fieldTitle: textOf(item['fieldTitle']),
        mediaSrc: compactList([address]),
        mediaType: isVideoFile(address) ? 'video' : 'photo',
        extraClass: 'photos',
      };
    }
    default: {
      const { type, mediaSrc } = getFeedMedia(item);
      return { ...toListEntry(item, entityType), description: textOf(item['description']), mediaSrc, mediaType: type };
    }
  }
}

function mediaCard(view: EntityView): OtherCard {
  const { item, secondaryActions, entityType, selected, displaySize, useCellOverlay, host } = view;
  const mode = selected ? 'selection' : 'default';
  const tell = (isSelection: boolean) => (event: Event) => {
    event.stopPropagation();
    host.emit('mediaSelected', isSelection);
  };
  return {
    tag: 'zux-card-media',
    properties: {
      ...toMediaCardConfig(item, secondaryActions, entityType, mode, displaySize, useCellOverlay),
      isSelectable: view.isSelectable ?? true,
    },
    listeners: { checkboxClicked: tell(true), click: tell(false) },
  };
}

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
  const address = pictureOf(item['value'], item['_downloadURL'], item['url'], item['preview_url']);
  const isVideo = item['type'] === 'video' || isVideoFile(address);
  // Many files are none.
  const isPicture =
    PICTURES.includes(entityType) && (entityType !== 'files' || isVideo || isImageFile(item) || isImageFile(address));
  if (!isPicture) {
    const icon = entityType === 'files' ? fileIconFromExtension(item) : iconOf(item['icon']);
    return { icon, title: textOf(item['title']) || textOf(item['_filename']), actions, isGridCell };
  }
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
    listeners: { action: ({ detail }) => typeof detail === 'function' && (detail as (item: AnyRecord) => unknown)(item) },
  };
}

const VIEWER = 'zux-form-document-dialog';

/** Opens a document over the page. */
export async function showDocument(item: AnyRecord, host: HTMLElement): Promise<void> {
  if (!(await loadElement(VIEWER))) return;
  const dialog = document.createElement(VIEWER);
  Object.assign(dialog, { document: item, modalMode: mediaKindOf(item) === 'video' });
  const motion = isWebHost(host) ? 'fade' : 'slideY';
  const { presentModal } = await import('../foundation/overlays/presenters');
  await presentModal(dialog, null, 'transparent', `${motion}EnterAnimation`, `${motion}LeaveAnimation`, true);
}

function fileCard({ item, host }: EntityView): OtherCard {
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
    listeners: { click: () => void showDocument(item, host) },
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
  ...{ courses: 'courses', plans: 'courses', lessons: 'courses', calendarEvents: 'calendar', memos: 'task' },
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
    /** What it is about. */
    entityType?: string;
    customIcon?: string;
  } | null;
}

export function getNotificationIcon({ data, entityType = data?.entityType ?? '' }: Notification): string {
  return data?.customIcon || (Object.hasOwn(NOTIFICATION_ICONS, entityType) && NOTIFICATION_ICONS[entityType]) || 'activity';
}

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
