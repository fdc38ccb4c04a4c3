/**
 * The form creator: palette, pages and blocks, logic, scores and steps of one draft, with a preview beside it. It changes
 * the draft by itself; what needs a dialog of the application, or the backend, it asks of its page by events.
 */
import { type PropertyValues, html, nothing } from 'lit';
import { customElement, property, state } from 'lit/decorators.js';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-icon';
import { iconButton, iconButtonStyles } from '@design-system/foundation/fields/icon-button';
import type { ButtonConfig } from '@design-system/foundation/helpers/actions';
import { makeSortable } from '@design-system/foundation/helpers/sortable';
import { translateStoredText } from '@design-system/foundation/helpers/text';
import { translateKey } from '@design-system/foundation/helpers/texts';
import { openActionSheet, presentToast, showConfirm } from '@design-system/foundation/overlays/presenters';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { ZuxElement } from '@design-system/foundation/zux-element';
import '@design-system/widgets/overlays/zux-empty-state';
import type { CustomFormField } from '@models/custom-form-field.model';
import { conditionsOf } from '@models/form-definition/conditions';
import { cleanFieldsForTemplate } from '@models/form-definition/fields';
import type { FormCondition, FormField, FormSlide, Scoring } from '@models/form-definition/definition';
import { fieldStorageForm } from '@models/form-definition/normal-form';
import { splitScorings } from '@models/form-definition/scorings';
import type { FieldCatalogEntry } from '@models/shared/field-catalogue';
import { categoryBadge, categoryBadgeStyles } from './category-badge';
import { type BlockHost, renderBlocks } from './creator-blocks';
import type { CreatorDraft, FieldTarget } from './creator-draft';
import { copyMenu, moveMenu } from './creator-menus';
import { CreatorMenuOption, defaultCreatorOptions } from './creator-options';
import { creatorStyles } from './zux-form-creator.styles';
import type { ZuxFormCreatorConditionBlockComponent } from './zux-form-creator-condition-block';
import './zux-form-creator-field-selector';
import type { PaletteBlock, PaletteDrop, ZuxFormCreatorFieldSelectorComponent } from './zux-form-creator-field-selector';
import './zux-form-creator-header';
import './zux-form-creator-live-preview';
import './zux-form-creator-page-card-list';
import './zux-form-creator-restriction-selector';
import type { Addition } from './zux-form-creator-restriction-selector';
import './zux-form-creator-score-card-list';
import './zux-workflow';
import { renderClearScores, renderScores, scoreEditorStyles } from './score-editor';

const { blocks, logic, scoring, translate, workflow } = CreatorMenuOption;
const MENU: readonly [option: CreatorMenuOption, icon: string][] = [
  [blocks, 'categories'],
  [logic, 'logic'],
  [scoring, 'scoring'],
  [translate, 'translate'],
  [workflow, 'journey'],
];
const BLOCKS_AT_ONCE = 20;
const PALETTE = 'zux-form-creator-field-selector';

/** What waits for a target: a click on a field, on a page, or a new field from the palette. */
export type Placing =
  | { what: 'condition' | 'restriction'; type: string; condition?: FormCondition; onPage?: boolean }
  | { what: 'new-field'; condition: FormCondition; index: number };

const INSTRUCTIONS = {
  condition: 'PICKFIELDFORCONDITION',
  restriction: 'PICKFIELDFORRESTRICTION',
  'new-field': 'ADDFIELDFORCONDITION',
  page: 'PICKPAGEFORCONDITION',
};

/**
 * @fires saveClicked
 * @fires closeClicked
 * @fires showQrCode
 * @fires headerWarningClicked
 * @fires newPageClicked with the number that the page gets
 * @fires pageSettingsClicked with the number of the page
 * @fires pageHeaderClicked with the number of the page that is worked on from now on
 * @fires formCreatorBlockExpanded `{pageIndex, itemIndex}`
 * @fires createNewRestrictionClicked `{type, name}` or `{type, pageIndex}`
 * @fires editRestriction `{condition}`, and `slideIndex` for that of a page
 * @fires createCustomFormFields `{cleanedFields, removedConditionIds}`
 * @fires editSelectedFieldsClicked with the names of the fields
 * @fires newScoringClicked
 * @fires scoringEdit `{scoring, index}`
 * @fires scoringQuickSetupClicked `{title, pages, scoringIndex}`
 * @fires leftMenuChange with the option
 * @fires translateFieldClicked with the name of the field
 * and what `zux-workflow` fires
 * @slot livePreview
 * @slot translation
 */
@customElement('zux-form-creator')
export class ZuxFormCreatorComponent extends ZuxElement implements BlockHost {
  static override styles = [baseStyles, iconButtonStyles, categoryBadgeStyles, scoreEditorStyles, creatorStyles];

  @property({ attribute: false }) draft!: CreatorDraft;
  @property({ type: Boolean }) isLesson = false;
  @property({ type: Boolean }) isTranslator = false;
  @property({ attribute: false }) categories: readonly string[] = [];
  /** What the palette offers. */
  @property({ attribute: false }) formFields: readonly FieldCatalogEntry[] = [];
  @property({ attribute: false }) customFormFields: readonly CustomFormField[] = [];
  @property({ attribute: false }) options: readonly CreatorMenuOption[] = defaultCreatorOptions;
  /** Ways to somebody who helps. */
  @property({ attribute: false }) helpCenterOptions: readonly (ButtonConfig & { isVisible?(): boolean })[] = [];
  @property() logo?: string;
  @property() prefixTitle?: string;
  @property() formTitle?: string;
  @property() selectedLeftMenuOption: CreatorMenuOption = blocks;
  /** There is something to save, and nothing against it. */
  @property({ type: Boolean }) canSave = false;
  @property({ type: Boolean }) showWarning = false;
  /** The names of those whose settings are not complete. */
  @property({ attribute: false }) invalidFields: ReadonlySet<string> = new Set();

  @state() openName?: string;
  @state() selection?: ReadonlySet<string>;
  @state() openConditionId?: string;
  @state() private placing?: Placing;
  /** The selected fields become a template. */
  @state() private isMakingTemplate = false;
  @state() private isPanelOpen = true;
  @state() private isLivePreviewHidden = false;
  @state() private isLogicShown = true;
  @state() private numberOfBlocksToRender = BLOCKS_AT_ONCE;
  private shownPage = 0;
  private unfollowDraft?: () => void;
  private sorter?: { list: Element; destroy(): void };
  private readonly end = new IntersectionObserver((entries) => {
    if (entries.some(({ isIntersecting }) => isIntersecting)) this.numberOfBlocksToRender += BLOCKS_AT_ONCE;
  });

  override connectedCallback(): void {
    super.connectedCallback();
    addEventListener('keydown', this.onKey, true);
    if (this.hasUpdated) this.requestUpdate();
  }

  override disconnectedCallback(): void {
    super.disconnectedCallback();
    removeEventListener('keydown', this.onKey, true);
    this.unfollowDraft?.();
    this.end.disconnect();
    this.sorter?.destroy();
    this.sorter = undefined;
  }

  protected override willUpdate(changed: PropertyValues): void {
    super.willUpdate(changed);
    if (changed.has('isTranslator') && this.isTranslator) this.selectedLeftMenuOption = translate;
    if (!changed.has('draft')) return;
    this.unfollowDraft?.();
    this.unfollowDraft = this.draft.follow(() => this.requestUpdate());
  }

  protected override updated(changed: PropertyValues): void {
    super.updated(changed);
    const list = this.renderRoot.querySelector<HTMLElement>('.blocks');
    if (this.sorter?.list !== list) {
      this.sorter?.destroy();
      this.sorter = list
        ? {
            list,
            ...makeSortable(list, {
              ...{ draggable: '.sortable-container', handle: '.grip', group: 'fields' },
              onStart: () => this.close(),
              onDrop: ({ to, indexFrom, indexTo }) => to === list && this.draft.moveBlock(indexFrom, indexTo),
            }),
          }
        : undefined;
    }
    const { pageIndex } = this.draft;
    if (pageIndex !== this.shownPage) this.emit('pageHeaderClicked', (this.shownPage = pageIndex));
    this.end.disconnect();
    const end = this.renderRoot.querySelector('.more-blocks');
    if (end) this.end.observe(end);
  }

  protected override hostClasses() {
    const { selectedLeftMenuOption: option, isPanelOpen, isLivePreviewHidden } = this;
    return { folded: !isPanelOpen && !this.isWide, alone: isLivePreviewHidden || option === scoring };
  }

  /** What is edited needs the whole width. */
  private get isWide(): boolean {
    return [workflow, translate].includes(this.selectedLeftMenuOption);
  }

  /** Resolves when no input holds back what was typed. */
  async finishInputs(): Promise<void> {
    const { activeElement } = this.renderRoot as ShadowRoot;
    // A plain one tells it when it is left.
    if (activeElement?.matches('input')) activeElement.dispatchEvent(new Event('change'));
    const conditions = this.renderRoot.querySelectorAll<ZuxFormCreatorConditionBlockComponent>(
      'zux-form-creator-condition-block',
    );
    await Promise.all(Array.from(conditions, (block) => block.finishInputs()));
  }

  // What the blocks ask

  get hasLogic(): boolean {
    return !this.isLesson && this.options.includes(logic);
  }

  get showsConditions(): boolean {
    return this.isLogicShown && !this.selection;
  }

  get isPicking(): boolean {
    return !!this.placing && this.placing.what !== 'new-field' && !this.placing.onPage;
  }

  onHeaderClicked(name: string): void {
    if (this.selection) return this.toggleSelected(name);
    if (this.isPicking) return this.place({ slideIndex: this.draft.pageIndex, name });
    if (this.openName === name) return this.close();
    this.open(name);
  }

  private open(name: string): void {
    const { draft } = this;
    const itemIndex = draft.page?.items.findIndex((field) => field.name === name) ?? -1;
    if (itemIndex === -1) return;
    this.openName = name;
    this.openConditionId = undefined;
    this.numberOfBlocksToRender = Math.max(this.numberOfBlocksToRender, itemIndex + 1);
    for (const block of this.renderRoot.querySelectorAll<ZuxFormCreatorConditionBlockComponent>(
      'zux-form-creator-condition-block',
    ))
      block.forceCollapse();
    this.emit('formCreatorBlockExpanded', { pageIndex: draft.pageIndex, itemIndex });
    void this.reveal(`[data-name="${CSS.escape(name)}"]`);
  }

  private close(): void {
    this.openName = undefined;
  }

  /** As soon as it is drawn. */
  private async reveal(selector: string): Promise<void> {
    await this.updateComplete;
    this.renderRoot.querySelector(selector)?.scrollIntoView({ block: 'nearest', behavior: 'smooth' });
  }

  onCreateCondition(name: string): void {
    const condition = this.draft.beginCondition(name);
    if (!condition) return tell('CANNOTAPPLYCONDITIONSTOINFORMATION', 2000);
    this.isLogicShown = true;
    this.revealCondition(condition._id);
  }

  onAttach(condition: FormCondition, target: FieldTarget): void {
    if (this.draft.isCircle(condition, target)) tell('DEPENDONEACHOTHER', 6000);
    this.draft.attach(condition, target);
  }

  revealCondition(conditionId?: string): void {
    const holder = this.draft.slides.findIndex(({ items }) =>
      items.some(({ parentConditions }) => parentConditions?.some(({ condition }) => condition._id === conditionId)),
    );
    if (holder === -1) return;
    if (holder !== this.draft.pageIndex) this.selectPage(holder);
    this.openConditionId = conditionId;
    this.isLogicShown = true;
    void this.reveal(`[data-condition="${conditionId}"]`);
  }

  /** Without a name only the page. */
  revealField(slideIndex: number, name: string): void {
    this.selectPage(slideIndex);
    if (name) this.open(name);
  }

  onCreateRestriction(name: string): void {
    const ask = (type: string) => () => this.emit('createNewRestrictionClicked', { type, name });
    const existing = this.draft.restrictions.map((condition) => ({
      ...{ text: condition.title, icon: 'restriction' },
      handler: () => this.draft.attach(condition, { slideIndex: this.draft.pageIndex, name }),
    }));
    const entries: ButtonConfig[] = [
      { text: translateKey('TAGSCONDITION'), icon: 'tag', handler: ask('tags') },
      { text: translateKey('GROUPSCONDITION'), icon: 'group', handler: ask('groups') },
      ...existing,
    ];
    const block = this.renderRoot.querySelector(`[data-name="${CSS.escape(name)}"] .grip`);
    void openActionSheet(entries, '', {}, block, null, 'below');
  }

  onEditRestriction(conditionId: string, slideIndex?: number): void {
    const condition = this.draft.restrictions.find(({ _id }) => _id === conditionId);
    if (condition) this.emit('editRestriction', { condition, slideIndex });
  }

  async onRemoveCondition(conditionId: string, target: FieldTarget): Promise<void> {
    if (await confirmed('REMOVECONDITIONCONFIRM')) this.draft.detach(conditionId, target);
  }

  async onDeleteCondition(conditionId: string): Promise<void> {
    if (await confirmed('DELETECONFIRMCONDITION')) this.draft.deleteCondition(conditionId);
  }

  onNewConditionalField(condition: FormCondition, index: number): void {
    this.choose(blocks, true);
    this.placing = { what: 'new-field', condition, index };
    void this.updateComplete.then(() =>
      this.renderRoot.querySelector<ZuxFormCreatorFieldSelectorComponent>(PALETTE)?.focusSearch(),
    );
  }

  async onDelete(names: string[]): Promise<void> {
    const { draft } = this;
    const question =
      names.length > 1 ? 'DELETECONFIRMFIELDS' : draft.form.active ? 'DELETEFIELDACTIVECAMPAIGN' : 'DELETECONFIRMFIELD';
    if (!(await confirmed(question, { number: names.length }))) return;
    if (this.openName && names.includes(this.openName)) this.close();
    draft.delete(names);
    this.toggleSelectionMode(true);
  }

  onSaveAsTemplate(names: string[]): void {
    const { draft } = this;
    const fields = names.flatMap((name) => draft.fieldOf(name) ?? []).map(fieldStorageForm);
    if (fields.length) this.emit('createCustomFormFields', cleanFieldsForTemplate(fields));
  }

  renderTranslation({ name }: Pick<FormField, 'name'>): ButtonConfig | undefined {
    const handler = (): unknown => this.emit('translateFieldClicked', name);
    return this.options.includes(translate) ? { text: translateKey('TRANSLATEFIELD'), icon: 'translate', handler } : undefined;
  }

  // Placing conditions and restrictions

  /** On a field or a page, which the author then picks. */
  addNewCondition(type: string, condition?: FormCondition, onPage = false): void {
    this.placing = { what: type === 'field' ? 'condition' : 'restriction', type, condition, onPage };
  }

  private place(target: FieldTarget): void {
    const { placing } = this;
    this.placing = undefined;
    if (!placing || placing.what === 'new-field') return;
    const { type, condition, onPage } = placing;
    if (condition) this.onAttach(condition, target);
    else if (type === 'field') this.onCreateCondition(target.name ?? '');
    else this.emit('createNewRestrictionClicked', onPage ? { type, pageIndex: target.slideIndex } : { type, name: target.name });
  }

  private readonly onKey = (event: KeyboardEvent): void => {
    if (event.key !== 'Escape' || !(this.placing ?? this.isMakingTemplate)) return;
    // The dialog in which the creator stands leaves the key alone.
    event.preventDefault();
    this.placing = undefined;
    if (this.isMakingTemplate) this.toggleSelectionMode(true);
  };

  // Selecting several fields

  toggleSelectionMode(isOff = false): void {
    this.selection = this.selection || isOff ? undefined : new Set();
    this.isMakingTemplate = false;
    this.close();
  }

  private toggleSelected(name: string): void {
    const selection = new Set(this.selection);
    if (!selection.delete(name)) selection.add(name);
    this.selection = selection;
  }

  /** In the order of the form. */
  private get selectedNames(): string[] {
    return this.draft.slides.flatMap(({ items }) => items.map(({ name }) => name)).filter((name) => this.selection?.has(name));
  }

  // Pages

  selectPage(index: number): void {
    if (this.placing && this.placing.what !== 'new-field' && this.placing.onPage) return this.place({ slideIndex: index });
    this.draft.pageIndex = index;
    this.numberOfBlocksToRender = BLOCKS_AT_ONCE;
    this.close();
    this.requestUpdate();
  }

  insertPage(page: Partial<FormSlide>, index: number): void {
    this.draft.insertPage(page, index);
    this.close();
  }

  private async deletePage(index: number): Promise<void> {
    const { draft } = this;
    if (await confirmed(draft.form.active ? 'DELETEPAGEACTIVECAMPAIGN' : 'DELETECONFIRMPAGE')) draft.deletePage(index);
  }

  // The palette

  /** `blockIndex` counts the blocks of the page. */
  private addFromPalette(entry: PaletteDrop['field'], blockIndex?: number): void {
    const { draft, placing } = this;
    const blocksOnPage = draft.blocks();
    const before = blockIndex === undefined ? undefined : blocksOnPage[blockIndex]?.[0];
    const index = before && draft.page?.items.indexOf(before);
    if ('fields' in entry) return draft.addTemplate(entry, index);
    if (placing?.what === 'new-field') {
      this.placing = undefined;
      draft.addField(entry as FieldCatalogEntry, placing.index, placing.condition);
      return;
    }
    const field = draft.addField(entry as FieldCatalogEntry, index);
    if (field) this.open(field.name);
  }

  private choose(option: CreatorMenuOption, isOpen = this.selectedLeftMenuOption !== option || !this.isPanelOpen): void {
    this.placing = undefined;
    this.toggleSelectionMode(true);
    this.isPanelOpen = isOpen;
    this.selectedLeftMenuOption = option;
    if (option === logic) this.isLogicShown = true;
    this.isLivePreviewHidden = this.isWide;
    this.emit('leftMenuChange', option);
  }

  // Drawing

  protected override render() {
    const { selectedLeftMenuOption: option, draft } = this;
    return html`
      <zux-form-creator-header
        .logo=${this.logo}
        .formTitle=${this.formTitle ?? draft.form.title}
        .prefixTitle=${this.prefixTitle}
        .isLesson=${this.isLesson}
        .hideSave=${this.isTranslator}
        .showWarning=${this.showWarning}
        .canSave=${this.canSave}
        .isSharable=${!this.isTranslator}
        @warningClicked=${() => this.emit('headerWarningClicked')}
      ></zux-form-creator-header>
      <nav class="options">${this.renderMenu()} ${this.renderHelp()}</nav>
      ${
        this.isWide
          ? nothing
          : html`
              <aside class="panel ${this.placing && this.placing.what !== 'new-field' ? 'dimmed' : ''}">
                ${this.renderPanel()}
              </aside>
            `
      }
      ${
        option === workflow
          ? html`
              <zux-workflow class="canvas wide" .draft=${draft}></zux-workflow>
            `
          : option === translate
            ? html`
                <main class="canvas wide"><slot name="translation"></slot></main>
              `
            : this.renderCanvas()
      }
      ${
        [scoring, translate].includes(option) || (option === workflow && !draft.form.hasWorkflow)
          ? nothing
          : html`
              <zux-form-creator-live-preview
                mode="panel"
                class=${this.placing ? 'dimmed' : ''}
                .hidden=${this.isLivePreviewHidden}
                .missionDescriptionTitle=${this.formTitle ?? draft.form.title}
                @visibilityToggled=${() => (this.isLivePreviewHidden = !this.isLivePreviewHidden)}
              >
                <slot name="livePreview" slot="livePreview"></slot>
              </zux-form-creator-live-preview>
            `
      }
    `;
  }

  private renderMenu() {
    return MENU.filter(([option]) => this.options.includes(option) || (option === blocks && !this.isTranslator)).map(
      ([option, icon]) =>
        iconButton({
          ...{ icon, label: translateKey(option.toUpperCase()), pressed: option === this.selectedLeftMenuOption, size: 'medium' },
          action: () => this.choose(option),
        }),
    );
  }

  private renderHelp() {
    const entries = this.helpCenterOptions.filter(({ isVisible }) => isVisible?.() !== false);
    if (!entries.length) return nothing;
    return iconButton({
      ...{ icon: 'help', label: translateKey('HELPCENTER'), size: 'medium', cssClass: 'help' },
      action: ({ currentTarget }) => void openActionSheet(entries, '', {}, currentTarget as Element, null, 'above'),
    });
  }

  private renderPanel(): unknown {
    if (this.selectedLeftMenuOption === logic) return this.renderLogic();
    if (this.selectedLeftMenuOption === scoring) return this.renderScorings();
    const plus = ({ detail }: CustomEvent<{ field: PaletteBlock }>) => this.addFromPalette(detail.field);
    const drop = ({ detail: { field, to, indexTo } }: CustomEvent<PaletteDrop>) =>
      to === this.sorter?.list && this.addFromPalette(field, indexTo);
    return html`
      <zux-form-creator-field-selector
        .masterTitle=${translateKey('FIELDS')}
        .categories=${this.categories}
        .initialSimpleFormBlocks=${this.formFields}
        .initialCustomFormFields=${this.isLesson ? null : this.customFormFields}
        .disabled=${!this.draft.page}
        @plusClicked=${plus}
        @blockDropped=${drop}
        @newCustomFormFieldClicked=${() => {
          this.selection = new Set();
          this.isMakingTemplate = true;
        }}
      ></zux-form-creator-field-selector>
    `;
  }

  private renderLogic() {
    const add = ({ detail: { type, condition, onPage } }: CustomEvent<Addition & { onPage: boolean }>) =>
      this.addNewCondition(type, condition, onPage);
    const drop = ({ detail }: CustomEvent<Addition & { at: { x: number; y: number } }>): void => {
      const name = this.fieldAt(detail.at);
      this.addNewCondition(detail.type, detail.condition);
      if (name) this.place({ slideIndex: this.draft.pageIndex, name });
    };
    return html`
      <zux-form-creator-restriction-selector
        .restrictionConditions=${this.draft.restrictions}
        @additionClicked=${add}
        @additionDropped=${drop}
        @deleteCondition=${({ detail }: CustomEvent<{ conditionId: string }>) => this.onDeleteCondition(detail.conditionId)}
      ></zux-form-creator-restriction-selector>
    `;
  }

  private fieldAt({ x, y }: { x: number; y: number }): string | undefined {
    const block = (this.renderRoot as ShadowRoot).elementFromPoint(x, y)?.closest<HTMLElement>('[data-name]');
    return block?.dataset['name'];
  }

  private renderScorings() {
    const { draft } = this;
    const button = (text: string, color: string, action: () => unknown) => html`
      <zux-button size="small" color=${color} @click=${action}>${translateKey(text)}</zux-button>
    `;
    const { selectedScoringIndex: scoringIndex } = splitScorings(draft.scoring);
    const setUp = (): unknown =>
      this.emit('scoringQuickSetupClicked', { title: draft.scoring[scoringIndex].title, pages: draft.slides, scoringIndex });
    return html`
      <div class="heading">
        <h2>${translateKey('SCORING')}</h2>
        ${scoringIndex === -1 ? nothing : button('QUICKSETUP', 'light', setUp)}
        ${button('NEWSCORING', 'app-color', () => this.emit('newScoringClicked'))}
      </div>
      <zux-form-creator-score-card-list
        .scoring=${[...draft.scoring]}
        .totalFields=${draft.slides.flatMap(({ items }) => items).length}
        @scoringSelected=${({ detail }: CustomEvent<Scoring>) => this.selectScoring(detail)}
        @scoringChanged=${({ detail }: CustomEvent<Scoring[]>) => draft.setScoring(detail)}
        @deleteScoringClicked=${({ detail }: CustomEvent<number>) => this.deleteScoring(detail)}
      ></zux-form-creator-score-card-list>
    `;
  }

  /** Which one is shown is no change of the form. */
  private selectScoring(selected: Scoring): void {
    for (const each of this.draft.scoring) each.isSelected = each === selected;
    this.requestUpdate();
  }

  private async deleteScoring(index: number): Promise<void> {
    const { draft } = this;
    if (await confirmed('DELETECONFIRMSCORING')) draft.setScoring(draft.scoring.toSpliced(index, 1));
  }

  /** The fields of the page with the points that each answer gives. */
  private renderScores({ items }: FormSlide) {
    const { selectedScoring } = splitScorings(this.draft.scoring);
    if (!selectedScoring) return nothing;
    const change = (changed: Scoring): void =>
      this.draft.setScoring(this.draft.scoring.map((each) => (each === selectedScoring ? changed : each)));
    return html`
      <div class="heading"><h2>${translateStoredText(selectedScoring.title ?? '')}</h2></div>
      <div class="blocks">
        ${items.slice(0, this.numberOfBlocksToRender).map(
          (field, index) => html`
            <article class="block">
              <header>
                <span class="grip">
                  ${categoryBadge(field.icon, field.category, index + 1)}
                  <span class="title">${translateStoredText(field.title ?? '')}</span>
                </span>
                ${renderClearScores(selectedScoring, field, change)}
              </header>
              ${renderScores(selectedScoring, field, change)}
            </article>
          `,
        )}
      </div>
      ${this.renderMore(items)}
    `;
  }

  private renderMore({ length }: readonly unknown[]) {
    return length > this.numberOfBlocksToRender
      ? html`
          <i class="more-blocks"></i>
        `
      : nothing;
  }

  private renderCanvas() {
    const { draft, placing } = this;
    const onPage = placing && placing.what !== 'new-field' && placing.onPage;
    return html`
      <main class="canvas ${this.isPicking ? 'picking' : ''}">
        ${this.renderInstruction()}
        <zux-form-creator-page-card-list
          class=${onPage ? 'awaited' : ''}
          .missionSlides=${[...draft.slides]}
          .selectedPageIndex=${draft.pageIndex}
          .scoredFields=${this.selectedLeftMenuOption === scoring ? draft.slides.map(scoredIn) : null}
          @pageClicked=${({ detail }: CustomEvent<number>) => this.selectPage(detail)}
          @pageDuplicateClicked=${({ detail }: CustomEvent<number>) => draft.duplicatePage(detail)}
          @pageDeleteClicked=${({ detail }: CustomEvent<number>) => this.deletePage(detail)}
          @pageOrderChanged=${({ detail }: CustomEvent<{ from: number; to: number }>) => draft.movePage(detail.from, detail.to)}
          @conditionClicked=${({ detail }: CustomEvent<{ conditionId: string; slideIndex: number }>) => this.onPageCondition(detail)}
          @removePageCondition=${({ detail }: CustomEvent<{ slideIndex: number; conditionId: string }>) =>
            this.onRemoveCondition(detail.conditionId, detail)}
        ></zux-form-creator-page-card-list>
        ${
          !draft.page
            ? this.renderNoPage()
            : this.selectedLeftMenuOption === scoring
              ? this.renderScores(draft.page)
              : this.renderPage(draft.page)
        }
      </main>
    `;
  }

  private onPageCondition({ conditionId, slideIndex }: { conditionId: string; slideIndex: number }): void {
    if (this.draft.restrictions.some(({ _id }) => _id === conditionId)) this.onEditRestriction(conditionId, slideIndex);
    else this.revealCondition(conditionId);
  }

  private renderInstruction() {
    const { placing, isMakingTemplate } = this;
    const key = isMakingTemplate
      ? 'PICKFIELDSFORTEMPLATE'
      : placing && INSTRUCTIONS[placing.what !== 'new-field' && placing.onPage ? 'page' : placing.what];
    if (!key) return nothing;
    const end = (): void => {
      this.placing = undefined;
      this.toggleSelectionMode(true);
    };
    return html`
      <p class="instruction" role="status">
        <span>${translateKey(key)}</span>
        ${iconButton({ icon: 'close', label: translateKey('CANCEL'), action: end })}
      </p>
    `;
  }

  private renderNoPage() {
    return html`
      <div class="empty">
        <zux-empty-state type="form"></zux-empty-state>
        <p>${translateKey('FORMWITHOUTPAGES')}</p>
        <zux-button color="app-color" @click=${() => this.emit('newPageClicked', 0)}>${translateKey('NEWPAGE')}</zux-button>
      </div>
    `;
  }

  private renderPage({ items }: FormSlide) {
    const { selection, isLogicShown } = this;
    const button = (text: string, action: () => unknown, color = 'app-color') => html`
      <zux-button size="small" fill="transparent" color=${color} @click=${action}>${translateKey(text)}</zux-button>
    `;
    const hasConditions = items.some((field) => conditionsOf(field).length || field.parentConditions?.length);
    return html`
      <div class="heading">
        <h2>${translateKey('CONTENT')}</h2>
        ${
          selection || !this.hasLogic || !hasConditions
            ? nothing
            : button(isLogicShown ? 'HIDELOGICTOOLTIP' : 'SHOWLOGICTOOLTIP', () => (this.isLogicShown = !isLogicShown))
        }
        ${selection ? button('SELECTALL', () => (this.selection = new Set(items.map(({ name }) => name)))) : nothing}
        ${
          items.length
            ? selection
              ? button('CANCEL', () => this.toggleSelectionMode(true), 'stable')
              : button('SELECTACTION', () => this.toggleSelectionMode())
            : nothing
        }
      </div>
      <div class="blocks">${renderBlocks(this, this.numberOfBlocksToRender)}</div>
      ${
        items.length
          ? nothing
          : html`
              <div class="empty">
                <zux-empty-state type="form"></zux-empty-state>
                <p>${translateKey('DROPFIELDHERE')}</p>
              </div>
            `
      }
      ${this.renderMore(items)} ${selection?.size ? this.renderSelectionBar() : nothing}
    `;
  }

  private renderSelectionBar() {
    const { draft, selectedNames: names } = this;
    const menu =
      (entries: (choose: (target: FieldTarget) => void) => ButtonConfig[], work: (target: FieldTarget) => void) =>
      ({ currentTarget }: Event): void => {
        const choose = (target: FieldTarget): void => {
          this.toggleSelectionMode(true);
          work(target);
        };
        void openActionSheet(entries(choose), '', {}, currentTarget as Element, null, 'above');
      };
    const move = menu(
      (choose) => moveMenu(draft.slides, names, choose),
      (target) => draft.move(names, target),
    );
    const copy = menu(
      (choose) => copyMenu(draft.slides, choose),
      (target) => draft.duplicate(names, target),
    );
    const tool = (icon: string, text: string, action: (event: Event) => unknown) =>
      iconButton({ icon, label: translateKey(text), size: 'medium', action });
    const template = html`
      <zux-button color="app-color" @click=${() => this.onSaveAsTemplate(names)}>${translateKey('SAVEASTEMPLATE')}</zux-button>
    `;
    return html`
      <div class="selection-bar" role="toolbar">
        ${
          this.isMakingTemplate
            ? template
            : [
                tool('dashboards', 'SAVEASTEMPLATE', () => this.onSaveAsTemplate(names)),
                tool('settings', 'SETTINGS', () => this.emit('editSelectedFieldsClicked', names)),
                tool('move', 'ZUVEXAMOVE', move),
                tool('duplicate', 'DUPLICATE', copy),
                tool('delete', 'DELETE', () => this.onDelete(names)),
              ]
        }
        ${tool('close', 'CANCEL', () => this.toggleSelectionMode(true))}
      </div>
    `;
  }
}

const scoredIn = ({ items }: FormSlide): number => items.filter(({ hasScoring }) => hasScoring).length;

const tell = (key: string, duration: number): void =>
  void presentToast({ message: translateKey(key), duration, position: 'top', closable: true, cssClass: 'form-creator' });

const confirmed = async (message: string, values?: Record<string, unknown>): Promise<boolean> =>
  (await showConfirm(
    translateKey('CONFIRM'),
    [translateKey('ZUVEXANO'), translateKey('ZUVEXAOK')],
    translateKey(message, values),
  )) === true;
