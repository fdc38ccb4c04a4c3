/** Asks how sure the learner is of an answer. */
import { CUSTOM_ELEMENTS_SCHEMA, Component, input } from '@angular/core';
import { dismissTopModal } from '@design-system/foundation/overlays/presenters';
import '@forms/choosing/zux-form-feedback';
import type { ConfidenceLevel } from '@forms/rules/marking';

export const CONFIDENCE_LEVELS: readonly ConfidenceLevel[] = ['low', 'medium', 'high'];

@Component({
  selector: 'lesson-feedback-page',
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    <zux-form-feedback
      type="confidence"
      shape="circular"
      [heading]="heading()"
      [confidenceValues]="confidenceValues"
      (confidenceRating)="onConfidenceScoreSelected($any($event))"
    />
  `,
  styles: `
    :host {
      display: grid;
      place-items: center;
      height: 100%;
      background: oklch(from var(--app-color) min(l, 0.53) c h);
    }
  `,
})
export class LessonFeedbackPageComponent {
  readonly heading = input('HOWSUREAREYOU');
  protected readonly confidenceValues = CONFIDENCE_LEVELS;

  protected onConfidenceScoreSelected({ detail: confidenceLevel }: CustomEvent<ConfidenceLevel>): void {
    void dismissTopModal({ confidenceLevel });
  }

  /** Without an answer the quiz does not go on. */
  beforeDismiss(): void {}
}
