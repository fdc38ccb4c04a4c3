/**
 * Searches and measures the page as it is shown: across shadow roots and slots, so that content that a page puts into a
 * scroll area counts as inside that area.
 */

/** The nearest element around this one that matches, or the element itself. */
export function closestElement<T extends Element = HTMLElement>(element: Element | null | undefined, selector: string): T | null {
  let current = element;
  while (current && !current.matches(selector)) current = enclosingElement(current);
  return (current ?? null) as T | null;
}

export function enclosingElement(element: Element): Element | null {
  const parent = element.assignedSlot ?? element.parentElement;
  if (parent) return parent;
  const root = element.getRootNode();
  return root instanceof ShadowRoot ? root.host : null;
}

/**
 * The element for everything that lies above the page. If it were added to the root itself, Safari would build the whole
 * page anew and lose its scroll positions.
 */
export const abovePage = (): Element =>
  document.querySelector('zux-app > .above-page') ?? document.querySelector('zux-app') ?? document.body;

type Root = ParentNode & { shadowRoot?: ShadowRoot | null };

/** The first element below `root` that matches, or all of them. Shadow roots are searched only where the tree itself has no match. */
export function queryShadowSelector<T extends Element = HTMLElement>(
  root: Root | null | undefined,
  selector: string,
  all?: false,
): T | null;
export function queryShadowSelector<T extends Element = HTMLElement>(
  root: Root | null | undefined,
  selector: string,
  all: true,
): T[];
export function queryShadowSelector(root: Root | null | undefined, selector: string, all = false): Element | Element[] | null {
  const found = root ? findDeep(root, shownBelow(root), selector, all) : [];
  return all ? found : (found[0] ?? null);
}

/** The area that people scroll in a page: the largest that can be seen, as hidden tabs have areas, too. */
export function scrollAreaIn<T extends Element = HTMLElement>(root: Root | null | undefined): T | undefined {
  const sizeOf = ({ clientWidth, clientHeight }: Element): number => clientWidth * clientHeight;
  return queryShadowSelector<T>(root, 'zux-ion-scroll', true)
    .filter((area) => area.checkVisibility({ visibilityProperty: true }))
    .sort((one, other) => sizeOf(other) - sizeOf(one))[0];
}

function findDeep(root: Root, tree: Element[], selector: string, all: boolean): Element[] {
  const inTree = tree.filter((element) => element.matches(selector));
  if (inTree.length) return inTree;
  const found: Element[] = [];
  for (const { shadowRoot } of [root, ...tree]) {
    // The content of a shadow root's slots belongs to the tree that has been searched already.
    if (shadowRoot) found.push(...findDeep(shadowRoot, [...shadowRoot.querySelectorAll('*')], selector, all));
    if (found.length && !all) break;
  }
  return found;
}

/** All elements below `root`; after each slot come the elements that it shows. */
const shownBelow = (root: ParentNode): Element[] => [...root.querySelectorAll('*')].flatMap(withSlotted);

const withSlotted = (element: Element): Element[] =>
  element instanceof HTMLSlotElement
    ? [element, ...element.assignedElements().flatMap((slotted) => [...withSlotted(slotted), ...shownBelow(slotted)])]
    : [element];

/** The part of a gesture event that is read here: the DOM event within it, or only its target. */
export interface GestureEvent {
  srcEvent?: Event & { originalTarget?: Element; path?: EventTarget[] };
  target?: EventTarget | null;
}

/** Whether a gesture began on an element that matches one of the selectors. */
export function eventPathMatches({ srcEvent, target }: GestureEvent, selectors: string[]): boolean {
  const isInside = (element: unknown, selector: string): boolean =>
    element instanceof Element && element.querySelector(selector) !== null;
  if (!srcEvent) return selectors.some((selector) => isInside(target, selector));
  if (srcEvent.originalTarget) return selectors.some((selector) => isInside(srcEvent.originalTarget, selector));
  if (!srcEvent.composed) return false;
  const composedPath = srcEvent.composedPath();
  const path = composedPath.length ? composedPath : (srcEvent.path ?? []);
  return path.some((element) => element instanceof Element && selectors.some((selector) => element.matches(selector)));
}

/** The height that an element may have inside its modal: at most that of the frame around it. */
export function modalAvailableHeight(element: Element, height: number, selector: string): number {
  const frame = closestElement(element, selector) ?? closestElement(element, '.modal-body');
  if (frame) return Math.min(height, frame.clientHeight);
  const wrapper = closestElement(element, '.modal-wrapper');
  const headers = Array.from(document.querySelectorAll('zux-header'), (header) => header.clientHeight);
  return Math.min(height, wrapper?.clientHeight ?? height) - Math.max(0, ...headers);
}
