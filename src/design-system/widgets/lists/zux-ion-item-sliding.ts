/**
 * A row that can be pushed aside with a finger, to uncover the buttons in the `zux-ion-item-options` beside it. On the
 * keyboard, the arrow keys do that. On the desktop nothing slides, since the buttons stand on the row.
 *
 * @fires ionDrag
 */
import { html } from 'lit';
import { customElement, property, state } from 'lit/decorators.js';
import { isWebHost } from '@helpers/device';
import { type Pan, followPan } from '../../foundation/overlays/pan';
import { baseStyles } from '../../foundation/theme/base-styles';
import { css } from '../../foundation/theme/css';
import { ZuxElement } from '../../foundation/zux-element';
import { ZuxIonItemOptions } from './zux-ion-item-options';

/** How many pixels further than its buttons the row must be pushed to press the last one. */
const SWIPE_MARGIN = 30;
/** Beyond the buttons, the row moves only by this fraction of the finger's movement. */
const ELASTIC_FACTOR = 0.55;
/** From this speed on (in pixels per millisecond), the direction of a push decides whether the row opens. */
const FAST = 0.3;

/** Only one row is open at a time. It closes when a finger touches anything else. */
let openItem: ZuxIonItemSliding | undefined;
const closeFromOutside = (event: Event): void => {
  if (openItem && !event.composedPath().includes(openItem)) openItem.close();
};
function setOpenItem(item?: ZuxIonItemSliding): void {
  openItem = item;
  if (item) document.addEventListener('pointerdown', closeFromOutside, true);
  else document.removeEventListener('pointerdown', closeFromOutside, true);
}

export const swipeShouldReset = (isResetDirection: boolean, isMovingFast: boolean, isOnResetZone: boolean): boolean =>
  (!isMovingFast && isOnResetZone) || (isResetDirection && isMovingFast);

const SIDES = { ArrowLeft: 1, ArrowRight: -1 } as const;

@customElement('zux-ion-item-sliding')
export class ZuxIonItemSliding extends ZuxElement {
  static override styles = [
    baseStyles,
    css`
      :host {
        display: block;
        position: relative;
        /* Not "hidden": the browser would take sideways movements for scrolling. */
        overflow: clip;
        touch-action: pan-y !important;
        user-select: none;
      }
      :host(.web) {
        overflow: visible;
        cursor: pointer;
      }
      ::slotted(:not(zux-ion-item-options)) {
        transition: translate calc(var(--motion) * 500ms) cubic-bezier(0.36, 0.66, 0.04, 1);
      }
      :host(.open) ::slotted(:not(zux-ion-item-options)) {
        pointer-events: none;
      }
    `,
  ];
  static override follows = [];

  /** A row with the type "hover" does not slide. */
  @property() itemSlidingType: 'swipe' | 'hover' = 'swipe';
  @property({ type: Boolean }) disabled = false;

  /** How many pixels the row has moved to the left. */
  @state() private openAmount = 0;
  private initialOpenAmount = 0;
  /** The width of the buttons that are being uncovered. */
  private optionsWidth = 0;
  private lastMove = { x: 0, time: 0, speed: 0 };
  private stopFollowing?: () => void;

  constructor() {
    super();
    this.addEventListener('keydown', (event) => this.onKey(event));
    this.addEventListener('click', (event) => {
      if (this.openAmount && event.target === this) this.close();
    });
  }

  /** Moves the row back to its place. */
  close(): void {
    this.moveTo(0, true);
  }

  override connectedCallback(): void {
    super.connectedCallback();
    const accepts = (pan: Pan): boolean => this.onPanStart(pan);
    this.stopFollowing = followPan(this, (pan) => this.onPan(pan), accepts);
  }

  override disconnectedCallback(): void {
    super.disconnectedCallback();
    this.stopFollowing?.();
    this.moveTo(0, false);
  }

  protected override componentDidLoad(): void {
    this.moveTo(0, false);
  }

  protected override hostClasses() {
    return { open: this.openAmount !== 0 };
  }

  protected override render() {
    return html`
      <slot></slot>
    `;
  }

  /** The buttons to the right of the row for 1, or to its left for -1. */
  private optionsAt(side: number): ZuxIonItemOptions | undefined {
    const name = side > 0 === (document.dir === 'rtl') ? 'start' : 'end';
    return Array.from(this.children).find(
      (child): child is ZuxIonItemOptions => child instanceof ZuxIonItemOptions && child.side === name,
    );
  }

  private moveTo(amount: number, isAnimated: boolean): void {
    if (isWebHost(this)) return;
    this.openAmount = amount;
    const shown = amount ? this.optionsAt(Math.sign(amount)) : undefined;
    for (const child of this.children as HTMLCollectionOf<HTMLElement>) {
      child.style.transition = isAnimated ? '' : 'none';
      if (child instanceof ZuxIonItemOptions) {
        child.style.width = child === shown ? `${Math.abs(amount)}px` : '';
        child.inert = child !== shown;
      } else child.style.translate = amount ? `${-amount}px` : '';
    }
    if (amount && openItem !== this) openItem?.close();
    if (amount || openItem === this) setOpenItem(amount ? this : undefined);
  }

  private onPanStart({ x, y, time }: Pan): boolean {
    const options = this.optionsAt(-Math.sign(x));
    const canSlide = !this.disabled && this.itemSlidingType === 'swipe' && !isWebHost(this) && Math.abs(x) > Math.abs(y);
    if (!canSlide || !(this.openAmount || options)) return false;
    this.initialOpenAmount = this.openAmount;
    this.lastMove = { x, time, speed: 0 };
    if (!this.openAmount) this.optionsWidth = options?.measure() ?? 0;
    return true;
  }

  private onPan({ x, isFinal, time }: Pan): void {
    if (isFinal) return this.release();
    const passed = time - this.lastMove.time;
    if (passed > 0) this.lastMove = { x, time, speed: (x - this.lastMove.x) / passed };
    this.moveTo(this.withinReach(this.initialOpenAmount - x), false);
    this.emit('ionDrag', { amount: this.openAmount });
  }

  /** Towards a side without buttons, the row does not move; beyond its buttons, it follows only slowly. */
  private withinReach(amount: number): number {
    const options = this.optionsAt(Math.sign(amount));
    // One push can only close the open side. It takes another push to open the other one.
    if (!options || amount * this.initialOpenAmount < 0) return 0;
    const way = Math.abs(amount);
    options.expanded = way > this.optionsWidth + SWIPE_MARGIN;
    return Math.sign(amount) * (way - Math.max(way - this.optionsWidth, 0) * (1 - ELASTIC_FACTOR));
  }

  private release(): void {
    const side = Math.sign(this.openAmount);
    const options = this.optionsAt(side);
    if (!side || !options) return this.close();
    if (options.expanded) options.fireSwipeEvent();
    options.expanded = false;
    const { speed } = this.lastMove;
    const isHalfWay = Math.abs(this.openAmount) < this.optionsWidth / 2;
    const isReset = swipeShouldReset(side * speed > 0, Math.abs(speed) > FAST, isHalfWay);
    this.moveTo(isReset ? 0 : side * this.optionsWidth, true);
  }

  private onKey(event: KeyboardEvent): void {
    if (event.defaultPrevented || isWebHost(this) || this.disabled) return;
    if (event.key === 'Escape' && this.openAmount) return this.close();
    const side = SIDES[event.key as keyof typeof SIDES] ?? 0;
    const options = side && !this.openAmount && this.optionsAt(side);
    // In a text field the arrow keys move the cursor.
    if (!options || (event.composedPath()[0] as Element).matches('input,textarea,[contenteditable]')) return;
    this.optionsWidth = options.measure();
    this.moveTo(side * this.optionsWidth, true);
    (options.firstElementChild as HTMLElement | null)?.focus();
  }
}
