/**
 * Code that will be needed, but not for the login: it loads once somebody is in, while the browser has nothing else to do.
 * Should that fail, the first use loads it.
 */
type Load = () => Promise<unknown>;

let isOpen = false;
const waiting: Load[] = [];

const whenIdle = (load: Load): unknown => (window.requestIdleCallback ?? setTimeout)(() => void load().catch(() => undefined));

export function loadAhead(load: Load): void {
  if (isOpen) whenIdle(load);
  else waiting.push(load);
}

/** Somebody is in. */
export function startLoadingAhead(): void {
  isOpen = true;
  for (const load of waiting.splice(0)) whenIdle(load);
}
