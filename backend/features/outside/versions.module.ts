/** The newest version of the client that people can install: in development, the one that runs. */
import { accountRoutes } from '@contract/routes';
import { readFileSync } from 'node:fs';
import type { BackendModule } from '../../backend';

export const versionsModule: BackendModule = {
  name: 'versions',
  start({ serve }) {
    const { version } = JSON.parse(readFileSync(new URL('../../../package.json', import.meta.url), 'utf8')) as {
      version: string;
    };
    serve(accountRoutes.latestVersion, () => ({ data: version }));
  },
};
