/**
 * Keeps the keyboard focus in its place when the focused element is removed or disabled, such as the row of a mission that
 * was sent, or a button while it saves. Otherwise the browser would continue at the start of the page.
 */
import { focusPageHeading, focusedElement } from './page-focus';

/** Milliseconds in which dialogs and lists usually move the focus themselves. */
const SETTLED = 200;
/** Milliseconds to wait for a disabled element: most buttons are enabled again once they have saved. */
const PATIENCE = 1500;

/** An element around the focused one: a list can name its next row, a dialog the place where its focus begins. */
interface Surroundings extends Partial<Node> {
  placeToReturn?(): HTMLElement | null;
  focusTarget?(): HTMLElement | null;
}

/** Watches the whole page until the returned function is called. */
export function followLostFocus(): () => void {
  const onLeft = (event: FocusEvent): void => {
    const [left, ...around] = event.composedPath() as [HTMLElement, ...Surroundings[]];
    if (event.relatedTarget || !document.hasFocus()) return;
    const wasUsable = isUsable(left);
    // An element that is still usable lost the focus because the user clicked somewhere else.
    setTimeout(() => !(wasUsable && isUsable(left)) && void bringBack(left, around), SETTLED);
  };
  addEventListener('focusout', onLeft);
  return () => removeEventListener('focusout', onLeft);
}

async function bringBack(left: HTMLElement, around: readonly Surroundings[]): Promise<void> {
  for (let waited = SETTLED; waited < PATIENCE && left.isConnected && !isUsable(left); waited += SETTLED) {
    await new Promise((resolve) => setTimeout(resolve, SETTLED));
  }
  if (focusedElement() !== document.body) return;
  const places = around.map((element) => element.isConnected && (element.placeToReturn?.() ?? element.focusTarget?.()));
  // A list that was left names a row, too, but is hidden.
  const place = isUsable(left) ? left : places.find((one) => one && isUsable(one));
  if (place) place.focus({ preventScroll: true });
  else focusPageHeading();
}

const isUsable = (element: HTMLElement): boolean =>
  element.isConnected && !element.matches(':disabled') && element.checkVisibility({ visibilityProperty: true });
