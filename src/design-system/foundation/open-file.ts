import { getFileExtension, mediaKindOf } from '@helpers/file-types';
import { openLink } from '@helpers/open-link';
import { securedDocumentUrl } from '@helpers/secured-media';

/** Shows a file. One that browsers only save, such as a spreadsheet, is saved under its own name, which its address does not have. */
export async function openFile(address: string, name?: string | null): Promise<void> {
  const isShown = ['pdf', 'txt'].includes(getFileExtension(address)) || /image|video|audio/.test(mediaKindOf(address) ?? '');
  if (isShown || !name || !address.startsWith('http')) return void openLink(securedDocumentUrl(address));
  const { saveFileToDevice } = await import('./documents');
  await saveFileToDevice(address, name);
}
