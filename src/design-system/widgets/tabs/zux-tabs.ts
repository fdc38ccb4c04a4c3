/**
 * The tabs of a page, dialog or editor, beside or below each other. The element reports which tab was chosen, and the page
 * shows its content.
 */
import { type PropertyValues, html, nothing } from 'lit';
import { customElement, property, state } from 'lit/decorators.js';
import { classMap } from 'lit/directives/class-map.js';
import { repeat } from 'lit/directives/repeat.js';
import { nativeBridge } from '@core/platform/native-bridge';
import '../../foundation/components/zux-icon';
import '../../foundation/components/zux-ion-scroll';
import '../../foundation/components/zux-ripple-effect';
import type { ZuxRippleEffect } from '../../foundation/components/zux-ripple-effect';
import { isIOSDevice, isNativeShell, isSafariBrowser, isWebHost } from '@helpers/device';
import { translateStoredText } from '@helpers/text';
import { standardLanguageTag } from '@helpers/locales';
import { currentLanguageCode, translateKey } from '@helpers/texts';
import { animationsDisabled } from '@helpers/timelines';
import type { ContextMenuButton } from '../../foundation/overlays/overlay-options';
import { baseStyles } from '../../foundation/theme/base-styles';
import { type Raising, ZuxElement, type Watchers } from '../../foundation/zux-element';
import { itemKeys } from '../lists/item-keys';
import '../overlays/zux-context-menu';
import '../zux-badge';
import '../zux-tag';
import { tabsStyles } from './zux-tabs.styles';

export interface Tab {
  title?: string;
  icon?: string;
  iconColor?: string;
  iconOnlySize?: string;
  /** The name of an icon without a title, for screen readers. */
  label?: string;
  /** A badge on the tab: a number or a text, or true for a dot. */
  notif?: number | string | boolean | null;
  /**
   * Comes before the title as the tab's key, so tabs with changing titles can keep their elements.
   */
  value?: unknown;
}

const NEXT_KEYS = ['ArrowRight', 'ArrowDown'];
const PREVIOUS_KEYS = ['ArrowLeft', 'ArrowUp'];

@customElement('zux-tabs')
export class ZuxTabs extends ZuxElement {
  static override redrawsOnReturn = true;
  static override styles = [baseStyles, tabsStyles];
  /**
   * A later change of `initialIndex` moves the choice as `setTab` does, without a `tabSelected`
   * event.
   */
  static override watchers: Watchers<ZuxTabs> = { initialIndex: (tabs, value) => tabs.setTab(value) };

  @property({ attribute: false }) tabs: Tab[] = [];
  /** Further tabs, which appear behind the others while the tabs are edited. */
  @property({ attribute: false }) extraTabs: Tab[] = [];
  @property({ type: Number }) initialIndex = 0;
  @property({ type: Boolean, reflect: true }) vertical = false;
  @property({ type: Boolean }) isEditable = false;
  /** The entries of a tab's menu, by the tab's index. */
  @property({ attribute: false }) editableOptions: (index: number) => ContextMenuButton[] = () => [];
  @property({ type: Boolean }) disabled = false;
  @property({ attribute: false }) rippleEffect = true;

  /**
   * Counts the tabs first and then the extra ones: with two tabs, the first extra tab has index 2.
   */
  @state() private currentIndex = 0;
  /** Fonts, languages and the size of the window change the widths of tabs. */
  private readonly sizes = new ResizeObserver((entries) => {
    this.placeLine();
    // Only a new size of the whole element scrolls to the current tab. If a tab that merely
    // changed its width did so too, the bar would jump away from where the user has scrolled.
    if (entries.some(({ target }) => target === this)) this.showCurrent();
  });

  /** Marks a tab as chosen and brings it into view. */
  setTab(index: number): void {
    // The tab may be missing, for example before the first render. The index is stored all the
    // same, but nothing is scrolled.
    const tab = this.tabElements()[index];
    if (tab && index !== this.currentIndex) {
      const centered = { inline: 'center', block: 'nearest', behavior: animationsDisabled() ? 'auto' : 'smooth' } as const;
      tab.scrollIntoView(isSafariBrowser() ? undefined : centered);
    }
    this.currentIndex = index;
  }

  /**
   * Drops the tabs as well as the element itself. `connectedCallback` takes up only the element,
   * and `updated` adds the tabs.
   */
  override disconnectedCallback(): void {
    super.disconnectedCallback();
    this.sizes.disconnect();
  }

  override connectedCallback(): void {
    super.connectedCallback();
    this.sizes.observe(this);
  }

  /**
   * Set directly, because there are no tabs yet that could be scrolled into view.
   */
  protected override componentWillLoad(): void {
    this.currentIndex = this.initialIndex;
  }

  /**
   * A render can add tabs or change the active one, so new tabs are observed and the line is
   * measured again. This has to follow the render, since it reads real widths.
   */
  protected override updated(changed: PropertyValues): void {
    super.updated(changed);
    for (const tab of this.tabElements()) this.sizes.observe(tab);
    this.placeLine();
  }

  protected override render() {
    // With these keys, a tab keeps its element when another one is inserted before it: a finger on it still hits the same tab.
    const keys = itemKeys((this.tabs ?? []).map(({ value, title }, index) => value ?? title ?? index));
    const tabs = repeat(
      this.tabs ?? [],
      (_, index) => keys[index],
      (tab, index) => this.renderTab(tab, index, false),
    );
    // Extra tabs appear only in edit mode and in the horizontal form. Their indexes go on from
    // `keys.length`.
    const extraTabs = this.isEditable ? (this.extraTabs ?? []) : [];
    // This form has neither a scroll area nor a line, so `showCurrent` and `placeLine` find no
    // element and return early.
    if (this.vertical) {
      return html`
        <div class="outer-container-vertical" role="tablist" aria-orientation="vertical" @keydown=${this.onKey}>${tabs}</div>
      `;
    }
    // In edit mode the tablist role moves from the container to the element of `renderOwner`,
    // which names the tabs by their ids. Two tabs and one extra give 'tab-0 tab-1 tab-2', so the
    // ids in `renderTab` must keep this form.
    return html`
      <zux-ion-scroll class="scrolling-container relative" horizontalMode>
        ${this.isEditable ? renderOwner(keys.length + extraTabs.length) : nothing}
        <div class="outer-container" role=${this.isEditable ? nothing : 'tablist'} @keydown=${this.onKey}>
          ${tabs} ${extraTabs.map((tab, index) => this.renderTab(tab, keys.length + index, true))}
          <div class="line-container"></div>
        </div>
      </zux-ion-scroll>
    `;
  }

  private renderTab(tab: Tab, index: number, isExtra: boolean) {
    const isActive = index === this.currentIndex;
    // The Tab key should stop at one tab, and arrow keys reach the others. That is the active tab,
    // or the first one if the current index belongs to no tab, as with -1. Without this fallback
    // the keyboard couldn't enter the bar.
    const isFirstFocus = isActive || (index === 0 && !this.isTab(this.currentIndex));
    const size = tab.iconOnlySize ?? (this.vertical ? 'medium' : 'small');
    return html`
      <div class=${classMap({ 'tab-container': true, extra: isExtra, active: isActive })} role="presentation">
        <button
          role="tab"
          id="tab-${index}"
          aria-selected=${isActive}
          aria-label=${tab.label ?? nothing}
          aria-disabled=${this.disabled || nothing}
          tabindex=${isFirstFocus ? 0 : -1}
          @click=${(event: MouseEvent) => this.tabClicked(index, event)}
        >
          ${
            tab.icon
              ? html`
                  <zux-icon name=${tab.icon} size=${size} color=${tab.iconColor ?? nothing}></zux-icon>
                `
              : nothing
          }
          ${translateStoredText(tab.title ?? '')} ${this.isEditable ? nothing : this.renderNews(tab.notif, isActive)}
          ${
            this.rippleEffect && !isWebHost(this)
              ? html`
                  <zux-ripple-effect></zux-ripple-effect>
                `
              : nothing
          }
        </button>
        ${
          this.isEditable && !isExtra
            ? html`
                <zux-context-menu class="flex editable" .contentButtons=${this.editableOptions(index)}>
                  <zux-icon
                    name="more"
                    size=${size}
                    color=${tab.iconColor ?? nothing}
                    role="img"
                    aria-label=${translateKey('MORE')}
                  ></zux-icon>
                </zux-context-menu>
              `
            : nothing
        }
      </div>
    `;
  }

  private renderNews(news: Tab['notif'], isActive: boolean) {
    if (news === true) {
      return html`
        <zux-badge shape="dot"></zux-badge>
      `;
    }
    // Numbers of 0 or less become false and show nothing, while 1200 becomes '1,200' in English.
    // Texts pass unchanged, and an empty text, null or false shows nothing.
    const text = typeof news === 'number' ? news > 0 && news.toLocaleString(standardLanguageTag(currentLanguageCode())) : news;
    return text
      ? html`
          <zux-tag color=${isActive ? 'app-color' : nothing}>${text}</zux-tag>
        `
      : nothing;
  }

  /**
   * Returned in document order, which is also the order of the indexes, so `currentIndex` can be
   * used directly.
   */
  private tabElements(): HTMLElement[] {
    return Array.from(this.renderRoot.querySelectorAll<HTMLElement>('.tab-container'));
  }

  private isTab(index: number): boolean {
    return index >= 0 && index < (this.tabs?.length ?? 0) + (this.isEditable ? (this.extraTabs?.length ?? 0) : 0);
  }

  private tabClicked(index: number, event: MouseEvent): void {
    // The haptic feedback and the ripple come before the checks below, so a disabled or already
    // current tab gives them too.
    if (isNativeShell() && isIOSDevice()) void nativeBridge().haptics.impact('medium');
    // The click may land on the icon, but `currentTarget` is the button that holds the listener
    // and the ripple.
    const button = event.currentTarget as HTMLElement;
    button.querySelector<ZuxRippleEffect>('zux-ripple-effect')?.addRipple(event.pageX, event.pageY);
    // A click on the current tab does nothing, but a click on an extra tab always does something.
    if (this.disabled || (index === this.currentIndex && index < this.tabs.length)) return;
    // Raised before `setTab`, so that `prevIndex` is still the old tab. The length of `tabs` is
    // read again afterwards: if a listener has already added a third tab to two, index 2 now
    // counts as a tab and is chosen.
    this.emit('tabSelected', { prevIndex: this.currentIndex, nextIndex: index });
    // An extra tab is a button: the page decides which tab follows.
    if (index < this.tabs.length) this.setTab(index);
  }

  /**
   * Moves only the focus. The tab is chosen by the click that Enter or Space causes on a button.
   */
  private readonly onKey = (event: KeyboardEvent): void => {
    const buttons = Array.from(this.renderRoot.querySelectorAll<HTMLElement>('[role=tab]'));
    const index = buttons.indexOf(event.target as HTMLElement);
    // In a right-to-left row the next tab stands on the left, so the arrows swap. A vertical list
    // keeps its order.
    const isTurned = document.dir === 'rtl' && !this.vertical;
    const step = Number(NEXT_KEYS.includes(event.key)) - Number(PREVIOUS_KEYS.includes(event.key));
    // With six tabs and the focus on index 2, ArrowRight gives 3, or 1 from right to left, and End
    // gives 5. Other keys give -1.
    const next = { Home: 0, End: buttons.length - 1 }[event.key] ?? (step ? index + (isTurned ? -step : step) : -1);
    // Leaves the event alone if it came from something other than a tab, such as a menu, or if
    // there is no target. The focus therefore doesn't wrap: ArrowLeft on the first tab gives -1
    // and stays there.
    if (index < 0 || !buttons[next]) return;
    event.preventDefault();
    buttons[next].focus();
  };

  /** Scrolls only the bar with the tabs, not the page around it. */
  private showCurrent(): void {
    const bar = this.renderRoot.querySelector('zux-ion-scroll');
    const tab = this.tabElements()[this.currentIndex];
    if (!bar || !tab) return;
    const [around, own] = [bar.getBoundingClientRect(), tab.getBoundingClientRect()];
    // Adds the distance between the two centres. A bar from 0 with width 300 has its centre at
    // 150, and a tab from 320 with width 80 at 360, so the bar scrolls 210 further. The browser
    // stops at either end of the row.
    bar.scrollLeft += own.left + own.width / 2 - around.left - around.width / 2;
  }

  /**
   * Gives the line the width and left offset of the current tab. Without such a tab, the line
   * stays as it was.
   */
  private placeLine(): void {
    const line = this.renderRoot.querySelector<HTMLElement>('.line-container');
    const tab = this.tabElements()[this.currentIndex];
    if (!line || !tab) return;
    line.style.width = `${tab.offsetWidth}px`;
    line.style.translate = `${tab.offsetLeft}px`;
  }
}

/** Menus stand between the tabs. For screen readers, this list contains only the tabs. */
const renderOwner = (count: number) => html`
  <div role="tablist" aria-owns=${Array.from({ length: count }, (_, index) => `tab-${index}`).join(' ')}></div>
`;

declare global {
  interface HTMLElementTagNameMap {
    'zux-tabs': Raising<ZuxTabs, { tabSelected?: { prevIndex: number; nextIndex: number } }>;
  }
}
