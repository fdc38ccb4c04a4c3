import type { ChartDefinition, KpiFormValues } from '../../kpi-type';
import { BaseKpi } from '../base-kpi';

/** The latest photos of a campaign, which are read page by page. */
export class MissionPhotosKpi extends BaseKpi {
  static override getChartDefinition(values: KpiFormValues, definition: ChartDefinition): void {
    super.getChartDefinition(values, definition);
    values.showAs = definition.showAs = 'carousel';
    definition.collectionName = 'photos';
    definition.missionfields = values['missionfields'] as ChartDefinition['missionfields'];
  }

  static getAggregate(): null {
    return null;
  }
}
