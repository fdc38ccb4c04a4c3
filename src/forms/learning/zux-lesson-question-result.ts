/** Shows the result of a question, a lesson or a whole course, with buttons to go on. */
import { type TemplateResult, html, nothing } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import { loadElement } from '@design-system/element-registry';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-icon-button';
import '@design-system/foundation/components/zux-icon';
import type { ButtonConfig } from '@helpers/actions';
import { formatNumber } from '@helpers/format';
import { readSession } from '@helpers/host-bridge';
import { isQuizLesson, isReadingLesson } from '@helpers/lessons';
import { translateStoredText, userDisplayName } from '@helpers/text';
import { translateKey } from '@helpers/texts';
import { dismissTopModal } from '@design-system/foundation/overlays/presenters';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { type Raising, ZuxElement } from '@design-system/foundation/zux-element';
import { showCourseRatingDialog } from '@design-system/learning/course-rating';
import type { PointsRecapItem } from '@design-system/learning/zux-points-recap';
import '@design-system/learning/zux-points-recap';
import '@design-system/learning/zux-progress-recap';
import '@design-system/widgets/slides/zux-lottie';
import '@design-system/widgets/zux-img';
import '@design-system/widgets/zux-markdown';
import '@design-system/widgets/zux-tag';
import type { FormField } from '@models/form-field';
import { countCorrectAnswers } from '../rules/lesson-outcome';
import { type MarkedAnswer, confidenceDescriptionKey, confidencePoints } from '../rules/marking';
import { lessonResultStyles } from './lesson-result.styles';

/**
 * Everything is optional: a won badge without an icon is drawn as a medal, and a missing title as
 * empty text.
 */
export interface LessonBadge {
  _id?: string;
  title?: string;
  icon?: string;
  color?: string;
}

/**
 * Serves for two things. As the next lesson, its lock and duration are read; as an entry in the
 * lessons of a course, its badge, points and title.
 */
interface PlayedEntry {
  points?: number;
  badge?: LessonBadge | null;
  description?: { title?: string; duration?: number } | null;
  /** In a journey, a lesson is locked until the one before it has been passed. */
  locked?: boolean;
}

/**
 * The component implements this interface, so a result can be assigned to the element as a whole.
 * Members that are left out keep the component's defaults.
 */
export interface LessonResult {
  resultType: 'question' | 'lesson' | 'course' | 'timeout';
  validated: boolean;
  /** Whether the learner had passed the lesson before. */
  wasPassed?: boolean;
  earnedPoints: number;
  /** The points that could be earned. */
  points?: number | null;
  earnedBadge?: LessonBadge | null;
  nbAnswered?: number;
  lessonTitle?: string;
  lessonType?: string;
  lessonMinForCompliance?: number;
  preventRetry?: boolean;
  nextLesson?: PlayedEntry | null;
  showAnswers?: boolean;
  slides?: readonly object[];
  fields?: readonly FormField[];
  lessonData?: object;
  questionExplanation?: string;
  explanationDocument?: { _downloadURL?: string; mimeType?: string } | null;
  confidenceLevel?: string;
  pointsPerConfidenceQuestion?: number;
  courseId?: string;
  isRatingEnabled?: boolean;
  lessons?: readonly PlayedEntry[];
}

/**
 * Limits only the badges that are drawn. The count in the heading and the seeAllBadges event cover
 * the full list.
 */
const SHOWN_BADGES = 3;
/**
 * Replaces the badge's own colour while the badge has not been won.
 */
const LOCKED = '#adadad';
/** Minutes that are shown for the next lesson when its author has not set a duration. */
const USUAL_DURATION = 10;

/**
 * The result type picks the branch: a question gets its verdict and explanation, while a lesson,
 * course or timeout gets an animation, title and text, followed by badges and points. The footer
 * closes the modal and hands back a word for what the learner chose.
 */
@customElement('zux-lesson-question-result')
export class ZuxLessonQuestionResultComponent extends ZuxElement implements LessonResult {
  static override follows = ['texts', 'theme'] as const;
  static override styles = [baseStyles, lessonResultStyles];

  @property() resultType: LessonResult['resultType'] = 'question';
  @property({ type: Boolean }) validated = false;
  @property({ type: Boolean }) wasPassed = false;
  @property({ type: Number }) earnedPoints = 0;
  /**
   * Whether points are shown depends on this being a number. Null and undefined hide them, but 0
   * still shows them.
   */
  @property({ type: Number }) points?: number | null;
  @property({ attribute: false }) earnedBadge?: LessonBadge | null;
  @property({ type: Number }) nbAnswered = 0;
  @property() lessonTitle?: string;
  @property() lessonType?: string;
  @property({ type: Number }) lessonMinForCompliance?: number;
  /**
   * Takes away the restart after a failure; the first button then only closes the modal.
   */
  @property({ type: Boolean }) preventRetry = false;
  @property({ attribute: false }) nextLesson?: PlayedEntry | null;
  @property({ type: Boolean }) showAnswers = false;
  @property({ attribute: false }) slides?: readonly object[];
  /**
   * The length of this list is the number of questions, used both as the maximum of the progress
   * and to divide the points.
   */
  @property({ attribute: false }) fields: readonly FormField[] = [];
  /**
   * Marked answers, looked up by field name. It may be missing, and then each question counts as
   * unanswered.
   */
  @property({ attribute: false }) lessonData?: object;
  @property() questionExplanation?: string;
  @property({ attribute: false }) explanationDocument?: LessonResult['explanationDocument'];
  @property() confidenceLevel?: string;
  @property({ type: Number }) pointsPerConfidenceQuestion?: number;
  @property() courseId?: string;
  @property({ type: Boolean }) isRatingEnabled = false;
  @property({ attribute: false }) lessons: readonly PlayedEntry[] = [];
  /**
   * Adds a close button at the top, except for a question, which has none even when this is set.
   */
  @property({ type: Boolean }) showHeader = false;

  private get isQuestion(): boolean {
    return this.resultType === 'question';
  }
  private get isCourse(): boolean {
    return this.resultType === 'course';
  }

  /**
   * The order matters. A timeout is announced as such even if the lesson was passed, and a reading
   * lesson gets its own title before validated is looked at.
   */
  private get titleKey(): string {
    const { resultType, validated } = this;
    if (resultType === 'question') return validated ? 'QUESTION_CONGRATULATIONS' : 'QUESTION_FAILURE';
    if (resultType === 'course') return 'CONGRATULATIONS';
    if (resultType === 'timeout') return 'TIMESUP';
    if (isReadingLesson(this.lessonType)) return 'LESSON_READ_CONGRATULATIONS';
    return validated ? 'LESSON_CONGRATULATIONS' : 'LESSON_FAILURE';
  }

  /**
   * The first match wins. Unlike in the title, a timeout that was still passed falls through to
   * the later cases: for a quiz the title is then 'TIMESUP' and the text 'LESSONPASSEDTEXT'. An
   * earlier pass only changes the text after a failure.
   */
  private get textKey(): string {
    if (this.isCourse) return 'COURSEDONETEXT';
    if (this.resultType === 'timeout' && !this.validated) return 'TIMESUPTEXT';
    if (isReadingLesson(this.lessonType)) return 'LESSONREADTEXT';
    if (this.validated) return 'LESSONPASSEDTEXT';
    return this.wasPassed ? 'LESSONPASSEDBEFORETEXT' : 'LESSONFAILEDTEXT';
  }

  /**
   * Course and timeout come before the verdict, so neither of them shows the medal or its
   * counterpart.
   */
  private get animation(): string {
    if (this.isCourse) return 'trophy';
    if (this.resultType === 'timeout') return 'time';
    return this.validated ? 'medal' : 'notquite';
  }

  /** The buttons to go on, depending on the result. */
  private get footerActions(): ButtonConfig[] {
    // The value handed to dismissTopModal is how the choice gets out: 'RESTART', 'ZUVEXANEXT' or
    // 'CLOSE', or undefined when the learner simply goes back.
    const close = (data?: string) => () => dismissTopModal(data, this);
    const button = (text: string, data?: string): ButtonConfig => ({ text: translateKey(text), color: 'app-color', handler: close(data) }); // prettier-ignore
    if (this.isQuestion) return [button('ZUVEXANEXT')];
    // Changes the label only. Under either label the button closes the modal without a value.
    const back = this.classList.contains('web') ? 'CLOSE' : 'COURSE';
    if (this.isCourse) return [button(back), ...(this.isRatingEnabled ? [this.rateButton] : [])];
    const { nextLesson, validated, preventRetry } = this;
    // Without a next lesson there is one button, whatever the verdict, and it hands back 'CLOSE'.
    if (!nextLesson) return [button('CLOSE', 'CLOSE')];
    // A restart is offered only after a failure, and only if retrying is not prevented.
    const first = validated || preventRetry ? button(back) : button('RESTART', 'RESTART');
    // The way forward is barred, so the first button stands alone and keeps its solid fill.
    // Otherwise it is outlined below, to leave the emphasis to the button for the next lesson.
    if (nextLesson.locked) return [first];
    // Only a missing duration is replaced: without one the label says 10 minutes, while a stored 0
    // is kept.
    const duration = translateKey('SOMANYMINUTES', { smart_count: nextLesson.description?.duration ?? USUAL_DURATION });
    const text = translateKey('NEXT_WITH_DURATION', { duration });
    return [
      { ...first, fill: 'outline' },
      { text, color: 'app-color', handler: close('ZUVEXANEXT') },
    ];
  }

  /**
   * The result is dismissed before the rating dialog is shown, so the two do not lie on top of
   * each other. Without a courseId the button merely closes the result.
   */
  private get rateButton(): ButtonConfig {
    const rate = async (): Promise<void> => {
      await dismissTopModal(undefined, this);
      if (this.courseId) await showCourseRatingDialog(this.courseId);
    };
    return { text: translateKey('RATEYOURCOURSE'), color: 'app-color', handler: rate };
  }

  protected override hostClasses() {
    return { question: this.isQuestion, right: this.validated };
  }

  protected override willUpdate(changed: Map<PropertyKey, unknown>): void {
    super.willUpdate(changed);
    // Loads the document viewer only when there is something to explain. The load is not awaited:
    // the tag can be rendered earlier and is upgraded by the browser once the element is defined.
    if (changed.has('explanationDocument') && this.explanationDocument) void loadElement('zux-form-document');
  }

  protected override render() {
    const size = this.classList.contains('web') ? 'medium' : 'large';
    return html`
      ${
        this.showHeader && !this.isQuestion
          ? html`
              <zux-icon-button
                icon="close"
                class="close"
                text="CLOSE"
                @click=${() => dismissTopModal(undefined, this)}
              ></zux-icon-button>
            `
          : nothing
      }
      <div class="body">${this.isQuestion ? this.renderQuestion() : this.renderWhole()}</div>
      <footer>
        ${this.footerActions.map(
          ({ text, color, fill, handler }) => html`
            <zux-button size=${size} color=${color} fill=${fill ?? nothing} @click=${handler}>${text}</zux-button>
          `,
        )}
      </footer>
    `;
  }

  /**
   * The plain line of points is left out when there is a confidence level, because
   * renderConfidence then shows the total along with its parts.
   */
  private renderQuestion() {
    const { validated, points, earnedPoints, questionExplanation, explanationDocument: document } = this;
    // 'image/gif' gives the address of the picture, 'application/pdf' gives undefined. An image
    // without an address, or a document without a type, also ends up in the document viewer.
    const picture = document?.mimeType?.startsWith('image/') ? document._downloadURL : undefined;
    return html`
      <div class="verdict">
        <span class="mark">
          <zux-icon name=${validated ? 'tick' : 'close'} color=${validated ? 'success' : 'danger'}></zux-icon>
        </span>
        <div>
          <h1>${translateKey(this.titleKey)}</h1>
          ${
            typeof points === 'number' && !this.confidenceLevel
              ? html`
                  <span class="earned">
                    <zux-icon name="star" size="small" color="energized"></zux-icon>
                    ${translateKey('POINTSOFPOINTS', { amount: rounded(earnedPoints), all: rounded(points) })}
                  </span>
                `
              : nothing
          }
        </div>
      </div>
      ${this.confidenceLevel ? this.renderConfidence(this.confidenceLevel) : nothing}
      ${
        questionExplanation
          ? this.renderBlock(
              'EXPLANATION',
              html`
                <zux-markdown .content=${translateStoredText(questionExplanation)}></zux-markdown>
              `,
            )
          : nothing
      }
      ${
        document
          ? picture
            ? html`
                <zux-img .src=${picture} contained scaled-up .disableAspectRatioCalc=${true}></zux-img>
              `
            : this.renderBlock(
                'READOURDOCUMENT',
                html`
                  <zux-form-document .document=${document} readonly></zux-form-document>
                `,
              )
          : nothing
      }
    `;
  }

  /**
   * Splits the result into points for the answer and points for the confidence. With 5 points per
   * question, a right answer lists 5 and a wrong one 0, while the second item depends on level and
   * verdict together. The total is earnedPoints as it was given, not a sum of the two items.
   */
  private renderConfidence(level: string) {
    const { validated } = this;
    const items: PointsRecapItem[] = [
      {
        name: translateKey('ANSWER'),
        subItem: validated ? 'RIGHTANSWER' : 'WRONGANSWER',
        points: validated ? (this.pointsPerConfidenceQuestion ?? 0) : 0,
      },
      {
        name: translateKey('CONFIDENCELEVEL'),
        subItem: confidenceDescriptionKey(level),
        points: confidencePoints(level, validated),
      },
    ];
    return html`
      <zux-points-recap
        heading="TOTALPOINTSEARNED"
        .totalPoints=${this.earnedPoints}
        .showItemIcon=${false}
        .items=${items}
      ></zux-points-recap>
    `;
  }

  private renderWhole() {
    const user = readSession<{ user?: { firstName?: string; username?: string } }>()?.user;
    const title = translateStoredText(this.lessonTitle ?? '');
    // An empty first name falls back to the display name just as a missing one does. The session
    // itself may be missing, so user can be undefined here.
    return html`
      <div class="animation"><zux-lottie .type=${this.animation} autoplay></zux-lottie></div>
      <h1>${translateKey(this.titleKey, { name: user?.firstName || userDisplayName(user) })}</h1>
      <p dir="auto">${translateKey(this.textKey, { title })}</p>
      ${this.isCourse ? this.renderCourse() : this.renderLesson()}
    `;
  }

  /**
   * After a timeout the progress and points are left out, but the badge and the answers can still
   * appear. Progress is shown for quizzes only, and other lessons get their total without a list
   * of questions.
   */
  private renderLesson() {
    const { lessonType, fields, lessonMinForCompliance: min, lessonData, validated, resultType, points } = this;
    const isInTime = resultType !== 'timeout';
    const right = countCorrectAnswers(lessonData);
    // Chooses between two texts by the verdict, not by comparing the count with the minimum here.
    const tip = `NUMBEROFCORRECTANSWERSWHEN${validated ? 'VALID' : 'INVALID'}`;
    return html`
      ${this.renderBadge()}
      ${
        isInTime && isQuizLesson(lessonType)
          ? html`
              <zux-progress-recap
                heading="CORRECTANSWERS"
                .min=${min}
                .max=${fields.length}
                .progress=${right}
                .tooltip=${translateKey(tip, { smart_count: right, min: min ?? 0, max: fields.length })}
              ></zux-progress-recap>
            `
          : nothing
      }
      ${
        isInTime && typeof points === 'number'
          ? html`
              <zux-points-recap
                heading="TOTALPOINTSEARNED"
                .totalPoints=${Math.round(this.earnedPoints)}
                .items=${isQuizLesson(lessonType) ? this.pointsByQuestion : []}
              ></zux-points-recap>
            `
          : nothing
      }
      ${
        this.showAnswers
          ? this.renderBlock(
              'ANSWERS',
              html`
                <slot name="answers"></slot>
              `,
            )
          : nothing
      }
    `;
  }

  /**
   * A badge that was not won is still shown, with its title but with a lock and the grey colour,
   * so that the learner sees what can be earned.
   */
  private renderBadge() {
    const { earnedBadge: badge, validated } = this;
    if (!badge) return nothing;
    const [icon, color] = validated ? [badge.icon || 'medal', badge.color] : ['lock', LOCKED];
    return html`
      <div class="badge ${validated ? 'won' : ''}">
        <zux-tag size="extra-large" .icon=${icon} .customColor=${color}></zux-tag>
        <span>${translateKey(validated ? 'NEW_BADGE_COLLECTED' : 'LOCKEDBADGE')}</span>
        <b dir="auto">${translateStoredText(badge.title ?? '')}</b>
      </div>
    `;
  }

  /** The points of each question. They are rounded so that together they are exactly the points earned. */
  private get pointsByQuestion(): PointsRecapItem[] {
    // Without lesson data the lookups find nothing, and each question gets 0 points.
    const answers = (this.lessonData ?? {}) as Record<string, MarkedAnswer | undefined>;
    // What one right answer is worth, usually not a whole number: 10 points over 3 questions give
    // 3.33. The 1 avoids a division by zero when there are no fields.
    const share = (this.points ?? 0) / (this.fields.length || 1);
    // Counts right answers across the whole pass, so the points of a question depend on those
    // before it.
    let right = 0;
    return this.fields.map((field, at) => {
      const answer = answers[field.name];
      // The first of these that is not empty describes the question.
      const { sentence, description, title } = field as FormField & { sentence?: string };
      const { earnedConfidencePoints: sure, earnedQuestionPoints = 0 } = answer ?? {};
      // Each right answer gets the difference between two rounded running totals. For 10 points
      // and 3 right answers these totals are 3, 7 and 10, so the questions get 3, 4 and 3, where
      // rounding 3.33 each time would add up to 9. The increment has to stand in the first term,
      // because the second one reads the raised count.
      const earned = answer?.fieldValidity ? Math.round(++right * share) - Math.round((right - 1) * share) : 0;
      // An answer marked with confidence points shows those plus its question points, and the
      // share worked out above is then not used.
      return {
        name: `${translateKey('QUESTION')} ${at + 1}`,
        description: sentence || description || title,
        points: typeof sure === 'number' ? sure + earnedQuestionPoints : earned,
      };
    });
  }

  private renderCourse() {
    // A missing badge becomes an empty list, which flatMap drops, so the length counts real badges
    // only.
    const badges = this.lessons.flatMap(({ badge }) => badge ?? []);
    // A lesson without points is still listed, with 0, and one without a title gets an empty name.
    const items = this.lessons.map(({ description, points = 0 }) => ({
      name: description?.title ?? '',
      points: Math.round(points),
    }));
    // With badges from 5 lessons, the heading says 5, the first 3 are drawn, and the button passes
    // on the whole 5. Without badges the section is left out, but the points are shown in either
    // case.
    return html`
      ${
        badges.length
          ? html`
              <section>
                <h2>
                  ${translateKey('NEWBADGESCOLLECTED', { smart_count: badges.length })}
                  <zux-button fill="transparent" color="app-color" @click=${() => this.emit('seeAllBadges', badges)}>
                    ${translateKey('SEEALL')}
                  </zux-button>
                </h2>
                <div class="badges">
                  ${badges.slice(0, SHOWN_BADGES).map(
                    ({ icon, color, title }) => html`
                      <div class="badge won">
                        <zux-tag size="extra-large" .icon=${icon || 'medal'} .customColor=${color}></zux-tag>
                        <b dir="auto">${translateStoredText(title ?? '')}</b>
                      </div>
                    `,
                  )}
                </div>
              </section>
            `
          : nothing
      }
      <zux-points-recap
        heading="TOTALPOINTSEARNED"
        .totalPoints=${Math.round(this.earnedPoints)}
        .showItemIcon=${false}
        .items=${items}
      ></zux-points-recap>
    `;
  }

  /**
   * The heading is a text key that is translated here, so callers must not translate it first.
   */
  private renderBlock(heading: string, content: TemplateResult) {
    return html`
      <section>
        <h2>${translateKey(heading)}</h2>
        ${content}
      </section>
    `;
  }
}

/** Rounds points to one decimal. */
const rounded = (points: number): string => formatNumber(Math.round(10 * points) / 10);

declare global {
  interface HTMLElementTagNameMap {
    'zux-lesson-question-result': Raising<
      ZuxLessonQuestionResultComponent,
      {
        /**
         * The detail is the full list of the course's badges, including those that were not drawn.
         */
        seeAllBadges: LessonBadge[];
      }
    >;
  }
}
