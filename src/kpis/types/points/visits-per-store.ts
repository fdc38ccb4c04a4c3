import type { ChartDefinition, KpiAggregate, KpiFormValues, KpiMapTransform } from '../../kpi-type';
import { missionFilters } from '../../pipelines/conditions';
import { BaseKpi } from '../base-kpi';
import { SEEN_STORES } from '../progress/active-stores';
import { countedOnly } from '../progress/campaigns-progress';

/** Stores with this many missions or more share one column. */
const MANY = 10;

/** How many stores have finished one mission, how many have finished two, and so on. */
export class CampaignsFreqencyPOSKpi extends BaseKpi {
  static override getChartDefinition(values: KpiFormValues, definition: ChartDefinition): void {
    super.getChartDefinition(values, definition);
    values.xAxisTitle ??= 'FINISHEDMISSIONSPERSTORE';
    Object.assign(definition, {
      type: values.chartType ?? definition.type ?? 'column',
      stacked: null,
      groupByDate: false,
      collectionName: 'locations',
    });
  }

  static getAggregate(values: KpiFormValues, isPreviousYear = false): KpiAggregate {
    return {
      collectionName: 'missions',
      filters: missionFilters(values, { withUndated: false, isPreviousYear }),
      aggregateOptions: [
        { $match: { status: 'finished', locationRef: { $ne: null } } },
        ...countedOnly(values),
        { $group: { _id: '$locationRef', visits: { $sum: 1 } } },
        ...SEEN_STORES,
        { $group: { _id: { $min: ['$visits', MANY] }, value: { $sum: 1 }, keys: { $addToSet: '$_id' } } },
      ],
      mapTransform: this.getMapTransform(),
    };
  }

  /** Adds columns for the numbers of missions that no store has, if they are between others. */
  static getMapTransform(): KpiMapTransform {
    return (rows) => {
      const byVisits = new Map(rows.map((row) => [Number(row._id), row]));
      const most = Math.max(0, ...byVisits.keys());
      return Array.from({ length: most }, (_, at) => ({
        ...(byVisits.get(at + 1) ?? { value: 0, keys: [] }),
        _id: at + 1 < MANY ? String(at + 1) : `${MANY}+`,
      }));
    };
  }
}
