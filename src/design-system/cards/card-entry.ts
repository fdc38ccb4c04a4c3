/**
 * What a card shows of a record. Mappers make an entry of a record, cards draw what they know of it; nothing here is
 * stored or sent. Every field may be missing.
 */
import type { Mention } from '@models/mention';
import type { TemplateResult } from 'lit';
import type { ButtonConfig } from '../foundation/helpers/actions';
import type { TagElement } from '../widgets/render-tag';
import type { AvatarUser } from '../widgets/zux-avatar';

export type { TagElement };

/** A text is shown as it was typed. What holds markup or elements is a template. */
export type CardText = string | TemplateResult;
type Handler = () => unknown;
type AnyRecord = Record<string, unknown>;

export interface CardUser extends AvatarUser {
  /** The key of a text. */
  role?: string | null;
}

/** Something to do, as words with or without an icon. */
export interface CardAction {
  text?: string | number | null;
  icon?: string | null;
  handler?: Handler;
}

/** An icon with a count: likes, comments. */
export interface CardIcon extends CardAction {
  /** A colour of the theme; a heart in "danger" is liked. */
  color?: string;
  /** Stands after the icon in rows; the question layout shows `text`. */
  value?: string | number | null;
  textClass?: string;
  cssClass?: string;
  fill?: string;
  subIcons?: CardAction[];
}

/** Before the last message of a chat: ticks, the sender, the kind of media. */
export interface SubheadingPrefix {
  icon?: string;
  color?: string;
  text?: string;
}

interface MediaPosition {
  top?: boolean;
  bottom?: boolean;
  left?: boolean;
  middle?: boolean;
}

/** Words over a picture or video. */
export interface MediaBadge {
  text?: CardText;
  color?: string;
  icon?: string;
  position?: MediaPosition;
  tags?: MediaBadge[];
  iconOnlyInHeaderView?: boolean;
}

/** An icon over a picture or video. */
export interface MediaIcon {
  name: string;
  size?: string;
  position?: MediaPosition;
  /** Drawn as a tag. */
  tag?: boolean;
  handler?: (event?: Event) => unknown;
}

/** A figure of a store. */
export interface LocationKpiValue {
  category: string;
  /** The key of its name; without one it is that of the category. */
  title?: string;
  value?: unknown;
  /** Change in percent, of a score in points. */
  variation?: number | null;
  icon?: string;
  extraSymbol?: string;
}

/** Answers of a form, shown within the card. */
export interface CardUiFields {
  fields: unknown[];
  data: AnyRecord;
}

interface Words {
  /** What it is. Endings of videos ("….mp4") make the picture column show a play icon. */
  heading?: CardText;
  /** A colour value: a dot before the heading, the colour of a post. */
  headingColor?: string;
  headingIcon?: string;
  /** The ground of `headingIcon`. */
  headingIconColor?: string;
  topLeftBadge?: string;
  topLeftBadgeCssClass?: string;
  topRightBadge?: string;
  topRightBadgeCssClass?: string;
  /** Lines under the heading. The address of a picture or video is shown as such. */
  subheadings?: (CardText | null | undefined)[];
  subheadingPrefixes?: SubheadingPrefix[];
  /** Keeps the markup in subheadings; so does anything in `mentions`. */
  allowCustomHtml?: boolean;
  mentions?: Mention[] | null;
  /** A subheading that ends in ".gif" is a text all the same. */
  forceTextHeading?: boolean;
  /** Where it is: shown with a pin before the other lines. */
  place?: CardText;
  /** Formatted already. */
  date?: string;
  showDateAsTag?: boolean;
  /** Formatted already. */
  distance?: string;
  /** Second and third line of a coloured row. */
  subHeading?: string;
  subHeadingDescription?: CardText;
  /** Of tiles and small rows. */
  title?: CardText;
  /** The body of a post, as markup. */
  description?: string;
  descriptionTranslated?: string;
  /** There when a translation is offered. */
  translationCallback?: () => Promise<string | undefined>;
  uiFields?: CardUiFields | null;
  uiFieldsSuffix?: string;
  /** The first subheading is the media of a comment. */
  isCommentMedia?: boolean;
  isChildComment?: boolean;
  /** Of a queue: its button is the next step of the page. */
  isNext?: boolean;
}

interface Pictures {
  imgSrc?: string;
  /** In pixels; with both, the picture stands as it is, in no avatar. */
  imgWidth?: number;
  imgHeight?: number;
  /** The whole picture instead of a filled frame. */
  contained?: boolean;
  /** In place of a picture. */
  icon?: string;
  /** Initials in place of a picture. */
  iconText?: string;
  avatarSize?: string;
  avatarFrame?: string;
  avatarColor?: string;
  avatarIconSize?: string;
  vip?: boolean;
  /** News beside the mark of a VIP. */
  hasPending?: boolean;
  isOnline?: boolean;
  /** The one person of a card. */
  user?: CardUser | null;
  /** Stand for the picture. */
  users?: (CardUser | null | undefined)[] | null;
  /** Stand as small faces within the row. */
  usersInline?: (CardUser | null | undefined)[] | null;
  rightImageSrc?: string;
  /** Before `rightImageSrc`. */
  rightVideoSrc?: string;
  /** Pictures keep their shape and fill the width. */
  allowOrientation?: boolean;
  mediaSrc?: unknown[];
  mediaType?: '' | 'photo' | 'video' | 'audio';
  mediaDimension?: unknown;
  mediaBadges?: MediaBadge[];
  mediaIcons?: MediaIcon[];
  avatarParams?: { hasViewedStory?: boolean; hasStoryToView?: boolean; hasLiveVideo?: boolean; hasRecordedVideo?: boolean };
}

interface TagsAndActions {
  tagElements?: TagElement[] | null;
  /** Hashtags. */
  tags?: (string | { tag?: string } | null)[] | null;
  icons?: CardIcon[] | null;
  /** Behind the "more" icon. */
  actions?: ButtonConfig[] | null;
  topActions?: CardAction[] | null;
  middleActions?: CardAction[] | null;
  bottomActions?: CardAction[] | null;
  footerActions?: CardAction[] | null;
  rightAction?: CardAction | null;
  secondaryActionSheet?: ButtonConfig[] | null;
  actionIconSize?: string;
  showRightArrow?: boolean;
}

interface Figures {
  /** From 0 to 100, or a text. */
  progress?: number | string | null;
  /** A colour of the theme. */
  progressClass?: string;
  points?: number | null;
  /** Shown beside points only. */
  rank?: number | string | null;
  unreads?: number | null;
  kpiData?: LocationKpiValue[] | null;
  count?: number | string | null;
}

interface Layout {
  /** Drawn in the cell of a table, where pictures appear at once. */
  isGridCell?: boolean;
  isMap?: boolean;
  isCollapsible?: boolean;
  color?: string;
  iconTopLeft?: string;
  iconTopRight?: string;
  type?: string;
  extraClass?: string;
}

/** What only some cards know. */
interface Particulars {
  category?: string;
  buttonText?: string;
  handler?: Handler;
  postedBy?: string;
  isLocked?: boolean;
  isBookmarked?: boolean;
  reference?: string;
  priority?: string;
  infos?: { icon?: string; text?: string }[];
}

/** Of posts and questions. */
interface PostParts {
  firstComment?: AnyRecord | null;
  firstCommentHandler?: Handler;
  isLikedByMe?: boolean;
  question?: AnyRecord | null;
  plan?: AnyRecord | null;
  feedRef?: string;
  linkPreviews?: unknown[];
  /** Null when it is gone, or not released. */
  sharedFeed?: CardEntry | null;
  sharedIn?: unknown;
  groups?: string[];
  documents?: unknown[] | null;
  chartDefinition?: unknown;
  chartConfig?: unknown;
  chartTotal?: number;
  chartBarTotal?: number;
  showBottomActionsOnly?: boolean;
  pollIsLong?: boolean;
  pollTitle?: string;
  /** All five, in order. */
  pollAnswers?: (string | undefined)[];
  scheduledDate?: string;
  eventConfigs?: AnyRecord | null;
  blockMode?: unknown;
  fieldTitle?: string;
}

export interface CardEntry extends Words, Pictures, TagsAndActions, Figures, Layout, Particulars, PostParts {}
