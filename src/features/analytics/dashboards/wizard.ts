/** Makes a new dashboard: with the charts of a campaign, from a template, as a copy of a colleague's, or empty. */
import { Injectable, inject } from '@angular/core';
import { BrokerService } from '@core/data/broker.service';
import { CoreConfigService } from '@core/services/core-config.service';
import { AuthenticationService } from '@core/session/authentication.service';
import { SessionService } from '@core/session/session.service';
import { FormFieldType } from '@helpers/field-types';
import { newObjectId } from '@helpers/ids';
import { compactList } from '@helpers/objects';
import { translateStoredText } from '@helpers/text';
import { translateKey } from '@helpers/texts';
import { ChartService } from '@kpis/chart.service';
import { getDashboardAuto } from '@kpis/definitions/campaign-dashboard';
import { Dashboard } from '@models/dashboard.model';
import type { FormField } from '@models/form-field';
import { oneOf } from '@models/filters';
import type { MissionDescription } from '@models/mission-description.model';
import { recordGroups, tagPicker, userPicker } from '@models/shared/pickers';
import type { User } from '@models/user.model';
import { FormThenSave, NotAcceptable } from '@shell/dialogs/form-then-save';
import { UtilsService } from '@shell/utils/utils.service';
import { firstValueFrom } from 'rxjs';
import { OUTSIDE_VIEWS, getTableauRawUrl } from '../outside/outside-views';
import { newRecordOf } from './new-record';
import { DashboardSharing } from './sharing';

/**
 * The values of the form as they arrive on saving. The names have to match those in fields(),
 * because nothing maps one to the other. Which optional ones matter depends on type and template.
 */
interface Wanted {
  type: 'auto' | 'copy' | 'scratch';
  title: string;
  description?: string;
  template?: string;
  campaign?: { _id: string; title?: string };
  existingDashboard?: { _id: string };
  publishedUsers?: User[];
  userTags?: string[];
  groups?: string[];
}

const { text, textarea, select, selectcard, autocomplete } = FormFieldType;
/**
 * The one template that is built here from a campaign. The value of each other template is the id
 * of an entry in OUTSIDE_VIEWS.
 */
const ANALYSIS = 'missionanalysis';
const isAuto = 'type == "auto"';
const isOfCampaign = `${isAuto} and template == "${ANALYSIS}"`;
const isView = `${isAuto} and length("template") > 0 and template != "${ANALYSIS}"`;

/** Proposes the title of what was chosen, unless the user has typed another one. */
const named = (value: unknown, data: Record<string, unknown>): void => {
  // Without a chosen record there is no title to propose. A title that is already there stays,
  // also one that came from an earlier choice: after "Sales" and then "Stock", it is still
  // "Sales".
  const { title } = (value ?? {}) as { title?: string };
  if (title && !data['title']) data['title'] = translateStoredText(title);
};

/**
 * The form's values go through make(), which builds the content for the chosen type; defaults()
 * and the id are laid over it, and the result is saved as a new dashboard. templates() decides
 * both which choices the form offers and with which one it opens.
 */
@Injectable({ providedIn: 'root' })
export class DashboardWizard {
  private readonly broker = inject(BrokerService);
  private readonly charts = inject(ChartService);
  private readonly coreConfig = inject(CoreConfigService);
  private readonly formThenSave = inject(FormThenSave);
  private readonly rights = inject(AuthenticationService);
  private readonly session = inject(SessionService);
  private readonly sharing = inject(DashboardSharing);
  private readonly utils = inject(UtilsService);

  /** Nothing when the user cancels. */
  async showDashboardWizard(): Promise<Dashboard | undefined> {
    // The id stays the same for each attempt, so that a request which is sent twice makes one dashboard.
    const _id = newObjectId();
    // Needed before the form opens, as fields() limits the choice of colleagues to these ids.
    const readers = await this.sharing.readers();
    // The first template is chosen beforehand. When the user may see none, the form starts with
    // "scratch", since fields() then leaves out the "auto" card.
    const [template] = this.templates();
    const saved = await this.formThenSave.open(
      {
        data: template ? { type: 'auto', template: template.value } : { type: 'scratch' },
        options: {
          title: 'CREATECUSTOMREPORT',
          saveText: 'CREATE',
          showSaveAsFooter: true,
          noTenant: true,
          width: 640,
          formDefinition: this.fields(readers),
        },
      },
      async (wanted: Wanted) => {
        // The order matters: what comes later wins. So a copy belongs to the current user and
        // takes isQuelm from the running app, even if its source has another value, and the id is
        // the one made above.
        const made = { ...(await this.make(wanted)), ...this.defaults(), _id };
        return firstValueFrom(this.charts.createDashboard(made));
      },
    );
    if (saved) this.utils.dashboardUpsert$.emit(saved);
    return saved ?? undefined;
  }

  private defaults(): Partial<Dashboard> {
    return { creatorRef: this.session.userId ?? undefined, isQuelm: this.coreConfig.getAppType() === 'quelm' };
  }

  private async make({ title, description, ...wanted }: Wanted): Promise<Partial<Dashboard>> {
    const { type, campaign, existingDashboard, template = '', publishedUsers = [] } = wanted;
    // The form holds only a reference to the chosen record, which may have been deleted since. In
    // that case this throws, and no dashboard is created.
    const read = async <T extends object>(collection: string, id: string): Promise<T> => {
      const record = await firstValueFrom(this.broker.getById<T>(collection, id, null));
      if (!record) throw new NotAcceptable('RECORDISGONE');
      return record;
    };
    if (type === 'copy' && existingDashboard) {
      const source = await read<Dashboard>('dashboards', existingDashboard._id);
      // The title and description of the form replace those of the source, even when the
      // description was left empty. newRecordOf drops everything that is not content, such as the
      // readers of the source.
      return newRecordOf({ ...source, title, description });
    }
    if (type === 'auto' && template === ANALYSIS && campaign) {
      const whole = await read<MissionDescription>('missiondescriptions', campaign._id);
      const { tabs } = getDashboardAuto(whole);
      // One entry for each tab, in the same order: three tabs give three entries, all with the
      // same campaign.
      const filters = tabs.map(() => ({ campaigns: [{ _id: whole._id, title: whole.title }] }));
      return newRecordOf({ title, description, tabs, filters });
    }
    if (type === 'auto') return this.ofView({ title, description, ...wanted });
    const viewersRef = compactList(publishedUsers.map(({ _id }) => _id));
    // With nobody chosen this is 0, and spreading 0 adds no fields. Otherwise isNewSharing makes
    // DashboardSharing open this one dashboard to people later, instead of handing out copies.
    const isShared = viewersRef.length && { viewersRef, ownerRef: this.session.userId ?? undefined, isNewSharing: true };
    return { title, description, tabs: [{ title: 'GENERAL', items: [] }], filters: [], ...isShared };
  }

  /**
   * Wraps an outside view in a dashboard with one tab and one chart. The chosen tags and groups go
   * into the address of the view, so they are fixed when the dashboard is made.
   */
  private ofView({ title, description, template, userTags, groups }: Wanted): Partial<Dashboard> {
    const view = OUTSIDE_VIEWS.find(({ id }) => id === template);
    const dashboardId = getTableauRawUrl(view?.path ?? '', userTags, groups);
    const kpiFormValues = { title, kpiType: 'ChartIOKpi', showAs: 'chartio', provider: 'Tableau', dashboardId };
    const definition = { _id: newObjectId(), title, kpi: true, kpiType: 'ChartIOKpi', kpiFormValues };
    // A width of 12 fills the whole grid. There is no x or y, so placesOf finds the first free
    // place, which is x 0 and y 0 here. Without isGridstack, w and h would be ignored.
    return { title, description, filters: [], tabs: [{ title, items: [{ definition, isGridstack: true, w: 12, h: 15 }] }] };
  }

  /** Ready-made dashboards: those of campaigns, for people who work with campaigns, and the views that the user may see. */
  private templates(): { title: string; value: string }[] {
    const views = OUTSIDE_VIEWS.filter((view) => view.isShown(this.rights));
    // The campaign analysis stands first, so whoever has access to it gets it as the preselected
    // template.
    return [
      ...(this.rights.hasAccessToTolvarin() ? [{ title: translateKey('CAMPAIGNANALYSIS'), value: ANALYSIS }] : []),
      ...views.map(({ id, title }) => ({ value: id, title: translateKey(title, { smart_count: 2 }) })),
    ];
  }

  /**
   * The conditions refer to other fields by name, and their comparisons repeat the values of the
   * cards and templates. Whoever renames one of these has to change the conditions, Wanted and
   * make() too.
   */
  private fields(readers: string[]): FormField[] {
    // The value also forms the translation keys: "copy" gives DASHBOARDCOPY and
    // DASHBOARDCOPYDESCRIPTION, so a new card needs both texts.
    const card = (value: string, icon: string): object => ({
      value,
      icon,
      title: translateKey(`DASHBOARD${value.toUpperCase()}`),
      description: translateKey(`DASHBOARD${value.toUpperCase()}DESCRIPTION`),
    });
    const templates = this.templates();
    return [
      {
        name: 'type',
        title: 'DASHBOARDBEGINSWITH',
        type: selectcard,
        required: true,
        filterable: false,
        values: [...(templates.length ? [card('auto', 'analysis')] : []), card('copy', 'duplicate'), card('scratch', 'plus')],
      },
      { name: 'template', title: 'TEMPLATE', type: select, required: true, values: templates, condition: isAuto },
      {
        name: 'campaign',
        title: 'CAMPAIGN',
        type: autocomplete,
        collectionName: 'missiondescriptions',
        required: true,
        condition: isOfCampaign,
        onChange: named,
      },
      { ...tagPicker('user'), name: 'userTags', title: 'TAGSOFPEOPLE', forceDisableCustomTags: true, condition: isView },
      { ...recordGroups, name: 'groups', title: 'GROUPS', condition: isView },
      {
        name: 'existingDashboard',
        title: 'DASHBOARDTITLE',
        type: autocomplete,
        collectionName: 'dashboards',
        queryFields: Dashboard.getSimpleFields(),
        required: true,
        condition: 'type == "copy"',
        onChange: named,
      },
      { name: 'title', title: 'TITLE', type: text, required: true },
      { name: 'description', title: 'DESCRIPTION', type: textarea },
      {
        ...userPicker,
        name: 'publishedUsers',
        title: 'SHAREDWITH',
        multiple: true,
        filters: [[oneOf('_id', readers)]],
        condition: 'type == "scratch"',
      },
    ] as FormField[];
  }
}
