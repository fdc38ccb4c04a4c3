/*
 * Answers single requests without keeping any state of a list: it turns a choice of rows into a
 * query, reads records by id and translates a text. The query is built in a fixed order: the
 * groups below are found first, then the conditions are made, related ids are brought in, and last
 * the selection is applied to the result.
 */
import { Injectable, inject } from '@angular/core';
import type { EntityBase } from '@contract/wire';
import { BrokerService } from '@core/data/broker.service';
import { DataHelperService } from '@core/data/data-helper.service';
import { RequestService } from '@core/data/request.service';
import { CoreConfigService } from '@core/services/core-config.service';
import { MachineTranslation } from '@core/services/machine-translation';
import { currentLanguageCode } from '@helpers/texts';
import type { GridQueryRequest, GridQueryValue } from '@grid/state/grid-types';
import { firstValueFrom } from 'rxjs';
import type { GridSettings } from './grid-inputs';
import { GroupsBelow } from './groups-below';
import { chosenQuery, listConditions } from './list-conditions';

/** Answers requests of lists and cards that are not in `app-grid`, such as those in forms. */
@Injectable({ providedIn: 'root' })
export class ListFlows {
  private readonly broker = inject(BrokerService);
  private readonly rules = {
    dataHelper: inject(DataHelperService),
    edition: inject(CoreConfigService).getAppType(),
    groupsBelow: inject(GroupsBelow),
  };
  private readonly rq = inject(RequestService);

  /** The choice in a list, as a query that finds it again. */
  async getGridQuery(request: GridQueryRequest): Promise<GridQueryValue> {
    const { tags: selectedTags, sortsAndFilters, ...list } = request;
    // Has to finish before the next step: `listConditions` gets the same `groupsBelow` and its
    // result is used without waiting, so it can't wait for the search itself.
    await this.rules.groupsBelow.find(sortsAndFilters);
    const conditions = listConditions({ ...(list as GridSettings), selectedTags, sortsAndFilters }, this.rules);
    const { selection, selectionRemoved, isSelectAll, totalSelected, total } = request;
    const chosen = { selection, selectionRemoved, isSelectAll, totalSelected, total: total ?? undefined };
    const meant = await this.broker.withRelatedIds(conditions);
    // Tags and filters go back as they came in. Written last, they win over fields of the same
    // name from `chosenQuery`.
    return { ...chosenQuery(meant, chosen, this.broker), tags: selectedTags, sortsAndFilters };
  }

  /** Reads records by their ids and answers them in the same order. */
  async getByIds({ collectionName, ids }: { collectionName: string; ids: string[] }): Promise<EntityBase[]> {
    if (!ids.length) return [];
    const customFilter = { _id: { inq: ids } };
    const records = await firstValueFrom(this.broker.getAll({ collectionName, customFilter, limit: -1, noCount: true }));
    const byId = new Map(records.map((record) => [record._id, record]));
    // Ids without a record drop out, and a repeated id gives its record again: for b, x, b with
    // only b found, the answer is b, b.
    return ids.flatMap((id) => byId.get(id) ?? []);
  }

  getEntity({ collectionName, id }: { collectionName: string; id: string }): Promise<EntityBase | null> {
    return firstValueFrom(this.broker.getById(collectionName, id));
  }

  translateText({ text, userLanguage }: { text: string; userLanguage: string }): Promise<string> {
    return firstValueFrom(MachineTranslation.get(text, userLanguage, currentLanguageCode(), this.rq));
  }
}
