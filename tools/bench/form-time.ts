import type { Locator } from 'playwright';

/** Milliseconds from the press on a button until the questions of the form that it opens are drawn. */
export const timeOfForm = (button: Locator): Promise<number> =>
  button.evaluate(async (element: HTMLElement) => {
    const start = performance.now();
    const isLoaded = new Promise((done) => document.addEventListener('formHasLoaded', done, { capture: true, once: true }));
    element.click();
    await isLoaded;
    await new Promise((drawn) => requestAnimationFrame(() => setTimeout(drawn)));
    return performance.now() - start;
  });
