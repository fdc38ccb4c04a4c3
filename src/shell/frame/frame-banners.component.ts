import { CUSTOM_ELEMENTS_SCHEMA, Component, inject, input } from '@angular/core';
import { TranslatePipe } from '@core/services/translate.pipe';
import '@design-system/widgets/zux-banner';
import { UtilsService } from '../utils/utils.service';

/** Banners about present limits of the client, such as a missing network, and about work that is not yet sent. */
@Component({
  selector: 'app-frame-banners',
  imports: [TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    @let waiting = { smart_count: waitingCount() };
    @if (isOffline()) {
      <zux-banner
        class="danger"
        icon="offline"
        heading="OFFLINEBANNER"
        [text]="(waitingCount() ? 'WAITINGOFFLINE' : 'KEPTOFFLINE') | translate: waiting"
      ></zux-banner>
    } @else if (waitingCount()) {
      <zux-banner
        class="light-orange"
        icon="upload"
        [text]="'WAITINGONLINE' | translate: waiting"
        footerBtnText="SENDNOW"
        footerBtnFill="solid"
        (bannerButtonClicked)="send()"
      ></zux-banner>
    }
    @if (isLowPowerMode()) {
      <zux-banner class="energized" icon="low-power" text="LOWPOWERBANNER"></zux-banner>
    }
  `,
  styles: ':host { display: block }',
})
export class FrameBannersComponent {
  readonly isOffline = input(false);
  readonly isLowPowerMode = input(false);
  /** Records that are not yet sent. */
  readonly waitingCount = input(0);

  private readonly utils = inject(UtilsService);

  protected send(): void {
    void this.utils.uploadDatabase();
  }
}
