import { signal } from '@angular/core';
import { Subject } from 'rxjs';

/** The work that waits to be sent may have changed. Pages that show how much it is count it again. */
export const unsentWorkChanged$ = new Subject<void>();

/**
 * A write was kept on the device though there is a network: the connection broke for a moment. As the network does not
 * change any more, this event starts the upload.
 */
export const writtenLate$ = new Subject<void>();

/**
 * A change could not be sent because somebody has deleted its record, and the device does not have the whole record to
 * create it again.
 */
export const changeLost$ = new Subject<void>();

/** After too many requests: when the upload continues, in words. Otherwise empty. */
export const goesOn = signal('');
