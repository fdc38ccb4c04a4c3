/**
 * The cards that are no rows: which element draws them, and what each is given of a record. This file loads with the
 * first of them.
 */
import { translateKey } from '@helpers/texts';
import { colorForIndex } from '../widgets/zux-avatar';
import '../widgets/zux-tag';
import type { CardEntry } from './card-entry';
import type { Card, EntityView, OtherCard } from './card-view';
import { toListEntry } from './entries/list-entry';
import { colorRowEntry, kanbanEntry } from './entries/mission-entry';
import { type AnyRecord, iconOf, pictureOf, textOf } from './entries/record-parts';
import { feedEntry, feedListeners } from './feed-card';
import { cellEntry, fileCard, imageEntry, mediaCard } from './media-cards';
import { notificationCard } from './notification-card';
import { isLocked, stickyCard } from './sticky-card';

/**
 * Makes a card that has nothing but an entry: no listeners, classes or content. The entry is
 * worked out anew for each view, not when the table is built.
 */
const withEntry =
  (tag: string, toEntry: (view: EntityView) => object): Card =>
  (view) => ({ tag, properties: { entry: toEntry(view) } });

/**
 * Copies the record, so the flag is never written into the caller's object. It comes after the
 * spread and thus wins over a field of the same name.
 */
const recordItself = ({ item, isGridCell }: EntityView): object => ({ ...item, isGridCell });

/**
 * Some values are cards and some are calls that make one while the module loads. Those calls may
 * name courseCard and planEntry, which stand further down, because function declarations are
 * hoisted; as constants they would fail here. The type is partial, so a lookup may give undefined.
 */
const CARDS: Partial<Record<string, Card>> = {
  'card-sticky': stickyCard,
  'card-feed': (view) => ({ tag: 'zux-card-feed', properties: { entry: feedEntry(view) }, listeners: feedListeners(view) }),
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
    properties: { entry: item, type: entityType === 'lessons' || item['type'] === 'lesson' ? 'lesson' : 'plan' },
  }),
};

/** A display type that is not listed here is drawn as a row. */
export const cardFor = (displayType: string): Card =>
  (Object.hasOwn(CARDS, displayType) && CARDS[displayType]) ||
  (({ item, entityType, customModel }) => ({
    tag: 'zux-card-list',
    properties: { entry: toListEntry(item, entityType, customModel) },
  }));

/** While the menu of a tile is open, the tile looks as it does under the pointer. */
function keepHovered({ currentTarget, detail }: CustomEvent): void {
  // The browser sets currentTarget only while the event is being handled, so it has to be read at
  // once. Boolean matters as well: with an undefined second argument toggle would flip the class
  // instead of removing it.
  (currentTarget as HTMLElement).classList.toggle('hovered', Boolean(detail));
}

/**
 * Serves the tile and the row, which differ only in their tag. The lock is worked out from the
 * whole record and set after the spread, so it replaces any isLocked that the record carries.
 */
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

/**
 * Only a strict true counts as archived. A missing value or a text leaves tagElements undefined.
 * The markup of the tag is the translation of a fixed key, not a text of the record.
 */
function planEntry({ item, isGridCell }: EntityView): CardEntry {
  return {
    imgSrc: pictureOf(item['background']),
    heading: textOf(item['title']),
    isGridCell,
    tagElements: item['archived'] === true ? [{ innerHTML: translateKey('ARCHIVED'), color: 'stable' }] : undefined,
  };
}

/**
 * The element reports a chosen action by an event whose detail is the function itself. The
 * listener calls it with the record of this card and passes over a detail of another type.
 */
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
