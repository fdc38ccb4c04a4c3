/** Who gets a mission of a campaign: its stores, or the aisles and people there. */
import type { EntityBase, Where } from '@contract/wire';
import { isForRole } from '@models/form-definition/workflow-place';
import type { Backend, Database } from '../../backend';
import { textsIn } from '../../query/values';
import { inTurns } from '../../work/turns';
import { statisticsOf } from './statistics';

export interface Place {
  store: EntityBase;
  aisle?: EntityBase;
  /** The one person who does this mission. */
  person?: EntityBase;
}

/**
 * The missions of one campaign, without the to-dos that follow from its answers. Over the years they become many: whoever means some of them
 * says so in `where`.
 */
export async function missionsOf(database: Database, { _id, _tenantRef }: EntityBase, where: Where): Promise<EntityBase[]> {
  const found = await database.collection('missions').read({ ...where, descriptionRef: _id }, _tenantRef);
  return found.filter(({ originalMissionId }) => !originalMissionId);
}

/** The stores that get something: all of them, or those where the campaign has none open, or never had one. */
export async function chooseStores(
  { database }: Backend,
  campaign: EntityBase,
  stores: EntityBase[],
  option?: string,
): Promise<EntityBase[]> {
  if (option !== 'REPUBLISHONAVAILABLESTORES' && option !== 'REPUBLISHONSELECTEDSTORES') return stores;
  const taken =
    option === 'REPUBLISHONSELECTEDSTORES'
      ? await inTurns(statisticsOf(database).storesOf(campaign))
      : new Set((await missionsOf(database, campaign, { status: { neq: 'finished' } })).map(({ locationRef }) => locationRef));
  return stores.filter(({ _id }) => !taken.has(_id));
}

/**
 * Where the missions of these stores go: the store, its aisles or its people. No tags stand for all aisles, no roles for everybody there.
 */
export function placesIn({ database }: Backend, campaign: EntityBase, stores: EntityBase[]): Place[] {
  const { publishOnAisles, publishOnUsers, _tenantRef } = campaign;
  const [tags, roles] = [textsIn(campaign['aislesTags']), textsIn(campaign['roles'])];
  const inStore = (name: 'aisles' | 'user', { _id }: EntityBase) =>
    database.collection(name).find({ locationRef: _id }, _tenantRef) as EntityBase[];
  const isTagged = (aisle: EntityBase) => !tags.length || textsIn(aisle['tags']).some((tag) => tags.includes(tag));
  const isMeant = ({ role }: EntityBase) => isForRole(roles, role as string | undefined);
  return stores.flatMap((store) => {
    const aisles = publishOnAisles === true ? inStore('aisles', store).filter(isTagged) : [undefined];
    const people = publishOnUsers === true ? inStore('user', store).filter(isMeant) : [undefined];
    return aisles.flatMap((aisle) => people.map((person) => ({ store, aisle, person })));
  });
}
