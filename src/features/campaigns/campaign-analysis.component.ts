/** Charts for the whole form of a campaign: its own dashboard, which belongs to the feature of analytics. */
import { Component, computed, input } from '@angular/core';
import type { MissionDescription } from '@models/mission-description.model';
import { LatePartComponent } from '@shell/pages/late-part.component';
import type { Period } from './campaign-charts';

@Component({
  selector: 'app-campaign-analysis',
  imports: [LatePartComponent],
  template: '<app-late-part module="@insight" component="AppDashboardPageComponent" [inputs]="inputs()" />',
  styles: ':host { display: flex; flex: 1; flex-direction: column; min-height: 0; }',
})
export class CampaignAnalysisComponent {
  readonly campaign = input.required<MissionDescription>();
  readonly period = input<Period>();
  protected readonly inputs = computed(() => ({ currentDatesRange: this.period(), selectedCampaign: this.campaign() }));
}
