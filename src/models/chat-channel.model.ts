import { FormFieldType } from '@helpers/field-types';
import { CalculatedField, Field, Model, Searchable } from './decorators';
import type { NoticeText } from './chat-message-options';
import { Entity } from './shared/entity';
import { person, query } from './shared/relations';
import type { User } from './user.model';

/** Who has read a message, and when. The time is a time token of the chat. */
export interface ReadReceipt {
  recievedBy: User;
  readTime: string;
}

/** A direct chat of two users. */
@Model({ className: 'ChatChannel', collectionName: 'channel', icon: 'chat', ...query(person('users')) })
export class ChatChannel extends Entity {
  /** The id of the channel in the realtime service. */
  channel!: string;
  users?: User[];
  usersRef?: string[];
  group?: string[];

  /** The title and picture are for team chats. */
  @Searchable()
  @Field({ type: FormFieldType.text, title: 'TITLE', filterable: true, sortable: true })
  name?: string;
  background?: string;

  isFavorite?: boolean;
  isSupport?: boolean;
  channelPermissions?: Record<string, { roles?: string[]; blockCreator?: boolean }>;
  /** The users who have archived the chat. */
  archivesRef?: string[];
  /** The sending times of messages that are treated as deleted. */
  deleteMessages?: unknown[];

  @Searchable()
  lastMessage?: string;
  lastMessageDate?: unknown;
  lastMessageSenderId?: string;
  lastMessageExtraParams?: { type?: string; duration?: number; mediaSrc?: string; notice?: NoticeText };
  lastMessageAlternate?: boolean;

  /** The sender of the last message. */
  @CalculatedField()
  options?: { messageRecievedInfo?: ReadReceipt[]; sentButNotPropagated?: boolean };
  /** The users of the chat without the one who reads it, and for teams without those who have left the company. */
  @CalculatedField()
  others?: User[];
  @CalculatedField()
  chatStatus?: { typing?: Record<string, boolean> };
  @CalculatedField()
  isOnline?: boolean;
}
