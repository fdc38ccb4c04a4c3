/** The bar with the buttons below a form, a page or a panel, and with the remaining time. */
import { html, nothing } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-icon';
import { isWebHost } from '@helpers/device';
import { isSecondClick } from '@helpers/second-click';
import { twoDigits } from '@helpers/text';
import { translateKey } from '@helpers/texts';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { css } from '@design-system/foundation/theme/css';
import { ZuxElement } from '@design-system/foundation/zux-element';
import '@design-system/widgets/overlays/zux-copyright';
import '@design-system/widgets/overlays/zux-progress-bar';

/**
 * Only the text is required; renderButton fills in the colour, the fill and the size when they are
 * missing.
 */
export interface FormFooterButton {
  /**
   * Only "choose" changes the drawing here: the button gets an arrow and is announced as opening a
   * dialog. The other values make no difference to this footer.
   */
  actionType?: 'goback' | 'next' | 'preview' | 'choose';
  text: string;
  /** Without a colour only the button's outline is drawn. */
  color?: string;
  /** The colour of a dot before the text, as "#rrggbb". */
  dot?: string;
  /** "outline" when another button is the next step. */
  fill?: string;
  size?: string;
  /**
   * Added to the classes that the footer sets itself, "main" or "choose".
   */
  cssClass?: string;
  disabled?: boolean;
  /**
   * Receives the click event. Its result is ignored, so a handler that returns a promise has to
   * deal with its own errors.
   */
  handler?: (event: Event) => unknown;
}

/** The colour of a button that cannot be used yet: on a dark screen it must not be the brightest thing. */
const GREY = 'stable-light';
/** The time turns red this many seconds before the end. */
const HURRY = 10;

/**
 * Keeps no state of its own: the buttons and the remaining time come in as properties, and whoever
 * uses the footer has to lower countDownValue as time passes. The row appears for buttons or for a
 * countdown, so the time can also stand there alone.
 */
@customElement('zux-form-footer')
export class ZuxFormFooter extends ZuxElement {
  /**
   * The classes "hide", "no-border" and "lesson" on the host are not set by this class but by
   * whoever places the footer; "phone" comes from hostClasses.
   */
  static override styles = [
    baseStyles,
    css`
      :host {
        display: block;
        position: sticky;
        bottom: 0;
        z-index: 1;
        border-top: var(--border-width-01) solid var(--line);
        background: var(--surface);
        color: var(--ink);
      }
      :host(.hide) {
        display: none;
      }
      :host(.no-border) {
        border: 0;
      }
      .heading {
        padding: var(--spacing-08) var(--spacing-16) 0;
        font-size: var(--font-size-12);
        color: var(--ink-soft);
      }
      .row {
        display: flex;
        align-items: center;
        justify-content: flex-end;
        gap: var(--spacing-08);
        min-height: var(--spacing-56);
        padding: var(--spacing-08) var(--spacing-24);
      }
      :host(.lesson) .row {
        flex-direction: row-reverse;
      }
      .time {
        --stroke-width-circle: 6;
        display: flex;
        align-items: center;
        gap: var(--spacing-08);
        max-width: 14rem;
        margin-inline-end: auto;
        font-weight: var(--font-weight-700);
        font-variant-numeric: tabular-nums;
      }
      .time zux-progress-bar {
        width: var(--spacing-32);
        height: var(--spacing-32);
      }
      .time.short {
        color: var(--danger);
      }
      .dot {
        width: var(--spacing-08);
        height: var(--spacing-08);
        border: var(--border-width-01) solid var(--line);
        border-radius: 50%;
      }
      zux-copyright {
        padding-bottom: var(--spacing-08);
      }

      /* On the phone the next step is one wide button, within reach of the thumb. */
      :host(.phone) .row {
        --button-height: var(--spacing-48);
        --button-font-size: var(--font-size-16);
        --button-width-container: 100%;
        --button-padding: var(--spacing-08);
        padding: 0.75rem var(--spacing-16) calc(0.75rem + var(--safe-area-inset-bottom));
      }
      :host(.phone) zux-button {
        flex: 1 1 max-content;
        min-width: 0;
      }
      /* With large texts, each button that needs it has a line of its own. */
      @media (width < 16rem) {
        :host(.phone) .row {
          flex-wrap: wrap;
        }
      }
      :host(.phone) :is(.main, .choose) {
        flex-grow: 2;
      }
      :host(.phone) .choose {
        --side-padding: 0 var(--spacing-08);
      }
    `,
  ];

  /** The buttons from left to right; the last one leads to the next step. */
  @property({ attribute: false }) buttons?: FormFooterButton[] | null;
  /** The whole time for answering, in seconds. */
  @property({ type: Number }) countDownStartValue?: number;
  /**
   * The seconds that are left. While it is undefined the whole time is shown; a negative value
   * counts as 0.
   */
  @property({ type: Number }) countDownValue?: number;
  /**
   * Gives the phone layout on a web host too.
   */
  @property({ type: Boolean }) forceMobile = false;
  @property({ type: Boolean }) showCopyright = false;
  /** A line of text above the buttons. */
  @property() slotHeader?: string;

  protected override hostClasses() {
    // The wide buttons of the phone layout hang on this class, not on the width of the screen.
    return { phone: this.forceMobile || !isWebHost(this) };
  }

  protected override render() {
    // Covers null as well as undefined, both of which the property allows.
    const buttons = this.buttons ?? [];
    const hasRow = buttons.length > 0 || this.countDownStartValue !== undefined;
    return html`
      ${
        this.slotHeader
          ? html`
              <div class="heading">${this.slotHeader}</div>
            `
          : nothing
      }
      <slot></slot>
      ${
        hasRow
          ? html`
              <div class="row">
                ${this.renderTime()}${buttons.map((button) => this.renderButton(button, button === buttons.at(-1)))}
              </div>
            `
          : nothing
      }
      ${
        this.showCopyright
          ? html`
              <zux-copyright></zux-copyright>
            `
          : nothing
      }
    `;
  }

  /**
   * The caller finds the main button by comparing objects, so the same object listed twice would
   * be main in both places. A button that opens a list is never "main", even as the last one; it
   * gets "choose" instead. The colour "stable-light" becomes "stable-light-to-light-10", and a
   * button without a colour is drawn as "light".
   */
  private renderButton(button: FormFooterButton, isMain: boolean) {
    const opensList = button.actionType === 'choose';
    // The click handler asks isSecondClick first, so that a click which counts as a repeated one
    // does not run the action again.
    return html`
      <zux-button
        class=${`${button.cssClass ?? ''} ${opensList ? 'choose' : isMain ? 'main' : ''}`}
        color=${button.color === GREY ? `${GREY}-to-light-10` : (button.color ?? 'light')}
        fill=${button.fill ?? 'solid'}
        size=${button.size ?? 'medium'}
        ?disabled=${button.disabled}
        aria-haspopup=${opensList ? 'dialog' : nothing}
        @click=${(event: Event) => !isSecondClick() && button.handler?.(event)}
      >
        ${
          button.dot
            ? html`
                <span slot="start" class="dot" style=${`background:${button.dot}`}></span>
              `
            : nothing
        }
        ${button.text}
        ${
          opensList
            ? html`
                <zux-icon slot="end" name="arrow-up" size="small"></zux-icon>
              `
            : nothing
        }
      </zux-button>
    `;
  }

  private renderTime() {
    // The default for the remaining time can refer to start because start is taken out before it.
    const { countDownStartValue: start, countDownValue: left = start } = this;
    // A start of 0 ends here too, which also keeps the percentage below from dividing by zero.
    if (!start || left === undefined) return nothing;
    const seconds = Math.max(left, 0);
    // For 125 seconds this takes 2 as the minutes and 5 as the seconds. There are no hours: 3600
    // seconds are 60 minutes.
    const time = `${Math.floor(seconds / 60)}:${twoDigits(seconds % 60)}`;
    // The limit itself belongs to the hurry: at 10 seconds the time is red, at 11 it is not. The
    // circle empties as time passes, so 45 of 90 seconds fill it to 50 percent.
    return html`
      <div class=${seconds <= HURRY ? 'time short' : 'time'} role="timer" aria-label=${translateKey('TIMELEFT')}>
        <zux-progress-bar
          shape="circle"
          .progressValue=${(seconds / start) * 100}
          .animated=${false}
          .percentProgressColorScheme=${false}
          hideProgressValue
        ></zux-progress-bar>
        ${time}
      </div>
    `;
  }
}
