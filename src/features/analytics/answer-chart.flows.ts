/** A chart of the answers to one question, for posts that show the result of their poll. */
import { Injectable, inject } from '@angular/core';
import type { ChartOptions } from '@design-system/charts/chart-options';
import { ChartService } from '@kpis/chart.service';
import type { ChartDefinition } from '@kpis/kpi-type';
import { MissionDatasKpi } from '@kpis/types/answers/mission-datas';
import type { FormField } from '@models/form-field';

@Injectable({ providedIn: 'root' })
export class AnswerChartFlows {
  private readonly charts = inject(ChartService);

  /** A chart with one bar for each answer. */
  async getAnswerChart(form: { _id: string }, field: FormField): Promise<{ definition: ChartDefinition; config: ChartOptions }> {
    const kpiFormValues = { missionfields: { selectedDescription: form, fields: field }, chartType: 'bar' };
    const definition: ChartDefinition = { kpiType: 'MissionDatasKpi', showAs: 'chart', kpiFormValues, title: '' };
    MissionDatasKpi.getChartDefinition(kpiFormValues, definition);
    Object.assign(definition, { showValues: true, showLegend: false, showLabelsY: false, colorByPoint: false });
    return { definition, config: (await this.charts.getKpiConfig(definition)) as ChartOptions };
  }
}
