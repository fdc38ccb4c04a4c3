/** Turns the messages of a chat into what the page of the chat draws. Messages that have not changed are not drawn again. */
import { type ChatMessage, holdsMedia, typeOfMessage } from '@core/services/chat/chat-message';
import type { ChatMessageDisplay } from '@design-system/chat/chat-message-display';
import type { ChatChannel } from '@models/chat-channel.model';
import type { User } from '@models/user.model';
import { isListedAsDeleted } from './channel.service';

/**
 * Catches the address between the quotes of src. Without the g flag, exec() starts at the
 * beginning each time.
 */
const IMAGE_TAG = /<ionic-chat-image src="([^"]*)"/;

export class MessageDisplays {
  /**
   * The key is the message object itself, so a changed message must be a new object to be drawn
   * anew. Entries vanish with their messages.
   */
  private readonly known = new WeakMap<ChatMessage, ChatMessageDisplay>();

  /**
   * These values go into displays that are kept, so a change of the channel, the user or readonly
   * needs a new instance.
   */
  constructor(
    private readonly channel: ChatChannel,
    private readonly me: Pick<User, '_id'> & Partial<User>,
    private readonly readonly: boolean,
  ) {}

  of(message: ChatMessage): ChatMessageDisplay {
    const known = this.known.get(message) ?? this.make(message);
    this.known.set(message, known);
    return known;
  }

  private make(message: ChatMessage): ChatMessageDisplay {
    const { message: words, payload, img, options, mentions, chatId, timetoken, sender_id, replyMessage } = message;
    // A text with src="a.png" in such a tag gives 'a.png'. The content then becomes empty, so the
    // tag is not shown as words, and the address serves as payload unless payload or img is there.
    const source = IMAGE_TAG.exec(words ?? '')?.[1];
    // Also used for the author of the quoted message, which may be missing.
    const isOwn = (id?: string) => id === this.me._id;
    return {
      content: source || holdsMedia(message) ? '' : words,
      payload: payload ?? img ?? source,
      type: typeOfMessage(message),
      isAlternate: isOwn(sender_id),
      time: new Date(message.date_sent),
      sender_id,
      author: isOwn(sender_id) ? this.me : this.channel.users?.find(({ _id }) => _id === sender_id),
      deleted: Boolean(message.isDeleted) || isListedAsDeleted(this.channel, message),
      readonly: this.readonly,
      timetoken,
      mentions,
      options,
      chatId,
      replyMessage: replyMessage && { ...replyMessage, isAlternate: isOwn(replyMessage.author?._id) },
    };
  }
}
