/** What a form is given, and what kind of form that makes it. */
import { property } from 'lit/decorators.js';
import type { WorkflowStep } from '@models/form-definition/definition';
import type { LessonType } from '@design-system/foundation/helpers/lessons';
import type { FormSession } from '@design-system/foundation/helpers/conditions/session-placeholders';
import { isWebHost } from '@design-system/foundation/helpers/device';
import { ZuxElement } from '@design-system/foundation/zux-element';
import type { DetailComponent } from '@models/model-metadata';
import type { FormData, FormExtraButton, FormExtraOptions, FormPage, FormType, SharedPages } from './form-options';

const TIMED: unknown[] = ['timedquizz', 'battlequiz'];

export abstract class FormProperties extends ZuxElement {
  @property({ attribute: false }) slides?: FormPage[];
  /** The form writes into this very record. */
  @property({ attribute: false }) data?: FormData | null;
  /** Whose store, user and mission its rules ask for; without it those of the application. */
  @property({ attribute: false }) session?: FormSession;
  /** Follows a field's name on the way to its value, such as ".value". */
  @property() suffix = '';
  @property() formType?: FormType;
  @property({ type: Boolean }) forceReadonly = false;
  @property({ type: Boolean }) forceMobile = false;
  @property() formInputSize?: string;
  @property() formInputcolor?: string;
  @property({ type: Boolean }) animated = false;

  // Pages
  /** A recap comes before the first page unless it is false. */
  @property({ attribute: false }) showRecap?: boolean;
  @property({ type: Boolean }) showTabs?: boolean;
  @property({ type: Boolean }) showVerticalTabs = false;
  @property({ type: Boolean }) lockSwipes = false;
  @property({ type: Boolean }) showWizard = false;
  @property({ attribute: false }) formExtraOptions?: FormExtraOptions;
  /** The caller's own count of how far the form is; the form's own takes its place. */
  @property({ attribute: false }) progress?: { value?: number } | null;
  @property({ attribute: false }) charts?: unknown[];
  @property({ attribute: false }) sharedWith?: SharedPages[];
  /** Which of the pages that are not hidden are locked. */
  @property({ attribute: false }) lockIndex?: boolean[];

  // Lessons
  @property() lessonType?: LessonType;
  /** A quiz judges each answer before it goes on. */
  @property({ type: Boolean }) showAnswers = false;
  /** Seconds until the time is over. */
  @property({ type: Number }) timer?: number;
  @property({ type: Boolean }) isAnimationFinished = false;

  // What stands below the pages
  @property({ attribute: false }) currentWorkflowStep?: WorkflowStep | null;
  @property({ type: Boolean }) showSave = false;
  @property() saveText?: string;
  @property({ type: Boolean }) showPreview = false;
  @property({ type: Boolean }) showCopyright = false;

  @property({ type: Boolean }) hideToolbar = false;
  @property({ type: Boolean }) forceToolbar = false;

  // What stands beside them
  @property({ attribute: false }) extraButtons?: FormExtraButton[];
  @property({ attribute: false }) detailComponent?: DetailComponent;

  // Earlier answers
  @property({ attribute: false }) history?: FormData[];
  @property({ type: Boolean }) forceHistory = false;

  // How it fits into its place
  /** The form fills its place and scrolls; else it is as high as its fields. */
  @property({ attribute: false }) scrollable = true;
  @property({ type: Boolean }) notAbsolute = false;
  @property({ type: Boolean }) isPdf = false;
  @property({ type: Boolean }) isKeyboardStateLocked = false;
  @property({ type: Boolean }) hideOptional = false;
  @property({ type: Boolean }) hidePageTitle = false;
  /** Descriptions also stand in readonly forms. */
  @property({ type: Boolean }) forceDescription = false;
  /** The first field takes the focus, on the desktop. */
  @property({ type: Boolean }) focusForm = false;
  @property({ type: Boolean }) useGallery = false;
  @property({ type: Boolean }) preventTagLoading = false;

  get isMission(): boolean {
    return this.formType === 'mission';
  }
  /** The page that is open is kept for when the form is opened again. */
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
  /** Titles stand before the answers, not above. */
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

  /** Where one goes back and forth, a bar tells how far one is; elsewhere each page has its step. */
  get isSimpleProgressBar(): boolean {
    return !this.showWizard && (this.isLesson || Boolean(this.formExtraOptions?.showBack));
  }
  /** Steps or tabs say which page is shown. */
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

  /** As high as its fields, without a scrolling area of its own. */
  get hasNaturalHeight(): boolean {
    return !this.scrollable || this.isPdf || this.isInline || this.isInlineRow || this.isInlineRowNarrow;
  }
  /** All pages stand one below the other: what is read or printed is not gone through. */
  get isStacked(): boolean {
    const isRead = this.forceReadonly && this.showRecap === false && !this.showTabs && !this.showVerticalTabs && !this.isLesson;
    return this.isPdf || this.isInline || this.isInlineRow || isRead;
  }
  get hasRecap(): boolean {
    return this.showRecap !== false && !this.isStacked;
  }

  /** It has steps or buttons of its own; small forms within other things have neither. */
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
