/** When somebody writes in a chat, it comes back to the lists of those who have archived it. */
import type { Caller, Database } from '../backend';
import { isObject } from '../query/paths';
import { isDirectChat, isTeamChat } from '../rights/chats';

/** Reopens the chat before the message goes out: clients look for the chat as soon as they hear of the message. */
export async function openForReaders(
  database: Database,
  { tenantId, userId }: Caller,
  channel: string,
  message: unknown,
): Promise<void> {
  const name = isTeamChat(channel) ? 'channels' : isDirectChat(channel) ? 'channel' : undefined;
  // Notices, such as that somebody has left the team, are not written by anybody.
  if (!name || (isObject(message) && message['type'] === 'notification')) return;
  const chats = database.collection(name);
  for (const chat of chats.find({ channel }, tenantId)) {
    const archivedBy = Array.isArray(chat['archivesRef']) ? (chat['archivesRef'] as unknown[]) : [];
    const archivesRef = archivedBy.filter((id) => id === userId);
    if (archivesRef.length < archivedBy.length)
      await chats.put([{ ...chat, archivesRef }], { operation: 'message', isSilent: true });
  }
}
