/** The top of a course's page: its picture, what it is about, and how far the learner has come. */
import { html, nothing } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import '../foundation/components/zux-icon';
import { isWebHost } from '@helpers/device';
import { translateStoredText } from '@helpers/text';
import { translateKey } from '@helpers/texts';
import { typedMarkdown } from '../foundation/fields/user-markup';
import { baseStyles } from '../foundation/theme/base-styles';
import { css } from '../foundation/theme/css';
import { ZuxElement } from '../foundation/zux-element';
import { type CourseRecord, type PlanRecord, lessonsText } from '../cards/learning/course-card';
import { pictureOf } from '../cards/entries/record-parts';
import '../widgets/overlays/zux-progress-bar';
import '../widgets/zux-img';

@customElement('zux-course-summary')
export class ZuxCourseSummaryComponent extends ZuxElement {
  /**
   * The rules without `.wide` are the phone layout, where the words overlap the picture by
   * `--spacing-16` as a rounded sheet. The `:host(.wide)` rules come last and turn the host into a
   * side column. `--picture-scale` is not set here; without it the picture keeps scale 1.
   */
  static override styles = [
    baseStyles,
    css`
      :host {
        display: block;
        min-width: 0;
      }
      .picture {
        display: grid;
        place-items: center;
        position: relative;
        height: 17.5rem;
        background: var(--sunken);
        overflow: hidden;
      }
      /* Pulling the page enlarges the picture. */
      .picture zux-img {
        width: 100%;
        height: 100%;
        transform: scale(var(--picture-scale, 1));
      }
      .words {
        display: flex;
        flex-direction: column;
        gap: var(--spacing-12-deprecated);
        padding: var(--spacing-24) var(--spacing-16) var(--spacing-16);
      }
      :host(:not(.wide)) .words {
        position: relative;
        margin-top: calc(-1 * var(--spacing-16));
        border-radius: var(--border-radius-16) var(--border-radius-16) 0 0;
        background: var(--surface);
      }
      h2 {
        margin: 0;
        font-size: var(--font-size-24);
        font-weight: var(--font-weight-900);
        line-height: 1.2;
        overflow-wrap: anywhere;
      }
      .about {
        color: var(--ink-soft);
        line-height: 1.5;
        overflow-wrap: anywhere;
      }
      .about > * {
        margin-block: 0;
      }
      .about > * + * {
        margin-top: var(--spacing-08);
      }
      ul.facts {
        display: flex;
        flex-wrap: wrap;
        gap: var(--spacing-08) var(--spacing-16);
        margin: 0;
        padding: 0;
        list-style: none;
        font-size: var(--font-size-14);
        font-variant-numeric: tabular-nums;
      }
      .facts li {
        display: flex;
        align-items: center;
        gap: var(--spacing-04);
      }
      .facts .late {
        color: var(--danger-ink);
        font-weight: var(--font-weight-700);
      }
      :host(.wide) {
        width: 35%;
        min-width: 18rem;
      }
      :host(.wide) .picture {
        height: 12rem;
        border-radius: var(--border-radius-08);
      }
      :host(.wide) .words {
        padding: var(--spacing-16) 0 0;
      }
      :host(.wide) .facts {
        flex-direction: column;
      }
    `,
  ];

  /**
   * Besides supplying a fallback plan, its presence switches on what belongs to a learner: the
   * earned points in the fraction and the progress bar.
   */
  @property({ attribute: false }) course?: CourseRecord | null;
  /**
   * Wins over `course.plan`. Given alone, it shows the course without any progress.
   */
  @property({ attribute: false }) plan?: PlanRecord | null;
  /** From 0 to 100. */
  @property({ type: Number }) courseProgress = 0;
  /**
   * Shown exactly as passed, after the DUEDATE label, so it must already be formatted for the
   * reader.
   */
  @property() planDueDate?: string;
  /** The date by which the course was due has passed. */
  @property({ type: Boolean }) isLate = false;
  /** Uses the layout of the phone inside a page on the web. */
  @property({ type: Boolean }) forceMobile = false;

  /**
   * Decides both the host class and whether points are listed, so styles and content change
   * together. `forceMobile` can only turn the wide layout off; it cannot turn it on outside the
   * web.
   */
  private get isWide(): boolean {
    return isWebHost(this) && !this.forceMobile;
  }

  /**
   * The key must stay `wide`, the class that the `:host(.wide)` and `:host(:not(.wide))` selectors
   * look for.
   */
  protected override hostClasses() {
    return { wide: this.isWide };
  }

  protected override render() {
    const plan = this.plan ?? this.course?.plan;
    if (!plan) return nothing;
    // The default of 0 replaces undefined but not null, hence the second `?? 0` in the fraction
    // below. Without a course a null would become text, but the check on `availablePoints` further
    // down keeps that text off the page.
    const { missiondescriptionsRef: lessons, availablePoints = 0, description } = plan;
    const picture = pictureOf(plan.background);
    // With a course this is earned over available: 12.6 earned of 40 gives "13/40", and missing
    // earned points count as 0. With only a plan it is just "40". Rounding applies to the earned
    // part alone.
    const points = this.course ? `${Math.round(this.course.earnedPoints ?? 0)}/${availablePoints ?? 0}` : String(availablePoints);
    // `mark` does two jobs: it is the class of the list item, and any non-empty value also
    // switches the icon to the danger colour. The `late` class in the styles then colours the
    // text.
    const line = (icon: string, text: string, mark = '') => html`
      <li class=${mark}>
        <zux-icon name=${icon} size="small" color=${mark ? 'danger' : 'stable'}></zux-icon>
        ${text}
      </li>
    `;
    // The lesson count is listed even when it is 0, whereas points need the narrow layout and a
    // value other than 0. The late mark has no effect without a due date, since the whole line is
    // then left out. When the plan has no picture, an icon takes its place inside the same box, so
    // the height does not change.
    return html`
      <div class="picture">
        ${
          picture
            ? html`
                <zux-img type="background" instant .src=${picture}></zux-img>
              `
            : html`
                <zux-icon name="courses" size="extra-extra-large" color="stable"></zux-icon>
              `
        }
      </div>
      <div class="words">
        <h2 dir="auto">${translateStoredText(plan.title ?? '')}</h2>
        ${
          description
            ? html`
                <div class="about" dir="auto">${typedMarkdown(translateStoredText(description))}</div>
              `
            : nothing
        }
        <ul class="facts">
          ${line('lesson', lessonsText(lessons?.length ?? 0))} ${!this.isWide && availablePoints ? line('star', points) : nothing}
          ${this.planDueDate ? line('alarm', `${translateKey('DUEDATE')} ${this.planDueDate}`, this.isLate ? 'late' : '') : nothing}
        </ul>
        ${
          this.course
            ? html`
                <zux-progress-bar .progressValue=${this.courseProgress} .percentProgressColorScheme=${false}></zux-progress-bar>
              `
            : nothing
        }
      </div>
    `;
  }
}
