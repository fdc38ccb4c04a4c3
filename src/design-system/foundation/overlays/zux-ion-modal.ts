/**
 * The modal in which every dialog, page, picker, menu and preview is shown: a page on the phone; a box or a panel at the
 * side on the desktop; a sheet that the user drags; a list beside the element that opened it; a floating window.
 */
import { PropertyValues, html, nothing } from 'lit';
import { customElement, property, query, state } from 'lit/decorators.js';
import '../components/zux-loader';
import { isNativeShell, isNotchIphone, isSafariBrowser, isWebHost } from '@helpers/device';
import { queryShadowSelector } from '@helpers/dom';
import { hostBridge } from '@helpers/host-bridge';
import { focusedElement } from '@helpers/page-focus';
import { translateKey } from '@helpers/texts';
import { animationsDisabled } from '@helpers/timelines';
import { fitSheet, panSheet, placeSheet, renderSheetHandle, shrinkAfterKeyboard } from './half-sheet';
import { playModalAnimation } from './modal-animations';
import { attachContent, showContent } from './modal-content';
import { labelOf, nameOf, placeAtAnchor, placeBesideMenu, webHeight } from './modal-layout';
import { ArrowDirection, SlideArrows } from './modal-slide-arrows';
import { DragOptions, WindowSize, makeDraggable, resizeBox } from './modal-window';
import { BACKDROP, dismissOverlay, presentOverlay, setMember } from './overlay';
import { OverlayElement } from './overlay-element';
import { holdFocus, muteBackground, releaseFocus } from './overlay-focus';
import type { FrameworkDelegate, LeaveReason, ModalContentProps } from './overlay-options';
import { Pan, followPan, followSwipeAway } from './pan';
import { showConfirm } from './presenters';
import { modalStyles } from './zux-ion-modal.styles';

/** What the modal may find on its content and then uses. */
interface ModalContent extends Partial<Editing> {
  /** Called instead of closing, with the reason. The content then closes the modal itself, or leaves it open. */
  beforeDismiss?: (why: LeaveReason) => unknown;
  /** Closes the modal with what was entered so far, complete or not. */
  handOver?: () => Promise<unknown>;
}

/** Something in which people enter what they save later. */
interface Editing {
  isDirty(): boolean | Promise<boolean>;
  /** The same at once, where `isDirty` takes its time or is missing. */
  hasChanges?: boolean;
}

/** Forms in one line, such as those of filters, report each change at once: nothing in them is unsaved. */
const OPEN_FORMS = 'zux-form-dynamic:not(.inline, .inline-row)';

const MENUS = ['context-menu', 'language-selector'];
/** On the desktop, modals with these classes are as high as the window. */
const FILLING = ['fullscreen', 'quickview', 'preview'];
/** Milliseconds after which a loader shows that the content is still loading. */
const PATIENCE = 400;

@customElement('zux-ion-modal')
export class ZuxIonModal extends OverlayElement {
  protected readonly kind = 'Modal';
  component: unknown;
  componentProps: ModalContentProps = {};
  delegate?: FrameworkDelegate;
  enterAnimation?: string | null;
  leaveAnimation?: string | null;
  modalEnterAnimationDuration?: number;
  modalLeaveAnimationDuration?: number;
  /** On the desktop modals fade in, whatever animation is named, unless this is set. */
  forceCustomAnimationOnWeb = false;
  enableBackdropDismiss = true;
  waitForContentLoaded = false;
  animated = true;
  /** Takes the focus from the page, which closes the keyboard of a phone. */
  keyboardClose = true;
  /** The modal belongs to a part of the page, and people can go on using the rest. */
  inHost = false;
  @property({ type: Boolean }) showBackdrop = true;
  @property({ type: Boolean }) displayFullscreenButton = true;
  @property({ type: Boolean }) swipeRightToClose = false;
  @property({ type: Boolean }) navigable = false;
  /** A logo in the free area above the modal. */
  @property() watermarkLogo?: string | null;
  @property({ type: Boolean }) fullscreen = false;
  @state() private dragEnabled = false;
  @state() private windowed = false;
  @state() private isWaiting = false;

  @query('.modal-wrapper') dialogElement?: HTMLElement;
  @query('.overlay') private backdrop?: HTMLElement;
  /** The height in which a sheet moves, and the place of its upper edge. */
  customHeight = 0;
  modalYPosition = 0;
  hasPresented = false;

  private readonly opener = document.activeElement;
  private readonly openerName = nameOf(focusedElement());
  private readonly arrows = new SlideArrows(this);
  private readonly titles = new MutationObserver(() => requestAnimationFrame(this.nameBox));
  private pressed?: EventTarget;
  private isAsking = false;
  private stopDragging?: () => void;
  private keyboardTimer = 0;
  /** The width of the window: unlike its height, it changes only when the phone is turned, not with the keyboard. */
  private width = window.innerWidth;

  override takesFocus(): boolean {
    return !this.windowed && (!this.inHost || (this.showBackdrop && !this.hasMode('no-overlay')));
  }

  get zIndexOverlay(): number {
    return 20000 + this.overlayId;
  }

  focusTarget(): HTMLElement | null {
    if (!this.keyboardClose) return null;
    return (this.isMenu ? this.dialogContentElement : this.dialogElement) ?? null;
  }

  async present(): Promise<void> {
    const box = this.dialogElement;
    if (this.hasPresented || !box) return;
    this.hasPresented = this.isAwaited = true;
    const patience = setTimeout(() => (this.isWaiting = true), PATIENCE);
    try {
      await this.fill(box);
    } catch (error) {
      this.isAwaited = false;
      this.remove();
      throw error;
    } finally {
      clearTimeout(patience);
      this.isWaiting = false;
    }
    if (!this.isConnected) return;
    await presentOverlay(this, () => this.enter(box));
    this.refreshContent();
    this.titles.observe(box, { childList: true, characterData: true, subtree: true });
    this.nameBox();
  }

  /**
   * Names the modal for screen readers. Pages may draw their title late, and changes within their elements can't be
   * observed: so this also runs when the focus enters.
   */
  private readonly nameBox = (): void => {
    const { dialogElement: box, dialogContentElement: content } = this;
    if (box && content) box.ariaLabel ||= labelOf(content, this.componentProps) || this.openerName;
    if (!content || box?.ariaLabel) this.titles.disconnect();
  };

  async dismiss(data?: unknown, role?: string, overlayDismiss = false): Promise<void> {
    if (!this.presented) return;
    if (this.hasMode('fade') || this.hasMode('language-selector')) this.dialogElement?.style.setProperty('visibility', 'hidden');
    await dismissOverlay(this, data, role, overlayDismiss, () =>
      this.move(this.leaveAnimation, this.modalLeaveAnimationDuration),
    );
  }

  /**
   * The user closes the modal without a choice. Content with a `beforeDismiss` decides what happens; otherwise the user is
   * asked when the content or a form within has something unsaved.
   */
  async closeModal(role?: string, overlayDismiss = false, why: LeaveReason = 'back'): Promise<void> {
    // While the content still loads, the modal can be closed at once.
    if (this.isWaiting) return this.remove();
    // A press beside this modal would otherwise take along what lies open in it, such as a form over its list.
    for (const inner of [...this.querySelectorAll<ZuxIonModal>('zux-ion-modal')].reverse()) {
      await inner.closeModal(undefined, false, 'page');
      if (inner.presented) return;
    }
    const { content, decides, editing } = this;
    if (!decides && !editing.length) return this.dismiss(undefined, role, overlayDismiss);
    // The key that closes the question reaches the modal, too.
    if (this.isAsking) return;
    this.isAsking = true;
    try {
      if (decides) await content?.beforeDismiss?.(why);
      else if (await mayLeave(editing)) await this.dismiss(undefined, role, overlayDismiss);
    } finally {
      this.isAsking = false;
    }
  }

  /** The page is about to load anew: what was entered in a dialog goes to whatever has opened it, which can keep it. */
  async handOver(): Promise<void> {
    await this.content?.handOver?.();
  }

  /** Whether a reload would lose something. Pages of the application, which decide how they close, look after that themselves. */
  get hasChanges(): boolean {
    return this.content?.hasChanges ?? this.editing.some((part) => part.hasChanges ?? part.isDirty() === true);
  }

  private get decides(): boolean {
    return typeof this.content?.beforeDismiss === 'function';
  }

  /** What has to be asked about something unsaved, where the content does not decide itself. */
  private get editing(): Editing[] {
    if (this.decides) return [];
    const forms = queryShadowSelector<HTMLElement & Editing>(this.dialogContentElement, OPEN_FORMS, true);
    return [this.content, ...forms].filter((part): part is Editing => typeof part?.isDirty === 'function');
  }

  /** Switches a half sheet between half and full height, and a dialog on the desktop between its own size and that of the window. */
  setFullscreen(fullscreen = true): void {
    this.fullscreen = fullscreen;
    if (!this.isSheet) return void this.dialogElement?.classList.toggle('full-screen-important', fullscreen);
    this.dialogContentElement?.classList.toggle('fullscreen', fullscreen);
    this.dialogContentElement?.classList.toggle('half', !fullscreen);
    if (fullscreen && this.dialogElement) placeSheet(this.dialogElement, 0, this.customHeight);
    if (!this.componentInstance) return;
    setMember(this.componentInstance, 'showSwipeableBar', !fullscreen);
    this.refreshContent();
  }

  onPanned(event: { detail: Pick<Pan, 'y' | 'isFinal'> }): void {
    if (this.isSheet) void panSheet(this, event.detail);
  }

  /** Turns the modal into a window that floats over the page, or back. The page can be used beside a window. */
  async expandFullScreen(
    fullscreen: boolean,
    width?: WindowSize['width'],
    height?: number,
    left?: number,
    top?: number,
  ): Promise<void> {
    if (!this.dialogElement) return;
    this.windowed = !fullscreen;
    if (fullscreen) holdFocus(this);
    else releaseFocus(this);
    await resizeBox(this.dialogElement, fullscreen, { width, height, left, top }, webHeight(this.componentProps));
  }

  toggleDraggable(enabled: boolean, options: DragOptions = {}): void {
    this.stopDragging?.();
    this.stopDragging = enabled && this.dialogElement ? makeDraggable(this.dialogElement, options) : undefined;
    this.dragEnabled = enabled;
  }

  onArrowClick(direction: ArrowDirection): Promise<void> {
    return this.arrows.turn(direction);
  }

  override connectedCallback(): void {
    super.connectedCallback();
    this.setAttribute('no-router', '');
    const root = this.getRootNode() as Document | ShadowRoot;
    const sheet = modalStyles.styleSheet;
    if (sheet && !root.adoptedStyleSheets.includes(sheet)) root.adoptedStyleSheets.push(sheet);
    if (isNativeShell()) window.addEventListener('keyboardDidHide', this.onKeyboardHidden);
    window.addEventListener('resize', this.onResize);
    window.addEventListener('keydown', this.onKeyDown, true);
    this.addEventListener('pointerdown', this.onPress);
    this.addEventListener('click', this.onClick);
    for (const turn of ['ionSlidesDidLoad', 'ionSlideWillChange']) this.addEventListener(turn, this.onSlide);
  }

  override disconnectedCallback(): void {
    super.disconnectedCallback();
    window.removeEventListener('keyboardDidHide', this.onKeyboardHidden);
    window.removeEventListener('resize', this.onResize);
    window.removeEventListener('keydown', this.onKeyDown, true);
    clearTimeout(this.keyboardTimer);
  }

  protected override removed(): void {
    super.removed();
    this.stopDragging?.();
    if (this.componentInstance && this.dialogContentElement) this.delegate?.remove(this.dialogContentElement);
    // The content may have been moved elsewhere: then it stays.
    if (this.contains(this.dialogContentElement ?? null)) this.dialogContentElement?.remove();
    this.componentInstance = this.dialogContentElement = undefined;
    this.emit('ionModalDidUnload');
  }

  protected override componentDidLoad(): void {
    const box = this.dialogElement;
    if (box && this.swipeRightToClose) followSwipeAway(box, () => this.leaveBySwipe());
    const handle = this.querySelector<HTMLElement>('.sheet-handle');
    if (handle) followPan(handle, (pan) => this.onPanned({ detail: pan }));
    this.emit('ionModalDidLoad');
  }

  private get content(): ModalContent | undefined {
    return (this.componentInstance ?? this.dialogContentElement) as ModalContent | undefined;
  }

  private get isSheet(): boolean {
    return Boolean(this.componentProps.half) && !isWebHost(this);
  }

  private get halfTop(): number {
    return this.customHeight * (1 - (this.componentProps.coeffHalf || 0.5));
  }

  /** Menus have an animation of their own, so the box around them has none. */
  private get isMenu(): boolean {
    return MENUS.some((mode) => this.hasMode(mode));
  }

  /** On the desktop the modal grows a little while it fades in. */
  private get isScaled(): boolean {
    return isWebHost(this) && !this.hasMode('quickview') && !this.hasMode('transparent');
  }

  private refreshContent(): void {
    if (this.componentInstance && this.dialogContentElement) this.delegate?.refresh(this.dialogContentElement);
  }

  /** Measures the box and puts the content into it, still hidden. */
  private async fill(box: HTMLElement): Promise<void> {
    const props = this.componentProps;
    const isWeb = isWebHost(this);
    this.customHeight = this.clientHeight || window.innerHeight;
    if (this.isSheet) {
      this.modalYPosition = this.halfTop;
      placeSheet(box, this.modalYPosition, this.customHeight - this.modalYPosition);
    }
    if (isWeb && !this.isMenu && !FILLING.some((mode) => this.hasMode(mode)) && !this.inHost) {
      box.style.height = box.style.minHeight = webHeight(props);
    }
    if (props.position) box.style.left = `${props.position}px`;
    if (!animationsDisabled()) box.style.opacity = '0';

    const isHidden = isWeb && (this.waitForContentLoaded || this.isScaled) && !this.isMenu && !this.hasMode('no-fade-in');
    const classes = [...(isWeb ? [isHidden ? 'hide' : ''] : this.pageClasses()), 'modal-view'].filter(Boolean);
    const content = await attachContent(box, this.component, props, classes, this.delegate);
    this.dialogContentElement = content;
    this.componentInstance = (content as { componentInstance?: object }).componentInstance;
    if (isHidden) showContent(content, this.waitForContentLoaded);
    if (!this.isMenu) content.style.height = '100%';

    placeAtAnchor(box, props);
    if (props.width && !this.isMenu) box.style.width = `${props.width}px`;
    if (props.dialogContentElement) box.style.width = `${props.dialogContentElement.offsetWidth}px`;
    this.placePreview();
    box.ariaLabel = labelOf(content, props) || null;
  }

  private pageClasses(): string[] {
    const tag = this.component instanceof HTMLElement ? this.component.localName : this.component;
    if (this.isSheet) return ['ion-page', 'half'];
    return tag === 'zux-photo-editor' || this.isMenu ? [] : ['ion-page'];
  }

  private async enter(box: HTMLElement): Promise<void> {
    box.style.opacity = '';
    this.dialogContentElement?.style.removeProperty('opacity');
    await this.move(this.enterAnimation, this.modalEnterAnimationDuration);
    this.onSlide();
  }

  private move(name?: string | null, duration?: number): Promise<void> {
    const element = this.isMenu ? this.dialogContentElement : this.dialogElement;
    if (!element || !this.animated) return Promise.resolve();
    const isBox = this.isScaled && !this.isMenu && !this.hasMode('preview') && !this.inHost;
    const shown = isBox && !this.forceCustomAnimationOnWeb ? name?.replace(/^slide[XY](Enter|Leave).*/, 'fade$1Animation') : name;
    return playModalAnimation(element, shown, { duration, scaled: this.isScaled });
  }

  private readonly onSlide = (): void => {
    if (this.navigable) void this.arrows.update();
  };

  /** Only a press that began beside the modal closes it, not a text selection that ended there. */
  private readonly onPress = ({ target }: Event): void => {
    this.pressed = target ?? undefined;
  };

  private readonly onClick = ({ target }: Event): void => {
    const isBeside = this.isWaiting || target === this || target === this.backdrop;
    if (!isBeside || target !== this.pressed || !this.enableBackdropDismiss || this.inHost) return;
    void this.closeModal(BACKDROP);
  };

  /** Escape while the modal still loads. Once it is open, the controller handles that key. */
  private readonly onKeyDown = (event: KeyboardEvent): void => {
    if (!this.isWaiting || event.key !== 'Escape') return;
    event.preventDefault();
    void this.closeModal();
  };

  /** Closes the modal. Returns false when its content keeps it open. */
  private leaveBySwipe(): boolean {
    void this.closeModal();
    return !this.presented;
  }

  private readonly onResize = (): void => {
    if (this.isSheet && this.presented) {
      const isTurned = window.innerWidth !== this.width;
      fitSheet(this, this.clientHeight, !isTurned && this.contains(document.activeElement));
    }
    // Menus stand beside what has opened them, which is elsewhere now.
    if (this.isMenu && this.presented && window.innerWidth !== this.width) void this.closeModal();
    this.width = window.innerWidth;
    this.placePreview();
  };

  private placePreview(): void {
    if (!this.dialogElement || !this.hasMode('preview') || !isWebHost(this)) return;
    placeBesideMenu(this.dialogElement, this.querySelector('.preview-indicator'), this.opener);
  }

  private readonly onKeyboardHidden = (): void => {
    clearTimeout(this.keyboardTimer);
    this.keyboardTimer = window.setTimeout(() => this.isSheet && shrinkAfterKeyboard(this), 500);
  };

  /** No shadow root, as the styles of application pages would not reach into it. */
  protected override createRenderRoot(): HTMLElement {
    return this;
  }

  protected override hostClasses() {
    const isOffline = hostBridge().isOffline;
    return {
      ...super.hostClasses(),
      modal: true,
      safari: isSafariBrowser() && !this.presented,
      offline: isOffline && !isNotchIphone(),
      'offline-iphone-x': isOffline && isNotchIphone(),
      half: this.isSheet && !this.fullscreen,
      fullscreen: this.fullscreen || this.hasMode('fullscreen'),
      'swipe-to-close': this.swipeRightToClose,
      navigable: this.navigable,
      open: this.presented,
      draggable: this.dragEnabled,
      windowed: this.windowed,
      'in-host': this.inHost,
      // People can go on using the page beside the modal.
      beside: this.inHost && !this.takesFocus(),
    };
  }

  protected override updated(changed: PropertyValues): void {
    if (!changed.has('overlayId')) return;
    this.style.zIndex = String(this.zIndexOverlay);
    if (this.presented) muteBackground();
  }

  protected override render() {
    const isPreview = this.hasMode('preview') && isWebHost(this);
    return html`
      ${
        this.showBackdrop
          ? html`
              <div class="overlay"></div>
            `
          : nothing
      }
      ${
        this.watermarkLogo
          ? html`
              <img class="watermark" src=${this.watermarkLogo} alt="" />
            `
          : nothing
      }
      ${
        this.isWaiting
          ? html`
              <zux-loader class="absolute" size="large"></zux-loader>
            `
          : nothing
      }
      <div
        class="modal-wrapper"
        role="dialog"
        aria-modal=${this.takesFocus()}
        tabindex="-1"
        @panned=${this.onPanned}
        @focusin=${this.nameBox}
      >
        ${this.isSheet ? renderSheetHandle(this, () => this.halfTop, this.displayFullscreenButton) : nothing}
        ${
          isPreview && this.hasMode('profile')
            ? html`
                <div class="fade-overlay top"></div>
                <div class="fade-overlay bottom"></div>
              `
            : nothing
        }
      </div>
      ${
        isPreview
          ? html`
              <div class="preview-indicator" hidden></div>
            `
          : nothing
      }
      ${this.navigable && isWebHost(this) ? this.arrows.render() : nothing}
    `;
  }
}

async function mayLeave(editing: Editing[]): Promise<boolean> {
  const changed = await Promise.all(editing.map((part) => part.isDirty()));
  if (!changed.includes(true)) return true;
  const buttons = [translateKey('ZUVEXANO'), translateKey('ZUVEXAYES')];
  return (await showConfirm(translateKey('FORMISDIRTY'), buttons, translateKey('FORMISDIRTYCONFIRM'), 'danger')) === true;
}
