/** Lists the next dates of a schedule, in the user's time zone and in another one that he chooses. */
import { html } from 'lit';
import { customElement, property, state } from 'lit/decorators.js';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-icon-button';
import { currentTimeZone, formatDate } from '@helpers/dates';
import { type RecurrenceValue, listRecurrenceDates } from '@helpers/recurrence';
import { translateKey } from '@helpers/texts';
import { clockIn, timeZoneNames } from '@helpers/time-zones';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { css } from '@design-system/foundation/theme/css';
import { ZuxElement } from '@design-system/foundation/zux-element';
import '@design-system/widgets/overlays/zux-empty-state';
import { localPicker } from '../picking/local-picker';

/**
 * The dates are worked out anew at each render from `value` and `max`, and go into two tables: the
 * user's own time first, then the chosen zone. The schedule is not edited here; both buttons just
 * send `close`.
 */
@customElement('zux-form-recurrence-preview')
export class ZuxFormRecurrencePreview extends ZuxElement {
  /**
   * `main` takes the remaining height and scrolls, so the header and footer stay in view;
   * `min-height: 0` lets it get smaller than its content. The tables stand side by side as long as
   * each has 14rem, and otherwise one below the other.
   */
  static override styles = [
    baseStyles,
    css`
      :host {
        display: flex;
        flex-direction: column;
        height: 100%;
        font-size: var(--font-size-14);
        color: var(--ink);
        background: var(--surface);
      }
      header {
        display: flex;
        align-items: center;
        gap: var(--spacing-08);
        padding: var(--spacing-08);
        border-bottom: var(--border-width-01) solid var(--line);
        font-size: var(--font-size-16);
        font-weight: var(--font-weight-900);
      }
      main {
        flex: 1;
        min-height: 0;
        overflow: auto;
        padding: var(--spacing-16);
      }
      main.empty {
        display: grid;
        place-content: center;
        text-align: center;
      }
      h3 {
        margin: var(--spacing-16) 0 var(--spacing-08);
        font-size: var(--font-size-14);
      }
      p {
        margin: 0;
        color: var(--ink-soft);
      }
      .tables {
        display: grid;
        grid-template-columns: repeat(auto-fit, minmax(14rem, 1fr));
        gap: 0 var(--spacing-24);
      }
      table {
        width: 100%;
        border-collapse: collapse;
        font-variant-numeric: tabular-nums;
      }
      :is(th, td) {
        padding: var(--spacing-08) 0;
        border-bottom: var(--border-width-01) solid var(--line);
        text-align: start;
      }
      th {
        font-size: var(--font-size-12);
        font-weight: var(--font-weight-400);
        color: var(--ink-soft);
      }
      footer {
        --button-width-container: 100%;
        padding: 0.75rem var(--spacing-16) calc(0.75rem + var(--safe-area-inset-bottom));
        border-top: var(--border-width-01) solid var(--line);
      }
    `,
  ];

  /**
   * Set as a property only, as an object does not fit in an attribute. Null or undefined leads to
   * the empty state.
   */
  @property({ attribute: false }) value?: RecurrenceValue | null;
  /** The number of dates in the list. */
  @property({ type: Number }) max = 10;
  /**
   * Starts as the user's own zone, so both tables show the same times until he picks another.
   * Being state, a new choice redraws them.
   */
  @state() private timezone = currentTimeZone();

  protected override render() {
    // A schedule that yields no dates gives the same empty list as no schedule, and so the same
    // message.
    const dates = this.value ? listRecurrenceDates(this.value, { max: this.max }) : [];
    // Only the title loses its underscores: `America/New_York` is shown as `America/New York`,
    // while `_id` keeps the name that is handed to `clockIn`.
    const zones = timeZoneNames().map((name) => ({ _id: name, title: name.replaceAll('_', ' ') }));
    return html`
      <header>
        <zux-icon-button icon="left" text="GOBACK" @click=${this.finish}></zux-icon-button>
        ${translateKey('RECURRENCEPREVIEWTITLE')}
      </header>
      ${
        dates.length
          ? html`
              <main>
                <p>${translateKey('RECURRENCEPREVIEWDETAILS')}</p>
                <h3>${translateKey('RECURRENCEPREVIEWTIMEZONE')}</h3>
                ${localPicker({
                  label: translateKey('RECURRENCEPREVIEWTIMEZONE'),
                  values: zones,
                  value: this.timezone,
                  choose: (zone: string) => (this.timezone = zone),
                })}
                <div class="tables">
                  ${this.renderTable('RECURRENCEPREVIEWLEFT', dates)}
                  ${this.renderTable(
                    'RECURRENCEPREVIEWRIGHT',
                    dates.map((date) => clockIn(this.timezone, date)),
                  )}
                </div>
              </main>
            `
          : html`
              <main class="empty">
                <zux-empty-state type="recurring"></zux-empty-state>
                ${translateKey('LISTEMPTY')}
              </main>
            `
      }
      <footer>
        <zux-button color="app-color" @click=${this.finish}>${translateKey('ZUVEXASAVE')}</zux-button>
      </footer>
    `;
  }

  /**
   * No zone is passed in: the dates must already carry the clock to be shown, which is why the
   * second table gets them through `clockIn`. Rows at the same position are the same moment, yet
   * their days may differ: 23:00 is 01:00 of the next day in a zone two hours ahead.
   */
  private renderTable(title: string, dates: Date[]) {
    return html`
      <section>
        <h3>${translateKey(title)}</h3>
        <table>
          <tr>
            <th scope="col">${translateKey('DATE')}</th>
            <th scope="col">${translateKey('HOUR')}</th>
          </tr>
          ${dates.map(
            (date) => html`
              <tr>
                <td>${formatDate(date, 'ddd L')}</td>
                <td>${formatDate(date, 'LT')}</td>
              </tr>
            `,
          )}
        </table>
      </section>
    `;
  }

  /**
   * An arrow function in a field keeps `this` however it is called as a listener. The click itself
   * is stopped here, so that elements further up get `close` and not the click as well.
   */
  private readonly finish = (event: Event): void => {
    event.stopPropagation();
    this.emit('close');
  };
}
