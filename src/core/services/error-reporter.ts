/** Sends errors to the service that collects them. This code loads with the first error. */
import * as library from '@sentry/browser';

export interface ReportedUser {
  id: string;
  email?: string;
  username?: string;
}

export interface ReporterOptions {
  /** The address with which the reporting service identifies the project. */
  key: string;
  release: string;
  environment: string;
  isIgnored: (message: string) => boolean;
}

export interface ErrorReporter {
  report(error: unknown): void;
  identify(user: ReportedUser): void;
}

export function startErrorReporter({ key, release, environment, isIgnored }: ReporterOptions): ErrorReporter {
  library.init({
    dsn: key,
    release,
    environment,
    // `ErrorHandlerService` decides what is reported, so the library must not catch errors itself.
    integrations: (usual) => usual.filter(({ name }) => name !== 'GlobalHandlers'),
    beforeSend: (event) => (event.exception?.values?.some(({ value }) => isIgnored(value ?? '')) ? null : event),
  });
  return {
    report: (error) => void library.captureException(error),
    identify: (user) => library.setUser({ ...user }),
  };
}
