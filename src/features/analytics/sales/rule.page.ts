/** One sales rule beside the list: what it recommends, what this store and others have sold, and all of its fields. */
import {
  CUSTOM_ELEMENTS_SCHEMA,
  Component,
  type OnInit,
  computed,
  effect,
  inject,
  input,
  output,
  signal,
  untracked,
} from '@angular/core';
import type { SalesRule } from '@contract/sales';
import { ProceduresService } from '@core/data/procedures.service';
import { TranslatePipe } from '@core/services/translate.pipe';
import '@design-system/figures/zux-salesai-formula';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-loader';
import { storeNameOf } from '@helpers/sales-labels';
import '@design-system/widgets/tabs/zux-tabs';
import '@design-system/widgets/zux-ion-content';
import '@design-system/widgets/zux-tag';
import { AppFormDynamicComponent } from '@forms/app/app-form-dynamic';
import { AppKpiComponent } from '@kpis/app-kpi.component';
import type { ChartDefinition } from '@kpis/kpi-type';
import { AppGridComponent } from '@shell/lists/app-grid.component';
import type { GridSettings } from '@shell/lists/grid-inputs';
import { BasePage } from '@shell/pages/base.page';
import '@design-system/foundation/components/zux-icon-button';
import { PageHeaderComponent } from '@shell/pages/page-header.component';
import { type Observable, firstValueFrom } from 'rxjs';
import { type RuleSales, chartsOf, getSkuOther } from './rule-figures';
import { detailsOf } from './rule-lists';

/**
 * Shows one rule, taken from its required input, on two tabs: a read-only form of its fields, or a
 * formula with charts and a list of stores. The charts come from up to five sales queries, which
 * an effect starts whenever the rule's id changes. Their answers are kept in `sales`; the chart
 * definitions are built from them, and built again when the language changes. The page changes no
 * rule itself: publishing, putting away, opening a store and closing are emitted for the parent to
 * carry out.
 */
@Component({
  selector: 'salesai-recommandation-page',
  host: { class: 'page' },
  imports: [AppFormDynamicComponent, AppGridComponent, AppKpiComponent, PageHeaderComponent, TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    <app-page-header (closed)="closed.emit()">
      {{ 'SALESAIRECOMMANDATION' | translate }}
      @if (item().published) {
        <zux-tag slot="end" color="success">{{ 'AIPUBLISHED' | translate }}</zux-tag>
      } @else if (item().active) {
        <zux-button slot="end" color="app-color" [disabled]="isBusy()" (click)="publish.emit()">
          {{ 'PUBLISH' | translate }}
        </zux-button>
      }
      @if (item().active) {
        <zux-icon-button slot="end" icon="delete" text="DELETE" (click)="putAway.emit()" />
      }
      <zux-tabs [tabs]="tabs()" [initialIndex]="selectedTabIndex()" (tabSelected)="onTabSelected($event)" />
    </app-page-header>
    <zux-ion-content class="page-body">
      @if (selectedTab()?.value === 'details') {
        <app-form-dynamic
          class="card"
          extraClass="quickview"
          [formDefinition]="details().formDefinition"
          [data]="details().data"
          [readonly]="true"
          [showTabs]="false"
          [scrollable]="false"
          [focusForm]="false"
        />
      } @else {
        <h2 class="only-heard">{{ 'FORMULA' | translate }}</h2>
        <zux-salesai-formula [item]="item()" [pictures]="pictures()" />
        <h2 class="only-heard">{{ 'CHARTS' | translate }}</h2>
        @if (charts(); as charts) {
          <div class="charts">
            @for (chart of charts; track chart) {
              <app-kpi [definition]="chart" [isFullHeight]="true" [isInsights]="true" />
            }
          </div>
        } @else {
          <div class="waiting"><zux-loader size="large" class="absolute" /></div>
        }
        <app-grid [settings]="stores()" (selected)="$event && storeChosen.emit($event._id)" />
      }
    </zux-ion-content>
  `,
  styles: `
    :host {
      height: 100%;
      background: var(--page);
    }
    .charts {
      display: grid;
      grid-template-columns: repeat(auto-fit, minmax(min(17rem, 100%), 1fr));
      gap: var(--spacing-16);
      margin: var(--spacing-16) 0;
    }
    .charts app-kpi,
    .waiting {
      height: 21.25rem;
    }
    .waiting {
      position: relative;
    }
  `,
})
export class SalesaiRecommandationPageComponent extends BasePage implements OnInit {
  readonly item = input.required<SalesRule>();
  readonly pictures = input<Record<string, string>>({});
  readonly currency = input('€');
  readonly isBusy = input(false);
  /**
   * Offered for an active rule that is not published yet.
   */
  readonly publish = output<void>();
  /**
   * Offered as long as the rule is active, published or not.
   */
  readonly putAway = output<void>();
  /** The label of a store that sells more. */
  readonly storeChosen = output<string>();
  readonly closed = output<void>();

  private readonly procedures = inject(ProceduresService);
  /** Undefined until the sales have loaded. */
  protected readonly charts = signal<ChartDefinition[] | undefined>(undefined);
  /**
   * The result of `version()` is not used: the call is there so that the labels are worked out
   * again when the translations change.
   */
  protected readonly details = computed(() => {
    this.translate.version();
    return detailsOf(this.item(), this.currency());
  });
  /**
   * The whole label is the id of a row and only the name is shown: '13 - Paris' is listed as
   * 'Paris', but choosing it emits '13 - Paris'. The parent needs the part before the hyphen to
   * find the store.
   */
  protected readonly stores = computed((): GridSettings => {
    const labels = this.item().stores_in_pattern_without_underperforming_stores;
    const items = labels.map((label) => ({ _id: label, title: storeNameOf(label) }));
    return {
      items,
      forceLocal: true,
      entityType: 'locations',
      isFramed: true,
      scrollable: true,
      heading: this.translate.get('STORES'),
      preventHeadingClick: true,
    };
  });
  /**
   * A computed value passes on only real changes. When the parent hands over a new object for the
   * same rule, for example after publishing, the id stays equal and the sales are not loaded
   * again.
   */
  private readonly id = computed(() => this.item().id);
  /**
   * Answers for the current rule, or undefined while they load. `initCharts` does nothing in that
   * state, so a change of language cannot end the waiting early.
   */
  private sales?: RuleSales;

  constructor() {
    super();
    effect(() => {
      this.id();
      // `initSales` reads the whole item before its first await. Without `untracked`, the effect
      // would depend on that object, too, and repeat the queries each time it is replaced.
      untracked(() => void this.initSales());
    });
    // Builds the charts again from the kept answers, without a new query. On the first run there
    // are no answers yet, and nothing happens.
    effect(() => {
      this.translate.language();
      untracked(() => this.initCharts());
    });
  }

  override ngOnInit(): void {
    super.ngOnInit();
    const tab = (title: string, value: string) => ({ title: this.translate.get(title), value });
    // The template compares the value with 'details' and shows the overview for everything else,
    // so also while no tab is selected.
    this.tabs.set([tab('OVERVIEW2', 'overview'), tab('DETAILS', 'details')]);
    this.initSelectedTab();
  }

  /** Loads the sales for the rule. An answer for the rule before is dropped. */
  private async initSales(): Promise<void> {
    const rule = this.item();
    const {
      underperforming_sku: sku,
      underperforming_store: own,
      stores_in_pattern_without_underperforming_stores: stores,
    } = rule;
    const other = getSkuOther(rule);
    // Both are cleared before the queries start: an undefined `charts` brings back the loader, and
    // an undefined `sales` keeps the figures of the rule before from being drawn for this one.
    this.sales = undefined;
    this.charts.set(undefined);
    // Without a second product nothing is asked: `sold` gives undefined at once, `Promise.all`
    // passes it through, and `chartsOf` sees the same as after a failed query.
    const sold = (product: string | undefined, labels: string[]) =>
      product === undefined ? undefined : this.read(this.procedures.call('getSalesAiSales', { sku: product, stores: labels }));
    // prettier-ignore
    const [pattern, anomaly, comparison, patternOther, anomalyOther] = await Promise.all([
      sold(sku, stores), sold(sku, [own]),
      this.read(this.procedures.call('getSalesAISalesComparison', { sku, stores: [...stores, own] })),
      sold(other, stores), sold(other, [own]),
    ]);
    // If rule 2 is opened before the sales of rule 1 arrive, the late answer finds 1 !== 2 here
    // and leaves both fields to the second load.
    if (rule.id !== this.id()) return;
    this.sales = { pattern, anomaly, comparison, patternOther, anomalyOther };
    this.initCharts();
  }

  private initCharts(): void {
    if (this.sales) this.charts.set(chartsOf(this.item(), this.sales));
  }

  /**
   * Turns a failure into undefined. If it were passed on, `Promise.all` would reject at the first
   * failed query, and the loader would stay in place of all charts.
   */
  private async read<Answer>(answer: Observable<Answer>): Promise<Answer | undefined> {
    try {
      return await firstValueFrom(answer);
    } catch (error) {
      this.log.error('A chart of this rule is left out.', error);
      return undefined;
    }
  }
}
