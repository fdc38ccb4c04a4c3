/*
 * Sets up the admin list of companies: its row actions, what happens to a company around its form,
 * and which fields may be edited. The settings are built by a function that injects its services
 * and asks for the grid only when it is needed. Whether the user is the operator is found out
 * once, at that moment, and decides about clearing, the actions for whole companies and the locked
 * fields. Colours are prepared before the form and reduced again on saving, so those two steps
 * belong together.
 */
import { inject } from '@angular/core';
import { OPERATOR_FIELDS } from '@contract/tenant-fields';
import type { EntityBase } from '@contract/wire';
import { DemoService } from '@core/services/demo.service';
import { AuthenticationService } from '@core/session/authentication.service';
import { SessionService } from '@core/session/session.service';
import { DialogService } from '@core/ui/dialog.service';
import { FormFieldType } from '@helpers/field-types';
import type { FormSlide } from '@models/form-definition/definition';
import type { Tenant } from '@models/tenant.model';
import { FormThenSave } from '@shell/dialogs/form-then-save';
import type { AdminList, AdminSettings } from '@shell/lists/admin-entry';
import type { AppGridComponent } from '@shell/lists/app-grid.component';
import { AskCallTell } from '../ask-call-tell';
import { demoActions, isSameTitle } from './demo-actions';
import { clearDefaultTenantColors, setDefaultTenantColors } from './tenant-colours';

/**
 * Typed as plain strings, so that `includes` takes the name of whatever form item is being
 * checked.
 */
const GIVEN: readonly string[] = OPERATOR_FIELDS;

type Company = Tenant & EntityBase;

function settings(grid: () => AppGridComponent): AdminSettings {
  const accounts = inject(AuthenticationService);
  const demo = inject(DemoService);
  const dialog = inject(DialogService);
  const forms = inject(FormThenSave);
  const session = inject(SessionService);
  const act = inject(AskCallTell);
  // Read once while the settings are built. The buttons and form rules below keep this answer
  // until the settings are built again.
  const isOperator = accounts.isZuvexaAdmin();

  /** Empties a company. Its title has to be typed, so that nobody does this by a wrong click. */
  const clear = async (company: Company): Promise<void> => {
    const typed = await dialog.rename('CLEARTENANT', 'CLEARTENANTCONFIRM', '');
    // A company without a title cannot be cleared, since `isSameTitle` would find two empty titles
    // equal. Spaces at the ends and upper or lower case do not matter: " acme" matches "Acme".
    if (!company.title || !typed || !isSameTitle(typed, company.title)) {
      await dialog.alert('CLEARTENANT', 'CLEARTENANTWRONGTITLE', 'rejected', 'danger');
      return;
    }
    try {
      // The service may answer nothing at all, which counts as a result without errors.
      const { errors = [] } = (await act.follow('CLEARINGTENANT', (progress) => demo.clearData(company._id, progress))) ?? {};
      // Errors listed in the result are turned into an exception, so that they take the same way
      // as a failed call: the row stays and the user is told.
      if (errors.length) throw new Error('CLEARTENANTFAILED');
      grid().remove(company);
    } catch (error) {
      // `follow` lets errors through, unlike `call`, so they have to be caught and reported here.
      await act.tellError(error);
    }
  };

  const setSignOn = async ({ _id }: Company): Promise<void> => {
    // The form needs the present settings. When they cannot be read, `call` has told the user and
    // the form does not open.
    const data = await act.call(() => accounts.getSamlConfig(_id));
    if (!data) return;
    // Loaded only when somebody opens this form, so its model is not fetched along with the list.
    const { SamlSettingsForm } = await import('@models/saml-settings-form.model');
    const isSaved = await forms.open(
      { data, options: { title: 'SAMLSETTINGS', collectionName: SamlSettingsForm, noTenant: true } },
      (entered: Record<string, unknown>) => accounts.updateSamlConfig(entered, _id),
    );
    if (isSaved) await act.tellDone('SAMLCONFIGUPDATED');
  };

  return {
    sorts: [{ colId: 'title', sort: 'asc' }],
    editsInFormOnly: true,
    allowDelete: false,
    secondaryActions: [
      { text: 'SAMLSETTINGS', icon: 'key', handler: setSignOn },
      {
        text: 'CLEARTENANT',
        icon: 'delete',
        cssClass: 'danger',
        handler: clear,
        // Only the operator sees this, and not on the company he is working in at the moment.
        isVisible: ({ _id }) => isOperator && _id !== session.tenant?._id,
      },
    ],
    beforeUpsertFn: (company: Company) => setDefaultTenantColors(company),
    beforeSaveFn: companyToSave,
    // Runs each slide through `formOf`, which takes out raw data and, for others than the
    // operator, locks the fields named in `GIVEN`. The slides passed in are not changed.
    slidesTransform: (slides: FormSlide[]) => slides.map((slide) => formOf(slide, isOperator)),
    moreActions: isOperator ? demoActions() : [],
  };
}

/** The company as it is saved, without colours that are the default anyway. */
export const companyToSave = <T extends object>(entered: T, source?: Partial<Tenant>): T => ({
  ...clearDefaultTenantColors(entered),
  // When the terms have changed, everybody has to accept them again.
  ...(((entered as Partial<Tenant>).termsOfAcceptance ?? '') !== (source?.termsOfAcceptance ?? '') && {
    termsOfAcceptanceLastEditDate: new Date().toISOString(),
  }),
});

/** The form of a company. Fields that the operator decides are only for him, and nobody edits raw data. */
const formOf = (slide: FormSlide, isOperator: boolean): FormSlide => ({
  ...slide,
  items: slide.items
    .filter(({ type }) => type !== FormFieldType.json)
    .map((item) => (!isOperator && GIVEN.includes(item.name) ? { ...item, readonly: true } : item)),
});

/**
 * `settings` is handed over without being called, because its injections work only in an injection
 * context.
 */
export const companies: AdminList = {
  value: 'tenants',
  title: 'COMPANIES',
  icon: 'company',
  position: 420,
  createText: 'NEWCOMPANY',
  create: 'operator',
  settings,
};
