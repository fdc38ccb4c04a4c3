/** Lets people choose the device whose frame surrounds a preview. Closes its modal with the name of the device. */
import { html } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import { DeviceFrame, deviceFrameList } from '@helpers/device-frames';
import { translateKey } from '@helpers/texts';
import { dismissTopModal } from '../../foundation/overlays/presenters';
import { baseStyles } from '../../foundation/theme/base-styles';
import { css } from '../../foundation/theme/css';
import { ZuxElement } from '../../foundation/zux-element';
import './zux-modal';

/**
 * A click on a radio button closes the list at once, while the arrow keys only move the check mark
 * until Enter or Space confirms it. `isPassing` tells the two kinds of click apart: it is set on
 * keydown, before the browser's click for the arrow key, and cleared on keyup.
 */
@customElement('zux-device-list')
export class ZuxDeviceList extends ZuxElement {
  static override styles = [
    baseStyles,
    css`
      :host {
        display: block;
        height: 100%;
      }
      fieldset {
        margin: 0 0 var(--spacing-16);
        padding: 0;
        border: 0;
      }
      legend {
        padding: 0 0 var(--spacing-04);
        font-size: var(--font-size-12);
        font-weight: var(--font-weight-700);
        color: var(--ink-soft);
      }
      label {
        display: flex;
        align-items: center;
        gap: var(--spacing-08);
        min-height: var(--spacing-40);
        font-size: var(--font-size-16);
        cursor: pointer;
      }
      input {
        width: 1.25rem;
        height: 1.25rem;
        margin: 0;
        accent-color: var(--app-color);
      }
    `,
  ];

  @property({ attribute: false }) selectedDevice?: DeviceFrame | null;

  /** The arrow keys choose each device that they pass. */
  private isPassing = false;

  protected override render() {
    // A `Set` keeps the order of first appearance, so the groups follow `deviceFrameList` and each
    // category occurs once.
    const categories = [...new Set(deviceFrameList.map(({ category }) => category))];
    // Closing the modal without a choice answers `undefined`, so callers can tell it from a device
    // name.
    return html`
      <zux-modal heading=${translateKey('CHANGEDEVICE')} scroll-enabled @closed=${() => dismissTopModal(undefined, this)}>
        ${categories.map(
          (category) => html`
            <fieldset @keydown=${this.onKeyDown} @keyup=${() => (this.isPassing = false)} @click=${this.onClick}>
              <legend>${translateKey(category)}</legend>
              ${deviceFrameList.filter((frame) => frame.category === category).map((frame) => this.renderChoice(frame))}
            </fieldset>
          `,
        )}
      </zux-modal>
    `;
  }

  /**
   * The shared name `device` joins the radio buttons of all groups, so one choice counts across
   * the categories and the arrow keys can cross from one group to the next.
   */
  private renderChoice({ displayTitle }: DeviceFrame) {
    // The comparison is by title, so a different object for the same device still matches. Without
    // a selected device 'iPhone X' is checked, which needs a frame with exactly this title.
    const isChosen = displayTitle === (this.selectedDevice?.displayTitle ?? 'iPhone X');
    return html`
      <label>
        <input type="radio" name="device" value=${displayTitle} ?checked=${isChosen} />
        ${displayTitle}
      </label>
    `;
  }

  private readonly onKeyDown = (event: KeyboardEvent): void => {
    this.isPassing = event.key.startsWith('Arrow');
    if (event.key !== 'Enter' && event.key !== ' ') return;
    // Else the key would also press the button that opened the list, as that has the focus again at once.
    event.preventDefault();
    // The event's target is the focused radio button, so its value is the device to answer with.
    this.close(event);
  };

  /** Browsers tell a click for the arrow keys, too. */
  private readonly onClick = (event: Event): void => {
    // A click on the words of a label arrives twice: first for the label, then as the click that
    // the browser sends on to its input. Testing for the input lets the second one through, so the
    // list closes once.
    if (!this.isPassing && event.target instanceof HTMLInputElement) this.close(event);
  };

  private close({ target }: Event): void {
    // The value is the frame's `displayTitle`, as set in `renderChoice`.
    void dismissTopModal((target as HTMLInputElement).value, this);
  }
}
