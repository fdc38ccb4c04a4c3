/** While somebody is signed in, colleagues see that he is there, and he sees them. */
import { Injectable, inject } from '@angular/core';
import { PubnubService } from '@core/services/chat/pubnub.service';
import { SessionService } from '@core/session/session.service';
import type { Subscription } from 'rxjs';

@Injectable({ providedIn: 'root' })
export class PeopleFlows {
  private readonly pubnub = inject(PubnubService);
  private readonly session = inject(SessionService);
  private listening?: Subscription;

  joinPeople(): void {
    const { user } = this.session;
    this.listening?.unsubscribe();
    if (user) this.listening = this.pubnub.init(user).subscribe();
  }

  leavePeople(): void {
    this.listening?.unsubscribe();
    this.pubnub.disconnect();
  }
}
