/*
 * Shows campaigns, templates and archived campaigns in tabs, with the actions that fit each of
 * them. The base page draws what getLists() describes; the handlers there lead to publish(),
 * open(), createFrom() or a flow of the utils. Lists hold partial records, so an action first gets
 * the whole campaign, through read() for one row or through records(['*']) for a selection. Which
 * collection read() uses depends on the open tab, so an action has to read before it changes tabs.
 */
import { Component, inject } from '@angular/core';
import { formatNumber } from '@helpers/format';
import type { ButtonConfig, EntityAction } from '@helpers/actions';
import type { FormField } from '@models/form-field';
import { campaignTypesOf, traitsOf } from '@models/form-definition/campaign-types';
import type { MissionDescription } from '@models/mission-description.model';
import { FeatureDirectory } from '@shell/menus/feature-directory';
import type { BulkAction } from '@shell/pages/live-list.component';
import { LIST_IMPORTS, LIST_SCHEMAS, LIST_TEMPLATE, type ListTab, TabbedListPage } from '@shell/pages/tabbed-list.page';
import { firstValueFrom } from 'rxjs';
import { CampaignRights, missedDateOf } from './campaign-rights';
import { oneOf } from '@models/filters';

type Campaign = MissionDescription;
type Action = EntityAction<Campaign>;

/** The columns tell how far each campaign is, rather than what it looks like. */
const COLUMNS = [
  { name: 'state', title: 'STATUS', isWorkedOut: true, columnDefinition: { cellRenderer: 'campaignStateRenderer', width: 120 } },
  { name: 'duedate', title: 'ENDDATE', columnDefinition: { cellRenderer: 'dateRenderer', width: 120, hide: false } },
  { name: 'campaignStats.storesCount' },
  { name: 'campaignStats.finishedMissionsCount' },
  { name: 'campaignStats.completionRate' },
  { name: 'campaignStats.complianceRate' },
].map((column, at) => ({ ...column, visible: true, filterable: false, exportOrder: 3 + at })) as FormField[];
const HIDDEN_COLUMNS = ['text', 'uniqueKeyPrefix', 'language', 'icon', 'color', 'tags', 'aislesTags', 'group'];
const LATEST_FIRST = [{ colId: '_lmt', sort: 'desc' }];
const TOLD = {
  icon: 'campaign',
  iconColor: 'app-color',
  position: 'top',
  duration: 2000,
  closable: true,
  closeButtonText: 'ZUVEXAOK',
};
const condition = (types: string[]) => oneOf('type', types);

/** The list of campaigns, in which head office makes them, publishes them and follows their results. */
@Component({
  selector: 'campaigns-page',
  imports: [LIST_IMPORTS],
  schemas: LIST_SCHEMAS,
  template: LIST_TEMPLATE,
})
export class CampaignsPageComponent extends TabbedListPage {
  protected readonly title = 'CAMPAIGNS';
  private readonly directory = inject(FeatureDirectory);
  private readonly rights = inject(CampaignRights);
  private readonly types = campaignTypesOf(this.coreConfig.getAppType());
  /**
   * Has to stand above `create`, which uses it while the fields are being set up.
   */
  private readonly canCreate = this.isAdmin || this.authentication.hasRoles(['clientadmin', 'creator']);
  /**
   * Without the right to create, this is undefined instead of a button that does nothing.
   */
  protected override readonly create = this.canCreate ? { text: 'CREATE', handler: () => this.createCampaign() } : undefined;

  protected getLists(): ListTab[] {
    const { utils, canCreate } = this;
    const filters = [[condition(this.types)]];
    // Each list spreads these settings first and its own after them, so a later entry wins:
    // templates replace the empty state 'campaign' by 'template'.
    const common = {
      showSearch: true,
      showFilters: true,
      emptyState: 'campaign',
      filters,
      sorts: LATEST_FIRST,
      editable: false,
    };
    // Shared by the current and the archived campaigns. The archive then overrides the columns to
    // leave out 'state'.
    const table = { ...this.tableOrCards, advancedFiltersFields: COLUMNS, hiddenFields: HIDDEN_COLUMNS };
    const bulkActions: BulkAction[] = [
      {
        text: 'PUBLISH',
        icon: 'upload',
        // The result of publish() is passed on: null when nothing was published, because of a
        // refusal or because nothing was fit for it.
        work: async (chosen) => this.publish(await chosen.records(['*'])),
      },
      {
        text: 'CAMPAIGNEDITORAUDIENCE',
        icon: 'store',
        work: async (chosen) => {
          const campaigns: Campaign[] = await chosen.records(['*']);
          // Campaigns without an audience, or that the user may not edit, are left out without a
          // message as long as one remains. Of five chosen with two such, the dialog gets three.
          const changeable = campaigns.filter((campaign) => this.hasAudience(campaign));
          // An empty list reports that the change was made, null that the dialog was left without
          // one.
          if (changeable.length) return (await utils.showCampaignsAudience(changeable)) ? [] : null;
          await this.dialog.alert('CAMPAIGNEDITORAUDIENCE', 'NOAUDIENCETOCHANGE', 'warning', 'energized');
          return null;
        },
      },
    ];
    return [
      {
        title: 'CAMPAIGNS',
        value: 'campaigns',
        list: {
          settings: {
            ...common,
            ...table,
            collectionName: 'missiondescriptions',
            customViewsId: 'campaigns-grid',
            ...(canCreate && this.coreConfig.getAppType() === 'quelm' && { emptyStateDescription: 'FIRSTPROCESS' }),
            multiple: true,
            keepSelection: true,
            showGlobalActions: true,
          },
          bulkActions,
          rowActions: () => this.campaignActions(),
          // With multiple selection the value can be a list, and ticking several campaigns must
          // not open one.
          onSelected: (campaign: Campaign | Campaign[]) => !Array.isArray(campaign) && this.open(campaign),
        },
      },
      {
        title: 'TEMPLATES',
        value: 'templates',
        list: {
          settings: {
            ...common,
            displayType: 'card-list',
            collectionName: 'missiondescriptiontemplates',
            emptyState: 'template',
          },
          // Pressing a template starts a new campaign from it, so it does nothing for users who
          // may not create.
          onSelected: (template: Campaign) => canCreate && this.createFrom(template),
          rowActions: () =>
            canCreate
              ? [
                  this.action('DESIGNFORM', 'form', (template) => utils.showFormCreatorTemplate(template)),
                  {
                    ...this.action('COPYPAGESOFCAMPAIGN', 'copy', (template) => utils.copyTemplateSlides(template)),
                    // A to-do has tasks, and no pages.
                    isVisible: ({ type }) => type !== 'todo',
                  },
                ]
              : [],
        },
      },
      {
        title: 'ARCHIVED',
        value: 'archived',
        list: {
          // In the archive, the former state of a campaign says nothing.
          settings: {
            ...common,
            ...table,
            advancedFiltersFields: COLUMNS.filter(({ name }) => name !== 'state'),
            collectionName: 'missiondescription_archive',
          },
          rowActions: () => [
            {
              ...this.action('UNARCHIVECAMPAIGN', 'refresh', (campaign) => utils.unarchiveCampaign([campaign])),
              // Rights are checked per row, on the record as the list has it.
              isVisible: (campaign: Campaign) => this.rights.canUserPublishOrEdit(campaign),
            },
          ],
        },
      },
    ];
  }

  /**
   * The actions for a row on the first tab. Visibility is tested on the record of the row, while
   * the work gets the whole campaign from read().
   */
  private campaignActions(): Action[] {
    const { utils } = this;
    const mayChange = (campaign: Campaign) => this.rights.canUserPublishOrEdit(campaign);
    const mayEdit = (campaign: Campaign) => this.rights.canEdit(campaign);
    // Wraps the method of the same name and adds a rule for visibility. Actions that give no rule
    // of their own are shown to users who may publish or edit the campaign.
    const action = (text: string, icon: string, work: (campaign: Campaign) => unknown, isVisible = mayChange): Action => ({
      ...this.action(text, icon, work),
      isVisible,
    });
    // Publishing and activating exclude each other, because the trait `start` has one value per
    // type: 'published' leads to the first action, 'activated' to the second. Pause is offered for
    // an active campaign while `archived` is not set, and resume once it is.
    return [
      action('PUBLISH', 'upload', (campaign) => this.publish([campaign]), (campaign) => mayChange(campaign) && !campaign.archived && traitsOf(campaign).start === 'published'), // prettier-ignore
      action('ACTIVATE', 'play', (campaign) => utils.activateCampaign(campaign), (campaign) => mayChange(campaign) && !campaign.active && traitsOf(campaign).start === 'activated'), // prettier-ignore
      action('DESIGNFORM', 'form', (campaign) => utils.showFormCreator(campaign)),
      action('CAMPAIGNEDITORAUDIENCE', 'store', (campaign) => utils.showCampaignAudience(campaign), (campaign) => this.hasAudience(campaign)), // prettier-ignore
      action('CAMPAIGNEDITORSCHEDULE', 'calendar', (campaign) => utils.showCampaignSchedule(campaign), (campaign) => mayEdit(campaign) && traitsOf(campaign).start !== 'activated'), // prettier-ignore
      action('CAMPAIGNSETTINGS', 'settings', (campaign) => utils.showCampaignSettings(campaign), mayEdit),
      action('CAMPAIGNEDITORPEOPLE', 'users', (campaign) => utils.showCampaignPeople(campaign), mayEdit),
      action('CAMPAIGNEDITORREPORT', 'document', (campaign) => utils.showCampaignReport(campaign), mayEdit),
      action('REMINDER', 'alarm', (campaign) => utils.remindCampaign(campaign), (campaign) => mayChange(campaign) && Boolean(campaign.active) && !campaign.archived), // prettier-ignore
      action('PAUSECAMPAIGN', 'pause', (campaign) => utils.pauseCampaign([campaign]), (campaign) => mayChange(campaign) && Boolean(campaign.active) && !campaign.archived), // prettier-ignore
      action('RESUMECAMPAIGN', 'play', (campaign) => utils.resumeCampaign([campaign]), (campaign) => mayChange(campaign) && Boolean(campaign.archived)), // prettier-ignore
      this.action('CLONECAMPAIGN', 'copy', async (campaign) => {
        await utils.cloneCampaigns([campaign]);
        // Waits for the clones, so that the sync runs when they exist.
        await utils.syncTranslations();
      }),
      // Only for users who can also make a campaign from a template.
      action('SAVEASTEMPLATE', 'campaign', async (campaign) => {
        await utils.saveCampaignAsTemplate(campaign);
        // Not awaited, so the action ends while the message is still visible.
        void this.dialog.toast({ ...TOLD, message: 'SAVEASTEMPLATESUCCESSFULL' });
      }, () => this.canCreate), // prettier-ignore
      action('ARCHIVECAMPAIGN', 'archive', (campaign) => utils.archiveCampaign([campaign])),
    ];
  }

  private hasAudience(campaign: Campaign): boolean {
    // The comparison with true gives a boolean also for types that do not define this trait.
    return this.rights.canEdit(campaign) && traitsOf(campaign).hasStores === true;
  }

  /** An action that gets the whole campaign: lists have only some of its fields. */
  private action(text: string, icon: string, work: (campaign: Campaign) => unknown): Action {
    return {
      icon,
      // A function, so the text is translated when it is asked for and not when the actions are
      // built.
      text: () => this.translate.get(text),
      forceInMoreMenu: () => true,
      // Takes nothing but the id from the row. An error from read() or from the work ends up in
      // utils.attempt(), and the result of the work is dropped.
      handler: ({ _id }) => this.utils.attempt(async () => void (await work(await this.read(_id)))),
    };
  }

  /**
   * Reads all fields from the collection behind the open tab, so the id must come from that tab.
   */
  private async read(id: string): Promise<Campaign> {
    const names = { templates: 'missiondescriptiontemplates', archived: 'missiondescription_archive' };
    // Tabs that are not in the map fall back to the current campaigns: 'archived' gives
    // 'missiondescription_archive', and 'campaigns' gives 'missiondescriptions'.
    const collectionName = names[this.selectedTab()?.value as keyof typeof names] ?? 'missiondescriptions';
    const campaign = await firstValueFrom(this.broker.getById<Campaign>(collectionName, id, ['*']));
    // Throwing keeps null away from the actions, which all expect a campaign.
    if (!campaign) throw new Error('CAMPAIGNISGONE');
    return campaign;
  }

  /** Publishes one campaign with its own questions, or several with one question for all. */
  private async publish(chosen: Campaign[]): Promise<Campaign[] | null> {
    const { utils } = this;
    // The number that is left decides how it goes on, not the number chosen: three chosen
    // campaigns of which one can be published take the path for a single one.
    const campaigns = await utils.filterCampaignsToPublish(chosen);
    if (!campaigns.length) {
      await this.dialog.alert('PUBLISH', 'NOTHINGTOPUBLISH', 'warning', 'energized');
      return null;
    }
    // Null from the flow is passed on as null; every other result becomes an empty list.
    if (campaigns.length === 1) return (await utils.generateSingleCampaign(campaigns[0])) === null ? null : [];
    // The question about locations is asked if at least one mission is already active. Otherwise
    // the option for all stores is filled in without asking.
    const wasPublished = campaigns.some(({ type, active }) => type === 'mission' && active);
    const options = wasPublished ? await utils.showGenerateCampaignOptions() : { locationOptions: 'REPUBLISHONALLSTORES' };
    // Leaving the dialog without a choice stops here, before anything is generated.
    if (!options?.locationOptions) return null;
    const late = campaigns.filter(missedDateOf).length;
    // The warning about due dates appears only if there are late campaigns: with two late ones out
    // of five, the text has both sentences, with none late just the question.
    const message = [
      ...(late ? [this.translate.get('DUEDATESAREOVER', { smart_count: late })] : []),
      this.translate.get('GENERATEMULTIPLECONFIRM', { count: formatNumber(campaigns.length) }),
    ].join(' ');
    if (!(await this.dialog.confirm({ header: this.translate.get('GENERATE'), message }))) return null;
    // Reached after the user has confirmed; the answer of the flow goes back to the list as it is.
    return utils.generateCampaigns(campaigns, options);
  }

  /** Opens the results of a campaign; before the first publication, its settings. */
  private async open(campaign: Campaign): Promise<void> {
    const { _id, active } = campaign;
    // Hands the record to the campaign page, which can then show it before its own read is done.
    // This must happen before the navigation, since the page takes it while opening.
    if (active) {
      const { CampaignStart } = await import('./campaign-start');
      // Goes through the injector because inject() does not work after an await.
      this.injector.get(CampaignStart).begin(campaign);
    }
    const editor = `campaigneditor/${_id}`;
    // An active campaign 'a1' leads to campaign/a1 and an inactive one to campaigneditor/a1. If
    // the directory has no editor page for this user, the inactive one goes to campaign/a1 too.
    await this.router.navigateByUrl(`/menu/${!active && this.directory.hasPage(editor) ? editor : `campaign/${_id}`}`);
  }

  private async createCampaign(): Promise<void> {
    // If the app has a single type there is nothing to choose, and the sheet is skipped.
    let chosen = this.types.length === 1 ? this.types[0] : undefined;
    const buttons: ButtonConfig[] = this.types.map((type) => ({
      text: this.translate.get(type.toUpperCase(), { smart_count: 1 }),
      icon: type,
      // Stores the choice in the outer variable, which is read after the sheet has closed.
      handler: () => void (chosen = type),
    }));
    if (!chosen) await this.dialog.actionsheet({ heading: 'CREATE', buttons });
    // Closing the sheet leaves `chosen` undefined, so no dialog opens and the method ends in the
    // next line.
    const created = chosen && (await this.utils.showCampaignTypeCreate(chosen));
    if (!created) return;
    // The new campaign has only a title so far, so its settings open.
    if (created._id) await this.open(created);
  }

  private async createFrom({ _id }: Campaign): Promise<void> {
    const message = this.translate.get('CREATEFROMTEMPLATECONFIRM');
    // Asked before the template is read, so a refusal costs no request.
    if (!(await this.dialog.confirm({ header: this.translate.get('CREATE'), message }))) return;
    await this.utils.attempt(async () => {
      await this.utils.createFromTemplate(await this.read(_id));
      await this.utils.syncTranslations();
      // Comes last, because read() needs the tab of the templates to find the right collection. If
      // a step before it fails, the user stays on the templates.
      this.setActiveTab('campaigns');
    });
  }
}
