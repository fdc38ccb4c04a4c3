/** Everything that pages may set on a form. `app-form-dynamic` takes it one by one, or all at once as `settings`. */
import { Directive, Input } from '@angular/core';
import type { LessonType } from '@design-system/foundation/helpers/lessons';
import type { FormSession } from '@design-system/foundation/helpers/conditions/session-placeholders';
import type { FormData, FormExtraButton, FormExtraOptions, FormPage, FormType } from '@forms/engine/form-options';
import type { FormField } from '@models';
import type { WorkflowStep } from '@models/form-definition/definition';
import type { DetailComponent, ModelClass } from '@models/model-metadata';
import type { SharedWith } from './permissions';

@Directive()
export abstract class FormInputs {
  // What it asks for
  /** The fields come from this model. */
  @Input() collectionName?: string | ModelClass | null;
  /** The fields, without pages. */
  @Input() formDefinition?: FormField[] | null;
  @Input() slides?: FormPage[] | null;
  /** The form writes into this very record. */
  /** A record, or answers. */
  @Input() data?: object | null;
  /** What its rules ask of the session, where it belongs to a certain store: see `sessionAt`. */
  @Input() formSession?: FormSession;
  @Input() suffix = '';
  @Input() formType?: FormType;
  /** False puts all fields on one page. */
  @Input() showTabs = true;
  @Input() ignoreRequired = false;
  /** Rewrites the pages before they are shown. */
  @Input() slidesTransform?: (slides: FormPage[], readonly: boolean, data?: FormData | null) => FormPage[];
  @Input() readonly = false;
  @Input() currentWorkflowStep?: WorkflowStep | null;
  @Input() isSharingMode = false;
  @Input() sharedWith?: SharedWith | null;

  // What stands around the pages
  @Input() showRecap = false;
  @Input() showPreview?: boolean;
  @Input() showSave?: boolean;
  @Input() saveText?: string;
  @Input() showWizard?: boolean;
  @Input() showVerticalTabs?: boolean;
  /** It opens with the tab that was open last in a form of the same kind. */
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
  /** Seconds. */
  @Input() timer?: number | null;
  @Input() lockSwipes?: boolean;

  // How it behaves and looks
  @Input() focusForm = true;
  /** It asks to be saved as soon as nobody types for a moment. */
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
