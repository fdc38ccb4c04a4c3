import { Injector, inject } from '@angular/core';
import type { DialogService } from './dialog.service';

/** Gives `DialogService` to code that loads at the start: the code of the dialogs loads when the first one opens. */
export function lazyDialog(): () => Promise<DialogService> {
  const injector = inject(Injector);
  return async () => injector.get((await import('./dialog.service')).DialogService);
}
