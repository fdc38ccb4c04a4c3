/** Head office builds a form: the page holds the draft, stores it, and answers what the creator asks of the application. */
import { CUSTOM_ELEMENTS_SCHEMA, Component, computed, inject, signal, viewChild, viewChildren } from '@angular/core';
import { CustomModelsService } from '@core/services/custom-models.service';
import { FormCreatorService } from '@core/services/form-creator.service';
import { LiveMirror, type Mirror } from '@core/services/live-mirror';
import { TranslatePipe } from '@core/services/translate.pipe';
import { hasElement } from '@design-system/element-registry';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-loader';
import { DelayedTask } from '@design-system/foundation/fields/delayed-task';
import { isDisplayOnlyField } from '@design-system/foundation/helpers/conditions/field-kinds';
import { FormFieldType } from '@design-system/foundation/helpers/field-types';
import { generateUniqueId } from '@design-system/foundation/helpers/ids';
import { deepCopy, isEmptyValue } from '@design-system/foundation/helpers/objects';
import { renderQrCode } from '@design-system/foundation/helpers/qr-code';
import { AppFormDynamicComponent } from '@forms/app/app-form-dynamic';
import { CreatorDraft } from '@forms/creator/creator-draft';
import { type CreatorMenuOption, defaultCreatorOptions } from '@forms/creator/creator-options';
import '@forms/creator/zux-form-creator';
import type { ZuxFormCreatorComponent } from '@forms/creator/zux-form-creator';
import { elementOf } from '@forms/engine/field-elements';
import type { FormData, FormPage, FormType } from '@forms/engine/form-options';
import type { CustomFormField } from '@models/custom-form-field.model';
import { conditionsOf } from '@models/form-definition/conditions';
import type {
  FormCondition,
  FormDefinition,
  FormField,
  FormSlide,
  Scoring,
  WorkflowStep,
  WorkflowStepType,
} from '@models/form-definition/definition';
import { haveFieldValuesChanged } from '@models/form-definition/fields';
import { baseLanguageOf, pageStorageForm } from '@models/form-definition/normal-form';
import { placeNewScoring } from '@models/form-definition/scorings';
import { extractTranslationKeys } from '@models/form-definition/texts';
import { workSteps } from '@models/form-definition/workflow';
import {
  actionRowsOf,
  actionsOfRows,
  addBranch,
  addSubstep,
  removeStep,
  storeStep,
} from '@models/form-definition/workflow-edits';
import {
  type FieldCatalogEntry,
  customModelFieldCatalogue,
  fieldCatalogue,
  fieldCategoryOrder,
  tolvarinFieldCatalogue,
} from '@models/shared/field-catalogue';
import type { WorkflowStepForm } from '@models/workflow-step-form.model';
import type { FormDialogAction } from '@shell/dialogs/form-dialog-options';
import { AccountMenu } from '@shell/menus/account-menu';
import { BasePage } from '@shell/pages/base.page';
import { DefinitionStore } from './definition-store';
import { ScoringSetup } from './scoring-setup';
import { FormTranslations } from './translations/form-translations';
import { FormTranslationsComponent } from './translations/form-translations.component';
import { type FieldEditor, changeField, editorOf, followSettings, followType, offerChoices, settingsFor } from './field-settings';

export interface CreatorCloseResult {
  /** As it was stored last by this page. */
  savedStateFromFormCreator?: FormDefinition;
  missionDescription?: FormDefinition;
}

type Definition = FormDefinition & { active?: boolean; _lmt?: unknown };

const OPEN_EDITORS = 2;
const BEFORE_PREVIEW = 300;
const DATASETS = ['custommodels', 'customforms'];

@Component({
  selector: 'app-form-creator',
  imports: [AppFormDynamicComponent, FormTranslationsComponent, TranslatePipe],
  providers: [FormTranslations],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  templateUrl: './form-creator.page.html',
  styles: `
    :host {
      display: block;
      height: 100%;
    }
    .failed {
      display: flex;
      flex-direction: column;
      justify-content: center;
      align-items: center;
      gap: var(--spacing-16);
      height: 100%;
    }
    .preview {
      display: flex;
      flex: 1;
      min-height: 0;
    }
    .preview app-form-dynamic {
      flex: 1;
      min-width: 0;
    }
  `,
})
export class FormCreatorPageComponent extends BasePage {
  // Given by the opener.
  missionDescription: Definition = {};
  collectionName = 'missiondescriptions';
  options: readonly CreatorMenuOption[] = defaultCreatorOptions;
  isTranslator = false;
  prefixTitle?: string;
  preventAutonaming = false;

  private readonly forms = inject(FormCreatorService);
  private readonly definitions = inject(DefinitionStore);
  private readonly datasets = inject(CustomModelsService);
  private readonly scoringSetup = inject(ScoringSetup);
  private readonly mirrors = inject(LiveMirror);
  private readonly creator = viewChild<{ nativeElement: ZuxFormCreatorComponent }>('creator');
  private readonly preview = viewChild<AppFormDynamicComponent>('preview');
  private readonly settingsForms = viewChildren<AppFormDynamicComponent>('settings');

  protected readonly draft = signal<CreatorDraft | undefined>(undefined);
  protected readonly hasFailed = signal(false);
  protected readonly editors = signal<FieldEditor[]>([]);
  protected readonly previewPages = signal<FormSlide[]>([]);
  protected readonly customFormFields = signal<CustomFormField[]>([]);
  protected readonly categories = fieldCategoryOrder;
  protected readonly formFields = signal<FieldCatalogEntry[]>([]);
  protected readonly logo = this.utils.getAppLogoCollapsed();
  protected readonly helpCenterOptions = inject(AccountMenu).getMenuHelpCenterOptions();
  protected readonly invalid = signal<ReadonlySet<string>>(new Set());
  private readonly isDirty = signal(false);
  private readonly saving = signal<Promise<boolean> | undefined>(undefined);
  protected readonly showWarning = signal(false);
  protected readonly canSave = computed(() => this.isDirty() && !this.invalid().size && !this.saving());

  protected readonly translations = inject(FormTranslations);
  protected readonly isTranslating = signal(false);
  /** As the backend has it. */
  private stored: Definition = {};
  private lastSaved?: Definition;
  private savedFields = new Map<string, FormField>();
  private isWarned = false;
  private offered: ReadonlySet<FormFieldType> = new Set();
  private changes = 0;
  private leaving?: Promise<void>;
  private readonly previewing = new DelayedTask();
  private mirror?: Mirror<FormDefinition>;

  override ngOnInit(): void {
    super.ngOnInit();
    void this.open();
  }

  override ngOnDestroy(): void {
    super.ngOnDestroy();
    this.previewing.drop();
    this.mirror?.end().catch((error: unknown) => this.log.error('The mirror of the form stays.', error));
  }

  protected async open(): Promise<void> {
    this.hasFailed.set(false);
    try {
      await this.load();
    } catch (error) {
      this.log.error('The form does not open.', error);
      this.hasFailed.set(true);
    }
  }

  private async load(): Promise<void> {
    this.stored = deepCopy(this.missionDescription);
    const form = deepCopy(this.missionDescription);
    await Promise.all([this.loadTexts(form), this.findOffered()]);
    const draft = new CreatorDraft(form);
    this.rememberFields(draft);
    this.updatePreview(draft);
    draft.follow(() => this.onDraftChanged(draft));
    this.translations.open({
      ...{ draft, collectionName: this.collectionName, isTranslator: this.isTranslator },
      changed: () => this.isDirty.set(true),
      rewritten: () => this.editors.set([]),
      stored: (changes) => Object.assign(this.stored, changes),
    });
    this.isTranslating.set(this.isTranslator);
    this.draft.set(draft);
    void this.loadTemplates();
  }

  /** Authors read and write texts; where the form is translated it holds tokens. */
  private async loadTexts(form: Definition): Promise<void> {
    const read = async (...how: [operator: string, field: string, value: unknown]) =>
      (await this.forms.getAllTranslations(...how)).data;
    const own = form._id ? await read('eq', 'missionDescriptionRef', form._id) : [];
    const known = new Set(own.map(({ key }) => key));
    const others = extractTranslationKeys(form).flatMap(({ key }) => (known.has(key) ? [] : [key]));
    const found = [...own, ...(others.length ? await read('inq', 'key', others) : [])];
    if (!found.length) return;
    form.baseLanguage ??= baseLanguageOf(form) ?? this.translate.getCurrentLanguage();
    this.translations.texts.open(form, found);
  }

  private async loadTemplates(): Promise<void> {
    try {
      const groups = (this.session.user?._acl?.groups?.r ?? []) as string[];
      this.customFormFields.set((await this.forms.getAllCustomFormFields(groups)).data);
    } catch (error) {
      this.log.error('The templates of fields are not there.', error);
    }
  }

  /** Authors are offered what people can answer. */
  private async findOffered(): Promise<void> {
    const tags = new Map(fieldCatalogue.map(({ type }) => [type, elementOf({ name: type, type }).tag]));
    const isThere = new Map(await Promise.all([...tags].map(async ([type, tag]) => [type, await hasElement(tag)] as const)));
    const catalogue = DATASETS.includes(this.collectionName) ? customModelFieldCatalogue : tolvarinFieldCatalogue;
    this.formFields.set(catalogue.filter(({ type }) => isThere.get(type)));
    this.offered = new Set([...isThere].flatMap(([type, isOffered]) => (isOffered ? type : [])));
  }

  protected get previewType(): FormType {
    const { hasWorkflow, type } = this.draft()?.form ?? this.missionDescription;
    if (hasWorkflow) return 'form-creator-preview-workflow';
    return type === 'kanban' ? 'form-creator-preview-kanban' : 'form-creator-preview';
  }

  private rememberFields({ slides }: CreatorDraft): void {
    const fields = pageStorageForm(slides).flatMap(({ items }) => items);
    this.savedFields = new Map(fields.map((field) => [field.name, field]));
  }

  private onDraftChanged(draft: CreatorDraft): void {
    this.changes++;
    this.isDirty.set(true);
    const fields = new Set(draft.slides.flatMap(({ items }) => items));
    this.editors.update((editors) => editors.filter(({ field }) => fields.has(field)));
    const names = new Set([...fields].map(({ name }) => name));
    this.invalid.update((invalid) => new Set([...invalid].filter((name) => names.has(name))));
    this.previewing.put(async () => this.updatePreview(draft), BEFORE_PREVIEW);
  }

  /** The preview shows the page on which the author works. */
  protected async followPage(): Promise<void> {
    await this.preview()?.goToSlide(this.draft()?.pageIndex ?? 0);
  }

  private updatePreview(draft: CreatorDraft): void {
    this.previewPages.set(pageStorageForm(draft.slides));
    if (this.mirror) void this.updatePhone(draft, this.mirror);
  }

  /** It gets new media by their addresses. */
  private async updatePhone(draft: CreatorDraft, mirror: Mirror<FormDefinition>): Promise<void> {
    try {
      await this.definitions.sendMedia(draft);
      const { title, type, _id } = draft.form;
      mirror.publish({ _id, title, type, slides: pageStorageForm(draft.slides) });
    } catch (error) {
      // The next change tries it again.
      this.log.error('The phone does not see the last change.', error);
    }
  }

  /** From now on a phone that has read the code shows each change. */
  protected async onShowQrCode(): Promise<void> {
    const draft = this.draft();
    if (!draft) return;
    try {
      await this.definitions.sendMedia(draft);
    } catch (error) {
      this.log.error('The form does not get to the phone.', error);
      await this.dialog.alert('ERROR', 'UNKNOWN_ERROR', 'rejected', 'danger');
      return;
    }
    this.mirror ??= this.mirrors.start<FormDefinition>('formcreator', this.session.tenant?._id);
    this.updatePreview(draft);
    const code = await renderQrCode(this.mirror.address, document.createElement('canvas'), 'large', '', true);
    await this.dialog.alert('SHAREONMOBILE', 'SCANTOTRYFORM', null, 'with-code', code);
  }

  // The settings of the fields

  protected onBlockExpanded({ detail }: Event & { detail?: { pageIndex: number; itemIndex: number } }): void {
    const field = detail && this.draft()?.slides[detail.pageIndex]?.items[detail.itemIndex];
    if (!field || this.editors().some((editor) => editor.field === field)) return;
    this.editors.update((editors) => [editorOf(field), ...editors].slice(0, OPEN_EDITORS));
  }

  /** The same function for each field, or its form would be built anew at every turn. */
  protected readonly settingsOf = (field: FormField) => {
    const known = this.transforms.get(field);
    if (known) return known;
    const transform = (pages: FormPage[]): FormPage[] => {
      const datasets = this.datasets.getAll().map(({ name, title }) => ({ _id: name, title }));
      const others = (this.draft()?.slides ?? []).flatMap(({ items }) => items).filter((other) => other !== field);
      const questions = others.filter((other) => !isDisplayOnlyField(other)).map(({ name, title }) => ({ _id: name, title }));
      return offerChoices(settingsFor(pages, [field], this.offered), field, { datasets, questions });
    };
    this.transforms.set(field, transform);
    return transform;
  };
  private readonly transforms = new WeakMap<FormField, (pages: FormPage[]) => FormPage[]>();

  protected onSettingsChanged(editor: FieldEditor): void {
    const draft = this.draft();
    if (!draft) return;
    const saved = this.savedFields.get(editor.field.name);
    followSettings(draft, editor, this.preventAutonaming || !!saved);
    if (saved && haveFieldValuesChanged(saved, editor.field)) void this.warnOfChangedValues();
    draft.commit();
  }

  /** Options have got other colours, icons or meanings. */
  protected onMarked(editor: FieldEditor, { valuesColor, valuesIcon, valuesType }: FormField): void {
    Object.assign(editor.field, { valuesColor, valuesIcon, valuesType });
    this.onSettingsChanged(editor);
  }

  protected onSettingsJudged({ field }: FieldEditor, isValid: boolean): void {
    this.invalid.update((invalid) => {
      const names = new Set(invalid);
      if (isValid) names.delete(field.name);
      else names.add(field.name);
      return names;
    });
  }

  /** Answers that were given keep the old options. */
  protected async warnOfChangedValues(isAsked = false): Promise<void> {
    if (!this.missionDescription.active || (this.isWarned && !isAsked)) return;
    this.isWarned = true;
    this.showWarning.set(true);
    await this.dialog.toast({
      ...{ message: 'EDITVALUESWARNING', icon: 'warning', iconColor: 'light', position: 'top', duration: 0 },
      ...{ showBackdrop: false, closable: true, cssClass: 'form-creator warning' },
    });
  }

  // Pages

  protected async onNewPage({ detail: index = 0 }: Event & { detail?: number }): Promise<void> {
    const title = `${this.translate.get('ZUVEXAPAGE')} ${index + 1}`;
    const page = await this.askForPage('NEWPAGE', { title });
    if (page) this.creator()?.nativeElement.insertPage(page, index);
  }

  protected async onPageSettings({ detail: index = 0 }: Event & { detail?: number }): Promise<void> {
    const draft = this.draft();
    const page = draft?.slides[index];
    if (!draft || !page) return;
    const { title, description, service } = page;
    const answer = await this.askForPage(title ?? '', { title, description, service });
    if (!answer) return;
    Object.assign(page, { title: answer.title ?? title, description: answer.description ?? '', service: answer.service });
    draft.commit();
  }

  private async askForPage(title: string, page: Partial<FormSlide>): Promise<Partial<FormSlide> | undefined> {
    const { type, hasWorkflow } = this.missionDescription;
    const answer = await this.utils.showFormDynamic({
      data: { ...page, type, hasWorkflow },
      options: { collectionName: 'Slide', title, saveText: 'ZUVEXAOK', height: 'medium', noTenant: true },
      topLeftIcon: 'close',
    });
    if (!answer?.data) return undefined;
    const { title: named, description, service } = answer.data as Partial<FormSlide>;
    return { title: named, description, service };
  }

  // Scorings

  protected async onNewScoring(): Promise<void> {
    const draft = this.draft();
    const added = draft && (await this.utils.showScoring(draft.scoring));
    if (added) draft.setScoring(placeNewScoring(draft.scoring, { ...added, selectedFields: [] })[0]);
  }

  protected async onEditScoring({ detail }: Event & { detail?: { scoring: Scoring } }): Promise<void> {
    const draft = this.draft();
    const changed = draft && detail && (await this.utils.showScoring(draft.scoring, detail.scoring));
    if (changed) this.replaceScoring(draft, detail.scoring, { ...detail.scoring, ...changed });
  }

  protected async onQuickSetup({ detail }: Event & { detail?: { scoringIndex: number } }): Promise<void> {
    const draft = this.draft();
    const scoring = detail && draft?.scoring[detail.scoringIndex];
    const changed = scoring && (await this.scoringSetup.ask(scoring, draft.slides));
    if (changed) this.replaceScoring(draft, scoring, changed);
  }

  private replaceScoring(draft: CreatorDraft, scoring: Scoring, changed: Scoring): void {
    draft.setScoring(draft.scoring.map((each) => (each === scoring ? changed : each)));
  }

  // Steps of the workflow

  protected async onStepAdded({ detail }: Event & { detail?: { type: WorkflowStepType; index: number } }): Promise<void> {
    const step = detail && (await this.askForStep({ _id: generateUniqueId(), type: detail.type }));
    if (step) this.changeWorkflow((form) => storeStep(form, step, detail.index));
  }

  protected async onStepEdited({ detail }: Event & { detail?: { step: WorkflowStep } }): Promise<void> {
    const step = detail && (await this.askForStep(detail.step));
    if (step) this.changeWorkflow((form) => storeStep(form, { ...detail.step, ...step }));
  }

  protected async onBranchAdded({ detail: parallel }: Event & { detail?: WorkflowStep }): Promise<void> {
    const step = parallel && (await this.askForStep({ _id: generateUniqueId(), type: 'substep' }));
    if (step) this.changeWorkflow(() => addBranch(parallel, step));
  }

  protected async onSubstepAdded({ detail }: Event & { detail?: SubstepRequest }): Promise<void> {
    const step = detail && (await this.askForStep({ _id: generateUniqueId(), type: 'substep' }));
    if (step) this.changeWorkflow(() => addSubstep(detail.step, step, detail.branchIndex, detail.substepIndex));
  }

  protected async onStepRemoved({ detail: step }: Event & { detail?: WorkflowStep }): Promise<void> {
    if (!step || !(await this.dialog.confirm({ header: 'DELETE', message: 'DELETEWORKFLOWSTEPCONFIRM' }))) return;
    this.changeWorkflow(({ workflow }) => workflow && removeStep(workflow, step));
  }

  private changeWorkflow(work: (form: FormDefinition) => unknown): void {
    const draft = this.draft();
    if (!draft) return;
    work(draft.form);
    draft.commit();
  }

  private async askForStep(step: WorkflowStep): Promise<WorkflowStep | undefined> {
    const draft = this.draft();
    const isKnown = workSteps(draft?.form.workflow).some(({ _id }) => _id === step._id);
    const fields = draft?.slides.flatMap(({ items }) => items) ?? [];
    const named = (choices: { _id: string; title?: string }[]) =>
      choices.map(({ _id, title }) => ({ _id, title: this.translate.polyglot(title ?? '') }));
    const targets = (draft?.form.workflow?.steps ?? []).filter(
      ({ _id, type }) => _id !== step._id && type !== 'goto' && type !== 'endif',
    );
    const people = fields.filter(({ type }) => type === FormFieldType.user).map(({ name, title }) => ({ _id: name, title }));
    const choices: Record<string, Partial<FormField>> = {
      gotoStepId: { values: named(targets) },
      assignedToField: { values: named(people), isLocal: true, entityType: undefined, idAttributeName: undefined },
      conditions: { fields } as Partial<FormField>,
    };
    const answer = await this.utils.showFormDynamic({
      data: { ...step, actions: actionRowsOf(step) },
      options: {
        ...{ collectionName: 'WorkflowStepForm', title: isKnown ? 'EDITWORKFLOWSTEP' : 'ADDWORKFLOWSTEP', noTenant: true },
        slidesTransform: (pages) =>
          Object.entries(choices).reduce((all, [name, more]) => changeField(all, name, () => more), pages),
      },
      topLeftIcon: 'close',
    });
    const given = answer?.data as Partial<WorkflowStepForm> | null | undefined;
    return given ? ({ ...step, ...given, actions: actionsOfRows(given.actions) } as WorkflowStep) : undefined;
  }

  // Restrictions

  protected async onNewRestriction({ detail }: Event & { detail?: RestrictionRequest }): Promise<void> {
    const draft = this.draft();
    if (!draft || !detail) return;
    const { type, name, pageIndex = draft.pageIndex } = detail;
    const title = `${this.translate.get('RESTRICTION')} ${draft.restrictions.length + 1}`;
    const condition = await this.askForRestriction('NEW', { _id: generateUniqueId(), type, title, operator: 'in' });
    if (condition) draft.attach(condition, { slideIndex: pageIndex, name });
  }

  protected async onEditRestriction({ detail }: Event & { detail?: RestrictionEdit }): Promise<void> {
    const condition = detail && (await this.askForRestriction('EDIT', detail.condition, this.actionsOf(detail)));
    if (condition) this.draft()?.changeCondition(condition);
  }

  /** The restriction of a page can be put elsewhere, too, and taken away from the page. */
  private actionsOf({ condition, slideIndex }: RestrictionEdit): FormDialogAction[] {
    const creator = this.creator()?.nativeElement;
    if (!creator || slideIndex === undefined) return [];
    const action = (text: string, icon: string, handler: () => unknown): FormDialogAction => ({
      ...{ text: () => this.translate.get(text), icon: () => icon, handler },
    });
    return [
      action('DUPLICATEONBLOCK', 'field', () => creator.addNewCondition(condition.type, condition)),
      action('DUPLICATEONPAGE', 'pages', () => creator.addNewCondition(condition.type, condition, true)),
      action('DELETE', 'delete', async () => {
        await creator.onRemoveCondition(condition._id ?? '', { slideIndex });
        return conditionsOf(creator.draft.slides[slideIndex]).some(({ _id }) => _id === condition._id);
      }),
    ];
  }

  private async askForRestriction(
    way: 'NEW' | 'EDIT',
    condition: FormCondition,
    secondaryActions: FormDialogAction[] = [],
  ): Promise<FormCondition | undefined> {
    const { type } = condition;
    const answer = await this.utils.showFormDynamic({
      data: condition,
      options: {
        collectionName: 'RestrictionForm',
        title: `${way}${type.toUpperCase()}CONDITION`,
        height: 'medium',
        noTenant: true,
        secondaryActions,
      },
    });
    if (!answer?.data) return undefined;
    const { title, operator, tags, group } = answer.data as Partial<FormCondition>;
    const ids = (list: unknown[] = []) => list.map((entry) => (entry as { _id?: string } | null)?._id ?? (entry as string));
    return { ...condition, title, operator, ...(type === 'tags' ? { tags: ids(tags) } : { group: ids(group) }) };
  }

  // Several fields at once

  protected async onEditSelected({ detail: names = [] }: Event & { detail?: string[] }): Promise<void> {
    const draft = this.draft();
    const fields = names.flatMap((name) => draft?.fieldOf(name) ?? []);
    if (!draft || !fields.length) return;
    const members = ['type', 'required', 'hideMobile'] as const;
    const common = Object.fromEntries(
      members.map((name) => [name, fields.every((field) => field[name] === fields[0][name]) ? fields[0][name] : undefined]),
    );
    const answer = await this.utils.showFormDynamic({
      data: common,
      options: {
        ...{ collectionName: 'MultipleEditForm', title: 'MULTIPLE', saveText: 'ZUVEXAOK', noTenant: true },
        slidesTransform: (pages) => settingsFor(pages, fields, this.offered),
      },
      topLeftIcon: 'close',
    });
    const given = (answer?.data ?? {}) as Record<string, unknown>;
    const changes = members.filter((name) => !isEmptyValue(given[name]) && given[name] !== common[name]);
    for (const field of fields) {
      for (const name of changes) Object.assign(field, { [name]: given[name] });
      if (changes.includes('type')) followType(field);
    }
    this.creator()?.nativeElement.toggleSelectionMode(true);
    if (!changes.length) return;
    this.editors.set([]);
    draft.commit();
  }

  // Templates of fields

  protected async onSaveTemplate({ detail }: Event & { detail?: { cleanedFields: FormField[] } }): Promise<void> {
    const fields = detail?.cleanedFields ?? [];
    const group = (this.session.user?._acl?.groups?.r ?? []) as string[];
    const template = await this.askForTemplate({ fields, title: this.translate.get('TEMPLATE'), group });
    if (!template) return;
    await this.storeTemplates('CUSTOMFIELDSAVED', async (templates) => [
      ...templates,
      (await this.forms.saveCustomFormField({ ...template, fields })) as CustomFormField,
    ]);
    this.creator()?.nativeElement.toggleSelectionMode(true);
  }

  protected async onEditTemplate({ detail: id }: Event & { detail?: string }): Promise<void> {
    const known = this.customFormFields().find(({ _id }) => _id === id);
    const template = known && (await this.askForTemplate(known));
    if (!template) return;
    await this.storeTemplates('CUSTOMFIELDUPDATED', async (templates) => {
      const changed = { ...known, ...template, fields: known.fields };
      await this.forms.upsertSelectedCustomFormFields([changed]);
      return templates.map((each) => (each._id === id ? changed : each));
    });
  }

  protected async onDeleteTemplate({ detail: id = '' }: Event & { detail?: string }): Promise<void> {
    if (!(await this.dialog.confirm({ header: 'CONFIRM', message: 'CONFIRMCUSTOMFIELDDELETEION' }))) return;
    await this.storeTemplates('CUSTOMFIELDDELETED', async (templates) => {
      await this.forms.deleteAllSelectedCustomFormFields([id]);
      return templates.filter(({ _id }) => _id !== id);
    });
  }

  private async askForTemplate(data: Partial<CustomFormField>): Promise<CustomFormField | undefined> {
    const answer = await this.utils.showFormDynamic({
      data,
      options: {
        ...{ collectionName: 'CustomFormField', title: 'CREATECUSTOMFIELD', saveText: 'ZUVEXASAVE', height: 'medium' },
        slidesTransform: (pages) =>
          changeField(pages, 'fields', () => ({ readonly: true, values: data.fields as unknown as FormField['values'] })),
      },
      topLeftIcon: 'close',
    });
    return (answer?.data as CustomFormField | null | undefined) ?? undefined;
  }

  private async storeTemplates(
    message: string,
    work: (templates: CustomFormField[]) => Promise<CustomFormField[]>,
  ): Promise<void> {
    try {
      this.customFormFields.set(await work(this.customFormFields()));
      await this.dialog.toast({ message, icon: 'check', position: 'top', duration: 2000 });
    } catch (error) {
      this.log.error('A template of fields is not stored.', error);
      await this.tellSaved(false, 'TEMPLATE');
    }
  }

  // Saving and leaving

  /** False when it is not saved; a second click waits for the first. */
  protected onSave(): Promise<boolean> {
    const running = this.saving();
    if (running) return running;
    const saving = this.save().finally(() => this.saving.set(undefined));
    this.saving.set(saving);
    return saving;
  }

  private async save(): Promise<boolean> {
    const draft = this.draft();
    if (!draft) return false;
    if (this.network.isOffline()) {
      await this.dialog.alert('CAUTION', 'FORMSAVEOFFLINE');
      return false;
    }
    await this.finishTyping();
    const changes = this.changes;
    const { collectionName, stored } = this;
    try {
      if (
        stored._id &&
        stored._lmt &&
        (await this.forms.hasMissionBeenModified(collectionName, stored._id, stored._lmt as string))
      ) {
        const isSure = await this.dialog.confirm({ header: 'CAUTION', message: 'FORMCHANGEDELSEWHERE' });
        if (!isSure) return false;
      }
      const saved: Definition = await this.definitions.save(collectionName, draft, stored, this.translations.texts);
      draft.form._id = saved._id;
      this.stored = deepCopy(saved);
      this.lastSaved = saved;
      this.translations.saved();
    } catch (error) {
      this.log.error('The form is not saved.', error);
      void this.tellSaved(false);
      return false;
    }
    this.isDirty.set(this.changes !== changes);
    this.isWarned = false;
    this.showWarning.set(false);
    this.rememberFields(draft);
    if (collectionName === 'missiondescriptions') this.utils.campaignEdited$.emit(this.lastSaved as never);
    void this.tellSaved(true);
    return true;
  }

  /** The last words in the settings forms, and in what the creator draws itself. */
  private async finishTyping(): Promise<void> {
    const settings = this.settingsForms().map((form: { getData(): Promise<FormData> }) => form.getData());
    await Promise.all([...settings, this.creator()?.nativeElement.finishInputs()]);
  }

  private async tellSaved(isSaved: boolean, kind = this.missionDescription.type ?? 'MISSION'): Promise<void> {
    const type = this.translate.get(kind.toUpperCase());
    await this.dialog.toast({
      message: this.translate.get(isSaved ? 'SAVESUCCESSFUL' : 'SAVEUNSUCCESSFUL', { type }),
      ...(!isSaved && { icon: 'warning' }),
      ...{ position: 'top', duration: isSaved ? 2000 : 5000, showBackdrop: false, closable: false, cssClass: 'form-creator' },
    });
  }

  /** Called by the modal when somebody presses Escape or goes back. */
  beforeDismiss(): Promise<void> {
    return this.onClose();
  }

  /** However often it is asked for, there is one question. */
  protected onClose(): Promise<void> {
    return (this.leaving ??= this.askToLeave().finally(() => (this.leaving = undefined)));
  }

  private async askToLeave(): Promise<void> {
    await this.finishTyping();
    await this.saving();
    if (this.invalid().size) {
      const message = this.missionDescription.type === 'mission' ? 'CANNOTSAVEINVALIDFIELDSTOLVARIN' : 'CANNOTSAVEINVALIDFIELDS';
      const question = { header: 'CAUTION', message, cancelText: 'CANCEL', acceptText: 'DONTSAVE' };
      if (await this.dialog.confirm(question)) await this.leave();
      return;
    }
    if (this.isDirty()) {
      const isWanted = await this.dialog.confirm({ header: 'ZUVEXASAVE', message: 'SAVECHANGESCONFIRM' });
      // Who closes the question itself has not decided yet.
      if (isWanted === null || (isWanted && !(await this.onSave()))) return;
    }
    await this.leave();
  }

  private leave(): Promise<void> {
    const result: CreatorCloseResult = { savedStateFromFormCreator: this.lastSaved, missionDescription: this.stored };
    return this.closeModal(result);
  }
}

interface SubstepRequest {
  step: WorkflowStep;
  branchIndex: number;
  substepIndex: number;
}

interface RestrictionEdit {
  condition: FormCondition;
  slideIndex?: number;
}

interface RestrictionRequest {
  type: string;
  name?: string;
  pageIndex?: number;
}
