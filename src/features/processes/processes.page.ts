/** The requests in processes: those that the user has made, those that wait for him, and finished ones. */
import { CUSTOM_ELEMENTS_SCHEMA, Component, computed, inject, signal } from '@angular/core';
import type { SubQuery, Where } from '@contract/wire';
import { MissionKeeper } from '@core/services/missions/mission-keeper';
import { TranslatePipe } from '@core/services/translate.pipe';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-loader';
import { getSlideFields } from '@helpers/conditions/field-value';
import { FormFieldType } from '@helpers/field-types';
import '@design-system/widgets/lists/zux-ion-refresher';
import '@design-system/widgets/tabs/zux-tabs';
import '@design-system/widgets/zux-ion-content';
import { AppFormDynamicComponent } from '@forms/app/app-form-dynamic';
import { plainText } from '@helpers/plain-text';
import { translateStoredText } from '@helpers/text';
import type { Filters } from '@models';
import { is } from '@models/filters';
import type { FormField } from '@models/form-field';
import type { Mission } from '@models/mission.model';
import { type MissionData, missiondataFields } from '@models/mission-data.model';
import type { MissionDescription } from '@models/mission-description.model';
import type { CustomPageRequest, GridSettings } from '@shell/lists/grid-inputs';
import { CreateButtonComponent } from '@shell/pages/create-button.component';
import { FullscreenButtonComponent } from '@shell/pages/fullscreen-button.component';
import { LiveListComponent } from '@shell/pages/live-list.component';
import { MissionRowActions } from '@shell/pages/mission-row-actions';
import { PageHeaderComponent } from '@shell/pages/page-header.component';
import { type ListTab, TabbedListPage } from '@shell/pages/tabbed-list.page';
import { firstValueFrom } from 'rxjs';

// prettier-ignore
const FIELDS = [
  ...missiondataFields, 'mission.creatorRef', 'mission.workflowHistory', 'mission.address', 'mission.locationRef',
  'mission.location', 'mission.aisle', 'mission.finishedDate', 'missiondescription.processIcon', 'missiondescription.color',
];
/**
 * The fields read when a process is chosen: slides give the columns, workflow gives the board, and
 * skipLocation decides about the two location fields. Code that needs a further field of the
 * chosen process has to name it here too.
 */
const PROCESS_FIELDS = ['_id', 'title', 'slides', 'workflow', 'skipLocation'];
/**
 * Shared by the chooser and the create button, so that both work with the same set of active
 * processes.
 */
const PROCESSES: Filters = [[is('type', 'eq', 'process'), is('active', 'eq', true)]];

/**
 * The tabs are built by getLists from the chosen process and then kept in lists. Setting campaign
 * alone brings the chooser up to date but not the tabs, so a change of process has to be followed
 * by setting lists again.
 */
@Component({
  selector: 'app-process-page',
  imports: [
    AppFormDynamicComponent,
    CreateButtonComponent,
    FullscreenButtonComponent,
    LiveListComponent,
    PageHeaderComponent,
    TranslatePipe,
  ],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  templateUrl: './processes.page.html',
  styleUrl: './processes.page.css',
})
export class AppProcessPageComponent extends TabbedListPage {
  protected readonly title = this.isWeb ? 'MYPROCESSES' : 'PROCESSES';
  protected override readonly tabsKeptAs = 'process.selectedTabIndex';

  protected readonly isListLoading = signal(false);

  /** The process to which the lists are limited. Set anew, it also brings the chooser back to it. */
  protected readonly campaign = signal<MissionDescription | undefined>(undefined, { equal: () => false });
  /**
   * Computed anew whenever campaign is set, even to the value it already has, because that signal
   * treats no two values as equal. The new object is what puts the field back to the process in
   * use.
   */
  protected readonly chooser = computed(() => ({
    data: { campaign: this.campaign() },
    scrollable: false,
    focusForm: false,
    extraClass: 'inline-row',
    formDefinition: [
      {
        name: 'campaign',
        type: FormFieldType.autocomplete,
        collectionName: 'missiondescriptions',
        filters: PROCESSES,
        clearable: true,
        hideLabel: true,
        placeholder: 'ALLPROCESSES',
      },
    ],
  }));

  private readonly keeper = inject(MissionKeeper);
  private readonly actions = inject(MissionRowActions);

  /**
   * Three tabs query missiondatas and get their limits through requestsWhere; the draft tab gets
   * its rows from readDrafts instead. Everything that depends on the process is read from campaign
   * at the moment of the call.
   */
  protected getLists(): ListTab[] {
    const { userId } = this.session;
    const { skipLocation } = (this.campaign() ?? {}) as { skipLocation?: boolean };
    // These names serve twice: as fields that cannot be filtered, and as hidden columns. With
    // skipLocation, address and location are in neither list.
    const left = ['validated', 'rating', 'missiondescription', 'user', ...(skipLocation ? [] : ['address', 'location'])];
    // A column that is shown but not filterable. The given definition is spread after hide, so a
    // caller could still override it.
    const shown = (name: string, title: string, exportOrder: number, columnDefinition: object) => ({
      name,
      title,
      exportOrder,
      visible: true,
      filterable: false,
      columnDefinition: { hide: false, ...columnDefinition },
    });
    const status = { cellRenderer: 'missionStatusRenderer', cellRendererParams: { type: 'service' }, width: 200 };
    const common = [
      ...left.map((name) => ({ name, filterable: false })),
      shown('mission.title', 'REQUEST', 0, { width: 320 }),
      shown('mission.status', 'STATUS', 1, status),
      shown('mission.creatorDisplayName', 'REQUESTOR', 2, {}),
    ] as FormField[];
    // Open requests can differ in status, so a filter for it is useful there. The history holds a
    // single status and gets the common fields without it.
    const open = [{ name: 'status', filterable: true } as FormField, ...common];
    // Empty if no process is chosen. Spreading it then adds nothing, and the history gets
    // undefined for campaignFields and suffix.
    const ofProcess = this.ofProcess();
    // The settings of a tab are spread after the defaults, so it can replace the sorts or the
    // empty text. The subQuery comes last, so a tab cannot replace the limits on its requests by
    // accident.
    const list = (value: string, where: Where, settings: GridSettings): ListTab => ({
      title: value.toUpperCase(),
      value,
      list: {
        settings: {
          collectionName: 'missiondatas',
          displayType: this.isWeb ? 'card-grid' : 'card-list-color',
          fields: FIELDS,
          showSearch: true,
          showFilters: true,
          scrollable: this.isWeb,
          mainColumnHeader: 'PROCESSES',
          // Only finished requests have a date.
          hiddenFields: [...left, 'mission', 'status', ...(value === 'history' ? [] : ['date'])],
          emptyState: 'request',
          emptyStateDescription: 'REQUESTEMPTY',
          sorts: [{ colId: '_ect', sort: 'desc' }],
          ...settings,
          subQuery: this.requestsWhere(where),
        },
        onSelected: (row: MissionData) => this.onMissionDataSelect(row),
      },
    });
    // A request of the user moves from the first tab to the third when its status becomes
    // finished. The whole of ofProcess, with the board, goes to the second tab only; the history
    // takes just the columns of the questions.
    return [
      list('myitems', { status: { neq: 'finished' }, creatorRef: userId }, { advancedFiltersFields: open }),
      list(
        'mytasks',
        { status: { neq: 'finished' }, creatorRef: { neq: userId } },
        { advancedFiltersFields: open, emptyStateDescription: 'MYTASKSEMPTY', ...ofProcess },
      ),
      list(
        'history',
        { status: 'finished', creatorRef: userId },
        {
          advancedFiltersFields: common,
          sorts: this.utils.getDefaultSorts(),
          emptyStateDescription: 'REQUESTHISTORYEMPTY',
          campaignFields: ofProcess.campaignFields,
          suffix: ofProcess.suffix,
        },
      ),
      {
        title: 'DRAFT',
        value: 'draft',
        list: {
          settings: {
            collectionName: 'missions',
            displayType: 'card-list-color',
            // The loader uses nothing but the search text and the page, so advanced filters would
            // have no effect and are hidden.
            customDataLoader: (page) => this.readDrafts(page),
            showSearch: true,
            hideAdvancedFilters: true,
            editable: false,
            emptyState: 'request',
            emptyStateDescription: 'DRAFTSEMPTY',
          },
          rowActions: () => this.actions.get('delete') as GridSettings['secondaryActions'],
          onSelected: (draft: Mission) => this.onMissionSelect(draft),
        },
      },
    ];
  }

  protected onClickCreateButton(): Promise<void> {
    return this.utils.showServiceCreate(undefined, undefined, PROCESSES);
  }

  /** If the process cannot be loaded, the lists stay as they are. */
  protected async onCampaignSelected({ campaign }: { campaign?: MissionDescription | null }): Promise<void> {
    // Nothing is loaded if the chooser reports the process in use, or is cleared while none is in
    // use: both ids are then undefined.
    if (campaign?._id === this.campaign()?._id) return;
    const isChosen = await this.busy(async () => {
      // The process is read by its id, because the tabs need its slides and workflow. A cleared
      // chooser needs no request and gives undefined.
      const process = campaign?._id
        ? await firstValueFrom(this.broker.getById<MissionDescription>('missiondescriptions', campaign._id, PROCESS_FIELDS))
        : undefined;
      // An id without a process means that loading failed. No process without an id is the wanted
      // result, and the lists then cover all processes.
      if (!process && campaign?._id) return false;
      // This has to come before getLists, which reads campaign for the columns, the board and the
      // sub-query.
      this.campaign.set(process ?? undefined);
      this.lists.set(this.getLists());
      return true;
    });
    // Setting the value it already has is not idle here: the chooser is computed again and drops
    // the choice that could not be loaded.
    if (!isChosen) this.campaign.set(this.campaign());
  }

  /** Also used for the cards of the board. */
  protected async onMissionDataSelect({ missionRef }: MissionData): Promise<void> {
    if (!missionRef) return;
    if (this.isWeb) await this.utils.showMissionDetailById(missionRef, this.getWebQuickviewModalClass(), this.menuPageEl);
    else await this.utils.showMissionDetailById(missionRef);
  }

  /**
   * Takes the whole draft instead of its id, unlike onMissionDataSelect, since a draft cannot be
   * fetched from the backend.
   */
  private async onMissionSelect(mission: Mission): Promise<void> {
    if (!mission._id) return;
    const atSide = this.isWeb ? { host: this.menuPageEl, modalClass: this.getWebQuickviewModalClass() } : {};
    await this.utils.showMissionDetail({ mission, ...atSide });
  }

  /** If a process is chosen, its questions become columns, and a board shows at which step the requests are. */
  private ofProcess(): GridSettings {
    const { slides, workflow } = this.campaign() ?? {};
    // Without slides there is no board either, even if the workflow has steps.
    if (!slides) return {};
    const questions = { campaignFields: getSlideFields<FormField>(slides), suffix: '.value' };
    // Steps that only steer the flow get no column: of the types a, goto, b, endif, the board
    // keeps a and b. If none remain, only the questions are returned.
    const steps = workflow?.steps?.filter(({ type }) => type !== 'goto' && type !== 'endif');
    if (!steps?.length) return questions;
    // The workflow is copied with the shorter list of steps, so the object held in campaign keeps
    // all of them.
    return { ...questions, workflow: { ...workflow, steps }, boardReadonly: true, displayTypes: ['card-grid', 'kanban'] };
  }

  /**
   * The rows are missiondatas, but the conditions concern their missions, so missions are selected
   * and their _id is matched with missionRef. For a process p1 the history asks for descriptionRef
   * p1, type service, status finished and the user as creator; without a process, descriptionRef
   * is left out.
   */
  private requestsWhere(where: Where): SubQuery {
    const ofProcess = this.campaign() && { descriptionRef: this.campaign()?._id };
    return { collectionName: 'missions', field: 'missionRef', values: '_id', where: { ...ofProcess, type: 'service', ...where } };
  }

  /** Drafts only exist on this device, and so do requests that wait for a network. */
  private async readDrafts({ search, currentPage, pageSize }: CustomPageRequest): Promise<{ data: Mission[]; total: number }> {
    const wanted = plainText(search?.trim() ?? '');
    // A draft counts whatever its type and creator, but a pending mission only if it is a service
    // request of the user.
    const isHere = ({ status, type, creatorRef }: Mission): boolean =>
      status === 'draft' || (status === 'pending' && type === 'service' && creatorRef === this.session.userId);
    // Titles go through plainText just as the search text does, so both are compared in the same
    // form.
    const drafts = (await this.keeper.getAllMissionsFromCache()).filter(
      (mission) => isHere(mission) && plainText(translateStoredText(mission.title ?? '')).includes(wanted),
    );
    // Pages count from 0, and total is the number of all matches, not of the slice. With 45
    // matches and a page size of 20, page 2 returns the last 5 rows and a total of 45.
    return { data: drafts.slice(currentPage * pageSize, (currentPage + 1) * pageSize), total: drafts.length };
  }
}
