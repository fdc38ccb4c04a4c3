/**
 * What a card shows of a record. Mappers make an entry from a record, and cards draw the fields that they know. Nothing here
 * is stored or sent. Every field may be missing.
 */
import type { Mention } from '@models/mention';
import type { TemplateResult } from 'lit';
import type { ButtonConfig } from '@helpers/actions';
import type { TagElement } from '../widgets/render-tag';
import type { AvatarUser } from '../widgets/zux-avatar';

export type { TagElement };

/** A text is shown as it was typed. What holds markup or elements is a template. */
export type CardText = string | TemplateResult;
type Handler = () => unknown;
type AnyRecord = Record<string, unknown>;

export interface CardUser extends AvatarUser {
  /** The text key of the person's role. */
  role?: string | null;
  /** Whether he has left the company. */
  hasLeft?: boolean;
}

/** An action on the record, with a text, an icon or both. */
export interface CardAction {
  text?: string | number | null;
  icon?: string | null;
  handler?: Handler;
}

/** An icon with a count: likes, comments. */
export interface CardIcon extends CardAction {
  /** A colour of the theme. A heart in "danger" says that the reader likes the record. */
  color?: string;
  /** Stands after the icon in rows; the question layout shows `text`. */
  value?: string | number | null;
  textClass?: string;
  cssClass?: string;
  fill?: string;
  subIcons?: CardAction[];
}

/** What stands before the last message of a chat: ticks, the sender, an icon for its media. */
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
  /** The text key of the figure's name; without one, the category is named. */
  title?: string;
  value?: unknown;
  /** The change in percent, or in points where the figure is a score. */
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
  /** The name of the record. In a choice of files, a name such as "….mp4" gets a play icon. */
  heading?: CardText;
  /** A CSS colour: for the dot before the heading, or for the whole post. */
  headingColor?: string;
  headingIcon?: string;
  /** The background of `headingIcon`. */
  headingIconColor?: string;
  topLeftBadge?: string;
  topLeftBadgeCssClass?: string;
  topRightBadge?: string;
  topRightBadgeCssClass?: string;
  /** Lines under the heading. A line that is the address of a picture or video shows that picture or video. */
  subheadings?: (CardText | null | undefined)[];
  subheadingPrefixes?: SubheadingPrefix[];
  /** Keeps the markup in subheadings, as any entry in `mentions` does. */
  allowCustomHtml?: boolean;
  mentions?: Mention[] | null;
  /** Shows a subheading that ends in ".gif" as a text, not as a picture. */
  forceTextHeading?: boolean;
  /** Where the record is: shown with a pin before the other lines. */
  place?: CardText;
  /** Formatted already. */
  date?: string;
  showDateAsTag?: boolean;
  /** Formatted already. */
  distance?: string;
  /** Second and third line of a coloured row. */
  subHeading?: string;
  subHeadingDescription?: CardText;
  /** The heading of tiles and small rows. */
  title?: CardText;
  /** The body of a post, as markup. */
  description?: string;
  descriptionTranslated?: string;
  /** Fetches a translation of the text; set only where one is offered. */
  translationCallback?: () => Promise<string | undefined>;
  uiFields?: CardUiFields | null;
  uiFieldsSuffix?: string;
  /** The first subheading is the media of a comment. */
  isCommentMedia?: boolean;
  isChildComment?: boolean;
  /** Marks the first customer who waits in a queue: the button of this row stands out. */
  isNext?: boolean;
}

interface Pictures {
  imgSrc?: string;
  /** In pixels. With both set, the picture is shown in this size instead of as an avatar. */
  imgWidth?: number;
  imgHeight?: number;
  /** Shows the whole picture instead of filling the frame with it. */
  contained?: boolean;
  /** An icon instead of a picture. */
  icon?: string;
  /** Initials instead of a picture. */
  iconText?: string;
  avatarSize?: string;
  avatarFrame?: string;
  avatarColor?: string;
  avatarIconSize?: string;
  vip?: boolean;
  /** Adds a dot for news to the mark of a VIP. */
  hasPending?: boolean;
  isOnline?: boolean;
  /** The person, on cards that show only one. */
  user?: CardUser | null;
  /** Shown as avatars in place of the picture. */
  users?: (CardUser | null | undefined)[] | null;
  /** Shown as small avatars within the row. */
  usersInline?: (CardUser | null | undefined)[] | null;
  rightImageSrc?: string;
  /** Shown instead of `rightImageSrc` where both are set. */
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
  /** Offered in the menu behind the "more" icon. */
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
  /** Shown only together with `points`. */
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

/** Fields that only some cards show. */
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

/** Fields of posts and questions. */
interface PostParts {
  firstComment?: AnyRecord | null;
  firstCommentHandler?: Handler;
  isLikedByMe?: boolean;
  question?: AnyRecord | null;
  plan?: AnyRecord | null;
  feedRef?: string;
  /** The id of whatever the card shows. */
  recordId?: string;
  linkPreviews?: unknown[];
  /** Null when the shared post was deleted, or is not released. */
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
  /** Always five, in order: undefined where the poll has fewer answers. */
  pollAnswers?: (string | undefined)[];
  scheduledDate?: string;
  eventConfigs?: AnyRecord | null;
  blockMode?: unknown;
  fieldTitle?: string;
}

export interface CardEntry extends Words, Pictures, TagsAndActions, Figures, Layout, Particulars, PostParts {}
