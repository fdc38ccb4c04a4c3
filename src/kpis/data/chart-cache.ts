/**
 * Keeps the rows of charts for a few minutes, and on the device for use without a network. They are stored together with the
 * question that they answer, so a changed definition never gets old rows.
 */
import { Injectable, inject } from '@angular/core';
import { recordsWritten$ } from '@core/data/written-records';
import { inTime } from '@core/platform/in-time';
import { LocalForageService } from '@core/services/local-forage.service';
import { LogService } from '@core/services/log.service';
import { AuthenticationService } from '@core/session/authentication.service';
import { SessionService } from '@core/session/session.service';
import type { KpiData } from '../kpi-type';

const LIFETIME = 5 * 60_000;
/** Milliseconds for which a chart waits for the device's database. */
const PATIENCE = 10_000;
/** What charts count. Once the user has changed some of it, he expects other figures. */
export const COUNTED = [
  ...['missions', 'missiondatas', 'photos', 'custommodelinstances', 'locations', 'productbatch', 'payments', 'salesdata'],
  ...['courses', 'lessons'],
];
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

const chartOf = (key: string): string => key.slice(0, key.indexOf('/'));

@Injectable({ providedIn: 'root' })
export class ChartCache {
  private readonly storage = inject(LocalForageService);
  private readonly session = inject(SessionService);
  private readonly log = inject(LogService);
  private readonly entries = new Map<string, Entry>();
  /** For each chart, the moment from which its older rows only serve without a network. */
  private readonly expired = new Map<string, number>();
  private changedAt = 0;

  constructor() {
    recordsWritten$.subscribe((name) => COUNTED.includes(name) && (this.changedAt = Date.now()));
    inject(AuthenticationService).logout$.subscribe(() => {
      this.entries.clear();
      this.keys()
        .then((keys) => this.remove(keys))
        .catch((error: unknown) => this.log.error('Kept charts are not removed.', error));
    });
  }

  /** The kept rows for the question, if they are not too old. With `atAnyAge`, their age does not matter. */
  async find(key: string, question: string, atAnyAge = false): Promise<KpiData | undefined> {
    const stored = () => inTime(this.storage.get<Entry>(`${STORE}/${key}`), PATIENCE).catch(() => null);
    const entry = this.entries.get(key) ?? (atAnyAge ? await stored() : null);
    if (entry?.question !== question || entry.reader !== this.reader) return undefined;
    const oldest = Math.max(Date.now() - LIFETIME, this.changedAt, this.expired.get(chartOf(key)) ?? 0);
    return atAnyAge || entry.at > oldest ? structuredClone(entry.rows) : undefined;
  }

  /** Nothing has to wait for this. A device that keeps nothing is logged. */
  keep(key: string, question: string, rows: KpiData): void {
    const entry: Entry = { question, rows: structuredClone(rows), at: Date.now(), reader: this.reader };
    this.entries.delete(key);
    this.entries.set(key, entry);
    this.store(key, entry).catch((error: unknown) => this.log.error('The figures of a chart are not kept.', error));
  }

  /** From now on, the rows of a chart count as too old, or those of all charts. */
  expire(definitionId?: string): void {
    if (definitionId === undefined) this.changedAt = Date.now();
    else this.expired.set(definitionId, Date.now());
  }

  private async store(key: string, entry: Entry): Promise<void> {
    await this.storage.set(`${STORE}/${key}`, entry);
    const before = (await this.keys()).filter((one) => !this.entries.has(one));
    await this.remove([...before, ...this.entries.keys()].slice(0, -MOST_KEPT));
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
