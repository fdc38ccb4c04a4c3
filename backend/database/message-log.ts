/** The messages in the channels of all tenants, on disk alone, in the order of time. */
import type { KeptMessage } from '@contract/realtime';
import type { Database, RootDatabase } from 'lmdb';
import type { WriteQueue, Batch } from './write-queue';
import { asKey, LAST } from './keys';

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

/** A message with its new place. Without `from` it is a copy. */
export interface MovedMessage {
  from?: Key;
  to: Key;
  message: unknown;
}

const AT_ONCE = 200;

const keyOf = (tenantId: string, channel: string, last: string): Key => [
  asKey(tenantId, 'company'),
  asKey(channel, 'channel'),
  last && last !== LAST ? asKey(last, 'message') : last,
];

export class MessageLog {
  private readonly table: Database<unknown, Key>;
  /** The time token of each message, by the id that its sender gave it. */
  private readonly sent: Database<string, Key>;
  /** The latest message of each channel while it is being written: the disk does not show it yet. */
  private readonly writing = new Map<string, KeptMessage>();
  private lastMicrosecond = 0;

  constructor(
    root: RootDatabase,
    private readonly queue: WriteQueue,
  ) {
    this.table = queue.openSharing('messages');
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
    const [key, sentAs] = [keyOf(tenantId, channel, timetoken), id ? keyOf(tenantId, channel, id) : undefined];
    const place = `${tenantId}\n${channel}`;
    this.writing.set(place, entry);
    try {
      await this.queue.write((batch) => {
        if (sentAs) batch.put(this.sent, sentAs, timetoken);
        batch.put(this.table, key, message);
      });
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
    return this.sent.get(keyOf(tenantId, channel, id));
  }

  get(tenantId: string, channel: string, timetoken: string): unknown {
    return this.table.get(keyOf(tenantId, channel, timetoken));
  }

  /** The messages of a range, the oldest first. */
  read(tenantId: string, channel: string, { count, start, end, reverse }: LogRange): KeptMessage[] {
    const key = (token: string): Key => keyOf(tenantId, channel, token);
    const bounds = reverse
      ? { start: key(start ?? ''), end: key(end ? `${end}~` : LAST), exclusiveStart: true }
      : { start: key(start ?? LAST), end: key(end ?? ''), exclusiveStart: true, inclusiveEnd: true, reverse: true };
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
      // The search goes on within the last channel, at the earliest message that counts, or behind it.
      const next: Key | undefined = last && last[2] < from ? [last[0], last[1], from.slice(0, -1)] : last;
      const former: Key = start;
      start = next?.every((part, at) => part === former[at]) ? [next[0], next[1], LAST] : next;
    }
  }

  async delete(tenantId: string, channel: string, timetokens: readonly string[]): Promise<void> {
    const keys = timetokens.map((token) => keyOf(tenantId, channel, token));
    await this.queue.write((batch) => {
      for (const key of keys) batch.remove(this.table, key);
    });
  }

  /** The messages of a tenant, channel by channel. */
  *of(tenantId: string): Generator<LogEntry, undefined> {
    for (let start: Key | undefined = [tenantId, '', '']; start;) {
      const part: { key: Key; value: unknown }[] = [
        ...this.table.getRange({ start, end: [tenantId, LAST, LAST], exclusiveStart: true, limit: AT_ONCE }),
      ];
      for (const {
        key: [, channel, timetoken],
        value: message,
      } of part)
        yield { channel, timetoken, message };
      start = part.at(-1)?.key;
    }
    return undefined;
  }

  /** Puts messages into other places, for copies of a company and for other dates. */
  move(batch: Batch, moved: readonly MovedMessage[]): void {
    for (const { from } of moved) if (from) batch.remove(this.table, from);
    for (const { to, message } of moved) batch.put(this.table, to, message);
  }

  async forget(tenantId: string): Promise<void> {
    const range = { start: [tenantId, '', ''], end: [tenantId, LAST, LAST], limit: AT_ONCE } satisfies object;
    for (const table of [this.table, this.sent] as Database<unknown, Key>[]) {
      for (let keys = [...table.getKeys(range)]; keys.length; keys = [...table.getKeys(range)]) {
        await this.queue.write((batch) => {
          for (const key of keys) batch.remove(table, key);
        });
      }
    }
  }
}
