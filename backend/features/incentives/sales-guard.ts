/** Who reports sales for whom, and what an incentive holds. Rewards depend on it, so nothing that clients send is taken on trust. */
import type { EntityBase } from '@contract/wire';
import { IncentiveParticipantType, IncentiveStatus } from '@helpers/incentive-types';
import { incentiveStatus } from '@helpers/incentive-status';
import type { Caller, Database, EntityInput } from '../../backend';
import { forbidden, invalid } from '../../http/errors';
import { isObject } from '../../query/paths';
import { type Participant, participantsOf } from './sales-sums';
import type { Entry } from '../../records/entry';

/** Sales are taken so long after the end: whoever had no network on the last evening reports them the day after. */
const LATE = 86_400_000;

export const incentiveOf = (database: Database, { incentiveRef }: Partial<EntityBase>): EntityBase | undefined =>
  database.collection('incentives').get(String(incentiveRef));

/** Whether the caller owns the incentive, and so corrects what others have reported. */
export const isIncentiveOwner = (caller: Caller, incentive: EntityBase | undefined): boolean =>
  caller.isAdmin || (incentive !== undefined && (incentive['ownerRef'] ?? incentive._acl?.creator) === caller.userId);

/** Keeps one entry for each participant, without the sums, which are never stored. */
export function guardIncentive({ record }: Entry): void {
  if (!('participants' in record)) return;
  const entries = (Array.isArray(record['participants']) ? record['participants'] : []).filter(isObject);
  const byId = new Map<string, Participant>();
  for (const { participantRef, target } of entries) {
    if (typeof participantRef !== 'string' || !participantRef || byId.has(participantRef)) continue;
    byId.set(participantRef, { participantRef, target: typeof target === 'string' ? target : null });
  }
  record['participants'] = [...byId.values()];
}

export function guardSale({ database, caller, record: line, before }: Entry): void {
  const incentive = incentiveOf(database, line);
  if (!incentive || incentive._tenantRef !== line._tenantRef) throw invalid('SALESOFNOINCENTIVE');
  const { participantRef, productRef } = line;
  const isOwner = isIncentiveOwner(caller, incentive);
  if (!isOwner) {
    if (typeof participantRef !== 'string' || ![caller.userId, ...caller.groups].includes(participantRef)) throw forbidden('SALESOFOTHERS'); // prettier-ignore
    if (!isRunning(incentive)) throw forbidden('SALESNOTNOW');
    line['ownerRef'] = before ? before['ownerRef'] : caller.userId;
    // Only the owner says how much a product counts.
    line['weight'] = before?.['weight'] ?? (line['weight'] === undefined ? undefined : 1);
  }
  if (!participantsOf(incentive).some((entry) => entry.participantRef === participantRef)) throw invalid('SALESOFNOPARTICIPANT');
  const products = Array.isArray(incentive['products']) ? incentive['products'].filter(isObject) : [];
  // Sales of a product that was taken off since still count, and can be corrected.
  const isKnown = before !== undefined && before['productRef'] === productRef;
  if (!isKnown && !products.some((product) => product['productRef'] === productRef)) throw invalid('SALESOFNOPRODUCT');
  checkFigures(line);
  line['ownerRef'] ??= caller.userId;
  line['participantType'] = incentive['partType'] ?? IncentiveParticipantType.individual;
}

/** An incentive in the archive still takes what was reported before without a network: it comes back with all sales. */
function isRunning(incentive: EntityBase): boolean {
  const { startDate, endDate, ...stored } = incentive as EntityBase &
    Record<'status' | 'startDate' | 'endDate', string | undefined>;
  const status = stored.status === IncentiveStatus.archived ? undefined : stored.status;
  const isLate = !status && endDate && new Date(endDate).getTime() + LATE > Date.now();
  return [IncentiveStatus.inProgress, ...(isLate ? [IncentiveStatus.completed] : [])].includes(
    incentiveStatus({ status, startDate, endDate }) as IncentiveStatus,
  );
}

function checkFigures(line: EntityInput): void {
  for (const name of ['value', 'count', 'weight', 'price']) {
    const figure = line[name];
    const isMissing = (figure === undefined || figure === null) && name !== 'value';
    if (!isMissing && !(typeof figure === 'number' && Number.isFinite(figure) && figure >= 0)) throw invalid('SALESNONUMBER');
  }
  const [start, end] = ['startDate', 'endDate'].map((name) => new Date(line[name] as string).getTime());
  // With a missing date the comparison is false as well.
  if (!(start! <= end!)) throw invalid('SALESNOPERIOD');
}
