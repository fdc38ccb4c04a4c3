/** Which collections the database view offers, and what they are called. */
import { COLLECTION_RULES } from '@contract/collections';
import type { CustomModel } from '@models/custom-model.model';
import { ModelRegistry } from '@models';

export interface OfferedCollection {
  _id: string;
  title: string;
}

/** These only show records of other collections. */
const SHOWN_ELSEWHERE = ['filesFolders', 'locations_geocode'];

/** All collections that have a model, and the datasets of the company. */
export function offeredCollections(datasets: readonly CustomModel[], say: (key: string) => string): OfferedCollection[] {
  const own = datasets
    .filter(({ isExtended, name }) => !isExtended && ModelRegistry.getModel(name)?.isCustom)
    .map(({ name, title }) => ({ _id: name, title: title ?? name }));
  const names = [...COLLECTION_RULES].flatMap(([name, { outside }]) => {
    const isOffered = !outside && !SHOWN_ELSEWHERE.includes(name) && ModelRegistry.getModelByCollectionName(name);
    return isOffered ? [{ _id: name, title: titleOfCollection(name, say) }] : [];
  });
  return [...own, ...names].sort((one, other) => one.title.localeCompare(other.title));
}

export const titleOfCollection = (name: string, say: (key: string) => string): string =>
  say(`COLLECTION${name.replace(/_/g, '').toUpperCase()}`);
