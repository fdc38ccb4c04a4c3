/** Loads the code behind the login, and that of the first page, while the session is still being read. */
import { Injectable, inject } from '@angular/core';
import type { PreloadingStrategy, Route } from '@angular/router';
import { beginsAtHome } from '@core/platform/parts-ahead';
import { isForGuests, runtime } from '@core/platform/runtime';
import { SessionService } from '@core/session/session.service';
import { EMPTY, type Observable, catchError, of, switchMap, take } from 'rxjs';
import { FRAME } from './routes';

const HOMES = { web: ['home', 'webhome'], mobile: ['home'] };
const FIRST_PAGES: readonly (string | undefined)[] = [FRAME, ...(beginsAtHome ? HOMES[runtime.layout] : [])];

@Injectable({ providedIn: 'root' })
export class FrameAhead implements PreloadingStrategy {
  private readonly session = inject(SessionService);

  preload({ path, loadChildren }: Route, load: () => Observable<unknown>): Observable<unknown> {
    // Visitors with a public link don't need these pages.
    if (isForGuests) return EMPTY;
    if (!FIRST_PAGES.includes(path) && !loadChildren) return EMPTY;
    const signedIn: Observable<unknown> = this.session.token ? of(null) : this.session.tokenUpdated$;
    // A failure is ignored here, as the code is loaded again when the page opens.
    return signedIn.pipe(
      take(1),
      switchMap(load),
      catchError(() => EMPTY),
    );
  }
}
