/**
 * The component with which the application's pages show a form. It builds the form's pages and applies the permissions of
 * the user. Events of the form that have no output bubble up the document.
 */
import {
  CUSTOM_ELEMENTS_SCHEMA,
  ChangeDetectorRef,
  Component,
  type ElementRef,
  Injector,
  Input,
  type OnChanges,
  type OnDestroy,
  type SimpleChanges,
  ViewChild,
  inject,
  output,
  reflectComponentType,
} from '@angular/core';
import { SessionService } from '@core/session/session.service';
import '@design-system/foundation/components/zux-loader';
import { DelayedTask } from '@design-system/foundation/fields/delayed-task';
import { isChoiceField } from '@helpers/conditions/field-kinds';
import { translateKey } from '@helpers/texts';
import type {
  FormData,
  FormExtraButton,
  FormPage,
  FormQuestion,
  SlideAnsweredEvent,
  SlideChangedEvent,
} from '@forms/engine/form-options';
import type { WorkflowMove } from '@forms/chrome/workflow-footer';
import '@forms/engine/zux-form-dynamic';
import type { ZuxFormDynamic } from '@forms/engine/zux-form-dynamic';
import { optionsOf } from '@models/form-definition/options';
import type { DetailComponent } from '@models/model-metadata';
import type { Subscription } from 'rxjs';
import { buildPages, modelOf } from './build-pages';
import { DetailView } from './detail-view';
import { FormInputs, type FormSettings } from './form-inputs';
import { ProductsAtHand } from './products-at-hand';
import { applyPermissions, sharingPermissions } from './permissions';
import type { FormPermissions } from '@models/form-definition/step-rights';
import type { RecognitionRequest } from './recognition';

type Setting = keyof FormSettings;

/** The settings from which the form's pages are built: they are only built anew when one of these changes. */
// prettier-ignore
const BUILDING: Setting[] = [
  'collectionName', 'formDefinition', 'slides', 'readonly', 'ignoreRequired', 'showTabs', 'isSharingMode', 'sharedWith',
  'currentWorkflowStep',
];
/** Maps the outputs to the events of the form element whose details they pass on. */
const RELAYED = {
  dataChanged: 'dataChanged',
  progressChanged: 'progressChanged',
  formDynamicValidityChanged: 'formValidityChanged',
  galleryOpened: 'galleryOpened',
  actionSheetOpened: 'actionSheetOpened',
  showHistory: 'showHistory',
  openPreview: 'openPreview',
  save: 'save',
  workflowReject: 'workflowReject',
  workflowReassign: 'workflowReassign',
  workflowSendBack: 'workflowSendBack',
  slideChanged: 'slideChanged',
  slideAnswered: 'slideAnswered',
  timeFinished: 'timeFinished',
  scrollBy: 'scrollBy',
  formHasLoaded: 'formHasLoaded',
  toggleEditMode: 'toggleEditMode',
} as const;

/**
 * Milliseconds for which the form is taken away when the permissions change. It is drawn anew, so that nothing stays of what
 * the user may no longer see.
 */
const RELOAD = 200;
const BEFORE_AUTOSAVE = 500;

/** The page that was shown last in each kind of form. */
const openTabs = new Map<string, number>();

/** Listening is optional: pages use the events that they need. */
@Component({
  selector: 'app-form-dynamic',
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    @if (loaded) {
      <zux-form-dynamic #form [attr.class]="extraClass"><ng-content /></zux-form-dynamic>
    } @else {
      <zux-loader [attr.class]="loaderClass" [size]="loaderSize"></zux-loader>
    }
    <div #detail class="detail" hidden></div>
  `,
  styles: `
    :host {
      display: flex;
      position: relative;
      height: 100%;
    }
    :host(.natural) {
      height: auto;
    }
    zux-form-dynamic {
      flex: 1;
      min-width: 0;
    }
    zux-form-dynamic:has(~ .detail:not([hidden])) {
      position: relative;
    }
    .detail.sticky {
      position: sticky;
      top: 0;
    }
  `,
  host: { '[class.natural]': '!scrollable' },
})
export class AppFormDynamicComponent extends FormInputs implements OnChanges, OnDestroy {
  /** All inputs in one object, for components that pass their own settings on. */
  @Input() settings?: FormSettings;

  readonly formBuilt = output<FormPage[]>();
  /** Always emits the same record, in which the form writes the answers. */
  readonly dataChanged = output<FormData>();
  readonly progressChanged = output<{ value: number }>();
  readonly formDynamicValidityChanged = output<boolean>();
  readonly galleryOpened = output<{ name: string; type: string; multiIndex?: number }>();
  readonly actionSheetOpened = output<unknown>();
  /** Emits the id of an earlier answer, or of its mission. */
  readonly showHistory = output<string>();
  readonly openPreview = output<unknown>();
  readonly save = output<WorkflowMove>();
  readonly workflowReject = output<WorkflowMove>();
  readonly workflowReassign = output<WorkflowMove>();
  readonly workflowSendBack = output<WorkflowMove>();
  readonly slideChanged = output<SlideChangedEvent>();
  readonly slideAnswered = output<SlideAnsweredEvent>();
  readonly timeFinished = output<unknown>();
  readonly scrollBy = output<number>();
  readonly formHasLoaded = output<unknown>();
  readonly toggleEditMode = output<unknown>();
  /** Emits a question whose options were given other colours, icons or meanings. */
  readonly auditDataChanged = output<FormQuestion>();

  private readonly injector = inject(Injector);
  private readonly session = inject(SessionService);
  private readonly products = inject(ProductsAtHand);
  private readonly cd = inject(ChangeDetectorRef);

  protected loaded = false;
  /** Whether all answers are valid. */
  validity = false;
  /** The pages with the user's permissions. */
  pages: FormPage[] = [];
  private areTabs = false;
  private isRestricted = false;
  private form?: ZuxFormDynamic;
  private following?: Subscription;
  private readonly detail = new DetailView(this.injector);
  private readonly reload = new DelayedTask();
  private readonly saving = new DelayedTask();

  @ViewChild('detail', { static: true }) protected detailSlot!: ElementRef<HTMLElement>;

  /** Called when the form element is in the page, but has not read its settings yet. */
  @ViewChild('form') protected set formElement(element: ElementRef<ZuxFormDynamic> | undefined) {
    const form = element?.nativeElement;
    if (form === this.form) return;
    this.form = form;
    this.following?.unsubscribe();
    if (!form) return;
    this.pass(formInputs());
    this.following = this.products.follow(form);
    if (this.saveSelectedTab) form.formExtraOptions = { slideIndex: openTabs.get(this.kind), ...this.formExtraOptions };
    for (const [name, event] of Object.entries(RELAYED)) {
      form.addEventListener(event, (happened) => this.relay(name as keyof typeof RELAYED, happened as CustomEvent));
    }
    form.addEventListener('imageRecognition', (event) => {
      event.stopPropagation();
      void this.recognise(form, (event as CustomEvent<RecognitionRequest>).detail);
    });
  }

  ngOnChanges(changes: SimpleChanges): void {
    const names = Object.keys(changes) as Setting[];
    const { settings = {} } = this;
    if ('settings' in changes) {
      const given = (Object.keys(settings) as Setting[]).filter((name) => !Object.is(this[name], settings[name]));
      Object.assign(this, settings);
      names.push(...given);
    }
    const isFirst = !this.pages.length && !this.form;
    if (isFirst || names.some((name) => BUILDING.includes(name))) this.buildFormDefinition();
    this.pass(names);
  }

  ngOnDestroy(): void {
    this.reload.drop();
    this.following?.unsubscribe();
    // Save what still waits for a pause: the user has just left the form.
    void this.saving.finish();
    this.detail.remove();
  }

  buildFormDefinition(): void {
    const { pages, areTabs } = buildPages(this);
    const permissions = this.findPermissions(pages);
    this.areTabs = areTabs;
    this.pages = permissions ? applyPermissions(pages, permissions) : pages;
    if (permissions || this.isRestricted) this.drawAnew();
    else this.setLoaded(true);
    this.isRestricted = Boolean(permissions);
    this.pass([]);
    this.formBuilt.emit(this.pages);
  }

  setLoaded(loaded: boolean): void {
    this.loaded = loaded;
    this.cd.markForCheck();
  }

  // What pages call

  get finalshowRecap(): boolean {
    return Boolean(this.form?.hasRecap);
  }

  /** Whether the user has changed anything, including words that were typed a moment ago. */
  async isDirty(): Promise<boolean> {
    return (await this.form?.isDirty()) ?? false;
  }

  get hasChanges(): boolean {
    return this.form?.hasChanges === true;
  }

  /** To be called when the answers were saved and the form stays open, or when it has begun with answers that are not saved. */
  setDirty(isDirty: boolean): void {
    if (this.form) this.form.answers.isDirty = isDirty;
  }

  /** Answers the record, including words that were typed a moment ago, after all files have been uploaded. */
  async getData(): Promise<FormData> {
    return (await this.form?.getData()) ?? (this.data as FormData | null | undefined) ?? {};
  }

  /** Saves at once what would otherwise wait for the next pause in the typing. */
  async finishSaving(): Promise<void> {
    await this.form?.finishInputs();
    await this.saving.finish();
  }

  getProgress(): { value: number } | undefined {
    return this.form?.getProgress();
  }

  /** The countdown goes on with the remaining time. */
  resume(): void {
    this.form?.resume();
  }

  get shownPage(): number | undefined {
    return this.form?.pages.shown;
  }

  /** The next page that can be opened. Undefined on the last one, and when all pages are shown below each other. */
  get nextPage(): number | undefined {
    const { form } = this;
    if (!form || form.isStacked || form.isLesson || form.formExtraOptions?.showBack) return undefined;
    const next = form.slidesState.findIndex(({ hidden, locked }, page) => page > form.pages.shown && !hidden && !locked);
    return next < 0 ? undefined : next;
  }

  async goToRecap(): Promise<void> {
    await this.form?.goToSlide(-1, true);
  }

  /** Opens a page, unless the answers hide it. */
  async goToSlide(page: number): Promise<void> {
    await this.form?.updateComplete;
    await this.form?.goToSlide(page);
  }

  async slideNext(force = false): Promise<void> {
    await this.form?.onSlideNext(force);
  }

  async updateFieldValue(name: string, value: unknown): Promise<void> {
    await this.form?.setFieldInputValue(name, value);
  }

  /** Scrolls to the first invalid answer. With `showToast`, a message says how many there are. */
  async focusInvalidFields(showToast = false): Promise<void> {
    await this.form?.focusInvalidField(showToast);
  }

  async forceFieldUpdate(field: FormQuestion, ...value: [unknown?]): Promise<void> {
    await this.form?.forceFieldUpdate(field, ...value);
  }

  /** Draws the form anew after the page has changed the record itself. */
  async refresh(): Promise<void> {
    await this.form?.refresh();
  }

  private findPermissions(pages: FormPage[]): FormPermissions | undefined {
    const { currentWorkflowStep, isSharingMode, sharedWith, session } = this;
    if (currentWorkflowStep) return currentWorkflowStep;
    return isSharingMode && sharedWith ? sharingPermissions(pages, sharedWith, session.user?._id) : undefined;
  }

  private drawAnew(): void {
    if (!this.form) return this.setLoaded(true);
    this.setLoaded(false);
    this.reload.put(async () => this.setLoaded(true), RELOAD);
  }

  /** Gives the element those settings that it has, too, and what is worked out from the others. */
  private pass(names: readonly Setting[]): void {
    const { form, pages: slides, areTabs: showTabs, readonly: forceReadonly, formSession: session } = this;
    if (!form) return;
    const given = names.filter((name) => name in form && this[name] !== undefined).map((name) => [name, this[name]]);
    const { drawnDetail: detailComponent, shownButtons: extraButtons } = this;
    Object.assign(form, Object.fromEntries(given), { session, slides, showTabs, forceReadonly, detailComponent, extraButtons });
  }

  /**
   * The form's buttons. In the form creator, the settings of a question with options have another one for the options'
   * colours and icons.
   */
  private get shownButtons(): FormExtraButton[] | undefined {
    const own = this.extraButtons ?? undefined;
    const question = this.data as FormQuestion | null | undefined;
    if (this.formType !== 'form-creator-block' || !question || !isChoiceField(question) || !optionsOf(question).length)
      return own;
    return [...(own ?? []), { text: () => translateKey('CUSTOMISE'), handler: () => this.customise(question) }];
  }

  private async customise(field: FormQuestion): Promise<void> {
    const { showMissionAuditCustomisation } = await import('./audit');
    const customised = await showMissionAuditCustomisation(field);
    if (customised) this.auditDataChanged.emit(customised);
  }

  private relay(name: keyof typeof RELAYED, event: CustomEvent): void {
    event.stopPropagation();
    if (name === 'formDynamicValidityChanged') this.validity = event.detail === true;
    if (name === 'dataChanged') this.waitToSave();
    if (name === 'slideChanged' && this.saveSelectedTab && this.form) openTabs.set(this.kind, this.form.pages.shown);
    if (name === 'dataChanged' || name === 'formHasLoaded') this.updateDetail();
    (this[name] as { emit(detail: unknown): void }).emit(event.detail);
    // Show or hide the button "Customise" when the question gets its first option or loses its last one.
    if (name === 'dataChanged' && this.form && !this.form.extraButtons?.length !== !this.shownButtons?.length) this.pass([]);
  }

  /** The code for recognising photos only loads when it is needed. */
  private async recognise(form: ZuxFormDynamic, request: RecognitionRequest): Promise<void> {
    try {
      const { Recognition } = await import('./recognition');
      await this.injector.get(Recognition).recognise(form, request);
    } catch {
      await form.onImageRecognitionFailed(request.field);
    }
  }

  /** Forms whose pages have the same titles are of the same kind. */
  private get kind(): string {
    return this.pages.map(({ title }) => title).join('|');
  }

  private waitToSave(): void {
    if (!this.autosave) return;
    this.saving.put(async () => void (this.form?.validity && this.save.emit({})), BEFORE_AUTOSAVE);
  }

  // The detail beside the form

  private get shownDetail(): DetailComponent | undefined {
    return this.detailComponent ?? (this.collectionName ? modelOf(this.collectionName)?.detailComponent : undefined);
  }

  /** The detail, if it is an element: the form draws that itself. Details that are Angular components are drawn here. */
  private get drawnDetail(): DetailComponent | undefined {
    return this.shownDetail?.isAppComponent ? undefined : this.shownDetail;
  }

  private updateDetail(): void {
    const { shownDetail: component, form, readonly, formExtraOptions } = this;
    if (!component?.isAppComponent || !form) return;
    const { currentData: data, validity } = form;
    this.detail.show(this.detailSlot.nativeElement, component, { data, validity, readonly, formExtraOptions });
  }
}

/** The names of all settings of a form. */
export function formInputs(): Setting[] {
  const { inputs = [] } = reflectComponentType(AppFormDynamicComponent) ?? {};
  return inputs.filter(({ propName }) => propName !== 'settings').map(({ propName }) => propName as Setting);
}
