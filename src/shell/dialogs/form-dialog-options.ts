/** The options of the form dialog. */
import type { ModalOptions } from '@core/ui/dialog.service';
import type { Type } from '@angular/core';
import type { FormSettings } from '@forms/app/form-inputs';
import type { FormData, FormExtraOptions } from '@forms/engine/form-options';

/** The dialog as its buttons and their handlers see it. */
export interface FormDialog {
  readonly validity: boolean;
  closeModal(data?: unknown, role?: string): Promise<void>;
  setLoading(isLoading: boolean): void;
}

type Answers = FormData;
type Look = 'color' | 'type' | 'size' | 'shape' | 'fill' | 'rippleType' | 'cssClass' | 'icon' | 'iconSlot';

/** A button of the footer or an entry of the menu. Its look may depend on the present answers. */
export interface FormDialogAction extends Partial<Record<Exclude<Look, 'type'>, (data: Answers) => string | null | undefined>> {
  /** The type of a button is a function of the answers, that of an entry of the menu a plain text. */
  type?: string | ((data: Answers) => string);
  text(data: Answers): string;
  /** When an entry of the menu answers exactly true, the dialog stays open. */
  handler?(data: Answers, page: FormDialog): unknown;
  isVisible?(data: Answers, page: FormDialog): boolean;
  /** Without it the button is disabled until all answers are valid. */
  isDisabled?(data: Answers, form: { validity: boolean } | undefined): boolean;
  isAnimated?(data: Answers): boolean;
  /** Shows the entry of the menu in the footer as well. */
  showInFormFooter?: boolean;
}

export interface FormDialogExtraOptions extends FormExtraOptions {
  /** The title of the form's first page becomes the title of the dialog. */
  useSlideTitle?: boolean;
  /** On the phone: the menu is disabled until all answers are valid. */
  validateMore?: boolean;
  /** On the phone: further icons in the head. */
  extraEndActions?: { icon: string; text?: string; handler(): unknown }[];
  /** Decides whether the answers may be saved. The dialog saves and closes when this calls `save`. */
  saveValidateFn?(save: () => unknown, data: Answers): unknown;
  extraData?: unknown;
}

/** Options of the dialog itself. */
export interface FormDialogSettings {
  /** The key of a text, or the text. */
  title?: string;
  hideCloseButton?: boolean;
  saveText?: string;
  hideSaveButton?: boolean;
  /** On the phone: the save button stands below the form instead of above it. */
  showSaveAsFooter?: boolean;
  /** On the web: the buttons stand within the form. */
  showSaveAsAdvancedFooter?: boolean;
  readonly?: boolean;
  /** A read-only form has a button with which people can start to edit it. */
  editable?: boolean;
  /** People who leave a new record can keep it as a draft. */
  allowDraft?: boolean;
  disableCloseAlert?: boolean;
  footerButtons?: FormDialogAction[];
  secondaryActions?: FormDialogAction[];
  /** Replaces the icon that opens the menu. */
  moreText?: string;
  /** On the web: a button in the head makes the dialog as large as the window. */
  showExpand?: boolean;
  showHeader?: boolean;
  /** On the web: shows the comments on the record beside the form. */
  allowComments?: boolean;
  /** The collection of that record, and its id. */
  commentsEntityType?: string;
  commentsEntityRef?: string;
  /** These fields begin with the values that they had when this dialog was last saved. */
  keepValueFields?: string[];
  /** Called with the answers whenever the user stops typing. */
  autosaveCallback?: (data: Answers) => unknown;
  /** With "auto" the dialog is as high as its form. */
  height?: 'small' | 'medium' | 'large' | 'auto';
  /** The style of the form itself. */
  style?: string;
  /** On the web: a component that is shown beside the form where there is room. It gets the present `answers`. */
  beside?: Type<{ answers: unknown }>;
  /** The given answers are not saved yet, so the dialog asks before it is left. */
  isUnsaved?: boolean;
  /** Called with unsaved answers when the session ends. */
  keepUnsaved?: (data: Answers) => Promise<unknown>;
}

/** Options of the modal. */
interface ModalSettings {
  width?: number;
  half?: boolean;
  coeffHalf?: number;
  enterAnimation?: string;
  leaveAnimation?: string;
}

export interface FormDialogOptions extends FormDialogSettings, Omit<FormSettings, keyof FormDialogSettings>, ModalSettings {
  /** The record gets no reference to a company. */
  noTenant?: boolean;
}

type Place = 'host' | 'currentModalContext' | 'waitForContentLoaded' | 'overlayId' | 'isDevice';

/** The argument of `showFormDynamic`. */
export interface FormDynamicDialogOptions extends Pick<ModalOptions, Place> {
  /** The first answers. The dialog works on a copy. */
  data?: object | null;
  options?: FormDialogOptions;
  /** Null shows a close button without an icon. */
  topLeftIcon?: string | null;
  /** With "quickview" the dialog opens at the side of the page. */
  modalCssClass?: string;
  scrollable?: boolean;
  formExtraOptions?: FormDialogExtraOptions;
}

/**
 * The result of the dialog. `data` is missing when the dialog was left without saving. With the role "draft" the answers are
 * incomplete.
 */
export interface FormDialogResult<Data = FormData> {
  data?: Data | null;
  role?: 'draft' | (string & {});
}
