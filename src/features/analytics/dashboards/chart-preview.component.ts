/** Shows the chart beside its form. It is drawn again when the user pauses. */
import { Component, effect, input, signal } from '@angular/core';
import { TranslatePipe } from '@core/services/translate.pipe';
import { deepCopy, isDeepEqual } from '@helpers/objects';
import { AppKpiComponent } from '@kpis/app-kpi.component';
import { edited } from '@kpis/card-controls';
import type { ChartDefinition, KpiFormValues } from '@kpis/kpi-type';

/** In milliseconds: how long the user has to pause. */
const PAUSE = 600;

@Component({
  selector: 'app-chart-preview',
  imports: [AppKpiComponent, TranslatePipe],
  template: `
    @if (definition(); as chart) {
      <app-kpi [definition]="chart" [isFormPreview]="true" [attr.aria-label]="'CHARTPREVIEW' | translate" />
    }
  `,
  styles: `
    :host {
      display: block;
      padding: var(--spacing-24) var(--spacing-16);
    }
    app-kpi {
      height: 24rem;
    }
  `,
})
export class ChartPreviewComponent {
  readonly answers = input<KpiFormValues>({});
  protected readonly definition = signal<ChartDefinition | undefined>(undefined);
  /**
   * A copy of the values drawn last, so that later changes in place still count as differences.
   * While it is missing, the first drawing does not wait.
   */
  private shown?: KpiFormValues;
  /**
   * The values of the first drawing. They stay fixed, so each preview starts from them and not
   * from the preview before.
   */
  private before?: KpiFormValues;

  constructor() {
    effect((onCleanup) => {
      // Read here and not inside the timer, because an effect tracks only what it reads while it
      // runs.
      const answers = this.answers();
      const drawing = setTimeout(() => this.draw(answers), this.shown ? PAUSE : 0);
      // Each change drops the waiting drawing: changes at 0, 300 and 500 ms after the first
      // drawing give one drawing, at 1100 ms.
      onCleanup(() => clearTimeout(drawing));
    });
  }

  /** Draws a copy, since drawing changes the definition. */
  private draw(answers: KpiFormValues): void {
    if (isDeepEqual(answers, this.shown)) return;
    this.shown = deepCopy(answers);
    this.before ??= this.shown;
    this.definition.set(edited({ kpiType: answers.kpiType, kpiFormValues: this.before }, deepCopy(answers)));
  }
}
