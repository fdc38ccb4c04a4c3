/** New people are in the group of their store until others are chosen: without any they would find no work. */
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
    let suggested: string[] = [];
    const onChange = async (
      chosen: unknown,
      person: { _id?: string; location?: Store },
      _: unknown,
      shown: Pages,
      form: RenderedForm,
    ): Promise<void> => {
      const field = fieldOfFirstPage(shown, GROUPS);
      const hasOthers = (): boolean => {
        const groups = getAtPath<string[] | null>(person, GROUPS) ?? [];
        return groups.length > 0 && groups.join() !== suggested.join();
      };
      if (!field || person._id || hasOthers()) return;
      const store = chosen as Store;
      const groups = await narrowestGroups(broker, store ?? {}).catch(() => []);
      if (person.location?._id !== store?._id || hasOthers()) return;
      suggested = groups;
      setAtPath(person, GROUPS, groups);
      form.forceFieldUpdate(field);
    };
    return pages.map((page) => ({
      ...page,
      items: page.items.map((field) => (field.name === 'location' ? { ...field, onChange } : field)),
    })) as FormSlide[];
  };
