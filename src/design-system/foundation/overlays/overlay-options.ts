/** What callers give to the overlays. */
import type { ButtonConfig } from '../helpers/actions';

/**
 * Why a modal is to close: by Escape, the way back, a swipe or a press beside it; because another page shows, which it would
 * cover; or because its user signs out.
 */
export type LeaveReason = 'back' | 'page' | 'logout';

export interface AlertButton {
  text: string;
  /** The refusing button. */
  cancel?: boolean;
  cssClass?: string;
  /** `newName` is the text of a rename alert. */
  handler?: (result: { newName?: string }) => unknown;
}

export interface AlertOptions {
  /** Title and message are markup. */
  header?: string | null;
  message?: string | null;
  icon?: string | null;
  img?: string | null;
  badge?: { text?: string; cssClass?: string } | null;
  link?: { text?: string; url?: string } | null;
  buttons?: AlertButton[];
  /** Asks for a text, beginning with `renameValue`. */
  rename?: boolean;
  renameValue?: string;
  /** Also chooses the colour of the icon: "danger", "success", "app-color". With "badge" the icon stands in a tag. */
  cssClass?: string | null;
  overlayId?: number;
  pinned?: boolean;
  isDevice?: boolean;
}

export interface ToastExtraButton {
  icon?: () => string;
  text?: () => string;
  color?: () => string;
  cssClass?: () => string;
  handler?: (selection: unknown[] | undefined, toast: HTMLElement & { dismiss(data?: unknown): Promise<void> }) => unknown;
  /** The button opens a menu. */
  contextMenuActions?: { contentButtons: ContextMenuButton[]; dialogTitle?: string; subDialogTitle?: string };
}

/** A source of percentages: an event emitter or a stream. */
export interface ProgressSource {
  subscribe(listener: (percentage: number) => void): { unsubscribe(): void };
}

export interface ToastOptions {
  message?: string;
  subMessages?: string[];
  /** Milliseconds; 0 stays until it is dismissed. */
  duration?: number;
  position?: string;
  cssClass?: string | null;
  icon?: string | null;
  iconColor?: string | null;
  image?: string | null;
  /** The image is shown whole. */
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
  /** A click beside the sheet does not close it. */
  preventOverlayClick?: boolean;
  /** For the menu that takes its place on the desktop. */
  placement?: 'below' | 'above';
  isDevice?: boolean;
}

export interface ContextMenuButton extends ButtonConfig {
  selected?: boolean;
  /** A switch; `selectedFn` tells its state. */
  isToggle?: boolean;
  selectedFn?: () => boolean;
  hasDivider?: boolean;
  /** A person, shown with an avatar. */
  userItem?: object;
}

/** Nothing for a button that cannot be chosen. */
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

/** Puts components of the framework into the page and destroys them. */
export interface FrameworkDelegate {
  attach(container: Element, component: unknown, props: object, classes: string[]): Promise<HTMLElement>;
  /** Draws it again after its members were changed from outside. */
  refresh(element: HTMLElement): void;
  remove(element: HTMLElement): void;
}

/** What the modal itself reads of the properties that it hands to its content. */
export interface ModalContentProps {
  /** On the phone a sheet from below that covers this share of the height, one half if none is given. */
  half?: boolean;
  coeffHalf?: number;
  /** Pixels. */
  width?: number;
  /** On the desktop: `small`, `medium`, `large`, or `auto` to follow the content. */
  height?: unknown;
  /** Pixels from the left. */
  position?: number;
  /** The modal opens beside this element. */
  hostElement?: Element;
  /** The list that opens there takes the anchor's width and the room that is free. */
  dialogContentElement?: HTMLElement;
  [name: string]: unknown;
}

export interface OverlayModalOptions {
  /** A tag, an element, or a component of the framework. */
  component: unknown;
  /** Given to the content; the modal reads `ModalContentProps` of them. */
  componentProps?: object;
  /** Classes also choose how the modal looks and behaves, such as "fullscreen" or "quickview". */
  cssClass?: string | null;
  delegate?: FrameworkDelegate;
  enterAnimation?: string | null;
  leaveAnimation?: string | null;
  /** Seconds. */
  modalEnterAnimationDuration?: number;
  modalLeaveAnimationDuration?: number;
  /** Uses a named slide on the desktop too, where boxes otherwise fade in. */
  forceCustomAnimationOnWeb?: boolean;
  showBackdrop?: boolean;
  enableBackdropDismiss?: boolean;
  /** The part of the page that the modal fills, instead of the whole page. */
  host?: Element | null;
  /** Arrows that page the slides inside, on the desktop. */
  navigable?: boolean;
  displayFullscreenButton?: boolean;
  swipeRightToClose?: boolean;
  /** The content stays hidden until it raises "contentLoaded". */
  waitForContentLoaded?: boolean;
  watermarkLogo?: string | null;
  overlayId?: number;
  pinned?: boolean;
  isDevice?: boolean;
}
