/** When somebody was here last: lists of people say so, and those from which one chooses begin with whoever was here lately. */
import type { Caller, Database } from '../backend';

const QUARTER = 15 * 60_000;
/** Written without a new date of change or a row of history: nobody has changed the person. */
const SEEING = { operation: 'seen', isSilent: true };

/**
 * Notes that the caller was here. An administrator who acts as somebody else, or the bearer of a public link, says nothing of that person.
 */
export async function keepSeen(database: Database, { userId, link, impersonator }: Caller, now = new Date()): Promise<void> {
  const user = link || impersonator ? undefined : database.collection('user').get(userId);
  if (!user || now.getTime() - new Date((user['lastSeen'] as string | undefined) ?? 0).getTime() < QUARTER) return;
  await database.collection('user').put([{ ...user, lastSeen: now }], SEEING);
}
