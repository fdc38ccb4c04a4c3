/** Rows of files and folders. */
import { type DateInput, formatDate } from '@helpers/dates';
import { fileIconFromExtension, getFileColor, isImageFile, isVideoFile } from '@helpers/file-types';
import { designSystemPipes } from '@helpers/format';
import { videoPosterUrl } from '@helpers/media-url';
import { compactList } from '@helpers/objects';
import { translateKey } from '@helpers/texts';
import type { CardEntry } from '../card-entry';
import { type MaybeText, fallbackText, pictureOf, textOf } from './record-parts';

interface StoredFile {
  _filename?: MaybeText;
  _downloadURL?: MaybeText;
  size?: number | null;
  mimeType?: MaybeText;
  _lmt?: DateInput;
  _ect?: DateInput;
}

/**
 * The size is tested by its type, so an empty file still shows its size of 0. A missing size
 * leaves the date alone, without the bullet. A file without an address gets the plain `file` icon,
 * except for the type `wiki`, which has its own icon even then.
 */
export function fileEntry(file: StoredFile): CardEntry {
  const { _downloadURL: url, size } = file;
  const date = formatDate(file._lmt ?? file._ect, 'L');
  return {
    heading: textOf(file._filename) || fallbackText(file),
    subheadings: [compactList([typeof size === 'number' ? designSystemPipes.fileSize.transform(size) : '', date]).join(' • ')],
    imgSrc: previewOf(file),
    icon: url || file.mimeType === 'wiki' ? fileIconFromExtension(file) : 'file',
    avatarColor: getFileColor(file),
    avatarFrame: 'square',
  };
}

/** The picture before the row of a file: a picture itself, or a still of a video. */
export function previewOf(file: StoredFile): string | undefined {
  const address = pictureOf(file._downloadURL);
  if (!address) return undefined;
  // A video's address cannot serve as a picture itself, so the address of a still is derived from
  // it. Files that are neither video nor image get no picture, and their row has the icon to show.
  if (isVideoFile(file)) return videoPosterUrl(address);
  return isImageFile(file) ? address : undefined;
}

interface StoredFolder {
  name?: MaybeText;
  count?: number | null;
}

export function folderEntry(folder: StoredFolder): CardEntry {
  // A count of 0 is still told, as it is a number; only a folder whose count is unknown gets no
  // line below its name.
  const { count } = folder;
  return {
    heading: fallbackText(folder),
    subheadings: typeof count === 'number' ? [translateKey('FILECOUNT', { smart_count: count })] : [],
    icon: 'folder',
    avatarFrame: 'square',
  };
}

/** For a list that holds both files and folders. */
export const documentEntry = (row: StoredFile & StoredFolder & { fftype?: string }): CardEntry =>
  row.fftype === 'folder' ? folderEntry(row) : fileEntry(row);
