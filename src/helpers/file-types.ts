/** What kind of file something is, by its MIME type or the ending of its name. */

/** A record of a file; the browser's own files and blobs fit, too. */
export interface FileRecord {
  type?: string | null;
  mimeType?: string | null;
  _filename?: string | null;
  _downloadURL?: string | null;
  name?: string | null;
}

/** An address, a file name or a record. */
export type FileReference = string | FileRecord | null | undefined;

/** The ending in lower case, "wiki" for a wiki page, or the text itself where it has no ending. */
export function getFileExtension(file: FileReference): string {
  if (!file) return '';
  if (typeof file === 'string' && file.startsWith('data:')) return /^data:[^/;,]+\/([\w-]+)/.exec(file)?.[1]?.toLowerCase() ?? '';
  const names: unknown[] = typeof file === 'string' ? [file] : [file._filename, file._downloadURL, file.name];
  if (typeof file !== 'string') {
    if (file.mimeType === 'wiki') return 'wiki';
    if (typeof file.type === 'string' && file.type) return afterLast(file.type, '/').toLowerCase();
  }
  const named = names.find((name): name is string => typeof name === 'string' && name.includes('.'));
  if (!named) return String(names.find((name) => typeof name === 'string' && name) ?? '');
  if (!named.startsWith('http')) return afterLast(named, '.').toLowerCase();
  return afterLast(named.split(/[#?]/)[0], '.').replace('/', '').trim();
}

const afterLast = (text: string, mark: string): string => text.slice(text.lastIndexOf(mark) + 1);

/** The last part of an address, under which the offline store keeps the file. */
export const fileNameOfUrl = (url: string): string => afterLast(url.split(/[#?]/)[0], '/');

/** Gives an address or name another ending; what follows the name in an address stays. */
export function replaceFileExtension(url: string, extension: string): string {
  const [path] = url.split(/[?#]/, 1);
  return `${path.replace(/\.[^./]*$/, '')}.${extension}${url.slice(path.length)}`;
}

// prettier-ignore
const MIME_TYPES: Record<string, string> = {
  ai: 'application/pdf', pdf: 'application/pdf', zip: 'application/zip', csv: 'text/csv', xml: 'text/xml',
  xls: 'application/vnd.ms-excel', xlsx: 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet',
  ppt: 'application/vnd.ms-powerpoint', pptx: 'application/vnd.openxmlformats-officedocument.presentationml.presentation',
  doc: 'application/msword', docx: 'application/vnd.openxmlformats-officedocument.wordprocessingml.document',
  odt: 'application/vnd.oasis.opendocument.text',
  png: 'image/png', jpeg: 'image/jpeg', jpg: 'image/jpeg', gif: 'image/gif', bmp: 'image/bmp',
  mp4: 'video/mp4', m4v: 'video/mp4', mov: 'video/mp4', '3gp': 'video/3gpp', '3gpp': 'video/3gpp', mpg: 'video/mpg', avi: 'video/avi',
  mp3: 'audio/mpeg', wav: 'audio/wav',
};

export function mimeTypeFromExtension(file: FileReference): string {
  return MIME_TYPES[getFileExtension(file).toLowerCase()] ?? 'application/octet-stream';
}

export type MediaKind = 'image' | 'video' | 'audio' | 'document';

/** Endings for each kind of file, for use where no MIME type tells the kind, and for documents. */
const MEDIA_EXTENSIONS: Record<MediaKind, readonly string[]> = {
  image: ['png', 'jpg', 'jpeg', 'gif', 'bmp', 'webp', 'svg', 'svg+xml', 'heic', 'heif', 'tif', 'tiff', 'avif'],
  video: ['mp4', 'm4v', 'mov', 'quicktime', 'webm', 'mkv', 'avi', 'mpg', 'mpeg', '3gp', '3gpp', 'ogv'],
  audio: ['mp3', 'wav', 'm4a', 'aac', 'ogg', 'oga', 'opus', 'flac', 'amr', 'caf'],
  document: [
    ...['pdf', 'ai', 'xls', 'xlsx', 'csv', 'ppt', 'pptx', 'doc', 'docx', 'odt', 'rtf', 'txt', 'xml'],
    ...['msword', 'vnd.ms-excel', 'vnd.ms-powerpoint', 'vnd.oasis.opendocument.text', 'plain'],
  ],
};

/** Undefined for files of other kinds, and for addresses that don't tell the kind. */
export function mediaKindOf(file: FileReference): MediaKind | undefined {
  if (!file) return undefined;
  const isText = typeof file === 'string';
  const type = isText ? /^data:([^;,]+)/.exec(file)?.[1] : [file.type, file.mimeType].find((name) => name?.includes('/'));
  const family = type?.split('/')[0];
  if (family === 'image' || family === 'video' || family === 'audio') return family;
  const { _filename, _downloadURL, name } = isText ? { name: file } : (file as FileRecord);
  return kindOfExtension(afterLast(type ?? '', '/')) ?? kindOfExtension(getFileExtension({ _filename, _downloadURL, name }));
}

function kindOfExtension(extension: string): MediaKind | undefined {
  if (extension.startsWith('vnd.openxmlformats-officedocument.')) return 'document';
  const kinds = Object.keys(MEDIA_EXTENSIONS) as MediaKind[];
  return kinds.find((kind) => MEDIA_EXTENSIONS[kind].includes(extension.toLowerCase()));
}

export const isImageFile = (file: FileReference): boolean => mediaKindOf(file) === 'image';
export const isVideoFile = (file: FileReference): boolean => mediaKindOf(file) === 'video';
export const isAudioFile = (file: FileReference): boolean => mediaKindOf(file) === 'audio';
export const isDocumentFile = (file: FileReference): boolean => mediaKindOf(file) === 'document';
export const isGifUrl = (file: FileReference): boolean =>
  (typeof file === 'string' && file.startsWith('data:image/gif')) || getFileExtension(file).toLowerCase() === 'gif';

const DOCUMENT_ICONS: Record<string, string> = {
  pdf: 'file-pdf',
  xls: 'file-excel',
  xlsx: 'file-excel',
  csv: 'file-excel',
  ppt: 'file-powerpoint',
  pptx: 'file-powerpoint',
  doc: 'file-word',
  docx: 'file-word',
  wiki: 'badge-book',
};

export function fileIconFromExtension(file: FileReference): string {
  const icon = DOCUMENT_ICONS[getFileExtension(file).toLowerCase()];
  const kind = mediaKindOf(file);
  return icon ?? (kind === 'image' ? 'image' : kind === 'video' || kind === 'audio' ? 'play' : 'attach-file');
}

const DOCUMENT_COLORS: Record<string, string> = {
  'file-pdf': 'danger',
  'file-excel': 'success',
  'file-word': 'accent',
  'file-powerpoint': 'warning',
};

/** The colour of a file's icon. */
export const getFileColor = (file: FileReference): string => DOCUMENT_COLORS[fileIconFromExtension(file)] ?? 'stable';

export const mediaEndings = (kind: MediaKind): readonly string[] => MEDIA_EXTENSIONS[kind];
