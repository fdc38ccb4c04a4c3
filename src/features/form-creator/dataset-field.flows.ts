/** One question of a dataset in a form of its own, as its author sees it in the form creator. */
import { Injectable, inject } from '@angular/core';
import { BrokerService } from '@core/data/broker.service';
import { CustomModelsService } from '@core/services/custom-models.service';
import { isDisplayOnlyField } from '@helpers/conditions/field-kinds';
import { getSlideFields } from '@helpers/conditions/field-value';
import { deepCopy, isDeepEqual } from '@helpers/objects';
import type { FormPage } from '@forms/engine/form-options';
import type { CustomModel } from '@models/custom-model.model';
import { FieldDefinitionForm } from '@models/field-definition-form.model';
import type { FormDefinition, FormSlide } from '@models/form-definition/definition';
import { slotOf } from '@models/form-definition/fields';
import { normalizeFormSlides, pageStorageForm } from '@models/form-definition/normal-form';
import { optionsOf, renamedOptions } from '@models/form-definition/options';
import { followRenamedOptions, remapConditions } from '@models/form-definition/renaming';
import type { FormField } from '@models/form-field';
import { customModelFieldCatalogue } from '@models/shared/field-catalogue';
import { settingsInForm } from '@models/shared/question-settings';
import { FormThenSave, NotAcceptable } from '@shell/dialogs/form-then-save';
import { firstValueFrom } from 'rxjs';
import { CreatorDraft } from '@forms/creator/creator-draft';
import { DefinitionStore } from './definition-store';
import { editorOf, followSettings, lacksPicture, offerChoices, settingsFor } from './field-settings';
import { FormTexts } from './translations/form-texts';

const OFFERED = new Set(customModelFieldCatalogue.map(({ type }) => type));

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
    const fields = getSlideFields<FormField>(normalizeFormSlides(form.slides ?? []));
    const data = fields.find((item) => item.name === name);
    if (!data) return null;
    const answered = new Map([[slotOf(data), deepCopy(data)]]);
    editorOf(data);
    const opened = deepCopy(data);
    const datasets = this.datasets.getAll().map((other) => ({ _id: other.name, title: other.title }));
    const others = fields.filter((field) => field !== data && !isDisplayOnlyField(field));
    const questions = others.map((other) => ({ _id: other.name, title: other.title }));
    // The same settings as in the form creator: the rows that are there have to fit the new type.
    const slidesTransform = (pages: FormPage[]) =>
      offerChoices(settingsFor(settingsInForm(pages, 'dataset'), [data], OFFERED, answered), data, { datasets, questions });
    const options = { collectionName: FieldDefinitionForm, title, slidesTransform, showSaveAsFooter: true, noTenant: true };
    return this.formThenSave.open({ data, options }, async (answers: FormField) => {
      const texts = new FormTexts();
      // Others may have changed other fields, or other settings of this one, while the form was open.
      const stored = await firstValueFrom(this.broker.getById('custommodels', dataset._id));
      const changed = deepCopy(stored ?? dataset) as FormDefinition & { slides: FormSlide[] };
      texts.open(changed, stored ? await this.store.findTexts(changed) : found);
      const draft = new CreatorDraft(changed);
      const editor = editorOf(deepCopy(draft.fieldOf(name) ?? data));
      const field = Object.assign(editor.field, changesOf(answers, opened), { name });
      for (const page of draft.slides) page.items = page.items.map((item) => (item.name === name ? field : item));
      // Conditions name the choices of this field, and formulas its title.
      followSettings(draft, editor, true);
      if (lacksPicture(field)) throw new NotAcceptable('PICTURESMISSING');
      // When there are fewer choices than before, that has left the renamed ones for later.
      followRenamedOptions(changed, new Map([[name, renamedOptions(editor.options, optionsOf(field), field.removedValues)]]));
      // Conditions forget removed choices.
      remapConditions(draft.slides, changed.workflow, name);
      draft.commit();
      changed.slides = pageStorageForm(draft.slides);
      if (texts.records.length) await this.store.saveTexts(changed, texts);
      await this.store.sendMedia(changed.slides);
      return { ...dataset, ...(await this.datasets.update({ _id: dataset._id, slides: changed.slides })) };
    });
  }
}

/** The settings that differ from before. Emptied ones are undefined. */
function changesOf(now: FormField, before: FormField): Partial<FormField> {
  const names = Object.keys({ ...before, ...now }) as (keyof FormField)[];
  return Object.fromEntries(names.filter((name) => !isDeepEqual(now[name], before[name])).map((name) => [name, now[name]]));
}
