/** Asks whose history to show: that of one record, by its id, or that of all records that fit some filters. */
import { Injectable, inject } from '@angular/core';
import type { EntityQuery, Where } from '@contract/wire';
import { GroupsService } from '@core/services/groups.service';
import { FormFieldType } from '@helpers/field-types';
import { isEmptyValue } from '@helpers/objects';
import type { FormField } from '@models';
import { ModelRegistry } from '@models';
import type { SortsAndFilters } from '@models/sorts-and-filters';
import { UtilsService } from '@shell/utils/utils.service';
import { firstValueFrom } from 'rxjs';

const text = (name: string, icon: string): FormField => ({ name, icon, type: FormFieldType.text, filterable: true });

/** Fields by which people know the records of these collections. */
const FURTHER_FIELDS: Record<string, FormField[]> = {
  missiondescriptions: [text('title', 'text-predefined')],
  missions: [text('title', 'text-predefined')],
  missiondatas: [text('title', 'text-predefined'), text('missionRef', 'mission')],
  user: [text('username', 'text-predefined')],
  locations: [text('title', 'text-predefined')],
};

@Injectable({ providedIn: 'root' })
export class HistoryForm {
  private readonly utils = inject(UtilsService);
  private readonly groups = inject(GroupsService);

  /** Answers whether a history was opened: a version may have been brought back there. */
  async open(collectionName: string): Promise<boolean> {
    const answer = await this.utils.showFormDynamic({
      options: { title: 'TIMELINE', saveText: 'VIEW', noTenant: true, formDefinition: historyFields(collectionName) },
    });
    const { id, querybuilder } = (answer?.data ?? {}) as { id?: string; querybuilder?: SortsAndFilters };
    if (id?.trim()) await this.utils.showEntityTimeline(collectionName, { _id: id.trim() });
    else if (!querybuilder) return false;
    else {
      try {
        const all = { selection: [], selectionRemoved: [], isSelectAll: true };
        const answer = await this.utils.getGridQuery({ collectionName, sortsAndFilters: querybuilder, ...all });
        const { where, subQuery } = (answer.query ?? {}) as Partial<EntityQuery>;
        await this.utils.showEntityTimeline(collectionName, null, await this.withGroupsBelow(where), subQuery);
      } catch (error) {
        await this.utils.showGenericError(error);
        return false;
      }
    }
    return true;
  }

  /** Adds the groups below the chosen ones. A region also stands for its stores, each of which has a group of its own. */
  private async withGroupsBelow(where?: Where): Promise<Where | undefined> {
    const chosen: { inq: string[] }[] = [];
    const copy = structuredClone(where);
    JSON.stringify(copy, (name, value: { inq?: string[] } | null) => {
      if (name === 'group' && value?.inq) chosen.push(value as { inq: string[] });
      return value;
    });
    for (const groups of chosen) groups.inq = await firstValueFrom(this.groups.getAncestry(groups.inq));
    return copy;
  }
}

export function historyFields(collectionName: string): FormField[] {
  const fields = ModelRegistry.getFilterableFields(collectionName, FURTHER_FIELDS[collectionName]);
  return [
    {
      name: 'id',
      title: 'RECORDID',
      type: FormFieldType.text,
      icon: 'password',
      required: true,
      condition: 'not (hasFilters == 1)',
    },
    {
      name: 'querybuilder',
      header: 'OR',
      title: 'FILTERS',
      type: FormFieldType.querybuilder,
      required: true,
      condition: 'not (length("id")>0)',
      onChange: (value: unknown, data: object) => Object.assign(data, { hasFilters: isNarrowed(value as SortsAndFilters) }),
      // This field offers the fields of the collection.
      model: { id: collectionName, fields, collectionName },
    },
  ];
}

/** Whether there is a filter with a value. The builder answers a record as soon as somebody has touched it. */
export const isNarrowed = ({ filters = [], advancedFilters = [] }: SortsAndFilters = {}): boolean =>
  [...filters, ...advancedFilters.flatMap((segment) => segment ?? [])].some(({ values }) => !isEmptyValue(values));
