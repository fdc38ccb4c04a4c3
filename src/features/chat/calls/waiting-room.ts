/** The texts for a customer who is not in a call, and his ways into one. */
import { signal } from '@angular/core';
import type { Visit } from '@contract/waitlist';
import type { QueueApi } from '@core/services/locations/queue-api';
import type { LogService } from '@core/services/log.service';
import type { TranslateService } from '@core/services/translate.service';
import type { CallUser } from '@core/ui/video-call.service';
import { dateDifference } from '@helpers/dates';
import { type Observable, firstValueFrom } from 'rxjs';
import type { WaitingCallConfig } from './waiting-room.component';

export interface WaitingPage {
  sender?: CallUser;
  location: string;
  visit: Visit;
  askForCamera(): Promise<unknown>;
  join(): Promise<unknown>;
  openChat(): unknown;
  tellFailure(): unknown;
  /** Called when the customer wants to register again. */
  bookAgain(): unknown;
}

interface Services {
  translate: Pick<TranslateService, 'get'>;
  queue: Pick<QueueApi, 'updateVisitCustomerProp'>;
  log: Pick<LogService, 'error'>;
}

export class WaitingRoom {
  /** The text and the buttons; undefined during a call. */
  readonly config = signal<WaitingCallConfig | undefined>(undefined);
  private isJoining = false;
  /** Whether the store is in the call, has left it for now, or has ended the visit. */
  private store: 'here' | 'away' | 'gone' = 'away';

  constructor(
    private readonly page: WaitingPage,
    private readonly services: Services,
  ) {
    const { visit, location, sender } = page;
    const isServed = visit.state === 'SERVING';
    this.config.set({
      user: sender,
      location,
      description: this.text(isServed && this.hasJoined ? 'WAITLISTCALLTWAITINGPAUSED' : 'WAITLISTCALLTWAITING'),
      ...(isServed && {
        floatingAction: { icon: 'chat', title: this.text('ZUVEXACHAT'), handler: () => page.openChat() },
      }),
    });
  }

  /** Whether the store has ended the visit. */
  get isOver(): boolean {
    return this.store === 'gone';
  }

  /** The store calls, for the first time or again. */
  resume(): void {
    this.store = 'here';
    const [description, text] = this.hasJoined
      ? ['WAITLISTCALLTWAITINGCONTINUECALL', 'CONTINUECALL']
      : ['WAITLISTCALLTWAITINGREADY', 'JOINCONFRENCE'];
    this.show(description, { text: this.text(text), handler: () => this.join() });
  }

  pause(isPaused = false): void {
    if (this.store === 'gone') return;
    this.store = isPaused ? 'away' : 'here';
    const { visit } = this.page;
    const wasInCall = !this.config();
    const action = { text: this.text('CONTINUECALL'), handler: () => this.join() };
    this.show(isPaused ? 'WAITLISTCALLTWAITINGPAUSED' : 'WAITLISTCALLTWAITINGCONTINUECALL', isPaused ? undefined : action);
    const since = visit.customerProp?.callJoinedAt;
    if (since && wasInCall) this.save({ duration: dateDifference(new Date(), since, 'second') });
  }

  end(): void {
    this.store = 'gone';
    this.show('WAITLISTCALLTWAITINGEND', { text: this.text('BOOKAGAIN'), handler: () => this.page.bookAgain() }, false);
  }

  private async join(): Promise<void> {
    if (this.isJoining) return;
    this.isJoining = true;
    const before = this.config();
    try {
      await this.page.askForCamera();
      // The store has left the call while the customer was asked for the camera.
      if (this.store !== 'here') return;
      await this.page.join();
      // Without a way into the call, the customer is in the waiting room again.
      if (!this.hasJoined && !this.config()) this.save({ callJoined: true, callJoinedAt: new Date() });
    } catch (error) {
      this.services.log.error('A customer does not get into the call.', error);
      this.config.set(before);
      this.page.tellFailure();
    } finally {
      this.isJoining = false;
    }
  }

  private get hasJoined(): boolean {
    return this.page.visit.customerProp?.callJoined === true;
  }

  private show(description: string, bottomAction?: WaitingCallConfig['bottomAction'], hasChat = true): void {
    const { user, location, floatingAction } = this.config() ?? this.last;
    this.config.set({ user, location, description: this.text(description), bottomAction, ...(hasChat && { floatingAction }) });
  }

  /** The call begins. */
  leave(): void {
    this.last = this.config() ?? this.last;
    this.config.set(undefined);
  }
  private last: WaitingCallConfig = { location: '', description: '' };

  private text(key: string): string {
    return this.services.translate.get(key, { business: this.page.location });
  }

  private save(properties: NonNullable<Visit['customerProp']>): void {
    const saving: Observable<unknown> = this.services.queue.updateVisitCustomerProp(this.page.visit, properties);
    firstValueFrom(saving).catch((error: unknown) => this.services.log.error('The store does not know of the call.', error));
  }
}
