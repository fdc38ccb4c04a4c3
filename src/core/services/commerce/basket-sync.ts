/**
 * The basket that a store and its customer share. A change shows at once and is sent until the backend has it. After a time
 * without a network, the user finds his own changes and those of the other side.
 */
import { Injectable, computed, inject, signal } from '@angular/core';
import { SHARED_BASKET, type SharedBasket, type SharedBasketMessage, bagOf, changeBasket, proposalsOf } from '@contract/commerce';
import { LogService } from '@core/services/log.service';
import { RealtimeService } from '@core/services/realtime.service';
import { generateUniqueId } from '@helpers/ids';
import { Subject, Subscription } from 'rxjs';
import { VioletService, refusalOf } from './violet.service';

const AGAIN_MS = 5_000;

@Injectable({ providedIn: 'root' })
export class SharedBaskets {
  private readonly violet = inject(VioletService);
  private readonly realtime = inject(RealtimeService);
  private readonly log = inject(LogService);

  /** The caller has to stop the basket that he opens. */
  open(visitId: string): BasketSync {
    return new BasketSync(visitId, this.violet, this.realtime, this.log);
  }
}

export class BasketSync {
  /** Why a change was refused, as keys of texts. */
  readonly refused$ = new Subject<string>();
  /** True while the basket may differ from what the other side sees. */
  readonly isLate = signal(false);
  /** What the customer has entered at the checkout, without his card. He may go back to look at a product. */
  readonly customer = signal<Readonly<Record<string, string>>>({});
  readonly isBilledAsShipped = signal(true);
  private readonly known = signal<SharedBasket>({ revision: -1, basket: [], orders: 0 });
  private readonly unsent = signal<readonly SharedBasketMessage[]>([]);
  readonly basket = computed(() => this.unsent().reduce(changeBasket, this.known().basket));
  readonly bag = computed(() => bagOf(this.basket()));
  readonly proposals = computed(() => proposalsOf(this.basket()));
  readonly count = computed(() => this.bag().reduce((sum, { quantity }) => sum + quantity, 0));
  readonly hasOrdered = computed(() => this.known().orders > 0);

  private readonly listening = new Subscription();
  private readonly key: string;
  private isSending = false;
  private isStopped = false;
  private timer?: ReturnType<typeof setTimeout>;

  constructor(
    readonly visitId: string,
    private readonly violet: Pick<VioletService, 'call'>,
    realtime: Pick<RealtimeService, 'join' | 'connected$'>,
    private readonly log: Pick<LogService, 'error'>,
  ) {
    this.key = `basket.${visitId}`;
    this.unsent.set(JSON.parse(sessionStorage.getItem(this.key) ?? '[]') as SharedBasketMessage[]);
    this.listening.add(realtime.join(SHARED_BASKET + visitId).subscribe((basket) => this.learn(basket as SharedBasket)));
    this.listening.add(realtime.connected$.subscribe(() => void this.refresh()));
    void this.refresh();
  }

  send(message: SharedBasketMessage): void {
    this.setUnsent([...this.unsent(), { ...message, id: generateUniqueId(), orders: this.known().orders }]);
    void this.deliver();
  }

  /** Reads the basket anew. Needed after an order, too, as that changes the basket without a message. */
  async refresh(): Promise<void> {
    try {
      this.learn(await this.patiently(this.violet.call('getBasket', { visitRef: this.visitId })));
    } catch (error) {
      this.log.error('The basket is not known.', error);
      if (this.known().revision < 0) this.tryAgain();
    }
    await this.deliver();
  }

  stop(): void {
    this.isStopped = true;
    clearTimeout(this.timer);
    this.listening.unsubscribe();
  }

  private async deliver(): Promise<void> {
    if (this.isSending) return;
    this.isSending = true;
    try {
      for (let [message] = this.unsent(); message; [message] = this.unsent()) {
        if (!(await this.deliverOne(message))) return this.tryAgain();
      }
    } finally {
      this.isSending = false;
    }
  }

  private async deliverOne(message: SharedBasketMessage): Promise<boolean> {
    try {
      const basket = await this.patiently(this.violet.call('changeBasket', { visitRef: this.visitId, message }));
      this.learn(basket);
    } catch (error) {
      const refusal = refusalOf(error);
      if (!refusal) return false;
      this.refused$.next(refusal);
    }
    this.setUnsent(this.unsent().filter(({ id }) => id !== message.id));
    return true;
  }

  private async patiently(asking: Promise<SharedBasket>): Promise<SharedBasket> {
    const timer = setTimeout(() => this.isLate.set(true), AGAIN_MS);
    try {
      const answer = await asking;
      this.isLate.set(false);
      return answer;
    } catch (error) {
      this.isLate.set(!refusalOf(error));
      throw error;
    } finally {
      clearTimeout(timer);
    }
  }

  private tryAgain(): void {
    clearTimeout(this.timer);
    if (!this.isStopped) this.timer = setTimeout(() => void this.refresh(), AGAIN_MS);
  }

  /** Takes over a basket unless a newer one is known: answers and messages may arrive in any order. */
  private learn(basket: SharedBasket): void {
    if (basket.revision > this.known().revision) this.known.set(basket);
  }

  private setUnsent(messages: readonly SharedBasketMessage[]): void {
    this.unsent.set(messages);
    if (messages.length) sessionStorage.setItem(this.key, JSON.stringify(messages));
    else sessionStorage.removeItem(this.key);
  }
}
