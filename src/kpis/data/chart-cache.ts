/**
 * Keeps the rows of charts for a few minutes, and for use without a network. They are stored together with the question
 * that they answer, so a changed definition never gets old rows.
 */
import { Injectable, inject } from '@angular/core';
import { LocalForageService } from '@core/services/local-forage.service';
import { AuthenticationService } from '@core/session/authentication.service';
import { SessionService } from '@core/session/session.service';
import type { KpiData } from '../kpi-type';

const LIFETIME = 5 * 60_000;
/**
 * How many charts are kept on the device. Each has an entry of its own, as a large table of missions would otherwise be
 * written again with every other chart.
 */
const MOST_KEPT = 60;
const STORE = 'chartRows';

interface Entry {
  question: string;
  rows: KpiData;
  at: number;
  /** The user who has read the rows. Nobody else gets them. */
  reader: string;
}

@Injectable({ providedIn: 'root' })
export class ChartCache {
  private readonly storage = inject(LocalForageService);
  private readonly session = inject(SessionService);
  private readonly entries = new Map<string, Entry>();

  constructor() {
    inject(AuthenticationService).logout$.subscribe(() => {
      this.entries.clear();
      void this.keys().then((keys) => this.remove(keys));
    });
  }

  /** The kept rows for the question, if they are not too old. With `atAnyAge`, their age does not matter. */
  async find(key: string, question: string, atAnyAge = false): Promise<KpiData | undefined> {
    const entry = this.entries.get(key) ?? (await this.storage.get<Entry>(`${STORE}/${key}`));
    if (entry?.question !== question || entry.reader !== this.reader) return undefined;
    return atAnyAge || Date.now() - entry.at < LIFETIME ? structuredClone(entry.rows) : undefined;
  }

  async keep(key: string, question: string, rows: KpiData): Promise<void> {
    const entry: Entry = { question, rows: structuredClone(rows), at: Date.now(), reader: this.reader };
    this.entries.delete(key);
    this.entries.set(key, entry);
    await this.storage.set(`${STORE}/${key}`, entry);
    const before = (await this.keys()).filter((one) => !this.entries.has(one));
    await this.remove([...before, ...this.entries.keys()].slice(0, -MOST_KEPT));
  }

  /** Removes all rows of a chart. */
  async clear(definitionId: string): Promise<void> {
    const all = new Set([...this.entries.keys(), ...(await this.keys())]);
    await this.remove([...all].filter((key) => key.startsWith(`${definitionId}/`)));
  }

  private async keys(): Promise<string[]> {
    const keys = await this.storage.getKeys();
    return keys.flatMap((key) => (key.startsWith(`${STORE}/`) ? key.slice(STORE.length + 1) : []));
  }

  private async remove(keys: readonly string[]): Promise<void> {
    for (const key of keys) this.entries.delete(key);
    await Promise.all(keys.map((key) => this.storage.remove(`${STORE}/${key}`)));
  }

  private get reader(): string {
    return `${this.session.tenant?._id}/${this.session.userId}`;
  }
}
