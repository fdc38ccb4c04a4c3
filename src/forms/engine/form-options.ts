/** What a form can be asked to be, what it reads of a definition, and what it tells. */
import type { ContextMenuButton } from '@design-system/foundation/overlays/overlay-options';
import type { FormSlide } from '@models/form-definition/definition';
import type { FormField } from '@models/form-field';

export type FormType =
  | 'mission'
  | 'service'
  | 'workflow'
  | 'kanban'
  | 'waitlist'
  | 'lesson'
  | 'lesson-question-result'
  | 'form-creator-block'
  | 'form-creator-preview'
  | 'form-creator-preview-workflow'
  | 'form-creator-preview-kanban'
  | 'form-creator-preview-lesson';

/** The answers. Everything about a question stands under its name. */
export type FormData = Record<string, unknown>;

/** A question as the engine reads it. */
export interface FormQuestion extends FormField {
  /** Each change also stores when it was made. */
  allowTime?: boolean;
  removable?: boolean;
  hideTooltip?: boolean;
  fieldSize?: string;
  /** A button that stands among the questions, not below them. */
  inline?: boolean;
  color?: string;
  disabledHandler?(data: FormData): boolean;
  /** Takes the Enter key of a text input. */
  enterPressed?(data: FormData): unknown;
}

export interface FormPage extends Omit<FormSlide, 'items'> {
  items: FormQuestion[];
  /** Takes the place of going on to the next page, in combined forms. */
  submitFn?(...args: unknown[]): unknown;
}

export interface FormExtraOptions {
  /** The number of the page that opens first. */
  slideIndex?: number;
  /** Several small forms in one: Enter goes on to the next input, and pages may have a `submitFn`. */
  combinedForms?: boolean;
  preventScrollHeight?: boolean;
  hideProgressIndicator?: boolean;
  showBack?: boolean;
  forceSave?: boolean;
  /** Whoever opens the form has the button to the next page beside its own. */
  hasOwnNext?: boolean;
}

/** A button that whoever opens the form adds to it. What it looks like follows from the answers. */
export interface FormExtraButton {
  text?(data: FormData): string;
  icon?(data: FormData): string;
  color?(data: FormData): string;
  isDisabled?(data: FormData): boolean | null | undefined;
  handler?(data: FormData, event: null, form: HTMLElement): unknown;
  /** "toggleEditMode" asks the page to let people edit what they read. */
  actionType?: string;
  /** The button opens a menu. */
  contextMenuActions?: { contentButtons?: ContextMenuButton[]; dialogTitle?: string };
}

/** A user and the pages shared with them, by title or whole. */
export type SharedPages = [user: object, pages: (string | FormPage)[]];

export interface FieldChangedEvent {
  field: FormQuestion;
  value: unknown;
  name?: unknown;
  opValues?: unknown;
  /** Of a filter. */
  operator?: unknown;
}

export interface SlideChangedEvent {
  /** The position of the page: the recap counts. */
  index: number;
  /** The page has an answer. */
  isValid?: boolean;
  /** What was tapped to get here. */
  transition?: SlideTransition;
  isSummaryPage: boolean;
}
export type SlideTransition = 'progress-indicator' | 'recap';

/** The answer to a question of a quiz is to be judged before the quiz goes on. */
export interface SlideAnsweredEvent {
  index: number;
  field?: FormQuestion;
  data: unknown;
  showAnswers?: boolean;
  hasFeedback?: boolean;
}
