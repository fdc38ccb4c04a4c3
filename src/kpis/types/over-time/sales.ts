/*
 * Charts one category of figures over time. getAggregate selects the records by category, store
 * and period, sorts them into buckets and has MongoDB reduce each bucket to one value with an
 * entry of SUMS; getMapTransform then rounds the values and names the series. The period is
 * applied twice: roughly on the stored date, then exactly on the computed day.
 */
import { chosenDay } from '@core/data/chosen-days';
import { addToDate, dayOf } from '@helpers/dates';
import { is } from '@models/filters';
import type { ChartDefinition, KpiAggregate, KpiFormValues, KpiMapTransform } from '../../kpi-type';
import { missionFilters } from '../../pipelines/conditions';
import { dateBucket, getDateFormat, getDates, groupingOf } from '../../pipelines/date-buckets';
import { BaseKpi } from '../base-kpi';

const DATE = 'reporting_date';
/**
 * 'count' counts records, also those without a value. For a name that isn't here, getAggregate
 * falls back to 'avg'.
 */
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
    const { category, locations, locationTags, accumulator = 'avg' } = values;
    const { startDate, endDate } = getDates(values, isPreviousYear);
    const grouping = groupingOf(values);
    // Most figures belong to a day, which somebody elsewhere may have chosen: it begins up to a day earlier or later than here.
    const bucket = (unit: string) => ({
      $cond: [{ $eq: ['$value_frequency', 'hourly'] }, dateBucket(DATE, unit), chosenDay(`$${DATE}`, getDateFormat(unit))],
    });
    // Widened by a day at both ends, so that days chosen elsewhere aren't lost: a period from 2 to
    // 8 March loads 1 to 9 March, and the match on `day` removes the surplus. getDates has already
    // handled the previous year, so missionFilters isn't told of it again.
    const dates = {
      mode: 'calendar' as const,
      startDate: startDate && addToDate(startDate, 'day', -1).toISOString(),
      endDate: endDate && addToDate(endDate, 'day', 1).toISOString(),
    };
    const within = { ...(startDate && { $gte: dayOf(startDate) }), ...(endDate && { $lte: dayOf(endDate) }) };
    const [group] = missionFilters({ dates, locations, locationTags }, { dateField: DATE, withUndated: false });
    return {
      collectionName: 'salesdata',
      filters: [[is('category', 'eq', category), ...group]],
      aggregateOptions: [
        ...(startDate || endDate ? [{ $addFields: { day: bucket('day') } }, { $match: { day: within } }] : []),
        {
          $group: {
            _id: grouping === 'hour' ? dateBucket(DATE, grouping) : bucket(grouping),
            value: SUMS[accumulator] ?? SUMS['avg'],
            keys: { $addToSet: '$_id' },
          },
        },
        { $sort: { _id: 1 } },
      ],
      mapTransform: this.getMapTransform(),
    };
  }

  static getMapTransform(): KpiMapTransform {
    // An average over no numbers is null and stays so, instead of turning into 0. toFixed gives
    // text, which Number turns back: 7.5 becomes '7.50' and then 7.5 again.
    return (rows, { legendName: serie, numberPrecision = 2 }) =>
      rows.map((row) => ({
        ...row,
        ...(serie && { serie }),
        value: row.value === null ? null : Number(row.value.toFixed(numberPrecision)),
      }));
  }
}
