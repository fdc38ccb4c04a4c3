import { Injectable, inject } from '@angular/core';
import { BrokerService } from '@core/data/broker.service';
import { orWithoutNetwork } from '@core/data/failures';
import { CoreConfigService } from '@core/services/core-config.service';
import { DialogService, type RawModalOptions } from '@core/ui/dialog.service';
import { modalAnimations } from '@helpers/modal-animation';
import type { DismissDetail } from '@design-system/foundation/overlays/overlay';
import { ChartService, type KpiConfig, type PhotosConfig } from '@kpis/chart.service';
import type { ChartDefinition } from '@kpis/kpi-type';
import type { Dashboard } from '@models/dashboard.model';
import type { SlidesRecord } from '@shell/media/slides.flows';
import { UtilsService } from '@shell/utils/utils.service';
import { firstValueFrom } from 'rxjs';
import type { AppKpiDialogPageComponent } from './kpi-dialog.page';

export interface KpiDetailOptions {
  definition?: ChartDefinition | null;
  /** For a row of photos, which are shown themselves. */
  config?: KpiConfig | null;
  /** The number of the photo, or of the chart on its dashboard. */
  index?: number;
  tabIndex?: number;
  isFullHeight?: boolean;
  hideDetails?: boolean;
  dynamicHeight?: boolean;
  kpiHandler?: ReturnType<AppKpiDialogPageComponent['kpiHandler']>;
  chartClass?: string;
  cssClass?: string;
  customHeight?: number;
  isInDashboard?: boolean;
}

interface DashboardOptions extends Pick<RawModalOptions, 'cssClass' | 'isDevice' | 'showBackdrop'> {
  /** The dashboard from a list, without its charts. */
  dashboard?: Partial<Dashboard>;
  /** Set to show the dashboard that each campaign has by itself. */
  campaign?: { _id: string };
  /**
   * Goes to the page among its data, not to the modal. For a campaign it is left out.
   */
  isModalWithMenu?: boolean;
}

/** Opens charts at full size, and whole dashboards. */
@Injectable({ providedIn: 'root' })
export class DashboardFlows {
  private readonly broker = inject(BrokerService);
  private readonly charts = inject(ChartService);
  private readonly coreConfig = inject(CoreConfigService);
  private readonly dialog = inject(DialogService);
  private readonly utils = inject(UtilsService);

  /** Opens a chart in its dialog. Photos and pages of other services open without it. */
  async showKpiDetail({ cssClass = 'fullscreen', index = 0, ...given }: KpiDetailOptions): Promise<DismissDetail | null> {
    const { definition, config } = given;
    if (!definition) return null;
    const { kpiType, showAs, title = '', kpiFormValues: { provider } = {} } = definition;
    if (kpiType === 'MissionPhotosKpi' || showAs === 'carousel') {
      // Without a config, or without photos in it, the slides get an empty list.
      const items = ((config as PhotosConfig | null | undefined)?.photos ?? []) as SlidesRecord[];
      return this.utils.showSlidesMedia({ items, index, isReadonly: true, displayType: 'card-media' });
    }
    // Without a provider, such a chart goes on to the ordinary dialog below.
    if (kpiType === 'ChartIOKpi' && provider) {
      const { url } = (await this.charts.getKpiConfig(definition)) as { url: string };
      // The frame is not waited for: the caller gets null at once, even while the frame is still
      // open.
      void this.dialog.frame(url, title, false, true);
      return null;
    }
    return this.open('AppKpiDialogPageComponent', cssClass, { index, ...given });
  }

  showKpisModal(definitions: ChartDefinition[], title = 'DETAILS'): Promise<DismissDetail | null> {
    return this.open('AppKpisDialogPageComponent', undefined, { definitions, title });
  }

  /** Opens a dashboard, and resolves when it is closed. */
  async showDashboard({
    dashboard = {},
    campaign,
    cssClass = 'fullscreen',
    ...options
  }: DashboardOptions): Promise<DismissDetail | null> {
    const { isModalWithMenu, ...modal } = options;
    if (campaign) {
      const selectedCampaign = await firstValueFrom(this.broker.getById('missiondescriptions', campaign._id, null));
      return this.open('AppDashboardPageComponent', cssClass, { selectedCampaign }, modal);
    }
    // A dashboard without an id has nothing to read and is shown as it was given. With an id, an
    // empty answer leaves just that id for the page.
    const read =
      dashboard._id &&
      (await firstValueFrom(this.broker.getById<Dashboard>('dashboards', dashboard._id).pipe(orWithoutNetwork(null))));
    // Without its charts the page says so, and reads them later.
    const shown = read || !dashboard._id ? { selectedDashboard: read || dashboard } : { dashboardId: dashboard._id };
    const data = { ...shown, isModalWithMenu };
    return this.open('AppDashboardPageComponent', cssClass, data, modal);
  }

  /**
   * The order of the entries matters: `isModal` and `closeIcon` come after the caller's data, and
   * the component and animations after `modal`, so a caller cannot replace them.
   */
  private async open(name: string, cssClass: string | null | undefined, data: object, modal = {}): Promise<DismissDetail | null> {
    // The component is looked up by its name below, so its module is loaded first.
    await this.utils.lazyLoadFromModule('@insight');
    return this.dialog.modal({
      ...modal,
      component: UtilsService.getComponent(name),
      cssClass,
      data: { ...data, isModal: true, closeIcon: this.coreConfig.isWeb() ? 'close' : 'left' },
      ...modalAnimations('X', true),
    });
  }
}
