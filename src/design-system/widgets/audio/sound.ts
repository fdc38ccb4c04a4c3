/** Where a sound is played from, and how long it is. */
import { fileNameOfUrl, replaceFileExtension } from '../../foundation/helpers/file-types';
import { readStoredFile } from '../../foundation/helpers/files';
import { convertLocalFileUrl, isCloudinaryUrl } from '../../foundation/helpers/media-hosts';
import { ImageUrlBuilder } from '../../foundation/helpers/media-url';
import { securedDocumentUrl } from '../../foundation/helpers/secured-media';
import { twoDigits } from '../../foundation/helpers/text';

/** The copy that the device keeps, else the address that plays: the media host makes the sound louder if asked. */
export async function playableAddress(src: string, volumeGain = 0): Promise<string> {
  const isRemote = /^https?:/.test(src);
  const stored = isRemote ? await readStoredFile(fileNameOfUrl(src)).catch(() => undefined) : undefined;
  const address = stored ?? src;
  if (address.startsWith('file://')) return convertLocalFileUrl(address);
  if (!isCloudinaryUrl(address)) return securedDocumentUrl(address);
  return securedDocumentUrl(replaceFileExtension(new ImageUrlBuilder(address).quelm(volumeGain).getUrl(), 'wav'));
}

export const isValidDuration = (duration: number): boolean => duration > -1 && Number.isFinite(duration);

/** Seconds later than any sound ends. */
const PAST_ANY_END = 1e101;

/** Fresh recordings do not say how long they are: the browser finds out on the way to their end. */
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

/** Stops the sound and lets the browser forget it. */
export function releaseAudio(audio: HTMLAudioElement): void {
  audio.pause();
  audio.removeAttribute('src');
  audio.load();
}

/** What is left of a sound: "01:15", with hours "01:02:05". */
export function formateTime(seconds: number): string {
  const left = Math.max(0, Math.round(seconds)) || 0;
  const parts = [Math.floor(left / 3600), Math.floor(left / 60) % 60, left % 60];
  return (parts[0] ? parts : parts.slice(1)).map(twoDigits).join(':');
}
