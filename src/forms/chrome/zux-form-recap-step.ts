/** The card of one page on a form's recap: its progress, and the colleagues with whom it is shared. */
import { html, nothing } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import '@design-system/foundation/components/zux-icon';
import { translateStoredText } from '@helpers/text';
import { translateKey } from '@helpers/texts';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { css } from '@design-system/foundation/theme/css';
import { ZuxElement } from '@design-system/foundation/zux-element';
import '@design-system/widgets/lists/zux-avatars';
import '@design-system/widgets/zux-truncate';
import type { AvatarUser } from '@design-system/widgets/zux-avatar';
import { type FormStep, classesOfStep, iconOfStep, isPartlyDone } from './form-steps';
import { stepColors } from './zux-form-progress-indicator.styles';

/**
 * The default for cards that get no step: no verdict and no progress. Those cards share this one
 * object, so it must not be changed in place.
 */
const UNTOUCHED: FormStep = { valid: null, validityPercentage: 0 };

/**
 * Draws only what its properties say and adds no click listener of its own, so the code that
 * places the card decides what a click does, also for a locked page.
 */
@customElement('zux-form-recap-step')
export class ZuxFormRecapStep extends ZuxElement {
  /**
   * The order matters: the state colours follow .icon because both have equal specificity, and the
   * later rule wins for border and text. The .locked border comes after them, since the shared
   * colours set none for that state. The relative position and hidden overflow of .icon keep the
   * progress level inside its rounded corners, and min-width 0 lets a long title shrink instead of
   * pushing the avatars out.
   */
  static override styles = [
    baseStyles,
    css`
      :host {
        display: flex;
        align-items: center;
        gap: 0.75rem;
        min-height: var(--spacing-40);
        padding: 0.75rem var(--spacing-16);
        border-radius: var(--border-radius-08);
        background: var(--surface);
        box-shadow: var(--card-shadow);
        color: var(--ink);
        cursor: pointer;
      }
      :host(.closed) {
        cursor: default;
      }
      .icon {
        position: relative;
        flex: none;
        display: grid;
        place-items: center;
        width: var(--spacing-40);
        height: var(--spacing-40);
        border: var(--border-width-01) solid var(--app-color);
        border-radius: var(--border-radius-08);
        overflow: hidden;
        color: var(--app-color);
      }
      .text {
        flex: 1;
        min-width: 0;
      }
      .number,
      .subtitle {
        font-size: var(--font-size-12);
        color: var(--ink-soft);
      }
      .title {
        font-size: var(--font-size-16);
        font-weight: var(--font-weight-700);
      }
      ${stepColors}
      .locked {
        border-color: var(--line);
      }
    `,
  ];

  /** Counted from 1. */
  @property({ type: Number }) stepNumber = 1;
  /**
   * Stored text that is translated while rendering; a missing title becomes an empty one, whereas
   * a missing subtitle leaves out its whole element.
   */
  @property() mainTitle?: string;
  @property() subTitle?: string;
  @property({ type: Boolean }) locked = false;
  @property({ attribute: false }) step: FormStep = UNTOUCHED;
  /**
   * Neither a missing nor an empty list draws any avatars.
   */
  @property({ attribute: false }) users?: AvatarUser[];
  /** An icon that is shown instead of the one for the page's state. */
  @property() icon?: string;

  /**
   * The closed class only takes away the pointer cursor.
   */
  protected override hostClasses() {
    return { closed: this.locked };
  }

  protected override render() {
    const { step, locked, users } = this;
    // Only a missing icon falls back to the one for the state; an empty string is kept and hides
    // the icon. The colours still follow the step when an icon is given. Level and icon are
    // decided separately, so a page at 40 percent can show its icon over a level of 40 percent,
    // unlike a circle in the row of steps, which shows one or the other.
    const icon = this.icon ?? iconOfStep(step, locked);
    return html`
      <span class=${`icon ${classesOfStep(step, locked)}`}>
        ${
          isPartlyDone(step, locked)
            ? html`
                <span class="fill" style=${`height:${step.validityPercentage}%`}></span>
              `
            : nothing
        }
        ${
          icon
            ? html`
                <zux-icon name=${icon} size="large"></zux-icon>
              `
            : nothing
        }
      </span>
      <span class="text">
        <span class="number">${translateKey('STEP')} ${this.stepNumber}</span>
        <zux-truncate class="title" .content=${translateStoredText(this.mainTitle ?? '')} showEllipsisButton></zux-truncate>
        ${
          this.subTitle
            ? html`
                <span class="subtitle">${translateStoredText(this.subTitle)}</span>
              `
            : nothing
        }
      </span>
      ${
        users?.length
          ? html`
              <zux-avatars .users=${users} size="extra-small" layout="stack"></zux-avatars>
            `
          : nothing
      }
    `;
  }
}
