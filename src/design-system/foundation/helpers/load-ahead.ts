/**
 * What will be needed, but neither for the login nor for the frame: it loads once the first page stands, while the browser
 * has nothing else to do, or soon after all on a busy device. Should code fail to load then, its first use loads it.
 */
type Load = () => Promise<unknown>;

let isOpen = false;
const waiting: Load[] = [];

/** In milliseconds. */
const LONGEST_WAIT = 2000;

function whenIdle(load: Load): void {
  const start = () => void load().catch(() => undefined);
  // Not every browser tells when it is idle.
  if (window.requestIdleCallback) window.requestIdleCallback(start, { timeout: LONGEST_WAIT });
  else setTimeout(start);
}

export function loadAhead(load: Load): void {
  if (isOpen) whenIdle(load);
  else waiting.push(load);
}

/** The first page stands. */
export function startLoadingAhead(): void {
  isOpen = true;
  for (const load of waiting.splice(0)) whenIdle(load);
}
