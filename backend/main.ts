/** Starts the backend: `tsx backend/main.ts [--fresh] [--scale N]`; with `--operator-link` it only prints a link. */
import type { LocalAccounts } from './accounts/accounts';
import { demoStateOf } from './start/demo-data';
import { beginCompany, renewOperatorLink } from './start/first-start';
import { hasOwnCompanies } from './start/open-database';
import { createBackend } from './start/server';
import { readSettings } from './settings';
import { hintsFor, welcomeToCompany, welcomeToDemo } from './start/welcome';

/** In milliseconds. Work that has not ended by then is left as it is: whatever was answered has been on disk for long. */
const LONGEST_END = 10_000;
/** A whole office opens the client at nine: so many connections may wait until they are accepted. */
const MOST_WAITING = 4096;

try {
  const settings = readSettings();
  if (settings.operatorLink) {
    console.log(await renewOperatorLink(settings));
    process.exit(0);
  }
  const { app, accounts, database } = await createBackend(settings);
  const isDemo = demoStateOf(database) !== 'none';
  const link = isDemo ? undefined : await beginCompany(accounts as LocalAccounts, settings);
  // An error that nobody has caught is written down; the backend goes on for everybody else.
  for (const failure of ['unhandledRejection', 'uncaughtException'])
    process.on(failure, (error) => {
      app.log.error(error);
    });
  await app.listen({ port: settings.port, host: settings.host, backlog: MOST_WAITING });
  console.log(isDemo ? welcomeToDemo(settings) : welcomeToCompany(settings, link));
  for (const hint of hintsFor(settings, !isDemo || hasOwnCompanies(database))) console.log(`\n  ${hint}`);
  for (const signal of ['SIGINT', 'SIGTERM'] as const) {
    process.once(signal, () => {
      setTimeout(() => {
        console.error('The backend could not end in time, and is ended');
        process.exit(1);
      }, LONGEST_END).unref();
      void app.close().then(
        () => process.exit(0),
        (error: unknown) => {
          app.log.error(error);
          process.exit(1);
        },
      );
    });
  }
} catch (error) {
  const message = error instanceof Error ? error.message : String(error);
  // The database says of a full disk that it can't be written.
  console.error(message === 'Input/output error' ? `${message}: the disk may be full` : message);
  process.exit(1);
}
