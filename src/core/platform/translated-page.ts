import type { RendererFactory2 } from '@angular/core';

type Act = (...things: unknown[]) => unknown;

/**
 * Lets the client go on in a page that the browser translates. The browser replaces each text node by an element, but Angular
 * still changes, moves and removes the old text node. So the text node is put back first, and the browser translates it again.
 */
export function outliveTranslation(renderers: RendererFactory2): void {
  const inPlaceOf = new WeakMap<object, Element>();
  let isTranslated = false;

  const watcher = new MutationObserver(note);
  watcher.observe(document.body, { childList: true, subtree: true });

  function note(changes: MutationRecord[]): void {
    for (const { addedNodes, removedNodes, nextSibling } of changes) {
      const [element] = addedNodes;
      const text = removedNodes[0] ?? nextSibling;
      if (!(element instanceof HTMLFontElement) || !text || text.parentNode) continue;
      inPlaceOf.set(text, element);
      if (!isTranslated) putBackFirst();
      isTranslated = true;
    }
  }

  /** Called only once the page is translated, as it makes drawing slower. */
  function putBackFirst(): void {
    // All renderers inherit from the one for elements outside of components.
    const renderer = Object.getPrototypeOf(renderers.createRenderer(null, null)) as Record<string, Act>;
    for (const name of ['setValue', 'appendChild', 'insertBefore', 'removeChild']) {
      const act = renderer[name];
      renderer[name] = function (...things) {
        note(watcher.takeRecords());
        for (const thing of things as object[]) {
          inPlaceOf.get(thing)?.replaceWith(thing as Node);
          inPlaceOf.delete(thing);
        }
        return act.apply(this, things);
      };
    }
  }
}
