/**
 * Counts what people have not read yet in their chats. A count is remembered, so that the next one goes through what was said since, and not
 * through the messages of months.
 */
import type { KeptMessage } from '@contract/realtime';
import type { Caller } from '../backend';
import type { MessageLog } from '../database/message-log';
import { isObject } from '../query/paths';
import { Recent } from '../work/recent';
import type { Work } from '../work/turns';

const AT_ONCE = 200;
/** The most chats whose counts are remembered. */
const MOST_CHATS = 10_000;

interface Count {
  /** How far the reader had read. */
  lastRead: string;
  /** The last message that was looked at. */
  upTo: string;
  count: number;
}

export class UnreadCounts {
  /** The counts of each chat by its readers. */
  private readonly chats = new Recent<Map<string, Count>>(MOST_CHATS);

  constructor(private readonly messages: MessageLog) {}

  *of({ tenantId, userId }: Caller, chat: string, lastRead: string): Work<number> {
    const readers = this.readersOf(tenantId, chat);
    const known = readers.get(userId);
    let { upTo, count } = known?.lastRead === lastRead ? known : { upTo: lastRead, count: 0 };
    for (;;) {
      const said = this.messages.read(tenantId, chat, { start: upTo, reverse: true, count: AT_ONCE });
      count += said.filter((entry) => isNews(entry, userId)).length;
      upTo = said.at(-1)?.timetoken ?? upTo;
      if (said.length < AT_ONCE) break;
      yield;
    }
    readers.set(userId, { lastRead, upTo, count });
    return count;
  }

  /** Messages of the chat were deleted. */
  forget(tenantId: string, chat: string): void {
    this.chats.delete(`${tenantId}\n${chat}`);
  }

  private readersOf(tenantId: string, chat: string): Map<string, Count> {
    const key = `${tenantId}\n${chat}`;
    const readers = this.chats.get(key) ?? new Map<string, Count>();
    this.chats.set(key, readers);
    return readers;
  }
}

/** What others have said, without notices such as "… has joined". */
const isNews = ({ message }: KeptMessage, userId: string): boolean =>
  isObject(message) && message['sender_id'] !== userId && message['type'] !== 'notification';
