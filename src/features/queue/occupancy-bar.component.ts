/** How many people are in the store, and how many may be. */
import { CUSTOM_ELEMENTS_SCHEMA, Component, input } from '@angular/core';
import '@design-system/widgets/overlays/zux-progress-bar';
import type { OccupancyProgress } from './waitlist-utils.service';

/**
 * The bar and its value share one colour from progress, with the colour scheme by percent switched
 * off.
 */
@Component({
  selector: 'app-occupancy-bar',
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    <zux-progress-bar
      shape="line"
      progressValueFontSize="font-size-16"
      [progressBarCustomColor]="progress().occupancyProgressValueColor"
      [percentProgressColorScheme]="false"
      [progressValue]="progress().occupancyProgressValue"
      [progressValueColor]="progress().occupancyProgressValueColor"
      [progressExtras]="progress().occupancyProgressExtras"
    />
  `,
  styles: ':host { display: block }',
})
export class OccupancyBarComponent {
  /**
   * Signals compare objects by identity, so a change has to come as a new object; altering the old
   * one would not update the bar.
   */
  readonly progress = input.required<OccupancyProgress>();
}
