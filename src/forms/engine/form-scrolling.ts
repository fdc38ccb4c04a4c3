/** Scrolls to fields, and makes room for lists that open and for the keyboard. */
import { closestElement } from '@helpers/dom';
import { createDebounced } from '@helpers/async';
import { isNativeShell } from '@helpers/device';
import { hostBridge, readSession } from '@helpers/host-bridge';
import { disableKeyboardResize, enableKeyboardResize } from '@helpers/keyboard';
import type { ZuxIonScroll } from '@design-system/foundation/components/zux-ion-scroll';
import type { ZuxFormDynamic } from './zux-form-dynamic';

/** The distance from the top of the form to the field to which it scrolls, in pixels. */
const FIELD_MARGIN = 65;
const PAUSE = 500;

interface KeyboardEventDetail extends Event {
  keyboardHeight?: number;
}
type FocusableInput = HTMLElement & { setFocus?(): unknown };

export class FormScrolling {
  /** The footer is hidden, to leave more room for the fields. */
  isTabbarHidden = false;
  private readonly listeners: Record<string, (event: KeyboardEventDetail) => void>;
  private wasResizeOff = true;

  constructor(private readonly form: ZuxFormDynamic) {
    const onResize = createDebounced(() => this.form.requestUpdate(), PAUSE);
    this.listeners = {
      keyboardWillShow: ({ keyboardHeight = 0 }) => this.setSpacer(keyboardHeight),
      keyboardDidShow: createDebounced(({ keyboardHeight = 0 }: KeyboardEventDetail) => this.showFocused(keyboardHeight), PAUSE),
      keyboardWillHide: createDebounced(() => this.setSpacer(0), PAUSE),
      resize: onResize,
      screenSizeWillChange: onResize,
    };
  }

  /** Listens to the keyboard. In the native shell it covers the form, which then scrolls, instead of making the page smaller. */
  connect(): void {
    for (const [name, listener] of Object.entries(this.listeners)) addEventListener(name, listener);
    if (!isNativeShell() || this.form.isKeyboardStateLocked) return;
    this.wasResizeOff = hostBridge().isKeyboardResizeModeInactive?.() ?? false;
    disableKeyboardResize();
  }

  disconnect(): void {
    for (const [name, listener] of Object.entries(this.listeners)) removeEventListener(name, listener);
    if (isNativeShell() && !this.form.isKeyboardStateLocked && !this.wasResizeOff) enableKeyboardResize();
  }

  private get page(): HTMLElement | null {
    return this.form.renderRoot.querySelector<HTMLElement>('.page.shown');
  }
  private get outerScroll(): ZuxIonScroll | null {
    return closestElement<ZuxIonScroll>(this.form, 'zux-ion-scroll');
  }
  get innerScroll(): ZuxIonScroll | null {
    return this.page?.querySelector<ZuxIonScroll>('form > zux-ion-scroll') ?? null;
  }

  /** The element that scrolls to a part of the page: on phones this is the area around the form, if there is one. */
  find(selector: string): HTMLElement | null {
    return (!this.form.isWeb && this.outerScroll) || (this.page?.querySelector<HTMLElement>(selector) ?? null);
  }

  getScrollOrDivElement(): HTMLElement | null {
    return this.innerScroll ?? this.page;
  }

  async by(distance: number, duration = 1000, isToBottom = false): Promise<void> {
    const scroll = this.outerScroll ?? this.innerScroll;
    if (!scroll) this.form.emit('scrollBy', distance);
    else if (isToBottom || scroll.isScrollDistanceBiggerThanScroll(distance)) await scroll.scrollToBottom(0);
    else await scroll.scrollByPoint(0, distance, duration);
  }

  async toField(element: FocusableInput | null | undefined, hasFocus = false, bottomOffset?: number): Promise<void> {
    const frame = this.find('form');
    if (!element || !frame) return;
    const place = element.getBoundingClientRect();
    const area = (this.innerScroll ?? frame).getBoundingClientRect();
    const delta = place.top - area.top - FIELD_MARGIN;
    const isAtTop = !(this.outerScroll ?? this.innerScroll)?.scrollTop && delta < 0 && !this.form.isInline;
    const isSeen = bottomOffset !== undefined && area.bottom - bottomOffset > place.bottom && place.top > area.top;
    if (!isAtTop && !isSeen) await this.by(delta, 0);
    if (hasFocus) await element.setFocus?.();
  }

  private showFocused(keyboardHeight: number): void {
    void this.toField(this.form.focusedField, false, keyboardHeight);
  }

  setSpacer(height: number): void {
    const spacer = this.find('.scroll-spacer');
    if (!spacer?.classList.contains('scroll-spacer') || this.form.isInlineRow) return;
    if (height) spacer.style.setProperty('height', `${height}px`, 'important');
    else spacer.style.removeProperty('height');
  }

  bottomIntoView({ detail }: CustomEvent<{ bottom: number } | undefined>): void {
    const area = this.getScrollOrDivElement();
    const hidden = (detail?.bottom ?? 0) - (area?.getBoundingClientRect().bottom ?? 0);
    if (detail && area && hidden > 0) area.scrollTop += hidden;
  }

  /** Hides the footer of a mission while the user scrolls down on a phone. */
  onHideTabbar({ detail: isHidden }: CustomEvent<boolean>): void {
    if (!this.form.isMission || this.form.isWeb || readSession<{ isExternal?: boolean }>()?.isExternal) return;
    if (isHidden === this.isTabbarHidden) return;
    this.isTabbarHidden = isHidden;
    this.form.requestUpdate();
  }
}
