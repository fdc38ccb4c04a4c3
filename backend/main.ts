/** Starts the backend: `tsx backend/main.ts [--fresh] [--scale N]`. */
import { DEMO_TENANTS } from './database/demo-data';
import { createBackend } from './server';
import { readSettings } from './settings';

try {
  const settings = readSettings();
  const { app } = await createBackend(settings);
  process.on('unhandledRejection', (error) => {
    app.log.error(error);
  });
  await app.listen({ port: settings.port, host: settings.host });
  for (const { edition, domain } of DEMO_TENANTS) {
    console.log(`http://${edition}.localhost:${settings.port}   admin@${domain}`);
  }
  for (const signal of ['SIGINT', 'SIGTERM'] as const) {
    process.once(signal, () => {
      void app.close().then(() => process.exit(0));
    });
  }
} catch (error) {
  console.error(error instanceof Error ? error.message : error);
  process.exit(1);
}
