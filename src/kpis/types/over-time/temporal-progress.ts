import type { PipelineStage } from '@contract/wire';
import type { ChartDefinition, KpiAggregate, KpiDataRow, KpiFormValues, KpiMapTransform } from '../../kpi-type';
import { OTHERS } from '../../pipelines/categories';
import { missionFilters } from '../../pipelines/conditions';
import { dateBucket, groupingOf } from '../../pipelines/date-buckets';
import { BaseKpi, nameOfCategory } from '../base-kpi';
import { countedOnly, judgedOnly } from '../progress/campaigns-progress';

export const bucketOf = (field: string, values: KpiFormValues): object => dateBucket(field, groupingOf(values));
export const hasDate = (field: string): object => ({ [field]: { $type: 9 } });

/** Whether each campaign has its own series. Forms say so with `groupBy`, and ready-made charts with `groupByCampaign`. */
export const isByCampaign = ({ groupBy, groupByCampaign }: KpiFormValues): boolean =>
  groupByCampaign === true || groupBy === 'CAMPAIGN' || groupBy === 'MISSIONTITLE';

/** How many missions were finished, over time. */
export class CampaignsTemporalProgressKpi extends BaseKpi {
  /** The date that decides to which bucket a mission belongs, and whether it is within the chosen period. */
  protected static readonly dateField: string = 'finishedDate';

  static override getChartDefinition(values: KpiFormValues, definition: ChartDefinition): void {
    super.getChartDefinition(values, definition);
    definition.type = values.chartType ?? definition.type ?? 'column';
    definition.stacked = values.stacked ?? definition.stacked;
    definition.collectionName = 'missions';
    definition.groupByDate = true;
    definition.groupByCampaign = isByCampaign(values);
  }

  static getInitialProject(values: KpiFormValues): PipelineStage[] {
    const { dateField: field } = this;
    return [
      { $match: { status: 'finished', ...hasDate(field) } },
      // Each verdict counts, also where two were given on the same work.
      ...(field === 'validatedDate' ? judgedOnly(values) : countedOnly(values)),
      { $project: { date: bucketOf(field, values), title: 1 } },
    ];
  }

  /** Whether the records of a bucket are also grouped by their `status`. */
  static isCustomGroupBy(): boolean {
    return false;
  }

  static getAggregate(values: KpiFormValues, isPreviousYear = false): KpiAggregate {
    const { dateField } = this;
    const parts = {
      // Visits have neither a campaign nor a title.
      ...(isByCampaign(values) && { title: { $ifNull: ['$title', OTHERS] } }),
      ...(this.isCustomGroupBy() && { status: '$status' }),
    };
    const _id = Object.keys(parts).length ? { date: '$date', ...parts } : '$date';
    return {
      collectionName: 'missions',
      filters: missionFilters(values, { dateField, withUndated: false, isPreviousYear }),
      aggregateOptions: [
        ...this.getInitialProject(values),
        { $group: { _id, value: { $sum: 1 }, keys: { $addToSet: '$_id' } } },
        { $sort: { _id: 1 } },
      ],
      mapTransform: this.getMapTransform(values),
    };
  }

  static getMapTransform(values: KpiFormValues): KpiMapTransform {
    const given = values['mapTransform'] as KpiMapTransform | undefined;
    return given ?? ((rows) => (values['showCumulate'] ? addedUp(rows.map(named)) : rows.map(named)));
  }
}

/** The titles of campaigns can be text keys. */
const named = (row: KpiDataRow): KpiDataRow => {
  const { _id } = row;
  const isParted = typeof _id === 'object' && _id !== null && 'title' in _id;
  return isParted ? { ...row, _id: { ..._id, title: nameOfCategory(_id.title ?? '') } } : row;
};

/** Calculates running totals, separately for each series. */
function addedUp(rows: KpiDataRow[]): KpiDataRow[] {
  const totals = new Map<string, number>();
  const keyOf = ({ _id }: KpiDataRow): string => String((_id as { date?: string } | null)?.date ?? _id);
  return [...rows]
    .sort((one, other) => keyOf(one).localeCompare(keyOf(other)))
    .map((row) => {
      const series = String((row._id as { title?: string } | null)?.title ?? '');
      const value = (totals.get(series) ?? 0) + (row.value ?? 0);
      totals.set(series, value);
      return { ...row, value };
    });
}
