/** Finds the files that a text names, such as the pictures of a description, where the device can open them now. */
import { fileNameOfUrl } from '@helpers/file-types';
import { readStoredFile } from '@helpers/files';
import { extractLinks, replaceAddresses } from '@helpers/links';
import { convertLocalFileUrl } from '@helpers/media-hosts';
import { secureUrlsInText } from '@helpers/secured-media';

/** Replaces the addresses of files by those of their offline copies, and adds the token to those of secured files. */
export async function withStoredFiles(text: string): Promise<string> {
  const copies = new Map<string, string>();
  for (const address of new Set(extractLinks(text).links)) {
    const copy = await readStoredFile(fileNameOfUrl(address)).catch(() => undefined);
    if (copy) copies.set(address, convertLocalFileUrl(copy));
  }
  return secureUrlsInText(replaceAddresses(text, (address) => copies.get(address) ?? address));
}
