/** The text that the terminal shows when the backend is ready: the addresses, and who can sign in. */
import { findChrome } from '../../tools/chrome.mjs';
import { DEMO_TENANTS } from './demo-data';
import { OPERATOR } from '../features/tenants/operator-company';
import { KNOWN_PASSWORD, type Settings } from '../settings';

const EDITIONS = { tolvarin: 'Store execution', quelm: 'Learning and engagement' };

/** The demo accounts of each tenant, without the part behind the "@". */
const ACCOUNTS = {
  admin: 'runs the whole organisation',
  office: 'makes campaigns, forms and news, and reads the results',
  region: 'leads the stores of a region',
  store: 'leads a store',
  seller: 'works in a store',
};

// In development, the client has a server of its own.
const clientPort = ({ port }: Settings): string | number => process.env['CLIENT_PORT'] ?? port;

export function welcomeToDemo(settings: Settings): string {
  const places = DEMO_TENANTS.map(
    ({ edition, domain }) =>
      `  ${EDITIONS[edition].padEnd(24)} http://${edition}.localhost:${clientPort(settings)}   accounts at ${domain}`,
  );
  const password = settings.demoPassword === KNOWN_PASSWORD ? KNOWN_PASSWORD : 'the one in DEMO_PASSWORD';
  const people = Object.entries(ACCOUNTS).map(([name, work]) => `  ${`${name}@`.padEnd(24)} ${work}`);
  const operator = `  ${`operator@${OPERATOR.domain}`.padEnd(24)} looks after all companies`;
  return [...places, '', ...people, operator, `  ${'password'.padEnd(24)} ${password}`].join('\n');
}

/** `link`: where the operator chooses his password, until he has done so. */
export function welcomeToCompany(settings: Settings, link?: string): string {
  const { publicHosts, homeAddress } = settings;
  const place = `  Open ${publicHosts.length ? homeAddress : `http://localhost:${clientPort(settings)}`}`;
  if (!link) return place;
  return `${place}\n\n  Nobody has signed in yet. Choose a password for "operator", who looks after all companies:\n  ${link}`;
}

/** What does not work here, and what somebody may have feared; `isKept`: there is more than the demo's data. */
export function hintsFor({ publicHosts, packagesHost, smtpUrl, fresh }: Settings, isKept: boolean): string[] {
  const isServer = publicHosts.length > 0;
  return [
    fresh && isKept && '"--fresh" deletes the data of the demo alone. Yours are still here.',
    isServer && !smtpUrl && 'No mails are sent, and so no invitations: SMTP_URL and MAIL_FROM name no mail server.',
    isServer && !packagesHost && 'Courses that were made elsewhere cannot be played: PACKAGES_HOST names no host for them.',
    !findChrome() && 'Nothing is printed, and no PDF is mailed: install Chromium, or set CHROME_BIN to its path.',
  ].filter((hint) => hint !== false);
}
