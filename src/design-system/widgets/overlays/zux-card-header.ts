/** Title and picture above a list of cards or actions. */
import { html, nothing } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import { themeSvgColors } from '@helpers/svg-injector';
import { translateKey } from '@helpers/texts';
import type { ActionSheetOptions } from '../../foundation/overlays/overlay-options';
import { baseStyles } from '../../foundation/theme/base-styles';
import { css } from '../../foundation/theme/css';
import { ZuxElement } from '../../foundation/zux-element';
import '../zux-img';

/**
 * Passes the loaded SVG text through `themeSvgColors` and ignores the element. One shared object
 * gives the picture the same value at each render, so Lit sees no change.
 */
const PICTURE = { afterLoad: (_: SVGElement, text: string) => themeSvgColors(text) };

@customElement('zux-card-header')
export class ZuxCardHeader extends ZuxElement {
  /**
   * The host is hidden until it has the class "hydrated", and also while it is "empty", since its
   * padding would otherwise leave a gap.
   */
  static override styles = [
    baseStyles,
    css`
      :host {
        display: grid;
        justify-items: center;
        gap: var(--spacing-08);
        padding: var(--spacing-16) var(--spacing-24);
        text-align: center;
        font-size: var(--font-size-16);
        font-weight: var(--font-weight-700);
      }
      :host(:not(.hydrated)),
      :host(.empty) {
        display: none;
      }
      zux-img {
        width: 12rem;
      }
      zux-img.card-header {
        width: 100%;
      }
    `,
  ];

  /** `title` is the key of a text. */
  @property({ attribute: false }) entry?: ActionSheetOptions['cardHeader'];
  /**
   * Lets the picture fill the whole width instead of 12rem.
   */
  @property({ type: Boolean }) isCourse = false;

  /**
   * Puts the class of the entry on the host, next to "empty", which hides the header when there is
   * no entry.
   */
  protected override hostClasses() {
    return { empty: !this.entry, [this.entry?.cssClass ?? '']: true };
  }

  protected override render() {
    // Needed before the next line, which would throw on an undefined entry. Title and picture are
    // each optional.
    if (!this.entry) return nothing;
    const { title, img } = this.entry;
    return html`
      ${title ? translateKey(title) : nothing}
      ${
        img
          ? html`
              <zux-img class=${this.isCourse ? 'card-header' : ''} src=${img} .svgOptions=${PICTURE}></zux-img>
            `
          : nothing
      }
    `;
  }
}
