/**
 * The rows of charts, for a few minutes and for the time without a network. An answer counts for the question to which it
 * was given, so whoever changes a definition need not think of it.
 */
import { Injectable, inject } from '@angular/core';
import { LocalForageService } from '@core/services/local-forage.service';
import { AuthenticationService } from '@core/session/authentication.service';
import { SessionService } from '@core/session/session.service';
import type { KpiData } from '../kpi-type';

const LIFETIME = 5 * 60_000;
/** On the device. */
const MOST_KEPT = 60;
const STORE = 'chartRows';

interface Entry {
  question: string;
  rows: KpiData;
  at: number;
}
interface Kept {
  reader: string;
  entries: Record<string, Entry>;
}

@Injectable({ providedIn: 'root' })
export class ChartCache {
  private readonly storage = inject(LocalForageService);
  private readonly session = inject(SessionService);
  private kept?: Promise<Map<string, Entry>>;
  private reader = '';

  constructor() {
    inject(AuthenticationService).logout$.subscribe(() => {
      this.kept = undefined;
      void this.storage.remove(STORE);
    });
  }

  /** The latest answer to the question; also an old one when `atAnyAge`. */
  async find(key: string, question: string, atAnyAge = false): Promise<KpiData | undefined> {
    const entry = (await this.entries()).get(key);
    if (entry?.question !== question) return undefined;
    return atAnyAge || Date.now() - entry.at < LIFETIME ? structuredClone(entry.rows) : undefined;
  }

  async keep(key: string, question: string, rows: KpiData): Promise<void> {
    const entries = await this.entries();
    entries.delete(key);
    entries.set(key, { question, rows: structuredClone(rows), at: Date.now() });
    const latest = [...entries].slice(-MOST_KEPT);
    await this.storage.set(STORE, { reader: this.reader, entries: Object.fromEntries(latest) } satisfies Kept);
  }

  /** All that is kept of one chart. */
  async clear(definitionId: string): Promise<void> {
    const entries = await this.entries();
    for (const key of [...entries.keys()]) if (key.startsWith(`${definitionId}/`)) entries.delete(key);
  }

  /** They are those of one user, who alone may read them. */
  private entries(): Promise<Map<string, Entry>> {
    const reader = `${this.session.tenant?._id}/${this.session.userId}`;
    if (!this.kept || reader !== this.reader) {
      this.reader = reader;
      this.kept = this.storage
        .get<Kept>(STORE)
        .then((kept) => new Map(kept?.reader === reader ? Object.entries(kept.entries) : []));
    }
    return this.kept;
  }
}
