/** Asks how sure the learner is of an answer. */
import { CUSTOM_ELEMENTS_SCHEMA, Component, input } from '@angular/core';
import '@forms/choosing/zux-form-feedback';
import type { ConfidenceLevel } from '@forms/rules/marking';
import { LearningPageBase } from './learning-page.base';

export const CONFIDENCE_LEVELS: readonly ConfidenceLevel[] = ['low', 'medium', 'high'];

@Component({
  selector: 'lesson-feedback-page',
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    <div>
      <zux-form-feedback
        type="confidence"
        shape="circular"
        [heading]="heading()"
        [confidenceValues]="confidenceValues"
        (confidenceRating)="onConfidenceScoreSelected($event)"
      />
    </div>
  `,
  styles: `
    :host,
    div {
      display: grid;
      height: 100%;
    }
    div {
      place-items: center;
      background: oklch(from var(--app-color) min(l, 0.53) c h);
    }
  `,
})
export class LessonFeedbackPageComponent extends LearningPageBase {
  readonly heading = input('HOWSUREAREYOU');
  protected readonly confidenceValues = CONFIDENCE_LEVELS;

  protected onConfidenceScoreSelected({ detail: confidenceLevel }: CustomEvent<ConfidenceLevel>): void {
    void this.onClose({ confidenceLevel });
  }

  /** Does nothing, so that the page cannot be closed without an answer: the quiz needs one. */
  beforeDismiss(): void {}
}
