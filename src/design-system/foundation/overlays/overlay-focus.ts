/**
 * Keeps the focus and the screen reader in the topmost overlay, by making everything behind it inert. When the overlay
 * closes, the focus returns to where it was.
 */
import { closestElement } from '@helpers/dom';
import { focusPageHeading, focusedElement, rememberPlace } from '@helpers/page-focus';

export interface FocusHolder extends HTMLElement {
  /** The overlay with the greatest id is on top. */
  overlayId: number;
  /** The overlay belongs to a part of the page, and people can go on using the other parts. */
  inHost?: boolean;
  /** The element that gets the focus when the overlay opens. */
  focusTarget(): HTMLElement | null;
}

interface Hold {
  overlay: FocusHolder;
  opener: HTMLElement | null;
  place: () => HTMLElement | null;
}

const holds: Hold[] = [];
const muted = new Set<HTMLElement>();

/** Elements that can be seen or heard above every overlay, and so never become inert. */
const NEVER_MUTED = 'zux-toast, zux-ion-toast-controller, .above-modals, played-phone-panel, style, script';

export function holdFocus(overlay: FocusHolder): void {
  if (holds.some((hold) => hold.overlay === overlay)) return;
  holds.push({ overlay, opener: focusedElement(), place: rememberPlace() });
  // The focus moves before the page becomes inert: browsers decide by the element that had it whether to show a focus ring.
  if (!contains(overlay, focusedElement())) focus(overlay.focusTarget());
  muteBackground();
}

export function releaseFocus(overlay: FocusHolder): void {
  const index = holds.findIndex((hold) => hold.overlay === overlay);
  if (index < 0) return;
  const [{ opener, place }] = holds.splice(index, 1) as [Hold];
  // Overlays that were opened from this one return the focus to where this one would have returned it.
  for (const hold of holds) if (contains(overlay, hold.opener)) Object.assign(hold, { opener, place });
  const focused = focusedElement();
  muteBackground();
  // The focus may have moved on, for example into an overlay that opened meanwhile: then it stays. A press beside the
  // overlay moves it to an element around both, which does not count.
  if (focused && focused !== document.body && !contains(overlay, focused) && !contains(focused, overlay)) return;
  const back = place();
  const next = back && back !== document.body ? back : topHold()?.overlay.focusTarget();
  if (next) focus(next);
  else focusPageHeading();
}

/**
 * Makes everything inert that lies behind the top overlay. Must be called whenever the order of the overlays has changed. The
 * document hears "uncovered" when something can be used again.
 */
export function muteBackground(): void {
  const wanted = new Set<HTMLElement>();
  const top = topHold()?.overlay;
  let node: Element | undefined = top;
  while (node && node !== document.body && !node.matches('zux-device')) {
    const parent: ParentNode | null = node.parentNode;
    for (const sibling of parent?.children ?? []) {
      const isAbove = ((sibling as Partial<FocusHolder>).overlayId ?? 0) > (top?.overlayId ?? 0);
      if (sibling !== node && !isAbove && !sibling.matches(NEVER_MUTED)) wanted.add(sibling as HTMLElement);
    }
    if (top?.inHost) break;
    node = parent instanceof ShadowRoot ? parent.host : parent instanceof Element ? parent : undefined;
  }
  const uncovered = [...muted].filter((element) => !wanted.has(element));
  for (const element of uncovered) {
    element.inert = false;
    muted.delete(element);
  }
  for (const element of wanted) {
    if (element.inert) continue;
    element.inert = true;
    muted.add(element);
  }
  if (uncovered.length) document.dispatchEvent(new Event('uncovered'));
}

/** Whether people see an element: it is on the page, and no dialog lies over it. */
export const isSeen = (element: HTMLElement): boolean =>
  !document.hidden && element.checkVisibility() && !closestElement(element, '[inert]');

export const isOnTop = (overlay: FocusHolder): boolean => topHold()?.overlay === overlay;

const topHold = (): Hold | undefined =>
  holds.reduce<Hold | undefined>((top, hold) => (top && top.overlay.overlayId > hold.overlay.overlayId ? top : hold), undefined);

/** Focuses the control within an element that passes its focus on: only then does no ring appear after a tap. */
function focus(element: HTMLElement | null | undefined): void {
  const root = element?.shadowRoot;
  const target = root?.delegatesFocus ? root.querySelector<HTMLElement>('button, input, textarea, a, [tabindex]') : element;
  target?.focus({ preventScroll: true });
}

function contains(overlay: Node, element: Node | null): boolean {
  for (let node = element; node; node = node instanceof ShadowRoot ? node.host : node.parentNode) {
    if (node === overlay) return true;
  }
  return false;
}
