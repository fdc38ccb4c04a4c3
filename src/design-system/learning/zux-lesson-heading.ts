/** The top of a lesson: its points, its place in the course, its name, and until when it can be taken. */
import { html, nothing } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import '../foundation/components/zux-icon';
import { type Window, lessonAvailableUntil } from '@helpers/availability';
import { type DateInput, formatDate } from '@helpers/dates';
import { deviceClasses } from '@helpers/device';
import { translateStoredText } from '@helpers/text';
import { translateKey } from '@helpers/texts';
import { baseStyles } from '../foundation/theme/base-styles';
import { css } from '../foundation/theme/css';
import { ZuxElement } from '../foundation/zux-element';
import '../widgets/zux-tag';

/**
 * The parts of a lesson that the heading reads. The description and the plan may each be missing
 * or null, so render reaches into them with optional chaining and falls back to empty texts.
 */
interface LessonHead {
  points?: number | null;
  description?: { order?: number; title?: string | null; points?: number | null } | null;
  plan?: (Window & { title?: string | null }) | null;
}

@customElement('zux-lesson-heading')
export class ZuxLessonHeadingComponent extends ZuxElement {
  static override styles = [
    baseStyles,
    css`
      :host {
        display: grid;
        justify-items: start;
        gap: var(--spacing-08);
        min-width: 0;
      }
      .order,
      .due {
        color: var(--ink-soft);
        font-size: var(--font-size-14);
      }
      h2 {
        margin: 0;
        font-size: var(--font-size-24);
        font-weight: var(--font-weight-900);
        line-height: 1.2;
        overflow-wrap: anywhere;
      }
    `,
  ];

  /**
   * Objects cannot come in through markup here, so the lesson has to be set as a property. As long
   * as it is missing, the element stays empty.
   */
  @property({ attribute: false }) lesson?: LessonHead | null;
  @property({ attribute: false }) assignmentDate?: DateInput | null;

  protected override hostClasses() {
    return deviceClasses(this);
  }

  /**
   * Earned points stand before a slash, available ones behind it: 7.6 earned of 10 gives "8/10",
   * and 0 earned of 10 gives just "10". With neither, the text is empty and render leaves the
   * whole tag out.
   */
  private get pointsText(): string {
    // Rounding comes before the test for zero, so 0.4 points count as nothing earned and no "0/"
    // appears.
    const earned = Math.round(this.lesson?.points ?? 0);
    const available = this.lesson?.description?.points ?? 0;
    return `${earned ? `${earned}/` : ''}${available > 0 ? available : ''}`;
  }

  protected override render() {
    const { lesson, pointsText } = this;
    if (!lesson) return nothing;
    const { description, plan } = lesson;
    // The last day depends on the plan's window together with the assignment date. Without a
    // result the line with the due date is left out.
    const due = lessonAvailableUntil(plan, this.assignmentDate);
    // These are the values for the placeholders in LESSONOFCOURSE. The course name also decides
    // below whether that line is shown at all.
    const place = {
      lesson: `${translateKey('LESSON')} ${description?.order ?? ''}`,
      course: translateStoredText(plan?.title ?? ''),
    };
    return html`
      ${
        pointsText
          ? html`
              <zux-tag color="energized-to-energized-20">
                <zux-icon slot="start" name="star" size="small" color="energized"></zux-icon>
                ${pointsText}
              </zux-tag>
            `
          : nothing
      }
      ${
        place.course
          ? html`
              <div class="order" dir="auto">${translateKey('LESSONOFCOURSE', place)}</div>
            `
          : nothing
      }
      <h2 dir="auto">${translateStoredText(description?.title ?? '')}</h2>
      ${
        due
          ? html`
              <div class="due">${translateKey('DUEDATE')} ${formatDate(due, 'L')}</div>
            `
          : nothing
      }
    `;
  }
}
