import { is } from '@models/filters';
import type { ChartDefinition, KpiAggregate, KpiFormValues, KpiMapTransform } from '../../kpi-type';
import { missionFilters } from '../../pipelines/conditions';
import { BaseKpi } from '../base-kpi';
import { bucketOf } from './temporal-progress';

const DATE = 'reporting_date';
const SUMS: Record<string, object> = {
  avg: { $avg: '$value' },
  sum: { $sum: '$value' },
  count: { $sum: 1 },
  min: { $min: '$value' },
  max: { $max: '$value' },
};

/** A figure that the tenant keeps about its stores, such as their sales. */
export class SalesDatasKpi extends BaseKpi {
  static override getChartDefinition(values: KpiFormValues, definition: ChartDefinition): void {
    super.getChartDefinition(values, definition);
    Object.assign(definition, {
      collectionName: 'salesdata',
      groupByDate: true,
      type: values.chartType ?? definition.type ?? 'areaspline',
      legendValue: values.accumulator ?? 'avg',
    });
  }

  static getAggregate(values: KpiFormValues, isPreviousYear = false): KpiAggregate {
    const { category, dates, customDates, groupBySlider, locations, locationTags, accumulator = 'avg' } = values;
    const rules = { dateField: DATE, withUndated: false, isPreviousYear };
    const [group] = missionFilters({ dates, customDates, groupBySlider, locations, locationTags }, rules);
    return {
      collectionName: 'salesdata',
      filters: [[is('category', 'eq', category), ...group]],
      aggregateOptions: [
        { $group: { _id: bucketOf(DATE, values), value: SUMS[accumulator] ?? SUMS['avg'], keys: { $addToSet: '$_id' } } },
        { $sort: { _id: 1 } },
      ],
      mapTransform: this.getMapTransform(),
    };
  }

  static getMapTransform(): KpiMapTransform {
    return (rows, { legendName: serie, numberPrecision = 2 }) =>
      rows.map((row) => ({
        ...row,
        ...(serie && { serie }),
        value: row.value === null ? null : Number(row.value.toFixed(numberPrecision)),
      }));
  }
}
