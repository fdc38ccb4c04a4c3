/** The frame of a page in a modal: a head with title, buttons and close, the page itself, and its footer. */
import { html } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import '../../foundation/components/zux-icon-button';
import type { ButtonConfig } from '@helpers/actions';
import { isWebHost } from '@helpers/device';
import { translateKey } from '@helpers/texts';
import { dialogStyles } from '../../foundation/overlays/dialog.styles';
import { baseStyles } from '../../foundation/theme/base-styles';
import { css } from '../../foundation/theme/css';
import { ZuxElement } from '../../foundation/zux-element';

/** When something within the dialog is closed, such as a tag, its event must not close the dialog. */
const stop = (event: Event): void => event.stopPropagation();

/**
 * Children arrive in the unnamed slot inside the body. When that slot changes, placeFooter may
 * move the last child to the footer slot, which stands after the body and so does not scroll with
 * it. The element only reports a wish to close by emitting "closed"; it does not remove itself, so
 * the owner has to act on the event.
 */
@customElement('zux-modal')
export class ZuxModal extends ZuxElement {
  /**
   * The body has min-height: 0 because a flex item otherwise refuses to become smaller than its
   * content, and long content would then push the footer out instead of scrolling.
   */
  static override styles = [
    baseStyles,
    dialogStyles,
    css`
      header {
        padding-inline-start: var(--spacing-24);
      }
      :host(.mobile) header {
        padding-inline: var(--spacing-04);
      }
      .body {
        position: relative;
        flex: 1;
        min-height: 0;
      }
      .body.scrolling {
        padding: var(--spacing-24);
        overflow: auto;
        overscroll-behavior: contain;
      }
      :host(.mobile) .body.scrolling {
        padding: var(--spacing-16);
      }
      ::slotted([slot='footer']) {
        flex: none;
        display: flex;
        align-items: center;
        justify-content: flex-end;
        gap: var(--spacing-08);
        min-height: var(--spacing-56);
        padding: var(--spacing-08) var(--spacing-24);
        border-top: var(--border-width-01) solid var(--line);
      }
      /* On a phone the buttons share the width, within reach of the thumb. */
      :host(.mobile) ::slotted([slot='footer']) {
        --button-width-container: 100%;
        --button-height: var(--spacing-48);
        --button-font-size: var(--font-size-16);
        display: grid;
        grid-auto-columns: 1fr;
        grid-auto-flow: column;
        padding: 0.75rem var(--spacing-16) calc(0.75rem + var(--safe-area-inset-bottom));
      }
    `,
  ];

  @property() heading = '';
  /** Buttons beside the close button. */
  @property({ attribute: false }) headingIcons?: ButtonConfig[];
  /** The last element of the content is a footer, such as a row of buttons. */
  @property({ type: Boolean, attribute: 'has-footer' }) hasFooter = false;
  /**
   * Gives the body both its padding and its own scrolling. Without it the content reaches the
   * edges and has to bring its own spacing.
   */
  @property({ type: Boolean, attribute: 'scroll-enabled' }) scrollEnabled = false;
  /**
   * Class names separated by white space; hostClasses hands them on one by one.
   */
  @property({ attribute: 'css-class' }) cssClass = '';

  /**
   * Turns "wide dark" into { wide: true, dark: true }.
   */
  protected override hostClasses() {
    return Object.fromEntries(this.cssClass.split(/\s+/).map((name) => [name, true]));
  }

  /**
   * The close button is built once and placed by host: at the end of the head on the web, before
   * the title elsewhere, where it shows the "left" icon at the large size.
   */
  protected override render() {
    const isWeb = isWebHost(this);
    const close = html`
      <zux-icon-button
        icon=${isWeb ? 'close' : 'left'}
        size=${isWeb ? 'medium' : 'large'}
        text="CLOSE"
        @click=${() => this.emit('closed')}
      ></zux-icon-button>
    `;
    return html`
      <header>
        ${isWeb ? '' : close}
        <h1>${this.heading}</h1>
        ${this.headingIcons?.map((button) => this.renderIcon(button, isWeb))} ${isWeb ? close : ''}
      </header>
      <div class="body ${this.scrollEnabled ? 'scrolling' : ''}">
        <slot @slotchange=${this.placeFooter} @closed=${stop}></slot>
      </div>
      <slot name="footer" @slotchange=${this.placeFooter} @closed=${stop}></slot>
    `;
  }

  /**
   * A button without text is labelled with the translation of MORE, so that an icon alone still
   * has a name. Without a handler a click does nothing.
   */
  private renderIcon({ icon, text, handler }: ButtonConfig, isWeb: boolean) {
    return html`
      <zux-icon-button
        icon=${icon ?? ''}
        size=${isWeb ? 'medium' : 'large'}
        aria-label=${text ?? translateKey('MORE')}
        @click=${(event: Event) => handler?.(event)}
      ></zux-icon-button>
    `;
  }

  /**
   * Runs on changes of either slot. Assigning the slot name sets off another slotchange, but by
   * then the last child has a slot, so the check ends the round. A last child that already names a
   * slot keeps it.
   */
  private placeFooter(): void {
    if (this.hasFooter && this.lastElementChild && !this.lastElementChild.slot) this.lastElementChild.slot = 'footer';
  }
}
