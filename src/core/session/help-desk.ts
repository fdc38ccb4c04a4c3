import { settings } from '@core/platform/settings';

/**
 * Whether an address belongs to the help desk. People who are sent there arrive signed in, so the host has to be
 * exactly the right one; an address that only contains its name is refused.
 */
export function isHelpDeskAddress(address: unknown, host = settings.helpDeskHost): address is string {
  if (!host || typeof address !== 'string' || !URL.canParse(address)) return false;
  const url = new URL(address);
  return url.protocol === 'https:' && url.host === host;
}
