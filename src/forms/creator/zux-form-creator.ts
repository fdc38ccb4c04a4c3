/**
 * The form creator: the palette, the pages with their questions, conditions, scores and workflow steps, and a preview. It
 * changes the draft itself. For dialogs of the application and for the backend it sends events to its page.
 */
import { type PropertyValues, html, nothing } from 'lit';
import { customElement, property, state } from 'lit/decorators.js';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-icon';
import { iconButton, iconButtonStyles } from '@design-system/foundation/fields/icon-button';
import type { ButtonConfig } from '@helpers/actions';
import { closestElement } from '@helpers/dom';
import { translateKey } from '@helpers/texts';
import { openActionSheet } from '@design-system/foundation/overlays/presenters';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { type Raising, ZuxElement } from '@design-system/foundation/zux-element';
import '@design-system/widgets/overlays/zux-empty-state';
import type { CustomFormField } from '@models/custom-form-field.model';
import { cleanFieldsForTemplate, slotOf } from '@models/form-definition/fields';
import type {
  FormCondition,
  FormField,
  FormSlide,
  Scoring,
  WorkflowStep,
  WorkflowStepType,
} from '@models/form-definition/definition';
import { fieldStorageForm } from '@models/form-definition/normal-form';
import type { FieldCatalogEntry } from '@models/shared/field-catalogue';
import { categoryBadgeStyles } from '@design-system/widgets/category-badge';
import { type BlockHost, renderBlocks } from './creator-blocks';
import { confirmed, tell } from './creator-dialogs';
import type { CreatorDraft } from './creator-draft';
import { CreatorLogic, renderInstruction } from './creator-logic';
import { CreatorMenuOption, defaultCreatorOptions } from './creator-options';
import { renderPageScores, renderScorings } from './creator-scores';
import { DraftFollower } from './draft-follower';
import { FieldSelection } from './field-selection';
import { creatorStyles } from './zux-form-creator.styles';
import type { ZuxFormCreatorConditionBlockComponent } from './zux-form-creator-condition-block';
import './zux-form-creator-field-selector';
import type { PaletteBlock, PaletteDrop, ZuxFormCreatorFieldSelectorComponent } from './zux-form-creator-field-selector';
import './zux-form-creator-header';
import './zux-form-creator-live-preview';
import './zux-form-creator-page-card-list';
import './zux-workflow';
import { scoreEditorStyles } from './score-editor';
import { SortableLists } from './sortable-lists';

/**
 * Inside the class the bare names are menu options, whereas this.logic is the controller for
 * conditions. The two are easy to confuse.
 */
const { blocks, logic, scoring, translate, workflow } = CreatorMenuOption;
/**
 * The order here is the order of the buttons in the menu. The label of a button is the translation
 * of its option in capitals, so a new option also needs such a text.
 */
const MENU: readonly [option: CreatorMenuOption, icon: string][] = [
  [blocks, 'categories'],
  [logic, 'logic'],
  [scoring, 'scoring'],
  [translate, 'translate'],
  [workflow, 'journey'],
];
/**
 * Both the number of blocks a page starts with and the step by which it grows: 30, 60, 90 and so
 * on.
 */
const BLOCKS_AT_ONCE = 30;
/**
 * Has to equal the tag in renderPanel, because offerFields finds the palette by it.
 */
const PALETTE = 'zux-form-creator-field-selector';
/** In such a window the panel and the preview open over the page, because they don't fit beside it. */
const NARROW = '(max-width: 56rem)';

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
  /**
   * At equal specificity the later sheet wins, so creatorStyles comes last to be able to override
   * the shared ones.
   */
  static override styles = [baseStyles, iconButtonStyles, categoryBadgeStyles, scoreEditorStyles, creatorStyles];

  /**
   * Must be set before the first update, since render reads its form and updated its pageIndex
   * without a check. It is changed in place, so the same object stays here while its contents
   * differ.
   */
  @property({ attribute: false }) draft!: CreatorDraft;
  /**
   * A lesson shows no list of pages, no switch for conditions, and passes null instead of custom
   * fields to the palette.
   */
  @property({ type: Boolean }) isLesson = false;
  /**
   * Turning this on moves the menu to the translations, hides saving and sharing, and drops the
   * exception that shows the blocks button even when it is not among the options.
   */
  @property({ type: Boolean }) isTranslator = false;
  @property({ attribute: false }) categories: readonly string[] = [];
  /** The types of questions in the palette. */
  @property({ attribute: false }) formFields: readonly FieldCatalogEntry[] = [];
  @property({ attribute: false }) customFormFields: readonly CustomFormField[] = [];
  /**
   * Decides more than the menu: without the logic option hasLogic is false, and without the
   * translate option questions get no entry for translating.
   */
  @property({ attribute: false }) options: readonly CreatorMenuOption[] = defaultCreatorOptions;
  /** The entries of the help menu. */
  @property({ attribute: false }) helpCenterOptions: readonly (ButtonConfig & { isVisible?(): boolean })[] = [];
  @property() logo?: string;
  @property() prefixTitle?: string;
  /**
   * Falls back to the title in the draft only when null or undefined, so an empty string is shown
   * as it is.
   */
  @property() formTitle?: string;
  /**
   * Setting this from outside only switches the view. What choose does besides, such as cancelling
   * a pick, closing the question and sending leftMenuChange, does not happen then.
   */
  @property() selectedLeftMenuOption: CreatorMenuOption = blocks;
  /** There are changes, and nothing keeps the form from being saved. */
  @property({ type: Boolean }) canSave = false;
  @property({ type: Boolean }) showWarning = false;
  /** The slots of the questions with incomplete settings. */
  @property({ attribute: false }) invalidFields: ReadonlySet<string> = new Set();

  /**
   * The slot of the one question whose settings are open, or undefined when all are closed. It
   * holds the result of slotOf and not the name, so compare it only with other slots.
   */
  @state() openSlot?: string;
  /**
   * Set when a question is added from the palette and cleared by the first input that gets the
   * focus afterwards. It affects no drawing, hence no state.
   */
  private newSlot?: string;
  /**
   * Has to stay above the two fields below, whose initial values read it.
   */
  private readonly narrowWindow = matchMedia(NARROW);
  /**
   * Open at first in a wide window and closed in a narrow one, where it would cover the page.
   * Later changes of the width leave the value as it is.
   */
  @state() private isPanelOpen = !this.narrowWindow.matches;
  @state() private isLivePreviewHidden = this.narrowWindow.matches;
  /**
   * An upper limit that grows when the end of the list comes into view or when reveal needs a
   * question further down. Selecting a page sets it back.
   */
  @state() private numberOfBlocksToRender = BLOCKS_AT_ONCE;
  /**
   * The page last reported with pageHeaderClicked. Because it starts at 0, a draft that opens on
   * its first page sends no event.
   */
  private shownPage = 0;
  /**
   * Draws long pages in portions. With 75 questions the marker at the end is seen at 30 and at 60;
   * at 90 it is no longer drawn and the growth stops.
   */
  private readonly end = new IntersectionObserver((entries) => {
    if (entries.some(({ isIntersecting }) => isIntersecting)) this.numberOfBlocksToRender += BLOCKS_AT_ONCE;
  });

  /**
   * While its isPicking names a field or a page, clicks on those go to its place method instead of
   * opening or selecting them.
   */
  readonly logic = new CreatorLogic(this);
  readonly selecting = new FieldSelection(this);
  protected readonly following = new DraftFollower(this);
  /**
   * Reorders the blocks of the page. The selectors have to match the classes in the style sheet
   * and in the drawn blocks.
   */
  private readonly sorting = new SortableLists(this, '.blocks.sortable', {
    draggable: '.sortable-container',
    handle: '.grip',
    group: 'fields',
    restFirst: true,
    // Folds the open question, so that compact rows are moved and not a long form with settings.
    onStart: () => this.close(),
    // The indexes count blocks, not fields, and go to moveBlock as they are. A drop into a list
    // that is not one of this page is ignored.
    onDrop: ({ to, indexFrom, indexTo }) => this.sorting.has(to) && this.draft.moveBlock(indexFrom, indexTo),
  });

  /**
   * The key listener runs in the capture phase on the window, which puts it ahead of handlers
   * further down, such as that of a surrounding dialog.
   */
  override connectedCallback(): void {
    super.connectedCallback();
    addEventListener('keydown', this.onKey, true);
    this.narrowWindow.addEventListener('change', this.onWidth);
  }

  /**
   * Removal needs the same function and the same capture flag as the registration. Without it the
   * window and the media query would keep a removed element alive and reacting.
   */
  override disconnectedCallback(): void {
    super.disconnectedCallback();
    removeEventListener('keydown', this.onKey, true);
    this.narrowWindow.removeEventListener('change', this.onWidth);
    this.end.disconnect();
  }

  /**
   * Runs before drawing, so what is set here is part of the same update and causes no second one.
   */
  protected override willUpdate(changed: PropertyValues): void {
    super.willUpdate(changed);
    if (changed.has('isTranslator') && this.isTranslator) this.selectedLeftMenuOption = translate;
    // In a narrow window the panel covers the fields from which the author picks one.
    if (this.logic.isPicking) this.uncoverPage();
  }

  /**
   * The match of a media query is not reactive, so a change of the width has to ask for a new
   * drawing. Host classes and the button for adding a field follow from it.
   */
  private readonly onWidth = (): void => this.requestUpdate();

  /**
   * Does nothing in a wide window, where the panel stands beside the page.
   */
  private uncoverPage(): void {
    if (this.narrowWindow.matches) this.isPanelOpen = false;
  }

  /**
   * Follows each drawing with two tasks: reporting a changed page and watching the new end of the
   * list.
   */
  protected override updated(changed: PropertyValues): void {
    super.updated(changed);
    const { pageIndex } = this.draft;
    // Compares with the draft instead of reacting to clicks, so it also notices when the draft
    // changes its page by itself. The new index is stored before the event goes out, which keeps a
    // listener that causes another update from getting it twice.
    if (pageIndex !== this.shownPage) this.emit('pageHeaderClicked', (this.shownPage = pageIndex));
    // Observing anew makes the observer report the current state again. If the marker is still in
    // view after a portion was added, the next portion follows; a continued observation would stay
    // silent, as nothing changed for it.
    this.end.disconnect();
    const end = this.renderRoot.querySelector('.more-blocks');
    if (end) this.end.observe(end);
  }

  /**
   * Supplies the classes that the style sheet selects on the host. The wide options never count as
   * folded, since they draw no panel, and scoring counts as alone because it has no preview.
   */
  protected override hostClasses() {
    const { selectedLeftMenuOption: option, isPanelOpen, isLivePreviewHidden } = this;
    const { matches: narrow } = this.narrowWindow;
    return { narrow, folded: !isPanelOpen && !this.isWide, alone: isLivePreviewHidden || option === scoring };
  }

  /** The workflow and the translations need the whole width. */
  private get isWide(): boolean {
    return [workflow, translate].includes(this.selectedLeftMenuOption);
  }

  /** Resolves when all inputs have passed on what was typed. */
  async finishInputs(): Promise<void> {
    // For a focus inside a nested component this is the component itself, not its input. Such a
    // component doesn't match here; the condition blocks are therefore asked separately below.
    const { activeElement } = this.renderRoot as ShadowRoot;
    // A plain input only sends its change when it loses the focus.
    if (activeElement?.matches('input')) activeElement.dispatchEvent(new Event('change'));
    const conditions = this.renderRoot.querySelectorAll<ZuxFormCreatorConditionBlockComponent>(
      'zux-form-creator-condition-block',
    );
    // Waits for all blocks together, and rejects if one of them does.
    await Promise.all(Array.from(conditions, (block) => block.finishInputs()));
  }

  // What the blocks call

  get hasLogic(): boolean {
    return !this.isLesson && this.options.includes(logic);
  }

  /**
   * Undefined means that no selection is going on. An empty set still counts as one, so clicks on
   * headers keep toggling after the last field was deselected.
   */
  get selection(): ReadonlySet<string> | undefined {
    return this.selecting.chosen;
  }

  /**
   * The order sets the priority: an ongoing selection takes the click first, then the search for a
   * field to attach a condition to. Only otherwise does the click open the question, or close it
   * if it is open already.
   */
  onHeaderClicked(field: FormField): void {
    const { name } = field;
    if (this.selection) return this.selecting.toggle(slotOf(field));
    if (this.logic.isPicking === 'field') return this.logic.place({ slideIndex: this.draft.pageIndex, name });
    if (this.openSlot === slotOf(field)) return this.close();
    this.open(name);
  }

  /**
   * Looks only at the page that is shown and does nothing if the name isn't there. Opening a
   * question closes the previous one, since there is a single openSlot.
   */
  private open(name: string): void {
    const { draft } = this;
    const items = draft.page?.items ?? [];
    const itemIndex = items.findIndex((field) => field.name === name);
    if (itemIndex === -1) return;
    this.openSlot = slotOf(items[itemIndex]);
    // Conditions and questions share the attention of the author: the open condition is forgotten
    // and the blocks that draw conditions are collapsed as well.
    this.logic.openConditionId = undefined;
    for (const block of this.renderRoot.querySelectorAll<ZuxFormCreatorConditionBlockComponent>(
      'zux-form-creator-condition-block',
    ))
      block.forceCollapse();
    this.emit('formCreatorBlockExpanded', { pageIndex: draft.pageIndex, itemIndex });
    // The name is escaped because a quote or backslash in it would break the selector. Scrolling
    // goes on in the background, and nobody waits for it.
    void this.reveal(`[data-name="${CSS.escape(name)}"]`, itemIndex);
  }

  private close(): void {
    this.openSlot = undefined;
  }

  /** Scrolls to an element once it has been drawn. `itemIndex` is the place of its question. */
  async reveal(selector: string, itemIndex: number): Promise<void> {
    // Makes sure that the question is drawn at all. For index 44 a limit of 30 rises to 45, while
    // a limit of 60 stays.
    this.numberOfBlocksToRender = Math.max(this.numberOfBlocksToRender, itemIndex + 1);
    // Before this the element may not exist yet, or the previous question may still take up its
    // space.
    await this.updateComplete;
    // In a narrow window the field moves to the top, which leaves room for its settings below.
    const block = this.narrowWindow.matches ? 'start' : 'nearest';
    this.renderRoot.querySelector(selector)?.scrollIntoView({ block, behavior: 'smooth' });
  }

  /** Opens a question, or without a name only its page. */
  revealField(slideIndex: number, name: string): void {
    // The page comes first: open searches only the current page, and selectPage closes whatever
    // question is open.
    this.selectPage(slideIndex);
    if (name) this.open(name);
  }

  offerFields(): void {
    // The explicit true keeps the panel open if the blocks are shown already; the default would
    // fold it.
    this.choose(blocks, true);
    // The palette may only come into being with this update, so the search field can't get the
    // focus earlier.
    void this.updateComplete.then(() =>
      this.renderRoot.querySelector<ZuxFormCreatorFieldSelectorComponent>(PALETTE)?.focusSearch(),
    );
  }

  /**
   * Deletes what can be deleted and leaves the rest. Of three names with one locked, the question
   * and the deletion concern two; if all are locked, only a message appears.
   */
  async onDelete(chosen: string[]): Promise<void> {
    const { draft } = this;
    const names = chosen.filter((name) => !draft.fieldOf(name)?.locked);
    if (!names.length) return tell('FIELDLOCKED', 3000);
    // The number decides first, so several fields get the same question whether or not the form is
    // active.
    const question =
      names.length > 1 ? 'DELETECONFIRMFIELDS' : draft.form.active ? 'DELETEFIELDACTIVECAMPAIGN' : 'DELETECONFIRMFIELD';
    // After a refusal the selection stays, so the author can adjust it.
    if (!(await confirmed(question, { number: names.length }))) return;
    draft.delete(names);
    this.selecting.end();
  }

  onSaveAsTemplate(names: string[]): void {
    const { draft } = this;
    // Names without a field in the draft vanish here, because flatMap unfolds the empty array to
    // nothing.
    const fields = names.flatMap((name) => draft.fieldOf(name) ?? []).map(fieldStorageForm);
    if (fields.length) this.emit('createCustomFormFields', cleanFieldsForTemplate(fields));
  }

  /**
   * Returns undefined when translating isn't among the options, and the caller then has no entry
   * to show. The name alone is enough to call it.
   */
  renderTranslation({ name }: Pick<FormField, 'name'>): ButtonConfig | undefined {
    const handler = (): unknown => this.emit('translateFieldClicked', name);
    return this.options.includes(translate) ? { text: translateKey('TRANSLATEFIELD'), icon: 'translate', handler } : undefined;
  }

  private readonly onKey = (event: KeyboardEvent): void => {
    // Escape is handled only while the author is asked to choose something. At other times the
    // event passes through untouched.
    if (event.key !== 'Escape' || !(this.logic.isPlacing || this.selecting.isMakingTemplate)) return;
    // A list that is open above the form creator closes first.
    const modal = event.composedPath().find((place) => (place as Partial<Element>).localName === 'zux-ion-modal');
    // The first match in the path is the innermost dialog. If it is the one around the form
    // creator, or there is none, the key is meant for this element.
    if (modal && modal !== closestElement(this, 'zux-ion-modal')) return;
    // Otherwise the key would also close the dialog that contains the form creator.
    event.preventDefault();
    this.cancel();
  };

  /** Stops asking the author to choose something. */
  private cancel(): void {
    this.logic.cancel();
    this.selecting.end();
  }

  // Pages

  selectPage(index: number): void {
    // While a condition waits for its page, the click names the target and the shown page stays
    // the same.
    if (this.logic.isPicking === 'page') return this.logic.place({ slideIndex: index });
    this.draft.pageIndex = index;
    // A long page visited before must not make the next one draw as many blocks at once.
    this.numberOfBlocksToRender = BLOCKS_AT_ONCE;
    this.close();
    // The page index belongs to the draft and is no reactive property here. The two values set
    // above may be unchanged, and then nothing else in this method would cause a drawing.
    this.requestUpdate();
  }

  insertPage(page: Partial<FormSlide>, index: number): void {
    this.draft.insertPage(page, index);
    this.close();
  }

  /**
   * One locked question protects its whole page, and the author is told so before any
   * confirmation. The index must be that of an existing page.
   */
  private async deletePage(index: number): Promise<void> {
    const { draft } = this;
    if (draft.slides[index].items.some(({ locked }) => locked)) return tell('FIELDLOCKED', 3000);
    if (await confirmed(draft.form.active ? 'DELETEPAGEACTIVECAMPAIGN' : 'DELETECONFIRMPAGE')) draft.deletePage(index);
  }

  // The palette

  /** Adds a question or template. `blockIndex` is its place among the blocks of the page. */
  private addFromPalette(entry: PaletteDrop['field'], blockIndex?: number): void {
    const { draft } = this;
    const blocksOnPage = draft.blocks();
    // Turns a place among blocks into one among fields, as a block can hold several. With blocks
    // of 2, 1 and 1 fields, a drop at 1 lands before the third field, so the index becomes 2.
    // Behind the last block there is no such field and the index stays undefined, as with the plus
    // button.
    const before = blockIndex === undefined ? undefined : blocksOnPage[blockIndex]?.[0];
    const index = before && draft.page?.items.indexOf(before);
    // A place that the author chose for a condition takes precedence over the position of the
    // drop.
    const place = this.logic.takePlace();
    this.uncoverPage();
    // Only templates have fields of their own, which is how they are told apart from types of
    // questions. They are added without opening anything.
    if ('fields' in entry) return draft.addTemplate(entry, place?.index ?? index, place?.condition);
    if (place) {
      draft.addField(entry as FieldCatalogEntry, place.index, place.condition);
      return;
    }
    const field = draft.addField(entry as FieldCatalogEntry, index);
    // Adding may yield no field, and then there is nothing to open.
    if (!field) return;
    // Remembered before opening, so that it is in place when the title gets the focus.
    this.newSlot = slotOf(field);
    this.open(field.name);
  }

  /** The title of a new question is the name of its type. It is selected, so that typing replaces it. */
  private readonly onFocus = (event: FocusEvent): void => {
    // The first entry is the real input even inside nested components, where the target of the
    // event would be the component.
    const [input] = event.composedPath();
    if (!this.newSlot || !(input instanceof HTMLInputElement)) return;
    // If another question has been opened meanwhile, its text is left alone. The memory is cleared
    // either way, so a later focus doesn't select what the author typed.
    if (this.newSlot === this.openSlot) input.select();
    this.newSlot = undefined;
  };

  /**
   * By default a click on the current option folds or unfolds the panel, and a click on another
   * one opens it. The default is worked out on the call, before the option changes below.
   */
  private choose(option: CreatorMenuOption, isOpen = this.selectedLeftMenuOption !== option || !this.isPanelOpen): void {
    this.cancel();
    this.close();
    this.isPanelOpen = isOpen;
    this.selectedLeftMenuOption = option;
    // Conditions become visible on the page too when their panel is chosen.
    if (option === logic) this.logic.isShown = true;
    // Each choice sets the preview back: hidden for the wide options and in a narrow window,
    // otherwise shown, even if the author had hidden it.
    this.isLivePreviewHidden = this.isWide || this.narrowWindow.matches;
    this.emit('leftMenuChange', option);
  }

  // Drawing

  protected override render() {
    const { selectedLeftMenuOption: option, draft } = this;
    // Panel, canvas and preview take their grid cells by document order, so moving one changes the
    // layout. The wide options leave out the panel and place their canvas by explicit columns.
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
      <nav class="options" aria-label=${translateKey('MENU')}>${this.renderMenu()} ${this.renderHelp()}</nav>
      ${
        this.isWide
          ? nothing
          : html`
              <aside class="panel ${this.logic.isPicking ? 'dimmed' : ''}">${this.renderPanel()}</aside>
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
                class=${this.logic.isPlacing ? 'dimmed' : ''}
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

  /**
   * The blocks button is shown to everyone but translators even if the options don't list it.
   */
  private renderMenu() {
    return MENU.filter(([option]) => this.options.includes(option) || (option === blocks && !this.isTranslator)).map(
      ([option, icon]) =>
        iconButton({
          icon,
          label: translateKey(option.toUpperCase()),
          pressed: option === this.selectedLeftMenuOption,
          size: 'medium',
          action: () => this.choose(option),
        }),
    );
  }

  private renderHelp() {
    // An entry without isVisible is shown; only an explicit false hides it.
    const entries = this.helpCenterOptions.filter(({ isVisible }) => isVisible?.() !== false);
    if (!entries.length) return nothing;
    return iconButton({
      icon: 'help',
      label: translateKey('HELPCENTER'),
      size: 'medium',
      cssClass: 'help',
      // The button has to be read during the event, as currentTarget is null once the dispatch is
      // over.
      action: ({ currentTarget }) => void openActionSheet(entries, '', {}, currentTarget as Element, null, 'above'),
    });
  }

  /**
   * Called only for options that aren't wide, so after logic and scoring the palette remains for
   * the blocks.
   */
  private renderPanel(): unknown {
    if (this.selectedLeftMenuOption === logic) return this.logic.renderPanel();
    if (this.selectedLeftMenuOption === scoring) return renderScorings(this);
    const plus = ({ detail }: CustomEvent<{ field: PaletteBlock }>) => this.addFromPalette(detail.field);
    // The list in which the block landed is checked, because only a drop onto this page may add
    // something. The plus button has no such place and passes no index.
    const drop = ({ detail: { field, to, indexTo } }: CustomEvent<PaletteDrop>) =>
      this.sorting.has(to) && this.addFromPalette(field, indexTo);
    return html`
      <zux-form-creator-field-selector
        .masterTitle=${translateKey('FIELDS')}
        .categories=${this.categories}
        .initialSimpleFormBlocks=${this.formFields}
        .initialCustomFormFields=${this.isLesson ? null : this.customFormFields}
        .disabled=${!this.draft.page}
        @plusClicked=${plus}
        @blockDropped=${drop}
        @newCustomFormFieldClicked=${() => this.selecting.begin(true)}
      ></zux-form-creator-field-selector>
    `;
  }

  /**
   * The marker that the observer watches. With a limit of 30 it is drawn from 31 entries on;
   * without it the list doesn't grow any further.
   */
  private renderMore({ length }: readonly unknown[]) {
    return length > this.numberOfBlocksToRender
      ? html`
          <i class="more-blocks"></i>
        `
      : nothing;
  }

  private renderCanvas() {
    // The controller gets another name here so that it doesn't hide the menu option of the same
    // name.
    const { draft, logic: rules, selecting } = this;
    const isScoring = this.selectedLeftMenuOption === scoring;
    // Collecting fields for a template has its own text, which goes before that of the conditions.
    const instruction = selecting.isMakingTemplate ? 'PICKFIELDSFORTEMPLATE' : rules.instruction;
    // The pages are copied for the list at each drawing: Lit compares bound values by identity and
    // would not pass on an array that was changed in place.
    return html`
      <main class="canvas ${rules.isPicking === 'field' ? 'picking' : ''}">
        ${renderInstruction(instruction, () => this.cancel())}
        <zux-form-creator-page-card-list
          ?hidden=${this.isLesson}
          class=${rules.isPicking === 'page' ? 'awaited' : ''}
          .missionSlides=${[...draft.slides]}
          .selectedPageIndex=${draft.pageIndex}
          .scoredFields=${isScoring ? draft.slides.map(scoredIn) : null}
          .invalidFields=${this.invalidFields}
          @pageClicked=${({ detail }: CustomEvent<number>) => this.selectPage(detail)}
          @pageDuplicateClicked=${({ detail }: CustomEvent<number>) => draft.duplicatePage(detail)}
          @pageDeleteClicked=${({ detail }: CustomEvent<number>) => this.deletePage(detail)}
          @pageOrderChanged=${({ detail }: CustomEvent<{ from: number; to: number }>) => draft.movePage(detail.from, detail.to)}
          @conditionClicked=${({ detail }: CustomEvent<{ conditionId: string; slideIndex: number }>) => rules.editOfPage(detail)}
          @removePageCondition=${({ detail }: CustomEvent<{ slideIndex: number; conditionId: string }>) =>
            rules.detach(detail.conditionId, detail)}
        ></zux-form-creator-page-card-list>
        ${
          !draft.page
            ? this.renderNoPage()
            : isScoring
              ? [renderPageScores(this, draft.page, this.numberOfBlocksToRender), this.renderMore(draft.page.items)]
              : this.renderPage(draft.page)
        }
      </main>
    `;
  }

  /**
   * Page numbers start at 0, so the button asks for the very first page.
   */
  private renderNoPage() {
    return html`
      <div class="empty">
        <zux-empty-state type="form"></zux-empty-state>
        <p>${translateKey('FORMWITHOUTPAGES')}</p>
        <zux-button color="app-color" @click=${() => this.emit('newPageClicked', 0)}>${translateKey('NEWPAGE')}</zux-button>
      </div>
    `;
  }

  /**
   * The container of the blocks is drawn even for a page without questions, since it is what a
   * block can be dropped into. In a narrow window a button below opens the palette, which is
   * covered or folded away otherwise.
   */
  private renderPage({ items }: FormSlide) {
    const { selecting, selection } = this;
    return html`
      <div class="heading">
        <h2>${translateKey('CONTENT')}</h2>
        ${this.hasLogic ? this.logic.renderSwitch(!!selection) : nothing} ${selecting.renderButtons()}
      </div>
      <div class="blocks sortable" @focusin=${this.onFocus}>${renderBlocks(this, this.numberOfBlocksToRender)}</div>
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
      ${this.renderMore(items)}
      ${
        this.narrowWindow.matches
          ? html`
              <zux-button class="add-field" fill="outline" @click=${() => this.choose(blocks, true)}>
                <zux-icon slot="start" name="plus" size="small"></zux-icon>
                ${translateKey('ADDFIELD')}
              </zux-button>
            `
          : nothing
      }
      ${selecting.renderBar()}
    `;
  }
}

/**
 * Counts the questions with scoring on a page: 2 for five questions of which two have it. It may
 * stand below the class because it is read only when the canvas is drawn, after the module has
 * run.
 */
const scoredIn = ({ items }: FormSlide): number => items.filter(({ hasScoring }) => hasScoring).length;

/**
 * Ties the tag name to the class and to the details of its events, so that code which looks up or
 * creates the element gets both typed.
 */
declare global {
  interface HTMLElementTagNameMap {
    'zux-form-creator': Raising<
      ZuxFormCreatorComponent,
      {
        /**
         * Derived from the function that builds the detail, so the two can't drift apart.
         */
        createCustomFormFields: ReturnType<typeof cleanFieldsForTemplate>;
        /**
         * Either the name of a question or the index of a page says what the condition is for.
         */
        createNewRestrictionClicked: { type: string; pageIndex?: number; name?: string };
        customFieldBlockDeleted: string;
        customFieldBlockEdited: string;
        /**
         * The index is present only when the condition belongs to a page.
         */
        editRestriction: { condition: FormCondition; slideIndex?: number };
        editSelectedFieldsClicked: string[];
        formCreatorBlockExpanded: { pageIndex: number; itemIndex: number };
        leftMenuChange: CreatorMenuOption;
        newPageClicked: number;
        pageSettingsClicked: number;
        scoringEdit: { scoring: Scoring; index: number };
        scoringQuickSetupClicked: { title?: string; pages: FormSlide[]; scoringIndex: number };
        translateFieldClicked: string;
        workflowBranchAdded: WorkflowStep;
        workflowStepAdded: { type: WorkflowStepType; index: number };
        workflowStepEdited: { step: WorkflowStep };
        workflowStepParallelStepAdded: { step: WorkflowStep; branchIndex: number; substepIndex: number };
        workflowStepRemoved: WorkflowStep;
      }
    >;
  }
}
