/** The heading of a section inside a list. */
import { html } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import { baseStyles } from '../../foundation/theme/base-styles';
import { colorValue, readableOn } from '../../foundation/theme/color-value';
import { css } from '../../foundation/theme/css';
import { ZuxElement } from '../../foundation/zux-element';

/**
 * Passes its colour on through two custom properties on the host, which the styles read with
 * fallbacks for a divider without a colour.
 */
@customElement('zux-ion-item-divider')
export class ZuxIonItemDivider extends ZuxElement {
  /**
   * The sticky rule matches the attribute, so the property has to be reflected for it to apply. It
   * replaces the transparent background by the page's, as rows would otherwise show through the
   * heading while they scroll under it.
   */
  static override styles = [
    baseStyles,
    css`
      :host {
        display: flex;
        align-items: center;
        gap: var(--spacing-08);
        min-height: 30px;
        padding: var(--padding-top, 0) var(--padding-end, 0) var(--padding-bottom, 0) var(--padding-start, 0.5rem);
        color: var(--ion-color-contrast, var(--ink));
        background: var(--ion-color-base, transparent);
        font-size: var(--font-size-18);
        font-weight: var(--font-weight-700);
        z-index: 100;
      }
      :host(.rtl) {
        padding-inline: var(--padding-start, 0.5rem) var(--padding-end, 0);
      }
      :host(.web) {
        font-size: var(--font-size-16);
      }
      :host([sticky]) {
        position: sticky;
        top: var(--sticky-top, 0);
        background: var(--ion-color-base, var(--page));
      }
      .item-divider-inner {
        flex: 1;
        min-width: 0;
      }
      .item-divider-wrapper {
        overflow: hidden;
        text-overflow: ellipsis;
        white-space: nowrap;
      }
    `,
  ];
  static override follows = [];

  /** The name of a colour. */
  @property() color?: string;
  /** The heading stays visible as long as its section is. */
  @property({ type: Boolean, reflect: true }) sticky = false;

  /**
   * Slotted buttons remain children of the host, so they are found here and not in the shadow
   * root. Those with a size of their own keep it.
   */
  protected override componentDidLoad(): void {
    for (const button of this.querySelectorAll('zux-button:not([size])')) button.setAttribute('size', 'small');
  }

  /**
   * Setting a custom property to null removes it, so when the colour is taken away, the text
   * returns to --ink and the background to transparent, or to --page if sticky.
   */
  protected override render() {
    const color = colorValue(this.color);
    this.style.setProperty('--ion-color-base', color ?? null);
    this.style.setProperty('--ion-color-contrast', color ? readableOn(color).cssText : null);
    return html`
      <slot name="start"></slot>
      <div class="item-divider-inner">
        <div class="item-divider-wrapper"><slot></slot></div>
      </div>
      <slot name="end"></slot>
    `;
  }
}
