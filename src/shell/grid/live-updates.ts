/** A list hears that others have made records for it, and tells its page how many there are since it was read. */
import type { EventEmitter, Injector } from '@angular/core';
import { LogService } from '@core/services/log.service';
import { RealtimeService } from '@core/services/realtime.service';
import { SessionService } from '@core/session/session.service';
import type { Subscription } from 'rxjs';

/** Asks for a new count. Were it "create", the list would answer its own message. */
export const gridCreate = 'gridCreate';

export interface LiveUpdateMessage {
  action: string;
  count?: number;
}

export interface GridLiveUpdateOptions {
  enable: boolean;
  actions: {
    create?: {
      /** How many were made after `lastPulledDate`; both are ISO texts. */
      countFn(now: string, lastPulledDate?: string): Promise<number>;
    };
  };
  /** The page hears the counts here, and asks for one with `gridCreate`. */
  updateNotifier?: EventEmitter<LiveUpdateMessage>;
}

export class LiveUpdates {
  /** When the first page was asked for. */
  lastPulledDate?: string;
  private options?: GridLiveUpdateOptions;
  private subscriptions: Subscription[] = [];
  private round = 0;

  constructor(private readonly injector: Injector) {}

  follow(options: GridLiveUpdateOptions | null | undefined): void {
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
      // While the connection was away nobody has told anything.
      realtime.missed$.subscribe(() => void this.count()),
    ];
    const asked = updateNotifier?.subscribe(({ action }) => action === gridCreate && void this.count());
    if (asked) this.subscriptions.push(asked);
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
      // The list was read again meanwhile, or counted.
      if (round !== this.round || since !== this.lastPulledDate) return;
      options.updateNotifier?.emit({ action: 'create', count: Math.max(0, count) });
    } catch (error) {
      this.injector.get(LogService).error('How many records are new is not known.', error);
    }
  }
}
