import { type ErrorHandler, Injectable, Injector, inject } from '@angular/core';

/** The code that reports errors comes with the first of them. */
@Injectable()
export class LateErrorHandler implements ErrorHandler {
  private readonly injector = inject(Injector);

  handleError(error: unknown): void {
    import('./error-handler.service').then(
      ({ ErrorHandlerService }) => this.injector.get(ErrorHandlerService).handleError(error),
      // Without a network nobody can be told, but the browser still notes it.
      () => reportError(error),
    );
  }
}
