import type { FormPage } from '@forms/engine/form-options';
import { isEmptyValue } from '@design-system/foundation/helpers/objects';

/** What the page says of the store elsewhere, or what is no news to whoever looks at it. */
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
  // How customers see its queue
  'logoUrl',
  'imagePortraitUrl',
  'waitlistWhitelabel',
  'waitlistWhitelabelColor',
  'waitlistWhitelabelFont',
  'waitlistButtonsOrder',
];

/** The fields of the store that have a value, as one page. */
export function aboutStore(pages: FormPage[], _isReadonly?: boolean, data?: Record<string, unknown> | null): FormPage[] {
  const [first] = pages;
  if (!first) return pages;
  const items = pages
    .flatMap((page) => page.items ?? [])
    .filter(({ name }) => name && !ELSEWHERE.includes(name) && data?.[name] !== false && !isEmptyValue(data?.[name]));
  return [{ ...first, title: undefined, items }];
}
