import type { FormPage } from '@forms/engine/form-options';
import { isEmptyValue } from '@helpers/objects';

/** Fields that the page of a store shows elsewhere, or that are of no interest there. */
const ELSEWHERE = [
  'title',
  'address',
  'imageData',
  'vip',
  '_tenantRef',
  'missiondescriptionsRef',
  'notificationemail',
  'openingHours',
  'externalInfo',
  'externalInfoAfter',
  'externalAllowDetail',
  // How the store's queue looks to customers
  'logoUrl',
  'imagePortraitUrl',
  'waitlistWhitelabel',
  'waitlistWhitelabelColor',
  'waitlistWhitelabelFont',
  'waitlistButtonsOrder',
];

/** Puts all fields of the store that have a value on one page. */
export function aboutStore(pages: FormPage[], _isReadonly?: boolean, data?: Record<string, unknown> | null): FormPage[] {
  const [first] = pages;
  if (!first) return pages;
  const items = pages
    .flatMap((page) => page.items ?? [])
    .filter(({ name }) => name && !ELSEWHERE.includes(name) && data?.[name] !== false && !isEmptyValue(data?.[name]));
  return [{ ...first, title: undefined, items }];
}
