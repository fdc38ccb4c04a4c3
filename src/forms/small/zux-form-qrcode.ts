/** An answer as a QR code, which others can scan. */
import { html } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import { ZuxField } from '@design-system/foundation/fields/zux-field';
import { renderQrCode } from '@helpers/qr-code';
import { sayOnce } from '@helpers/say-once';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { css } from '@design-system/foundation/theme/css';

/**
 * Lit renders an empty canvas, and the picture is painted on it afterwards, since `draw` has to
 * find the canvas in the rendered content.
 */
@customElement('zux-form-qrcode')
export class ZuxFormQrcode extends ZuxField<string> {
  static override styles = [
    baseStyles,
    css`
      :host {
        display: block;
      }
      .container {
        display: inline-block;
        border-radius: var(--border-radius-08);
      }
      .container.readonly {
        padding: var(--spacing-24);
        background: white;
      }
      :host([size='medium']) .container.readonly {
        padding: var(--spacing-08);
      }
      canvas {
        display: block;
        width: 12.5rem;
        height: 12.5rem;
      }
      canvas[hidden] {
        display: none;
      }
      :host([size='medium']) canvas {
        width: 6.25rem;
        height: 6.25rem;
      }
    `,
  ];

  /**
   * Reflected to the attribute because the styles select on it: 'medium' halves the canvas from
   * 12.5rem to 6.25rem and reduces the readonly padding. The same word also goes to
   * `renderQrCode`.
   */
  @property({ reflect: true }) size = 'large';
  /** The address of the picture in the middle. */
  @property() logo?: string;
  @property({ type: Boolean }) whiteLabel = false;

  protected override renderEditable() {
    return this.renderCode('container');
  }

  protected override renderReadonly() {
    return this.renderCode('container readonly');
  }

  private renderCode(cssClass: string) {
    // Without a value the canvas stays in place but hidden. The `canvas[hidden]` style is needed
    // for this, because `display: block` would otherwise override the browser's own rule for
    // hidden elements.
    return html`
      <div class=${cssClass}><canvas role="img" aria-label=${this.value ?? ''} ?hidden=${!this.value}></canvas></div>
    `;
  }

  /** Draws the code after every update, because each property of this element changes it. */
  protected override updated(): void {
    if (this.value) void this.draw();
  }

  private async draw(): Promise<void> {
    const { value, logo, whiteLabel, size } = this;
    const canvas = this.renderRoot.querySelector('canvas');
    try {
      // The last argument is true when `whiteLabel` is set or there is no logo; a logo with
      // `whiteLabel` false gives false.
      await renderQrCode(value ?? '', canvas, size, logo, whiteLabel || !logo);
    } catch (error) {
      // `updated` does not wait for the drawing, so without this catch a failure would become an
      // unhandled rejection.
      sayOnce(`The QR code has no logo: ${String(error)}`);
    }
  }
}
