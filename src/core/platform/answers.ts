/** Statuses of a gateway that does not reach the backend, or of a network that wants a login first. */
const GATEWAY = [502, 503, 504, 511];

interface Answer {
  status?: number;
  url?: string | null;
  headers?: { get(name: string): string | null };
}

/**
 * Whether somebody else has answered in the backend's place: a gateway while the backend is updated, or a guests' Wi-Fi with
 * the page of its login. The client never asks the backend for pages, except for files that are pages.
 */
export function isFromOthers({ status = 0, url, headers }: Answer): boolean {
  const isPage = status < 300 && /^text\/html/i.test(headers?.get('content-type') ?? '');
  return GATEWAY.includes(status) || (isPage && !/\.x?html?$/i.test(url?.split(/[?#]/)[0] ?? ''));
}
