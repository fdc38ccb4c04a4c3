/**
 * One chart, with its empty state, its table and its exports. The chart library loads with the first chart.
 *
 * @fires chartClick
 * @fires chartDoubleClick
 * @fires chartLegendItemClick
 */
import { type PropertyValues, html, nothing } from 'lit';
import { customElement, property, query } from 'lit/decorators.js';
import { createDebounced } from '@helpers/async';
import { isMobileHost } from '@helpers/device';
import { saveBlob } from '@helpers/files';
import { standardLanguageTag } from '@helpers/locales';
import { untilLoaded } from '@helpers/next-try';
import { observeResize } from '@helpers/observers';
import { currentLanguageCode, translateKey } from '@helpers/texts';
import { animationsDisabled } from '@helpers/timelines';
import type { UiTopic } from '@helpers/ui-state';
import { baseStyles } from '../foundation/theme/base-styles';
import { ZuxElement } from '../foundation/zux-element';
import '../widgets/overlays/zux-empty-state';
import type { ECharts } from './chart-library';
import { type ChartOptions, type ChartPoint, isChartEmpty, pointOf, valueOf } from './chart-options';
import { chartCsv, chartTable } from './chart-table';
import { type DrawnPoint, isOfLines, labelled, toECharts, typeOf } from './to-echarts';
import { chartStyles } from './zux-chart.styles';

/** The fields of a chart definition that are read here. */
export interface DrawnDefinition {
  title?: string;
  type?: string;
  kpi?: unknown;
}

/** Pages can call this early, so that the library loads together with the figures of a chart. */
export const loadChartLibrary = () => import('./chart-library');

const TWO_CLICKS = 400;
const SETTLED = 500;
/** Drawing many charts at once would block the page: each frame draws one. */
let turn: Promise<void> = Promise.resolve();
const nextTurn = (): Promise<void> => (turn = turn.then(() => new Promise((resolve) => requestAnimationFrame(() => resolve()))));

@customElement('zux-chart')
export class ZuxChartComponent extends ZuxElement {
  static override styles = [baseStyles, chartStyles];
  static override follows: readonly UiTopic[] = ['texts'];

  @property({ attribute: false }) config: ChartOptions = { series: [] };
  @property({ attribute: false }) definition?: DrawnDefinition;
  @property({ type: Boolean }) hideIfEmpty = false;
  /** The height of the picture for a chart without data, as a CSS length. */
  @property() emptyStateHeight?: string;
  @property({ type: Boolean }) isFullScreen = false;
  @property({ type: Boolean }) disableResize = false;

  /** Set once the chart is drawn. */
  chart?: ECharts;
  @query('.chart') private chartContainer?: HTMLElement;
  private resizeObserver?: ResizeObserver;
  private firstClick = -Infinity;
  private round = 0;
  private readonly onChartResize = createDebounced(() => this.refreshLayout(), SETTLED);

  private get name(): string {
    return translateKey(this.definition?.title ?? '');
  }

  /** The chart as a group that is placed into a larger picture; an empty text without a chart. */
  async getSvgFragment(width: number, height: number, x: number, y: number, margin = 0): Promise<string> {
    if (!this.chart) return '';
    const { chartPicture } = await import('./chart-pictures');
    const svg = await chartPicture(this.config, this.name, width - margin, height - margin);
    const place = `translate(${x + margin / 2},${Math.round(y + margin / 2)})`;
    const end = svg.lastIndexOf('</svg>');
    return `${svg.slice(0, end).replace('<svg ', `<g transform="${place}" `)}</g>`;
  }

  /** Saves the chart as a PNG, or as an SVG with `type` "image/svg+xml". */
  async exportChartFile(fileName: string, { type = 'image/png' }: { type?: string } = {}): Promise<void> {
    if (!this.chart) return;
    const { asPng, chartPicture } = await import('./chart-pictures');
    const [width, height] = [this.clientWidth, this.clientHeight];
    const svg = await chartPicture(this.config, this.name, width, height, 'none');
    const isSvg = type === 'image/svg+xml';
    const file = isSvg ? new Blob([svg], { type }) : await asPng(svg, width, height);
    await saveBlob(file, `${fileName}.${isSvg ? 'svg' : 'png'}`);
  }

  async exportCsv(fileName: string): Promise<void> {
    if (!this.chart) return;
    const decimalSign = (1.1).toLocaleString(standardLanguageTag(currentLanguageCode())).charAt(1);
    const file = new Blob([chartCsv(this.config, decimalSign)], { type: 'text/csv;charset=utf-8' });
    await saveBlob(file, `${fileName}.csv`);
  }

  async refreshLayout(): Promise<void> {
    try {
      this.chart?.resize();
      // How the names of categories are written depends on their room.
      if (this.config.xAxis?.categories?.length) this.draw();
    } catch {
      // The chart keeps its old size.
    }
  }

  override connectedCallback(): void {
    super.connectedCallback();
    if (this.hasUpdated) void this.renderChart();
  }

  override disconnectedCallback(): void {
    super.disconnectedCallback();
    this.release();
  }

  protected override hostClasses() {
    return { 'full-screen': this.isFullScreen, 'own-height': this.config.chart?.height };
  }

  protected override updated(changed: PropertyValues): void {
    super.updated(changed);
    const isNew = changed.has('config') || changed.has('definition');
    // An update without a changed property means that the language has changed: the chart's texts are written anew.
    if (isNew || !changed.size) void this.renderChart();
  }

  protected override render() {
    const { config, hideIfEmpty } = this;
    const height = config.chart?.height;
    if (isChartEmpty(config)) return hideIfEmpty ? nothing : this.renderEmptyState();
    return html`
      <div class="container" style=${height ? `height:${height}px` : nothing}>
        <div class="chart" role="img" aria-label=${this.name || config.title?.text || translateKey('CHART')}></div>
        ${this.isFullScreen && config.exporting?.showTable !== false ? this.renderTable() : nothing}
      </div>
    `;
  }

  private renderEmptyState() {
    const height = this.emptyStateHeight ?? (this.definition?.kpi ? '4rem' : '6.25rem');
    return html`
      <div class="container empty-state">
        <zux-empty-state type="chart" style="height:${height}"></zux-empty-state>
        <p>${translateKey('NOFIGURES')}</p>
      </div>
    `;
  }

  /** The table stands beside the chart where the page asks for it. */
  private renderTable() {
    const { headers, rows } = chartTable(this.config);
    return html`
      <div class="table">
        <table>
          <thead>
            <tr>
              ${headers.map(
                (header) => html`
                  <th scope="col">${header}</th>
                `,
              )}
            </tr>
          </thead>
          <tbody>
            ${rows.map(
              (row) => html`
                <tr>
                  ${row.map(
                    (cell) => html`
                      <td>
                        ${typeof cell === 'number' ? cell.toLocaleString(standardLanguageTag(currentLanguageCode())) : cell}
                      </td>
                    `,
                  )}
                </tr>
              `,
            )}
          </tbody>
        </table>
      </div>
    `;
  }

  private async renderChart(): Promise<void> {
    const round = ++this.round;
    const container = this.chartContainer;
    if (!container) return this.release();
    const [library] = await Promise.all([
      untilLoaded(loadChartLibrary),
      typeOf(this.config) === 'wordcloud' ? untilLoaded(() => import('./word-cloud')) : null,
      hasSize(container),
    ]);
    await nextTurn();
    if (round !== this.round || !this.isConnected || this.chartContainer !== container) return;
    if (this.chart && this.chart.getDom() !== container) this.release(round);
    // Only the first drawing is animated: each later one would begin at zero again.
    const isFirst = !this.chart;
    if (!this.chart) {
      this.chart = library.drawIn(container);
      this.listen(this.chart);
      if (!this.disableResize) this.resizeObserver = observeResize(container, () => this.onChartResize());
    }
    this.draw(isFirst && !animationsDisabled());
  }

  private draw(isAnimated = false): void {
    const { chart, config } = this;
    if (!chart) return;
    const place = { width: chart.getWidth(), height: chart.getHeight() };
    const valuesAtEnd = this.classList.contains('feed-chart');
    chart.setOption(toECharts(config, { ...place, isAnimated, valuesAtEnd }), { notMerge: true });
  }

  private release(round = this.round + 1): void {
    this.round = round;
    this.resizeObserver?.disconnect();
    this.chart?.dispose();
    this.resizeObserver = this.chart = undefined;
  }

  /** The point of a line that was clicked: the nearest one sideways, and of several there the nearest one in height. */
  private nearestTo(chart: ECharts, [left, top]: number[]): DrawnPoint | undefined {
    const [{ selected = {} } = {}] = (chart.getOption()['legend'] ?? []) as { selected?: Record<string, boolean> }[];
    const points = this.config.series.flatMap(({ name, data, enableMouseTracking }, seriesIndex) =>
      selected[name] === false || enableMouseTracking === false
        ? []
        : data.map((datum, dataIndex) => {
            const place = [pointOf(datum, dataIndex).x ?? dataIndex, valueOf(datum) ?? 0];
            const [x, y] = chart.convertToPixel({ seriesIndex }, place);
            return { seriesIndex, dataIndex, aside: Math.abs(x - left), away: Math.abs(y - top) };
          }),
    );
    return points.sort((one, other) => one.aside - other.aside || one.away - other.away)[0];
  }

  private listen(chart: ECharts): void {
    const pointAt = (event: unknown): ChartPoint | undefined => {
      const found = event ? labelled(this.config, event as DrawnPoint) : undefined;
      return found && { ...found.point, x: found.x, y: found.y, name: found.name, series: found.series, index: found.index };
    };
    const press = (drawn: unknown): void => {
      const point = pointAt(drawn);
      if (!point) return;
      this.emit('chartClick', point);
      if (isMobileHost(this)) return;
      const isSecond = performance.now() - this.firstClick < TWO_CLICKS;
      this.firstClick = isSecond ? -Infinity : performance.now();
      if (isSecond) this.emit('chartDoubleClick', point.keys ?? []);
    };
    chart.on('click', (event) => void (isOfLines(this.config) || press(event)));
    chart.getZr().on('click', ({ offsetX, offsetY }) => {
      const place = [offsetX, offsetY];
      if (isOfLines(this.config) && chart.containPixel('grid', place)) press(this.nearestTo(chart, place));
    });
    chart.on('dblclick', (event) => {
      if (isMobileHost(this)) this.emit('chartDoubleClick', pointAt(event)?.keys ?? []);
    });
    chart.on('legendselectchanged', (event) => {
      const { name, selected } = event as { name: string; selected: Record<string, boolean> };
      // Later drawings, and the saved picture, leave out the same. A legend names series, or the parts of a pie.
      const series = this.config.series.filter((one) => one.name === name);
      const points = this.config.series.flatMap(({ data }) => data) as { name?: string }[];
      const parts = points.filter((point) => point?.name === name);
      for (const hidden of (series.length ? series : parts) as { visible?: boolean }[]) hidden.visible = selected[name];
      this.emit('chartLegendItemClick', { [name]: selected[name] });
    });
  }
}

/** A chart in a closed panel has no size: it is drawn once the panel is opened. */
const hasSize = (element: HTMLElement): Promise<void> =>
  new Promise((resolve) => {
    const observer = observeResize(element, (_, width, height) => {
      if (!width || !height) return;
      observer.disconnect();
      resolve();
    });
  });
