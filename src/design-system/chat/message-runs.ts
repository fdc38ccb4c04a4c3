/** Groups messages that one person sends in a row: they share one time, one name and one picture. */
import { ChatMessageType, isMediaMessageType } from '@helpers/chat-media';
import type { ChatMessageDisplay } from './chat-message-display';

export interface PlaceInRun {
  isFirst: boolean;
  isLast: boolean;
  isNextImage: boolean;
  /** The first message of its day. */
  isNewDay: boolean;
}

const PAUSE_MS = 5 * 60_000;

const senderOf = ({ sender_id, author, isAlternate }: ChatMessageDisplay): string =>
  sender_id ?? author?._id ?? String(isAlternate ?? false);

/** Whether the next message follows on the same day, without a long pause. */
function goesOn(one: ChatMessageDisplay | undefined, next: ChatMessageDisplay | undefined): boolean {
  if (!one || !next || senderOf(one) !== senderOf(next)) return false;
  if (one.type === ChatMessageType.notification || next.type === ChatMessageType.notification) return false;
  const [start, end] = [one.time ?? new Date(), next.time ?? new Date()];
  return end.getTime() - start.getTime() < PAUSE_MS && dayOf(one) === dayOf(next);
}

const dayOf = ({ time = new Date() }: ChatMessageDisplay): string => time.toDateString();

export function placesInRuns(messages: readonly ChatMessageDisplay[]): PlaceInRun[] {
  return messages.map((message, index) => {
    const next = messages.at(index + 1);
    return {
      isFirst: !goesOn(index ? messages[index - 1] : undefined, message),
      isLast: !goesOn(message, next),
      isNextImage: isMediaMessageType(next?.type),
      isNewDay: !index || dayOf(messages[index - 1]) !== dayOf(message),
    };
  });
}
