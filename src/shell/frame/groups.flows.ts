import { Injectable, inject } from '@angular/core';
import { FeatureDirectory } from '../menus/feature-directory';

interface Grouped {
  group?: string[] | null;
  unvalidatedGroup?: string[] | null;
}

@Injectable({ providedIn: 'root' })
export class GroupFlows {
  private readonly directory = inject(FeatureDirectory);

  /** Lists the groups that a record is for. */
  async onShowGroupEntityPage({ group, unvalidatedGroup }: Grouped): Promise<void> {
    const ids = group?.length ? group : unvalidatedGroup;
    if (!ids) return;
    await this.directory.call('showEntityGrid', {
      collectionName: 'groups',
      title: 'GROUPS',
      filters: [[{ field: '_id', operator: { _id: 'inq' }, value: ids }]],
      multiple: false,
      readonly: true,
      keepSelection: false,
      hideSave: true,
      saveText: '',
      hideTags: true,
      showFilters: false,
      showSearch: false,
    });
  }
}
