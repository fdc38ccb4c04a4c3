/**
 * A part of the client does not load: the network is gone, or a newer client has taken the place of this one. Browsers
 * remember such a failure, so that only a reload brings the part.
 */
import { Injectable, inject } from '@angular/core';
import { CoreConfigService } from '@core/services/core-config.service';
import { NetworkService } from '@core/services/network.service';
import { lazyDialog } from '@core/ui/lazy-dialog';

@Injectable({ providedIn: 'root' })
export class MissingCode {
  private readonly coreConfig = inject(CoreConfigService);
  private readonly network = inject(NetworkService);
  private readonly dialog = lazyDialog();
  private telling?: Promise<void>;

  /** Once, however many parts are missing. */
  tell(): Promise<void> {
    return (this.telling ??= this.tellOnce().finally(() => (this.telling = undefined)));
  }

  private async tellOnce(): Promise<void> {
    try {
      await this.ask();
    } catch {
      // Its own code is missing too. Whoever has just tapped something gets it by a reload; without a tap there might be one
      // after the other.
      if (!this.network.isOffline() && navigator.userActivation?.isActive) await this.coreConfig.reloadWithCacheClear();
    }
  }

  private async ask(): Promise<void> {
    const dialog = await this.dialog();
    await dialog.whenFree();
    if (this.network.isOffline()) return void (await dialog.alert('PARTMISSING', 'PARTMISSINGOFFLINE', 'offline'));
    const options = {
      header: 'PARTMISSING',
      message: 'PARTMISSINGONLINE',
      icon: 'warning',
      acceptText: 'RELOADCLIENT',
      cancelText: 'CANCEL',
    };
    if (await dialog.confirm(options)) await this.coreConfig.reloadWithCacheClear();
  }
}
