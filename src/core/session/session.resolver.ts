/*
 * Lets navigation wait for the session: online it hands on the observable of the authentication
 * service, offline it emits null once and completes without asking that service, so whatever reads
 * the result must accept null.
 */
import { Injectable, inject } from '@angular/core';
import { NetworkService } from '@core/services/network.service';
import { type Observable, of } from 'rxjs';
import { AuthenticationService } from './authentication.service';
import type { SessionService } from './session.service';

/** Reads the session from the backend before a page opens. */
@Injectable({ providedIn: 'root' })
export class SessionResolver {
  private readonly authentication = inject(AuthenticationService);
  private readonly network = inject(NetworkService);

  resolve(): Observable<SessionService | null> {
    return this.network.isOffline() ? of(null) : this.authentication.getCurrentSession();
  }
}
