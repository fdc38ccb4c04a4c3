import { Injectable, inject } from '@angular/core';
import { isForGuests } from '@core/platform/runtime';
import { settings } from '@core/platform/settings';
import { LogService } from '@core/services/log.service';

const MEDIA_COOKIE = '__cld_token__';
const LONG_AGO = 'Thu, 01-Jan-1970 00:00:01 GMT';

/** The cookie that opens secured media. */
@Injectable({ providedIn: 'root' })
export class CookieService {
  private readonly log = inject(LogService);

  /** A public link does not replace the cookie of the user who is signed in on this device. */
  setCloudinaryCookie(cookie: string): void {
    if (isForGuests && localStorage.getItem('session.token')?.includes('.')) return;
    try {
      document.cookie = /;\s*domain/i.test(cookie) ? cookie : `${cookie};domain=${settings.cookieDomain}`;
    } catch (error) {
      this.log.error('The cookie of the media host could not be set', error);
    }
  }

  clearCloudinaryCookie(): void {
    this.eraseCookieFromAllPaths(MEDIA_COOKIE, settings.cookieDomain);
  }

  /** A cookie can only be expired under the domain and path it was set for, so all of them are tried. */
  eraseCookieFromAllPaths(name: string, domain: string): void {
    const expired = `${name}=;expires=${LONG_AGO};`;
    document.cookie = `${expired}domain=${domain};`;
    document.cookie = expired;
    let path = '';
    for (const segment of location.pathname.split('/')) {
      path += path.endsWith('/') ? segment : `/${segment}`;
      document.cookie = `${expired} path=${path};`;
    }
  }
}
