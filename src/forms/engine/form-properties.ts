/** The properties of the form element, and what kind of form they make it. */
import { property } from 'lit/decorators.js';
import type { WorkflowStep } from '@models/form-definition/definition';
import type { LessonType } from '@helpers/lessons';
import type { FormSession } from '@helpers/conditions/session-placeholders';
import { isWebHost } from '@helpers/device';
import { ZuxElement } from '@design-system/foundation/zux-element';
import type { DetailComponent } from '@models/model-metadata';
import type { FormData, FormExtraButton, FormExtraOptions, FormPage, FormType } from './form-options';
import type { SharedPages } from '../rules/shared-pages';

const TIMED: unknown[] = ['timedquizz', 'battlequiz'];

export abstract class FormProperties extends ZuxElement {
  @property({ attribute: false }) slides?: FormPage[];
  /** The answers. The form writes into this very object. */
  @property({ attribute: false }) data?: FormData | null;
  /** The session that the form's rules refer to (its user, store and mission); by default that of the application. */
  @property({ attribute: false }) session?: FormSession;
  /** Follows the name of a field in the path to its value, such as ".value". */
  @property() suffix = '';
  @property() formType?: FormType;
  @property({ type: Boolean }) forceReadonly = false;
  @property({ type: Boolean }) forceMobile = false;
  @property() formInputSize?: string;
  @property() formInputcolor?: string;
  @property({ type: Boolean }) animated = false;

  // Pages
  /** The form begins with a recap, unless this is false. */
  @property({ attribute: false }) showRecap?: boolean;
  @property({ type: Boolean }) showTabs?: boolean;
  @property({ type: Boolean }) showVerticalTabs = false;
  @property({ type: Boolean }) lockSwipes = false;
  @property({ type: Boolean }) showWizard = false;
  @property({ attribute: false }) formExtraOptions?: FormExtraOptions;
  /** Ignored: the form computes its own progress. */
  @property({ attribute: false }) progress?: { value?: number } | null;
  @property({ attribute: false }) charts?: unknown[];
  @property({ attribute: false }) sharedWith?: SharedPages[];
  /** For each visible page, whether it is locked. */
  @property({ attribute: false }) lockIndex?: boolean[];

  // Lessons
  @property() lessonType?: LessonType;
  /** In a quiz each answer is marked before the next question comes. */
  @property({ type: Boolean }) showAnswers = false;
  /** The time for answering, in seconds. */
  @property({ type: Number }) timer?: number;
  @property({ type: Boolean }) isAnimationFinished = false;

  // Below the pages
  @property({ attribute: false }) currentWorkflowStep?: WorkflowStep | null;
  @property({ type: Boolean }) showSave = false;
  @property() saveText?: string;
  @property({ type: Boolean }) showPreview = false;
  @property({ type: Boolean }) showCopyright = false;

  @property({ type: Boolean }) hideToolbar = false;
  @property({ type: Boolean }) forceToolbar = false;

  // Beside the pages
  @property({ attribute: false }) extraButtons?: FormExtraButton[];
  @property({ attribute: false }) detailComponent?: DetailComponent;

  // Earlier answers
  @property({ attribute: false }) history?: FormData[];
  @property({ type: Boolean }) forceHistory = false;

  // Size and focus
  /** The form fills the element around it and scrolls. If false, it is as high as its fields. */
  @property({ attribute: false }) scrollable = true;
  @property({ type: Boolean }) notAbsolute = false;
  @property({ type: Boolean }) isPdf = false;
  @property({ type: Boolean }) isKeyboardStateLocked = false;
  @property({ type: Boolean }) hideOptional = false;
  @property({ type: Boolean }) hidePageTitle = false;
  /** Descriptions are also shown in readonly forms. */
  @property({ type: Boolean }) forceDescription = false;
  /** On the desktop, the first field gets the focus. */
  @property({ type: Boolean }) focusForm = false;
  @property({ type: Boolean }) useGallery = false;
  @property({ type: Boolean }) preventTagLoading = false;

  get isMission(): boolean {
    return this.formType === 'mission';
  }
  /** Whether the form opens again at the page that was open last. */
  get keepsPage(): boolean {
    return this.isMission;
  }
  get hasWorkflow(): boolean {
    return this.isKind('workflow');
  }
  get isKanban(): boolean {
    return this.isKind('kanban');
  }
  get isWaitlist(): boolean {
    return this.formType === 'waitlist';
  }
  get isLesson(): boolean {
    return this.isKind('lesson');
  }
  get isLessonPreview(): boolean {
    return this.formType === 'form-creator-preview-lesson';
  }
  get isLessonDetail(): boolean {
    return this.isLesson && this.forceReadonly;
  }
  get isLessonQuestionResult(): boolean {
    return this.formType === 'lesson-question-result';
  }
  get isLivePreview(): boolean {
    return this.formType?.startsWith('form-creator-preview') ?? false;
  }
  /** Whether the answers are the values of a record; in the form creator this is not known yet. */
  get isOfRecord(): boolean {
    return !this.suffix && !this.formType?.startsWith('form-creator');
  }
  /** Whether titles are shown beside the answers instead of above them. */
  get isSideBySide(): boolean {
    return this.isFormCreatorBlock || (this.forceReadonly && this.isWeb && !this.isInline && !this.isInlineRow);
  }
  get isFormCreatorBlock(): boolean {
    return this.formType === 'form-creator-block';
  }

  get isQuizLesson(): boolean {
    return Boolean(this.lessonType) && this.lessonType !== 'document' && this.lessonType !== 'video';
  }
  get isTimedLesson(): boolean {
    return TIMED.includes(this.lessonType);
  }

  /** Whether a bar shows the progress instead of a step for each page. That is so in lessons and in forms with a button to go back. */
  get isSimpleProgressBar(): boolean {
    return !this.showWizard && (this.isLesson || Boolean(this.formExtraOptions?.showBack));
  }
  /** Whether steps or tabs show the names of the pages. */
  get namesPages(): boolean {
    const hasTabs = this.showTabs || this.showVerticalTabs;
    return !this.formExtraOptions?.hideProgressIndicator && (hasTabs || !this.isSimpleProgressBar);
  }

  get isWeb(): boolean {
    return !this.forceMobile && isWebHost(this);
  }
  get isInline(): boolean {
    return this.classList.contains('inline');
  }
  get isInlineRow(): boolean {
    return this.classList.contains('inline-row');
  }
  get isInlineRowNarrow(): boolean {
    return this.classList.contains('inline-row-narrow');
  }

  /** Whether the form is as high as its fields and does not scroll by itself. */
  get hasNaturalHeight(): boolean {
    return !this.scrollable || this.isPdf || this.isInline || this.isInlineRow || this.isInlineRowNarrow;
  }
  /** Whether all pages are shown below each other, as in forms that are read or printed. */
  get isStacked(): boolean {
    const isRead = this.forceReadonly && this.showRecap === false && !this.showTabs && !this.showVerticalTabs && !this.isLesson;
    return this.isPdf || this.isInline || this.isInlineRow || isRead;
  }
  get hasRecap(): boolean {
    return this.showRecap !== false && !this.isStacked;
  }

  /** Whether the form has steps or buttons of its own, which small forms within other elements do not need. */
  get isGoneThrough(): boolean {
    const { showSave, showWizard, showCopyright, timer, currentWorkflowStep, formExtraOptions } = this;
    const hasPages = !this.isStacked && (this.slides?.length ?? 0) + Number(this.hasRecap) > 1;
    return Boolean(
      hasPages || showSave || showWizard || showCopyright || timer || currentWorkflowStep || formExtraOptions?.forceSave,
    );
  }

  private isKind(kind: string): boolean {
    return this.formType === kind || this.formType === `form-creator-preview-${kind}`;
  }
}
