/** A tag such as "Store: Lyon" says among whom somebody is ranked, and who reminds him of his courses: it follows him to another store. */
import type { EntityBase } from '@contract/wire';
import type { Database, EntityInput } from '../backend';
import { textsIn } from '../query/values';
import { findPlace } from '../rights/places';

export function taggedByStore(database: Database, person: EntityInput, before: EntityBase | undefined): EntityInput {
  if (!before?.['locationRef'] || person['locationRef'] === before['locationRef']) return person;
  const [former, now] = [before, person].map(({ locationRef }) => {
    const store = findPlace(database, 'locations', locationRef);
    return store && `Store: ${String(store['title'])}`;
  });
  const tags = textsIn(person['tags']);
  if (!former || !tags.includes(former)) return person;
  return { ...person, tags: [...new Set(tags.flatMap((tag) => (tag === former ? (now ?? []) : tag)))] };
}
