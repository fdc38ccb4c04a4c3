import { Injectable, inject } from '@angular/core';
import type { ProgressEmitter } from '@core/data/broker-options';
import { BrokerService } from '@core/data/broker.service';
import { EntityUploads } from '@core/data/entity-uploads';
import { concernsAll, mayPass, orWithoutNetwork, statusOf, waitsHere } from '@core/data/failures';
import { CacheService } from '@core/data/offline/cache.service';
import { writtenLate$ } from '@core/data/offline/unsent-changes';
import { runtime } from '@core/platform/runtime';
import { ProceduresService } from '@core/data/procedures.service';
import { LogService } from '@core/services/log.service';
import { NetworkService } from '@core/services/network.service';
import { ANSWERS_CHANGED, namesOf, questionsIn } from '@core/services/missions/answer-changes';
import { plainAnswers, typedTodos } from '@core/services/missions/card-answers';
import { MissionCreatorService } from '@core/services/missions/creation/mission-creator.service';
import { OFFLINE_PREFIX } from '@core/data/offline-id';
import { MissionKeeper, isBookedOffline, missionKey } from '@core/services/missions/mission-keeper';
import { MissiondatasService } from '@core/services/missions/missiondatas.service';
import { MissionsService } from '@core/services/missions/missions.service';
import { SessionService } from '@core/session/session.service';
import { generateUniqueId } from '@helpers/ids';
import { deepCopy } from '@helpers/objects';
import type { FormField } from '@models/form-field';
import type { Mission } from '@models/mission.model';
import type { MissionData } from '@models/mission-data.model';
import { getSlideFields } from '@helpers/conditions/field-value';
import type { MissionDescription } from '@models/mission-description.model';
import { firstValueFrom } from 'rxjs';
import { EXPLAINED } from '../mission-outcome';
import { forgetUnsent, todosOfAnswers } from './answer-todos';
import { SubmissionSender } from './submission-sender';
import { WAITING } from './waiting-count';
import type { MoveRequest } from './workflow-sender';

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
  /** When the user has sent it, by the clock of this device. */
  sentAt?: number;
  /** The id that the mission has on this device. */
  keptId: string;
  todos: Mission[];
  /** The questions of the form. Answers to them that were changed elsewhere meanwhile are not replaced. */
  questions?: string[];
  /** Whether several people fill in the mission. `answers` are then only those that were changed here. */
  isShared?: boolean;
  /** Whether the answers may have arrived already. If the user changes them, they need a new submission. */
  isTried?: boolean;
  /** Earlier submissions that may have arrived, and are replaced by this one. */
  replaces?: string[];
  /** Whether the backend has the answers, but not all of the to-dos. */
  isDelivered?: boolean;
  /** Why the answers are not sent: the backend has refused them, or the user corrects them. They wait until he sends them again. */
  refusal?: string;
}

/** Answers that are just being sent. `leaving` ends that, as long as only files are on their way. */
interface Sending {
  submission: Submission;
  saved: Promise<Mission>;
  leaving: AbortController;
  /** Whether the backend did not have the answers before. */
  isNews: boolean;
}

/** Milliseconds after which people go on with other things while their answers are being sent. */
const PATIENCE = 5000;
/** The reason why answers wait while their author changes them. */
const CORRECTING = 'MISSIONCORRECTING';

/** Before it is sent, a request only has an id. */
type MissionIdentity = Parameters<typeof missionKey>[0];

export interface Replayed {
  sent: (Pick<Submission, 'kind' | 'keptId'> & { mission: Mission })[];
  refused: { mission: Mission; error: unknown }[];
  /** Why others wait. */
  failure?: unknown;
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
  private readonly sender = inject(SubmissionSender);
  private readonly session = inject(SessionService);
  private readonly uploads = inject(EntityUploads);
  private replay?: Promise<Replayed>;
  /** By the keys of their missions, until the result has been handled. */
  private readonly sending = new Map<string, Sending>();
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
      questions: namesOf(questionsIn(description)),
    };
    if (!isShared) this.sender.conclude(submission, mission, answers);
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
    const questions = namesOf(questionsIn(description));
    return this.start({ kind: 'move', mission: kept, answers, move, keptId: mission._id, todos, questions }, former, progress);
  }

  /** Corrects the answers of a finished mission. The backend updates everything that depends on them, except new to-dos. */
  async correct(mission: Mission, changed: Partial<MissionData>) {
    const fields = getSlideFields<FormField>(mission.description?.slides);
    this.missionDatas.updateDataFieldType(changed, fields);
    await this.broker.uploadEntityFiles({ entity: changed, tags: [mission._id] });
    // Works on a copy: if sending fails, the tasks in the form still have no to-dos, and are sent again.
    const answers = deepCopy(changed);
    const todos = todosOfAnswers(this.creator, mission, answers, fields);
    const missiondata = answers as Record<string, unknown>;
    const corrected = await firstValueFrom(this.procedures.call('missionCorrect', { id: mission._id, missiondata }));
    await this.createTodos(mission, todos);
    return corrected;
  }

  /**
   * Creates the to-dos of a card, whose answers are plain values. `save` notes their ids in the card first: when it is finished once more,
   * nobody gets the same tasks again.
   */
  async createTodosOfCard(
    card: MissionData,
    fields: readonly FormField[],
    save: (lists: object) => Promise<unknown>,
  ): Promise<void> {
    const { missionRef, missiondescriptionRef: descriptionRef, locationRef, _tenantRef, _acl } = card;
    const mission = { _id: missionRef, type: 'kanban', descriptionRef, locationRef, _tenantRef, _acl } as Mission;
    const lists = deepCopy(typedTodos(card, fields));
    const todos = todosOfAnswers(this.creator, mission, lists, fields);
    if (!todos.length) return;
    await save(plainAnswers(lists));
    await this.createTodos(mission, todos);
  }

  /** Creates to-dos of answers that the backend has. Those that fail wait on this device. */
  private async createTodos({ description, ...record }: Mission, todos: Mission[]): Promise<void> {
    if (!todos.length) return;
    const mission = { ...record, description: campaignOf(description) };
    const left = { _id: generateUniqueId(), kind: 'finish' as const, mission, answers: {}, keptId: mission._id, todos };
    const submission: Submission = { ...left, isDelivered: true };
    await this.sender.sendTodos(submission, mission, false);
    await this.cleanUp(submission, mission);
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
   * While a form is open, its mission is not sent by anything else. Returns nothing when its answers have just been sent,
   * else a function to call when the form closes. Files that are being sent don't delay the form: they are sent again later.
   */
  async openForm(mission: MissionIdentity): Promise<(() => Promise<void>) | undefined> {
    const key = missionKey(mission);
    const sending = this.sending.get(key);
    if (sending?.isNews && !this.open.has(key)) {
      this.open.add(key);
      sending.leaving.abort();
      const isSent = await sending.saved.then(
        () => true,
        () => false,
      );
      if (isSent) {
        this.open.delete(key);
        // The next upload takes the result.
        writtenLate$.next();
        return undefined;
      }
      this.forgetSending(sending);
    }
    this.open.add(key);
    return async () => {
      if (!this.open.delete(key)) return;
      await this.release(mission).catch((error: unknown) => this.log.error('A mission that waits', error));
    };
  }

  /** The user changes answers that wait to be sent. From now on they wait for him, also if the client ends before he is done. */
  async holdBack(mission: MissionIdentity): Promise<void> {
    const waiting = await this.formerOf(mission);
    if (waiting && !waiting.refusal) await this.refuse(waiting, CORRECTING);
  }

  /** After the form has closed: sends answers that could not be sent while it was open. */
  private async release(mission: MissionIdentity): Promise<void> {
    await this.showRefused();
    if ((await this.formerOf(mission)) && !this.network.isOffline()) writtenLate$.next();
  }

  /** Adds missions that the backend has refused to those on this device, so that lists show them. */
  async showRefused(): Promise<void> {
    for (const submission of await this.waiting()) {
      const { refusal, kind, keptId } = submission;
      if (!refusal || kind === 'request' || isBookedOffline(keptId) || this.open.has(keyOf(submission))) continue;
      await this.sender.keep({ ...submission, keptId: await this.keeper.keepHere(keptId) });
    }
  }

  /** The user has discarded the answers. */
  async forget(mission: MissionIdentity): Promise<void> {
    const former = await this.formerOf(mission);
    if (former) await this.cache.removeFromDatabaseCollection(WAITING, former._id);
  }

  /** The user throws away what he has changed in a request. If he has submitted it before, it is sent as it was then. */
  async dropChanges({ _id, status }: MissionIdentity): Promise<void> {
    const former = await this.formerOf({ _id });
    if (former?.refusal !== CORRECTING) return this.forget({ _id });
    // A draft keeps the changes that he has made earlier.
    if (status !== 'pending') return;
    const waiting = { ...former, refusal: undefined };
    await this.sender.keep(waiting);
    await this.wait(waiting);
  }

  /** The answers cannot be sent any more. If an earlier submission has arrived, its to-dos still have to be created. */
  async leave(left: MissionIdentity): Promise<void> {
    const former = await this.formerOf(left);
    const { replaces = [], todos = [], mission } = former ?? {};
    if (former && mission && replaces.length && todos.length) {
      const there = await firstValueFrom(this.broker.getById<{ submissionIds?: string[] }>('missions', mission._id));
      if (there?.submissionIds?.some((id) => replaces.includes(id))) {
        await this.sender.sendTodos(former, mission, true);
        return this.cleanUp(former, mission);
      }
    }
    await this.forget(left);
  }

  /**
   * Stores only the answers that the user has changed, because others may fill in the same mission. Returns these as they were `sent`, and
   * all that are stored now.
   */
  async saveDraft(
    mission: Mission,
    answers: Partial<MissionData>,
    opened: object | null,
    filledIn?: number,
    progress?: ProgressEmitter,
  ): Promise<{ sent: object; stored: Partial<MissionData> }> {
    const { _id: id, workflowState, description } = mission;
    this.missionDatas.updateDataFieldType(answers, getSlideFields<FormField>(description?.slides));
    forgetUnsent(answers, (await this.formerOf(mission))?.todos ?? []);
    await this.broker.uploadEntityFiles({ entity: answers, tags: [id], progressEmitter: progress, totalOffset: 1 });
    const missiondata = this.missionDatas.changedAnswers(answers, opened);
    await this.sender.checkChanges(id, id, missiondata, namesOf(questionsIn(description)));
    const sent = deepCopy(missiondata);
    await firstValueFrom(this.procedures.call('missionSaveRawData', { id, missiondata, workflowState, progress: filledIn }));
    progress?.emit(100);
    return { sent, stored: (await firstValueFrom(this.missions.getData(id).pipe(orWithoutNetwork(null)))) ?? answers };
  }

  private async start(given: Omit<Submission, '_id'>, former?: Submission, progress?: ProgressEmitter): Promise<Mission> {
    const submission: Submission = {
      _id: former && !former.isTried ? former._id : generateUniqueId(),
      sentAt: Date.now(),
      ...given,
    };
    if (former) submission.replaces = [...(former.replaces ?? []), ...(former.isTried ? [former._id] : [])];
    // `sendWaiting` leaves it alone until the user has the result. Not all answers come from an open form.
    const key = keyOf(submission);
    const isHeld = this.open.has(key);
    this.open.add(key);
    try {
      await this.sender.keep(submission);
      // The new answers may have other photos, so the list of files that were sent is removed.
      if (former) await firstValueFrom(this.keeper.removeMissionProgressFromCache(former._id));
      if (former && former._id !== submission._id) await this.cache.removeFromDatabaseCollection(WAITING, former._id);
      return this.network.isOffline() ? await this.wait(submission) : await this.sendNow(submission, progress);
    } finally {
      if (!isHeld) this.open.delete(key);
    }
  }

  /** Waits for the result, but not for long. */
  private async sendNow(submission: Submission, progress?: ProgressEmitter): Promise<Mission> {
    const sending = this.dispatch(submission, progress);
    const isLate = new Promise<boolean>((resolve) => setTimeout(() => resolve(true), PATIENCE));
    const isOver = () => false;
    // The user goes on with other things, and `sendWaiting` takes the result.
    if (await Promise.race([sending.saved.then(isOver, isOver), isLate])) return this.wait(submission);
    try {
      const { saved, cleaning } = await this.finish(sending);
      await cleaning;
      return saved;
    } catch (error) {
      if (waitsHere(error)) return this.wait(submission);
      throw error;
    }
  }

  /** Begins to send answers, unless they are on their way. Each mission waits for itself alone. */
  private dispatch(submission: Submission, progress?: ProgressEmitter): Sending {
    const key = keyOf(submission);
    const before = this.sending.get(key);
    if (before?.submission._id === submission._id) return before;
    const leaving = new AbortController();
    const send = () => this.sender.send(submission, progress, leaving.signal);
    const sending = { submission, leaving, isNews: !submission.isDelivered, saved: before?.saved.then(send, send) ?? send() };
    this.sending.set(key, sending);
    // Answers that could not be sent now are sent by the next try.
    sending.saved.catch((error: unknown) => mayPass(error) && this.forgetSending(sending));
    return sending;
  }

  /** Takes the result: removes what was sent from the device, without waiting for that, and notes why it was refused. */
  private async finish(sending: Sending): Promise<{ saved: Mission; cleaning: Promise<void> }> {
    const { submission, leaving } = sending;
    try {
      const saved = await sending.saved;
      return { saved, cleaning: this.cleanUp(submission, saved).finally(() => this.forgetSending(sending)) };
    } catch (error) {
      if (!mayPass(error) && !leaving.signal.aborted) await this.refuse(submission, reasonOf(error));
      this.forgetSending(sending);
      throw error;
    }
  }

  private forgetSending(sending: Sending): void {
    const key = keyOf(sending.submission);
    if (this.sending.get(key) === sending) this.sending.delete(key);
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
    const hasFiles = ({ answers }: Submission): number => Number(this.uploads._hasFiles(answers));
    const all = (await this.waiting()).filter(({ refusal }) => !refusal).sort((one, other) => hasFiles(one) - hasFiles(other));
    const replayed: Replayed = { sent: [], refused: [] };
    const cleaning: Promise<void>[] = [];
    // The upload begins again, so that records written meanwhile are sent before the next mission.
    let isMoreToSend = false;
    const following = writtenLate$.subscribe(() => (isMoreToSend = true));
    for (const [done, { _id }] of all.entries()) {
      // The user may have corrected or discarded them since.
      const submission = await this.cache.getByIdFromDatabaseCollection<Submission>(WAITING, _id);
      if (isMoreToSend || this.session.userId !== userId) break;
      if (!submission || submission.refusal || this.open.has(keyOf(submission))) continue;
      const part = { emit: (percentage: number) => progress?.emit((done * 100 + percentage) / all.length) };
      const sending = this.dispatch(submission, part);
      const { kind, keptId } = submission;
      try {
        const { saved: mission, cleaning: last } = await this.finish(sending);
        if (sending.isNews) replayed.sent.push({ kind, mission, keptId });
        // The next answers are sent meanwhile.
        cleaning.push(last);
      } catch (error) {
        if (concernsAll(error)) {
          replayed.failure ??= error;
          // Perhaps only this mission is too much for the backend now.
          if (statusOf(error) !== 429) break;
        } else if (mayPass(error)) this.log.error('A mission waits for the next time.', error);
        else if (!sending.leaving.signal.aborted) replayed.refused.push({ mission: submission.mission, error });
      }
      part.emit(100);
    }
    following.unsubscribe();
    await Promise.all(cleaning);
    await this.showRefused();
    return replayed;
  }

  /** Removes sent answers from the device. The submission itself is removed last: if it is sent again, the backend ignores it. */
  private async cleanUp(submission: Submission, saved: Mission): Promise<void> {
    const { _id, keptId, todos } = submission;
    const { type, bookedFromRef, allowMultiple } = saved as Mission & { bookedFromRef?: string; allowMultiple?: boolean };
    const answered = type === 'poll' && !allowMultiple ? bookedFromRef : undefined;
    try {
      // If the client ends during the following steps, the rest must not count as waiting answers.
      await this.sender.keep({ ...submission, mission: saved, isDelivered: true });
      for (const id of new Set([keptId, saved._id, ...(answered ? [answered] : [])]))
        await this.keeper.cleanupMissionCache({ ...saved, _id: id });
      // The list of the user's own requests also shows the new one offline.
      if (submission.kind === 'request' && runtime.layout !== 'web') await this.keeper.addMissionToCache(saved, true);
      if (todos.length) return await this.sender.keep({ ...submission, mission: saved, answers: {} as MissionData });
      await this.cache.removeFromDatabaseCollection(WAITING, _id);
      await firstValueFrom(this.keeper.removeMissionProgressFromCache(_id));
    } catch (error) {
      this.log.error('A mission that was sent is still on this device', error);
    }
  }

  /** Shows the reason on the mission. The user can correct the answers and send them again, or discard them. */
  private async refuse(submission: Submission, refusal: string): Promise<void> {
    // Answers that were changed elsewhere are looked at before these are sent.
    await this.sender.keep({ ...submission, refusal, ...(refusal === ANSWERS_CHANGED && { isTried: false }) });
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
}

const keyOf = ({ mission, keptId }: Submission): string => missionKey({ ...mission, _id: keptId });

/** A mission that was booked when its answers were first sent is not booked again, unless the backend has refused them. */
const bookedIdOf = ({ _id }: Mission, former?: Submission): string =>
  former && (!former.refusal || former.refusal === CORRECTING || former.kind === 'part') ? former.mission._id : _id;

/** Lists need the campaign of a mission, but not its pages, which are kept elsewhere. */
const campaignOf = (description?: MissionDescription): MissionDescription | undefined =>
  description && ({ ...description, slides: undefined } as MissionDescription);

const reasonOf = (error: unknown): string => {
  const { error: body, message } = error as { error?: { error?: { name?: string } }; message?: string };
  const name = body?.error?.name;
  return (name && EXPLAINED[name]) ?? name ?? message ?? 'ERROR';
};
