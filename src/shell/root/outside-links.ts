/** Handles all addresses from outside: links that people click, messages to the window, and links that open the app. */
import { Injectable, inject } from '@angular/core';
import { Router } from '@angular/router';
import { nativeBridge } from '@core/platform/native-bridge';
import { ConfigService } from '@core/services/config.service';
import { CoreConfigService } from '@core/services/core-config.service';
import { LogService } from '@core/services/log.service';
import { type DeviceLink, PlatformService } from '@core/services/platform.service';
import { AuthenticationService } from '@core/session/authentication.service';
import { isHelpDeskAddress } from '@core/session/help-desk';
import { isOwnFrame } from '@helpers/own-frames';
import { SessionService } from '@core/session/session.service';
import { lazyDialog } from '@core/ui/lazy-dialog';
import { isDeepLinkHref, openLink, safeAddress } from '@helpers/open-link';
import type { DeepLinkParams } from '../routing/deep-link.flows';
import { UtilsService } from '../utils/utils.service';
import { getTargetAppHostname } from './other-edition';

interface Message {
  value?: string;
  token?: string;
  return_to?: string;
}

/** Milliseconds that a device needs before it can show what a link opens. */
const DEVICE_DELAY = 2000;

@Injectable({ providedIn: 'root' })
export class OutsideLinks {
  private readonly router = inject(Router);
  private readonly coreConfig = inject(CoreConfigService);
  private readonly config = inject(ConfigService);
  private readonly session = inject(SessionService);
  private readonly authentication = inject(AuthenticationService);
  private readonly dialog = lazyDialog();
  private readonly utils = inject(UtilsService);
  private readonly platform = inject(PlatformService);
  private readonly log = inject(LogService);
  private readonly usedTokens = new Set([this.session.token]);

  start(): void {
    this.session.tokenUpdated$.subscribe((token) => this.usedTokens.add(token));
    document.addEventListener('click', (event) => this.onHandleLinkClick(event));
    // A file that is dropped in the wrong place would otherwise open instead of the client.
    for (const type of ['drop', 'dragover']) document.addEventListener(type, (event) => event.preventDefault());
    addEventListener('message', (event) => this.listenToMessages(event));
    if (this.coreConfig.isNativeMobile()) this.listenToDeeplinks();
  }

  /**
   * Opens a clicked link in the client's own way, even inside elements. The browser handles links within the page and links
   * to mail addresses and numbers.
   */
  onHandleLinkClick(event: Event): void {
    const link = event.composedPath()[0];
    if (!(link instanceof HTMLAnchorElement)) return;
    const href = link.getAttribute('href');
    if (!href || /^(#|blob)|mailto:|tel:/.test(href)) return;
    event.stopImmediatePropagation();
    event.preventDefault();
    if (isDeepLinkHref(href)) return void openLink(href);
    const isOutside = link.target === '_system' || link.hasAttribute('original') || opensOutsideApp(href);
    void this.dialog().then((dialog) => dialog.frame(href, '', isOutside));
    link.dispatchEvent(new CustomEvent('clickBlocked', { bubbles: true, composed: true, cancelable: true }));
  }

  /**
   * Messages with an address to open. They are accepted from the page that embeds the client, and from frames that the
   * client has created for outside services, as those have no origin of their own.
   */
  listenToMessages({ data, origin, source }: MessageEvent): void {
    const { value = '', token, return_to: returnTo } = readMessage(data);
    // Another window of the same origin may show a file that somebody has sent, so its messages are not accepted.
    const isHost = origin === location.origin && (!source || source === window || source === parent);
    if (value && (isHost || isOwnFrame(source))) this.openAddress(String(value));
    if (this.coreConfig.isNativeMobile()) return;
    if (token && origin === location.origin) this.signIn(token);
    else if (isHelpDeskAddress(returnTo)) this.returnToHelpDesk(returnTo);
  }

  listenToDeeplinks(): void {
    this.platform.branchData$.subscribe({
      next: (link) => void this.onDeviceLink(link),
      error: (error: unknown) => this.log.error('The links that open the app do not arrive.', error),
    });
  }

  /**
   * Opens links of this edition in the client. Links of the other edition, and on the web all other links, open in the
   * system's browser.
   */
  private openAddress(value: string): void {
    const href = safeAddress(value);
    if (!href || !URL.canParse(value)) return;
    const isQuelm = this.coreConfig.getAppType() === 'quelm';
    const isOfOther = value.includes('quelm') !== isQuelm;
    if (!value.includes(location.origin) && (this.coreConfig.isWeb() || isOfOther)) nativeBridge().browser.open(href, '_system');
    else this.openRecord(queryOf(value));
  }

  /**
   * Signs in with a token from the embedding page. That page sends the same token each time, so a token is used only once;
   * otherwise it would undo a logout.
   */
  private signIn(token: string): void {
    if (this.usedTokens.has(token)) return;
    this.usedTokens.add(token);
    void this.router.navigate(['login', token], { skipLocationChange: true });
  }

  private returnToHelpDesk(address: string): void {
    if (address.includes('quelm=true') && this.coreConfig.getAppType() !== 'quelm') {
      const target = getTargetAppHostname(this.config, 'quelm');
      if (target) location.href = `${target}/?return_to=${new URLSearchParams(address.replace('quelm=true', ''))}`;
      return;
    }
    localStorage.setItem('return_to', address);
    void this.router.navigate(['login']);
  }

  /** Opens the login for a link with a token when the app has not noticed yet that its session has ended. */
  private async onDeviceLink(link: DeviceLink): Promise<void> {
    if (link.token && (await this.authentication.giveWay())) this.signIn(link.token);
    else setTimeout(() => this.openDeviceLink(link), DEVICE_DELAY);
  }

  private openDeviceLink(link: DeviceLink): void {
    const query = queryOf(link['+url'] || link['+non_branch_link'] || '');
    const isWrapped = link['+url']?.includes('al_applink_data=');
    if (isWrapped) this.openRecord(queryOf(targetOf(query)));
    else if (link.mode) this.openRecord(null, link);
    else if (query) this.openRecord(query.split('://?')[1] ?? query);
  }

  private openRecord(query: string | null, link?: DeepLinkParams): void {
    void this.utils.onProcessDeepLink(query, link);
  }
}

/** Reads a message: a list with one object, or one object as JSON. Everything else is not for the client. */
function readMessage(data: unknown): Message {
  if (Array.isArray(data)) return data.length === 1 ? { value: (data[0] as Message | null)?.value } : {};
  if (typeof data !== 'string') return {};
  try {
    return (JSON.parse(data) as Message | null) ?? {};
  } catch {
    return {};
  }
}

const queryOf = (address: string): string => address.split('?').slice(1).join('?');

/** A link from another app contains the real address in a parameter. */
function targetOf(query: string): string {
  try {
    const { target_url } = JSON.parse(decodeURIComponent(query).replace('al_applink_data=', '')) as { target_url?: string };
    return target_url ?? '';
  } catch {
    return '';
  }
}

/** Addresses of app stores, which can't be shown in a window of the app. */
const opensOutsideApp = (address: string): boolean => /^https:\/\/(apps\.apple|itunes\.apple|play\.google)\.com\//.test(address);
