/** Missions that pass from hand to hand: each move is made by the client, and stored here when nobody else was faster. */
import type { EntityBase } from '@contract/wire';
import type { Backend, Caller, ProcedureTable } from '../backend';
import { forbidden } from '../errors';
import { answersOf, datasetRows, finishedAnswers, photoRows, withAnswers } from '../missions/mission-answers';
import { displayNameOf, mayMove, readableMission, refusal } from '../missions/mission-rights';
import { isTaken, remembering } from '../missions/submissions';
import { checkShape } from '../shapes';

/** What a move changes. All else stays as it was, whatever is sent. */
const MOVED = [
  ...['workflowState', 'workflowHistory', 'workflowAssignedFieldUsers', 'workflowAssignedManagerGroups'],
  ...['status', 'ownerRef', 'finishedDate', 'validated', 'validatedByRef'],
  ...['title', 'locationRef', 'address', '_geoloc', 'vip'],
];

export const procedures = {
  missionWorkflowSaveWithData: async (params, { backend, caller }) => {
    checkShape(params, { mission: 'record', missiondata: 'record', submissionId: 'text?', basedOn: 'date?' });
    const { database } = backend;
    const before = readableMission(backend, caller, String(params.mission._id));
    if (isTaken(before, params.submissionId)) return joined(backend, caller, before._id);
    if (before['status'] === 'finished') throw refusal('CANNOT_FINISH_FINISHED', 'This mission is finished already');
    const isStale = params.basedOn && new Date(params.basedOn).getTime() !== new Date(before._lmt as string).getTime();
    if (isStale) throw refusal('WORKFLOWCHANGED', 'Somebody else has gone on with this mission');
    const form = database.collection('missiondescriptions').get(String(before['descriptionRef']));
    if (!mayMove(database, caller, before)) throw forbidden('Somebody else goes on with this mission');

    const { mission: sent } = params;
    const moved = {
      ...before,
      ...Object.fromEntries(MOVED.filter((name) => name in sent).map((name) => [name, sent[name] ?? undefined])),
      ...remembering(before, params.submissionId),
      // Nobody loses the right to read what they have worked on.
      _acl: withReaders(before._acl, sent._acl),
    } as EntityBase;
    moved['ownerDisplayName'] = moved['ownerRef'] ? displayNameOf(database, String(moved['ownerRef'])) : undefined;
    const isFinished = moved['status'] === 'finished';
    if (isFinished) moved['progress'] = { value: 100 };
    const written = withAnswers(backend, caller, moved, params.missiondata);
    const answers = isFinished ? finishedAnswers(written, moved) : { ...written, status: moved['status'] };
    const by = { userId: caller.userId, operation: 'missionWorkflowSaveWithData' };
    await Promise.all([
      database.collection('missiondatas').put([answers], by),
      isFinished && database.collection('photos').put(photoRows(form, answers, moved), by),
      isFinished && database.collection('custommodelinstances').put(datasetRows(database, form, answers, moved), by),
      database.collection('missions').put([moved], by),
    ]);
    return joined(backend, caller, moved._id);
  },
} satisfies ProcedureTable;

function withReaders(before: EntityBase['_acl'], sent: EntityBase['_acl']): EntityBase['_acl'] {
  const added = (sent?.groups.r ?? []).filter((id) => typeof id === 'string');
  const { groups, creator = null } = before ?? {};
  return { groups: { r: [...new Set([...(groups?.r ?? []), ...added])], w: groups?.w ?? [] }, creator };
}

function joined({ database, records }: Backend, caller: Caller, id: string) {
  const include = ['location', 'owner', 'creator', 'description'];
  const mission = records.get(caller, 'missions', id, { include }) ?? database.collection('missions').get(id)!;
  return { mission, missiondata: answersOf(database, id) ?? ({ missionRef: id } as unknown as EntityBase) };
}
