/** Notes to which collections the work for a request writes, so that its answer can name them: whoever has read them reads again. */
import { AsyncLocalStorage } from 'node:async_hooks';

const written = new AsyncLocalStorage<Set<string>>();

export const noteWritten = (collectionName: string): unknown => written.getStore()?.add(collectionName);

/** Does the work, and tells at its end what it has written, also when it has failed halfway. */
export async function tellWritten<Answer>(
  work: () => Answer | Promise<Answer>,
  tell: (collectionNames: string[]) => unknown,
): Promise<Answer> {
  const names = new Set<string>();
  try {
    return await written.run(names, work);
  } finally {
    if (names.size) tell([...names]);
  }
}
