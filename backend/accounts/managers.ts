/** Whom somebody answers to: steps of a process that are for "the manager" reach these people. */
import type { EntityBase } from '@contract/wire';
import type { Database } from '../backend';

/** The groups that the user's record names as managers, else whoever leads his store, else whoever looks after that store. */
export function managersOf(database: Database, user: EntityBase): string[] {
  const { _id, _tenantRef, managerGroups, locationRef } = user as EntityBase & { managerGroups?: string[]; locationRef?: string };
  if (managerGroups?.length) return managerGroups;
  if (!locationRef) return [];
  const colleagues = database.collection('user').find({ locationRef, role: 'STOREMANAGER' }, _tenantRef);
  if (colleagues.length && !colleagues.some((leader) => leader._id === _id)) return colleagues.map((leader) => leader._id);
  const looksAfter = (filter: EntityBase): boolean =>
    (filter['locationsRef'] as string[] | undefined)?.includes(locationRef) === true;
  const above = database.collection('geofilters').all(_tenantRef).filter(looksAfter);
  return above.flatMap(({ userRef }) => (typeof userRef === 'string' && userRef !== _id ? userRef : []));
}
