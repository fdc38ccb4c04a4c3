/** Whom somebody answers to: steps of a process that are for "the manager" reach these people. */
import type { EntityBase } from '@contract/wire';
import type { Database } from '../backend';
import { textsIn } from '../query/values';
import { membersOf } from './memberships';

/**
 * The people in the groups that the user's record names as managers, else whoever leads his store, else whoever looks after that store. Only
 * the groups' own members count: those of the groups below are the people whom they manage.
 */
export function managersOf(database: Database, user: EntityBase): string[] {
  const { _id, _tenantRef, managerGroups, locationRef } = user as EntityBase & { managerGroups?: string[]; locationRef?: string };
  const isOther = (id: unknown): id is string =>
    id !== _id && database.collection('user').get(String(id))?._tenantRef === _tenantRef;
  const groups = textsIn(managerGroups).flatMap((id) => database.collection('groups').get(id) ?? []);
  const named = groups.flatMap(membersOf).filter(isOther);
  if (named.length) return [...new Set(named)];
  if (!locationRef) return [];
  const colleagues = database.collection('user').find({ locationRef, role: 'STOREMANAGER' }, _tenantRef);
  if (colleagues.length && !colleagues.some((leader) => leader._id === _id)) return colleagues.map((leader) => leader._id);
  const kind = database.collection('locations').get(locationRef)?.typeRef;
  const looksAfter = ({ locationsRef, locationtypesRef }: EntityBase): boolean =>
    textsIn(locationsRef).includes(locationRef) || (kind !== undefined && textsIn(locationtypesRef).includes(kind));
  const above = database.collection('geofilters').all(_tenantRef).filter(looksAfter);
  return [...new Set(above.map(({ userRef }) => userRef).filter(isOther))];
}
