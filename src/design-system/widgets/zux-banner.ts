/**
 * A message across the width of a page: what is wrong or new, and what can be done about it. Its colour is set by a class,
 * such as "danger".
 */
import { html, nothing } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import '../foundation/components/zux-button';
import '../foundation/components/zux-icon-button';
import '../foundation/components/zux-icon';
import { translateKey } from '@helpers/texts';
import { baseStyles } from '../foundation/theme/base-styles';
import { ZuxElement } from '../foundation/zux-element';
import { bannerStyles } from './zux-banner.styles';

@customElement('zux-banner')
export class ZuxBanner extends ZuxElement {
  static override styles = [baseStyles, bannerStyles];

  /** `heading` and the properties like it are texts or text keys. */
  @property() heading?: string;
  @property() text?: string;
  /** The name of the app that the message is about. */
  @property() currentApp?: string;
  @property() bannerLogo?: string;
  @property() icon?: string;
  @property({ type: Boolean }) closeable = false;
  @property() footerBtnText?: string;
  @property() footerBtnColor = 'app-color';
  /** Filled only where this button is the next step of the whole page. */
  @property() footerBtnFill = 'outline';
  /** The name of the animation with which the banner appears. */
  @property() animation?: string;

  /** Resolves when the banner is drawn with its latest texts, so that it can be measured. */
  async componentOnReady(): Promise<this> {
    await this.updateComplete;
    return this;
  }

  protected override componentDidLoad(): void {
    if (this.animation) void this.play(this.animation);
  }

  /** Loads the animation only when it is needed, as banners belong to the first screen. Without a network, the banner just appears. */
  private async play(animation: string): Promise<void> {
    const presets = await import('@helpers/animation-presets').catch(() => undefined);
    presets?.playNamedAnimation(animation, this, { open: true });
  }

  protected override render() {
    const isDanger = this.classList.contains('danger');
    return html`
      <div class="container" role=${isDanger ? 'alert' : 'status'}>
        ${this.renderPicture()}
        <div class="texts">
          ${this.line('app', this.currentApp)} ${this.line('heading', this.heading)} ${this.line('text', this.text)}
        </div>
        ${this.footerBtnText ? this.renderAction(this.footerBtnText) : nothing} ${this.closeable ? this.renderClose() : nothing}
      </div>
    `;
  }

  private line(name: string, text: string | undefined) {
    return text
      ? html`
          <div class=${name}>${translateKey(text)}</div>
        `
      : nothing;
  }

  private renderPicture() {
    if (this.bannerLogo) {
      return html`
        <img src=${this.bannerLogo} alt="" />
      `;
    }
    return this.icon
      ? html`
          <zux-icon name=${this.icon} size="medium"></zux-icon>
        `
      : nothing;
  }

  private renderAction(text: string) {
    return html`
      <zux-button
        class="action"
        color=${this.footerBtnColor}
        fill=${this.footerBtnFill}
        @click=${() => this.emit('bannerButtonClicked')}
      >
        ${translateKey(text)}
      </zux-button>
    `;
  }

  private renderClose() {
    return html`
      <zux-icon-button
        icon="close"
        icon-size="small"
        class="close"
        text="CLOSE"
        @click=${() => this.emit('alertClosed')}
      ></zux-icon-button>
    `;
  }
}
