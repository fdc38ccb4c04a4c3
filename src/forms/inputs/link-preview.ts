/** What is shown of a web page that a text links to. */
import { sendHostRequest } from '@design-system/foundation/helpers/host-bridge';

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
