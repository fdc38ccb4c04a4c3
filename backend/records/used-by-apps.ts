/** What the apps of a company work with cannot go: they would ask for answers and have no place for them. */
import type { EntityBase } from '@contract/wire';
import { usesInApp } from '@design-system/foundation/helpers/app-uses';
import type { Database } from '../backend';
import { Refusal } from '../errors';

/** Forms of apps lie with those of missions. */
const isPart = (collectionName: string, { type }: EntityBase): boolean =>
  collectionName === 'custommodels' || (collectionName === 'missiondescriptions' && type === 'customform');

export function refuseUsedByApps(database: Database, collectionName: string, ids: readonly string[]): void {
  const records = ids.flatMap((id) => database.collection(collectionName).get(id) ?? []);
  for (const record of records.filter((each) => isPart(collectionName, each))) {
    const details = { parent: String(record['title']), child: usesOf(database, record).join(', ') };
    if (details.child) throw new Refusal(409, 'DATASETISUSED', `An app uses it: ${details.child}`, details);
  }
}

/** Where apps name it that are in use. */
export const usesOf = (database: Database, { _id, _tenantRef }: EntityBase): string[] =>
  database
    .collection('customapps')
    .all(_tenantRef)
    .filter(({ isActive }) => isActive === true)
    .flatMap((app) => usesInApp(app, _id));
