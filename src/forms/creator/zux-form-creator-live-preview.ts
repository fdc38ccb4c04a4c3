/** Shows a form or page as people will see it while it is being edited, in a panel at the side or within the frame of a device. */
import { html, nothing } from 'lit';
import { customElement, property, state } from 'lit/decorators.js';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-icon';
import { iconButton, iconButtonStyles } from '@design-system/foundation/fields/icon-button';
import { type DeviceFrame, deviceFrameList } from '@helpers/device-frames';
import { translateStoredText } from '@helpers/text';
import { translateKey } from '@helpers/texts';
import { openActionSheet } from '@design-system/foundation/overlays/presenters';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { css } from '@design-system/foundation/theme/css';
import { type Raising, ZuxElement } from '@design-system/foundation/zux-element';
import '@design-system/widgets/overlays/zux-device';
import '@design-system/widgets/zux-img';

/**
 * @fires visibilityToggled
 * @fires closeClicked
 * @fires fullscreenClicked
 * @fires deviceChanged with `loaded`: whether the new frame has been drawn
 * @slot livePreview
 */
@customElement('zux-form-creator-live-preview')
export class ZuxFormCreatorLivePreviewComponent extends ZuxElement {
  static override styles = [
    baseStyles,
    iconButtonStyles,
    css`
      :host {
        display: flex;
        flex-direction: column;
        min-width: 0;
        min-height: 0;
        height: 100%;
        background: var(--sunken);
        color: var(--ink);
      }
      header {
        flex: none;
        display: flex;
        align-items: center;
        gap: var(--spacing-16);
        min-height: 3rem;
        padding: var(--spacing-08) var(--spacing-24);
      }
      :host(.closed) header {
        padding: var(--spacing-08) var(--spacing-16);
      }
      h2 {
        flex: 1;
        margin: 0;
        font-size: var(--font-size-16);
      }
      header zux-img {
        width: 1.75rem;
        height: 1.75rem;
      }
      .stage {
        flex: 1;
        display: flex;
        justify-content: center;
        min-height: 0;
        padding: 0 var(--spacing-24) var(--spacing-24);
      }
      .phone {
        display: flex;
        flex-direction: column;
        width: min(100%, 23.4rem);
        max-height: 48rem;
        border-radius: 2rem;
        background: var(--surface);
        box-shadow: var(--card-shadow);
        overflow: hidden;
      }
      .phone h3 {
        margin: 0;
        padding: var(--spacing-24) var(--spacing-16) var(--spacing-12-deprecated);
        font-size: var(--font-size-16);
      }
      .form {
        flex: 1;
        display: flex;
        flex-direction: column;
        position: relative;
        min-height: 0;
      }
    `,
  ];

  /** "panel" shows the preview at the side of an editor. */
  @property() mode?: string;
  /** Only the heading of the panel is shown. */
  @property({ attribute: false }) override hidden = false;
  /**
   * This is read only by renderStage, so in panel mode no button for choosing a frame appears,
   * whatever the value.
   */
  @property({ type: Boolean }) showDevices = false;
  @property() missionDescriptionTitle?: string;
  @property() logo?: string;
  @property({ type: Boolean }) closable = false;
  @property({ type: Boolean }) hideHeaderTitle = false;
  /**
   * Starts with the first entry of deviceFrameList, so a frame exists before anyone has chosen
   * one. Afterwards it is assigned in show() alone.
   */
  @state() private device: DeviceFrame = deviceFrameList[0];

  /**
   * The class closed is what the style rule :host(.closed) header selects on. It narrows the side
   * padding of the header while the panel is folded away.
   */
  protected override hostClasses() {
    return { closed: this.hidden };
  }

  /**
   * Any mode other than exactly "panel", including an unset one, gives the stage with the device.
   * Both layouts contain a slot named livePreview, so the owner passes its content in the same way
   * for either.
   */
  protected override render() {
    return this.mode === 'panel' ? this.renderPanel() : this.renderStage();
  }

  /**
   * When hidden is set, the title and the whole stage are left out, including the slot, so the
   * slotted content stays a child of this element but is not displayed. The header with its toggle
   * is drawn in both states, because it is the way to bring the preview back.
   */
  private renderPanel() {
    const { hidden, missionDescriptionTitle = '' } = this;
    // The label names what a click will do, while pressed tells the present state: a visible
    // preview has the label HIDEPREVIEW and pressed true.
    const toggle = {
      icon: 'layout-01',
      label: translateKey(hidden ? 'SHOWPREVIEW' : 'HIDEPREVIEW'),
      pressed: !hidden,
      size: 'medium',
      // Nothing here changes hidden. The owner has to set the property in answer to the event,
      // otherwise the panel stays as it is.
      action: () => this.emit('visibilityToggled'),
    };
    return html`
      <header>
        ${
          hidden
            ? nothing
            : html`
                <h2>${translateKey('PREVIEW')}</h2>
              `
        }
        ${iconButton(toggle)}
      </header>
      ${
        hidden
          ? nothing
          : html`
              <div class="stage">
                <div class="phone">
                  <h3><bdi>${translateStoredText(missionDescriptionTitle)}</bdi></h3>
                  <div class="form"><slot name="livePreview"></slot></div>
                </div>
              </div>
            `
      }
    `;
  }

  /**
   * The header ends with either the close button or the fullscreen button, never both, depending
   * on closable. With hideHeaderTitle the h2 is still drawn, only empty, because its flex: 1 fills
   * the row and keeps the buttons at the far end.
   */
  private renderStage() {
    const { logo, hideHeaderTitle, missionDescriptionTitle = '', showDevices, closable, device } = this;
    return html`
      <header>
        ${
          logo
            ? html`
                <zux-img .src=${logo} alt=""></zux-img>
              `
            : nothing
        }
        <h2><bdi>${hideHeaderTitle ? '' : translateStoredText(missionDescriptionTitle)}</bdi></h2>
        ${
          showDevices
            ? html`
                <zux-button fill="outline" aria-haspopup="menu" @click=${this.chooseDevice}>
                  ${device.displayTitle}
                  <zux-icon slot="end" name="arrow-down" size="small"></zux-icon>
                </zux-button>
              `
            : nothing
        }
        ${
          closable
            ? iconButton({ icon: 'close', label: translateKey('CLOSE'), size: 'medium', action: () => this.emit('closeClicked') })
            : iconButton({
                icon: 'fullscreen',
                label: translateKey('SHOWFULLPREVIEW'),
                action: () => this.emit('fullscreenClicked'),
              })
        }
      </header>
      <div class="stage">
        <zux-device .deviceEntry=${device}><slot name="livePreview"></slot></zux-device>
      </div>
    `;
  }

  /**
   * Opens a menu with one entry for every frame in deviceFrameList, in the order of that list. The
   * pressed button is passed along as the element the menu belongs to. Being a field, the handler
   * stays the same function between renders.
   */
  private readonly chooseDevice = ({ currentTarget }: Event): void => {
    const buttons = deviceFrameList.map((device) => ({ text: device.displayTitle, handler: () => void this.show(device) }));
    void openActionSheet(buttons, '', {}, currentTarget as Element, null, 'below');
  };

  /** Changes the frame. The content is removed meanwhile, because it only reads its size when it is drawn. */
  private async show(device: DeviceFrame): Promise<void> {
    // Must go out before the frame changes: loaded false is the owner's signal to take the content
    // away. Choosing the frame that is already shown redraws nothing, but still sends both events,
    // so content removed at the first is announced again by the second.
    this.emit('deviceChanged', { device, loaded: false });
    this.device = device;
    // Assigning device only schedules a render. Without this wait, loaded true would be sent while
    // the old frame is still in the document, and content put back then would measure the wrong
    // size.
    await this.updateComplete;
    this.emit('deviceChanged', { device, loaded: true });
  }
}

declare global {
  interface HTMLElementTagNameMap {
    'zux-form-creator-live-preview': Raising<
      ZuxFormCreatorLivePreviewComponent,
      {
        /**
         * Only this event carries details. The other three are emitted with a name alone, so they
         * need no entry here.
         */
        deviceChanged?: { device: DeviceFrame; loaded: boolean };
      }
    >;
  }
}
