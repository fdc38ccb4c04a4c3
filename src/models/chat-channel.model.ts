import { FormFieldType } from '@design-system/foundation/helpers/field-types';
import { CalculatedField, Field, Model, Searchable } from './decorators';
import { Entity } from './shared/entity';
import { person, query } from './shared/relations';
import type { User } from './user.model';

/** Who has read a message, and when, as a time token. */
export interface ReadReceipt {
  recievedBy: User;
  readTime: string;
}

/** A direct chat of two users. */
@Model({ className: 'ChatChannel', collectionName: 'channel', icon: 'chat', ...query(person('users')) })
export class ChatChannel extends Entity {
  /** The id on the realtime service. */
  channel!: string;
  users?: User[];
  usersRef?: string[];
  group?: string[];

  /** Title and picture of a team chat. */
  @Searchable('ChatChannel')
  @Field('ChatChannel', { type: FormFieldType.text, title: 'TITLE', filterable: true, sortable: true })
  name?: string;
  background?: string;

  isFavorite?: boolean;
  isSupport?: boolean;
  channelPermissions?: Record<string, { roles?: string[]; blockCreator?: boolean }>;
  /** Who put it aside. */
  archivesRef?: string[];
  /** The sending times of messages that count as deleted. */
  deleteMessages?: unknown[];

  @Searchable('ChatChannel')
  lastMessage?: string;
  lastMessageDate?: unknown;
  lastMessageSenderId?: string;
  lastMessageExtraParams?: { type?: string; duration?: number; mediaSrc?: string };
  lastMessageAlternate?: boolean;

  /** Of the last message. */
  @CalculatedField('ChatChannel')
  options?: { messageRecievedInfo?: ReadReceipt[]; sentButNotPropagated?: boolean };
  /** The users but oneself. */
  @CalculatedField('ChatChannel')
  others?: User[];
  @CalculatedField('ChatChannel')
  chatStatus?: { typing?: Record<string, boolean> };
  @CalculatedField('ChatChannel')
  isOnline?: boolean;
}
