/** Plays a lesson, from its first page to its result. */
import {
  CUSTOM_ELEMENTS_SCHEMA,
  Component,
  EventEmitter,
  type OnInit,
  computed,
  inject,
  input,
  signal,
  viewChild,
} from '@angular/core';
import type { AttemptOutcome, ScormInteraction, ScormRegistration } from '@contract/learning.procedures';
import { OFFLINE_PREFIX } from '@core/data/offline-id';
import type { CourseLessonEntry } from '@core/services/learning/lesson-entries';
import { type BattleUsersWithStats, BattlesService } from '@core/services/learning/battles.service';
import { LessonsService } from '@core/services/learning/lessons.service';
import { ScormCloudService } from '@core/services/learning/scorm-cloud.service';
import { StoredTextPipe } from '@core/services/stored-text.pipe';
import { getSlideFields } from '@helpers/conditions/field-value';
import { answersNeeded, expectedOf, isQuestion, questionsOf } from '@helpers/conditions/quiz-answers';
import { generateUniqueId } from '@helpers/ids';
import { hasTimer, isBattleLesson, isConfidenceLesson, isQuizLesson, isTimedLesson } from '@helpers/lessons';
import { deepCopy } from '@helpers/objects';
import '@design-system/battles/zux-battle-count-down';
import '@design-system/learning/zux-count-down';
import '@design-system/widgets/zux-header';
import '@design-system/widgets/zux-navbar';
import { AppFormDynamicComponent } from '@forms/app/app-form-dynamic';
import type { FormData, FormPage, FormQuestion, SlideAnsweredEvent } from '@forms/engine/form-options';
import type { LessonResult } from '@forms/learning/zux-lesson-question-result';
import { countCorrectAnswers } from '@forms/rules/lesson-outcome';
import { type ConfidenceLevel, answerIsValid, confidenceQuestionPoints, updateDataFieldType } from '@forms/rules/marking';
import { translateStoredText } from '@helpers/text';
import type { BattleListEntry } from '@models/battle.model';
import '@design-system/foundation/components/zux-icon-button';
import type { WorkPlace } from '@shell/pages/kept-work';
import { askBeforeUnload } from '@shell/pages/unsaved-work';
import { firstValueFrom } from 'rxjs';
import type { BegunLesson } from '../learning-utils.service';
import { LearningPageBase } from './learning-page.base';
import { LessonCreatorService, type PlayedLesson } from './lesson-creator.service';

type Attempt = Pick<PlayedLesson, 'lessonData' | 'actualDuration'>;

const SECOND = 1000;
const SAVED = 50;
const DONE = 100;
/** After these answers of the backend, sending again would not help. */
const REFUSED = [400, 404];
const GONE = 404;

@Component({
  selector: 'lesson-form-page',
  // Names the page during the countdown, when its header with the title is not drawn yet.
  host: { '[attr.aria-label]': 'label()' },
  imports: [AppFormDynamicComponent, StoredTextPipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    @if (showBattleCountdown()) {
      <zux-battle-count-down
        [user]="battleUsersWithStats()?.user"
        [opponent]="battleUsersWithStats()?.opponent"
        [start]="isAnimationFinished()"
        (finish)="onCountdownFinished()"
      />
    } @else if (showCountdown()) {
      <zux-count-down start (finish)="onCountdownFinished()" />
    } @else {
      <zux-header>
        <zux-navbar [centerTitle]="false">
          <zux-icon-button slot="start" [icon]="closeIcon() || 'close'" text="CLOSE" (click)="onCancel()" />
          {{ title() | storedText }}
        </zux-navbar>
      </zux-header>
      <div class="content">
        <app-form-dynamic
          formType="lesson"
          suffix=".value"
          [lessonType]="description().lessonType"
          [slides]="slides"
          [data]="data"
          [formExtraOptions]="{ slideIndex: begun()?.page }"
          [showRecap]="false"
          [showSave]="isWeb || !isActing()"
          [showAnswers]="description().showAnswers === true"
          [timer]="getTimedQuizDuration()"
          [animated]="true"
          [isAnimationFinished]="isAnimationFinished()"
          (formHasLoaded)="form()?.setDirty(!!begun())"
          (dataChanged)="onDataChanged($event)"
          (slideAnswered)="onSlideAnswered($event)"
          (save)="onSave()"
          (timeFinished)="onTimeOut()"
          (scormRegistrationFetched)="onScormRegistrationFetched($event)"
          (scormRuntimeInteractionsFetched)="onScormRuntimeInteractionsFetched($event)"
        />
      </div>
    }
  `,
  styles: `
    :host {
      display: flex;
      flex-direction: column;
      height: 100%;
      background: var(--surface);
    }
    .content {
      --question-size: var(--font-size-20);
      --question-weight: var(--font-weight-900);
      position: relative;
      flex: 1;
      min-height: 0;
    }
    app-form-dynamic {
      position: absolute;
      inset: 0;
    }
  `,
})
export class LessonFormPageComponent extends LearningPageBase implements OnInit {
  override readonly isPlaying = true;
  /** The two players, if the lesson is a battle. */
  readonly battleUsersWithStats = input<BattleUsersWithStats>();
  /** The learner continues with these answers. */
  readonly begun = input<BegunLesson>();

  protected readonly description = computed(() => this.played.description);
  protected readonly title = computed(
    () => this.played.title || this.description().title || (this.isBattle() ? this.played.plan.title : '') || '',
  );
  protected readonly label = computed(() => translateStoredText(this.title()));
  protected readonly showCountdown = signal(false);
  protected readonly showBattleCountdown = signal(false);
  protected readonly form = viewChild(AppFormDynamicComponent);

  protected slides: FormPage[] = [];
  protected data: FormData = {};
  private readonly packageAnswers: Record<string, ScormInteraction> = {};
  private questions: FormQuestion[] = [];
  /** The points for one question; null if the lesson gives no points. */
  private pointsPerQuestion: number | null = null;
  private confidenceLevels: BegunLesson['confidenceLevels'] = [];
  /** The id of this attempt. It stays the same if the answers have to be sent again. */
  private attemptId = OFFLINE_PREFIX + generateUniqueId();
  private place?: WorkPlace<BegunLesson>;
  /** While the client is in the background, as during a call, the phone may end it. */
  private keeping?: Promise<unknown>;
  /** The answers, once the last one has been checked. They no longer change, even if they have to be sent again. */
  private attempt?: Attempt;
  private startDate = Date.now();
  private pauseDate = 0;
  private pausedDuration = 0;
  private isTimeUp = false;
  /** Takes back the question whether the learner wants to leave. */
  private leaving?: AbortController;
  private isJudging = false;
  /** Whether the learner leaves the lesson before its result: the pages that close with it must not open the next question. */
  private isLeft = false;

  private readonly lessonCreator = inject(LessonCreatorService);
  private readonly lessons = inject(LessonsService);
  private readonly battles = inject(BattlesService);
  private readonly packages = inject(ScormCloudService);
  /** The result, if the lesson is a battle. It no longer changes, even if it has to be sent again. */
  private battleResult?: { score: number; duration: number; answers: object };

  private get played(): CourseLessonEntry {
    return this.lesson() as CourseLessonEntry;
  }

  constructor() {
    super();
    askBeforeUnload(
      () => !this.isActing() && this.form()?.hasChanges === true,
      () => this.keep(),
    );
  }

  override ngOnInit(): void {
    super.ngOnInit();
    this.addSubscription(this.utils.pause$, () => {
      this.pauseDate = Date.now();
      if (!this.isActing()) this.keeping = this.keep();
    });
    this.addSubscription(this.utils.resume$, () => {
      this.forgetKept();
      if (this.pauseDate) this.pausedDuration += Date.now() - this.pauseDate;
      this.pauseDate = 0;
      this.form()?.resume();
    });
    this.initForm();
  }

  initForm(): void {
    const { lessonType, slides, points } = this.description();
    this.slides = deepCopy(slides ?? []) as FormPage[];
    this.questions = questionsOf<FormQuestion>(this.slides);
    if (isQuizLesson(lessonType)) for (const field of getSlideFields(this.slides)) field.required = true;
    this.pointsPerQuestion = typeof points === 'number' ? points / (this.questions.length || Infinity) : null;
    this.place = this.learningUtils.placeOf(this.played);
    const begun = this.begun();
    if (begun) {
      ({ data: this.data, confidenceLevels: this.confidenceLevels, attemptId: this.attemptId } = begun);
      this.startDate -= SECOND * begun.duration;
      return;
    }
    const isTimed = hasTimer(this.description());
    this.showBattleCountdown.set(isTimed && this.isBattle());
    // On the desktop the countdown has run before this page opened.
    this.showCountdown.set(isTimed && !this.isBattle() && !this.isWeb);
  }

  protected isBattle(): boolean {
    return isBattleLesson(this.description().lessonType);
  }

  protected onCountdownFinished(): void {
    this.showCountdown.set(false);
    this.showBattleCountdown.set(false);
    this.startDate = Date.now();
  }

  /** In seconds. */
  protected getTimedQuizDuration(): number | undefined {
    const description = this.description();
    return hasTimer(description) ? Math.max(1, 60 * (description.duration ?? 0) - (this.begun()?.duration ?? 0)) : undefined;
  }

  protected onDataChanged(data: FormData): void {
    this.data = data;
  }

  /** Stores in the course how far the learner is in a learning package. If that fails, the lesson goes on. */
  protected onScormRegistrationFetched(event: Event): void {
    const { courseRef } = this.played;
    if (!courseRef) return;
    this.packages
      .saveScormRegistration((event as CustomEvent<ScormRegistration>).detail, courseRef)
      .catch((error: unknown) => this.log.error('The course does not know how far its learner is in a package.', error));
  }

  /** Adds the answers that the learner has given in a learning package to the others. */
  protected onScormRuntimeInteractionsFetched(event: Event): void {
    for (const answer of (event as CustomEvent<ScormInteraction[]>).detail) this.packageAnswers[answer.fieldTitle] = answer;
  }

  // One question after the other

  async onSlideAnswered({ field, data }: SlideAnsweredEvent): Promise<void> {
    // A second press would check the same answer again, while the next question is shown.
    if (!field || this.isJudging || this.isActing()) return;
    this.isJudging = true;
    try {
      await this.showVerdict(field, data, await this.askHowSure(field));
      if (!this.isTimeUp && !this.isLeft) await this.form()?.slideNext(true);
    } finally {
      this.isJudging = false;
    }
  }

  /** Asks how sure the learner is, if the lesson wants to know it. */
  private async askHowSure({ name }: FormQuestion): Promise<ConfidenceLevel | undefined> {
    if (!isConfidenceLesson(this.description().lessonType)) return undefined;
    const level = (await this.learningUtils.showLessonFeedback(this.modalHost()))?.confidenceLevel;
    if (level) this.updateConfidenceLevels(name, level);
    return level;
  }

  /** Shows whether the answer is right, if the lesson tells it. */
  private async showVerdict(field: FormQuestion, entry: unknown, level?: ConfidenceLevel): Promise<void> {
    const { lessonType, showAnswers } = this.description();
    if (!showAnswers || isTimedLesson(lessonType) || !isQuizLesson(lessonType) || this.isTimeUp || this.isLeft) return;
    await this.learningUtils.showLessonResult(this.getQuestionResult(field, entry, level), this.modalHost());
  }

  private updateConfidenceLevels(fieldName: string, confidenceLevel: ConfidenceLevel): void {
    const known = this.confidenceLevels.find((other) => other.fieldName === fieldName);
    if (known) known.confidenceLevel = confidenceLevel;
    else this.confidenceLevels.push({ fieldName, confidenceLevel });
  }

  private getQuestionResult(field: FormQuestion, entry: unknown, level?: ConfidenceLevel): LessonResult {
    const { value } = (entry ?? {}) as { value?: unknown };
    const validated = Boolean(entry) && answerIsValid(value, expectedOf(field), field);
    const { pointsPerQuestion: sure = 0 } = this.description();
    const share = this.pointsPerQuestion ?? 0;
    const { explanation, explanationDocument } = field as FormQuestion & Pick<LessonResult, 'explanationDocument'>;
    return {
      resultType: 'question',
      validated,
      questionExplanation: explanation,
      explanationDocument,
      earnedPoints: level ? confidenceQuestionPoints(level, validated, sure) : validated ? share : 0,
      points: this.pointsPerQuestion,
      confidenceLevel: level,
      pointsPerConfidenceQuestion: sure,
    };
  }

  // The end

  onSave(): Promise<void> {
    if (this.isBattle()) return this.onSaveBattle();
    return this.actOnce(async () => {
      const last = this.attempt || this.isTimeUp ? undefined : this.slides.at(-1)?.items.at(-1);
      const question = last && isQuestion(last) ? last : undefined;
      const level = question && (await this.askHowSure(question));
      const attempt = (this.attempt ??= { lessonData: deepCopy(await this.getData()), actualDuration: this.getTotalDuration() });
      // The answers count from now on, also those of a learner who leaves while he reads whether the last one was right.
      const { description: lessonDescription, course = {} } = this.played;
      const sending = firstValueFrom(this.lessonCreator.finish({ ...attempt, _id: this.attemptId, lessonDescription, course }));
      sending.then(
        () => {
          this.form()?.setDirty(false);
          this.forgetKept();
        },
        () => undefined,
      );
      if (question) await this.showVerdict(question, attempt.lessonData[question.name], level);
      try {
        await this.saveLesson(attempt, sending);
      } catch (error) {
        if ((error as { status?: number }).status !== GONE) throw error;
        // The lesson was deleted, or the course taken from the learner, so the answers cannot be stored.
        const known = await firstValueFrom(this.broker.getById('courses', course._id ?? '')).catch(() => null);
        await this.dialog.alert('COURSES', known ? 'LESSONGONE' : 'COURSENOTFOUND', 'warning', 'energized');
        await this.onClose();
        // The page of the course shows that, too, and the lists remove the course.
        this.learningUtils.lessonFinish$.emit({ nextLesson: null, courseRef: this.played.courseRef });
        this.utils.coursesUpdated$.emit(true);
      }
    });
  }

  /** Ends a battle with the answers so far. If the user gives up, `score` and `duration` are 0. */
  onSaveBattle(score?: number, duration?: number): Promise<void> {
    return this.actOnce(async () => {
      this.battleResult ??= await this.concludeBattle(score, duration);
      const { plan, planRef } = this.played;
      const { battleResult: result } = this;
      let saved: BattleListEntry;
      try {
        const saving = this.battles.saveBattleResult(plan?._id ?? planRef, result.score, result.duration, result.answers);
        saved = await firstValueFrom(saving);
      } catch (error) {
        // The battle was withdrawn meanwhile, or the user is leaving: the page closes although nothing could be stored.
        if (this.isLeft || REFUSED.includes((error as { status?: number }).status ?? 0)) {
          await this.onClose();
          this.learningUtils.currentUserUpdated$.emit(true);
        }
        throw error;
      }
      await this.dialog.whenFree();
      void this.learningUtils.showBattleResult(saved);
      await this.dialog.whenFree();
      await this.onClose();
      this.learningUtils.currentUserUpdated$.emit(true);
    });
  }

  private async concludeBattle(score?: number, duration = this.getTotalDuration()) {
    const answers = deepCopy(await this.getData());
    updateDataFieldType(answers, this.questions);
    return { score: score ?? countCorrectAnswers(answers), duration, answers };
  }

  /** The time is up: the answers so far count. */
  async onTimeOut(): Promise<void> {
    // Answers that are being sent were given in time.
    if (!this.attempt) this.isTimeUp = true;
    this.leaving?.abort();
    const own = this.modalElement?.overlayId ?? 0;
    // A call goes on.
    const above = [...(await this.dialog.modalGetOpened()).values()].filter((modal) => modal.overlayId > own && !modal.pinned);
    for (const modal of above.reverse()) await modal.dismiss();
    await this.onSave();
  }

  private async getData(): Promise<Record<string, unknown>> {
    const data = (await this.form()?.getData()) ?? this.data;
    Object.assign(data, this.packageAnswers);
    return this.confidenceLevels.length ? Object.assign(data, { confidenceLevels: this.confidenceLevels }) : data;
  }

  /** In seconds, without the time in which the client was in the background. */
  private getTotalDuration(): number {
    return Math.round(Math.max(0, Date.now() - this.startDate - this.pausedDuration) / SECOND);
  }

  private async saveLesson({ lessonData }: Attempt, sending: Promise<AttemptOutcome>): Promise<void> {
    const { played } = this;
    const progress = new EventEmitter<number>();
    const message = 'LESSONSAVING';
    const toast = await this.dialog.createToast({
      message,
      position: 'top',
      duration: 0,
      showBackdrop: true,
      closable: false,
      progressEvent: progress,
    });
    let saved: AttemptOutcome;
    let nextLesson: CourseLessonEntry | null;
    try {
      saved = await sending;
      progress.emit(SAVED);
      nextLesson = await firstValueFrom(this.lessons.getNextLessonInPlan(played)).catch(() => null);
      progress.emit(DONE);
    } finally {
      await toast.dismiss();
    }
    if (this.isLeft) this.learningUtils.lessonsSent$.emit([played.courseRef ?? '']);
    else await this.showResult(saved, nextLesson, lessonData);
  }

  private async showResult(saved: AttemptOutcome, nextLesson: CourseLessonEntry | null, lessonData: object): Promise<void> {
    const { played, learningUtils, questions: fields } = this;
    const { title, lessonType, minValue, points, preventRetry, showAnswers, badge, slides } = played.description;
    const wasPassed = played.validated === true;
    await this.dialog.whenFree();
    const closing = learningUtils.showLessonResult(
      {
        resultType: this.isTimeUp ? 'timeout' : 'lesson',
        validated: saved.validated,
        wasPassed,
        earnedPoints: saved.points,
        nextLesson,
        earnedBadge: wasPassed ? undefined : badge,
        nbAnswered: saved.score.completed,
        lessonTitle: title,
        lessonType,
        points,
        lessonMinForCompliance: minValue && answersNeeded(minValue, fields.length),
        preventRetry: preventRetry === true,
        showAnswers,
        slides,
        fields,
        lessonData,
      },
      this.modalHost(),
    );
    await this.dialog.whenFree();
    await this.onClose();
    const choice = (await closing)?.data;
    const chosen = choice === 'RESTART' ? played : choice === 'ZUVEXANEXT' ? nextLesson : null;
    learningUtils.lessonFinish$.emit({ nextLesson: chosen, courseRef: played.courseRef, wasPassed });
  }

  // Leaving

  /** Keeps the answers when the session has ended, or the phone may end the client: then the learner cannot be asked. */
  private async keep(): Promise<unknown> {
    const { attemptId, data, confidenceLevels } = this;
    const form = this.form();
    if (!form || !(await form.isDirty())) return false;
    return this.place?.keep({ attemptId, data, confidenceLevels, page: form.shownPage, duration: this.getTotalDuration() });
  }

  private forgetKept(): void {
    void this.keeping?.then(() => this.place?.forget());
  }

  async onCancel(): Promise<void> {
    if (this.isActing() || this.showBattleCountdown() || !(await this.mayLeave())) return;
    if (this.isBattle()) await this.onSaveBattle(0, 0);
    else await this.onClose();
  }

  /** Asked before something else opens in place of the lesson. */
  async mayLeave(): Promise<boolean> {
    // Nothing is lost any more.
    if (this.isActing() && !this.isBattle()) return (this.isLeft = true);
    const header = this.isBattle() ? 'CANCELBATTLELESSONFORM' : 'CANCELLESSONFORM';
    const acceptText = this.isBattle() ? 'GIVEUPBATTLE' : 'LEAVELESSON';
    const { signal } = (this.leaving = new AbortController());
    const question = { header, message: `${header}CONFIRM`, acceptText, cancelText: 'STAYINLESSON', cssClass: 'danger', signal };
    this.isLeft = (await this.dialog.confirm(question)) === true;
    return this.isLeft;
  }

  /** The system's way back asks the learner, too. */
  beforeDismiss(): Promise<void> {
    return this.onCancel();
  }
}
