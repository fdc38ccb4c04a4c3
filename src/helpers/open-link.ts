/** The one way to open an address from outside: only web addresses and the app's own links are opened. */
import { nativeBridge } from '@core/platform/native-bridge';
import { wholeAddress } from './whole-address';

/** The schemes that open the installed apps. */
const APP_ADDRESS = /^(zuvexa|tolvarin|quelm):/i;

/** The complete address, if it may be opened or shown as a link: web, mail, telephone or one of the app's own. */
export function safeAddress(typed: string | null | undefined): string | undefined {
  const address = wholeAddress(typed);
  if (!address || !URL.canParse(address, document.baseURI)) return undefined;
  const { protocol, href } = new URL(address, document.baseURI);
  return /^(https?|mailto|tel):$/.test(protocol) || APP_ADDRESS.test(href) ? href : undefined;
}

/** Whether a link names a record of the app ("…?mode=mission&id=…"), which the app opens itself. */
export function isDeepLinkHref(address: string | null | undefined): boolean {
  const href = safeAddress(address);
  if (!href) return false;
  const isOwn = APP_ADDRESS.test(href) || new URL(href).origin === location.origin;
  return isOwn && /[?&]mode=/.test(href);
}

/** Passes a link to a record to the application, and any other address to the browser. Returns whether it could be opened. */
export function openLink(address: string | null | undefined, target = '_blank'): boolean {
  const href = safeAddress(address);
  if (!href) return false;
  if (isDeepLinkHref(href)) window.postMessage([{ value: href }], location.origin);
  else nativeBridge().browser.open(href, target, 'location=no,toolbar=yes');
  return true;
}
