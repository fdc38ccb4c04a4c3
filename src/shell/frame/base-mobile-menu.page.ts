/** What the frame does on the phone only. */
import { Directive } from '@angular/core';
import { BaseMenuPage } from './base-menu.page';

@Directive()
export abstract class BaseMobileMenuPage extends BaseMenuPage {
  /** The first feature with something unfinished opens it again; else there is nothing to come back to. */
  protected override async onReopenMissionSession(): Promise<void> {
    const { selectedMission, selectedMissionDescription } = this.session;
    if ((selectedMission ?? selectedMissionDescription) && (await this.anyHook('reopen'))) return;
    this.session.selectedMission = this.session.selectedMissionPage = this.session.selectedMissionDescription = null;
  }

  protected async showBarcodeScanner(): Promise<void> {
    await this.utils.showBarcodeScanner();
  }
}
