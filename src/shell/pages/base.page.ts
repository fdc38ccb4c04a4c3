/**
 * The base of nearly every page: its services, its place in the frame or in a modal, its tabs, and events of the
 * application. The constructor calls `getHostParams` and `initExtraProviders` before the fields of the subclass are
 * initialised, so fields that these methods set must have no initialiser.
 */
import { Location } from '@angular/common';
import { ApplicationRef, Directive, type OnInit, inject, model, output, signal } from '@angular/core';
import { ActivatedRoute, NavigationEnd, NavigationSkipped, type Params, Router } from '@angular/router';
import { CacheService } from '@core/data/offline/cache.service';
import { ActivityService } from '@core/services/activity.service';
import { ConfigService } from '@core/services/config.service';
import { GeolocationService } from '@core/services/geolocation.service';
import { PromiseService } from '@core/services/promise.service';
import { PushService } from '@core/services/push.service';
import { TrackService } from '@core/services/track.service';
import type { ButtonConfig } from '@helpers/actions';
import { closestElement, scrollAreaIn } from '@helpers/dom';
import { animateSidePanelFullscreen } from '@helpers/effects';
import { isDeepEqual } from '@helpers/objects';
import { getTimelineFactory } from '@helpers/timelines';
import type { ZuxIonModal } from '@design-system/foundation/overlays/zux-ion-modal';
import { combineLatest, distinctUntilChanged, filter, map } from 'rxjs';
import { PagePart } from './page-part';
import { type Back, type StandingPage, standingPages } from './standing-pages';

export interface PageTab {
  title: string;
  value: string;
}

/** The event of the tab bar. */
export interface TabChange {
  detail: { prevIndex: number; nextIndex: number };
}

/** The event of the refresher, which turns until it is told that the page has been read again. */
export interface PullEvent {
  target: { complete(): unknown };
}

interface TabBar extends HTMLElement {
  selectedIndex?: number;
}

const COMMENTS_WIDTH = 320;
const AFTER_TAB_CHANGE = 300;
const BEFORE_TAB_IS_SEEN = 1500;
const MENU = '/menu/';
const OLD: Back = { isOld: true, isOtherDay: false, written: new Set() };

@Directive()
export abstract class BasePage extends PagePart implements OnInit {
  /** Emitted when the page stands beside another one and wants to be closed. Listening is optional. */
  readonly quickviewClosed = output<void>();
  /** Listening is optional. */
  readonly toggleFullscreen = output<void>();

  protected readonly geoloc = inject(GeolocationService);
  protected readonly cache = inject(CacheService);
  protected readonly dataConfig = inject(ConfigService);
  protected readonly promise = inject(PromiseService);
  protected readonly push = inject(PushService);
  protected readonly track = inject(TrackService);
  private readonly activity = inject(ActivityService);
  protected readonly route = inject(ActivatedRoute);
  protected readonly router = inject(Router);
  protected readonly location = inject(Location);
  protected readonly appRef = inject(ApplicationRef);

  protected readonly isNativeMobile = this.coreConfig.isNativeMobile();
  protected readonly buttons = signal<ButtonConfig[]>([]);
  protected readonly seeAllButton = signal<ButtonConfig[]>([]);

  readonly tabs = signal<PageTab[]>([]);
  readonly selectedTab = signal<PageTab | undefined>(undefined);
  readonly selectedTabIndex = signal(0);
  protected navEl?: TabBar;
  /** The device keeps the tab that was open last under this name, "….selectedTabIndex". Without it the first one opens. */
  protected tabsKeptAs?: string;
  /** The side from which the content of the next tab slides in. */
  protected readonly tabsAnimationParams = signal(slideFrom('right'));

  // Set by the code that opens the page in a modal.
  readonly isModal = signal(false);
  readonly isModalWithMenu = signal(false);
  readonly isQuickview = model(false);
  readonly closeIcon = signal<string | undefined>(undefined);
  readonly isAnimationFinished = signal(false);

  readonly showComments = signal(false);
  readonly totalCommentsCount = signal(0);
  readonly hasUnreadComments = signal(false);
  /** False while the page is kept for later and another one is open. */
  protected readonly isOnScreen = signal(true);
  /** True while the page covers the side menu. */
  protected readonly pageExpanded = signal(false);

  protected modalElement?: ZuxIonModal | null;
  protected menuPageEl?: HTMLElement | null;
  protected menuPageHeaderEl?: HTMLElement | null;
  protected sideMenuEl?: HTMLElement | null;

  protected sorts;
  protected permissions;
  protected currentUser;
  protected isAdmin: boolean;
  protected gridDisplayTypes = ['card-list', 'card-cell'];
  protected appColor = 'app-color';
  /** The address of the page, without its parameters. */
  protected routeUrl = '';

  /** Set when a link or a notification leads to this page, which may be kept from before. */
  private isAwaited = false;
  private readonly standing: StandingPage = {
    element: this.el.nativeElement,
    readAt: Date.now(),
    isBehind: false,
    isGuarded: this.canDeactivate !== BasePage.prototype.canDeactivate || 'beforeDismiss' in this,
    onBack: (back) => this.onBack(back),
  };

  private readonly statusTapListener = () => this.onScrollToTop();
  /** True for the first page of the client when it is created after the router has finished its navigation. */
  private readonly isLate = this.route.component === this.constructor && !this.router.currentNavigation();

  constructor() {
    super();
    Object.assign(this, this.getHostParams());
    const { utils, dialog } = this;
    // A kept page can be shown again for another record; its address then changes.
    this.addSubscription(this.route.url, () => {
      const url = pathOf(this.router.url);
      if (url !== this.routeUrl) this.standing.readAt = Date.now();
      this.routeUrl = url;
    });
    standingPages.add(this.standing);
    this.addSubscriptions([
      { event: utils.scrollToTop$, handler: () => this.onScrollToTop() },
      {
        event: this.router.events.pipe(filter((event) => event instanceof NavigationEnd)),
        handler: () => this.onNavigationEnd(),
      },
      {
        event: this.router.events.pipe(filter((event) => event instanceof NavigationSkipped)),
        handler: () => this.isAwaited && this.onNavigationEnd(),
      },
      { event: utils.backButton$, handler: () => this.onBackButton() },
      { event: utils.inAppBadgesUpdated$, handler: () => this.onInAppBadgesUpdated() },
    ]);
    this.addSubscription(utils.goTo$, ({ path }) => (this.isAwaited = `${MENU}${path}` === this.routeUrl));
    this.addSubscription(dialog.modalOpened$, (modal) => this.onModalToggled(modal, true));
    this.addSubscription(dialog.modalClosed$, (modal) => this.onModalToggled(modal, false));
    this.initExtraProviders();
    this.sorts = utils.getDefaultSorts();
    this.permissions = utils.getPermissions();
    this.currentUser = this.session.user;
    this.isAdmin = this.authentication.isAdmin();
  }

  ngOnInit(): void {
    const element = this.el.nativeElement;
    this.modalElement = closestElement<ZuxIonModal>(element, 'zux-ion-modal');
    this.menuPageEl = closestElement(element, 'menu-page');
    this.menuPageHeaderEl = this.menuPageEl?.querySelector('zux-header');
    // Pages inside a page with a menu of its own use that menu.
    this.sideMenuEl = (closestElement(element, '.with-menu') ?? this.menuPageEl)?.querySelector('.menu');
    this.seeAllButton.set([
      {
        text: this.translate.get('SEEALL'),
        color: 'app-color',
        fill: 'transparent',
        animated: false,
        handler: () => this.onSeeAll(),
      },
    ]);
    this.setBasePageLayout();
    addEventListener('statusTap', this.statusTapListener);
    if (this.isLate) queueMicrotask(() => this.onNavigationEnd());
  }

  override ngOnDestroy(): void {
    super.ngOnDestroy();
    removeEventListener('statusTap', this.statusTapListener);
    standingPages.delete(this.standing);
  }

  // For subclasses to override

  protected initExtraProviders(): void {}

  /** Values that become members of the page. */
  protected getHostParams(): object | undefined {
    return undefined;
  }

  protected onBackButton(): void {}

  /** Called when the page is left and kept, and when it is shown again. */
  protected onSeen(_isOnScreen: boolean): void {}

  /** Called when the page is seen again and may be outdated. Reads its lists and charts again, in their places. */
  protected onBack({ isOld }: Back): void {
    if (isOld) this.utils.readAgain$.emit({ place: this.el.nativeElement, isOld });
  }

  /**
   * Called when a link or notification leads to this page while it is open or kept. What the user is looking for may not be
   * shown yet.
   */
  protected onLedHere(): void {
    this.onBack(OLD);
  }

  protected onInAppBadgesUpdated(): void {}

  /** Called for every modal of the client that opens or closes. */
  protected onModalToggled(_modal: ZuxIonModal, _isOpen: boolean): void {}

  protected onSeeAll(): void {}

  protected onScrollToTop(): void {
    const element = this.el.nativeElement;
    // The record that is open beside a list stays where it is.
    scrollAreaIn<HTMLElement & { scrollToTop?(): unknown }>(element.querySelector(':scope > .list') ?? element)?.scrollToTop?.();
  }

  // For subclasses to call

  protected getQueryParams(): Params {
    return this.route.snapshot.queryParams;
  }

  /**
   * Calls `take` with these parameters of the address, now and whenever they change. A kept page may be shown again for
   * another record.
   */
  protected followAddress<Name extends string>(
    names: readonly Name[],
    take: (said: Partial<Record<Name, string>>) => void,
  ): void {
    const said = combineLatest([this.route.params, this.route.queryParams]).pipe(
      map(([params, query]) =>
        Object.fromEntries(names.map((name) => [name, (params[name] ?? query[name]) as string | undefined])),
      ),
      distinctUntilChanged(isDeepEqual),
    );
    this.addSubscription(said, (values) => {
      this.standing.readAt = Date.now();
      take(values as Partial<Record<Name, string>>);
    });
  }

  /** To be called when the content of the page has changed elsewhere. `onBack` is then called as soon as somebody sees the page. */
  protected fallBehind(): void {
    if (this.isOnScreen()) this.onBack(OLD);
    else this.standing.isBehind = true;
  }

  /** Selects the tab that the address names, else the given one, the one that was open last, or the first. */
  protected initSelectedTab(otherwise = this.keptTab ?? this.tabs()[0]): void {
    const named = this.tabs().find(({ value }) => value === this.getQueryParams()['activeTab']);
    this.selectTab(named ?? otherwise);
  }

  setActiveTab(value: string, navEl = this.navEl): void {
    const tab = this.tabs().find((candidate) => candidate.value === value);
    if (!tab) return;
    this.selectTab(tab);
    if (navEl) navEl.selectedIndex = this.selectedTabIndex();
  }

  onTabSelected({ detail: { prevIndex, nextIndex } }: TabChange, keepBadge = false): void {
    this.onTabSelectedIsToRight(nextIndex > prevIndex);
    const tab = this.tabs()[nextIndex];
    this.selectTab(tab);
    this.keepTab();
    setTimeout(() => {
      this.onScrollToTop();
      if (tab?.value && !keepBadge) this.clearInAppBadge([this.menuPath, tab.value]);
    }, AFTER_TAB_CHANGE);
  }

  protected keepTab(): void {
    if (this.tabsKeptAs) localStorage.setItem(this.tabsKeptAs, String(this.selectedTabIndex()));
  }

  private get keptTab(): PageTab | undefined {
    return this.tabsKeptAs ? this.tabs()[Number(localStorage.getItem(this.tabsKeptAs))] : undefined;
  }

  protected onTabSelectedIsToRight(isToRight: boolean): void {
    this.tabsAnimationParams.set(slideFrom(isToRight ? 'right' : 'left'));
  }

  /** Notes that the user has seen the new items of a page or of one of its tabs. */
  protected clearInAppBadge(path: [page: string, tab?: string]): void {
    const failed = (error: unknown): void => this.log.error('The badge stays.', error);
    if (this.routeUrl.startsWith(MENU)) this.utils.clearInAppBadge(path).catch(failed);
  }

  /** Goes back by two entries, as every page has two in the history. */
  goBack(): void {
    this.location.historyGo(-2);
  }

  /** Closes the modal around the page, even if another one is open above it. */
  async closeModal(data?: unknown, role?: string): Promise<void> {
    await this.modalElement?.dismiss(data, role);
  }

  /**
   * The router asks this before another page opens. Closes what is open within the page and beside it, and answers false when
   * the user wants to go on with something there.
   */
  canDeactivate(): Promise<boolean> {
    return this.dialog.leave((!this.isModal() && this.menuPageEl) || this.el.nativeElement);
  }

  onCloseQuickview(): void {
    this.quickviewClosed.emit();
  }

  async onPullToRefresh(grid: { refresh(): unknown }, refresher: { complete(): unknown }): Promise<void> {
    try {
      await grid.refresh();
    } finally {
      await refresher.complete();
    }
  }

  /** Lets the page cover the side menu, or uncovers the menu again. */
  async onToggleFullscreen(): Promise<void> {
    const element = this.el.nativeElement;
    if (this.isModalWithMenu()) {
      element.parentElement?.parentElement?.classList.toggle('with-left-menu', this.pageExpanded());
      this.pageExpanded.update((isExpanded) => !isExpanded);
      return;
    }
    const sliding = animateSidePanelFullscreen(this.sideMenuEl, element);
    this.toggleFullscreen.emit();
    this.announceNewSize();
    const isExpanded = await sliding;
    if (isExpanded !== undefined) return this.pageExpanded.set(isExpanded);
    // Without animations the page takes its new place at once.
    this.pageExpanded.update((wasExpanded) => !wasExpanded);
    this.setBasePageLayout();
  }

  protected setBasePageLayout(onNextSibling = false): void {
    if (!this.sideMenuEl) return;
    const element = this.el.nativeElement;
    const target = (onNextSibling ? element.nextElementSibling : element) as HTMLElement | null;
    if (target) target.style.left = `${this.pageExpanded() ? -this.sideMenuEl.clientWidth : 0}px`;
    this.sideMenuEl.style.opacity = this.pageExpanded() ? '0' : '1';
  }

  /** Opens the panel with the comments on a record, or closes it. */
  async onToggleComments(panel: HTMLElement, entityId: string, entityType: string): Promise<void> {
    const isOpen = !this.showComments();
    this.showComments.set(isOpen);
    // Also when it closes, as others may have written meanwhile.
    this.onUpdateCommentsLastRead(entityType, entityId);
    this.announceNewSize();
    const end = { opacity: isOpen ? 1 : 0, width: isOpen ? COMMENTS_WIDTH : 0 };
    const create = await getTimelineFactory();
    if (create) await create().to(panel, 0.25, end).play().finished;
    else Object.assign(panel.style, { opacity: String(end.opacity), width: `${end.width}px` });
    this.showComments.set(panel.offsetWidth > 0);
  }

  protected onUpdateCommentsLastRead(entityName: string, entityRef: string): void {
    this.hasUnreadComments.set(false);
    const action = { actionType: 'readComments', entityName, entityRef, lastread: new Date().toISOString() };
    const failed = (error: unknown): void => this.log.error('That the comments were read is not kept.', error);
    this.activity.performEntityAction(action).subscribe({ error: failed });
  }

  onCommentCountUpdates(count: number): void {
    this.totalCommentsCount.set(count);
  }

  onCommentHasUnread(): void {
    this.hasUnreadComments.set(true);
  }

  /** The name of the page in the menu, such as "courses". */
  private get menuPath(): string {
    return this.routeUrl.replace(MENU, '');
  }

  protected selectTab(tab: PageTab | undefined): void {
    this.selectedTab.set(tab);
    this.selectedTabIndex.set(tab ? this.tabs().indexOf(tab) : 0);
  }

  /** Called after every navigation, also when the page was kept and is shown again. */
  private onNavigationEnd(): void {
    const isOnScreen = this.el.nativeElement.isConnected;
    if (isOnScreen !== this.isOnScreen()) {
      this.isOnScreen.set(isOnScreen);
      // Another page may have covered the menu.
      if (isOnScreen) this.setBasePageLayout();
      this.onSeen(isOnScreen);
    }
    if (pathOf(this.router.url) !== this.routeUrl) return;
    const tab = (this.getQueryParams()['activeTab'] as string | undefined) ?? this.selectedTab()?.value;
    if (tab) this.setActiveTab(tab);
    const page = this.menuPath;
    const shown = this.selectedTab();
    // Chats count their unread messages themselves.
    if (page !== 'chats') {
      this.clearInAppBadge([page]);
      if (shown) setTimeout(() => this.clearInAppBadge([page, shown.value]), BEFORE_TAB_IS_SEEN);
    }
    this.utils.navigationEnded$.emit(this);
    if (this.isAwaited) this.onLedHere();
    this.isAwaited = false;
  }

  /** Tells elements that draw themselves by their size to measure again. */
  private announceNewSize(): void {
    if (this.coreConfig.isWeb()) dispatchEvent(new CustomEvent('screenSizeWillChange'));
  }
}

const pathOf = (url: string): string => url.split(/[?#]/)[0];

const slideFrom = (side: 'left' | 'right') => {
  const [enter, leave] = side === 'right' ? ['100%', '-100%'] : ['-100%', '100%'];
  return { value: 'trigger', params: { enter: `translateX(${enter})`, leave: `translateX(${leave})` } };
};
