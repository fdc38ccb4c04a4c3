/** Reports how the client is used. The backend stores it; another service could take its place. */
import { Injectable, inject } from '@angular/core';
import type { UsageEvent } from '@contract/usage.procedures';
import { RequestService } from '@core/data/request.service';
import { SessionService } from '@core/session/session.service';
import { ConfigService } from './config.service';
import { NetworkService } from './network.service';

@Injectable({ providedIn: 'root', useFactory: () => inject(BackendUsageReporter) })
export abstract class UsageReporter {
  /** Reports an event. It never fails, and callers don't wait for it. */
  abstract report(name: string, properties: Record<string, unknown>): void;
}

/** Milliseconds within which events are collected and sent together. */
const PAUSE = 2_000;
const MOST_AT_ONCE = 50;
/** The most events that wait while there is no network; the oldest are dropped. */
const MOST_WAITING = 200;

@Injectable({ providedIn: 'root' })
export class BackendUsageReporter extends UsageReporter {
  private readonly rq = inject(RequestService);
  private readonly config = inject(ConfigService);
  private readonly session = inject(SessionService);
  private readonly network = inject(NetworkService);
  private waiting: UsageEvent[] = [];
  private timer?: ReturnType<typeof setTimeout>;

  constructor() {
    super();
    this.network.connectionChange$.subscribe(() => this.sendSoon());
    document.addEventListener('visibilitychange', () => document.hidden && void this.send());
  }

  report(name: string, properties: Record<string, unknown>): void {
    // Only the tenant's own users are counted, not visitors with a public link.
    if (this.session.isExternal) return;
    this.waiting = [...this.waiting, { name, at: new Date().toISOString(), properties }].slice(-MOST_WAITING);
    this.sendSoon();
  }

  private sendSoon(): void {
    if (this.waiting.length) this.timer ??= setTimeout(() => void this.send(), PAUSE);
  }

  /** Sends the events without showing the progress bar, which is for the user's own requests. */
  private async send(): Promise<void> {
    clearTimeout(this.timer);
    this.timer = undefined;
    if (!this.waiting.length || !this.session.token || this.network.isOffline()) return;
    const events = this.waiting.splice(0, MOST_AT_ONCE);
    const body = JSON.stringify({ params: { events } });
    try {
      const url = `${this.config.apiUrl}businesslogic/trackEvents`;
      await fetch(url, { method: 'POST', headers: this.rq.buildFetchHeaders(), body, keepalive: true });
      this.sendSoon();
    } catch {
      this.waiting = [...events, ...this.waiting].slice(-MOST_WAITING);
    }
  }
}
