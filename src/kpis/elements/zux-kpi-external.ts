/**
 * A view of an outside service within a card. Its frame has no access to the client. It can only send messages, such as the
 * address of a link that the user has chosen.
 *
 * @fires openInFullscreen
 * @fires kpiRefresh when the user tries again after a failure, or is back on the page
 */
import { type PropertyValues, html, nothing } from 'lit';
import { customElement, property, query, state } from 'lit/decorators.js';
import { keyed } from 'lit/directives/keyed.js';
import { settings } from '@core/platform/settings';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-loader';
import { isIOSDevice, isMobileHost, isWebHost } from '@helpers/device';
import { isOwnFrame, knowFrame } from '@helpers/own-frames';
import { translateKey } from '@helpers/texts';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { css } from '@design-system/foundation/theme/css';
import { ZuxElement } from '@design-system/foundation/zux-element';
import '@design-system/widgets/overlays/zux-failure';
import type { ChartDefinition } from '../kpi-type';
import { framePage } from './frame-page';

const PATIENCE = 30_000;

@customElement('zux-kpi-external')
export class ZuxKpiExternalComponent extends ZuxElement {
  static override styles = [
    baseStyles,
    css`
      :host {
        display: flex;
        flex-direction: column;
        align-items: center;
        justify-content: center;
        position: relative;
        width: 100%;
        height: 100%;
        min-height: 16rem;
      }
      iframe {
        flex: 1;
        width: 100%;
        border: 0;
        background: var(--surface);
      }
      /* Hides the browser's own error page. */
      iframe.loading {
        visibility: hidden;
      }
    `,
  ];
  /** Numbers the views, as each needs an id of its own. */
  private static componentCounter = 0;

  @property({ attribute: false }) config?: { url?: string } | null;
  @property({ attribute: false }) definition?: ChartDefinition;
  @property({ type: Boolean }) isFullScreen = false;
  @state() private stage: 'loading' | 'shown' | 'failed' = 'loading';
  @query('iframe') private frame?: HTMLIFrameElement | null;
  private readonly hostedKpiId = `external-dashboard-${++ZuxKpiExternalComponent.componentCounter}`;
  private page?: string;
  private waiting?: ReturnType<typeof setTimeout>;

  override connectedCallback(): void {
    super.connectedCallback();
    addEventListener('message', this.onMessage);
    // Its frame loads again, and the address is only valid for a few minutes.
    if (this.hasUpdated && !this.isOpenedOnly) this.emit('kpiRefresh');
  }

  override disconnectedCallback(): void {
    super.disconnectedCallback();
    removeEventListener('message', this.onMessage);
    clearTimeout(this.waiting);
  }

  private get isOfService(): boolean {
    return this.definition?.kpiFormValues?.provider === 'Tableau';
  }

  /** On iPhones, such a view can't be shown within a card. A button opens it on the whole page. */
  private get isOpenedOnly(): boolean {
    return this.isOfService && isIOSDevice() && isMobileHost(this);
  }

  protected override willUpdate(changed: PropertyValues<this>): void {
    super.willUpdate(changed);
    const { url } = this.config ?? {};
    if (!changed.has('config') || !url) return;
    this.stage = 'loading';
    this.page = this.isOfService ? framePage({ url, containerId: this.hostedKpiId, ...this.room() }) : undefined;
    clearTimeout(this.waiting);
    if (!this.isOpenedOnly) this.waiting = setTimeout(() => this.end('failed'), PATIENCE);
  }

  protected override updated(changed: PropertyValues<this>): void {
    super.updated(changed);
    knowFrame(this.frame);
  }

  /** The size that the view can have. On a phone it is as high as the window, and the bar of the page stays visible above it. */
  private room(): { height: number; width: number } {
    const isWeb = isWebHost(this);
    const own = this.getBoundingClientRect();
    const [height, width] = [isWeb ? own.height : innerHeight, own.width];
    const header = document.querySelector<HTMLElement>('zux-header');
    const barHeight = header?.clientHeight || (header?.getBoundingClientRect().height ?? 0);
    const reserved = isWeb || this.isFullScreen ? 2 : 3 * (barHeight - 4);
    return { height: height - reserved, width: width - 2 };
  }

  private readonly onMessage = ({ source, data }: MessageEvent): void => {
    const { view } = (data ?? {}) as { view?: string };
    if (source !== this.frame?.contentWindow || !isOwnFrame(source)) return;
    if (view === 'shown' || view === 'failed') this.end(view);
  };

  private end(stage: 'shown' | 'failed'): void {
    clearTimeout(this.waiting);
    // A view that is already visible stays, even if a failure is reported later.
    if (this.stage !== 'shown') this.stage = stage;
  }

  protected override render() {
    const { config, definition } = this;
    if (!config?.url) return nothing;
    if (this.isOpenedOnly) {
      return html`
        <zux-button size="large" color="app-color" @click=${() => this.emit('openInFullscreen', true)}>
          ${translateKey('APPCREATORACTIONOPENMODAL')}
        </zux-button>
      `;
    }
    const { url: script, integrity } = settings.outsideViews;
    const isSetUp = Boolean(script) && (integrity || new URL(script, location.href).origin === location.origin);
    if (this.isOfService && !isSetUp) return this.renderFailure('VIEWSNOTSETUP', true);
    if (this.stage === 'failed') return this.renderFailure('VIEWNOTAVAILABLE');
    // The same address would not load again in the same frame.
    const frame = keyed(
      config,
      html`
        <iframe
          class=${this.stage}
          src=${this.page ? nothing : config.url}
          srcdoc=${this.page ?? nothing}
          title=${translateKey(definition?.title || 'TABLEAU')}
          sandbox="allow-scripts allow-forms allow-popups allow-downloads ${this.isOfOthers ? 'allow-same-origin' : ''}"
          @load=${() => !this.page && this.end('shown')}
        ></iframe>
      `,
    );
    return html`
      ${frame}
      ${
        this.stage === 'loading'
          ? html`
              <zux-loader size="large" class="absolute"></zux-loader>
            `
          : nothing
      }
    `;
  }

  /** A page of another host keeps its own storage and login. This client's host would give it the session of the user. */
  private get isOfOthers(): boolean {
    const { url = '' } = this.config ?? {};
    return !this.page && URL.canParse(url, location.href) && new URL(url, location.href).origin !== location.origin;
  }

  private renderFailure(text: string, isFinal = false) {
    return html`
      <zux-failure text=${text} ?isFinal=${isFinal} @retry=${() => this.emit('kpiRefresh')}></zux-failure>
    `;
  }
}
