/** One page of `zux-ion-slides`. */
import { html } from 'lit';
import { customElement } from 'lit/decorators.js';
import { baseStyles } from '../../foundation/theme/base-styles';
import { css } from '../../foundation/theme/css';
import { ZuxElement } from '../../foundation/zux-element';

/**
 * Holds its content in a slot and centres it; the size and visibility depend on classes that the
 * host carries. `flex: none` keeps a page at its own width, as it would otherwise shrink with its
 * neighbours until the whole row fits.
 */
@customElement('zux-ion-slide')
export class ZuxIonSlide extends ZuxElement {
  /**
   * Of equally specific rules the later one wins: a slide with both `empty` and `auto-slides-view`
   * is as wide as its content, not 0. The last rule hides with `visibility`, so that an inactive
   * slide keeps its place in the row.
   */
  static override styles = [
    baseStyles,
    css`
      :host {
        position: relative;
        flex: none;
        display: flex;
        align-items: center;
        justify-content: center;
        width: 100%;
        height: 100%;
        text-align: center;
      }
      ::slotted(img) {
        width: auto;
        max-width: 100%;
        height: auto;
        max-height: 100%;
      }
      ::slotted(zux-form-capture) {
        width: 100%;
        height: 100%;
      }
      :host(.large-slide) {
        min-width: 19.38rem;
      }
      :host(.large-slide.card-recommendation) {
        max-width: 18rem;
      }
      :host(.profile-slide) {
        width: 15rem;
      }
      :host(.empty) {
        width: 0;
      }
      :host([class*='auto-slides-view']) {
        width: auto;
      }
      :host(:is(.card-list-color, .auto-height)) {
        height: auto;
      }
      :host(.web.navigation-padding) {
        padding-inline: 2.75rem;
      }
      :host(.web.outside-navigation-arrows:not(.swiper-slide-active)) {
        visibility: hidden;
        pointer-events: none;
      }
    `,
  ];
  static override follows = [];

  protected override hostClasses() {
    // By default Swiper finds its pages by the class `swiper-slide`.
    return { 'slide-zoom': true, 'swiper-slide': true };
  }

  protected override render() {
    return html`
      <slot></slot>
    `;
  }
}
