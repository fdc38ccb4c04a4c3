/** What the first page behind the login is made of loads all at once, instead of one file that asks for the next. */
import { runtime } from './runtime';

declare global {
  interface Window {
    /** The files of the joined parts. `tools/join-frame.mjs` writes them into the page. */
    clientParts?: Partial<Record<string, string>>;
  }
}

/** The frame imports what it shares with visitors: asked for by it, that would come after it. */
const FRAME = { web: ['frame', 'visitor', 'web'], mobile: ['frame', 'visitor', 'phone'] };
/** Where people begin, unless the address with which the client was opened names another page. */
const HOME = { web: ['lists', 'home', 'desk'], mobile: ['lists', 'home'] };
export const beginsAtHome = !/menu\/(?!(web)?home)\w/.test(location.hash);

/** Side by side they would all come late, and the frame, which takes longest to read, last. */
const AT_A_TIME = 2;

/** Fetches and reads them; they run when they are asked for. */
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
