/** People with few rights, beside those of the test backend. Specs try as each of them what none of them may do. */
import type { EntityBase } from '@contract/wire';
import { acl } from './test-backend';

const person = (_id: string, more: object): EntityBase =>
  ({ _id, _tenantRef: 'garden', username: _id, firstName: _id, roles: ['store'], _acl: acl(['all']), ...more }) as EntityBase;

export const WEAK_PEOPLE = [
  person('publisher', {}),
  person('leader', { roles: ['store', 'storemanager'], locationRef: 'store' }),
  // The boss does nothing himself: others use his name.
  person('boss', {}),
];
