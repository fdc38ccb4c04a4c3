/**
 * What a person has reached in learning: his courses and badges.
 *
 * @fires courseSelected
 * @fires badgeSelected
 * @fires seeAllCourses
 * @fires seeAllBadges
 */
import { html, nothing } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import { translateKey } from '@helpers/texts';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { legible } from '@design-system/foundation/theme/color-value';
import { css } from '@design-system/foundation/theme/css';
import { type Given, type Raising, ZuxElement } from '@design-system/foundation/zux-element';
import './zux-grid';

/**
 * Shows a strip for the courses and one for the badges, in this order. The lists come in as
 * properties; a click leaves as an event of this element, so the parent decides what opens.
 */
@customElement('zux-user-detail')
export class ZuxUserDetailComponent extends ZuxElement {
  static override styles = [
    baseStyles,
    css`
      :host {
        display: grid;
        grid-template-columns: minmax(0, 1fr);
        gap: var(--spacing-24);
      }
      .profile-summary {
        display: flex;
        align-items: baseline;
        justify-content: space-between;
        margin-bottom: var(--spacing-08);
      }
      h2 {
        margin: 0;
        color: var(--ink);
        font-size: var(--font-size-18);
        font-weight: var(--font-weight-900);
      }
      button {
        all: unset;
        padding: var(--spacing-08) 0;
        color: ${legible('var(--app-color)')};
        font-weight: var(--font-weight-700);
        cursor: pointer;
      }
    `,
  ];

  /**
   * Both lists are set as properties, not attributes. Lit compares them by identity, so pushing
   * into the same array does not redraw the strip; assign a new array.
   */
  @property({ attribute: false }) courses?: object[] | null;
  @property({ attribute: false }) userBadges?: object[] | null;

  /**
   * A list that is missing, null or empty leaves out its whole strip, with heading and button, so
   * the grid's empty state is not reached from here.
   */
  protected override render() {
    const { courses, userBadges: badges } = this;
    return [
      courses?.length ? this.renderStrip('courses', courses) : nothing,
      badges?.length ? this.renderStrip('badges', badges) : nothing,
    ];
  }

  /**
   * `key` is also the grid's entity type and empty state and, in upper case, the text key of the
   * heading: 'badges' looks up BADGES.
   */
  private renderStrip(key: 'courses' | 'badges', items: object[]) {
    const isCourses = key === 'courses';
    // Passes the grid's detail on under the strip's own event name. For courses the grid's
    // `selected` stops here, so ancestors hear only `courseSelected`; for badges it is not
    // stopped.
    const onSelected = (event: CustomEvent): void => {
      if (isCourses) event.stopPropagation();
      this.emit(isCourses ? 'courseSelected' : 'badgeSelected', event.detail);
    };
    // Only badges carry their number in the heading: three badges add a 3, three courses add
    // nothing.
    return html`
      <section>
        <div class="profile-summary">
          <h2>${translateKey(key.toUpperCase())} ${isCourses ? nothing : items.length}</h2>
          <button type="button" @click=${() => this.emit(isCourses ? 'seeAllCourses' : 'seeAllBadges', true)}>
            ${translateKey('SEEALL')}
          </button>
        </div>
        <zux-grid
          class="profile"
          .items=${items}
          isLocal
          hideHeader
          direction="horizontal"
          entityType=${key}
          emptyState=${key}
          displayType=${isCourses ? 'card-course' : 'card-sticky'}
          extraClass=${isCourses ? 'has-heading no-background' : 'has-heading'}
          .profileSummary=${isCourses}
          @selected=${onSelected}
        ></zux-grid>
      </section>
    `;
  }
}

declare global {
  interface HTMLElementTagNameMap {
    'zux-user-detail': Raising<
      ZuxUserDetailComponent,
      {
        badgeSelected: Given;
        courseSelected: Given;
      }
    >;
  }
}
