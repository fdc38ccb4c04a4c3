/** The page on which users fill in a mission, poll or request, and send it. */
import { CUSTOM_ELEMENTS_SCHEMA, Component, inject, output, EventEmitter } from '@angular/core';
import type { EntityBase } from '@contract/wire';
import { OFFLINE_PREFIX, isOfflineId } from '@core/data/offline-id';
import { ANSWERS_CHANGED } from '@core/services/missions/answer-changes';
import { StoredTextPipe } from '@core/services/stored-text.pipe';
import type { Position } from '@core/services/position';
import '@design-system/foundation/components/zux-loader';
import '@design-system/widgets/zux-header';
import '@design-system/widgets/zux-navbar';
import { generateUniqueId } from '@helpers/ids';
import { AppFormDynamicComponent } from '@forms/app/app-form-dynamic';
import type { WorkflowMove } from '@forms/chrome/workflow-footer';
import type { WorkflowActionType } from '@models/form-definition/workflow-place';
import type { Mission } from '@models/mission.model';
import type { MissionData } from '@models/mission-data.model';
import type { MissionDescription } from '@models/mission-description.model';
import '@design-system/foundation/components/zux-icon-button';
import { serverErrorOf } from '@shell/utils/outcome.flows';
import { END_OF, MissionOutcome } from '../mission-outcome';
import { MissionFormBase } from './mission-form.base';

/** Milliseconds for which sent answers wait for the position of the device, which it may never find in a store. */
const PATIENCE = 2000;
/** Errors that mean that nothing can be sent any more. */
const CLOSED = ['MISSIONDOESNOTEXIST', 'CANNOT_FINISH_FINISHED', 'CANNOT_SAVERAW_FINISHED_MISSION', 'POLLANSWERED'];
/**
 * Milliseconds between closing the form of a sent request and showing its success message. A
 * request that is still pending skips this pause.
 */
const AFTER_CLOSING = 300;

@Component({
  selector: 'mission-form-page',
  imports: [AppFormDynamicComponent, StoredTextPipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  templateUrl: './mission-form.page.html',
  styleUrl: './mission-form.page.css',
  host: { '[class.web]': 'isWeb' },
})
export class MissionFormPageComponent extends MissionFormBase {
  /**
   * Carries the completed answers and fires just before the form closes. A mission or poll left
   * pending closes without it, and so does a request.
   */
  readonly missionSubmitted = output<Partial<MissionData>>();
  readonly backClicked = output<true>();

  protected readonly isWeb = this.coreConfig.isWeb();
  private readonly outcome = inject(MissionOutcome);
  /**
   * Backs requestId and stays undefined until that getter is first read.
   */
  private ownRequestId?: string;

  /**
   * A draft needs a mission with an id from the server: without an id, or with an offline one,
   * this is false even when there are changes and a connection.
   */
  protected get canKeepDraft(): boolean {
    const isKnown = Boolean(this.mission?._id) && !isOfflineId(this.mission?._id);
    return this.isDirty() && !this.isOffline() && isKnown && !this.disableSync;
  }

  async onClose(result?: unknown): Promise<void> {
    if (this.isQuickview()) this.onCloseQuickview();
    await this.closeModal(result);
  }

  /**
   * The event goes out before onCancel has asked anything, so it reports the press and not that
   * the form has closed.
   */
  protected onMissionFormBackClicked(): void {
    this.backClicked.emit(true);
    void this.onCancel();
  }

  // Submitting

  onSave(move?: WorkflowMove): Promise<void> {
    // The confirmation runs inside once as well, so a second press while the dialog is open does
    // nothing.
    return this.once(async () => {
      const [header, message] = this.isSharingMode ? ['ZUVEXASAVE', 'SAVESHAREDMISSIONCONFIRM'] : ['SUBMIT', 'SAVECONFIRM'];
      // The search for the position starts before the question, so it can use the time in which
      // the user reads the dialog. Only onActualSaveMission waits for the result.
      const place = this.findPlace();
      // Both a refusal (false) and a dismissed dialog (null) stop here.
      if (!(await this.ask(header, message))) return;
      if (this.mode === 'service') await this.onActualSaveService();
      else if (this.hasWorkflow) await this.onActualSaveWorkflow('submit', move);
      else await this.onActualSaveMission(place);
    });
  }

  // Before these, the user has given a reason in a form, so he is not asked again.

  onWorkflowReject = (move?: WorkflowMove) => this.once(() => this.onActualSaveWorkflow('reject', move));
  onWorkflowReassign = (move?: WorkflowMove) => this.once(() => this.onActualSaveWorkflow('reassign', move));
  onWorkflowSendBack = (move?: WorkflowMove) => this.once(() => this.onActualSaveWorkflow('sendback', move));

  /** Ignores further presses while answers are being sent. */
  private async once(work: () => Promise<void>): Promise<void> {
    if (this.isSavingMission()) return;
    // Set before the first await, so two quick presses cannot both pass the check above. onCancel
    // reads the same flag, which keeps the form open during sending.
    this.isSavingMission.set(true);
    try {
      await work();
    } finally {
      // Also runs when the work throws. Otherwise the form could neither be sent again nor be
      // left.
      this.isSavingMission.set(false);
    }
  }

  /**
   * Sends one workflow move. Only what changedAnswers derives from the answers and the opened
   * state goes with it, while missionSubmitted later emits all completed answers.
   */
  private async onActualSaveWorkflow(type: WorkflowActionType, { comments, assignedUser }: WorkflowMove = {}): Promise<void> {
    const { mission, currentWorkflowStep: step } = this;
    if (!mission) return;
    const answers = await this.completed();
    await this.onUpdateCache();
    const changed = this.missionDatas.changedAnswers(answers, this.opened);
    // If the campaign has lost the step since, the mission ends with it.
    const at = mission.workflowState?.stepId ?? step?._id;
    // Names the part only where it says more than stepId. With the mission at step A and the form
    // at step B, stepId is A and partId is B. With both at A, partId is undefined unless A is a
    // substep.
    const partId = step && (step.type === 'substep' || at !== step._id) ? step._id : undefined;
    const move = { type, stepId: at, partId, comments, assignedUser: assignedUser as { _id: string } | null | undefined };
    const sent = await this.send('MISSIONSAVING', mission, (progress) =>
      this.submissions.submitMove(mission, changed, move, progress),
    );
    if (!sent) return;
    // A pending move has only been queued, so neither the success message nor the workflow event
    // follows.
    if (sent.status === 'pending') {
      this.outcome.announceWaiting(sent, 'MISSIONSAVINGOFFLINE');
    } else {
      await this.outcome.showMissionSavingSuccess(sent, 'MISSIONSAVEDSUCCESS');
      this.utils.workflowUpdated$.emit(asRecord(sent));
      // A move may merely take the mission to another step, so its end is announced only when the
      // returned status says so.
      if (sent.status === 'finished') this.outcome.announceEnd(sent, 'finished');
    }
    this.missionSubmitted.emit(answers);
    await this.onClose(sent);
  }

  private async onActualSaveMission(place: Promise<Position | null>): Promise<void> {
    const { mission } = this;
    if (!mission) return;
    const isPoll = mission.type === 'poll';
    const answers = await this.completed();
    if (!this.network.isOffline() && !isPoll) {
      // The timer starts after the user has confirmed and the answers are complete. If place is
      // still unsettled after 2000 ms, lastFound is read at that moment, not when the timer is
      // set. A null from place within that time wins the race too, and then no position is added.
      const late = new Promise<Position | null>((resolve) => setTimeout(() => resolve(this.geoloc.lastFound), PATIENCE));
      const position = await Promise.race([place, late]);
      // Longitude comes first: latitude 52 and longitude 5 give [5, 52]. The answers object itself
      // is changed, so the cached, sent and emitted answers share the position.
      if (position) Object.assign(answers, { _geolocSave: [position.longitude, position.latitude] });
    }
    await this.onUpdateCache();
    // Sharing takes precedence: even the owner of an assigned mission sends a part in that mode.
    // The kind also picks the ending that is announced below.
    const kind = this.isSharingMode
      ? 'part'
      : mission.isAssigned && mission.ownerRef === this.session.userId
        ? 'review'
        : 'finish';
    const about = isPoll ? 'POLLSAVING' : 'MISSIONSAVING';
    // Builds the key of the progress message, for example POLLSAVING, or MISSIONSAVINGSHARED in
    // sharing mode.
    const sent = await this.send(about + (this.isSharingMode ? 'SHARED' : ''), mission, (progress) =>
      this.submissions.submit(kind, mission, answers, this.opened, progress),
    );
    if (!sent) return;
    if (sent.status === 'pending') {
      this.outcome.announceWaiting(sent, `${about}OFFLINE`);
      return this.onClose(sent);
    }
    // Fields in the reply win, and those it lacks keep the value from the opened mission.
    const finished = { ...mission, ...sent } as Mission;
    if (!this.isSharingMode) {
      await this.outcome.showMissionSavingSuccess(finished, isPoll ? 'POLLSAVEDSUCCESS' : 'MISSIONSAVEDSUCCESS');
    }
    this.outcome.announceEnd(finished, END_OF[kind]);
    this.missionSubmitted.emit(answers);
    await this.onClose(finished);
  }

  /**
   * Sends a new request, or one opened again, in which case former is set.
   */
  private async onActualSaveService(): Promise<void> {
    const { mission: former, missionDescription } = this;
    if (!missionDescription) return;
    const answers = await this.completed();
    const request = await this.send('SERVICESAVING', former, (progress) =>
      this.submissions.submitRequest(missionDescription, answers, this.requestId, progress),
    );
    if (!request) return;
    // Reached only after send has succeeded, so a failed attempt leaves the unsent request in
    // place.
    await this.forgetUnsentRequest();
    await this.onClose(request);
    if (former) this.utils.serviceFinished$.emit(asRecord(former));
    this.utils.serviceCreated$.emit(asRecord(request));
    if (request.status === 'pending') return this.outcome.tell('SERVICESAVINGOFFLINE');
    await new Promise((resolve) => setTimeout(resolve, AFTER_CLOSING));
    // The description's own text replaces the standard message. An empty one falls back to the
    // standard too.
    const { successtext } = missionDescription as MissionDescription & { successtext?: string };
    await this.outcome.showMissionSavingSuccess(request, successtext || 'SERVICESAVEDSUCCESS');
  }

  /** Returns nothing if sending has failed. The answers then stay in the form, unless the mission cannot be sent any more. */
  private async send(
    message: string,
    mission: Mission | undefined,
    work: Parameters<typeof this.outcome.withProgress<Mission>>[1],
  ): Promise<Mission | undefined> {
    try {
      // Nothing holds back the answers that are now sent.
      await (this.heldBack ??= Promise.resolve());
      // Offline there is no progress to show, so the work gets an emitter that nobody listens to.
      const sent = await (this.network.isOffline() ? work(new EventEmitter()) : this.outcome.withProgress(message, work));
      // The next start of the client must not open this mission again, even if it ends while the user reads the message.
      this.session.selectedMission = this.session.selectedMissionPage = this.session.selectedMissionDescription = null;
      return sent;
    } catch (error) {
      this.log.error('A mission is not sent.', error);
      // Cleared so that the next attempt does not wait on the promise of this failed one.
      this.heldBack = undefined;
      // A conflict with changes made elsewhere is no plain failure: the changes are joined into
      // the form, and the user can send again.
      if (mission && isChangedElsewhere(error)) {
        if (await this.joinChanges(mission)) this.outcome.tell(ANSWERS_CHANGED);
        return undefined;
      }
      await this.outcome.showMissionSavingError(mission, error);
      await this.leaveWhenClosed(error);
      return undefined;
    }
  }

  // Drafts

  protected async onSaveRaw(): Promise<void> {
    if (this.canKeepDraft && (await this.ask('ZUVEXASAVE', 'SAVERAWMISSIONCONFIRM')) === true) await this.onActualSaveRaw();
  }

  /** Answers whether the draft was saved, and nothing when the form has closed, as the mission cannot be sent any more. */
  async onActualSaveRaw(): Promise<boolean | undefined> {
    // Also runs when the user leaves, through keepMission, which relies on the three results: true
    // and false let leaving go on, undefined stops it.
    const { mission } = this;
    if (!mission) return false;
    try {
      const answers = await this.completed();
      // What is typed from now on is not in the draft.
      this.form?.setDirty(false);
      const { stored, sent } = await this.outcome.withProgress('SAVING', (progress) =>
        this.submissions.saveDraft(mission, answers, this.opened, this.progress?.value, progress),
      );
      await this.takeStored(mission, stored, sent);
      this.isDirty.set(false);
      // Lists show the progress.
      if (mission.type === 'mission') this.utils.missionBooked$.emit(asRecord({ ...mission, progress: this.progress }));
      return true;
    } catch (error) {
      // Nothing was stored, so the form counts as changed again.
      this.form?.setDirty(true);
      // Once the foreign changes are joined, the whole save starts over with freshly completed
      // answers. If joining fails, the result is undefined.
      if (isChangedElsewhere(error)) return (await this.joinChanges(mission)) ? this.onActualSaveRaw() : undefined;
      await this.utils.showGenericError(error);
      return (await this.leaveWhenClosed(error)) ? undefined : false;
    }
  }

  // Leaving

  async onCancel(): Promise<void> {
    if (this.isSavingMission()) return;
    // Without a form or unsaved changes there is nothing to ask, so it closes at once.
    if (!this.form || !(await this.isUnsaved())) {
      if (this.mode === 'service') await this.forgetUnsentRequest();
      return this.onClose();
    }
    const mayLeave = await (this.mode === 'service' ? this.keepRequest() : this.keepMission());
    if (mayLeave) await this.onClose();
  }

  /** The system's way back asks the user, too. */
  beforeDismiss(): Promise<void> {
    return this.onCancel();
  }

  private async keepRequest(): Promise<boolean> {
    // Yes keeps the request as a draft, no drops its changes, and null keeps the user in the form.
    const isKept = await this.ask('REQUEST', 'SAVESERVICELOCALLYCONFIRM');
    if (isKept === null) return false;
    if (isKept && this.missionDescription) {
      const draft = await this.submissions.keepRequestDraft(this.missionDescription, await this.completed(), this.requestId);
      if (this.progress) await this.keeper.addMissionProgressToCache(draft, this.progress);
      this.utils.serviceCreated$.emit(asRecord(draft));
    } else await this.submissions.dropChanges({ _id: this.requestId, status: this.mission?.status });
    await this.forgetUnsentRequest();
    return true;
  }

  private async keepMission(): Promise<boolean> {
    const { mission } = this;
    const user = this.session.user;
    const isOnline = !this.network.isOffline() && Boolean(mission?._id) && !isOfflineId(mission?._id);
    // Three states matter: true and false are earlier choices, anything else means that the user
    // has not chosen yet.
    let choice = user?.['useAutosave'] as boolean | undefined;
    const isAsked = isOnline && choice !== true && choice !== false && !mission?.sharedWith?.length;
    if (isAsked) {
      const answer = await this.ask('MISSIONAUTOSAVE', 'MISSIONAUTOSAVEDESCRIPTION');
      if (answer === null) return false;
      choice = answer;
      this.rememberAutosave(answer);
    }
    // A shared mission keeps its draft whatever the user chose: with useAutosave false and one
    // entry in sharedWith, this is still true when online.
    const keepsDraft = isOnline && Boolean(choice || mission?.sharedWith?.length);
    const isStored = keepsDraft && (await this.onActualSaveRaw());
    if (isStored === undefined) return false;
    // A draft can be refused for good, as when the mission is no longer his: then he may leave all the same.
    if (!isStored && (keepsDraft || !isAsked)) {
      // A poll gives CANCELPOLLFORM. If that has no translation, CANCELMISSIONFORM is used, and
      // the message key is the header plus CONFIRM. Someone who has just declined autosave does
      // not get this second question.
      const kind = `CANCEL${(mission?.type ?? this.mode).toUpperCase()}FORM`;
      const header = this.translate.hasKey(kind) ? kind : 'CANCELMISSIONFORM';
      if (!(await this.ask(header, `${header}CONFIRM`))) return false;
    }
    await this.completed();
    await this.onUpdateCache();
    return true;
  }

  private rememberAutosave(useAutosave: boolean): void {
    const { user } = this.session;
    if (!user) return;
    const failed = (error: unknown): void => this.log.error('The choice is not kept.', error);
    // Not awaited, so leaving does not depend on it, and a failure is only logged.
    this.authentication.updateProfile({ ...user, useAutosave }, false, ['_id', 'useAutosave']).subscribe({ error: failed });
  }

  private async leaveWhenClosed(error: unknown): Promise<boolean> {
    const { mission } = this;
    // An error without a name becomes an empty string, which is not in the list, so the form stays
    // open.
    if (!mission || !CLOSED.includes(serverErrorOf(error).name ?? '')) return false;
    await this.submissions.leave(mission);
    await this.keeper.cleanupMissionCache(mission);
    this.outcome.announceEnd(mission, 'gone');
    await this.onClose(mission);
    return true;
  }

  protected async onOpenPreview(): Promise<void> {
    await this.onUpdateCache();
    const { mission } = this;
    const isAudit = (mission?.description as { audit?: boolean } | undefined)?.audit;
    // For an audit the data key is left out altogether, since spreading false adds nothing.
    await this.utils.showMissionResult({ mission, isPreview: true, ...(!isAudit && { data: this.data }) });
  }

  /** Opens the mission from which an earlier answer comes. */
  protected onShowHistory(missionId: string): void {
    void this.utils.showMissionDetailById(missionId);
  }

  /** The id of a request on this device. It stays the same if the request is sent again. */
  private get requestId(): string {
    // The first read decides: the mission's id if there is one, else a new offline id. A mission
    // set later does not change it.
    return (this.ownRequestId ??= this.mission?._id ?? OFFLINE_PREFIX + generateUniqueId());
  }

  /**
   * Resolves to null when the user gives no answer, which callers treat differently from false
   * when he is leaving.
   */
  private ask(header: string, message: string): Promise<boolean | null> {
    return this.dialog.confirm({ header: this.translate.get(header), message: this.translate.get(message) });
  }
}

const isChangedElsewhere = (error: unknown): boolean => serverErrorOf(error).name === ANSWERS_CHANGED;
const asRecord = (mission: Mission): EntityBase => mission as EntityBase;
