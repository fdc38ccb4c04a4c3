/** A list of actions over the screen: a sheet from below on the phone, a box with a heading on the desktop. */
import { html, nothing } from 'lit';
import { customElement, property, query } from 'lit/decorators.js';
import { classMap } from 'lit/directives/class-map.js';
import { unsafeHTML } from 'lit/directives/unsafe-html.js';
import '../components/zux-icon';
import type { ButtonConfig } from '@helpers/actions';
import { isNativeShell, isWebHost } from '@helpers/device';
import { standardLanguageTag } from '@helpers/locales';
import { sanitizeMarkup } from '@helpers/markup';
import { currentLanguageCode, translateKey } from '@helpers/texts';
import { baseStyles } from '../theme/base-styles';
import { colorClasses } from '../theme/color-classes';
import '../../widgets/overlays/zux-card-header';
import '../../widgets/zux-badge';
import '../../widgets/zux-tag';
import { play } from './modal-animations';
import { BACKDROP, dismissOverlay, presentOverlay } from './overlay';
import { OverlayElement } from './overlay-element';
import type { ActionSheetOptions } from './overlay-options';
import { actionSheetStyles } from './zux-action-sheet.styles';

/**
 * Opening and closing both pass through presentOverlay and dismissOverlay, which receive the
 * sheet's animation as a callback, while the backdrop fades alongside. Every way out, be it a row,
 * its extra icon, the footer, the cancel or close button or the backdrop, ends in dismiss(); they
 * differ in the data, role and events they hand over. Whether the host counts as web decides
 * layout and animation.
 */
@customElement('zux-action-sheet')
export class ZuxActionSheet extends OverlayElement {
  static override styles = [baseStyles, colorClasses, actionSheetStyles];

  protected readonly kind = 'ActionSheet';
  /**
   * Lit compares by identity, so a changed list must be assigned as a new array; pushing into the
   * old one draws nothing.
   */
  @property({ attribute: false }) buttons: ButtonConfig[] = [];
  @property() heading?: string;
  /**
   * Like the footer, it is drawn on the web host alone and ignored on the phone.
   */
  @property({ attribute: false }) cardHeader?: ActionSheetOptions['cardHeader'];
  @property({ attribute: false }) footer?: ActionSheetOptions['footer'];
  @property({ type: Boolean }) preventOverlayClick = false;

  /**
   * Looked up in the rendered template at each read, so present() and dismiss() need the first
   * render to be done.
   */
  @query('.overlay') private backdrop!: HTMLElement;
  @query('.outer-container') private sheet!: HTMLElement;

  async present(): Promise<void> {
    if (this.presented) return;
    // Not awaited, so that it runs together with the sheet. The empty keyframe stands for the
    // element's own style, which makes the fade end at the stylesheet's 0.7 rather than at 1.
    void play(this.backdrop, [{ opacity: 0 }, {}], 0.3);
    await presentOverlay(this, () => play(this.sheet, [this.awayState(), {}], 0.3, { easing: 'cubic-bezier(0.16, 1, 0.3, 1)' }));
  }

  /**
   * Resolves once dismissOverlay has finished. On a sheet that is not presented it returns at
   * once, and the data is dropped.
   */
  async dismiss(data?: unknown, role?: string, overlayDismiss = false): Promise<void> {
    if (!this.presented) return;
    // The forwards fill holds the last frame; without it the backdrop would jump back to its full
    // darkness if it finished before the element has gone.
    void play(this.backdrop, [{}, { opacity: 0 }], 0.2, { fill: 'forwards' });
    await dismissOverlay(this, data, role, overlayDismiss, () =>
      play(this.sheet, [{}, this.awayState()], 0.2, { fill: 'forwards' }),
    );
  }

  /**
   * The sheet has a tabindex of -1, so a script can focus it although the Tab key skips it.
   */
  focusTarget(): HTMLElement | null {
    return this.sheet;
  }

  protected override hostClasses() {
    // Marks the phone layout when it runs outside the native shell, for example in a browser.
    return { ...super.hostClasses(), 'mobile-emulate': !isWebHost(this) && !isNativeShell() };
  }

  protected override render() {
    const isWeb = isWebHost(this);
    // An overlayId of 3 puts the backdrop at 20003 and the sheet at 20004, just above it.
    const layer = 20000 + this.overlayId;
    // Asked anew at each render, and not in between. A button without isVisible stays.
    const rows = this.buttons.filter((button) => !button.isVisible || button.isVisible());
    const [first] = rows;
    // The first visible row decides for all: an icon, or text together with a description, makes
    // the list solid. A first row of only text leaves it centred even if later rows have icons,
    // and an empty list is not solid.
    const isSolid = Boolean(first && ((first.description && first.text) || first.icon));
    return html`
      <div class="full-page-container">
        <div class="overlay" style="z-index:${layer}" @click=${this.onOverlayClick}></div>
        <div
          class="outer-container"
          style="z-index:${layer + 1}"
          role="dialog"
          aria-modal="true"
          aria-label=${translateKey(this.heading || (isWeb ? 'ADDANACTIVITY' : 'MENU'))}
          tabindex="-1"
        >
          <div class="top-container ${isSolid ? 'solid' : ''}">
            ${this.heading || isWeb ? this.renderHeading(isWeb) : nothing}
            <div class="list">
              ${
                isWeb && this.cardHeader
                  ? html`
                      <zux-card-header .entry=${this.cardHeader}></zux-card-header>
                    `
                  : nothing
              }
              ${rows.map((button, index) => this.renderRow(button, index === 0, index === rows.length - 1))}
              ${isWeb && this.footer ? this.renderFooter(this.footer) : nothing}
            </div>
          </div>
          ${
            isWeb
              ? nothing
              : html`
                  <button class="cancel-container" @click=${this.closeActionSheet}>${translateKey('CANCEL')}</button>
                `
          }
        </div>
      </div>
    `;
  }

  /**
   * Without a heading, only the desktop gets here, and shows the default title.
   */
  private renderHeading(isWeb: boolean) {
    const title = html`
      <span class="title">${translateKey(this.heading || 'ADDANACTIVITY')}</span>
    `;
    if (!isWeb)
      return html`
        <div class="heading-container">${title}</div>
      `;
    return html`
      <div class="heading-container web">
        <button class="close right-aligned" aria-label=${translateKey('CLOSE')} @click=${this.closeActionSheet}>
          <zux-icon name="close" size="medium" color="text-color-to-light-60"></zux-icon>
        </button>
        <span class="spacer"></span>
        ${title}
        <span class="spacer"></span>
      </div>
    `;
  }

  private renderRow(button: ButtonConfig, isFirst: boolean, isLast: boolean) {
    const { text, description, icon, actionableIcon, notif } = button;
    // A description without text moves up into the label, so it must not appear a second time
    // below.
    const hasSecondLine = Boolean(text && description);
    // Names from textClass come last and so win over the computed ones. An empty textClass splits
    // into one empty name, which is mapped to false because an empty class name cannot be added to
    // an element.
    const classes = {
      'action-click': true,
      'inner-container': true,
      icon: Boolean(icon),
      description: hasSecondLine,
      'first-icon-description': isFirst && (Boolean(icon) || hasSecondLine),
      'icon-no-description': Boolean(icon) && !hasSecondLine,
      last: isLast && !icon && !hasSecondLine,
      ...Object.fromEntries((button.textClass ?? '').split(/\s+/).map((name) => [name, Boolean(name)])),
    };
    // unsafeHTML inserts its string as markup without escaping, so both text and description pass
    // through sanitizeMarkup first. The extra icon is a sibling of the action button, as HTML
    // allows no button inside another, and its click therefore never reaches onButtonClick.
    return html`
      <div class=${classMap(classes)}>
        <button class="action" @click=${(event: Event) => this.onButtonClick(event, button)}>
          ${
            icon
              ? html`
                  <zux-icon name=${icon} color=${button.iconColor ?? nothing}></zux-icon>
                `
              : nothing
          }
          <span class="text-container ${icon && description ? 'icon-description' : 'icon-no-description'}">
            <span class="label">
              <span>${unsafeHTML(sanitizeMarkup(text || description))}</span>
              ${
                button.isBeta && !isWebHost(this)
                  ? html`
                      <zux-tag color="energized-to-energized-20">${translateKey('BETA')}</zux-tag>
                    `
                  : nothing
              }
            </span>
            ${
              hasSecondLine
                ? html`
                    <span class="description-container">${unsafeHTML(sanitizeMarkup(description))}</span>
                  `
                : nothing
            }
          </span>
          ${notif === undefined || notif === null ? nothing : this.renderBadge(notif)}
          ${
            isWebHost(this)
              ? html`
                  <span class="selection-overlay"></span>
                `
              : nothing
          }
        </button>
        ${actionableIcon ? this.renderActionableIcon(actionableIcon, Boolean(description)) : nothing}
      </div>
    `;
  }

  private renderBadge(notif: number | string | boolean) {
    // In English, 1200 becomes "1,200". Zero and negative numbers give an empty text and thus no
    // badge, a string is shown as it is, true draws a dot, and false draws nothing.
    const count = typeof notif === 'number' && notif > 0 ? notif.toLocaleString(standardLanguageTag(currentLanguageCode())) : '';
    const text = typeof notif === 'string' ? notif : count;
    return html`
      <span class="spacer"></span>
      <span class="badge-container">
        ${
          text
            ? html`
                <zux-badge text=${text}></zux-badge>
              `
            : nothing
        }
        ${
          notif === true
            ? html`
                <zux-badge shape="dot" size="small"></zux-badge>
              `
            : nothing
        }
      </span>
    `;
  }

  /**
   * The label falls back to MORE when the icon has no text, since a button with only an icon would
   * otherwise have no name for screen readers.
   */
  private renderActionableIcon(actionableIcon: ButtonConfig, hasDescription: boolean) {
    return html`
      <button
        class="right-aligned ${hasDescription ? 'icon-description' : ''}"
        aria-label=${actionableIcon.text ?? translateKey('MORE')}
        @click=${(event: Event) => this.onActionableIconClick(event, actionableIcon)}
      >
        <zux-icon name=${actionableIcon.icon ?? ''}></zux-icon>
      </button>
    `;
  }

  private renderFooter({ text, actionableText }: NonNullable<ActionSheetOptions['footer']>) {
    return html`
      <div class="footer">
        ${translateKey(text ?? '')}
        ${
          actionableText
            ? html`
                <button @click=${() => this.onFooterClick(actionableText.handler)}>${translateKey(actionableText.text)}</button>
              `
            : nothing
        }
      </div>
    `;
  }

  private onButtonClick(event: Event, button: ButtonConfig): void {
    // A second tap while the sheet closes is no second choice.
    if (!this.presented) return;
    // Listeners hear of the choice first, then closing starts with the button as the answer's
    // data, and the handler runs last. Nothing is awaited, so the handler still runs within the
    // click and does not wait for the sheet to close.
    this.emit('actionSelected', button);
    void this.dismiss(button);
    button.handler?.(event);
  }

  /**
   * Closes without data, so the opener cannot tell this from a cancelled sheet; the handler alone
   * carries the action.
   */
  private onFooterClick(handler: () => unknown): void {
    if (!this.presented) return;
    void this.dismiss();
    handler();
  }

  /**
   * Emits no actionSelected and answers without data, as the row itself was not chosen.
   */
  private onActionableIconClick(event: Event, actionableIcon: ButtonConfig): void {
    event.stopPropagation();
    if (!this.presented) return;
    void this.dismiss();
    actionableIcon.handler?.(event);
  }

  /**
   * Serves the cancel button on the phone and the close button on the desktop. A tap on the
   * backdrop emits no actionSheetClosed, but passes BACKDROP as the role.
   */
  private readonly closeActionSheet = (): void => {
    if (!this.presented) return;
    this.emit('actionSheetClosed');
    void this.dismiss();
  };

  private readonly onOverlayClick = (): void => {
    // With preventOverlayClick set, the tap is ignored, while cancel and close keep working.
    if (!this.preventOverlayClick) void this.dismiss(undefined, BACKDROP);
  };

  /** Where the sheet comes from: from below, or on the desktop from close by. */
  private awayState(): Keyframe {
    // The percentage refers to the sheet's own height: one of 400 pixels starts 400 pixels lower,
    // just out of view below the bottom edge.
    return isWebHost(this) ? { opacity: 0, scale: 0.9 } : { translate: '0 100%' };
  }
}
