/** Shows a date, how long ago it was, or a timer that runs since a start. */
import { type PropertyValues, html } from 'lit';
import { customElement, property, state } from 'lit/decorators.js';
import type { DateInput } from '@helpers/dates';
import { type TimerFormat, designSystemPipes } from '@helpers/format';
import { baseStyles } from '../../foundation/theme/base-styles';
import { css } from '../../foundation/theme/css';
import { ZuxElement } from '../../foundation/zux-element';

/** In milliseconds; so short that no second is left out. The element is drawn only when its text changes. */
const TICK = 200;

@customElement('zux-date')
export class ZuxDate extends ZuxElement {
  static override styles = [
    baseStyles,
    css`
      :host {
        font-variant-numeric: tabular-nums;
      }
    `,
  ];

  @property({ attribute: false }) date?: DateInput | null;
  @property() format?: string;
  @property({ type: Boolean }) timeAgo = false;
  @property({ type: Boolean }) timerMode = false;
  /** "timer" shows minutes and seconds; the others show hours, down to their unit. */
  @property() timerModeType: TimerFormat = 'timer';
  /** The start of the timer, in milliseconds since 1970. Time during a pause counts, too. */
  @property({ type: Number }) startTime = Date.now();
  @state() private timerText = '';

  private time?: number;
  private pausedTime?: number;
  private isPaused = false;
  private interval?: ReturnType<typeof setInterval>;

  startTimer(): void {
    clearInterval(this.interval);
    this.interval = undefined;
    if (!this.timerMode) return;
    this.isPaused = false;
    this.interval = setInterval(() => {
      this.time = (Date.now() - this.startTime) / 1000;
      this.timerText = this.getTime();
    }, TICK);
  }

  async pauseTimer(): Promise<void> {
    if (!this.timerMode) return;
    clearInterval(this.interval);
    this.interval = undefined;
    this.pausedTime = Date.now();
    this.isPaused = true;
  }

  async resumeTimer(): Promise<void> {
    this.startTimer();
  }

  async getPausedTime(): Promise<number | undefined> {
    return this.pausedTime;
  }

  /** Shows 0 until the timer's next step. */
  async resetTimer(): Promise<number> {
    this.time = 0;
    this.timerText = this.getTime();
    return 0;
  }

  async getTotalDuration(): Promise<string> {
    return this.getTime();
  }

  getTime(): string {
    const { time, timerModeType } = this;
    if (time !== undefined && time >= 0) return designSystemPipes.timer.transform(Math.round(time), timerModeType) ?? '';
    return timerModeType === 'timer' ? '00:00' : '00:00:00';
  }

  override connectedCallback(): void {
    super.connectedCallback();
    if (this.hasUpdated && !this.isPaused) this.startTimer();
  }

  override disconnectedCallback(): void {
    super.disconnectedCallback();
    clearInterval(this.interval);
  }

  protected override componentDidLoad(): void {
    this.startTimer();
  }

  protected override willUpdate(changed: PropertyValues): void {
    super.willUpdate(changed);
    if (changed.has('timerMode') && this.hasUpdated) this.startTimer();
    if (this.timerMode) this.timerText = this.getTime();
  }

  protected override render() {
    if (this.timerMode) {
      return html`
        <span role="timer">${this.timerText}</span>
      `;
    }
    const { date, format } = this;
    return this.timeAgo
      ? designSystemPipes.timeAgo.transform(date)
      : designSystemPipes.dateFormat.transform(date, format || 'L LT');
  }
}
