/** On each tab a figure with its target, or a rate with its parts. */
import { html, nothing } from 'lit';
import { customElement, property, state } from 'lit/decorators.js';
import '../foundation/components/zux-icon';
import { formatNumber } from '@helpers/format';
import { translateKey } from '@helpers/texts';
import { baseStyles } from '../foundation/theme/base-styles';
import { css } from '../foundation/theme/css';
import { ZuxElement, type Watchers } from '../foundation/zux-element';
import '../widgets/overlays/zux-empty-state';
import '../widgets/overlays/zux-progress-bar';
import '../widgets/tabs/zux-tabs';

/**
 * `type` tells the two kinds of item apart and lets TypeScript narrow them in `render`.
 */
interface TargetItem {
  type: 'target';
  value: number;
  /**
   * Stands directly before the number, so it must bring its own space, as in "€ ".
   */
  unit?: string;
  /** The name of a picture for empty states. */
  icon?: string;
  subtitle?: string;
}
interface RateItem {
  type: 'rate';
  value: number;
  /**
   * Here the unit follows the number, unlike in a target. A missing one renders as nothing.
   */
  subitems?: { icon: string; value: number; unit?: string; title: string }[];
}

/** Titles are text keys. */
export interface KpiHomeWidget {
  tabs?: { title: string; item: TargetItem | RateItem }[];
}

/**
 * Two indexes work together: `activeIndex` comes from outside, and `selected` decides which item
 * is drawn. A new `activeIndex` is copied over `selected`, while a press on a tab changes
 * `selected` alone, so the owner's property is not altered by the user.
 */
@customElement('zux-home-widget')
export class ZuxHomeWidgetComponent extends ZuxElement {
  static override styles = [
    baseStyles,
    css`
      :host {
        display: block;
        margin: var(--spacing-16);
        border-radius: var(--border-radius-08);
        background: var(--surface);
        box-shadow: var(--card-shadow);
        font-variant-numeric: tabular-nums;
      }
      .target {
        padding: var(--spacing-16);
      }
      .row {
        display: flex;
        align-items: center;
        justify-content: space-between;
      }
      .value {
        font-size: var(--font-size-36);
        font-weight: var(--font-weight-700);
      }
      zux-empty-state {
        width: 5rem;
        height: 5rem;
      }
      p {
        margin: 0;
      }
      p,
      .soft {
        color: var(--ink-soft);
      }
      .rate {
        display: grid;
        grid-template-columns: 1fr 1fr;
        align-items: center;
        padding: var(--spacing-16);
      }
      zux-progress-bar {
        width: 80%;
        aspect-ratio: 1;
      }
      li {
        display: flex;
        align-items: baseline;
        gap: var(--spacing-08);
      }
      ul {
        margin: 0;
        padding: 0;
        list-style: none;
      }
      li b {
        font-size: 1.75rem;
      }
    `,
  ];
  /**
   * Ties a later change of `activeIndex` to `showActive`; the starting value is taken over in
   * `componentWillLoad`.
   */
  static override watchers: Watchers<ZuxHomeWidgetComponent> = { activeIndex: (widget) => widget.showActive() };

  @property({ attribute: false }) definition?: KpiHomeWidget | null;
  /**
   * Can be set as a property only, and reaches nothing but the bar of a rate.
   */
  @property({ attribute: false }) animated = true;
  @property({ type: Number }) activeIndex = 0;
  /**
   * Reactive although private, as a press on a tab has to bring about a new render.
   */
  @state() private selected = 0;

  /**
   * Discards the tab the user has chosen in favour of the one set from outside.
   */
  showActive(): void {
    this.selected = this.activeIndex;
  }

  /**
   * Without this copy, a widget created with `activeIndex` 1 could mark the second tab while
   * `selected` still drew the first item.
   */
  protected override componentWillLoad(): void {
    this.showActive();
  }

  /**
   * The tabs receive `activeIndex` as their start and report each move through `tabSelected`,
   * whose `nextIndex` becomes `selected`. The content below then follows in the next render.
   */
  protected override render() {
    const tabs = this.definition?.tabs ?? [];
    // Undefined when there are no tabs or the index lies beyond the last one; the tab bar then
    // stands without content. This can happen when a shorter definition arrives, as `selected` is
    // not adjusted to it.
    const item = tabs[this.selected]?.item;
    return html`
      <zux-tabs
        .tabs=${tabs.map(({ title }) => ({ title: translateKey(title), value: title }))}
        .initialIndex=${this.activeIndex}
        @tabSelected=${({ detail }: CustomEvent<{ nextIndex: number }>) => (this.selected = detail.nextIndex)}
      ></zux-tabs>
      ${item?.type === 'target' ? this.renderTarget(item) : item?.type === 'rate' ? this.renderRate(item) : nothing}
    `;
  }

  /**
   * A missing unit becomes an empty string, and icon and subtitle drop their elements when absent.
   * The subtitle is a text key like the titles.
   */
  private renderTarget({ unit = '', value, icon, subtitle }: TargetItem) {
    return html`
      <div class="target">
        <div class="row">
          <span class="value">${unit}${formatNumber(value)}</span>
          ${
            icon
              ? html`
                  <zux-empty-state type=${icon}></zux-empty-state>
                `
              : nothing
          }
        </div>
        ${
          subtitle
            ? html`
                <p>${translateKey(subtitle)}</p>
              `
            : nothing
        }
      </div>
    `;
  }

  /**
   * The rate goes to the bar without a unit or maximum, so the bar's own defaults apply. Without
   * parts, the list stays empty but keeps its column of the grid.
   */
  private renderRate({ value, subitems = [] }: RateItem) {
    return html`
      <div class="rate">
        <zux-progress-bar
          shape="circle"
          .progressValue=${value}
          progressValueFontSize="font-size-36"
          .animated=${this.animated}
        ></zux-progress-bar>
        <ul>
          ${subitems.map(
            (part) => html`
              <li>
                <zux-icon name=${part.icon} size="small"></zux-icon>
                <b>${formatNumber(part.value)}</b>
                ${part.unit}
                <span class="soft">${translateKey(part.title)}</span>
              </li>
            `,
          )}
        </ul>
      </div>
    `;
  }
}
