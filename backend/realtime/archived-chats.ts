/** A chat that somebody has archived comes back to his list when another one writes to him. */
import type { Caller, Database } from '../backend';
import { isObject } from '../query/paths';
import { isDirectChat, isTeamChat } from '../rights/chats';

/** Their clients look for it as soon as they hear of the message: it is open by then. */
export async function openForReaders(
  database: Database,
  { tenantId, userId }: Caller,
  channel: string,
  message: unknown,
): Promise<void> {
  const name = isTeamChat(channel) ? 'channels' : isDirectChat(channel) ? 'channel' : undefined;
  // Nobody has written that somebody has left the team.
  if (!name || (isObject(message) && message['type'] === 'notification')) return;
  const chats = database.collection(name);
  for (const chat of chats.find({ channel }, tenantId)) {
    const archivedBy = Array.isArray(chat['archivesRef']) ? (chat['archivesRef'] as unknown[]) : [];
    const archivesRef = archivedBy.filter((id) => id === userId);
    if (archivesRef.length < archivedBy.length)
      await chats.put([{ ...chat, archivesRef }], { operation: 'message', isSilent: true });
  }
}
