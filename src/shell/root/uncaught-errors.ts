/** Handles errors that no other code has caught: reports them, and tells people about failed requests. */
import { Injectable } from '@angular/core';
import { isFailedRequest, reasonOf } from '@core/data/failures';
import { LateErrorHandler } from '@core/services/late-error-handler';
import { hasText } from '@helpers/texts';
import { UtilsService } from '../utils/utils.service';

@Injectable()
export class UncaughtErrors extends LateErrorHandler {
  constructor() {
    super();
    addEventListener('error', (event) => event.error && this.onUncaught(event, event.error));
    addEventListener('unhandledrejection', (event) => this.onUncaught(event, event.reason));
  }

  override handleError(error: unknown): void {
    super.handleError(error);
    if (isForPeople(error))
      this.injector
        .get(UtilsService)
        .tellUncaught(error)
        .catch(() => undefined);
  }

  /** The browser itself reports only faults of the client. */
  private onUncaught(event: Event, error: unknown): void {
    if (isForPeople(error)) event.preventDefault();
    this.handleError(error);
  }
}

/** The client's own errors may have the key of a text as their message. */
const isForPeople = (error: unknown): boolean =>
  isFailedRequest(error) || hasText(String((reasonOf(error) as Partial<Error> | null)?.message));
