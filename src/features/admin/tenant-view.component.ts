/** The settings of the administrator's own company: they are shown first, and can then be edited. */
import { CUSTOM_ELEMENTS_SCHEMA, Component, inject, signal, viewChild } from '@angular/core';
import type { EntityBase } from '@contract/wire';
import { BrokerService } from '@core/data/broker.service';
import { TranslatePipe } from '@core/services/translate.pipe';
import { AuthenticationService } from '@core/session/authentication.service';
import { SessionService } from '@core/session/session.service';
import { DialogService } from '@core/ui/dialog.service';
import '@design-system/foundation/components/zux-button';
import { changedValues, deepCopy, isEmptyValue } from '@helpers/objects';
import { translateStoredText } from '@helpers/text';
import { translateKey } from '@helpers/texts';
import { AppFormDynamicComponent } from '@forms/app/app-form-dynamic';
import type { FormData, FormPage } from '@forms/engine/form-options';
import type { CustomApp } from '@models/custom-app.model';
import type { Tenant } from '@models/tenant.model';
import { FormThenSave } from '@shell/dialogs/form-then-save';
import { type FormPlace, KeptForms } from '@shell/dialogs/kept-forms';
import { askBeforeUnload } from '@shell/pages/unsaved-work';
import { firstValueFrom } from 'rxjs';
import { AskCallTell } from './ask-call-tell';
import { companyToSave } from './collections/companies';
import { setDefaultTenantColors } from './collections/tenant-colours';
import { ConsoleFrame, ConsoleHeaderComponent } from './console-header.component';
import { hideGivenFields } from './tenant-form';

type Company = Tenant & EntityBase;

/**
 * Keeps two versions of the company: stored, as it was last read or saved, and tenantFormData, a
 * copy for the form. Editing begins with a new read, saving compares the form with stored, and
 * cancelling makes a new copy from stored. The form is there as soon as there is data, and stays
 * read-only until editing begins.
 */
@Component({
  selector: 'app-tenant-view',
  imports: [AppFormDynamicComponent, ConsoleHeaderComponent, TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    <app-console-header>
      @if (tenantFormEditing()) {
        <zux-button slot="end" color="light" [disabled]="isSaving()" (click)="onTenantFormCancel()">
          {{ 'CANCEL' | translate }}
        </zux-button>
        <zux-button slot="end" color="app-color" [disabled]="isSaving()" (click)="onTenantFormSave()">
          {{ 'ZUVEXASAVE' | translate }}
        </zux-button>
      } @else if (tenantFormData()) {
        <zux-button slot="end" color="app-color" (click)="onTenantFormEdit()">{{ 'ZUVEXAEDIT' | translate }}</zux-button>
      }
    </app-console-header>
    @if (tenantFormData(); as data) {
      <app-form-dynamic
        class="card"
        collectionName="tenants"
        [data]="data"
        [readonly]="!tenantFormEditing()"
        [slidesTransform]="tenantFormSlidesTransform"
        [focusForm]="false"
      />
    }
  `,
  styles: `
    :host {
      display: flex;
      flex-direction: column;
      height: 100%;
    }
    .card {
      flex: 1;
      min-height: 0;
      margin: var(--spacing-24);
      overflow: hidden;
      border-radius: var(--border-radius-08);
      background: var(--surface);
      box-shadow: var(--card-shadow);
    }
  `,
})
export class TenantViewComponent {
  /** A copy, which the form changes. */
  protected readonly tenantFormData = signal<FormData | undefined>(undefined);
  protected readonly tenantFormEditing = signal(false);
  /**
   * Disables both buttons during the request, and makes a second save return at once.
   */
  protected readonly isSaving = signal(false);
  private readonly formTenant = viewChild(AppFormDynamicComponent);
  /**
   * The basis for finding changes. The form gets only deep copies of it: if it shared objects with
   * the form, edits would change both sides and no difference would be found.
   */
  private stored?: Company;
  /** Where changes are kept when the session ends before they are saved. */
  private place?: FormPlace;

  private readonly accounts = inject(AuthenticationService);
  private readonly broker = inject(BrokerService);
  private readonly dialog = inject(DialogService);
  private readonly session = inject(SessionService);
  private readonly forms = inject(FormThenSave);
  private readonly keptForms = inject(KeptForms);
  private readonly frame = inject(ConsoleFrame);
  private readonly act = inject(AskCallTell);

  /**
   * An arrow function in a field, because the template hands it to the form as a value: a plain
   * method would lose its this there.
   */
  protected readonly tenantFormSlidesTransform = (pages: FormPage[]): FormPage[] => {
    const app = this.session.customApp as CustomApp | undefined;
    // hasRole is wrapped because hideGivenFields takes it out of the object and calls it alone,
    // without the service as this.
    const shown = hideGivenFields(pages, { isAdmin: this.accounts.isAdmin(), hasRole: (role) => this.accounts.hasRole(role) });
    if (!app?.customizeUI) return shown;
    // Tells administrators that the app which they use has a look of its own: otherwise they would wonder why colours don't change.
    const first = shown.flatMap(({ items }) => items).find(({ name }) => name === 'appColor');
    // Changes the field in place, which is enough because shown holds the same object.
    if (first) first.helpBeneath = translateKey('APPHASOWNLOOK', { title: translateStoredText(app.title ?? '') });
    return shown;
  };

  constructor() {
    // The first callback answers at once from hasChanges. The second may wait for isDirty, and
    // then gives a shallow copy of the form's data to the place. Outside of editing both come to
    // false.
    askBeforeUnload(
      () => this.tenantFormEditing() && this.formTenant()?.hasChanges === true,
      async () =>
        this.tenantFormEditing() && (await this.formTenant()?.isDirty()) && this.place?.keep({ ...this.tenantFormData() }),
    );
    void this.read();
  }

  /** Opens the form with the company as it is now: others may have changed it since. */
  protected async onTenantFormEdit(): Promise<void> {
    // When the company can't be read, the form stays read-only with what it showed before.
    if (!(await this.read())) return;
    const data = deepCopy(this.tenantFormData());
    this.place = this.keptForms.placeOf({ data, options: { collectionName: 'tenants', title: 'OWNCOMPANY' } });
    // The kept values have to be fetched before they are forgotten. From here on they live only in
    // this form, until they are kept again or saved.
    const kept = await this.place.resume();
    await this.place.forget();
    // Kept values win over those just read: with title A and city B read and city C kept, the form
    // shows A and C.
    if (kept) this.tenantFormData.set({ ...data, ...kept });
    // Marks resumed values as changes. Otherwise a save without further typing could count as
    // unchanged, and would end like a cancel and drop them.
    this.formTenant()?.setDirty(Boolean(kept));
    // Comes last, after every wait, so that nobody types into data that is about to be replaced.
    this.tenantFormEditing.set(true);
  }

  /**
   * Needs no request: show makes a new copy from stored, and the edited one is dropped. Saving
   * ends here too, after it has renewed stored.
   */
  protected onTenantFormCancel(): void {
    this.tenantFormEditing.set(false);
    this.show();
  }

  /** The console asks this before another view replaces this one. */
  async canDeactivate(): Promise<boolean> {
    // A form that isn't there counts as unchanged, so the view may be left.
    if (!this.tenantFormEditing() || !(await this.formTenant()?.isDirty())) return true;
    // Only a clear yes lets the view go. Any other answer, such as undefined, keeps it.
    return (await this.dialog.confirm({ header: 'FORMISDIRTY', message: 'FORMISDIRTYCONFIRM', cssClass: 'danger' })) === true;
  }

  /** Sends only what was changed. Wrong and refused values stay in the form. */
  protected async onTenantFormSave(): Promise<void> {
    // Form and stored are held in constants before the first wait, so the comparison, the request
    // and the merge below all use the same version.
    const [form, { stored }] = [this.formTenant(), this];
    if (!form || !stored || this.isSaving()) return;
    const entered = (await form.getData()) as Company;
    if (!(await form.isDirty())) return this.onTenantFormCancel();
    if (!form.validity) return form.focusInvalidFields(true);
    const changes = changedValues(companyToSave(entered, stored), stored);
    // The form can be dirty and still hold the stored values, for instance when a change was typed
    // back. Then no request is sent.
    if (isEmptyValue(changes)) return this.onTenantFormCancel();
    this.isSaving.set(true);
    // The id is set after the spread, since changes need not contain it and the patch has to name
    // its record.
    const saved = await this.act.call(
      () => this.broker.patch<Company>('tenants', { ...changes, _id: stored._id } as Company),
      (reason) => this.forms.tellNotSaved(reason),
    );
    // Set back before the result is looked at, so that after a refused save the buttons work again
    // and the values can be corrected.
    this.isSaving.set(false);
    if (!saved) return;
    // Later parts win: the old version, then the changes, then the backend's answer. If the answer
    // has only some fields, the others come from the first two.
    this.stored = { ...stored, ...changes, ...saved };
    this.session.tenant = { ...this.session.tenant, ...this.stored };
    // Ends editing and shows the company anew. It has to follow the renewal of stored, or the form
    // would go back to the old values.
    this.onTenantFormCancel();
    await this.frame.showLogo();
  }

  /**
   * Answers whether the company was read. On failure neither stored nor the form's data changes,
   * which is why onTenantFormEdit can simply stop.
   */
  private async read(): Promise<boolean> {
    const id = this.session.tenant?._id ?? '';
    const company = await this.act.call(() => firstValueFrom(this.broker.getById<Company>('tenants', id, ['*'])));
    if (!company) return false;
    this.stored = company;
    this.show();
    return true;
  }

  private show(): void {
    // The default colours are set on the copy, so stored remains what the backend answered.
    if (this.stored) this.tenantFormData.set(setDefaultTenantColors(deepCopy(this.stored)));
  }
}
