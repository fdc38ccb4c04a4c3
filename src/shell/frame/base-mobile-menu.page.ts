/** What the frame does only on the phone. */
import { Directive, inject } from '@angular/core';
import { GeolocationService } from '@core/services/geolocation.service';
import { BaseMenuPage } from './base-menu.page';

@Directive()
export abstract class BaseMobileMenuPage extends BaseMenuPage {
  private readonly geolocation = inject(GeolocationService);

  /** Looks for the position while the client starts, as the home page begins with what is near. */
  protected override start(): void {
    if (this.navigation.currentPath === '/menu/home') void this.attempt(() => this.geolocation.getLocation());
    super.start();
  }

  /** Opens unfinished work again: the first feature that has some does it. */
  protected override async onReopenMissionSession(): Promise<void> {
    const { selectedMission, selectedMissionDescription } = this.session;
    if ((selectedMission ?? selectedMissionDescription) && (await this.anyHook('reopen'))) return;
    this.session.selectedMission = this.session.selectedMissionPage = this.session.selectedMissionDescription = null;
  }

  protected async showBarcodeScanner(): Promise<void> {
    await this.utils.showBarcodeScanner();
  }
}
