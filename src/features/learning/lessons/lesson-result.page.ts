/** Shows the result of a question, a lesson or a course, with buttons to go on. */
import { CUSTOM_ELEMENTS_SCHEMA, Component, computed, input } from '@angular/core';
import { getSlideFields } from '@helpers/conditions/field-value';
import { expectedOf } from '@helpers/conditions/quiz-answers';
import { FormFieldType } from '@helpers/field-types';
import { isEmptyValue } from '@helpers/objects';
import { translateKey } from '@helpers/texts';
import { AppFormDynamicComponent } from '@forms/app/app-form-dynamic';
import type { FormData, FormPage, FormQuestion } from '@forms/engine/form-options';
import '@forms/learning/zux-lesson-question-result';
import type { LessonBadge, LessonResult } from '@forms/learning/zux-lesson-question-result';
import type { MarkedAnswer } from '@forms/rules/marking';
import { LearningPageBase } from './learning-page.base';

/** The name of the field that shows the right answer. */
const rightOf = ({ name }: FormQuestion): string => `${name}-right`;
/** The right answer stands below the learner's own, so it needs no question. Only missing words need their sentence. */
const answered = (field: FormQuestion): FormQuestion => ({
  ...field,
  name: rightOf(field),
  title: translateKey('RIGHTANSWER'),
  description: undefined,
  sentence: field.type === FormFieldType.missingword ? field.sentence : undefined,
});

/**
 * Hands each value of the result to the custom element, and puts a read-only form with the answers
 * into its "answers" slot. The schema lets Angular accept a tag that is not one of its components,
 * so it does not report a misspelled binding on it. Optional flags, counts and lists get a
 * definite value here, such as `=== true` or `?? []`.
 */
@Component({
  selector: 'lesson-question-result-page',
  imports: [AppFormDynamicComponent],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    <zux-lesson-question-result
      [showHeader]="true"
      [resultType]="result().resultType"
      [validated]="result().validated"
      [wasPassed]="result().wasPassed === true"
      [earnedPoints]="result().earnedPoints"
      [points]="result().points"
      [earnedBadge]="result().earnedBadge"
      [nbAnswered]="result().nbAnswered ?? 0"
      [lessonTitle]="result().lessonTitle"
      [lessonType]="result().lessonType"
      [lessonMinForCompliance]="result().lessonMinForCompliance"
      [preventRetry]="result().preventRetry === true"
      [nextLesson]="result().nextLesson"
      [showAnswers]="showAnswers()"
      [fields]="result().fields ?? []"
      [lessonData]="result().lessonData"
      [questionExplanation]="result().questionExplanation"
      [explanationDocument]="result().explanationDocument"
      [confidenceLevel]="result().confidenceLevel"
      [pointsPerConfidenceQuestion]="result().pointsPerConfidenceQuestion"
      [courseId]="result().courseId"
      [isRatingEnabled]="result().isRatingEnabled === true"
      [lessons]="result().lessons ?? []"
      (seeAllBadges)="onSeeAllBadges($event)"
    >
      @if (showAnswers()) {
        <app-form-dynamic
          slot="answers"
          formType="lesson-question-result"
          suffix=".value"
          [slides]="slides()"
          [data]="data()"
          [readonly]="true"
          [scrollable]="false"
          [showTabs]="false"
          [showRecap]="false"
        />
      }
    </zux-lesson-question-result>
  `,
  styles: ':host { display: block; height: 100% }',
})
export class LessonQuestionResultPageComponent extends LearningPageBase {
  readonly result = input.required<LessonResult>();

  /**
   * The flag alone is not enough, there must also be a slide. The template reads `slides` and
   * `data` only if this is true, and computed values are lazy, so the casts below never meet a
   * result without slides.
   */
  protected readonly showAnswers = computed(() => Boolean(this.result().showAnswers && this.result().slides?.length));
  /**
   * Puts a copy with the right answer directly after each missed question: q1, q2, q3 with q2
   * missed become q1, q2, q2-right, q3. Pages and item lists are built anew, so the input stays
   * unchanged. `includes` compares by identity, so `missed` must hold the very objects that stand
   * in `page.items`.
   */
  protected readonly slides = computed(() =>
    (this.result().slides as FormPage[]).map((page) => ({
      ...page,
      items: page.items.flatMap((field) => (this.missed().includes(field) ? [field, answered(field)] : [field])),
    })),
  );
  /**
   * The learner's answers stay under their own names, and the right ones are added under the names
   * that `answered` gives to the copies. They are wrapped in `value`, because the form reads with
   * the suffix ".value".
   */
  protected readonly data = computed(() => ({
    ...(this.result().lessonData as FormData),
    ...Object.fromEntries(this.missed().map((field) => [rightOf(field), { value: expectedOf(field) }])),
  }));
  /** The questions with wrong answers. Learners only see the right answers if they have passed. */
  private readonly missed = computed((): FormQuestion[] => {
    // Without `validated` the list is empty, so neither `slides` nor `data` contains a right
    // answer. A question without an expected answer is left out, as there is nothing to show. One
    // that the learner has skipped has no entry in the answers and counts as missed.
    const { validated, slides, lessonData } = this.result();
    const answers = lessonData as Record<string, MarkedAnswer | undefined>;
    const isMissed = (field: FormQuestion): boolean => !isEmptyValue(expectedOf(field)) && !answers[field.name]?.fieldValidity;
    return validated ? getSlideFields<FormQuestion>(slides as FormPage[]).filter(isMissed) : [];
  });

  /**
   * The badges of the event are all shown as earned, so the number earned equals the length of the
   * list. A badge without an id gets an empty one.
   */
  protected onSeeAllBadges({ detail: badges }: CustomEvent<LessonBadge[]>): void {
    const earned = badges.map((badge) => ({ ...badge, _id: badge._id ?? '', earned: true }));
    void this.utils.showUserBadges(earned, earned.length, false);
  }
}
