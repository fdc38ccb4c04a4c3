/** A number or a dot that marks something new. */
import { html, nothing } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import { translateKey } from '@helpers/texts';
import { baseStyles } from '../foundation/theme/base-styles';
import { colorValue, underWords, wordsOn } from '../foundation/theme/color-value';
import { css } from '../foundation/theme/css';
import { ZuxElement } from '../foundation/zux-element';

/**
 * The colour travels through CSS variables: `render` writes `--color` on the container, the styles
 * derive `--ground` from it, and the colour of the words follows from `--ground`. The size takes
 * the same way from the host through `--size`.
 */
@customElement('zux-badge')
export class ZuxBadge extends ZuxElement {
  /**
   * Extra-small has no rule of its own, as its values are the defaults on the host. `min-width`
   * equals the height, so "5" sits in a circle and longer text stretches it. A dot is 0.4375rem
   * smaller than its size: 1.125rem gives 0.6875rem. The rule for `inactive` must stay last,
   * because it is as specific as the one for dots and wins only by order.
   */
  static override styles = [
    baseStyles,
    css`
      :host {
        --size: 1.125rem;
        display: inline-flex;
        flex: none;
        font-size: 0.6875rem;
        vertical-align: middle;
      }
      :host([size='small']) {
        --size: 1.25rem;
        font-size: var(--font-size-12);
      }
      :host([size='medium']) {
        --size: var(--spacing-24);
        font-size: var(--font-size-14);
      }
      :host(:is([size='large'], [size='extra-large'])) {
        --size: var(--spacing-32);
        font-size: var(--font-size-16);
      }
      .outer-container {
        display: flex;
        align-items: center;
        justify-content: center;
        min-width: var(--size);
        height: var(--size);
        padding: 0 0.25rem;
        border-radius: calc(var(--size) / 2);
        --ground: ${underWords('var(--color)')};
        background: var(--ground);
        color: ${wordsOn('var(--ground)')};
        font-weight: var(--font-weight-700);
        font-variant-numeric: tabular-nums;
        line-height: 1;
        white-space: nowrap;
        /* "9+" in every language. */
        direction: ltr;
      }
      :host([shape='oval']) .outer-container {
        padding: 0 0.375rem;
      }
      /* A thin line sets the dot apart from the icon below it. */
      :host([shape='dot']) .outer-container {
        min-width: calc(var(--size) - 0.4375rem);
        width: calc(var(--size) - 0.4375rem);
        height: calc(var(--size) - 0.4375rem);
        padding: 0;
        background: var(--color);
        border: 1.5px solid var(--badge-line, var(--surface));
      }
      :host([inactive]) .outer-container {
        background: var(--stable);
      }
    `,
  ];

  /**
   * The label of a dot is translated in `render`, so the badge depends on the texts.
   */
  static override follows = ['texts' as const];

  @property() text?: string;
  /**
   * Reflected because the styles select on the attribute, as they do for `shape` and `inactive`.
   */
  @property({ reflect: true }) size = 'extra-small';
  @property({ reflect: true }) shape = 'circle';
  @property() color = 'danger';
  @property({ type: Boolean, reflect: true }) inactive = false;

  /**
   * "12" is short, "99+" is long, and a missing text counts as empty. `String` also copes with a
   * number that was set as a property.
   */
  private get isLong(): boolean {
    return String(this.text ?? '').length >= 3;
  }

  /**
   * Replaces only the default circle, so a dot stays a dot even with a long text.
   */
  protected override componentWillLoad(): void {
    if (this.isLong && this.shape === 'circle') this.shape = 'oval';
  }

  protected override hostClasses() {
    return { 'long-text': this.isLong };
  }

  protected override render() {
    // Dots in other colours say who is there.
    const marksNews = this.shape === 'dot' && this.color === 'danger';
    // A dot leaves out its text, so one that marks news gets a role and a label instead. `nothing`
    // removes both attributes from other badges, whose text speaks for itself. A colour without a
    // value falls back to `currentColor`.
    return html`
      <span
        class="outer-container"
        style="--color:${colorValue(this.color) ?? 'currentColor'}"
        role=${marksNews ? 'img' : nothing}
        aria-label=${marksNews ? translateKey('ZUVEXANEW') : nothing}
      >
        ${
          this.shape === 'dot'
            ? nothing
            : html`
                <span class="inner-container">${this.text}</span>
              `
        }
      </span>
    `;
  }
}
