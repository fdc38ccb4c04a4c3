/** Facts about the build, the device and the page. */
import { Injectable, InjectionToken, inject } from '@angular/core';
import { nativeBridge, type DeviceFacts } from '@core/platform/native-bridge';
import { Persist } from '@core/platform/persist';
import { isForGuests, runtime } from '@core/platform/runtime';
import { settings, type AppType, type Settings } from '@core/platform/settings';
import { tenantVariant, type TenantVariantConfig } from '@core/platform/tenant-variant';
import { SessionService } from '@core/session/session.service';
import { setDeviceModel } from '@helpers/device';
import type { SyncedCollection } from './synced-collections';

/** The constants of the build. */
export const CoreConfigConstants = new InjectionToken<Settings>('CoreConfigConstants', {
  providedIn: 'root',
  factory: () => settings,
});

/** The app for all tenants. In it the tenant decides which edition runs, otherwise the build does. */
const GENERIC_APP_ID = 'com.vorkel.zuvexav3';
/** How long a reload waits for the network or for an update. */
const RELOAD_TIMEOUT = 3000;

@Injectable({ providedIn: 'root' })
export class CoreConfigService {
  /** Set by the broker's code (`broker-parts.ts`), so that the login page needs none of the models. */
  static syncedCollections: readonly SyncedCollection[] = [];

  private readonly constants = inject(CoreConfigConstants);
  private readonly session = inject(SessionService);
  @Persist('low-power-mode', false, undefined, true) private lowPowerMode!: boolean | null;
  private facts?: DeviceFacts;

  isWeb(): boolean {
    return runtime.layout === 'web';
  }

  isMobileLayout(): boolean {
    return runtime.layout === 'mobile';
  }

  /** Inside the native shell, or playing it. */
  isNativeMobile(): boolean {
    return runtime.native;
  }

  isIOS(): boolean {
    return runtime.os === 'ios';
  }

  isAndroid(): boolean {
    return runtime.os === 'android';
  }

  isTablet(): boolean {
    return runtime.tablet;
  }

  /** Whether a server renders the pages. None does. */
  isUniversal(): boolean {
    return false;
  }

  isDesktopShell(): boolean {
    return navigator.userAgent.includes('Electron/');
  }

  isLocalhost(): boolean {
    return location.hostname === 'localhost';
  }

  isReviewPlatform(): boolean {
    return this.constants.deployment === 'review';
  }

  isDevPlatform(): boolean {
    return this.constants.deployment === 'development';
  }

  isDebugPlatform(): boolean {
    return this.constants.deployment === 'debug';
  }

  isLowPowerMode(): boolean {
    return this.lowPowerMode === true;
  }

  setLowPowerMode(isOn: boolean): void {
    this.lowPowerMode = isOn;
  }

  /** Names the app in its store, for example "com.zuvexa.app". */
  getAppId(): string {
    return this.facts?.appId ?? this.constants.appId;
  }

  /** Numbers with dots between them. */
  getAppVersion(): string {
    return this.constants.version;
  }

  getAppDisplayName(): string {
    return this.getTenantConfig()?.appName ?? this.constants.appName;
  }

  /** The name with the platform, as the support team sees it. */
  getFullAppName(): string {
    return `${this.getAppDisplayName()} ${{ ios: 'iOS', android: 'Android', web: 'Web' }[runtime.os]}`;
  }

  /** The running edition. */
  getAppType(): AppType {
    const isGeneric = this.getAppId() === GENERIC_APP_ID || (!this.isNativeMobile() && this.hasUrl('tolvarin'));
    const ofTenant = isGeneric ? this.session.tenant?.appType : undefined;
    return ofTenant ?? this.getTenantConfig()?.appType ?? this.constants.appType;
  }

  /** "ios", "android" or "web". */
  getPlatform(): string {
    return runtime.os;
  }

  getMode(): 'dev' | 'prod' {
    return this.constants.mode;
  }

  /** A key of an outside service, empty when the deployment has none. */
  getKey(name: string): string {
    return this.constants.keys[name] ?? '';
  }

  /** Undefined until the variant file is read, and in builds without one. */
  getTenantConfig(): TenantVariantConfig | undefined {
    return tenantVariant();
  }

  /** A new list, which the caller may add to. */
  getSyncedCollections(): SyncedCollection[] {
    return structuredClone(CoreConfigService.syncedCollections) as SyncedCollection[];
  }

  getWebUrl(): string {
    return this.constants.webUrl;
  }

  getAppSlug(): string {
    return this.constants.appSlug;
  }

  getAppBranchPrefix(): string {
    return this.constants.deepLinkPrefix;
  }

  /** The protocol for addresses that begin with "//". */
  getProtocol(): string {
    return location.protocol.startsWith('http') ? location.protocol : 'https:';
  }

  getSSOCallbackUrl(): string {
    return this.constants.ssoCallbackUrl;
  }

  getWikitudeAssetsUrl(): string {
    return new URL('assets/ar/', document.baseURI).href;
  }

  getAppleStoreUrl(): string {
    return `https://apps.apple.com/app/id${this.getAppleStoreId()}`;
  }

  getPlayStoreUrl(): string {
    return `https://play.google.com/store/apps/details?id=${this.getAppId()}`;
  }

  getAppleStoreId(): string {
    return this.constants.appleStoreId;
  }

  /** Whether the page's address contains the text, its parameters included. */
  hasUrl(text: string): boolean {
    return location.href.includes(text);
  }

  hasUrlParams(text: string): boolean {
    return location.href.split('?').slice(1).join('?').includes(text);
  }

  /** Loads the page anew; with `force` past the browser's cache. */
  async reload(force = false): Promise<void> {
    if (force)
      await fetch(location.href, { cache: 'reload', signal: AbortSignal.timeout(RELOAD_TIMEOUT) }).catch(() => undefined);
    // The first navigation removes "?guests". Without it, a public link would not open again in another website's frame.
    if (isForGuests && window.top !== window) history.replaceState(history.state, '', `?guests${location.hash}`);
    location.reload();
  }

  /** Installs a waiting update, if there is one, and loads the page anew. */
  async reloadWithCacheClear(): Promise<void> {
    if (this.isDesktopShell() || this.isUniversal()) return;
    await activateUpdate().catch(() => undefined);
    await this.reload(true);
  }

  exitFullScreen(): void {
    const page = document as unknown as Record<string, (() => Promise<void> | undefined) | undefined>;
    const names = ['exitFullscreen', 'webkitExitFullscreen', 'mozCancelFullScreen', 'msExitFullscreen'];
    const name = names.find((candidate) => page[candidate]);
    try {
      if (name) page[name]?.()?.catch(() => undefined);
    } catch {
      // Some browsers fail when nothing was full screen.
    }
  }

  /** Takes the parameters out of the address bar; the route stays. */
  clearUrlParams(): void {
    const hash = location.hash.split('?')[0];
    history.replaceState(history.state, '', location.pathname + hash);
  }

  /** Tells the design system where it runs. The outermost component calls it before anything is drawn. */
  registerComponentRuntime(): void {
    const config = { _isWeb: this.isWeb(), _isMobile: this.isMobileLayout() };
    const place = globalThis as { ZUVEXA?: { config?: object } };
    place.ZUVEXA = { ...place.ZUVEXA, config };
    if (!this.isNativeMobile()) return;
    void this.askDevice().catch(() => undefined);
  }

  private async askDevice(): Promise<void> {
    this.facts = await nativeBridge().device.facts();
    setDeviceModel(this.facts.model);
  }
}

async function activateUpdate(): Promise<void> {
  const registration = await navigator.serviceWorker?.getRegistration();
  if (!registration?.waiting) return;
  const isActive = new Promise((resolve) =>
    navigator.serviceWorker.addEventListener('controllerchange', resolve, { once: true }),
  );
  registration.waiting.postMessage({ type: 'SKIP_WAITING' });
  await Promise.race([isActive, new Promise((resolve) => setTimeout(resolve, RELOAD_TIMEOUT))]);
}
