import type { EntityBase } from '@contract/wire';
import type { Backend } from '../../backend';
import { textsIn } from '../../query/values';

const SERVING = ['waitlist', 'virtualshopping'];

/** The people who serve customers in a store. */
export const serversOf = ({ accounts }: Backend, { _tenantRef, group }: EntityBase): string[] =>
  accounts
    .usersOfGroups(String(_tenantRef), textsIn(group))
    .filter((id) => accounts.callerOfUser(id)?.roles.some((role) => SERVING.includes(role)));
