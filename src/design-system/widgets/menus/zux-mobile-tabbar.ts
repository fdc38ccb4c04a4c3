/** The tabs at the lower edge of the phone. Those without room stand in a sheet, which the last tab opens. */
import { html, nothing } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import '../../foundation/components/zux-icon';
import { translateStoredText } from '@helpers/text';
import { translateKey } from '@helpers/texts';
import { openActionSheet } from '../../foundation/overlays/presenters';
import { baseStyles } from '../../foundation/theme/base-styles';
import { type Given, type Raising, ZuxElement } from '../../foundation/zux-element';
import '../zux-badge';
import { mobileTabbarStyles } from './zux-mobile-tabbar.styles';

/**
 * One tab, or one button of the sheet if the bar has no room for it.
 */
export interface TabItem {
  icon?: string;
  text?: string;
  /**
   * Any truthy value draws a dot on the icon, so a tab without an icon shows none. The sheet
   * receives the value itself.
   */
  notif?: boolean | number | string;
  /**
   * Runs on each accepted tap, also on the current tab, and before the events are sent.
   */
  handler?: (item: TabItem) => unknown;
}

/** Milliseconds within which a second tap counts as a mistake. */
const PAUSE = 500;

@customElement('zux-mobile-tabbar')
export class ZuxMobileTabbar extends ZuxElement {
  static override styles = [baseStyles, mobileTabbarStyles];

  @property({ attribute: false }) items?: TabItem[];
  /**
   * Includes the tab that opens the sheet.
   */
  @property({ type: Number }) maxTabs = 5;
  /**
   * Counts in the whole list. If it points at an item in the sheet, the tab that opens the sheet
   * is marked instead.
   */
  @property({ type: Number }) activeIndex = 0;

  /**
   * The time of the last accepted tap. It starts at -Infinity so that the first one passes,
   * however early it comes.
   */
  private tappedAt = -Infinity;

  /** Marks a tab as the current one, without sending events. */
  async setActiveIcon(index: number): Promise<void> {
    this.activeIndex = index;
    await this.updateComplete;
  }

  protected override render() {
    const items = this.items ?? [];
    const { shown } = this;
    return html`
      <nav class="tabs">
        ${items.slice(0, shown).map((item, index) =>
          this.renderTab({
            icon: item.icon,
            title: item.text && translateStoredText(item.text),
            hasNews: Boolean(item.notif),
            isActive: index === this.activeIndex,
            onTap: ({ timeStamp }) => this.onIconClick(item, index, timeStamp),
          }),
        )}
        ${
          items.length > shown
            ? this.renderTab({
                icon: 'menu',
                title: translateKey('MORE'),
                hasNews: items.slice(shown).some(({ notif }) => Boolean(notif)),
                isActive: this.activeIndex >= shown,
                onTap: () => this.onShowMore(),
              })
            : nothing
        }
      </nav>
    `;
  }

  /** The number of items that have a tab of their own. */
  private get shown(): number {
    // Once the items exceed the maximum, one place goes to the tab for the rest: with a maximum of
    // 5, five items give 5 and six give 4.
    return (this.items?.length ?? 0) > this.maxTabs ? this.maxTabs - 1 : this.maxTabs;
  }

  private renderTab(tab: { icon?: string; title?: string; hasNews: boolean; isActive: boolean; onTap: (event: Event) => void }) {
    return html`
      <button class=${tab.isActive ? 'active' : ''} aria-current=${tab.isActive ? 'page' : nothing} @click=${tab.onTap}>
        ${
          tab.icon
            ? html`
                <span class="icon">
                  <zux-icon name=${tab.icon}></zux-icon>
                  ${
                    tab.hasNews
                      ? html`
                          <zux-badge shape="dot"></zux-badge>
                        `
                      : nothing
                  }
                </span>
              `
            : nothing
        }
        ${
          tab.title
            ? html`
                <span class="title">${tab.title}</span>
              `
            : nothing
        }
      </button>
    `;
  }

  /**
   * Handles taps in the bar and choices in the sheet. The latter pass no time; performance.now()
   * fits because event timestamps use the same clock. After a tap accepted at 1000, one at 1300 is
   * dropped and one at 1500 counts; dropped taps do not extend the pause.
   */
  private onIconClick(item: TabItem, index: number, time = performance.now()): void {
    if (time - this.tappedAt < PAUSE) return;
    this.tappedAt = time;
    // The handler runs before the comparison, so if it calls setActiveIcon with this index,
    // currentTabClicked is sent instead of tabChanged.
    item.handler?.(item);
    if (index === this.activeIndex) {
      this.emit('currentTabClicked');
      return;
    }
    this.activeIndex = index;
    this.emit('tabChanged', item);
  }

  private onShowMore(): void {
    const { shown } = this;
    const buttons = (this.items ?? []).slice(shown).map((item, position) => {
      // The sheet holds the tail of the list, so the position is shifted: with four tabs shown,
      // its second button stands for index 5.
      const index = shown + position;
      const isActive = index === this.activeIndex;
      return {
        text: translateStoredText(item.text),
        icon: item.icon,
        notif: item.notif,
        iconColor: isActive ? 'app-color' : 'stable',
        textClass: isActive ? 'app-color' : null,
        // The choice takes the same path as a tap in the bar. Opening the sheet neither starts the
        // pause nor changes the current tab.
        handler: () => this.onIconClick(item, index),
      };
    });
    void openActionSheet(buttons);
  }
}

declare global {
  interface HTMLElementTagNameMap {
    'zux-mobile-tabbar': Raising<
      ZuxMobileTabbar,
      {
        tabChanged: Given;
      }
    >;
  }
}
