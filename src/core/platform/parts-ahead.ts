/**
 * Loads all code of the first page after the login at once. Otherwise each file would be found only when the one before has
 * loaded.
 */
import { runtime } from './runtime';

declare global {
  interface Window {
    /** The files of the joined parts. `tools/join-parts.mjs` writes them into the page. */
    clientParts?: Partial<Record<string, string>>;
  }
}

/** The frame imports the part "visitor". It is named here as well, so that both load at the same time. */
const FRAME = { web: ['frame', 'visitor', 'web'], mobile: ['frame', 'visitor', 'phone'] };
/** The parts of the home page, on which people begin unless the address names another page. */
const HOME = { web: ['lists', 'home', 'desk'], mobile: ['lists', 'home'] };
export const beginsAtHome = !/menu\/(?!(web)?home)\w/.test(location.hash);

/** All files at once would share the network, and the frame, which takes longest to read, would come last. */
const AT_A_TIME = 2;

/** Fetches and parses the files. Their code runs only when it is imported. */
export function loadPartsAhead(): void {
  const { clientParts: parts = {} } = window;
  const names = [...FRAME[runtime.layout], ...(beginsAtHome ? HOME[runtime.layout] : [])];
  const files = names.flatMap((name) => parts[name] ?? []);
  for (const name of names) delete parts[name];
  const loadNext = (): void => {
    const href = files.shift();
    if (!href) return;
    const link = Object.assign(document.createElement('link'), { rel: 'modulepreload', href });
    link.onload = link.onerror = loadNext;
    document.head.append(link);
  };
  for (let i = 0; i < AT_A_TIME; i++) loadNext();
}
