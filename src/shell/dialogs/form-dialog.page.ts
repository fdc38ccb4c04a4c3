/** The dialog in which people create, change and read records: a head, the form, its buttons, and what happens when it is left. */
import { Directive, ElementRef, ViewChild, computed, signal } from '@angular/core';
import type { ButtonConfig } from '@helpers/actions';
import { deepCopy, isDeepEqual, isEmptyValue } from '@helpers/objects';
import { type AppFormDynamicComponent, formInputs } from '@forms/app/app-form-dynamic';
import type { FormSettings } from '@forms/app/form-inputs';
import type { FormData, FormPage } from '@forms/engine/form-options';
import { BasePage } from '../pages/base.page';
import type { FormDialog, FormDialogAction, FormDialogExtraOptions, FormDialogSettings } from './form-dialog-options';
import { askBeforeUnload } from '../pages/unsaved-work';
import { readKeptValues, writeKeptValues } from './kept-values';

// The options are set as members by the code that opens the dialog.
// eslint-disable-next-line @typescript-eslint/no-unsafe-declaration-merging
export interface BaseFormDynamicDialogPage
  extends FormDialogSettings, Omit<FormSettings, 'isAnimationFinished' | 'formExtraOptions'> {}

@Directive()
// eslint-disable-next-line @typescript-eslint/no-unsafe-declaration-merging
export abstract class BaseFormDynamicDialogPage extends BasePage implements FormDialog {
  readonly modalCssClass = signal('');
  formExtraOptions?: FormDialogExtraOptions;

  @ViewChild('form') protected form?: AppFormDynamicComponent;
  @ViewChild('close', { read: ElementRef }) private closeButton?: ElementRef<HTMLElement>;

  /** The present answers. They are a copy, so that leaving the dialog changes nothing. */
  protected readonly answers = signal<FormData>({}, { equal: () => false });
  /** The record that the form was given. */
  private readonly record = signal<FormData>({});
  private readonly pages = signal<FormPage[] | null | undefined>(undefined);
  protected readonly isReadonly = signal(false);
  protected readonly isValid = signal(false);
  protected readonly hasRecap = signal(false);
  protected readonly isDrawn = signal(false);
  /** True while the handler of a button runs, so that a second tap does not start it again. */
  protected readonly isBusy = signal(false);

  protected readonly settings = computed<FormSettings>(() => ({
    ...this.givenSettings(),
    data: this.record(),
    slides: this.pages(),
    readonly: this.isReadonly(),
    isAnimationFinished: true,
    ...this.ownSettings(),
  }));
  /** The button that makes a read-only form editable, where the caller allows that. */
  private readonly edit: FormDialogAction = {
    text: () => 'ZUVEXAEDIT',
    color: () => 'app-color',
    fill: () => (this.visible(this.secondaryActions).some(({ showInFormFooter }) => showInFormFooter) ? 'outline' : 'solid'),
    isVisible: () => !!this.editable && this.isReadonly(),
    isDisabled: () => false,
    handler: () => this.onToggleEditMode(),
  };
  protected readonly buttonsBelow = computed(() => {
    // While a form that was read-only is being edited, the entries of the menu are hidden until it is saved.
    const isEditing = this.editable && !this.isReadonly();
    const inMenu = this.secondaryActions?.filter(({ showInFormFooter }) => showInFormFooter && !isEditing) ?? [];
    return this.visible([...(this.footerButtons ?? []), this.edit, ...inMenu]).map((action) => this.drawButton(action));
  });
  protected readonly hasMenu = computed(() => this.visible(this.secondaryActions).length > 0);

  constructor() {
    super();
    askBeforeUnload(
      () => !this.isReadonly() && (this.isUnsaved === true || this.form?.hasChanges === true),
      async () => {
        if (!this.keepUnsaved || !(this.isUnsaved || (await this.form?.isDirty()))) return false;
        return this.keepUnsaved(this.finalData);
      },
    );
  }

  get finalData(): FormData {
    return this.answers();
  }
  get validity(): boolean {
    return this.isValid();
  }
  protected get heading(): string {
    const [first] = this.pages() ?? [];
    return (this.formExtraOptions?.useSlideTitle && first?.title) || this.title || '';
  }
  protected get saveLabel(): string {
    return this.saveText || 'ZUVEXASAVE';
  }
  /** A wizard has its own buttons, and a read-only form has nothing to save. */
  protected get hasSave(): boolean {
    return !this.isReadonly() && !this.hideSaveButton && !this.showWizard;
  }
  /** Options of the form that depend on the layout. */
  protected abstract ownSettings(): FormSettings;

  /** The settings of the form that the caller has set. */
  private givenSettings(): FormSettings {
    const given = formInputs().map((name): [string, unknown] => [name, this[name as keyof this]]);
    return Object.fromEntries(given.filter(([, value]) => value !== undefined));
  }
  protected abstract readonly buttonSize: string;

  override ngOnInit(): void {
    super.ngOnInit();
    const data = deepCopy((this.data ?? {}) as FormData);
    if (!data['_id']) {
      for (const [name, value] of Object.entries(readKeptValues(this.keepValueFields))) {
        if (isEmptyValue(data[name])) data[name] = value;
      }
    }
    this.record.set(data);
    this.answers.set(data);
    this.pages.set(this.slides);
    this.isReadonly.set(Boolean(this.readonly));
  }

  // Events of the form

  protected onDataChanged(data: FormData): void {
    this.answers.set(data);
  }

  protected onFormDialogValidityChanged(validity: boolean): void {
    this.isValid.set(validity);
  }

  protected onFormLoaded(): void {
    this.isDrawn.set(true);
    this.hasRecap.set(Boolean(this.showRecap && this.form?.finalshowRecap));
  }

  protected onToggleEditMode(): void {
    if (this.editable) this.isReadonly.set(false);
  }

  /** The form asks to be saved. With `autosave` the dialog stays open. */
  protected async onFormSave(): Promise<void> {
    if (this.autosave) await this.autosaveCallback?.(this.finalData);
    else await this.onSave();
  }

  // Saving and leaving

  async onSave(): Promise<void> {
    await this.runOnce(async () => {
      // Collects the text that was just typed, and waits for files that are still being read.
      await this.busy(async () => this.form?.getData());
      if (!this.validity) return this.form?.focusInvalidFields(true);
      const save = async (): Promise<void> => {
        writeKeptValues(this.keepValueFields, this.finalData);
        await this.closeModal(this.finalData);
      };
      const { saveValidateFn } = this.formExtraOptions ?? {};
      return saveValidateFn ? saveValidateFn(save, this.finalData) : save();
    });
  }

  /** Called by the modal when somebody taps beside it, presses Escape or goes back. */
  beforeDismiss(): Promise<void> {
    return this.onCancel();
  }

  async onCancel(event?: Event): Promise<void> {
    const { form, finalData } = this;
    if (this.autosave) await form?.finishSaving();
    if (form && this.allowDraft && !finalData['_id']) return this.offerDraft(event);
    if (this.formExtraOptions?.combinedForms) return this.closeModal(finalData, 'draft');
    const isChanged = this.isUnsaved || (await form?.isDirty());
    if (!isChanged || this.isReadonly() || this.disableCloseAlert || (this.autosave && this.validity)) return this.closeModal();
    return this.confirmLeaving(event);
  }

  protected abstract confirmLeaving(event?: Event): Promise<void>;

  private async offerDraft(event?: Event): Promise<void> {
    const keep = async (): Promise<void> => {
      await this.busy(async () => this.form?.getData());
      await this.closeModal(this.finalData, 'draft');
    };
    await this.offer(
      [
        { text: this.translate.get('SAVEASDRAFT'), handler: keep },
        { text: this.translate.get('CLEARDRAFT'), handler: () => this.closeModal() },
      ],
      event,
    );
  }

  /** Offers several buttons: in a sheet, or in a menu at the close button. */
  protected async offer(buttons: ButtonConfig[], event?: Event): Promise<void> {
    await this.dialog.actionsheet({ buttons }, this.closeButton?.nativeElement, event ?? new MouseEvent('click'));
  }

  // Buttons and the menu

  protected onFooterButtonClick(action: FormDialogAction): Promise<void> {
    const { handler } = action;
    if (this.secondaryActions?.includes(action)) return this.runSecondary(action);
    return this.runOnce(async () => {
      await this.form?.getData();
      await handler?.(this.finalData, this);
    });
  }

  protected async onShowSecondary(event: Event): Promise<void> {
    const buttons = this.visible(this.secondaryActions).map((action) => ({
      type: typeof action.type === 'string' ? action.type : null,
      text: action.text(this.finalData),
      icon: action.icon?.(this.finalData),
      handler: () => this.runSecondary(action),
    }));
    if (buttons.length) await this.dialog.actionsheet({ buttons }, event.currentTarget as Element, event);
  }

  private runSecondary({ handler }: FormDialogAction): Promise<void> {
    return this.runOnce(async () => {
      await this.form?.getData();
      const before = deepCopy(this.finalData);
      const isStaying = handler && (await handler(this.finalData, this)) === true;
      if (!isStaying) return this.closeModal(null);
      // The handler may have changed the record, and the form only counts what was typed.
      if (!isDeepEqual(this.finalData, before)) this.form?.setDirty(true);
      const data = { ...this.finalData };
      this.record.set(data);
      this.answers.set(data);
    });
  }

  /** Replaces the pages of the open form. */
  updateSlides(slides: FormPage[]): void {
    this.pages.set(slides);
  }

  protected showRecapPage(): void {
    void this.form?.goToRecap();
  }

  private visible(actions: FormDialogAction[] = []): FormDialogAction[] {
    return actions.filter(({ isVisible }) => isVisible?.(this.finalData, this) ?? true);
  }

  private drawButton(action: FormDialogAction): DialogButton {
    const { finalData: data, validity } = this;
    const icon = action.icon?.(data);
    const iconSlot = action.iconSlot?.(data);
    return {
      action,
      text: this.translate.get(action.text(data)),
      color: action.color?.(data) ?? 'success',
      type: typeof action.type === 'function' ? action.type(data) : 'button',
      size: action.size?.(data) ?? this.buttonSize,
      shape: action.shape?.(data) ?? 'rectangular',
      fill: action.fill?.(data) ?? 'solid',
      rippleType: action.rippleType?.(data) ?? 'bounded',
      animated: action.isAnimated?.(data) !== false,
      cssClass: action.showInFormFooter ? null : action.cssClass?.(data),
      disabled: this.isBusy() || (action.isDisabled ? action.isDisabled(data, this.form ?? this) : !validity),
      ...(icon && iconSlot && { icon, iconSlot }),
    };
  }

  private async runOnce(work: () => unknown): Promise<void> {
    if (this.isBusy()) return;
    this.isBusy.set(true);
    try {
      await work();
    } finally {
      this.isBusy.set(false);
    }
  }
}

/** A button of the footer as it is drawn. */
export interface DialogButton extends ButtonConfig {
  action: FormDialogAction;
}
