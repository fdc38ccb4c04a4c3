/** Opens the help pages and the support chat. Deployments without one of them hide its entries. */
import { Injectable, inject } from '@angular/core';
import { CoreConfigConstants } from '@core/services/core-config.service';
import { IntercomService } from '@core/services/intercom.service';
import { DialogService } from '@core/ui/dialog.service';
import { openLink } from '@helpers/open-link';

const TOAST_MS = 10_000;

@Injectable({ providedIn: 'root' })
export class HelpFlows {
  private readonly constants = inject(CoreConfigConstants);
  private readonly dialog = inject(DialogService);
  private readonly intercom = inject(IntercomService);

  /** Opens the help centre, where the user is already signed in. */
  async showZendesk(): Promise<void> {
    const { helpDeskHost } = this.constants;
    if (helpDeskHost) openLink(`https://${helpDeskHost}/`, '_system');
    else await this.tellMissing();
  }

  /** Opens the support chat. */
  async showHelp(): Promise<void> {
    if (!(await this.intercom.show())) await this.tellMissing();
  }

  /** Tells the user of an answer of the support, as the chat shows nothing while it is closed. */
  async tellOfSupport(): Promise<void> {
    const toast = { message: 'SUPPORTHASANSWERED', icon: 'create-chat', duration: TOAST_MS, closable: true };
    if ((await this.dialog.toast(toast))?.data) await this.intercom.show(true);
  }

  async showWhatsNew(): Promise<void> {
    const { newsUrl } = this.constants;
    if (newsUrl) await this.dialog.frame(newsUrl, 'WHATSNEW');
    else await this.tellMissing();
  }

  private async tellMissing(): Promise<void> {
    await this.dialog.alert('NOHELPTITLE', 'NOHELPTEXT');
  }
}
