/** The figures of a store, for its own page and for "My store": charts, and the results of audits. */
import { CUSTOM_ELEMENTS_SCHEMA, Component, booleanAttribute, computed, inject, input, viewChildren } from '@angular/core';
import { TranslatePipe } from '@core/services/translate.pipe';
import { prepareHealthscoreData } from '@design-system/figures/healthscore-settings';
import '@design-system/figures/zux-healthscore';
import '@design-system/widgets/info/zux-property-card';
import { AppKpiComponent } from '@kpis/app-kpi.component';
import { showHealthscoreDialog } from './health-score-dialog';
import { StoreInsights } from './store-insights';

/** Smaller than usual, because the page of a store has many other parts. */
const LOOK = {
  overview: { subTitleColor: 'stable' },
  card: { scoreFontSize: 'font-size-14', titleFontSize: 'small' },
};

/**
 * The score area has three states: a card once `score()` has a value, a message when `scores()` is
 * null, and nothing while it is still undefined, so no message flashes up during loading. The
 * message about missing charts waits for `isLoaded()` for the same reason. Tracking by `chart._id`
 * lets an `app-kpi` survive when the list of charts is replaced. The space key needs
 * `preventDefault()`, because the browser would otherwise scroll the page.
 */
@Component({
  selector: 'app-store-insights',
  imports: [AppKpiComponent, TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    <p class="explanation">{{ 'LOCATIONINSIGHTSEXPLANATION' | translate }}</p>
    @if (withScore() && insights.canViewScore) {
      @if (score(); as shown) {
        <div
          class="card score"
          role="button"
          tabindex="0"
          (click)="onShowHealthScoreEvolutionDialog()"
          (keydown.enter)="onShowHealthScoreEvolutionDialog()"
          (keydown.space)="$event.preventDefault(); onShowHealthScoreEvolutionDialog()"
        >
          <zux-healthscore displayMode="compact" [overviewProgressConfig]="shown.overview" [cardsProgressConfig]="shown.cards" />
        </div>
      } @else if (insights.scores() === null) {
        <p class="card none">{{ insights.whyNoScore() | translate }}</p>
      }
    }
    <div class="charts">
      @for (chart of insights.charts(); track chart._id) {
        <app-kpi [definition]="chart" [isFullHeight]="true" />
      }
    </div>
    @if (insights.isLoaded() && !insights.charts().length) {
      <p class="card none">{{ insights.whyNoFigures | translate }}</p>
    }
    @if (insights.properties().length) {
      <h2>{{ 'KEYFIGURES' | translate }}</h2>
      <zux-property-card [properties]="insights.properties()" />
    }
  `,
  styles: `
    :host {
      display: grid;
      grid-template-columns: minmax(0, 1fr);
      align-content: start;
      gap: var(--spacing-16);
      container-type: inline-size;
    }
    p,
    h2 {
      margin: 0;
    }
    h2 {
      margin-top: var(--spacing-08);
      font-size: var(--font-size-16);
      font-weight: var(--font-weight-700);
    }
    .explanation {
      color: var(--ink-soft);
      font-size: var(--font-size-14);
    }
    .card {
      padding: var(--spacing-16);
      border-radius: var(--border-radius-08);
      background: var(--surface);
      box-shadow: var(--card-shadow);
    }
    .score {
      container-type: inline-size;
      cursor: pointer;
    }
    .score:focus-visible {
      outline: 2px solid var(--accent);
    }
    .none {
      color: var(--ink-soft);
    }
    .charts {
      display: grid;
      grid-template-columns: minmax(0, 1fr);
      gap: var(--spacing-16);
    }
    .charts:empty {
      display: none;
    }
    app-kpi {
      height: 22rem;
    }
    @container (min-width: 36rem) {
      .charts {
        grid-template-columns: minmax(0, 1fr) minmax(0, 1fr);
      }
    }
  `,
})
export class StoreInsightsComponent {
  /** False if the page shows the health score elsewhere. */
  readonly withScore = input(true, { transform: booleanAttribute });
  /**
   * This component provides no instance itself and `StoreInsights` is not registered in root, so
   * an enclosing injector has to supply it. Nothing here calls `load()`; that is left to the owner
   * of the instance.
   */
  protected readonly insights = inject(StoreInsights);
  /**
   * Follows the charts that are drawn at the moment, so it is empty while there are none.
   */
  private readonly cards = viewChildren(AppKpiComponent);

  /**
   * Undefined both while loading and when there is no score; the template tells the two apart by
   * looking at `scores()` itself.
   */
  protected readonly score = computed(() => {
    // Only the first entry feeds the card. The empty array stands in for null and undefined, which
    // cannot be destructured.
    const [entry] = this.insights.scores() ?? [];
    return entry && prepareHealthscoreData(entry, entry.evolution, LOOK);
  });

  /** Loads the figures again, while the charts stay in their places. */
  async refresh(): Promise<void> {
    // Has to finish before the cards are refreshed, because it may replace the list of charts that
    // they are drawn from.
    await this.insights.initCharts(true);
    await Promise.all(this.cards().map((card) => card.refresh(true)));
  }

  protected onShowHealthScoreEvolutionDialog(): void {
    // The dialog gets the evolutions of all entries joined together, whereas the card shows just
    // the first entry.
    void showHealthscoreDialog(this.insights.evolutions());
  }
}
