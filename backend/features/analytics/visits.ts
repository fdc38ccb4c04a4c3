/** On which days people used the client. Nothing else of their use is kept. */
import type { Caller, Database } from '../../backend';

/** A record for each user, with the minutes since 1970 at which the client started. */
const VISITS = 'visits';
const MINUTE = 60_000;
/** In minutes. Whoever starts the client again sooner has only reloaded the page. */
const ONE_VISIT = 60;
const KEPT = 800 * 24 * 60;

export const visitRecord = (userId: string, tenantId: string, moments: readonly Date[]) => ({
  _id: userId,
  _tenantRef: tenantId,
  minutes: moments.map((moment) => Math.floor(moment.getTime() / MINUTE)),
});

export async function rememberVisit(database: Database, { userId, tenantId, impersonator, link }: Caller): Promise<void> {
  if (!tenantId || impersonator || link) return;
  const now = Math.floor(Date.now() / MINUTE);
  const minutes = minutesOf(database, userId);
  if (now - (minutes.at(-1) ?? 0) < ONE_VISIT) return;
  const kept = [...minutes.filter((minute) => now - minute < KEPT), now];
  await database.collection(VISITS).put([{ _id: userId, _tenantRef: tenantId, minutes: kept }]);
}

export const visitsOf = (database: Database, userId: string): number[] =>
  minutesOf(database, userId).map((minute) => minute * MINUTE);

const minutesOf = (database: Database, userId: string): number[] =>
  (database.collection(VISITS).get(userId)?.['minutes'] as number[] | undefined) ?? [];
