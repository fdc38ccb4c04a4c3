/** What users do with a document: save it on their device, send it, open it in the device's viewer. */
import { nativeBridge } from '@core/platform/native-bridge';
import type { ButtonConfig } from '@helpers/actions';
import { isIOSDevice, isNativeShell, isWebHost } from '@helpers/device';
import {
  type FileRecord,
  fileNameOfUrl,
  getFileExtension,
  isDocumentFile,
  isImageFile,
  isVideoFile,
  mimeTypeFromExtension,
  replaceFileExtension,
} from '@helpers/file-types';
import { type FileEntry, getDeviceDirectory, safeFileName, saveBlob } from '@helpers/files';
import { dispatchGlobalEvent, readPermissions, sendHostRequest } from '@helpers/host-bridge';
import { secureAddresses } from '@helpers/links';
import { isCloudinaryUrl } from '@helpers/media-hosts';
import { sentAddress } from '@helpers/phone-photos';
import { securedDocumentUrl } from '@helpers/secured-media';
import { translateKey } from '@helpers/texts';
import { openActionSheet, presentToast } from './overlays/presenters';

const ALBUM = 'ZUVEXA';
const PDF_VIEWERS = 'https://play.google.com/store/search?q=pdf&c=apps';

/**
 * Saves a file: on a device, pictures and videos go to the album and others to the folder "Download"; in a browser, all go
 * to its downloads. Tells the user how it went, and resolves with false when it failed, else with true or the saved entry.
 */
export async function saveFileToDevice(url: string, fileName?: string | null, returnEntry = false): Promise<boolean | FileEntry> {
  const name = safeFileName(fileName || fileNameOfUrl(url ?? '') || String(Date.now()));
  try {
    if (!url) throw new Error('There is no file to save');
    const address = isCloudinaryUrl(url) ? secureAddresses(url) : url;
    if (!isNativeShell()) {
      await download(sentAddress(address, name), name);
      void presentToast({ ...toast('DOWNLOADSUCCESS'), icon: 'verified', iconColor: 'app-color' });
      return true;
    }
    const nativeURL = await saveOnDevice(address, name, returnEntry);
    // On iOS the document is open by now, and needs no message.
    if (!isIOSDevice() || !isDocumentFile(url)) void presentToast(toast('DOWNLOADSUCCESS'));
    return returnEntry ? { name, nativeURL } : true;
  } catch {
    void presentToast({ ...toast('DOWNLOADFAILED'), icon: 'warning', iconColor: 'danger' });
    return false;
  }
}

const toast = (key: string) => ({ message: translateKey(key), duration: 2000, closable: true });
const openable = (url: string): string => securedDocumentUrl(url, { forceCookieUrlParam: true });

async function download(url: string, name: string): Promise<void> {
  const answer = await fetch(openable(url));
  if (!answer.ok) throw new Error(`HTTP error ${answer.status}`);
  await saveBlob(await answer.blob(), name);
}

async function saveOnDevice(url: string, name: string, staysClosed: boolean): Promise<string> {
  const { files } = nativeBridge();
  if (isImageFile(url)) return files.saveToAlbum(openable(url), ALBUM);
  if (isVideoFile(url)) {
    const video = isCloudinaryUrl(url) ? replaceFileExtension(url, 'mp4') : url;
    const videoName = /\.(mp4|mov)$/i.test(name) ? name : `${name}.${getFileExtension(video)}`;
    const target = (await getDeviceDirectory('images', false)) + videoName;
    return files.saveToAlbum(await files.download(openable(video), target), ALBUM);
  }
  const target = name.includes('.') ? `${Date.now()}_${name}` : `${Date.now()}.${getFileExtension(url)}`;
  const saved = await files.download(openable(url), (await getDeviceDirectory('Download', false)) + target);
  if (isIOSDevice() && !staysClosed) await files.open(saved, mimeTypeFromExtension(saved));
  return saved;
}

/** Pages of the wiki and records without a file cannot be saved. */
export const canDownloadDocument = (document: FileRecord): boolean =>
  Boolean(document._downloadURL) && getFileExtension(document) !== 'wiki';

export const canEmailDocument = (document: FileRecord): boolean =>
  canDownloadDocument(document) && readPermissions()['canShareByEmail'] === true;

/**
 * Offers to save or send a document, below the given buttons. With `fromMissionForm`, the mission's form is told when the
 * download begins and ends.
 */
export async function documentActions(
  document: FileRecord | null | undefined,
  buttons: ButtonConfig[],
  fromMissionForm: boolean,
  host: Element,
): Promise<void> {
  if (!document) return;
  const isWeb = isWebHost(host);
  buttons.push(
    {
      text: translateKey('DOWNLOAD'),
      cssClass: isWeb ? 'bg-dark-hover' : 'bg-dark-to-light light',
      isVisible: () => canDownloadDocument(document),
      handler: () => saveDocument(document, fromMissionForm ? host : undefined),
    },
    {
      text: translateKey('EMAIL'),
      cssClass: isWeb ? 'bg-royal-hover' : 'bg-royal light',
      isVisible: () => canEmailDocument(document),
      handler: () => sendHostRequest({ type: 'email-dialog', params: { item: document } }),
    },
  );
  await openActionSheet(buttons, undefined, undefined, host);
}

async function saveDocument(document: FileRecord, missionForm?: Element): Promise<void> {
  const tell = (type: string): void => {
    if (missionForm) dispatchGlobalEvent('_globalEvent', missionForm, { type, eventTarget: 'mission-form' });
  };
  tell('download-file-start');
  try {
    const url = document._downloadURL;
    const saved = url ? await saveFileToDevice(url, document._filename, Boolean(missionForm)) : false;
    if (typeof saved === 'object' && isIOSDevice()) await nativeBridge().files.open(saved.nativeURL, mimeTypeFromExtension(url));
  } finally {
    tell('download-file-end');
  }
}

/**
 * Opens a PDF in the device's viewer and resolves when the user is back from it. Without a viewer it offers to install one, and
 * calls `onMissingApp`; then it never resolves.
 */
export function openPdfNative(url: string, _title = '', onMissingApp?: () => void): Promise<void> {
  return new Promise((resolve) => {
    const watching = new AbortController();
    const onChange = (): void => {
      if (document.hidden) return;
      watching.abort();
      resolve();
    };
    document.addEventListener('visibilitychange', onChange, { signal: watching.signal });
    nativeBridge()
      .files.open(url, 'application/pdf')
      .catch(() => {
        watching.abort();
        if (window.confirm(translateKey('ANDROIDPDFCONFIRM'))) nativeBridge().browser.open(PDF_VIEWERS, '_system');
        onMissingApp?.();
      });
  });
}
