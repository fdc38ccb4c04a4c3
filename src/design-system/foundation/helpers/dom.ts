/** Searches that cross the borders of shadow roots. */

/** The nearest enclosing element that matches, the element itself included, also outside its shadow root. */
export function closestElement<T extends Element = HTMLElement>(element: Element | null | undefined, selector: string): T | null {
  let current: Element | null | undefined = element;
  while (current) {
    const found = current.closest(selector);
    if (found) return found as T;
    const root = current.getRootNode();
    current = root instanceof ShadowRoot ? root.host : null;
  }
  return null;
}
