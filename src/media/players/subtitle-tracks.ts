/** Loads subtitles as files that browsers can play, also without a network. */
import { fileNameOfUrl, getFileExtension } from '@helpers/file-types';
import { readStoredFile } from '@helpers/files';
import { isAppOffline } from '@helpers/host-bridge';
import { convertLocalFileUrl } from '@helpers/media-hosts';
import { securedDocumentUrl } from '@helpers/secured-media';
import { readSubtitles, srtToVtt } from '@helpers/subtitles';
import type { VideoSubtitle } from './player-state';

/**
 * The three optional or fixed text fields pass through from the subtitle unchanged; only the
 * address is made here.
 */
export interface Track {
  kind: 'subtitles' | 'captions';
  srclang?: string;
  label?: string;
  /** An object address, which the caller must release. */
  src: string;
}

/** Subtitles that can't be read are left out, as the video plays without them. */
export async function loadTracks(subtitles: readonly VideoSubtitle[]): Promise<Track[]> {
  // Each failure is caught on its own, so one bad file does not reject the whole list, and the
  // others keep their order.
  const tracks = await Promise.all(subtitles.map((subtitle) => loadTrack(subtitle).catch(() => undefined)));
  return tracks.filter((track) => track !== undefined);
}

async function loadTrack({ src, srclang, label, kind = 'subtitles', mimeType }: VideoSubtitle): Promise<Track | undefined> {
  const extension = typeof src === 'string' ? getFileExtension(src).toLowerCase() : '';
  const isSrt = extension === 'srt' || mimeType?.includes('subrip');
  // A source that is not a string has no extension, so it needs a MIME type to get past this line.
  if (!src || (!isSrt && extension !== 'vtt' && !mimeType)) return undefined;
  const text = await (typeof src === 'string' ? readText(src) : readSubtitles(src));
  if (!text) return undefined;
  // SRT is converted because of its type, other text when it lacks the header. So a file "a.vtt"
  // that begins with "1" goes through srtToVtt too.
  const content = isSrt || !text.trimStart().startsWith('WEBVTT') ? srtToVtt(text) : text;
  // Created last, so that none of the early returns leaves an address behind to release.
  return { kind, srclang, label, src: URL.createObjectURL(new Blob([content], { type: 'text/vtt' })) };
}

async function readText(url: string): Promise<string> {
  // Without a stored copy, the network address is tried even offline. If that fails, loadTracks
  // drops the track.
  const stored = isAppOffline() ? await readStoredFile(fileNameOfUrl(url)) : undefined;
  const answer = await fetch(stored ? convertLocalFileUrl(stored) : securedDocumentUrl(url, { forceCookieUrlParam: true }));
  if (!answer.ok) throw new Error(`Subtitles cannot be read: ${answer.status}`);
  return answer.text();
}
