import { Subject } from 'rxjs';

interface WrittenRecords {
  collectionName: string;
  /** Missing where only the backend knows which they were. */
  ids?: readonly string[];
}

/** What this client has written, or was told of: lists and pages that were read before may show something else. */
export const recordsWritten$ = new Subject<WrittenRecords>();
