/** The whole form of a campaign in charts: its own dashboard, which the analytics bring. */
import {
  CUSTOM_ELEMENTS_SCHEMA,
  Component,
  type ComponentRef,
  ViewContainerRef,
  effect,
  inject,
  input,
  signal,
  untracked,
  viewChild,
} from '@angular/core';
import { LogService } from '@core/services/log.service';
import { TranslatePipe } from '@core/services/translate.pipe';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-loader';
import type { MissionDescription } from '@models/mission-description.model';
import { UtilsService } from '@shell/utils/utils.service';
import type { Period } from './campaign-charts';

@Component({
  selector: 'app-campaign-analysis',
  imports: [TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    <ng-container #slot />
    @if (hasFailed()) {
      <p role="alert">{{ 'ERROR' | translate }}</p>
      <zux-button color="light" (click)="show()">{{ 'TRYAGAIN' | translate }}</zux-button>
    } @else if (!drawn()) {
      <zux-loader class="absolute" />
    }
  `,
  styles: ':host { display: flex; position: relative; flex: 1; flex-direction: column; min-height: 0; }',
})
export class CampaignAnalysisComponent {
  readonly campaign = input.required<MissionDescription>();
  readonly period = input<Period>();

  protected readonly drawn = signal<ComponentRef<object> | undefined>(undefined);
  protected readonly hasFailed = signal(false);
  private readonly slot = viewChild.required('slot', { read: ViewContainerRef });
  private readonly utils = inject(UtilsService);
  private readonly log = inject(LogService);

  constructor() {
    effect(() => {
      this.slot();
      untracked(() => void this.show());
    });
    effect(() => {
      this.drawn()?.setInput('currentDatesRange', this.period());
      this.drawn()?.setInput('selectedCampaign', this.campaign());
    });
  }

  protected async show(): Promise<void> {
    this.hasFailed.set(false);
    try {
      await this.utils.lazyLoadFromModule('@insight');
      const component = UtilsService.getComponent('AppDashboardPageComponent');
      if (!component) throw new Error('Nothing draws dashboards.');
      const drawn = this.slot().createComponent(component) as ComponentRef<object>;
      drawn.setInput('selectedCampaign', this.campaign());
      this.drawn.set(drawn);
    } catch (error) {
      this.log.error('The analysis of a campaign does not show.', error);
      this.hasFailed.set(true);
    }
  }
}
