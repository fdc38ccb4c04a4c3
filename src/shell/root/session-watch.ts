/** Notices when the session ends without the user's doing: the server has ended it, or somebody else has signed in in another tab. */
import { DestroyRef, Injectable, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { COMPANY_SWITCHED_OFF, type ErrorBody } from '@contract/wire';
import { RequestService } from '@core/data/request.service';
import { isForGuests } from '@core/platform/runtime';
import { ConfigService } from '@core/services/config.service';
import { CoreConfigService } from '@core/services/core-config.service';
import { AuthenticationService } from '@core/session/authentication.service';
import { SessionService } from '@core/session/session.service';
import { lazyDialog } from '@core/ui/lazy-dialog';
import { debounceTime, filter, fromEvent, map } from 'rxjs';
import { getTargetAppHostname } from './other-edition';

/** Milliseconds within which failed requests count as one end of the session. */
const TOGETHER = 1000;

@Injectable({ providedIn: 'root' })
export class SessionWatch {
  private readonly session = inject(SessionService);
  private readonly authentication = inject(AuthenticationService);
  private readonly coreConfig = inject(CoreConfigService);
  private readonly config = inject(ConfigService);
  private readonly dialog = lazyDialog();
  private readonly destroyed = inject(DestroyRef);

  start(): void {
    // A public link that has expired does not end a session.
    if (isForGuests) return;
    RequestService.unauthorizedEmitter
      .pipe(
        map((signal) => ({ signal, token: this.session.token })),
        debounceTime(TOGETHER),
        takeUntilDestroyed(this.destroyed),
      )
      .subscribe(({ signal, token }) => void this.onUnauthorized(signal, token));
    if (this.coreConfig.isNativeMobile()) return;
    fromEvent<StorageEvent>(window, 'storage')
      .pipe(
        filter(({ key }) => key === 'session.token'),
        takeUntilDestroyed(this.destroyed),
      )
      .subscribe(() => void this.onTokenElsewhere());
  }

  /**
   * `signal` is the failed answer of the server, or the message of the route guard. Ends the session that had this token; a
   * session that somebody has begun since is not affected.
   */
  private async onUnauthorized(signal: unknown, token: string): Promise<void> {
    const { queryParams, error: body } = (signal ?? {}) as { queryParams?: Record<string, string>; error?: Partial<ErrorBody> };
    if (this.isForQuelm(queryParams?.['return_to'])) {
      const target = getTargetAppHostname(this.config, 'quelm');
      if (target) location.href = `${target}/#/zendeskLogin?${new URLSearchParams(queryParams)}`;
    } else if (this.authentication.isLoggedIn() && this.session.token === token) {
      // Whoever is choosing a new password here needs no session, and goes on typing.
      if (location.hash.startsWith('#/resetpassword/')) {
        this.authentication.refuse();
        return this.session.clearToken();
      }
      // The logout loads the page anew. A second call would remove the message from the login.
      const error = body?.error?.message === COMPANY_SWITCHED_OFF ? COMPANY_SWITCHED_OFF : 'SESSIONENDED';
      await this.authentication.logout({ error }).catch(() => this.coreConfig.reload(true));
    }
  }

  /** Whether the help centre wants the other edition, which checks the address itself: before a login, its host is not known. */
  private isForQuelm(returnTo = ''): boolean {
    return this.coreConfig.isWeb() && this.coreConfig.getAppType() === 'tolvarin' && returnTo.includes('quelm=true');
  }

  /** Another tab has stored its token. This tab keeps its own until it is loaded anew. */
  private async onTokenElsewhere(): Promise<void> {
    const own = sessionStorage.getItem('session.token.local');
    const shared = localStorage.getItem('session.token');
    if (!own || !shared || own === shared) return;
    const [mine, other] = [own, shared].map((token) => this.session.decodeToken(token));
    // The operator may have gone on in another company there. What he writes here would land in that one.
    const isSame = mine._id === other._id && mine._tenantRef === other._tenantRef;
    if (mine._id && shared !== 'null' && (!other._id || isSame)) return;
    const dialog = await this.dialog();
    await dialog.alert('ERROR', 'MULTIPLESESSIONSDETECTED', 'rejected', 'danger');
    await this.authentication.keepWork();
    await this.coreConfig.reload(true);
  }
}
