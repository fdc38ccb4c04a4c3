/** What a backend needs before its first company: the records that all companies share, and the company that runs the service. */
import type { EntityBase } from '@contract/wire';
import type { DemoTenant } from '../../backend';
import { stableId } from '../../database/ids';
import { PERMISSIONS } from '../../rights/permissions';

export const OPERATOR: DemoTenant = {
  _id: stableId('tenant', 'zuvexa'),
  name: 'zuvexa',
  domain: 'zuvexa.example',
  edition: 'tolvarin',
};

const idOf = (...words: (string | number)[]): string => stableId(OPERATOR._id, ...words);
export const OPERATOR_USER = idOf('person', 0);

/** Amounts are converted between these; those in any other currency stay in it. */
const RATES: Record<string, number> = { EUR: 1, GBP: 0.86, USD: 1.09, CHF: 0.95 };

function currencyOf(code: string) {
  const amount = new Intl.NumberFormat('en', { style: 'currency', currency: code, currencyDisplay: 'narrowSymbol' });
  const symbol = amount.formatToParts(1).find(({ type }) => type === 'currency')?.value;
  const name = new Intl.DisplayNames('en', { type: 'currency' }).of(code);
  return { _id: code, code, name, symbol, rate: RATES[code] };
}

const LANGUAGES = { en: 'English', fr: 'Français', de: 'Deutsch', es: 'Español', it: 'Italiano', nl: 'Nederlands' };

/** These belong to no company. */
export const sharedRecords = () => ({
  aclPermission: Object.entries(PERMISSIONS).map(([_id, description]) => ({ _id, title: _id, description })),
  currencies: Intl.supportedValuesOf('currency').map(currencyOf),
  language: Object.entries(LANGUAGES).map(([code, name]) => ({ _id: code, code, name })),
});

/** The company that runs the service. Its one administrator (`person`) looks after all the others. */
export function operatorCompany(person: Partial<EntityBase>) {
  const { _id, name, edition } = OPERATOR;
  const [groupId, roleId] = [idOf('group', 'company'), idOf('role', 'admin')];
  const list = `Everything (${name})`;
  const _tenantRef = _id;
  const _acl = { groups: { r: [groupId], w: [] }, creator: null };
  return {
    // Protected, so that nobody empties it or copies another company into it.
    tenants: [{ _id, name, title: 'Zuvexa', appType: edition, protected: true, userLimit: 20 }],
    groups: [{ _id: groupId, _tenantRef, title: 'Zuvexa', groups: [], users: { list: [OPERATOR_USER] } }],
    aclPermissionList: [{ _id: list, _tenantRef, title: 'Everything', aclPermissionsRef: Object.keys(PERMISSIONS), _acl }],
    aclRole: [{ _id: roleId, _tenantRef, title: 'Operator', roleType: 'ADMIN', aclPermissionListsRef: [list] }],
    user: [
      {
        _id: OPERATOR_USER,
        _tenantRef,
        language: 'en',
        role: 'ADMIN',
        aclRoleRef: roleId,
        isTeam: true,
        invited: false,
        pendingBadges: {},
        notificationSettings: { muteList: [] },
        _acl,
        ...person,
      },
    ],
  };
}
