/** Files of tenants that let only signed-in people open them: their addresses carry a token. */
import { isNativeShell } from './device';
import { readSession } from './host-bridge';
import { replaceAddresses } from './links';
import { isCloudinaryUrl } from './media-hosts';

const TOKEN = '__cld_token__';

interface SecuredSession {
  tenant?: { securedDoc?: boolean };
  /** "__cld_token__=<token>;domain=<domain>". */
  cookie?: string;
}

export const isSecuredDocTenant = (): boolean => Boolean(readSession<SecuredSession>()?.tenant?.securedDoc);

interface SecuredUrlOptions {
  /** Shown where there is no address. */
  fallback?: string;
  /** Browsers send the token as a cookie; with this the address carries it all the same. */
  forceCookieUrlParam?: boolean;
}

/** The address under which a file opens for the user. The token goes to the media host alone. */
export function securedDocumentUrl(
  url: string | null | undefined,
  { fallback, forceCookieUrlParam }: SecuredUrlOptions = {},
): string {
  if (!url) return fallback?.startsWith('./assets') ? new URL(fallback, document.baseURI).href : (fallback ?? '');
  const cookie = readSession<SecuredSession>()?.cookie;
  const isAsked = forceCookieUrlParam || isNativeShell();
  return cookie && isAsked && isSecuredDocTenant() && isCloudinaryUrl(url) ? decodePercents(withToken(url, cookie)) : url;
}

function withToken(url: string, cookie: string): string {
  const token = cookie.split(`${TOKEN}=`)[1]?.split(';domain=')[0];
  if (!token) return url;
  const address = new URL(url);
  address.searchParams.set(TOKEN, token);
  return address.href;
}

/** Signs that would change the address's meaning (# % & + ?) stay encoded, and so does what is no text. */
function decodePercents(url: string): string {
  return url.replace(/(?:%(?!2[356b]|3f)[\da-f]{2})+/gi, (codes) => {
    try {
      return decodeURIComponent(codes);
    } catch {
      return codes;
    }
  });
}

/** A text or markup in which every address of a secured file opens. */
export function secureUrlsInText<T extends string | null | undefined>(text: T): T {
  return (text && isSecuredDocTenant() ? replaceAddresses(text, (address) => securedDocumentUrl(address)) : text) as T;
}
