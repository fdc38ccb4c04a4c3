/**
 * Tells open clients when what they have read at their start is out of date: the user's store, role and groups, and the datasets. Whoever had no
 * connection then hears of it with his next one.
 */
import { type ChangesMessage, changesChannel } from '@contract/realtime';
import type { Backend, Caller } from '../backend';
import { stableId } from '../database/ids';
import { timeOf } from '../database/times';
import { forEach } from '../work/clocks';

/** In milliseconds: so long may pass until all clients of a company have read it anew. */
const SPREAD = 5 * 60_000;

/** Is another one as soon as any of it has changed. */
export function sessionMark(
  { accounts, database }: Pick<Backend, 'accounts' | 'database'>,
  { userId, tenantId }: Pick<Caller, 'userId' | 'tenantId'>,
): string {
  const { groups = [], roles = [] } = accounts.callerOfUser(userId, tenantId) ?? {};
  const datasets = database.collection('custommodels').all(tenantId);
  const latest = datasets.reduce((time, dataset) => Math.max(time, timeOf(dataset)), 0);
  const store = String(database.collection('user').get(userId)?.['locationRef']);
  return stableId('session', store, ...[...groups].sort(), ...roles, String(datasets.length), String(latest));
}

export function tellOfSessions(backend: Backend): void {
  const { database, realtime } = backend;
  const tell = (tenantId: string, userId: string, within: number): void => {
    realtime.tell(tenantId, changesChannel(userId), (caller): ChangesMessage => ({
      session: sessionMark(backend, caller),
      within,
    }));
  };
  database.onChange('user', ({ after, by }) => {
    if (after && !by.isSilent) tell(after._tenantRef ?? '', after._id, 0);
  });
  database.onChange('custommodels', ({ before, after }) => {
    const { _tenantRef = '' } = (after ?? before)!;
    return forEach(backend, database.collection('user').all(_tenantRef), ({ _id }) => {
      tell(_tenantRef, _id, SPREAD);
    });
  });
}
