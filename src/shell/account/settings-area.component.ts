/** Beside the links of the own page at the desktop: what the chosen one of them stands for. */
import { CUSTOM_ELEMENTS_SCHEMA, Component, effect, inject, input, signal, untracked } from '@angular/core';
import { CoreConfigService } from '@core/services/core-config.service';
import { TranslatePipe } from '@core/services/translate.pipe';
import { TranslateService } from '@core/services/translate.service';
import { VersionService } from '@core/services/version.service';
import type { SessionUser } from '@core/session/session-state';
import { DialogService } from '@core/ui/dialog.service';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-loader';
import { deepCopy } from '@design-system/foundation/helpers/objects';
import '@design-system/widgets/people/zux-about';
import type { ProfileUser } from '@design-system/widgets/people/zux-user-profile';
import { AppFormDynamicComponent } from '@forms/app/app-form-dynamic';
import { FormThenSave } from '../dialogs/form-then-save';
import { UtilsService } from '../utils/utils.service';
import { SettingsFlows } from './settings.flows';
import { AppUserProfileComponent } from './user-profile.component';

/** The links of an account, in their order. */
export type SettingsArea = 'PERSONAL' | 'SETTINGS' | 'SECURITY' | 'ABOUT';

@Component({
  selector: 'app-settings-area',
  imports: [AppFormDynamicComponent, AppUserProfileComponent, TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  templateUrl: './settings-area.component.html',
  styleUrl: './settings-area.component.css',
})
export class SettingsAreaComponent {
  readonly area = input<SettingsArea>('PERSONAL');
  readonly user = input<ProfileUser | null>(null);

  protected readonly utils = inject(UtilsService);
  private readonly flows = inject(SettingsFlows);
  private readonly formThenSave = inject(FormThenSave);
  private readonly dialog = inject(DialogService);
  private readonly translate = inject(TranslateService);
  protected readonly version = inject(VersionService).get(true);
  protected readonly appName = inject(CoreConfigService).getAppDisplayName();
  protected readonly logo = signal('');
  protected readonly settings = signal<SessionUser | undefined>(undefined);
  protected readonly hasFailed = signal(false);
  protected readonly isSaving = signal(false);

  constructor() {
    void this.utils.getAppLogo().then((logo) => this.logo.set(logo));
    effect(() => {
      // The form is written anew in another language.
      this.translate.version();
      if (this.area() === 'SETTINGS') untracked(() => void this.read());
    });
  }

  protected async read(): Promise<void> {
    this.hasFailed.set(false);
    this.settings.set(undefined);
    const settings = await this.flows.getUserSettings();
    this.settings.set(settings ?? undefined);
    this.hasFailed.set(!settings);
  }

  protected async save(): Promise<void> {
    const settings = this.settings();
    if (!settings || this.isSaving()) return;
    this.isSaving.set(true);
    try {
      // Saving makes other things of a record than people have entered.
      await this.flows.saveUserSettings(deepCopy(settings));
      void this.dialog.toast({ message: 'SETTINGSSAVED', icon: 'check', position: 'top', duration: 2000, closable: false });
    } catch (error) {
      await this.formThenSave.tellNotSaved(error);
    } finally {
      this.isSaving.set(false);
    }
  }
}
