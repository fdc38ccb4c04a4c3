/** Which settings of their company administrators see, and which are the operator's. */
import { OPERATOR_FIELDS } from '@contract/tenant-fields';
import { FormFieldType } from '@design-system/foundation/helpers/field-types';
import type { FormPage } from '@forms/engine/form-options';

/** What a company is called in addresses can be read, and not changed. */
const GIVEN: readonly string[] = OPERATOR_FIELDS.filter((name) => name !== 'name');
const GIVEN_TABS = ['ADVANCED', 'TOLVARIN', 'QUELM', 'ZUVEXA'];

interface Rights {
  isAdmin: boolean;
  hasRole(role: string): boolean;
}

/** Hidden fields keep their values. */
export function hideGivenFields(pages: FormPage[], { isAdmin, hasRole }: Rights): FormPage[] {
  const has = (role: string): boolean => isAdmin || hasRole(role);
  // Nobody edits data as such.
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
