/** The path to the current page. The middle of a long path is folded into a menu. */
import { type TemplateResult, html, nothing } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import { unsafeHTML } from 'lit/directives/unsafe-html.js';
import '../../foundation/components/zux-icon';
import { isWebHost } from '@helpers/device';
import { escapeMarkup, sanitizeMarkup } from '@helpers/markup';
import { compactList } from '@helpers/objects';
import { translateStoredText } from '@helpers/text';
import { translateKey } from '@helpers/texts';
import { baseStyles } from '../../foundation/theme/base-styles';
import { css } from '../../foundation/theme/css';
import { type Raising, ZuxElement } from '../../foundation/zux-element';
import '../overlays/zux-context-menu';
import '../zux-tooltip';

/**
 * A step of the path. The name goes through translateStoredText when drawn; an object without a
 * name gives an empty text.
 */
export type Breadcrumb = string | { name?: string };

@customElement('zux-breadcrumbs')
export class ZuxBreadcrumbs extends ZuxElement {
  static override styles = [
    baseStyles,
    css`
      :host {
        display: flex;
        align-items: center;
        gap: var(--spacing-08);
        min-width: 0;
        color: var(--ink-soft);
        font-size: var(--font-size-14);
        white-space: nowrap;
      }
      button {
        all: unset;
        min-width: 0;
        overflow: hidden;
        text-overflow: ellipsis;
        border-radius: var(--border-radius-04);
        cursor: pointer;
      }
      @media (hover: hover) {
        button:hover {
          color: var(--app-color);
        }
      }
      .active {
        color: var(--ink);
        font-size: var(--title-size, inherit);
        font-weight: var(--title-weight, 700);
      }
      .home {
        display: flex;
        flex: none;
      }
      .separator {
        flex: none;
        color: var(--ink-soft);
      }
    `,
  ];

  /**
   * Gaps are allowed. The index in itemSelected counts in the list that compactList returns, which
   * can differ from the position in this array.
   */
  @property({ attribute: false }) items: (Breadcrumb | null | undefined)[] = [];
  @property() separator = '/';
  /**
   * Counts the button for the folded steps as one of the visible items.
   */
  @property({ type: Number }) maxVisibleItems = 3;
  /** Longer names are cut. By default after 50 characters on the desktop, and after 20 on the phone. */
  @property({ type: Number }) maxLengthItems?: number;
  /**
   * Can be set as a property only: a boolean attribute could not switch off a default of true.
   */
  @property({ attribute: false }) truncate = true;
  @property({ type: Boolean }) showHome = false;
  /** The text key of a name that replaces the icon. */
  @property() homeName?: string;

  /** For callers that have changed the array itself. */
  async forceUpdate(): Promise<void> {
    // Lit compares arrays by identity, so a push into the same array would not be drawn without
    // this request.
    this.requestUpdate();
    await this.updateComplete;
  }

  protected override componentWillLoad(): void {
    // A limit of 0 counts as unset too and is replaced by the default.
    this.maxLengthItems ||= isWebHost(this) ? 50 : 20;
  }

  /**
   * Keeps the first maxVisibleItems - 2 steps and the last one, and folds those between. With five
   * steps and a maximum of 3, firstFolded is 1: step 0 is drawn, index 1 draws the menu with steps
   * 1 to 3, indexes 2 and 3 draw nothing, and step 4 is the current page.
   */
  protected override render() {
    const items = compactList(this.items ?? []) as Breadcrumb[];
    const last = items.length - 1;
    const folds = items.length > this.maxVisibleItems;
    const firstFolded = this.maxVisibleItems - 2;
    return html`
      ${this.showHome ? this.renderHome(items.length > 0) : nothing}
      ${items.map((item, index) => {
        if (!folds || index < firstFolded || index === last) return this.renderItem(item, index, index === last);
        return index === Math.max(firstFolded, 0) ? this.renderFolded(items.slice(index, last), index) : nothing;
      })}
    `;
  }

  /**
   * A click sends homeSelected and leaves the navigation to the caller. The separator is left out
   * when no step follows.
   */
  private renderHome(hasItems: boolean) {
    return html`
      <button
        class="home"
        aria-label=${this.homeName ? nothing : translateKey('HOMEPAGE')}
        @click=${() => this.emit('homeSelected')}
      >
        ${
          this.homeName
            ? unsafeHTML(sanitizeMarkup(translateKey(this.homeName)))
            : html`
                <zux-icon name="home" size="small"></zux-icon>
              `
        }
      </button>
      ${hasItems ? this.renderSeparator() : nothing}
    `;
  }

  /**
   * A name is cut when it is longer than the limit: with a limit of 20, one of 71 characters
   * becomes its first 20 and three dots, while one of exactly 20 stays whole. The full name then
   * goes into the tooltip and into aria-label, so that a screen reader does not read the cut one.
   */
  private renderItem(item: Breadcrumb, index: number, isLast: boolean) {
    const name = nameOf(item);
    const limit = this.maxLengthItems ?? name.length;
    const isCut = this.truncate && name.length > limit;
    const entry = html`
      <button
        class=${isLast ? 'active' : ''}
        aria-current=${isLast ? 'page' : nothing}
        aria-label=${isCut ? name : nothing}
        @click=${() => this.select(item, index)}
      >
        ${isCut ? `${name.slice(0, limit)}...` : name}
      </button>
    `;
    return html`
      ${
        isCut
          ? html`
              <zux-tooltip content=${escapeMarkup(name)} placement="bottom" ?hoverable=${isWebHost(this)}>${entry}</zux-tooltip>
            `
          : entry
      }
      ${isLast ? nothing : this.renderSeparator()}
    `;
  }

  /** `first` is the index of the first of these items in the whole path. */
  private renderFolded(items: Breadcrumb[], first: number): TemplateResult {
    // Names are not cut in the menu. The position within the slice is turned back into the index
    // in the whole path: with `first` 1, the second button reports 2, just as if its step had been
    // drawn in the row.
    const buttons = items.map((item, position) => ({
      text: escapeMarkup(nameOf(item)),
      handler: () => this.select(item, first + position),
    }));
    return html`
      <zux-context-menu placement="below" .contentButtons=${buttons}>
        <button class="button-collapse" aria-label=${translateKey('MORE')}>...</button>
      </zux-context-menu>
      ${this.renderSeparator()}
    `;
  }

  private renderSeparator() {
    return html`
      <span class="separator" aria-hidden="true">${this.separator}</span>
    `;
  }

  /**
   * Visible and folded steps both end here, so a listener need not know which of them was pressed.
   * The last step reports its click too.
   */
  private select(item: Breadcrumb, index: number): void {
    this.emit('itemSelected', { item, index });
  }
}

/**
 * Used for the row and for the menu, so that a step has the same name in both.
 */
const nameOf = (item: Breadcrumb): string => translateStoredText((typeof item === 'string' ? item : item.name) ?? '');

declare global {
  // Gives itemSelected its type for callers that create or query the element by its tag name.
  interface HTMLElementTagNameMap {
    'zux-breadcrumbs': Raising<
      ZuxBreadcrumbs,
      {
        itemSelected?: { item: Breadcrumb; index: number };
      }
    >;
  }
}
