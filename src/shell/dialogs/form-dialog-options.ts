/** What callers of the form dialog may ask for. */
import type { ModalOptions } from '@core/ui/dialog.service';
import type { Type } from '@angular/core';
import type { FormSettings } from '@forms/app/form-inputs';
import type { FormData, FormExtraOptions } from '@forms/engine/form-options';

/** What buttons and their handlers see of the dialog. */
export interface FormDialog {
  readonly validity: boolean;
  closeModal(data?: unknown, role?: string): Promise<void>;
  setLoading(isLoading: boolean): void;
}

type Answers = FormData;
type Look = 'color' | 'type' | 'size' | 'shape' | 'fill' | 'rippleType' | 'cssClass' | 'icon' | 'iconSlot';

/** A button of the footer, or an entry of the menu. All of it may depend on the answers of now. */
export interface FormDialogAction extends Partial<Record<Exclude<Look, 'type'>, (data: Answers) => string | null | undefined>> {
  /** Of a button; of an entry of the menu the type itself. */
  type?: string | ((data: Answers) => string);
  text(data: Answers): string;
  /** An entry of the menu keeps the dialog open by answering exactly true. */
  handler?(data: Answers, page: FormDialog): unknown;
  isVisible?(data: Answers, page: FormDialog): boolean;
  /** Without it the button waits for good answers. */
  isDisabled?(data: Answers, form: { validity: boolean } | undefined): boolean;
  isAnimated?(data: Answers): boolean;
  /** The entry also stands in the footer. */
  showInFormFooter?: boolean;
}

export interface FormDialogExtraOptions extends FormExtraOptions {
  /** The first page gives the dialog its title. */
  useSlideTitle?: boolean;
  /** The menu waits for good answers, on the phone. */
  validateMore?: boolean;
  /** Further icons in the head, on the phone. */
  extraEndActions?: { icon: string; text?: string; handler(): unknown }[];
  /** Decides whether the answers may be saved: the dialog closes when it calls what it is given. */
  saveValidateFn?(save: () => unknown, data: Answers): unknown;
  extraData?: unknown;
}

/** What the dialog itself goes by. */
export interface FormDialogSettings {
  /** The key of a text, or the text. */
  title?: string;
  hideCloseButton?: boolean;
  saveText?: string;
  hideSaveButton?: boolean;
  /** On the phone the save button stands below the form, not above. */
  showSaveAsFooter?: boolean;
  /** On the web the buttons stand within the form. */
  showSaveAsAdvancedFooter?: boolean;
  readonly?: boolean;
  /** What is read may be changed after all. */
  editable?: boolean;
  /** Whoever leaves a new record may keep it as a draft. */
  allowDraft?: boolean;
  disableCloseAlert?: boolean;
  footerButtons?: FormDialogAction[];
  secondaryActions?: FormDialogAction[];
  /** In place of the icon that opens the menu. */
  moreText?: string;
  /** The head has a button that makes the dialog as large as the window, on the web. */
  showExpand?: boolean;
  showHeader?: boolean;
  /** What people say about the record stands beside the form, on the web. */
  allowComments?: boolean;
  /** The collection of that record, and its id. */
  commentsEntityType?: string;
  commentsEntityRef?: string;
  /** These fields begin with what they held when the dialog was saved last. */
  keepValueFields?: string[];
  /** Is given the answers each time that somebody stops typing. */
  autosaveCallback?: (data: Answers) => unknown;
  /** "auto": as high as its form. */
  height?: 'small' | 'medium' | 'large' | 'auto';
  /** Of the form itself. */
  style?: string;
  /** Stands beside the form where there is room, on the web, and is given the `answers` of now. */
  beside?: Type<{ answers: unknown }>;
  /** Somebody has typed this already: leaving asks. */
  isUnsaved?: boolean;
  /** Is given what somebody has entered and not saved when the session ends. */
  keepUnsaved?: (data: Answers) => Promise<unknown>;
}

/** What the modal reads. */
interface ModalSettings {
  width?: number;
  half?: boolean;
  coeffHalf?: number;
  enterAnimation?: string;
  leaveAnimation?: string;
}

export interface FormDialogOptions extends FormDialogSettings, Omit<FormSettings, keyof FormDialogSettings>, ModalSettings {
  /** The record gets no tenant. */
  noTenant?: boolean;
}

type Place = 'host' | 'currentModalContext' | 'waitForContentLoaded' | 'overlayId' | 'isDevice';

/** The argument of `showFormDynamic`. */
export interface FormDynamicDialogOptions extends Pick<ModalOptions, Place> {
  /** The answers to begin with. The dialog works on a copy. */
  data?: object | null;
  options?: FormDialogOptions;
  /** Null for a close button without icon. */
  topLeftIcon?: string | null;
  /** With "quickview" it stands at the side of the page. */
  modalCssClass?: string;
  scrollable?: boolean;
  formExtraOptions?: FormDialogExtraOptions;
}

/** The answers, unless the dialog was left without saving. "draft": they are not complete. */
export interface FormDialogResult<Data = FormData> {
  data?: Data | null;
  role?: 'draft' | (string & {});
}
