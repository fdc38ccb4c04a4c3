/** Counts down before a timed lesson, and closes itself. */
import { CUSTOM_ELEMENTS_SCHEMA, Component } from '@angular/core';
import '@design-system/learning/zux-count-down';
import { LearningPageBase } from './learning-page.base';

/**
 * `zux-count-down` is a custom element and not an Angular component. Without the schema the
 * template would not compile.
 */
@Component({
  selector: 'intro-countdown-page',
  host: { '[attr.aria-label]': "translate.get('TIMEDLESSON')" },
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: '<zux-count-down start (finish)="onFinishIntroCountdown()" />',
  styles: ':host { display: block; height: 100% }',
})
export class IntroCountdownPageComponent extends LearningPageBase {
  protected onFinishIntroCountdown(): void {
    // Runs when the element fires `finish`, and closes the page with true as its result.
    void this.onClose(true);
  }
}
