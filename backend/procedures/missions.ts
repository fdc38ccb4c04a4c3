/** Missions are booked, filled in, sent and judged. Everything may be sent twice, since answers get lost on the way. */
import type { EntityBase, Where } from '@contract/wire';
import type { Backend, Caller, EntityInput, ProcedureTable } from '../backend';
import { nextNumber } from '../campaigns/publication';
import { newId, stableId } from '../database/ids';
import { forbidden, invalid } from '../errors';
import {
  correctedRequest,
  correctsFinished,
  correctsPart,
  correctsReviewed,
  isSharedWith,
  joinLatePart,
  withPartDone,
} from '../missions/corrections';
import { answersOf, datasetRows, finishedAnswers, photoRows, withAnswers } from '../missions/mission-answers';
import { formOf } from '../missions/mission-form';
import {
  checkMayAssign,
  checkMayFillIn,
  checkMayValidate,
  checkMeantFor,
  displayNameOf,
  mayMove,
  readableMission,
  refusal,
} from '../missions/mission-rights';
import { scoresOf } from '../missions/mission-scores';
import { isCorrected, isTaken, remembering } from '../missions/submissions';
import { begunMission } from '../missions/workflow-moves';
import { isMailAddress } from '../outbox/mail-address';
import { businessCard } from '../records/joiner';
import { checkShape } from '../shapes';

/** What a mission loses when nobody has it any more. */
const OF_ITS_OWNER = {
  status: undefined,
  ownerRef: undefined,
  ownerDisplayName: undefined,
  bookedUntil: undefined,
  isCalendar: undefined,
  sharedWith: undefined,
  sharedWithUsersRef: undefined,
  isAssigned: undefined,
  assignedByRef: undefined,
  needsRebooking: undefined,
  assigneeOwnerRef: undefined,
  assigneeOwnerDisplayName: undefined,
  offlineId: undefined,
  partsDoneByRef: undefined,
};

const REPEATABLE = { submissionId: 'text?', replaces: 'texts?' } as const;

const staysOpen = (mission: EntityBase) =>
  (mission['type'] === 'poll' && !mission['bookedFromRef']) || mission['autoRenewOnBooking'] === true;

export const procedures = {
  missionBook: async (params, { backend, caller }) => {
    const shape = { id: 'text', isCalendar: 'flag?', bookedUntil: 'date?', originalId: 'text?', offlineId: 'text?' } as const;
    checkShape(params, shape);
    const missions = backend.database.collection('missions');
    const mission = readableMission(backend, caller, params.id);
    const form = formOf(backend.database, mission);
    const takesOne = mission['type'] === 'poll' && form?.['allowMultiple'] !== true;
    const ownCopy = (where: Where) => missions.find({ ownerRef: caller.userId, ...where }, caller.tenantId)[0];
    const known = staysOpen(mission)
      ? takesOne
        ? ownCopy({ bookedFromRef: mission._id, status: 'booked' })
        : params.offlineId && ownCopy({ offlineId: params.offlineId, status: 'booked' })
      : mission['status'] === 'booked' && mission['ownerRef'] === caller.userId && mission;
    if (known) return withForm(backend, caller, known);
    if (takesOne && ownCopy({ type: 'poll', descriptionRef: mission['descriptionRef'], status: 'finished' }))
      throw refusal('POLLANSWERED', 'This poll takes one answer of each person');

    if (mission['status'] === 'booked' && !staysOpen(mission))
      throw refusal('MISSIONALREADYBOOKED', 'Somebody else has booked this mission');
    const isOthers = mission['ownerRef'] && mission['ownerRef'] !== caller.userId;
    if (mission['status'] || isOthers || mission['type'] === 'todo')
      throw refusal('MISSIONNOTBOOKABLE', 'This mission cannot be booked');
    if (mission['hasWorkflow'] !== true) checkMeantFor(backend.database, caller, mission);
    else if (!mayMove(backend.database, caller, mission)) throw forbidden('This step is for others');
    const { offlineId, isCalendar, bookedUntil } = params;
    const booked = {
      ...mission,
      ...(staysOpen(mission) && {
        _id: newId(),
        _ect: undefined,
        bookedFromRef: mission._id,
        offlineId,
        autoRenewOnBooking: undefined,
        autoRenew: undefined,
        ...(mission['type'] === 'poll' && !takesOne && { allowMultiple: true }),
      }),
      ...(isCalendar && { isCalendar }),
      ...(bookedUntil && { bookedUntil }),
      originalId: mission['originalId'] ?? params.originalId,
      status: 'booked',
      ownerRef: caller.userId,
      ownerDisplayName: displayNameOf(backend.database, caller.userId),
    };
    const [saved] = await missions.put([booked], { userId: caller.userId, operation: 'missionBook' });
    return withForm(backend, caller, saved!);
  },

  missionUnbook: async (params, { backend, caller }) => {
    checkShape(params, { id: 'text' });
    const { database, records } = backend;
    const by = { userId: caller.userId, operation: 'missionUnbook' };
    const mission = records.get(caller, 'missions', params.id);
    if (!mission) return null;
    const isOpen = !mission['status'] && !mission['ownerRef'];
    const isOwnRequest = isOpen && mission['type'] === 'service' && mission['creatorRef'] === caller.userId;
    if (isOpen && !isOwnRequest) return mission;
    if (!isOwnRequest && mission['ownerRef'] !== caller.userId) throw forbidden('Somebody else has booked this mission');
    if (!isOwnRequest && mission['status'] !== 'booked') throw refusal('CANNOT_FINISH_FINISHED', 'This mission is finished');
    const drafts = answersOf(database, mission._id);
    // What earlier steps of a process have answered is nobody's draft.
    const isUnderWay = Boolean((mission['workflowHistory'] as unknown[] | undefined)?.length);
    const cleaned = drafts && !isUnderWay ? database.collection('missiondatas').delete([drafts._id], by) : undefined;
    const missions = database.collection('missions');
    if (isOwnRequest || mission['bookedFromRef']) {
      await Promise.all([missions.delete([mission._id], by), cleaned]);
      return null;
    }
    const [[saved]] = await Promise.all([missions.put([{ ...mission, ...OF_ITS_OWNER, progress: { value: 0 } }], by), cleaned]);
    return saved!;
  },

  missionAssign: async (params, { backend, caller }) => {
    checkShape(params, { id: 'text', userRef: 'text' });
    const mission = readableMission(backend, caller, params.id);
    checkMayAssign(backend.database, caller, mission);
    const user = backend.database.collection('user').get(params.userRef);
    if (user?._tenantRef !== caller.tenantId) throw invalid('There is no such user');
    if (mission['status'] && mission['ownerRef'] !== user._id)
      throw refusal('MISSIONALREADYBOOKED', 'Somebody else has booked this mission');
    return change(backend, caller, 'missionAssign', mission, {
      status: 'booked',
      isAssigned: true,
      ownerRef: user._id,
      ownerDisplayName: displayNameOf(backend.database, user._id),
      assignedByRef: caller.userId,
    });
  },

  missionSchedule: async (params, { backend, caller }) => {
    checkShape(params, { id: 'text', duedate: 'date?' });
    const mission = readableMission(backend, caller, params.id);
    checkMeantFor(backend.database, caller, mission);
    const isOthers = mission['status'] && mission['ownerRef'] && mission['ownerRef'] !== caller.userId;
    const isSetByOthers = mission['duedate'] && mission['scheduledByRef'] && mission['scheduledByRef'] !== caller.userId;
    if (isOthers || isSetByOthers) throw forbidden('Somebody else plans this mission');
    const duedate = params.duedate ?? undefined;
    return change(backend, caller, 'missionSchedule', mission, { duedate, scheduledByRef: duedate && caller.userId });
  },

  missionSendResult: async (params, { backend, caller }) => {
    checkShape(params, { id: 'text', emails: 'texts', comment: 'text?' });
    const mission = readableMission(backend, caller, params.id);
    const to = [...new Set(params.emails.map((address) => address.trim()).filter(Boolean))];
    if (!to.length || !to.every(isMailAddress)) throw invalid('These are no mail addresses');
    const { title, score, finishedDate } = mission;
    const content = { comment: params.comment ?? '', missionId: mission._id, title, score, finishedDate };
    await backend.outbox.send({ kind: 'mail', to, subject: String(title ?? ''), content, links: [] });
    return to.length;
  },

  missionSaveRawData: async (params, { backend, caller }) => {
    checkShape(params, { id: 'text', missiondata: 'record', ...REPEATABLE, progress: 'number?', isPartDone: 'flag?' });
    const mission = readableMission(backend, caller, params.id);
    if (isTaken(mission, params.submissionId)) return mission;
    const isOwnPart = params.isPartDone && (isSharedWith(caller, mission) || correctsPart(caller, mission, params.replaces));
    // Branches are worked on by several people, none of whom owns the mission.
    if (!isOwnPart && !mayMove(backend.database, caller, mission)) checkMayFillIn(caller, mission);
    if (mission['status'] === 'finished') {
      if (isOwnPart) return joinLatePart(backend, caller, mission, params);
      throw refusal('CANNOT_SAVERAW_FINISHED_MISSION', 'This mission is finished');
    }
    // Where a process stands is no draft's business: others may have gone on with their branches.
    return store(backend, caller, 'missionSaveRawData', mission, params, {
      ...(params.isPartDone && withPartDone(mission, caller)),
      ...(params.progress !== undefined && { progress: { value: Math.min(Math.max(params.progress, 0), 100) } }),
    });
  },

  missionSaveData: async (params, { backend, caller }) => {
    checkShape(params, { id: 'text', missiondata: 'record', ...REPEATABLE });
    const mission = readableMission(backend, caller, params.id);
    if (isTaken(mission, params.submissionId)) return mission;
    checkUnfinished(mission);
    if (correctsReviewed(caller, mission, params.replaces)) return store(backend, caller, 'missionSaveData', mission, params, {});
    checkMayFillIn(caller, mission);
    const reviewer = String(mission['assignedByRef'] ?? mission['creatorRef'] ?? mission['ownerRef']);
    return store(backend, caller, 'missionSaveData', mission, params, {
      status: 'booked',
      needsRebooking: true,
      isAssigned: false,
      ownerRef: reviewer,
      ownerDisplayName: displayNameOf(backend.database, reviewer),
      assigneeOwnerRef: mission['ownerRef'],
      assigneeOwnerDisplayName: mission['ownerDisplayName'],
    });
  },

  missionSaveServiceData: async (params, { backend, caller }) => {
    checkShape(params, { mission: 'record', missiondata: 'record', ...REPEATABLE });
    const { records, database } = backend;
    const known = params.mission._id ? database.collection('missions').get(params.mission._id) : undefined;
    const stored = known && answersOf(database, known._id);
    // Others may have gone on with it since the answer got lost.
    if (known && stored && isTaken(known, params.submissionId) && records.get(caller, 'missions', known._id)) return stored;
    const form = formOf(database, params.mission);
    const corrected = known && isCorrected(known, params.replaces) ? correctedRequest(known, params.mission) : undefined;
    const record = {
      ...(corrected ?? params.mission),
      ...remembering(known ?? (params.mission as EntityBase), params.submissionId),
      ...(!known && nextNumber(backend, form)),
    };
    // A correction begins it anew, since nobody else has gone on with it.
    const begin = ({ _id = newId(), ...rest }: EntityInput): EntityInput =>
      rest['hasWorkflow'] === true ? begunMission(database, caller, { ...rest, _id }, params.missiondata) : { ...rest, _id };
    const [mission] = await records.create(caller, 'missions', [record], !known || corrected ? begin : undefined);
    const userRef = (!corrected && mission!['ownerRef']) || caller.userId;
    const answers = { ...withAnswers(backend, caller, mission!, params.missiondata), userRef };
    const by = { userId: caller.userId, operation: 'missionSaveServiceData' };
    const [saved] = await database.collection('missiondatas').put([answers], by);
    return saved!;
  },

  missionFinish: async (params, { backend, caller }) => {
    checkShape(params, { id: 'text', missiondata: 'record', ...REPEATABLE });
    const { database } = backend;
    const mission = readableMission(backend, caller, params.id);
    if (isTaken(mission, params.submissionId)) return mission;
    const isCorrection = correctsFinished(caller, mission, params.replaces);
    if (!isCorrection) {
      checkUnfinished(mission);
      checkMayFillIn(caller, mission);
    }
    const form = formOf(database, mission);
    const answered = withAnswers(backend, caller, mission, params.missiondata);
    const finished = {
      ...mission,
      ...remembering(mission, params.submissionId),
      status: 'finished',
      finishedDate: (isCorrection && mission['finishedDate']) || new Date(),
      progress: { value: 100 },
      ...scoresOf(database, caller, mission, answered),
      ownerRef: mission['assigneeOwnerRef'] ?? mission['ownerRef'],
      ownerDisplayName: mission['assigneeOwnerDisplayName'] ?? mission['ownerDisplayName'],
      needsRebooking: undefined,
    } as EntityBase;
    const answers = finishedAnswers(answered, finished);
    const by = { userId: caller.userId, operation: 'missionFinish' };
    const rows = {
      photos: photoRows(form, answers, finished),
      custommodelinstances: datasetRows(database, form, answers, finished),
    };
    // What a correction has taken out.
    const without = async (name: keyof typeof rows) => {
      const kept = new Set(rows[name].map(({ _id }) => _id));
      const before = isCorrection ? database.collection(name).find({ missionRef: mission._id }, caller.tenantId) : [];
      const gone = before.filter(({ _id }) => !kept.has(_id)).map(({ _id }) => _id);
      if (gone.length) await database.collection(name).delete(gone, by);
    };
    // The mission last: once it is finished, all else is there.
    const written = await Promise.all([
      database.collection('missiondatas').put([answers], by),
      database.collection('photos').put(rows.photos, by),
      database.collection('custommodelinstances').put(rows.custommodelinstances, by),
      database.collection('missions').put([finished, ...(isCorrection ? [] : nextOf(mission))], by),
      without('photos'),
      without('custommodelinstances'),
    ]);
    return written[3][0]!;
  },

  missionValidate: async (params, { backend, caller }) => {
    checkShape(params, { id: 'text', status: 'flag', reason: 'text?', reasonKey: 'text?', rating: 'number?' });
    const { database } = backend;
    const mission = readableMission(backend, caller, params.id);
    checkMayValidate(caller, mission);
    if (mission['status'] !== 'finished') throw invalid('Only finished missions are judged');
    const judge = database.collection('user').get(caller.userId);
    const verdict = { validated: params.status, validatedByRef: caller.userId };
    const judged = {
      ...mission,
      ...verdict,
      validatedDate: new Date(),
      validatedBy: displayNameOf(database, caller.userId),
      validatedByUser: judge && businessCard(judge),
      rating: params.rating,
      unvalidatedReason: params.status ? undefined : params.reason,
      unvalidatedReasonKey: params.status ? undefined : params.reasonKey,
    };
    const again = !params.status && params.republish ? republished(backend, judged, params.republishWithAnswers) : [];
    const by = { userId: caller.userId, operation: 'missionValidate' };
    const about = { missionRef: mission._id };
    const mirror = (name: string) => {
      const rows = database.collection(name);
      return rows.put(rows.find(about, caller.tenantId).map((row) => ({ ...row, ...verdict })), by); // prettier-ignore
    };
    const [[saved]] = await Promise.all([
      database.collection('missions').put([judged, ...again], by),
      mirror('missiondatas'),
      mirror('photos'),
    ]);
    return saved!;
  },

  getCampaignScore: (params, { backend, caller }) => {
    checkShape(params, { campaignId: 'text', query: 'record?' });
    const where = { and: [{ descriptionRef: params.campaignId, status: 'finished' }, params.query ?? {}] };
    const scores = backend.records
      .find(caller, 'missions', { where, fields: ['score'] })
      .flatMap(({ score }) => (score as { value?: number } | undefined)?.value ?? []);
    return { score: scores.length ? scores.reduce((sum, score) => sum + score, 0) / scores.length : 0 };
  },
} satisfies ProcedureTable;

function checkUnfinished(mission: EntityBase): void {
  if (mission['status'] === 'finished') throw refusal('CANNOT_FINISH_FINISHED', 'This mission is finished already');
}

async function change(
  { database }: Backend,
  caller: Caller,
  operation: string,
  mission: EntityBase,
  changes: Record<string, unknown>,
): Promise<EntityBase> {
  const [saved] = await database.collection('missions').put([{ ...mission, ...changes }], { userId: caller.userId, operation });
  return saved!;
}

/** The answers first: a mission that remembers the submission has them. */
async function store(
  backend: Backend,
  caller: Caller,
  operation: string,
  mission: EntityBase,
  { missiondata, submissionId }: { missiondata: Record<string, unknown>; submissionId?: string },
  changes: Record<string, unknown>,
): Promise<EntityBase> {
  const answers = withAnswers(backend, caller, mission, missiondata);
  const by = { userId: caller.userId, operation };
  const [, saved] = await Promise.all([
    backend.database.collection('missiondatas').put([answers], by),
    change(backend, caller, operation, mission, { ...changes, ...remembering(mission, submissionId) }),
  ]);
  return saved;
}

/** A mission as its form opens it. Whoever may fill it in gets the form, whatever the campaign's own access list says. */
function withForm({ database, records }: Backend, caller: Caller, mission: EntityBase): EntityBase {
  const joined = records.get(caller, 'missions', mission._id, { include: ['location', 'owner'] }) ?? mission;
  const form = formOf(database, mission);
  const description = form?._tenantRef === caller.tenantId ? form : undefined;
  const original = mission['originalId'] ? records.get(caller, 'missions', String(mission['originalId'])) : undefined;
  const isSame = (['descriptionRef', 'locationRef'] as const).every((name) => original?.[name] === mission[name]);
  // Without a store anybody's would fit.
  const fits = original && isSame && (mission['locationRef'] || original['ownerRef'] === caller.userId);
  const originalData = fits ? answersOf(database, original._id) : undefined;
  return { ...joined, ...(description && { description }), ...(originalData && { originalData }) };
}

const FRESH = {
  ...OF_ITS_OWNER,
  _ect: undefined,
  finishedDate: undefined,
  score: undefined,
  extraScores: undefined,
  validated: undefined,
  validatedDate: undefined,
  validatedByRef: undefined,
  validatedBy: undefined,
  validatedByUser: undefined,
  rating: undefined,
  unvalidatedReason: undefined,
  unvalidatedReasonKey: undefined,
  submissionIds: undefined,
  progress: { value: 0 },
};

/** A mission that renews itself is open again as soon as it is finished. */
const nextOf = (mission: EntityBase): EntityBase[] =>
  mission['autoRenew'] === true ? [{ ...mission, ...FRESH, originalId: undefined, _id: stableId('next', mission._id) }] : [];

/** A to-do stays with its owner. Rejected twice, a mission comes back once. */
function republished({ database }: Backend, mission: EntityBase, withTheAnswers = false): EntityBase[] {
  const _id = stableId('republished', mission._id);
  if (database.collection('missions').get(_id)) return [];
  const { ownerRef, ownerDisplayName } = mission;
  return [
    {
      ...mission,
      ...FRESH,
      ...(mission['type'] === 'todo' && { ownerRef, ownerDisplayName }),
      _id,
      originalId: mission._id,
      originalUnvalidatedReason: mission['unvalidatedReason'],
      republishedWithAnswers: withTheAnswers,
      republishCount: Number(mission['republishCount'] ?? 0) + 1,
    },
  ];
}
