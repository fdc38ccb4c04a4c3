import { Injectable, inject } from '@angular/core';
import { ChartService } from '@kpis/chart.service';
import type { ChartDefinition } from '@kpis/kpi-type';
import { ChartEditor } from './chart-editor';

/** Lets people make charts for other places than dashboards, with the same forms. */
@Injectable({ providedIn: 'root' })
export class ChartFlows {
  private readonly editor = inject(ChartEditor);
  private readonly charts = inject(ChartService);

  /** All of these answer nothing when the user cancels. */
  addChart(): Promise<ChartDefinition | undefined> {
    return this.editor.add();
  }

  async editChart(definition: ChartDefinition): Promise<ChartDefinition | undefined> {
    const changed = await this.editor.edit(definition);
    if (changed?._id) this.charts.expire(changed._id);
    return changed;
  }
}
