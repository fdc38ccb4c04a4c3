import type { ChartDefinition, KpiFormValues } from '../kpi-type';
import { BaseKpi, nameOf } from './base-kpi';

/** A view of an outside service instead of a chart. */
export class ChartIOKpi extends BaseKpi {
  static override getChartDefinition(values: KpiFormValues, definition: ChartDefinition): void {
    super.getChartDefinition(values, definition);
    definition.showAs = 'chartio';
    definition.title = nameOf(definition.title ?? '');
  }

  static getAggregate(): null {
    return null;
  }
}
