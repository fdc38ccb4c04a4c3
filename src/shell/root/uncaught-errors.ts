/** What happens to errors that nobody has caught: they are reported, and people are told of requests that have failed. */
import { Injectable } from '@angular/core';
import { isFailedRequest, reasonOf } from '@core/data/failures';
import { LateErrorHandler } from '@core/services/late-error-handler';
import { hasText } from '@design-system/foundation/helpers/texts';
import { UtilsService } from '../utils/utils.service';

@Injectable()
export class UncaughtErrors extends LateErrorHandler {
  private telling?: Promise<unknown>;

  constructor() {
    super();
    addEventListener('error', (event) => event.error && this.onUncaught(event, event.error));
    addEventListener('unhandledrejection', (event) => this.onUncaught(event, event.reason));
  }

  override handleError(error: unknown): void {
    super.handleError(error);
    if (!isForPeople(error) || isToldElsewhere(error)) return;
    // What fails together is told once.
    this.telling ??= this.injector
      .get(UtilsService)
      .showGenericError(error)
      .catch(() => undefined)
      .finally(() => (this.telling = undefined));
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

/** The shell tells when a session has ended, and when a request was too big. */
function isToldElsewhere(error: unknown): boolean {
  const { status, error: body } = reasonOf(error) as { status?: number; error?: { error?: { name?: string } } };
  return status === 413 || (status === 401 && body?.error?.name?.toUpperCase() === 'LOGOUT');
}
