/** Starts the backend: `tsx backend/main.ts [--fresh] [--scale N]`. */
import { createBackend } from './server';
import { readSettings } from './settings';
import { welcome } from './welcome';

try {
  const settings = readSettings();
  const { app } = await createBackend(settings);
  process.on('unhandledRejection', (error) => {
    app.log.error(error);
  });
  await app.listen({ port: settings.port, host: settings.host });
  console.log(welcome(settings));
  for (const signal of ['SIGINT', 'SIGTERM'] as const) {
    process.once(signal, () => {
      void app.close().then(() => process.exit(0));
    });
  }
} catch (error) {
  console.error(error instanceof Error ? error.message : error);
  process.exit(1);
}
