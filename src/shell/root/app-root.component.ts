/** The root of the client: starts it, shows the page of the route, and holds what lives as long as the page. */
import { CUSTOM_ELEMENTS_SCHEMA, Component, computed, inject, input, signal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { NavigationCancel, NavigationEnd, NavigationError, NavigationStart, Router, RouterOutlet } from '@angular/router';
import { RequestService } from '@core/data/request.service';
import { SlimBarService } from '@core/data/slim-bar.service';
import { loadPartsAhead } from '@core/platform/parts-ahead';
import { Persist } from '@core/platform/persist';
import { ConfigService } from '@core/services/config.service';
import { CoreConfigService } from '@core/services/core-config.service';
import { NetworkService } from '@core/services/network.service';
import { TranslateService } from '@core/services/translate.service';
import { AuthenticationService } from '@core/session/authentication.service';
import { SessionService } from '@core/session/session.service';
import { lazyDialog } from '@core/ui/lazy-dialog';
import { loadElement } from '@design-system/element-registry';
import '@design-system/foundation/components/zux-app';
import '@design-system/foundation/components/zux-loader';
import { emulateDevice } from '@helpers/device';
import type { HostRequest } from '@helpers/host-bridge';
import { loadAhead, whenIdle } from '@helpers/load-ahead';
import { first, take } from 'rxjs';
import { AskToReload } from '../utils/ask-to-reload';
import { UtilsService } from '../utils/utils.service';
import { DeviceEvents } from './device-events';
import { applyDisplaySettings, followDisplaySettings } from './display-settings';
import { OutsideLinks } from './outside-links';
import { SessionWatch } from './session-watch';
import { TenantLook } from './tenant-look';

/** Milliseconds after which the client starts without its texts and colours. They are still used when they arrive. */
const PATIENCE = 5000;

/** The events with which the opening of a page ends. */
const ENDS = [NavigationEnd, NavigationCancel, NavigationError];

/**
 * Never rejects, so in a race it limits the waiting but cannot cause a failure.
 */
const pause = (time: number) => new Promise((resolve) => setTimeout(resolve, time));

/**
 * The fields are initialised before the constructor runs, in the order in which they are written.
 * findFullscreen() therefore needs coreConfig to stand above isFullscreen, and the constructor can
 * already rely on the result. The subscriptions made here are not ended, because the root lives as
 * long as the page.
 */
@Component({
  selector: 'app-root',
  imports: [RouterOutlet],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  templateUrl: './app-root.component.html',
  styleUrl: './app-root.component.css',
  host: { '[class]': 'rootCSSClasses' },
})
export class AppRootComponent {
  /** The CSS class of the progress bar for updates. */
  readonly loadingScreenClass = input('');

  private readonly coreConfig = inject(CoreConfigService);
  private readonly translate = inject(TranslateService);
  private readonly network = inject(NetworkService);
  private readonly session = inject(SessionService);
  private readonly config = inject(ConfigService);
  private readonly authentication = inject(AuthenticationService);
  private readonly dialog = lazyDialog();
  private readonly utils = inject(UtilsService);
  private readonly router = inject(Router);
  private readonly loadingBar = inject(SlimBarService);
  private readonly look = inject(TenantLook);
  private readonly askToReload = inject(AskToReload);

  /** False when the phone layout is shown inside the picture of a phone, which an address with "fullscreen=false" starts. */
  @Persist('session.isFullscreen', false, undefined, true) private keptFullscreen!: boolean | null;
  protected readonly isFullscreen = this.findFullscreen();
  /**
   * Gives 'web', 'mobile' or 'mobile tablet'.
   */
  protected readonly rootCSSClasses = this.coreConfig.isWeb() ? 'web' : `mobile${this.coreConfig.isTablet() ? ' tablet' : ''}`;
  protected readonly appVersion = this.coreConfig.getAppVersion();

  /** True when texts and look have been loaded. */
  protected readonly isReady = signal(false);
  protected readonly isLoading = signal(false);
  protected readonly isUpdatingApp = signal(false);
  protected readonly loadingProgress = signal(0);
  protected readonly logo = signal('');
  /** The progress of the present requests. */
  protected readonly progress = signal(0);
  protected readonly showProgress = signal(false);
  protected readonly isOffline = toSignal(this.network.connectionChange$, { initialValue: this.network.isOffline() });
  private readonly path = signal('/');
  /**
   * Compared with the whole path, so '/login/other' is not a start page. The query has already
   * been cut off when the path is set.
   */
  protected readonly isStartPage = computed(() => ['/', '/login'].includes(this.path()));

  /**
   * A plain field and no signal: a change redraws nothing, and the present value is found by
   * calling the function below.
   */
  private keyboardResizeMode = 'native';
  /**
   * These are arrow functions, so that they keep this component as their 'this' when they are
   * handed on as values.
   */
  protected readonly getSession = () => this.session;
  protected readonly getConfig = () => this.config;
  protected readonly getAuthentication = () => this.authentication;
  protected readonly getAppType = () => this.coreConfig.getAppType();
  protected readonly getPermissions = () => this.utils.getPermissions();
  protected readonly getAsyncExtraData = (request: HostRequest) => this.utils.getAsyncExtraData(request);
  protected readonly setKeyboardResizeMode = (mode: string) => void (this.keyboardResizeMode = mode);
  protected readonly isKeyboardResizeModeInactive = () => this.keyboardResizeMode === 'none';

  constructor() {
    applyDisplaySettings();
    followDisplaySettings((isDark) => {
      this.utils.applyCustomUI();
      this.utils.toggleDarkMode$.emit(isDark);
    });
    this.loadFirstPage();
    this.loadElements();
    this.followNavigation();
    // The listeners are added before start(), so that events fired while texts and look are
    // loading are heard.
    document.addEventListener('codeMissing', () => void this.askToReload.ask());
    // Removed after the first event, so the message appears at most once.
    document.addEventListener('onlyInMemory', () => void this.tellOnlyInMemory(), { once: true });
    this.followWork();
    inject(OutsideLinks).start();
    inject(SessionWatch).start();
    inject(DeviceEvents).start();
    void this.start();
  }

  /**
   * Loads the code behind the login: at once for a signed-in user, otherwise as soon as somebody types or gets a session by
   * a link.
   */
  private loadFirstPage(): void {
    this.authentication.readSessionAhead();
    if (this.session.token) return loadPartsAhead();
    // Each trigger works once and neither cancels the other, so this can run twice: when somebody
    // types and again when the session gets its token.
    const load = (): void => {
      loadPartsAhead();
      void this.translate.loadRest();
    };
    addEventListener('input', load, { once: true });
    this.session.tokenUpdated$.pipe(take(1)).subscribe(load);
  }

  private async start(): Promise<void> {
    void this.look.setIcons();
    // Both loads begin together and share one limit. If the texts take 2 seconds and the look
    // takes 7, the start goes on after 5.
    const beginning = Promise.all([this.translate.init(), this.look.loadCustombuild()]);
    await Promise.race([beginning, pause(PATIENCE)]);
    // The key serves as a test of whether the texts have arrived. If not, the spare texts get up
    // to 5 seconds more, so these two waits take about 10 seconds at most. A failure of the spare
    // texts is swallowed, because the client has to start even without them.
    if (!this.translate.hasKey('ERROR'))
      await Promise.race([this.translate.useSpareTexts().catch(() => undefined), pause(PATIENCE)]);
    this.isReady.set(true);
    // Comes after isReady, so that a slow logo does not hold back the page.
    this.logo.set(await this.utils.getAppLogo());
    whenIdle(() => Promise.all([this.look.setManifest(), this.look.setLogo()]));
  }

  private loadElements(): void {
    // The emulation, the class on the body and the frame element all follow the same flag and have
    // to agree, or the phone layout and its picture would not match.
    emulateDevice({ preview: !this.isFullscreen });
    document.body.classList.toggle('framed', !this.isFullscreen);
    if (!this.isFullscreen) void loadElement('zux-device');
    // Without a network these elements could not be loaded any more, and no message could be shown.
    loadAhead(this.dialog);
    // Functions are passed instead of promises, so the loading begins when the helper calls them
    // and not on this line.
    loadAhead(() => loadElement('zux-ion-modal-controller'));
    loadAhead(() => loadElement('zux-ion-alert-controller'));
    loadAhead(() => loadElement('zux-ion-toast-controller'));
    loadAhead(() => loadElement('zux-action-sheet-controller'));
  }

  private followNavigation(): void {
    this.router.events.subscribe((event) => {
      // The login reports this failure itself and tries again.
      if (event instanceof NavigationError && !this.router.url.startsWith('/login')) void this.askToReload.ask();
      // Missing answers to requests for code count like those to any other request.
      if (event instanceof NavigationStart) {
        // Ends with the first event that closes a navigation, whether it succeeded, was cancelled
        // or failed. It is built when the navigation starts, so earlier endings are not seen.
        const opened$ = this.router.events.pipe(first((next) => ENDS.some((end) => next instanceof end)));
        // The id is handed on so that the later check can tell this navigation from a newer one.
        this.network.follow(opened$, () => false).subscribe({ error: () => void this.tellIfStuck(event.id) });
      }
      // A cancelled or failed navigation leaves the path as it was.
      if (!(event instanceof NavigationEnd)) return;
      // The query is cut off: '/login?a=1' becomes '/login', which isStartPage recognises.
      this.path.set(event.urlAfterRedirects.split('?')[0]);
    });
  }

  /** Without an answer, requests for code that is not on this device neither succeed nor fail. */
  private async tellIfStuck(navigation: number): Promise<void> {
    await pause(PATIENCE);
    // Asks only if the same navigation is still running after the pause. If number 7 has ended,
    // there is no current navigation or one with another number, and nothing is asked. The opening
    // of the very first page is left out by the first condition.
    if (this.router.navigated && this.router.currentNavigation()?.id === navigation) void this.askToReload.ask();
  }

  private followWork(): void {
    const { utils } = this;
    utils.loading$.subscribe((isLoading) => this.isLoading.set(isLoading));
    utils.loadingProgress$.subscribe((progress) => this.loadingProgress.set(progress));
    utils.updatingApp$.subscribe((isUpdating) => {
      // The element is requested when an update begins, and the flag is set without waiting for
      // it.
      if (isUpdating) void loadElement('zux-progress-loader');
      this.isUpdatingApp.set(isUpdating);
    });
    // This has to stand before the return below, since the message about requests that are too big
    // is needed on the desktop too.
    RequestService.payloadTooBigEmitter.subscribe(() => void this.tellTooMuch());
    if (this.coreConfig.isWeb()) return;
    this.loadingBar.observable.subscribe((event) => {
      // An event of this type carries a number for the bar. The others carry a flag that shows or
      // hides it.
      if (event.type === 'PROGRESS') return this.progress.set(event.value);
      if (event.value) void loadElement('zux-progress-bar');
      this.showProgress.set(event.value);
    });
  }

  private async tellTooMuch(): Promise<void> {
    // The inner await gets the dialog service, whose code is loaded lazily, and the outer one
    // waits for the toast.
    await (await this.dialog()).toast({ message: 'QUERYISTOOBIG', closable: true, closeButtonText: 'ZUVEXAOK' });
  }

  private async tellOnlyInMemory(): Promise<void> {
    const options = { icon: 'warning', iconColor: 'danger', position: 'top', duration: 10_000, closeButtonText: 'ZUVEXAOK' };
    await (await this.dialog()).createToast({ message: 'ONLYINMEMORY', ...options });
  }

  /**
   * The desktop is fullscreen without touching the kept value. Otherwise 'fullscreen=false' in the
   * address wins, even in the native app. A request for fullscreen, the native app or a missing
   * kept value gives true. With none of these the kept value decides, so a framed layout stays
   * framed on addresses without the parameter.
   */
  private findFullscreen(): boolean {
    const { coreConfig } = this;
    if (coreConfig.isWeb()) return true;
    const isAsked = coreConfig.hasUrl('fullscreen=true') || coreConfig.isNativeMobile();
    if (coreConfig.hasUrl('fullscreen=false')) this.keptFullscreen = false;
    else if (isAsked || this.keptFullscreen === null) this.keptFullscreen = true;
    return this.keptFullscreen === true;
  }
}
