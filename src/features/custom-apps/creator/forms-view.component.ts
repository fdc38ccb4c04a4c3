/** The forms that the steps of a custom app open. */
import { CUSTOM_ELEMENTS_SCHEMA, Component, computed, inject, input, viewChild } from '@angular/core';
import { CustomModelsService } from '@core/services/custom-models.service';
import { TranslatePipe } from '@core/services/translate.pipe';
import { SessionService } from '@core/session/session.service';
import '@design-system/foundation/components/zux-button';
import { FormFieldType } from '@helpers/field-types';
import type { FormPage } from '@forms/engine/form-options';
import type { CustomApp } from '@models/custom-app.model';
import type { CustomModel } from '@models/custom-model.model';
import { is } from '@models/filters';
import { AppGridComponent } from '@shell/lists/app-grid.component';
import type { GridSettings } from '@shell/lists/grid-inputs';
import { UtilsService } from '@shell/utils/utils.service';
import { AnswerPlaces, type AppForm } from './answer-places';

/**
 * The field dataset exists only while the form is being edited: beforeUpsertFn fills it from
 * datasetfields, and withDataset turns it back and drops it before saving.
 */
type EditedForm = AppForm & { dataset?: Partial<CustomModel> | null };

/**
 * A grid of the forms that belong to one app, with its behaviour set through the callbacks in
 * settings. A form that was just created goes straight on to the designer, and after each edit or
 * design the datasets of the app are completed through AnswerPlaces.
 */
@Component({
  selector: 'app-forms-view',
  imports: [AppGridComponent, TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    <div class="heading">
      <h2>{{ 'FORMS' | translate }}</h2>
      <zux-button color="app-color" (click)="grid()?.onCreate($event)">{{ 'NEWFORM' | translate }}</zux-button>
    </div>
    <app-grid [settings]="settings()" />
  `,
  styles: `
    :host {
      display: flex;
      flex-direction: column;
      padding: var(--spacing-16) var(--spacing-24);
    }
    .heading {
      display: flex;
      align-items: center;
      margin-bottom: var(--spacing-16);
    }
    h2 {
      flex: 1;
      margin: 0;
      font-size: var(--font-size-18);
    }
    app-grid {
      flex: 1;
      min-height: 0;
    }
  `,
})
export class FormsViewComponent {
  readonly app = input.required<CustomApp>();
  protected readonly grid = viewChild(AppGridComponent);
  private readonly utils = inject(UtilsService);
  private readonly session = inject(SessionService);
  private readonly datasets = inject(CustomModelsService);
  private readonly places = inject(AnswerPlaces);
  /**
   * Kept apart from app so that settings are computed anew only when the id changes, not whenever
   * the app is replaced by a newer object with the same id.
   */
  private readonly appId = computed(() => this.app()._id);

  protected readonly settings = computed((): GridSettings => {
    const customAppRef = this.appId();
    return {
      collectionName: 'customforms',
      editable: true,
      forceSelect: true,
      showSearch: true,
      hideTags: true,
      editsInFormOnly: true,
      emptyState: 'custommodels',
      sorts: [{ colId: 'title', sort: 'asc' }],
      filters: [[is('type', 'eq', 'customform'), is('customAppRef', 'eq', customAppRef)]],
      secondaryActions: [{ text: 'DESIGN', icon: 'form', handler: (form: AppForm) => this.design(form) }],
      // The names given to the fields here must match those in EditedForm, as the callbacks below
      // read the answers by them.
      slidesTransform: (pages: FormPage[]) => this.fieldsOf(pages, customAppRef),
      beforeCreateFn: (form: AppForm) => ({
        ...form,
        type: 'customform',
        customAppRef,
        language: 'all',
        group: this.session.getCreationGroups(),
      }),
      beforeUpsertFn: (form: EditedForm) => ({ ...form, dataset: form.datasetfields?.selectedDescription }),
      beforeSaveFn: (entered: EditedForm) => this.withDataset(entered),
      afterCreateFn: (saved: AppForm) => void this.design(saved),
      afterUpsertFn: () => void this.completeDatasets(),
    };
  });

  private async design(form: AppForm): Promise<void> {
    // Asked for before the designer opens, so that the list shows the forms as they were before
    // the changes. The catch is attached at once because the promise is awaited only after the
    // designer has closed; if the request fails, an empty list is passed on.
    const before = this.places.formsOf(this.app()).catch(() => []);
    await this.utils.showFormCreator(form);
    await this.completeDatasets(await before);
  }

  /**
   * Without before, as after a plain edit, complete gets undefined and has no earlier state to
   * compare with. Errors are shown here, so callers can ignore the promise.
   */
  private async completeDatasets(before?: AppForm[]): Promise<void> {
    await this.places.complete(this.app(), before).catch((error: unknown) => this.utils.showGenericError(error));
  }

  /** What the author is asked about a form: its name, and the dataset that gets the answers. */
  private fieldsOf(pages: FormPage[], customAppRef: string): FormPage[] {
    // The title field is looked for on all pages, since only the first page is kept below. That
    // page gets exactly these items, and if there are no pages the result is empty.
    const title = pages.flatMap(({ items }) => items).filter(({ name }) => name === 'title');
    const dataset = {
      name: 'dataset',
      title: 'DATASETOFFORM',
      type: FormFieldType.autocomplete,
      collectionName: 'custommodels',
      filters: this.datasets.getInventoryFilters(customAppRef),
      hiddenFields: ['allowInventory', 'customAppRef'],
    };
    return pages.slice(0, 1).map((page) => ({ ...page, items: [...title, dataset] }));
  }

  /** A new form starts with the questions of its dataset. The author can change them. */
  private withDataset({ dataset, ...form }: EditedForm): AppForm {
    // The loaded dataset goes before the one picked in the form, which may be partial; the picked
    // one serves only if no loaded dataset has its id.
    const known = this.datasets.getAll().find(({ _id }) => _id === dataset?._id);
    const { _id, name, title } = known ?? dataset ?? {};
    // Questions the form already has are kept, even if another dataset was picked. Otherwise they
    // are cloned, so that changing them in the form leaves those of the loaded dataset alone.
    const slides = form.slides?.length ? form.slides : structuredClone(known?.slides ?? []);
    // Without a dataset an empty object is written, which replaces a link that the form had
    // before.
    return { ...form, slides, datasetfields: _id ? { selectedDescription: { _id, name, title } } : {} };
  }
}
