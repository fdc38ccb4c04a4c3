/** What the first page behind the login is made of loads all at once, instead of one file that asks for the next. */
import { runtime } from './runtime';

declare global {
  interface Window {
    /** The files of the joined parts. `tools/join-frame.mjs` writes them into the page. */
    clientParts?: Partial<Record<string, string>>;
  }
}

/** The frame imports what it shares with visitors: asked for by it, that would come after it. */
const FRAME = { web: ['visitor', 'frame', 'web'], mobile: ['visitor', 'frame', 'phone'] };
/** Where people begin, unless the address with which the client was opened names another page. */
const HOME = { web: ['lists', 'home', 'desk'], mobile: ['lists', 'home'] };
export const beginsAtHome = !/menu\/(?!(web)?home)\w/.test(location.hash);

/** Fetches and reads them; they run when they are asked for. */
export function loadPartsAhead(): void {
  const { clientParts: parts = {} } = window;
  for (const name of [...FRAME[runtime.layout], ...(beginsAtHome ? HOME[runtime.layout] : [])]) {
    const href = parts[name];
    if (href) document.head.append(Object.assign(document.createElement('link'), { rel: 'modulepreload', href }));
    delete parts[name];
  }
}
