/**
 * What people do with many missions at once. It is one call, so that it goes on to its end even when the client is gone. A mission that is
 * refused stops none of the others.
 */
import type { ManyMissions } from '@contract/mission.procedures';
import type { Call, ProcedureTable } from '../backend';
import { stableId } from '../database/ids';
import { Refusal } from '../http/errors';
import { MOST_ADDRESSES } from '../features/missions/report-guard';
import { checkedAddresses } from '../outbox/mail-rights';
import { Recent } from '../work/recent';
import { withRests } from '../work/turns';
import { procedures as single } from './missions';

/** Each verdict waits for the disk several times: a thousand of them, one after the other, would take minutes. */
const VERDICTS_AT_ONCE = 20;

export const procedures = {
  missionsBook: (params, call) => forEach(params, call, (id) => single.missionBook({ id }, call)),
  missionsSchedule: ({ ids, ...schedule }, call) =>
    forEach({ ids }, call, (id) => single.missionSchedule({ ...schedule, id }, call)),
  missionsValidate: ({ ids, ...verdict }, call) => {
    const judge = (id: string) => {
      // The verdict on a visit has no reason and no comment.
      const isVisit = call.backend.database.collection('missions').get(id)?.['type'] === 'visit';
      return single.missionValidate({ ...(isVisit ? { status: verdict.status, former: verdict.former } : verdict), id }, call);
    };
    return forEach({ ids }, call, judge, VERDICTS_AT_ONCE);
  },
  missionsSendResult: async ({ ids, sendingId, ...mail }, call) => {
    // A wrong address stops the whole, before anything is sent.
    const emails = checkedAddresses(call.backend, call.caller, mail.emails, MOST_ADDRESSES);
    // A short key: the client may send a long text, and this is remembered.
    const sent = mailsOf(stableId(call.caller.userId, sendingId, ...[...emails].sort()));
    let count = 0;
    const answer = await forEach({ ids }, call, async (_id) => {
      const sending = sent.get(_id) ?? single.missionSendResult({ ...mail, emails, id: _id }, call);
      sent.set(_id, sending);
      count += await sending.catch((error: unknown) => {
        sent.delete(_id);
        throw error;
      });
      return { _id };
    });
    return { ...answer, count };
  },
} satisfies ProcedureTable;

/** How many mails went out for each mission, in the last sendings. */
const sendings = new Recent<Map<string, Promise<number>>>(1000);

function mailsOf(sending: string): Map<string, Promise<number>> {
  const sent = sendings.get(sending) ?? new Map<string, Promise<number>>();
  sendings.set(sending, sent);
  return sent;
}

async function forEach(
  params: { ids: string[] },
  { backend, caller }: Call,
  act: (id: string) => Promise<{ _id: string }>,
  atOnce = 1,
): Promise<ManyMissions> {
  const changed: string[] = [];
  const refusals = new Map<string, { name: string; message: string }>();
  const ids = new Set(params.ids).values();
  const goOn = async (): Promise<void> => {
    for await (const id of withRests(ids)) {
      try {
        changed.push((await act(id))._id);
      } catch (error) {
        if (!(error instanceof Refusal)) backend.app.log.error(error);
        const { name, message } = error instanceof Refusal ? error : { name: '', message: 'MISSIONSAVEDERROR' };
        refusals.set(id, { name, message });
      }
    }
  };
  // All of them take from the same list.
  await Promise.all(Array.from({ length: atOnce }, goOn));
  const read = async (ids: string[]) => {
    const query = { where: { _id: { inq: ids } }, include: ['location', 'owner'] };
    return ids.length ? backend.records.findInTurns(caller, 'missions', query) : [];
  };
  const known = new Map((await read([...refusals.keys()])).map((mission) => [mission._id, mission]));
  const refused = [...refusals].map(([_id, error]) => ({ mission: known.get(_id) ?? { _id }, error }));
  return { done: await read(changed), refused };
}
