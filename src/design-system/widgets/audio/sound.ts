/** Finds the address from which a sound can be played, and how long the sound is. */
import { fileNameOfUrl, replaceFileExtension } from '@helpers/file-types';
import { readStoredFile } from '@helpers/files';
import { convertLocalFileUrl, isCloudinaryUrl } from '@helpers/media-hosts';
import { ImageUrlBuilder } from '@helpers/media-url';
import { securedDocumentUrl } from '@helpers/secured-media';
import { twoDigits } from '@helpers/text';

/** The address of the copy on the device, or else of the file on the media host, which can make the sound louder. */
export async function playableAddress(src: string, volumeGain = 0): Promise<string> {
  const isRemote = /^https?:/.test(src);
  const stored = isRemote ? await readStoredFile(fileNameOfUrl(src)).catch(() => undefined) : undefined;
  const address = stored ?? src;
  if (address.startsWith('file://')) return convertLocalFileUrl(address);
  if (!isCloudinaryUrl(address)) return securedDocumentUrl(address);
  return securedDocumentUrl(replaceFileExtension(new ImageUrlBuilder(address).quelm(volumeGain).getUrl(), 'wav'));
}

export const isValidDuration = (duration: number): boolean => duration > -1 && Number.isFinite(duration);

/** A number of seconds after the end of any sound. */
const PAST_ANY_END = 1e101;

/** New recordings don't say how long they are. When the player is sent to their end, the browser finds out. */
export async function getAudioDuration(url: string, preload: HTMLMediaElement['preload']): Promise<number> {
  const audio = new Audio();
  const next = (event: string) => new Promise((resolve) => audio.addEventListener(event, resolve, { once: true }));
  const known = next('loadedmetadata');
  Object.assign(audio, { preload, src: url });
  await known;
  if (!isValidDuration(audio.duration)) {
    const found = next('timeupdate');
    audio.currentTime = PAST_ANY_END;
    await found;
  }
  const { duration } = audio;
  releaseAudio(audio);
  return duration;
}

/** Stops the sound and releases its memory. */
export function releaseAudio(audio: HTMLAudioElement): void {
  audio.pause();
  audio.removeAttribute('src');
  audio.load();
}

/** The rest of a sound as "01:15", or with hours as "01:02:05". */
export function formateTime(seconds: number): string {
  const left = Math.max(0, Math.round(seconds)) || 0;
  const parts = [Math.floor(left / 3600), Math.floor(left / 60) % 60, left % 60];
  return (parts[0] ? parts : parts.slice(1)).map(twoDigits).join(':');
}
