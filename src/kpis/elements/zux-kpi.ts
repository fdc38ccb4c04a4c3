/**
 * The content of a card: a chart, a table, a map, a figure, photos, or a view of an outside service.
 *
 * @fires kpiClick with the chosen point, table row or places, or with the index of a photo
 * @fires kpiDoubleClick
 * @fires kpiLegendItemClick
 * @fires kpiEdited
 * @fires photosWanted when the user wants to see more photos
 * @fires openInFullscreen
 */
import { type TemplateResult, html, nothing } from 'lit';
import { customElement, property, query } from 'lit/decorators.js';
import { loadElement } from '@design-system/element-registry';
import type { ChartOptions } from '@design-system/charts/chart-options';
import '@design-system/charts/zux-chart';
import type { ZuxChartComponent } from '@design-system/charts/zux-chart';
import '@design-system/foundation/components/zux-button';
import { translateKey } from '@helpers/texts';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { ZuxElement } from '@design-system/foundation/zux-element';
import '@design-system/widgets/overlays/zux-empty-state';
import '@design-system/widgets/zux-img';
import type { ZuxMapComponent } from '@media/maps/zux-map';
import type { Photo } from '@models/photo.model';
import type { KpiConfig, PhotosConfig } from '../chart.service';
import type { FigureConfig, MapConfig } from '../display/other-displays';
import type { TableConfig } from '../display/table';
import type { ChartDefinition } from '../kpi-type';
import './zux-chart-micro';
import './zux-kpi-external';
import type { ZuxPivotTableComponent } from './zux-pivot-table';
import { kpiStyles } from './zux-kpi.styles';

/**
 * The type selects the one element that shows the config. The casts in render check nothing, so
 * type and config must be changed together, or a table would receive the options of a chart.
 */
@customElement('zux-kpi')
export class ZuxKpiComponent extends ZuxElement {
  static override styles = [baseStyles, kpiStyles];

  @property({ attribute: false }) config?: KpiConfig | null;
  /**
   * The same object goes on to the table, which writes a new arrangement straight into it. That
   * doesn't render anything again; kpiEdited then carries a shallow copy.
   */
  @property({ attribute: false }) definition: ChartDefinition = {};
  /** "chart", "grid", "map", "micro", "calendar", "carousel" or "chartio". */
  @property({ reflect: true }) type = 'chart';
  @property({ attribute: false }) photosSrc?: Photo[] | null;
  @property() chartClass = '';
  @property({ type: Boolean }) isFullScreen = false;
  @property({ type: Boolean }) isFullHeight = false;
  @property({ type: Boolean }) isFormPreview = false;
  @property({ type: Boolean }) disableResize = false;
  @property({ type: Boolean }) hideIfEmpty = false;
  /**
   * Only one display is rendered at a time, so at most one of these three queries finds an
   * element. The methods below rely on that to choose their target.
   */
  @query('zux-chart') private chart?: ZuxChartComponent | null;
  @query('zux-pivot-table') private table?: ZuxPivotTableComponent | null;
  @query('zux-map') map?: ZuxMapComponent | null;

  async exportCSV(fileName: string): Promise<void> {
    // The call on a table returns a promise, which is never null, so the chart is only asked if
    // there is no table. Other displays save nothing.
    await (this.table?.exportCSV(fileName) ?? this.chart?.exportCsv(fileName));
  }

  async exportXLSX(fileName: string): Promise<void> {
    await this.table?.exportXLSX(fileName);
  }

  async exportPNG(fileName: string): Promise<void> {
    await this.chart?.exportChartFile(fileName);
  }

  /** The content as a part of a larger SVG drawing. */
  async getSvgFragment(width: number, height: number, x = 0, y = 0, margin = 0): Promise<string> {
    // A table answers with a promise, which counts as a result at once. The general picture below
    // is for displays without a chart, table or map, such as photos, and for a chart that returns
    // nothing.
    const own =
      this.chart?.getSvgFragment(width, height, x, y, margin) ?? (this.table ?? this.map)?.getSVG(width, height, x, y, margin);
    if (own) return own;
    const { elementPicture } = await import('@design-system/charts/element-picture');
    return elementPicture(this, width, height, x, y, margin);
  }

  /** Reports changes to the arrangement of the table immediately, without the usual delay. */
  settle(): void {
    // The second check is needed because the table's code loads on demand: until then, the tag is
    // a plain element without this method. The delayed report still runs later, but finds nothing
    // left to tell.
    this.table?.settle?.();
  }

  toogleToolsPanel(): void {
    this.table?.toogleToolsPanel();
  }

  async refreshLayout(): Promise<void> {
    await this.chart?.refreshLayout();
  }

  protected override willUpdate(changed: Map<PropertyKey, unknown>): void {
    super.willUpdate(changed);
    // The code for tables and maps is large, so it loads with the first one.
    const element = { grid: 'zux-pivot-table', map: 'zux-map' }[this.type];
    // Rendering doesn't wait for the code. The tag stands in the page as an unknown element at
    // first, and the browser upgrades it once it is defined.
    if (changed.has('type') && element) void loadElement(element);
  }

  protected override updated(changed: Map<PropertyKey, unknown>): void {
    super.updated(changed);
    const days = this.type === 'calendar' && changed.has('config') && this.renderRoot.querySelector('.days');
    // The browser limits the value to the furthest position: 616 pixels of days in a box of 400
    // end at 216. This has to follow rendering, as the width isn't known before. It only happens
    // with a new config, so other updates leave the user's position alone.
    if (days) days.scrollLeft = days.scrollWidth;
  }

  protected override render() {
    const { config } = this;
    if (!config) return nothing;
    switch (this.type) {
      case 'micro':
        return html`
          <zux-chart-micro .config=${config as FigureConfig}></zux-chart-micro>
        `;
      // The events of this view aren't renamed here. Its openInFullscreen reaches the container,
      // which turns it into showDetail.
      case 'chartio':
        return html`
          <zux-kpi-external
            .config=${config as { url: string }}
            .definition=${this.definition}
            ?isFullScreen=${this.isFullScreen}
          ></zux-kpi-external>
        `;
      case 'grid':
        return html`
          <zux-pivot-table
            .config=${config as TableConfig}
            .definition=${this.definition}
            ?isFullScreen=${this.isFullScreen}
            @edited=${(event: CustomEvent<ChartDefinition>) => this.forward(event, 'kpiEdited')}
            @rowClick=${(event: CustomEvent) => this.forward(event, 'kpiClick')}
          ></zux-pivot-table>
        `;
      case 'map':
        return this.renderMap(config as MapConfig);
      case 'carousel':
        return this.renderPhotos(config as PhotosConfig);
      case 'calendar': {
        const options = config as ChartOptions;
        // Each day gets 20 pixels, plus 16 for the whole chart, so 30 days are 616 pixels wide.
        // For a few days, the minimum width in the styles wins and the chart fills the card.
        return html`
          <div class="days">${this.renderChart(options, `width:${(options.xAxis?.categories?.length ?? 0) * 20 + 16}px`)}</div>
        `;
      }
      // Covers "chart" and also every type that has no case of its own.
      default:
        return this.renderChart(config as ChartOptions);
    }
  }

  private renderChart(config: ChartOptions, style?: string): TemplateResult {
    return html`
      <zux-chart
        class=${this.chartClass}
        style=${style ?? nothing}
        .config=${config}
        .definition=${this.definition}
        ?hideIfEmpty=${this.hideIfEmpty}
        ?isFullScreen=${this.isFullScreen}
        ?disableResize=${this.disableResize}
        @chartClick=${(event: CustomEvent) => this.forward(event, 'kpiClick')}
        @chartDoubleClick=${(event: CustomEvent) => this.forward(event, 'kpiDoubleClick')}
        @chartLegendItemClick=${(event: CustomEvent) => this.forward(event, 'kpiLegendItemClick')}
      ></zux-chart>
    `;
  }

  private renderMap({ markers, position }: MapConfig): TemplateResult {
    // The check also guarantees that a first marker exists, which is the position if the config
    // has none. One marker with a status is enough to group all of them by status.
    if (!markers.length) return this.renderEmpty();
    return html`
      <zux-map
        .markers=${markers}
        .position=${position ?? markers[0]}
        groupBy=${markers.some(({ status }) => status) ? 'status' : nothing}
        showLegend
        useCluster
        @selected=${(event: CustomEvent) => this.forward(event, 'kpiClick')}
      ></zux-map>
    `;
  }

  private renderPhotos({ photosCount, ...config }: PhotosConfig): TemplateResult {
    // An empty list in photosSrc still wins over the photos of the config, as only null or
    // undefined falls through. The count in the config may exceed the list: 20 photos of 53 show
    // the button for more, 53 of 53 don't.
    const photos = this.photosSrc ?? config.photos ?? [];
    if (!photos.length) return this.renderEmpty();
    return html`
      <div class="photos">
        ${photos.map(
          (photo, index) => html`
            <button
              type="button"
              aria-label=${translateKey(photo.title ?? 'PHOTO')}
              @click=${() => this.emit('kpiClick', { index })}
            >
              <zux-img type="background" src=${photo.value ?? ''}></zux-img>
            </button>
          `,
        )}
        ${
          photosCount > photos.length
            ? html`
                <zux-button fill="transparent" color="app-color" @click=${() => this.emit('photosWanted')}>
                  ${translateKey('LOADMORE')} (${translateKey('AMOUNTOF', { amount: photos.length, all: photosCount })})
                </zux-button>
              `
            : nothing
        }
      </div>
    `;
  }

  private renderEmpty(): TemplateResult {
    return html`
      <div class="empty">
        <zux-empty-state type="nodata"></zux-empty-state>
        <p>${translateKey('NOFIGURES')}</p>
      </div>
    `;
  }

  /** Sends an event on under the name that the card and its page expect. */
  private forward(event: CustomEvent, name: string): void {
    // Without this, the inner event would travel on next to the new one, and listeners further up
    // would get both. The new event starts at this element and carries the same detail object, not
    // a copy.
    event.stopPropagation();
    this.emit(name, event.detail);
  }
}
