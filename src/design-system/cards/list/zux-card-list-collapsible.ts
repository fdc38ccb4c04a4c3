/** A row that stands over a map, with figures that fold away. */
import { type PropertyValues, html, nothing } from 'lit';
import { customElement, property, query } from 'lit/decorators.js';
import { inlineIcon, inlineIconStyles } from '../../foundation/components/inline-icon';
import '../../foundation/components/zux-icon';
import { isDarkTheme } from '@helpers/colors';
import { isFirefoxBrowser } from '@helpers/device';
import { translateKey } from '@helpers/texts';
import { tweenTo } from '@helpers/timelines';
import { baseStyles } from '../../foundation/theme/base-styles';
import { renderTag } from '../../widgets/render-tag';
import type { CardEntry } from '../card-entry';
import { ZuxCard } from '../zux-card';
import { kpiStyles, renderKpis } from './kpi-figures';
import { renderDates, renderLines } from './row-lines';
import { collapsibleStyles } from './zux-card-list-collapsible.styles';
import './zux-card-list-image';

/**
 * Length of the folding movement. At 250 ms it is normally over before the last report at 500 ms.
 */
const SECONDS = 0.25;
/** Milliseconds after which the row's height is reported once more: by then everything around has settled. */
const LAST_REPORT = 500;

/**
 * Zero is valid, while negative numbers, numeric strings, null and NaN are not.
 */
const isPlace = (value: unknown): boolean => typeof value === 'number' && value >= 0;

/**
 * A click on the control animates the figures, reports the height on the way and then settles the
 * state. When `isCollapsed` is set from outside, the row switches at once, without movement and
 * without the `listCollapsed` event; only `whenCollapsed` hears of it.
 */
@customElement('zux-card-list-collapsible')
export class ZuxCardListCollapsibleComponent extends ZuxCard {
  static override styles = [baseStyles, inlineIconStyles, kpiStyles, collapsibleStyles];
  static override follows = ['texts', 'theme'] as const;

  @property({ type: Boolean }) isCollapsed = false;
  /** Called with every state, also with the first one; the event is sent only by rows with figures. */
  @property({ attribute: false }) whenCollapsed?: (isCollapsed: boolean) => unknown;

  /**
   * Empty for an entry without figures, which is how the click handler knows that there is nothing
   * to animate.
   */
  @query('.kpis') private figures?: HTMLElement;
  /**
   * Locks the control from the click until the movement has ended. It is not reactive, so changing
   * it causes no render.
   */
  private isMoving = false;

  /**
   * Both `collapsed` and `open` need `isCollapsible`, so a row that cannot fold keeps its figures
   * visible whatever `isCollapsed` says.
   */
  protected override hostClasses() {
    const { isCollapsible, isMap, vip } = this.entry ?? {};
    return {
      collapsed: isCollapsible && this.isCollapsed,
      open: isCollapsible && !this.isCollapsed,
      map: isMap,
      vip,
      firefox: isFirefoxBrowser(),
      'is-dark-theme': isDarkTheme(),
    };
  }

  /**
   * Runs after the render, so the callback finds the DOM in its new state. A callback that is
   * assigned later is told the current state straight away.
   */
  protected override updated(changed: PropertyValues): void {
    if (changed.has('isCollapsed') || changed.has('whenCollapsed')) this.whenCollapsed?.(this.isCollapsed);
  }

  protected override render() {
    const { entry } = this;
    if (!entry) return nothing;
    // Any one of picture, person, icon or icon text brings in the image element. A list of users
    // that holds only nulls does not count.
    const { imgSrc, users, icon, iconText, kpiData } = entry;
    return html`
      <div class="outer-container">
        ${
          imgSrc || users?.some((user) => !!user) || icon || iconText
            ? html`
                <zux-card-list-image
                  class="collapsible ${this.givenClasses.join(' ')}"
                  .entry=${entry}
                  .isMap=${entry.isMap ?? false}
                  .isCollapsed=${this.isCollapsed}
                ></zux-card-list-image>
              `
            : nothing
        }
        ${this.renderContent(entry)}
      </div>
      ${
        kpiData?.length
          ? html`
              <div class="kpis" id="figures" ?inert=${this.isFolded}>${renderKpis(kpiData)}</div>
            `
          : nothing
      }
    `;
  }

  /**
   * Folded figures have no height but stay in the DOM, so `inert` takes them out of the tab order
   * and away from screen readers.
   */
  private get isFolded(): boolean {
    return Boolean(this.entry?.isCollapsible && this.isCollapsed);
  }

  private renderContent(entry: CardEntry) {
    const { imgSrc, icon, heading, subheadings, distance } = entry;
    // The ranking needs both numbers: rank 3 with 0 points gets `leaderboard`, rank 3 alone does
    // not.
    const classes = [
      (imgSrc || icon) && 'has-image',
      !heading && !subheadings && 'center',
      isPlace(entry.rank) && isPlace(entry.points) && 'leaderboard',
    ];
    // Dates are left out here because `renderDates` already shows them among the lines.
    const tags = (entry.tagElements ?? []).filter(({ isDate }) => !isDate).map(renderTag);
    return html`
      <div class="content ${classes.filter(Boolean).join(' ')}">
        <div class="heading-row">
          <div class="heading"><bdi>${heading}</bdi></div>
          ${
            distance
              ? html`
                  <span class="distance">
                    ${inlineIcon('position')}
                    <bdi>${distance}</bdi>
                  </span>
                `
              : nothing
          }
          ${entry.isCollapsible && !this.has('form-choice') ? this.renderControl(entry) : nothing}
        </div>
        <div class="lines">
          ${renderLines(this.shownOf(entry), this.lineView)} ${renderDates(entry, true)}
          ${
            tags.length
              ? html`
                  <div class="tags">${tags}</div>
                `
              : nothing
          }
        </div>
      </div>
    `;
  }

  /** A folded row over a map has no room for the line about visits. */
  private shownOf(entry: CardEntry): CardEntry {
    if (!entry.isMap || !this.isCollapsed) return entry;
    // Works on a copy, since the entry itself goes out with the event and must keep its lines.
    // "Visit on 12 June" is dropped; lines that are not strings stay.
    const subheadings = entry.subheadings?.filter((line) => typeof line !== 'string' || !line.includes('Visit'));
    return { ...entry, subheadings };
  }

  private get lineView() {
    const isSelection = this.has('courseselection');
    return { isQuestion: false, isChat: false, isSecondaryView: false, isSelection, hasTips: false };
  }

  /**
   * `aria-controls` is set only when there are figures, as it would otherwise point to an id that
   * does not exist.
   */
  private renderControl({ kpiData }: CardEntry) {
    const { isCollapsed } = this;
    return html`
      <button
        class="control"
        aria-expanded=${!isCollapsed}
        aria-controls=${kpiData?.length ? 'figures' : nothing}
        aria-label=${translateKey('FIGURES')}
        @click=${this.onListCollapsed}
      >
        <zux-icon name=${isCollapsed ? 'arrow-up' : 'arrow-down'} size="small" color="ink-soft"></zux-icon>
      </button>
    `;
  }

  private readonly onListCollapsed = async (event: Event): Promise<void> => {
    event.stopPropagation();
    const { figures, isCollapsed } = this;
    // Without figures the state just flips: no movement, no lock and no `listCollapsed` event.
    if (!figures) {
      this.isCollapsed = !isCollapsed;
      return;
    }
    // A second click during the movement is ignored, or two tweens would pull at the same height.
    if (this.isMoving) return;
    this.isMoving = true;
    setTimeout(() => this.report(), LAST_REPORT);
    // The row counts as open while its figures open and while they close.
    if (isCollapsed) {
      // The inline zero has to be there before the class `collapsed` goes, or the figures would
      // flash up at full height. After the update the tween can grow them from 0 to their natural
      // height.
      figures.style.height = '0';
      this.isCollapsed = false;
      await this.updateComplete;
    }
    // Each step sends the current height, so a listener can follow the card as it grows or
    // shrinks.
    await tweenTo(figures, SECONDS, { height: isCollapsed ? 'auto' : 0, onUpdate: () => this.report() });
    // `isCollapsed` still holds the state before the click, so this branch is the closing one. The
    // class must be rendered before the inline height is removed, or the figures would spring open
    // again.
    if (!isCollapsed) {
      this.isCollapsed = true;
      await this.updateComplete;
    }
    // From here on the stylesheet sets the height.
    figures.style.height = '';
    this.isMoving = false;
  };

  /**
   * The height is read at the moment of the call. While a row closes, the reports still say
   * `collapsed: false`, because the state flips after the tween; the one at 500 ms then brings
   * `true` with the final height.
   */
  private report(): void {
    const { isCollapsed: collapsed, entry: item, clientHeight: cardHeight } = this;
    this.emit('listCollapsed', { collapsed, item, cardHeight });
  }
}
