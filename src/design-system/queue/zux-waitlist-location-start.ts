/** The first page of a store's queue: customers join it, book a time, ask for a call, or find their place again. */
import { html, nothing } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import '../foundation/components/zux-button';
import { translateKey } from '@helpers/texts';
import { baseStyles } from '../foundation/theme/base-styles';
import { css } from '../foundation/theme/css';
import { type Raising, ZuxElement } from '../foundation/zux-element';

@customElement('zux-waitlist-location-start')
export class ZuxWaitlistLocationStart extends ZuxElement {
  static override styles = [
    baseStyles,
    css`
      :host {
        display: flex;
        flex-direction: column;
        gap: var(--spacing-40);
        justify-content: space-between;
        padding-top: var(--spacing-40);
        text-align: center;
      }
      h1 {
        margin: 0 0 var(--spacing-24);
        font-size: 1.75rem;
        font-weight: var(--font-weight-900);
      }
      p {
        margin: 0;
        color: var(--ink-soft);
      }
      strong {
        color: var(--ink);
        font-size: 4rem;
        font-weight: var(--font-weight-900);
        line-height: 1.1;
      }
      small {
        color: var(--ink);
        font-size: 1.5rem;
        font-weight: var(--font-weight-700);
      }
      .actions {
        display: grid;
        gap: var(--spacing-08);
        --button-width-container: 100%;
      }
    `,
  ];

  @property() header = '';
  /** In seconds. */
  @property({ type: Number }) waitTime = 0;
  @property({ type: Boolean }) allowWaitlist = false;
  @property({ type: Boolean }) allowBooking = false;
  @property({ type: Boolean }) allowCallAndCollect = false;
  /**
   * Has its own button only while allowCallAndCollect is off.
   */
  @property({ type: Boolean }) allowBookingCallAndCollect = false;

  /** The store's settings for these buttons, in the order of the buttons. Those that are missing here come last. */
  @property({ type: Array }) buttonsOrder?: string[];

  protected override render() {
    const { allowWaitlist, allowBooking, allowCallAndCollect, allowBookingCallAndCollect } = this;
    // Each entry holds whether the way is offered, its name in the store's settings, its text key
    // and what a click does. The order here is the default one. The boolean in the events tells
    // whether the customer wants a call.
    const actions: [isOffered: boolean, name: string, text: string, choose: () => unknown][] = [
      [allowWaitlist, 'activateWaitlist', 'QUEUEJOIN', () => this.emit('joined', false)],
      [allowBooking, 'activateBooking', 'QUEUEBOOK', () => this.emit('scheduled', false)],
      [allowCallAndCollect, 'activateCallAndCollect', 'QUEUECALL', () => this.emit('joined', true)],
      // Where calls are possible right now, too, the customer chooses between now and later in the form.
      [
        allowBookingCallAndCollect && !allowCallAndCollect,
        'activateBookingCallAndCollect',
        'QUEUEBOOKCALL',
        () => this.emit('scheduled', true),
      ],
    ];
    const order = this.buttonsOrder ?? [];
    // A name that is not in the list ranks just behind its last entry. With only activateBooking
    // listed, booking gets 0 and the others get 1; as sorting is stable, those keep their order
    // from above.
    const rank = (name: string): number => (order.includes(name) ? order.indexOf(name) : order.length);
    // Filtering comes first, so that the first button is one that customers can really use. It
    // also creates a new array, which sort may then reorder in place.
    const offered = actions.filter(([isOffered]) => isOffered).sort(([, one], [, other]) => rank(one) - rank(other));
    // The first offered button is filled with the app color and the others are outlined, so the
    // store's order also decides which one stands out. The wait is shown only if joining or a call
    // is possible now; booking alone does not bring it up. The button for finding a place is not
    // part of the list and therefore stays when the queue is closed.
    return html`
      <div>
        <h1>${this.header}</h1>
        ${allowWaitlist || allowCallAndCollect ? this.renderWait() : nothing}
        ${
          offered.length
            ? nothing
            : html`
                <p role="status">${translateKey('QUEUECLOSED')}</p>
              `
        }
      </div>
      <div class="actions">
        ${offered.map(
          ([, , text, choose], at) => html`
            <zux-button size="large" color=${at ? 'ink' : 'app-color'} fill=${at ? 'outline' : 'solid'} @click=${choose}>
              ${translateKey(text)}
            </zux-button>
          `,
        )}
        <zux-button size="large" color="app-color" fill="transparent" @click=${() => this.emit('found')}>
          ${translateKey('QUEUEFIND')}
        </zux-button>
      </div>
    `;
  }

  private renderWait() {
    // Rounds up to whole minutes: 1500 seconds give 25, and a single second still gives 1.
    const minutes = Math.ceil(this.waitTime / 60);
    // Reached with a wait of 0, where a large number would say nothing, so a sentence takes its
    // place.
    if (!minutes) {
      return html`
        <p>${translateKey('QUEUENOWAIT')}</p>
      `;
    }
    return html`
      <strong>${minutes}</strong>
      <small>min</small>
      <p>${translateKey('QUEUEWAIT')}</p>
    `;
  }
}

/**
 * Ties the tag name to the class and its events, so that TypeScript knows what listeners on this
 * element receive.
 */
declare global {
  interface HTMLElementTagNameMap {
    'zux-waitlist-location-start': Raising<
      ZuxWaitlistLocationStart,
      {
        /**
         * True for a call, false for a visit to the store.
         */
        joined: boolean;
        /**
         * True for a booked call, false for a booked visit.
         */
        scheduled: boolean;
      }
    >;
  }
}
