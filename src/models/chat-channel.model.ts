import { CalculatedField, Model, Searchable } from './decorators';
import { Entity } from './shared/entity';
import { person, query } from './shared/relations';
import type { User } from './user.model';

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

  /** The users but oneself. */
  @CalculatedField('ChatChannel')
  others?: User[];
  @CalculatedField('ChatChannel')
  chatStatus?: { typing?: Record<string, boolean> };
  @CalculatedField('ChatChannel')
  isOnline?: boolean;
}
