/**
 * A dialog that asks for a day and a time, over the whole screen of a phone.
 *
 * @fires dateChanged the date that was saved
 * @fires close
 */
import { html } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import '@design-system/foundation/components/zux-button';
import { atTimeOf } from '@helpers/clock';
import type { DateInput } from '@helpers/dates';
import { isWebHost } from '@helpers/device';
import { translateKey } from '@helpers/texts';
import { closeButton } from '@design-system/foundation/overlays/dialog-heading';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { css } from '@design-system/foundation/theme/css';
import { ZuxElement } from '@design-system/foundation/zux-element';
import '@design-system/widgets/calendar/zux-calendar';
import '@design-system/widgets/tabs/zux-swipe-container';
import '@design-system/widgets/zux-header';
import '@design-system/widgets/zux-navbar';
import '../dates/zux-form-time';
import { todoDialogStyles } from './dialog.styles';

/** The time that is proposed at first: when people in stores finish their work. */
export const END_OF_WORK = new Date(2000, 0, 1, 18);

/**
 * The calendar and the time input both show `value`, and each of them replaces only its own half
 * of it. The dialog doesn't take itself off the screen: it emits `close`, and whoever opened it
 * has to dismiss it.
 */
@customElement('zux-form-calendar-dialog')
export class ZuxFormCalendarDialogComponent extends ZuxElement {
  static override styles = [
    baseStyles,
    todoDialogStyles,
    css`
      main {
        flex: 1;
        min-height: 0;
        padding: var(--spacing-16);
        overflow: auto;
      }
      zux-form-time {
        margin-top: var(--spacing-24);
      }
      footer {
        --button-width-container: 100%;
        padding: 0.75rem var(--spacing-16) calc(0.75rem + var(--safe-area-inset-bottom));
        border-top: var(--border-width-01) solid var(--line);
      }
      :host(.mobile) footer {
        --button-height: var(--spacing-48);
        --button-font-size: var(--font-size-16);
      }
    `,
  ];

  /**
   * While this is empty, the save button is disabled. Choosing either a day or a time is enough to
   * fill it, because the other half is then proposed.
   */
  @property({ attribute: false }) value?: Date | null;

  /**
   * The calendar's own `dateChanged` is stopped in this template, so that a listener on the dialog
   * gets an event of that name only from `save`.
   */
  protected override render() {
    const { value } = this;
    return html`
      <zux-swipe-container @swipedDown=${this.leave}>
        <zux-header>
          <zux-navbar>
            ${closeButton(this.leave, 'start')} ${translateKey('SELECTDATE')}
            <zux-button slot="end" fill="transparent" color="app-color" @click=${this.takeToday}>
              ${translateKey('TODAY')}
            </zux-button>
          </zux-navbar>
        </zux-header>
      </zux-swipe-container>
      <main>
        <zux-calendar
          class="calendar-picker datetime"
          isDatePicker
          .activeDay=${value}
          @dateChanged=${(event: Event) => event.stopPropagation()}
          @dayClicked=${({ detail }: CustomEvent<Date>) => this.takeDay(detail)}
        ></zux-calendar>
        <zux-form-time
          type="datetime"
          .value=${value}
          .clearable=${false}
          @inputChanged=${this.onTimeChanged}
          @validityChanged=${(event: Event) => event.stopPropagation()}
        ></zux-form-time>
      </main>
      <footer>
        <zux-button color="app-color" size=${isWebHost(this) ? 'medium' : 'large'} ?disabled=${!value} @click=${this.save}>
          ${translateKey('ZUVEXASAVE')}
        </zux-button>
      </footer>
    `;
  }

  /**
   * Only the day changes: 09:30 on another day becomes 09:30 today. The calendar is also told
   * directly to go to this day.
   */
  private takeToday(): void {
    const today = new Date();
    this.takeDay(today);
    void this.renderRoot.querySelector('zux-calendar')?.setActiveDay(today);
  }

  /**
   * Takes the day from the calendar and the time from the present value. Without a value it is
   * 18:00, the only part of `END_OF_WORK` that counts here.
   */
  private takeDay(day: Date): void {
    this.value = atTimeOf(day, this.value ?? END_OF_WORK);
  }

  /**
   * If a time is entered before a day was chosen, it is taken for today.
   */
  private onTimeChanged(event: CustomEvent<DateInput>): void {
    event.stopPropagation();
    this.value = atTimeOf(this.value ?? new Date(), event.detail);
  }

  /**
   * The date has to go out before `close`, because the opener removes the dialog on `close`.
   */
  private save(): void {
    this.emit('dateChanged', this.value);
    this.emit('close');
  }

  /**
   * Closes without `dateChanged`, so the opener keeps the date it had.
   */
  private leave(): void {
    this.emit('close');
  }
}
