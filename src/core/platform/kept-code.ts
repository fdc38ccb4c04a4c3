/**
 * Loads code before somebody needs it without a network: the browser or the client's worker then has it on the device.
 * `tools/offline-code.mjs` lists the files that each use needs.
 */
import { isFromOthers } from './answers';
import { startWorker } from './client-worker';
import { once } from './once';
import { Persist } from './persist';

export type CodeUse = 'work' | 'lessons' | 'recognition' | 'all';
type FileLists = Record<CodeUse, string[]>;

/** The uses whose code is on this device, and the name of the build's list: another build has other files. */
interface Kept {
  list: string;
  uses: CodeUse[];
}

class Notes {
  @Persist('kept-code', false, undefined, true) kept!: Kept | null;
}

const notes = new Notes();
const AT_ONCE = 4;
/** The address of the build's list of files. The development server has none. */
const list = (globalThis as { clientParts?: Partial<Record<string, string>> }).clientParts?.['offline'];
const fetched = new Set<string>();

/** Resolves when all files of a use are on the device; fails when one of them does not load. */
export async function keepCode(use: CodeUse): Promise<void> {
  if (!list) return;
  const worker = await startWorker();
  const left = (await readLists(list))[use].filter((file) => !fetched.has(file)).values();
  const work = async (): Promise<void> => {
    for (const file of left) await fetchFile(file);
  };
  await Promise.all(Array.from({ length: AT_ONCE }, work));
  const uses = notes.kept?.uses ?? [];
  notes.kept = { list, uses: uses.includes(use) ? uses : [...uses, use] };
  // The worker of the next build brings the same before that build starts here.
  worker?.active?.postMessage({ type: 'USES', uses: notes.kept.uses });
}

/**
 * Loads the code that everybody needs, and the uses that this device had of an earlier build. It does so again when the
 * browser has deleted files to make room.
 */
export async function renewKeptCode(): Promise<void> {
  if (!list) return;
  const { list: former, uses = [] } = notes.kept ?? {};
  if (former === list && uses.includes('work') && (await isKept(list))) return;
  for (const use of new Set<CodeUse>(['work', ...uses])) await keepCode(use);
}

const readLists = once(async (name: string) => (await fetchFile(name)).json() as Promise<FileLists>);

async function fetchFile(file: string): Promise<Response> {
  const answer = await fetch(file, { priority: 'low' });
  if (!answer.ok || isFromOthers(answer)) throw new Error(`The file ${file} does not come: ${answer.status}`);
  // The browser caches a file only when it was read to its end.
  const content = await answer.blob();
  fetched.add(file);
  return new Response(content);
}

const isKept = (file: string): Promise<boolean> =>
  fetch(file, { cache: 'only-if-cached', mode: 'same-origin' }).then(
    ({ ok }) => ok,
    () => false,
  );
