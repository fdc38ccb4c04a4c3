/** All settings that pages may give to a form. `app-form-dynamic` takes each as an input of its own, or all together as `settings`. */
import { Directive, Input } from '@angular/core';
import type { LessonType } from '@helpers/lessons';
import type { FormSession } from '@helpers/conditions/session-placeholders';
import type { FormData, FormExtraButton, FormExtraOptions, FormPage, FormType } from '@forms/engine/form-options';
import type { FormField } from '@models';
import type { WorkflowStep } from '@models/form-definition/definition';
import type { DetailComponent, ModelClass } from '@models/model-metadata';
import type { SharedPages } from '@forms/rules/shared-pages';

@Directive()
export abstract class FormInputs {
  // The questions
  /** The model from which the fields are taken. */
  @Input() collectionName?: string | ModelClass | null;
  /** A list of fields that is not divided into pages. */
  @Input() formDefinition?: FormField[] | null;
  @Input() slides?: FormPage[] | null;
  /** The record or answers that the form shows. The form writes into this very object. */
  @Input() data?: object | null;
  /** The session that the form's rules refer to, for a form that belongs to a certain store (see `sessionAt`). */
  @Input() formSession?: FormSession;
  @Input() suffix = '';
  @Input() formType?: FormType;
  /** False puts all fields onto one page. */
  @Input() showTabs = true;
  @Input() ignoreRequired = false;
  /** Changes the pages before they are shown. */
  @Input() slidesTransform?: (slides: FormPage[], readonly: boolean, data?: FormData | null) => FormPage[];
  @Input() readonly = false;
  @Input() currentWorkflowStep?: WorkflowStep | null;
  @Input() isSharingMode = false;
  @Input() sharedWith?: SharedPages[] | null;

  // What is shown around the pages
  @Input() showRecap = false;
  @Input() showPreview?: boolean;
  @Input() showSave?: boolean;
  @Input() saveText?: string;
  @Input() showWizard?: boolean;
  @Input() showVerticalTabs?: boolean;
  /** The form opens with the tab that was last open in a form of the same kind. */
  @Input() saveSelectedTab?: boolean;
  @Input() showCopyright?: boolean;
  @Input() hideToolbar?: boolean;
  @Input() forceToolbar?: boolean;
  @Input() extraButtons?: FormExtraButton[] | null;
  @Input() detailComponent?: DetailComponent | null;
  @Input() formExtraOptions?: FormExtraOptions | null;
  @Input() hidePageTitle?: boolean;
  @Input() hideOptional?: boolean;
  @Input() forceDescription?: boolean;
  @Input() charts?: unknown[] | null;
  @Input() progress?: { value?: number } | null;
  @Input() history?: FormData[] | null;

  // Lessons
  @Input() lessonType?: LessonType;
  @Input() showAnswers?: boolean;
  /** The time for answering, in seconds. */
  @Input() timer?: number | null;
  @Input() lockSwipes?: boolean;

  // Behaviour and look
  @Input() focusForm = true;
  /** The form saves itself as soon as nobody has typed for a moment. */
  @Input() autosave?: boolean;
  @Input() formInputSize?: string;
  @Input() extraClass?: string;
  @Input() useGallery?: boolean;
  @Input() isPdf?: boolean;
  @Input() preventTagLoading?: boolean;
  @Input() forceMobile?: boolean;
  @Input() animated = false;
  @Input() isAnimationFinished?: boolean;
  @Input() scrollable = true;
  @Input() isKeyboardStateLocked = false;
  @Input() loaderClass = 'fixed';
  @Input() loaderSize = 'large';
}

export type FormSettings = Partial<{ [Name in keyof FormInputs]: FormInputs[Name] }>;
