/** Opens the pages of a signed-in user. All other code does so through this service. */
import { Injectable, inject } from '@angular/core';
import { type Params, Router } from '@angular/router';
import { CoreConfigService } from '@core/services/core-config.service';
import { PushTransport } from '@core/services/push-transport';
import { ScriptService } from '@core/services/script.service';
import { SessionService } from '@core/session/session.service';
import { DialogService } from '@core/ui/dialog.service';
import type { DeepLinkParams } from '../routing/deep-link.flows';
import { FRAME } from '../routing/routes';
import { UtilsService } from '../utils/utils.service';

/** The state "chat.upload". */
interface ChatUpload {
  uploading?: boolean;
  /** "popup" when a small chat window is uploading, which stays open when the page changes. */
  srcTarget?: string;
}

@Injectable({ providedIn: 'root' })
export class FrameNavigation {
  private readonly router = inject(Router);
  private readonly coreConfig = inject(CoreConfigService);
  private isFirstAddressTaken = false;
  private readonly script = inject(ScriptService);
  private readonly session = inject(SessionService);
  private readonly dialog = inject(DialogService);
  private readonly utils = inject(UtilsService);
  private readonly push = inject(PushTransport);

  /** The address of the present page, such as "/menu/feeds". */
  get currentPath(): string {
    return this.router.url.split(/[?#]/)[0];
  }

  /** Opens a page; on the phone and with `forceMenu` it is below "menu/". The parameter `variant` stays in the address. */
  async goTo(path: string, forceMenu = false, queryParams: Params = {}): Promise<void> {
    if (path === 'activity') this.push.askForPermission();
    if (this.coreConfig.isWeb() && !(await this.mayLeaveUpload())) return;
    const isInFrame = forceMenu || this.coreConfig.isMobileLayout();
    const variant = this.script.getUrlParameterByName('variant');
    const target = `/${isInFrame ? `${FRAME}/` : ''}${path.replace(/^\//, '')}`;
    await this.router.navigate([target], { queryParams: { ...queryParams, ...(variant && { variant }) } });
  }

  /**
   * On a device: opens the record that a link named before the login, or that the address of the page names. In a browser
   * the page that embeds the client sends the link.
   */
  async processDeepLinkPostLogin(): Promise<void> {
    if (!this.coreConfig.isNativeMobile()) return;
    const link = this.takeKeptLink() ?? this.linkOfAddress();
    if (link.mode && (link.id || link.externalId)) await this.utils.onProcessDeepLink(location.href, link);
  }

  private takeKeptLink(): DeepLinkParams | undefined {
    const { session } = this;
    const { lastEntityMode: mode, lastEntityId: id, lastExternalId: externalId } = session;
    if (!mode || !(id || externalId)) return undefined;
    session.lastEntityMode = session.lastEntityId = session.lastExternalId = null;
    return { mode, ...(id && { id }), ...(externalId && { externalId }) };
  }

  private linkOfAddress(): DeepLinkParams {
    const names = ['mode', 'id', 'externalId', 'originEntityType', 'originEntityId'];
    const address = this.script.getUrlParameterByName('mode') ? location.href : this.takeFirstAddress();
    return Object.fromEntries(names.map((name) => [name, this.script.getUrlParameterByName(name, address) ?? undefined]));
  }

  /** The address with which the client was opened, as the first navigation removes its parameters. It is used only once. */
  private takeFirstAddress(): string {
    const [opening] = this.isFirstAddressTaken ? [] : performance.getEntriesByType('navigation');
    this.isFirstAddressTaken = true;
    return opening?.name ?? '';
  }

  /** Asks the user before a navigation stops an upload in a chat. A small chat window goes on when its page is left. */
  async mayLeaveUpload(staysBox = true): Promise<boolean> {
    const upload = (await this.utils.getState('chat.upload'))?.state as ChatUpload | undefined;
    if (!upload?.uploading || (staysBox && upload.srcTarget === 'popup')) return true;
    const question = { message: 'MEDIAUPLOADINGINPROGRESS', cancelText: 'CANCEL', acceptText: 'ZUVEXAOK', cssClass: 'danger' };
    if (!(await this.dialog.confirm(question))) return false;
    await this.utils.updateState('chat.upload', { name: 'update', params: { uploading: false } });
    return true;
  }
}
