/** Creates the overlays of one kind and knows which are open. The application holds one controller of each kind. */
import { loadAhead } from '../helpers/load-ahead';
import { ZuxElement } from '../zux-element';
import { Overlay, OverlayKind, attachOverlay, overlayEvent } from './overlay';
import { isOnTop } from './overlay-focus';

export abstract class OverlayControllerElement<T extends Overlay> extends ZuxElement {
  protected abstract readonly kind: OverlayKind;
  /** The element that it creates. */
  protected abstract readonly elementTag: string;
  protected abstract loadCode(): Promise<unknown>;
  /** The open overlays by id: from the start of their entrance to the start of their leave. */
  protected readonly opened = new Map<number, T>();
  /**
   * A list or tip inside has taken the key for itself, or it is meant for another overlay: one above, or the one that asks
   * before it closes, whose question may stand before the key is let go here.
   */
  private isKeyTaken = false;

  /** Creates an overlay and resolves once it has loaded; it is not shown before its `present()`. */
  async create(options: object): Promise<T> {
    return this.attach(options);
  }

  /** Dismisses the overlay of that id; without one the top overlay that is not pinned, with another negative id also a pinned one. */
  async dismiss(data?: unknown, role?: string, overlayId = -1): Promise<void> {
    const target = overlayId >= 0 ? this.opened.get(overlayId) : this.top((overlay) => overlayId !== -1 || !overlay.pinned);
    await target?.dismiss(data, role);
  }

  async getTop(): Promise<T | undefined> {
    return this.top();
  }

  async getOpened(): Promise<Map<number, T>> {
    this.forgetRemoved();
    return this.opened;
  }

  /** What Escape and the back button do. */
  async closeLastOpened(): Promise<void> {
    void this.top()?.dismiss();
  }

  override connectedCallback(): void {
    super.connectedCallback();
    document.addEventListener(overlayEvent(this.kind, 'willPresent'), this.register);
    document.addEventListener(overlayEvent(this.kind, 'willDismiss'), this.unregister);
    document.addEventListener('keydown', this.onKeyDown);
    document.addEventListener('keyup', this.onKeyUp);
  }

  override disconnectedCallback(): void {
    super.disconnectedCallback();
    document.removeEventListener(overlayEvent(this.kind, 'willPresent'), this.register);
    document.removeEventListener(overlayEvent(this.kind, 'willDismiss'), this.unregister);
    document.removeEventListener('keydown', this.onKeyDown);
    document.removeEventListener('keyup', this.onKeyUp);
  }

  /** Ahead of its first use: an alert comes at once, also without a network. */
  protected override componentDidLoad(): void {
    loadAhead(() => this.loadCode());
  }

  protected async attach(options: object, parent?: Element | null): Promise<T> {
    await this.loadCode();
    return attachOverlay(document.createElement(this.elementTag) as T, options, parent);
  }

  protected top(accepts: (overlay: T) => boolean = () => true): T | undefined {
    this.forgetRemoved();
    let top: T | undefined;
    for (const overlay of this.opened.values()) {
      if (accepts(overlay) && !(top && top.overlayId > overlay.overlayId)) top = overlay;
    }
    return top;
  }

  /** Overlays can be taken out of the document without having been dismissed. */
  private forgetRemoved(): void {
    for (const [id, overlay] of this.opened) if (!overlay.isConnected) this.opened.delete(id);
  }

  protected onEscape(): void {
    void this.closeLastOpened();
  }

  private readonly register = (event: Event): void => {
    const overlay = event.composedPath()[0] as T;
    this.opened.set(overlay.overlayId, overlay);
    this.requestUpdate();
  };

  private readonly unregister = (event: Event): void => {
    const overlay = event.composedPath()[0] as T;
    if (this.opened.get(overlay.overlayId) === overlay) this.opened.delete(overlay.overlayId);
    this.requestUpdate();
  };

  private readonly onKeyDown = ({ defaultPrevented }: KeyboardEvent): void => {
    const top = this.top();
    this.isKeyTaken = defaultPrevented || !top || (top.takesFocus() && !isOnTop(top));
  };

  private readonly onKeyUp = ({ key, isComposing }: KeyboardEvent): void => {
    if (key?.toLowerCase() === 'escape' && !isComposing && !this.isKeyTaken) this.onEscape();
    this.isKeyTaken = false;
  };
}
