/** The root of the client: starts it, shows the page of the route, and holds what lives as long as the page. */
import { CUSTOM_ELEMENTS_SCHEMA, Component, inject, input, signal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { RouterOutlet } from '@angular/router';
import { ConfigService } from '@core/services/config.service';
import { CoreConfigService } from '@core/services/core-config.service';
import { NetworkService } from '@core/services/network.service';
import { TranslateService } from '@core/services/translate.service';
import { AuthenticationService } from '@core/session/authentication.service';
import { SessionService } from '@core/session/session.service';
import '@design-system/foundation/components/zux-app';
import '@design-system/foundation/components/zux-loader';
import type { HostRequest } from '@design-system/foundation/helpers/host-bridge';
import '@design-system/foundation/overlays/zux-action-sheet-controller';
import '@design-system/foundation/overlays/zux-ion-alert-controller';
import '@design-system/foundation/overlays/zux-ion-modal-controller';
import '@design-system/foundation/overlays/zux-ion-toast-controller';
import { UtilsService } from '../utils/utils.service';
import { TenantLook } from './tenant-look';

@Component({
  selector: 'app-root',
  imports: [RouterOutlet],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  templateUrl: './app-root.component.html',
  host: { '[class]': 'rootCSSClasses' },
})
export class AppRootComponent {
  /** Of the bar that shows how far an update has come. */
  readonly loadingScreenClass = input('');

  private readonly coreConfig = inject(CoreConfigService);
  private readonly translate = inject(TranslateService);
  private readonly network = inject(NetworkService);
  private readonly session = inject(SessionService);
  private readonly config = inject(ConfigService);
  private readonly authentication = inject(AuthenticationService);
  private readonly utils = inject(UtilsService);
  private readonly look = inject(TenantLook);

  protected readonly isReady = signal(false);
  protected readonly isLoading = signal(false);
  protected readonly isOffline = toSignal(this.network.connectionChange$, { initialValue: this.network.isOffline() });
  protected readonly rootCSSClasses = this.coreConfig.isWeb() ? 'web' : `mobile${this.coreConfig.isTablet() ? ' tablet' : ''}`;
  private keyboardResizeMode = 'native';

  protected readonly getSession = () => this.session;
  protected readonly getConfig = () => this.config;
  protected readonly getAuthentication = () => this.authentication;
  protected readonly getAppType = () => this.coreConfig.getAppType();
  protected readonly getPermissions = () => this.utils.getPermissions();
  protected readonly getAsyncExtraData = (request: HostRequest) => this.utils.getAsyncExtraData(request);
  protected readonly setKeyboardResizeMode = (mode: string) => void (this.keyboardResizeMode = mode);
  protected readonly isKeyboardResizeModeInactive = () => this.keyboardResizeMode === 'none';

  constructor() {
    this.utils.loading$.subscribe((isLoading) => this.isLoading.set(isLoading));
    void this.start();
  }

  private async start(): Promise<void> {
    await Promise.all([this.translate.init(), this.look.load()]);
    this.isReady.set(true);
  }
}
