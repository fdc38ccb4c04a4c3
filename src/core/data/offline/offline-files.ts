/** Copies of files, kept under their names, where `resolveOfflineFileUrl` finds them while there is no network. */
import { inject } from '@angular/core';
import { isFromOthers } from '@core/platform/answers';
import { keyValueStore } from '@core/platform/key-value-store';
import { nativeBridge } from '@core/platform/native-bridge';
import { runtime } from '@core/platform/runtime';
import { LogService } from '@core/services/log.service';
import { fileNameOfUrl, getFileExtension, replaceFileExtension } from '@helpers/file-types';
import { getDeviceDirectory, readFileAs } from '@helpers/files';
import { securedDocumentUrl } from '@helpers/secured-media';
import { type FieldWithFiles, filesOfForm } from './form-files';

/** The media host converts files of these kinds to "mp4". */
const CONVERTED = ['3gp', 'avi'];
/** Prefix of the keys that say for whom a file was fetched, as several people may use the device. */
const FETCHED = 'fetched for ';
/** Prefix of the keys for photos that were taken on the device and sent. The values are of type `SentFile`. */
const SENT = 'sent for ';

interface SentFile {
  file: string;
  time: number;
}

export abstract class OfflineFiles {
  protected readonly log = inject(LogService);
  /** Whose files are fetched now. */
  protected abstract readonly owner: string;

  getFilesToCacheForOffline(slides: { items?: object[] | null }[] | null | undefined): string[] {
    return filesOfForm(slides as { items?: FieldWithFiles[] | null }[] | null | undefined);
  }

  /**
   * Fetches the files that are not kept yet, one after another; one that fails does not hold up the others. Resolves with
   * the addresses that failed and why.
   */
  async cacheFilesForOffline(urls: readonly string[], onEach?: () => void, signal?: AbortSignal): Promise<Map<string, unknown>> {
    const failures = new Map<string, unknown>();
    for (const original of urls) {
      try {
        const key = this.keptName(original);
        await keyValueStore.set(this.noteOf(key), true);
        if (!(await keyValueStore.get(key))) {
          await this.keep(key, withServedExtension(original), (url) => fetchFile(url, signal));
        }
      } catch (error) {
        this.log.error('Error caching file offline', error);
        failures.set(original, error);
      }
      onEach?.();
    }
    return failures;
  }

  /** The name under which `cacheFilesForOffline` keeps a file. */
  keptName(url: string): string {
    return fileNameOfUrl(withServedExtension(url));
  }

  /** The key that says that a file was fetched for this user. */
  noteOf(keptName: string): string {
    return `${FETCHED}${this.owner}/${keptName}`;
  }

  /** Deletes the files that were fetched for this user, but for those `shown` and those that others need. */
  async dropFetched(keys: readonly string[], shown: ReadonlySet<string>): Promise<void> {
    const own = this.noteOf('');
    const isGone = (key: string): boolean => key.startsWith(own) && !shown.has(fileNameOfUrl(key));
    const left = new Set(keys.flatMap((key) => (key.startsWith(FETCHED) && !isGone(key) ? fileNameOfUrl(key) : [])));
    for (const key of keys.filter(isGone)) {
      if (!left.has(fileNameOfUrl(key))) await this.forget(key);
      await keyValueStore.remove(key);
    }
  }

  /**
   * Notes to which address a photo of this device was sent, so that it is shown there without a network until `dropSent` deletes
   * it.
   */
  async noteSent(file: unknown, url: string): Promise<void> {
    if (!runtime.native || typeof file !== 'string' || !file.startsWith(await getDeviceDirectory('images', false))) return;
    const name = this.keptName(url);
    await keyValueStore.set(name, file);
    await keyValueStore.set(this.sentNoteOf(name), { file, time: Date.now() } satisfies SentFile);
  }

  /** Deletes the files that were sent before the given time, unless something here still names them. */
  async dropSent(time: number, keys: readonly string[], readNamed: () => Promise<ReadonlySet<unknown>>): Promise<void> {
    const own = this.sentNoteOf('');
    let named: ReadonlySet<unknown> | undefined;
    for (const key of keys.filter((name) => name.startsWith(own))) {
      const sent = await keyValueStore.get<SentFile>(key);
      if (!sent || sent.time >= time) continue;
      named ??= await readNamed();
      if (named.has(sent.file)) continue;
      await nativeBridge()
        .files.remove(sent.file)
        .catch(() => undefined);
      await keyValueStore.remove(key.slice(own.length));
      await keyValueStore.remove(key);
    }
  }

  private sentNoteOf(keptName: string): string {
    return `${SENT}${this.owner}/${keptName}`;
  }

  async cleanFilesFromCache(urls: readonly string[], onEach?: () => void): Promise<void> {
    for (const url of urls) {
      await this.forget(url);
      // `cacheFilesForOffline` keeps converted files under the name with "mp4".
      if (withServedExtension(url) !== url) await this.forget(withServedExtension(url));
      onEach?.();
    }
  }

  /** Null when the file cannot be fetched. */
  async createBlobFromUrl(url: string): Promise<Blob | null> {
    try {
      return await fetchFile(url);
    } catch (error) {
      this.log.error(`Error getting blob from url: ${url}`, error);
      return null;
    }
  }

  /**
   * Fetches every file anew until the controller aborts, and keeps it under its original name, not under that of the
   * converted file.
   */
  async cacheFilesForOfflinePromise<T>(
    urls: readonly string[],
    onEach?: ((argument: T) => void) | null,
    onEachArgument?: T,
    abortController?: AbortController | null,
  ): Promise<void> {
    const signal = abortController?.signal;
    for (const original of urls) {
      signal?.throwIfAborted();
      const key = fileNameOfUrl(original);
      try {
        await keyValueStore.set(this.noteOf(key), true);
        const url = runtime.native ? original : withServedExtension(original);
        await this.keep(key, url, (address) => this.createBlobFromUrlPromise(address, signal));
        signal?.throwIfAborted();
      } catch (error) {
        signal?.throwIfAborted();
        this.log.error('Error caching file offline', error);
      }
      this.log.log(`done caching ${key} locally`);
      onEach?.(onEachArgument as T);
    }
  }

  async cleanFilesFromCachePromise<T>(
    urls: readonly string[],
    onEach?: ((argument: T) => void) | null,
    onEachArgument?: T,
  ): Promise<void> {
    for (const url of urls) {
      await this.forget(url);
      this.log.log(`done removing ${fileNameOfUrl(url)} locally`);
      onEach?.(onEachArgument as T);
    }
  }

  async createBlobFromUrlPromise(url: string, signal?: AbortSignal): Promise<Blob> {
    this.log.log(`attempting to fetch ${fileNameOfUrl(url)}`);
    try {
      return await fetchFile(url, signal);
    } catch (error) {
      this.log.error('Error getting blob from url: ', error);
      throw error;
    } finally {
      this.log.log(`done attempting to fetch ${url}`);
    }
  }

  /** On a device the file is downloaded to a folder and its address is stored; in a browser its content is stored. */
  private async keep(key: string, url: string, read: (url: string) => Promise<Blob | null>): Promise<void> {
    if (runtime.native) {
      const isRemote = url.startsWith('http');
      const target = isRemote && (await getDeviceDirectory('caches', false)) + key;
      return keyValueStore.set(key, target ? await nativeBridge().files.download(openAddress(url), target) : url);
    }
    const content = await read(url);
    if (content) await keyValueStore.set(key, await readFileAs(content));
  }

  private async forget(url: string): Promise<void> {
    try {
      const name = fileNameOfUrl(url);
      await deleteKeptFiles([name]);
      await keyValueStore.remove(name);
    } catch (error) {
      this.log.error('Error removing file from cache', error);
    }
  }
}

/** Deletes the files of a device to which these keys lead. Browsers store the contents under the keys themselves. */
export async function deleteKeptFiles(keys: readonly string[]): Promise<void> {
  if (!runtime.native) return;
  const { files } = nativeBridge();
  const folder = await getDeviceDirectory('caches', false);
  const deleteFile = async (key: string): Promise<void> => {
    const address = await keyValueStore.get(key);
    if (typeof address === 'string' && address.startsWith('file:')) await files.remove(folder + key);
  };
  await Promise.allSettled(keys.map(deleteFile));
}

const withServedExtension = (url: string): string =>
  CONVERTED.includes(getFileExtension(url).toLowerCase()) ? replaceFileExtension(url, 'mp4') : url;

/** These requests don't carry the cookie that opens secured files, so it becomes part of the address. */
const openAddress = (url: string): string => securedDocumentUrl(url, { forceCookieUrlParam: true });

/** An answer with an error status fails, as does a page in the file's place, so that neither is kept as the file. */
async function fetchFile(url: string, signal?: AbortSignal): Promise<Blob> {
  const answer = await fetch(openAddress(url), { signal });
  if (!answer.ok || isFromOthers(answer)) {
    const message = `No response for ${fileNameOfUrl(url)}: HTTP error ${answer.status}`;
    throw Object.assign(new Error(message), { status: answer.status });
  }
  return answer.blob();
}
