/** Links with which people without an account open one record. */
import type { Backend, PublicLink } from '../backend';
import { ownAddress } from '../media/addresses';
import { NOBODY } from '../http/serve';

const DAY = 24 * 60 * 60;
/** How long the links work: those to stores hang in shop windows, those to missions are mailed. */
export const LINK_SECONDS = { missions: 90 * DAY, locations: 3650 * DAY, tenants: 3650 * DAY };

/** `mode` says what the viewer shows. */
export async function publicAddress(
  { accounts, database }: Backend,
  tenantId: string,
  mode: string,
  link: PublicLink & { collectionName: keyof typeof LINK_SECONDS },
): Promise<string> {
  const tenantName = String(database.collection('tenants').get(tenantId)?.['name'] ?? '');
  const token = await accounts.linkToken({ ...NOBODY, tenantId, tenantName }, link, LINK_SECONDS[link.collectionName]);
  const query = new URLSearchParams({ mode, token, id: link.id, tenantRef: tenantId, external: 'true' });
  return ownAddress(`#/missionviewer?${query.toString()}`);
}
