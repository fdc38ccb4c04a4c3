/** The steps that every overlay shares: its id, its place in the document, presenting and dismissing. */
import { isEmulatedPreview } from '../helpers/device';
import { keepLeaving } from './leaving';
import { FocusHolder, holdFocus, releaseFocus } from './overlay-focus';

/** What an overlay answers when it closes. */
export interface DismissDetail<Data = unknown> {
  data?: Data;
  role?: string;
  /** The overlay closed itself without a choice, such as a half sheet that was swiped down. */
  overlayDismiss: boolean;
}

export type OverlayPhase = 'willPresent' | 'didPresent' | 'willDismiss' | 'didDismiss';

/** The face that alerts, toasts, action sheets and modals have in common. */
export interface Overlay extends FocusHolder {
  /** From the start of presenting to the start of dismissing. */
  presented: boolean;
  /** Keeps the id that it was given, and stays when the top overlay is dismissed without an id. */
  pinned: boolean;
  /** Inside a modal: the application component, if that is its content. */
  componentInstance?: object;
  /** Inside a modal: the element that is its content. */
  dialogContentElement?: HTMLElement;
  /** False for what leaves the page behind it in use, such as a toast. */
  takesFocus(): boolean;
  raise(phase: OverlayPhase, detail?: DismissDetail): void;
  present(): Promise<void>;
  dismiss(data?: unknown, role?: string, overlayDismiss?: boolean): Promise<void>;
  onDidPresent(callback?: () => void): Promise<void>;
  onWillDismiss(callback?: (detail: DismissDetail) => void): Promise<DismissDetail>;
  onDidDismiss<Data = unknown>(callback?: (detail: DismissDetail<Data>) => void): Promise<DismissDetail<Data>>;
}

export type OverlayKind = 'Modal' | 'Alert' | 'Toast' | 'ActionSheet';

export const overlayEvent = (kind: OverlayKind, phase: OverlayPhase): string =>
  `ion${kind}${phase.charAt(0).toUpperCase()}${phase.slice(1)}`;

/** Role of a dismissal by a click beside the overlay. */
export const BACKDROP = 'backdrop';

let nextOverlayId = 1;

/** Gives the overlay its options, its id and its place in the document; resolves when it has loaded. */
export async function attachOverlay<T extends Overlay>(element: T, options: object, parent?: Element | null): Promise<T> {
  setMembers(element, options);
  if (!(element.overlayId > 0)) element.overlayId = nextOverlayId++;
  else if (!element.pinned && element.overlayId >= nextOverlayId) nextOverlayId = element.overlayId + 1;
  (parent ?? overlayParent((options as { isDevice?: boolean }).isDevice)).append(element);
  await (element as { updateComplete?: Promise<unknown> }).updateComplete;
  return element;
}

/** Where overlays stand: in the application's root, or inside the device frame that shows it. */
export function overlayParent(isDevice?: boolean): Element {
  const selector = isEmulatedPreview() || isDevice ? 'zux-device > .device-content' : 'zux-app';
  return document.querySelector(selector) ?? document.body;
}

export async function presentOverlay(overlay: Overlay, animate?: () => Promise<unknown> | void): Promise<void> {
  if (overlay.presented) return;
  overlay.presented = true;
  overlay.raise('willPresent');
  if (overlay.takesFocus()) holdFocus(overlay);
  await animate?.();
  // Dismissed while it was still coming in: that has been told already.
  if (!overlay.presented) return;
  markOverlayAnimationFinished(overlay);
  overlay.raise('didPresent');
}

export async function dismissOverlay(
  overlay: Overlay,
  data?: unknown,
  role?: string,
  overlayDismiss = false,
  animate?: () => Promise<unknown> | void,
): Promise<void> {
  if (overlay.presented) await keepLeaving(leave(overlay, { data, role, overlayDismiss }, animate));
}

async function leave(overlay: Overlay, detail: DismissDetail, animate?: () => Promise<unknown> | void): Promise<void> {
  overlay.presented = false;
  // What leaves takes no more orders.
  overlay.addEventListener('click', (event) => event.stopPropagation(), true);
  overlay.raise('willDismiss', detail);
  releaseFocus(overlay);
  await animate?.();
  overlay.raise('didDismiss', detail);
  overlay.remove();
}

/** Resolves with the detail of the element's next event of that name. */
export function waitForEvent<Detail = unknown>(
  element: EventTarget,
  name: string,
  callback?: (detail: Detail) => void,
): Promise<Detail> {
  return new Promise((resolve) => {
    const listener = (event: Event): void => {
      // The same event of an overlay inside this one climbs through here too.
      if (event.composedPath()[0] !== element) return;
      element.removeEventListener(name, listener);
      const { detail } = event as CustomEvent<Detail>;
      callback?.(detail);
      resolve(detail);
    };
    element.addEventListener(name, listener);
  });
}

interface AnimatedContent {
  onAnimationFinished?: () => void;
  markForCheck?: () => void;
  cd?: { markForCheck(): void };
}

/** Tells what is inside an overlay that it has come to rest: time for heavy parts to be built. */
export function markOverlayAnimationFinished(overlay: Pick<Overlay, 'componentInstance' | 'dialogContentElement'>): void {
  const component = overlay.componentInstance as AnimatedContent | undefined;
  if (component) {
    if (typeof component.onAnimationFinished === 'function') component.onAnimationFinished();
    else setMember(component, 'isAnimationFinished', true);
    if (typeof component.markForCheck === 'function') component.markForCheck();
    else component.cd?.markForCheck();
  } else if (overlay.dialogContentElement) {
    setMember(overlay.dialogContentElement, 'isAnimationFinished', true);
    setMember(overlay.dialogContentElement, 'waitForModalLoaded', false);
  }
}

/** Sets a member of a component or an element; where it holds a signal, the signal gets the value. */
export function setMember(target: object, name: string, value: unknown): void {
  const current: unknown = Reflect.get(target, name);
  if (typeof current === 'function' && 'set' in current && typeof current.set === 'function') current.set(value);
  else Reflect.set(target, name, value);
}

/** Sets what has a value; the others keep their defaults. */
export function setMembers(target: object, values: object): void {
  for (const [name, value] of Object.entries(values)) if (value !== undefined) setMember(target, name, value);
}
