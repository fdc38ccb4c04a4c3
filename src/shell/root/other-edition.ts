/** The address of the other edition, for people who have to use that one. */
import type { ConfigService } from '@core/services/config.service';

/** The address of an edition on the same platform and in the same environment as the page; empty where there is none. */
export function getTargetAppHostname({ allClients }: Pick<ConfigService, 'allClients'>, app: 'tolvarin' | 'quelm'): string {
  const own = allClients.find(({ hostname }) => hostname === location.host);
  const target = allClients.find((client) => client.app === app && client.platform === own?.platform && client.env === own.env);
  return target ? `${location.protocol}//${target.hostname}` : '';
}
