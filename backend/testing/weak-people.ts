/** People who may do little, beside those of the test backend: what they must not do is tried as each of them. */
import type { EntityBase } from '@contract/wire';
import { acl } from './test-backend';

const person = (_id: string, more: object): EntityBase =>
  ({ _id, _tenantRef: 'garden', username: _id, firstName: _id, roles: ['store'], _acl: acl(['all']), ...more }) as EntityBase;

export const WEAK_PEOPLE = [
  person('publisher', {}),
  person('leader', { roles: ['store', 'storemanager'], locationRef: 'store' }),
  // He does nothing: others use his name.
  person('boss', {}),
];
