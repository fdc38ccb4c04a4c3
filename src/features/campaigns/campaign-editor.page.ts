/** The settings of a campaign before it is published: which are complete and which are missing, beside the form as stores will see it. */
import { CUSTOM_ELEMENTS_SCHEMA, Component, computed, inject, signal } from '@angular/core';
import type { EntityBase } from '@contract/wire';
import { FormCreatorService } from '@core/services/form-creator.service';
import { TranslatePipe } from '@core/services/translate.pipe';
import { loadElement } from '@design-system/element-registry';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-loader';
import { type ButtonConfig, menuEntry } from '@helpers/actions';
import { Latest } from '@helpers/async';
import { formatDate } from '@helpers/dates';
import { nextRecurrenceDate } from '@helpers/recurrence';
import { openActionSheet } from '@design-system/foundation/overlays/presenters';
import '@design-system/widgets/menus/zux-breadcrumbs';
import '@design-system/widgets/zux-header';
import '@design-system/widgets/zux-ion-content';
import '@design-system/widgets/zux-navbar';
import '@design-system/widgets/zux-tooltip';
import { AppFormDynamicComponent } from '@forms/app/app-form-dynamic';
import '@forms/creator/zux-form-creator-live-preview';
import { todoPages } from '@forms/todos/todo-pages';
import { translateStoredText } from '@helpers/text';
import { traitsOf } from '@models/form-definition/campaign-types';
import type { MissionDescription } from '@models/mission-description.model';
import { BasePage } from '@shell/pages/base.page';
import { FullscreenButtonComponent } from '@shell/pages/fullscreen-button.component';
import '@design-system/foundation/components/zux-icon-button';
import type { Back } from '@shell/pages/standing-pages';
import { firstValueFrom } from 'rxjs';
import { CampaignRights } from './campaign-rights';
import { type CampaignSection, type EditedCampaign, mainSectionsOf } from './campaign-sections';
import './elements/zux-campaign-editor-recap';
import './elements/zux-campaign-heading';
import { PublicationFlows } from './publication.flows';

/**
 * A button in the header as `buttonsFor` describes it. `text` is a key for translation.
 */
interface HeaderButton {
  text: string;
  fill: 'transparent' | 'outline' | 'solid';
  handler(): unknown;
}
type Query = { where?: object };

/**
 * The options of the toast about recurrence. The message is added where it is shown.
 */
const TOLD = { cssClass: 'app-color', position: 'top', duration: 6000, closable: true, closeButtonText: 'ZUVEXAOK' };
/**
 * Where the page goes when there is no page to return to, or no campaign to show.
 */
const LIST = '/menu/campaigns';

/**
 * Everything on the page derives from `selectedCampaign`. `open` fills it through `initCampaign`,
 * and each edit runs through `attempt` and ends in `show`, which replaces it. Reads and edits can
 * overlap, so two guards decide which answer still counts: `opening` for a change of address, and
 * `readingAgain` for a refresh in the background.
 */
@Component({
  selector: 'campaign-editor-page',
  host: { class: 'page single-column' },
  imports: [AppFormDynamicComponent, FullscreenButtonComponent, TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  templateUrl: './campaign-editor.page.html',
  styleUrl: './campaign-editor.page.css',
})
export class CampaignEditorPageComponent extends BasePage {
  protected readonly isWeb = this.coreConfig.isWeb();
  /** Set to a new object after each change, since the elements that show it compare objects by identity. */
  protected readonly selectedCampaign = signal<EditedCampaign | undefined>(undefined);
  /**
   * True once the campaign of the current address is shown. `open` sets it back to false while
   * another one is read.
   */
  protected readonly isInit = signal(false);
  /**
   * `start` returns a test that holds until the next start, so a slow answer for a former address
   * can be recognised and dropped.
   */
  private readonly opening = new Latest();
  /**
   * Separate from `opening`, because `show` drops it: a refresh that began before a save must not
   * put the older campaign back.
   */
  private readonly readingAgain = new Latest();
  /** The campaign did not open. The page is kept, and its address is the same when somebody comes back for it. */
  private hasFailed = false;
  protected readonly slidesTodo = todoPages('Todo');
  protected readonly slidesTodoTask = todoPages('TodoTask');
  private readonly formCreator = inject(FormCreatorService);
  private readonly rights = inject(CampaignRights);
  private readonly publications = inject(PublicationFlows);

  protected readonly title = computed(() => translateStoredText(this.selectedCampaign()?.title ?? ''));
  /**
   * These three read the signal through `isAllowed`, so they follow the campaign, and are false
   * while none is loaded.
   */
  private readonly isOwner = computed(() => this.isAllowed((campaign) => this.rights.canManagePermissions(campaign)));
  protected readonly mayEdit = computed(() => this.isAllowed((campaign) => this.rights.canEdit(campaign)));
  /**
   * Somebody who passes the wider check for publishing or editing but not `canEdit`. The form
   * creator is told so when it opens.
   */
  protected readonly isTranslator = computed(
    () => !this.mayEdit() && this.isAllowed((campaign) => this.rights.canUserPublishOrEdit(campaign)),
  );
  protected readonly headerButtons = computed(() => this.buttonsFor(this.selectedCampaign()));

  override ngOnInit(): void {
    super.ngOnInit();
    // The router can keep this component for another campaign and only change the parameter, so
    // opening hangs on the parameters and not on the creation of the page.
    this.addSubscription(this.route.params, ({ id }) => void this.open(id as string | undefined));
    // Only for edits made elsewhere while this page is kept off screen. The page sends the same
    // event after its own edits, but is on screen then and already shows the result.
    this.addSubscription(this.utils.campaignEdited$, ({ _id }) => {
      if (_id === this.selectedCampaign()?._id && !this.isOnScreen()) this.fallBehind();
    });
    // It is published after the answer.
    this.whenOutdated(['missiondescriptions'], () => this.readAgain());
  }

  /**
   * Tries again when the user comes back to a page whose campaign did not open. The id comes from
   * the route, since a failed opening may have left no campaign to take it from.
   */
  protected override onSeen(isOnScreen: boolean): void {
    if (isOnScreen && this.hasFailed) void this.open(this.route.snapshot.params['id'] as string);
  }

  /**
   * Stores that were written elsewhere change only the count, so the campaign itself is not read
   * again for them.
   */
  protected override onBack(back: Back): void {
    super.onBack(back);
    if (!back.isOld && back.written.has('locations')) void this.initStoreCount();
  }

  /** What was saved meanwhile is newer than this answer. */
  private async readAgain(): Promise<void> {
    const { _id } = this.selectedCampaign() ?? {};
    try {
      // If a save is shown while this read is under way, `show` drops the guard, and
      // `initCampaign` then leaves the newer campaign in place.
      if (_id) await this.initCampaign(_id, this.readingAgain.start());
    } catch (error) {
      this.log.error('A campaign is shown as it was.', error);
    }
  }

  /**
   * Goes back normally only if there is history within the app. A page opened straight from its
   * address goes to the campaign's own page when `fromCampaignPage` is set and the campaign is
   * loaded, and otherwise to the list.
   */
  override goBack(): void {
    if (history.length > 2 && history.state) return super.goBack();
    const isFromCampaign = this.getQueryParams()['fromCampaignPage'] && this.selectedCampaign();
    void this.router.navigateByUrl(isFromCampaign ? `/menu/campaign/${this.selectedCampaign()?._id}` : LIST);
  }

  protected goToCampaigns(): void {
    void this.router.navigateByUrl(LIST);
  }

  protected onSectionEdit(section: CampaignSection): Promise<void> {
    const { utils } = this;
    if (section === 'content') return this.onShowFormCreator();
    // Bound to `utils`, because they are called below as members of this object and would
    // otherwise get it as their `this`.
    const editors = {
      audience: utils.showCampaignAudience.bind(utils),
      people: utils.showCampaignPeople.bind(utils),
      report: utils.showCampaignReport.bind(utils),
      schedule: utils.showCampaignSchedule.bind(utils),
      settings: utils.showCampaignSettings.bind(utils),
    };
    return this.attempt(async (campaign) => {
      const saved = await editors[section](campaign);
      // Nothing was saved, for instance because the dialog was closed, so the page stays as it is.
      if (!saved) return;
      this.show(saved);
      // Only the audience affects who may read the texts and how many stores there are. The
      // translations are not waited for, since that method handles its own errors.
      if (section !== 'audience') return;
      void this.updateCampaignTranslations(saved);
      await this.initStoreCount();
    });
  }

  protected onEdit(): Promise<void> {
    return this.attempt(async (campaign) => {
      const saved = await this.utils.showCampaignEdit(campaign);
      if (saved) this.show(saved);
    });
  }

  /** Opens the form creator, which saves the form itself. The page only shows what it gives back. */
  protected onShowFormCreator(): Promise<void> {
    return this.attempt(async (campaign) => {
      // The creator gets a copy, so fields that it sets directly do not appear on the page before
      // it gives them back.
      const closed = await this.utils.showFormCreator({ ...campaign }, this.isTranslator());
      const { savedStateFromFormCreator, missionDescription } = closed?.data ?? {};
      const stored = (missionDescription ?? savedStateFromFormCreator) as EditedCampaign | undefined;
      if (!stored) return;
      // Laid over the former campaign, so fields that the creator did not return are kept. The
      // event follows, because it sends the object that was just shown.
      this.show({ ...campaign, ...stored });
      this.utils.campaignEdited$.emit(this.selectedCampaign() as EntityBase);
    });
  }

  protected onPreviewed(): Promise<void> {
    return this.attempt((campaign) => this.utils.showFormCreatorLivePreview(campaign.slides ?? [], campaign));
  }

  protected onShowMore(event: Event): void {
    const campaign = this.selectedCampaign();
    if (!campaign) return;
    // Gives a list of one entry or none, so that entries without permission vanish when the lists
    // are spread together.
    const button = (text: string, icon: string, handler: () => unknown, isVisible = true): ButtonConfig[] =>
      isVisible ? [menuEntry(text, icon, handler)] : [];
    const buttons = [
      ...button('ZUVEXAEDIT', 'pen', () => this.onEdit(), this.mayEdit()),
      ...button('MANAGEPERMISSIONS', 'users', () => this.onManagePermissions(), this.isOwner()),
      ...button('DASHBOARD', 'dashboard', () => this.router.navigateByUrl(`/menu/campaign/${campaign._id}`)),
    ];
    void openActionSheet(buttons, '', {}, event.currentTarget as Element, event, 'below');
  }

  private onManagePermissions(): Promise<void> {
    return this.attempt(async (campaign) => {
      await this.utils.onManagePermissions(campaign);
      // The flow returns nothing that is used here, so the same campaign is shown again. `show`
      // copies it, and the new identity makes the elements look at it once more. `onActivate` does
      // the same.
      this.show(campaign);
    });
  }

  /** Publishes the campaign. The flow asks the user, and shows the progress. */
  private onPublish(): Promise<void> {
    return this.attempt(async ({ _id }) => {
      // Somebody else may have changed the campaign since it was opened.
      const isThere = await this.initCampaign(_id);
      const campaign = this.selectedCampaign();
      if (!isThere || !campaign) throw new Error('CAMPAIGNISGONE');
      await this.utils.generateSingleCampaign(campaign);
      await this.initCampaign(_id);
    }, 'publish');
  }

  private onResume(): Promise<void> {
    return this.attempt(async (campaign) => {
      // Read again rather than patched on the page, and only if the flow reports that the campaign
      // was resumed.
      if (await this.utils.resumeCampaign([campaign])) await this.initCampaign(campaign._id);
    });
  }

  private onActivate(): Promise<void> {
    return this.attempt(async (campaign) => {
      await this.utils.activateCampaign(campaign);
      this.show(campaign);
    });
  }

  private onToggleRecurrenceActivation(): Promise<void> {
    return this.attempt(async (campaign) => {
      // Completeness matters only for switching on. A campaign that has become incomplete can
      // still be switched off.
      if (!campaign.recurring && !(await this.publications.isComplete(campaign))) return;
      // Switching on also takes the campaign out of the archive and clears `recurrenceStopped`.
      // Switching off changes just the two flags. Only these fields and the id are sent, and the
      // page shows them after the backend has accepted them.
      const changes = campaign.recurring
        ? { active: false, recurring: false }
        : { active: true, recurring: true, archived: false, recurrenceStopped: null };
      await firstValueFrom(this.broker.patch('missiondescriptions', { _id: campaign._id, ...changes }));
      this.show({ ...campaign, ...changes });
      this.utils.campaignEdited$.emit(this.selectedCampaign() as EntityBase);
      void this.dialog.toast({ ...TOLD, message: this.messageAbout(this.selectedCampaign()) });
    });
  }

  /**
   * Three outcomes: switched off, switched on with the next date, or switched on although the
   * recurrence has no date left. It must be called after `show`, since it reads the new value of
   * `active`.
   */
  private messageAbout({ active, recurrence }: Partial<EditedCampaign> = {}): string {
    if (!active) return this.translate.get('RECURRENCEDEACTIVATED');
    const next = recurrence && nextRecurrenceDate(recurrence);
    return next
      ? this.translate.get('RECURRENCEACTIVATED', { date: formatDate(next, 'dddd L') })
      : this.translate.get('RECURRENCEACTIVATEDENDED');
  }

  /**
   * The buttons in the order of the header. Publishing requires that the campaign is neither
   * archived nor recurring and starts by being published, so it does not appear beside resuming,
   * the switch for recurrence or activating.
   */
  private buttonsFor(campaign?: EditedCampaign): HeaderButton[] {
    if (!campaign) return [];
    const { active, archived, recurring, recurrence, campaignStats } = campaign;
    const { start } = traitsOf(campaign);
    const button = (isVisible: boolean, text: string, handler: () => unknown, fill: HeaderButton['fill'] = 'solid') =>
      isVisible ? [{ text, handler, fill }] : [];
    const isRunning = [active, recurring].includes(true);
    const mayPublish = this.rights.canUserPublishOrEdit(campaign);
    // Affects only the look. An incomplete campaign keeps its button to publish, but outlined. A
    // campaign that is live gets "REPUBLISH", which is outlined even when everything is valid.
    const isReady = mainSectionsOf(campaign).every(({ isValid }) => isValid);
    const publish = campaignStats?.status === 'live' ? 'REPUBLISH' : 'PUBLISH';
    return [
      // "Save" only closes the page: each part was saved by its own dialog. On the phone the arrow in the header does the same.
      ...button(this.isWeb, isRunning || !mayPublish ? 'ZUVEXACLOSE' : 'SAVEASDRAFT', () => this.goBack(), 'transparent'),
      ...button(
        mayPublish && start === 'published' && !recurrence && !archived,
        publish,
        () => this.onPublish(),
        isReady && publish === 'PUBLISH' ? 'solid' : 'outline',
      ),
      ...button(mayPublish && Boolean(archived), 'RESUMECAMPAIGN', () => this.onResume()),
      ...button(mayPublish && Boolean(recurrence), recurring ? 'DEACTIVATE' : 'ACTIVATE', () =>
        this.onToggleRecurrenceActivation(),
      ),
      ...button(mayPublish && start === 'activated' && !active && !recurrence, 'ACTIVATE', () => this.onActivate()),
    ];
  }

  private async open(id?: string): Promise<void> {
    if (!id) return;
    // Started before the check for the same id. Going from one campaign to another and quickly
    // back thus also makes the answer for the one in between void.
    const isLatest = this.opening.start();
    this.hasFailed = false;
    // The campaign is already there, so it is shown without reading it again.
    if (id === this.selectedCampaign()?._id) return this.isInit.set(true);
    this.isInit.set(false);
    // Emptied at once, so that the former campaign, its title and its buttons are not seen under
    // the new address.
    this.selectedCampaign.set(undefined);
    try {
      const isThere = await this.initCampaign(id, isLatest);
      if (!isLatest()) return;
      // A campaign that does not exist sends the user to the list, but only if the page is on
      // screen. Otherwise it just remembers the failure, and `onSeen` tries again later.
      this.hasFailed = !isThere;
      if (!isThere) return this.isOnScreen() ? this.goToCampaigns() : undefined;
      this.isInit.set(true);
      if (this.getQueryParams()['openCreator']) await this.onShowFormCreator();
    } catch (error) {
      // A failure of an outdated opening concerns nobody any more, and must not mark the current
      // one as failed.
      if (!isLatest()) return;
      this.hasFailed = true;
      if (!this.isOnScreen()) return;
      await this.utils.showGenericError(error);
      // Asked again, because another campaign may have been opened while the error was being
      // shown.
      if (isLatest()) this.goToCampaigns();
    }
  }

  /** Reads the campaign; false when it does not exist. */
  private async initCampaign(id: string, isWanted = () => true): Promise<boolean> {
    const campaign = await firstValueFrom(this.broker.getById<EditedCampaign>('missiondescriptions', id, ['*'], ['creator']));
    if (!campaign) return false;
    // The texts are fetched before the campaign is shown, since the title is translated as soon as
    // the signal changes.
    await this.utils.syncTranslations(true, null, false, [id]);
    // True although nothing is shown: the campaign exists, and the answer is merely outdated.
    // False is kept for a missing campaign, which callers treat as a failure.
    if (!isWanted()) return true;
    this.show(campaign);
    // After `show`, because the count takes its query from the campaign on the page.
    await this.initStoreCount();
    return true;
  }

  /** The number of stores, only to be shown: it is counted again wherever it matters. */
  private async initStoreCount(): Promise<void> {
    const query = this.selectedCampaign()?.storesQuery?.query as Query | undefined;
    if (!query) return;
    const total = await firstValueFrom(
      this.broker.getCountQuery('locations', query as Parameters<typeof this.broker.getCountQuery>[1]),
    ).catch(() => undefined);
    // Read again after the wait, since the campaign may have been replaced during the count. The
    // total is kept only if the query is still the very same object, which a plain `show` of the
    // same campaign preserves. Zero is a valid total, so a failed count is recognised by
    // undefined.
    const campaign = this.selectedCampaign();
    if (total === undefined || !campaign?.storesQuery || campaign.storesQuery.query !== query) return;
    // Set directly and not through `show`, which would drop a refresh that is still under way,
    // although only a number has changed.
    this.selectedCampaign.set({ ...campaign, storesQuery: { ...campaign.storesQuery, total } });
  }

  /** Gives the campaign's translations its groups, so that everybody who gets the missions can read their texts. */
  private async updateCampaignTranslations({ _id, group = [] }: MissionDescription): Promise<void> {
    // Errors end here in the log, because the audience itself is already saved and the caller does
    // not wait.
    try {
      const { data } = await this.formCreator.getAllTranslations('eq', 'missionDescriptionRef', _id);
      // Groups are only added: a text with groups a and b, in a campaign with b and c, ends up
      // with a, b and c. The set removes the duplicate.
      const shared = data.map((entry) => ({
        ...entry,
        group: [...new Set([...((entry as { group?: string[] }).group ?? []), ...group])],
      }));
      if (shared.length) await this.formCreator.upsertSelectedTranslations(shared);
    } catch (error) {
      this.log.error('The texts of a campaign keep their former readers.', error);
    }
  }

  /**
   * The way for a read or saved campaign onto the page. It makes a pending refresh void, and
   * copies the object, so that even a campaign that was changed in place counts as new.
   */
  private show(campaign: EditedCampaign): void {
    this.readingAgain.drop();
    // Loaded only for campaigns of this type. Nothing waits for it, so the campaign may be shown
    // before the element is ready.
    if (campaign.type === 'todo') void loadElement('zux-mission-todo');
    this.selectedCampaign.set({ ...campaign });
  }

  /**
   * Runs an action on the campaign as it is at the click, and does nothing while none is loaded.
   * The key joins the deed and the id, so for `actOnce` all changes to one campaign are the same
   * deed, while publishing it is another.
   */
  private async attempt(work: (campaign: EditedCampaign) => unknown, deed = 'change'): Promise<void> {
    const campaign = this.selectedCampaign();
    if (campaign) await this.actOnce(() => work(campaign), deed + campaign._id);
  }

  /**
   * Without a campaign the answer is no, so a page that is still loading offers nothing that needs
   * permission.
   */
  private isAllowed(test: (campaign: MissionDescription) => boolean): boolean {
    const campaign = this.selectedCampaign();
    return campaign !== undefined && test(campaign);
  }
}
