/** Remembers the place of the keyboard focus, and moves it to a page that has just opened. */
import { queryShadowSelector } from './dom';

/** The focused element, also inside shadow roots. */
export function focusedElement(): HTMLElement | null {
  let focused = document.activeElement;
  while (focused?.shadowRoot?.activeElement) focused = focused.shadowRoot.activeElement;
  return focused as HTMLElement | null;
}

/** An element that draws its parts anew, as a table does with its rows, and can find the focused place again. */
interface Redrawn {
  placeToReturn?(): HTMLElement | null;
}

/** Remembers the focused place. The returned function finds it again, even when that part of the page has been drawn anew. */
export function rememberPlace(): () => HTMLElement | null {
  const focused = focusedElement();
  const host = (focused?.getRootNode() as Partial<ShadowRoot> | undefined)?.host as Redrawn | undefined;
  return () => (focused?.isConnected ? focused : (host?.placeToReturn?.() ?? null));
}

/** Pages that were left stay beside the open one, and are hidden. */
const shownIn = (page: Element | null, selector: string): HTMLElement | undefined =>
  queryShadowSelector(page, selector, true).find((element) => element.checkVisibility({ visibilityProperty: true }));

/** Puts the focus on the title of the page, so that the keyboard and screen readers start there. False while the page has no title. */
export function focusPageHeading(): boolean {
  const page = document.querySelector('main');
  // The title in the bar goes before a heading in the content, such as that of an empty page.
  const heading = shownIn(page, '[role="heading"][aria-level="1"]') ?? shownIn(page, 'h1');
  if (!heading) return false;
  heading.tabIndex = -1;
  // The title can't be pressed, so it gets no focus ring.
  heading.style.outline = 'none';
  heading.focus({ preventScroll: true });
  // While the page is still hidden, its title can't take the focus.
  return focusedElement() === heading;
}
