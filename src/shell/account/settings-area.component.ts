/** On the desktop, the part beside the links of the user's own page: shows what the chosen link is about. */
import { CUSTOM_ELEMENTS_SCHEMA, Component, inject, input, signal } from '@angular/core';
import { CoreConfigService } from '@core/services/core-config.service';
import { TranslatePipe } from '@core/services/translate.pipe';
import { NetworkService } from '@core/services/network.service';
import { VersionService } from '@core/services/version.service';
import '@design-system/foundation/components/zux-button';
import '@design-system/widgets/people/zux-about';
import type { ProfileUser } from '@design-system/widgets/people/zux-user-profile';
import { UtilsService } from '../utils/utils.service';
import { lateCode } from '../pages/late-code';
import { SettingsFormComponent } from './settings-form.component';
import { AppUserProfileComponent } from './user-profile.component';

/** The areas that the links of the account open, in their order. */
export type SettingsArea = 'PERSONAL' | 'SETTINGS' | 'SECURITY' | 'ABOUT';

/**
 * The page passes in the area and the user; what the ABOUT area needs, such as version, name and
 * logo, is fetched here once, when the component is created.
 */
@Component({
  selector: 'app-settings-area',
  imports: [AppUserProfileComponent, SettingsFormComponent, TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  templateUrl: './settings-area.component.html',
  styleUrls: ['./settings-parts.css', './settings-area.component.css'],
})
export class SettingsAreaComponent {
  /**
   * The profile page derives this from the index of the chosen link and falls back to PERSONAL
   * too, so both sides begin with the same area.
   */
  readonly area = input<SettingsArea>('PERSONAL');
  readonly user = input<ProfileUser | null>(null);

  /**
   * Starts from a dynamic import of the form's module, as the profile page does for this
   * component.
   */
  protected readonly hasForm = lateCode(() => import('./settings-form.component'));
  protected readonly isOffline = inject(NetworkService).offline;
  protected readonly utils = inject(UtilsService);
  /**
   * Read once, like the name below: a later change shows only in a new instance.
   */
  protected readonly version = inject(VersionService).get(true);
  protected readonly appName = inject(CoreConfigService).getAppDisplayName();
  /**
   * Blank until the promise in the constructor resolves, so the template has to cope without a
   * logo at first.
   */
  protected readonly logo = signal('');

  constructor() {
    // A constructor can't wait, so the logo arrives later; setting the signal then refreshes the
    // view.
    void this.utils.getAppLogo().then((logo) => this.logo.set(logo));
  }
}
