/**
 * Counts down: 3, 2, 1. Then `finish` says that a battle or lesson can begin.
 *
 * @fires finish
 */
import { html, nothing } from 'lit';
import { customElement, property, state } from 'lit/decorators.js';
import { keyed } from 'lit/directives/keyed.js';
import { baseStyles } from '../foundation/theme/base-styles';
import { css } from '../foundation/theme/css';
import { ZuxElement, type Watchers } from '../foundation/zux-element';

const FROM = 3;
const SECOND = 1000;

@customElement('zux-count-down')
export class ZuxCountDownComponent extends ZuxElement {
  /**
   * Shows nothing but digits, so changed texts or a lost connection need no new drawing.
   */
  static override follows = [];
  /**
   * Covers a `start` that is set after the first drawing, as watchers do not run before it.
   * `connectedCallback` covers one that is already set.
   */
  static override watchers: Watchers<ZuxCountDownComponent> = { start: (down) => down.begin() };
  static override styles = [
    baseStyles,
    css`
      :host {
        display: grid;
        place-items: center;
        height: 100%;
        color: var(--light);
        background: oklch(from var(--app-color) min(l, 0.53) c h);
        font-size: 8rem;
        font-weight: var(--font-weight-900);
        font-variant-numeric: tabular-nums;
      }
      span {
        animation: pop calc(var(--motion) * 0.3s);
      }
      @keyframes pop {
        from {
          opacity: 0;
          transform: scale(1.6);
        }
      }
    `,
  ];

  @property({ type: Boolean }) start = false;
  @state() private left = FROM;
  private timer?: ReturnType<typeof setInterval>;

  /**
   * An element that comes back to the page with `start` still set counts from 3 again, since
   * leaving stopped the timer.
   */
  override connectedCallback(): void {
    super.connectedCallback();
    this.begin();
  }

  override disconnectedCallback(): void {
    super.disconnectedCallback();
    this.stop();
  }

  begin(): void {
    // A running timer is kept. A second one would make the numbers fall twice as fast, and `stop`
    // could clear only the later one.
    if (!this.start || this.timer) return;
    this.left = FROM;
    this.timer = setInterval(() => this.tick(), SECOND);
  }

  private tick(): void {
    // The ticks after one and two seconds leave 2 and 1. The third reaches 0, which draws an empty
    // span, and ends the count.
    if (--this.left > 0) return;
    this.stop();
    this.emit('finish');
  }

  private stop(): void {
    clearInterval(this.timer);
    // Must be emptied as well as cleared, or `begin` would take the old timer for a running one
    // and never start again.
    this.timer = undefined;
  }

  protected override render() {
    // Each number is a new element, so that each moves in.
    return keyed(
      this.left,
      html`
        <span role="timer">${this.left || nothing}</span>
      `,
    );
  }
}
