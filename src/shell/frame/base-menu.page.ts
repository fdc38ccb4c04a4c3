/**
 * The frame around every page of a signed-in user, without its layout. It loads texts, updates the local copy and the menus,
 * and leads the user from page to page. It starts once for each login and ends at the logout.
 */
import { Directive, ElementRef, type OnDestroy, type OnInit, effect, inject, signal, untracked } from '@angular/core';
import { NavigationEnd, Router } from '@angular/router';
import { unsentWorkChanged$ } from '@core/data/offline/unsent-changes';
import { recordsWritten$ } from '@core/data/written-records';
import { keyValueStore } from '@core/platform/key-value-store';
import { ConfigService } from '@core/services/config.service';
import { CoreConfigService } from '@core/services/core-config.service';
import { IntercomService } from '@core/services/intercom.service';
import { LogService } from '@core/services/log.service';
import { NetworkService } from '@core/services/network.service';
import { PushService, type ReceivedNotification } from '@core/services/push.service';
import { RealtimeService } from '@core/services/realtime.service';
import { TranslateService } from '@core/services/translate.service';
import { AuthenticationService } from '@core/session/authentication.service';
import { SessionResolver } from '@core/session/session.resolver';
import { SessionService } from '@core/session/session.service';
import { DialogService } from '@core/ui/dialog.service';
import { loadAhead, startLoadingAhead } from '@helpers/load-ahead';
import { focusPageHeading } from '@helpers/page-focus';
import { shellStartHook, uiReadyHook } from '@helpers/ui-hooks';
import { notifyUi } from '@helpers/ui-state';
import type { ZuxIonModal } from '@design-system/foundation/overlays/zux-ion-modal';
import {
  NEVER,
  type Observable,
  Subject,
  Subscription,
  debounceTime,
  filter,
  firstValueFrom,
  merge,
  pairwise,
  startWith,
  take,
  takeUntil,
  timer,
} from 'rxjs';
import { AccountMenu, type FooterMenuOption } from '../menus/account-menu';
import { FeatureDirectory } from '../menus/feature-directory';
import { MenusService } from '../menus/menus.service';
import { askBeforeUnload } from '../pages/unsaved-work';
import { FEATURES } from '../utils/feature';
import { UtilsService } from '../utils/utils.service';
import type { FrameHooks } from './frame-hooks';
import { FrameNavigation } from './frame-navigation';

/** Milliseconds after which the pages are shown even if their preparations have not finished. */
const PATIENCE = 10_000;
/** Milliseconds within which written records are counted together. */
const COUNTING_PAUSE = 200;
/** Milliseconds within which the backend usually answers a request. */
const ON_ITS_WAY = 3000;

/** Collections whose records are named all over the client. */
const NAMED = ['groups', 'locations', 'aclRole'];

type Moment = Exclude<keyof FrameHooks, 'unsentWork'>;

@Directive()
export abstract class BaseMenuPage implements OnInit, OnDestroy {
  protected readonly session = inject(SessionService);
  protected readonly authentication = inject(AuthenticationService);
  protected readonly utils = inject(UtilsService);
  protected readonly dialog = inject(DialogService);
  protected readonly coreConfig = inject(CoreConfigService);
  protected readonly config = inject(ConfigService);
  protected readonly translate = inject(TranslateService);
  protected readonly network = inject(NetworkService);
  protected readonly push = inject(PushService);
  private readonly realtime = inject(RealtimeService);
  private readonly support = inject(IntercomService);
  protected readonly log = inject(LogService);
  protected readonly router = inject(Router);
  protected readonly el = inject<ElementRef<HTMLElement>>(ElementRef);
  protected readonly menus = inject(MenusService);
  protected readonly accountMenu = inject(AccountMenu);
  protected readonly directory = inject(FeatureDirectory);
  protected readonly navigation = inject(FrameNavigation);
  private readonly sessionResolver = inject(SessionResolver);
  private readonly hooks = inject(FEATURES).flatMap(({ frame }) => frame ?? []);

  /** All subscriptions of the frame; they end at the logout. */
  protected readonly parentSubscription$ = new Subscription();
  protected readonly isNativeMobile = this.coreConfig.isNativeMobile();
  protected readonly isLowPowerMode = this.coreConfig.isLowPowerMode();
  protected readonly permissions = signal(this.utils.getPermissions());
  /** True when the pages can be shown. */
  protected readonly isInit = signal(false);
  protected readonly isOffline = signal(this.network.isOffline());
  protected readonly currentUser = signal(this.session.user);
  protected readonly appLogo = signal('');
  /** How many records were written here and are not yet sent. */
  protected readonly waitingCount = signal(0);
  /** The app store has a newer version. */
  protected readonly hasUserAppUpdates = signal(false);
  protected readonly profileFooterOptions = signal<FooterMenuOption[]>([]);
  protected readonly helpCenterOptions = signal<FooterMenuOption[]>([]);
  private hasBeenOnline = false;
  /** False when the network broke during the preparations, which are then made anew as soon as it is back. */
  private isPrepared = false;
  /** Emits when the features begin to bring what is new. */
  private readonly renewal$ = new Subject<void>();
  private enteredPath?: string;
  private language = this.translate.getCurrentLanguage();

  constructor() {
    askBeforeUnload(() => [...document.querySelectorAll<ZuxIonModal>('zux-ion-modal')].some(({ hasChanges }) => hasChanges));
    effect(() => {
      this.translate.version();
      untracked(() => this.onTextsChange());
    });
    let isStart = true;
    effect(() => {
      // The tenant's own app may have changed since the last start; it comes with the session.
      void this.session.customApps;
      if (!isStart) untracked(() => this.showCustomApp());
      isStart = false;
    });
  }

  ngOnInit(): void {
    this.start();
  }

  ngOnDestroy(): void {
    this.parentSubscription$.unsubscribe();
  }

  // Overridden by the layouts

  /** Updates the tab bar of the phone. */
  protected updateAppTabs(): void {}

  protected updateActiveAppTab(): void {}

  /** Updates the side menu of the web. */
  protected updateSideMenuItems(): void {}

  /** Phones open the last mission again. Elsewhere a link to it has to open it. */
  protected async onReopenMissionSession(): Promise<void> {
    Object.assign(this.session, { selectedMission: null, selectedMissionPage: null, selectedMissionDescription: null });
  }

  // The start

  protected start(): void {
    const { utils, network, authentication } = this;
    uiReadyHook();
    shellStartHook(false);
    authentication.afterLogout = (redirect) => utils._afterLogout(redirect);
    this.follow(authentication.logout$, () => this.onLoggedOut());
    this.follow(network.connectionChange$, () => this.onNetworkChange());
    this.follow(unsentWorkChanged$.pipe(debounceTime(COUNTING_PAUSE)), () => this.countWaitingWork());
    this.follow(authentication.profileUpdated$, (user) => {
      this.currentUser.set(user);
      this.updateCommonWebItems();
    });
    this.follow(recordsWritten$.pipe(filter((name) => NAMED.includes(name)), debounceTime(COUNTING_PAUSE)), () => this.renewNames()); // prettier-ignore
    this.follow(utils.customAppChanged$, () => this.onCustomAppChanged());
    if (network.isOffline()) void this.startOffline();
    else this.startOnline();
    this.follow(timer(PATIENCE), () => this.onInitSuccessfull());

    if (authentication.isImpersonating()) void utils.watchImpersonation();
    void this.setLogo();
    utils.applyCustomUI();
    this.updateCommonWebItems();
    // The first page may be open already when the frame starts.
    if (this.navigation.currentPath.startsWith('/menu')) this.enteredPath = this.navigation.currentPath;
    this.follow(this.router.events.pipe(filter((event) => event instanceof NavigationEnd)), () => this.onNavigationEnd());
    this.follow(utils.goTo$, ({ path, queryParams }) => {
      if (path !== undefined) void this.showPage(path, queryParams);
    });
    loadAhead(async () => this.parentSubscription$.add(await this.utils.unasked.followReturns()));
    loadAhead(() => this.checkUserAppUpdate());
    void this.countWaitingWork();
    // Loads the code for the logout, so that users can also sign out without a network and leave nothing behind.
    utils.loadFlowsAhead('_afterLogout', 'toggleDarkTheme', 'fetchFieldData');
    loadAhead(() => keyValueStore.open());
  }

  /** Opens a page and closes what covers the present one, as the request may come from a dialog. */
  private async showPage(path: string, queryParams?: Record<string, string>): Promise<void> {
    if (await this.dialog.modalUncoverPage()) await this.goTo(path, this.coreConfig.isWeb(), queryParams);
  }

  private async startOffline(): Promise<void> {
    await this.attempt(() => this.utils.unasked.syncTranslations(true));
    await this.prepare();
    this.updateSideMenuItems();
    await this.onInitSuccessfull();
  }

  /** Called when the client starts online, or when it is online for the first time after a start without a network. */
  private startOnline(): void {
    const { utils } = this;
    this.hasBeenOnline = true;
    this.follow(this.push.notificationReceived$, (event) => this.onNotificationReceived(event));
    const isMore = ([before, now]: number[]): boolean => now > before;
    this.follow(this.support.unreadCount$.pipe(startWith(0), pairwise(), filter(isMore)), () => utils.tellOfSupport());
    this.follow(utils.toggleDarkMode$, () => this.updateAppTabs());
    this.follow(utils.resume$, () => this.onResume());
    // Desktops are never resumed, and nobody may open another page there for days.
    this.follow(utils.readAgain$, () => document.hidden || this.renewSession());
    this.follow(utils.inAppBadgesUpdated$, () => this.onInAppBadgesUpdated());
    void this.attempt(() => this.syncDatabase()).then(() => {
      this.updateSideMenuItems();
      return this.onInitSuccessfull();
    });
    loadAhead(() => this.connect());
    // The profile has the button to log out, so it is loaded while there is a network.
    loadAhead(() => import('../account/profile.page'));
  }

  /** Follows what others do. Changes made before this connection are in the lists anyway, as they are read later. */
  private async connect(): Promise<void> {
    if (this.parentSubscription$.closed) return;
    for (const hook of this.hooks) void this.withNetwork(() => hook.connect?.(this.utils.unasked));
    this.renewFeatures();
    await this.refreshUser();
  }

  private renewFeatures(): void {
    // What has failed in the hours before is part of this renewal.
    this.renewal$.next();
    for (const hook of this.hooks) loadAhead(() => this.withNetwork(() => hook.renew?.(this.utils.unasked), this.renewal$));
  }

  /** What fails is done with the next network, such as a feature whose code does not load, unless `end$` comes before. */
  private async withNetwork(action: () => unknown, end$: Observable<unknown> = NEVER): Promise<void> {
    const isDone = await this.attempt(async () => {
      await action();
      return true;
    });
    const signs$ = merge(this.network.connectionChange$, this.realtime.connected$).pipe(filter(() => !this.network.isOffline()));
    if (!isDone) this.follow(signs$.pipe(take(1), takeUntil(end$)), () => this.withNetwork(action, end$));
  }

  private async refreshUser(): Promise<void> {
    // Without a network the local copy would answer, which may not contain the user.
    if (this.network.isOffline()) return this.follow(this.network.connectionChange$.pipe(take(1)), () => this.refreshUser());
    await this.attempt(() => this.utils.unasked.connectPushes());
    // The numbers of new items may have changed while the connection was lost.
    this.follow(this.realtime.connected$, () => this.syncBadges());
    await this.utils.unasked.updateUserData();
    this.currentUser.set(this.session.user);
  }

  /** Loads texts and, on the phone, updates the local copy. `isLater` is true when the client has already started. */
  protected async syncDatabase(isLater = false): Promise<void> {
    const { session, coreConfig } = this;
    const { unasked: utils } = this.utils;
    // The texts load while other things are prepared. Later calls wait for the same request.
    void this.attempt(() => utils.syncTranslations(true));
    await this.prepare();
    if (!session.user) return;
    const isServedLocally = coreConfig.isLocalhost() && !this.isNativeMobile;
    if (coreConfig.isWeb() || session.user['disableDatabaseSync'] || isServedLocally) return utils.syncTranslations(true);
    if (this.config.isE2E) return;
    await utils.syncDatabase(false, isLater ? null : () => this.onInitSuccessfull());
  }

  /** Shows the pages, and then messages for the user. Only the first call at a start does something. */
  protected async onInitSuccessfull(): Promise<void> {
    if (this.isInit()) return;
    this.isInit.set(true);
    startLoadingAhead();
    this.menus.initMenu();
    if (!this.network.isOffline()) void this.utils.unasked.uploadDatabase();
    await this.attempt(() => this.onReopenMissionSession());
    if (!(await this.anyHook('greet'))) await this.attempt(() => this.utils.showFirstWalkthrough());
    await this.chooseCompany();
    this.openLinkOfStart();
  }

  /** The operator has hardly anything to do in his own company. */
  private async chooseCompany(): Promise<void> {
    const { authentication } = this;
    if (authentication.isImpersonateTenantAdminRequired() && authentication.isAdmin() && !authentication.isImpersonating())
      await this.attempt(() => this.utils.impersonateTenantAdmin());
  }

  /** Opens the page that a link has named. It waits for other messages, as only one of two pages opened together would stay. */
  protected openLinkOfStart(): void {
    // The page that embeds the client answers this message with the link with which it was opened.
    if (!this.isNativeMobile) postMessage('menu-page-init', location.origin);
  }

  /** Calls a hook of the features one by one, until one of them has done something. */
  protected async anyHook(moment: 'reopen' | 'greet'): Promise<boolean> {
    for (const hook of this.hooks) if (await this.attempt(() => hook[moment]?.(this.utils))) return true;
    return false;
  }

  /** Reads the session, of which a reload restores only a part, and runs the features' preparations, which the pages need. */
  private async prepare(): Promise<void> {
    if (!this.session.allRoles.length) {
      await firstValueFrom(this.sessionResolver.resolve());
      // After a start without a network, the pages on the screen lack the names of groups.
      if (this.isInit()) notifyUi('texts');
    }
    // The address with which the page was opened can be shown now. Until then the login leads back to it (see `index.html`).
    if (this.session.allRoles.length) sessionStorage.removeItem('login.left');
    this.permissions.set(this.utils.getPermissions());
    this.updateAppTabs();
    if (this.authentication.isLoggedIn()) await Promise.all(this.runHooks('prepare'));
    this.isPrepared = !this.network.isOffline();
  }

  private runHooks(moment: Moment): Promise<unknown>[] {
    return this.hooks.map((hook) => this.attempt(async () => hook[moment]?.(this.utils)));
  }

  /** Runs an action. A failure is only logged, so that everything else goes on. */
  protected async attempt<Result>(action: () => Result | Promise<Result>): Promise<Result | undefined> {
    try {
      return await action();
    } catch (error) {
      this.log.error('A part of the start failed.', error);
      return undefined;
    }
  }

  // While the client runs

  protected onNetworkChange(): void {
    const isOffline = this.network.isOffline();
    this.isOffline.set(isOffline);
    if (!isOffline && !this.hasBeenOnline) this.startOnline();
    else if (!isOffline && !this.isPrepared) void this.attempt(() => this.syncDatabase(true));
    if (!isOffline && this.isInit()) void this.utils.unasked.uploadDatabase();
    void this.countWaitingWork();
  }

  protected onResume(): void {
    this.syncBadges();
    void this.renewSession();
  }

  /** Reads an old session anew, and all that was read at the start. The menus follow the session by themselves. */
  private async renewSession(): Promise<void> {
    if (!(await this.authentication.renewSession())) return;
    // The page on the screen may have been made for another store.
    recordsWritten$.next('user');
    this.currentUser.set(this.session.user);
    this.renewFeatures();
    await this.attempt(() => this.syncDatabase(true));
  }

  /** Lists of people and posts name their groups. */
  private async renewNames(): Promise<void> {
    await this.attempt(() => this.authentication.renewLists());
    notifyUi('texts');
  }

  protected onNotificationReceived(event: ReceivedNotification): void {
    const { data, payload } = event.notification;
    const type = (data ?? payload?.additionalData)?.['entityType'];
    // Chats count their unread messages themselves.
    if (type !== 'chats' && type !== 'channels') this.syncBadges();
    void this.attempt(() => this.utils.processNotification(event));
  }

  private syncBadges(): void {
    void this.attempt(() => this.utils.unasked.syncInAppBadges());
  }

  protected onInAppBadgesUpdated(): void {
    this.updateAppTabs();
    this.updateSideMenuItems();
  }

  protected onNavigationEnd(): void {
    const isOther = !!this.enteredPath && this.navigation.currentPath !== this.enteredPath;
    // Code that opens another page has already closed what covered the old one. When the address was changed, that is done here.
    if (isOther && this.router.lastSuccessfulNavigation()?.trigger !== 'imperative') void this.dialog.modalUncoverPage();
    void this.enterPage();
    this.updateActiveAppTab();
    this.updateSideMenuItems();
    this.updateCommonWebItems();
    void this.renewSession();
    // Another tab may have written something offline.
    if (this.isOffline()) void this.countWaitingWork();
  }

  /**
   * Moves the focus to the page that was opened, so that screen readers announce it. When the focus is in that page already,
   * it stays.
   */
  private async enterPage(): Promise<void> {
    const { currentPath } = this.navigation;
    if (currentPath === this.enteredPath) return;
    const isFirst = !this.enteredPath;
    this.enteredPath = currentPath;
    for (let tries = 0; !isFirst && tries < PATIENCE / 100; tries++) {
      await firstValueFrom(timer(100));
      const focused = document.activeElement;
      const isLeft = !focused || focused === document.body || focused.matches('zux-side-menu, zux-mobile-tabbar');
      if (!isLeft || currentPath !== this.navigation.currentPath || focusPageHeading()) return;
    }
  }

  /** Called when the tenant's own app has changed. */
  protected onCustomAppChanged(): void {
    this.showCustomApp();
  }

  private showCustomApp(): void {
    this.utils.applyCustomUI();
    void this.setLogo();
    this.menus.initMenu();
    this.updateAppTabs();
    this.updateSideMenuItems();
  }

  private onTextsChange(): void {
    this.updateAppTabs();
    this.updateSideMenuItems();
    this.updateCommonWebItems();
    const language = this.translate.getCurrentLanguage();
    if (language !== this.language) void this.attempt(() => this.utils.unasked.syncTranslations(true));
    this.language = language;
  }

  /**
   * Counts records that are not yet sent. With a network a record that was just written is usually being sent, so it counts
   * only if it is still there a moment later.
   */
  private async countWaitingWork(isLater = false): Promise<void> {
    const count = (await this.attempt(() => this.utils.unasked.getOfflineEntitiesCount())) ?? 0;
    if (isLater || this.isOffline() || count <= this.waitingCount()) this.waitingCount.set(count);
    else this.follow(timer(ON_ITS_WAY), () => this.countWaitingWork(true));
  }

  protected async checkUserAppUpdate(): Promise<void> {
    if (!this.isNativeMobile || this.session.tenant?.['isMDM']) return;
    const state = await this.attempt(() => this.utils.unasked.isUserUpdated());
    this.hasUserAppUpdates.set(state === 'notuptodate');
  }

  protected async setLogo(): Promise<void> {
    this.appLogo.set(await this.utils.getAppLogo());
  }

  // Navigation

  protected goTo(path: string, forceMenu = false, queryParams?: Record<string, string>): Promise<void> {
    return this.navigation.goTo(path, forceMenu, queryParams);
  }

  /** Opens a page by its whole address, such as "/menu/profile". */
  protected onMenuItemSelected(path: string): Promise<void> {
    return this.goTo(path.replace(/^\/menu\//, ''), true);
  }

  protected updateCommonWebItems(): void {
    this.helpCenterOptions.set(this.accountMenu.getMenuHelpCenterOptions());
    this.profileFooterOptions.set(
      this.accountMenu.getProfileFooterOptions({
        currentPath: this.navigation.currentPath,
        open: (path) => this.onMenuItemSelected(path),
        logout: () => this.utils.logOut(),
      }),
    );
  }

  // Logout

  protected onLoggedOut(): void {
    // The loader stays until the page loads anew, as saving the profile may take a while.
    this.utils.loading$.emit(true);
    this.parentSubscription$.unsubscribe();
    this.runHooks('disconnect');
  }

  protected follow<T>(event: Observable<T>, listener: (value: T) => unknown): void {
    this.parentSubscription$.add(event.subscribe((value) => void listener(value)));
  }
}
