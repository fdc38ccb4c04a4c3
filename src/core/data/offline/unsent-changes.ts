import { Subject } from 'rxjs';

/** There may be more or less now of what this device has still to send. Whoever shows how much counts anew. */
export const unsentWorkChanged$ = new Subject<void>();

/** A record was kept for want of a network that is back by now. The upload that began with it may have missed the record. */
export const writtenLate$ = new Subject<void>();
