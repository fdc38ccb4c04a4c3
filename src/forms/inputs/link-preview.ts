/** What is shown of the page behind an address. */
import { sendHostRequest } from '@design-system/foundation/helpers/host-bridge';

export interface LinkPreview {
  url?: string;
  /** The address that was asked for. */
  originalURL?: string;
  title?: string;
  /** The page's picture. */
  image?: string;
  /** The page cannot be shown. */
  error?: unknown;
  isLoading?: boolean;
}

export const pendingPreview = (url: string): LinkPreview => ({ isLoading: true, url, title: url });

/** A page that does not answer keeps its address. */
export async function fetchPreview(link: string): Promise<LinkPreview> {
  const answer = await sendHostRequest<LinkPreview>({ type: 'link-preview', params: { link } }).catch(() => undefined);
  return { ...(answer ?? { url: link, title: link, error: true }), originalURL: link };
}
