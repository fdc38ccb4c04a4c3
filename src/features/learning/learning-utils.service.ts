/** Events that the pages of learning share, and functions to open lessons from any of them. */
import { EventEmitter, Injectable, type Type, computed, inject, signal } from '@angular/core';
import type { CourseLessonEntry } from '@core/services/learning/lesson-entries';
import { CoreConfigService } from '@core/services/core-config.service';
import { DialogService, type ModalOptions } from '@core/ui/dialog.service';
import { NetworkService } from '@core/services/network.service';
import { TranslateService } from '@core/services/translate.service';
import { questionsOf } from '@helpers/conditions/quiz-answers';
import { hasTimer, isReadingLesson } from '@helpers/lessons';
import { modalAnimationName } from '@helpers/modal-animation';
import type { DismissDetail } from '@design-system/foundation/overlays/overlay';
import type { FormData } from '@forms/engine/form-options';
import type { LessonResult } from '@forms/learning/zux-lesson-question-result';
import type { ConfidenceLevel } from '@forms/rules/marking';
import type { BattleListEntry } from '@models/battle.model';
import type { Course } from '@models/course.model';
import type { Plan } from '@models/plan.model';
import { KeptWork, type WorkPlace } from '@shell/pages/kept-work';
import { UtilsService } from '@shell/utils/utils.service';

/** The learner has closed the result of a lesson. */
export interface FinishedLesson {
  nextLesson: CourseLessonEntry | null;
  /** The course of the lesson, so that the pages of other courses ignore the event. */
  courseRef?: string | null;
  /** Whether the learner had passed it before. Such a lesson never finishes its course. */
  wasPassed?: boolean;
}

/** What a learner had answered when the session ended in the middle of a lesson. */
export interface BegunLesson {
  attemptId: string;
  data: FormData;
  confidenceLevels: { fieldName: string; confidenceLevel: ConfidenceLevel }[];
  /** The page that was open. */
  page?: number;
  /** How long it took so far, in seconds. A lesson with a time limit goes on with the time that was left. */
  duration: number;
}

/** An open page that belongs to a lesson. */
interface OpenPage {
  readonly isPlaying: boolean;
  mayLeave?(): Promise<boolean>;
  onClose(): Promise<void>;
}

type Host = Element | null | undefined;
type Outcome<Data = unknown> = Promise<DismissDetail<Data> | null>;

const AFTER_OPENING = 800;

@Injectable({ providedIn: 'root' })
export class LearningUtilsService {
  private readonly dialog = inject(DialogService);
  private readonly coreConfig = inject(CoreConfigService);
  private readonly translate = inject(TranslateService);
  private readonly utils = inject(UtilsService);
  private readonly network = inject(NetworkService);
  private readonly kept = inject(KeptWork);

  readonly lessonFinish$ = new EventEmitter<FinishedLesson>();
  /** Emits the ids of courses whose lessons have been sent after the learner had gone on: they were done offline, for example. */
  readonly lessonsSent$ = new EventEmitter<readonly string[]>();
  readonly courseUpdated$ = new EventEmitter<Course>();
  readonly currentUserUpdated$ = new EventEmitter<true>();
  readonly planUpdated$ = new EventEmitter<Plan>();
  /** Whether the user is doing a lesson, on the web. */
  readonly userInTrainingFlow$ = new EventEmitter<boolean>();

  /** The open pages of the current lesson, the latest last. */
  private readonly pages = signal<readonly OpenPage[]>([]);
  private wishes = 0;
  private isStarting = false;
  readonly isPlaying = computed(() => this.pages().some((page) => page.isPlaying));

  open(page: OpenPage): void {
    this.pages.update((pages) => [...pages, page]);
  }

  closed(page: OpenPage): void {
    this.pages.update((pages) => pages.filter((other) => other !== page));
  }

  /** Closes the current lesson, so that something else can be opened. False if the learner wants to stay. */
  async leaveLesson(): Promise<boolean> {
    const pages = [...this.pages()].reverse();
    for (const page of pages) if (page.mayLeave && !(await page.mayLeave())) return false;
    for (const page of pages) await page.onClose();
    return true;
  }

  /** Opens a lesson. Lessons to read or watch that were done before open directly, all others with their front page. */
  async showLessonFormOrDetail(
    lesson: CourseLessonEntry | null | undefined,
    course: Course | null | undefined,
    readonly: boolean,
    modalHost?: Host,
  ): Promise<void> {
    if (!lesson || !course || lesson.locked || readonly) return;
    const { lessonType, preventRetry } = lesson.description;
    const isReadAgain = isReadingLesson(lessonType) && lesson.validated === true && preventRetry !== true;
    // The next lesson may open by itself while the learner chooses another one: only the last request counts.
    const wish = ++this.wishes;
    await (isReadAgain ? import('./lessons/lesson-form.page') : import('./lessons/lesson-detail.page'));
    await this.dialog.whenFree();
    if (wish !== this.wishes || !(await this.leaveLesson())) return;
    void (isReadAgain
      ? this.showLessonForm(lesson, modalHost)
      : this.showLessonDetail(lesson, [], course.assignmentDate, modalHost));
    if (!this.coreConfig.isWeb()) return;
    this.userInTrainingFlow$.emit(true);
    setTimeout(() => this.courseUpdated$.emit(course), AFTER_OPENING);
  }

  async showLessonDetail(
    lesson: CourseLessonEntry,
    highscores: object[] = [],
    assignmentDate?: string | Date | null,
    modalHost?: Host,
  ): Outcome {
    const { LessonDetailPageComponent } = await import('./lessons/lesson-detail.page');
    const closeIcon = this.coreConfig.isWeb() ? 'close' : 'left';
    return this.show(LessonDetailPageComponent, { lesson, highscores, assignmentDate, closeIcon }, modalHost, {
      cssClass: 'quickview lesson visible-overflow',
      enterAnimation: 'slideXEnterAnimation',
      leaveAnimation: modalAnimationName('Leave', 'X', true),
    });
  }

  /** Where the answers of a lesson are kept when the session ends before they are sent. */
  placeOf({ _id, courseRef, planRef }: CourseLessonEntry): WorkPlace<BegunLesson> {
    return this.kept.at(`lessons/${courseRef ?? planRef}/${_id}`);
  }

  /** The answers with which the session has ended, if the learner wants to continue with them. */
  async resumeLesson(lesson: CourseLessonEntry): Promise<BegunLesson | undefined> {
    const place = this.placeOf(lesson);
    const begun = await place.resume('NOTSAVED', lesson.description.title || lesson.plan.title);
    await place.forget();
    return begun;
  }

  async showLessonForm(lesson: CourseLessonEntry, modalHost?: Host, begun?: BegunLesson): Outcome {
    // What the lesson shows later loads with it, as the network may go meanwhile.
    const [{ LessonFormPageComponent }] = await Promise.all([
      import('./lessons/lesson-form.page'),
      import('./lessons/lesson-result.page'),
      import('./lessons/lesson-feedback.page'),
    ]);
    const cssClass = 'lesson-form quickview has-header visible-overflow';
    return this.show(LessonFormPageComponent, { lesson, begun, closeIcon: 'close' }, modalHost, { cssClass });
  }

  async startLesson(lesson: CourseLessonEntry, modalHost?: Host): Promise<void> {
    const { description } = lesson;
    // The front page still takes a second click while kept answers are looked for.
    if (!description || this.isStarting) return;
    this.isStarting = true;
    const begun = await this.resumeLesson(lesson).finally(() => (this.isStarting = false));
    const isTimed = !begun && hasTimer(description);
    if (isTimed) {
      const total = questionsOf(description.slides).length;
      const duration = this.translate.get('SOMANYMINUTES', { smart_count: description.duration ?? 0 });
      const isReady = await this.dialog.confirm({
        header: 'TIMEDLESSON',
        message: this.translate.get('TIMEDLESSONCONFIRM', { duration, smart_count: total }),
        cssClass: 'timed-lesson',
        acceptText: 'STARTNOW',
        cancelText: 'NOTYET',
      });
      if (!isReady) return;
    }
    // The lesson opens while its front page is still closing.
    void this.pages().at(-1)?.onClose();
    if (isTimed && this.coreConfig.isWeb() && !(await this.showCountDown(modalHost))) return;
    await this.showLessonForm(lesson, modalHost, begun);
  }

  /** False when the learner has left before the end. */
  async showCountDown(modalHost?: Host): Promise<boolean> {
    const { IntroCountdownPageComponent } = await import('./lessons/intro-countdown.page');
    return (await this.show<boolean>(IntroCountdownPageComponent, {}, modalHost, { cssClass: 'quickview' }))?.data === true;
  }

  /** Returns "RESTART", "ZUVEXANEXT", "CLOSE" or nothing. */
  async showLessonResult(result: LessonResult, modalHost?: Host): Outcome<string> {
    const { LessonQuestionResultPageComponent } = await import('./lessons/lesson-result.page');
    const isSheet = result.resultType === 'question';
    return this.show<string>(LessonQuestionResultPageComponent, { result, ...(isSheet && { half: true }) }, modalHost, {
      cssClass: 'quickview',
    });
  }

  /** Asks how sure the learner is. Nothing if he has left without an answer. */
  async showLessonFeedback(modalHost?: Host): Promise<{ confidenceLevel: ConfidenceLevel } | undefined> {
    const { LessonFeedbackPageComponent } = await import('./lessons/lesson-feedback.page');
    const answer = await this.show<{ confidenceLevel: ConfidenceLevel }>(LessonFeedbackPageComponent, {}, modalHost, {
      cssClass: 'quickview',
    });
    return answer?.data;
  }

  /** Battles need a connection. If there is none, tells the user so and returns true. */
  async isBattleOffline(): Promise<boolean> {
    if (!this.network.isOffline()) return false;
    await this.dialog.alert('BATTLES', 'BATTLEOFFLINE', 'offline', 'danger');
    return true;
  }

  /** Shows the result of a battle, or how it stands. */
  async showBattleResult(entry: BattleListEntry): Outcome {
    const { BattleResultPageComponent } = await import('./battles/battle-result.page');
    const cssClass = this.coreConfig.isWeb() ? 'fullscreen' : undefined;
    return this.show(BattleResultPageComponent, { entry, closeIcon: 'close' }, undefined, { cssClass });
  }

  /** Offers to challenge a colleague, and returns the new battle. The promise never resolves if the user closes the menu. */
  async showNewBattleActionSheet(hostElement?: Element | null, event?: Event | null): Promise<BattleListEntry | null> {
    if (await this.isBattleOffline()) return null;
    return new Promise((resolve) => {
      const text = (key: string): string => this.translate.get(key);
      const offline = {
        text: text('OFFLINEBATTLE'),
        description: text('OFFLINEBATTLECREATEDESCRIPTION'),
        icon: 'group',
        iconColor: 'app-color',
        isVisible: () => this.utils.getPermissions().canCreateBattles,
        handler: () => void this.utils.showCreateBattleForm().then(resolve),
      };
      void this.dialog.actionsheet({ buttons: [offline] }, hostElement, event);
    });
  }

  async showLearnMore(lesson: CourseLessonEntry, isLessonEmpty: boolean, modalHost?: Host): Outcome {
    const { LessonConfidenceQuizExplanationPageComponent } = await import('./lessons/lesson-explanation.page');
    return this.show(LessonConfidenceQuizExplanationPageComponent, { lesson, isLessonEmpty }, modalHost, {
      cssClass: 'quickview',
    });
  }

  /** Shows a page of a lesson: on the desktop beside the course, on the phone over the whole screen. */
  private async show<Data = unknown>(
    component: Type<object>,
    data: object,
    modalHost: Host,
    look: Partial<ModalOptions>,
  ): Outcome<Data> {
    await this.dialog.whenFree();
    return this.dialog.modal<Data>({
      ...look,
      // It fills the place beside the lessons, however wide the window is.
      cssClass: modalHost ? look.cssClass?.replace('quickview', '') : look.cssClass,
      component,
      data: { ...data, modalHost, learningUtils: this },
      host: modalHost ?? undefined,
    });
  }
}
