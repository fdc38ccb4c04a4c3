/** For lists whose records are known to an outside service, too: it hears of each one that is deleted, also of many at once. */
import type { EntityBase } from '@contract/wire';
import type { BrokerService } from '@core/data/broker.service';
import { firstValueFrom } from 'rxjs';
import type { AppGridComponent } from './app-grid.component';
import type { GridSettings } from './grid-inputs';

export function followDeleted<Data extends EntityBase>(
  collectionName: string,
  grid: () => AppGridComponent,
  broker: Pick<BrokerService, 'getAllQuery'>,
  forget: (gone: Data[]) => unknown,
): Pick<GridSettings, 'afterDeleteFn' | 'beforeDeleteAllFn' | 'afterDeleteAllFn'> {
  let leaving: Data[] = [];
  return {
    afterDeleteFn: (gone: Data) => forget([gone]),
    // Of "all" only the backend knows which they are, and afterwards nobody does.
    beforeDeleteAllFn: async () => {
      const query = await grid().getQuery();
      leaving = query ? await firstValueFrom(broker.getAllQuery<Data>(collectionName, query, null, true)) : [];
    },
    afterDeleteAllFn: () => forget(leaving),
  };
}
