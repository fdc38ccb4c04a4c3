/** Searches stores, people, missions, documents and so on. */
import { CUSTOM_ELEMENTS_SCHEMA, Component, type ElementRef, type OnInit, inject, signal, viewChild } from '@angular/core';
import { DataHelperService } from '@core/data/data-helper.service';
import { FilesService } from '@core/data/files.service';
import { TranslatePipe } from '@core/services/translate.pipe';
import '@design-system/foundation/components/zux-loader';
import '@grid/search/zux-entity-search';
import type { EntitySearchRequest, EntitySearchTab, ZuxEntitySearchComponent } from '@grid/search/zux-entity-search';
import { listConditions } from '@shell/lists/list-conditions';
import { BasePage } from '@shell/pages/base.page';
import '@design-system/foundation/components/zux-icon-button';
import { firstValueFrom } from 'rxjs';
import { SearchTabs } from './search-tabs';

type Row = { _id: string };
/**
 * Files with `hideMobile` are left out of the results in the apps.
 */
type FileRow = Row & { hideMobile?: boolean };

/** How many results of each kind are shown, where all kinds are searched at once. */
const BEST = 10;

/**
 * The search element appears only when the tabs are known and the opening animation is over. Until
 * then a loader is shown, in the apps with a button to close the page. The element then asks for
 * results through events, and the page hands them back by calling its methods.
 */
@Component({
  selector: 'app-search-page',
  imports: [TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    <h1 class="only-heard">{{ 'SEARCH' | translate }}</h1>
    @if (isInit() && isAnimationFinished()) {
      <zux-entity-search
        #search
        [config]="kinds()"
        [initialSlide]="initialSlide()"
        (cancel)="closeModal()"
        (search)="onSearch($event.detail)"
        (clearRecents)="onClearRecents($event.detail)"
        (selected)="onSelect($event.detail)"
      />
    } @else {
      @if (!isWeb) {
        <zux-icon-button icon="close" text="CLOSE" (click)="closeModal()" />
      }
      <zux-loader size="large" class="absolute" text="CONSTRUCTINGYOURSEARCH" />
    }
  `,
  styles: `
    :host {
      display: block;
      position: relative;
      height: 100%;
      background: var(--page);
    }
    zux-icon-button {
      margin: calc(var(--safe-area-inset-top) + var(--spacing-08)) var(--spacing-08);
    }
  `,
})
export class AppSearchPageComponent extends BasePage implements OnInit {
  /**
   * Tabs chosen by the caller. With null the page asks `SearchTabs` for those that the user may
   * see.
   */
  readonly config = signal<EntitySearchTab[] | null>(null);
  readonly initialSlide = signal(0);

  protected readonly kinds = signal<EntitySearchTab[]>([]);
  protected readonly isInit = signal(false);
  protected readonly isWeb = this.coreConfig.isWeb();

  private readonly searchTabs = inject(SearchTabs);
  private readonly files = inject(FilesService);
  private readonly rules = { dataHelper: inject(DataHelperService), edition: this.coreConfig.getAppType() };
  /**
   * Undefined until the template shows the search element, which is why its methods are called
   * with `?.`.
   */
  private readonly search = viewChild<ElementRef<ZuxEntitySearchComponent>>('search');
  /**
   * The text of the latest search in any tab.
   */
  private text = '';
  /** The record that was opened last, from the results for this text. */
  private opened?: { entity: Row; tab: EntitySearchTab; text: string };
  /** The last request of each tab: answers to earlier ones are ignored. */
  private readonly latest = new Map<string, EntitySearchRequest>();

  override async ngOnInit(): Promise<void> {
    super.ngOnInit();
    // Set before `isInit`, because the template would otherwise create the search element with an
    // empty list of tabs.
    this.kinds.set(this.config() ?? (await this.searchTabs.get()));
    this.isInit.set(true);
    // What was done without a network is sent while its row is still shown.
    this.whenOutdated(
      this.kinds().flatMap(({ collectionName }) => collectionName ?? []),
      () => this.opened?.text === this.text && this.showChanges(this.opened.entity, this.opened.tab),
    );
  }

  protected async onSearch(request: EntitySearchRequest): Promise<void> {
    const { tab, search } = request;
    this.text = search ?? '';
    this.latest.set(tab.id, request);
    // An answer is dropped if its tab has sent a newer request, or if the text has changed through
    // another tab. If one tab searched for "sho" and another one then for "shoe", the late answer
    // for "sho" is ignored, although it belongs to the last request of its tab.
    const isWanted = (): boolean => this.latest.get(tab.id) === request && (search ?? '') === this.text;
    const element = this.search()?.nativeElement;
    try {
      // A tab without a collection is the one for everything.
      const found = await (tab.collectionName ? this.find(request) : this.findAll(this.text));
      if (isWanted()) await element?.updateData(found, request);
    } catch (error) {
      this.log.error('A search has failed.', error);
      // A failure of an outdated request is logged but not shown, since newer results may already
      // be on the screen.
      if (isWanted()) await element?.failData(request, this.network.isOffline() ? 'offline' : 'failed');
    } finally {
      // Also runs for ignored and failed answers. Otherwise the indicator for loading more rows
      // would keep turning.
      request.infiniteScroll?.complete?.();
    }
  }

  protected async onSelect({ entity, tab }: { entity: Row; tab: EntitySearchTab }): Promise<void> {
    // `remember` changes the tab that it gets, so it must be the object to which the template is
    // bound. Texts are remembered when a result is chosen, not with each search, so half-typed
    // words stay out.
    const own = this.kinds().find(({ id }) => id === tab.id);
    if (own && this.text) this.searchTabs.remember(own, this.text);
    const { collectionName } = tab;
    if (!collectionName) return;
    await this.utils.showEntityDetailById(collectionName, entity._id, entity);
    // The text is stored with the record so that a later change only touches the list if it still
    // shows the results for that text.
    this.opened = { entity, tab, text: this.text };
    await this.showChanges(entity, tab);
  }

  /** The user may have changed, finished or deleted the record that he had opened. */
  private async showChanges(entity: Row, { collectionName = '' }: EntitySearchTab): Promise<void> {
    // The tab for all kinds shows its rows, too.
    const slide = this.kinds().findIndex((kind) => kind.collectionName === collectionName);
    const element = this.search()?.nativeElement;
    // Null and undefined differ here: null says that the record is gone, so its row is removed.
    // After a failed request the value is undefined, and the row stays as it is.
    const found = await firstValueFrom(this.broker.getById<Row>(collectionName, entity._id)).catch(() => undefined);
    if (found === null) await element?.removeData(entity, slide);
    else if (found) await element?.upsertData({ ...entity, ...found }, slide);
  }

  protected onClearRecents(tab: EntitySearchTab): void {
    this.searchTabs.forget(tab);
    // The tab was changed in place, so the binding sees no new value and the element has to be
    // told to draw again.
    this.search()?.nativeElement.requestUpdate();
  }

  private async find({ tab, search, tags, sortsAndFilters, currentPage, pageSize }: EntitySearchRequest): Promise<Row[]> {
    const { collectionName } = tab;
    // The tab for documents gets additional filters, the other kinds are searched with what the
    // user has entered.
    const conditions = listConditions(
      {
        collectionName,
        search: search?.trim(),
        selectedTags: tags,
        sortsAndFilters,
        ...(collectionName === 'files' && { filters: this.files.getDocumentFilters() }),
      },
      this.rules,
    );
    // Pages count from 0: with a page size of 20, page 2 skips the first 40 rows.
    const page = { skip: currentPage * pageSize, limit: pageSize };
    const { data, problem } = await firstValueFrom(this.broker.getAll<Row>({ ...conditions, ...page }));
    // The broker can report a problem inside its answer. Thrown here, it reaches the same handling
    // in `onSearch` as a failed request.
    if (problem) throw new Error(problem);
    return data;
  }

  private async findAll(text: string): Promise<Record<string, Row[]>> {
    // Leaves out the general tab, which has no collection.
    const names = this.kinds().flatMap(({ collectionName }) => collectionName ?? []);
    const { data } = await firstValueFrom(this.broker.textSearch(text, names, BEST));
    const { files, ...others } = data as Record<string, Row[]> & { files?: FileRow[] };
    // This search takes no filters, so hidden files are removed from its answer. That happens
    // after the limit, so the apps may show fewer than ten files even if there are more. Without
    // files in the answer the key is left out.
    return { ...others, ...(files && { files: files.filter(({ hideMobile }) => this.isWeb || hideMobile !== true) }) };
  }
}
