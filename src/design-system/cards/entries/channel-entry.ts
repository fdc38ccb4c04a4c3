/** A chat as a row: with whom, the last message, and whether it has been read. */
import { html } from 'lit';
import { ChatMessageType } from '@helpers/chat-media';
import { type DateInput, relativeTimeFromNow } from '@helpers/dates';
import { designSystemPipes } from '@helpers/format';
import { readSession } from '@helpers/host-bridge';
import { compactList } from '@helpers/objects';
import { userDisplayName } from '@helpers/text';
import { type TextParams, translateKey } from '@helpers/texts';
import { asTyped } from '../../widgets/render-tag';
import type { CardEntry, CardUser, SubheadingPrefix } from '../card-entry';
import { pictureOf } from './record-parts';

type Users = (CardUser | null)[] | null;

export interface ChannelRecord {
  name?: string | null;
  background?: unknown;
  users?: Users;
  /** The users of the chat without the one who reads it. */
  others?: Users;
  isOnline?: boolean | null;
  unreads?: number | null;
  chatStatus?: { typing?: Record<string, boolean> | null } | null;
  options?: { messageRecievedInfo?: unknown[] | null; sentButNotPropagated?: boolean | null } | null;
  lastMessage?: string | null;
  lastMessageDate?: DateInput | null;
  lastMessageSenderId?: string | null;
  lastMessageExtraParams?: {
    type?: string | null;
    duration?: number | null;
    mediaSrc?: string | null;
    notice?: { key: string; keyParams?: TextParams } | null;
  } | null;
  /** Whether the last message came from somebody else. */
  lastMessageAlternate?: boolean | null;
}

/**
 * While somebody types, that line replaces the last message, and the tick, sender and icon go with
 * it because they describe that message. The sender is named only in teams. `unreads` falls back
 * to the channel's own number only when the argument is left out: a null that is passed stays
 * null.
 */
export function toChannelCardConfig(
  channel: ChannelRecord,
  isTeam = false,
  unreads: number | null = channel.unreads ?? null,
  avatarSize = 'large',
): CardEntry {
  const typing = typingLine(channel);
  return {
    ...(isTeam ? teamFace(channel) : directFace(channel)),
    date: relativeTimeFromNow(channel.lastMessageDate),
    subheadings: [
      typing
        ? html`
            <span class="app-color" style="color:var(--app-color)">${typing}</span>
          `
        : asTyped(previewOf(channel)),
    ],
    subheadingPrefixes: typing ? [] : compactList([tickOf(channel), isTeam ? senderOf(channel) : null, mediaIconOf(channel)]),
    unreads,
    avatarSize,
  };
}

/**
 * With a picture the row gets no `users` at all. Without one it gets those who have not left; a
 * null entry passes this filter, as it has no `hasLeft`.
 */
function teamFace({ name, background, users }: ChannelRecord): CardEntry {
  const imgSrc = pictureOf(background);
  return {
    heading: name ?? '',
    imgSrc,
    ...(imgSrc ? { avatarFrame: 'square' } : { users: users?.filter((user) => !user?.hasLeft) }),
  };
}

/**
 * Without another user to name, the heading joins the first two of `users`, as in "A - B". A
 * single user is not enough for that and leaves the heading empty.
 */
function directFace({ others, users, isOnline }: ChannelRecord): CardEntry {
  const [other] = compactList(others);
  const [first, second] = compactList(users);
  return {
    heading: other ? userDisplayName(other) : second ? `${userDisplayName(first)} - ${userDisplayName(second)}` : '',
    users: other ? [other] : undefined,
    isOnline: isOnline ?? false,
  };
}

const typeOf = ({ lastMessageExtraParams }: ChannelRecord): string => lastMessageExtraParams?.type ?? '';

/** A GIF from the picker is sent as a photo: only its address shows what it is. */
const isGif = (channel: ChannelRecord): boolean =>
  typeOf(channel) === ChatMessageType.gif || /\.gif($|[?#])/i.test(channel.lastMessageExtraParams?.mediaSrc ?? '');

/**
 * The types whose preview is their own name: in capitals, the type is the key of the text. GIFs
 * and notices are absent because `previewOf` deals with them earlier.
 */
const NAMED_TYPES: string[] = [
  ChatMessageType.photo,
  ChatMessageType.video,
  ChatMessageType.audio,
  ChatMessageType.document,
  ChatMessageType.videocall,
];

/**
 * The order matters. A notification without a notice falls through to the text of the message, and
 * an audio message without a duration, or with 0, is shown by its name.
 */
function previewOf(channel: ChannelRecord): string {
  const { duration, notice } = channel.lastMessageExtraParams ?? {};
  const type = typeOf(channel);
  if (type === ChatMessageType.notification && notice) return translateKey(notice.key, notice.keyParams);
  // Must come before the named types, or a GIF sent as a photo would be called a photo.
  if (isGif(channel)) return 'GIF';
  // The timer writes hours, minutes and seconds; the hours are cut off.
  if (type === ChatMessageType.audio && duration) return designSystemPipes.timer.transform(Math.round(duration))?.slice(3) ?? '';
  if (NAMED_TYPES.includes(type)) return translateKey(type.toUpperCase());
  return channel.lastMessage ?? '';
}

/**
 * Ids that are not among `users` are passed over. If no name is left the result is empty, and the
 * caller shows the last message instead.
 */
function typingLine({ chatStatus, users }: ChannelRecord): string {
  const typing = Object.entries(chatStatus?.typing ?? {}).filter(([, isTyping]) => isTyping);
  const names = compactList(typing.map(([id]) => users?.find((user) => user?._id === id))).map(userDisplayName);
  return names.length ? translateKey('ISTYPINGUSER', { name: names.join(','), smart_count: names.length }) : '';
}

/** Whether one's own message has left, arrived and been read by all. */
function tickOf({ lastMessageAlternate, lastMessageExtraParams, options, others }: ChannelRecord): SubheadingPrefix | null {
  if (lastMessageAlternate || lastMessageExtraParams?.type === ChatMessageType.notification) return null;
  // Only the numbers are compared: with three others, two entries leave the tick `stable` and a
  // third gives it the app's colour. Where both lists are missing, 0 equals 0 and the message
  // counts as read.
  const isRead = (options?.messageRecievedInfo?.length ?? 0) === (others?.length ?? 0);
  return { icon: options?.sentButNotPropagated ? 'tick' : 'double-tick', color: isRead ? 'app-color' : 'stable' };
}

function senderOf(channel: ChannelRecord): SubheadingPrefix | null {
  const { lastMessageSenderId: id, users } = channel;
  // A notice in a chat has no sender.
  if (typeOf(channel) === ChatMessageType.notification) return null;
  // One's own messages get no name, and neither does an empty preview, where the name would stand
  // before nothing.
  if (!previewOf(channel) || !id || id === readSession<{ userId?: string }>()?.userId) return null;
  const sender = users?.find((user) => user?._id === id);
  // The first name is enough within a team; the last name and then the display name step in where
  // it is empty. An unknown sender gives no prefix.
  return sender ? { text: `${sender.firstName || sender.lastName || userDisplayName(sender)}:` } : null;
}

const MEDIA_ICONS = new Map<string, string>([
  [ChatMessageType.audio, 'microphone'],
  [ChatMessageType.video, 'play'],
  [ChatMessageType.document, 'file'],
  [ChatMessageType.photo, 'image'],
]);

function mediaIconOf(channel: ChannelRecord): SubheadingPrefix | null {
  // Asked first for the same reason as in `previewOf`: the map would give a GIF sent as a photo
  // the icon `image`. Types outside the map, such as video calls, get no icon.
  const icon = isGif(channel) ? 'gif' : MEDIA_ICONS.get(typeOf(channel));
  return icon ? { icon, color: 'app-color' } : null;
}
