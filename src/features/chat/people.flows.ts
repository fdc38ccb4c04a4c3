/** While a user is signed in, colleagues see him online, he sees who is online, and messages that he wrote offline are sent. */
import { Injectable, Injector, inject } from '@angular/core';
import { PubnubService } from '@core/services/chat/pubnub.service';
import { LogService } from '@core/services/log.service';
import { SessionService } from '@core/session/session.service';
import type { Subscription } from 'rxjs';
import { WaitingMessages } from './waiting-messages';

@Injectable({ providedIn: 'root' })
export class PeopleFlows {
  private readonly pubnub = inject(PubnubService);
  private readonly session = inject(SessionService);
  private readonly waiting = inject(WaitingMessages);
  private readonly log = inject(LogService);
  private readonly injector = inject(Injector);
  private listening?: Subscription;

  joinPeople(): void {
    const { user } = this.session;
    this.listening?.unsubscribe();
    if (!user) return;
    this.listening = this.pubnub.init(user).subscribe();
    this.listening.add(this.pubnub.followOtherClients());
    this.sendWaitingMessages().catch((error: unknown) => this.log.error('Waiting messages are not sent.', error));
  }

  leavePeople(): void {
    this.listening?.unsubscribe();
    this.pubnub.disconnect();
  }

  /** Resolves after a moment, even if some messages still wait. Nothing is sent while nobody is signed in. */
  async sendWaitingMessages(): Promise<void> {
    if (!this.pubnub.sender || !(await this.waiting.findKeys()).length) return;
    const { SendQueuesService } = await import('./send-queues.service');
    await this.injector.get(SendQueuesService).sendWaiting();
  }
}
