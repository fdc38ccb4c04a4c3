import { type ErrorHandler, Injectable, Injector, inject } from '@angular/core';
import { LogService } from './log.service';

/** Reports errors. The code for that loads with the first error. */
@Injectable()
export class LateErrorHandler implements ErrorHandler {
  protected readonly injector = inject(Injector);

  handleError(error: unknown): void {
    import('./error-handler.service').then(
      ({ ErrorHandlerService }) => this.injector.get(ErrorHandlerService).handleError(error),
      // Without a network that code may not load. `reportError` would come back here as an uncaught error, without end.
      () => this.injector.get(LogService).error(error),
    );
  }
}
