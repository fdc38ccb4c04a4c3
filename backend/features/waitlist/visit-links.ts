/** Links that lead a customer to his own visit, and to nothing else. */
import { VISITS, type Visit } from '@contract/waitlist';
import { randomBytes } from 'node:crypto';
import { NOBODY } from '../../http/serve';
import { publicAddress } from '../../accounts/public-address';
import type { Backend } from '../../backend';
import { stableId } from '../../database/ids';
import { ownAddress } from '../../media/addresses';

/** The token holds until so long after the visit, which may be booked for a day far ahead. */
const TOKEN_SECONDS = 2 * 24 * 60 * 60;

export function visitToken({ accounts, database }: Backend, visit: Visit): Promise<string> {
  const tenantId = String(visit._tenantRef);
  const tenantName = String(database.collection('tenants').get(tenantId)?.['name'] ?? '');
  const ahead = Math.max(0, new Date(visit.date ?? 0).getTime() - Date.now()) / 1000;
  const link = { collectionName: VISITS, id: visit._id };
  return accounts.linkToken({ ...NOBODY, tenantId, tenantName }, link, Math.ceil(TOKEN_SECONDS + ahead), visit.customerRef);
}

/** The address of a visit's page: short enough for a text message, and too long to be guessed. */
export async function visitAddress(backend: Backend, visit: Visit): Promise<string> {
  const _tenantRef = String(visit._tenantRef);
  const store = await publicAddress(backend, _tenantRef, 'waitlist', { collectionName: 'locations', id: visit.locationRef });
  const own = new URLSearchParams({ visit: visit._id, visitToken: await visitToken(backend, visit) });
  const links = backend.database.collection('shortlinks');
  const _id = stableId(_tenantRef, 'visit link', visit._id);
  const slashtag = String(links.get(_id)?.['slashtag'] ?? randomBytes(12).toString('base64url'));
  await links.put([{ _id, slashtag, destination: `${store}&${own.toString()}`, _tenantRef }]);
  return ownAddress(`s/${slashtag}`);
}
