/** Shows its content over a blurred, faded copy of a picture. */
import { html } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import { GradientFadeLayer, ImageUrlBuilder } from '@helpers/media-url';
import { baseStyles } from '../../foundation/theme/base-styles';
import { css } from '../../foundation/theme/css';
import { ZuxElement } from '../../foundation/zux-element';

/**
 * The address is built from the properties by `imgSrc` and drawn as the background of the inner
 * div, with the slotted content in front. The picture itself gives the element no height.
 */
@customElement('zux-background-blur')
export class ZuxBackgroundBlur extends ZuxElement {
  static override styles = [
    baseStyles,
    css`
      :host {
        display: block;
      }
      div {
        height: 100%;
        background: center top / cover no-repeat;
      }
    `,
  ];
  static override follows = [];

  @property() imageUrl?: string;
  /**
   * Width and height go into the address of the picture and don't size the element. They are read
   * from the window once, when the element is created.
   */
  @property({ type: Number }) width = window.innerWidth;
  @property({ type: Number }) height = window.innerHeight;
  /**
   * A fraction: 0.8 reaches the address builder as 80.
   */
  @property({ type: Number }) opacity = 0.8;
  @property({ type: Number, attribute: 'blur' }) blurStrength = 1000;
  @property() cropMode = 'fill';
  @property() imageFlag = 'lossy';
  @property({ attribute: false }) gradientLayer = new GradientFadeLayer('y', -0.4);

  protected override render() {
    // CSS.escape keeps a quote or backslash in the address from ending the string. Without an
    // address only the content is shown.
    const address = this.imgSrc;
    return html`
      <div style=${address ? `background-image:url("${CSS.escape(address)}")` : ''}><slot></slot></div>
    `;
  }

  private get imgSrc(): string | undefined {
    if (!this.imageUrl) return undefined;
    return new ImageUrlBuilder(this.imageUrl)
      .width(this.width)
      .height(this.height)
      .crop(this.cropMode)
      .blur(this.blurStrength)
      .flag(this.imageFlag)
      .opacity(this.opacity * 100)
      .addLayer(this.gradientLayer)
      .getUrl();
  }
}
