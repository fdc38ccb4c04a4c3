/**
 * A view of an outside service within a card. What runs in it has no access to the client.
 *
 * @fires openInFullscreen
 */
import { html, nothing } from 'lit';
import { customElement, property, state } from 'lit/decorators.js';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-loader';
import { isIOSDevice, isMobileHost } from '@design-system/foundation/helpers/device';
import { translateKey } from '@design-system/foundation/helpers/texts';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { css } from '@design-system/foundation/theme/css';
import { ZuxElement } from '@design-system/foundation/zux-element';
import type { ChartDefinition } from '../kpi-type';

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
        background: var(--light);
      }
    `,
  ];

  @property({ attribute: false }) config?: { url?: string } | null;
  @property({ attribute: false }) definition?: ChartDefinition;
  @property({ type: Boolean }) isFullScreen = false;
  @state() private isLoading = true;

  protected override willUpdate(changed: Map<PropertyKey, unknown>): void {
    super.willUpdate(changed);
    if (changed.has('config')) this.isLoading = true;
  }

  protected override render() {
    const { config, definition } = this;
    if (!config?.url) return nothing;
    // There such a view takes the whole page or none of it.
    if (definition?.kpiFormValues?.provider === 'Tableau' && isIOSDevice() && isMobileHost(this)) {
      return html`
        <zux-button size="large" color="app-color" @click=${() => this.emit('openInFullscreen', true)}>
          ${translateKey('APPCREATORACTIONOPENMODAL')}
        </zux-button>
      `;
    }
    return html`
      <iframe
        src=${config.url}
        title=${translateKey(definition?.title ?? '')}
        sandbox="allow-scripts allow-forms allow-popups"
        @load=${() => (this.isLoading = false)}
      ></iframe>
      ${
        this.isLoading
          ? html`
              <zux-loader size="large" class="absolute"></zux-loader>
            `
          : nothing
      }
    `;
  }
}
