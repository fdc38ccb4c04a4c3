/** A course as a tile: its picture on top. */
import { html, nothing } from 'lit';
import { customElement } from 'lit/decorators.js';
import { baseStyles } from '../../foundation/theme/base-styles';
import { css } from '../../foundation/theme/css';
import { CourseCard, courseCardStyles } from './course-card';

/**
 * Uses the same parts from CourseCard as the row does, but stacks them, and lays the points over
 * the picture.
 */
@customElement('zux-card-course')
export class ZuxCardCourseComponent extends CourseCard {
  /**
   * `.top .points` is placed against .top, which is why .top is positioned. The logical insets
   * keep the points at the lower start corner in right-to-left pages too.
   */
  static override styles = [
    baseStyles,
    courseCardStyles,
    css`
      :host {
        height: 100%;
        padding: var(--spacing-12-deprecated);
        border-radius: var(--border-radius-08);
        background: var(--surface);
        box-shadow: var(--card-shadow);
      }
      .outer-container {
        display: flex;
        flex-direction: column;
        gap: var(--spacing-08);
      }
      .top {
        position: relative;
      }
      .picture {
        height: 9rem;
      }
      .top .points {
        position: absolute;
        inset-block-end: var(--spacing-08);
        inset-inline-start: var(--spacing-08);
        padding: var(--spacing-02) var(--spacing-08);
        border-radius: var(--border-radius-08);
        background: var(--surface);
        color: var(--ink);
        font-size: var(--font-size-12);
      }
      .description {
        -webkit-line-clamp: 2;
      }
    `,
  ];

  /**
   * Without an entry nothing is drawn; otherwise profileSummary decides between the short and the
   * full tile.
   */
  protected override render() {
    if (!this.entry) return nothing;
    // The short tile has just picture, title and progress. It needs no .top around the picture, as
    // there are no points to lay over it.
    if (this.profileSummary) {
      return html`
        <div class="outer-container">
          ${this.renderPicture()}
          <div class="content">${this.renderTitle()} ${this.renderProgress()}</div>
        </div>
      `;
    }
    // The points have to stay inside .top next to the picture, or the overlay rule no longer
    // matches them. The marks stand among the facts here, not beside the title as in the row.
    return html`
      <div class="outer-container">
        <div class="top">${this.renderPicture()} ${this.renderPoints()}</div>
        <div class="content">
          ${this.renderTitle()} ${this.renderDescription()}
          <div class="facts">${this.renderLessons()} ${this.renderMarks()} ${this.renderDate()}</div>
          ${this.renderProgress()} ${this.renderRating()}
        </div>
      </div>
    `;
  }
}
