import type { PipelineStage } from '@contract/wire';
import { isNotAhead } from '@core/services/locations/past-visits';
import type { ChartDefinition, KpiFormValues } from '../../kpi-type';
import { CampaignsProgressKpi, isEqual, stateBy } from './campaigns-progress';

/** Leaves out stores that were deleted, or that the user may not see. The list that opens behind a point does not contain them, either. */
export const STILL_THERE: PipelineStage[] = [
  { $lookup: { from: 'locations', localField: '_id', foreignField: '_id', as: 'location' } },
  { $match: { 'location.0': { $exists: true } } },
];

/** Counts each store only once in each category in which it has missions. */
export function storesOnce({ groupBy }: KpiFormValues, state: object): PipelineStage[] {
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
    ...STILL_THERE,
  ];
}

/** The stores that have finished a mission, and those that have not. */
export class CampaignsActivePOSKpi extends CampaignsProgressKpi {
  static override getChartDefinition(values: KpiFormValues, definition: ChartDefinition): void {
    super.getChartDefinition(values, definition);
    definition.collectionName = 'locations';
  }

  static override getInitialProject(values: KpiFormValues): PipelineStage[] {
    const isFinished = { $cond: [{ $and: [isEqual('status', 'finished'), isNotAhead()] }, 1, 0] };
    const status = stateBy([[isEqual('finished', 1), 'visited']], 'notvisited');
    return [...storesOnce(values, { finished: { $max: isFinished } }), { $addFields: { status } }];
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
