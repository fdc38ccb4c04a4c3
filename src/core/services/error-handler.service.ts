/**
 * Handles errors that no other code has caught: shows them to developers, and reports them to the error service if there is
 * one.
 */
import { type ErrorHandler, Injectable, Injector, inject } from '@angular/core';
import { ConfigService } from './config.service';
import { CoreConfigService } from './core-config.service';
import type { ErrorReporter, ReportedUser } from './error-reporter';
import { LogService } from './log.service';

@Injectable({ providedIn: 'root' })
export class ErrorHandlerService implements ErrorHandler {
  /** Errors with these messages are harmless and not reported. Browsers have changed their wording, so some stand here twice. */
  static readonly disabledErrorMessages = [
    'Cannot read property "disconnect" of null',
    'Cannot read properties of null (reading "disconnect")',
    'PubNub call failed',
    'PubNub call failed, check status for details',
    'InvalidStateError: Failed to execute "transaction"',
    'Failed to execute "transaction" on "IDBDatabase"',
    'Loading chunk',
    'Failed to fetch dynamically imported module',
    'error loading dynamically imported module',
    'You provided "undefined" where a stream was expected',
    'Cannot read property "value" of undefined',
    'Cannot read properties of undefined (reading "value")',
    'Uncaught (in promise): OK',
    'Uncaught (in promise): Error: Timeout',
    'NS_ERROR_NOT_INITIALIZED',
    'Error: No available storage method found',
    'ENCODING_ERR',
    'Unknown Error',
    'Custom Object',
  ];

  private readonly coreConfig = inject(CoreConfigService);
  private readonly log = inject(LogService);
  private readonly injector = inject(Injector);
  private reporter?: Promise<ErrorReporter>;
  private user?: ReportedUser;

  isEnabled(): boolean {
    return this.coreConfig.getMode() === 'prod' && Boolean(this.coreConfig.getKey('sentryClientKey'));
  }

  handleError(error: unknown): void {
    if (isIgnored(messageOf(error))) return;
    const cause = unwrap(error);
    if (this.isEnabled()) this.tell((reporter) => reporter.report(cause));
    this.log.error(cause);
  }

  /** Sets the user who is named in later reports. */
  identify(userId?: string | null, email?: string, username?: string): void {
    if (!this.isEnabled() || !userId) return;
    const user = { id: userId, email, username };
    this.user = user;
    void this.reporter?.then((reporter) => reporter.identify(user)).catch(() => undefined);
  }

  /** Reports an error. When that fails it is only logged, so that no further error arises. */
  private tell(task: (reporter: ErrorReporter) => void): void {
    this.reporter ??= this.start();
    this.reporter.then(task).catch((failure: unknown) => {
      this.reporter = undefined;
      this.log.error('The error is not reported.', failure);
    });
  }

  private async start(): Promise<ErrorReporter> {
    const { startErrorReporter } = await import('./error-reporter');
    const reporter = startErrorReporter({
      key: this.coreConfig.getKey('sentryClientKey'),
      release: this.coreConfig.getAppVersion(),
      environment: this.injector.get(ConfigService).getCurrentConfig().initialSelection?._id ?? 'prod',
      isIgnored,
    });
    if (this.user) reporter.identify(this.user);
    return reporter;
  }
}

const plainQuotes = (text: string): string => text.replace(/['‘’“”`]/g, '"');
const isIgnored = (message: string): boolean =>
  ErrorHandlerService.disabledErrorMessages.some((harmless) => plainQuotes(message).includes(harmless));

const messageOf = (error: unknown): string => String((error as { message?: unknown } | null)?.message ?? error);

/** The original error: frameworks wrap it in others, which say less. */
function unwrap(error: unknown): unknown {
  let cause = error;
  for (const field of ['originalError', 'error', 'error']) {
    cause = (cause as Record<string, unknown> | null | undefined)?.[field] ?? cause;
  }
  return cause;
}
