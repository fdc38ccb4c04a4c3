/**
 * The search for the whole client: a text field, a tab with the best results of all kinds, and a list for each kind of
 * record. The element itself finds nothing: it sends `search`, and the page answers by calling `updateData`.
 */
import { html, nothing } from 'lit';
import { customElement, property, query, state } from 'lit/decorators.js';
import type { CardIconDefinition } from '@design-system/cards/card-actions';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-loader';
import '@design-system/foundation/fields/zux-form-input';
import type { ZuxFormInput } from '@design-system/foundation/fields/zux-form-input';
import { isAndroidDevice, isWebHost } from '@helpers/device';
import { disableKeyboardResize, enableKeyboardResize, followKeyboard } from '@helpers/keyboard';
import { translateKey } from '@helpers/texts';
import { closeButton } from '@design-system/foundation/overlays/dialog-heading';
import { presentModal } from '@design-system/foundation/overlays/presenters';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { type Given, type Raising, ZuxElement } from '@design-system/foundation/zux-element';
import '@design-system/widgets/lists/zux-ion-refresher';
import '@design-system/widgets/slides/zux-ion-slide';
import '@design-system/widgets/slides/zux-ion-slides';
import type { ZuxIonSlides } from '@design-system/widgets/slides/zux-ion-slides';
import '@design-system/widgets/tabs/zux-tabs';
import '@design-system/widgets/zux-ion-content';
import type { ZuxTabs } from '@design-system/widgets/tabs/zux-tabs';
import type { FilterInput } from '@forms/rules/filter-form';
import '@forms/small/zux-entity-search-recent';
import type { SortsAndFilters } from '@models/sorts-and-filters';
import '../query/zux-entity-search-dialog';
import type { GridFailure, GridFetchDataDetail, GridItem, WaitingScroll } from '../state/grid-types';
import '../toolbar/zux-entity-search-tags';
import type { ListTag } from '../toolbar/zux-entity-search-tags';
import '../zux-grid';
import { entitySearchStyles } from './zux-entity-search.styles';

export interface EntitySearchTab {
  /** "general" stands for the tab with the best results of several collections. */
  id: string;
  /**
   * Shown as it is. Without it, the collection name in capitals is translated instead.
   */
  title?: string;
  /**
   * Decides how the tab behaves: with a collection it lists records even without a text and offers
   * tags and filters; without one it waits for a text.
   */
  collectionName?: string;
  tags?: ListTag[];
  hideAdvancedFilters?: boolean;
  /** The fields by which the results can be sorted and filtered. */
  fields?: FilterInput[];
  /**
   * Texts offered below the list while the tab has no rows and nothing is loading. Choosing one
   * has the same effect as typing it.
   */
  recents?: string[];
  emptyState?: string;
  displayType?: string;
  isCollapsible?: boolean;
  icons?: CardIconDefinition[];
  extraClass?: string;
}

/**
 * What the page needs for a search. It should hand the same values back with its answer, as `tab`,
 * `search`, `appendData` and `pageSize` decide what becomes of the results.
 */
export interface EntitySearchRequest {
  search?: string | null;
  /**
   * The very object from `config`. `updateData` looks it up by identity, so an answer with a copy
   * of it is dropped.
   */
  tab: EntitySearchTab;
  tags?: string[];
  sortsAndFilters?: SortsAndFilters;
  currentPage: number;
  pageSize: number;
  /**
   * When true, the results are put behind the rows already there; otherwise they replace them.
   */
  appendData: boolean;
  /**
   * The scroller or refresher that waits for this request. The element completes it itself only
   * when it sends no request; otherwise it is passed on to the page.
   */
  infiniteScroll?: WaitingScroll | null;
}

/**
 * Lists of records under a name: the collection in an answer for all kinds, the id of the tab in
 * `rows`.
 */
type Groups = Record<string, GridItem[]>;

const PAUSE = 1200;
const PAGE = 20;
const BEST = 10;
const MOVE = 200;
const ORDER = ['files', 'locations', 'user', 'missions', 'feeds', 'plans', 'questions'];
/**
 * A name that is not in the order gets 7, the place after the last one: "files" is 0, "questions"
 * 6, "custom" 7. Several such names keep the order of the answer, as sorting is stable.
 */
const placeOf = (name: string): number => (ORDER.includes(name) ? ORDER.indexOf(name) : ORDER.length);

/**
 * @fires search
 * @fires cancel
 * @fires selected
 * @fires clearRecents
 * @fires tabChanged
 */
@customElement('zux-entity-search')
export class ZuxEntitySearchComponent extends ZuxElement {
  static override styles = [baseStyles, entitySearchStyles];

  @property({ attribute: false }) config: EntitySearchTab[] = [];
  @property({ type: Number }) initialSlide = 0;

  @state() private currentTab = 0;
  /**
   * The text last searched for. The field may already hold a newer one until its pause is over.
   */
  @state() private currentSearch = '';
  @state() private isLoading = false;
  /**
   * The results by collection. While this is null, the general tab shows a plain list, which also
   * carries its empty state and failures.
   */
  @state() private generalData: Groups | null = null;
  /** The results, by the id of their tab. */
  @state() private rows: Groups = {};
  @state() private failures: Record<string, GridFailure | null> = {};
  /**
   * Chosen tags and filters are kept for each tab, and stay when the text changes.
   */
  @state() private tags: Record<string, string[]> = {};
  @state() private narrowed: Record<string, SortsAndFilters> = {};
  /** The tabs that were opened so far, as a list is created only then. */
  @state() private seen: ReadonlySet<number> = new Set();
  /** The tabs whose lists have loaded all results. */
  private readonly complete = new Set<string>();
  /** Further rows are being loaded, or the list was pulled down: both show their own progress. */
  private isFurther = false;
  /** An answer was ignored, as the text in the field had changed meanwhile. */
  private isUnanswered = false;

  @query('zux-ion-slides') private slides?: ZuxIonSlides;
  @query('zux-tabs') private bar?: ZuxTabs;
  @query('zux-form-input') private input?: ZuxFormInput;
  private leaveKeyboard?: () => void;

  // Called by the page

  async updateData(
    results: GridItem[] | Groups,
    { tab, appendData, pageSize = PAGE, search }: Partial<EntitySearchRequest>,
  ): Promise<void> {
    // This comes before any change: a late answer must neither replace rows nor hide the progress
    // of the search.
    if (this.isLate(search)) return;
    // Set again below if the answer has groups. Both happen before the next rendering, so the
    // groups do not flicker.
    this.generalData = null;
    this.isLoading = false;
    if (!tab || !this.config.includes(tab)) return;
    this.failures = { ...this.failures, [tab.id]: null };
    if (!Array.isArray(results)) {
      // The answer has a list for each collection, and most of these may be empty.
      if (tab.id === 'general' && Object.values(results).some((rows) => rows?.length)) this.generalData = results;
      else this.rows = { ...this.rows, [tab.id]: [] };
      return;
    }
    // Fewer results than a page mean that the end is reached: 15 of 20 stop the endless scrolling,
    // while a full 20 leave it on, even if nothing follows. The set is not reactive; the new
    // `rows` below cause the rendering.
    if (results.length < pageSize) this.complete.add(tab.id);
    else this.complete.delete(tab.id);
    this.rows = { ...this.rows, [tab.id]: appendData ? [...(this.rows[tab.id] ?? []), ...results] : results };
  }

  /** The page calls this when a search has failed. */
  async failData(
    { tab, appendData, search }: Pick<EntitySearchRequest, 'tab'> & Partial<EntitySearchRequest>,
    failure: GridFailure = 'failed',
  ): Promise<void> {
    if (this.isLate(search)) return;
    this.isLoading = false;
    // Results for another text must not be taken for those of this search.
    this.generalData = null;
    // If only a further page failed, the rows loaded before stay in the list.
    if (!appendData) this.rows = { ...this.rows, [tab.id]: [] };
    this.failures = { ...this.failures, [tab.id]: failure };
  }

  /**
   * Replaces the record with the same id where it stands, or puts a new one first. `slide` is the
   * index of the tab in `config`.
   */
  async upsertData(entity: GridItem, slide: number): Promise<void> {
    this.change(slide, (rows) =>
      rows.some(({ _id }) => _id === entity._id)
        ? rows.map((row) => (row._id === entity._id ? { ...entity } : row))
        : [entity, ...rows],
    );
  }

  async removeData({ _id: id }: GridItem, slide: number): Promise<void> {
    this.change(slide, (rows) => rows.filter(({ _id }) => _id !== id));
  }

  override connectedCallback(): void {
    super.connectedCallback();
    // Holds as long as the element is in the document; `disconnectedCallback` must undo it, or the
    // setting would outlast the search.
    disableKeyboardResize();
    if (isWebHost(this) || isAndroidDevice()) return;
    // The padding keeps the end of the content above the keyboard. The returned function ends this
    // and is called on removal; on the web and on Android there is none.
    this.leaveKeyboard = followKeyboard((height) => (this.style.paddingBottom = `${height}px`));
  }

  override disconnectedCallback(): void {
    super.disconnectedCallback();
    this.leaveKeyboard?.();
    enableKeyboardResize();
  }

  protected override componentWillLoad(): void {
    this.currentTab = this.initialSlide;
    // Only the first tab counts as opened, so only its slide gets a list, and the other tabs send
    // no request yet.
    this.seen = new Set([this.initialSlide]);
  }

  protected override render() {
    const isWeb = isWebHost(this);
    const tabs = this.config.map((tab) => ({ title: this.titleOf(tab), value: tab.id }));
    return html`
      <header>
        <div class="line">
          <zux-form-input
            icon-prefix="search"
            placeholder="SEARCH"
            autocapitalize="none"
            enterkeyhint="search"
            focusOnRendered
            hideOptional
            .debounce=${PAUSE}
            .value=${this.currentSearch}
            @inputChanged=${this.onText}
            @validityChanged=${stop}
          ></zux-form-input>
          ${
            isWeb
              ? html`
                  ${closeButton(this.onCancel)}
                `
              : html`
                  <zux-button class="cancel" fill="transparent" color="app-color" @click=${this.onCancel}>
                    ${translateKey('CANCEL')}
                  </zux-button>
                `
          }
        </div>
        <zux-tabs .tabs=${tabs} .initialIndex=${this.initialSlide} @tabSelected=${this.onTab}></zux-tabs>
      </header>
      <zux-ion-slides .initialSlide=${this.initialSlide} @ionSlideDidChange=${this.onSlide}>
        ${this.config.map(
          (tab, index) => html`
            <zux-ion-slide ?inert=${index !== this.currentTab}>
              <zux-ion-content class="page-body" scrollEvents @ionScroll=${this.onScroll}>
                ${this.seen.has(index) ? this.renderSlide(tab) : nothing}
              </zux-ion-content>
              ${
                this.isLoading && !this.isFurther && index === this.currentTab
                  ? html`
                      <zux-loader class="absolute backdrop" size="large" text="LOADING"></zux-loader>
                    `
                  : nothing
              }
            </zux-ion-slide>
          `,
        )}
      </zux-ion-slides>
    `;
  }

  /**
   * The content of an opened tab. Groups are shown only in the tab with the id "general" and only
   * after an answer that has some; in all other cases there is one list.
   */
  private renderSlide(tab: EntitySearchTab) {
    const { id, collectionName, tags = [], hideAdvancedFilters } = tab;
    return html`
      <zux-ion-refresher slot="fixed" @ionRefresh=${this.onPull}></zux-ion-refresher>
      ${
        collectionName
          ? html`
              <zux-entity-search-tags
                .tags=${tags}
                .values=${this.tags[id] ?? []}
                .sortsAndFilters=${this.narrowed[id]}
                ?hideAdvancedFilters=${hideAdvancedFilters === true}
                @selected=${(event: CustomEvent<string[]>) => this.onTags(event, tab)}
                @filterAdvanced=${(event: Event) => this.onFilters(event, tab)}
              ></zux-entity-search-tags>
            `
          : nothing
      }
      ${this.generalData && id === 'general' ? this.renderGroups(this.generalData, tab) : this.renderList(tab)}
    `;
  }

  private renderList(tab: EntitySearchTab) {
    const { id, collectionName, recents = [], emptyState, displayType = 'card-list', isCollapsible, icons, extraClass } = tab;
    const isGeneral = !collectionName;
    const isUnasked = isGeneral && !this.currentSearch;
    // The list is told apart by `undefined`, which means not loaded yet, and an empty array, which
    // means nothing to show. A general tab without a text gets the empty array, as no answer will
    // come.
    const rows = this.rows[id] ?? (isUnasked ? [] : undefined);
    // There is one loading flag for all tabs, so only the list of the open tab may show it.
    const isCurrent = this.config[this.currentTab] === tab;
    // Recent texts take the place of the empty state. Once a search has found nothing, a line
    // above them says so, as the list itself is told to hide its message.
    const showsRecents = recents.length > 0 && !rows?.length && !this.isLoading;
    return html`
      <zux-grid
        class="entity-search"
        hideHeader
        .items=${rows}
        .isLoading=${this.isLoading && isCurrent}
        .failure=${this.failures[id] ?? null}
        .infiniteScrollDisabled=${this.complete.has(id)}
        .pageSize=${PAGE}
        .emptyState=${emptyState ?? collectionName}
        .emptyStateDescription=${isUnasked ? 'SEARCHEVERYTHING' : this.currentSearch ? 'NORESULTS' : undefined}
        .hideEmptyState=${showsRecents}
        .entityType=${collectionName}
        .displayType=${displayType}
        .isCollapsible=${isCollapsible ?? false}
        .icons=${icons}
        .extraClass=${extraClass ?? ''}
        @fetchData=${(event: CustomEvent<GridFetchDataDetail>) => this.onFetch(event, tab)}
        @retry=${(event: CustomEvent<boolean>) => this.onRetry(event, tab)}
        @selected=${(event: CustomEvent<GridItem>) => this.onSelected(event, tab)}
      ></zux-grid>
      ${
        showsRecents && this.currentSearch && this.rows[id] && !this.failures[id]
          ? html`
              <p class="nothing" role="status">${translateKey('NORESULTS')}</p>
            `
          : nothing
      }
      ${
        showsRecents
          ? html`
              <zux-entity-search-recent
                .values=${recents}
                @selected=${this.onText}
                @clear=${(event: Event) => this.onClear(event, tab)}
              ></zux-entity-search-recent>
            `
          : nothing
      }
    `;
  }

  private renderGroups(groups: Groups, tab: EntitySearchTab) {
    const names = Object.keys(groups).filter((name) => groups[name]?.length);
    // `filter` has made a new array, so sorting in place does not touch the answer.
    return names
      .sort((a, b) => placeOf(a) - placeOf(b))
      .map(
        (name) => html`
          <zux-grid
            class="entity-search general ${this.isLoading ? 'waiting' : ''}"
            isLocal
            forceHeading
            hideTotal
            hideToolbar
            heading=${this.titleOf(this.config.find(({ collectionName }) => collectionName === name) ?? { collectionName: name })}
            .items=${groups[name]?.slice(0, BEST)}
            .entityType=${name}
            .emptyState=${name}
            displayType="card-list"
            @fetchData=${stop}
            @selected=${(event: CustomEvent<GridItem>) => this.onSelected(event, { ...tab, collectionName: name })}
          ></zux-grid>
        `,
      );
  }

  private titleOf({ title, collectionName = '' }: Partial<EntitySearchTab>): string {
    // A tab for "missions" without a title is named by the text for "MISSIONS".
    return title ?? translateKey(collectionName.toUpperCase());
  }

  /** Whether the text has changed since the search: then the answer is ignored, as the new text is searched for after the next pause. */
  private isLate(search?: string | null): boolean {
    // An answer for "ly" is late when the field holds "lyo". A missing text counts as an empty
    // one, but an answer with `search` undefined is not checked at all.
    if (search === undefined || (search ?? '') === (this.input?.inputElement?.value ?? '')) return false;
    this.isUnanswered = true;
    return true;
  }

  /**
   * A record can be in the list of its own tab and among the best results, so both are changed.
   * Lists that are not loaded are left out: creating one here would make a tab look loaded with a
   * single row. An index outside `config` changes nothing.
   */
  private change(slide: number, changed: (rows: GridItem[]) => GridItem[]): void {
    const { id = '', collectionName = '' } = this.config[slide] ?? {};
    const [rows, best] = [this.rows[id], this.generalData?.[collectionName]];
    if (rows) this.rows = { ...this.rows, [id]: changed(rows) };
    if (best?.length) this.generalData = { ...this.generalData, [collectionName]: changed(best) };
  }

  /** Searches in the open tab. The tab for all kinds needs a text. */
  private refresh(request?: GridFetchDataDetail): void {
    const tab = this.config[this.currentTab];
    if (!tab) return;
    const { currentSearch: search } = this;
    if (!search && !tab.collectionName) {
      this.generalData = null;
      this.rows = { ...this.rows, [tab.id]: [] };
      this.isLoading = false;
      // No request is sent, so nobody else would end the waiting of a pulled or scrolled list.
      return void request?.infiniteScroll?.complete?.();
    }
    this.isLoading = true;
    this.isUnanswered = false;
    // These requests show their progress in the list, so the large loader stays away.
    this.isFurther = !!request?.appendData || !!request?.infiniteScroll;
    // Sent last, as the page may answer within its listener: `isLoading` must be set by then, so
    // that the answer can end it.
    this.emit<EntitySearchRequest>('search', {
      search,
      tab,
      tags: this.tags[tab.id],
      sortsAndFilters: this.narrowed[tab.id],
      currentPage: request?.currentPage ?? 0,
      pageSize: request?.pageSize ?? PAGE,
      appendData: request?.appendData ?? false,
      infiniteScroll: request?.infiniteScroll,
    });
  }

  private readonly onText = (event: CustomEvent<string | null>): void => {
    event.stopPropagation();
    const text = event.detail ?? '';
    // The same text is not searched for twice. An exception is "ly", "lyo" and back to "ly": the
    // answer to the first was ignored, so it has to be asked for again.
    if (text === this.currentSearch && !this.isUnanswered) return;
    this.currentSearch = text;
    // The other lists are loaded again when their tabs are opened.
    this.rows = {};
    this.refresh();
  };

  /** A list whose tab is not open any more loads nothing. */
  private onFetch(event: CustomEvent<GridFetchDataDetail>, tab: EntitySearchTab): void {
    event.stopPropagation();
    // A request from the list goes on with its own page and size. For another tab, only the
    // waiting scroller is released.
    if (tab === this.config[this.currentTab]) this.refresh(event.detail);
    else event.detail.infiniteScroll?.complete?.();
  }

  /** When the network comes back, this searches again. A press on the button is handled by the list itself. */
  private onRetry({ detail: isAsked }: CustomEvent<boolean>, tab: EntitySearchTab): void {
    if (!isAsked && tab === this.config[this.currentTab]) this.refresh();
  }

  private readonly onPull = (event: CustomEvent): void => {
    event.stopPropagation();
    const refresher = event.target as WaitingScroll & HTMLElement;
    // The refresher stands in for the scroller, since both wait for `complete`. It also marks the
    // request as one that needs no large loader.
    this.refresh({ currentPage: 0, infiniteScroll: refresher });
  };

  private onTags(event: CustomEvent<string[]>, { id }: EntitySearchTab): void {
    event.stopPropagation();
    // A new object instead of a changed one, as Lit renders again only when the reference differs.
    this.tags = { ...this.tags, [id]: event.detail };
    this.refresh();
  }

  private async onFilters(event: Event, tab: EntitySearchTab): Promise<void> {
    event.stopPropagation();
    const dialog = Object.assign(document.createElement('zux-entity-search-dialog'), {
      model: tab,
      values: this.narrowed[tab.id],
    });
    const answer = await presentModal<SortsAndFilters>(dialog);
    // Closing the dialog without an answer keeps the filters as they were and searches nothing.
    if (!answer?.data) return;
    this.narrowed = { ...this.narrowed, [tab.id]: answer.data };
    this.refresh();
  }

  private readonly onTab = (event: CustomEvent<{ nextIndex: number }>): void => {
    event.stopPropagation();
    // The slides report their arrival later through `onSlide`. By then `showTab` knows this index
    // and returns at once, so one press does not search twice.
    void this.slides?.slideTo(event.detail.nextIndex, MOVE);
    this.showTab(event.detail.nextIndex);
  };

  private readonly onSlide = async (event: Event): Promise<void> => {
    event.stopPropagation();
    // Slides within the lists send the same event.
    if (event.target !== this.slides) return;
    // The event is not asked for its position; the slides are, which takes a moment.
    const index = await this.slides?.getActiveIndex();
    if (index !== undefined) this.showTab(index);
  };

  /**
   * Both a press on a tab and a swipe end here. The current index is set before the bar is moved,
   * so a second report of the same tab stops at the first line.
   */
  private showTab(index: number): void {
    if (index === this.currentTab) return;
    this.currentTab = index;
    this.bar?.setTab(index);
    // The groups are dropped on each change of tab, so coming back to the general tab with a text
    // searches again.
    this.generalData = null;
    // Must be read before the index is added below, or no tab would count as new.
    const isNew = !this.seen.has(index);
    this.seen = new Set([...this.seen, index]);
    this.emit('tabChanged', index);
    // A new list loads its rows by itself.
    const { id = '' } = this.config[index] ?? {};
    // A tab seen before is loaded again while there is a text, or when its rows were dropped.
    // Without a text, rows that are still there are kept, and nothing is sent.
    if (!isNew && (this.currentSearch || !this.rows[id])) this.refresh();
  }

  private onSelected(event: CustomEvent<GridItem>, tab: EntitySearchTab): void {
    event.stopPropagation();
    // For a row from the groups, the tab carries the collection of that group, so the page learns
    // the kind of the record from `tab.collectionName`.
    if (event.detail) this.emit('selected', { entity: event.detail, tab: { ...tab } });
  }

  private onClear(event: Event, tab: EntitySearchTab): void {
    event.stopPropagation();
    // The element does not empty `recents` itself; they go away when the page passes a `config`
    // without them.
    this.emit('clearRecents', tab);
  }

  /** On a phone, the keyboard would cover the results. */
  private readonly onScroll = (): void => {
    // Leaving the field closes the keyboard. On the web the field keeps its focus, so that one can
    // go on typing.
    if (!isWebHost(this)) this.input?.inputElement?.blur();
  };

  private readonly onCancel = (): void => void this.emit('cancel');
}

/**
 * For events that need no answer here but must not reach listeners further up, such as the wish of
 * a group for more rows.
 */
const stop = (event: Event): void => event.stopPropagation();

/**
 * Lets TypeScript know the element by its tag name, for example in `querySelector`.
 */
declare global {
  interface HTMLElementTagNameMap {
    'zux-entity-search': Raising<
      ZuxEntitySearchComponent,
      {
        clearRecents: EntitySearchTab;
        search: EntitySearchRequest;
        selected: { entity: Given; tab: EntitySearchTab };
      }
    >;
  }
}
