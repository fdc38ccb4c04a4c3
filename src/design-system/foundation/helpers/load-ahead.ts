/**
 * What will be needed, but neither for the login nor for the frame: it loads once the first page stands, while the browser
 * has nothing else to do. Should code fail to load then, its first use loads it.
 */
type Load = () => Promise<unknown>;

let isOpen = false;
const waiting: Load[] = [];

const whenIdle = (load: Load): unknown => (window.requestIdleCallback ?? setTimeout)(() => void load().catch(() => undefined));

export function loadAhead(load: Load): void {
  if (isOpen) whenIdle(load);
  else waiting.push(load);
}

/** The first page stands. */
export function startLoadingAhead(): void {
  isOpen = true;
  for (const load of waiting.splice(0)) whenIdle(load);
}
