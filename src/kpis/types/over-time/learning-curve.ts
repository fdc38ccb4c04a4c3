/*
 * Turns judged missions into one percentage for each time bucket, coloured by how good it is. The
 * steps from getInitialProject feed the inherited getAggregate, which groups by date and status,
 * and by title in charts by campaign. So up to two rows come back for one point, and
 * getMapTransform merges them before getProgress works out the share.
 */
import type { PipelineStage } from '@contract/wire';
import type { ChartDefinition, KpiDataRow, KpiFormValues, KpiMapTransform } from '../../kpi-type';
import { BaseKpi, nameOfCategory, percentOf } from '../base-kpi';
import { CampaignsTemporalProgressKpi, bucketOf, hasDate } from './temporal-progress';

interface Counts {
  _id: KpiDataRow['_id'];
  validated: number;
  rejected: number;
  keys: Set<string>;
}

/** The share of judged missions that were validated, over time. */
export class CampaignsTemporalLearningCurveKpi extends CampaignsTemporalProgressKpi {
  static override getChartDefinition(values: KpiFormValues, definition: ChartDefinition): void {
    super.getChartDefinition(values, definition);
    Object.assign(definition, { unit: '%', type: 'column', stacked: null, legendValue: 'avg' });
  }

  /**
   * The merge in getMapTransform reads `status` from the `_id` of each row; without this, the
   * inherited grouping would leave it out.
   */
  static override isCustomGroupBy(): boolean {
    return true;
  }

  static override getInitialProject(values: KpiFormValues): PipelineStage[] {
    const status = { $cond: [{ $eq: ['$validated', true] }, 'validated', 'rejected'] };
    return [
      { $match: { status: 'finished', ...hasDate('finishedDate'), validated: { $in: [true, false] } } },
      { $project: { date: bucketOf('finishedDate', values), title: 1, status } },
    ];
  }

  /**
   * With 3 validated and 1 rejected, the value is 75 and the colour is that of a warning. Two
   * zeros give 0, as percentOf guards the division.
   */
  static getProgress({ validated, rejected }: Pick<Counts, 'validated' | 'rejected'>): { value: number; color: string } {
    const value = percentOf(validated, validated + rejected);
    return { value, color: BaseKpi.getColor(value) };
  }

  static override getMapTransform(): KpiMapTransform {
    return (rows) => {
      const points = new Map<string, Counts>();
      for (const row of rows) {
        const { date, status, title } = row._id as { date: string; status: 'validated' | 'rejected'; title?: string };
        const name = `${date}/${title ?? ''}`;
        // Without a series for each campaign, rows have no title and the point keeps the plain
        // date as its `_id`.
        const _id = title === undefined ? date : { date, title: nameOfCategory(title) };
        const point = points.get(name) ?? { _id, validated: 0, rejected: 0, keys: new Set<string>() };
        point[status] += row.value ?? 0;
        for (const key of row.keys ?? []) point.keys.add(key);
        points.set(name, point);
      }
      return [...points.values()].map(({ _id, keys, ...counts }) => ({ _id, ...this.getProgress(counts), keys: [...keys] }));
    };
  }
}
