import { Injectable, inject } from '@angular/core';
import type { ProgressEmitter } from '@core/data/broker-options';
import { BrokerService } from '@core/data/broker.service';
import { CacheService } from '@core/data/offline/cache.service';
import { concernsAll } from '@core/data/offline/sync-failures';
import { ProceduresService } from '@core/data/procedures.service';
import { NetworkService } from '@core/services/network.service';
import { MissionCreatorService, type TodoAnswer, type TodoTask } from '@core/services/missions/creation/mission-creator.service';
import { OFFLINE_PREFIX } from '@core/data/offline-id';
import { MissionKeeper, isBookedOffline } from '@core/services/missions/mission-keeper';
import { MissiondatasService } from '@core/services/missions/missiondatas.service';
import { MissionsService } from '@core/services/missions/missions.service';
import { SessionService } from '@core/session/session.service';
import { generateUniqueId, newObjectId } from '@design-system/foundation/helpers/ids';
import { calculateScoring, hasScoring } from '@forms/rules/scoring';
import type { FormField } from '@models/form-field';
import type { Mission } from '@models/mission.model';
import type { MissionAnswer, MissionData } from '@models/mission-data.model';
import { getSlideFields } from '@design-system/foundation/helpers/conditions/field-value';
import type { MissionDescription } from '@models/mission-description.model';
import { firstValueFrom } from 'rxjs';

/** Answers on their way: kept on the device until the backend and all that follows have them. */
export interface Submission {
  /** The same over all tries; the backend takes it once. */
  _id: string;
  /** "review" hands an assigned mission to whoever assigned it, "part" is what somebody has done of a shared one. */
  kind: 'finish' | 'review' | 'request' | 'part';
  mission: Mission;
  answers: MissionData;
  /** The id that the mission has on this device. */
  keptId: string;
  todos: Mission[];
  /** Why the backend does not take it; it then waits for its user. */
  refusal?: string;
}

export interface Replayed {
  sent: (Pick<Submission, 'kind' | 'keptId'> & { mission: Mission })[];
  refused: { mission: Mission; error: unknown }[];
}

const LIST = 'missionservices';

/** Sends the answers to missions. With a network they go at once, without one they wait: it is the same way. */
@Injectable({ providedIn: 'root' })
export class MissionSubmissions {
  private readonly broker = inject(BrokerService);
  private readonly cache = inject(CacheService);
  private readonly creator = inject(MissionCreatorService);
  private readonly keeper = inject(MissionKeeper);
  private readonly missionDatas = inject(MissiondatasService);
  private readonly missions = inject(MissionsService);
  private readonly network = inject(NetworkService);
  private readonly procedures = inject(ProceduresService);
  private readonly session = inject(SessionService);
  private replay?: Promise<Replayed>;

  /** Resolves with the mission as the backend has it, or with status "pending" while it waits. */
  async submit(
    kind: Exclude<Submission['kind'], 'request'>,
    mission: Mission,
    answers: MissionData,
    progress?: ProgressEmitter,
  ): Promise<Mission> {
    const { description, ...record } = mission;
    const fields = getSlideFields<FormField>(description?.slides);
    this.missionDatas.updateDataFieldType(answers, fields);
    if (kind === 'finish' && hasScoring(description)) {
      const scored = { ...mission } as Parameters<typeof calculateScoring>[0];
      calculateScoring(scored, answers);
      Object.assign(record, { score: scored.score, extraScores: scored.extraScores, validated: scored.validated });
    }
    const former = (await this.waiting()).find(({ keptId }) => keptId === mission._id);
    const todos = kind === 'finish' ? this.todosOf(mission, answers, former?.todos) : [];
    const submission = { _id: former?._id ?? generateUniqueId(), kind, mission: record, answers, keptId: mission._id, todos };
    return this.start(submission, progress);
  }

  /** `keptId` is that of a draft which the request takes the place of. */
  async submitRequest(
    campaign: MissionDescription,
    answers: MissionData,
    keptId = OFFLINE_PREFIX + generateUniqueId(),
    progress?: ProgressEmitter,
  ): Promise<Mission> {
    this.missionDatas.updateDataFieldType(answers, getSlideFields<FormField>(campaign.slides));
    const former = (await this.waiting()).find((waiting) => waiting.keptId === keptId);
    const { description: _, ...mission } = this.creator.buildRequest(campaign, { ...answers }, former?.mission._id);
    return this.start({ _id: former?._id ?? generateUniqueId(), kind: 'request', mission, answers, keptId, todos: [] }, progress);
  }

  /** A request that its user goes on with later, on this device. */
  async keepRequestDraft(
    campaign: MissionDescription,
    answers: MissionData,
    _id = OFFLINE_PREFIX + generateUniqueId(),
  ): Promise<Mission> {
    const draft = { ...this.creator.buildRequest(campaign, { ...answers }), _id, status: 'draft', serviceData: { ...answers } };
    await this.keeper.addMissionDescriptionToCache(campaign);
    await this.keeper.addMissionServiceToCache(draft);
    return draft;
  }

  /** Keeps what has changed since the answers were opened; others may fill in the same mission. Answers all that is there by now. */
  async saveDraft(mission: Mission, answers: MissionData, opened: object | null, progress?: ProgressEmitter): Promise<MissionData> {
    const { _id: id, workflowState, description } = mission;
    this.missionDatas.updateDataFieldType(answers, getSlideFields<FormField>(description?.slides));
    await this.broker.uploadEntityFiles({ entity: answers, tags: [id], progressEmitter: progress });
    const missiondata = this.missionDatas.changedAnswers(answers, opened);
    await firstValueFrom(this.procedures.call('missionSaveRawData', { id, missiondata, workflowState }));
    progress?.emit(100);
    return (await firstValueFrom(this.missions.getData(id))) ?? answers;
  }

  private async start(submission: Submission, progress?: ProgressEmitter): Promise<Mission> {
    await this.keep(submission);
    if (this.network.isOffline()) return this.wait(submission);
    try {
      // It may be sending the same one.
      await this.replay?.catch(() => undefined);
      return await this.send(submission, progress);
    } catch (error) {
      if (concernsAll(error)) return this.wait(submission);
      throw error;
    }
  }

  waiting(): Promise<Submission[]> {
    return this.cache.getDatabaseCollection<Submission>(LIST);
  }

  /** One replay at a time. What is refused stays with its reason, and the others go on. */
  syncPending(progress?: ProgressEmitter): Promise<Replayed> {
    this.replay ??= this.sendWaiting(progress).finally(() => (this.replay = undefined));
    return this.replay;
  }

  private async sendWaiting(progress?: ProgressEmitter): Promise<Replayed> {
    const { userId } = this.session;
    const all = (await this.waiting()).filter(({ refusal }) => !refusal);
    const replayed: Replayed = { sent: [], refused: [] };
    for (const [done, submission] of all.entries()) {
      if (this.session.userId !== userId) break;
      const part = { emit: (percentage: number) => progress?.emit((done * 100 + percentage) / all.length) };
      try {
        const mission = await this.send(submission, part);
        replayed.sent.push({ kind: submission.kind, mission, keptId: submission.keptId });
      } catch (error) {
        if (concernsAll(error)) throw error;
        replayed.refused.push({ mission: submission.mission, error });
      }
      part.emit(100);
    }
    return replayed;
  }

  private async send(submission: Submission, progress?: ProgressEmitter): Promise<Mission> {
    progress?.emit(0);
    try {
      const saved = await this.deliver(submission);
      for (const todo of [...submission.todos]) {
        await this.creator.saveTodo(todo);
        submission.todos = submission.todos.filter((other) => other !== todo);
        await this.keep(submission);
      }
      await this.cache.removeFromDatabaseCollection(LIST, submission._id);
      for (const id of new Set([submission.keptId, saved._id])) await this.keeper.cleanupMissionCache({ ...saved, _id: id });
      progress?.emit(100);
      return saved;
    } catch (error) {
      if (!concernsAll(error)) await this.keep({ ...submission, refusal: reasonOf(error) });
      throw error;
    }
  }

  private async deliver(submission: Submission): Promise<Mission> {
    const { kind, answers, _id: submissionId } = submission;
    if (kind !== 'request' && isBookedOffline(submission.mission._id)) {
      const { _id } = await firstValueFrom(this.missions.bookFromOffline(submission.mission));
      submission.mission = { ...submission.mission, _id };
      await this.keep(submission);
    }
    const { _id: id, score, extraScores, validated } = submission.mission;
    // Each photo is noted when it has arrived, so that it does not go twice.
    for (const upload of await this.broker.uploadEntityFiles({ entity: answers, tags: [id], promisesOnly: true })) {
      await upload();
      await this.keep(submission);
    }
    const missiondata = { ...answers } as Record<string, unknown>;
    const params = { id, submissionId, missiondata };
    if (kind === 'request') {
      const mission = { ...submission.mission, serviceData: missiondata };
      await firstValueFrom(this.procedures.call('missionSaveServiceData', { mission: mission as never, missiondata, submissionId }));
      this.creator.announceRequest(mission);
      return mission;
    }
    const call = {
      finish: () => this.procedures.call('missionFinish', { ...params, score, extraScores, validated }),
      review: () => this.procedures.call('missionSaveData', params),
      part: () => this.procedures.call('missionSaveRawData', { ...params, isPartDone: true }),
    }[kind];
    return (await firstValueFrom(call())) as unknown as Mission;
  }

  /** Made now, with ids that their answers keep, and saved when the mission has arrived. */
  private todosOf(mission: Mission, answers: MissionData, unsent: readonly Mission[] = []): Mission[] {
    const isSaved = ({ _id }: TodoAnswer) => _id !== undefined && !unsent.some((todo) => todo._id === _id);
    const todos: Mission[] = [];
    const tasks: TodoTask[] = [];
    for (const [originalFieldName, answer] of Object.entries(answers) as [string, MissionAnswer | null][]) {
      if (!answer || typeof answer !== 'object') continue;
      const { fieldType, value } = answer;
      if ((fieldType as string) === 'todo' && value && !isSaved(value as TodoAnswer)) {
        const todo = this.creator.buildTodo(originalFieldName, { _id: newObjectId(), ...(value as TodoAnswer) }, mission);
        if (todo) (value as TodoAnswer)._id = todo._id;
        if (todo) todos.push(todo);
      }
      const own = ((fieldType as string) === 'task' ? value : answer.tasks) as TodoTask[] | undefined;
      if (Array.isArray(own)) tasks.push(...own.map((task) => ({ ...task, originalFieldName, fieldValue: value })));
    }
    return [...todos, ...this.creator.buildTodosFromTasks(tasks, mission)];
  }

  private async wait({ mission, keptId }: Submission): Promise<Mission> {
    const pending = { ...mission, _id: keptId, status: 'pending' };
    await this.keeper.savePending(pending);
    return pending;
  }

  private async keep(submission: Submission): Promise<void> {
    await this.cache.upsertInDatabaseCollection(LIST, submission);
  }
}

const reasonOf = (error: unknown): string => {
  const { error: body, message } = error as { error?: { error?: { name?: string } }; message?: string };
  return body?.error?.name ?? message ?? 'ERROR';
};
