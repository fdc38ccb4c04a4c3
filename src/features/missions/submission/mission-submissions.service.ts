import { Injectable, inject } from '@angular/core';
import type { ProgressEmitter } from '@core/data/broker-options';
import { BrokerService } from '@core/data/broker.service';
import { setValueAt, valueAt } from '@core/data/entity-files';
import { EntityUploads } from '@core/data/entity-uploads';
import { CacheService } from '@core/data/offline/cache.service';
import { concernsAll, inTime, mayPass, waitsHere } from '@core/data/offline/sync-failures';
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
import { type Observable, firstValueFrom } from 'rxjs';
import { EXPLAINED } from '../mission-outcome';
import { todosOfAnswers } from './answer-todos';
import { WAITING } from './waiting-count';
import { type MoveRequest, WorkflowSender } from './workflow-sender';

/** Answers that are being sent. They are kept on the device until the backend has them, and all to-dos that follow from them. */
export interface Submission {
  /** Stays the same if the answers are sent again, so that the backend accepts them only once. */
  _id: string;
  /**
   * "review": an assigned mission goes back to the user who has assigned it. "part": a user has finished his part of a shared mission.
   * "move": a mission goes to another step of its workflow.
   */
  kind: 'finish' | 'review' | 'request' | 'part' | 'move';
  mission: Mission;
  answers: Partial<MissionData>;
  move?: MoveRequest;
  /** The id that the mission has on this device. */
  keptId: string;
  todos: Mission[];
  /** Whether several people fill in the mission. `answers` are then only those that were changed here. */
  isShared?: boolean;
  /** Whether the answers may have arrived already. If the user changes them, they need a new submission. */
  isTried?: boolean;
  /** Earlier submissions that may have arrived, and are replaced by this one. */
  replaces?: string[];
  /** Whether the backend has the answers, but not all of the to-dos. */
  isDelivered?: boolean;
  /** Why the backend has refused the answers. They then wait until the user corrects them. */
  refusal?: string;
}

/** Before it is sent, a request only has an id. */
type MissionIdentity = Parameters<typeof missionKey>[0];

export interface Replayed {
  sent: (Pick<Submission, 'kind' | 'keptId'> & { mission: Mission })[];
  refused: { mission: Mission; error: unknown }[];
}

/** Sends the answers to missions: at once if the device is online, otherwise as soon as it is. Both ways use the same code. */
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
  /** The keys of missions whose forms are open. Their answers may still change, so they are not sent by the way. */
  private readonly open = new Set<string>();

  /**
   * Returns the mission as the backend has it, or with the status "pending" if it waits. `opened` are the answers as they were stored when
   * the form was opened.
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

  /** Moves a mission to another step or another user, or ends it. `answers` are those that were changed. */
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

  /** Corrects the answers of a finished mission. The backend updates everything that depends on them, except new to-dos. */
  async correct(mission: Mission, changed: Partial<MissionData>) {
    const { description, ...record } = mission;
    const fields = getSlideFields<FormField>(description?.slides);
    this.missionDatas.updateDataFieldType(changed, fields);
    await this.broker.uploadEntityFiles({ entity: changed, tags: [mission._id] });
    // Works on a copy: if sending fails, the tasks in the form still have no to-dos, and are sent again.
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

  /** `keptId` is the id of the draft that the request replaces, if there is one. */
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

  /** Keeps a request on this device, so that the user can go on with it later. */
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
   * While a form is open, its mission is not sent by anything else. Waits until it has been sent if that is just happening, and then
   * returns nothing. Otherwise returns a function to call when the form closes.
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

  /** After the form has closed: sends answers that could not be sent while it was open. */
  private async release(mission: MissionIdentity): Promise<void> {
    await this.showRefused();
    const waiting = await this.formerOf(mission);
    if (waiting && !waiting.refusal && !this.network.isOffline()) writtenLate$.next();
  }

  /** Adds missions that the backend has refused to those on this device, so that lists show them. */
  async showRefused(): Promise<void> {
    for (const submission of await this.waiting()) {
      const { refusal, kind, keptId } = submission;
      if (!refusal || kind === 'request' || isBookedOffline(keptId) || this.open.has(keyOf(submission))) continue;
      await this.keep({ ...submission, keptId: await this.keeper.keepHere(keptId) });
    }
  }

  /** The user has discarded the answers. */
  async forget(mission: MissionIdentity): Promise<void> {
    const former = await this.formerOf(mission);
    if (former) await this.cache.removeFromDatabaseCollection(WAITING, former._id);
  }

  /** The answers cannot be sent any more. If an earlier submission has arrived, its to-dos still have to be created. */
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

  /** Stores only the answers that the user has changed, because others may fill in the same mission. Returns all stored answers. */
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
    // The new answers may have other photos, so the list of files that were sent is removed.
    if (former) await firstValueFrom(this.keeper.removeMissionProgressFromCache(former._id));
    if (former && former._id !== submission._id) await this.cache.removeFromDatabaseCollection(WAITING, former._id);
    if (this.network.isOffline()) return this.wait(submission);
    try {
      // The same answers may just be on their way.
      await this.replay?.catch(() => undefined);
      const saved = await this.send(submission, progress);
      await this.cleanUp(submission, saved);
      return saved;
    } catch (error) {
      if (waitsHere(error)) return this.wait(submission);
      throw error;
    }
  }

  /** Calculates the score and creates the to-dos that follow from the answers. */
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

  /** Takes the answers of the others into account, who may have changed them until now. */
  private async concludeShared(submission: Submission): Promise<void> {
    const { mission, answers } = submission;
    const [form, stored] = await Promise.all([
      firstValueFrom(this.missions.getWithSlides({ ...mission })),
      firstValueFrom(this.missions.getData(mission._id)),
    ]);
    const all = this.missionDatas.mergeMissionData(stored, answers);
    const before = structuredClone(all);
    this.conclude(submission, { ...mission, description: form.description }, all);
    // Answers of others also get a reference to their to-do.
    Object.assign(answers, this.missionDatas.changedAnswers(all, before));
  }

  /** The waiting submission of the same mission, even if the mission had another id then. */
  private async formerOf(mission: MissionIdentity): Promise<Submission | undefined> {
    const key = missionKey(mission);
    return (await this.waiting()).find((waiting) => !waiting.isDelivered && keyOf(waiting) === key);
  }

  waiting(): Promise<Submission[]> {
    return this.cache.getDatabaseCollection<Submission>(WAITING);
  }

  /** Sends all waiting answers; never twice at the same time. Refused ones stay with the reason, and the others are sent all the same. */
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
        // The next answers are sent meanwhile.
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

  /** Creates the to-dos. The mission has arrived already, so those that fail are created the next time. */
  private async sendTodos(submission: Submission, { _id }: Mission, mayBeThere: boolean): Promise<void> {
    if (!submission.todos.length) return;
    try {
      submission.isDelivered = true;
      await this.keep(submission);
      for (const todo of [...submission.todos]) {
        // The to-do may exist if only the answer of the backend got lost, and its owner may have begun it.
        const isThere = mayBeThere && (await firstValueFrom(this.broker.getById('missions', todo._id, ['_id'])));
        if (!isThere) await this.creator.saveTodo({ ...todo, originalMissionId: _id });
        submission.todos = submission.todos.filter((other) => other !== todo);
        await this.keep(submission);
      }
    } catch (error) {
      this.log.error('A to-do of a mission waits.', error);
    }
  }

  /** Removes sent answers from the device. The submission itself is removed last: if it is sent again, the backend ignores it. */
  private async cleanUp(submission: Submission, saved: Mission): Promise<void> {
    const { _id, keptId, todos } = submission;
    const { type, bookedFromRef, allowMultiple } = saved as Mission & { bookedFromRef?: string; allowMultiple?: boolean };
    const answered = type === 'poll' && !allowMultiple ? bookedFromRef : undefined;
    try {
      // If the client ends during the following steps, the rest must not count as waiting answers.
      await this.keep({ ...submission, mission: saved, isDelivered: true });
      for (const id of new Set([keptId, saved._id, ...(answered ? [answered] : [])]))
        await this.keeper.cleanupMissionCache({ ...saved, _id: id });
      // The list of the user's own requests also shows the new one offline.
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
      const { _id } = await answerOf(this.missions.bookFromOffline(submission.mission));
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
    if (move) return inTime(() => this.workflow.send(submissionId, id, answers, move));
    if (kind === 'request') {
      const { description, ...mission } = submission.mission;
      const request = mission.isService ? { ...mission, serviceData: missiondata } : mission;
      await answerOf(this.procedures.call('missionSaveServiceData', { mission: request, missiondata, submissionId, replaces }));
      const begun = { ...request, ...(request.hasWorkflow && (await this.readPlace(request._id))) };
      if (request.hasWorkflow) this.creator.notifyWorkflow(begun);
      // Lists show the request at once, and need its campaign for that.
      return { ...begun, description, _ect: new Date().toISOString() };
    }
    const call = {
      finish: () => this.procedures.call('missionFinish', { ...params, score, extraScores, validated }),
      review: () => this.procedures.call('missionSaveData', params),
      part: () => this.procedures.call('missionSaveRawData', { ...params, isPartDone: true }),
    }[kind as 'finish' | 'review' | 'part'];
    const saved = { ...submission.mission, ...(await answerOf(call())) };
    if (kind === 'part') this.creator.announcePart(saved);
    else this.creator.announceFinished(saved);
    return saved;
  }

  /** Where a process stands. The backend knows who comes next: managers may have changed since the user has signed in. */
  private readPlace(id: string): Promise<Partial<Mission> | null> {
    return firstValueFrom(this.broker.getById<Mission>('missions', id, ['workflowState'], [])).catch(() => null);
  }

  /** Uploads the files. Each is noted when it has arrived, so that it is not uploaded twice. The next one is uploaded meanwhile. */
  private async sendFiles({ _id, answers: entity, mission }: Submission, progressEmitter?: ProgressEmitter): Promise<void> {
    const sent = { ...(await firstValueFrom(this.keeper.getSentFiles(_id))) };
    for (const [path, address] of Object.entries(sent)) setValueAt(entity, path, address);
    const paths = this.uploads._getFileProperties(entity);
    // The last part of the progress is for the answers themselves.
    let goOn = (): void => undefined;
    const report = (percentage: number): void => {
      goOn();
      progressEmitter?.emit(percentage);
    };
    const options = {
      entity,
      tags: [mission._id],
      promisesOnly: true as const,
      progressEmitter: { emit: report },
      totalOffset: 1,
    };
    let noting: Promise<void> | undefined;
    for (const [at, upload] of (await this.broker.uploadEntityFiles(options)).entries()) {
      await inTime((continued) => {
        goOn = continued;
        return Promise.all([upload(), noting]);
      });
      if (!paths[at]) continue;
      sent[paths[at]] = valueAt(entity, paths[at]);
      noting = this.keeper.noteSentFiles(_id, sent);
    }
    await noting;
  }

  /** Shows the reason on the mission. The user can correct the answers and send them again, or discard them. */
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
    // The device may be online again before the form has closed.
    this.open.delete(keyOf(submission));
    if (!this.network.isOffline()) writtenLate$.next();
    return pending;
  }

  private async keep(submission: Submission): Promise<void> {
    await this.cache.upsertInDatabaseCollection(WAITING, submission);
  }
}

/** Fails when the answer does not come, so that the mission waits instead of its author. */
const answerOf = <T>(call: Observable<T>): Promise<T> => inTime(() => firstValueFrom(call));

const keyOf = ({ mission, keptId }: Submission): string => missionKey({ ...mission, _id: keptId });

/** A mission that was booked when its answers were first sent is not booked again, unless they were refused. */
const bookedIdOf = ({ _id }: Mission, former?: Submission): string =>
  former && (!former.refusal || former.kind === 'part') ? former.mission._id : _id;

/** Lists need the campaign of a mission, but not its pages, which are kept elsewhere. */
const campaignOf = (description?: MissionDescription): MissionDescription | undefined =>
  description && ({ ...description, slides: undefined } as MissionDescription);

const reasonOf = (error: unknown): string => {
  const { error: body, message } = error as { error?: { error?: { name?: string } }; message?: string };
  const name = body?.error?.name;
  return (name && EXPLAINED[name]) ?? name ?? message ?? 'ERROR';
};
