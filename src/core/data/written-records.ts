import { Subject } from 'rxjs';

interface WrittenRecords {
  collectionName: string;
  /** Missing when only the backend knows which records were written. */
  ids?: readonly string[];
}

/** Records that this client has written, or was told that others have. Lists and pages that were read before may be outdated. */
export const recordsWritten$ = new Subject<WrittenRecords>();
