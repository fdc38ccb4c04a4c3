/** The base of the four overlay elements. */
import { property, state } from 'lit/decorators.js';
import { ZuxElement } from '../zux-element';
import { DismissDetail, Overlay, OverlayKind, OverlayPhase, overlayEvent, waitForEvent } from './overlay';
import { releaseFocus } from './overlay-focus';

/** The events that an overlay sends to the page within it. */
const PAGE_EVENTS: Record<OverlayPhase, string> = {
  willPresent: 'ionViewWillEnter',
  didPresent: 'ionViewDidEnter',
  willDismiss: 'ionViewWillDismiss',
  didDismiss: 'ionViewDidDismiss',
};

export abstract class OverlayElement extends ZuxElement implements Overlay {
  protected abstract readonly kind: OverlayKind;

  @property({ type: Number }) overlayId = 0;
  @property() cssClass?: string;
  pinned = false;
  isDevice = false;
  @state() presented = false;
  componentInstance?: object;
  dialogContentElement?: HTMLElement;
  /** True from the call that presents the overlay until its opener knows how it ended. */
  protected isAwaited = false;

  takesFocus(): boolean {
    return true;
  }

  abstract present(): Promise<void>;
  abstract dismiss(data?: unknown, role?: string, overlayDismiss?: boolean): Promise<void>;
  abstract focusTarget(): HTMLElement | null;

  onDidPresent(callback?: () => void): Promise<void> {
    return waitForEvent(this, overlayEvent(this.kind, 'didPresent'), callback);
  }

  onWillDismiss(callback?: (detail: DismissDetail) => void): Promise<DismissDetail> {
    return waitForEvent(this, overlayEvent(this.kind, 'willDismiss'), callback);
  }

  onDidDismiss<Data = unknown>(callback?: (detail: DismissDetail<Data>) => void): Promise<DismissDetail<Data>> {
    return waitForEvent(this, overlayEvent(this.kind, 'didDismiss'), callback);
  }

  raise(phase: OverlayPhase, detail?: DismissDetail): void {
    this.isAwaited = phase.endsWith('Present');
    this.emit(overlayEvent(this.kind, phase), detail);
    (this.dialogContentElement ?? this).dispatchEvent(new CustomEvent(PAGE_EVENTS[phase], { detail }));
  }

  /** Classes also decide how an overlay looks and behaves. */
  protected hasMode(name: string): boolean {
    return (this.cssClass ?? '').split(/\s+/).includes(name);
  }

  protected override hostClasses(): Record<string, unknown> {
    return Object.fromEntries((this.cssClass ?? '').split(/\s+/).map((name) => [name, true]));
  }

  override disconnectedCallback(): void {
    super.disconnectedCallback();
    queueMicrotask(() => {
      if (!this.isConnected) this.removed();
    });
  }

  /** Runs after the element has left the document, whether the overlay was closed or its element was just removed. */
  protected removed(): void {
    this.presented = false;
    releaseFocus(this);
    if (!this.isAwaited) return;
    for (const phase of ['willDismiss', 'didDismiss'] as const) this.raise(phase, { overlayDismiss: true });
  }
}
