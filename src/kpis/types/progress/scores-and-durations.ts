import type { PipelineStage } from '@contract/wire';
import type { ChartDefinition, KpiAggregate, KpiFormValues, KpiMapTransform } from '../../kpi-type';
import { groupedByCategory } from '../../pipelines/categories';
import { missionFilters } from '../../pipelines/conditions';
import { dateFieldOf } from '../answers/states';
import { TOTAL, nameOfCategory, sortedByName } from '../base-kpi';
import { CampaignsProgressKpi, MISSION, countedOnly } from './campaigns-progress';

const DAY = 86_400_000;

/** The average score of finished missions. */
export class CampaignsAuditProgressKpi extends CampaignsProgressKpi {
  /** The value of a mission of which the average is calculated. */
  protected static readonly figure: object = { $ifNull: ['$score.value', null] };

  static override getChartDefinition(values: KpiFormValues, definition: ChartDefinition): void {
    super.getChartDefinition(values, definition);
    Object.assign(definition, { stacked: null, legendValue: 'avg', showLegend: false });
  }

  static override getAggregate(values: KpiFormValues, isPreviousYear = false): KpiAggregate {
    const filters = missionFilters(values, { dateField: dateFieldOf(values), withUndated: false, isPreviousYear });
    // The series has an empty name, as there is only one kind of value.
    const aggregateOptions = [...this.getInitialProject(values), ...groupedByCategory(values, '', '$figure')];
    return { collectionName: 'missions', filters, aggregateOptions, mapTransform: this.getMapTransform() };
  }

  static override getInitialProject(values: KpiFormValues): PipelineStage[] {
    return [
      { $match: { status: 'finished' } },
      ...countedOnly(values),
      { $project: { ...MISSION, figure: this.figure } },
      { $match: { figure: { $ne: null } } },
    ];
  }

  static override getMapTransform(): KpiMapTransform {
    return (rows) =>
      sortedByName(
        rows.map(({ _id, value, keys }) => ({
          _id: nameOfCategory(_id || TOTAL),
          value: Math.round((value ?? 0) * 100) / 100,
          keys,
        })),
      );
  }
}

const took = { $subtract: ['$finishedDate', '$_ect'] };

/**
 * How many days it took on average to finish a mission. Imported missions are left out if they were finished before their
 * import, as their duration is unknown.
 */
export class CampaignsDurationKpi extends CampaignsAuditProgressKpi {
  protected static override readonly figure = { $cond: [{ $gte: ['$finishedDate', '$_ect'] }, { $divide: [took, DAY] }, null] };
}
