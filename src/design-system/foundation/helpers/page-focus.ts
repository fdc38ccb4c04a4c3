/** Where the keyboard and the screen reader are, and how they come to a page that has just opened. */
import { queryShadowSelector } from './dom';

/** The focused element, also inside shadow roots. */
export function focusedElement(): HTMLElement | null {
  let focused = document.activeElement;
  while (focused?.shadowRoot?.activeElement) focused = focused.shadowRoot.activeElement;
  return focused as HTMLElement | null;
}

/** An element that draws its parts anew, such as a table its rows, and knows where somebody was. */
interface Redrawn {
  placeToReturn?(): HTMLElement | null;
}

/** Where the focus is now, also when that part of the page has been drawn anew by the time that somebody comes back. */
export function rememberPlace(): () => HTMLElement | null {
  const focused = focusedElement();
  const host = (focused?.getRootNode() as Partial<ShadowRoot> | undefined)?.host as Redrawn | undefined;
  return () => (focused?.isConnected ? focused : (host?.placeToReturn?.() ?? null));
}

/** Puts the focus on the name of the page, from where everything else follows. False when the page has none yet. */
export function focusPageHeading(): boolean {
  const page = document.querySelector('main');
  // The name in the bar comes before the words of an empty page.
  const heading = queryShadowSelector(page, '[role="heading"][aria-level="1"]') ?? queryShadowSelector(page, 'h1');
  if (!heading) return false;
  heading.tabIndex = -1;
  // Nothing can be pressed there.
  heading.style.outline = 'none';
  heading.focus({ preventScroll: true });
  // One whose page is still hidden does not take it.
  return focusedElement() === heading;
}
