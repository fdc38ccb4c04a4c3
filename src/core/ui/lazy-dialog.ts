import { Injector, inject } from '@angular/core';
import type { DialogService } from './dialog.service';

/** For what comes with the start: the code of the dialogs loads with the first of them. */
export function lazyDialog(): () => Promise<DialogService> {
  const injector = inject(Injector);
  return async () => injector.get((await import('./dialog.service')).DialogService);
}
