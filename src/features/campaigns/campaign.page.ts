/** One campaign, from its first mission to the last: its summary, its missions, and its answers. */
import { CUSTOM_ELEMENTS_SCHEMA, Component, computed, inject, signal, viewChild } from '@angular/core';
import { type CampaignStats, campaignChannel } from '@contract/campaigns';
import { MissionDescriptionsService } from '@core/services/missions/missiondescriptions.service';
import { RealtimeService } from '@core/services/realtime.service';
import { TranslatePipe } from '@core/services/translate.pipe';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-icon';
import '@design-system/foundation/components/zux-loader';
import { type ButtonConfig, menuEntry } from '@helpers/actions';
import { type DateFilter, dateFilterToRange } from '@helpers/date-filters';
import { openActionSheet } from '@design-system/foundation/overlays/presenters';
import { translateStoredText } from '@helpers/text';
import '@design-system/widgets/menus/zux-breadcrumbs';
import '@design-system/widgets/tabs/zux-tabs';
import '@design-system/widgets/zux-header';
import '@design-system/widgets/zux-ion-content';
import '@design-system/widgets/zux-navbar';
import '@forms/filters/zux-form-filter-date';
import { ChartService } from '@kpis/chart.service';
import { OutsideViewComponent } from '@kpis/outside-view.component';
import { is } from '@models/filters';
import type { FormField } from '@models/form-field';
import type { MissionData } from '@models/mission-data.model';
import type { MissionDescription } from '@models/mission-description.model';
import type { Photo } from '@models/photo.model';
import { BasePage, type PageTab } from '@shell/pages/base.page';
import { FullscreenButtonComponent } from '@shell/pages/fullscreen-button.component';
import '@design-system/foundation/components/zux-icon-button';
import type { SlidesRecord } from '@shell/media/slides.flows';
import { type LiveList, LiveListComponent } from '@shell/pages/live-list.component';
import type { Back } from '@shell/pages/standing-pages';
import { Subject, debounceTime, firstValueFrom, merge, switchMap, throttle } from 'rxjs';
import { CampaignAnalysisComponent } from './campaign-analysis.component';
import type { CampaignFigures } from './campaign-figures';
import { CampaignInboxComponent } from './campaign-inbox.component';
import { kindOf } from './campaign-kind';
import { CampaignLists } from './campaign-lists';
import { CampaignRights, isRegularCampaign } from './campaign-rights';
import { CampaignStart, firstDatesOf } from './campaign-start';
import { CampaignSummaryComponent } from './campaign-summary.component';
import { CampaignTables, exchangeUrl } from './campaign-tables';

/** In milliseconds: verdicts within this time count as one change. */
const TOGETHER = 500;
/**
 * The pause between two readings of the figures, as a multiple of the time that a reading takes: with thousands of stores,
 * new answers come all the time.
 */
const REST = 3;

/**
 * The address decides what is shown: ngOnInit() follows the id, open() reads the campaign, and
 * show() sets the signals from which the title, actions and lists are computed. Later, onChange()
 * reads the figures after news of changes, onBack() renews a page that has become old, and
 * attempt() does so after a deed of the user. Since readings overlap, open() compares its id with
 * `wanted` after waiting, and a late answer for a former address is dropped. `hasFailed` lets
 * onSeen() try again.
 */
@Component({
  selector: 'campaign-page',
  host: { class: 'page' },
  imports: [
    CampaignAnalysisComponent,
    CampaignInboxComponent,
    CampaignSummaryComponent,
    FullscreenButtonComponent,
    LiveListComponent,
    OutsideViewComponent,
    TranslatePipe,
  ],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  templateUrl: './campaign.page.html',
  styleUrl: './campaign.page.css',
})
export class CampaignPageComponent extends BasePage {
  protected readonly isWeb = this.coreConfig.isWeb();
  /**
   * Undefined until a campaign is read or handed over, and again once it turns out to be gone.
   */
  protected readonly campaign = signal<MissionDescription | undefined>(undefined);
  protected readonly figures = signal<CampaignFigures | undefined>(undefined);
  /**
   * The chosen period; undefined stands for all time. show() sets it back to the first dates of
   * the campaign.
   */
  protected readonly dates = signal<DateFilter | undefined>(undefined);
  protected readonly period = computed(() => dateFilterToRange(this.dates()));
  private readonly missiondescriptions = inject(MissionDescriptionsService);
  private readonly rights = inject(CampaignRights);
  private readonly lists = inject(CampaignLists);
  /**
   * Holds what the list of campaigns has handed over, so that open() can show a campaign before it
   * is read.
   */
  private readonly start = inject(CampaignStart);
  private readonly tables = inject(CampaignTables);
  private readonly charts = inject(ChartService);
  /**
   * These queries give undefined while their part is not drawn, for example because another tab is
   * open. refresh() relies on that to skip it.
   */
  private readonly summary = viewChild(CampaignSummaryComponent);
  private readonly inbox = viewChild(CampaignInboxComponent);
  private readonly list = viewChild(LiveListComponent);
  private readonly realtime = inject(RealtimeService);
  /**
   * Emits the id at each opening, so that ngOnInit() can join the channel of that campaign.
   */
  private readonly opened$ = new Subject<string>();
  /** The id of the campaign in the address. */
  private wanted?: string;
  /** The campaign did not open, or only in part. The page is kept, and its address is the same when somebody comes back for it. */
  private hasFailed = false;
  /** Ends when changes by others may cause the next reading of the figures. */
  private rest = Promise.resolve();
  /** The id of the campaign that is shown. Its tab stays open when it is read again. */
  private shownId?: string;

  protected readonly title = computed(() => {
    // Reading the version makes this value depend on the translations, so the title is worked out
    // again when they change. The result of the call is not needed.
    this.translate.version();
    return translateStoredText(this.campaign()?.title ?? '');
  });
  /**
   * Before there is a campaign, kindOf() gets an empty object instead of undefined.
   */
  protected readonly kind = computed(() => kindOf(this.campaign() ?? ({} as MissionDescription)));
  protected readonly shownTabs = computed((): PageTab[] => {
    this.translate.version();
    return this.tabs().map(({ title, value }) => ({ title: this.translate.get(title), value }));
  });
  /**
   * Depends on the open tab as well as on the campaign, because actionsOn() offers the import of
   * answers for 'history' alone.
   */
  protected readonly actions = computed(() => this.actionsOn(this.campaign()));
  protected readonly canRemind = computed(() => {
    const campaign = this.campaign();
    const isRunning = campaign?.active && !campaign.archived && !campaign.hasWorkflow && isRegularCampaign(campaign);
    return Boolean(isRunning && this.rights.canUserPublishOrEdit(campaign));
  });
  protected readonly tableauPath = computed(() => `todo_analytics/todo_analytics?campaign_id=${this.campaign()?._id}`);
  /** The list stays with its search and its ticks while the campaign is read again. */
  protected readonly listName = computed(() => `${this.campaign()?._id}/${this.selectedTab()?.value}`);
  /** The list of the open tab, for tabs that show only a list. */
  protected readonly shownList = computed((): LiveList | undefined => {
    // All are read before the switch, so a new period works out the list again, even on a tab that
    // does not use it.
    const [campaign, period, host] = [this.campaign(), this.period(), this.menuPageEl];
    if (!campaign) return undefined;
    switch (this.selectedTab()?.value) {
      case 'received':
        return this.tables.received(campaign, host);
      case 'history':
        return this.tables.answers(campaign, period, host);
      case 'historymission':
        return this.tables.doneTodos(campaign, host);
      // Tabs with their own component, such as the summary and the inbox, have no list here.
      default:
        return undefined;
    }
  });

  override ngOnInit(): void {
    super.ngOnInit();
    const changes = this.lists.changesOf(() => this.campaign()?._id);
    // switchMap leaves the channel of the former campaign when another one is opened.
    const byOthers = this.opened$.pipe(switchMap((id) => this.realtime.join(campaignChannel(id))));
    // Each change starts the wait of 500 ms again, so a burst leads to one reading after its last
    // change.
    const news = merge(changes, byOthers).pipe(debounceTime(TOGETHER));
    // The first news passes at once, and the latest of those that come during the pause passes at
    // its end. The handler below runs before throttle asks for the pause, so `this.rest` belongs
    // to the reading that has just begun. An event from `changes` ends the pause early, so those
    // do not wait for it to run out.
    const rested = throttle(() => merge(this.rest, changes), { leading: true, trailing: true });
    this.addSubscription(news.pipe(rested), () => (this.rest = this.onChange()));
    this.addSubscription(this.utils.campaignEdited$, (changed) => {
      const campaign = this.campaign();
      // Changes that the user has made on this page are shown already.
      if (changed._id === campaign?._id && changed !== campaign) this.fallBehind();
    });
    // Stays last: `opened$` keeps no past values, so an id that open() sent before the
    // subscriptions above would be lost, and the channel would not be joined.
    this.followAddress(['id'], ({ id }) => id && void this.open(id));
  }

  protected goToCampaigns(): void {
    void this.router.navigateByUrl(`/menu/${this.kind() === 'kanban' ? 'kanban' : 'campaigns'}`);
  }

  protected remind(): void {
    // Without a second argument, attempt() uses 'remind' as the name of the deed.
    void this.attempt((campaign) => this.utils.remindCampaign(campaign));
  }

  protected onShowMore(event: Event): void {
    void openActionSheet(this.actions(), '', {}, event.currentTarget as Element, event, 'below');
  }

  protected onDates(filter: DateFilter | null): void {
    this.dates.set(filter ?? undefined);
    const campaign = this.campaign();
    // Figures belong to one period, so another period gets a new object rather than a new reading
    // of the old one. No stats are passed, so they are read for these dates.
    if (campaign) this.figures.set(this.count(campaign, this.dates()));
  }

  protected async refresh(): Promise<void> {
    // Also for the tab of the answers, which draws its charts when it is opened.
    this.charts.expire();
    // Parts that are not drawn add undefined, which Promise.all accepts. One failing part rejects
    // the whole, and the caller deals with it.
    await Promise.all([this.figures()?.read(), this.summary()?.refresh(), this.inbox()?.refresh(), this.list()?.refresh()]);
  }

  /** Shows the photos of one answer over the whole screen. */
  protected async onPhotoSelect(event: Event): Promise<void> {
    const { data, colDef, index = 0 } = (event as CustomEvent<PhotoPress>).detail;
    // Must come before the first await, because the browser decides on its default action as soon
    // as the handlers have returned.
    event.preventDefault();
    // Cuts the path into the value off the field name, as photos are looked up by the bare name:
    // 'shelf.value.2' and 'shelf.value' both become 'shelf'.
    const name = colDef.fieldDefinition.name.replace(/\.value(?:\.\d+)?$/, '');
    const filters = [[is('missiondataRef', 'eq', data._id), is('name', 'eq', name)]];
    await this.busy(async () => {
      // `index` counts within this order, so the slides must keep it to open at the photo that was
      // pressed.
      const sorts = [{ colId: 'multiIndex', sort: 'asc' }];
      const photos = await firstValueFrom(
        this.broker.getAll<Photo>({ collectionName: 'photos', filters, sorts, limit: -1, noCount: true }),
      );
      // Besides admins and managers, the user who gave the answer may draw on its photos.
      const canAnnotate = this.authentication.hasRoles(['admin', 'manager']) || data.userRef === this.session.userId;
      const items = photos.map((photo) => ({ ...photo, submitView: 'tools', display: 'standard' })) as SlidesRecord[];
      if (items.length) void this.utils.showSlidesMedia({ items, index, canAnnotate, canFlag: false, isReadonly: false });
    });
  }

  protected override onSeen(isOnScreen: boolean): void {
    // open() clears the flag, so one failure leads to one new attempt. A campaign that opened well
    // is not read again here.
    if (isOnScreen && this.hasFailed && this.wanted) void this.open(this.wanted);
  }

  protected override onNetworkChange(): void {
    super.onNetworkChange();
    // Coming back online counts as being seen again, but a page that is off screen still waits
    // until it is shown.
    if (!this.isOffline()) this.onSeen(this.isOnScreen());
  }

  /** Reads the campaign again. The tab and the period that the user has chosen stay. */
  protected override onBack({ isOld }: Back): void {
    if (isOld) void Promise.all([this.readAgain(), this.refresh()]);
  }

  /**
   * The quiet counterpart of open(): the campaign stays visible meanwhile, and an error is logged
   * without a dialog.
   */
  private async readAgain(id = this.campaign()?._id): Promise<void> {
    if (!id) return;
    try {
      const campaign = await firstValueFrom(this.broker.getById<MissionDescription>('missiondescriptions', id, ['*']));
      await this.utils.syncTranslations(true, null, false, [id]);
      // The user may have gone to another campaign during the two waits, which this answer must
      // not replace. A null answer changes nothing.
      if (campaign && id === this.campaign()?._id) this.campaign.set(campaign);
    } catch (error) {
      this.log.error('A campaign is shown as it was.', error);
    }
  }

  private async onChange(): Promise<void> {
    // Off screen no figures are read, and there is no pause to keep.
    if (!this.isOnScreen()) return this.fallBehind();
    const start = performance.now();
    // After a failure, the next change brings the figures.
    await this.refresh().catch(() => undefined);
    // The pause grows with the load: after a reading of 2 seconds it lasts 6, so the next reading
    // for others starts about 8 seconds after this one began.
    await new Promise((resolve) => setTimeout(resolve, REST * (performance.now() - start)));
  }

  /**
   * Shows what was handed over at once, then replaces it with the campaign that is read. Each wait
   * is followed by a comparison with `wanted`, because the address may have changed in the
   * meantime.
   */
  private async open(id: string): Promise<void> {
    this.wanted = id;
    this.hasFailed = false;
    this.opened$.next(id);
    // Must be noted before the signal is emptied in the next line.
    const wasOpen = Boolean(this.campaign());
    this.campaign.set(undefined);
    this.figures.set(undefined);
    const begun = this.start.take(id);
    // The figures are requested at the same time as the campaign.
    const stats = begun ? undefined : this.askStats(id);
    if (begun) this.show(begun.campaign, begun.figures);
    // The page may still show another campaign, which must disappear under this address.
    if (wasOpen) this.cd.detectChanges();
    try {
      const campaign = await firstValueFrom(this.broker.getById<MissionDescription>('missiondescriptions', id, ['*']));
      // A later call of open() has taken over and sets the state itself.
      if (id !== this.wanted) return;
      if (!campaign) return void (await this.leave());
      // With the same kind, the tabs, the period and the figures that are already loading stay,
      // and just the record is renewed. Another kind can have other tabs, so everything is set up
      // again, as it is when nothing was handed over.
      if (begun && kindOf(begun.campaign) === kindOf(campaign)) this.campaign.set(campaign);
      else this.show(campaign, this.count(campaign, firstDatesOf(campaign), stats));
      await this.utils.syncTranslations(true, null, false, [id]);
    } catch (error) {
      if (id !== this.wanted) return;
      // Set before the check of the screen, so that a page that failed in the background tries
      // again when it is seen.
      this.hasFailed = true;
      if (!this.isOnScreen()) return;
      await this.utils.showGenericError(error);
      // A campaign that was handed over stays readable after the error. Without one the page would
      // be empty, so the user goes back to the list, unless another address was opened while the
      // error was shown.
      if (id === this.wanted && !this.campaign()) this.goToCampaigns();
    }
  }

  /** The campaign does not exist, or the user may not see it. */
  private async leave(): Promise<void> {
    this.campaign.set(undefined);
    // Somebody who returns to the same address gets a new look, since the campaign may be there by
    // then.
    this.hasFailed = true;
    if (!this.isOnScreen()) return;
    this.goToCampaigns();
    await this.dialog.alert('CAMPAIGNS', 'CAMPAIGNISGONE', 'warning', 'energized');
  }

  private show(campaign: MissionDescription, figures: CampaignFigures): void {
    this.dates.set(firstDatesOf(campaign));
    this.campaign.set(campaign);
    this.figures.set(figures);
    // The open tab is kept for the same campaign only. Reading campaign 'one' again on 'history'
    // ends on 'history', while another campaign starts without a preference. This has to happen
    // before `shownId` and the tabs are replaced.
    const before = this.shownId === campaign._id ? this.selectedTab()?.value : undefined;
    this.shownId = campaign._id;
    this.tabs.set(tabsOf(campaign));
    this.initSelectedTab(this.tabs().find(({ value }) => value === before));
  }

  private askStats(id: string): Promise<CampaignStats | undefined> {
    // The service takes a list of ids, so the answer for the one id is the first entry, which may
    // be missing.
    const asked = firstValueFrom(this.missiondescriptions.getStats([id])).then(([found]) => found?.campaignStats);
    // An error is handled where the figures are shown. If they are never shown, it does not matter.
    asked.catch(() => undefined);
    // Callers get the promise that can still fail; the catch above sits on a side branch and
    // merely keeps an unused failure from being reported as unhandled.
    return asked;
  }

  /** `stats` are figures for all time, so they are not used for a period. */
  private count(
    campaign: MissionDescription,
    dates: DateFilter | undefined,
    stats?: Promise<CampaignStats | undefined>,
  ): CampaignFigures {
    // The object is returned while its reading is still under way, so the page does not wait for
    // the figures.
    const figures = this.start.figuresOf(campaign, dates);
    void figures.read(dates ? undefined : stats);
    return figures;
  }

  /**
   * Works out the menu from the rights and the state of the campaign. The helper returns a list of
   * one entry or none, so spreading it leaves out what is not allowed. The work gets the campaign
   * that is open when the entry is pressed, since attempt() looks it up then.
   */
  private actionsOn(campaign?: MissionDescription): ButtonConfig[] {
    if (!campaign) return [];
    const { utils } = this;
    const action = (isVisible: boolean, text: string, icon: string, work: (campaign: MissionDescription) => unknown) =>
      isVisible ? [menuEntry(text, icon, () => this.attempt(work, text))] : [];
    const mayChange = this.rights.canUserPublishOrEdit(campaign);
    // Includes the right to change, so the entries below that test `isRegular` need not ask for it
    // again.
    const isRegular = mayChange && isRegularCampaign(campaign);
    // The members of a board work on it, and change its form there.
    const isBoard = kindOf(campaign) === 'kanban';
    return [
      ...action(mayChange, 'ZUVEXAEDIT', 'pen', (it) =>
        isBoard ? utils.renameBoard(it) : this.router.navigateByUrl(`/menu/campaigneditor/${it._id}?fromCampaignPage=true`),
      ),
      ...action(this.rights.canManagePermissions(campaign), isBoard ? 'INVITEPEOPLE' : 'MANAGEPERMISSIONS', 'users', (it) =>
        isBoard ? utils.inviteToBoard(it) : utils.onManagePermissions(it),
      ),
      ...action(isRegular && Boolean(campaign.active) && !campaign.archived, 'PAUSECAMPAIGN', 'pause', (it) =>
        utils.pauseCampaign([it]),
      ),
      // Also for recurring campaigns that were paused in the list.
      ...action(mayChange && Boolean(campaign.archived), 'RESUMECAMPAIGN', 'play', (it) => utils.resumeCampaign([it])),
      ...action(isRegular, 'ARCHIVEDMISSIONS', 'archive', (it) => this.lists.showArchived(it)),
      ...action(mayChange, 'ARCHIVECAMPAIGN', 'archive', async (it) => {
        // Stays on the page if the archiving did not go through.
        if (await utils.archiveCampaign([it])) this.goToCampaigns();
      }),
      ...action(isRegular && this.selectedTab()?.value === 'history', 'UPDATEDATABYEXCEL', 'import', (it) => this.import(it)),
    ];
  }

  private async import(campaign: MissionDescription): Promise<void> {
    const answer = await this.utils.showImportFileForm('missiondatas', 'ANSWERS');
    const document = answer?.data?.document;
    // There is no document when the form was closed without a file.
    if (!document) return;
    // This field carries a whole exchange address here instead of the name of a collection, hence
    // `doNotSuffixUrl` below.
    const collectionName = exchangeUrl('import', campaign);
    await this.utils.afterImport({ data: { document }, collectionName, doNotSuffixUrl: true });
  }

  /**
   * Runs one deed on the open campaign and then renews the page. The key joins deed and id, such
   * as 'PAUSECAMPAIGN' and 'one', so different deeds do not block each other.
   */
  private async attempt(work: (campaign: MissionDescription) => unknown, deed = 'remind'): Promise<void> {
    const campaign = this.campaign();
    if (!campaign) return;
    await this.actOnce(async () => {
      await work(campaign);
      // The user may have opened another campaign during the work, which must not be overwritten
      // by this one.
      if (campaign._id !== this.campaign()?._id) return;
      // The work may have changed the record in place, and a signal ignores being set to the same
      // object. The copy makes everything computed from it run again. During the work the object
      // stays the same, which is how ngOnInit() tells the user's own edits from others.
      this.campaign.set({ ...campaign });
      await this.refresh();
    }, deed + campaign._id);
  }
}

/**
 * The detail of the event for a pressed photo. Without an index, the slides open at the first one.
 */
interface PhotoPress {
  data: MissionData;
  colDef: { fieldDefinition: FormField };
  index?: number;
}

/**
 * The values must match those in `shownList` and actionsOn(). A to-do gets 'historymission', which
 * lists done to-dos, where other campaigns get 'history' with their answers.
 */
function tabsOf(campaign: MissionDescription): PageTab[] {
  const isTodo = campaign.type === 'todo';
  // The value defaults to the title in lower case, so 'SUMMARY' becomes 'summary'. A tab that is
  // not there gives an empty list, which vanishes when spread.
  const tab = (title: string, value = title.toLowerCase(), isThere = true): PageTab[] => (isThere ? [{ title, value }] : []);
  return [
    ...tab('SUMMARY'),
    ...tab('INBOX', 'inbox', isRegularCampaign(campaign)),
    ...tab('RECEIVED', 'received', kindOf(campaign) === 'request'),
    ...tab('ANALYSIS'),
    ...tab('ANALYTICS', 'analysistableau', isTodo),
    ...tab('HISTORY', isTodo ? 'historymission' : 'history'),
  ];
}
