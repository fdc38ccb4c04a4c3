/** The messages of a chat, oldest first, in whatever order they arrive, from the server or from the queue of this device. */
import type { ChatMessage } from '@core/services/chat/chat-message';

/**
 * Adds messages from the history, from other people, from the user's other devices and from the queue of this device. Each message appears
 * once, at the server's time. Messages that still wait to be sent come last. A deleted message never comes back.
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

/** Later versions of a message may lack something: the one from the server who has read it, the one from the queue when it was sent. */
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

/** Old messages have no `queueId`: two of them are the same message when the same person said the same words at the same moment. */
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
