/** Every button of every screen. */
import { type TemplateResult, html, nothing } from 'lit';
import { customElement, property, query } from 'lit/decorators.js';
import type { UiTopic } from '@helpers/ui-state';
import { baseStyles } from '../theme/base-styles';
import { colorValue } from '../theme/color-value';
import { ZuxElement } from '../zux-element';
import { buttonStyles } from './zux-button.styles';
import './zux-ripple-effect';
import type { ZuxRippleEffect } from './zux-ripple-effect';

/** Buttons in these colours look like the page, so they get an outline. */
const SURFACES = ['light', 'light-to-dark', 'light-to-anthracite', 'light-to-light-10', 'surface'];

/**
 * The wrapper owns what the native button inside can't do from a shadow root: it starts the
 * ripple, submits or resets the surrounding form, and silences clicks while disabled. Subclasses
 * change the name and the content through `label` and `renderContent()` and keep the frame.
 */
@customElement('zux-button')
export class ZuxButton extends ZuxElement {
  static override styles = [baseStyles, buttonStyles];
  /**
   * Focusing this element puts the focus on the native button inside. The spread keeps the other
   * options of the base class.
   */
  static override shadowRootOptions = { ...ZuxElement.shadowRootOptions, delegatesFocus: true };
  static override follows: readonly UiTopic[] = [];

  @property({ reflect: true }) color = 'light';
  @property() type: 'button' | 'submit' | 'reset' = 'button';
  @property({ reflect: true }) size = 'medium';
  @property({ reflect: true }) shape = 'rectangular';
  @property({ reflect: true }) fill = 'solid';
  @property({ attribute: 'ripple-type' }) rippleType = 'bounded';
  @property({ type: Boolean, reflect: true }) animated = false;
  @property({ type: Boolean, reflect: true }) disabled = false;
  @property({ attribute: 'custom-color' }) customColor?: string;

  // Labels for screen readers are handed on to the native button within.
  @property({ attribute: 'aria-label' }) override ariaLabel: string | null = null;
  /**
   * Null means not given: render() then leaves the attribute off the native button instead of
   * writing an empty one.
   */
  @property({ attribute: 'aria-expanded' }) override ariaExpanded: string | null = null;
  @property({ attribute: 'aria-haspopup' }) override ariaHasPopup: string | null = null;
  @property({ attribute: 'aria-pressed' }) override ariaPressed: string | null = null;

  /**
   * Finds nothing while `animated` is false, since render() then leaves the ripple out; hence the
   * `?.` at each use.
   */
  @query('zux-ripple-effect') private ripple?: ZuxRippleEffect;

  constructor() {
    super();
    // Listens in the capture phase, so that it runs before onClick and before listeners on slotted
    // content.
    this.addEventListener('click', (event) => this.refuseWhenDisabled(event), true);
    // Listens in the bubbling phase, so that slotted content can cancel the click first and
    // onClick sees it in `defaultPrevented`.
    this.addEventListener('click', (event) => this.onClick(event));
  }

  protected override hostClasses() {
    // A usable custom colour wins over the outline: `light` with customColor `#f00` gives `custom`
    // only, and once the button is disabled it gives `surface` only.
    return { surface: !this.ownColor && SURFACES.includes(this.color), custom: this.ownColor };
  }

  protected override render() {
    return html`
      <button
        type=${this.type}
        ?disabled=${this.disabled}
        style=${this.colorStyle()}
        aria-label=${this.label ?? nothing}
        aria-expanded=${this.ariaExpanded ?? nothing}
        aria-haspopup=${this.ariaHasPopup ?? nothing}
        aria-pressed=${this.ariaPressed ?? nothing}
      >
        <span id="hover">
          <slot name="start"></slot>
          <span id="main-content">${this.renderContent()}</span>
          <slot name="end"></slot>
        </span>
        ${
          this.animated
            ? html`
                <zux-ripple-effect></zux-ripple-effect>
              `
            : nothing
        }
      </button>
    `;
  }

  /**
   * render() reads the name from here and not from `ariaLabel`, so that ZuxIconButton can fall
   * back to its translated text.
   */
  protected get label(): string | null {
    return this.ariaLabel;
  }

  protected renderContent(): TemplateResult {
    return html`
      <slot></slot>
    `;
  }

  /** `customColor` counts only while the button can be used. */
  private get ownColor(): string | undefined {
    // CSS.supports turns away text that is no colour, so it never reaches the style attribute and
    // `color` applies instead.
    return this.customColor && !this.disabled && CSS.supports('color', this.customColor) ? this.customColor : undefined;
  }

  private colorStyle(): string | typeof nothing {
    const color = this.ownColor ?? colorValue(this.color);
    // Without a colour the whole style attribute is dropped, so no empty `--color` is set.
    return color ? `--color:${color}` : nothing;
  }

  private refuseWhenDisabled(event: Event): void {
    if (!this.disabled) return;
    event.preventDefault();
    // Stops onClick as well, which is registered on the same element; stopPropagation() alone
    // would not be enough for that.
    event.stopImmediatePropagation();
  }

  private onClick(event: MouseEvent): void {
    // `detail` counts the clicks and is 0 when the click came from the keyboard or from click().
    // Such a click has no useful position, so the circle starts in the middle.
    if (this.rippleType === 'bounded' && event.detail) this.ripple?.addRipple(event.pageX, event.pageY);
    else this.ripple?.addRipple();
    // The native button stands in a shadow root, where the browser does not connect it with the form around this element.
    if (event.defaultPrevented || this.type === 'button') return;
    const form = this.closest('form');
    // requestSubmit() checks the fields and fires the submit event, which submit() would skip.
    // Without a form around it, nothing happens.
    if (this.type === 'submit') form?.requestSubmit();
    else form?.reset();
  }
}
