/** The answers of a mission, for the user who has done it and for those who judge it. Also used for printed reports. */
import { NgTemplateOutlet } from '@angular/common';
import { CUSTOM_ELEMENTS_SCHEMA, Component, Input, computed, inject, signal } from '@angular/core';
import { mayPass } from '@core/data/failures';
import { isOfflineId } from '@core/data/offline-id';
import { plainAnswers, typedTodos } from '@core/services/missions/card-answers';
import { MissionCreatorService } from '@core/services/missions/creation/mission-creator.service';
import { MissionKeeper } from '@core/services/missions/mission-keeper';
import { MissiondatasService } from '@core/services/missions/missiondatas.service';
import { MissionsService } from '@core/services/missions/missions.service';
import { StoredTextPipe } from '@core/services/stored-text.pipe';
import { TranslatePipe } from '@core/services/translate.pipe';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-loader';
import { type ButtonConfig, menuEntry } from '@helpers/actions';
import { deepCopy } from '@helpers/objects';
import '@design-system/widgets/zux-img';
import '@design-system/widgets/zux-ion-content';
import { AppFormDynamicComponent } from '@forms/app/app-form-dynamic';
import { type PhotoNote, withPhotoNotes } from '@forms/rules/photo-notes';
import type { FormData, FormPage, FormQuestion, FormType } from '@forms/engine/form-options';
import { sessionAt } from '@helpers/conditions/session-placeholders';
import { calculateScoring, hasScoring } from '@forms/rules/scoring';
import type { WorkflowStep } from '@models/form-definition/definition';
import { readingStep } from '@models/form-definition/workflow-place';
import type { Mission, MissionType } from '@models/mission.model';
import type { MissionData } from '@models/mission-data.model';
import type { Photo } from '@models/photo.model';
import { CommentedFrameComponent } from '@shell/comments/commented-frame.component';
import { UtilsService } from '@shell/utils/utils.service';
import { firstValueFrom } from 'rxjs';
import '../elements/zux-mission-results';
import type { ScoreEntry } from '../elements/zux-mission-score';
import { slidesAsAnswered } from '../answered-form';
import { MissionOutcome } from '../mission-outcome';
import { scoreEntriesOf, scoresOf, withCharts, withValues } from '../mission-scores';
import { MissionSubmissions } from '../submission/mission-submissions.service';
import { MissionPage } from './mission.base';
import { peopleActions } from './people-actions';
import { auditGroupsOf, hasTodos, shownPages, summaryOf, withTheirTags, withTodos } from './results-answers';
import type { SlidesRecord } from '@shell/media/slides.flows';

/**
 * Missions with these statuses have their answers read from the backend, others mostly from the
 * device; see readAnswers.
 */
const WITH_ANSWERS = ['finished', 'archived'];
/**
 * Milliseconds between the end of loading and the flag for printing, because the loaded content
 * still has to be rendered.
 */
const PRINTED_AFTER = 500;
/**
 * Types that are not listed, and missions without a type, get the heading 'MISSION'.
 */
const HEADINGS: Partial<Record<MissionType, string>> = { visit: 'VISIT', kanban: 'CARDOFBOARD' };

/** In the order in which they are shown. */
const GROUPS = [
  ['task', 'TASKS'],
  ['unsatisfactory', 'UNSATISFACTORY'],
  ['satisfactory', 'SATISFACTORY'],
  ['nonapplicable', 'NONAPPLICABLE'],
] as const;

@Component({
  selector: 'mission-results-page',
  imports: [AppFormDynamicComponent, CommentedFrameComponent, NgTemplateOutlet, StoredTextPipe, TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  templateUrl: './mission-results.page.html',
  styleUrls: ['./mission.base.css', './mission-results.page.css'],
  host: { '[class.web]': 'isWeb', '[class.flowing]': '!scrollable', '[class.paper]': 'isPdf' },
})
export class MissionResultsPageComponent extends MissionPage {
  /**
   * Writes a signal, so that everything computed from the mission follows. Loading later replaces
   * this value with the complete record.
   */
  @Input() set mission(mission: Mission | undefined) {
    this.shown.set(mission);
  }
  /** Answers to show instead of the stored ones. */
  @Input() data?: FormData | null;
  /** Answers whose mission has to be loaded. */
  @Input() missionData?: MissionData | null;
  /** Whether the mission is still being filled in. */
  @Input() isPreview = false;
  @Input() isPdf = false;
  @Input() hiddenFieldTypes: string[] = [];
  /** False in print, and inside a page that scrolls itself. */
  @Input() scrollable = true;
  @Input() hideHeader = false;
  @Input() hideHeaderSummary = false;
  @Input() hasIcon?: boolean;
  @Input() hideComments?: boolean;

  protected readonly answers = signal<FormData>({});
  protected readonly slides = signal<FormPage[]>([]);
  protected readonly charts = signal<ScoreEntry[]>([]);
  protected readonly networkScore = signal<number | undefined>(undefined);
  protected readonly todos = signal<Mission[]>([]);
  /**
   * Set when loading has ended, even if it failed. Until then the menu of further actions stays
   * empty.
   */
  protected readonly isInit = signal(false);
  /** The answers are there. Nobody judges or submits a mission whose answers could not be read: it would look empty. */
  private readonly isRead = signal(false);

  private readonly missions = inject(MissionsService);
  private readonly creator = inject(MissionCreatorService);
  private readonly missionDatas = inject(MissiondatasService);
  private readonly submissions = inject(MissionSubmissions);
  private readonly outcome = inject(MissionOutcome);
  private readonly keeper = inject(MissionKeeper);

  /**
   * The answers of a card are flattened by plainAnswers before they are shown, so the path to one
   * has no '.value'.
   */
  protected readonly suffix = computed(() => (this.shown()?.type === 'kanban' ? '' : '.value'));
  protected readonly heading = computed(() => HEADINGS[this.shown()?.type ?? 'mission'] ?? 'MISSION');
  /** The board of a card. */
  protected readonly boardId = computed(() => (this.shown()?.type === 'kanban' ? this.shown()?.descriptionRef : undefined));
  protected readonly formType = computed(() => (this.isProcess ? (this.shown()?.type as FormType) : 'mission'));
  /** Finished missions are shown completely, even if their store has got other tags since: so conditions do not ask about a store. */
  protected readonly formSession = computed(() => {
    // A preview of a 'booked' mission is checked against its location; the same mission once
    // 'finished', or outside a preview, gets null.
    const mission = this.shown();
    return sessionAt(this.isPreview && mission?.status !== 'finished' ? mission?.location : null);
  });
  protected readonly fields = computed(() => this.slides().flatMap(({ items }) => items));
  protected readonly summary = computed(() => summaryOf(this.fields(), this.answers()));
  protected readonly hasAudit = computed(() => Boolean((this.shown()?.description as { audit?: boolean } | undefined)?.audit));
  /**
   * Without an audit no fields are passed on, which leaves the groups and their counts empty. A
   * finished mission counts as sent even in a preview.
   */
  private readonly audit = computed(() => {
    const isSent = !this.isPreview || this.shown()?.status === 'finished';
    return auditGroupsOf(this.hasAudit() ? this.fields() : [], this.answers(), isSent);
  });
  /**
   * Follows the order of GROUPS and drops groups without fields, so no heading stands over
   * nothing.
   */
  protected readonly groups = computed(() =>
    GROUPS.map(([name, title]) => ({ title, fields: this.audit()[name] as FormQuestion[] })).filter(
      ({ fields }) => fields.length,
    ),
  );
  /**
   * Unlike the groups, the counts keep their zeros.
   */
  protected readonly counts = computed(() => {
    const { task, unsatisfactory, satisfactory, nonapplicable } = this.audit();
    return { task: task.length, bad: unsatisfactory.length, good: satisfactory.length, none: nonapplicable.length };
  });
  /**
   * A running workflow state comes first, and is read for the current actor. Otherwise the last
   * entry of the history names the step; with neither, or with an id that the definition does not
   * contain, there is no step.
   */
  protected readonly currentWorkflowStep = computed(() => {
    const mission = this.shown();
    const steps = mission?.description?.workflow?.steps;
    if (mission?.workflowState?.['stepId']) return readingStep(mission, steps, this.creator.workflowActor(mission));
    const stepId = mission?.workflowHistory?.at(-1)?.['stepId'];
    return stepId ? steps?.find(({ _id }: WorkflowStep) => _id === stepId) : undefined;
  });
  /**
   * Photos are added at the end only if the definition asks for it, so a missing setting means no
   * appendix.
   */
  protected readonly appendix = computed(() => {
    const isWanted = (this.shown()?.description as { pdfShowMissionPhotosInAppendix?: boolean } | undefined)
      ?.pdfShowMissionPhotosInAppendix;
    return this.isPdf && isWanted ? this.missionDatas.extractPhotos(this.fields(), this.answers()) : [];
  });
  /**
   * The opposite default to the appendix: a missing setting prints the instructions, and only an
   * explicit false hides them.
   */
  protected readonly hasInstructions = computed(
    () =>
      this.isPdf &&
      (this.shown()?.description as { pdfShowMissionFieldInstructions?: boolean } | undefined)
        ?.pdfShowMissionFieldInstructions !== false,
  );

  private readonly canJudge = computed(() => {
    const mission = this.shown();
    return Boolean(mission && this.isRead() && !this.isPreview && !this.isPdf && this.missions.isToValidate(mission));
  });
  /**
   * The verdict has three states: true, false, and absent while nobody has decided. A rejected
   * mission is therefore judged too, which a plain truth test would miss.
   */
  private readonly isJudged = computed(() => typeof this.shown()?.validated === 'boolean');
  /**
   * The first verdict is asked for on the page itself. Once there is one, getMoreActions offers to
   * change it instead.
   */
  protected readonly asksForVerdict = computed(() => this.canJudge() && !this.isJudged());
  protected readonly asksForReview = computed(() => {
    const mission = this.shown();
    return Boolean(mission && this.isRead() && !this.isPdf && this.missions.isToReview(mission));
  });
  readonly moreActions = computed(() => this.getMoreActions());
  protected readonly extraActions = peopleActions(this.injector);

  /**
   * Cards count as processes even without a workflow. This decides the form type and where
   * readAnswers looks.
   */
  private get isProcess(): boolean {
    const { hasWorkflow, type } = this.shown() ?? {};
    return Boolean(hasWorkflow) || type === 'kanban';
  }

  /**
   * Notes on photos are for admins, managers and the owner, and not for a mission that can still
   * be previewed.
   */
  private get canAnnotate(): boolean {
    const mission = this.shown();
    if (!mission || this.missions.isPreviewable(mission)) return false;
    return this.authentication.hasRoles(['admin', 'manager']) || mission.ownerRef === this.session.userId;
  }

  override ngOnInit(): void {
    super.ngOnInit();
    // Photos can be annotated in views outside this page. Changes that belong to another mission
    // are ignored.
    this.addSubscription(this.utils.photoUpdated$, (photo) => {
      if (photo['missionRef'] === this.shown()?._id)
        this.answers.update((answers) => withPhotoNotes(answers, photo as PhotoNote));
    });
    const isEmbedded = this.isPdf || this.hideHeader || !this.scrollable;
    // Embedded pages leave comments out, as do missions with an offline id. The id may come from
    // missionData, since the mission itself is not loaded yet.
    this.initComments(!isEmbedded && !this.hideComments && !isOfflineId(this.commentedRecord().id));
    // load handles its own errors, so this step also runs after a failure. The timeout lets the
    // loaded page render before comments open over it.
    void this.load().then(() => setTimeout(() => this.openWantedComments()));
  }

  override commentedRecord() {
    return { type: 'missions', id: this.shown()?._id ?? this.missionData?.missionRef };
  }

  // What the user can do

  protected async judge(verdict: 'validateMission' | 'rejectMission'): Promise<void> {
    const mission = this.shown();
    // A second tap while the first is still at work is ignored.
    if (!mission || this.isLoading()) return;
    await this.busy(async () => {
      // The page stays open if no verdict was stored. The copy is needed because a signal ignores
      // being set to the same object, and the buttons would not be worked out again.
      if (await this.utils[verdict](mission)) await this.close();
      // A colleague may have judged it meanwhile.
      else this.shown.set({ ...mission });
    });
  }

  /** Sends answers of a colleague that the user has checked. */
  protected async onSubmit(): Promise<void> {
    const mission = this.shown();
    if (!mission || this.isLoading()) return;
    const isPoll = mission.type === 'poll';
    const about = isPoll ? 'POLLSAVING' : 'MISSIONSAVING';
    this.setLoading(true);
    try {
      const finished = await this.outcome.withProgress(about, (progress) =>
        this.submissions.submit('finish', mission, this.answers(), undefined, progress),
      );
      // A pending mission has not arrived yet: the user is told that it waits, and the page closes
      // without a message of success. For a poll the text key is 'POLLSAVINGOFFLINE'.
      if (finished.status === 'pending') {
        this.outcome.announceWaiting(finished, `${about}OFFLINE`);
        return await this.close();
      }
      this.outcome.announceEnd(finished, 'finished');
      // Closed before the message, so that the success is shown over what lies behind this page.
      await this.close();
      await this.outcome.showMissionSavingSuccess(mission, isPoll ? 'POLLSAVEDSUCCESS' : 'MISSIONSAVEDSUCCESS');
    } catch (error) {
      // The answers are a colleague's: refused ones have nothing of one's own that could be corrected here.
      if (!mayPass(error)) {
        // Happens only for failures that will not pass. After one that may pass, the submission
        // and the cached answers are left as they are.
        await this.submissions.forget(mission);
        await this.keeper.cleanupMissionCache(mission);
      }
      await this.outcome.showMissionSavingError(mission, error);
    } finally {
      // Also reached by the early return for a pending mission, so the page does not stay locked.
      this.setLoading(false);
    }
  }

  protected async onGalleryOpened({ name, multiIndex = 0 }: { name: string; multiIndex?: number }): Promise<void> {
    const { owner: user, finishedDate: date, description: missiondescription, location, address, _id } = this.shown() ?? {};
    const rows = await this.readPhotoRows(_id);
    const answered = this.missionDatas.extractPhotos(this.fields(), this.answers());
    // The photo is spread last, so what it says about itself wins over the values taken from the
    // mission.
    const photos = withTheirTags(answered, rows).map((photo) => ({
      missionRef: _id,
      missiondescription,
      user,
      date,
      location: location ?? { title: address },
      ...photo,
    }));
    // A missing multiIndex counts as 0 on both sides, and Number lets a stored '1' match 1.
    const index = photos.findIndex((photo) => photo.name === name && Number(photo.multiIndex ?? 0) === multiIndex);
    // The entries share the mission's location and description, so the viewer gets a copy and
    // cannot change what this page shows.
    const items = deepCopy(photos);
    const { canAnnotate } = this;
    // A photo that is not found has the index -1, which becomes 0: the gallery then opens at its
    // first photo.
    await this.utils.showSlidesMedia({ items: items as SlidesRecord[], index: Math.max(0, index), canAnnotate, canFlag: false });
  }

  // What the page shows

  /** Parts that cannot be loaded are left out, so that there is always something to show or print. */
  private async load(): Promise<void> {
    this.setLoading(true);
    const failed = (error: unknown) => {
      // Somebody who opens his step of a process without a network can do it, with or without the earlier ones.
      const isLeftOut = this.isPdf || (this.hideHeaderSummary && this.network.isOffline());
      // A report is printed without anyone there to read a message, so the failure goes to the
      // log.
      if (isLeftOut) this.log.error('A report lacks some of its parts.', error);
      else void this.utils.showGenericError(error);
    };
    try {
      await this.loadAnswers();
      // Has to follow loadAnswers, which replaces the shown mission by one with its description
      // and, where needed, a fresh score.
      this.loadScores();
    } catch (error) {
      failed(error);
    } finally {
      this.setLoading(false);
      // Set after failures too, since the page and the printing flag below must not wait for
      // something that will not come.
      this.isInit.set(true);
      if (this.isPdf) setTimeout(() => Object.assign(window, { isPdfReady: true }), PRINTED_AFTER);
    }
  }

  private async loadAnswers(): Promise<void> {
    const missionRef = this.missionData?.missionRef;
    // A reference in missionData wins over the mission input. With neither there is nothing to
    // read, and the page ends up empty but loaded.
    const given = missionRef ? await firstValueFrom(this.broker.getById<Mission>('missions', missionRef, ['*'])) : this.shown();
    if (!given) return;
    // The copy keeps additions at the top level out of the object that the caller passed in.
    const mission = await firstValueFrom(this.missions.getWithSlides({ ...given }));
    this.shown.set({ ...mission });
    // Scores answers handed in by the form that is being previewed. Those kept on the device are
    // scored in readAnswers, and a finished mission keeps the score it came with.
    if (this.isPreview && this.data && mission.status !== 'finished') this.score(mission, this.data);
    // Answers given as input come first, then missionData; storage is read only without either.
    const found = this.data ?? this.missionData ?? (await this.readAnswers(mission));
    const answers = (found ?? {}) as FormData;
    const { isPdf, hiddenFieldTypes } = this;
    const isManager = this.authentication.hasRoles(['admin', 'manager']);
    const canAnnotate = !isPdf && isManager;
    const slides = mission.description?.slides ?? [];
    // Print, managers and the owner get the whole form; slidesAsAnswered is told when somebody
    // else is looking.
    const isWhole = isPdf || isManager || mission.ownerRef === this.session.userId;
    const answered = this.isPreview ? slides : slidesAsAnswered(slides, answers, isWhole);
    // Must be set before showAnswers, which looks up the fields of a card's to-dos in these
    // slides.
    this.slides.set(shownPages(answered as FormPage[], { isPdf, hiddenFieldTypes, canAnnotate }));
    await this.showAnswers(mission, answers);
  }

  private async showAnswers({ _id, type }: Mission, given: FormData): Promise<void> {
    const isCard = type === 'kanban';
    const answers = isCard ? plainAnswers(given) : given;
    this.answers.set(answers);
    // Set before the to-dos are fetched: if that request fails, the answers are still there and
    // can be judged or submitted.
    this.isRead.set(true);
    // A card's flattened answers no longer tell which of them are to-dos, so the types are
    // restored from the fields.
    const withTasks = isCard ? typedTodos(answers, this.fields()) : answers;
    // Without to-dos or a network, the answers set above stay as they are.
    if (!hasTodos(withTasks) || this.network.isOffline()) return;
    const todos = await this.missions.getTodos(_id);
    this.todos.set(todos);
    const current = withTodos(withTasks, todos);
    // For a card, the refreshed to-dos are flattened again and laid over its plain answers, which
    // fits the empty suffix.
    this.answers.set(isCard ? { ...answers, ...plainAnswers(current) } : current);
  }

  private async readAnswers(mission: Mission): Promise<unknown> {
    const { _id, status = '', type, serviceData, needsRebooking } = mission;
    // A colleague has answered what the user reviews.
    if (type === 'service' && status !== 'finished' && serviceData && !needsRebooking) return serviceData;
    // A mission to be booked again was answered before, so its answers count as sent whatever its
    // status is.
    const isSent = WITH_ANSWERS.includes(status) || needsRebooking;
    const readKept = () => firstValueFrom(this.keeper.getMissionDataFromCache(_id));
    // A 'finished' mission or any process is read from the backend, a 'booked' visit without a
    // workflow from the device. An offline id leads to the device in each case.
    if ((isSent || this.isProcess) && !isOfflineId(_id)) {
      // Without a network, the device has the answers of earlier steps if the process was begun or kept there.
      const kept = !isSent && this.network.isOffline() && (await readKept());
      // If the device has nothing, the backend is asked even without a network, and a failure then
      // reaches the handler in load.
      return kept || firstValueFrom(this.missions.getData(_id));
    }
    const answers = await readKept();
    // Answers kept here have no score from the backend yet.
    if (answers) this.score(mission, answers);
    return answers;
  }

  /** Calculates the score of answers that were not sent yet. */
  private score(mission: Mission, answers: object): void {
    if (!hasScoring(mission.description)) return;
    // calculateScoring writes its result into the mission it gets. The copy leaves the caller's
    // object alone and gives the signal a new one to notice.
    const scored = { ...mission };
    calculateScoring(scored as Parameters<typeof calculateScoring>[0], answers, sessionAt(mission.location));
    this.shown.set(scored);
  }

  private loadScores(): void {
    const mission = this.shown();
    if (!mission) return;
    // Without a scoring definition, the scores are taken from the mission itself.
    if (!hasScoring(mission.description)) return this.charts.set(scoresOf(mission));
    const scores = withValues(scoreEntriesOf(mission.description?.scoring, this.missions.isPreviewable(mission)), mission);
    // Charts and the average of the network need further requests, which are left out in print and
    // without a network.
    const isAlone = this.network.isOffline() || this.isPdf;
    this.charts.set(isAlone ? scores : withCharts(scores, mission));
    if (isAlone) return;
    // Not awaited, so the page appears without it. A failure is logged and the average just stays
    // undefined.
    this.missions.getNetworkAverageScore(mission).subscribe({
      next: (score) => this.networkScore.set(score),
      error: (error: unknown) => this.log.error('The score of the other stores is not known.', error),
    });
  }

  /** The tags and marks of photos are stored in records of their own. */
  private async readPhotoRows(missionRef?: string): Promise<Photo[]> {
    if (!missionRef || this.network.isOffline()) return [];
    const filters = [[{ field: 'missionRef', operator: { _id: 'eq' }, value: missionRef }]];
    const rows = this.broker.getAll<Photo>({
      collectionName: 'photos',
      filters,
      fields: ['_id', 'name', 'multiIndex', 'tags', 'flagged'],
      limit: -1,
      noCount: true,
    });
    // Photos can be shown without their tags, so a failed request must not keep the gallery
    // closed.
    return firstValueFrom(rows).catch(() => []);
  }

  private getMoreActions(): ButtonConfig[] {
    const mission = this.shown();
    if (!mission || !this.isInit() || this.isPreview || isOfflineId(mission._id)) return [];
    // Gives a list of one entry or none, so that the spreads below leave hidden actions out.
    const action = (isVisible: boolean, text: string, icon: string, handler: () => unknown): ButtonConfig[] =>
      isVisible ? [menuEntry(text, icon, handler)] : [];
    const isFinished = mission.status === 'finished';
    const isOnline = !this.network.isOffline();
    // Offers the opposite of the present verdict: a mission with validated true gets REJECT, one
    // with false gets VALIDATE.
    const canChange = this.canJudge() && this.isJudged();
    const canCorrect = this.isRead() && !this.isPdf && this.missions.isCorrectable(mission);
    const canMail = Boolean(this.utils.getPermissions().canShareByEmail);
    // To-dos are listed only where a component to show them in is registered.
    const todos = UtilsService.getComponent('MissionTodoPageComponent') ? this.todos() : [];
    return [
      ...action(canChange && mission.validated !== true, 'VALIDATE', 'check', () => this.judge('validateMission')),
      ...action(canChange && mission.validated !== false, 'REJECT', 'cross', () => this.judge('rejectMission')),
      ...todos.flatMap((todo) => action(true, todo.title ?? '', 'todos', () => this.utils.showMissionResult({ mission: todo }))),
      ...action(canCorrect && isOnline, 'EDITANSWERS', 'pen', () => this.editAnswers()),
      ...action(isFinished && isOnline, 'LINKTOREAD', 'link', () => this.utils.showMissionLink(mission)),
      ...action(isFinished && isOnline && canMail, 'SENDBYMAIL', 'mail', () => this.utils.sendMissionEmail(mission)),
      ...action(isFinished && isOnline, 'PRINTPDF', 'print', () => this.utils.sendMissionPDF(mission)),
    ];
  }

  private async editAnswers(): Promise<void> {
    const mission = this.shown();
    const description = mission?.description;
    if (!description) return;
    // Taken before the dialog opens, so the editor starts from the answers on the page.
    const answers = this.answers();
    await this.busy(async () => {
      const saved = await this.utils.editMissionData(mission, answers, description, description.slides ?? []);
      // Nothing saved means that nothing on the page has to change.
      if (!saved) return;
      // Comes first because loadScores reads the shown mission. A copy is needed, as setting the
      // same object would go unnoticed.
      this.shown.set({ ...mission });
      this.loadScores();
      await this.showAnswers(mission, { ...saved });
    });
  }
}
