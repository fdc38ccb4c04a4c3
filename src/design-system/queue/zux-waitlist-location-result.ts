/** What a waiting customer sees: his place in the queue or the booked time, and the code that the store scans. */
import { html, nothing } from 'lit';
import { customElement, property, state } from 'lit/decorators.js';
import '../foundation/components/zux-button';
import { formatTimeValue, is24HourClock } from '@helpers/clock';
import { type DateInput, formatDay } from '@helpers/dates';
import { renderQrCode } from '@helpers/qr-code';
import { translateKey } from '@helpers/texts';
import { baseStyles } from '../foundation/theme/base-styles';
import { legible } from '../foundation/theme/color-value';
import { css } from '../foundation/theme/css';
import { ZuxElement } from '../foundation/zux-element';

/**
 * The text keys for the first three places, found by position minus one. Places further back share
 * QUEUEPLACE.
 */
const PLACES = ['QUEUEFIRST', 'QUEUESECOND', 'QUEUETHIRD'];

@customElement('zux-waitlist-location-result')
export class ZuxWaitlistLocationResult extends ZuxElement {
  static override styles = [
    baseStyles,
    css`
      :host {
        display: flex;
        flex-direction: column;
        gap: var(--spacing-24);
        justify-content: space-between;
        padding-top: var(--spacing-40);
        text-align: center;
      }
      .logo {
        max-height: 4rem;
        margin-bottom: var(--spacing-16);
      }
      h1,
      h2,
      p {
        margin: 0;
      }
      h1 {
        font-size: 1.75rem;
        font-weight: var(--font-weight-700);
      }
      h2 {
        margin-bottom: var(--spacing-04);
        color: ${legible('var(--app-color)')};
        font-size: var(--font-size-16);
      }
      .date {
        font-size: 1.75rem;
        font-weight: var(--font-weight-900);
      }
      hr {
        width: 11.25rem;
        margin: var(--spacing-16) auto;
        border: 0;
        border-top: 1px solid var(--line);
      }
      .description {
        color: var(--ink-soft);
      }
      .card {
        max-width: 17.75rem;
        margin: var(--spacing-16) auto 0;
        padding: var(--spacing-16) var(--spacing-24);
        border: 1px solid var(--line);
        border-radius: var(--border-radius-08);
        background: var(--surface);
        box-shadow: var(--shadow-02);
      }
      .wait {
        font-size: 2.25rem;
        font-weight: var(--font-weight-900);
      }
      .card img {
        display: block;
        width: 100%;
        aspect-ratio: 1;
        margin: var(--spacing-16) 0 var(--spacing-08);
        border-radius: var(--border-radius-04);
        image-rendering: pixelated;
      }
      .old {
        margin-bottom: var(--spacing-16);
        padding: var(--spacing-08) var(--spacing-16);
        border-radius: var(--border-radius-08);
        background: var(--light-orange);
        color: var(--dark);
      }
    `,
  ];

  @property() logo = '';
  @property({ type: Boolean }) whiteLabel = false;
  @property() locationName = '';
  /** In seconds. */
  @property({ type: Number }) waitTime = 0;
  /**
   * Counted from 1. When it is missing, the title is that of the first place.
   */
  @property({ type: Number }) position?: number;
  @property({ attribute: false }) date?: DateInput | null;
  /**
   * Upper and lower case make no difference, as render converts it first. WAITING, BOOKED, SERVING
   * and COMPLETE are told apart; a value outside these is titled with the place in the queue.
   */
  @property() state = '';
  /**
   * Only matters once the state is COMPLETE, where it changes the title.
   */
  @property({ type: Boolean }) isCancelled = false;
  /**
   * Having a value at all turns the visit into a call, which replaces the card with the code by a
   * note. The value "videocall" has its own notes, and others get the one for phone calls.
   */
  @property() callType?: string | null;
  @property() qrcodeUrl = '';
  /**
   * Left undefined, the helper for the clock decides. An explicit false is kept and means the
   * 12-hour clock.
   */
  @property({ type: Boolean }) use24HourTime?: boolean;
  /** When the store's data was last received, if that is too long ago. */
  @property({ attribute: false }) outdatedSince?: DateInput | null;
  /**
   * The finished picture of qrcodeUrl, used as an image source. It is empty until the drawing is
   * done, and render leaves the image out for that time.
   */
  @state() private code = '';

  /**
   * Drawing the code takes a promise, so it cannot happen within render. It is started here when
   * the address changes, and its result arrives later through the state field, which causes
   * another update.
   */
  protected override willUpdate(changes: Map<string, unknown>): void {
    super.willUpdate(changes);
    if (!changes.has('qrcodeUrl')) return;
    const address = this.qrcodeUrl;
    // Removes the old picture at once, so that a code for the previous address is not shown while
    // the new one is drawn. Setting state at this point belongs to the running update and does not
    // start another.
    this.code = '';
    if (!address) return;
    void renderQrCode(address, document.createElement('canvas'), 'large', '', true).then((picture) => {
      // The address may have changed while the picture was drawn. If A is followed by B and A
      // finishes last, A no longer matches and is dropped instead of replacing the code for B.
      if (address === this.qrcodeUrl) this.code = picture;
    });
  }

  protected override render() {
    const state = this.state.toUpperCase();
    const isOver = state === 'COMPLETE';
    // The buttons only emit events: restarted when the visit is over, cancelled before that. The
    // state does not change here, so the parent has to react and pass in a new one. The title is a
    // live region, which lets screen readers announce that the place has moved.
    return html`
      <div>
        ${this.outdatedSince ? this.renderOld(this.outdatedSince) : nothing}
        ${
          this.logo
            ? html`
                <img class="logo" src=${this.logo} alt="" />
              `
            : nothing
        }
        <h2>${this.locationName}</h2>
        <h1 aria-live="polite">${this.titleOf(state)}</h1>
        ${state === 'BOOKED' && this.date ? this.renderDate(this.date) : nothing} ${this.renderCallNote(state)}
        ${isOver || this.callType ? nothing : this.renderCard(state)}
      </div>
      ${
        isOver
          ? html`
              <zux-button size="large" color="app-color" @click=${() => this.emit('restarted')}>
                ${translateKey('QUEUEAGAIN')}
              </zux-button>
            `
          : html`
              <zux-button size="large" color="danger" fill="transparent" @click=${() => this.emit('cancelled')}>
                ${translateKey(state === 'BOOKED' ? 'WAITLISTVISITBOOKCANCEL' : 'WAITLISTVISITCANCEL')}
              </zux-button>
            `
      }
    `;
  }

  /**
   * Expects the state in upper case. Position 2 finds QUEUESECOND, while position 4 lies beyond
   * the list and falls back to QUEUEPLACE with the number filled in.
   */
  private titleOf(state: string): string {
    const { position = 1 } = this;
    if (state === 'BOOKED') return translateKey(this.callType ? 'QUEUECALLBOOKED' : 'QUEUEBOOKED');
    if (state === 'SERVING') return translateKey('QUEUEYOURTURN');
    if (state === 'COMPLETE') return translateKey(this.isCancelled ? 'QUEUECANCELLED' : 'QUEUEOVER');
    return translateKey(PLACES[position - 1] ?? 'QUEUEPLACE', { position });
  }

  private renderDate(date: DateInput) {
    return html`
      <hr />
      <p class="date">${formatDay(date)}</p>
      <p class="date">${this.timeOf(date)}</p>
    `;
  }

  /**
   * Stands in for the card when the customer is called instead of coming to the store. Once the
   * visit is over there is nothing left to announce.
   */
  private renderCallNote(state: string) {
    if (!this.callType || state === 'COMPLETE') return nothing;
    // The wait is only meaningful in line. In the other states 0 hides it, even if waitTime still
    // has a value.
    const minutes = state === 'WAITING' ? this.minutes() : 0;
    // A booked video call gets the note for later. This choice has no effect on phone calls, which
    // use the same note in each state.
    const note = state === 'BOOKED' ? 'QUEUEVIDEOCALLLATER' : 'QUEUEVIDEOCALLNOTE';
    return html`
      <hr />
      ${
        minutes
          ? html`
              <p class="wait">${minutes} min</p>
            `
          : nothing
      }
      <p class="description">${translateKey(this.callType === 'videocall' ? note : 'QUEUEPHONECALLNOTE')}</p>
    `;
  }

  /**
   * The wait is shown only in line, so a customer whose turn it is sees just the code. The request
   * to show the code is there even before the picture is ready.
   */
  private renderCard(state: string) {
    const minutes = this.minutes();
    return html`
      <div class="card">
        ${
          state === 'WAITING' && minutes
            ? html`
                <p class="wait">${minutes} min</p>
                <p class="description">${translateKey('QUEUEUNTILTURN')}</p>
              `
            : nothing
        }
        ${
          this.code
            ? html`
                <img src=${this.code} alt=${translateKey('QUEUECODE')} />
              `
            : nothing
        }
        <strong>${translateKey('QUEUESHOWCODE')}</strong>
      </div>
    `;
  }

  /**
   * Gives only the time of day, without the date.
   */
  private renderOld(since: DateInput) {
    return html`
      <p class="old" role="status">${translateKey('QUEUEOLD', { time: this.timeOf(since) })}</p>
    `;
  }

  /**
   * Rounds up, so 480 seconds give 8 minutes and 61 give 2. A result of 0 tells the callers to
   * leave the wait out, and a value that is not a number is treated as 0 too.
   */
  private minutes(): number {
    return Math.ceil((this.waitTime || 0) / 60);
  }

  private timeOf(date: DateInput): string {
    return formatTimeValue(date, this.use24HourTime ?? is24HourClock());
  }
}
