import { Subject } from 'rxjs';

/** There may be more or less now of what this device has still to send. Whoever shows how much counts anew. */
export const unsentWorkChanged$ = new Subject<void>();

/**
 * Something was kept for want of a connection though there is a network: the connection broke, or is back by now. No change of
 * the network will have it sent.
 */
export const writtenLate$ = new Subject<void>();

/** Somebody has deleted a record of which this device knew its own changes alone: they have no place any more. */
export const changeLost$ = new Subject<void>();
