/** Tells where an address leads: to the host that resizes media, to the one of stock pictures, or to a file of the device. */
import { nativeBridge } from '@core/platform/native-bridge';
import { settings } from '@core/platform/settings';
import { isNativeShell } from './device';
import { hostBridge } from './host-bridge';

const STOCK_PICTURES = 'images.unsplash.com';

/** Every server of the client delivers its media below "cloudinary/", unless the installation names another place. */
const mediaBaseOf = (serverUrl: string): URL | null => parseUrl(`${serverUrl}cloudinary/`);
const configured = [parseUrl(settings.addresses['mediaUrl']), ...Object.values(settings.servers).map(mediaBaseOf)];

/**
 * Whether the media host delivers the file and can transform it. Only addresses on that host count, whatever else stands
 * in the text, since they get the token that opens secured files.
 */
export function isCloudinaryUrl(url: unknown): url is string {
  const address = parseUrl(url);
  if (!address) return false;
  const { serverUrl } = (hostBridge().getConfig?.() ?? {}) as { serverUrl?: string };
  return [...configured, serverUrl ? mediaBaseOf(serverUrl) : null].some(
    (base) => base?.host === address.host && address.pathname.startsWith(base.pathname),
  );
}

/** Whether a picture is on the host that takes its size as "w" and "dpr". */
export const isResizableImageUrl = (url: unknown): boolean => parseUrl(url)?.host === STOCK_PICTURES;

export const needsLocalFileConversion = isNativeShell;

/** The address by which the page can show a file of the device; other addresses stay. */
export function convertLocalFileUrl(url: string): string {
  return isNativeShell() && url.startsWith('file:') ? nativeBridge().files.displayUrl(url) : url;
}

function parseUrl(url: unknown): URL | null {
  return typeof url === 'string' && URL.canParse(url) ? new URL(url) : null;
}
