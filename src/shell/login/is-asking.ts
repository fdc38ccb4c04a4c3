import { signal } from '@angular/core';

/** A question of the login is open: nobody waits for the login. */
export const isAsking = signal(false);
