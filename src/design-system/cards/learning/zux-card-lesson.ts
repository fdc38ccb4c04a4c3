/** A lesson on the path of a course. */
import { html, nothing } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import '../../foundation/components/zux-icon';
import { lessonTypeIcon, lessonTypeName } from '@helpers/lessons';
import { translateKey } from '@helpers/texts';
import { baseStyles } from '../../foundation/theme/base-styles';
import { css } from '../../foundation/theme/css';
import { fallbackText } from '../entries/record-parts';
import { ZuxCard } from '../zux-card';

/**
 * Comes in two shapes. A plain lesson carries title, type and points itself. A lesson of a course
 * carries the learner's result and has the definition in `description`, which changes what
 * `points` means.
 */
export interface LessonRecord {
  title?: string | null;
  lessonType?: string | null;
  points?: number | null;
  /**
   * Enough to lock the lesson, whatever lessonState says.
   */
  locked?: boolean | null;
  /** Whether the learner has passed the lesson; that stays so while the lesson is open once more. */
  validated?: boolean | null;
  /** Set for a lesson of a course: the lesson's definition. `points` above are then those that the learner has earned. */
  description?: (Pick<LessonRecord, 'title' | 'lessonType' | 'points'> & { duration?: number | null }) | null;
}

@customElement('zux-card-lesson')
export class ZuxCardLesson extends ZuxCard<LessonRecord> {
  static override styles = [
    baseStyles,
    css`
      :host {
        display: block;
        min-width: 0;
        font-size: var(--font-size-14);
      }
      .outer-container {
        display: flex;
        align-items: center;
        gap: var(--spacing-12-deprecated);
      }
      zux-icon {
        flex: none;
      }
      .type {
        display: flex;
        flex: none;
        align-items: center;
        justify-content: center;
        width: 3rem;
        height: 3rem;
        border-radius: 50%;
        background: var(--sunken);
        color: var(--ink-soft);
      }
      :host([lesson-state='highlighted']) .type {
        background: var(--app-color);
        color: var(--light);
      }
      :host([lesson-state='finished']) .type {
        background: color-mix(in srgb, var(--success) var(--tint), transparent);
        color: var(--success-ink);
      }
      .words {
        flex: 1;
        min-width: 0;
      }
      .title {
        color: var(--ink);
        font-size: var(--font-size-16);
        font-weight: var(--font-weight-700);
        line-height: 1.3;
        overflow-wrap: anywhere;
      }
      .locked .title {
        color: var(--ink-soft);
      }
      .points {
        display: flex;
        align-items: center;
        gap: var(--spacing-04);
        margin-top: var(--spacing-02);
        color: var(--ink-soft);
        font-variant-numeric: tabular-nums;
      }
      .kind {
        margin-inline-start: var(--spacing-08);
      }
      .mark {
        display: flex;
        color: var(--ink-soft);
      }
      .finished .mark {
        color: var(--success-ink);
      }
    `,
  ];

  /** "locked", "finished", "regular" or "highlighted". */
  @property({ attribute: 'lesson-state', reflect: true }) lessonState?: string;

  /**
   * Works out the texts and the two flags first, then draws icon, words and at most one mark. The
   * circle around the icon is coloured by the host's lesson-state attribute, not by these flags: a
   * validated lesson that is 'highlighted' keeps its highlighted circle and still gets the check
   * mark.
   */
  protected override render() {
    const { entry, lessonState } = this;
    if (!entry) return nothing;
    // In the merge below the entry comes last and wins, even with null: the description's title is
    // used just when the entry has no title key at all.
    const { description } = entry;
    // The results of lessons have no title and type of their own.
    const lesson = { ...description, ...entry };
    // Stays 0 for a plain lesson, which has no description.
    const available = description?.points ?? 0;
    // Rounded before it is tested for zero, so 0.4 earned points count as none.
    const earned = Math.round(entry.points ?? 0);
    // With a description, 29.5 earned of 50 reads "30/50", and nothing earned reads "50". If the
    // definition offers no points, the result is undefined and the whole line disappears, kind and
    // duration included. A plain lesson shows its points as they are, also a 0, since the template
    // hides just null and undefined.
    const points = description ? (available ? `${earned ? `${earned}/` : ''}${available}` : undefined) : entry.points;
    // Shown just for a lesson with a description, and on the line of points.
    const kind = translateKey(lessonTypeName(lesson.lessonType));
    // With 5 minutes the text combines kind and duration; with 0 or no duration the kind stands
    // alone.
    const minutes = description?.duration;
    // The lock wins over passing: a validated lesson that is locked shows the lock and not the
    // check mark.
    const isLocked = Boolean(entry.locked) || lessonState === 'locked';
    const isFinished = !isLocked && (lessonState === 'finished' || entry.validated === true);
    return html`
      <div class="outer-container ${isLocked ? 'locked' : ''} ${isFinished ? 'finished' : ''}">
        <span class="type"><zux-icon name=${lessonTypeIcon(lesson.lessonType)}></zux-icon></span>
        <div class="words">
          <div class="title"><bdi>${fallbackText(lesson)}</bdi></div>
          ${
            points !== undefined && points !== null
              ? html`
                  <div class="points">
                    <zux-icon name="star" size="small" color="energized"></zux-icon>
                    ${points}
                    ${
                      description && kind
                        ? html`
                            <span class="kind">
                              ${minutes ? translateKey('LESSONKIND', { kind, smart_count: minutes }) : kind}
                            </span>
                          `
                        : nothing
                    }
                  </div>
                `
              : nothing
          }
        </div>
        ${isLocked ? renderMark('lock', 'LOCKED') : isFinished ? renderMark('check', 'FINISHED') : nothing}
      </div>
    `;
  }
}

/**
 * The icon has no words beside it, so the wrapper acts as an image and its label tells the state
 * to screen readers.
 */
const renderMark = (icon: string, key: string) => html`
  <span class="mark" role="img" aria-label=${translateKey(key)}><zux-icon name=${icon}></zux-icon></span>
`;
