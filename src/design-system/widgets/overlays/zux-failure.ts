/**
 * Stands in place of content that could not be loaded: a picture, the reason, and a button to try again. When the network
 * comes back, the element tries again by itself. Further buttons stand in the slot.
 *
 * @fires retry with whether somebody has pressed the button
 */
import { type PropertyValues, html, nothing } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import '../../foundation/components/zux-button';
import { isAppOffline } from '@helpers/host-bridge';
import { translateKey } from '@helpers/texts';
import { baseStyles } from '../../foundation/theme/base-styles';
import { css } from '../../foundation/theme/css';
import { type Raising, ZuxElement } from '../../foundation/zux-element';
import './zux-empty-state';

@customElement('zux-failure')
export class ZuxFailure extends ZuxElement {
  static override styles = [
    baseStyles,
    css`
      :host {
        display: grid;
        align-content: center;
        justify-items: center;
        gap: var(--spacing-16);
        padding: var(--spacing-32) var(--spacing-16);
        color: var(--ink-soft);
        text-align: center;
      }
      /* Within a card. */
      :host([size='small']) {
        gap: var(--spacing-08);
        padding: 0;
      }
      :host([size='small']) zux-empty-state {
        height: 6rem;
      }
      p {
        max-width: 24rem;
        margin: 0;
        text-wrap: balance;
      }
    `,
  ];

  @property() text = 'ERROR';
  @property() picture = 'error';
  @property({ reflect: true }) size?: 'small';
  /** Trying again would not help, so there is no button for it. */
  @property({ type: Boolean }) isFinal = false;
  private needsNetwork = false;

  protected override updated(changed: PropertyValues): void {
    super.updated(changed);
    const neededNetwork = this.needsNetwork;
    this.needsNetwork = !this.isFinal && isAppOffline();
    if (neededNetwork && !isAppOffline()) this.emit('retry', false);
  }

  protected override render() {
    const needsNetwork = !this.isFinal && isAppOffline();
    return html`
      <zux-empty-state type=${needsNetwork ? 'offline' : this.picture}></zux-empty-state>
      <p role="alert">${translateKey(needsNetwork ? 'LISTNEEDSNETWORK' : this.text)}</p>
      ${
        this.isFinal
          ? nothing
          : html`
              <zux-button color="light" @click=${() => this.emit('retry', true)}>${translateKey('TRYAGAIN')}</zux-button>
            `
      }
      <slot></slot>
    `;
  }
}

declare global {
  interface HTMLElementTagNameMap {
    'zux-failure': Raising<ZuxFailure, { retry?: boolean }>;
  }
}
