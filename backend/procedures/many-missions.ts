/**
 * What people do with many missions at once. It is one call, so that it goes on to its end even when the client is gone. A mission that is
 * refused stops none of the others.
 */
import type { ManyMissions } from '@contract/mission.procedures';
import type { EntityBase } from '@contract/wire';
import type { Call, ProcedureTable } from '../backend';
import { Refusal } from '../errors';
import { checkShape } from '../shapes';
import { BIT_MS, rest } from '../turns';
import { procedures as single } from './missions';

export const procedures = {
  missionsBook: (params, call) => forEach(params, call, (id) => single.missionBook({ id }, call)),
  missionsSchedule: ({ ids, ...schedule }, call) =>
    forEach({ ids }, call, (id) => single.missionSchedule({ ...schedule, id }, call)),
  missionsValidate: ({ ids, ...verdict }, call) =>
    forEach({ ids }, call, (id) => {
      // The verdict on a visit has no reason and no comment.
      const isVisit = call.backend.database.collection('missions').get(id)?.['type'] === 'visit';
      return single.missionValidate({ ...(isVisit ? { status: verdict.status } : verdict), id }, call);
    }),
} satisfies ProcedureTable;

async function forEach(
  params: { ids: string[] },
  { backend, caller }: Call,
  act: (id: string) => Promise<EntityBase>,
): Promise<ManyMissions> {
  checkShape(params, { ids: 'texts' });
  const changed: string[] = [];
  const refusals = new Map<string, { name: string; message: string }>();
  let start = performance.now();
  for (const id of new Set(params.ids)) {
    try {
      changed.push((await act(id))._id);
    } catch (error) {
      if (!(error instanceof Refusal)) backend.app.log.error(error);
      const { name, message } = error instanceof Refusal ? error : { name: '', message: 'MISSIONSAVEDERROR' };
      refusals.set(id, { name, message });
    }
    if (performance.now() - start < BIT_MS) continue;
    await rest();
    start = performance.now();
  }
  const read = (ids: string[]) =>
    ids.length ? backend.records.find(caller, 'missions', { where: { _id: { inq: ids } }, include: ['location', 'owner'] }) : [];
  const known = new Map(read([...refusals.keys()]).map((mission) => [mission._id, mission]));
  const refused = [...refusals].map(([_id, error]) => ({ mission: known.get(_id) ?? { _id }, error }));
  return { done: read(changed), refused };
}
