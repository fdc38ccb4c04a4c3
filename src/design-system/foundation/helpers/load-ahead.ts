/**
 * What will be needed, but neither for the login nor for the first page: it loads once that stands, while the browser has
 * nothing else to do, or soon after all on a busy device. Should code fail to load then, its first use loads it.
 */
type Load = () => Promise<unknown>;

let isOpen = false;
const waiting: Load[] = [];

// In milliseconds.
const LONGEST_WAIT = 2000;
/** By then a page with a list has asked for its rows. */
const BEFORE_ROWS = 2000;
/** Rows that take longer hold up nothing else. */
const LONGEST_ROWS = 6000;
let opening: ReturnType<typeof setTimeout> | undefined;

/** For what nobody waits for. */
export function whenIdle(load: Load): void {
  const start = () => void load().catch(() => undefined);
  // Not every browser tells when it is idle.
  if (window.requestIdleCallback) window.requestIdleCallback(start, { timeout: LONGEST_WAIT });
  else setTimeout(start);
}

export function loadAhead(load: Load): void {
  if (isOpen) whenIdle(load);
  else waiting.push(load);
}

/** The frame stands, and its first page comes. A page that is all there says so by 0. */
export function startLoadingAhead(wait = BEFORE_ROWS): void {
  opening ??= setTimeout(open, wait);
}

/** A list asks for its rows. Those of the first page have a slow device to themselves until they are drawn. */
export function loadAfter(rows: Promise<unknown>): void {
  if (isOpen || !opening) return;
  clearTimeout(opening);
  opening = setTimeout(open, LONGEST_ROWS);
  void rows.finally(() => afterDrawing(open));
}

/** The first page stands. */
export const hasFirstRows = (): boolean => isOpen;

/** Calls when what was changed can be seen. A page in the background draws nothing. */
export function afterDrawing(act: () => unknown): void {
  if (document.hidden) setTimeout(act);
  else requestAnimationFrame(() => setTimeout(act));
}

function open(): void {
  isOpen = true;
  clearTimeout(opening);
  for (const load of waiting.splice(0)) whenIdle(load);
}
