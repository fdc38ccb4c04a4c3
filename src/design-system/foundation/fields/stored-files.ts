/** Files named in a text, such as the pictures of a description, where they can be opened now. */
import { fileNameOfUrl } from '../helpers/file-types';
import { readStoredFile } from '../helpers/files';
import { extractLinks, replaceAddresses } from '../helpers/links';
import { convertLocalFileUrl } from '../helpers/media-hosts';
import { secureUrlsInText } from '../helpers/secured-media';

/** The text with the copies that are kept offline in place of the files' addresses; what is left of these is secured. */
export async function withStoredFiles(text: string): Promise<string> {
  const copies = new Map<string, string>();
  for (const address of new Set(extractLinks(text).links)) {
    const copy = await readStoredFile(fileNameOfUrl(address)).catch(() => undefined);
    if (copy) copies.set(address, convertLocalFileUrl(copy));
  }
  return secureUrlsInText(replaceAddresses(text, (address) => copies.get(address) ?? address));
}
