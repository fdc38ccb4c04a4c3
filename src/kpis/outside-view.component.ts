/** Shows a view of the outside service that draws figures. */
import { CUSTOM_ELEMENTS_SCHEMA, Component, computed, effect, inject, input, signal, untracked } from '@angular/core';
import { CoreConfigService } from '@core/services/core-config.service';
import { LogService } from '@core/services/log.service';
import { DialogService } from '@core/ui/dialog.service';
import '@design-system/foundation/components/zux-loader';
import '@design-system/widgets/overlays/zux-failure';
import { isIOSDevice } from '@helpers/device';
import { firstValueFrom, timeout } from 'rxjs';
import { ChartService } from './chart.service';
import './elements/zux-kpi-external';

/** How many milliseconds the address may take. The view itself gets the same time. */
const PATIENCE = 30_000;

@Component({
  selector: 'app-outside-view',
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    @if (hasFailed()) {
      <zux-failure text="VIEWNOTAVAILABLE" (retry)="show()" />
    } @else {
      @if (address(); as url) {
        <zux-kpi-external [config]="url" [definition]="definition()" (kpiRefresh)="show()" (openInFullscreen)="show(true)" />
      }
      @if (isLoading()) {
        <zux-loader size="large" class="absolute" />
      }
    }
  `,
  styles: `
    :host {
      display: block;
      position: relative;
      min-height: 20rem;
    }
  `,
})
export class OutsideViewComponent {
  /** The path of the view at the service, with its query. */
  readonly path = input.required<string>();
  readonly title = input('');

  protected readonly address = signal<{ url: string } | undefined>(undefined);
  protected readonly definition = computed(() => ({ title: this.title(), kpiFormValues: { provider: 'Tableau' } }));
  protected readonly isLoading = signal(true);
  protected readonly hasFailed = signal(false);
  private readonly charts = inject(ChartService);
  private readonly log = inject(LogService);
  private readonly dialog = inject(DialogService);
  private readonly isNative = inject(CoreConfigService).isNativeMobile();

  constructor() {
    effect(() => {
      this.path();
      untracked(() => void this.show());
    });
  }

  /** Asks for a new address each time, as one is valid for a few minutes only. */
  async show(isAsked = false): Promise<void> {
    const path = this.path();
    this.hasFailed.set(false);
    this.isLoading.set(true);
    this.address.set(undefined);
    try {
      const url = await firstValueFrom(this.charts.getTableauUrl(path).pipe(timeout(PATIENCE)));
      if (path !== this.path()) return;
      if (!/^https?:\/\//.test(url)) throw new Error(`This is no address of a page: ${url}`);
      this.address.set({ url });
      this.isLoading.set(false);
      // In the app for iPhones, the view can't be shown within the page.
      if (isAsked || (this.isNative && isIOSDevice())) await this.dialog.frame(url, this.title(), false, true);
    } catch (error) {
      this.log.error(`The view ${path} does not come.`, error);
      if (path === this.path()) this.hasFailed.set(true);
    }
  }
}
