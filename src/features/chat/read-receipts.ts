/** Who has read which messages: each reader stores only the last message that he has read. */
import type { ChatMessage } from '@core/services/chat/chat-message';
import type { User } from '@models/user.model';

/**
 * In larger teams nobody is told of each reader. With thousands of people each phone would ask for thousands of marks, and each reader
 * would be told to all others.
 */
export const MOST_READERS = 200;

export interface ReadMark {
  reader: User;
  /** The `timetoken` of the last message that this reader has read. */
  upTo: string;
}

/** Adds to the messages of `sender` who has read them. Messages that change are new objects. */
export function withReceipts(list: readonly ChatMessage[], sender: string, marks: readonly ReadMark[]): readonly ChatMessage[] {
  let hasChanged = false;
  const updated = list.map((message) => {
    const { timetoken, options } = message;
    if (message.sender_id !== sender || !timetoken) return message;
    const known = options?.messageRecievedInfo ?? [];
    const added = marks.filter(
      ({ upTo, reader }) => upTo >= timetoken && !known.some(({ recievedBy }) => recievedBy._id === reader._id),
    );
    if (!added.length) return message;
    hasChanged = true;
    const receipts = added.map(({ reader, upTo }) => ({ recievedBy: reader, readTime: upTo }));
    return { ...message, options: { ...options, messageRecievedInfo: [...known, ...receipts] } };
  });
  return hasChanged ? updated : list;
}
