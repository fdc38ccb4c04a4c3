/*
 * Plots each store with its finished missions across and its result up. The result is the share of
 * validated missions if `yfield` is 'CONFORMITY', and otherwise the average score. The pipeline
 * calculates the sums for both, and the row transform picks one. The axis title depends on the
 * same test, so the two must change together.
 */
import type { ChartDefinition, KpiAggregate, KpiFormValues, KpiMapTransform } from '../../kpi-type';
import { missionFilters } from '../../pipelines/conditions';
import { BaseKpi, percentOf } from '../base-kpi';
import { SEEN_STORES } from '../progress/active-stores';
import { isEqual, judgedOnly } from '../progress/campaigns-progress';

interface Store {
  _id: string;
  title?: string;
  visits: number;
  validated: number;
  rejected: number;
  score: number | null;
}

/** Shows whether stores that finish more missions have better results, with a point for each store. */
export class CampaignsCorrelationPOSKpi extends BaseKpi {
  static override getChartDefinition(values: KpiFormValues, definition: ChartDefinition): void {
    super.getChartDefinition(values, definition);
    const isShare = values['yfield'] === 'CONFORMITY';
    Object.assign(values, { xAxisTitle: 'FINISHEDMISSIONS', yAxisTitle: isShare ? 'CONFORMITYPERCENT' : 'SCORE' });
    Object.assign(definition, { type: 'scatter', collectionName: 'locations', groupByDate: false, showLegend: false });
  }

  static getAggregate(values: KpiFormValues, isPreviousYear = false): KpiAggregate {
    // A mission without a verdict adds to neither count, as its field equals neither true nor
    // false.
    const count = (isJudged: boolean): object => ({ $sum: { $cond: [isEqual('validated', isJudged), 1, 0] } });
    // A mission that was rejected and published again is judged twice, and counts once.
    const counted = (value: unknown): object => ({ $cond: [isEqual('isUncounted', true), null, value] });
    // `$sum` and `$avg` both skip null, so an uncounted mission changes neither figure. Without
    // any score the average is null.
    const [visits, score] = [{ $sum: counted(1) }, { $avg: counted('$score.value') }];
    const sums = { visits, validated: count(true), rejected: count(false), score };
    return {
      collectionName: 'missions',
      filters: missionFilters(values, { withUndated: false, isPreviousYear }),
      aggregateOptions: [
        { $match: { status: 'finished', locationRef: { $ne: null } } },
        ...judgedOnly(values),
        { $group: { _id: '$locationRef', ...sums } },
        ...SEEN_STORES,
        { $project: { visits: 1, validated: 1, rejected: 1, score: 1, title: { $arrayElemAt: ['$location.title', 0] } } },
      ],
      mapTransform: this.getMapTransform(values),
    };
  }

  /** Leaves out stores that have no results yet. */
  static getMapTransform(values: KpiFormValues): KpiMapTransform {
    const isShare = values['yfield'] === 'CONFORMITY';
    // Verdicts of uncounted missions do enter the share: a mission rejected once and then
    // validated gives one visit, but 1 of 2 as its share. Testing the sum first avoids a division
    // by zero.
    const resultOf = ({ validated, rejected, score }: Store): number | null =>
      isShare ? (validated + rejected ? percentOf(validated, validated + rejected) : null) : score;
    return (rows) =>
      (rows as unknown as Store[]).flatMap((store) => {
        const value = resultOf(store);
        const { _id, title: name = '', visits: x } = store;
        // Only null removes a store, so a result of 0 is still drawn. Rounding keeps two decimals:
        // 66.666 becomes 6667 and then 66.67.
        return value === null ? [] : [{ _id, name, x, value: Math.round(100 * value) / 100, keys: [_id] }];
      });
  }
}
