import { Subject } from 'rxjs';

/**
 * The collections to which this client has written, by their plural names, or of which it was told that others have. Lists and
 * pages that were read before may be outdated.
 */
export const recordsWritten$ = new Subject<string>();
