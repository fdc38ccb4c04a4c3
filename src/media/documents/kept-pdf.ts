/** Keeps PDFs on the device for its own viewer. Each is downloaded once, and again after it has changed. */
import { nativeBridge } from '@core/platform/native-bridge';
import { isDateBefore } from '@helpers/dates';
import { getDeviceDirectory } from '@helpers/files';
import { securedDocumentUrl } from '@helpers/secured-media';
import type { DocumentRecord } from './document-record';

/** The keys under which are stored: the place of the copy, when its document had been changed last, and the address of its file. */
const keysOf = (folder: string, id: string): [place: string, changed: string, address: string] => {
  const key = `pdf:${folder}${id}`;
  return [key, `${key}:lmt`, `${key}:url`];
};

/** The address of the copy; undefined when there is none and the file can't be downloaded. */
export async function keptPdf(document: DocumentRecord): Promise<string | undefined> {
  const { _id, _lmt, _downloadURL } = document;
  if (!_id) return undefined;
  const folder = await getDeviceDirectory('Downloads', false);
  const keys = keysOf(folder, _id);
  const [place, changed, address] = keys.map((key) => localStorage.getItem(key));
  // Documents of posts come without the date of their change, but a replaced file has another address.
  const isReplaced = Boolean(address && _downloadURL && address !== _downloadURL);
  const isStale = isReplaced || Boolean(changed && _lmt && isDateBefore(changed, _lmt));
  const isThere = place && place !== 'undefined' && (await hasFile(place));
  if (isThere && !isStale) return place;
  // If the new version can't be downloaded, the old copy is used.
  return (await fetchPdf(document, folder, keys)) ?? (isThere ? place : undefined);
}

const hasFile = (place: string): Promise<boolean> =>
  nativeBridge()
    .files.size(place)
    .then(
      () => true,
      () => false,
    );

async function fetchPdf(
  { _id, _lmt, _downloadURL }: DocumentRecord,
  folder: string,
  [placeKey, changedKey, addressKey]: [string, string, string],
): Promise<string | undefined> {
  if (!_downloadURL) return undefined;
  const address = securedDocumentUrl(_downloadURL, { forceCookieUrlParam: true });
  const place = await nativeBridge()
    .files.download(address, `${folder}${_id}.pdf`)
    .catch(() => undefined);
  if (!place) return undefined;
  localStorage.setItem(placeKey, place);
  localStorage.setItem(changedKey, _lmt ? new Date(_lmt).toISOString() : '');
  localStorage.setItem(addressKey, _downloadURL);
  return place;
}
