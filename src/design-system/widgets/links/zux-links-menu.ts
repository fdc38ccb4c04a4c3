/** A menu of rows that open something, with switches among them. */
import { type PropertyValues, html, nothing } from 'lit';
import { customElement, property, state } from 'lit/decorators.js';
import '../../foundation/components/zux-icon';
import { userMarkup } from '../../foundation/fields/user-markup';
import '../../foundation/fields/zux-form-toggle';
import type { ZuxFormToggle } from '../../foundation/fields/zux-form-toggle';
import { isWebHost } from '@helpers/device';
import { baseStyles } from '../../foundation/theme/base-styles';
import { css } from '../../foundation/theme/css';
import { ZuxElement } from '../../foundation/zux-element';

/**
 * One row of the menu. The menu only reads these objects: a click hands the item to its handler
 * and to listeners, and a changed state has to come back through `items`.
 */
export interface LinksMenuItem {
  title: string;
  icon?: string;
  /** May contain markup. */
  subtitle?: string;
  /** With `false`, the row has no arrow and opens nothing. */
  clickable?: boolean;
  /**
   * Without a type the item becomes a button row. A switch row shows neither the subtitle nor the
   * arrow.
   */
  type?: 'toggle';
  /** The name of a colour. */
  color?: string;
  /**
   * The position of the switch; read only for the type `toggle`.
   */
  checked?: boolean;
  handler?: (item: LinksMenuItem) => unknown;
  /**
   * Asked again at each rendering. A change in what it returns does not itself cause a rendering.
   * Without this function the row is visible.
   */
  isVisible?: () => unknown;
}

/**
 * Draws each item as a button or as a switch row, and sends the clicks of both through `onClick`.
 * The mark on the chosen row follows `previousIndex`, which is set from outside through
 * `selectedIndex` and from inside by a click.
 */
@customElement('zux-links-menu')
export class ZuxLinksMenu extends ZuxElement {
  static override styles = [
    baseStyles,
    css`
      :host {
        display: block;
        border-radius: var(--border-radius-08);
        background: var(--surface);
        overflow: hidden;
      }
      .row {
        all: unset;
        box-sizing: border-box;
        display: flex;
        align-items: center;
        gap: var(--spacing-16);
        width: 100%;
        min-height: 3rem;
        padding: var(--spacing-08) var(--spacing-16);
        color: var(--ink);
        cursor: pointer;
      }
      .row:focus-visible {
        outline: 2px solid var(--accent);
        outline-offset: -2px;
      }
      :host(.web) .row {
        font-size: var(--font-size-14);
      }
      :host(.web) .row:not(:first-child) {
        border-top: var(--border-width-01) solid var(--line);
      }
      @media (hover: hover) {
        .row:hover {
          background: var(--sunken);
        }
      }
      .active,
      .row.active:hover {
        background: var(--app-color-10);
        font-weight: var(--font-weight-700);
      }
      .title {
        flex: 1;
        min-width: 0;
        overflow-wrap: anywhere;
      }
      .subtitle {
        color: var(--ink-soft);
        font-size: var(--font-size-14);
      }
    `,
  ];

  @property({ attribute: false }) items: LinksMenuItem[] = [];
  /**
   * Turns off only the event that carries the item. The handler still runs, and a menu with a mark
   * still emits the index.
   */
  @property({ attribute: false }) clickEmitEnabled = true;
  /**
   * Counts positions in `items`, hidden ones included: if item 0 is hidden, the first visible row
   * has index 1.
   */
  @property({ type: Number }) selectedIndex = 0;
  /** On the desktop the chosen row stays marked, beside the page that it opened. */
  @property({ type: Boolean }) profileSummary = false;
  /**
   * The row that carries the mark now. It is separate from `selectedIndex` so that a click can
   * move the mark without changing a property that the parent owns.
   */
  @state() private previousIndex = 0;

  protected override willUpdate(changed: PropertyValues<this>): void {
    super.willUpdate(changed);
    // Copied only when the parent passes another value. With `selectedIndex` 1 and a click on row
    // 3, the mark stays on 3 even if the parent renders again with 1. As this runs before the
    // rendering, it causes no second update.
    if (changed.has('selectedIndex')) this.previousIndex = this.selectedIndex;
  }

  protected override render() {
    // A parent may set `items` to null or undefined, which replaces the default; the menu is then
    // empty.
    return (this.items ?? []).map((item, index) => {
      // A hidden item still takes its place in the map, so the indexes of the rows after it do not
      // shift.
      if (item.isVisible && !item.isVisible()) return nothing;
      return item.type === 'toggle' ? this.renderSwitch(item, index) : this.renderRow(item, index);
    });
  }

  /**
   * Both conditions are needed: on a device that is not a web host, no row is marked and no index
   * is emitted, even with `profileSummary`.
   */
  private get hasMark(): boolean {
    return this.profileSummary && isWebHost(this);
  }

  private renderIcon(item: LinksMenuItem, color: string) {
    return item.icon
      ? html`
          <zux-icon name=${item.icon} color=${color}></zux-icon>
        `
      : nothing;
  }

  /**
   * The row is a `div`, not a button, because the switch inside brings its own button and buttons
   * must not be nested. The new value of the switch is not passed on; `onClick` gets the item as
   * it was given.
   */
  private renderSwitch(item: LinksMenuItem, index: number) {
    const color = item.color ?? 'app-color';
    return html`
      <div class="row ${color}" @click=${this.onSwitchRow}>
        ${this.renderIcon(item, 'dark-to-light')}
        <span class="title">${item.title}</span>
        <zux-form-toggle
          class=${color}
          size="medium"
          aria-label=${item.title}
          .value=${item.checked}
          @inputChanged=${() => this.onClick(item, index)}
        ></zux-form-toggle>
      </div>
    `;
  }

  /** A tap on the text of the row also turns the switch. */
  private onSwitchRow({ target, currentTarget }: Event): void {
    // The listener sits on the row, so `currentTarget` is the row whatever was hit inside it.
    const toggle = (currentTarget as Element).querySelector<ZuxFormToggle>('zux-form-toggle');
    // The click goes to the inner button, so the switch changes just as if it had been hit itself.
    // That click bubbles up to this row again, but is then seen as coming from the toggle, because
    // events from a shadow root are retargeted to its host. The comparison therefore also prevents
    // an endless loop.
    if (target !== toggle) toggle?.renderRoot.querySelector('button')?.click();
  }

  private renderRow(item: LinksMenuItem, index: number) {
    const isWeb = isWebHost(this);
    // Compares with the index in `items`, which is also what `onClick` stores.
    const isActive = this.hasMark && index === this.previousIndex;
    return html`
      <button
        class="row ${isActive ? 'active' : ''}"
        aria-current=${isActive || nothing}
        @click=${() => this.onClick(item, index)}
      >
        ${this.renderIcon(item, isWeb ? 'text-color' : 'dark-to-light')}
        <span class="title">${item.title}</span>
        ${
          item.subtitle
            ? html`
                <span class="subtitle">${userMarkup(item.subtitle)}</span>
              `
            : nothing
        }
        ${
          item.clickable === false
            ? nothing
            : html`
                <zux-icon name="right" size=${isWeb ? 'small' : 'medium'} color="stable-alt"></zux-icon>
              `
        }
      </button>
    `;
  }

  /**
   * The order matters to listeners: first the item's handler, then the event with the item, and
   * last, only in a menu with a mark, the new mark and the event with the index. Both events are
   * named `itemClicked`, so a listener on a marked menu with `clickEmitEnabled` has to tell an
   * object from a number.
   */
  private onClick(item: LinksMenuItem, index: number): void {
    item.handler?.(item);
    if (this.clickEmitEnabled) this.emit('itemClicked', item);
    if (!this.hasMark) return;
    this.previousIndex = index;
    this.emit('itemClicked', index);
  }
}
