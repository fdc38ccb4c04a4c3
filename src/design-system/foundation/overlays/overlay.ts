/** What all overlays have in common: their id, their place in the document, opening and closing. */
import { isEmulatedPreview } from '@helpers/device';
import { abovePage } from '@helpers/dom';
import { keepLeaving } from './leaving';
import { FocusHolder, holdFocus, releaseFocus } from './overlay-focus';

/** The answer of an overlay when it closes. */
export interface DismissDetail<Data = unknown> {
  data?: Data;
  role?: string;
  /** The overlay closed without a choice, such as a half sheet that was swiped down. */
  overlayDismiss: boolean;
}

export type OverlayPhase = 'willPresent' | 'didPresent' | 'willDismiss' | 'didDismiss';

/** What alerts, toasts, action sheets and modals have in common. */
export interface Overlay extends FocusHolder {
  /** True from the start of opening to the start of closing. */
  presented: boolean;
  /** Keeps the id that it was given, and stays open when the top overlay is closed without an id. */
  pinned: boolean;
  /** In a modal: the application's component, if that is the content. */
  componentInstance?: object;
  /** In a modal: the element of the content. */
  dialogContentElement?: HTMLElement;
  /** False for overlays that leave the page behind them in use, such as toasts. */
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

/** The role with which an overlay answers after a press beside it. */
export const BACKDROP = 'backdrop';

let nextOverlayId = 1;

/** An open overlay gets this id: then the next one must not get it, too. */
export function claimOverlayId(id: number): void {
  if (id === nextOverlayId) nextOverlayId++;
}

/** Gives the overlay its options, its id and its place in the document. Resolves when it has loaded. */
export async function attachOverlay<T extends Overlay>(element: T, options: object, parent?: Element | null): Promise<T> {
  setMembers(element, options);
  if (!(element.overlayId > 0)) element.overlayId = nextOverlayId++;
  else if (!element.pinned && element.overlayId >= nextOverlayId) nextOverlayId = element.overlayId + 1;
  // An element outside the document never finishes loading.
  if (parent && !parent.isConnected) throw new Error('The page of this dialog was left');
  (parent ?? overlayParent((options as { isDevice?: boolean }).isDevice)).append(element);
  await (element as { updateComplete?: Promise<unknown> }).updateComplete;
  return element;
}

/** The element to which overlays are added: the place above the page, or the device frame of a phone preview. */
export function overlayParent(isDevice?: boolean): Element {
  if (isEmulatedPreview() || isDevice) return document.querySelector('zux-device > .device-content') ?? document.body;
  return abovePage();
}

export async function presentOverlay(overlay: Overlay, animate?: () => Promise<unknown> | void): Promise<void> {
  if (overlay.presented) return;
  overlay.presented = true;
  overlay.raise('willPresent');
  if (overlay.takesFocus()) holdFocus(overlay);
  await animate?.();
  // The overlay was closed while it was still opening, which has been reported already.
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
  // A closing overlay takes no more clicks.
  overlay.addEventListener('click', (event) => event.stopPropagation(), true);
  overlay.raise('willDismiss', detail);
  releaseFocus(overlay);
  await animate?.();
  overlay.raise('didDismiss', detail);
  overlay.remove();
}

/** Resolves with the detail of the element's next event with this name. */
export function waitForEvent<Detail = unknown>(
  element: EventTarget,
  name: string,
  callback?: (detail: Detail) => void,
): Promise<Detail> {
  return new Promise((resolve) => {
    const listener = (event: Event): void => {
      // The same event of an overlay inside this one bubbles through here, too.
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

/** Tells the content of an overlay that the animation has ended, so that it can build its heavy parts. */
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

/** Sets a field of a component or element. A signal in that field gets the value. */
export function setMember(target: object, name: string, value: unknown): void {
  const current: unknown = Reflect.get(target, name);
  if (typeof current === 'function' && 'set' in current && typeof current.set === 'function') current.set(value);
  else Reflect.set(target, name, value);
}

/** Sets all fields that have a value; the others keep their defaults. */
export function setMembers(target: object, values: object): void {
  for (const [name, value] of Object.entries(values)) if (value !== undefined) setMember(target, name, value);
}
