/** What the media card shows of a photo, a template, a form or a course. */
import { type EntityAction, type ButtonConfig } from '@helpers/actions';
import { type DateInput, parseDate } from '@helpers/dates';
import { isVideoFile } from '@helpers/file-types';
import { isCloudinaryUrl } from '@helpers/media-hosts';
import { videoPosterUrl } from '@helpers/media-url';
import { isAnnotated } from '@helpers/stored-notes';
import { capitalizeFirst, userDisplayName } from '@helpers/text';
import { actionsFor } from '../card-actions';
import type { CardUser } from '../card-entry';
import { type AnyRecord, pictureOf, textOf } from './record-parts';

export type MediaMode = 'default' | 'selection' | 'fullscreen';

/** The properties of `zux-card-media`. */
export interface MediaCardConfig {
  mode: MediaMode;
  type?: string;
  size?: string;
  src?: string;
  /**
   * Follows from the mode alone: true for 'selection', false for the other two.
   */
  selected: boolean;
  overlaid?: boolean;
  annotated?: boolean;
  flagged?: boolean;
  /** Missing where nobody has accepted or rejected the photo. */
  validated?: boolean;
  tags: string[];
  actions?: ButtonConfig[];
  headline: string;
  subheading: string;
  userImage?: string;
  userFullName: string;
  location?: string;
  locationImage?: string;
  locationTitle: string;
  date?: Date;
}

interface MediaRecord extends AnyRecord {
  user?: CardUser | null;
  location?: { address?: string | null; imageData?: unknown; title?: string | null } | null;
  date?: DateInput | null;
}

/**
 * What differs between the kinds of records; toMediaCardConfig adds the rest and turns the title
 * into the headline.
 */
type Shown = Partial<MediaCardConfig> & { title?: string };

export function toMediaCardConfig(
  entity: object,
  actions: readonly EntityAction[] | null | undefined,
  collectionName: string,
  mode: MediaMode = 'default',
  size?: string,
  overlaid?: boolean,
  hideMarks = false,
): MediaCardConfig {
  const item = entity as MediaRecord;
  // These three are taken out because they are capitalised or given a fallback below; the rest is
  // spread first, so that fields set afterwards win.
  const { title, subheading, userFullName, ...shown } = shownOf(item, collectionName, mode, hideMarks);
  const isPhoto = collectionName === 'photos';
  // For other collections an empty record stands in, so user, location and date stay blank even if
  // the entity has them.
  const { user, location, date } = isPhoto ? item : ({} as MediaRecord);
  return {
    ...shown,
    mode,
    size,
    overlaid,
    selected: mode === 'selection',
    tags: shown.tags ?? [],
    actions: actions ? actionsFor(actions, entity) : undefined,
    headline: capitalizeFirst(title),
    subheading: capitalizeFirst(subheading),
    userImage: pictureOf(user?.imageData),
    userFullName: userFullName || capitalizeFirst(userDisplayName(user)),
    location: textOf(location?.address) || undefined,
    locationImage: pictureOf(location?.imageData),
    locationTitle: capitalizeFirst(textOf(location?.title)),
    date: parseDate(date) ?? undefined,
  };
}

function shownOf(item: MediaRecord, collectionName: string, mode: MediaMode, hideMarks: boolean): Shown {
  const { title, name, icon, background } = item;
  switch (collectionName) {
    case 'photos':
      return photoOf(item, mode, hideMarks);
    // Titles of this kind and of the templates below are put in capitals; those of
    // 'missiondescriptions' are not, and they come with tags.
    case 'custommodels':
      return { title: (textOf(title) || textOf(name)).toUpperCase(), src: pictureOf(background) };
    case 'missiondescriptiontemplates':
      return { title: (textOf(title) || textOf(name)).toUpperCase(), src: pictureOf(icon) };
    case 'missiondescriptions':
      return { title: textOf(title), src: pictureOf(icon, background), tags: tagsOf(item) };
    case 'courses': {
      const plan = item['plan'] as AnyRecord | null | undefined;
      // A course shows the title and picture of its plan, not its own; without a plan it
      // contributes nothing.
      return plan ? { title: textOf(plan['title']), src: pictureOf(plan['background']) } : {};
    }
    default:
      return {};
  }
}

function photoOf(photo: MediaRecord, mode: MediaMode, hideMarks: boolean): Shown {
  const { type, multiIndex, mediaType, validated, flagged, value } = photo;
  const isFullscreen = mode === 'fullscreen';
  // Counting starts at 0 in the record and at 1 on the card: multiIndex 2 gives " - 3". Testing
  // for a number rather than for truthiness keeps the suffix on the first photo, whose index is 0.
  const suffix = type === 'multiphotos' && typeof multiIndex === 'number' ? ` - ${multiIndex + 1}` : '';
  const title = (textOf(photo['fieldTitle']) || textOf(photo['title'])) + suffix;
  const form = photo['missiondescription'] as { title?: string } | null | undefined;
  // One value may hold the addresses of several photos, with commas between them; a drawn picture ("data:…") has a comma of its own.
  const address = typeof value === 'string' && !value.startsWith('data:') ? value.split(',')[0] : value;
  // Both the kind and the host must match: a video stored elsewhere keeps its plain address,
  // because the poster is requested only for Cloudinary addresses.
  const isHostedVideo = (mediaType === 'video' || isVideoFile(address as string)) && isCloudinaryUrl(address);
  // Outside full screen such a video is replaced by its poster. hideMarks clears flags, notes and
  // tags, yet a photo without a verdict keeps validated undefined. In full screen the form's title
  // becomes the heading and the photo's own title moves to the subheading.
  return {
    type: textOf(mediaType) || undefined,
    src: pictureOf(isHostedVideo && !isFullscreen ? videoPosterUrl(address) : address),
    flagged: !hideMarks && Boolean(flagged),
    annotated: !hideMarks && isAnnotated(photo),
    validated: typeof validated === 'boolean' ? validated && !hideMarks : undefined,
    tags: hideMarks ? [] : tagsOf(photo),
    ...(isFullscreen
      ? { title: textOf(form?.title), subheading: title, userFullName: textOf(photo['userDisplayname']) }
      : { title }),
  };
}

/**
 * Stored tags may have any shape: ['new', '', 7] gives ['new'], and anything but an array gives an
 * empty list.
 */
const tagsOf = ({ tags }: AnyRecord): string[] =>
  Array.isArray(tags) ? tags.filter((tag): tag is string => typeof tag === 'string' && tag !== '') : [];
