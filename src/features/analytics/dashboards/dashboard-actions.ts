/** What editors can do with a dashboard from its menu. */
import { Injectable, inject } from '@angular/core';
import { BrokerService } from '@core/data/broker.service';
import { SessionService } from '@core/session/session.service';
import { TranslateService } from '@core/services/translate.service';
import { newObjectId } from '@helpers/ids';
import { compactList } from '@helpers/objects';
import { translateStoredText } from '@helpers/text';
import { ChartService } from '@kpis/chart.service';
import type { ChartDefinition, KpiFormValues } from '@kpis/kpi-type';
import { getDashboardAuto } from '@kpis/definitions/campaign-dashboard';
import type { Dashboard, DashboardItem, DashboardTab } from '@models/dashboard.model';
import type { MissionDescription } from '@models/mission-description.model';
import type { TagGroup } from '@models/tag-group.model';
import { FormThenSave } from '@shell/dialogs/form-then-save';
import { UtilsService } from '@shell/utils/utils.service';
import { firstValueFrom } from 'rxjs';
import { filtered } from './filters';
import { newRecordOf } from './new-record';

/** The size of a dialog with two questions. */
const SMALL = { width: 640, height: 'auto' } as const;
/**
 * The numbers in the field names, from `tagGroup1` to `tagGroup5`.
 */
const LEVELS = [1, 2, 3, 4, 5];

/**
 * `editInfo` and `copy` save and then announce the result through `dashboardUpsert$`. The other
 * methods only read: they answer a campaign, charts or tabs, which the caller has to put into the
 * dashboard.
 */
@Injectable({ providedIn: 'root' })
export class DashboardActions {
  private readonly broker = inject(BrokerService);
  private readonly charts = inject(ChartService);
  private readonly formThenSave = inject(FormThenSave);
  private readonly session = inject(SessionService);
  private readonly translate = inject(TranslateService);
  private readonly utils = inject(UtilsService);

  /** Changes title, description and tags. The charts are saved by their editor. */
  async editInfo(dashboard: Dashboard): Promise<Partial<Dashboard> | undefined> {
    const { title, description, tags } = dashboard;
    const saved = await this.formThenSave.open(
      {
        data: { title, description, tags },
        options: { collectionName: 'Dashboard', title: 'EDITINFO', showSaveAsFooter: true, noTenant: true, ...SMALL },
      },
      (data: Pick<Dashboard, 'title' | 'description' | 'tags'>) =>
        this.broker.change<Partial<Dashboard>>('dashboards', data, dashboard),
    );
    if (!saved) return undefined;
    this.utils.dashboardUpsert$.emit(saved);
    // Answers just these fields instead of the whole saved record, so a caller can merge them into
    // its open dashboard without replacing tabs that are still being edited.
    return { title: saved.title, description: saved.description, tags: saved.tags, _lmt: saved._lmt };
  }

  /** Makes a copy that belongs to the user, with the same charts. */
  async copy(dashboard: Dashboard): Promise<Dashboard | undefined> {
    const proposal = `${this.translate.get('ZUVEXACOPY')} ${translateStoredText(dashboard.title ?? '')}`;
    // Made outside the callback, so that the copy keeps the same id if saving is tried more than
    // once.
    const _id = newObjectId();
    const saved = await this.formThenSave.rename(['DUPLICATE', 'TITLE', proposal], (title) => {
      // The user and the new id are set after the fields of the source, so they win over any that
      // come along with it.
      const own = { ...newRecordOf({ ...dashboard, title }), creatorRef: this.session.userId ?? undefined };
      return firstValueFrom(this.charts.createDashboard({ ...own, _id }));
    });
    if (saved) this.utils.dashboardUpsert$.emit(saved);
    return saved ?? undefined;
  }

  /** Lets the user choose one of the campaigns that he can see. */
  async chooseCampaign(): Promise<{ _id: string } | undefined> {
    const chosen = await this.utils.showEntityGrid({
      collectionName: 'missiondescriptions',
      title: 'IMPORTFROMCAMPAIGN',
      showSearch: true,
      multiple: false,
      keepSelection: true,
      required: true,
    });
    return chosen?.data as { _id: string } | undefined;
  }

  /**
   * Builds the automatic dashboard of the campaign and answers the charts of all its tabs as one
   * list, in the order of the tabs. If the campaign cannot be found, the dashboard is built from
   * the id alone.
   */
  async chartsOfCampaign({ _id }: { _id: string }): Promise<ChartDefinition[]> {
    const campaign = await firstValueFrom(this.broker.getById<MissionDescription>('missiondescriptions', _id, null));
    const { tabs } = getDashboardAuto(campaign ?? { _id });
    return tabs.flatMap(({ items }) => (items ?? []).map(({ definition }) => definition));
  }

  /** Lets the user choose charts of another dashboard. */
  async chooseCharts(): Promise<ChartDefinition[]> {
    const answer = await this.utils.showFormDynamic({
      data: {},
      options: {
        collectionName: 'DashboardImport',
        title: 'IMPORTFROMEXISTINGDASHBOARD',
        saveText: 'IMPORT',
        showSaveAsFooter: true,
        noTenant: true,
        ...SMALL,
      },
    });
    // Cancelling gives an empty list, so callers need no check for undefined.
    const charts = (answer?.data?.['charts'] as (ChartDefinition & Pick<DashboardItem, 'unfiltered'>)[] | undefined) ?? [];
    // A chosen chart can carry `unfiltered` among its own fields. It is taken out, and `filtered`
    // with an empty filter gives the chart without the filter of the dashboard it comes from.
    return charts.map(({ unfiltered, ...definition }) => filtered({ definition, unfiltered }, {}).definition);
  }

  /** The tabs with current groups of tags: charts keep copies of those by which they compare stores. A deleted group stays as it was. */
  async withCurrentTags(tabs: readonly DashboardTab[]): Promise<DashboardTab[]> {
    // Keeps empty places, so that the position tells the level: a chart with only `tagGroup2`
    // gives its group at index 1, with undefined at the four others.
    const groupsOf = (values: KpiFormValues = {}) => LEVELS.map((level) => values[`tagGroup${level}`] as TagGroup | undefined);
    const charts = tabs.flatMap(({ items }) => items ?? []);
    // The set makes sure that a group used by ten charts is read once.
    const ids = new Set(
      compactList(charts.flatMap(({ definition }) => groupsOf(definition.kpiFormValues).map((group) => group?._id))),
    );
    // The groups are read side by side, and one read that fails makes the whole call fail.
    const read = await Promise.all([...ids].map((id) => firstValueFrom(this.broker.getById<TagGroup>('tagGroups', id))));
    const current = new Map(compactList(read).map((group) => [group._id, group]));
    const renewed = (values: KpiFormValues): KpiFormValues => ({
      ...values,
      ...Object.fromEntries(
        groupsOf(values).flatMap((group, at) => (group ? [[`tagGroup${at + 1}`, current.get(group._id) ?? group]] : [])),
      ),
    });
    return tabs.map((tab) => ({
      ...tab,
      items: (tab.items ?? []).map((item) => {
        // An item without form values, such as a heading, has no groups and stays the same object.
        const { kpiFormValues: values } = item.definition;
        return values ? { ...item, definition: { ...item.definition, kpiFormValues: renewed(values) } } : item;
      }),
    }));
  }
}
