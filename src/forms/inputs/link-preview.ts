/** What is shown of a web page that a text links to. */
import { sendHostRequest } from '@helpers/host-bridge';
import { extractLinks } from '@helpers/links';

export interface LinkPreview {
  url?: string;
  /** The address as it stands in the text. */
  originalURL?: string;
  title?: string;
  /** The address of the page's picture. */
  image?: string;
  /** Set when the page could not be read. */
  error?: unknown;
  isLoading?: boolean;
}

export const pendingPreview = (url: string): LinkPreview => ({ isLoading: true, url, title: url });

/** If the page does not answer, the preview only shows its address. */
export async function fetchPreview(link: string): Promise<LinkPreview> {
  const answer = await sendHostRequest<LinkPreview>({ type: 'link-preview', params: { link } }).catch(() => undefined);
  return { ...(answer ?? { url: link, title: link, error: true }), originalURL: link };
}

const addressOf = ({ originalURL, url }: LinkPreview): string => originalURL ?? url ?? '';

/** Follows the links in a text that somebody writes. A preview that he has closed stays closed until its link leaves the text. */
export class LinkFinder {
  private readonly closed = new Set<string>();

  /** Notes which previews are no longer among those that are `left`. */
  close(shown: readonly LinkPreview[], left: readonly LinkPreview[]): void {
    const kept = new Set(left.map(addressOf));
    for (const address of shown.map(addressOf)) if (!kept.has(address)) this.closed.add(address);
  }

  /** The previews for the text as it is now; undefined if they are the ones that are shown. */
  find(text: string | undefined, shown: readonly LinkPreview[]): LinkPreview[] | undefined {
    const found = new Set(extractLinks(text).links);
    for (const address of this.closed) if (!found.has(address)) this.closed.delete(address);
    const links = [...found].filter((link) => !this.closed.has(link));
    const known = new Map(shown.map((preview) => [addressOf(preview), preview]));
    if (links.join(' ') === [...known.keys()].join(' ')) return undefined;
    return links.map((link) => known.get(link) ?? pendingPreview(link));
  }
}
