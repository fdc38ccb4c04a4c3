/** Finds the address of a video, and what else can be tried when the browser can't play it. */
import { fileNameOfUrl, replaceFileExtension } from '@helpers/file-types';
import { readStoredFile } from '@helpers/files';
import { isAppOffline } from '@helpers/host-bridge';
import { convertLocalFileUrl, isCloudinaryUrl } from '@helpers/media-hosts';
import { ImageUrlBuilder } from '@helpers/media-url';
import { securedDocumentUrl } from '@helpers/secured-media';
import type { VideoPlayerType } from './player-state';

const ECO = 'q_auto:eco';

/** The address of the copy on the device, or else the one at which the media host opens the file. */
export async function playableSource(source: string): Promise<string> {
  const isRemote = /^https?:/.test(source);
  const stored = isRemote ? await readStoredFile(fileNameOfUrl(source)).catch(() => undefined) : undefined;
  return stored ? convertLocalFileUrl(stored) : securedDocumentUrl(source, { forceCookieUrlParam: true });
}

/** The address to try first: a version with less data, if the media host can make one. */
export const firstSource = (source: string): string => (source.includes(ECO) ? source : inEco(source));

const inEco = (source: string): string => new ImageUrlBuilder(source).quality('eco').getUrl();

/** Further addresses to try: other formats of a video on the media host. Other hosts have only one, which is tried again. */
export function fallbackSources(source: string): string[] {
  const isEco = source.includes(ECO);
  const canConvert = isCloudinaryUrl(source) && extensionOf(source) !== 'mp4';
  const converted = replaceFileExtension(source, 'mp4');
  const small = (codec: string): string => new ImageUrlBuilder(source).videoCodec(codec).width(1280).crop('limit').getUrl();
  const webm = isCloudinaryUrl(source) ? replaceFileExtension(small('vp9'), 'webm') : source;
  return [
    ...(isEco ? [inEco(source)] : []),
    ...(isEco && canConvert ? [inEco(converted)] : []),
    ...(canConvert ? [converted] : []),
    source,
    small('h265'),
    isAppOffline() ? source : webm,
    small('auto'),
    new ImageUrlBuilder(source).videoCodec('auto').width(1280).getUrl(),
  ];
}

const extensionOf = (url: string): string => /\.(\w+)$/.exec(fileNameOfUrl(url))?.[1].toLowerCase() ?? '';

const STREAMS: Record<string, string> = { m3u8: 'application/x-mpegURL', mpd: 'application/dash+xml' };

/** The MIME type for the player. Browsers read the format from the file itself, but refuse types that they don't know. */
export function videoTypeOf(url: string, extension = extensionOf(url)): string {
  return STREAMS[extension] ?? `video/${['webm', 'ogg'].includes(extension) ? extension : 'mp4'}`;
}

export const isStream = (type: string): boolean => Object.values(STREAMS).includes(type);

const isOn =
  (...domains: string[]) =>
  (text: string | null | undefined): boolean =>
    domains.some((domain) => text?.includes(domain));

export const isYoutubeUrl = isOn('youtube.com', 'youtu.be', 'youtube-nocookie.com');
export const isVimeoUrl = isOn('vimeo.com');
export const isDailymotionUrl = isOn('dailymotion.com', 'dai.ly');

/** The kind of player that an address needs. */
export function playerTypeOf(url: string | null | undefined): VideoPlayerType {
  if (isYoutubeUrl(url)) return 'youtube';
  if (isVimeoUrl(url)) return 'vimeo';
  return isDailymotionUrl(url) ? 'dailymotion' : 'videojs';
}
