/** What came back of a campaign: its numbers, and the missions behind each of them, to be judged from here. */
import { CUSTOM_ELEMENTS_SCHEMA, Component, computed, inject, signal } from '@angular/core';
import type { CampaignStats } from '@contract/campaign.procedures';
import { MissionDescriptionsService } from '@core/services/missions/missiondescriptions.service';
import { TranslatePipe } from '@core/services/translate.pipe';
import { formatNumber } from '@design-system/foundation/helpers/format';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-icon';
import '@design-system/foundation/components/zux-loader';
import { type ButtonConfig, menuEntry } from '@design-system/foundation/helpers/actions';
import { openActionSheet } from '@design-system/foundation/overlays/presenters';
import '@design-system/widgets/menus/zux-breadcrumbs';
import '@design-system/widgets/zux-header';
import '@design-system/widgets/zux-ion-content';
import '@design-system/widgets/zux-navbar';
import { is } from '@models/filters';
import type { Mission } from '@models/mission.model';
import type { MissionDescription } from '@models/mission-description.model';
import type { GridSettings } from '@shell/grid/grid-inputs';
import { BasePage } from '@shell/pages/base.page';
import { FullscreenButtonComponent } from '@shell/pages/fullscreen-button.component';
import { IconButtonComponent } from '@shell/pages/icon-button.component';
import { type LiveList, LiveListComponent } from '@shell/pages/live-list.component';
import { rowsOf } from '@shell/pages/live-rows';
import { verdictsOnAll } from '@shell/pages/mission-verdicts';
import { debounceTime, firstValueFrom, merge } from 'rxjs';
import { CampaignRights, isRegularCampaign } from './campaign-rights';

const finished = is('status', 'eq', 'finished');

/** In the order in which missions pass through them. */
const PLACES = {
  AVAILABLE: { count: 'availableCount', filters: [is('status', 'inq', [null])] },
  BOOKED: { count: 'bookedCount', filters: [is('status', 'eq', 'booked')] },
  TOBEVALIDATED: { count: 'toValidateCount', filters: [finished, is('validated', 'nin', [true, false])] },
  VALIDATED: { count: 'validatedCount', filters: [finished, is('validated', 'eq', true)] },
  REJECTED: { count: 'rejectedCount', filters: [finished, is('validated', 'eq', false)] },
} as const;
type Place = keyof typeof PLACES;
/** Several verdicts are one change. */
const TOGETHER = 500;

@Component({
  selector: 'campaign-page',
  host: { class: 'page' },
  imports: [FullscreenButtonComponent, IconButtonComponent, LiveListComponent, TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  templateUrl: './campaign.page.html',
  styleUrl: './campaign.page.css',
})
export class CampaignPageComponent extends BasePage {
  protected readonly isWeb = this.coreConfig.isWeb();
  protected readonly campaign = signal<MissionDescription | undefined>(undefined);
  protected readonly place = signal<Place | undefined>(undefined);
  private readonly stats = signal<CampaignStats>({});
  private readonly missiondescriptions = inject(MissionDescriptionsService);
  private readonly rights = inject(CampaignRights);

  protected readonly title = computed(() => this.translate.polyglot(this.campaign()?.title ?? ''));
  protected readonly tiles = computed(() =>
    (Object.keys(PLACES) as Place[]).map((name) => ({ name, count: this.stats()[PLACES[name].count] ?? 0 })),
  );
  protected readonly shares = computed(() => {
    const { completionRate = 0, complianceRate = 0, storesCount = 0 } = this.stats();
    const percent = (part: number) => `${Math.round(part * 100)} %`;
    return [
      ['COMPLETION', percent(completionRate)],
      ['COMPLIANCE', percent(complianceRate)],
      ['STORES', formatNumber(storesCount)],
    ];
  });
  private readonly campaignId = computed(() => this.campaign()?._id);
  protected readonly missions = computed<LiveList>(() => this.listOf(this.campaignId(), this.place()));
  protected readonly actions = computed(() => this.actionsOn(this.campaign()));

  override ngOnInit(): void {
    super.ngOnInit();
    const { utils } = this;
    const changes = merge(utils.missionValidationChanged$, utils.missionFinished$, utils.missionBooked$, utils.missionUnbooked$);
    this.addSubscription(changes.pipe(debounceTime(TOGETHER)), () => void this.readStats());
    this.addSubscription(this.route.params, ({ id }) => void this.open(id as string));
  }

  protected onPlace(name: Place): void {
    this.place.update((place) => (place === name ? undefined : name));
  }

  protected goToCampaigns(): void {
    void this.router.navigateByUrl('/menu/campaigns');
  }

  protected remind(): void {
    void this.attempt((campaign) => this.utils.remindCampaign(campaign));
  }

  protected onShowMore(event: Event): void {
    void openActionSheet(this.actions(), '', {}, event.currentTarget as Element, event, 'below');
  }

  private async open(id: string): Promise<void> {
    try {
      const campaign = await firstValueFrom(this.broker.getById<MissionDescription>('missiondescriptions', id, ['*']));
      if (!campaign) return this.goToCampaigns();
      this.campaign.set(campaign);
      await this.readStats();
      await this.utils.syncTranslations(true, null, false, [id]);
    } catch (error) {
      await this.utils.showGenericError(error);
      if (!this.campaign()) this.goToCampaigns();
    }
  }

  /** What cannot be read stays as it was. */
  private async readStats(): Promise<void> {
    const { _id } = this.campaign() ?? {};
    if (!_id) return;
    const found = await firstValueFrom(this.missiondescriptions.getStats([_id])).catch(() => []);
    if (found[0]) this.stats.set(found[0].campaignStats);
  }

  private listOf(id?: string, place?: Place): LiveList {
    const { utils, permissions } = this;
    const filters = [[is('descriptionRef', 'eq', id), ...(place ? PLACES[place].filters : [])]];
    const settings: GridSettings = {
      ...{ collectionName: 'missions', displayType: 'card-list', filters, sorts: [{ colId: 'finishedDate', sort: 'desc' }] },
      ...{ showSearch: true, showFilters: true, multiple: true, keepSelection: true, showGlobalActions: true, editable: false },
      ...{ emptyState: 'mission', emptyStateDescription: 'LISTEMPTY' },
      // All missions are called after the campaign: what differs is the store, and what it has made of it.
      ...(this.isWeb && {
        ...{ displayType: 'card-grid', displayTypes: ['card-grid', 'card-list'], gridStateId: 'campaign-missions' },
        hiddenFields: ['title', 'description', 'type', 'tags', 'duedate'],
        firstFields: ['location', 'owner', 'finishedDate', 'score.value', 'validated', 'status'],
      }),
    };
    /** Nothing has changed: what is chosen stays so. */
    const give = async (giving: Promise<unknown>) => {
      await giving;
      return null;
    };
    const change = place ? 'remove' : 'update';
    return {
      settings,
      bulkActions: [
        ...(permissions.canValidate ? verdictsOnAll(utils) : []),
        { text: 'PRINTPDF', icon: 'print', work: async (chosen) => give(utils.sendMissionsPDF(await chosen.records())) },
        { text: 'SENDBYMAIL', icon: 'mail', work: async (chosen) => give(utils.sendMissionsEmail(await chosen.records())) },
      ],
      liveRows: [rowsOf(utils.missionValidationChanged$, change)],
      onSelected: (mission: Mission | Mission[]) => !Array.isArray(mission) && this.show(mission),
    };
  }

  private show(mission: Mission): Promise<unknown> {
    const atSide = this.isWeb ? { host: this.menuPageEl, modalClass: 'quickview half-top large shadow' } : {};
    return this.utils.showMissionResult({ mission, ...atSide });
  }

  private actionsOn(campaign?: MissionDescription): ButtonConfig[] {
    if (!campaign) return [];
    const { utils } = this;
    const action = (isVisible: boolean, text: string, icon: string, work: (campaign: MissionDescription) => unknown) =>
      isVisible ? [menuEntry(text, icon, () => this.attempt(work))] : [];
    const mayChange = this.rights.canUserPublishOrEdit(campaign);
    const mayPause = mayChange && isRegularCampaign(campaign) && Boolean(campaign.active);
    return [
      ...action(mayChange, 'ZUVEXAEDIT', 'pen', ({ _id }) =>
        this.router.navigateByUrl(`/menu/campaigneditor/${_id}?fromCampaignPage=true`),
      ),
      ...action(mayPause && !campaign.archived, 'PAUSECAMPAIGN', 'pause', (it) => utils.pauseCampaign([it])),
      ...action(mayPause && Boolean(campaign.archived), 'RESUMECAMPAIGN', 'play', (it) => utils.resumeCampaign([it])),
      ...action(this.rights.canManagePermissions(campaign), 'MANAGEPERMISSIONS', 'users', (it) => utils.onManagePermissions(it)),
      ...action(mayChange, 'ARCHIVECAMPAIGN', 'archive', async (it) => {
        if (await utils.archiveCampaign([it])) this.goToCampaigns();
      }),
    ];
  }

  private async attempt(work: (campaign: MissionDescription) => unknown): Promise<void> {
    const campaign = this.campaign();
    if (!campaign) return;
    try {
      await work(campaign);
      this.campaign.set({ ...campaign });
      await this.readStats();
    } catch (error) {
      await this.utils.showGenericError(error);
    }
  }
}
