/** Creates the overlays of one kind, and knows which of them are open. The page holds one controller for each kind. */
import { loadAhead } from '@helpers/load-ahead';
import { ZuxElement } from '../zux-element';
import { Overlay, OverlayKind, attachOverlay, overlayEvent } from './overlay';
import { isOnTop } from './overlay-focus';

export abstract class OverlayControllerElement<T extends Overlay> extends ZuxElement {
  protected abstract readonly kind: OverlayKind;
  /** The tag of the overlays that it creates. */
  protected abstract readonly elementTag: string;
  protected abstract loadCode(): Promise<unknown>;
  /** The open overlays by id, from the start of their entrance to the start of their exit. */
  protected readonly opened = new Map<number, T>();
  /**
   * Whether the pressed key is meant for another overlay above this one, or for the question that the overlay asks before it
   * closes, which may appear while the key is still down.
   */
  private isKeyTaken = false;
  /** A list or an editor inside the overlay may also take the key, and then prevents the event of its press. */
  private pressed?: KeyboardEvent;

  /** Creates an overlay and resolves once it has loaded. It stays hidden until its `present()`. */
  async create(options: object): Promise<T> {
    return this.attach(options);
  }

  /**
   * Closes the overlay with that id. Without an id it closes the top overlay that is not pinned; with another negative id,
   * pinned ones count as well.
   */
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

  /** Called for Escape and for the back button. */
  async closeLastOpened(): Promise<void> {
    void this.top()?.dismiss();
  }

  override connectedCallback(): void {
    super.connectedCallback();
    document.addEventListener(overlayEvent(this.kind, 'willPresent'), this.register);
    document.addEventListener(overlayEvent(this.kind, 'willDismiss'), this.unregister);
    // Before inner elements, as some let the event go no further.
    document.addEventListener('keydown', this.onKeyDown, true);
    document.addEventListener('keyup', this.onKeyUp);
  }

  override disconnectedCallback(): void {
    super.disconnectedCallback();
    document.removeEventListener(overlayEvent(this.kind, 'willPresent'), this.register);
    document.removeEventListener(overlayEvent(this.kind, 'willDismiss'), this.unregister);
    document.removeEventListener('keydown', this.onKeyDown, true);
    document.removeEventListener('keyup', this.onKeyUp);
  }

  /** Loads the code of the overlays before it is needed, so that an alert appears at once, also without a network. */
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

  /** Overlays may be removed from the document without having been closed. */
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

  private readonly onKeyDown = (event: KeyboardEvent): void => {
    const top = this.top();
    this.pressed = event;
    this.isKeyTaken = !top || (top.takesFocus() && !isOnTop(top));
  };

  private readonly onKeyUp = (): void => {
    // A window of the system, such as the choice of a file, takes the press, and the page only hears of the release.
    if (this.pressed?.key?.toLowerCase() === 'escape' && !this.isKeyTaken && !this.pressed.defaultPrevented) this.onEscape();
    this.isKeyTaken = false;
    this.pressed = undefined;
  };
}
