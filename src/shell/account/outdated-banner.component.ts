/**
 * Says on every page that the server has another build, with which this page cannot speak: until it is loaded anew, no message and
 * no call arrives.
 */
import { CUSTOM_ELEMENTS_SCHEMA, Component, inject } from '@angular/core';
import { RealtimeService } from '@core/services/realtime.service';
import { AuthenticationService } from '@core/session/authentication.service';
import '@design-system/widgets/zux-banner';

@Component({
  selector: 'app-outdated-banner',
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    @if (isOutdated()) {
      <zux-banner
        class="energized"
        icon="refresh"
        heading="WEBOUTOFDATE"
        text="OUTDATEDPAGE"
        footerBtnText="WEBRELOAD"
        footerBtnFill="solid"
        (bannerButtonClicked)="authentication.renewClient()"
      ></zux-banner>
    }
  `,
})
export class OutdatedBannerComponent {
  protected readonly isOutdated = inject(RealtimeService).isOutdated;
  protected readonly authentication = inject(AuthenticationService);
}
