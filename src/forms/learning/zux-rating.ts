/** Asks the learner to rate a course with stars and, if he likes, a comment. */
import { html, nothing } from 'lit';
import { customElement, property, query, state } from 'lit/decorators.js';
import '@design-system/foundation/components/zux-button';
import { sendHostRequest } from '@helpers/host-bridge';
import { translateKey } from '@helpers/texts';
import { closeButton } from '@design-system/foundation/overlays/dialog-heading';
import { leaveModal } from '@design-system/foundation/overlays/presenters';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { css } from '@design-system/foundation/theme/css';
import { ZuxElement } from '@design-system/foundation/zux-element';
import { centredBodyStyles } from '@design-system/learning/centred-body.styles';
import '@design-system/widgets/slides/zux-lottie';
import '@design-system/widgets/zux-header';
import '@design-system/widgets/zux-navbar';
import '../choosing/zux-form-star-rating';

/**
 * One element shows two views, and `isRatingSubmitted` decides between them. A choice of stars
 * goes through `updateValidity` into `rating`, which enables the button. `onSubmitClick` then
 * sends it to the host and ends in either the thanks or an error below the still filled question.
 * If the element is removed before a rating is stored, `disconnectedCallback` tells the host so.
 */
@customElement('zux-rating')
export class ZuxRatingComponent extends ZuxElement {
  static override follows = ['texts', 'theme'] as const;
  /**
   * The heading of the thanks waits and then fades in. With `--motion` at 1 it is invisible for 1
   * second and appears over the next 3, and with 0 it is there at once. The fill mode `both` hides
   * it during the wait as well.
   */
  static override styles = [
    baseStyles,
    centredBodyStyles,
    css`
      zux-lottie {
        width: 11rem;
        height: 11rem;
      }
      h2,
      p {
        margin: 0;
      }
      h2 {
        font-size: var(--font-size-24);
        font-weight: var(--font-weight-900);
      }
      p {
        color: var(--ink-soft);
      }
      label {
        display: grid;
        gap: var(--spacing-08);
        width: 100%;
        max-width: 30rem;
        text-align: start;
      }
      :host(.web) label {
        width: 25rem;
      }
      textarea {
        min-height: 6rem;
        padding: var(--spacing-12-deprecated);
        border: var(--border-width-01) solid var(--line);
        border-radius: var(--border-radius-08);
        background: var(--surface);
        color: inherit;
        font: inherit;
        resize: vertical;
      }
      .thanks {
        animation: appear calc(var(--motion) * 3s) calc(var(--motion) * 1s) both;
      }
      @keyframes appear {
        from {
          opacity: 0;
        }
      }
      .error {
        color: var(--danger);
      }
      footer zux-button {
        flex: 1;
      }
    `,
  ];

  /**
   * Without it the button stays disabled and closing reports nothing, as the host could not tell
   * which course is meant.
   */
  @property() courseId?: string;
  /**
   * This and the question are keys for `translateKey`, not finished texts.
   */
  @property() header = 'FEEDBACK';
  @property() ratingQuestion = 'SATISFIEDWITHCOURSE';
  @property() feedbackLottie = 'rating';
  @property() submittedLottie = 'thankyou';
  /**
   * Becomes true only when the host answers with exactly `true`. It also ends the dirty state and
   * stops the report on removal.
   */
  @state() private isRatingSubmitted = false;
  @state() private isSending = false;
  @state() private hasFailed = false;
  /**
   * 0 means that no star is chosen, and the star field then gets null instead.
   */
  @state() private rating = 0;
  /**
   * The text is not kept in any state but read from the textarea when needed. The textarea exists
   * only in the question view, hence the optional access.
   */
  @query('textarea') private comment?: HTMLTextAreaElement;

  protected override render() {
    return html`
      <zux-header class=${this.isRatingSubmitted ? 'no-border' : ''}>
        <zux-navbar>
          ${closeButton(() => this.onClose(), 'start')} ${this.isRatingSubmitted ? nothing : translateKey(this.header)}
        </zux-navbar>
      </zux-header>
      ${this.isRatingSubmitted ? this.renderThanks() : this.renderQuestion()}
    `;
  }

  private renderThanks() {
    return html`
      <div class="body" role="status">
        <zux-lottie .type=${this.submittedLottie} autoplay></zux-lottie>
        <h2 class="thanks">${translateKey('FEEDBACKSUBMITTED')}</h2>
      </div>
    `;
  }

  /**
   * After a failure this view is drawn again with its stars and its comment intact, so the learner
   * can send them once more.
   */
  private renderQuestion() {
    return html`
      <div class="body">
        <zux-lottie .type=${this.feedbackLottie} autoplay></zux-lottie>
        <h2>${translateKey('RATEEXPERIENCE')}</h2>
        <p>${translateKey(this.ratingQuestion)}</p>
        <zux-form-star-rating
          starSize="extra-large"
          .value=${this.rating || null}
          @inputChanged=${(event: CustomEvent) => this.updateValidity(event)}
        ></zux-form-star-rating>
        <label>
          <span>${translateKey('TOIMPROVE')} (${translateKey('OPTIONAL')})</span>
          <textarea></textarea>
        </label>
        ${
          this.hasFailed
            ? html`
                <p class="error" role="alert">${translateKey('RATINGNOTSENT')}</p>
              `
            : nothing
        }
      </div>
      <footer>
        <zux-button
          color="app-color"
          size="large"
          ?disabled=${!this.rating || !this.courseId || this.isSending}
          @click=${() => this.onSubmitClick()}
        >
          ${translateKey('SUBMIT')}
        </zux-button>
      </footer>
    `;
  }

  /**
   * An answer that is empty or no number becomes 0, which disables the button again, while "4"
   * becomes 4. The event is stopped so that elements further out don't take it for an answer of
   * their own.
   */
  private updateValidity(event: CustomEvent): void {
    event.stopPropagation();
    this.rating = Number(event.detail) || 0;
  }

  async onSubmitClick(): Promise<void> {
    const { courseId, rating, comment } = this;
    // The button is disabled under the same conditions, but this method can also be called
    // directly or again before the next drawing. `isSending` is set before the first wait, so a
    // second call returns here.
    if (!rating || !courseId || this.isSending) return;
    [this.isSending, this.hasFailed] = [true, false];
    const courseRating = { rating, comment: comment?.value ?? '' };
    // A rejected request counts as false and so takes the same path as a refusal by the host. The
    // lines below therefore run in both cases, and `isSending` can't get stuck.
    const isStored = await sendHostRequest({ type: 'rate-course', params: { courseId, courseRating } }).catch(() => false);
    this.isSending = false;
    this.isRatingSubmitted = isStored === true;
    this.hasFailed = !this.isRatingSubmitted;
  }

  /** Asked by the modal before it closes. */
  isDirty(): boolean {
    // A comment without stars counts as well. The flag has to be asked too, because `rating` keeps
    // its number after the submission.
    return !this.isRatingSubmitted && Boolean(this.rating || this.comment?.value);
  }

  /**
   * Nothing is reported here, since `disconnectedCallback` does that for every way in which the
   * element is removed.
   */
  async onClose(): Promise<void> {
    await leaveModal(this);
  }

  /** Closing without a rating is reported as well, so that the course keeps its button to rate it. */
  override disconnectedCallback(): void {
    super.disconnectedCallback();
    const { courseId } = this;
    // The missing `courseRating` sets this message apart from the one that `onSubmitClick` sends.
    if (!this.isRatingSubmitted && courseId) void sendHostRequest({ type: 'rate-course', params: { courseId } });
  }
}
