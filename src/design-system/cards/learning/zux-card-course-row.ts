/** A course of a learner, or a plan that is offered, as a row. */
import { html, nothing } from 'lit';
import { customElement } from 'lit/decorators.js';
import { translateKey } from '@helpers/texts';
import { baseStyles } from '../../foundation/theme/base-styles';
import { css } from '../../foundation/theme/css';
import '../../widgets/zux-tag';
import { CourseCard, courseCardStyles } from './course-card';

/**
 * Arranges the parts that CourseCard renders: the picture at the side, and the words and facts
 * next to it.
 */
@customElement('zux-card-course-row')
export class ZuxCardCourseRowComponent extends CourseCard {
  /**
   * The rules of this card come last, so at equal specificity they win over the shared ones. A row
   * in a table, in a frame or as selected content gets no padding, surface or shadow of its own.
   */
  static override styles = [
    baseStyles,
    courseCardStyles,
    css`
      :host {
        border-radius: var(--border-radius-08);
      }
      :host(:not(.grid-cell, .framed, .selected-content)) {
        padding: var(--spacing-12-deprecated);
        background: var(--surface);
        box-shadow: var(--card-shadow);
      }
      .outer-container {
        display: flex;
        gap: var(--spacing-12-deprecated);
      }
      .picture {
        width: 5.5rem;
        height: 5.5rem;
      }
      .first {
        display: flex;
        align-items: start;
        gap: var(--spacing-08);
      }
    `,
  ];

  /**
   * Selected content loses the marks beside the title and the whole line of facts, but keeps
   * description, progress and rating.
   */
  protected override render() {
    if (!this.entry) return nothing;
    // Compares with false on purpose: a plan without an isActive field does not count as inactive.
    // The tag is also limited to the web, so elsewhere an inactive plan looks like any other.
    const isInactive = this.isWeb && this.plan.isActive === false;
    return html`
      <div class="outer-container">
        ${this.renderPicture()}
        <div class="content">
          <div class="first">${this.renderTitle()} ${this.hasSelectedContent() ? nothing : this.renderMarks()}</div>
          ${this.renderDescription()}
          ${
            this.hasSelectedContent()
              ? nothing
              : html`
                  <div class="facts">
                    ${this.renderPoints()} ${this.renderLessons()}
                    ${
                      isInactive
                        ? html`
                            <zux-tag size="small" color="stable-light">${translateKey('INACTIVE')}</zux-tag>
                          `
                        : nothing
                    }
                    ${this.renderDate()}
                  </div>
                `
          }
          ${this.renderProgress()} ${this.renderRating()}
        </div>
      </div>
    `;
  }
}
