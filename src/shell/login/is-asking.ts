import { signal } from '@angular/core';

/** True while the login asks a question in a dialog, so that it shows no loader. */
export const isAsking = signal(false);
