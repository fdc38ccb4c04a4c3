import { Injectable, inject } from '@angular/core';
import { ConfigService, type ServerItem } from '@core/services/config.service';
import { CoreConfigService } from '@core/services/core-config.service';
import { LogService } from '@core/services/log.service';
import { AuthenticationService } from '@core/session/authentication.service';
import { DialogService } from '@core/ui/dialog.service';
import { modalAnimations } from '@helpers/modal-animation';
import { firstValueFrom } from 'rxjs';
import { UtilsService } from '../utils/utils.service';

type ServerChoice = Pick<ServerItem, '_id' | 'title' | 'url' | 'icon'>;

const PATIENCE = 10_000;

const withSlash = (url: string): string => (url.length > 1 && !url.endsWith('/') ? `${url}/` : url);

@Injectable({ providedIn: 'root' })
export class ServerPickerFlows {
  private readonly utils = inject(UtilsService);
  private readonly config = inject(ConfigService);
  private readonly coreConfig = inject(CoreConfigService);
  private readonly authentication = inject(AuthenticationService);
  private readonly dialog = inject(DialogService);
  private readonly log = inject(LogService);

  /** Lets the user choose another server, where he has to log in. */
  async changeEnvironment(host?: HTMLElement): Promise<void> {
    const reviews = await this.readReviewServers();
    const { items, initialSelection, custom } = this.config.getCurrentConfig();
    const chosen = await this.utils.showEntityGrid({
      items: [...items, ...reviews],
      initialSelection,
      displayType: 'card-list',
      entityType: 'environnement',
      title: 'ENVIRONMENT',
      saveText: 'CHANGE',
      multiple: false,
      required: true,
      keepSelection: true,
      forceLocal: true,
      host,
      closeIcon: this.coreConfig.isWeb() ? 'close' : 'left',
      ...modalAnimations('X', true),
    });
    const server = chosen?.data as ServerChoice | undefined;
    const url = server?._id === 'custom' ? await this.askAddress(custom.url) : server?.url;
    if (url && url !== this.config.serverUrl) await this.change(url);
  }

  private async askAddress(known: string | null): Promise<string | undefined> {
    const typed = (await this.dialog.rename('URL', null, withSlash(known?.trim() ?? '')))?.trim();
    return typed && withSlash(typed);
  }

  private async change(url: string): Promise<void> {
    try {
      // A mistyped server, or one that this company does not have, would leave the user at a login without answers. So the
      // server has to answer a first request before. An address without "https://" would be taken for a page of this server.
      await this.utils.whileLoading(() => fetch(new URL(url), { mode: 'no-cors', signal: AbortSignal.timeout(PATIENCE) }));
      if (await this.utils.mayLeave('LOGOUT')) await this.utils.setEnvironment(url);
    } catch (error) {
      this.log.error('The server does not change.', error);
      await this.dialog.alert('ERROR', 'NOSERVERADDRESS', 'rejected', 'danger');
    }
  }

  /** The review servers. When they can't be read, the others can still be chosen. */
  private async readReviewServers(): Promise<ServerChoice[]> {
    try {
      const environments = (await this.utils.whileLoading(() => firstValueFrom(this.authentication.getEnvironments()))) ?? [];
      return environments.map(({ branch, name, webUrl, reviewAppId }) => ({
        title: branch || name,
        url: webUrl,
        _id: reviewAppId,
        icon: 'pen',
      }));
    } catch (error) {
      this.log.error('The review environments do not load.', error);
      return [];
    }
  }
}
