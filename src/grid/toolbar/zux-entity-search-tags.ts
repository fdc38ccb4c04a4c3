/**
 * The tags of a list in one line, by which it can be filtered, and a button that opens the other filters.
 *
 * @fires selected with the chosen tags
 * @fires filterAdvanced
 */
import { html, nothing } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import { repeat } from 'lit/directives/repeat.js';
import '@design-system/foundation/components/zux-icon';
import { translateStoredText } from '@helpers/text';
import { translateKey } from '@helpers/texts';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { legible } from '@design-system/foundation/theme/color-value';
import { css } from '@design-system/foundation/theme/css';
import { type Raising, ZuxElement } from '@design-system/foundation/zux-element';
import type { SortsAndFilters } from '@models/sorts-and-filters';
import { chipStyles } from '../query/chip.styles';

/** A plain tag, or one with its number of records from the backend. */
export type ListTag = string | { _id?: string; tag?: string; count?: number };

/**
 * An _id goes before a tag. An object with neither gives an empty name, which render drops.
 */
const nameOf = (tag: ListTag): string => (typeof tag === 'string' ? tag : (tag._id ?? tag.tag ?? ''));

/**
 * The element keeps its own choice: a click changes values at once and then reports them, so the
 * highlight does not wait for the parent. The filters are different: here they are merely counted,
 * and their button just asks the parent to open them.
 */
@customElement('zux-entity-search-tags')
export class ZuxEntitySearchTags extends ZuxElement {
  /**
   * The scroll position drives the fade: at the start only the far end fades, in between both ends
   * do, and at the end only the beginning. If all tags fit, the scroll timeline is inactive, the
   * variables stay unset and their 0px fallbacks leave no fade. The container query is limited to
   * lists without the filter button, because that button stands in .tags too and would vanish with
   * it.
   */
  static override styles = [
    baseStyles,
    chipStyles,
    css`
      :host {
        display: block;
        min-width: 0;
      }
      :host(.disabled) {
        opacity: 0.4;
      }
      /* Scrolls, and fades out where there are more tags. */
      .tags {
        display: flex;
        gap: var(--spacing-08);
        margin: calc(var(--spacing-04) * -1);
        padding: var(--spacing-04);
        overflow: auto hidden;
        scrollbar-width: none;
        overscroll-behavior-x: contain;
        mask: linear-gradient(to var(--onwards, right), #0000, #000 var(--before, 0px) calc(100% - var(--after, 0px)), #0000);
        animation: fade linear;
        animation-timeline: scroll(self inline);
      }
      :host(.rtl) .tags {
        --onwards: left;
      }
      @keyframes fade {
        from {
          --after: 2rem;
        }
        1%,
        99% {
          --before: 2rem;
          --after: 2rem;
        }
        to {
          --before: 2rem;
        }
      }
      /* The tags are hidden where not even one of them would fit. */
      :host(.web:not(.advanced-filters)) {
        container-type: inline-size;
      }
      @container (max-width: 5rem) {
        .tags {
          visibility: hidden;
        }
      }
      .chip {
        color: var(--ink-soft);
      }
      :host(.mobile) .chip {
        min-height: var(--spacing-40);
      }
      .chip[aria-pressed='true'] {
        border-color: var(--app-color);
        background: var(--app-color-10);
        color: ${legible('var(--app-color)')};
      }
    `,
  ];

  @property({ attribute: false }) tags: ListTag[] = [];
  /** The chosen tags. */
  @property({ attribute: false }) values: string[] = [];
  /**
   * Read for the number on the filter button. Null or undefined counts as no filters.
   */
  @property({ attribute: false }) sortsAndFilters?: SortsAndFilters | null;
  @property({ type: Boolean }) hideAdvancedFilters = false;
  /**
   * Dims the line and makes it inert, so that neither the pointer nor the Tab key reaches the
   * buttons.
   */
  @property({ type: Boolean }) disabled = false;

  protected override hostClasses() {
    return { disabled: this.disabled, 'advanced-filters': !this.hideAdvancedFilters };
  }

  /**
   * A Set keeps the order in which names are added, so the chosen ones come first and none appears
   * twice. With values ['b'] and tags a, b, c the line reads b, a, c.
   */
  protected override render() {
    // Chosen tags stay visible, even if no record in the list has them.
    const names = [...new Set([...this.values, ...this.tags.map(nameOf)])].filter(Boolean);
    // The name is the key of each button, so a tag that moves to the front keeps its element. This
    // needs unique names, which the Set provides.
    return html`
      <div class="tags" role="group" aria-label=${translateKey('TAGS')} ?inert=${this.disabled}>
        ${this.hideAdvancedFilters ? nothing : this.renderFilters()}
        ${repeat(
          names,
          (name) => name,
          (name) => this.renderTag(name),
        )}
      </div>
    `;
  }

  private renderFilters() {
    const { filters = [], advancedFilters = [] } = this.sortsAndFilters ?? {};
    // Advanced filters come in groups, so they are flattened by one level before counting: two
    // filters and the groups [[a, b], [c]] give 5.
    const count = filters.length + advancedFilters.flat().length;
    return html`
      <button type="button" class="chip" aria-pressed=${count > 0} @click=${() => this.emit('filterAdvanced')}>
        <zux-icon name="filter" size="small"></zux-icon>
        ${translateKey(count ? 'ACTIVEFILTERS' : 'FILTERS', { smart_count: count })}
      </button>
    `;
  }

  private renderTag(name: string) {
    const isOn = this.values.includes(name);
    return html`
      <button type="button" class="chip" aria-pressed=${isOn} @click=${() => this.toggle(name)}>
        <span class="name" dir="auto">${translateStoredText(name)}</span>
        ${
          isOn
            ? html`
                <zux-icon name="cross" size="small"></zux-icon>
              `
            : nothing
        }
      </button>
    `;
  }

  /**
   * If leaving out the name makes the list shorter, it was chosen and is now removed; otherwise it
   * is added at the end. From ['a', 'b'], toggling 'a' gives ['b'], and toggling 'c' gives ['a',
   * 'b', 'c'].
   */
  private toggle(name: string): void {
    const others = this.values.filter((value) => value !== name);
    // A new array is assigned instead of changing the old one, because Lit compares by identity
    // and would not render again.
    this.values = others.length < this.values.length ? others : [...others, name];
    this.emit('selected', this.values);
    // Scrolls to the beginning, where the chosen tags stand.
    this.renderRoot.querySelector('.tags')?.scrollTo({ left: 0 });
  }
}

/**
 * Lets TypeScript know the element by its tag name, for instance in document.createElement,
 * together with the detail of its selected event.
 */
declare global {
  interface HTMLElementTagNameMap {
    'zux-entity-search-tags': Raising<
      ZuxEntitySearchTags,
      {
        selected: string[];
      }
    >;
  }
}
