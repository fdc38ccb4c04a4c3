/** What the viewer knows of a document, and how it is shown. */
import { type FileRecord, getFileExtension, mediaKindOf } from '@design-system/foundation/helpers/file-types';
import { currentTimeZone } from '@design-system/foundation/helpers/dates';
import { playerTypeOf } from '../players/video-sources';

/** The record of a file as fields, lists and posts hold it. */
export interface DocumentRecord extends FileRecord {
  _id?: string;
  /** When the file was changed last. */
  _lmt?: string | Date | null;
  title?: string | null;
  /** In bytes. */
  size?: number | null;
  /** Its id at the viewing service. */
  boxId?: string | null;
  /** The article that it stands for. */
  wikiRef?: string | null;
  // How forms want a picture shown.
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

/** The device shows these by itself, where nothing else can be done with them. */
export const canOfferActions = (document: DocumentRecord | null | undefined): boolean =>
  documentKind(document) === 'document' && document?.mimeType !== 'wiki';

const IN_CHINA = /^Asia\/(Shanghai|Urumqi|Chongqing|Chungking|Harbin|Kashgar)$/;

/** There the viewing service cannot be reached. */
export const isChineseContext = (): boolean => IN_CHINA.test(currentTimeZone());
