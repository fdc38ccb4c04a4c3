/** The types of a form's settings, questions and events. */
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

/** The answers by the names of the questions. */
export type FormData = Record<string, unknown>;

/** A question with the members that only the form element knows. */
export interface FormQuestion extends FormField {
  /** Each change of the answer also stores the time. */
  allowTime?: boolean;
  removable?: boolean;
  hideTooltip?: boolean;
  fieldSize?: string;
  /** The button is shown among the questions instead of below them. */
  inline?: boolean;
  color?: string;
  disabledHandler?(data: FormData): boolean;
  /** Called when the user presses Enter in a text input. */
  enterPressed?(data: FormData, form: Element): unknown;
}

export interface FormPage extends Omit<FormSlide, 'items'> {
  items: FormQuestion[];
  /** In combined forms: called instead of going on to the next page. */
  submitFn?(...args: unknown[]): unknown;
}

export interface FormExtraOptions {
  /** The index of the page that opens first. */
  slideIndex?: number;
  /** Several small forms in one: Enter goes to the next input, and pages may have a `submitFn`. */
  combinedForms?: boolean;
  preventScrollHeight?: boolean;
  hideProgressIndicator?: boolean;
  showBack?: boolean;
  forceSave?: boolean;
  /** The page around the form has the button that leads to the next page, so the form needs none. */
  hasOwnNext?: boolean;
}

/** A button that the page around the form adds. Its text, icon and colour depend on the answers. */
export interface FormExtraButton {
  text?(data: FormData): string;
  icon?(data: FormData): string;
  color?(data: FormData): string;
  isDisabled?(data: FormData): boolean | null | undefined;
  handler?(data: FormData, event: null, form: HTMLElement): unknown;
  /** "toggleEditMode" asks the page around the form to make the record editable. */
  actionType?: string;
  /** The entries of the menu that the button opens. */
  contextMenuActions?: { contentButtons?: ContextMenuButton[]; dialogTitle?: string };
}

export interface FieldChangedEvent {
  field: FormQuestion;
  value: unknown;
  name?: unknown;
  opValues?: unknown;
  /** The operator, when the field is a filter. */
  operator?: unknown;
}

export interface SlideChangedEvent {
  /** The position of the page; the recap counts as a page. */
  index: number;
  /** The page has an answer. */
  isValid?: boolean;
  /** What the user has tapped to come here. */
  transition?: SlideTransition;
  isSummaryPage: boolean;
}
export type SlideTransition = 'progress-indicator' | 'recap';

/** Sent when an answer in a quiz has to be marked before the quiz goes on. */
export interface SlideAnsweredEvent {
  index: number;
  field?: FormQuestion;
  data: unknown;
  showAnswers?: boolean;
  hasFeedback?: boolean;
}
