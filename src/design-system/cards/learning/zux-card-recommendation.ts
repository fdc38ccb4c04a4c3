/** A lesson or a course that the learner should take next, as a picture. */
import { html, nothing } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import '../../foundation/components/zux-icon';
import { lessonTypeIcon } from '@helpers/lessons';
import { translateStoredText } from '@helpers/text';
import { translateKey } from '@helpers/texts';
import { baseStyles } from '../../foundation/theme/base-styles';
import { css } from '../../foundation/theme/css';
import '../../widgets/zux-img';
import '../../widgets/zux-tag';
import { pictureOf } from '../entries/record-parts';
import { ZuxCard } from '../zux-card';
import { type PlanRecord, lessonsText } from './course-card';

/**
 * Either is a plan itself or wraps one in `plan`. Extending PlanRecord lets `entry.plan ?? entry`
 * serve both cases.
 */
interface Recommendation extends PlanRecord {
  lessonType?: string | null;
  points?: number | null;
  plan?: PlanRecord | null;
}

/**
 * Draws the words in light colours over a darkened picture. The ::after layer lies above the
 * image, and the z-index lifts tags and name above that layer; without it the gradient would dim
 * the words as well.
 */
@customElement('zux-card-recommendation')
export class ZuxCardRecommendationComponent extends ZuxCard<Recommendation> {
  static override styles = [
    baseStyles,
    css`
      :host {
        display: block;
        width: 15rem;
      }
      .picture {
        position: relative;
        display: flex;
        flex-direction: column;
        align-items: start;
        justify-content: space-between;
        gap: var(--spacing-08);
        height: 9rem;
        padding: var(--spacing-12-deprecated);
        border-radius: var(--border-radius-08);
        background: var(--dark);
        color: var(--light);
        overflow: hidden;
      }
      zux-img {
        position: absolute;
        inset: 0;
      }
      /* Makes the words on the picture readable. */
      .picture::after {
        content: '';
        position: absolute;
        inset: 0;
        background: linear-gradient(rgb(0 0 0 / 0.6), rgb(0 0 0 / 0.4) 50%, rgb(0 0 0 / 0.7) 80%);
      }
      .tags,
      .name {
        position: relative;
        z-index: 1;
      }
      .tags {
        display: flex;
        flex-wrap: wrap;
        gap: var(--spacing-04) var(--spacing-08);
      }
      .fact {
        display: flex;
        align-items: center;
        gap: var(--spacing-04);
        font-size: var(--font-size-12);
      }
      .name {
        max-width: 100%;
        overflow: hidden;
        font-weight: var(--font-weight-700);
        text-overflow: ellipsis;
        white-space: nowrap;
      }
      .below {
        display: flex;
        align-items: center;
        gap: var(--spacing-08);
        margin-top: var(--spacing-08);
      }
      .below .name {
        flex: 1;
        color: var(--ink);
      }
    `,
  ];

  /** "lesson", or anything else for a course. */
  @property({ reflect: true }) type?: string;

  /**
   * Just the exact type 'lesson' leads to the lesson form; a missing type gives a course. A course
   * needs nothing beyond its plan, while a lesson passes the whole entry, because its own title,
   * type and points are shown below the picture.
   */
  protected override render() {
    const { entry } = this;
    if (!entry) return nothing;
    return this.type === 'lesson' ? this.renderLesson(entry) : this.renderCourse(entry.plan ?? entry);
  }

  /**
   * Without a picture nothing is drawn, and the dark background of .picture stays behind the light
   * words.
   */
  private renderImage({ background }: PlanRecord) {
    const picture = pictureOf(background);
    return picture
      ? html`
          <zux-img type="background" .src=${picture} .cloudinaryOptions=${{ gradient: true }}></zux-img>
        `
      : nothing;
  }

  /**
   * Used on the picture and below it; the styles recolour the name below, where there is no dark
   * ground. An empty or missing title leaves no element.
   */
  private renderName({ title }: PlanRecord) {
    return title
      ? html`
          <div class="name" dir="auto">${translateStoredText(title)}</div>
        `
      : nothing;
  }

  /**
   * Accepts any renderable text, since the points arrive as a number and the others as translated
   * strings.
   */
  private renderFact(icon: string, text: unknown) {
    return html`
      <span class="fact">
        <zux-icon name=${icon} size="small" color="light"></zux-icon>
        ${text}
      </span>
    `;
  }

  /**
   * The picture shows the plan's background and title, and the line below shows the lesson's own.
   * When the entry has no plan, both titles come from the entry.
   */
  private renderLesson(entry: Recommendation) {
    const plan = entry.plan ?? entry;
    // Icon and points tag are left out when type or points are missing. That includes 0 points,
    // unlike the course form, which does show a 0.
    return html`
      <div class="picture">
        ${this.renderImage(plan)}
        <div class="tags">${this.renderFact('lesson', translateKey('LESSON'))}</div>
        ${this.renderName(plan)}
      </div>
      <div class="below">
        ${
          entry.lessonType
            ? html`
                <zux-icon name=${lessonTypeIcon(entry.lessonType)} color="app-color"></zux-icon>
              `
            : nothing
        }
        ${this.renderName(entry)}
        ${
          entry.points
            ? html`
                <zux-tag size="medium" color="dark-to-light" no-background>
                  <zux-icon slot="start" name="star" size="small" color="app-color"></zux-icon>
                  ${entry.points}
                </zux-tag>
              `
            : nothing
        }
      </div>
    `;
  }

  /**
   * Expects a plan that is already unwrapped. Of the lesson references just the number matters:
   * eight of them pass 8 to lessonsText. Missing points and references count as 0, so the three
   * facts are there for any plan.
   */
  private renderCourse(plan: PlanRecord) {
    return html`
      <div class="picture">
        ${this.renderImage(plan)}
        <div class="tags">
          ${this.renderFact('courses', translateKey('COURSE'))} ${this.renderFact('star', plan.availablePoints ?? 0)}
          ${this.renderFact('lesson', lessonsText(plan.missiondescriptionsRef?.length ?? 0))}
        </div>
        ${this.renderName(plan)}
      </div>
    `;
  }
}
