/** The average score of a campaign's finished missions. Over the years there are many, and stores see it whenever they begin the next one. */
import type { Where } from '@contract/wire';
import type { Caller, Database } from '../../backend';
import { during, Budget } from '../../query/budget';
import { isObject } from '../../query/paths';
import { instantOf } from '../../query/values';
import { checkConditions, whereTest } from '../../query/where';
import { censusOf } from '../../records/census';
import { reading } from '../../records/matches';
import { readTest } from '../../rights/rights';
import type { Work } from '../../work/turns';

const FINISHED = { status: 'finished', isUncounted: { neq: true } };

/** 0 when none has a score. */
export function* averageScore(database: Database, caller: Caller, campaignId: string, query: Where = {}): Work<number> {
  let [sum, count] = [0, 0];
  const take = (score: unknown): void => {
    if (typeof score !== 'number' || Number.isNaN(score)) return;
    sum += score;
    count++;
  };
  const { finishedDate, ...others } = query;
  const where = { and: [FINISHED, others] };
  const missions = censusOf(database, 'missions');
  const days = daysIn(finishedDate);
  if (days && !caller.link && missions.knows(where)) {
    checkConditions(where);
    const [budget, mayRead] = [new Budget(), readTest(database, caller, 'missions')];
    const fits = during(budget, () => whereTest(where));
    const asked = { group: campaignId, ...days };
    yield* missions.each(caller.tenantId, asked, (kind) => during(budget, () => fits(kind)) && mayRead(kind), (_, __, score) => take(score)); // prettier-ignore
  } else {
    const all = { and: [{ descriptionRef: campaignId, ...FINISHED }, query] };
    yield* reading([database, caller, 'missions', { where: all }], (some) => {
      for (const { score } of some) take(isObject(score) ? score['value'] : undefined);
    });
  }
  return count ? sum / count : 0;
}

/** The first and the last moment in a condition for a date; nothing when it asks for anything else. */
function daysIn(condition: unknown = {}): { from?: number; until?: number } | undefined {
  if (!isObject(condition)) return undefined;
  const { gte, lte, ...others } = condition;
  const [from, until] = [instantOf(gte), instantOf(lte)];
  if (Object.keys(others).length || (gte && from === undefined) || (lte && until === undefined)) return undefined;
  return { ...(from !== undefined && { from }), ...(until !== undefined && { until }) };
}
