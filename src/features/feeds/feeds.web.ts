/*
 * Derives the settings for the web page of posts: the main list or calendar, a second list
 * narrowed by the chosen menu entry, the featured list and the field for a new post. The menu's
 * filter is shared state: `filtered` builds the second list from it, and the handlers for changed
 * posts and new totals look at it to decide what else to update. Two readers fill the menu's
 * groups and personal entries, while loaded tags fill its hashtags. ngOnInit() creates these
 * readers, so it has to run before refresh().
 */
import {
  CUSTOM_ELEMENTS_SCHEMA,
  Component,
  type ElementRef,
  type OnInit,
  computed,
  inject,
  signal,
  viewChild,
} from '@angular/core';
import type { TagCount } from '@core/data/broker-options';
import type { PostCountSummary } from '@core/services/feeds/feeds.service';
import { TranslatePipe } from '@core/services/translate.pipe';
import type { MediaInputDetail } from '@design-system/chat/composer/composer-settings';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-icon';
import { ChatMessageType } from '@helpers/chat-media';
import { loadAhead } from '@helpers/load-ahead';
import { words } from '@helpers/words';
import type { AvatarUser } from '@design-system/widgets/zux-avatar';
import '@design-system/widgets/zux-ion-content';
import type { Feed } from '@models/feed.model';
import type { StoredFile } from '@models/shared/entity';
import { AppInputBarComponent, type InputBarConfig } from '@shell/comments/input-bar.component';
import { AppGridComponent } from '@shell/lists/app-grid.component';
import type { GridSettings } from '@shell/lists/grid-inputs';
import { FilterMenu, FilterMenuComponent, type SideMenuItem, groupSection, hashtagSection } from '@shell/pages/filter-menu';
import { FullscreenButtonComponent } from '@shell/pages/fullscreen-button.component';
import '@design-system/foundation/components/zux-icon-button';
import { PageHeaderComponent } from '@shell/pages/page-header.component';
import { firstValueFrom } from 'rxjs';
import { FeedsPageBase } from './feeds.page';
import { StoryWizardComponent } from './live/story-wizard.component';
import { NewPostsComponent } from './new-posts.component';

const FEATURED = 5;
/**
 * Compared by identity, not by content. The menu entry and every check have to use this same
 * object: a copy with equal fields would not count as the list of posts to decide on.
 */
const TO_DECIDE = { validated: { eq: false } };
/** The sections of the menu. */
const [GROUPS, HASHTAGS, PERSONAL] = [0, 1, 2];

/** The news on the web: the menu with groups, hashtags and the user's own lists at the left, featured posts at the right. */
@Component({
  selector: 'app-feeds-page',
  imports: [
    AppGridComponent,
    AppInputBarComponent,
    FilterMenuComponent,
    FullscreenButtonComponent,
    NewPostsComponent,
    PageHeaderComponent,
    StoryWizardComponent,
    TranslatePipe,
  ],
  providers: [FilterMenu],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  templateUrl: './feeds.web.html',
  styleUrl: './feeds.web.css',
})
export class AppFeedsPageComponent extends FeedsPageBase implements OnInit {
  /**
   * The component provides FilterMenu itself, so each page has its own menu state.
   */
  protected readonly menu = inject(FilterMenu);
  /**
   * A required query throws when it is read before the view exists. That is why it is read inside
   * click handlers here, and not while fields are set up.
   */
  private readonly middle = viewChild.required<ElementRef<HTMLElement>>('middle');
  private readonly stories = viewChild(StoryWizardComponent);
  private readonly filteredGrid = viewChild<AppGridComponent>('filteredGrid');
  protected readonly hasFeedCalendar = this.authentication.hasRoles(['admin', 'team', 'quelm_calendar']);
  protected readonly isCalendar = signal(false);
  protected readonly filteredTotal = signal<number | undefined>(undefined);

  /**
   * The order of the spreads matters. The calendar's settings come last, so they replace the
   * display type and any customFilter of the base list. Outside the calendar the spread value is
   * `false`, which adds nothing.
   */
  protected readonly shownList = computed<GridSettings>(() => ({
    ...this.list(),
    showFilters: false,
    showSearch: false,
    hideToolbar: true,
    ...(this.isCalendar() && {
      displayType: 'calendar',
      calendarDefaultView: 'month',
      calendarDateField: 'startDate',
      calendarDateEndField: 'endDate',
      customFilter: { showCalendar: true },
    }),
  }));

  /** The posts that fit the entry which the user has chosen in the menu. */
  protected readonly filtered = computed<GridSettings>(() => {
    // Takes gridExtraOptions out, so that the narrowed list does not inherit them from the main
    // one.
    const { gridExtraOptions: _, ...list } = this.list();
    const customFilter = this.menu.customFilter();
    const isToDecide = customFilter === TO_DECIDE;
    return {
      ...list,
      hideToolbar: true,
      customFilter,
      ...(isToDecide && { extraClass: 'to-decide', bottomActions: this.postActions.decisions }),
    };
  });
  /**
   * An undefined total means that no count has come in yet, and gives an empty subheading. A total
   * of 0 is a real answer and is shown as a count.
   */
  protected readonly filteredSubheading = computed(() => {
    const total = this.filteredTotal();
    return total === undefined ? '' : this.postCount(total);
  });

  /** The field for a new post. It opens the whole form, with the text or media that the user has put in. */
  protected readonly composer = computed<InputBarConfig>(() => ({
    placeholder: 'WHATSNEW2',
    actionText: 'POSTVERB',
    captureIconSettings: { avatar: this.session.user as AvatarUser },
    secondaryActionSettings: {
      allowInput: { gallery: true, video: true, document: true },
      allowInputSettings: {
        gallery: { captureOnly: true, maxSize: 5 },
        video: { captureOnly: true, maxSize: 1 },
        document: { captureOnly: true, maxSize: 1 },
      },
      showAsSecondaryIcon: ['gallery', 'video', 'document'],
      maxMediaLimit: 5,
    },
    advancedOptions: { groupImport: true, useImageFile: true, origin: 'feed' },
  }));
  private readonly inputBar = viewChild(AppInputBarComponent);

  /**
   * Built once, when the component is created: `featured()` is read here a single time, so later
   * changes to it do not reach this object.
   */
  protected readonly featuredList: GridSettings = {
    ...this.featured(),
    isFramed: true,
    extraClass: 'plain-frame',
    framedPageSize: FEATURED,
    heading: this.translate.get('FEEDNEWSUBHEADING1'),
    forceHeading: true,
    showSeeAll: true,
    hideToolbar: true,
    showSearch: false,
    showFilters: false,
    hideTags: true,
    // An arrow function delays reading `middle` until the click, when the view exists.
    headerClickFn: () => this.onShowAllFeaturedNews(this.middle().nativeElement),
  };

  /**
   * The `!` is a promise to the compiler that ngOnInit() sets both readers. Calling either one
   * earlier would fail, as they are still undefined.
   */
  private updateGroups!: () => Promise<void>;
  private updatePersonal!: () => Promise<void>;

  override ngOnInit(): void {
    super.ngOnInit();
    // The menu gets the page's own element before the readers below can fill any section.
    this.menu.host = this.el.nativeElement;
    // Posts can also be written offline, so the code for that is loaded ahead.
    if (this.canCreateFeed) loadAhead(() => Promise.all([import('./feed.flows'), import('@forms/inputs/rich-text')]));
    this.updateGroups = this.keepRead(['feeds'], () => this.readGroups());
    this.updatePersonal = this.keepRead(['feeds'], () => this.readPersonal());
    // The personal counts also follow the refresh stream, so they are read again without a refresh
    // of the whole page.
    this.addSubscription(this.feedUtils.feedRefreshCount$, this.updatePersonal);
  }

  protected onHandleMediaInput({ type, payload }: MediaInputDetail): void {
    // The payload may be one medium or an array of them. Wrapping and flattening gives an array in
    // both cases: 'a' becomes ['a'], and ['a', 'b'] stays as it is.
    const media = [payload].flat() as (string | StoredFile)[];
    // A string already is an address; a stored file carries its own. Documents do not use these
    // addresses, since they still have to be uploaded.
    const addresses = media.map((medium) => (typeof medium === 'string' ? medium : medium._downloadURL));
    if (type === ChatMessageType.document) void this.onFiles([payload].flat() as File[]);
    else if (type === ChatMessageType.video) void this.utils.showFeedUpsert({ videoSrc: addresses[0] }, true);
    else void this.utils.showFeedUpsert({ photosSrc: addresses }, true);
  }

  /** Uploads documents from the user's computer before the form opens, because a post refers to stored files. */
  private async onFiles(files: File[]): Promise<void> {
    await this.busy(async () => {
      const groups = this.broker.getCurrentGroups();
      // Uploads run side by side, and the results keep the order of the files. If one upload
      // fails, the whole step rejects and the form does not open.
      const stored = await Promise.all(files.map((file) => firstValueFrom(this.broker.createFile('feed', file, groups))));
      // The form is not awaited, so the busy state covers the upload and not the time in which the
      // user writes.
      void this.utils.showFeedUpsert({ documents: stored as unknown as StoredFile[] }, true);
    });
  }

  /** If the user cancels the form, his text returns to the field. */
  protected async onText(description: string): Promise<void> {
    if (!(await this.utils.showFeedUpsert({ description }))) await this.inputBar()?.updateValueAndFocus(words(description));
  }

  protected override grids(): (AppGridComponent | undefined)[] {
    // The narrowed list goes last, because readGroups() relies on the first grid of the base class
    // staying at index 0. The entry is undefined while that list is not shown.
    return [...super.grids(), this.filteredGrid()];
  }

  protected override async refresh(): Promise<void> {
    // The four reloads run at the same time. Without the stories component the last entry is
    // undefined, which Promise.all accepts.
    await Promise.all([super.refresh(), this.updateGroups(), this.updatePersonal(), this.stories()?.onFetchData()]);
  }

  protected onDaySelected(slot: unknown): void {
    // The chosen day becomes the start date of a new post that is marked for the calendar. Users
    // who may not create posts get no reaction.
    const { date: startDate } = slot as { date: Date };
    if (this.canCreateFeed) this.onCreate({ showCalendar: true, startDate });
  }

  /** The list that the menu has narrowed gets no new posts, and loses those that no longer fit. */
  protected override async transformFeedAndUpdate(
    post: Feed,
    updateOnly = false,
    isGone = false,
    reason?: 'validated',
  ): Promise<void> {
    // The calendar only shows posts with a date in it.
    if (!this.isCalendar() || post.showCalendar) await super.transformFeedAndUpdate(post, updateOnly, isGone);
    const grid = this.filteredGrid();
    // With a reason given, a post leaves the list of undecided posts: once approved, it no longer
    // fits there. In another narrowed list the same post is updated in place, and just if the grid
    // already has it.
    if (isGone || (reason && this.menu.customFilter() === TO_DECIDE)) grid?.remove(post);
    else if (grid?.getById(post._id) as unknown) grid?.update(await this.decorated(post));
    // A post that the user has only read has not changed.
    if (updateOnly && post.requireReadReceipts) void this.updatePersonal();
  }

  /** The list of posts to approve may have grown since the menu was loaded. */
  protected onFilteredTotal(total: number): void {
    this.filteredTotal.set(total);
    if (this.menu.customFilter() === TO_DECIDE) void this.updatePersonal();
  }

  private postCount(total: number): string {
    return this.translate.get('POSTCOUNT', { smart_count: total });
  }

  private async readGroups(): Promise<void> {
    // The menu has the hashtags of the list.
    void this.grids()[0]?.updateModelAndTags();
    const filters = this.feeds.getFeedFilters({ ignoreType: true });
    // Takes the first answer for the counts and then replaces the whole groups section.
    const groups = await firstValueFrom(this.feeds.getGroupsCount(false, 'feeds', filters));
    this.menu.setSection(
      GROUPS,
      groupSection(groups, (total) => this.postCount(total)),
    );
  }

  protected onTagsLoaded(tags: TagCount[]): void {
    // An empty result leaves the hashtags section as it was, instead of clearing it.
    if (!tags.length) return;
    this.menu.setSection(
      HASHTAGS,
      hashtagSection(tags, (total) => this.postCount(total)),
    );
  }

  /** Updates the counts of posts to read, scheduled posts, and, for users who may approve posts, of those that wait for it. */
  private async readPersonal(): Promise<void> {
    const { authentication } = this;
    const isValidator =
      authentication.isRoleManager() || authentication.isRoleAdmin() || this.isAdmin || authentication.hasRole('newscreator');
    // The argument is inverted: it is true for users who may not approve posts.
    const { unread, scheduled, unvalidate } = await this.feeds.getFeedPersonalStats(!isValidator);
    // A missing summary or a count of 0 gives no badge at all, rather than one that says 0.
    const badgeOf = (summary?: PostCountSummary) =>
      summary?.count ? { text: summary.count, cssClass: 'danger round', size: 'extra-small' } : undefined;
    // Works in two steps: the first call fixes the kind and the counts, the second is the click
    // handler. The subheading thus shows the count from the last read. With 3 posts of which 0 are
    // sticky, focusGeneral is true.
    const opening =
      (kind: 'unread' | 'schedule', { count, sticky }: PostCountSummary) =>
      () =>
        this.utils.showFeedFilterPage(kind, {
          subheadings: [this.postCount(count)],
          host: this.middle().nativeElement,
          focusGeneral: !sticky.count,
          ignoreType: true,
        });
    const own: SideMenuItem[] = [
      { text: 'TOREAD', icon: { name: 'read' }, badge: badgeOf(unread), open: opening('unread', unread) },
      { text: 'SCHEDULEDPOSTS', icon: { name: 'calendar' }, badge: badgeOf(scheduled), open: opening('schedule', scheduled) },
    ];
    // These entries carry a filter instead of a handler, so choosing one narrows the list on the
    // page rather than opening another.
    const others: SideMenuItem[] = [
      { text: 'TOVALIDATE', icon: { name: 'help' }, badge: badgeOf(unvalidate), filter: TO_DECIDE },
      { text: 'VALIDATED2', icon: { name: 'tick' }, filter: { validated: { eq: true } } },
    ];
    // For a user who may approve posts, counts of 0, 0 and 0 empty the section; 0, 0 and 2 keep it
    // with all four entries. Other users keep their two entries whatever the counts.
    const isIdle = isValidator && ![unread, scheduled, unvalidate].some((summary) => summary?.count);
    this.menu.setSection(PERSONAL, { title: 'FORME', subItems: isIdle ? [] : [...own, ...(isValidator ? others : [])] });
  }
}
