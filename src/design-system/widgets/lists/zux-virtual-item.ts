/**
 * One row of a long list. It has no shadow root, so that the styles around the list apply to it. It is drawn again only
 * when the row itself changes.
 */
import { customElement, property, state } from 'lit/decorators.js';
import { onFirstSight } from '@helpers/observers';
import { ZuxElement } from '../../foundation/zux-element';
import type { Taker } from '@helpers/taker';

@customElement('zux-virtual-item')
export class ZuxVirtualItem extends ZuxElement {
  static override follows = [];

  @property({ attribute: false }) item?: unknown;
  @property({ type: Number }) index = 0;
  /** The height of all rows before this one that are not drawn. */
  @property({ type: Number }) gap = 0;
  @property({ attribute: false }) renderItem?: Taker<[item: unknown, index: number]>;
  /** Draws the content only when the row is about to be seen. */
  @property({ type: Boolean }) asyncRender = false;
  @state() private isVisible = false;
  private stopWaiting?: () => void;

  async renderContent(): Promise<void> {
    this.isVisible = true;
    await this.updateComplete;
  }

  hideContent(): void {
    this.isVisible = false;
  }

  override connectedCallback(): void {
    super.connectedCallback();
    // Tells the browser that changes within the row affect nothing outside it except the rows below.
    this.style.cssText += ';display:block;contain:layout style';
    if (this.asyncRender) this.stopWaiting = onFirstSight(this, () => void this.renderContent());
  }

  override disconnectedCallback(): void {
    super.disconnectedCallback();
    this.stopWaiting?.();
  }

  protected override createRenderRoot(): HTMLElement {
    return this;
  }

  protected override render() {
    this.style.marginTop = this.gap > 0 ? `${this.gap}px` : '';
    return this.isVisible || !this.asyncRender ? this.renderItem?.(this.item, this.index) : undefined;
  }
}
