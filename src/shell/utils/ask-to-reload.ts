/**
 * Tells the user that a part of the client can't be loaded: the network is gone, or a newer client has replaced this one, so
 * that only a reload helps.
 */
import { Injectable, inject } from '@angular/core';
import { NetworkService } from '@core/services/network.service';
import { AuthenticationService } from '@core/session/authentication.service';
import { lazyDialog } from '@core/ui/lazy-dialog';

@Injectable({ providedIn: 'root' })
export class AskToReload {
  private readonly authentication = inject(AuthenticationService);
  private readonly network = inject(NetworkService);
  private readonly dialog = lazyDialog();
  private asking?: Promise<void>;

  /** Asks once, even if several parts are missing. */
  ask(): Promise<void> {
    return (this.asking ??= this.askOnce().finally(() => (this.asking = undefined)));
  }

  private async askOnce(): Promise<void> {
    try {
      await this.show();
    } catch {
      // The code for the message is missing, too. After a tap the page is loaded anew. Without a tap it is not, as one
      // reload might follow another.
      if (!this.network.isOffline() && navigator.userActivation?.isActive) await this.authentication.renewClient();
    }
  }

  private async show(): Promise<void> {
    const dialog = await this.dialog();
    if (this.network.isOffline()) return void (await dialog.alert('PARTMISSING', 'PARTMISSINGOFFLINE', 'offline'));
    const options = {
      header: 'PARTMISSING',
      message: 'PARTMISSINGONLINE',
      icon: 'warning',
      acceptText: 'RELOADCLIENT',
      cancelText: 'CANCEL',
    };
    if (await dialog.confirm(options)) await this.authentication.renewClient();
  }
}
