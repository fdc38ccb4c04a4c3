/** Missions are booked, filled in, sent and judged. Clients may send everything twice, since answers get lost on the way. */
import type { EntityBase, Where } from '@contract/wire';
import type { Backend, Caller, Database, EntityInput, ProcedureTable } from '../backend';
import { averageScore } from '../features/campaigns/average-score';
import { publishersOf } from '../features/campaigns/campaign-rights';
import { nextNumber } from '../features/campaigns/publication';
import { newId } from '../database/ids';
import { archiveName } from '../database/names';
import { forbidden, invalid } from '../http/errors';
import {
  correctedRequest,
  correctsFinished,
  correctsPart,
  correctsReviewed,
  isSharedWith,
  joinLatePart,
  withPartDone,
} from '../features/missions/corrections';
import { enrolByAnswers } from '../features/learning/answers';
import { correct, finish } from '../features/missions/finish';
import { answersOf, onlyAsked, withAnswers } from '../features/missions/mission-answers';
import { formOf } from '../features/missions/mission-form';
import {
  announceAssigned,
  announceDone,
  announcePart,
  announceRequest,
  announceTurn,
  announceVerdict,
  openToAsked,
} from '../features/missions/mission-notices';
import {
  checkMayAssign,
  checkMayFillIn,
  checkMayValidate,
  checkMeantFor,
  checkNoCard,
  displayNameOf,
  isOfEverybody,
  mayMove,
  readableMission,
  refusal,
  missionPaused,
} from '../features/missions/mission-rights';
import { OF_ITS_END, isForNobody, released, republished, unbegunRepeats } from '../features/missions/renewal';
import { sendReport } from '../features/missions/report';
import { MOST_ADDRESSES } from '../features/missions/report-guard';
import { isCorrected, isTaken, remembering } from '../features/missions/submissions';
import { begunMission, standsAtBranches } from '../features/missions/workflow-moves';
import { otherPollAnswers } from '../features/news/polls';
import { checkedAddresses } from '../outbox/mail-rights';
import { isObject } from '../query/paths';
import { areEqual } from '../query/values';
import { newIdCheck } from '../records/new-ids';
import { withReaders } from '../rights/readers';
import { mayWrite } from '../rights/rights';
import { businessCard } from '../rights/visible-part';
import { inTurns } from '../work/turns';

const staysOpen = (mission: EntityBase) =>
  (mission['type'] === 'poll' && !mission['bookedFromRef']) || mission['autoRenewOnBooking'] === true;

/** A copy for whoever books the mission, which itself stays open for others. */
const copyOf = ({ _id }: EntityBase) => ({
  ...OF_ITS_END,
  _id: newId(),
  bookedFromRef: _id,
  autoRenewOnBooking: undefined,
  autoRenew: undefined,
});

export const procedures = {
  missionBook: async (params, { backend, caller }) => {
    const missions = backend.database.collection('missions');
    const mission = readableMission(backend, caller, params.id);
    checkNoCard(mission);
    const form = formOf(backend.database, mission);
    const takesOne = mission['type'] === 'poll' && form?.['allowMultiple'] !== true;
    const ownCopy = (where: Where) => missions.latest({ ownerRef: caller.userId, ...where }, caller.tenantId, 1)[0];
    const known =
      (params.copyId ? ownCopyWith(backend.database, caller, mission, params.copyId) : undefined) ??
      (staysOpen(mission)
        ? (!params.copyId || params.continues) && ownCopy({ bookedFromRef: mission._id, status: 'booked' })
        : mission['status'] === 'booked' && mission['ownerRef'] === caller.userId && mission);
    // Several people work on the branches of a process, so nobody books the mission for himself.
    if (standsAtBranches(backend.database, mission)) return withForm(backend, caller, mission, params.originalId);
    if (known) return withForm(backend, caller, known, params.originalId);
    if (takesOne && ownCopy({ type: 'poll', descriptionRef: mission['descriptionRef'], status: 'finished' }))
      throw pollAnswered();

    if (mission['status'] === 'booked' && !staysOpen(mission))
      throw refusal('MISSIONALREADYBOOKED', 'Somebody else has booked this mission');
    if (mission['status'] === 'archived') throw missionPaused();
    const isOthers = mission['ownerRef'] && mission['ownerRef'] !== caller.userId;
    // Whoever has done it on another device takes it off his list.
    if (mission['ownerRef'] === caller.userId) checkUnfinished(mission);
    if (mission['status'] === 'finished') throw refusal('MISSIONFINISHEDBYOTHERS', 'Somebody else has finished this mission');
    if (mission['status'] || isOthers || mission['type'] === 'todo')
      throw refusal('MISSIONNOTBOOKABLE', 'This mission cannot be booked');
    if (mission['hasWorkflow'] !== true) checkMeantFor(backend.database, caller, mission);
    else if (!mayMove(backend.database, caller, mission)) throw forbidden('This step is for others');
    const { isCalendar, bookedUntil } = params;
    const booked = {
      ...mission,
      ...(staysOpen(mission) && {
        ...copyOf(mission),
        ...(params.copyId && { _id: params.copyId }),
        ...(mission['type'] === 'poll' && !takesOne && { allowMultiple: true }),
      }),
      ...(isCalendar && { isCalendar }),
      ...(bookedUntil && { bookedUntil }),
      status: 'booked',
      ownerRef: caller.userId,
      ownerDisplayName: displayNameOf(backend.database, caller.userId),
    };
    const [saved] = await missions.put([booked], { userId: caller.userId, operation: 'missionBook' });
    return withForm(backend, caller, saved!, params.originalId);
  },

  missionUnbook: async (params, { backend, caller }) => {
    const { database, records } = backend;
    const by = { userId: caller.userId, operation: 'missionUnbook' };
    const mission = records.get(caller, 'missions', params.id);
    if (!mission) return null;
    const isOpen = !mission['status'] && !mission['ownerRef'];
    const isOwnRequest = isOpen && mission['type'] === 'service' && mission['creatorRef'] === caller.userId;
    // What a card says is no draft.
    if ((isOpen && !isOwnRequest) || mission['type'] === 'kanban') return mission;
    if (!isOwnRequest && mission['ownerRef'] !== caller.userId) throw forbidden('Somebody else has booked this mission');
    if (!isOwnRequest && mission['status'] !== 'booked') throw refusal('CANNOT_FINISH_FINISHED', 'This mission is finished');
    // What was for somebody who has left meanwhile goes where his other missions are, with its answers.
    if (isForNobody(backend, mission)) {
      await database.move([mission._id], 'missions', archiveName('missions'), by);
      return null;
    }
    const missions = database.collection('missions');
    // The answers of a deleted mission are deleted with it.
    if (isOwnRequest || mission['bookedFromRef']) {
      await missions.delete([mission._id], by);
      return null;
    }
    const drafts = answersOf(database, mission);
    // Once a process has begun, the answers are those of its earlier steps, and no draft.
    const isUnderWay = Boolean((mission['workflowHistory'] as unknown[] | undefined)?.length);
    const answers = database.collection('missiondatas');
    // What a request asks for stays; only the draft of its answers is deleted.
    const asked = mission['serviceData'];
    const clean = (draft: EntityBase) =>
      isObject(asked) ? answers.put([onlyAsked(formOf(database, mission), draft, asked)], by) : answers.delete([draft._id], by);
    const cleaned = drafts && !isUnderWay ? clean(drafts) : undefined;
    const [[saved]] = await Promise.all([missions.put([{ ...released(mission), progress: { value: 0 } }], by), cleaned]);
    return saved!;
  },

  missionAssign: async (params, { backend, caller }) => {
    const mission = readableMission(backend, caller, params.id);
    checkMayAssign(backend.database, caller, mission);
    checkUnfinished(mission);
    if (mission['status'] === 'archived') throw missionPaused();
    const user = backend.database.collection('user').get(params.userRef);
    if (user?._tenantRef !== caller.tenantId) throw invalid('There is no such user');
    if (mission['status'] && mission['ownerRef'] !== user._id)
      throw refusal('MISSIONALREADYBOOKED', 'Somebody else has booked this mission');
    const ownCopy = { bookedFromRef: mission._id, ownerRef: user._id, status: 'booked' };
    const [known] = backend.database.collection('missions').latest(ownCopy, caller.tenantId, 1);
    if (known) return known;
    const assigned = await change(backend, caller, 'missionAssign', mission, {
      ...(mission['autoRenewOnBooking'] === true && copyOf(mission)),
      status: 'booked',
      isAssigned: user._id !== caller.userId,
      ownerRef: user._id,
      ownerDisplayName: displayNameOf(backend.database, user._id),
      assignedByRef: caller.userId,
    });
    if (mission['ownerRef'] !== user._id) await announceAssigned(backend, caller, assigned);
    return assigned;
  },

  missionSchedule: async (params, { backend, caller }) => {
    const mission = readableMission(backend, caller, params.id);
    checkMeantFor(backend.database, caller, mission);
    const isOthers = mission['status'] && mission['ownerRef'] && mission['ownerRef'] !== caller.userId;
    const isSetByOthers = mission['duedate'] && mission['scheduledByRef'] && mission['scheduledByRef'] !== caller.userId;
    if (isOthers || isSetByOthers) throw forbidden('Somebody else plans this mission');
    checkUnfinished(mission);
    const duedate = params.duedate ?? undefined;
    return change(backend, caller, 'missionSchedule', mission, { duedate, scheduledByRef: duedate && caller.userId });
  },

  missionSendResult: async (params, { backend, caller }) => {
    const mission = readableMission(backend, caller, params.id);
    const to = checkedAddresses(backend, caller, params.emails, MOST_ADDRESSES);
    return sendReport(backend, mission, to, params.comment);
  },

  missionSaveRawData: async (params, { backend, caller }) => {
    const mission = readableMission(backend, caller, params.id);
    if (isTaken(mission, params.submissionId)) return mission;
    const isOwnPart = params.isPartDone && (isSharedWith(caller, mission) || correctsPart(caller, mission, params.replaces));
    // Branches are worked on by several people, none of whom owns the mission.
    if (!isOwnPart && !mayMove(backend.database, caller, mission)) checkMayFillIn(caller, mission);
    const tellOfPart = (saved: EntityBase) => announcePart(backend, caller, saved).then(() => saved);
    if (mission['status'] === 'finished') {
      if (isOwnPart) return joinLatePart(backend, caller, mission, params).then(tellOfPart);
      throw refusal('CANNOT_SAVERAW_FINISHED_MISSION', 'This mission is finished');
    }
    // A draft does not change where a process stands: others may have gone on with their branches.
    const saved = await store(backend, caller, 'missionSaveRawData', mission, params, {
      ...(params.isPartDone && withPartDone(mission, caller)),
      ...(params.progress !== undefined && { progress: { value: Math.min(Math.max(params.progress, 0), 100) } }),
    });
    return params.isPartDone ? tellOfPart(saved) : saved;
  },

  missionSaveData: async (params, { backend, caller }) => {
    const mission = readableMission(backend, caller, params.id);
    if (isTaken(mission, params.submissionId)) return mission;
    checkUnfinished(mission);
    if (correctsReviewed(caller, mission, params.replaces)) return store(backend, caller, 'missionSaveData', mission, params, {});
    checkMayFillIn(caller, mission);
    const reviewers = [mission['assignedByRef'], mission['creatorRef'], mission['ownerRef']].map(String);
    const reviewer = reviewers.find((id) => backend.database.collection('user').get(id)) ?? caller.userId;
    const saved = await store(backend, caller, 'missionSaveData', mission, params, {
      status: 'booked',
      needsRebooking: true,
      isAssigned: false,
      ownerRef: reviewer,
      ownerDisplayName: displayNameOf(backend.database, reviewer),
      assigneeOwnerRef: mission['ownerRef'],
      assigneeOwnerDisplayName: mission['ownerDisplayName'],
    });
    await announceDone(backend, caller, saved);
    return saved;
  },

  missionSaveServiceData: async (params, { backend, caller }) => {
    const { records, database } = backend;
    const known = params.mission._id ? database.collection('missions').get(params.mission._id) : undefined;
    const stored = known && answersOf(database, known);
    // The client never got the answer, and sends the same again. Others may have gone on with the mission since.
    if (known && stored && isTaken(known, params.submissionId) && records.get(caller, 'missions', known._id)) return stored;
    const form = formOf(database, params.mission);
    const corrected = known && isCorrected(known, params.replaces) ? correctedRequest(caller, known, params.mission) : undefined;
    if (known && !corrected && !isOfEverybody(known)) checkUnfinished(known);
    if (stored && !corrected && !mayWrite(database, caller, 'missiondatas', stored))
      throw forbidden('Somebody else fills this mission in');
    const record = {
      ...(corrected ?? params.mission),
      ...remembering(known ?? (params.mission as EntityBase), params.submissionId),
      ...(!known && nextNumber(backend, form)),
    };
    // A corrected request begins its process anew: nobody else has gone on with it.
    const begin = ({ _id = newId(), ...rest }: EntityInput): EntityInput => {
      if (rest['hasWorkflow'] === true) {
        const begun = begunMission(database, caller, { ...rest, _id }, params.missiondata);
        // Whoever publishes the form sees what becomes of its processes.
        return withReaders(begun, [], form ? publishersOf(form) : []);
      }
      return rest['type'] === 'service' ? openToAsked(backend, { ...rest, _id }) : { ...rest, _id };
    };
    const [mission] = await records.create(caller, 'missions', [record], !known || corrected ? begin : undefined);
    // A card of a board belongs to nobody until it is assigned.
    const isCard = mission!['type'] === 'kanban';
    const userRef = ((isCard || !corrected) && mission!['ownerRef']) || (isCard ? null : caller.userId);
    const answers = { ...withAnswers(backend, caller, mission!, params.missiondata), userRef };
    const operation = 'missionSaveServiceData';
    // A process with a single step has ended with that.
    if (mission!['hasWorkflow'] && mission!['status'] === 'finished') {
      await finish(backend, caller, mission!, answers, operation);
      return answersOf(database, mission!)!;
    }
    const [saved] = await database.collection('missiondatas').put([answers], { userId: caller.userId, operation });
    // The first step of a process is done, and the others may take weeks.
    if (mission!['hasWorkflow']) {
      await announceTurn(backend, caller, mission!, undefined, known);
      await enrolByAnswers(backend, mission!);
    } else if (!known && mission!['type'] === 'service') await announceRequest(backend, caller, mission!);
    return saved!;
  },

  missionFinish: async (params, { backend, caller }) => {
    const mission = readableMission(backend, caller, params.id);
    if (isTaken(mission, params.submissionId)) return mission;
    const isCorrection = correctsFinished(caller, mission, params.replaces);
    if (!isCorrection) {
      checkUnfinished(mission);
      checkMayFillIn(caller, mission);
      if (otherPollAnswers(backend.database, caller, mission).some(({ status }) => status === 'finished')) throw pollAnswered();
    }
    const sent = {
      ...mission,
      ...remembering(mission, params.submissionId),
      ownerRef: mission['assigneeOwnerRef'] ?? mission['ownerRef'],
      ownerDisplayName: mission['assigneeOwnerDisplayName'] ?? mission['ownerDisplayName'],
      needsRebooking: undefined,
    };
    const answers = withAnswers(backend, caller, mission, params.missiondata);
    if (isCorrection) return correct(backend, caller, sent, answers, 'missionFinish');
    return finish(backend, caller, sent, answers, 'missionFinish');
  },

  missionCorrect: async (params, { backend, caller }) => {
    const before = readableMission(backend, caller, params.id);
    checkMayValidate(caller, before);
    if (before['status'] !== 'finished') throw invalid('Only finished missions are corrected');
    const answers = withAnswers(backend, caller, before, params.missiondata);
    const mission = await correct(backend, caller, before, answers, 'missionCorrect');
    return { mission, missiondata: answersOf(backend.database, mission)! };
  },

  missionValidate: async (params, { backend, caller }) => {
    const { database } = backend;
    const mission = readableMission(backend, caller, params.id);
    checkMayValidate(caller, mission);
    if (mission['status'] !== 'finished') throw invalid('Only finished missions are judged');
    const judge = database.collection('user').get(caller.userId);
    const verdict = { validated: params.status, validatedByRef: caller.userId };
    const words = {
      rating: params.rating,
      unvalidatedReason: params.reason || undefined,
      unvalidatedReasonKey: params.status ? undefined : params.reasonKey,
    };
    const judged = {
      ...mission,
      ...verdict,
      ...words,
      validatedDate: new Date(),
      validatedBy: displayNameOf(database, caller.userId),
      validatedByUser: judge && businessCard(judge),
    };
    const again = !params.status && params.republish ? republished(backend, judged, params.republishWithAnswers) : [];
    // The answer got lost, and the same verdict comes again.
    const isKnown = Object.entries({ ...verdict, ...words }).every(([name, value]) => areEqual(mission[name], value));
    if (isKnown && !again.length) return mission;
    if ((params.former ?? verdictOf(mission)) !== verdictOf(mission))
      throw refusal('MISSIONJUDGED', 'Somebody else has judged this mission meanwhile');
    const by = { userId: caller.userId, operation: 'missionValidate' };
    const ofMission = (name: 'missiondatas' | 'photos'): EntityBase[] =>
      database
        .collection(name)
        .find({ missionRef: mission._id }, caller.tenantId)
        .map((row) => ({ ...row, ...verdict }));
    const [missiondatas, photos] = [ofMission('missiondatas'), ofMission('photos')];
    // Stored in one moment: after a crash, answers and photos say the same as their mission.
    const saving = database.putTogether({ missions: [judged, ...again], missiondatas, photos }, by);
    // What was rejected by mistake need not be done again.
    const needless = params.status ? unbegunRepeats(database, mission) : [];
    await Promise.all([saving, database.collection('missions').delete(needless, { ...by, operation: 'delete' })]);
    const saved = database.collection('missions').get(mission._id) ?? judged;
    await announceVerdict(backend, caller, saved, again[0]);
    return saved;
  },

  getCampaignScore: async (params, { backend, caller }) => ({
    score: await inTurns(averageScore(backend.database, caller, params.campaignId, params.query)),
  }),
} satisfies ProcedureTable;

/**
 * The copy of the mission that has this id, if the caller has made it already. An id that belongs to anything else is refused, also when
 * that was archived or deleted: whoever has a mission with its id would read its answers.
 */
function ownCopyWith(database: Database, { userId }: Caller, mission: EntityBase, _id: string): EntityBase | undefined {
  const missions = database.collection('missions');
  const copy = missions.get(_id) ?? database.collection(archiveName('missions')).get(_id);
  const former = copy ?? missions.latestVersion(_id)?.doc;
  if (!former) newIdCheck(database, 'missions')({ _id });
  else if (former['ownerRef'] !== userId || former['bookedFromRef'] !== mission._id)
    throw forbidden('This id belongs to another mission');
  return copy;
}

const verdictOf = (mission: EntityBase) => String(mission['validated'] ?? '');

const pollAnswered = () => refusal('POLLANSWERED', 'This poll takes one answer of each person');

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

/** Stores answers and mission. The answers are written first: a mission that remembers a submission has its answers, too. */
async function store(
  backend: Backend,
  caller: Caller,
  operation: string,
  mission: EntityBase,
  { missiondata, submissionId }: { missiondata: Record<string, unknown>; submissionId?: string },
  changes: Record<string, unknown>,
): Promise<EntityBase> {
  // Answers that are handed in have a status, by which the next round tells them from a draft, and the date on which they were sent.
  const sent = changes['status'] ? { status: changes['status'], date: new Date() } : {};
  const answers = { ...withAnswers(backend, caller, mission, missiondata), ...sent };
  const by = { userId: caller.userId, operation };
  const [, saved] = await Promise.all([
    backend.database.collection('missiondatas').put([answers], by),
    change(backend, caller, operation, mission, { ...changes, ...remembering(mission, submissionId) }),
  ]);
  return saved;
}

/**
 * The mission as its form opens it. Whoever may fill it in gets the form, whatever the form's own access list says. `lastId` is the mission
 * of the last round. It is not stored: only a rejected mission that came back has an `originalId`.
 */
function withForm({ database, records }: Backend, caller: Caller, mission: EntityBase, lastId?: string): EntityBase {
  const joined = records.get(caller, 'missions', mission._id, { include: ['location', 'owner', 'creator'] }) ?? mission;
  const form = formOf(database, mission);
  const description = form?._tenantRef === caller.tenantId ? form : undefined;
  const originalId = mission['originalId'] ?? lastId;
  const original = originalId ? records.get(caller, 'missions', String(originalId)) : undefined;
  const isSame = (['descriptionRef', 'locationRef'] as const).every((name) => original?.[name] === mission[name]);
  // The answers of the last round. Where missions have no store, anybody's would fit: then only the caller's own count.
  const fits = original && isSame && (mission['locationRef'] || original['ownerRef'] === caller.userId);
  const originalData = fits ? answersOf(database, original) : undefined;
  return { ...joined, ...(description && { description }), ...(originalData && { originalData }) };
}
