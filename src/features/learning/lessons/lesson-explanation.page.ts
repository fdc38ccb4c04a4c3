/** Explains how many points a learner wins or loses depending on how sure he is, and lets him try it. */
import { CUSTOM_ELEMENTS_SCHEMA, Component, computed, input, signal } from '@angular/core';
import { TranslatePipe } from '@core/services/translate.pipe';
import '@design-system/foundation/components/zux-button';
import { capitalizeFirst } from '@helpers/text';
import '@design-system/learning/zux-points-recap';
import type { PointsRecapItem } from '@design-system/learning/zux-points-recap';
import '@design-system/widgets/tabs/zux-segment';
import '@design-system/widgets/zux-header';
import '@design-system/widgets/zux-ion-content';
import '@design-system/widgets/zux-navbar';
import '@forms/choosing/zux-form-feedback';
import { type ConfidenceLevel, confidenceDescriptionKey, confidencePoints, confidenceQuestionPoints } from '@forms/rules/marking';
import '@design-system/foundation/components/zux-icon-button';
import { LearningPageBase } from './learning-page.base';
import { CONFIDENCE_LEVELS } from './lesson-feedback.page';

/**
 * Lets the learner try out the marking: he picks a right or wrong answer and a level of
 * confidence, and sees the points this would bring. The two choices are held in signals, from
 * which the rows of the recap and the total are computed anew after each change. The points for a
 * right answer come from the lesson itself, so the trial uses its real value. The choices stay
 * within this page; the button at the bottom starts the lesson without passing them on.
 */
@Component({
  selector: 'lesson-confidence-quiz-explanation-page',
  imports: [TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    <zux-header>
      <zux-navbar [centerTitle]="false">
        <zux-icon-button slot="start" icon="close" text="CLOSE" (click)="onClose()" />
        {{ 'CONFIDENCEQUIZ' | translate }}
      </zux-navbar>
    </zux-header>
    <zux-ion-content class="page-body">
      <div class="texts">
        <p [innerHTML]="'CONFIDENCEQUIZEXPLANATION' | translate"></p>
        <h2>{{ 'CONFIDENCEQUIZEXPLANATIONHEADING' | translate }}</h2>
        <p>{{ 'CONFIDENCEQUIZEXPLANATIONANSWER' | translate }}</p>
        <zux-segment size="large" [values]="segmentValues" (segmentSelected)="onSegmentSelected($event)" />
        <p>{{ 'CONFIDENCEQUIZEXPLANATIONDESCRIPTION' | translate }}</p>
        <p>{{ 'CONFIDENCEQUIZEXPLANATIONEMOJI' | translate }}</p>
        <div class="faces">
          <zux-form-feedback
            type="confidence"
            [isReadonly]="true"
            [confidenceValues]="confidenceValues"
            (confidenceRating)="onConfidenceRatingSelected($event)"
          />
        </div>
        @if (pointsValues().length) {
          <zux-points-recap
            heading="TOTALPOINTSEARNED"
            [showItemIcon]="false"
            [items]="pointsValues()"
            [totalPoints]="totalPoints()"
          />
        }
      </div>
    </zux-ion-content>
    <footer>
      <zux-button color="app-color" [size]="isWeb ? 'medium' : 'large'" (click)="onStart()">
        {{ (isLessonEmpty() ? 'START' : 'RETRY') | translate }}
      </zux-button>
    </footer>
  `,
  styles: `
    :host {
      display: flex;
      flex-direction: column;
      height: 100%;
      background: var(--surface);
    }
    zux-ion-content {
      flex: 1;
      min-height: 0;
    }
    .texts {
      display: grid;
      gap: var(--spacing-16);
      max-width: 37.5rem;
      margin-inline: auto;
    }
    p,
    h2 {
      margin: 0;
      line-height: 1.5;
    }
    h2 {
      font-size: var(--font-size-18);
      font-weight: var(--font-weight-900);
    }
    .faces {
      padding: var(--spacing-16);
      border-radius: var(--border-radius-08);
      background: oklch(from var(--app-color) min(l, 0.53) c h);
    }
    footer {
      display: flex;
      justify-content: flex-end;
      padding: var(--spacing-12-deprecated) var(--spacing-16);
      border-top: var(--border-width-01) solid var(--line);
    }
    zux-button[size='large'] {
      flex: 1;
    }
  `,
})
export class LessonConfidenceQuizExplanationPageComponent extends LearningPageBase {
  /**
   * Only decides the label of the button, START or RETRY; the press does the same in both cases.
   */
  readonly isLessonEmpty = input(true);

  protected readonly confidenceValues = CONFIDENCE_LEVELS;
  /**
   * The order matters, because the index of a segment becomes `answer`, and index 0 is taken as
   * right. The labels are translated once, when the page is created.
   */
  protected readonly segmentValues = ['CORRECT', 'INCORRECT'].map((key) => ({ label: capitalizeFirst(this.translate.get(key)) }));
  /** The chosen segment: 0 stands for a right answer, 1 for a wrong one. */
  private readonly answer = signal(0);
  /**
   * Undefined until the learner picks a face, which keeps the recap hidden.
   */
  private readonly confidenceLevel = signal<ConfidenceLevel | undefined>(undefined);

  /**
   * Not the sum of the rows below, but the result of the same function that marks a question in
   * the lesson form. If that rule changes, the rows have to change with it, or the recap no longer
   * adds up.
   */
  protected readonly totalPoints = computed(() =>
    confidenceQuestionPoints(this.confidenceLevel(), this.answer() === 0, this.perQuestion),
  );
  /**
   * Splits the result into what the answer brings and what the confidence adds or takes. With 2
   * points per question, the first row shows 2 for a right answer and 0 for a wrong one, whatever
   * the level; only the second row depends on both choices.
   */
  protected readonly pointsValues = computed<PointsRecapItem[]>(() => {
    const [level, isRight] = [this.confidenceLevel(), this.answer() === 0];
    // The template draws the recap only if there are rows.
    if (!level) return [];
    return [
      {
        name: this.translate.get('ANSWER'),
        subItem: isRight ? 'RIGHTANSWER' : 'WRONGANSWER',
        points: isRight ? this.perQuestion : 0,
      },
      {
        name: this.translate.get('CONFIDENCELEVEL'),
        subItem: confidenceDescriptionKey(level),
        points: confidencePoints(level, isRight),
      },
    ];
  });

  /**
   * Gives 0 if there is no lesson or it sets no value; then the first row shows 0 even for a right
   * answer.
   */
  private get perQuestion(): number {
    return this.lesson()?.description.pointsPerQuestion ?? 0;
  }

  /**
   * The event carries either the index itself or an object with it. The type is checked rather
   * than the truth of the value, because 0 is a valid index.
   */
  protected onSegmentSelected({ detail }: CustomEvent<{ index: number } | number>): void {
    this.answer.set(typeof detail === 'number' ? detail : detail.index);
  }

  /**
   * The level can be replaced but is not cleared again, so once shown, the recap stays when the
   * learner switches between right and wrong.
   */
  protected onConfidenceRatingSelected({ detail }: CustomEvent<ConfidenceLevel>): void {
    this.confidenceLevel.set(detail);
  }

  /**
   * Does nothing without a lesson. The start is not awaited, and this method does not close the
   * page.
   */
  protected onStart(): void {
    const lesson = this.lesson();
    if (lesson) void this.learningUtils.startLesson(lesson, this.modalHost());
  }
}
