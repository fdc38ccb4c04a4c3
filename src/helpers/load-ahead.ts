/**
 * Loads code that is needed soon, but neither for the login nor for the first page: once that page is drawn and the
 * browser has nothing else to do, or after a short wait on a busy device. Code that fails to load then is loaded with its
 * first use.
 */
type Load = () => Promise<unknown>;

let isOpen = false;
const waiting: Load[] = [];

// In milliseconds.
const LONGEST_WAIT = 2000;
/** Within this time a page with a list has asked for its records. */
const BEFORE_ROWS = 2000;
/** After this time the other code loads, even if the list is still waiting for its records. */
const LONGEST_ROWS = 6000;
let opening: ReturnType<typeof setTimeout> | undefined;

/** Runs `load` when the browser has nothing else to do. */
export function whenIdle(load: Load): void {
  const start = () => void load().catch(() => undefined);
  // Some browsers can't tell when they are idle.
  if (window.requestIdleCallback) window.requestIdleCallback(start, { timeout: LONGEST_WAIT });
  else setTimeout(start);
}

export function loadAhead(load: Load): void {
  if (isOpen) whenIdle(load);
  else waiting.push(load);
}

/** Called when the frame is drawn and the first page is about to appear. A page that is complete already passes 0. */
export function startLoadingAhead(wait = BEFORE_ROWS): void {
  opening ??= setTimeout(open, wait);
}

/** Called when a list asks for its records: code loads only after the first page's records are drawn, as a slow device can't do both. */
export function loadAfter(rows: Promise<unknown>): void {
  if (isOpen || !opening) return;
  clearTimeout(opening);
  opening = setTimeout(open, LONGEST_ROWS);
  void rows.finally(() => afterDrawing(open));
}

/** Whether the first page is drawn. */
export const hasFirstRows = (): boolean => isOpen;

/** Calls `act` when the latest changes are on the screen; at once for a page in the background, which draws nothing. */
export function afterDrawing(act: () => unknown): void {
  if (document.hidden) setTimeout(act);
  else requestAnimationFrame(() => setTimeout(act));
}

function open(): void {
  isOpen = true;
  clearTimeout(opening);
  for (const load of waiting.splice(0)) whenIdle(load);
}
