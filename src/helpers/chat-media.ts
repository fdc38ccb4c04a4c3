/** Reads what a chat message contains. */
import { type FileReference, isImageFile, mediaKindOf } from './file-types';
import { isResizableImageUrl } from './media-hosts';

export enum ChatMessageType {
  text = 'text',
  texturlpreview = 'texturlpreview',
  photo = 'photo',
  video = 'video',
  document = 'document',
  audio = 'audio',
  gif = 'gif',
  notification = 'notification',
  videocall = 'videocall',
}

/** Photos are sent as a text with this markup around their address. */
const PHOTO_MARKUP = /<ionic-chat-image src="([^"]*)" ?><\/ionic-chat-image>/;

interface ChatMessage {
  type?: string | null;
  img?: string | null;
  payload?: string | null;
  message?: string | null;
  photo?: string | null;
}

export function chatMessageMediaType(message: ChatMessage): ChatMessageType {
  if (message.type && message.type !== 'chat') return message.type as ChatMessageType;
  const content = message.img || message.payload || message.message || message.photo || '';
  return mediaTypeFromUrl(content.replace(PHOTO_MARKUP, '$1'));
}

/** The type of a message that consists of an address alone. A sentence that ends in the name of a file is still text. */
export function mediaTypeFromUrl(address: FileReference): ChatMessageType {
  if (typeof address === 'string' && /\s/.test(address) && !/^[a-z]+:\S/i.test(address)) return ChatMessageType.text;
  const kind = mediaKindOf(address);
  if (kind === 'image' || isResizableImageUrl(address)) return ChatMessageType.photo;
  return kind ? ChatMessageType[kind] : ChatMessageType.text;
}

const MEDIA_TYPES: readonly string[] = [ChatMessageType.photo, ChatMessageType.video, ChatMessageType.audio, ChatMessageType.gif];

export const isWordsMessageType = (type: string | null | undefined): boolean =>
  type === ChatMessageType.text || type === ChatMessageType.texturlpreview;
export const isMediaMessageType = (type: string | null | undefined): boolean => MEDIA_TYPES.includes(type ?? '');

export const isNotificationMessage = (message: ChatMessage): boolean =>
  chatMessageMediaType(message) === ChatMessageType.notification;

/** Whether a message has a file, documents included. */
export function isMediaMessage(message: ChatMessage): boolean {
  const type = chatMessageMediaType(message);
  return isMediaMessageType(type) || type === ChatMessageType.document || isImageFile(message.img);
}
