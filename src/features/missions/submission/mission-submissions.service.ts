import { Injectable, inject } from '@angular/core';
import type { ProgressEmitter } from '@core/data/broker-options';
import { BrokerService } from '@core/data/broker.service';
import { setValueAt, valueAt } from '@core/data/entity-files';
import { EntityUploads } from '@core/data/entity-uploads';
import { CacheService } from '@core/data/offline/cache.service';
import { concernsAll, mayPass } from '@core/data/offline/sync-failures';
import { writtenLate$ } from '@core/data/offline/unsent-changes';
import { runtime } from '@core/platform/runtime';
import { ProceduresService } from '@core/data/procedures.service';
import { LogService } from '@core/services/log.service';
import { NetworkService } from '@core/services/network.service';
import { MissionCreatorService } from '@core/services/missions/creation/mission-creator.service';
import { OFFLINE_PREFIX } from '@core/data/offline-id';
import { MissionKeeper, isBookedOffline, missionKey } from '@core/services/missions/mission-keeper';
import { MissiondatasService } from '@core/services/missions/missiondatas.service';
import { MissionsService } from '@core/services/missions/missions.service';
import { SessionService } from '@core/session/session.service';
import { generateUniqueId } from '@design-system/foundation/helpers/ids';
import { deepCopy } from '@design-system/foundation/helpers/objects';
import { sessionAt } from '@design-system/foundation/helpers/conditions/session-placeholders';
import { calculateScoring, hasScoring } from '@forms/rules/scoring';
import type { FormField } from '@models/form-field';
import type { Mission } from '@models/mission.model';
import type { MissionData } from '@models/mission-data.model';
import { getSlideFields } from '@design-system/foundation/helpers/conditions/field-value';
import type { MissionDescription } from '@models/mission-description.model';
import { firstValueFrom } from 'rxjs';
import { EXPLAINED } from '../mission-outcome';
import { todosOfAnswers } from './answer-todos';
import { WAITING } from './waiting-count';
import { type MoveRequest, WorkflowSender } from './workflow-sender';

/** Answers on their way: kept on the device until the backend and all that follows have them. */
export interface Submission {
  /** The same over all tries; the backend takes it once. */
  _id: string;
  /**
   * "review" hands an assigned mission to whoever assigned it, "part" is what somebody has done of a shared one, "move" hands
   * a mission on in its workflow.
   */
  kind: 'finish' | 'review' | 'request' | 'part' | 'move';
  mission: Mission;
  answers: Partial<MissionData>;
  move?: MoveRequest;
  /** The id that the mission has on this device. */
  keptId: string;
  todos: Mission[];
  /** Several people fill it in: `answers` are those that were changed here. */
  isShared?: boolean;
  /** It may have arrived: other answers need another submission. */
  isTried?: boolean;
  /** Earlier versions that may have arrived: this one takes their place. */
  replaces?: string[];
  /** The backend has the mission, and lacks some of its to-dos. */
  isDelivered?: boolean;
  /** Why the backend does not take it; it then waits for its user. */
  refusal?: string;
}

/** A request has no more than its id before it is sent. */
type MissionIdentity = Parameters<typeof missionKey>[0];

export interface Replayed {
  sent: (Pick<Submission, 'kind' | 'keptId'> & { mission: Mission })[];
  refused: { mission: Mission; error: unknown }[];
}

/** Sends the answers to missions. With a network they go at once, without one they wait: it is the same way. */
@Injectable({ providedIn: 'root' })
export class MissionSubmissions {
  private readonly broker = inject(BrokerService);
  private readonly cache = inject(CacheService);
  private readonly creator = inject(MissionCreatorService);
  private readonly keeper = inject(MissionKeeper);
  private readonly log = inject(LogService);
  private readonly missionDatas = inject(MissiondatasService);
  private readonly missions = inject(MissionsService);
  private readonly network = inject(NetworkService);
  private readonly procedures = inject(ProceduresService);
  private readonly session = inject(SessionService);
  private readonly uploads = inject(EntityUploads);
  private readonly workflow = inject(WorkflowSender);
  private replay?: Promise<Replayed>;
  /** Missions whose forms are open, by their keys: their answers may still change. */
  private readonly open = new Set<string>();

  /**
   * Resolves with the mission as the backend has it, or with status "pending" while it waits. `opened` are the answers as they
   * were stored when the form was opened.
   */
  async submit(
    kind: Exclude<Submission['kind'], 'request' | 'move'>,
    mission: Mission,
    answers: Partial<MissionData>,
    opened?: object | null,
    progress?: ProgressEmitter,
  ): Promise<Mission> {
    const { description, ...record } = mission;
    this.missionDatas.updateDataFieldType(answers, getSlideFields<FormField>(description?.slides));
    const former = await this.formerOf(mission);
    const isShared = kind === 'part' || Boolean(mission.hasBeenShared || mission.sharedWith?.length);
    const kept = { ...record, _id: bookedIdOf(mission, former), description: campaignOf(description) };
    const submission = {
      kind,
      mission: kept,
      keptId: mission._id,
      isShared,
      answers: isShared ? this.missionDatas.changedAnswers(answers, opened) : answers,
      todos: former?.todos ?? [],
    };
    if (!isShared) this.conclude(submission, mission, answers);
    return this.start(submission, former, progress);
  }

  /** Hands the mission on, back, to somebody else, or ends it. `answers` are those that were changed. */
  async submitMove(
    mission: Mission,
    answers: Partial<MissionData>,
    move: MoveRequest,
    progress?: ProgressEmitter,
  ): Promise<Mission> {
    const { description, ...record } = mission;
    const fields = getSlideFields<FormField>(description?.slides);
    this.missionDatas.updateDataFieldType(answers, fields);
    const former = await this.formerOf(mission);
    const hasTodos = move.type === 'submit' || move.type === 'reject';
    const todos = hasTodos ? todosOfAnswers(this.creator, mission, answers, fields, former?.todos) : [];
    const kept = { ...record, _id: bookedIdOf(mission, former), description: campaignOf(description) };
    return this.start({ kind: 'move', mission: kept, answers, move, keptId: mission._id, todos }, former, progress);
  }

  /** Other answers for what has ended already. The backend works out all that follows from them but new to-dos. */
  async correct(mission: Mission, changed: Partial<MissionData>) {
    const { description, ...record } = mission;
    const fields = getSlideFields<FormField>(description?.slides);
    this.missionDatas.updateDataFieldType(changed, fields);
    await this.broker.uploadEntityFiles({ entity: changed, tags: [mission._id] });
    // When it fails, the form still has its tasks without to-dos, and sends them again.
    const answers = deepCopy(changed);
    const todos = todosOfAnswers(this.creator, mission, answers, fields);
    const missiondata = answers as Record<string, unknown>;
    const corrected = await firstValueFrom(this.procedures.call('missionCorrect', { id: mission._id, missiondata }));
    if (!todos.length) return corrected;
    const kept = { ...record, description: campaignOf(description) };
    const left = { _id: generateUniqueId(), kind: 'finish' as const, mission: kept, answers: {}, keptId: mission._id, todos };
    const submission: Submission = { ...left, isDelivered: true };
    await this.sendTodos(submission, kept, false);
    await this.cleanUp(submission, kept);
    return corrected;
  }

  /** `keptId` is that of a draft which the request takes the place of. */
  async submitRequest(
    campaign: MissionDescription,
    answers: Partial<MissionData>,
    keptId = OFFLINE_PREFIX + generateUniqueId(),
    progress?: ProgressEmitter,
  ): Promise<Mission> {
    const fields = getSlideFields<FormField>(campaign.slides);
    this.missionDatas.updateDataFieldType(answers, fields);
    const former = await this.formerOf({ _id: keptId });
    const request = this.creator.buildRequest(campaign, { ...answers }, former?.mission._id);
    const mission = { ...request, description: campaignOf(campaign) };
    const todos = campaign.hasWorkflow ? todosOfAnswers(this.creator, mission, answers, fields, former?.todos) : [];
    return this.start({ kind: 'request', mission, answers, keptId, todos }, former, progress);
  }

  /** A request that its user goes on with later, on this device. */
  async keepRequestDraft(
    campaign: MissionDescription,
    answers: Partial<MissionData>,
    _id = OFFLINE_PREFIX + generateUniqueId(),
  ): Promise<Mission> {
    const { workflowState: _, workflowHistory: __, ...request } = this.creator.buildRequest(campaign, { ...answers });
    const draft = { ...request, _id, status: 'draft', serviceData: { ...answers } } as Mission;
    await this.keeper.addMissionDescriptionToCache(campaign);
    await this.keeper.addMissionServiceToCache(draft);
    return draft;
  }

  /**
   * While a form is open nothing else sends its mission. Waits for one that is on its way, and resolves with what lets it go;
   * with nothing when the mission has been sent by then.
   */
  async openForm(mission: MissionIdentity): Promise<(() => void) | undefined> {
    const wasOnItsWay = this.replay && (await this.formerOf(mission));
    await this.replay?.catch(() => undefined);
    if (wasOnItsWay && !(await this.formerOf(mission))) return undefined;
    const key = missionKey(mission);
    this.open.add(key);
    return () => {
      if (this.open.delete(key))
        void this.release(mission).catch((error: unknown) => this.log.error('A mission that waits', error));
    };
  }

  /** What met a fault while its form was open goes out now. */
  private async release(mission: MissionIdentity): Promise<void> {
    await this.showRefused();
    const waiting = await this.formerOf(mission);
    if (waiting && !waiting.refusal && !this.network.isOffline()) writtenLate$.next();
  }

  /** What the backend does not take is a mission of this device from now on, and lists show it. */
  async showRefused(): Promise<void> {
    for (const submission of await this.waiting()) {
      const { refusal, kind, keptId } = submission;
      if (!refusal || kind === 'request' || isBookedOffline(keptId) || this.open.has(keyOf(submission))) continue;
      await this.keep({ ...submission, keptId: await this.keeper.keepHere(keptId) });
    }
  }

  /** The user has thrown the answers away. */
  async forget(mission: MissionIdentity): Promise<void> {
    const former = await this.formerOf(mission);
    if (former) await this.cache.removeFromDatabaseCollection(WAITING, former._id);
  }

  /** Nobody takes the answers any more. An earlier version may have arrived all the same: its to-dos are still to be made. */
  async leave(left: MissionIdentity): Promise<void> {
    const former = await this.formerOf(left);
    const { replaces = [], todos = [], mission } = former ?? {};
    if (former && mission && replaces.length && todos.length) {
      const there = await firstValueFrom(this.broker.getById<{ submissionIds?: string[] }>('missions', mission._id));
      if (there?.submissionIds?.some((id) => replaces.includes(id))) {
        await this.sendTodos(former, mission, true);
        return this.cleanUp(former, mission);
      }
    }
    await this.forget(left);
  }

  /** Keeps what has changed since the answers were opened; others may fill in the same mission. Answers all that is there by now. */
  async saveDraft(
    mission: Mission,
    answers: Partial<MissionData>,
    opened: object | null,
    filledIn?: number,
    progress?: ProgressEmitter,
  ): Promise<Partial<MissionData>> {
    const { _id: id, workflowState, description } = mission;
    this.missionDatas.updateDataFieldType(answers, getSlideFields<FormField>(description?.slides));
    await this.broker.uploadEntityFiles({ entity: answers, tags: [id], progressEmitter: progress, totalOffset: 1 });
    const missiondata = this.missionDatas.changedAnswers(answers, opened);
    await firstValueFrom(this.procedures.call('missionSaveRawData', { id, missiondata, workflowState, progress: filledIn }));
    progress?.emit(100);
    return (await firstValueFrom(this.missions.getData(id))) ?? answers;
  }

  private async start(given: Omit<Submission, '_id'>, former?: Submission, progress?: ProgressEmitter): Promise<Mission> {
    const submission: Submission = { _id: former && !former.isTried ? former._id : generateUniqueId(), ...given };
    if (former) submission.replaces = [...(former.replaces ?? []), ...(former.isTried ? [former._id] : [])];
    await this.keep(submission);
    // Its photos may be others now.
    if (former) await firstValueFrom(this.keeper.removeMissionProgressFromCache(former._id));
    if (former && former._id !== submission._id) await this.cache.removeFromDatabaseCollection(WAITING, former._id);
    if (this.network.isOffline()) return this.wait(submission);
    try {
      // It may be sending the same one.
      await this.replay?.catch(() => undefined);
      const saved = await this.send(submission, progress);
      await this.cleanUp(submission, saved);
      return saved;
    } catch (error) {
      if (concernsAll(error)) return this.wait(submission);
      throw error;
    }
  }

  /** What follows from all answers: the score, and what is to be done. */
  private conclude(submission: Omit<Submission, '_id'>, mission: Mission, answers: Partial<MissionData>): void {
    if (submission.kind !== 'finish') return;
    if (hasScoring(mission.description)) {
      const scored = { ...mission } as Parameters<typeof calculateScoring>[0];
      calculateScoring(scored, answers, sessionAt(mission.location));
      Object.assign(submission.mission, { score: scored.score, extraScores: scored.extraScores, validated: scored.validated });
    }
    const fields = getSlideFields<FormField>(mission.description?.slides);
    submission.todos = todosOfAnswers(this.creator, mission, answers, fields, submission.todos);
  }

  /** Others may have answered their part of a shared mission until now. */
  private async concludeShared(submission: Submission): Promise<void> {
    const { mission, answers } = submission;
    const [form, stored] = await Promise.all([
      firstValueFrom(this.missions.getWithSlides({ ...mission })),
      firstValueFrom(this.missions.getData(mission._id)),
    ]);
    const all = this.missionDatas.mergeMissionData(stored, answers);
    const before = structuredClone(all);
    this.conclude(submission, { ...mission, description: form.description }, all);
    // An answer of somebody else, too, remembers its to-do.
    Object.assign(answers, this.missionDatas.changedAnswers(all, before));
  }

  /** What waits to be sent of the same mission, whichever id it had then. */
  private async formerOf(mission: MissionIdentity): Promise<Submission | undefined> {
    const key = missionKey(mission);
    return (await this.waiting()).find((waiting) => !waiting.isDelivered && keyOf(waiting) === key);
  }

  waiting(): Promise<Submission[]> {
    return this.cache.getDatabaseCollection<Submission>(WAITING);
  }

  /** One replay at a time. What is refused stays with its reason, and the others go on. */
  syncPending(progress?: ProgressEmitter): Promise<Replayed> {
    this.replay ??= this.sendWaiting(progress).finally(() => (this.replay = undefined));
    return this.replay;
  }

  private async sendWaiting(progress?: ProgressEmitter): Promise<Replayed> {
    const { userId } = this.session;
    const all = (await this.waiting()).filter((waiting) => !waiting.refusal && !this.open.has(keyOf(waiting)));
    const replayed: Replayed = { sent: [], refused: [] };
    const cleaning: Promise<void>[] = [];
    for (const [done, submission] of all.entries()) {
      if (this.session.userId !== userId) break;
      const part = { emit: (percentage: number) => progress?.emit((done * 100 + percentage) / all.length) };
      try {
        const isNews = !submission.isDelivered;
        const mission = await this.send(submission, part);
        if (isNews) replayed.sent.push({ kind: submission.kind, mission, keptId: submission.keptId });
        // The next one is on its way meanwhile.
        cleaning.push(this.cleanUp(submission, mission));
      } catch (error) {
        if (concernsAll(error)) throw error;
        if (mayPass(error)) this.log.error('A mission waits for the next time.', error);
        else replayed.refused.push({ mission: submission.mission, error });
      }
      part.emit(100);
    }
    await Promise.all(cleaning);
    await this.showRefused();
    return replayed;
  }

  private async send(submission: Submission, progress?: ProgressEmitter): Promise<Mission> {
    progress?.emit(0);
    let saved = submission.mission;
    const mayHaveTodos = submission.isDelivered === true;
    if (!submission.isDelivered) {
      try {
        saved = await this.deliver(submission, progress);
      } catch (error) {
        if (!mayPass(error)) await this.refuse(submission, reasonOf(error));
        throw error;
      }
    }
    await this.sendTodos(submission, saved, mayHaveTodos);
    progress?.emit(100);
    return saved;
  }

  /** The mission has arrived, whatever becomes of its to-dos now: those that are left wait for the next time. */
  private async sendTodos(submission: Submission, { _id }: Mission, mayBeThere: boolean): Promise<void> {
    if (!submission.todos.length) return;
    try {
      submission.isDelivered = true;
      await this.keep(submission);
      for (const todo of [...submission.todos]) {
        // Its owner may have begun with it since the answer got lost.
        const isThere = mayBeThere && (await firstValueFrom(this.broker.getById('missions', todo._id, ['_id'])));
        if (!isThere) await this.creator.saveTodo({ ...todo, originalMissionId: _id });
        submission.todos = submission.todos.filter((other) => other !== todo);
        await this.keep(submission);
      }
    } catch (error) {
      this.log.error('A to-do of a mission waits.', error);
    }
  }

  /** The mission has arrived, whatever goes wrong here. The submission goes last: sent again, it is taken once. */
  private async cleanUp(submission: Submission, saved: Mission): Promise<void> {
    const { _id, keptId, todos } = submission;
    const { type, bookedFromRef, allowMultiple } = saved as Mission & { bookedFromRef?: string; allowMultiple?: boolean };
    const answered = type === 'poll' && !allowMultiple ? bookedFromRef : undefined;
    try {
      // Whatever is left of it when the client ends now is no answer that waits.
      await this.keep({ ...submission, mission: saved, isDelivered: true });
      for (const id of new Set([keptId, saved._id, ...(answered ? [answered] : [])]))
        await this.keeper.cleanupMissionCache({ ...saved, _id: id });
      // The list of one's requests knows it without a network, too.
      if (submission.kind === 'request' && runtime.layout !== 'web') await this.keeper.addMissionToCache(saved, true);
      if (todos.length) return await this.keep({ ...submission, mission: saved, answers: {} as MissionData });
      await this.cache.removeFromDatabaseCollection(WAITING, _id);
      await firstValueFrom(this.keeper.removeMissionProgressFromCache(_id));
    } catch (error) {
      this.log.error('A mission that was sent is still on this device', error);
    }
  }

  private async deliver(submission: Submission, progress?: ProgressEmitter): Promise<Mission> {
    const { kind, answers, move, _id: submissionId, replaces } = submission;
    if (kind !== 'request' && isBookedOffline(submission.mission._id)) {
      const { _id } = await firstValueFrom(this.missions.bookFromOffline(submission.mission));
      submission.mission = { ...submission.mission, _id };
      await this.keep(submission);
    }
    const { _id: id } = submission.mission;
    await this.sendFiles(submission, progress);
    if (kind === 'finish' && submission.isShared && !submission.isTried) await this.concludeShared(submission);
    submission.isTried = true;
    await this.keep(submission);
    const { score, extraScores, validated } = submission.mission;
    const missiondata = { ...answers } as Record<string, unknown>;
    const params = { id, submissionId, replaces, missiondata };
    if (move) return this.workflow.send(submissionId, id, answers, move);
    if (kind === 'request') {
      const { description, ...mission } = submission.mission;
      const request = mission.isService ? { ...mission, serviceData: missiondata } : mission;
      await firstValueFrom(
        this.procedures.call('missionSaveServiceData', { mission: request, missiondata, submissionId, replaces }),
      );
      if (request.hasWorkflow) this.creator.notifyWorkflow(request);
      // Lists show it at once, by its campaign.
      return { ...request, description, _ect: new Date().toISOString() };
    }
    const call = {
      finish: () => this.procedures.call('missionFinish', { ...params, score, extraScores, validated }),
      review: () => this.procedures.call('missionSaveData', params),
      part: () => this.procedures.call('missionSaveRawData', { ...params, isPartDone: true }),
    }[kind as 'finish' | 'review' | 'part'];
    const saved = { ...submission.mission, ...(await firstValueFrom(call())) };
    if (kind === 'part') this.creator.announcePart(saved);
    else this.creator.announceFinished(saved);
    return saved;
  }

  /** Each file is noted when it has arrived, so that it does not go twice. The next one is on its way meanwhile. */
  private async sendFiles({ _id, answers: entity, mission }: Submission, progressEmitter?: ProgressEmitter): Promise<void> {
    const sent = { ...(await firstValueFrom(this.keeper.getSentFiles(_id))) };
    for (const [path, address] of Object.entries(sent)) setValueAt(entity, path, address);
    const paths = this.uploads._getFileProperties(entity);
    // After the files the answers themselves are still to be sent.
    const options = { entity, tags: [mission._id], promisesOnly: true as const, progressEmitter, totalOffset: 1 };
    let noting: Promise<void> | undefined;
    for (const [at, upload] of (await this.broker.uploadEntityFiles(options)).entries()) {
      await Promise.all([upload(), noting]);
      if (!paths[at]) continue;
      sent[paths[at]] = valueAt(entity, paths[at]);
      noting = this.keeper.noteSentFiles(_id, sent);
    }
    await noting;
  }

  /** The mission says why, and its user opens it, mends it and sends it again, or throws it away. */
  private async refuse(submission: Submission, refusal: string): Promise<void> {
    await this.keep({ ...submission, refusal });
    const kept = (await this.keeper.getAllMissionsFromCache()).find((mission) => missionKey(mission) === keyOf(submission));
    const status = submission.kind === 'request' ? 'draft' : 'booked';
    if (kept) await this.keeper.addMissionToCache({ ...kept, status, refusal });
  }

  private async wait(submission: Submission): Promise<Mission> {
    const { kind, mission, keptId, answers } = submission;
    const pending = { ...mission, _id: keptId, status: 'pending', refusal: undefined } as Mission;
    if (kind === 'request') pending.serviceData = { ...answers };
    else pending.progress = { value: 100 };
    await this.keeper.savePending(pending);
    if (kind !== 'request') await this.keeper.addMissionProgressToCache(pending, pending.progress);
    // The network may return before its form has closed.
    this.open.delete(keyOf(submission));
    if (!this.network.isOffline()) writtenLate$.next();
    return pending;
  }

  private async keep(submission: Submission): Promise<void> {
    await this.cache.upsertInDatabaseCollection(WAITING, submission);
  }
}

const keyOf = ({ mission, keptId }: Submission): string => missionKey({ ...mission, _id: keptId });

/** A mission that was booked in an earlier try is not booked again, unless it was refused since. */
const bookedIdOf = ({ _id }: Mission, former?: Submission): string =>
  former && (!former.refusal || former.kind === 'part') ? former.mission._id : _id;

/** Lists show missions by their campaign, whose pages are kept elsewhere. */
const campaignOf = (description?: MissionDescription): MissionDescription | undefined =>
  description && ({ ...description, slides: undefined } as MissionDescription);

const reasonOf = (error: unknown): string => {
  const { error: body, message } = error as { error?: { error?: { name?: string } }; message?: string };
  const name = body?.error?.name;
  return (name && EXPLAINED[name]) ?? name ?? message ?? 'ERROR';
};
