import { Component, viewChild } from '@angular/core';
import { TranslatePipe } from '@core/services/translate.pipe';
import { HomeGridWidgetBase } from '@shell/pages/home-grid-widget';
import { StoreFiguresComponent } from './store-figures.component';

/** The figures of the user's own store. The charts stand at the end of the home page, and are only loaded when the user gets there. */
@Component({
  selector: 'app-insights-widget',
  imports: [StoreFiguresComponent, TranslatePipe],
  template: `
    <h2>{{ 'INSIGHTS' | translate }}</h2>
    @defer (on viewport; prefetch on idle) {
      <app-store-figures #figures [storeId]="storeId" />
    } @placeholder {
      <div class="later"></div>
    } @error {
      <p>{{ 'CHARTNOTAVAILABLE' | translate }}</p>
    }
  `,
  styles: `
    h2 {
      margin: var(--spacing-08) 0;
      font-size: var(--font-size-18);
      font-weight: var(--font-weight-900);
    }
    .later {
      height: 22rem;
    }
  `,
})
export class InsightsWidgetComponent extends HomeGridWidgetBase {
  protected readonly storeId = this.session.user?.locationRef ?? '';
  private readonly figures = viewChild<{ refresh(): unknown }>('figures');

  override async init(): Promise<void> {
    this.filled.emit();
  }

  override async refresh(): Promise<void> {
    await this.figures()?.refresh();
  }
}
