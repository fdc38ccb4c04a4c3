/** Cards that are a picture, a film or a document. */
import { loadElement } from '../element-registry';
import { isWebHost } from '@helpers/device';
import { fileIconFromExtension, getFileColor, isImageFile, isVideoFile, mediaKindOf } from '@helpers/file-types';
import { type DateInput, relativeTimeFromNow } from '@helpers/dates';
import { designSystemPipes } from '@helpers/format';
import { actionsFor } from './card-actions';
import type { CardEntry, CardUser } from './card-entry';
import type { EntityView, OtherCard } from './card-view';
import { previewOf } from './entries/document-entry';
import { toListEntry } from './entries/list-entry';
import { toMediaCardConfig } from './entries/media-entry';
import { type AnyRecord, pictureOf, textOf } from './entries/record-parts';
import { onCardUserClicked } from './entries/user-click';

/**
 * A selected item gets mode 'selection', any other 'default'. isSelectable stands after the
 * spread, so it wins over a key of the same name from toMediaCardConfig; missing or null, it
 * counts as true.
 */
export function mediaCard(view: EntityView): OtherCard {
  const { item, secondaryActions, entityType, selected, displaySize, useCellOverlay, host } = view;
  const mode = selected ? 'selection' : 'default';
  // Box and card both end in 'mediaSelected', and the flag tells them apart: true for the box,
  // false for a plain click. The tile's own event stops here, so listeners further out hear only
  // the host's.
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
    listeners: {
      checkboxClicked: tell(true),
      click: tell(false),
      userClicked: (event: CustomEvent) => onCardUserClicked(event, item),
    },
  };
}

export function imageEntry({ item, isGridCell }: EntityView): CardEntry {
  return { imgSrc: pictureOf(item['background'], item['icon']), isGridCell, title: textOf(item['title']) };
}

/**
 * Entity types shown as pictures. 'files' needs a second check in cellEntry.
 */
const PICTURES = ['photos', 'files', 'giphy', 'unsplash'];

export function cellEntry({ item, entityType, customModel, isGridCell, secondaryActions }: EntityView): CardEntry {
  const actions = actionsFor(secondaryActions, item);
  if (entityType === 'users' || entityType === 'broadcasts') {
    // The story and video flags are read from the item in both cases, though for a broadcast the
    // person is in item.user.
    const { hasViewedStory, hasStoryToView, hasLiveVideo, hasRecordedVideo } = item as NonNullable<CardEntry['avatarParams']>;
    const user = (entityType === 'users' ? item : item['user']) as CardUser;
    const avatarParams = { hasViewedStory, hasStoryToView, hasLiveVideo, hasRecordedVideo };
    const told =
      entityType === 'users' ? {} : { title: textOf(item['title']), date: relativeTimeFromNow(item['date'] as DateInput) };
    return { user, avatarParams, actions, isGridCell, ...told };
  }
  const address = pictureOf(item['value'], item['_downloadURL'], item['url'], item['preview_url']);
  const isVideo = item['type'] === 'video' || isVideoFile(address);
  // Many files are no pictures.
  const isPicture =
    PICTURES.includes(entityType) && (entityType !== 'files' || isVideo || isImageFile(item) || isImageFile(address));
  // A 'files' item that is neither video nor image, such as a PDF, takes this way although its
  // type is listed in PICTURES. A 'photos' item never does.
  if (!isPicture) {
    // The first user's picture is used only where the list entry leaves imgSrc undefined.
    const { heading: title, users, imgSrc = pictureOf(users?.[0]?.imageData), icon } = toListEntry(item, entityType, customModel);
    return { title, imgSrc, icon: icon ?? (users ? 'user' : undefined), actions, isGridCell };
  }
  // previewOf gets an object with nothing but the chosen address, so the preview belongs to the
  // same source as the fallback.
  return {
    imgSrc: previewOf({ _downloadURL: address }) ?? address,
    // People recognise a photo without its name, but not a document.
    ...(entityType === 'files' && { title: textOf(item['title']) || textOf(item['_filename']) }),
    mediaIcons: isVideo ? [{ name: 'play', position: { middle: true } }] : [],
    actions,
    isGridCell,
  };
}

const VIEWER = 'zux-form-document-dialog';

/** Opens a document over the page. */
export async function showDocument(item: AnyRecord, host: HTMLElement): Promise<void> {
  // Without its definition the tag would only make an inert element, so nothing opens.
  if (!(await loadElement(VIEWER))) return;
  const dialog = document.createElement(VIEWER);
  // Set before the dialog is presented, so it has its document when it appears.
  Object.assign(dialog, { document: item, modalMode: mediaKindOf(item) === 'video' });
  const motion = isWebHost(host) ? 'fade' : 'slideY';
  const { presentModal } = await import('../foundation/overlays/presenters');
  // One motion name gives both directions: 'fade' becomes 'fadeEnterAnimation' and
  // 'fadeLeaveAnimation'.
  await presentModal(dialog, null, 'transparent', `${motion}EnterAnimation`, `${motion}LeaveAnimation`, true);
}

/**
 * The size is tested by type, not by truth, so a file of 0 bytes still gets a subheading, while a
 * missing size gives none.
 */
export function fileCard({ item, host }: EntityView): OtherCard {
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
