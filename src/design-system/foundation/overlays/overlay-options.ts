/** The options with which callers open overlays. */
import type { ButtonConfig } from '@helpers/actions';

/**
 * Why a modal should close: Escape, the back button, a swipe or a press beside it ("back"); another page opens, which the
 * modal would cover ("page"); or the user signs out ("logout").
 */
export type LeaveReason = 'back' | 'page' | 'logout';

export interface AlertButton {
  text: string;
  /** Marks the button that refuses. */
  cancel?: boolean;
  cssClass?: string;
  /** `newName` is the text that was entered in a rename alert. */
  handler?: (result: { newName?: string }) => unknown;
}

export interface AlertOptions {
  /** Title and message can contain markup. */
  header?: string | null;
  message?: string | null;
  icon?: string | null;
  img?: string | null;
  badge?: { text?: string; cssClass?: string } | null;
  link?: { text?: string; url?: string } | null;
  buttons?: AlertButton[];
  /** Asks for a text, which begins as `renameValue`. */
  rename?: boolean;
  renameValue?: string;
  /** Also sets the colour of the icon: "danger", "success" or "app-color". With "badge", the icon stands in a tag. */
  cssClass?: string | null;
  overlayId?: number;
  pinned?: boolean;
  isDevice?: boolean;
  /** Takes the question back. The answer is then null. */
  signal?: AbortSignal;
}

export interface ToastExtraButton {
  icon?: () => string;
  text?: () => string;
  color?: () => string;
  cssClass?: () => string;
  handler?: (selection: unknown[] | undefined, toast: HTMLElement & { dismiss(data?: unknown): Promise<void> }) => unknown;
  /** Opens this menu when the button is pressed. */
  contextMenuActions?: { contentButtons: ContextMenuButton[]; dialogTitle?: string; subDialogTitle?: string };
}

/** Sends percentages: an event emitter or a stream. */
export interface ProgressSource {
  subscribe(listener: (percentage: number) => void): { unsubscribe(): void };
}

export interface ToastOptions {
  message?: string;
  subMessages?: string[];
  /** In milliseconds; with 0, the toast stays until it is closed. */
  duration?: number;
  position?: string;
  cssClass?: string | null;
  icon?: string | null;
  iconColor?: string | null;
  image?: string | null;
  /** Shows the whole image, without cutting its edges. */
  imageContained?: boolean;
  rightMediaSrc?: string | null;
  extraButtons?: ToastExtraButton[];
  closable?: boolean;
  showCloseButton?: boolean;
  closeButtonText?: string;
  closeButtonIcon?: boolean;
  progressEvent?: ProgressSource | null;
  showBackdrop?: boolean;
  fullscreen?: boolean;
  maxLength?: number;
  link?: string;
}

export interface ActionSheetOptions {
  buttons?: ButtonConfig[];
  heading?: string;
  cardHeader?: { title?: string; img?: string; cssClass?: string };
  footer?: { text?: string; actionableText?: { text: string; handler: () => unknown } };
  cssClass?: string;
  /** A press beside the sheet does not close it. */
  preventOverlayClick?: boolean;
  /** Where to open the menu that replaces the sheet on the desktop. */
  placement?: 'below' | 'above';
  isDevice?: boolean;
}

export interface ContextMenuButton extends ButtonConfig {
  selected?: boolean;
  /** The entry is a switch; `selectedFn` tells whether it is on. */
  isToggle?: boolean;
  selectedFn?: () => boolean;
  hasDivider?: boolean;
  /** The entry is a person, shown with an avatar. */
  userItem?: object;
}

/** For each entry whether it is selected; null for one that can't be selected. */
export type MenuSelection = (boolean | null)[];

export const initialSelection = (buttons: ContextMenuButton[]): MenuSelection =>
  buttons.map(({ disabled, selected }) => (disabled ? null : Boolean(selected)));

export interface ContextMenuOptions {
  hostElement: Element;
  placement?: 'below' | 'above';
  contentButtons?: ContextMenuButton[];
  multipleSelection?: boolean;
  selectedItems?: MenuSelection | null;
  className?: string | null;
  dialogTitle?: string | null;
  subDialogTitle?: string | null;
  isDevice?: boolean;
  contextMenuOpened?: { emit(detail?: unknown): unknown };
  contextMenuClosed?: { emit(detail?: unknown): unknown };
}

/** Creates and destroys components of the application's framework within the page. */
export interface FrameworkDelegate {
  attach(container: Element, component: unknown, props: object, classes: string[]): Promise<HTMLElement>;
  /** Draws the component again after its fields were set from outside. */
  refresh(element: HTMLElement): void;
  remove(element: HTMLElement): void;
}

/** The properties of the content that the modal itself reads, too. */
export interface ModalContentProps {
  /** On a phone, the modal is a sheet from below that covers this share of the height, or half of it. */
  half?: boolean;
  coeffHalf?: number;
  /** In pixels. */
  width?: number;
  /** On the desktop "small", "medium", "large", or "auto" for the height of the content. */
  height?: unknown;
  /** The distance from the left, in pixels. */
  position?: number;
  /** The modal opens beside this element. */
  hostElement?: Element;
  /** A list within the modal that gets the width of `hostElement` and the free height beside it. */
  dialogContentElement?: HTMLElement;
  [name: string]: unknown;
}

export interface OverlayModalOptions {
  /** A tag, an element, or a component of the application's framework. */
  component: unknown;
  /** Set on the content. The modal itself reads those in `ModalContentProps`. */
  componentProps?: object;
  /** Classes also decide how the modal looks and behaves, such as "fullscreen" or "quickview". */
  cssClass?: string | null;
  delegate?: FrameworkDelegate;
  enterAnimation?: string | null;
  leaveAnimation?: string | null;
  /** In seconds. */
  modalEnterAnimationDuration?: number;
  modalLeaveAnimationDuration?: number;
  /** Plays the named animation also on the desktop, where modals otherwise fade in. */
  forceCustomAnimationOnWeb?: boolean;
  showBackdrop?: boolean;
  enableBackdropDismiss?: boolean;
  /** The part of the page that the modal fills, instead of the whole page. */
  host?: Element | null;
  /** On the desktop, shows arrows that move between the slides within the modal. */
  navigable?: boolean;
  displayFullscreenButton?: boolean;
  swipeRightToClose?: boolean;
  /** Keeps the content hidden until its event "contentLoaded". */
  waitForContentLoaded?: boolean;
  watermarkLogo?: string | null;
  overlayId?: number;
  pinned?: boolean;
  isDevice?: boolean;
}
