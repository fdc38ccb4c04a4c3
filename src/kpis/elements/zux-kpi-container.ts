/**
 * The frame around a chart, with its title and its menu. It also shows whether the chart is loading, empty or has failed.
 * Controls of the page stand below the chart, in the slot. Events of the chart bubble through this element.
 *
 * @fires showDetail
 * @fires kpiRefresh
 * @fires kpiViewInfo
 * @fires kpiUpdateColors
 * @fires kpiChartChangeType
 * @fires kpiEdit
 * @fires kpiDuplicate
 * @fires kpiCopyToAnotherTab
 * @fires kpiDelete
 * @fires kpiToggleTable
 * @fires kpiToggleToolsPanel
 * @fires kpiPdfGenerate
 * @fires toggleInScrollView
 */
import { type TemplateResult, html, nothing } from 'lit';
import { customElement, property, query } from 'lit/decorators.js';
import type { ChartOptions } from '@design-system/charts/chart-options';
import '@design-system/foundation/components/zux-icon-button';
import '@design-system/foundation/components/zux-icon';
import '@design-system/foundation/components/zux-loader';
import { isWebHost } from '@helpers/device';
import { isIntersectionObserverSupported, observeIntersection } from '@helpers/observers';
import { translateStoredText } from '@helpers/text';
import { translateKey } from '@helpers/texts';
import type { ContextMenuButton } from '@design-system/foundation/overlays/overlay-options';
import { showContextMenu } from '@design-system/foundation/overlays/presenters';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { type Raising, ZuxElement } from '@design-system/foundation/zux-element';
import '@design-system/widgets/overlays/zux-empty-state';
import '@design-system/widgets/overlays/zux-failure';
import type { KpiConfig, PhotosConfig } from '../chart.service';
import type { ChartDefinition } from '../kpi-type';
import { kpiActions } from './kpi-actions';
import './zux-kpi';
import type { ZuxKpiComponent } from './zux-kpi';
import { kpiContainerStyles } from './zux-kpi-container.styles';

/** The height of each bar in a feed's chart, in pixels. */
const BAR_HEIGHT = 70;

/**
 * Everything to show comes in through properties, which this element reads but never sets. Most
 * buttons and menu entries only raise an event, so the card looks the same until the page answers
 * with new properties.
 */
@customElement('zux-kpi-container')
export class ZuxKpiContainerComponent extends ZuxElement {
  static override styles = [baseStyles, kpiContainerStyles];

  /**
   * Lit compares objects by identity, so a change made inside the definition or the config doesn't
   * render the card again. The page has to assign a new object for that.
   */
  @property({ attribute: false }) definition: ChartDefinition = {};
  @property({ attribute: false }) config?: KpiConfig | null;
  @property({ reflect: true }) type = 'chart';
  @property() heading = '';
  @property({ type: Boolean }) hideHeader = false;
  @property({ type: Number }) size?: number;
  @property({ type: Boolean }) isFullScreen = false;
  @property({ type: Boolean }) isFullHeight = false;
  @property({ type: Boolean }) isFormPreview = false;
  @property({ type: Boolean }) isEditMode = false;
  @property({ type: Boolean }) isInDashboard = false;
  @property({ type: Boolean }) disableResize = false;
  @property() chartClass = '';
  @property({ type: Boolean }) forceEmptyState = false;
  @property({ type: Boolean }) isLoading = false;
  /** The data could not be read. The user can try again with a button. */
  @property({ type: Boolean }) hasFailed = false;
  /**
   * Is looked up in the rendered content, so it is null while the loader, a failure or the empty
   * notice stands there.
   */
  @query('zux-kpi') body?: ZuxKpiComponent | null;
  private sight?: IntersectionObserver;

  override connectedCallback(): void {
    super.connectedCallback();
    const tell = (isSeen: boolean): void => void this.emit('toggleInScrollView', isSeen);
    // Without an observer, the card reports itself as seen once per connection and never as out of
    // sight. The microtask lets the code that inserted the element finish first, so a listener
    // that it adds right afterwards still hears the event.
    if (isIntersectionObserverSupported()) {
      // With the margin, a card counts as seen from 100 pixels outside the window. Several
      // crossings can arrive in one batch, oldest first, and only the last one is current: true
      // followed by false reports false.
      this.sight = observeIntersection(this, (entries) => tell(entries.at(-1)?.isIntersecting === true), { rootMargin: '100px' });
    } else queueMicrotask(() => tell(true));
  }

  override disconnectedCallback(): void {
    super.disconnectedCallback();
    // Each connection creates a new observer, so the old one has to stop here, or a card that is
    // moved would report twice. Removal itself doesn't report the card as out of sight.
    this.sight?.disconnect();
  }

  protected override hostClasses() {
    return { 'full-screen': this.isFullScreen, 'full-height': this.isFullHeight };
  }

  /**
   * The slot is rendered in every state, so the controls below the chart stay while it loads or
   * after a failure. The note of the config is hidden during loading, as it may belong to the
   * previous figures.
   */
  protected override render() {
    return [
      this.hideHeader ? nothing : this.renderHeading(),
      this.config?.note && !this.isLoading
        ? html`
            <p class="description" role="note">${this.config.note}</p>
          `
        : nothing,
      html`
        <div class="content">${this.renderKpiContent()}</div>
        <slot></slot>
      `,
    ];
  }

  private get isTableau(): boolean {
    return this.definition.kpiFormValues?.provider === 'Tableau';
  }

  /** Photos and outside views react to taps themselves. On other charts, a tap opens the whole chart. */
  private get isInteractive(): boolean {
    return this.isTableau || this.type === 'carousel';
  }

  private renderHeading(): TemplateResult {
    const { heading, type, isInDashboard, isEditMode, definition, isFullScreen } = this;
    const { description } = definition;
    // In full screen, this is only a tooltip, as the dialog shows the title in its own header.
    const title = translateStoredText(translateKey(heading));
    // Only charts and grids have a counterpart to switch to, so a map never gets the button. The
    // icon shows the target rather than the present state: a chart offers the table, and a grid
    // offers the chart.
    const canSwitch =
      isInDashboard &&
      !isFullScreen &&
      (type === 'chart' || (type === 'grid' && definition.kpiType !== 'CampaignsPivotTableKpi'));
    return html`
      <header role="none">
        ${
          isEditMode && isInDashboard
            ? html`
                <zux-icon class="draggable" name="drag" size="small"></zux-icon>
              `
            : nothing
        }
        <h2 title=${title}>${isFullScreen ? nothing : title}</h2>
        ${definition.extraIcones?.map(
          ({ icon, color, text }) => html`
            <zux-icon name=${icon} color=${color} size="small" role="img" aria-label=${translateKey(text)}></zux-icon>
          `,
        )}
        ${canSwitch ? this.renderIcon(type === 'chart' ? 'table' : 'chart', type === 'chart' ? 'GRID' : 'CHART', 'kpiToggleTable') : nothing}
        ${type === 'grid' && !isFullScreen ? this.renderIcon('settings', 'AGGRIDCOLUMNS', 'kpiToggleToolsPanel') : nothing}
        ${type === 'chartio' && this.isTableau ? this.renderIcon('file-pdf', 'ZUVEXAPDF', 'kpiPdfGenerate') : nothing}
        ${
          this.isFormPreview
            ? nothing
            : html`
                <zux-icon-button
                  icon="more"
                  icon-size="small"
                  size="small"
                  text="MORE"
                  aria-haspopup="menu"
                  @click=${this.openActions}
                ></zux-icon-button>
              `
        }
      </header>
      ${
        description
          ? html`
              <p class="description">${translateStoredText(translateKey(description))}</p>
            `
          : nothing
      }
    `;
  }

  /**
   * The event has no detail. For kpiToggleTable, this means "change to the other display", so the
   * page must know which type is shown at the moment.
   */
  private renderIcon(icon: string, text: string, event: string): TemplateResult {
    return html`
      <zux-icon-button
        icon=${icon}
        icon-size="small"
        size="small"
        text=${text}
        @click=${() => this.emit(event)}
      ></zux-icon-button>
    `;
  }

  private readonly openActions = (event: Event): void => {
    const { definition, type, isEditMode, isInDashboard } = this;
    const state = { definition, type, isEditMode, isInDashboard, isWeb: isWebHost(this) };
    // The list is built at each press, so it fits the present type and mode. For kpiUpdateColors,
    // the config replaces the detail of the action. A format becomes part of a method name, so
    // "CSV" calls exportCSV on zux-kpi, and each format needs a method with exactly that spelling.
    // Without a rendered chart, saving does nothing. An empty title gives the file name "chart".
    const contentButtons: ContextMenuButton[] = kpiActions(state, {
      raise: (name, detail) => void this.emit(name, name === 'kpiUpdateColors' ? this.config : detail),
      save: (format) => void this.body?.[`export${format}`](translateStoredText(translateKey(this.heading)) || 'chart'),
    });
    // The browser clears currentTarget once the event has been handled, so waiting for something
    // before this line would leave the menu without an element to stand below.
    void showContextMenu(event, { contentButtons, hostElement: event.currentTarget as Element, placement: 'below' });
  };

  private renderKpiContent(): TemplateResult {
    const { config, isLoading, forceEmptyState, type } = this;
    // A failure hides figures that are still in the config. Loading comes before it, so the loader
    // replaces the message as soon as a new attempt sets isLoading.
    if (this.hasFailed && !isLoading) {
      return html`
        <zux-failure size="small" text="CHARTNOTAVAILABLE" @retry=${this.onRetry}></zux-failure>
      `;
    }
    // A missing config counts as "not there yet", even if isLoading is false. With
    // forceEmptyState, the loader is left out: a missing config gives the empty notice, and an
    // existing one stays visible during loading.
    if (!forceEmptyState && (!config || isLoading)) {
      return html`
        <zux-loader size="large" class="absolute"></zux-loader>
      `;
    }
    if (!config) {
      return html`
        <div class="notice">
          <zux-empty-state type="nodata"></zux-empty-state>
          <p>${translateKey('NOFIGURES')}</p>
        </div>
      `;
    }
    // The whole page is already open in full screen, so a tap there has nothing to add. Where taps
    // don't count, Lit gets no listener at all.
    const isTapped = !this.isInteractive && !isWebHost(this) && !this.isFullScreen;
    return html`
      <div class="kpi-container ${type}" @click=${isTapped ? () => this.emit('showDetail') : nothing}>
        ${this.renderKpi(config)}
      </div>
    `;
  }

  /** Only reacts to a press on the button. When the network is back, `app-kpi` refreshes the card, which waits if it is out of sight. */
  private readonly onRetry = ({ detail: isAsked }: CustomEvent<boolean>): void => {
    if (isAsked) this.emit('kpiRefresh');
  };

  private renderKpi(config: KpiConfig): TemplateResult {
    const { chartClass } = this;
    const bars = (config as ChartOptions).xAxis?.categories?.length;
    // Holds the number of bars, not just a yes or no. Three categories limit the height to 210
    // pixels. Without categories it is falsy and no limit is set, as 0 pixels would hide the
    // chart.
    const isFeed = chartClass.includes('feed-chart') && bars;
    return html`
      <zux-kpi
        class=${this.isInteractive ? 'interactive' : ''}
        style=${isFeed ? `max-height:${BAR_HEIGHT * bars}px` : nothing}
        .config=${config}
        .photosSrc=${(config as PhotosConfig).photos}
        .type=${this.type}
        .chartClass=${chartClass}
        .definition=${this.definition}
        ?isFullScreen=${this.isFullScreen}
        ?isFullHeight=${this.isFullHeight}
        ?isFormPreview=${this.isFormPreview}
        ?disableResize=${this.disableResize}
        @openInFullscreen=${() => this.emit('showDetail')}
      ></zux-kpi>
    `;
  }
}

declare global {
  // Gives listeners the type of each event's detail. Some of these events, such as kpiDoubleClick
  // and kpiEdited, are raised by the zux-kpi inside and only pass through here.
  interface HTMLElementTagNameMap {
    'zux-kpi-container': Raising<
      ZuxKpiContainerComponent,
      {
        toggleInScrollView: boolean;
        kpiUpdateColors: KpiConfig;
        kpiDoubleClick: unknown;
        kpiLegendItemClick: Record<string, boolean>;
        kpiEdited: ChartDefinition;
        kpiChartChangeType: string;
      }
    >;
  }
}
