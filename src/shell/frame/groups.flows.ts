/*
 * Turns the group ids of a record into a filter on "_id" and shows the matching groups in a
 * read-only grid.
 */
import { Injectable, inject } from '@angular/core';
import { UtilsService } from '../utils/utils.service';
import { oneOf } from '@models/filters';

interface Grouped {
  group?: string[] | null;
  unvalidatedGroup?: string[] | null;
}

@Injectable({ providedIn: 'root' })
export class GroupFlows {
  private readonly utils = inject(UtilsService);

  /** Lists the groups that may see a record. */
  async onShowGroupEntityPage({ group, unvalidatedGroup }: Grouped): Promise<void> {
    // An empty list counts as missing here: with group [] and unvalidatedGroup ['a'], the grid
    // shows 'a'. When both have entries, group wins.
    const ids = group?.length ? group : unvalidatedGroup;
    if (!ids) return;
    await this.utils.showEntityGrid({
      collectionName: 'groups',
      title: 'GROUPS',
      filters: [[oneOf('_id', ids)]],
      multiple: false,
      readonly: true,
      hideSave: true,
      saveText: '',
      hideTags: true,
      showSearch: false,
    });
  }
}
