/*
 * Sums the amounts of payments in each time bucket and changes their sign where needed. The
 * inherited getAggregate is replaced, since it counts missions instead of adding up a field. Sums
 * are grouped by date alone, so there is one series without titles. The sign is changed in
 * getMapTransform, after the sums have come back.
 */
import type { PipelineStage } from '@contract/wire';
import type { ChartDefinition, KpiAggregate, KpiFormValues, KpiMapTransform } from '../../kpi-type';
import { withDates } from '../../pipelines/conditions';
import { getDates } from '../../pipelines/date-buckets';
import { CampaignsTemporalProgressKpi, bucketOf, hasDate } from './temporal-progress';

const DATE = 'transactionDate';
/**
 * Only payments of this type are shown as they are stored. All others are stored from the side of the person who pays, so
 * their sign is changed.
 */
const AS_STORED = 'medavrel';

/** Payments over time, usually by month. */
export class PaymentsTemporalKpi extends CampaignsTemporalProgressKpi {
  static override getChartDefinition(values: KpiFormValues, definition: ChartDefinition): void {
    values.showTimeSlider = false;
    // This has to be set on the form's values before the base class reads them. A grouping that is
    // already there stays.
    if (!values.customDates) values.customDateGrouping ??= 'month';
    super.getChartDefinition(values, definition);
    definition.collectionName = 'payments';
  }

  static override getInitialProject(values: KpiFormValues): PipelineStage[] {
    const { paymentType } = values;
    return [
      { $match: { ...hasDate(DATE), ...(paymentType ? { type: paymentType } : {}) } },
      { $project: { date: bucketOf(DATE, values), amount: 1 } },
    ];
  }

  static override getAggregate(values: KpiFormValues, isPreviousYear = false): KpiAggregate {
    return {
      collectionName: 'payments',
      filters: withDates([[]], getDates(values, isPreviousYear), { dateField: DATE, withUndated: false }),
      aggregateOptions: [
        ...this.getInitialProject(values),
        { $group: { _id: '$date', value: { $sum: '$amount' }, keys: { $addToSet: '$_id' } } },
        { $sort: { _id: 1 } },
      ],
      mapTransform: this.getMapTransform(values),
    };
  }

  static override getMapTransform({ paymentType }: KpiFormValues): KpiMapTransform {
    // A sum of 120 becomes -120. A null counts as 0, and `|| 0` turns the -0 that comes from
    // negating 0 into a plain 0.
    return (rows) => (paymentType === AS_STORED ? rows : rows.map((row) => ({ ...row, value: -(row.value ?? 0) || 0 })));
  }
}
