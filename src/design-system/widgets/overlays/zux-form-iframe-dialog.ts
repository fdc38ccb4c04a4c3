/** A web page inside a dialog. The dialog closes by itself when that page leads back to the app's own site. */
import { html } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import { safeAddress } from '@helpers/open-link';
import { dismissTopModal } from '../../foundation/overlays/presenters';
import { baseStyles } from '../../foundation/theme/base-styles';
import { css } from '../../foundation/theme/css';
import { ZuxElement } from '../../foundation/zux-element';
import './zux-modal';

@customElement('zux-form-iframe-dialog')
export class ZuxFormIframeDialog extends ZuxElement {
  static override styles = [
    baseStyles,
    css`
      :host {
        display: block;
        height: 100%;
      }
      iframe {
        display: block;
        width: 100%;
        height: 100%;
        border: 0;
      }
    `,
  ];
  static override follows = [];

  @property() source = '';
  @property() heading = '';

  protected override render() {
    return html`
      <zux-modal heading=${this.heading} @closed=${this.onClose}>
        <iframe src=${safeAddress(this.source) ?? ''} title=${this.heading} allowfullscreen @load=${this.onLoad}></iframe>
      </zux-modal>
    `;
  }

  private readonly onClose = (): void => void dismissTopModal(undefined, this);

  private readonly onLoad = ({ target }: Event): void => {
    try {
      if ((target as HTMLIFrameElement).contentWindow?.location.hostname === location.hostname) this.onClose();
    } catch {
      // Browsers don't let the client read the address of other sites: the dialog stays open.
    }
  };
}
