/** The text that the terminal shows when the backend is ready: the addresses, and the accounts of the demo. */
import { DEMO_TENANTS, OPERATOR } from './database/demo-data';
import type { Settings } from './settings';

const EDITIONS = { tolvarin: 'Store execution', quelm: 'Learning and engagement' };

/** The demo accounts of each tenant, without the part behind the "@". */
const ACCOUNTS = {
  admin: 'runs the whole organisation',
  office: 'makes campaigns, forms and news, and reads the results',
  region: 'leads the stores of a region',
  store: 'leads a store',
  seller: 'works in a store',
};

export function welcome({ port, scale }: Settings): string {
  // In development, the client has a server of its own.
  const clientPort = process.env['CLIENT_PORT'] ?? port;
  const places = DEMO_TENANTS.map(({ edition, domain }) => {
    const accounts = scale ? `   accounts at ${domain}` : '';
    return `  ${EDITIONS[edition].padEnd(24)} http://${edition}.localhost:${clientPort}${accounts}`;
  });
  if (!scale) return places.join('\n');
  const password = process.env['DEMO_PASSWORD'] ? 'the one in DEMO_PASSWORD' : 'marigold-demo';
  const people = Object.entries(ACCOUNTS).map(([name, work]) => `  ${`${name}@`.padEnd(24)} ${work}`);
  const operator = `  ${`operator@${OPERATOR.domain}`.padEnd(24)} looks after all companies`;
  return [...places, '', ...people, operator, `  ${'password'.padEnd(24)} ${password}`].join('\n');
}
