/** What the user can do with a message, by a long press or by the menu of the message. */
import type { ChatMessageDisplay } from '@design-system/chat/chat-message-display';
import type { ChatSecondaryAction } from '@design-system/chat/zux-chat';
import { ChatMessageType, isMediaMessageType, isWordsMessageType } from '@helpers/chat-media';

/**
 * What the page supplies. The actions hand over reply, copy, download, showInfo and remove as bare
 * functions, so these must not rely on being called on this object.
 */
interface Handlers {
  forward(message: ChatMessageDisplay, collectionName: 'channel' | 'channels'): unknown;
  reply(message: ChatMessageDisplay): unknown;
  copy(message: ChatMessageDisplay): unknown;
  download(message: ChatMessageDisplay): unknown;
  showInfo(message: ChatMessageDisplay): unknown;
  remove(message: ChatMessageDisplay): unknown;
  /** Whether the user may answer: nobody reads it where the other one has left the company. */
  mayReply(): boolean;
  /** Whether the user may delete the messages of others, too. */
  mayRemoveAll(): boolean;
  translate(key: string): string;
}

const isWords = ({ type }: ChatMessageDisplay): boolean => isWordsMessageType(type);
const hasFile = ({ type }: ChatMessageDisplay): boolean => isMediaMessageType(type) || type === ChatMessageType.document;
/**
 * A message that still waits or has failed has no timetoken yet.
 */
const isSent = ({ timetoken }: ChatMessageDisplay): boolean => Boolean(timetoken);
/**
 * The display marks the user's own messages by isAlternate; a missing value counts as somebody
 * else's.
 */
const isOwn = ({ isAlternate }: ChatMessageDisplay): boolean => isAlternate === true;

/**
 * Texts are translated once, when the list is built. Visibility is decided for each message when
 * isVisible is called, so the answers of mayReply() and mayRemoveAll() may change in between.
 */
export function messageActions(does: Handlers): ChatSecondaryAction[] {
  const action = (
    icon: string,
    key: string,
    handler: ChatSecondaryAction['handler'],
    isVisible = isSent,
  ): ChatSecondaryAction => ({
    icon,
    text: does.translate(key),
    handler,
    isVisible,
  });
  const canForward = (message: ChatMessageDisplay): boolean => isSent(message) && (isWords(message) || hasFile(message));
  // A failed message never got a timetoken, yet its author must be able to get rid of it. One that
  // is still being sent is neither sent nor failed, so it cannot be deleted yet.
  const canRemove = (message: ChatMessageDisplay): boolean =>
    (isSent(message) || message.options?.hasFailed === true) && (isOwn(message) || does.mayRemoveAll());
  // Copying needs only words, so it is offered for unsent messages, too. Forwarding appears twice
  // because the target is either a direct chat or a team.
  return [
    action('forward', 'FORWARDDIRECT', (message) => does.forward(message, 'channel'), canForward),
    action('forward', 'FORWARDGROUP', (message) => does.forward(message, 'channels'), canForward),
    action('repeat', 'REPLYTOMESSAGE', does.reply, (message) => isSent(message) && does.mayReply()),
    action('duplicate', 'COPY', does.copy, isWords),
    action('download', 'DOWNLOAD', does.download, (message) => isSent(message) && hasFile(message)),
    action('info', 'MESSAGEINFO', does.showInfo, (message) => isSent(message) && isOwn(message)),
    { ...action('delete', 'DELETE', does.remove, canRemove), separator: true },
  ];
}
