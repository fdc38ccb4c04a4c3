import type { EntityBase } from '@contract/wire';
import { usesInApp } from '@helpers/app-uses';
import type { Database } from '../backend';

/** The apps of the company that use this form or dataset. Without it they would ask for answers and have no place for them. */
export const usesOf = (database: Database, { _id, _tenantRef }: EntityBase): string[] =>
  database
    .collection('customapps')
    .all(_tenantRef)
    .filter(({ isActive }) => isActive === true)
    .flatMap((app) => usesInApp(app, _id));
