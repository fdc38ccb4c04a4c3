/** Sends requests either with the link of the store, as any visitor, or with the link of a visit, as its customer. */
import { Injectable, inject } from '@angular/core';
import type { Visit } from '@contract/waitlist';
import { RealtimeService } from '@core/services/realtime.service';
import { SessionService } from '@core/session/session.service';
import type { SessionUser } from '@core/session/session-state';

@Injectable({ providedIn: 'root' })
export class CustomerIdentity {
  private readonly session = inject(SessionService);
  private readonly realtime = inject(RealtimeService);

  become(token: string, visit?: Visit): void {
    const { session } = this;
    session.visit(visit?.token ?? token, true);
    if (visit?.customerRef) {
      session.userId = visit.customerRef;
      session.user = { _id: visit.customerRef, username: visit.name ?? '' } as SessionUser;
    }
    this.realtime.reconnect();
  }
}
