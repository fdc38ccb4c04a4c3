/**
 * Notes to which collections the work for a request writes, so that its answer can name them: whoever has read them reads again. What
 * listeners, jobs and timers write because of the request after its answer is told later.
 */
import { AsyncLocalStorage } from 'node:async_hooks';

/** In milliseconds: what is written later is told when nothing more has come for so long. */
const SETTLED = 500;
/** In bytes: so much is read for what follows from a write, however full the memory is. */
const READ_AFTER = 100 * 1024 ** 2;

/** `mayRead`: how much of that is left, once something is written. */
type Note = ((collectionName: string) => void) & { mayRead?: number };
const written = new AsyncLocalStorage<Note>();

export const noteWritten = (collectionName: string): void => written.getStore()?.(collectionName);
/** Counts what the work for a request reads after it has written. */
export function noteRead(bytes: number): void {
  const note = written.getStore();
  if (note?.mayRead) note.mayRead = Math.max(0, note.mayRead - bytes);
}
/** Whether this follows a write of the same request, for which not too much was read yet. */
export const followsWrite = (): boolean => Boolean(written.getStore()?.mayRead);

type Tell = (collectionNames: string[]) => unknown;

/** Does the work, and tells at its end what it has written, also when it has failed halfway; `tellLate` hears what is written after that. */
export async function tellWritten<Answer>(work: () => Answer | Promise<Answer>, tell: Tell, tellLate: Tell): Promise<Answer> {
  let names = new Set<string>();
  let timer: NodeJS.Timeout | undefined;
  let hasEnded = false;
  const tellWith = (how: Tell): void => {
    const told = [...names];
    names = new Set();
    if (told.length) how(told);
  };
  const note: Note = (name) => {
    note.mayRead ??= READ_AFTER;
    names.add(name);
    clearTimeout(timer);
    if (hasEnded) timer = setTimeout(tellWith, SETTLED, tellLate).unref();
  };
  try {
    return await written.run(note, work);
  } finally {
    hasEnded = true;
    tellWith(tell);
  }
}
