/** Where the client tells how it is used. The backend keeps it; another service can take its place. */
import { Injectable, inject } from '@angular/core';
import type { UsageEvent } from '@contract/usage.procedures';
import { RequestService } from '@core/data/request.service';
import { SessionService } from '@core/session/session.service';
import { ConfigService } from './config.service';
import { NetworkService } from './network.service';

@Injectable({ providedIn: 'root', useFactory: () => inject(BackendUsageReporter) })
export abstract class UsageReporter {
  /** Never fails and is never waited for. */
  abstract report(name: string, properties: Record<string, unknown>): void;
}

/** Events that come together go together. */
const PAUSE = 2_000;
const MOST_AT_ONCE = 50;
/** While there is no network, the latest ones wait. */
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
    // Reports are about colleagues.
    if (this.session.isExternal) return;
    this.waiting = [...this.waiting, { name, at: new Date().toISOString(), properties }].slice(-MOST_WAITING);
    this.sendSoon();
  }

  private sendSoon(): void {
    if (this.waiting.length) this.timer ??= setTimeout(() => void this.send(), PAUSE);
  }

  /** Past the bar that shows the requests of the user. */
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
