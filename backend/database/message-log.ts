/** The messages in the channels of all tenants, on disk alone, in the order of time. */
import type { KeptMessage } from '@contract/realtime';
import type { Database, RootDatabase } from 'lmdb';
import { setImmediate as pause } from 'node:timers/promises';

type Key = [tenantId: string, channel: string, timetoken: string];

export interface LogEntry extends KeptMessage {
  channel: string;
}

export interface LogRange {
  count: number;
  /** The first token, itself excluded. Without it the range begins with the latest message, or with the first one when `reverse` is set. */
  start?: string;
  /** The last token, itself included. */
  end?: string;
  reverse?: boolean;
}

const FIRST = '';
const LAST = '\uffff';
const AT_ONCE = 200;

export class MessageLog {
  private readonly table: Database<unknown, Key>;
  /** The time token of each message, by the id that its sender gave it. */
  private readonly sent: Database<string, Key>;
  /** The latest message of each channel while it is being written: the disk does not show it yet. */
  private readonly writing = new Map<string, KeptMessage>();
  private lastMicrosecond = 0;

  constructor(private readonly root: RootDatabase) {
    this.table = root.openDB({ name: 'messages', sharedStructuresKey: Symbol.for('structures') });
    this.sent = root.openDB({ name: 'sent', encoding: 'string' });
  }

  /** A time token that is later than every one before, in units of 100 nanoseconds. */
  nextToken(): string {
    this.lastMicrosecond = Math.max(Date.now() * 1000, this.lastMicrosecond + 1);
    return `${this.lastMicrosecond}0`;
  }

  /** Resolves when a crash can no longer undo it. `id`: see `tokenOf`. */
  async append(tenantId: string, channel: string, entry: KeptMessage, id?: string): Promise<void> {
    const { message, timetoken } = entry;
    const place = `${tenantId}\n${channel}`;
    this.writing.set(place, entry);
    try {
      if (id) void this.sent.put([tenantId, channel, id], timetoken);
      await this.table.put([tenantId, channel, timetoken], message);
    } finally {
      if (this.writing.get(place) === entry) this.writing.delete(place);
    }
  }

  /** The latest message of a channel, even when it is still being written. */
  latest(tenantId: string, channel: string): KeptMessage | undefined {
    return this.writing.get(`${tenantId}\n${channel}`) ?? this.read(tenantId, channel, { count: 1 })[0];
  }

  /** The time token of the message with this id, even when the message has been deleted since. */
  tokenOf(tenantId: string, channel: string, id: string): string | undefined {
    return this.sent.get([tenantId, channel, id]);
  }

  get(tenantId: string, channel: string, timetoken: string): unknown {
    return this.table.get([tenantId, channel, timetoken]);
  }

  /** The messages of a range, the oldest first. */
  read(tenantId: string, channel: string, { count, start, end, reverse }: LogRange): KeptMessage[] {
    const key = (token: string): Key => [tenantId, channel, token];
    const bounds = reverse
      ? { start: key(start ?? FIRST), end: key(end ? `${end}${LAST}` : LAST), exclusiveStart: true }
      : { start: key(start ?? LAST), end: key(end ?? FIRST), exclusiveStart: true, inclusiveEnd: true, reverse: true };
    const found = [...this.table.getRange({ ...bounds, limit: count })].map(({ key: [, , timetoken], value }) => ({
      message: value,
      timetoken,
    }));
    return reverse ? found : found.reverse();
  }

  /** What was said in all channels of all companies from this time on, part by part. Channels that were quiet since are passed over. */
  *since(time: number): Generator<unknown[]> {
    const from = `${time}0000`.padStart(17, '0');
    for (let start: Key | undefined = ['', '', '']; start;) {
      const keys: Key[] = [...this.table.getKeys({ start, exclusiveStart: true, limit: AT_ONCE })];
      const wanted = keys.filter(([, , token]) => token >= from);
      yield wanted.map((key) => this.table.get(key));
      const last = keys.at(-1);
      // The search goes on within the last channel, at the earliest message that counts.
      start = last && last[2] < from ? [last[0], last[1], from.slice(0, -1)] : last;
    }
  }

  async delete(tenantId: string, channel: string, timetokens: readonly string[]): Promise<void> {
    await Promise.all(timetokens.map((token) => this.table.remove([tenantId, channel, token])));
  }

  /** Copies the messages of a tenant to another, or in place, as `change` makes them. Bit by bit, and all of them or none. */
  async carryOver(from: string, to: string, change: (entry: LogEntry) => LogEntry | undefined): Promise<void> {
    await this.root.childTransaction(async () => {
      let count = 0;
      for (const { key, value } of [...this.table.getRange({ start: [from, FIRST, FIRST], end: [from, LAST, LAST] })]) {
        const [, channel, timetoken] = key;
        const changed = change({ channel, timetoken, message: value });
        if (!changed) continue;
        if (from === to) void this.table.remove(key);
        void this.table.put([to, changed.channel, changed.timetoken], changed.message);
        if (++count % AT_ONCE === 0) await pause();
      }
    });
  }

  async forget(tenantId: string): Promise<void> {
    const range = { start: [tenantId, FIRST, FIRST], end: [tenantId, LAST, LAST], limit: AT_ONCE } satisfies object;
    for (const table of [this.table, this.sent] as Database<unknown, Key>[]) {
      for (let keys = [...table.getKeys(range)]; keys.length; keys = [...table.getKeys(range)]) {
        await Promise.all(keys.map((key) => table.remove(key)));
      }
    }
  }
}
