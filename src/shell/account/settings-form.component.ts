/** The user's settings for the client, with a button that saves them. */
import { CUSTOM_ELEMENTS_SCHEMA, Component, effect, inject, signal, untracked, viewChild } from '@angular/core';
import { TranslatePipe } from '@core/services/translate.pipe';
import { TranslateService } from '@core/services/translate.service';
import { AuthenticationService } from '@core/session/authentication.service';
import type { SessionUser } from '@core/session/session-state';
import { DialogService } from '@core/ui/dialog.service';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-loader';
import { changedValues, deepCopy } from '@helpers/objects';
import '@design-system/widgets/overlays/zux-failure';
import { AppFormDynamicComponent } from '@forms/app/app-form-dynamic';
import { FormThenSave } from '../dialogs/form-then-save';
import { type FormPlace, KeptForms } from '../dialogs/kept-forms';
import { askBeforeUnload } from '../pages/unsaved-work';
import { SettingsFlows } from './settings.flows';

/**
 * The form edits the object in `settings` itself, as nothing here copies values back from it.
 * `before` is the untouched counterpart, and only the difference between the two is saved.
 */
@Component({
  selector: 'app-settings-form',
  imports: [AppFormDynamicComponent, TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    <header>
      <h2>{{ 'SETTINGS' | translate }}</h2>
      @if (!isImpersonating) {
        <zux-button color="app-color" [disabled]="!settings() || isSaving()" (click)="save()">
          {{ 'ZUVEXASAVE' | translate }}
        </zux-button>
      }
    </header>
    @if (settings(); as data) {
      <app-form-dynamic
        collectionName="UserSettingsForm"
        [data]="data"
        [readonly]="isImpersonating"
        [showTabs]="false"
        [scrollable]="false"
        [hidePageTitle]="true"
        [focusForm]="false"
        loaderClass="absolute"
        (formHasLoaded)="form()?.setDirty(!!unsaved)"
      />
    } @else if (hasFailed()) {
      <zux-failure text="SETTINGSNOTLOADED" (retry)="read()" />
    } @else {
      <zux-loader />
    }
  `,
  styleUrl: './settings-parts.css',
})
export class SettingsFormComponent {
  private readonly flows = inject(SettingsFlows);
  private readonly formThenSave = inject(FormThenSave);
  private readonly keptForms = inject(KeptForms);
  private readonly dialog = inject(DialogService);
  private readonly translate = inject(TranslateService);
  /** An administrator who acts as another user can't change that user's settings. */
  protected readonly isImpersonating = inject(AuthenticationService).isImpersonating();
  protected readonly settings = signal<SessionUser | undefined>(undefined);
  /**
   * The stored values as last read or saved, without the changes in `unsaved`. Those therefore
   * still count as differences: stored "en" with an unsaved "de" sends the language.
   */
  private before?: SessionUser | null;
  /** Where changes are kept when the session ends before they are saved. */
  private place?: FormPlace;
  /** Changes that the form begins with: those with which the session ended, or that were there when the language changed. */
  protected unsaved?: object;
  /**
   * The template checks `settings` first, then this; when neither is set, it shows the loader.
   */
  protected readonly hasFailed = signal(false);
  protected readonly isSaving = signal(false);
  /**
   * Undefined while the loader or the failure is shown, hence the optional calls.
   */
  protected readonly form = viewChild(AppFormDynamicComponent);

  constructor() {
    // `unsaved` counts as well, since restored changes exist before the new form is there to
    // report them.
    askBeforeUnload(
      () => this.unsaved !== undefined || this.form()?.hasChanges === true,
      async () => (await this.form()?.isDirty()) === true && this.place?.keep(this.settings() ?? {}),
    );
    // Runs once at the start too, which makes it the first load.
    effect(() => {
      // The form is built anew when the language changes, as it contains texts.
      this.translate.language();
      // `read` reads `isSaving`, `form` and `settings` before its first await. Tracked, these
      // would become triggers of the effect, and its own clearing of `settings` would start it
      // again.
      untracked(() => void this.read());
    });
  }

  protected async read(): Promise<void> {
    // Must come before `settings` is cleared. With `before` {a: 1, b: 2} and `settings` {a: 1, b:
    // 3}, {b: 3} is carried over. Saving a new language can itself start a read, and then the
    // values on their way to the backend aren't taken for unsaved ones.
    if (!this.isSaving() && this.form()?.hasChanges) this.unsaved = changedValues({ ...this.settings() }, { ...this.before });
    this.hasFailed.set(false);
    // Takes the old form out of the template; setting a value again below builds a new one.
    this.settings.set(undefined);
    // An error and a missing user both end as null, and so as the failure view with its retry.
    const settings = await this.flows.getUserSettings().catch(() => null);
    // A deep copy, as the form could otherwise change nested values in both records and hide the
    // difference.
    this.before = deepCopy(settings);
    this.place = this.keptForms.placeOf({
      data: this.before,
      options: { collectionName: 'UserSettingsForm', title: 'SETTINGS' },
    });
    // Changes carried over from the open form win; kept ones from an ended session are fetched
    // only when there are none.
    if (settings) this.unsaved ??= await this.place.resume();
    await this.place.forget();
    // Spread last, so unsaved values replace the stored ones.
    this.settings.set(settings ? { ...settings, ...this.unsaved } : undefined);
    this.hasFailed.set(!settings);
  }

  protected async save(): Promise<void> {
    const settings = this.settings();
    if (!settings || this.isSaving()) return;
    this.isSaving.set(true);
    try {
      // Saved as a copy, since saving changes the record that it gets.
      const chosen = deepCopy(settings);
      // The backend call gets its own copy, so `chosen` stays as it was sent and can become the
      // new `before`.
      await this.flows.saveUserSettings(deepCopy(chosen), this.before ?? chosen);
      // Reached only after success. After an error `before` and `unsaved` stay, so the next
      // attempt sends the same differences again.
      this.before = chosen;
      this.unsaved = undefined;
      this.form()?.setDirty(false);
      void this.dialog.toast({ message: 'SETTINGSSAVED', icon: 'check', position: 'top', duration: 2000, closable: false });
    } catch (error) {
      await this.formThenSave.tellNotSaved(error);
    } finally {
      this.isSaving.set(false);
    }
  }
}
