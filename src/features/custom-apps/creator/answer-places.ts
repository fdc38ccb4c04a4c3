/** Gives datasets a field for each question whose answers are saved in them: otherwise nobody would see these answers. */
import { Injectable, inject } from '@angular/core';
import { BrokerService } from '@core/data/broker.service';
import { CustomModelsService } from '@core/services/custom-models.service';
import { TranslateService } from '@core/services/translate.service';
import { DialogService } from '@core/ui/dialog.service';
import { isDisplayOnlyField } from '@helpers/conditions/field-kinds';
import { getSlideFields } from '@helpers/conditions/field-value';
import { deepCopy } from '@helpers/objects';
import { asWritten } from '@helpers/texts';
import type { FormField } from '@models';
import type { CustomApp } from '@models/custom-app.model';
import type { CustomModel } from '@models/custom-model.model';
import { is } from '@models/filters';
import { type RenamedOptions, optionText, optionsOf, renamedOptions } from '@models/form-definition/options';
import { DECORATIONS, followRenamedOptions } from '@models/form-definition/renaming';
import type { MissionDescription } from '@models/mission-description.model';
import { firstValueFrom } from 'rxjs';
import { type FlowNodes, formsSavedIn } from '../flow-graph';
import { counterpartOf } from '../flow-values';
import { allPagesOf } from './app-edits';

export type AppForm = MissionDescription & {
  customAppRef?: string;
  /** The dataset that gets the answers. */
  datasetfields?: { selectedDescription?: Partial<CustomModel> };
};

/** A question of a form, also as it was before the form was changed. */
interface Question {
  /**
   * Questions are compared with their earlier state by name, so a question whose own name has
   * changed has no former state.
   */
  field: FormField;
  /**
   * Missing if the earlier forms were not passed in or did not have the question. It then counts
   * as unchanged, and no choice is taken for a renamed one.
   */
  former?: FormField;
}

/**
 * The work is gathered per dataset before anything is written, so a dataset that several forms
 * save to is loaded and patched once, with the questions of all of them.
 */
@Injectable({ providedIn: 'root' })
export class AnswerPlaces {
  private readonly broker = inject(BrokerService);
  private readonly datasets = inject(CustomModelsService);
  private readonly dialog = inject(DialogService);
  private readonly translate = inject(TranslateService);

  formsOf({ _id }: CustomApp): Promise<AppForm[]> {
    const filters = [[is('type', 'eq', 'customform'), is('customAppRef', 'eq', _id)]];
    // Only what the check reads: the id to find the steps and the earlier form, the slides with
    // the questions, and the dataset of the form itself.
    const read = { collectionName: 'customforms', filters, fields: ['_id', 'slides', 'datasetfields'], limit: -1 };
    return firstValueFrom(this.broker.getAll<AppForm>({ ...read, noCount: true }));
  }

  /**
   * Checks all forms of the app: its author may have changed a form, or the steps that save the answers. With the forms as they
   * were before, choices that were renamed are recognised.
   */
  async complete(app: CustomApp, before: readonly AppForm[] = []): Promise<void> {
    const forms = await this.formsOf(app);
    // Tiles have flows of their own besides the flow of the page, and answers may be saved in
    // either.
    const flows = allPagesOf(app).flatMap(({ flow, tiles = [] }) => [flow, ...tiles.map((tile) => tile.flow)]);
    const saved = flows.flatMap((flow) => partsOf(flow).flatMap(formsSavedIn));
    const asked = new Map<string, Question[]>();
    for (const { _id, slides, datasetfields } of forms) {
      const former = getSlideFields<FormField>(before.find((form) => form._id === _id)?.slides);
      const own = datasetfields?.selectedDescription?._id;
      const places = saved.filter(({ formRef }) => formRef === _id).map(({ datasetId }) => datasetId);
      const questions = getSlideFields<FormField>(slides)
        .filter((field) => !isDisplayOnlyField(field))
        .map((field) => ({ field, former: former.find(({ name }) => name === field.name) }));
      // A form can name the same dataset in its own settings and in several steps. The set keeps
      // its questions from being listed twice for that dataset.
      for (const id of new Set([...places, ...(own ? [own] : [])])) asked.set(id, [...(asked.get(id) ?? []), ...questions]);
    }
    // One after the other. If one dataset fails, the error reaches the caller and the later ones
    // are not touched.
    for (const [id, questions] of asked) await this.makeRoom(id, questions);
  }

  private async makeRoom(datasetId: string, questions: readonly Question[]): Promise<void> {
    const dataset = await firstValueFrom(this.broker.getById<CustomModel>('custommodels', datasetId, ['*']));
    if (!dataset) return;
    const { slides = [], fields } = dataset as { slides?: { title?: string; items: FormField[] }[]; fields?: FormField[] };
    // A dataset without slides has its fields in a flat list. They become the items of a single
    // page, so that the rest handles one shape only.
    const pages = slides?.length ? slides : [{ title: this.translate.get('GENERAL'), items: fields ?? [] }];
    const known = getSlideFields<FormField>(pages);
    const added: FormField[] = [];
    const asked = new Map<FormField, Question[]>();
    for (const question of questions) {
      // Fields added in this run are searched as well, so two questions that fit the same field
      // don't add it twice.
      const field = counterpartOf(question.field, [...known, ...added]);
      if (field) asked.set(field, [...(asked.get(field) ?? []), question]);
      // Not required, because the rows that exist already have no answer.
      else added.push({ ...question.field, required: false });
    }
    // Fields that need no change come back as the same object. The next line relies on that to see
    // whether there is anything to save.
    const renewed = new Map(known.map((field) => [field, withChoicesOf(field, asked.get(field) ?? [])]));
    if (!added.length && known.every((field) => renewed.get(field) === field)) return;
    // Existing fields keep their page and position; new ones go to the end of the last page.
    const completed = pages.map((page, at) => ({
      ...page,
      items: [...page.items.map((field) => renewed.get(field) ?? field), ...(at === pages.length - 1 ? added : [])],
    }));
    // The copy is needed because the renaming below works on these slides in place, and they still
    // share objects with the loaded dataset and the forms. A flat list is emptied, since its
    // fields are now in the slides.
    const changes = { slides: deepCopy(completed), ...(fields && { fields: null }) };
    followRenamedOptions(changes, new Map(known.map((field) => [field.name, renamesOf(field, renewed.get(field) ?? field)])));
    await firstValueFrom(this.broker.patch('custommodels', { _id: datasetId, ...changes }));
    // Comes after the patch, so the client doesn't learn of fields that the backend refused.
    await this.datasets.registerModelForClient({ ...dataset, ...changes } as CustomModel);
    // Changed choices alone are saved without a message.
    if (!added.length) return;
    const titles = added.map(({ title, name }) => this.translate.get(title ?? name)).join(', ');
    const message = this.translate.get('DATASETGOTFIELDS', { title: this.translate.get(dataset.title ?? ''), fields: titles });
    void this.dialog.createToast({ message, icon: 'database', showCloseButton: false });
  }
}

/**
 * The field of a dataset with the choices that its questions offer now. Choices that were renamed in a question are renamed
 * here, too, and by the backend in the rows. Deleted choices stay, because rows contain them.
 */
export function withChoicesOf(field: FormField, questions: readonly Question[]): FormField {
  const known = optionsOf(field);
  const says = (option: unknown): string => asWritten(optionText(option));
  // Keyed by text, so a choice that several questions offer is there once, in the form the last of
  // them has.
  const offered = new Map(questions.flatMap((question) => optionsOf(question.field)).map((option) => [says(option), option]));
  const kept = new Set(known.map(says));
  const renamed = new Map(
    questions.flatMap(({ field: now, former = now }) => [
      ...renamedOptions(optionsOf(former).map(says), optionsOf(now).map(says)),
    ]),
  );
  // A known choice gives way to its new name only if no question offers the old name any more and
  // the dataset doesn't have the new one yet. With A B C known and a question changed from A B C
  // to A B2 C D, this gives A B2 C.
  const values = known.map((option) => {
    const now = String(renamed.get(says(option)));
    return offered.has(says(option)) || kept.has(now) ? option : (offered.get(now) ?? option);
  });
  // What the dataset lacks follows at the end, in the example D. B2 is skipped because it already
  // took the place of B.
  const choices = [...values, ...[...offered.values()].filter((option) => !kept.has(says(option)) && !values.includes(option))];
  // A field without choices stays as it is, even if a question offers some. Returning the same
  // object tells the caller that nothing changed.
  if (!known.length || choices.every((option, at) => option === known[at])) return field;
  // The first part has exactly one entry per known choice, so whatever lies beyond that length is
  // new.
  const added = choices.slice(known.length).map(optionText);
  // Only entries for new choices are taken over from the questions; those the dataset already has
  // are left alone.
  const looks = DECORATIONS.map((member) => {
    const more = questions
      .flatMap((question) => question.field[member] ?? [])
      .filter(({ key }) => added.includes(optionText(key)));
    return [member, more.length ? [...(field[member] ?? []), ...more] : field[member]];
  });
  // Both members get the same list, so they can't differ after a change.
  const options = { values: choices as FormField['values'], opValues: [choices] as FormField['opValues'] };
  return { ...field, ...options, ...(Object.fromEntries(looks) as Partial<FormField>) };
}

/** The renamed choices are in the same places as before. */
const renamesOf = (before: FormField, after: FormField): RenamedOptions => {
  const now = optionsOf(after);
  // Comparing by position works because choices are replaced in place and new ones only appended.
  // From A B C to A B2 C D, just B is reported; D has no earlier counterpart and is not looked at.
  return new Map(optionsOf(before).flatMap((option, at) => (now[at] === option ? [] : [[optionText(option), now[at]] as const])));
};

/**
 * Accepts a page or tile without a flow, which gives no parts; a part without data counts as one
 * without nodes.
 */
const partsOf = (flow: unknown): FlowNodes[] =>
  Object.values((flow as { drawflow?: Record<string, { data?: FlowNodes } | null> } | null)?.drawflow ?? {}).map(
    (part) => part?.data ?? {},
  );
