import type { PipelineStage } from '@contract/wire';
import { isNotAhead } from '@core/services/locations/past-visits';
import type { ChartDefinition, KpiFormValues } from '../../kpi-type';
import { ARCHIVED, lookUpRecord } from '../../pipelines/with-archive';
import { CampaignsProgressKpi, isEqual, stateBy } from './campaigns-progress';

/** Leaves out stores that the user may not see. What was done in a store that has closed since still counts. */
export const SEEN_STORES: PipelineStage[] = [
  ...lookUpRecord('locations', '_id', 'location'),
  { $match: { 'location.0': { $exists: true } } },
];

const IS_OPEN = { [`${ARCHIVED}.0`]: { $exists: false } };

/** Counts each store only once in each category in which it has missions. With `isOfOpenStores`, closed ones are left out. */
export function storesOnce({ groupBy, isOfOpenStores }: KpiFormValues, state: object): PipelineStage[] {
  const category = { CAMPAIGN: 'descriptionRef', MISSIONTITLE: 'title' }[groupBy ?? ''];
  const own = category && { [category]: `$${category}` };
  return [
    { $group: { _id: { store: '$locationRef', ...own }, ...state, locationTypeRef: { $first: '$locationTypeRef' } } },
    {
      $project: {
        _id: '$_id.store',
        locationRef: '$_id.store',
        locationTypeRef: 1,
        ...(category && { [category]: `$_id.${category}` }),
        ...Object.fromEntries(Object.keys(state).map((name) => [name, 1])),
      },
    },
    ...SEEN_STORES,
    ...(isOfOpenStores ? [{ $match: IS_OPEN }] : []),
  ];
}

/** The stores that have finished a mission, and those that have not. Nothing is awaited any longer from closed ones. */
export class CampaignsActivePOSKpi extends CampaignsProgressKpi {
  static override getChartDefinition(values: KpiFormValues, definition: ChartDefinition): void {
    super.getChartDefinition(values, definition);
    definition.collectionName = 'locations';
  }

  static override getInitialProject(values: KpiFormValues): PipelineStage[] {
    const isFinished = { $cond: [{ $and: [isEqual('status', 'finished'), isNotAhead()] }, 1, 0] };
    const status = stateBy([[isEqual('finished', 1), 'visited']], 'notvisited');
    const isAwaited = { $match: { $or: [{ finished: 1 }, IS_OPEN] } };
    return [...storesOnce(values, { finished: { $max: isFinished } }), isAwaited, { $addFields: { status } }];
  }
}

/** Stores by the judgement of their latest mission. */
export class CampaignsActiveValidationPOSKpi extends CampaignsActivePOSKpi {
  static override getInitialProject(values: KpiFormValues): PipelineStage[] {
    const status = stateBy(
      [
        [isEqual('validated', true), 'validated'],
        [isEqual('validated', false), 'rejected'],
      ],
      'tobevalidated',
    );
    return [
      { $match: { status: 'finished', $expr: isNotAhead() } },
      { $sort: { finishedDate: -1 } },
      { $addFields: { status } },
      ...storesOnce(values, { status: { $first: '$status' } }),
    ];
  }
}
