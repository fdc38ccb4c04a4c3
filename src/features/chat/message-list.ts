/** The messages of a chat, oldest first, whatever way and in whatever order they come. */
import type { ChatMessage } from '@core/services/chat/chat-message';

/**
 * Takes in what the history, other people, one's own devices and the queue of this one bring: each message stands once, by
 * the server's time. What still waits to be sent comes last. A message that was taken back stays away for good.
 */
export function merge(list: readonly ChatMessage[], incoming: readonly ChatMessage[]): ChatMessage[] {
  const places = new Map<string, number>();
  const merged: ChatMessage[] = [];
  for (const message of [...list, ...incoming]) {
    const names = namesOf(message);
    const place = names.map((name) => places.get(name)).find((known) => known !== undefined) ?? merged.length;
    merged[place] = merged[place] ? combine(merged[place], message) : message;
    for (const name of names) places.set(name, place);
  }
  return inOrder(merged);
}

/** Later versions of the same message may know less: an echo does not know who has read it, a bubble not when it was sent. */
function combine(known: ChatMessage, next: ChatMessage): ChatMessage {
  const newer = known.timetoken && !next.timetoken ? known : next;
  const receipts = known.options?.messageRecievedInfo ?? next.options?.messageRecievedInfo;
  return {
    ...newer,
    ...(receipts && { options: { ...newer.options, messageRecievedInfo: receipts } }),
    chatId: known.chatId ?? next.chatId,
    isDeleted: known.isDeleted ?? next.isDeleted,
  };
}

/** Old messages have no name of their own: they are the same when somebody said the same at the same moment. */
function namesOf({ timetoken, options, sender_id, message, date_sent }: ChatMessage): string[] {
  const queueId = options?.queueId;
  const own = queueId ? `${sender_id} ${queueId}` : `${sender_id},${message ?? ''},${new Date(date_sent).getTime()}`;
  return timetoken ? [timetoken, own] : [own];
}

const LAST = '9'.repeat(17);
const placeOf = ({ timetoken = LAST }: ChatMessage): string => timetoken;

function inOrder(messages: ChatMessage[]): ChatMessage[] {
  const isSorted = messages.every((message, index) => !index || placeOf(messages[index - 1]) <= placeOf(message));
  return isSorted
    ? messages
    : messages.sort((one, other) => (placeOf(one) < placeOf(other) ? -1 : placeOf(one) > placeOf(other) ? 1 : 0));
}
