/** Reads, converts, finds and copies files of the browser and of the device. */
import { fromDataUrl, toDataUrl } from '@core/platform/data-url';
import { inTime } from '@core/platform/in-time';
import { keyValueStore } from '@core/platform/key-value-store';
import { nativeBridge } from '@core/platform/native-bridge';
import { isAndroidDevice, isIOSDevice, isNativeShell } from './device';
import { clearExifOrientation } from './exif';
import { fileNameOfUrl, getFileExtension } from './file-types';
import { isAppOffline } from './host-bridge';
import { generateUniqueId } from './ids';
import { convertLocalFileUrl } from './media-hosts';

/** A file or folder of the device. */
export interface FileEntry {
  name: string;
  nativeURL: string;
}

const EXIF_TIMEOUT = 5000;
const LARGEST_UPLOAD = 40 * 1024 * 1024;

/** Reads the content as a data address ("blob"), as one character for each byte ("binary") or, in any other mode, as text. */
export function readFileAs(file: Blob, mode = 'blob', encoding?: string): Promise<string> {
  if (mode === 'blob') return toDataUrl(file);
  return new Promise((resolve, reject) => {
    const reader = new FileReader();
    reader.onload = () => resolve(reader.result as string);
    reader.onerror = () => reject(reader.error);
    if (mode === 'binary') reader.readAsBinaryString(file);
    else reader.readAsText(file, encoding);
  });
}

/** The file in a data address, or in Base64 text alone. Its type is the one that the address names, unless another is given. */
export const base64ToBlob = fromDataUrl;

export async function fetchImageAsBlob(url: string): Promise<Blob> {
  const answer = await fetch(convertLocalFileUrl(url));
  if (!answer.ok) throw new Error(`HTTP error ${answer.status}`);
  return new Blob([await answer.arrayBuffer()], { type: 'image/jpg' });
}

/** A name without characters that would lead out of the folder in which the file is saved. */
export const safeFileName = (name: string): string => name.replace(/[/\\:*?"<>|\0]|\.\.+/g, '_');

/** A folder of the device, which is made if it is missing. Users can see only the folder "Download". */
export function getDeviceDirectory(name?: string, returnEntry?: true): Promise<FileEntry>;
export function getDeviceDirectory(name: string, returnEntry: false): Promise<string>;
export async function getDeviceDirectory(name = 'Download', returnEntry = true): Promise<FileEntry | string> {
  const nativeURL = await nativeBridge().files.folder(name);
  return returnEntry ? { name, nativeURL } : nativeURL;
}

/** Finds a file of the device, also one that an older installation of the app has stored. An empty address stays empty. */
export async function resolveLocalFile(url: string): Promise<string> {
  if (!url) return url;
  const address = url.startsWith('/var/mobile') ? `file://${url}` : url;
  const find = async (place: string): Promise<string> => {
    await nativeBridge().files.size(place);
    return place;
  };
  return find(address).catch(async (cause: Error | undefined) => {
    const failure = new Error(cause?.message || 'File Error', { cause });
    if (!isIOSDevice() || failure.message !== 'NOT_FOUND_ERR') throw failure;
    return find(await inCurrentContainer(address)).catch(() => Promise.reject(failure));
  });
}

/** iOS moves an app's files with each update: this is the file's address in the present place. */
export async function fixIosAppPath(url: string): Promise<string> {
  return isIOSDevice() && url.startsWith('file:') ? inCurrentContainer(url) : url;
}

async function inCurrentContainer(url: string): Promise<string> {
  const container = /\/Application\/[^/]+\//;
  const folder = await getDeviceDirectory('images', false).catch(() => '');
  return url.replace(container, container.exec(folder)?.[0] ?? '$&');
}

/**
 * Copies a file of the device to the app's own files, which the system never deletes, and gives the address of the copy.
 * Some Android cameras turn a picture and still leave a note to turn it: the copy has no such note, unless `skipExifFix` is
 * set.
 */
export async function copyLocalFile(url: string, skipExifFix = false, suffix = ''): Promise<string> {
  if (!isNativeShell()) return url;
  const source = await resolveLocalFile(url);
  const name = `${generateUniqueId()}${suffix}.${getFileExtension(source)}`;
  if (!skipExifFix && isAndroidDevice()) {
    const folder = source.slice(0, source.lastIndexOf('/') + 1);
    const bytes = await inTime(readExifOrientation(folder, fileNameOfUrl(source)), EXIF_TIMEOUT).catch(() => null);
    if (bytes) return writeBlobToDeviceFile(name, new Blob([bytes], { type: 'octet/stream' })).catch(() => url);
  }
  return nativeBridge().files.copy(source, (await getDeviceDirectory('images', false)) + name);
}

/** The bytes of a picture without the note on how to turn it. */
export async function readExifOrientation(folder: string, fileName: string): Promise<ArrayBuffer> {
  return clearExifOrientation(await (await nativeBridge().files.read(folder + fileName)).arrayBuffer());
}

/** Saves what was photographed or recorded among the app's own files, and gives its address. */
export async function writeBlobToDeviceFile(name: string, content: Blob): Promise<string> {
  return nativeBridge().files.write((await getDeviceDirectory('images', false)) + name, content);
}

/** The size in bytes of a file, which is given itself or by its address. */
export async function getFileSize(file: Blob | string): Promise<number> {
  if (typeof file !== 'string') return file.size;
  if (file.startsWith('file:')) return nativeBridge().files.size(file);
  const isRemote = file.startsWith('http');
  const answer = await fetch(file, { method: isRemote ? 'HEAD' : 'GET' });
  return isRemote ? Number(answer.headers.get('content-length')) : (await answer.blob()).size;
}

/** Whether one of the files is larger than uploads may be. */
export async function isAnyFileTooLarge(
  files: readonly (Blob | string)[] | null | undefined,
  limit = LARGEST_UPLOAD,
): Promise<boolean> {
  for (const file of files ?? []) if ((await getFileSize(file)) > limit) return true;
  return false;
}

/** While the app is offline, the address of the copy that was kept for this; otherwise the address itself. */
export async function resolveOfflineFileUrl(url: string): Promise<string> {
  return (isAppOffline() && url && (await readStoredFile(fileNameOfUrl(url)))) || url;
}

/** What the offline store has under a file's name: a data address or, on a device, the address of the copy. */
export async function readStoredFile(key: string): Promise<string | undefined> {
  return (await keyValueStore.get<string>(key)) ?? undefined;
}

/** Saves a file where the user finds it: among the browser's downloads or in the folder "Download" of the device. */
export async function saveBlob(content: Blob, fileName: string): Promise<void> {
  const name = safeFileName(fileName);
  if (isNativeShell()) {
    await nativeBridge().files.write((await getDeviceDirectory('Download', false)) + name, content);
    return;
  }
  const link = document.createElement('a');
  link.href = URL.createObjectURL(content);
  link.download = name;
  link.click();
  // The browser reads the content only after the click, so the address must stay valid for a while.
  setTimeout(() => URL.revokeObjectURL(link.href), 60_000);
}
