import { Injectable, inject } from '@angular/core';
import { ChartService } from '@kpis/chart.service';
import type { ChartDefinition } from '@kpis/kpi-type';
import { ChartEditor } from './chart-editor';

/** Charts that stand elsewhere than on a dashboard are made in the same way. */
@Injectable({ providedIn: 'root' })
export class ChartFlows {
  private readonly editor = inject(ChartEditor);
  private readonly charts = inject(ChartService);

  /** Nothing when the user changed their mind, here and below. */
  addChart(): Promise<ChartDefinition | undefined> {
    return this.editor.add();
  }

  async editChart(definition: ChartDefinition): Promise<ChartDefinition | undefined> {
    const changed = await this.editor.edit(definition);
    if (changed?._id) await this.charts.clearChartCache(changed._id);
    return changed;
  }
}
