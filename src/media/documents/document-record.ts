/** What the viewer needs to know about a document, and the way in which it is shown. */
import { type FileRecord, getFileExtension, mediaKindOf } from '@helpers/file-types';
import { currentTimeZone } from '@helpers/dates';
import { playerTypeOf } from '../players/video-sources';

/** The record of a file, as fields, lists and posts contain it. */
export interface DocumentRecord extends FileRecord {
  _id?: string;
  /** When the file was last changed. */
  _lmt?: string | Date | null;
  title?: string | null;
  /** The size in bytes. */
  size?: number | null;
  /** The file's id in the service that shows documents. */
  boxId?: string | null;
  /** The article of the wiki for which the record stands. */
  wikiRef?: string | null;
  // The size in which forms show a picture
  height?: number | null;
  relativeSizeToWindow?: boolean | null;
  border?: boolean | null;
}

export type DocumentKind = 'image' | 'video' | 'youtube' | 'audio' | 'document' | 'pdf' | 'url';

export function documentKind(document: DocumentRecord | Blob | null | undefined): DocumentKind {
  const url = document instanceof Blob ? undefined : document?._downloadURL;
  return playerTypeOf(url) === 'videojs' ? (mediaKindOf(document) ?? 'document') : 'youtube';
}

export const isPdfFile = (document: DocumentRecord | Blob | null | undefined): boolean =>
  getFileExtension(document).toLowerCase() === 'pdf';

/** Whether there are actions for the document. Pictures, videos and sounds have none, as the device shows them itself. */
export const canOfferActions = (document: DocumentRecord | null | undefined): boolean =>
  documentKind(document) === 'document' && document?.mimeType !== 'wiki';

const IN_CHINA = /^Asia\/(Shanghai|Urumqi|Chongqing|Chungking|Harbin|Kashgar)$/;

/** In China the service that shows documents can't be reached. */
export const isChineseContext = (): boolean => IN_CHINA.test(currentTimeZone());
