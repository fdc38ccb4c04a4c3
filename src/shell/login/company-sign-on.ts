/** Single sign-on: people sign in at their company and come back with a token. */
import { Injectable, inject } from '@angular/core';
import { nativeBridge } from '@core/platform/native-bridge';
import { ConfigService } from '@core/services/config.service';
import { CoreConfigService } from '@core/services/core-config.service';
import { TranslateService } from '@core/services/translate.service';
import { AuthenticationService } from '@core/session/authentication.service';
import { lazyDialog } from '@core/ui/lazy-dialog';
import { firstValueFrom } from 'rxjs';
import { EnvironmentFlows } from '../account/environment.flows';
import { lazyPrompts } from './lazy-prompts';
import { addressParameter, keepAddress } from './page-address';

/** What the window of the company's sign-on has reported; an empty object when the user has given up. */
export interface SignOnAnswer {
  token?: string;
  /** A text or its key. */
  error?: string;
}

@Injectable({ providedIn: 'root' })
export class CompanySignOn {
  private readonly authentication = inject(AuthenticationService);
  private readonly config = inject(ConfigService);
  private readonly coreConfig = inject(CoreConfigService);
  private readonly translate = inject(TranslateService);
  private readonly environment = inject(EnvironmentFlows);
  private readonly dialog = lazyDialog();
  private readonly prompts = lazyPrompts();

  /** The company that the build or the address names. */
  get company(): string | undefined {
    const { tenantName, sso, ssoOnly } = this.coreConfig.getTenantConfig() ?? {};
    return ((sso || ssoOnly) && tenantName) || addressParameter('company');
  }

  /** Asks the user for his company, when nothing else names it. */
  async ask(): Promise<string | undefined> {
    return (await this.prompts()).askCompany();
  }

  /**
   * Begins the company's sign-on. In a browser the whole page leaves for it; on a device it opens in a window, whose answer
   * is returned.
   */
  async start(company: string): Promise<SignOnAnswer | undefined> {
    const code = company.trim().toLowerCase();
    const server = await this.serverOf(code);
    if (server) return void (await this.environment.setEnvironment(server));
    const methods = await firstValueFrom(this.authentication.getTenantAdvancedLoginMethods(code));
    if (!methods?.length) return { error: methods ? 'NOCOMPANYSIGNON' : 'UNKNOWNCOMPANY' };
    const method = methods.length > 1 ? await (await this.prompts()).chooseMethod(methods) : methods[0];
    if (!method) return {};
    const { coreConfig, authentication } = this;
    if (!coreConfig.isNativeMobile()) {
      keepAddress();
      location.replace(authentication.getLoginAdvancedUrl(code, method, location.host));
      return undefined;
    }
    const callback = new URL(coreConfig.getSSOCallbackUrl()).host;
    return this.openWindow(authentication.getLoginAdvancedUrl(code, method, callback));
  }

  /** The server that a code such as "dev" or "PR12" stands for. People can type these in place of a company. */
  private async serverOf(code: string): Promise<string | undefined> {
    const server = this.config.allServers.find(({ _id, url }) => _id === code && url);
    if (server) return server.url;
    const number = /^pr(\d*)$/.exec(code)?.[1];
    return number === undefined
      ? undefined
      : ((await firstValueFrom(this.authentication.resolveEnvironment(Number(number)))) ?? undefined);
  }

  private openWindow(address: string): Promise<SignOnAnswer | undefined> {
    const options = 'location=no,footer=yes,toolbar=yes,hidenavigationbuttons=yes,closebuttoncaption=';
    const window = nativeBridge().browser.open(address, '_blank', options + this.translate.get('CLOSE'));
    return new Promise((resolve) => {
      window.on('message', ({ data }) => {
        const { error, access_token: token } = (data ?? {}) as { error?: string; access_token?: string };
        if (!error && !token) return;
        window.close();
        resolve(error ? { error } : { token });
      });
      window.on('loaderror', ({ message }) => {
        window.close();
        if (message) void this.showLoadError(message);
        resolve(undefined);
      });
      window.on('exit', () => resolve(undefined));
    });
  }

  private async showLoadError(message: string): Promise<void> {
    await (await this.dialog()).alert('ERROR', [message], 'rejected', 'danger');
  }
}
