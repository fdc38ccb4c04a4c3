/** A barcode drawn from its text. */
import { PropertyValues, html } from 'lit';
import { customElement, property, query } from 'lit/decorators.js';
import { baseStyles } from '../../foundation/theme/base-styles';
import { css } from '../../foundation/theme/css';
import { ZuxElement } from '../../foundation/zux-element';

@customElement('zux-barcode')
export class ZuxBarcode extends ZuxElement {
  static override styles = [
    baseStyles,
    css`
      :host {
        display: block;
        position: relative;
        overflow: hidden;
      }
      svg {
        position: absolute;
        width: 100%;
        height: 100%;
      }
    `,
  ];
  static override follows = [];

  @property() value?: string;
  /** The height of the bars, in pixels. */
  @property({ type: Number }) height?: number;

  @query('svg') private drawing!: SVGElement;

  protected override updated(changed: PropertyValues): void {
    if (changed.has('value')) void this.draw(this.value ?? '');
  }

  protected override render() {
    return html`
      <svg role="img" aria-label=${this.value ?? ''}></svg>
    `;
  }

  private async draw(value: string): Promise<void> {
    this.drawing.replaceChildren();
    if (!value) return;
    const { default: drawBarcode } = await import('jsbarcode');
    // A text that can't be written as a barcode draws nothing, instead of throwing an error.
    if (value === this.value) drawBarcode(this.drawing, value, { height: this.height || 60, valid: () => undefined });
  }
}
