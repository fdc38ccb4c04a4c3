/** Watches when elements come into view, and how their size changes. */

export const isIntersectionObserverSupported = (): boolean => 'IntersectionObserver' in globalThis;

export function observeIntersection(
  element: Element,
  callback: IntersectionObserverCallback,
  options?: IntersectionObserverInit,
): IntersectionObserver {
  const observer = new IntersectionObserver(callback, options);
  observer.observe(element);
  return observer;
}

export type ResizeCallback = (
  target: Element,
  width: number,
  height: number,
  left: number,
  top: number,
  entry: ResizeObserverEntry,
) => void;

export function observeResize(element: Element, callback: ResizeCallback): ResizeObserver {
  const observer = new ResizeObserver((entries) => {
    for (const entry of entries) {
      const { width, height, left, top } = entry.contentRect;
      callback(entry.target, width, height, left, top, entry);
    }
  });
  observer.observe(element);
  return observer;
}

type FirstSight = (width: number, height: number) => void;

const waiting = new Map<Element, FirstSight>();
let sights: IntersectionObserver | undefined;

/** Elements count as in view when they are half a screen away, or half the height of their scroll area. */
const AHEAD: IntersectionObserverInit & { scrollMargin: string } = { rootMargin: '50%', scrollMargin: '50%' };

/**
 * Calls back once, with the element's size, when the element is about to be seen or printed. One observer watches all
 * elements, and the browser need not measure them again. The returned function ends the waiting.
 */
export function onFirstSight(element: Element, callback: FirstSight): () => void {
  if (!sights) {
    sights = new IntersectionObserver((entries) => {
      for (const { isIntersecting, target, boundingClientRect } of entries) if (isIntersecting) tell(target, boundingClientRect);
    }, AHEAD);
    window.addEventListener('beforeprint', tellAll);
  }
  waiting.set(element, callback);
  sights.observe(element);
  return () => forget(element);
}

function tellAll(): void {
  const shown = [...waiting.keys()].filter((element) => element.checkVisibility());
  const sizes = shown.map((element) => element.getBoundingClientRect());
  shown.forEach((element, index) => tell(element, sizes[index]));
}

function tell(element: Element, { width, height }: DOMRectReadOnly): void {
  const callback = waiting.get(element);
  forget(element);
  callback?.(width, height);
}

function forget(element: Element): void {
  waiting.delete(element);
  sights?.unobserve(element);
}

const watched = new Map<HTMLElement, { width: number; callback: () => void }>();
let rest: ReturnType<typeof setTimeout> | undefined;

/** Calls back when the width of the element has changed because the window was resized or the phone was turned. */
export function onScreenResize(element: HTMLElement, callback: () => void): () => void {
  if (!watched.size) window.addEventListener('resize', waitForRest);
  watched.set(element, { width: element.clientWidth, callback });
  return () => {
    watched.delete(element);
    if (!watched.size) window.removeEventListener('resize', waitForRest);
  };
}

function waitForRest(): void {
  clearTimeout(rest);
  rest = setTimeout(() => {
    // All elements are measured before the first callback changes the page.
    const changed = [...watched].filter(([element, { width }]) => element.clientWidth !== width);
    const widths = changed.map(([element]) => element.clientWidth);
    changed.forEach(([, entry], index) => {
      entry.width = widths[index];
      entry.callback();
    });
  }, 200);
}
