/** The kinds of files that are kept, by their ending. What is not listed is only offered as a download. */

// prettier-ignore
const TYPES: Record<string, string> = {
  jpg: 'image/jpeg', png: 'image/png', webp: 'image/webp', gif: 'image/gif', avif: 'image/avif', tif: 'image/tiff',
  bmp: 'image/bmp', ico: 'image/x-icon', heic: 'image/heic', svg: 'image/svg+xml',
  mp4: 'video/mp4', webm: 'video/webm', mov: 'video/quicktime', mkv: 'video/matroska', avi: 'video/vnd.avi', '3gp': 'video/3gpp',
  mp3: 'audio/mpeg', m4a: 'audio/mp4', aac: 'audio/aac', wav: 'audio/wav', ogg: 'audio/ogg', opus: 'audio/ogg', flac: 'audio/flac',
  pdf: 'application/pdf', zip: 'application/zip', rtf: 'application/rtf',
  docx: 'application/vnd.openxmlformats-officedocument.wordprocessingml.document', doc: 'application/msword',
  xlsx: 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet', xls: 'application/vnd.ms-excel',
  pptx: 'application/vnd.openxmlformats-officedocument.presentationml.presentation', ppt: 'application/vnd.ms-powerpoint',
  txt: 'text/plain; charset=utf-8', csv: 'text/csv; charset=utf-8', vtt: 'text/vtt; charset=utf-8',
  srt: 'text/plain; charset=utf-8', json: 'application/json', obj: 'model/obj', glb: 'model/gltf-binary',
};

export const contentTypeOf = (ending: string): string => TYPES[ending] ?? 'application/octet-stream';

export type FileKind = 'picture' | 'video' | 'sound' | 'other';

/** What a file is, by its ending. Only formats that can be drawn in another size count as pictures. */
export function kindOf(ending: string): FileKind {
  const [family] = contentTypeOf(ending).split('/');
  if (family === 'image') return ['ico', 'heic', 'bmp'].includes(ending) ? 'other' : 'picture';
  return family === 'video' ? 'video' : family === 'audio' ? 'sound' : 'other';
}
