/** Draws a device around a screen. Elements inside behave as on that device, and dialogs that they open stay inside. */
import { html, nothing } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import { DeviceFrame, deviceFrameList } from '@helpers/device-frames';
import { notifyUi } from '@helpers/ui-state';
import { baseStyles } from '../../foundation/theme/base-styles';
import { ZuxElement, type Watchers } from '../../foundation/zux-element';
import { deviceStyles } from './zux-device.styles';

/**
 * Classes and drawing both read the device through `frame`, so they can't disagree, even when no
 * device is given. A change of `deviceEntry` updates this element first and then tells the others
 * to draw.
 */
@customElement('zux-device')
export class ZuxDevice extends ZuxElement {
  static override styles = [baseStyles, deviceStyles];
  static override follows = [];
  static override watchers: Watchers<ZuxDevice> = { deviceEntry: (device) => device.onDeviceChanged() };

  @property({ attribute: false }) deviceEntry?: DeviceFrame | null;

  /** Elements read their layout only when they are drawn, so this draws all of them anew. */
  onDeviceChanged(): void {
    // Waits for this element's own update, so that the others aren't told to draw while it is
    // still pending.
    void this.updateComplete.then(() => notifyUi('texts'));
  }

  protected override hostClasses() {
    const { device } = this.frame;
    const isNotebook = device === 'macbook';
    const names = deviceFrameList.map((frame) => frame.device);
    // Every known device gets an entry, false for all but the present one, so the class of a
    // former device is switched off. An iPad is both `mobile` and `tablet`; `web` and `mobile`
    // exclude each other.
    return {
      ...Object.fromEntries(names.map((name) => [name, name === device])),
      web: isNotebook,
      mobile: !isNotebook,
      tablet: device === 'ipad',
    };
  }

  protected override render() {
    const { device, colors, isIOSMobile } = this.frame;
    // The notch and the round home button exclude each other: an iOS phone has one or the other,
    // and an iPad has the button.
    const hasNotch = device === 'iphone-x';
    // `--frame` colours the case and the notch alike. It takes the first colour of the frame, or
    // the same dark grey as the stylesheet when there is none.
    return html`
      <style>
        :host {
          --frame: ${colors?.[0]?.hexCode ?? '#2c2b2c'};
        }
      </style>
      <div class=${hasNotch ? 'screen notched' : 'screen'}>
        ${
          hasNotch
            ? html`
                <div class="notch"></div>
              `
            : nothing
        }
        <slot></slot>
      </div>
      ${
        (isIOSMobile && !hasNotch) || device === 'ipad'
          ? html`
              <div class="home"></div>
            `
          : nothing
      }
    `;
  }

  private get frame(): DeviceFrame {
    // Null and undefined both lead to the first frame of the list.
    return this.deviceEntry ?? (deviceFrameList[0] as DeviceFrame);
  }
}
