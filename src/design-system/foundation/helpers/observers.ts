/** Watching when elements come into view and how their size changes. */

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

/**
 * Calls back once, with the element's size, when the element is about to be seen. One observer watches them all, and
 * the sizes come without a further layout. Returns the way to give up waiting.
 */
export function onFirstSight(element: Element, callback: FirstSight): () => void {
  sights ??= new IntersectionObserver(
    (entries) => {
      for (const { isIntersecting, target, boundingClientRect } of entries) {
        if (!isIntersecting) continue;
        const found = waiting.get(target);
        forget(target);
        found?.(boundingClientRect.width, boundingClientRect.height);
      }
    },
    { rootMargin: '50%' },
  );
  waiting.set(element, callback);
  sights.observe(element);
  return () => forget(element);
}

function forget(element: Element): void {
  waiting.delete(element);
  sights?.unobserve(element);
}
