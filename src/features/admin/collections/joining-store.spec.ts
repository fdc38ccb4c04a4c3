/*
 * Runs the hook that joiningStore puts on the location field against a stubbed broker, and checks
 * which groups the person ends up with. A row gives the person's id, the groups held so far, the
 * former store, the new store and the groups expected after the change.
 */
import type { BrokerService } from '@core/data/broker.service';
import type { FormSlide } from '@models/form-definition/definition';
import type { FormField } from '@models/form-field';
import { of } from 'rxjs';
import { expect, it } from 'vitest';
import { joiningStore } from './joining-store';

/** The region has a group, too, which sees both stores. */
const STORES: Record<string, string[]> = { lyon: ['region', 'in-lyon'], brest: ['region', 'in-brest'], closed: [] };
const broker = {
  getById: (_: string, _id: string) => of({ _id, group: STORES[_id] }),
  // The first id in the filter decides the count: 'region' answers 2 and anything else 1, so
  // in-lyon is the narrowest group of lyon.
  getCount: ({ filters }: { filters: { value: string[] }[][] }) => of({ count: filters[0][0].value[0] === 'region' ? 2 : 1 }),
} as unknown as BrokerService;

it.each([
  ['a new person joins the store', undefined, [], undefined, 'lyon', ['in-lyon']],
  ['a new person keeps what was chosen', undefined, ['office'], undefined, 'lyon', ['office']],
  ['whoever moves changes from one store to the other', 'ann', ['in-lyon', 'summer'], 'lyon', 'brest', ['summer', 'in-brest']],
  ['whoever leads a region keeps it', 'ann', ['region'], 'lyon', 'brest', ['region']],
  ['nobody drops out of the company', 'ann', ['in-lyon'], 'lyon', 'closed', ['in-lyon']],
])('%s', async (_title, _id, r, before, now, expected) => {
  const items = [{ name: 'location' }, { name: '_acl.groups.r' }] as FormField[];
  const pages = joiningStore(broker)([{ items }] as unknown as FormSlide[]);
  const person = { _id, location: { _id: now }, _acl: { groups: { r } } };
  const [field] = pages[0].items as FormField[];
  // The former store comes with its id alone, which makes the hook read its groups through
  // getById. A row without a former store passes undefined.
  await field.onChange?.(person.location, person, field, pages, { forceFieldUpdate: () => undefined }, before && { _id: before });
  expect(person._acl.groups.r).toEqual(expected);
});
