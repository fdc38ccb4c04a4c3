/** A short message at the edge of the screen, with buttons for what can be done about it. Also used as the bar of actions above a list. */
import { html, nothing } from 'lit';
import { customElement, property, query, state } from 'lit/decorators.js';
import '../../foundation/components/zux-button';
import '../../foundation/components/zux-icon';
import { escapeMarkup } from '@helpers/markup';
import { safeAddress } from '@helpers/open-link';
import { translateKey } from '@helpers/texts';
import { play } from '../../foundation/overlays/modal-animations';
import {
  DismissDetail,
  OverlayPhase,
  dismissOverlay,
  overlayEvent,
  presentOverlay,
  waitForEvent,
} from '../../foundation/overlays/overlay';
import { OverlayElement } from '../../foundation/overlays/overlay-element';
import type { ProgressSource, ToastExtraButton } from '../../foundation/overlays/overlay-options';
import { baseStyles } from '../../foundation/theme/base-styles';
import { renderNoticeMedia } from '../../cards/notice-media';
import '../zux-img';
import '../zux-tooltip';
import './zux-context-menu';
import { toastStyles } from './zux-toast.styles';

/** Unlike all other overlays, a toast sends "didDismiss" before it leaves, and "willDismiss" when it has gone. */
const SWAPPED: Record<OverlayPhase, OverlayPhase> = {
  willPresent: 'willPresent',
  didPresent: 'didPresent',
  willDismiss: 'didDismiss',
  didDismiss: 'willDismiss',
};

/** Pixels between toasts. */
const GAP = 8;
/** The layer at which alerts begin, so that an alert which opens meanwhile lies above a toast that covers the page. */
const ALERTS = 20_000;

/** A bar with more actions than this shows only their icons. */
const MOST_NAMED = 5;

@customElement('zux-toast')
export class ZuxToast extends OverlayElement {
  static override styles = [baseStyles, toastStyles];

  protected readonly kind = 'Toast';
  @property() message = '';
  @property({ attribute: false }) subMessages?: string[];
  /** In milliseconds; with 0, the toast stays until it is closed. */
  @property({ type: Number }) duration = 0;
  @property({ reflect: true }) position?: string;
  @property() icon?: string | null;
  @property() iconColor?: string | null;
  @property() image?: string | null;
  @property({ type: Boolean }) imageContained = false;
  @property() rightMediaSrc?: string | null;
  @property({ attribute: false }) extraButtons?: ToastExtraButton[];
  @property({ type: Boolean }) closable = false;
  @property({ type: Boolean }) showCloseButton = false;
  @property() closeButtonText = '';
  @property({ type: Boolean }) closeButtonIcon = false;
  @property({ attribute: false }) progressEvent?: ProgressSource | null;
  @property({ type: Boolean }) showBackdrop = false;
  @property({ type: Boolean, reflect: true }) fullscreen = false;
  /** The message is cut after so many characters; with null, it is shown whole. */
  @property({ type: Number }) maxLength: number | null = 150;
  @property() link?: string;
  /** The chosen rows, where the toast is the bar of actions above a list. */
  @property({ attribute: false }) selection?: unknown[];
  @property({ type: Number }) count?: number;
  /** Extra buttons show their text instead of an icon with a tooltip. */
  @property({ type: Boolean }) disableTooltip = false;

  @state() private progress?: number;
  @query('.outer-container') private box!: HTMLElement;
  private durationTimeout?: number;
  private following?: { unsubscribe(): void };
  private measured?: ResizeObserver;

  protected override hostClasses() {
    return { ...super.hostClasses(), asks: this.asks };
  }

  /** Whether the toast asks something, such as whether to answer a call. Only its buttons close it then. */
  get asks(): boolean {
    return Boolean(this.extraButtons?.length);
  }

  override takesFocus(): boolean {
    return false;
  }

  focusTarget(): null {
    return null;
  }

  override raise(phase: OverlayPhase, detail?: DismissDetail): void {
    super.raise(SWAPPED[phase], detail);
  }

  /** Resolves when the toast begins to appear; its duration counts from then on. */
  async present(): Promise<void> {
    if (this.presented) return;
    void presentOverlay(this, () => this.slide('in'));
    if (this.isMode('waits')) void this.updateComplete.then(() => this.askForRoom());
    // The work may have finished before the toast could appear.
    if (this.isDone) void this.dismiss();
    else if (this.duration) this.durationTimeout = window.setTimeout(() => void this.dismiss(), this.duration);
  }

  async dismiss(data?: unknown, role?: string, overlayDismiss = false): Promise<void> {
    clearTimeout(this.durationTimeout);
    await dismissOverlay(this, data, role, overlayDismiss, () => this.slide('out'));
  }

  /** Keeps so many pixels free for other elements at the same edge, and returns where the next toast can begin. */
  keepClear(pixels: number): number {
    if (this.fullscreen) return pixels;
    this.style.setProperty('--taken', `${pixels}px`);
    return pixels + this.box.offsetHeight + GAP;
  }

  onWillPresent(callback?: () => void): Promise<void> {
    return waitForEvent(this, overlayEvent(this.kind, 'willPresent'), callback);
  }

  override connectedCallback(): void {
    super.connectedCallback();
    this.following = this.progressEvent?.subscribe((percentage) => {
      this.progress = percentage;
      if (this.isDone) void this.dismiss();
    });
  }

  override disconnectedCallback(): void {
    super.disconnectedCallback();
    clearTimeout(this.durationTimeout);
    if (this.measured) document.documentElement.style.removeProperty('--asked');
    this.measured?.disconnect();
    this.following?.unsubscribe();
  }

  protected override render() {
    // Above every modal that may open meanwhile.
    const layer = 50000 + this.overlayId;
    const isQuestion = this.asks && !this.isMode('global-actions');
    return html`
      ${
        this.showBackdrop
          ? html`
              <div class="backdrop" style="z-index:${ALERTS + this.overlayId}"></div>
            `
          : nothing
      }
      <div
        class="outer-container ${this.closable ? 'closable' : ''}"
        role=${isQuestion ? 'alertdialog' : nothing}
        aria-label=${isQuestion ? this.message : nothing}
        style="z-index:${layer}"
        @click=${this.onTap}
      >
        ${this.renderPicture()}
        <div class="texts">
          ${this.renderMessage()}
          ${this.subMessages?.map(
            (text) => html`
              <div class="sub-message">${text}</div>
            `,
          )}
          ${
            this.link
              ? html`
                  <a href=${safeAddress(this.link) ?? nothing} target="_blank">${this.link}</a>
                `
              : nothing
          }
        </div>
        ${
          this.rightMediaSrc
            ? html`
                <div class="image">${renderNoticeMedia(this.rightMediaSrc)}</div>
              `
            : nothing
        }
        ${this.renderActions()} ${this.progress === undefined && !this.progressEvent ? nothing : this.renderProgress()}
      </div>
    `;
  }

  /** A tap anywhere on a closable toast closes it. Without a close button, the message itself is a button for the keyboard. */
  private renderMessage() {
    const text = `${this.count ? `${this.count} ` : ''}${shorten(this.message, this.maxLength)}`;
    return this.closable && !this.showCloseButton
      ? html`
          <button class="message">${text}</button>
        `
      : html`
          <div class="message">${text}</div>
        `;
  }

  private renderPicture() {
    if (this.image) {
      return html`
        <zux-img class="image" src=${this.image} ?contained=${this.imageContained}></zux-img>
      `;
    }
    if (!this.icon) return nothing;
    return html`
      <zux-icon class="icon" name=${this.icon} color=${this.iconColor ?? nothing}></zux-icon>
    `;
  }

  private renderActions() {
    const buttons = this.extraButtons ?? [];
    if (!buttons.length && !this.showCloseButton) return nothing;
    return html`
      <div class="actions" @click=${(event: Event) => event.stopPropagation()}>
        ${buttons.map((button) => (button.contextMenuActions ? this.renderContextMenu(button) : this.renderExtraButtons(button)))}
        ${this.showCloseButton ? this.renderCloseButton() : nothing}
      </div>
    `;
  }

  private renderExtraButtons(button: ToastExtraButton, inContextMenu = false) {
    const isBar = this.isMode('global-actions');
    const classes = [button.cssClass?.() || 'button', isBar ? 'extra-button' : '', inContextMenu ? 'context-menu' : ''].join(' ');
    const text = button.text ? translateKey(button.text()) : '';
    const isCrowded = isBar && (this.extraButtons?.length ?? 0) > MOST_NAMED;
    const isTextHidden = isCrowded || classes.includes('hide-tooltip-text');
    const icon = button.icon
      ? html`
          <zux-icon name=${button.icon()} size="medium" color=${button.color?.() ?? 'stable'}></zux-icon>
        `
      : nothing;
    return html`
      <button class=${classes} aria-label=${text || nothing} @click=${() => button.handler?.(this.selection, this)}>
        ${
          !text || this.disableTooltip
            ? text || icon
            : isBar && !isTextHidden
              ? [icon, text]
              : html`
                  <zux-tooltip content=${escapeMarkup(text)} placement="top" .delay=${[0, 0] as [number, number]} hoverable>
                    ${icon}${isTextHidden ? nothing : text}
                  </zux-tooltip>
                `
        }
      </button>
    `;
  }

  private renderContextMenu(button: ToastExtraButton) {
    const { contentButtons, dialogTitle, subDialogTitle } = button.contextMenuActions ?? { contentButtons: [] };
    return html`
      <zux-context-menu
        .contentButtons=${contentButtons}
        .dialogTitle=${dialogTitle}
        .subDialogTitle=${subDialogTitle}
        placement=${this.isMode('form-creator') ? 'above' : 'below'}
      >
        ${this.renderExtraButtons(button, true)}
      </zux-context-menu>
    `;
  }

  private renderCloseButton() {
    const colors: Record<string, string> = { [translateKey('CANCEL')]: 'danger', [translateKey('ZUVEXAVIEW')]: 'app-color' };
    return html`
      <div class="button-container ${this.closeButtonIcon ? 'close-icon-divider' : ''}">
        ${
          this.closeButtonIcon
            ? html`
                <button aria-label=${translateKey('CLOSE')} @click=${this.onClose}>
                  <zux-icon name="cross" color=${this.iconColor ?? nothing}></zux-icon>
                </button>
              `
            : html`
                <button class=${colors[this.closeButtonText] ?? ''} @click=${this.onClose}>${this.closeButtonText}</button>
              `
        }
      </div>
    `;
  }

  private renderProgress() {
    const progress = Math.round(Math.min(Math.max(this.progress ?? 0, 0), 100));
    return html`
      <div class="progress" role="progressbar" aria-valuenow=${progress} aria-label=${this.message}>
        <div style="width:${progress}%"></div>
      </div>
    `;
  }

  /** A question that may wait for long covers nothing: this makes the page begin below it. */
  private askForRoom(): void {
    this.measured = new ResizeObserver(() =>
      document.documentElement.style.setProperty('--asked', `${this.box.offsetHeight + 2 * GAP}px`),
    );
    this.measured.observe(this.box);
  }

  private get isDone(): boolean {
    return (this.progress ?? 0) >= 100;
  }

  private isMode(name: string): boolean {
    return this.classList.contains(name) || (this.cssClass ?? '').split(/\s+/).includes(name);
  }

  /** Closing with `true` says that the user has tapped the toast: callers then open what it was about. */
  private readonly onClose = (): void => void this.dismiss(true);

  private readonly onTap = (): void => {
    if (this.closable) void this.dismiss(true);
  };

  private slide(way: 'in' | 'out'): Promise<void> {
    if (this.position !== 'top' && this.position !== 'bottom') return Promise.resolve();
    const away = { translate: `0 ${this.position === 'top' ? '-150%' : '150%'}` };
    return way === 'in'
      ? play(this.box, [away, {}], 0.3, { easing: 'cubic-bezier(0.16, 1, 0.3, 1)' })
      : play(this.box, [{}, away], 0.25, { easing: 'ease-in', fill: 'forwards' });
  }
}

function shorten(text: string, maxLength: number | null): string {
  const characters = [...(text ?? '')];
  return maxLength && characters.length > maxLength ? `${characters.slice(0, maxLength).join('').trimEnd()}…` : text;
}
