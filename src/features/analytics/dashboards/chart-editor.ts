/** Forms in which editors change a chart: its kind, what it counts, and its colours. */
import { Injectable, inject } from '@angular/core';
import { LocationsService } from '@core/services/locations/locations.service';
import { TranslateService } from '@core/services/translate.service';
import { AuthenticationService } from '@core/session/authentication.service';
import { DialogService } from '@core/ui/dialog.service';
import type { ChartOptions } from '@design-system/charts/chart-options';
import { pointOf } from '@design-system/charts/chart-options';
import { titleOfChoice } from '@design-system/foundation/fields/choices';
import { FormFieldType } from '@helpers/field-types';
import { deepCopy } from '@helpers/objects';
import { edited } from '@kpis/card-controls';
import { type CubeMember, CubejsService } from '@kpis/cubejs.service';
import { KPIS, aislesOf, formOf } from '@kpis/kpi-forms';
import type { ChartDefinition, KpiFormValues } from '@kpis/kpi-type';
import { toShown, toStored } from '@kpis/types/base-kpi';
import { LEARNING_KPIS } from '@kpis/types/learning';
import { ModelRegistry } from '@models';
import type { FormField } from '@models/form-field';
import { UtilsService } from '@shell/utils/utils.service';
import { ChartPreviewComponent } from './chart-preview.component';
import { filterFieldsOf } from './filter-form';
import type { DashboardFilter } from './filters';

const WIDTH = 640;
/**
 * The form of `edit` needs more room, since the preview stands beside it.
 */
const WIDTH_WITH_CHART = 1056;
/** Stands for a dot in the names of series: these become names of fields, in which a dot would be a path. */
const DOT = 'zuvexadot';
/**
 * The role with which the second button of `chooseFilter` closes the dialog. It is the only sign
 * that the filter is meant for all tabs.
 */
const ALL_TABS = 'all';
/** These are left out of the description, since the chart itself shows them. */
const UNTOLD = ['title', 'chartType', 'showAs'];

/** The kinds of charts in the order in which they are offered. */
const CATEGORIES = {
  KPICATEGORYMOSTUSED: ['CampaignsProgressKpi', 'CampaignsTemporalProgressKpi', 'MissionDatasKpi'],
  KPICATEGORYCAMPAIGN: [
    ...['CampaignsValidationProgressKpi', 'CampaignsConformityProgressKpi', 'CampaignsConformityRelativeProgressKpi'],
    ...['CampaignsAuditProgressKpi', 'CampaignsDurationKpi', 'CampaignsTransformationRateKpi', 'CampaignsTemporalValidationKpi'],
    ...['CampaignsTemporalLearningCurveKpi', 'CampaignsPivotTableKpi', 'CampaignsMapKpi'],
  ],
  KPICATEGORYFIELDS: ['CampaignsCorrelationDataKpi', 'MissionPhotosKpi'],
  KPICATEGORYSITE: [
    ...['CampaignsActivePOSKpi', 'CampaignsActiveValidationPOSKpi', 'CampaignsFreqencyPOSKpi', 'CampaignsCorrelationPOSKpi'],
    ...['CampaignsTemporalPOSKpi', 'CampaignsTemporalValidationPOSKpi', 'SalesDatasKpi'],
  ],
  KPICATEGORYUSER: ['CampaignsTemporalUserKpi', ...Object.keys(LEARNING_KPIS)],
  KPICATEGORYDATASET: ['DatasetKpi'],
  KPICATEGORYWORKFLOW: ['WorkflowOpenedKpi', 'WorkflowClosedKpi', 'WorkflowStatusKpi'],
  KPICATEGORYBI: ['CubejsKpi', 'ChartIOKpi'],
  KPICATEGORYMORE: [
    ...['ProductBatchTemporalKpi', 'ProductBatchTimeSpentTemporalKpi', 'ProductBatchDailyKpi', 'PaymentsTemporalKpi'],
  ],
};
/**
 * `isOffered` lets these kinds through without asking for the edition.
 */
const COMMON = ['MissionDatasKpi', 'DatasetKpi', 'CubejsKpi', ...CATEGORIES.KPICATEGORYWORKFLOW];

/**
 * Opens the forms and hands back what the user has chosen; nothing is saved here, so the caller
 * has to put the result in place. Apart from `showInfo`, which answers nothing, the public dialogs
 * give undefined when there is nothing to take over.
 */
@Injectable({ providedIn: 'root' })
export class ChartEditor {
  private readonly translate = inject(TranslateService);
  private readonly utils = inject(UtilsService);
  private readonly dialog = inject(DialogService);
  private readonly rights = inject(AuthenticationService);
  private readonly semanticLayer = inject(CubejsService);
  private readonly locations = inject(LocationsService);

  /** Lets the user make a new chart; nothing when he cancels. */
  async add(): Promise<ChartDefinition | undefined> {
    // Flattens the categories into one list of cards, so the order in `CATEGORIES` is the order on
    // the screen, and a category without offered kinds leaves no card. Each offered kind needs an
    // entry in `KPIS`, or reading its icon throws. `isOffered` can be passed on bare because it is
    // an arrow function and keeps its `this`.
    const values = Object.entries(CATEGORIES).flatMap(([category, kinds]) =>
      kinds.filter(this.isOffered).map((kpiType) => ({
        value: kpiType,
        icon: KPIS[kpiType].icon,
        title: this.nameOf(kpiType),
        group: this.translate.get(category),
        description: this.translate.get(`${kpiType.toUpperCase()}DESCRIPTION`),
      })),
    );
    const kind = { type: FormFieldType.selectcard, values, required: true, filterable: false, hideLabel: true };
    const answer = await this.utils.showFormDynamic({
      data: {},
      options: {
        title: 'ADDCHART',
        saveText: 'ZUVEXANEXT',
        showSaveAsFooter: true,
        noTenant: true,
        width: WIDTH,
        formDefinition: [{ name: 'type', title: 'SELECTCHARTTYPEINSTRUCTION', ...kind }],
      },
    });
    // The form has a single field called `type`, so the chosen kind comes back under that name,
    // not as `kpiType`.
    const kpiType = answer?.data?.['type'] as string | undefined;
    // The second step is the usual form, filled with the kind and its translated name as title.
    // Cancelling there cancels the whole addition. The new chart has no id yet; `addCharts` gives
    // it one when it puts a copy on a tab.
    return kpiType ? this.edit({ kpiType, kpiFormValues: { kpiType, title: this.nameOf(kpiType) } }) : undefined;
  }

  /** Whether a kind of chart is offered. Some belong to one edition, and only administrators add pages of other services. */
  private readonly isOffered = (kpiType: string): boolean => {
    // The order of the cases matters. The first two settle their kinds for good, so neither
    // reaches the last line. 'SalesDatasKpi' has to pass two checks: there must be figures to
    // choose from, and then the last line must let it through as well. 'DatasetKpi' passes by way
    // of `COMMON`.
    if (kpiType === 'ChartIOKpi') return this.rights.isAdmin();
    if (Object.hasOwn(LEARNING_KPIS, kpiType)) return this.rights.hasAccessToQuelm();
    if (kpiType === 'SalesDatasKpi' && !this.figuresOfStores.length) return false;
    return COMMON.includes(kpiType) || this.rights.hasAccessToTolvarin();
  };

  /** The figures that the company measures in its stores. */
  private get figuresOfStores(): { _id: string; title: string }[] {
    // The category serves as the id of the choice. An entry whose title is missing or empty shows
    // its category instead.
    return this.locations
      .visibleKpis(true)
      .map(({ category, title }) => ({ _id: category, title: titleOfChoice(title || category, true) }));
  }

  /**
   * The fields of the form for a kind, with the choices that depend on the chart or the company
   * filled in. Changed fields are copies, because the originals belong to the model in the
   * registry and serve other forms too. A kind without a model gives an empty list.
   */
  private fieldsOf(kpiType: string, { locationRef }: KpiFormValues = {}): FormField[] {
    const fields = ModelRegistry.getModel(formOf(kpiType))?.formFields ?? [];
    return fields.map((field) => {
      // The aisles depend on the location stored in the chart. Callers that pass no values, such
      // as `showInfo`, get what `aislesOf` answers without a location.
      if (field.name === 'aisleIds') return { ...field, filters: aislesOf(locationRef) };
      return field.name === 'category' && kpiType === 'SalesDatasKpi' ? { ...field, values: this.figuresOfStores } : field;
    });
  }

  /**
   * Opens the form of a chart and answers the changed definition. It answers undefined for a kind
   * that `KPIS` does not know, when the semantic layer cannot be reached, and when the user
   * cancels; callers cannot tell these apart.
   */
  async edit(definition: ChartDefinition): Promise<ChartDefinition | undefined> {
    const { kpiType = '', kpiFormValues: before = {} } = definition;
    if (!this.canEdit(definition)) return undefined;
    const formDefinition = kpiType === 'CubejsKpi' ? await this.formOfSemanticLayer() : this.fieldsOf(kpiType, before);
    if (!formDefinition) return undefined;
    // The form works on a copy, so typing does not touch the chart before it is saved. The stored
    // values are spread last and win: a `showLegend` of false among them stays false even if the
    // definition says true. With neither present, the legend starts as shown.
    const answer = await this.utils.showFormDynamic({
      // The legend is shown unless somebody has hidden it.
      data: { showLegend: definition.showLegend ?? true, ...deepCopy(before) },
      options: {
        title: this.nameOf(kpiType),
        showSaveAsFooter: true,
        noTenant: true,
        width: WIDTH_WITH_CHART,
        beside: ChartPreviewComponent,
        formDefinition,
      },
    });
    const values = answer?.data as KpiFormValues | undefined;
    return values && edited(definition, values);
  }

  /** The form for charts of the outside service, which says itself what it can count. */
  private async formOfSemanticLayer(): Promise<FormField[] | undefined> {
    try {
      // This has to finish first, since measures and dimensions are read below without waiting.
      await this.semanticLayer.getMeta();
    } catch {
      // The user is told here, and the undefined that follows makes `edit` stop before it opens a
      // form.
      await this.dialog.alert('ERROR', 'SEMANTICLAYERDOWN');
      return undefined;
    }
    // The keys are names of form fields: a field called `measures` or `dimensions` gets the
    // matching list as its choices, and the other fields pass unchanged.
    const members: Record<string, CubeMember[] | undefined> = {
      measures: this.semanticLayer.getMeasures(),
      dimensions: this.semanticLayer.getDimensions(),
    };
    return this.fieldsOf('CubejsKpi').map((field) => (members[field.name] ? { ...field, values: members[field.name] } : field));
  }

  /**
   * Asks for an own key, so that names which every object inherits, such as 'constructor', do not
   * count as kinds.
   */
  canEdit({ kpiType }: ChartDefinition): boolean {
    return Object.hasOwn(KPIS, kpiType ?? '');
  }

  /** Shows how a chart counts, to those who can only read it. */
  async showInfo({ kpiType = '', kpiFormValues, title }: ChartDefinition): Promise<void> {
    if (!Object.hasOwn(KPIS, kpiType)) return;
    const kpiDescription = this.translate.get(`${kpiType.toUpperCase()}DESCRIPTION`);
    const fields = this.fieldsOf(kpiType).filter(({ name }) => !UNTOLD.includes(name));
    // The description is not a field of the model but is added as a text of its own, under the
    // name of the kind. Only administrators also see the technical name of the kind.
    const formDefinition: FormField[] = [
      ...(this.rights.isAdmin() ? [{ name: 'kpiType', title: 'KPICOMPONENT', type: FormFieldType.text }] : []),
      { name: 'kpiDescription', title: kpiType.toUpperCase(), type: FormFieldType.textarea },
      // All fields on one page.
      ...fields.map(({ tab: _tab, tabIndex: _index, section: _section, header: _header, ...field }) => field),
    ];
    // `kpiType` and `kpiDescription` come after the copied values, so stored values of the same
    // name cannot hide them. The form is read-only, so its answer is not used.
    await this.utils.showFormDynamic({
      data: { ...deepCopy(kpiFormValues), kpiType, kpiDescription },
      options: { title, formDefinition, readonly: true, noTenant: true, width: WIDTH },
    });
  }

  /** Lets the user choose a filter for all charts, on this tab or on all tabs; nothing when he cancels. */
  async chooseFilter(
    filter: object,
    hasTabs: boolean,
    isOfCampaign = false,
  ): Promise<{ filter: DashboardFilter; allTabs: boolean } | undefined> {
    const answer = await this.utils.showFormDynamic({
      data: deepCopy(filter),
      options: {
        formDefinition: filterFieldsOf(isOfCampaign),
        title: 'FILTERS',
        noTenant: true,
        width: WIDTH,
        showSaveAsFooter: true,
        saveText: hasTabs ? 'APPLYACTIVETAB' : 'APPLY',
        footerButtons: hasTabs
          ? [
              {
                text: () => this.translate.get('APPLYALLTAB'),
                color: () => 'dark',
                // Hands over the data as the form holds it now, with the role that is compared
                // after the dialog has closed.
                handler: (data, dialog) => dialog.closeModal(data, ALL_TABS),
              },
            ]
          : [],
      },
    });
    // Any role other than `ALL_TABS` means the active tab, as does a dashboard without tabs, which
    // gets no second button.
    return answer?.data ? { filter: answer.data as DashboardFilter, allTabs: answer.role === ALL_TABS } : undefined;
  }

  /** Lets the user choose the colours of the series, and of points that have names. Only colours that were in the form are kept. */
  async chooseColours(definition: ChartDefinition, { series = [] }: ChartOptions): Promise<Record<string, string> | undefined> {
    // Points are named after the first series only; names that occur just in later series are not
    // offered.
    const points = (series[0]?.data ?? []).map((datum, at) => pointOf(datum, at).name);
    const field =
      (section: string) =>
      (name: string): FormField => ({
        name: name.replaceAll('.', DOT),
        title: name,
        type: FormFieldType.color,
        section,
      });
    // Leaves out missing names and repeats, since each name becomes the name of a field: 'A',
    // undefined, 'A', 'B' gives 'A' and 'B'.
    const named = (names: (string | undefined)[]): string[] => [...new Set(names.filter((name) => name))] as string[];
    const formDefinition = [
      ...named(series.map(({ name }) => name)).map(field('SERIES')),
      ...named(points).map(field('CATEGORIES')),
    ];
    // Without any name there is nothing to colour, so no empty form is opened.
    if (!formDefinition.length) return undefined;
    // The stored colours get the same replaced names as the fields, or the form would not find
    // them: 'Size 1.5' becomes 'Size 1zuvexadot5' here and is turned back after the answer.
    const written = Object.entries(toShown(definition.colors)).map(([name, colour]) => [name.replaceAll('.', DOT), colour]);
    const answer = await this.utils.showFormDynamic({
      data: Object.fromEntries(written) as object,
      options: { title: 'COLOR', noTenant: true, formDefinition },
    });
    if (!answer?.data) return undefined;
    // A colour that was cleared is left out instead of being stored as an empty text.
    const chosen = Object.entries(answer.data).filter(([, colour]) => typeof colour === 'string' && colour);
    return toStored(Object.fromEntries(chosen.map(([name, colour]) => [name.replaceAll(DOT, '.'), colour as string])));
  }

  /**
   * Translation keys of kinds are written in capitals: 'DatasetKpi' is looked up as 'DATASETKPI'.
   */
  private nameOf(kpiType: string): string {
    return this.translate.get(kpiType.toUpperCase());
  }
}
