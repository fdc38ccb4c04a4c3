/** A list of what has brought points, with their sum. */
import { html, nothing } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import '../foundation/components/zux-icon';
import { translateStoredText } from '@helpers/text';
import { translateKey } from '@helpers/texts';
import { baseStyles } from '../foundation/theme/base-styles';
import { css } from '../foundation/theme/css';
import { ZuxElement } from '../foundation/zux-element';
import '../widgets/zux-tag';
import '../widgets/zux-tooltip';

export interface PointsRecapItem {
  name: string;
  /** The text of a tooltip on the name. */
  description?: string;
  /**
   * A text key for a small line under the name. It goes through translateKey, whereas the name and
   * the description are treated as stored texts.
   */
  subItem?: string;
  /** Can be negative. */
  points?: number;
}

/**
 * Picks the color name from the sign: 5 gives success, -5 gives danger, and 0 stays neutral. The
 * name is also built into the color of the tag, so a new value here needs a matching tag color.
 */
const colorOf = (points: number): string => (points > 0 ? 'success' : points < 0 ? 'danger' : 'text-color');

@customElement('zux-points-recap')
export class ZuxPointsRecapComponent extends ZuxElement {
  static override styles = [
    baseStyles,
    css`
      :host {
        display: block;
        padding: var(--spacing-08) var(--spacing-16);
        border-radius: var(--border-radius-08);
        background: var(--surface);
        box-shadow: var(--card-shadow);
      }
      :host([has-background]) {
        background: var(--page);
        box-shadow: none;
      }
      .row {
        display: flex;
        align-items: center;
        gap: var(--spacing-12-deprecated);
        padding-block: var(--spacing-12-deprecated);
      }
      .row + .row {
        border-top: var(--border-width-01) solid var(--line);
      }
      .name {
        flex: 1;
        min-width: 0;
        overflow-wrap: anywhere;
      }
      .total {
        font-weight: var(--font-weight-900);
      }
      small {
        display: block;
        font-size: var(--font-size-14);
      }
      .success {
        color: var(--success-text, var(--success));
      }
      .danger {
        color: var(--danger);
      }
      zux-tag {
        font-variant-numeric: tabular-nums;
      }
    `,
  ];

  /**
   * The heading and the footer are text keys, and each one brings its own row with the total. With
   * both set, the same total stands above and below the lines.
   */
  @property() heading?: string;
  @property() footer?: string;
  /**
   * Must be an array, since render and total use it without a check for null.
   */
  @property({ attribute: false }) items: readonly PointsRecapItem[] = [];
  /** Shown instead of the sum of the lines where there is a footer, or where there are no lines. */
  @property({ type: Number }) totalPoints?: number;
  /**
   * Can only be set as a property: a boolean attribute that is on by default could not be switched
   * off in markup.
   */
  @property({ attribute: false }) showItemIcon = true;
  /**
   * Reflected because the styles select the host by this attribute. Without that, setting the
   * property from code would not change the background.
   */
  @property({ type: Boolean, attribute: 'has-background', reflect: true }) hasBackground = false;

  private get total(): number {
    const { items, totalPoints = 0, footer } = this;
    // Lines of 5, -2 and one without points add up to 3. With a footer and totalPoints of 10 the
    // result is 10 whatever the lines say, and with a footer but no totalPoints it is 0.
    return footer || !items.length ? totalPoints : items.reduce((sum, { points = 0 }) => sum + points, 0);
  }

  protected override render() {
    const { heading, footer, items } = this;
    // The rows are rendered as siblings directly under the host. The separator in the styles
    // relies on this, as it is drawn only on a row that follows another row.
    return [
      heading ? this.renderTotal(heading) : nothing,
      items.map((item) => this.renderItem(item)),
      footer ? this.renderTotal(footer) : nothing,
    ];
  }

  private renderTotal(text: string) {
    return html`
      <div class="row total">
        <span class="name">${translateKey(text)}</span>
        ${this.renderPoints(this.total)}
      </div>
    `;
  }

  private renderItem({ name, description, subItem, points = 0 }: PointsRecapItem) {
    // A line with 0 or missing points counts as not earned, so it gets the cross and the danger
    // color, while its tag stays neutral through colorOf.
    const isEarned = points > 0;
    // Built once because it is used in either of two places: inside the tooltip when there is a
    // description, or on its own.
    const title = html`
      <span dir="auto">${translateStoredText(name)}</span>
    `;
    return html`
      <div class="row">
        ${
          this.showItemIcon
            ? html`
                <zux-icon name=${isEarned ? 'tick' : 'close'} color=${isEarned ? 'success' : 'danger'}></zux-icon>
              `
            : nothing
        }
        <span class="name">
          ${
            description
              ? html`
                  <zux-tooltip .content=${translateStoredText(description)} hoverable clickable>${title}</zux-tooltip>
                `
              : title
          }
          ${
            subItem
              ? html`
                  <small class=${isEarned ? 'success' : 'danger'}>${translateKey(subItem)}</small>
                `
              : nothing
          }
        </span>
        ${this.renderPoints(points)}
      </div>
    `;
  }

  /**
   * Serves both the lines and the totals, so they share their colors. For -3 the tag color becomes
   * "danger-to-danger-20", and the minus sign is that of the number itself.
   */
  private renderPoints(points: number) {
    const color = colorOf(points);
    return html`
      <zux-tag size="medium" color=${`${color}-to-${color}-20`}>
        <zux-icon slot="start" name="star" size="small" color=${color}></zux-icon>
        ${points}
      </zux-tag>
    `;
  }
}
