import { Subject } from 'rxjs';

/**
 * The collections to which this client has written, by their plural names, or of which it was told that others have. Lists and
 * pages that were read before may be outdated.
 */
export const recordsWritten$ = new Subject<string>();

/** When records were last written on this device only, by their ids. The backend does not tell of them. */
export const writtenHere = new Map<string, string>();

export function tellWrittenHere(collectionName: string, ids: readonly string[]): void {
  for (const id of ids) writtenHere.set(id, new Date().toISOString());
  recordsWritten$.next(collectionName);
}
