/** Posts, questions and photos as people scroll through them. */
import { getFeedMedia } from '@helpers/feed-media';
import { isVideoFile } from '@helpers/file-types';
import { compactList } from '@helpers/objects';
import { userDisplayName } from '@helpers/text';
import { asTyped } from '../widgets/render-tag';
import { actionsFor } from './card-actions';
import type { CardEntry, CardUser } from './card-entry';
import type { EntityView } from './card-view';
import { feedToCardEntry } from './entries/feed-entry';
import { toListEntry } from './entries/list-entry';
import { questionToCardEntry } from './entries/question-entry';
import { tappedParts } from './feed/tapped-parts';
import type { Listeners } from './late-element';
import { type AnyRecord, pictureOf, textOf } from './entries/record-parts';

/**
 * Later spreads win here. The offers of the view can replace whatever the face of the record or
 * its id has set, and the actions are put in last, so an `actions` field in the offers has no
 * effect.
 */
export function feedEntry(view: EntityView): CardEntry {
  const { item, offers, secondaryActions } = view;
  return { ...feedFace(view), recordId: item['_id'] as string, ...offers, actions: actionsFor(secondaryActions, item) };
}

export const feedListeners = ({ item }: EntityView): Listeners => tappedParts(item);

/**
 * Chooses by entity type how a record becomes an entry. A type without a case of its own takes the
 * default, which starts from the entry used in lists.
 */
function feedFace({ item, entityType, customModel, classes, host }: EntityView): CardEntry {
  switch (entityType) {
    case 'feeds':
    case 'blog': {
      const entry = feedToCardEntry(item, host);
      // Waiting posts are shown in full where people release or reject them, as they have to read them first.
      return classes.has('to-decide') ? { ...entry, showBottomActionsOnly: false } : entry;
    }
    case 'questions':
      return questionToCardEntry(item, host);
    case 'photos': {
      const { user, location } = item as { user?: CardUser | null; location?: AnyRecord | null };
      const address = pictureOf(item['value']);
      // Photos have no entry builder of their own. The media type depends on the address alone:
      // whatever `isVideoFile` does not accept is drawn as a photo.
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
      const entry = toListEntry(item, entityType, customModel);
      // A dataset decides itself which of its fields are shown.
      if (customModel?._id) return { ...entry, mediaSrc: compactList([entry.imgSrc]), mediaType: 'photo' };
      // The fields after the spread replace those of the list entry, so the media and their type
      // both come from `getFeedMedia` and stay in step with each other.
      const { type, mediaSrc } = getFeedMedia(item);
      return { ...entry, description: textOf(item['description']), mediaSrc, mediaType: type };
    }
  }
}
