/** The way to the service that collects errors. It loads with the first one. */
import * as library from '@sentry/browser';

export interface ReportedUser {
  id: string;
  email?: string;
  username?: string;
}

export interface ReporterOptions {
  /** Names the service and the project there. */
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
    // The client's own handler decides what is told.
    integrations: (usual) => usual.filter(({ name }) => name !== 'GlobalHandlers'),
    beforeSend: (event) => (event.exception?.values?.some(({ value }) => isIgnored(value ?? '')) ? null : event),
  });
  return {
    report: (error) => void library.captureException(error),
    identify: (user) => library.setUser({ ...user }),
  };
}
