/** A photo or video for the viewers: from an answer, or from any other record. */
import type { DateInput } from '@helpers/dates';
import { isImageFile, isVideoFile } from '@helpers/file-types';
import type { PhotoAnnotation } from '@helpers/annotations';
import { storedNotes } from '@helpers/stored-notes';
import type { AvatarUser } from '@design-system/widgets/zux-avatar';

export interface SlideMediaItem {
  [field: string]: unknown;
  /** An answer with several photos contains their addresses with commas between them. */
  value?: string;
  _downloadURL?: string;
  type?: string;
  isMulti?: boolean;
  flagged?: boolean;
  validated?: boolean;
  tags?: string[];
  /** What was drawn over the photo, as a transparent picture. */
  drawings?: string | null;
  annotations?: PhotoAnnotation[] | null;
  photoEditorParams?: Pick<SlideMediaItem, 'drawings' | 'annotations'>;
  svgData?: string;
  edit?: string | null;
  texts?: PhotoAnnotation[];
  user?: AvatarUser & { username?: string };
  userDisplayname?: string;
  date?: DateInput;
  location?: { title?: string };
  missiondescription?: { title?: string };
  fieldTitle?: string;
  imageTitle?: string;
  title?: string;
  control?: boolean;
}

/** The addresses of all photos. A drawn picture ("data:…") contains a comma of its own. */
export function addressesOf({ value, _downloadURL }: { value?: string; _downloadURL?: string }): string[] {
  const text = value || _downloadURL || '';
  return text.startsWith('data:') ? [text] : text.split(',').filter(Boolean);
}

export const isVideoItem = (item: SlideMediaItem): boolean => item.type === 'video' || isVideoFile(addressesOf(item)[0]);

export const isPhotoItem = (item: SlideMediaItem): boolean =>
  !isVideoItem(item) &&
  (!item.type || item.isMulti || ['photo', 'multiphotos', 'image'].includes(item.type) || isImageFile(addressesOf(item)[0]));

export function notesOf({ photoEditorParams, ...item }: SlideMediaItem) {
  const [own, given] = [storedNotes<string | null, PhotoAnnotation[] | null>(item), photoEditorParams];
  return { drawings: own.drawings ?? given?.drawings, annotations: own.annotations ?? given?.annotations ?? [] };
}
