/** A coloured chip for a state, a role, a category or a filter. */
import { html, nothing } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import '../foundation/components/zux-icon';
import { isDarkTheme } from '@helpers/colors';
import { translateKey } from '@helpers/texts';
import { baseStyles } from '../foundation/theme/base-styles';
import { colorValue, legible } from '../foundation/theme/color-value';
import { ZuxElement } from '../foundation/zux-element';
import { tagStyles } from './zux-tag.styles';

/**
 * Icon size for a tag size; sizes that are not listed, such as small and medium, get a small icon.
 */
const ICON_SIZES: Record<string, string> = { large: 'medium', 'extra-large': 'large' };

/**
 * Stands where a closable tag has its cross, so a closable tag does not show elements in the end
 * slot.
 */
const END_SLOT = html`
  <slot name="end"></slot>
`;

@customElement('zux-tag')
export class ZuxTag extends ZuxElement {
  static override styles = [baseStyles, tagStyles];
  /**
   * The cross's label depends on the texts and the class dark-theme on the theme, and neither is a
   * property of the tag.
   */
  static override follows = ['texts', 'theme'] as const;

  /**
   * Reflected because the styles match on [color], also when the colour is set as a property.
   */
  @property({ reflect: true }) color?: string;
  /** A colour as "#rrggbb". */
  @property() customColor?: string;
  /** A tag with an icon shows nothing but the icon: neither slots nor a cross. */
  @property() icon?: string;
  /**
   * Colours the cross of a closable tag as well, despite its name.
   */
  @property() iconOnlyColor?: string;
  /**
   * Counts only together with noBackground; otherwise the icon's size follows from the tag's size.
   */
  @property() iconOnlySize?: string;
  @property({ reflect: true }) size = 'small';
  @property({ type: Boolean }) closable = false;
  /**
   * If false, the tag gets the class always-light and never dark-theme, whatever the theme is.
   */
  @property({ type: Boolean }) darkTheme = true;
  @property({ type: Boolean, attribute: 'no-background', reflect: true }) noBackground = false;

  protected override hostClasses() {
    return { 'dark-theme': this.darkTheme && isDarkTheme(), 'always-light': !this.darkTheme };
  }

  protected override render() {
    const { icon } = this;
    if (icon) {
      return html`
        <span class="outer-container" style=${this.colorStyle()}>
          <span id="main-content">${this.renderIcon(icon)}</span>
        </span>
      `;
    }
    return html`
      <span class="outer-container" style=${this.colorStyle()}>
        <slot name="start"></slot>
        <span id="main-content"><slot></slot></span>
        ${this.closable ? this.renderCross() : END_SLOT}
      </span>
    `;
  }

  /**
   * A large tag gets a medium icon, unless noBackground and iconOnlySize are both set. Without a
   * background, a colour such as "danger-to-danger-20" is shortened to "danger"; names without
   * this pattern, such as "stable", stay as they are.
   */
  private renderIcon(name: string) {
    const size = this.iconOnlySize && this.noBackground ? this.iconOnlySize : (ICON_SIZES[this.size] ?? 'small');
    // Without a background, the icon gets the full colour, as the pale version could not be seen in the dark theme.
    const color = this.noBackground ? this.iconOnlyColor?.replace(/^(\w+)-to-\1-20$/, '$1') : this.iconOnlyColor;
    return html`
      <zux-icon
        class=${this.iconOnlyColor || this.customColor ? 'custom' : ''}
        name=${name}
        size=${size}
        .color=${color}
      ></zux-icon>
    `;
  }

  private renderCross() {
    return html`
      <button aria-label=${translateKey('CLOSE')} @click=${this.close}>
        <zux-icon
          class="close-icon ${this.iconOnlyColor ? 'custom' : ''}"
          name="cross"
          size="small"
          .color=${this.iconOnlyColor}
        ></zux-icon>
      </button>
    `;
  }

  /**
   * A custom colour wins over color, but only with exactly six hex digits, as two more are
   * appended for the opacity: "#FF0000" gives the background #FF000033, where 33 is 51 of 255, or
   * 20 %. A short form such as "#f00" is ignored and color decides. If no colour is found, the
   * style attribute is left out and the neutral grey applies.
   */
  private colorStyle(): string | typeof nothing {
    if (this.customColor && /^#[0-9a-f]{6}$/i.test(this.customColor)) {
      const { customColor } = this;
      return `background-color:${customColor}33;fill:${customColor};color:${legible(customColor).cssText}`;
    }
    // A tint of the lightest greys could not be seen.
    if (/^stable-(ultra)?light/.test(this.color ?? '')) return 'background:var(--sunken);color:var(--ink-soft)';
    const color = colorValue(this.color);
    return color ? `--color:${color}` : nothing;
  }

  /**
   * Only reports the wish to close; the tag stays until its owner removes it. The click ends here,
   * so that it does not also trigger a click handler on the tag or around it.
   */
  private close(event: Event): void {
    event.stopPropagation();
    this.emit('closed', true);
  }
}
