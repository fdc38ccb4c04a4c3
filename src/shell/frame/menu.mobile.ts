import { NgTemplateOutlet } from '@angular/common';
import { CUSTOM_ELEMENTS_SCHEMA, Component, ViewEncapsulation, computed, signal, viewChild } from '@angular/core';
import { RouterOutlet } from '@angular/router';
import { TranslatePipe } from '@core/services/translate.pipe';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-icon';
import type { ZuxIonScroll } from '@design-system/foundation/components/zux-ion-scroll';
import '@design-system/foundation/components/zux-loader';
import { scrollAreaIn } from '@helpers/dom';
import { renewKeptCode } from '@core/platform/kept-code';
import { loadAhead } from '@helpers/load-ahead';
import '@design-system/widgets/menus/zux-mobile-tabbar';
import '@design-system/widgets/zux-avatar';
import '@design-system/widgets/zux-badge';
import '@design-system/widgets/zux-header';
import '@design-system/widgets/zux-img';
import '@design-system/widgets/zux-items';
import '@design-system/widgets/zux-navbar';
import '@design-system/widgets/zux-zebra';
import type { CustomAppPage } from '@models/custom-app.model';
import { fromEvent, startWith } from 'rxjs';
import type { MobileMenuItem } from '../menus/menu-items';
import { BaseMobileMenuPage } from './base-mobile-menu.page';
import { FrameBannersComponent } from './frame-banners.component';

type Direction = 'forward' | 'backward';
/** Each direction has two names, as a browser does not repeat an animation when its name stays the same. */
type Transition = 'initial' | Direction | `${Direction}2`;

const TWINS: Record<Transition, Transition> = {
  initial: 'initial',
  forward: 'forward2',
  forward2: 'forward',
  backward: 'backward2',
  backward2: 'backward',
};
/** In milliseconds. */
const SCROLL_TIME = 200;

interface HeaderButton {
  icon: string;
  /** A text or its key. */
  label: string;
  badge?: string;
  press(): unknown;
}

/** The frame on the phone: the header, the page, and the tab bar. */
@Component({
  selector: 'menu-page',
  imports: [NgTemplateOutlet, RouterOutlet, TranslatePipe, FrameBannersComponent],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  encapsulation: ViewEncapsulation.None,
  templateUrl: './menu.mobile.html',
  styleUrl: './menu.mobile.css',
})
export class MenuPageComponent extends BaseMobileMenuPage {
  protected readonly appId = this.coreConfig.getAppId();
  protected readonly mobileMenuItems = signal<MobileMenuItem[]>([]);
  protected readonly activeIndex = signal(0);
  /** The number of unread chat messages. */
  protected readonly unreadNumbers = signal(0);
  protected readonly isMore = signal(false);
  protected readonly useCustomHome = signal(false);
  protected readonly customApp = computed(() => this.utils.customApp);
  /** The tab bar is hidden while the keyboard is open. */
  protected readonly hideTab = signal(false);
  protected readonly pageTransition = signal<Transition | undefined>(undefined);

  protected readonly hideTabbar = computed(() => this.customApp()?.hideTabbar === true);
  protected readonly hideSearch = computed(() => this.hideTabbar() || this.customApp()?.hideSearch === true);
  protected readonly hideChat = computed(() => this.hideTabbar() || this.customApp()?.hideChat === true);
  protected readonly showCalendar = computed(() => this.permissions().canViewCalendar && !this.hideTabbar());
  protected readonly canChatSingleOrMultiple = computed(() => {
    const { canChatSingle, canChatMultiple } = this.permissions();
    return canChatSingle || canChatMultiple || this.authentication.isAdmin();
  });
  /** Whether the tab bar has a tab for chats, on which a dot shows unread messages. */
  private readonly hasChatTab = computed(() => this.mobileMenuItems().some(({ name }) => name === 'chats'));
  protected readonly hasSecondaryHeader = computed(() => this.mobileMenuItems()[this.activeIndex()]?.secondaryHeader === true);

  protected readonly startButtons = computed((): HeaderButton[] => [
    ...(this.canScan && !this.hideSearch() && !this.hideChat()
      ? [{ icon: 'scan', label: 'SCANCODE', press: () => this.showBarcodeScanner() }]
      : []),
    ...this.topPages('left'),
  ]);
  protected readonly endButtons = computed((): HeaderButton[] => {
    const { directory } = this;
    const calendar = { icon: 'calendar', label: 'CALENDAR', press: () => this.goTo('calendar') };
    const search = { icon: 'search', label: 'SEARCH', press: () => this.utils.showSearchPage() };
    const chat = {
      icon: 'chat',
      label: 'ZUVEXACHAT',
      badge: this.hasChatTab() ? '' : this.getUnreadText(),
      press: () => this.onShowChat(),
    };
    return [
      ...this.topPages('right'),
      ...(this.showCalendar() && directory.canOpen('calendar') ? [calendar] : []),
      ...(this.hideSearch() ? [] : [search]),
      ...(this.canChatSingleOrMultiple() && !this.hideChat() && directory.canOpen('chats') ? [chat] : []),
    ];
  });

  private readonly outlet = viewChild(RouterOutlet);
  private transition: Transition = 'initial';
  private previousTransition?: Transition;
  private tabChanged = false;
  private isZebraScanning = false;

  protected override start(): void {
    super.start();
    // Another page has no focused field, so the keyboard is closed.
    this.follow(this.utils.navigationEnded$, () => this.hideTab.set(false));
    if (this.isNativeMobile && this.coreConfig.isIOS()) {
      for (const [name, isOpen] of [
        ['keyboardWillShow', true],
        ['keyboardWillHide', false],
      ] as const)
        this.follow(fromEvent(window, name), () => this.hideTab.set(isOpen));
    }
    this.updateHeaderButtons();
    loadAhead(() => import('./more.page'));
    // Loads the code for offline use, also later when the network was missing at the start.
    this.follow(this.network.connectionChange$.pipe(startWith(null)), () => loadAhead(renewKeptCode));
  }

  protected override openLinkOfStart(): void {
    super.openLinkOfStart();
    void this.attempt(() => this.navigation.processDeepLinkPostLogin());
  }

  // The header

  protected updateHeaderButtons(): void {
    this.isMore.set(this.navigation.currentPath === '/menu/more');
    this.useCustomHome.set(this.session.tenant?.['useCustomHome'] === true);
  }

  protected getUnreadText(): string {
    const count = this.unreadNumbers();
    return count > 9 ? '9+' : String(count || '');
  }

  /** Opens the user's page; in clients without that page, a menu for the account. */
  protected async onShowProfile(): Promise<void> {
    if (this.directory.hasPage('profile')) return this.goTo('profile');
    // Every entry gets an icon, so that the texts are aligned.
    const buttons = this.profileFooterOptions()
      .filter(({ isVisible }) => !isVisible || isVisible())
      .map((option) => ({ icon: 'user', ...option }));
    await this.dialog.actionsheet({ buttons });
  }

  protected onShowChat(): void {
    if ('showChatPage' in this.utils) void this.directory.call('showChatPage');
    else void this.goTo('chats');
  }

  protected onOpenTopPage(page: CustomAppPage): Promise<unknown> {
    return this.utils.onPageWithFlowClicked(page);
  }

  /** Looks up a code that the built-in scanner has read. Further codes are ignored until that is done. */
  protected async onZebraScanSuccess(code?: string): Promise<void> {
    if (!code) return;
    if (this.session.isProductBatchAisleOpened) return this.utils.zebranScanned$.emit(code);
    if (this.isZebraScanning) return;
    this.isZebraScanning = true;
    await this.attempt(() => this.utils.onCheckProductBatch(code));
    this.isZebraScanning = false;
  }

  // Tabs

  protected override updateAppTabs(): void {
    this.mobileMenuItems.set(this.menus.getTabs());
    const { direct = 0, team = 0 } = (this.session.inAppBadges['_communicate'] ?? {}) as Record<string, number | undefined>;
    this.unreadNumbers.set(direct + team);
    this.updateActiveAppTab();
  }

  /** Marks the tab of the present page. A page without a tab keeps the one from which it was opened. */
  protected override updateActiveAppTab(): void {
    const { currentPath } = this.navigation;
    const isShown = ({ name }: { name?: unknown }): boolean => `${currentPath}/`.startsWith(`/menu/${name}/`);
    const tabs = this.mobileMenuItems();
    const isBelowMore = this.session.moreItems?.some((item) => isShown(item as MobileMenuItem));
    const index = tabs.findIndex((tab) => isShown(tab) || (tab.name === 'more' && isBelowMore));
    if (index >= 0) this.activeIndex.set(index);
  }

  protected override onNavigationEnd(): void {
    super.onNavigationEnd();
    this.updateHeaderButtons();
  }

  protected async onTabChange({ name }: MobileMenuItem): Promise<void> {
    const { url } = this.router;
    const former = this.activeIndex();
    const next = this.mobileMenuItems().findIndex((tab) => tab.name === name);
    this.transition = next < former ? 'backward' : 'forward';
    this.tabChanged = true;
    this.activeIndex.set(next);
    this.isMore.set(name === 'more');
    try {
      await this.goTo(name);
    } finally {
      // When the page could not be opened, the former tab is marked again.
      if (this.router.url === url) this.activeIndex.set(former);
      this.updateHeaderButtons();
    }
  }

  /** A tap on the marked tab scrolls to the top of its page, or leads back to it from a page without a tab. */
  protected onCurrentTabClicked(): void {
    const tab = this.mobileMenuItems()[this.activeIndex()];
    if (tab && this.navigation.currentPath !== `/menu/${tab.name}`) return void this.goTo(tab.name);
    void scrollAreaIn<ZuxIonScroll>(this.el.nativeElement.querySelector('.pages'))?.scrollToPoint(0, 0, SCROLL_TIME);
  }

  protected onPageShown(): void {
    this.pageTransition.set(this.getPageTransition(this.outlet()));
  }

  /** The animation of the new page. Only a change of the tab has one. */
  protected getPageTransition(outlet?: { isActivated: boolean }): Transition | undefined {
    if (!outlet?.isActivated || !this.tabChanged) return undefined;
    if (this.previousTransition === this.transition) this.transition = TWINS[this.transition];
    this.previousTransition = this.transition;
    this.tabChanged = false;
    return this.transition;
  }

  protected override onCustomAppChanged(): void {
    super.onCustomAppChanged();
    void this.goTo('');
  }

  private topPages(side: 'left' | 'right'): HeaderButton[] {
    const pages = (this.customApp()?.topPages ?? []).filter((page) => (page.side ?? 'left') === side);
    return pages.map((page) => ({ icon: page.icon ?? 'pages', label: page.text ?? '', press: () => this.onOpenTopPage(page) }));
  }

  private get canScan(): boolean {
    const { hasWorkflow, canViewWaitlist, canViewProductBatch, hasQuelm } = this.permissions();
    return hasWorkflow || canViewWaitlist || canViewProductBatch || hasQuelm;
  }
}
