import { Subject } from 'rxjs';

/** There may be more or less now of what this device has still to send. Whoever shows how much counts anew. */
export const unsentWorkChanged$ = new Subject<void>();
