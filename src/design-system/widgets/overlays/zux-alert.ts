/** An alert, a confirmation or a prompt: a short question over the page, which is answered by a button. */
import { html, nothing } from 'lit';
import { customElement, property, query } from 'lit/decorators.js';
import { unsafeHTML } from 'lit/directives/unsafe-html.js';
import '../../foundation/components/zux-button';
import '../../foundation/components/zux-icon-button';
import type { ZuxButton } from '../../foundation/components/zux-button';
import '../../foundation/components/zux-icon';
import { escapeMarkup, linkifyPhones, sanitizeMarkup } from '@helpers/markup';
import { safeAddress } from '@helpers/open-link';
import { translateStoredText } from '@helpers/text';
import { play, playModalAnimation } from '../../foundation/overlays/modal-animations';
import { BACKDROP, dismissOverlay, presentOverlay } from '../../foundation/overlays/overlay';
import { OverlayElement } from '../../foundation/overlays/overlay-element';
import type { AlertButton, AlertOptions } from '../../foundation/overlays/overlay-options';
import { baseStyles } from '../../foundation/theme/base-styles';
import '../zux-img';
import '../zux-tag';
import '../zux-tooltip';
import { alertStyles } from './zux-alert.styles';

/**
 * The order decides: the first of these names found within cssClass colours the icon, so
 * "app-color danger" gives danger.
 */
const ICON_COLORS = ['danger', 'success', 'app-color'];
/** A text key within a stored text: "%KEY%". */
const STORED_KEY = /%[^%\s]+%/;

/**
 * A button or the Enter key goes through `press`, which calls the handler and then `dismiss`; the
 * backdrop and the close button call `dismiss` directly, so no handler hears of them.
 */
@customElement('zux-alert')
export class ZuxAlert extends OverlayElement {
  static override styles = [baseStyles, alertStyles];

  protected readonly kind = 'Alert';
  /**
   * May hold markup, which is sanitized before it is drawn. Without it the message names the
   * dialog.
   */
  @property() header?: AlertOptions['header'];
  @property() message?: AlertOptions['message'];
  @property() icon?: AlertOptions['icon'];
  @property() img?: AlertOptions['img'];
  /**
   * A tag between picture and title. It is independent of the badge layout, which is chosen by
   * cssClass.
   */
  @property({ attribute: false }) badge?: AlertOptions['badge'];
  @property({ attribute: false }) link?: AlertOptions['link'];
  /**
   * The order matters: Enter presses the last one, and the focus goes to the first or the last.
   */
  @property({ attribute: false }) buttons: AlertButton[] = [];
  @property({ type: Boolean }) rename = false;
  /**
   * Holds the name at the start and then whatever is typed, so `press` can read the answer from
   * here.
   */
  @property() renameValue = '';

  /**
   * Found in the drawn template, so the alert must have rendered before `present` or `dismiss`
   * uses it.
   */
  @query('.overlay') private backdrop!: HTMLElement;
  @query('.box') private box!: HTMLElement;

  /**
   * Does nothing when the alert is already shown, so a repeated call starts no second animation.
   */
  async present(): Promise<void> {
    if (this.presented) return;
    // The empty last keyframe stands for the style the backdrop has anyway, so it fades in to its
    // normal opacity. It is not awaited, so that it doesn't hold up the box.
    void play(this.backdrop, [{ opacity: 0 }, {}], 0.5);
    await presentOverlay(this, () => playModalAnimation(this.box, 'fadeEnterAnimation', { scaled: true }));
  }

  /**
   * Hands data and role on unchanged, and does nothing when the alert isn't shown.
   */
  async dismiss(data?: unknown, role?: string, overlayDismiss = false): Promise<void> {
    if (!this.presented) return;
    // The box is a sibling of the backdrop and would not fade with it, so it is hidden at once and
    // only the backdrop is animated.
    this.box.style.visibility = 'hidden';
    await dismissOverlay(this, data, role, overlayDismiss, () => playModalAnimation(this.backdrop, 'fadeLeaveAnimation'));
  }

  /**
   * Focuses the text field, or else the button that loses nothing: the one that refuses or, when the question is whether
   * to save, the one that accepts.
   */
  focusTarget(): HTMLElement | null {
    // With "Cancel" and "Delete" this picks "Cancel"; in the mode "saves" it picks the last button
    // instead. The query returns the first match in the document, not in the selector, so the text
    // field wins over the buttons that follow it.
    const place = this.hasMode('saves') ? 'last' : 'first';
    return this.renderRoot.querySelector<HTMLElement>(`input, .buttons > :${place}-child, .close`);
  }

  /**
   * Makes `updateComplete` of the alert wait for its buttons too, which render on their own after
   * the alert has.
   */
  protected override async getUpdateComplete(): Promise<boolean> {
    const done = await super.getUpdateComplete();
    // Only buttons that have been drawn can take the focus.
    await Promise.all(
      Array.from(this.renderRoot.querySelectorAll<ZuxButton>('zux-button, zux-icon-button'), (button) => button.updateComplete),
    );
    return done;
  }

  protected override render() {
    // An alert with a higher overlayId lies above one with a lower id. With id 3 the container and
    // backdrop get 20003, the box and the close button 20004.
    const layer = 20000 + this.overlayId;
    // A badge alert has a close button in the corner instead of the row of buttons.
    const isBadge = this.cssClass?.includes('badge');
    // Without a title the message becomes the name of the dialog, and the description is left out
    // so that the same text doesn't serve twice.
    const hasTitle = Boolean(this.header);
    return html`
      <div class="container" style="z-index:${layer}">
        <div class="overlay" style="z-index:${layer}" @click=${this.onBackdropClick}></div>
        ${isBadge ? this.renderCloseBar(layer + 1) : nothing}
        <div
          class="box"
          style="z-index:${layer + 1}"
          role="alertdialog"
          aria-modal="true"
          aria-labelledby=${hasTitle ? 'title' : 'message'}
          aria-describedby=${hasTitle ? 'message' : nothing}
        >
          ${this.renderIcon(isBadge)}
          ${
            this.img
              ? html`
                  <zux-img class="image" src=${this.img}></zux-img>
                `
              : nothing
          }
          ${
            this.badge
              ? html`
                  <zux-tag color=${this.badge.cssClass ?? nothing}>${this.badge.text}</zux-tag>
                `
              : nothing
          }
          <div id="title" class="title ${this.img ? 'with-image' : ''}">${unsafeHTML(sanitizeMarkup(this.header))}</div>
          <div id="message" class="message">${unsafeHTML(sanitizeMarkup(linkifyPhones(this.message ?? '')))}</div>
          ${this.renderLink()} ${this.rename ? this.renderRename() : nothing}
          ${
            isBadge
              ? nothing
              : html`
                  <div class="buttons">${this.buttons.map((button) => this.renderButton(button))}</div>
                `
          }
        </div>
      </div>
    `;
  }

  /**
   * The role tells this way of closing apart from the others; there is no data.
   */
  private readonly onBackdropClick = (): void => void this.dismiss(undefined, BACKDROP);

  private renderCloseBar(layer: number) {
    return html`
      <zux-icon-button
        icon="close"
        class="close"
        style="z-index:${layer}"
        color="light"
        text="CLOSE"
        @click=${() => this.dismiss()}
        fill="solid"
      ></zux-icon-button>
    `;
  }

  /**
   * A badge takes its colour from the rest of cssClass, so "badge success" gives "success". Other
   * alerts look for one of ICON_COLORS, and without a match the attribute is left out.
   */
  private renderIcon(isBadge?: boolean) {
    if (!this.icon) return nothing;
    const color = isBadge ? this.cssClass?.replace('badge ', '') : ICON_COLORS.find((name) => this.cssClass?.includes(name));
    return isBadge
      ? html`
          <zux-tag class="badge-icon" size="extra-large" icon=${this.icon} color=${color ?? nothing}></zux-tag>
        `
      : html`
          <zux-icon size="extra-large" name=${this.icon} color=${color ?? nothing}></zux-icon>
        `;
  }

  /**
   * If `safeAddress` returns null or undefined, the link loses its href but its text stays
   * visible. Without a text the address itself is shown.
   */
  private renderLink() {
    if (!this.link) return nothing;
    const { text, url } = this.link;
    return html`
      <a href=${safeAddress(url) ?? nothing} target="_blank" rel="noopener">${text ?? url}</a>
    `;
  }

  private renderRename() {
    // The field keeps the stored name as it is, and the translation appears beside it. "%SUMMER%"
    // counts as a key, "100% cotton" does not. The pattern must stay without the g flag, or `test`
    // would remember its position between renders.
    const translation = STORED_KEY.test(this.renameValue ?? '') ? translateStoredText(this.renameValue) : '';
    return html`
      <div class="rename">
        <input
          aria-labelledby="title"
          .value=${this.renameValue ?? ''}
          @focus=${(event: Event) => (event.target as HTMLInputElement).select()}
          @input=${this.onInput}
          @keydown=${this.onKeyDown}
        />
        ${
          translation
            ? html`
                <zux-tooltip content=${escapeMarkup(translation)} placement="bottom" hoverable>
                  <zux-icon name="translate"></zux-icon>
                </zux-tooltip>
              `
            : nothing
        }
      </div>
    `;
  }

  /** A filled button never deletes anything: it accepts, or keeps what would be lost. */
  private renderButton(button: AlertButton) {
    // In the mode "danger" the cancelling button is filled with the app colour and the other one
    // is a red outline. Otherwise the accepting button is filled and the cancelling one is light.
    // A single button is filled in either case.
    const loses = this.hasMode('danger');
    const isFilled = loses === Boolean(button.cancel) || this.buttons.length === 1;
    const color = isFilled ? 'app-color' : loses ? 'danger' : 'light';
    const fill = loses && !isFilled ? 'outline' : 'solid';
    return html`
      <zux-button
        class=${button.cssClass ?? ''}
        size="large"
        color=${color}
        fill=${fill}
        animated
        @click=${() => this.press(button)}
      >
        ${button.text}
      </zux-button>
    `;
  }

  private press(button?: AlertButton): void {
    // A second press while the alert closes is no second answer.
    if (!this.presented || !button) return;
    // The handler runs before the alert closes, and its result is not awaited. It gets the typed
    // name only when the alert asks for one, and an empty object otherwise.
    button.handler?.(this.rename ? { newName: this.renameValue } : {});
    void this.dismiss();
  }

  private readonly onInput = ({ target }: Event): void => {
    this.renameValue = (target as HTMLInputElement).value;
  };

  private readonly onKeyDown = (event: KeyboardEvent): void => {
    if (event.key !== 'Enter') return;
    // Otherwise the same key would press the button that gets the focus back, and the question would appear again.
    event.preventDefault();
    // The last button counts as the accepting one. With no buttons `at` gives undefined, which
    // `press` ignores.
    this.press(this.buttons.at(-1));
  };
}
