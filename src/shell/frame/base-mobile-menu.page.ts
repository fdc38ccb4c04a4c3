/** What the frame does on the phone only. */
import { Directive, inject } from '@angular/core';
import { GeolocationService } from '@core/services/geolocation.service';
import { BaseMenuPage } from './base-menu.page';

@Directive()
export abstract class BaseMobileMenuPage extends BaseMenuPage {
  private readonly geolocation = inject(GeolocationService);

  /** Home begins with what is near: the device looks where it is while the rest of the start runs. */
  protected override start(): void {
    if (this.navigation.currentPath === '/menu/home') void this.attempt(() => this.geolocation.getLocation());
    super.start();
  }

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
