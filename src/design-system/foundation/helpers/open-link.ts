/** The one way to open an address that came from outside: only the web and the app's own links open. */
import { nativeBridge } from '@core/platform/native-bridge';

/** The schemes that open the installed apps. */
const APP_ADDRESS = /^(zuvexa|tolvarin|quelm):/i;

/** The address in full when it may be opened or shown as a link: web, mail, telephone, the app's own. */
export function safeAddress(address: string | null | undefined): string | undefined {
  if (!address || !URL.canParse(address, document.baseURI)) return undefined;
  const { protocol, href } = new URL(address, document.baseURI);
  return /^(https?|mailto|tel):$/.test(protocol) || APP_ADDRESS.test(href) ? href : undefined;
}

/** True for a link that names a record of the app ("…?mode=mission&id=…"): the app opens it itself. */
export function isDeepLinkHref(address: string | null | undefined): boolean {
  const href = safeAddress(address);
  if (!href) return false;
  const isOwn = APP_ADDRESS.test(href) || new URL(href).origin === location.origin;
  return isOwn && /[?&]mode=/.test(href);
}

/** Hands a deep link to the application, any other address to the browser. Answers whether it could be opened. */
export function openLink(address: string | null | undefined, target = '_blank'): boolean {
  const href = safeAddress(address);
  if (!href) return false;
  if (isDeepLinkHref(href)) window.postMessage([{ value: href }], location.origin);
  else nativeBridge().browser.open(href, target, 'location=no,toolbar=yes');
  return true;
}
