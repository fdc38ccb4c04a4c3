/**
 * The form element. It draws the pages of a form, writes the answers into the caller's object, and sends an event for every
 * change. The rules decide what is shown, required or invalid, not the form itself.
 */
import type { PropertyValues } from 'lit';
import { customElement } from 'lit/decorators.js';
import { isQuestion } from '@helpers/conditions/quiz-answers';
import { loadAhead } from '@helpers/load-ahead';
import { animationsDisabled } from '@helpers/timelines';
import { countUiChanges } from '@helpers/ui-state';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import type { PageState } from '../rules/form-state';
import { FormAnswers } from './form-answers';
import { type FormChrome, type FormExtras, hasExtras } from './form-chrome';
import { FormChanges, type FormInput } from './form-changes';
import type { FormData, FormPage, FormQuestion } from './form-options';
import { FormPages } from './form-pages';
import { FormProperties } from './form-properties';
import { FormScrolling } from './form-scrolling';
import { type PreviousFieldInfo, callInput, enterValue, findPreviousField, giveFetchedData } from './hand-over';
import { PageDrawing } from './page-drawing';
import { loadSlider, renderForm } from './render-form';
import { TimeLimit } from './time-limit';
import { WrongFields } from './wrong-fields';
import { formStyles } from './zux-form-dynamic.styles';
import './zux-form-late';
import './zux-form-unknown';

/** Milliseconds after drawing the form until swiping is switched off, if it is not allowed. */
const LOCK_AFTER = 300;

/**
 * @fires fieldChanged
 * @fires dataChanged
 * @fires formValidityChanged
 * @fires progressChanged
 */
@customElement('zux-form-dynamic')
export class ZuxFormDynamic extends FormProperties {
  static override redrawsOnReturn = true;
  static override styles = [baseStyles, formStyles];

  readonly answers = new FormAnswers(this);
  readonly pages = new FormPages(this);
  readonly scrolling = new FormScrolling(this);
  readonly wrong = new WrongFields(this);
  readonly drawing = new PageDrawing(this);
  private readonly changes = new FormChanges(this);
  private opened: unknown[] = [];
  private readonly timeLimit = new TimeLimit(
    () => this.requestUpdate(),
    () => this.emit('timeFinished'),
  );

  /** Steps, recap and buttons. Small forms do not load their code. */
  chrome?: FormChrome;
  /** Optional fields, earlier answers, and other parts that only some forms have. */
  extras?: FormExtras;
  /** The names of the folded groups that the user has opened. */
  readonly openFolds = new Set<string>();
  /** The input that has the focus, or had it last. */
  focusedField?: FormInput;
  /** Replaced by a new object when something changes that concerns the look of all fields. */
  look: unknown = {};
  private uiChanges = 0;

  get currentData(): FormData {
    return this.answers.data;
  }
  get slidesState(): readonly PageState[] {
    return this.answers.state.pages;
  }
  /** The position of the shown page. The recap counts as a page, hidden pages do not. */
  get activeIndex(): number {
    return this.pages.activeIndex;
  }
  get validity(): boolean {
    return this.answers.state.validity;
  }
  get failedSubmission(): readonly string[] {
    return this.wrong.failed;
  }
  /** The remaining seconds of a timed quiz. */
  get innerTimer(): number | undefined {
    return this.timeLimit.left;
  }
  get inputSize(): string {
    return this.formInputSize || (this.isWeb && !this.isLivePreview ? 'medium' : 'large');
  }
  get hasSlider(): boolean {
    const isOnPhone = !this.isWeb || this.isLivePreview;
    return isOnPhone && !this.isStacked && !this.hasNaturalHeight && (this.slides?.length ?? 0) + Number(this.hasRecap) > 1;
  }
  isPageShown(page: FormPage): boolean {
    return this.isStacked || this.slides?.[this.pages.shown] === page;
  }

  // Answers

  /** Answers the record, including what was typed a moment ago, after all files have been uploaded. */
  async getData(): Promise<FormData> {
    await Promise.all(this.inputElements.map(({ el }) => el.uploading));
    await this.finishInputs();
    return this.currentData;
  }

  /** Resolves when all inputs have passed on what was typed, also comments and tasks. */
  async finishInputs(): Promise<void> {
    const frames = this.renderRoot?.querySelectorAll<FormInput>('zux-form-input-container, .tasks-container') ?? [];
    await Promise.all([...frames, ...this.inputElements.map(({ el }) => el)].map((input) => input.finishInput?.()));
    await this.updateComplete;
  }

  /** Whether somebody would lose something by leaving the form. Who only reads or tries a form does not. */
  async isDirty(): Promise<boolean> {
    if (this.isLivePreview || this.forceReadonly) return false;
    await this.finishInputs();
    return this.answers.isDirty || this.inputElements.some(({ el }) => el.uploading);
  }

  /** The same at once, for the browser's own question before a reload. */
  get hasChanges(): boolean {
    return !this.isLivePreview && !this.forceReadonly && this.answers.isDirty;
  }

  getProgress(): { value: number } {
    return { value: this.answers.state.progress };
  }

  /** The countdown goes on with the remaining time. */
  resume(): void {
    this.timeLimit.resume();
  }

  /**
   * Sets an answer as if its input had reported it. Without a value it only draws the input anew, for example after its
   * settings have changed.
   */
  forceFieldUpdate(field: FormQuestion, ...value: [unknown?]): Promise<void> {
    return this.changes.force(field, value);
  }

  /** Draws everything anew, including answers that the caller has changed directly in the record. */
  async refresh(): Promise<void> {
    this.answers.touchAll();
    await this.changes.settle(undefined, false);
  }

  /** Applies the rules after something has changed that is no answer, such as an optional field that was opened. */
  updateState(): Promise<void> {
    return this.changes.settle(undefined, false);
  }

  // Pages

  goToSlide(page: number, animate = false): Promise<void> {
    return this.pages.open(page, animate);
  }

  async goToFirstSlide(): Promise<void> {
    await this.pages.openPosition(0);
  }

  /** Goes to the next page. In a quiz it first asks for the answer to be marked, unless `force` is set. */
  async onSlideNext(force = false): Promise<void> {
    await this.finishInputs();
    const isConfidence = this.lessonType === 'confidencequiz';
    const isJudged = isConfidence || (this.showAnswers && this.isQuizLesson && !this.isTimedLesson);
    const [field] = this.slides?.[this.pages.shown]?.items ?? [];
    if (force || !isJudged || (field && !isQuestion(field))) return this.pages.step(1);
    const data = field && this.currentData[field.name];
    const asked = isConfidence ? { showAnswers: true, hasFeedback: true } : {};
    this.emit('slideAnswered', { index: this.activeIndex, field, data, ...asked });
  }

  onSlidePrevious(): Promise<void> {
    return this.pages.step(-1);
  }
  async isBeginning(): Promise<boolean | undefined> {
    return this.pages.isAt('start');
  }
  async isEnd(): Promise<boolean | undefined> {
    return this.pages.isAt('end');
  }

  readonly onIonSlideTransitionEnd = (event: Event): void => {
    event.stopPropagation();
    (event.currentTarget as Element).classList.remove('moving');
    void this.pages.onTransitionEnd();
  };

  /** Draws a page before it is shown. */
  async drawPage(number: number): Promise<void> {
    this.pages.opened.add(number);
    const page = this.slides?.[number];
    if (page) await this.need(this.drawing.load(page));
    this.requestUpdate();
    await this.updateComplete;
  }

  // Invalid answers

  /** Scrolls to the first invalid answer. With `showToast`, a message says how many there are. */
  async focusInvalidField(showToast = false): Promise<void> {
    await this.finishInputs();
    await this.wrong.lead(showToast);
  }
  async highlightInvalidFields(): Promise<void> {
    this.wrong.highlight();
  }

  // Single inputs

  get inputElements(): { name: string; el: FormInput }[] {
    const elements =
      this.renderRoot?.querySelectorAll<FormInput>('.field-placeholder:not([hidden]) > zux-form-input-container > *') ?? [];
    return Array.from(elements, (el) => ({ name: el.getAttribute('attr-name')?.slice(2) ?? '', el }));
  }

  getFieldByCode(name: string): FormInput | undefined {
    return this.renderRoot.querySelector<FormInput>(`[attr-name="${CSS.escape(`f-${name}`)}"]`) ?? undefined;
  }

  /** The input of a field. If its page has been opened, the field is drawn now if necessary. */
  async drawField(field: FormQuestion): Promise<FormInput | undefined> {
    const page = this.slides?.findIndex(({ items }) => items.some(({ name }) => name === field.name)) ?? -1;
    if (field.fold) this.openFolds.add(field.fold);
    const isOpen = this.isStacked || this.pages.opened.has(page);
    if (isOpen && !this.getFieldByCode(field.name)) await this.drawing.drawUpTo(page, field.name);
    return this.getFieldByCode(field.name);
  }

  addInput(field: FormQuestion, input: HTMLElement): void {
    this.changes.belongs(input, field);
  }
  addTasks(field: FormQuestion, list: HTMLElement): void {
    this.changes.listsTasksOf(list, field);
  }
  /** Takes the focus from the form. Answers whether one of its elements had it. */
  blurInput(): boolean {
    const focused = this.shadowRoot?.activeElement as HTMLElement | null;
    focused?.blur();
    return Boolean(focused);
  }

  onPhotoUploadingComplete(field: FormQuestion): Promise<void> {
    return callInput(this, field, 'onPhotoUploadComplete');
  }
  onPhotoUploadingProgressUpdate(field: FormQuestion, percentage: number, index?: number): Promise<void> {
    return callInput(this, field, 'onPhotoUploadProgressUpdate', percentage, index);
  }
  onImageRecognitionFailed(field: FormQuestion): Promise<void> {
    return callInput(this, field, 'onImageRecognitionFailed');
  }
  /** The user has decided against the recognition, so earlier results stay. */
  onImageRecognitionCancelled(field: FormQuestion): Promise<void> {
    return callInput(this, field, 'onImageRecognitionCancelled');
  }
  /** The picker of a field begins again with the first page of its options. */
  resetFieldPage(field: FormQuestion): Promise<void> {
    return callInput(this, field, 'resetCurrentPage');
  }
  async loadPlans(): Promise<void> {
    await Promise.all(
      this.answers.questions.filter(({ type }) => type === 'plan').map((field) => callInput(this, field, 'onLoadPlan')),
    );
  }
  setFieldCustomData(field: FormQuestion, data: object | null, options?: object): Promise<void> {
    return giveFetchedData(this, field, data, options);
  }
  setFieldInputValue(name: string, value: unknown, isAlternative = false): Promise<void> {
    return enterValue(this, name, value, isAlternative);
  }
  async getPreviousField(name: string): Promise<PreviousFieldInfo> {
    return findPreviousField(this, name);
  }

  // Scrolling

  scrollToPoint(distance: number, duration?: number, isToBottom?: boolean): Promise<void> {
    return this.scrolling.by(distance, duration, isToBottom);
  }
  async setScrollSpacerHeight(height: number): Promise<void> {
    this.scrolling.setSpacer(height);
  }
  async scrollBottomIntoView(event: CustomEvent<{ bottom: number }>): Promise<void> {
    this.scrolling.bottomIntoView(event);
  }
  async getScrollOrDivElement(): Promise<HTMLElement | null> {
    return this.scrolling.getScrollOrDivElement();
  }
  async updateTextEditorsSizing(): Promise<void> {
    const editors = this.renderRoot.querySelectorAll<HTMLElement & { updateSizing?(): void }>('zux-form-text-editor');
    for (const editor of editors) editor.updateSizing?.();
  }
  readonly onHideTabbar = (event: CustomEvent<boolean>): void => this.scrolling.onHideTabbar(event);

  // Lifecycle

  override connectedCallback(): void {
    super.connectedCallback();
    this.scrolling.connect();
    this.timeLimit.resume();
  }

  override disconnectedCallback(): void {
    super.disconnectedCallback();
    this.scrolling.disconnect();
    this.timeLimit.pause();
    this.drawing.stop();
    this.pages.stop();
  }

  protected override createRenderRoot(): HTMLElement | DocumentFragment {
    const root = super.createRenderRoot();
    this.changes.listen(root);
    return root;
  }

  protected override async componentWillLoad(): Promise<void> {
    this.openData();
    this.pages.start();
    if (this.timer) this.timeLimit.start(this.timer);
    const pages = this.visiblePages.map((page) => this.drawing.load(page));
    await this.need(this.loadChrome(), ...(this.hasSlider ? [loadSlider()] : []), ...pages);
  }

  /**
   * Waits for parts of the code. If one is missing, nobody can fill in the form: the event tells the application, which
   * knows what to do.
   */
  private async need(...parts: Promise<boolean | void>[]): Promise<void> {
    const fail = (error: unknown): boolean => {
      reportError(error);
      return false;
    };
    const arrived = await Promise.all(parts.map((part) => part.catch(fail)));
    if (arrived.includes(false)) this.emit('codeMissing');
  }

  protected override componentDidLoad(): void {
    setTimeout(() => void this.pages.lockSwipes(), LOCK_AFTER);
    this.classList.remove('no-initial-height');
    this.changes.tellState();
    this.emit('formHasLoaded');
    for (const page of this.slides ?? []) loadAhead(() => this.drawing.load(page));
    void this.autoFocusForm();
  }

  /**
   * Focuses the first field on the desktop. On phones the keyboard would cover the form, so there only a field with
   * `autofocus` gets the focus.
   */
  private async autoFocusForm(): Promise<void> {
    if (this.forceReadonly) return;
    const wanted = this.answers.questions.find(({ autofocus }) => autofocus);
    const first = this.focusForm && this.isWeb ? this.inputElements.find(({ el }) => !el.readonly)?.el : undefined;
    if (wanted) return void (await this.getFieldByCode(wanted.name)?.setFocus?.());
    await first?.setFocus?.();
    await this.updateComplete;
    // Scroll back to the top, as users first read what is above the first field.
    const { innerScroll } = this.scrolling;
    if (first && innerScroll) innerScroll.scrollTop = 0;
  }

  protected override willUpdate(changed: PropertyValues): void {
    super.willUpdate(changed);
    if (changed.size || this.uiChanges !== countUiChanges()) this.look = {};
    this.uiChanges = countUiChanges();
    if (this.hasUpdated) this.takeChanges(changed);
    // The form may have got other answers or pages while its code was loading.
    else if (this.given.some((value, at) => value !== this.opened[at])) this.openData();
    this.pages.stayOnPage();
    this.drawing.takeUp(this.isStacked ? this.slidesState.keys() : this.pages.opened);
  }

  /** Applies new properties. The shown page, the focus and running uploads stay as they are. */
  private takeChanges(changed: PropertyValues): void {
    if (changed.has('data')) {
      this.openData();
      void this.updateComplete.then(() => this.changes.tellState());
    } else if (changed.size) this.answers.judge();
    if (changed.has('slides')) this.loadInputs();
    if (changed.has('timer') && this.timer) this.timeLimit.start(this.timer);
    void this.loadChrome();
  }

  protected override updated(): void {
    void this.pages.holdPosition();
  }

  private async loadChrome(): Promise<void> {
    const needsChrome = !this.chrome && this.isGoneThrough;
    const needsExtras = !this.extras && !this.isInline && !this.isInlineRow && !this.isInlineRowNarrow && hasExtras(this);
    if (!needsChrome && !needsExtras) return;
    const [chrome, extras] = await Promise.all([
      needsChrome ? import('../chrome/form-chrome') : undefined,
      needsExtras ? import('../chrome/form-extras') : undefined,
    ]);
    this.chrome ??= chrome?.formChrome;
    this.extras ??= extras?.formExtras;
    await extras?.formExtras.load(this);
    this.look = {};
    this.requestUpdate();
  }

  private get given(): unknown[] {
    return [this.data, this.slides, this.forceReadonly];
  }

  private openData(): void {
    this.opened = this.given;
    this.answers.open(this.data ?? {});
    void this.answers.compute().then((hasChanged) => void (hasChanged && this.refresh()));
    this.answers.judge();
  }

  /** The pages that are on the screen. */
  private get visiblePages(): FormPage[] {
    return (this.slides ?? []).filter((page) => this.isPageShown(page));
  }

  private loadInputs(): void {
    void this.need(...this.visiblePages.map((page) => this.drawing.load(page))).then(() => this.requestUpdate());
  }

  /** Called after the form has moved to another page. */
  onPageStands(): void {
    if (this.failedSubmission.length) void this.wrong.lead(false);
  }

  protected override hostClasses() {
    const shownCount = this.slidesState.filter(({ hidden }) => !hidden).length;
    return {
      'mission-form': this.isMission,
      'lesson-form': this.isLesson,
      'lesson-detail': this.isLessonDetail,
      'lesson-question-result': this.isLessonQuestionResult,
      'lesson-live-preview': this.isLessonPreview,
      'workflow-form': this.hasWorkflow,
      'kanban-form': this.isKanban,
      'waitlist-form': this.isWaitlist,
      'form-creator-block': this.isFormCreatorBlock,
      pdf: this.isPdf,
      wizard: this.showWizard,
      'wizard-single': shownCount <= 1,
      'vertical-tabs': this.showVerticalTabs,
      'no-animation': animationsDisabled(),
      absolute: !this.hasNaturalHeight && !this.showVerticalTabs && !this.notAbsolute,
      natural: this.hasNaturalHeight,
      record: !this.suffix,
      readonly: this.forceReadonly,
      'force-mobile': this.forceMobile,
    };
  }

  protected override render() {
    return renderForm(this);
  }
}
