/** Sends the answers to a mission: first its files, then the answers themselves, then the to-dos that follow from them. */
import { Injectable, inject } from '@angular/core';
import type { ProgressEmitter } from '@core/data/broker-options';
import { BrokerService } from '@core/data/broker.service';
import { localFilePaths, setValueAt, valueAt } from '@core/data/entity-files';
import { EntityUploads } from '@core/data/entity-uploads';
import { NoConnection } from '@core/data/failures';
import { CacheService } from '@core/data/offline/cache.service';
import { finalIdOf } from '@core/data/offline/unsent-work';
import { whileMoving } from '@core/data/broken-connection';
import { ProceduresService } from '@core/data/procedures.service';
import { LogService } from '@core/services/log.service';
import { ANSWERS_CHANGED, replacedBy } from '@core/services/missions/answer-changes';
import { MissionCreatorService } from '@core/services/missions/creation/mission-creator.service';
import { MissionKeeper, isBookedOffline, isCreatedOffline } from '@core/services/missions/mission-keeper';
import { MissiondatasService } from '@core/services/missions/missiondatas.service';
import { MissionsService } from '@core/services/missions/missions.service';
import { NetworkService } from '@core/services/network.service';
import { getSlideFields } from '@helpers/conditions/field-value';
import { sessionAt } from '@helpers/conditions/session-placeholders';
import { calculateScoring, hasScoring } from '@forms/rules/scoring';
import type { FormField } from '@models/form-field';
import type { Mission } from '@models/mission.model';
import type { MissionData } from '@models/mission-data.model';
import { type Observable, firstValueFrom } from 'rxjs';
import { todosOfAnswers } from './answer-todos';
import type { Submission } from './mission-submissions.service';
import { WAITING } from './waiting-count';
import { WorkflowSender, refused } from './workflow-sender';

@Injectable({ providedIn: 'root' })
export class SubmissionSender {
  private readonly broker = inject(BrokerService);
  private readonly cache = inject(CacheService);
  private readonly creator = inject(MissionCreatorService);
  private readonly keeper = inject(MissionKeeper);
  private readonly log = inject(LogService);
  private readonly missionDatas = inject(MissiondatasService);
  private readonly missions = inject(MissionsService);
  private readonly network = inject(NetworkService);
  private readonly procedures = inject(ProceduresService);
  private readonly uploads = inject(EntityUploads);
  private readonly workflow = inject(WorkflowSender);
  /** The files that are being uploaded, and all that wait behind them. */
  private uploading: Promise<unknown> = Promise.resolve();

  async keep(submission: Submission): Promise<void> {
    await this.cache.upsertInDatabaseCollection(WAITING, submission);
  }

  /** `signal` can end this until the answers themselves are being sent. */
  async send(submission: Submission, progress: ProgressEmitter | undefined, signal: AbortSignal): Promise<Mission> {
    progress?.emit(0);
    const mayHaveTodos = submission.isDelivered === true;
    const saved = mayHaveTodos ? submission.mission : await this.deliver(submission, progress, signal);
    await this.sendTodos(submission, saved, mayHaveTodos);
    progress?.emit(100);
    return saved;
  }

  /** Creates the to-dos. The mission has arrived already, so those that fail are created the next time. */
  async sendTodos(submission: Submission, { _id }: Mission, mayBeThere: boolean): Promise<void> {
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

  /**
   * Refuses to replace answers to these questions that were changed elsewhere since the form was opened here. `keptId` is the id that the
   * mission has on this device.
   */
  async checkChanges(
    keptId: string,
    id: string,
    answers: object,
    questions: readonly string[] = [],
    known?: object | null,
  ): Promise<void> {
    if (!questions.length || (await this.keeper.getOpenedAnswers(keptId)) === undefined) return;
    const stored = known === undefined ? await firstValueFrom(this.missions.getData(id)) : known;
    // Then they come from this device, and may be old.
    if (this.network.isOffline()) throw new NoConnection();
    const opened = (await this.keeper.getOpenedAnswers(keptId, stored)) ?? null;
    if (replacedBy(answers, stored, opened, questions).length) throw refused(ANSWERS_CHANGED);
    // The reply may get lost.
    await this.keeper.keepOpenedAnswers(keptId, opened, answers);
  }

  /** Calculates the score and creates the to-dos that follow from the answers. */
  conclude(submission: Omit<Submission, '_id'>, mission: Mission, answers: Partial<MissionData>): void {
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

  private async deliver(submission: Submission, progress: ProgressEmitter | undefined, signal: AbortSignal): Promise<Mission> {
    const { kind, answers, move, _id: submissionId, replaces, sentAt } = submission;
    if (kind !== 'request' && isBookedOffline(submission.mission._id)) {
      const missionId = finalIdOf(submission.mission._id);
      if (move && !isCreatedOffline(submission.mission._id)) await whileMoving(() => this.workflow.checkStep(missionId, move));
      const { _id } = await answerOf(this.missions.bookFromOffline(submission.mission));
      submission.mission = { ...submission.mission, _id };
      await this.keep(submission);
    }
    const { _id: id } = submission.mission;
    const places = new Map(localFilePaths(answers).map((path) => [valueAt(answers, path), path]));
    await this.sendFiles(submission, progress, signal);
    // To-dos show some of the same files.
    for (const path of localFilePaths(submission)) {
      const place = places.get(valueAt(submission, path));
      if (place) setValueAt(submission, path, valueAt(answers, place));
    }
    // Answers that have arrived already would differ from those that were stored before.
    const mayHaveArrived = submission.isTried ?? Boolean(replaces?.length);
    const check = async (stored?: object | null): Promise<void> => {
      if (!mayHaveArrived) await this.checkChanges(submission.keptId, id, answers, submission.questions, stored);
    };
    if (!move) await whileMoving(() => check());
    if (kind === 'finish' && submission.isShared && !submission.isTried) await this.concludeShared(submission);
    submission.isTried = true;
    await this.keep(submission);
    const { score, extraScores, validated } = submission.mission;
    const missiondata = { ...answers } as Record<string, unknown>;
    const sentAgo = sentAt && Date.now() - sentAt;
    const repeatable = { missiondata, submissionId, replaces, sentAgo };
    const params = { id, ...repeatable };
    if (move) {
      const made = { ...move, date: sentAt ? new Date(sentAt) : undefined };
      return whileMoving(() => this.workflow.send(submissionId, id, answers, made, check));
    }
    if (kind === 'request') {
      const { description, ...mission } = submission.mission;
      const request = mission.isService ? { ...mission, serviceData: missiondata } : mission;
      await answerOf(this.procedures.call('missionSaveServiceData', { mission: request, ...repeatable }));
      const begun = { ...request, ...(request.hasWorkflow && (await this.readPlace(request._id))) };
      // Lists show the request at once, and need its campaign for that.
      return { ...begun, description, _ect: new Date().toISOString() };
    }
    const call = {
      finish: () => this.procedures.call('missionFinish', { ...params, score, extraScores, validated }),
      review: () => this.procedures.call('missionSaveData', params),
      part: () => this.procedures.call('missionSaveRawData', { ...params, isPartDone: true }),
    }[kind as 'finish' | 'review' | 'part'];
    return { ...submission.mission, ...(await answerOf(call())) };
  }

  /** Where a process stands. The backend knows who comes next: managers may have changed since the user has signed in. */
  private readPlace(id: string): Promise<Partial<Mission> | null> {
    return this.workflow.read(id).then(
      ({ workflowState }) => ({ workflowState }),
      () => null,
    );
  }

  /** The files of one mission after those of another: all at once would take every connection, and arrive no sooner. */
  private async sendFiles(submission: Submission, progress: ProgressEmitter | undefined, signal: AbortSignal): Promise<void> {
    const { _id, answers: entity } = submission;
    const sent = { ...(await firstValueFrom(this.keeper.getSentFiles(_id))) };
    for (const [path, address] of Object.entries(sent)) setValueAt(entity, path, address);
    signal.throwIfAborted();
    if (!this.uploads._hasFiles(entity)) return;
    const left = new Promise<never>((_, reject) => signal.addEventListener('abort', () => reject(signal.reason as Error)));
    const turn = this.uploading.then(() => Promise.race([this.upload(submission, sent, progress, signal), left]));
    this.uploading = turn.catch(() => undefined);
    await Promise.race([turn, left]);
  }

  /** Each file is noted when it has arrived, so that it is not uploaded twice. The next one is uploaded meanwhile. */
  private async upload(
    { _id, answers: entity, mission }: Submission,
    sent: Record<string, unknown>,
    progressEmitter: ProgressEmitter | undefined,
    signal: AbortSignal,
  ): Promise<void> {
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
      signal.throwIfAborted();
      await whileMoving((continued) => {
        goOn = continued;
        return Promise.all([upload(), noting]);
      });
      signal.throwIfAborted();
      if (!paths[at]) continue;
      sent[paths[at]] = valueAt(entity, paths[at]);
      noting = this.keeper.noteSentFiles(_id, sent);
    }
    await noting;
  }
}

/** Fails when the answer does not come, so that the mission waits instead of its author. */
const answerOf = <T>(call: Observable<T>): Promise<T> => whileMoving(() => firstValueFrom(call));
