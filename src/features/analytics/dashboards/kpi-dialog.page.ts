/** One chart in a dialog, with the records behind the point that the user has pressed. */
import { CUSTOM_ELEMENTS_SCHEMA, Component, computed, inject, signal, viewChild } from '@angular/core';
import type { EntityBase } from '@contract/wire';
import { TranslatePipe } from '@core/services/translate.pipe';
import type { ChartOptions } from '@design-system/charts/chart-options';
import type { ButtonConfig } from '@helpers/actions';
import { translateStoredText } from '@helpers/text';
import '@design-system/widgets/overlays/zux-modal';
import { AppKpiComponent, type PointDetail } from '@kpis/app-kpi.component';
import { ChartService, type KpiConfig } from '@kpis/chart.service';
import type { ChartDefinition } from '@kpis/kpi-type';
import { AppGridComponent } from '@shell/lists/app-grid.component';
import type { GridSettings } from '@shell/lists/grid-inputs';
import { BasePage } from '@shell/pages/base.page';
import { oneOf } from '@models/filters';

/**
 * The height of the chart, and the least it gets when it grows with its bars.
 */
const HEIGHT = 400;
/** The height of a bar, when the chart is as high as it needs to be. */
const BAR = 40;

/**
 * The inputs are writable signals with defaults, so whoever opens the dialog sets just those it
 * needs. A press on a point fills the records, from which the settings of the list are derived;
 * edits and legend changes go out as events that carry the place of the chart.
 */
@Component({
  selector: 'app-kpi-dialog-page',
  imports: [AppGridComponent, AppKpiComponent, TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  templateUrl: './kpi-dialog.page.html',
  styleUrl: './kpi-dialog.page.css',
})
export class AppKpiDialogPageComponent extends BasePage {
  // Inputs
  readonly definition = signal<ChartDefinition>({});
  /**
   * The heading and the height are computed from it, so both are renewed when it is set.
   */
  readonly config = signal<KpiConfig | null>(null);
  readonly isFullHeight = signal(false);
  readonly hideDetails = signal(false);
  readonly index = signal<number | undefined>(undefined);
  readonly tabIndex = signal<number | undefined>(undefined);
  /** Gets the records behind a point; without it, the dialog lists them itself. */
  readonly kpiHandler = signal<((keys: string[], name?: string) => unknown) | undefined>(undefined);
  readonly dynamicHeight = signal(false);
  readonly chartClass = signal('');
  readonly customHeight = signal<number | undefined>(undefined);
  readonly isInDashboard = signal(false);

  private readonly charts = inject(ChartService);
  protected readonly isWeb = this.coreConfig.isWeb();
  protected readonly card = viewChild(AppKpiComponent);
  /**
   * Undefined until a point is pressed, and it stays so when a handler takes care of the points.
   */
  protected readonly records = signal<PointDetail | undefined>(undefined);

  protected readonly heading = computed(() => {
    // The chart may have set a better title while it was drawn.
    this.config();
    // The title may be a key for translation or a stored text with translations of its own, so it
    // goes through both steps.
    return translateStoredText(this.translate.get(this.definition().title ?? ''));
  });
  /**
   * The chart gets the whole height whenever no list can appear beneath it: the details are
   * hidden, there is no collection to list from, or a handler shows the records elsewhere.
   */
  protected readonly isKpiFullHeight = computed(
    () => this.isFullHeight() || this.hideDetails() || !this.definition().collectionName || Boolean(this.kpiHandler()),
  );

  protected readonly getHeight = computed(() => {
    const bars = (this.config() as ChartOptions | null)?.xAxis?.categories?.length ?? 0;
    // Up to 10 bars fit into the 400; 12 bars give 12 * 40 = 480. A chart without categories, or
    // one not yet drawn, counts as 0 bars.
    return this.dynamicHeight() ? Math.max(HEIGHT, bars * BAR) : HEIGHT;
  });

  /** For a table, the button with which columns are chosen. */
  protected readonly iconsList = computed((): ButtonConfig[] =>
    this.definition().showAs === 'grid'
      ? [
          {
            icon: 'settings',
            text: this.translate.get('AGGRIDCOLUMNS'),
            // Does nothing while the card is not there yet.
            handler: () => this.card()?.toogleToolsPanel(),
          },
        ]
      : [],
  );

  protected readonly list = computed((): GridSettings => {
    const { collectionName } = this.definition();
    // Before the first press there are no keys and no name. Another press changes the records, and
    // with them the filter, the heading and the name of the export.
    const { keys = [], name } = this.records() ?? {};
    return {
      collectionName,
      entityType: collectionName,
      displayType: 'card-list',
      heading: name,
      filters: [[oneOf('_id', keys)]],
      showSearch: true,
      hideTags: true,
      showExport: this.isWeb,
      exportFileName: name,
      hideRefreshButton: this.isWeb,
    };
  });

  override ngOnInit(): void {
    super.ngOnInit();
    // Here and not in the constructor, where the definition would still be the empty default.
    this.charts.prepare(this.definition());
  }

  protected onKpiClick(detail: PointDetail): void {
    // This call just reads the signal; the function it holds is run in the next line.
    const handler = this.kpiHandler();
    if (handler) void handler(detail.keys, detail.name);
    else this.records.set(detail);
  }

  protected async onKpiViewInfo(): Promise<void> {
    // The editor is loaded on first use, so that opening the dialog does not need its code. It is
    // then taken from the injector by its class.
    const { ChartEditor } = await import('./chart-editor');
    await this.injector.get(ChartEditor).showInfo(this.definition());
  }

  /** Tells the dashboard below, which shows the same chart. */
  protected onKpiEdited(definition: ChartDefinition): void {
    this.utils.kpiUpdated$.emit({ ...this.place(), definition });
  }

  /**
   * Passes on which entries of the legend are switched on or off, with the same address as an
   * edit.
   */
  protected onKpiLegendItemClick(state: Record<string, boolean>): void {
    this.utils.kpiLegendClicked$.emit({ ...this.place(), state });
  }

  protected onItemSelect({ _id }: EntityBase): void {
    const { collectionName } = this.definition();
    // Without a collection there is no telling what kind of record the id belongs to, so nothing
    // opens.
    if (collectionName) void this.utils.showEntityDetailById(collectionName, _id);
  }

  /**
   * The address by which a listener can find the chart: its id, its tab and its position. The last
   * two are undefined unless the opener has set them.
   */
  private place() {
    return { definitionId: this.definition()._id, tabIndex: this.tabIndex(), index: this.index() };
  }
}
