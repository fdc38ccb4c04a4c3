/*
 * Builds the chart for one column of a dataset from the values of the form. getChartDefinition
 * sets the look and may write a default date grouping into those values, getAggregate turns them
 * into a query, and its mapTransform words the rows. The groupByDate value decides their shape:
 * with it, the key is a date with a title, otherwise it is the value itself and the name of the
 * column becomes the series.
 */
import type { PipelineStage } from '@contract/wire';
import { is } from '@models/filters';
import type { ChartDefinition, KpiAggregate, KpiDataRow, KpiFormValues, KpiMapTransform } from '../../kpi-type';
import { withDates } from '../../pipelines/conditions';
import { dateBucket, getDates, groupingOf } from '../../pipelines/date-buckets';
import { RECORD_DATES } from '../../pipelines/record-dates';
import { BaseKpi } from '../base-kpi';
import { UNANSWERED, answerRows, isNumber } from './answer-rows';
import { type Chosen, firstFieldOf } from './asked';

const chosenIn = (values: KpiFormValues) => values['datasetfields'] as Chosen | undefined;
const DATES = RECORD_DATES.custommodelinstances;

/** One column of a dataset: how often each value occurs, or the sum or average of its numbers over time. */
export class DatasetKpi extends BaseKpi {
  static override getChartDefinition(values: KpiFormValues, definition: ChartDefinition): void {
    const groupByDate = values['groupByDate'] === true;
    if (groupByDate && !values.customDates) values.customDateGrouping ??= 'month';
    super.getChartDefinition(values, definition);
    // Assigned after the call to super, so these settings win over what it has set. The collection
    // is that of the ids in keys, which are missions, and not the one that is queried.
    Object.assign(definition, {
      groupByDate,
      groupByCampaign: groupByDate,
      collectionName: 'missions',
      showDelta: values['showDelta'] === true,
      stacked: values.stacked ?? 'normal',
      palette: definition.palette ?? 'palette0',
      type: values.chartType ?? definition.type ?? (groupByDate ? 'areaspline' : 'pie'),
      legendValue: values.accumulator ?? 'sum',
    });
  }

  static getAggregate(values: KpiFormValues, isPreviousYear = false): KpiAggregate | null {
    const [dataset, field] = [chosenIn(values)?.selectedDescription, firstFieldOf(chosenIn(values))];
    if (!dataset || !field) return null;
    // Records without the column are left out here, and $unwind drops those where it is null or an
    // empty list.
    const own = [is('custommodelRef', 'inq', [dataset._id]), is(field.name, 'exists', true)];
    return {
      collectionName: 'custommodelinstances',
      filters: withDates([own], getDates(values, isPreviousYear), DATES),
      aggregateOptions: [
        // If several choices are possible, each of them counts.
        { $unwind: `$${field.name}` },
        ...this.getGroups(values),
        { $sort: { _id: 1 } },
      ],
      mapTransform: this.getMapTransform(values),
    };
  }

  private static getGroups(values: KpiFormValues): PipelineStage[] {
    const { accumulator = 'sum' } = values;
    const field = firstFieldOf(chosenIn(values));
    const isCounted = accumulator === 'count';
    // Only number and formula columns are calculated with: 2, 4 and 6 give 12 as a sum and 4 as an
    // average. For other columns, even a sum counts records, so three texts give 3.
    const isFigure = isNumber(field) && !isCounted;
    const answer = `$${field?.name}`;
    const sums = {
      value: isFigure ? { [accumulator === 'avg' ? '$avg' : '$sum']: answer } : { $sum: 1 },
      keys: { $addToSet: '$missionRef' },
      users: { $addToSet: '$userRef' },
    };
    // $literal keeps a title that starts with a dollar sign from being read as a path.
    const name = { $literal: field?.title ?? field?.name ?? '' };
    if (values['groupByDate'] !== true) {
      return [{ $group: { _id: { $ifNull: [answer, UNANSWERED] }, ...sums } }, { $addFields: { serie: name } }];
    }
    const date = dateBucket(DATES, groupingOf(values));
    // Figures and counts form one series under the name of the column, otherwise each value gets
    // its own.
    return [{ $group: { _id: { date, title: isFigure || isCounted ? name : answer }, ...sums } }];
  }

  static getMapTransform(values: KpiFormValues): KpiMapTransform {
    const { numberPrecision } = values;
    // Turns the series Size with the value L into "Size - L". This has to run after answerRows,
    // which makes texts of numbers and booleans. Keys with a date stay as they are.
    const named = ({ _id, serie, ...row }: KpiDataRow): KpiDataRow =>
      typeof _id === 'string' && serie ? { ...row, _id, serie: `${serie} - ${_id}` } : { ...row, _id, serie };
    return (rows, { type }) => {
      const answers = answerRows(rows, { field: firstFieldOf(chosenIn(values)), numberPrecision });
      return type === 'column' || type === 'bar' ? answers.map(named) : answers;
    };
  }
}
