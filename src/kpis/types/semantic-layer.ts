import type { ChartDefinition, KpiFormValues } from '../kpi-type';
import { BaseKpi, nameOf } from './base-kpi';

/** Measures of the semantic layer, grouped by its dimensions. The outside service calculates them. */
export class CubejsKpi extends BaseKpi {
  static readonly isOfSemanticLayer = true;

  static override getChartDefinition(values: KpiFormValues, definition: ChartDefinition): void {
    super.getChartDefinition(values, definition);
    definition.type = values.chartType ?? definition.type ?? 'column';
    definition.stacked = values.stacked ?? definition.stacked;
    definition.title = nameOf(definition.title ?? '');
    definition.groupByDate = false;
  }

  static getAggregate(): null {
    return null;
  }
}
