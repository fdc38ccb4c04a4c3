/** Whoever gets the reports of a store reads all that is answered there. */
import { hasPermission } from '@contract/permissions';
import { readTest } from '../rights/rights';
import type { Entry } from '../records/entry';

/** Who leads work in the store says who gets them, and where they go. For others that stays as it was. */
export function guardContact({ database, caller, record, before }: Entry): void {
  const stores = [before?.['locationRef'], record['locationRef']].map((id) => database.collection('locations').get(String(id)));
  const isTheirs = readTest(database, caller, 'locations');
  if (hasPermission(caller.roles, 'canValidate') && stores.every((store) => !store || isTheirs(store))) return;
  const said = before?.['sendFinishedEmail'] ? ['sendFinishedEmail', 'email', 'locationRef'] : ['sendFinishedEmail'];
  for (const name of said) record[name] = before?.[name];
}
