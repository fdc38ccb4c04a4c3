/*
 * Shows one kind of entry on the web and lets the user narrow it by tabs and by a menu of groups
 * and hashtags. The address decides the kind; showKind then resets the menu and rebuilds the tabs
 * with their filters. The list settings are computed from the kind, the selected tab and the
 * chosen menu filters, so a change of these signals gives the grid new settings and closes the
 * open question. Details open in an element beside the list. Groups are counted by a request of
 * their own, while hashtags arrive with the list.
 */
import {
  CUSTOM_ELEMENTS_SCHEMA,
  Component,
  type ElementRef,
  afterNextRender,
  computed,
  effect,
  inject,
  signal,
  untracked,
  viewChild,
} from '@angular/core';
import type { Where } from '@contract/wire';
import type { TagCount } from '@core/data/broker-options';
import { FeedsService } from '@core/services/feeds/feeds.service';
import { TranslatePipe } from '@core/services/translate.pipe';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-icon';
import '@design-system/widgets/tabs/zux-tabs';
import '@design-system/widgets/zux-ion-content';
import type { FilterField } from '@models';
import { is } from '@models/filters';
import type { Question } from '@models/question.model';
import { AppGridComponent } from '@shell/lists/app-grid.component';
import type { GridSettings } from '@shell/lists/grid-inputs';
import type { TabChange } from '@shell/pages/base.page';
import { FilterMenu, FilterMenuComponent, groupSection, hashtagSection } from '@shell/pages/filter-menu';
import { FullscreenButtonComponent } from '@shell/pages/fullscreen-button.component';
import { PageHeaderComponent } from '@shell/pages/page-header.component';
import { firstValueFrom } from 'rxjs';
import { OutsideKnowledgeComponent } from './outside-knowledge.component';
import { type QuestionKind, QuestionsPageBase, filterOf } from './questions.page';

/**
 * Positions of the two sections in the menu. Later calls of setSection replace a section by the
 * same number.
 */
const [GROUPS, HASHTAGS] = [0, 1];
const MOST_UPVOTED = 5;
const TITLES = { collaboration: 'QUESTIONS', wiki: 'ZUVEXAWIKI', yext: 'YEXT' };

/**
 * What one tab adds to the common list settings. The entries run parallel to the tabs, so
 * selectedTabIndex finds the right one.
 */
interface ListConfig {
  title: string;
  filters: FilterField[];
  subQuery?: GridSettings['subQuery'];
}

/** Questions on the web: the menu with groups and hashtags at the left, the list, and the questions with most votes at the right. */
@Component({
  selector: 'questions-page',
  imports: [
    AppGridComponent,
    FilterMenuComponent,
    FullscreenButtonComponent,
    OutsideKnowledgeComponent,
    PageHeaderComponent,
    TranslatePipe,
  ],
  providers: [FilterMenu],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  templateUrl: './questions.web.html',
  styleUrl: './questions.web.css',
})
export class QuestionsWebPageComponent extends QuestionsPageBase {
  protected readonly menu = inject(FilterMenu);
  private readonly feeds = inject(FeedsService);
  private readonly beside = viewChild<ElementRef<HTMLElement>>('beside');
  private readonly grid = viewChild<AppGridComponent>('questionsGrid');
  private readonly upvotedGrid = viewChild<AppGridComponent>('upvotedGrid');
  private readonly configs = signal<ListConfig[]>([]);
  /**
   * A counter and not a flag, because a question may be opened before the call for the previous
   * one has finished. The count then goes from 1 to 2 and back to 1, where a flag would be cleared
   * by the older call.
   */
  protected readonly openDetails = signal(0);

  protected readonly title = computed(() => TITLES[this.type()]);
  protected readonly canCreate = computed(() => {
    const { type, canCreateQuestions, canCreateWiki } = this;
    return { collaboration: canCreateQuestions, wiki: canCreateWiki, yext: false }[type()];
  });

  protected readonly list = computed<GridSettings>(() => {
    // Before showKind has filled the configs there is no entry for the index, and the list works
    // without filters from a tab.
    const { filters = [], subQuery } = this.configs()[this.selectedTabIndex()] ?? {};
    const chosen = this.menu.customFilters().map(conditionOf);
    // True for a chosen group or hashtag and for any tab after the first. The undefined values
    // below then override the button to ask a question, which listOf may have set.
    const isNarrowed = chosen.length > 0 || this.selectedTabIndex() > 0;
    return {
      ...this.listOf(this.type()),
      filters: [[...filters, ...chosen]],
      subQuery,
      // The menu beside the list shows the hashtags.
      forceTagFetch: true,
      hideTags: true,
      // There may be other questions, so the list does not say that there are none.
      ...(isNarrowed && { emptyStateHeader: 'NOTHINGFOUND', emptyStateButtonText: undefined, emptyStateHandler: undefined }),
    };
  });

  /**
   * A plain field, because it depends on neither the tab nor the menu. Questions without a like
   * are left out, and the frame holds five.
   */
  protected readonly mostUpvoted: GridSettings = {
    collectionName: 'questions',
    entityType: 'questions',
    displayType: 'card-list',
    isFramed: true,
    framedPageSize: MOST_UPVOTED,
    preventHeadingClick: true,
    filters: [[filterOf('collaboration'), is('likesCount', 'gt', 0)]],
    sorts: [{ colId: 'likesCount', sort: 'desc' }],
    heading: this.translate.get('MOSTUPVOTEDQUESTIONSTITLE'),
    forceHeading: true,
    hideIfEmpty: true,
    hideTotal: true,
    hideToolbar: true,
    hideTags: true,
    showSeeAll: false,
    bottomActions: this.actions.topActions,
    animated: false,
    extraClass: 'web-links with-padding-top plain-frame',
  };

  constructor() {
    super();
    effect(() => {
      // Read just to make the effect depend on the list settings; the value is not needed.
      this.list();
      // Untracked, so that signals read while closing, such as the element beside the list, do not
      // start the effect again.
      untracked(() => void this.closeDetail());
    });
  }

  override ngOnInit(): void {
    super.ngOnInit();
    this.menu.isMultiple = true;
    this.menu.host = this.el.nativeElement;
    // The device does not know all groups and hashtags, so they are loaded again when it is online.
    const readMenu = (): void => {
      // Offline the menu keeps what it shows, and the outside service has neither groups nor
      // hashtags.
      if (this.isOffline() || this.type() === 'yext') return;
      void this.updateGroups();
      void this.grid()?.updateModelAndTags();
    };
    this.addSubscription(this.network.connectionChange$, readMenu);
    // The first question for a group, or with a new hashtag, has an entry there.
    this.whenOutdated(['questions'], readMenu);
    this.followAddress(['type'], ({ type }) => {
      // An unknown kind, or one that the user may not see, leads to the first permitted kind.
      const kind = this.kinds.find(({ value }) => value === type) ?? this.kinds[0];
      this.showKind(kind?.value ?? 'collaboration');
    });
  }

  private showKind(type: QuestionKind): void {
    // Set first, because updateGroups and the list settings read the kind from this signal.
    this.type.set(type);
    void this.utils.clearInAppBadge(['questions', type]);
    if (type === 'yext') return;
    this.menu.release();
    // Emptied at once, so that groups and hashtags of the previous kind do not stay in the menu
    // while the new ones are loading.
    this.menu.setSection(GROUPS, { title: 'GROUPS', subItems: [] });
    this.menu.setSection(HASHTAGS, { title: 'HASHTAGS', subItems: [] });
    void this.updateGroups();
    const isOfKind = filterOf(type);
    const configs: ListConfig[] = [
      { title: 'ZUVEXAALL', filters: [isOfKind] },
      ...(type === 'collaboration' ? [{ title: 'VERIFIEDQUESTIONS', filters: [is('isVerified', 'eq', true), isOfKind] }] : []),
      { title: 'VOTED', filters: [isOfKind], subQuery: this.questions.getDoneSubQuery('like') },
      { title: 'BOOKMARKED', filters: [isOfKind], subQuery: this.questions.getDoneSubQuery('bookmark') },
    ];
    // Questions have four tabs and articles three. Whoever changes from the fourth tab of the
    // questions to the wiki finds no tab at index 3 and gets the first one; a lower index is kept.
    this.configs.set(configs);
    this.tabs.set(configs.map(({ title }) => ({ title: this.translate.get(title), value: title.toLowerCase() })));
    // This kind may have fewer tabs than the one before.
    this.selectTab(this.tabs()[this.selectedTabIndex()] ?? this.tabs()[0]);
  }

  protected onTab(change: TabChange): void {
    this.onTabSelected(change, true);
    if (!this.showsAll()) return;
    // Back on the full list, the hashtags are requested again, because onTagsLoaded drops those of
    // a selection. The wait for the next render lets the grid receive the settings of the new tab
    // first.
    afterNextRender(() => void this.grid()?.updateModelAndTags(), { injector: this.injector });
  }

  protected override grids(): (AppGridComponent | undefined)[] {
    return [this.grid(), this.upvotedGrid()];
  }

  /**
   * Decides both whether a new entry is inserted into the list and whether loaded hashtags may
   * replace those in the menu.
   */
  protected override showsAll(): boolean {
    return this.selectedTabIndex() === 0 && !this.menu.chosen();
  }

  protected override onQuestionSelect(question: Question | null): void {
    if (question?._id) void this.showBeside(question);
  }

  private async showBeside(question: Question): Promise<void> {
    // If the open question is not left, the new one is not opened and the count stays as it is.
    if (!(await this.closeDetail())) return;
    this.openDetails.update((count) => count + 1);
    this.keepInView(question);
    // Settles when the detail is dismissed, so the lines after it run on closing and not on
    // opening.
    await this.utils.showQuestionDetail(question, true, false, false, this.beside()?.nativeElement);
    this.openDetails.update((count) => count - 1);
    this.keepInView(question);
  }

  /** Scrolls to the question, because the list changes its width, and so the height of its cards, when a question opens or closes. */
  private keepInView({ _id }: Question): void {
    const render = () => {
      const grid = this.grid();
      // The position is looked up after rendering, as the list may have changed meanwhile. A
      // missing grid or question gives -1, and nothing is scrolled.
      const index = (grid?.getData() as Question[] | undefined)?.findIndex((entry) => entry._id === _id) ?? -1;
      if (index > 0) void grid?.gridEl.scrollToIndex(index);
    };
    afterNextRender(render, { injector: this.injector });
  }

  /** Closes the open question, as another one opens or the list shows something else now. */
  private closeDetail(): Promise<boolean> {
    return this.dialog.leave(this.beside()?.nativeElement);
  }

  private async updateGroups(): Promise<void> {
    const type = this.type();
    // A failed request becomes undefined, and the section stays as it is.
    const groups = await firstValueFrom(this.feeds.getGroupsCount(false, 'questions', [[filterOf(type)]])).catch(() => undefined);
    // The user may have changed the kind during the request. Counts of questions that arrive when
    // the wiki is shown are dropped.
    if (!groups || type !== this.type()) return;
    this.menu.setSection(
      GROUPS,
      groupSection(groups, (total) => this.countOf(total)),
    );
  }

  /** The menu shows the hashtags of the whole list, not those of a selection. */
  protected onTagsLoaded(tags: TagCount[]): void {
    // An empty result does not clear the section either.
    if (!tags.length || !this.showsAll()) return;
    this.menu.setSection(
      HASHTAGS,
      hashtagSection(tags, (total) => this.countOf(total)),
    );
  }

  private countOf(total: number): string {
    return this.translate.get(this.type() === 'wiki' ? 'ARTICLECOUNT' : 'QUESTIONCOUNT', { smart_count: total });
  }
}

/** Turns a filter such as {group: {inq: [id]}} into a condition of a list. */
function conditionOf(filter: unknown): FilterField {
  // Takes the first field and its first operator, so a filter must have one of each: {group: {inq:
  // ['a']}} becomes is('group', 'inq', ['a']).
  const [[field, condition]] = Object.entries(filter as Where) as [[string, Record<string, unknown>]];
  const [[operator, value]] = Object.entries(condition);
  return is(field, operator as Parameters<typeof is>[1], value);
}
