/**
 * Titles that open the content below them, or that run an action: for menus, and for the sections of editors. The content
 * of an entry is the caller's element in the slot with the entry's title as its name.
 */
import { type TemplateResult, html, nothing } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import { loadElement } from '../../element-registry';
import { renderButtonFromConfig } from '../../foundation/components/render-button';
import '../../foundation/components/zux-icon';
import type { ButtonConfig } from '@helpers/actions';
import { standardLanguageTag } from '@helpers/locales';
import { escapeMarkup } from '@helpers/markup';
import { currentLanguageCode, translateKey } from '@helpers/texts';
import { animationsDisabled } from '@helpers/timelines';
import { baseStyles } from '../../foundation/theme/base-styles';
import { colorValue } from '../../foundation/theme/color-value';
import { ZuxElement, type Watchers } from '../../foundation/zux-element';
import { type TagElement, renderTag } from '../render-tag';
import '../zux-badge';
import '../zux-tooltip';
import '../zux-truncate';
import { accordionStyles } from './zux-accordion.styles';

/**
 * An entry as the caller gives it. Its slot, or else its title, is also the key under which the
 * open state survives a new list, so it must be unique: of two entries with the same key, the
 * state of the last one is taken for both.
 */
export interface AccordionEntry {
  /** The text key of the title, and the name of the slot for the content, unless `slot` names it. */
  title?: string;
  /** Tells entries with the same title apart. */
  slot?: string;
  /** Whether the entry is open or, for an entry with a handler, the current one. */
  selected?: boolean;
  /** Opens the entry once, when it first appears. */
  initialSelected?: boolean;
  /** Makes the entry an action without content. */
  handler?: (event?: Event) => unknown;
  /**
   * The name of the icon before the title. A dot for `notif` is drawn even without it.
   */
  icon?: string;
  /**
   * Has an effect only together with `icon`.
   */
  iconColor?: string;
  /** The colour of the title. */
  color?: string;
  /** A number is shown as such; any other value shows a dot. */
  notif?: unknown;
  /**
   * Shown at the end of the row, but only if `tagElements` is not set.
   */
  badge?: TagElement | null;
  tagElements?: TagElement | null;
  /**
   * Shown after the title from 0 upwards; a negative number hides it.
   */
  subItemCount?: number;
  /**
   * A text key. The line stands outside the body, so it stays visible while the entry is closed.
   */
  subTitle?: string;
  /**
   * These stand beside the title button, not inside it, so that pressing one does not open or
   * close the entry.
   */
  actionButtons?: ButtonConfig[];
  /**
   * Draws a line below the entry. In side menus the styles hide it after the last one.
   */
  hasDivider?: boolean;
  /** Covers the content, so that it can neither be read nor used. */
  blurContent?: boolean;
}

/** An entry as it is drawn. `given` is the last value that the caller has set for `selected`. */
interface AccordionItem extends AccordionEntry {
  /**
   * Compared strictly with the next value, so a change from undefined to false counts as a new
   * value and closes the entry.
   */
  given?: boolean;
}

/**
 * The one key for both purposes: finding an entry's earlier state in readEntries and naming its
 * slot in renderBody. The two must agree, or content and state would belong to different entries.
 */
const slotOf = ({ slot, title = '' }: AccordionEntry): string => slot ?? title;

@customElement('zux-accordion')
export class ZuxAccordion extends ZuxElement {
  static override styles = [baseStyles, accordionStyles];
  static override watchers: Watchers<ZuxAccordion> = { entries: (accordion) => accordion.readEntries() };

  @property({ attribute: false }) entries: AccordionEntry[] = [];
  /**
   * The entries with their present state, derived from `entries` by readEntries and changed by
   * clicks. Rendering reads this list, so a value set here lasts until the entries are read again.
   */
  @property({ attribute: false }) items: AccordionItem[] = [];
  /** Only the caller decides which entries are open. Otherwise the user's choice holds until the caller sets a new value. */
  @property({ type: Boolean }) forceEntryUpdate = false;
  /** The icons of closed and of open entries. */
  @property({ attribute: false }) iconPairLeft?: [closed: string, open: string] | null;
  @property({ attribute: false }) iconPairRight?: [closed: string, open: string] | null;
  /**
   * If off, opening an entry closes the others that have content.
   */
  @property({ type: Boolean }) allowMultipleSelection = false;
  @property({ type: Boolean }) masterSearch = false;
  /**
   * The longest title that is drawn as plain text; longer ones are cut and get a tooltip.
   */
  @property({ type: Number }) maxTitleCharacters = 17;
  @property({ type: Boolean }) showBottomBorder = false;
  /**
   * Reflected because the styles select on the attribute of the host.
   */
  @property({ type: Boolean, reflect: true }) disabled = false;
  /**
   * Adds the class active-title-sub to open titles, which the styles use when the host has the
   * class side-menu-sub.
   */
  @property({ type: Boolean }) isSubMenu = false;
  /**
   * Read once for each element, when it is created; a later change of the setting does not reach
   * it.
   */
  @property({ attribute: false }) animated = !animationsDisabled();

  protected override componentWillLoad(): void {
    this.readEntries();
  }

  /**
   * Merges a new list with the state that the user has left. Say an entry came with selected true
   * and the user closed it: the same true again equals `given`, so it stays closed, while false
   * and then true opens it. With forceEntryUpdate each reading takes the caller's value and so
   * overrides earlier clicks. `initialSelected` counts only for a key that the previous list did
   * not have, so an entry that was removed and comes back opens again.
   */
  protected readEntries(): void {
    const known = new Map(this.items.map((item) => [slotOf(item), item]));
    this.items = (this.entries ?? []).map((entry) => {
      const item = known.get(slotOf(entry));
      const isNews = this.forceEntryUpdate || !item || item.given !== entry.selected;
      const opens = !item && entry.initialSelected;
      return { ...entry, given: entry.selected, selected: Boolean(opens || (isNews ? entry.selected : item.selected)) };
    });
  }

  protected override render() {
    return html`
      ${this.masterSearch ? this.renderSearch() : nothing} ${this.items.map((item, index) => this.renderEntry(item, index))}
    `;
  }

  private renderEntry(item: AccordionItem, index: number) {
    return html`
      <div class=${this.showBottomBorder ? 'bordered' : nothing}>
        ${this.renderTitle(item, index)}
        ${
          item.subTitle
            ? html`
                <div class="sub-title">${translateKey(item.subTitle)}</div>
              `
            : nothing
        }
        ${item.handler ? nothing : this.renderBody(item, index)}
        ${
          item.hasDivider
            ? html`
                <hr />
              `
            : nothing
        }
      </div>
    `;
  }

  /**
   * Draws the row with its button. An entry with content reports its state through aria-expanded,
   * while one with a handler has no body to point at and uses aria-current instead. The class
   * holds-selected goes to an entry that the caller wants open but that the user has closed,
   * directly or by opening another one. The button gets aria-disabled rather than disabled and so
   * can still be focused and clicked, which is why onAccordionClick checks `disabled` itself.
   */
  private renderTitle(item: AccordionItem, index: number) {
    const isOpen = Boolean(item.selected && !item.handler);
    const title = translateKey(item.title ?? '');
    const color = colorValue(item.color);
    const classes = [
      'title-container',
      isOpen ? (this.isSubMenu ? 'active-title active-title-sub' : 'active-title') : '',
      item.selected && item.handler ? 'selected-handler-item' : '',
      item.given && !item.selected ? 'holds-selected' : '',
    ];
    return html`
      <div class=${classes.filter(Boolean).join(' ')} style=${color ? `color:${color}` : nothing}>
        <button
          class="title"
          aria-expanded=${item.handler ? nothing : isOpen}
          aria-controls=${item.handler ? nothing : `body-${index}`}
          aria-current=${item.handler && item.selected ? 'page' : nothing}
          aria-disabled=${this.disabled || nothing}
          @click=${(event: Event) => this.onAccordionClick(item, index, event)}
        >
          ${item.handler ? nothing : this.renderStateIcon(this.iconPairLeft, isOpen)} ${this.renderIcon(item)}
          ${this.renderText(title)}
          ${
            (item.subItemCount ?? -1) >= 0
              ? html`
                  <span class="count">${item.subItemCount}</span>
                `
              : nothing
          }
        </button>
        ${this.renderEnd(item, isOpen)}
      </div>
    `;
  }

  private renderStateIcon(pair: [string, string] | null | undefined, isOpen: boolean) {
    if (!pair) return nothing;
    return html`
      <zux-icon class="state-icon" name=${pair[isOpen ? 1 : 0]}></zux-icon>
    `;
  }

  /**
   * Numbers are left to renderEnd, which shows them as a badge. So true or the text '3' gives a
   * dot here, 3 gives a badge there, and 0 gives neither.
   */
  private renderIcon({ icon, iconColor, notif }: AccordionItem) {
    const hasDot = Boolean(notif) && typeof notif !== 'number';
    if (!icon && !hasDot) return nothing;
    return html`
      <span class="icon">
        ${
          icon
            ? html`
                <zux-icon name=${icon} color=${iconColor ?? nothing}></zux-icon>
              `
            : nothing
        }
        ${
          hasDot
            ? html`
                <zux-badge shape="dot"></zux-badge>
              `
            : nothing
        }
      </span>
    `;
  }

  /**
   * With the default limit, a title of 17 characters stays plain and one of 18 is cut. A screen
   * reader then gets the whole title from the hidden span, and the tooltip with the cut text is
   * hidden from it, so that the title is not read twice. The span takes the raw title because Lit
   * escapes text itself; the two content attributes get the escaped form.
   */
  private renderText(title: string) {
    if (title.length <= this.maxTitleCharacters) {
      return html`
        <span class="text">${title}</span>
      `;
    }
    const whole = escapeMarkup(title);
    return html`
      <span class="told">${title}</span>
      <zux-tooltip aria-hidden="true" content=${whole} placement="right" hoverable>
        <zux-truncate class="text" content=${whole} maxLength=${this.maxTitleCharacters}></zux-truncate>
      </zux-tooltip>
    `;
  }

  /**
   * Draws what stands after the title, or nothing at all if there is neither button, count, tag
   * nor state icon. The state icon is placed outside .end, because the styles raise .end above the
   * pressable layer of the row and the icon is no control of its own.
   */
  private renderEnd(item: AccordionItem, isOpen: boolean) {
    const count = typeof item.notif === 'number' && item.notif ? item.notif : 0;
    const tag = item.tagElements ?? item.badge;
    const hasState = this.iconPairRight && !item.handler;
    if (!item.actionButtons?.length && !count && !tag && !hasState) return nothing;
    return html`
      <span class="end" @closeTooltip=${this.onTooltipClose}>
        ${item.actionButtons?.map(renderButtonFromConfig)}
        ${
          count
            ? html`
                <zux-badge text=${count.toLocaleString(standardLanguageTag(currentLanguageCode()))}></zux-badge>
              `
            : nothing
        }
        ${tag ? renderTag(tag) : nothing}
      </span>
      ${hasState ? this.renderStateIcon(this.iconPairRight, isOpen) : nothing}
    `;
  }

  /**
   * The slot is drawn for closed entries too, and the class closed merely hides it, so the
   * caller's element keeps its state. The id must match aria-controls in renderTitle. For blurred
   * content, inert keeps focus and clicks out, and the class relative makes the blur layer cover
   * this entry's content and no more.
   */
  private renderBody(item: AccordionItem, index: number): TemplateResult {
    const { selected, blurContent } = item;
    return html`
      <div id="body-${index}" class="body ${selected ? '' : 'closed'} ${this.animated ? 'animated' : ''}">
        <div class=${blurContent ? 'relative' : nothing}>
          <div ?inert=${Boolean(blurContent)}><slot name=${slotOf(item)}></slot></div>
          ${
            blurContent
              ? html`
                  <div class="blur-layer"></div>
                `
              : nothing
          }
        </div>
      </div>
    `;
  }

  /**
   * Loading the field is not awaited, so the markup may stand before the element is defined; the
   * browser upgrades it afterwards. Nothing is filtered here: the text goes out as
   * searchInputChanged, and the caller has to supply the matching entries.
   */
  private renderSearch() {
    void loadElement('zux-form-input');
    return html`
      <div class="search">
        <zux-form-input
          size="medium"
          icon-prefix="search"
          placeholder=${translateKey('SEARCH')}
          hideOptional
          @inputChanged=${this.onSearch}
        ></zux-form-input>
      </div>
    `;
  }

  /**
   * A handler entry reports its index first and then runs; its `selected` stays as it is until the
   * caller passes new entries. For the others, accordionSelected is sent before the items change,
   * so a listener still finds the old state in `items`.
   */
  private onAccordionClick(item: AccordionItem, index: number, event: Event): void {
    if (this.disabled) return;
    if (item.handler) {
      this.emit('accordionHandlerClicked', { index });
      item.handler(event);
      return;
    }
    const selected = !item.selected;
    this.emit('accordionSelected', { index, selected });
    // A new array is needed because Lit compares properties by identity. Handler entries are
    // passed through unchanged, so opening a section does not unmark the current page.
    this.items = this.items.map((other, at) => {
      if (at === index) return { ...other, selected };
      return this.allowMultipleSelection || other.handler ? other : { ...other, selected: false };
    });
  }

  private onSearch(event: CustomEvent<string>): void {
    event.stopPropagation();
    this.emit('searchInputChanged', event.detail);
  }

  /**
   * Stops the event of the inner element and sends it on under the accordion's own name, so that
   * listeners further out do not get both.
   */
  private onTooltipClose(event: CustomEvent<{ name: string }>): void {
    event.stopPropagation();
    this.emit('tooltipClosed', event.detail);
  }
}
