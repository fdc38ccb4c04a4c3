/** One question of a dataset in a form of its own, as its author sees it in the form creator. */
import { Injectable, inject } from '@angular/core';
import { BrokerService } from '@core/data/broker.service';
import { CustomModelsService } from '@core/services/custom-models.service';
import { deepCopy } from '@helpers/objects';
import type { FormPage } from '@forms/engine/form-options';
import type { CustomModel } from '@models/custom-model.model';
import { FieldDefinitionForm } from '@models/field-definition-form.model';
import type { FormDefinition, FormSlide } from '@models/form-definition/definition';
import { optionsOf, renamedOptions } from '@models/form-definition/options';
import { followRenamedOptions } from '@models/form-definition/renaming';
import { renameTitle } from '@models/form-definition/titles';
import type { FormField } from '@models/form-field';
import { settingsInForm } from '@models/shared/question-settings';
import { FormThenSave } from '@shell/dialogs/form-then-save';
import { firstValueFrom } from 'rxjs';
import { DefinitionStore } from './definition-store';
import { FormTexts } from './translations/form-texts';

@Injectable({ providedIn: 'root' })
export class DatasetFieldFlows {
  private readonly broker = inject(BrokerService);
  private readonly datasets = inject(CustomModelsService);
  private readonly formThenSave = inject(FormThenSave);
  private readonly store = inject(DefinitionStore);

  /** Answers the dataset as it is then, or nothing when the user has cancelled. */
  async showCustomModelField(dataset: CustomModel, { name, title }: FormField): Promise<CustomModel | null> {
    const form = deepCopy(dataset) as FormDefinition;
    const found = await this.store.findTexts(form);
    new FormTexts().open(form, found);
    const data = (form.slides ?? []).flatMap(({ items }) => items).find((item) => item.name === name);
    const slidesTransform = (pages: FormPage[]) => settingsInForm(pages, 'dataset');
    const options = { collectionName: FieldDefinitionForm, title, slidesTransform, showSaveAsFooter: true, noTenant: true };
    return this.formThenSave.open({ data, options }, async (answers: FormField) => {
      // The form creator and translations know the choices by their table.
      const field = { ...answers, name, ...(answers.values && { opValues: [answers.values] as FormField['opValues'] }) };
      const texts = new FormTexts();
      // Others may have changed other fields while the form was open.
      const stored = await firstValueFrom(this.broker.getById('custommodels', dataset._id));
      const changed = deepCopy(stored ?? dataset) as FormDefinition & { slides: FormSlide[] };
      texts.open(changed, stored ? await this.store.findTexts(changed) : found);
      const before = changed.slides.flatMap(({ items }) => items).find((item) => item.name === name);
      changed.slides = changed.slides.map((page) => ({
        ...page,
        items: page.items.map((item) => (item.name === name ? field : item)),
      }));
      // Conditions name the choices of this field, and formulas its title.
      followRenamedOptions(changed, new Map([[name, renamedOptions(optionsOf(before ?? field), optionsOf(field))]]));
      renameTitle(changed.slides, before?.title, field.title);
      if (texts.records.length) await this.store.saveTexts(changed, texts);
      await this.store.sendMedia(changed.slides);
      return { ...dataset, ...(await this.datasets.update({ _id: dataset._id, slides: changed.slides })) };
    });
  }
}
