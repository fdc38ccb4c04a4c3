/*
 * Reads the chart definitions of one store when the component starts and draws a card for each.
 * `charts` stays undefined until the answer is there, so the template can tell waiting, which
 * shows nothing, from an empty answer, which shows the reason from `insights`. A refresh goes to
 * the cards that are drawn and does not read the definitions again.
 */
import { Component, type OnInit, inject, input, signal, viewChildren } from '@angular/core';
import { TranslatePipe } from '@core/services/translate.pipe';
import { AppKpiComponent } from '@kpis/app-kpi.component';
import type { ChartDefinition } from '@kpis/kpi-type';
import { StoreInsights } from '../store-insights';

/** A chart for each figure of a store. */
@Component({
  selector: 'app-store-figures',
  imports: [AppKpiComponent, TranslatePipe],
  providers: [StoreInsights],
  template: `
    @for (chart of charts(); track chart._id) {
      <app-kpi [definition]="chart" [isFullHeight]="true" />
    } @empty {
      @if (charts()) {
        <p>{{ insights.whyNoFigures | translate }}</p>
      }
    }
  `,
  styles: `
    :host {
      display: grid;
      gap: 0.75rem;
    }
    app-kpi {
      height: 22rem;
    }
    p {
      margin: 0;
      color: var(--ink-soft);
    }
  `,
})
export class StoreFiguresComponent implements OnInit {
  readonly storeId = input.required<string>();
  protected readonly charts = signal<ChartDefinition[] | undefined>(undefined);
  protected readonly insights = inject(StoreInsights);
  private readonly cards = viewChildren(AppKpiComponent);

  /**
   * A required input has no value yet in the constructor, so `storeId` is first read here.
   */
  async ngOnInit(): Promise<void> {
    this.charts.set(await this.insights.getKpiCharts(this.storeId()));
  }

  async refresh(): Promise<void> {
    await Promise.all(this.cards().map((card) => card.refresh(true)));
  }
}
