import { rulesOf } from '@contract/collections';
import type { Database, EntityInput } from '../backend';
import { invalid } from '../http/errors';

/** Refuses names that are taken: a dataset's records are addressed by its name. One that only adds fields to others has no records. */
export function refuseTakenNames(database: Database, datasets: readonly EntityInput[]): void {
  const stored = database.collection('custommodels');
  const ids = new Set(datasets.map(({ _id }) => _id));
  for (const dataset of datasets) {
    const { _id, name, isExtended, _tenantRef: tenantId } = dataset;
    if (typeof name !== 'string' || isExtended || name === stored.get(String(_id))?.['name']) continue;
    const isTaken =
      datasets.some(
        (other) => other !== dataset && other._tenantRef === tenantId && other['name'] === name && !other['isExtended'],
      ) || stored.all(String(tenantId)).some((other) => other['name'] === name && !ids.has(other._id));
    if (isTaken || rulesOf(name)) throw invalid('DATASETNAMETAKEN');
  }
}
