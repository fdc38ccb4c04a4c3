/**
 * The meaning of the colours on a map. A tap on a row hides or shows the markers of that group.
 *
 * @fires filterClicked
 */
import { html, nothing } from 'lit';
import { customElement, property, state } from 'lit/decorators.js';
import '@design-system/foundation/components/zux-icon';
import { translateKey } from '@helpers/texts';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { css } from '@design-system/foundation/theme/css';
import { ZuxElement } from '@design-system/foundation/zux-element';
import type { MapFilterGroup } from './map-entry';

/**
 * Keeps no filter state of its own, apart from being open or closed. A tap sends the group to the
 * owner, and the row changes when the owner passes a new filterGroups array; Lit compares by
 * identity, so a change inside the same array does not redraw the rows.
 */
@customElement('zux-map-legend')
export class ZuxMapLegendComponent extends ZuxElement {
  /**
   * The class open comes from hostClasses, while mobile isn't set in this class. The bar of a long
   * list stays inside the section, which scrolls from half the height of the window. The
   * background of a count reads --color, which renderGroup sets on the count itself.
   */
  static override styles = [
    baseStyles,
    css`
      :host {
        position: absolute;
        right: var(--spacing-08);
        bottom: var(--spacing-08);
        z-index: 2;
        max-width: calc(100% - 2 * var(--spacing-08));
      }
      :host(.open) {
        width: 300px;
      }
      :host(.open.mobile) {
        width: 100%;
      }
      button {
        border: 0;
        background: none;
        color: inherit;
        font: inherit;
        cursor: pointer;
      }
      .toggle {
        display: grid;
        place-items: center;
        width: 2.75rem;
        height: 2.75rem;
        margin-left: auto;
        border-radius: var(--border-radius-08);
        background: var(--surface);
        box-shadow: var(--card-shadow);
      }
      section {
        max-height: 50vh;
        overflow: auto;
        border-radius: var(--border-radius-08);
        background: var(--surface);
        box-shadow: var(--card-shadow);
      }
      header {
        display: flex;
        align-items: center;
        justify-content: space-between;
        padding-inline-start: var(--spacing-16);
        font-weight: var(--font-weight-700);
      }
      header button {
        padding: var(--spacing-08);
      }
      .group {
        display: flex;
        align-items: center;
        gap: var(--spacing-08);
        width: 100%;
        min-height: 2.75rem;
        padding: var(--spacing-04) var(--spacing-16);
        text-align: start;
        overflow-wrap: anywhere;
      }
      .group[aria-pressed='false'] {
        opacity: 0.4;
      }
      .count {
        flex: none;
        min-width: 1.75rem;
        padding: var(--spacing-02) var(--spacing-08);
        border-radius: 1rem;
        background: var(--color);
        color: var(--light);
        font-size: var(--font-size-12);
        font-weight: var(--font-weight-700);
        text-align: center;
      }
    `,
  ];

  @property({ attribute: false }) filterGroups: readonly MapFilterGroup[] = [];
  /** The colour of each group, by the group's value. */
  @property({ attribute: false }) colors: Readonly<Record<string, string>> = {};
  /**
   * A new legend starts closed, with just the round button over the map.
   */
  @state() private isOpen = false;

  /**
   * Ties the width to the state: without the class open, the host would not get the 300px of the
   * open list.
   */
  protected override hostClasses() {
    return { open: this.isOpen };
  }

  protected override render() {
    // Assigning the state is what redraws the legend. Both buttons share this function, as each is
    // drawn in one state and turns it into the other.
    const toggle = (): unknown => (this.isOpen = !this.isOpen);
    // While closed, the rows are not in the page at all, so filterGroups can change without any
    // rows being drawn.
    if (!this.isOpen) {
      return html`
        <button class="toggle" aria-label=${translateKey('MAPLEGEND')} aria-expanded="false" @click=${toggle}>
          <zux-icon name="list"></zux-icon>
        </button>
      `;
    }
    // Rows keep the order of filterGroups. An empty array leaves the header with its close button.
    return html`
      <section aria-label=${translateKey('MAPLEGEND')}>
        <header>
          ${translateKey('MAPLEGEND')}
          <button aria-label=${translateKey('CLOSE')} @click=${toggle}><zux-icon name="close" size="small"></zux-icon></button>
        </header>
        ${this.filterGroups.map((group) => this.renderGroup(group))}
      </section>
    `;
  }

  /**
   * The value of the group is the key into colors, while the title goes through translateKey and
   * is what the user reads.
   */
  private renderGroup(group: MapFilterGroup) {
    // Lit writes a boolean in an ordinary attribute as text, so visible false becomes
    // aria-pressed="false". The style rule that fades a hidden group relies on exactly that text.
    const { value, title, count, visible } = group;
    // With colors { booked: 'red' }, the group 'booked' gets style="--color:red". A value without
    // a colour gives undefined, and then nothing leaves the style attribute out.
    const color = this.colors[value];
    // The event carries the group object itself and not a copy, so the receiver can find it in its
    // own array by identity.
    return html`
      <button class="group" aria-pressed=${visible} @click=${() => this.emit('filterClicked', group)}>
        <span class="count" style=${color ? `--color:${color}` : nothing}>${count}</span>
        <span>${translateKey(title)}</span>
      </button>
    `;
  }
}
