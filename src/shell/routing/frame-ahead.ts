/** Fetches what stands behind the login, and the page where people begin, while the session of a user is still on its way. */
import { Injectable, inject } from '@angular/core';
import type { PreloadingStrategy, Route } from '@angular/router';
import { beginsAtHome } from '@core/platform/parts-ahead';
import { runtime } from '@core/platform/runtime';
import { SessionService } from '@core/session/session.service';
import { EMPTY, type Observable, catchError, of, switchMap, take } from 'rxjs';
import { FRAME } from './routes';

const HOMES = { web: ['home', 'webhome'], mobile: ['home'] };
const FIRST_PAGES: readonly (string | undefined)[] = [FRAME, ...(beginsAtHome ? HOMES[runtime.layout] : [])];

@Injectable({ providedIn: 'root' })
export class FrameAhead implements PreloadingStrategy {
  private readonly session = inject(SessionService);

  preload({ path, loadChildren }: Route, load: () => Observable<unknown>): Observable<unknown> {
    // Strangers have nothing to do there.
    if (location.hash.startsWith('#/missionviewer')) return EMPTY;
    if (!FIRST_PAGES.includes(path) && !loadChildren) return EMPTY;
    const signedIn: Observable<unknown> = this.session.token ? of(null) : this.session.tokenUpdated$;
    // What does not load now is asked for again when it opens, and missed then.
    return signedIn.pipe(
      take(1),
      switchMap(load),
      catchError(() => EMPTY),
    );
  }
}
