/**
 * People are in the group of their store until others are chosen: without any they would find no work. Whoever moves to another store changes
 * from the group of the one to that of the other, and keeps his further groups.
 */
import type { BrokerService } from '@core/data/broker.service';
import { getAtPath, setAtPath } from '@helpers/objects';
import { oneOf } from '@models/filters';
import type { FormSlide } from '@models/form-definition/definition';
import type { Location } from '@models/location.model';
import { type Pages, type RenderedForm, fieldOfFirstPage } from '@models/shared/form-hooks';
import { firstValueFrom } from 'rxjs';

const GROUPS = '_acl.groups.r';
type Store = Partial<Location> | null;

/** The groups of a store that see the fewest stores: others may be those of a region, or of head office. */
async function narrowestGroups(broker: BrokerService, { group = [] }: Partial<Location>): Promise<string[]> {
  if (group.length < 2) return group;
  const countStores = (id: string) => broker.getCount({ collectionName: 'locations', filters: [[oneOf('group', [id])]] });
  const counts = await Promise.all(group.map(async (id) => (await firstValueFrom(countStores(id))).count ?? 0));
  return group.filter((_, at) => counts[at] === Math.min(...counts));
}

export const joiningStore =
  (broker: BrokerService) =>
  (pages: FormSlide[]): FormSlide[] => {
    const groupsOf = async (store: Store): Promise<string[]> => {
      if (!store?._id) return [];
      // The store that a person had until now comes without its groups.
      const whole = store.group
        ? store
        : await firstValueFrom(broker.getById<Location>('locations', store._id, ['_id', 'group']));
      return narrowestGroups(broker, whole ?? {});
    };
    const orNone = (reading: Promise<string[]>): Promise<string[]> => reading.catch(() => []);
    /** The groups that the person has because of the store. */
    let suggested: Promise<string[]> | undefined;
    const onChange = async (
      chosen: unknown,
      person: { _id?: string; location?: Store },
      _: unknown,
      shown: Pages,
      form: RenderedForm,
      before: unknown,
    ): Promise<void> => {
      const field = fieldOfFirstPage(shown, GROUPS);
      const store = chosen as Store;
      suggested ??= orNone(groupsOf(before as Store));
      const groups = await orNone(groupsOf(store));
      const former = await suggested;
      const own = getAtPath<string[] | null>(person, GROUPS) ?? [];
      const hasOthers = own.length > 0 && !(former.length && former.every((id) => own.includes(id)));
      if (!field || hasOthers || person.location?._id !== store?._id) return;
      // Without any group, somebody would drop out of the company.
      if (person._id && !groups.length) return;
      suggested = Promise.resolve(groups);
      setAtPath(person, GROUPS, [...new Set([...own.filter((id) => !former.includes(id)), ...groups])]);
      form.forceFieldUpdate(field);
    };
    return pages.map((page) => ({
      ...page,
      items: page.items.map((field) => (field.name === 'location' ? { ...field, onChange } : field)),
    })) as FormSlide[];
  };
