/** Some companies let only signed-in people open their files: the addresses of these files need a token. */
import { isForGuests } from '@core/platform/runtime';
import { isNativeShell } from './device';
import { readSession } from './host-bridge';
import { replaceAddresses } from './links';
import { isCloudinaryUrl } from './media-hosts';

const TOKEN = '__cld_token__';

interface SecuredSession {
  tenant?: { securedDoc?: boolean };
  /** In the form "__cld_token__=<token>;domain=<domain>". */
  cookie?: string;
}

export const isSecuredDocTenant = (): boolean => Boolean(readSession<SecuredSession>()?.tenant?.securedDoc);

interface SecuredUrlOptions {
  /** The address to use where there is none. */
  fallback?: string;
  /** Browsers send the token as a cookie. With this, it is also written into the address. */
  forceCookieUrlParam?: boolean;
}

/** The address by which the user can open a file. Only addresses of the media host get the token. */
export function securedDocumentUrl(
  url: string | null | undefined,
  { fallback, forceCookieUrlParam }: SecuredUrlOptions = {},
): string {
  if (!url) return fallback?.startsWith('./assets') ? new URL(fallback, document.baseURI).href : (fallback ?? '');
  const cookie = readSession<SecuredSession>()?.cookie;
  // On a public link's page, the cookie may be that of the user who is signed in, perhaps at another company.
  const isAsked = forceCookieUrlParam || isNativeShell() || isForGuests;
  return cookie && isAsked && isSecuredDocTenant() && isCloudinaryUrl(url) ? decodePercents(withToken(url, cookie)) : url;
}

function withToken(url: string, cookie: string): string {
  const token = cookie.split(`${TOKEN}=`)[1]?.split(';domain=')[0];
  if (!token) return url;
  const address = new URL(url);
  address.searchParams.set(TOKEN, token);
  return address.href;
}

/** Decodes an address, except for characters that would change its meaning (# % & + ?) and for codes that are no text. */
function decodePercents(url: string): string {
  return url.replace(/(?:%(?!2[356b]|3f)[\da-f]{2})+/gi, (codes) => {
    try {
      return decodeURIComponent(codes);
    } catch {
      return codes;
    }
  });
}

/** Adds the token to every address of a secured file within a text or markup. */
export function secureUrlsInText<T extends string | null | undefined>(text: T): T {
  return (text && isSecuredDocTenant() ? replaceAddresses(text, (address) => securedDocumentUrl(address)) : text) as T;
}
