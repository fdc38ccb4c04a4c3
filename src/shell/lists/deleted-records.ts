/**
 * Tells another service of each deleted record, for lists whose records that service knows as well. It also works when many
 * are deleted at once.
 */
import type { EntityBase } from '@contract/wire';
import type { BrokerService } from '@core/data/broker.service';
import { firstValueFrom } from 'rxjs';
import type { GridSettings } from './grid-inputs';

export function followDeleted<Data extends EntityBase>(
  collectionName: string,
  broker: Pick<BrokerService, 'getAllQuery'>,
  forget: (gone: Data[]) => unknown,
): Pick<GridSettings, 'afterDeleteFn' | 'beforeDeleteAllFn' | 'afterDeleteAllFn'> {
  let leaving: Data[] = [];
  return {
    afterDeleteFn: (gone: Data) => forget([gone]),
    // The records are read before they are deleted, as afterwards nobody could say which they were.
    beforeDeleteAllFn: async (ids: string[]) => {
      leaving = await firstValueFrom(broker.getAllQuery<Data>(collectionName, { where: { _id: { inq: ids } } }, null, true));
    },
    afterDeleteAllFn: () => forget(leaving),
  };
}
