/** The settings of fields, each in the block of its field. */
import { Injectable, computed, inject, signal } from '@angular/core';
import type { RecognitionOffer } from '@contract/recognition';
import { ProceduresService } from '@core/data/procedures.service';
import { CustomModelsService } from '@core/services/custom-models.service';
import { LogService } from '@core/services/log.service';
import { DialogService } from '@core/ui/dialog.service';
import { hasElement } from '@design-system/element-registry';
import { isDisplayOnlyField } from '@helpers/conditions/field-kinds';
import { FormFieldType } from '@helpers/field-types';
import { isEmptyValue } from '@helpers/objects';
import type { Overlay } from '@design-system/foundation/overlays/overlay';
import type { CreatorDraft } from '@forms/creator/creator-draft';
import { elementOf } from '@forms/engine/field-elements';
import type { FormPage } from '@forms/engine/form-options';
import { traitsOf } from '@models/form-definition/campaign-types';
import { hasEqualChoices, testedFields } from '@models/form-definition/conditions';
import type { FormField } from '@models/form-definition/definition';
import { haveFieldValuesChanged, slotOf } from '@models/form-definition/fields';
import { pageStorageForm } from '@models/form-definition/normal-form';
import {
  type FieldCatalogEntry,
  FieldCategory,
  customModelFieldCatalogue,
  fieldCatalogue,
  fieldCategoryOrder,
  getLessonFormFields,
  tolvarinFieldCatalogue,
} from '@models/shared/field-catalogue';
import { convertChoices } from '@models/shared/field-form';
import { settingsInForm } from '@models/shared/question-settings';
import { lessonFieldPages } from '@models/shared/lesson-fields';
import { UtilsService } from '@shell/utils/utils.service';
import { firstValueFrom } from 'rxjs';
import {
  type FieldEditor,
  editorOf,
  followSettings,
  followType,
  lacksContent,
  lacksOption,
  lacksPicture,
  offerChoices,
  settingsFor,
} from '../field-settings';
import { OpenForm } from '../open-form';

const OPEN_EDITORS = 2;

@Injectable()
export class FieldSection {
  private readonly form = inject(OpenForm);
  private readonly utils = inject(UtilsService);
  private readonly dialog = inject(DialogService);
  private readonly datasets = inject(CustomModelsService);
  private readonly procedures = inject(ProceduresService);
  private readonly log = inject(LogService);

  /** The fields that the palette offers. */
  readonly catalogue = signal<FieldCatalogEntry[]>([]);
  readonly editors = signal<FieldEditor[]>([]);
  private readonly wrongSettings = signal<ReadonlySet<string>>(new Set());
  /** Slots of fields that an incomplete condition asks about, and of fields with equal options. */
  private readonly undecided = signal<readonly string[]>([]);
  /** Slots of all fields that are incomplete: the form cannot be saved with them. */
  readonly invalid = computed<ReadonlySet<string>>(() => new Set([...this.wrongSettings(), ...this.undecided()]));
  readonly showWarning = signal(false);
  /** Whether fields keep their names when their titles change. */
  preventAutonaming = false;
  private offered: ReadonlySet<FormFieldType> = new Set();
  /** Types that this kind of form cannot contain, or that its author may not ask. */
  readonly refused = signal<ReadonlySet<unknown>>(new Set());
  private stored = new Map<string, FormField>();
  private warning?: Promise<Overlay | null>;

  /** Lessons have settings of their own. */
  private isLesson = false;
  private recognitions: readonly RecognitionOffer[] = [];
  readonly categories = signal<readonly FieldCategory[]>(fieldCategoryOrder);

  /** Offers the types of fields that this client can show, so that users can answer them. */
  async findOffered(collectionName: string, { type, lessonType }: { type?: string; lessonType?: string }): Promise<void> {
    this.isLesson = type === 'lesson';
    if (this.isLesson) this.categories.set([FieldCategory.quelmContent, FieldCategory.quelmQuiz]);
    const { canAskWhoLearns } = this.utils.getPermissions();
    // The forms of custom apps write into datasets.
    const isDataset = collectionName === 'custommodels' || type === 'customform';
    const isRefused = ({ type, nonCustomModelField }: FieldCatalogEntry): boolean =>
      (isDataset && nonCustomModelField === true) || (type === FormFieldType.planassign && !canAskWhoLearns);
    this.refused.set(new Set(fieldCatalogue.filter(isRefused).map(({ type }) => type)));
    const offered = fieldCatalogue.filter((entry) => !isRefused(entry));
    const tags = new Map(offered.map(({ type }) => [type, elementOf({ name: type, type }).tag]));
    const isThere = new Map(await Promise.all([...tags].map(async ([type, tag]) => [type, await hasElement(tag)] as const)));
    const catalogue = this.isLesson
      ? getLessonFormFields(lessonType)
      : isDataset
        ? customModelFieldCatalogue
        : tolvarinFieldCatalogue;
    this.catalogue.set(catalogue.filter(({ type }) => isThere.get(type)));
    if (traitsOf({ type }).hasResults) this.recognitions = await this.findRecognitions();
    // Some types only have settings in lessons, and only the forms that check dates on the shelf give products a batch.
    const hasSettings = ({ type, appOrder }: FieldCatalogEntry): boolean =>
      appOrder.tolvarin !== undefined && type !== FormFieldType.productbatch;
    this.offered = new Set(
      fieldCatalogue.filter((entry) => isThere.get(entry.type) && hasSettings(entry)).map(({ type }) => type),
    );
  }

  /** What image recognition can find on photos. If that cannot be loaded, the author does without it. */
  private async findRecognitions(): Promise<readonly RecognitionOffer[]> {
    try {
      return await firstValueFrom(this.procedures.call('getRecognitions', {}));
    } catch (error) {
      this.log.error('What can be recognised does not load', error);
      return [];
    }
  }

  private get answered(): ReadonlyMap<string, FormField> {
    return this.form.draft()?.mayHaveAnswers ? this.stored : new Map();
  }

  /** Later changes are compared with this version of the form. */
  remember({ slides }: CreatorDraft): void {
    const fields = pageStorageForm(slides).flatMap(({ items }) => items);
    this.stored = new Map(fields.map((field) => [slotOf(field), field]));
    this.endWarning();
  }

  /** Removes the settings of deleted fields, and updates which fields are incomplete. */
  follow({ slides, incompleteConditions }: CreatorDraft): void {
    const fields = new Set(slides.flatMap(({ items }) => items));
    this.editors.update((editors) => editors.filter(({ field }) => fields.has(field)));
    const slots = new Map([...fields].map((field) => [field.name, slotOf(field)]));
    const known = new Set(slots.values());
    this.wrongSettings.update((invalid) => new Set([...invalid].filter((slot) => known.has(slot))));
    // Settings that were never opened are not judged. Older fields can do without, as they were saved like that.
    const lacksAny = (field: FormField) =>
      lacksPicture(field) || (this.stored.get(slotOf(field))?.type !== field.type && lacksContent(field));
    const isUndecided = (field: FormField) => hasEqualChoices(field) || (!this.isLesson && lacksAny(field));
    const undecided = [...incompleteConditions.flatMap(testedFields), ...[...fields].filter(isUndecided)];
    this.undecided.set(undecided.map(({ name }) => slots.get(name) ?? name));
  }

  onBlockExpanded({ detail }: Event & { detail?: { pageIndex: number; itemIndex: number } }): void {
    const field = detail && this.form.draft()?.slides[detail.pageIndex]?.items[detail.itemIndex];
    if (!field) return;
    const known = this.editors().find((editor) => editor.field === field);
    // Settings that were kept are drawn anew: they may name questions that have changed since.
    const editors = [known ? { ...known } : editorOf(field), ...this.editors().filter((editor) => editor !== known)];
    this.editors.set(editors.slice(0, OPEN_EDITORS));
    editors.slice(OPEN_EDITORS).forEach((editor) => this.settle(editor));
  }

  /** Returns the same function for a field each time: otherwise its settings would be built again with every change. */
  readonly settingsOf = (field: FormField) => {
    const known = this.transforms.get(field);
    if (known) return known;
    const transform = (pages: FormPage[]): FormPage[] => {
      if (this.isLesson) return lessonFieldPages(pages);
      const datasets = this.datasets.getAll().map(({ name, title }) => ({ _id: name, title }));
      const others = (this.form.draft()?.slides ?? []).flatMap(({ items }) => items).filter((other) => other !== field);
      const questions = others.filter((other) => !isDisplayOnlyField(other)).map(({ name, title }) => ({ _id: name, title }));
      const settings = settingsFor(settingsInForm(pages, this.form.draft()?.form.type), [field], this.offered, this.answered);
      return offerChoices(settings, field, { datasets, questions, recognitions: this.recognitions });
    };
    this.transforms.set(field, transform);
    return transform;
  };
  private readonly transforms = new WeakMap<FormField, (pages: FormPage[]) => FormPage[]>();

  /** The author has deleted the row of an option. An empty row does not count, because he may be typing the option again. */
  onOptionRemoved(editor: FieldEditor): void {
    editor.hasLostOption = true;
  }

  closeEditors(): void {
    const editors = this.editors();
    this.editors.set([]);
    editors.forEach((editor) => this.settle(editor));
  }

  /** Before the form is saved: empty options count as deleted. Equal options stay: the form cannot be saved with them. */
  settleOptions(): void {
    for (const editor of this.editors()) if (!hasEqualChoices(editor.field)) this.settle(editor);
  }

  /** When the author has left the settings: options that he has emptied count as deleted. */
  private settle(editor: FieldEditor): void {
    if (!lacksOption(editor)) return;
    editor.hasLostOption = true;
    this.onSettingsChanged(editor);
  }

  onSettingsChanged(editor: FieldEditor): void {
    const draft = this.form.draft();
    if (!draft) return;
    const saved = this.stored.get(slotOf(editor.field));
    const { type: before } = editor;
    followSettings(draft, editor, this.preventAutonaming || !!saved);
    // A to-do does without choices, so its settings are drawn anew.
    if (before !== editor.type && [before, editor.type].includes(FormFieldType.todo))
      this.editors.update((editors) => editors.map((each) => (each === editor ? { ...editor } : each)));
    if (saved && haveFieldValuesChanged(saved, editor.field)) void this.warnOfChangedValues();
    draft.commit();
  }

  /** The author has changed colours, icons or meanings of options. */
  onMarked(editor: FieldEditor, { valuesColor, valuesIcon, valuesType }: FormField): void {
    Object.assign(editor.field, { valuesColor, valuesIcon, valuesType });
    this.onSettingsChanged(editor);
  }

  onSettingsJudged({ field }: FieldEditor, isValid: boolean): void {
    this.wrongSettings.update((invalid) => {
      const slots = new Set(invalid);
      if (isValid) slots.delete(slotOf(field));
      else slots.add(slotOf(field));
      return slots;
    });
  }

  /** Warns the author that existing answers keep the old options. The cards of a board take the new ones. */
  async warnOfChangedValues(isAsked = false): Promise<void> {
    const form = this.form.draft()?.form;
    if (!form?.active || form.type === 'kanban' || (this.warning && !isAsked)) return;
    this.showWarning.set(true);
    const before = this.warning;
    this.warning = this.dialog.toastRaw({
      message: 'EDITVALUESWARNING',
      icon: 'warning',
      iconColor: 'energized',
      position: 'top',
      duration: 0,
      showBackdrop: false,
      closable: true,
      closeButtonIcon: true,
      cssClass: 'form-creator warning',
    });
    await (await before)?.dismiss();
  }

  /** Closes the warning when the form was saved or is closed. */
  endWarning(): void {
    this.showWarning.set(false);
    void this.warning?.then((toast) => toast?.dismiss());
    this.warning = undefined;
  }

  async onEditSelected({ detail: names = [] }: Event & { detail?: string[] }): Promise<void> {
    const draft = this.form.draft();
    const fields = names.flatMap((name) => draft?.fieldOf(name) ?? []);
    if (!draft || !fields.length) return;
    const members = ['type', 'required', 'hideMobile'] as const;
    const common = Object.fromEntries(
      members.map((name) => [name, fields.every((field) => field[name] === fields[0][name]) ? fields[0][name] : undefined]),
    );
    const answer = await this.utils.showFormDynamic({
      data: common,
      options: {
        collectionName: 'MultipleEditForm',
        title: 'MULTIPLE',
        saveText: 'ZUVEXAOK',
        noTenant: true,
        slidesTransform: (pages: FormPage[]) => settingsFor(pages, fields, this.offered, this.answered),
      },
      topLeftIcon: 'close',
    });
    const given = (answer?.data ?? {}) as Record<string, unknown>;
    const changes = members.filter((name) => !isEmptyValue(given[name]) && given[name] !== common[name]);
    for (const field of fields) {
      for (const name of changes) Object.assign(field, { [name]: given[name] });
      if (!changes.includes('type')) continue;
      convertChoices(field.type, field);
      // They are made anew from the converted choices.
      if (field.values?.length) delete field.opValues;
      followType(field);
    }
    this.form.creator()?.selecting.end();
    if (!changes.length) return;
    this.closeEditors();
    draft.commit();
  }
}
