/** When somebody was here last: lists of people say so, and those from which one chooses begin with whoever was here lately. */
import type { Caller, Database } from '../backend';

const QUARTER = 15 * 60_000;
/** Nobody has changed the person. */
const SEEING = { operation: 'seen', isSilent: true };

/** Whoever acts as somebody else, or has only a link, says nothing of him. */
export async function keepSeen(database: Database, { userId, link, impersonator }: Caller, now = new Date()): Promise<void> {
  const user = link || impersonator ? undefined : database.collection('user').get(userId);
  if (!user || now.getTime() - new Date((user['lastSeen'] as string | undefined) ?? 0).getTime() < QUARTER) return;
  await database.collection('user').put([{ ...user, lastSeen: now }], SEEING);
}
