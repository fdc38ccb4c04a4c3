/** The page under the phone's tab "More": entries of the menu, the company's tiles, and what was opened last. */
import { html, nothing } from 'lit';
import { customElement, property, state } from 'lit/decorators.js';
import '../../foundation/components/zux-icon';
import { plainText } from '@helpers/plain-text';
import { translateStoredText } from '@helpers/text';
import { translateKey } from '@helpers/texts';
import { baseStyles } from '../../foundation/theme/base-styles';
import { colorValue } from '../../foundation/theme/color-value';
import { type Raising, ZuxElement } from '../../foundation/zux-element';
import '../zux-badge';
import './zux-empty-state';
import { tabbarMoreStyles } from './zux-mobile-tabbar-more.styles';

/** Entries of the menu have a `text`, the company's tiles a `title`. */
export interface MoreEntry {
  /**
   * Comes before `title` in nameOf, for the label as well as for the search. An entry with neither
   * has an empty label.
   */
  text?: string;
  title?: string;
  icon?: string;
  /**
   * `true` gives a dot without a number, while other truthy values are written into a round badge.
   * With 0, an empty string or false there is no badge.
   */
  notif?: number | string | boolean;
  /**
   * Takes effect if it is one of TINTS; with another value the tile keeps its normal background.
   */
  backgroundColor?: string;
  iconColor?: string;
  /** The text key of the title above the entry. */
  category?: string;
  /**
   * Further fields of the caller stay with the entry, since itemClicked is raised with the same
   * object that was passed in.
   */
  [name: string]: unknown;
}

/** A part of the page with its title; "see all" shows one part alone. */
export interface MoreCategory {
  /**
   * A text key, which renderCategory translates.
   */
  title: string;
  items: MoreEntry[];
}

/** With more entries than this, a part scrolls sideways, and can be opened as a page of its own. */
const SHOWN_AT_ONCE = 12;
/** The colours in which tiles are tinted. */
const TINTS = ['app-color', 'info', 'success', 'light-orange', 'accent'];

@customElement('zux-mobile-tabbar-more')
export class ZuxMobileTabbarMore extends ZuxElement {
  static override styles = [baseStyles, tabbarMoreStyles];

  @property({ attribute: false }) items?: MoreEntry[];
  @property({ attribute: false }) tiles?: MoreEntry[];
  @property({ attribute: false }) recentItems?: MoreEntry[];
  /**
   * While this is set, the page shows this part alone and ignores items, tiles and recentItems.
   * The search still applies to it.
   */
  @property({ attribute: false }) category?: MoreCategory;
  /**
   * Shows each part in full however long it is, and so without "see all".
   */
  @property({ type: Boolean }) extendedMenu = false;

  /**
   * Kept exactly as typed, since it is written back into the input. findCategories trims it for
   * the comparison.
   */
  @state() private search = '';

  /**
   * The parts are worked out anew in each render, so they follow both the search and the
   * properties. The notice about missing results needs a search: a page that has no entries to
   * begin with shows just the search line.
   */
  protected override render() {
    const categories = this.findCategories();
    return html`
      <div class="search">
        <label>
          <zux-icon name="search" size="small"></zux-icon>
          <input type="search" placeholder=${translateKey('SEARCH')} .value=${this.search} @input=${this.onInput} />
        </label>
      </div>
      ${categories.map((category) => this.renderCategory(category))}
      ${
        this.search && !categories.length
          ? html`
              <div class="nothing">
                <zux-empty-state type="nodata"></zux-empty-state>
                ${translateKey('NORESULTS')}
              </div>
            `
          : nothing
      }
    `;
  }

  /** The parts that have entries, each with those that match the search. */
  private findCategories(): MoreCategory[] {
    // The order here is the order on the page: what was opened last, then the menu's groups, then
    // the tiles. A list that isn't set counts as empty, and its part drops out below.
    const all = this.category
      ? [this.category]
      : [
          { title: 'RECENT', items: this.recentItems ?? [] },
          ...groupByCategory(this.items ?? []),
          { title: 'TILES', items: this.tiles ?? [] },
        ];
    // The search and the names go through the same plainText, so that they are compared in the
    // same form.
    const wanted = plainText(this.search.trim());
    // Entries are filtered first and empty parts dropped afterwards, so that no title stands above
    // nothing. The results are new objects and arrays, and the lists of the caller stay as they
    // are.
    return all
      .map(({ title, items }) => ({
        title,
        items: items.filter((item) => plainText(nameOf(item)).includes(wanted)),
      }))
      .filter(({ items }) => items.length);
  }

  private renderCategory(category: MoreCategory) {
    const { title, items } = category;
    // Counts the entries that are left after the search. A part of 15 scrolls sideways and offers
    // "see all"; once a search leaves 12 of them, it is shown in full and the button goes.
    const showsAll = this.extendedMenu || items.length <= SHOWN_AT_ONCE;
    return html`
      <section>
        <h2>
          <span class="title">${translateKey(title)}</span>
          ${
            showsAll
              ? nothing
              : html`
                  <button class="see-all" @click=${() => this.emit('seeAllClicked', category)}>${translateKey('SEEALL')}</button>
                `
          }
        </h2>
        <div class="tiles ${showsAll ? 'all' : ''}">${items.map((item) => this.renderTile(item))}</div>
      </section>
    `;
  }

  private renderTile(item: MoreEntry) {
    const { icon, notif, backgroundColor = '', iconColor } = item;
    // Just the listed names become part of a colour: "info" asks colorValue for "info-10". For
    // other values `nothing` leaves out the style attribute.
    const tint = TINTS.includes(backgroundColor) ? `background:${colorValue(`${backgroundColor}-10`)}` : nothing;
    return html`
      <button class="tile" style=${tint} @click=${() => this.emit('itemClicked', item)}>
        ${
          notif
            ? html`
                <zux-badge text=${notif === true ? '' : notif} shape=${notif === true ? 'dot' : 'circle'}></zux-badge>
              `
            : nothing
        }
        <zux-icon name=${icon || 'link'} color=${iconColor ?? nothing}></zux-icon>
        <span class="label">${nameOf(item)}</span>
      </button>
    `;
  }

  /**
   * Setting the state starts the next render, so the parts narrow down with each input, without a
   * button to start the search.
   */
  private readonly onInput = ({ target }: Event): void => {
    this.search = (target as HTMLInputElement).value;
  };
}

/**
 * Only a missing text gives way to the title. An empty text counts as given, and the title is then
 * not used.
 */
const nameOf = ({ text, title }: MoreEntry): string => translateStoredText(text ?? title ?? '');

/**
 * Groups stand in the order in which their category first appears, and entries keep their order
 * within a group. Entries without a category share the group "MENU" with those that name it: three
 * entries with no category, "A" and no category give "MENU" with two and "A" with one.
 */
function groupByCategory(items: MoreEntry[]): MoreCategory[] {
  const titles = [...new Set(items.map(({ category = 'MENU' }) => category))];
  return titles.map((title) => ({ title, items: items.filter(({ category = 'MENU' }) => category === title) }));
}

declare global {
  interface HTMLElementTagNameMap {
    'zux-mobile-tabbar-more': Raising<
      ZuxMobileTabbarMore,
      {
        itemClicked: MoreEntry;
        /**
         * Carries the entries that matched the search at that moment. The object has the shape of
         * the `category` property, so it can be set there to show the part alone.
         */
        seeAllClicked: MoreCategory;
      }
    >;
  }
}
