/** Tiles of what should be seen first: posts, courses, badges. */
import { type TemplateResult, html, nothing } from 'lit';
import '../foundation/components/zux-icon';
import { lessonAvailableFrom } from '@helpers/availability';
import { type DateInput, formatDate, isDateAfter, relativeTimeFromNow } from '@helpers/dates';
import { type FileReference, fileIconFromExtension } from '@helpers/file-types';
import { getFeedMedia } from '@helpers/feed-media';
import { dispatchGlobalEvent, readSession } from '@helpers/host-bridge';
import { compactList } from '@helpers/objects';
import { userDisplayName } from '@helpers/text';
import { translateKey } from '@helpers/texts';
import '../widgets/zux-avatar';
import '../widgets/zux-tag';
import { actionsFor } from './card-actions';
import type { CardEntry, CardUser, MediaBadge } from './card-entry';
import { type AnyRecord, iconOf, pictureOf, textOf } from './entries/record-parts';
import { onCardUserClicked } from './entries/user-click';
import type { EntityView, OtherCard } from './card-view';
import type { Listeners } from './late-element';

/**
 * Comes in two shapes: a course that holds its plan in `plan`, or the plan itself without that
 * wrapper. `isLocked` accepts both by falling back to the item.
 */
interface Course {
  plan?: AnyRecord | null;
  assignmentDate?: DateInput | null;
}

/** The days of waiting begin when somebody gets the course. Before, only a date in the calendar keeps him from choosing it. */
export const isLocked = (item: Course): boolean =>
  lessonAvailableFrom((item.plan ?? item) as AnyRecord, item.assignmentDate ?? new Date(0));

/**
 * Answers in one of three forms: the tag and properties of an element to create, a finished
 * template for the simple tiles, or undefined for a type that has no sticky form, which the caller
 * has to handle. Only posts bring listeners along.
 */
export function stickyCard(view: EntityView): OtherCard | TemplateResult | undefined {
  const { item, entityType } = view;
  const sticky = (entry: CardEntry): OtherCard => ({ tag: 'zux-card-sticky', properties: { entry, type: entityType } });
  switch (entityType) {
    case 'feeds':
      return { ...sticky(stickyPost(view)), listeners: postListeners(view) };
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
    // The avatar gets the name as its text only when there is no picture, so the two never
    // compete.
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

/**
 * `outerClicked` stops the event and asks the app, through a global event, to open the dialog. It
 * passes the original item rather than the card entry, which holds only what the tile shows.
 */
const postListeners = ({ item, host }: EntityView): Listeners => ({
  userClicked: (event) => onCardUserClicked(event, item),
  outerClicked: (event) => {
    event.stopPropagation();
    dispatchGlobalEvent('_globalEvent', host, { type: 'feed-dialog', eventTarget: 'app-feeds', params: { feed: item } });
  },
});

function stickyPlan(item: Course & AnyRecord, entityType: string): CardEntry {
  // Under `courses` the item is never taken for a plan: if its plan is missing, the entry stays
  // empty. For `plans` and `courses-small` the item itself may be the plan.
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
  date?: DateInput | null;
  startDate?: DateInput | null;
  _ect?: DateInput;
  postType?: string;
  user?: CardUser | null;
  userRef?: string;
  requireReadReceipts?: boolean;
  isReadByMe?: boolean;
  documents?: FileReference[] | null;
}

/**
 * Turns a post into the entry of a sticky card. The helpers for the badges return undefined when
 * theirs does not apply, and `compactList` removes those gaps.
 */
function stickyPost({ item, classes, secondaryActions }: EntityView): CardEntry {
  const post = item as Post;
  // `||` also skips empty strings, so a post with an empty description falls through to its poll
  // title, and further down to its title.
  const text = post.descriptionTranslated || post.description || post.pollTitle;
  // Only the first source is used; with no media `picture` is undefined.
  const [picture] = getFeedMedia(item, true).mediaSrc;
  // The category is the first tag in capitals: "news" gives "NEWS", and no tags give an empty
  // string. The age is counted from the first of `date`, `startDate` and `_ect` that is set; a
  // post with none of them counts from the present moment.
  return {
    category: post.tags?.[0]?.toUpperCase() ?? '',
    title: text || textOf(post.title),
    buttonText: translateKey('READMORE'),
    subheadings: [relativeTimeFromNow(post.date ?? post.startDate ?? post._ect ?? new Date())],
    postedBy: post.user?._id ? userDisplayName(post.user) : undefined,
    // Does nothing, because opening the post is the work of the `outerClicked` listener in
    // `postListeners`.
    handler: () => undefined,
    imgSrc: picture as string | undefined,
    icon: post.documents?.[0] ? fileIconFromExtension(post.documents[0]) : 'feed',
    user: post.user,
    mediaBadges: compactList([toReadBadge(post), scheduledBadge(post)]),
    secondaryActionSheet: secondaryActions ? actionsFor(secondaryActions, item) : undefined,
    ...(classes.has('layout-01') && { actionIconSize: 'medium', avatarIconSize: 'small' }),
  };
}

/**
 * Asks for a receipt only from readers who still owe one: not from the post's own author, and not
 * again once it has been read.
 */
function toReadBadge({ requireReadReceipts, userRef, isReadByMe }: Post): MediaBadge | undefined {
  const isOwn = userRef === readSession<{ userId?: string }>()?.userId;
  if (!requireReadReceipts || isOwn || isReadByMe) return undefined;
  return { text: translateKey('TOREAD'), color: 'danger', icon: 'luxury-glasses', position: { top: true, left: true } };
}

function scheduledBadge({ startDate, postType }: Post): MediaBadge | undefined {
  // The start is compared with the clock at each call, so the badge is gone the next time the
  // entry is built after that moment.
  if (postType !== 'schedule' || !isDateAfter(startDate, new Date())) return undefined;
  // Uses the same corner as the badge for unread posts. A post can have both, and then this one
  // comes second in the list.
  return {
    text: formatDate(startDate, 'L LT'),
    color: 'energized',
    icon: 'calendar',
    position: { top: true, left: true },
    iconOnlyInHeaderView: true,
  };
}
