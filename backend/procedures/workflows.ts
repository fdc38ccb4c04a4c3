/** Missions that pass from one person to the next. The client makes each move; it is stored here unless somebody else was faster. */
import type { EntityBase } from '@contract/wire';
import type { WorkflowHistoryEntry } from '@models/form-definition/workflow-place';
import type { Backend, Caller, ProcedureTable } from '../backend';
import { paused } from '../features/campaigns/pauses';
import { forbidden } from '../http/errors';
import { enrolByAnswers } from '../features/learning/answers';
import { finish } from '../features/missions/finish';
import { answersOf, withAnswers } from '../features/missions/mission-answers';
import { announceTurn } from '../features/missions/mission-notices';
import { displayNameOf, mayMove, readableMission, refusal } from '../features/missions/mission-rights';
import { isTaken, remembering } from '../features/missions/submissions';
import { movedMission } from '../features/missions/workflow-moves';
import { mayName } from '../records/references';

/** Fields that answers may change, too: where the mission is done, and what it is called. */
const OF_ANSWERS = ['title', 'locationRef', 'address', '_geoloc', 'vip'];

export const procedures = {
  missionWorkflowSaveWithData: async (params, { backend, caller }) => {
    const { database } = backend;
    const before = readableMission(backend, caller, String(params.mission._id));
    if (isTaken(before, params.submissionId)) return joined(backend, caller, before._id);
    if (before['status'] === 'finished') throw refusal('CANNOT_FINISH_FINISHED', 'This mission is finished already');
    const isStale = params.basedOn && new Date(params.basedOn).getTime() !== new Date(before._lmt as string).getTime();
    if (isStale) throw refusal('WORKFLOWCHANGED', 'Somebody else has gone on with this mission');
    if (!mayMove(database, caller, before)) throw forbidden('Somebody else goes on with this mission');

    const { mission: sent } = params;
    const answered = { ...answersOf(database, before), ...params.missiondata };
    const moved = {
      ...movedMission(database, caller, before, sent, answered),
      ...Object.fromEntries(OF_ANSWERS.filter((name) => name in sent).map((name) => [name, sent[name] ?? undefined])),
      ...remembering(before, params.submissionId),
    } as EntityBase;
    if (moved['locationRef'] !== before['locationRef']) {
      const store = database.collection('locations').get(String(moved['locationRef']));
      if (store && !mayName(database, caller, 'locations', store._id)) throw forbidden('This store belongs to others');
    }
    moved['ownerDisplayName'] = moved['ownerRef'] ? displayNameOf(database, String(moved['ownerRef'])) : undefined;
    const answers = withAnswers(backend, caller, moved, params.missiondata);
    const operation = 'missionWorkflowSaveWithData';
    if (moved['status'] === 'finished') await finish(backend, caller, moved, answers, operation);
    else {
      const { isPausedAlone, pausedDate } = before;
      await database.putTogether(
        {
          missiondatas: [{ ...answers, status: moved['status'] }],
          // Somebody took this step without a network and did not know of the pause: the mission stays paused, and the next step waits.
          missions: [before['status'] === 'archived' ? { ...paused(moved, isPausedAlone === true), pausedDate } : moved],
        },
        { userId: caller.userId, operation },
      );
      await announceTurn(backend, caller, moved, before);
      const steps = moved['workflowHistory'] as WorkflowHistoryEntry[] | undefined;
      if (steps?.at(-1)?.state === 'completed') await enrolByAnswers(backend, moved);
    }
    return joined(backend, caller, moved._id);
  },
} satisfies ProcedureTable;

function joined({ database, records }: Backend, caller: Caller, id: string) {
  const include = ['location', 'owner', 'creator', 'description'];
  const mission = records.get(caller, 'missions', id, { include }) ?? database.collection('missions').get(id)!;
  return { mission, missiondata: answersOf(database, mission) ?? ({ missionRef: id } as unknown as EntityBase) };
}
