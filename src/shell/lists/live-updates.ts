/** Tells the page of a list how many records others have created since the list was read. */
import type { EventEmitter, Injector } from '@angular/core';
import { LogService } from '@core/services/log.service';
import { RealtimeService } from '@core/services/realtime.service';
import { SessionService } from '@core/session/session.service';
import type { Subscription } from 'rxjs';

/** The message that asks for a new count. It is not "create", as the list would then answer its own message. */
export const gridCreate = 'gridCreate';

export interface LiveUpdateMessage {
  action: string;
  count?: number;
}

export interface GridLiveUpdateOptions {
  enable: boolean;
  actions: {
    create?: {
      /** Counts the records created after `lastPulledDate`. Both dates are ISO texts. */
      countFn(now: string, lastPulledDate?: string): Promise<number>;
    };
  };
  /** Sends the counts to the page, and takes the page's request for a count (`gridCreate`). */
  updateNotifier?: EventEmitter<LiveUpdateMessage>;
}

export class LiveUpdates {
  /** When the first page of the list was requested. */
  private lastPulledDate?: string;
  private options?: GridLiveUpdateOptions;
  private subscriptions: Subscription[] = [];
  private round = 0;

  constructor(private readonly injector: Injector) {}

  follow(options: GridLiveUpdateOptions | null | undefined, lastPulledDate?: string): void {
    this.lastPulledDate ??= lastPulledDate;
    if (options === this.options) return;
    this.stop();
    this.options = options ?? undefined;
    if (!options?.enable) return;
    const { updateNotifier } = options;
    const userId = this.injector.get(SessionService).userId;
    const realtime = this.injector.get(RealtimeService);
    this.subscriptions = [
      realtime.join(`feeds_${userId}`).subscribe((message) => {
        if ((message as LiveUpdateMessage | null)?.action === 'create') void this.count();
      }),
      // Records may have been created while the connection was lost.
      realtime.missed$.subscribe(() => void this.count()),
    ];
    const asked = updateNotifier?.subscribe(({ action }) => action === gridCreate && void this.count());
    if (asked) this.subscriptions.push(asked);
  }

  /** The list has been read: nothing is new any more. */
  onPulled(date?: string): void {
    this.lastPulledDate = date;
    this.options?.updateNotifier?.emit({ action: 'create', count: 0 });
  }

  stop(): void {
    this.round++;
    for (const subscription of this.subscriptions) subscription.unsubscribe();
    this.subscriptions = [];
    this.options = undefined;
  }

  private async count(): Promise<void> {
    const { options } = this;
    const { countFn } = options?.actions.create ?? {};
    if (!options || !countFn) return;
    const round = ++this.round;
    const since = this.lastPulledDate;
    try {
      const count = await countFn(new Date().toISOString(), since);
      // The list was read or counted again in the meantime.
      if (round !== this.round || since !== this.lastPulledDate) return;
      options.updateNotifier?.emit({ action: 'create', count: Math.max(0, count) });
    } catch (error) {
      this.injector.get(LogService).error('How many records are new is not known.', error);
    }
  }
}
