import { settings } from '@core/platform/settings';

/**
 * Whether an address belongs to the help desk. Whoever is sent there arrives signed in, so it must be the very host and
 * not just an address that names it.
 */
export function isHelpDeskAddress(address: unknown, host = settings.helpDeskHost): address is string {
  if (!host || typeof address !== 'string' || !URL.canParse(address)) return false;
  const url = new URL(address);
  return url.protocol === 'https:' && url.host === host;
}
