/** Which settings of their company administrators see, and which only the operator sees. */
import { OPERATOR_FIELDS } from '@contract/tenant-fields';
import { FormFieldType } from '@helpers/field-types';
import type { FormPage } from '@forms/engine/form-options';

/** Administrators can read the company's name in addresses, but not change it. */
const GIVEN: readonly string[] = OPERATOR_FIELDS.filter((name) => name !== 'name');
const GIVEN_TABS = ['ADVANCED', 'TOLVARIN', 'QUELM', 'ZUVEXA'];

interface Rights {
  isAdmin: boolean;
  hasRole(role: string): boolean;
}

/** Hides fields. They keep their values. */
export function hideGivenFields(pages: FormPage[], { isAdmin, hasRole }: Rights): FormPage[] {
  const has = (role: string): boolean => isAdmin || hasRole(role);
  // Nobody edits raw data.
  const isHidden = ({ name, section, type, tab = '' }: FormPage['items'][number]): boolean =>
    type === FormFieldType.json ||
    GIVEN.includes(name) ||
    section === 'PASSWORD' ||
    GIVEN_TABS.includes(tab) ||
    (tab === 'WAITLIST' && !has('waitlist')) ||
    (name === 'locationKpis' && !has('storeinsights')) ||
    (name === 'ssoOnly' && !has('sso'));
  for (const field of pages.flatMap(({ items }) => items)) {
    if (isHidden(field)) Object.assign(field, { forceHidden: true, deleteOnHidden: false });
  }
  return pages;
}
