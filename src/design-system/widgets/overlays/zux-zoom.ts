/** Lets people zoom its content with two fingers, a double tap or the wheel, and move it while it is enlarged. */
import { html } from 'lit';
import { customElement, property, query } from 'lit/decorators.js';
import { TOLERANCE, swallowClick } from '@helpers/drag-handle';
import { baseStyles } from '../../foundation/theme/base-styles';
import { css } from '../../foundation/theme/css';
import { ZuxElement, type Watchers } from '../../foundation/zux-element';

interface Point {
  x: number;
  y: number;
}

const distance = (one: Point, other: Point): number => Math.hypot(one.x - other.x, one.y - other.y);
const middle = (one: Point, other: Point): Point => ({ x: (one.x + other.x) / 2, y: (one.y + other.y) / 2 });

@customElement('zux-zoom')
export class ZuxZoom extends ZuxElement {
  static override styles = [
    baseStyles,
    css`
      :host {
        position: relative;
        display: block;
        overflow: hidden;
        cursor: zoom-in;
      }
      :host([disabled]) {
        cursor: default;
      }
      .content {
        transform-origin: 0 0;
      }
      :host([animated]) .content:not(.moving) {
        transition: transform calc(var(--motion) * 0.25s);
      }
    `,
  ];
  static override follows = [];
  /**
   * Both changes go back to the initial scale, and reset() ends in place(), which also renews
   * touch-action for the new state.
   */
  static override watchers: Watchers<ZuxZoom> = { initScale: (zoom) => zoom.reset(), disabled: (zoom) => zoom.reset() };

  @property({ type: Number }) maxScale = 4;
  @property({ type: Number }) minScale = 1;
  @property({ type: Number }) initScale = 1;
  @property({ type: Boolean }) allowWheelGesture = true;
  @property({ type: Boolean, reflect: true }) disabled = false;
  @property({ type: Boolean, reflect: true }) animated = false;
  /** The tags of elements that can be zoomed; gestures on all others do nothing. */
  @property({ attribute: false }) references?: string[];
  /** Selectors of elements that use gestures themselves. */
  @property({ attribute: false }) disableZoomOnSelectors?: string[];

  @query('.content') private content!: HTMLElement;
  /**
   * Scale and offset together make up the transform. The offset is in screen pixels from the top
   * left corner of the frame, and place() has the last word on it.
   */
  private scale = 1;
  private offset: Point = { x: 0, y: 0 };
  /**
   * The last known position of each accepted pointer that is still down, by pointer id; a mouse
   * counts as one finger.
   */
  private readonly fingers = new Map<number, Point>();
  /** How many pixels the content was moved since the press. */
  private moved = 0;
  private isPinched = false;

  /**
   * Sets the values directly instead of going through zoomTo(), so no "zoom" event is sent.
   */
  reset(): void {
    this.scale = this.initScale;
    this.offset = { x: 0, y: 0 };
    this.place();
  }

  protected override componentDidLoad(): void {
    this.reset();
    this.addEventListener('pointerdown', this.onPress);
    this.addEventListener('pointermove', this.onMove);
    for (const type of ['pointerup', 'pointercancel'] as const) this.addEventListener(type, this.onRelease);
    // Must not be passive, or the browser would ignore the preventDefault() in onWheel and scroll
    // the page as well.
    this.addEventListener('wheel', this.onWheel, { passive: false });
    this.addEventListener('dblclick', this.onDoubleClick);
    this.emit('setup');
  }

  protected override render() {
    return html`
      <div class="content"><slot></slot></div>
    `;
  }

  /**
   * The path is cut off before this element, so selectors are compared with what lies inside it
   * and never with its ancestors. An event on the bare frame has an empty path: it is refused when
   * `references` is set, and accepted otherwise.
   */
  private accepts(event: Event): boolean {
    const path = event.composedPath().filter((target): target is Element => target instanceof Element);
    const isOn = (selectors: string[] | undefined): boolean =>
      path.slice(0, path.indexOf(this)).some((element) => selectors?.some((selector) => element.matches(selector)));
    return !this.disabled && !isOn(this.disableZoomOnSelectors) && (!this.references || isOn(this.references));
  }

  private readonly onPress = (event: PointerEvent): void => {
    if (!this.accepts(event)) return;
    this.fingers.set(event.pointerId, { x: event.clientX, y: event.clientY });
    this.moved = 0;
  };

  /**
   * Works in small steps from the last position of the same pointer. Pointers whose press was
   * refused are not in the map and are ignored here.
   */
  private readonly onMove = (event: PointerEvent): void => {
    const before = this.fingers.get(event.pointerId);
    if (!before) return;
    // The mouse button was released outside the element, which was not reported.
    if (!event.buttons) return this.onRelease(event);
    const now = { x: event.clientX, y: event.clientY };
    // With three fingers down, this is the earliest pressed one apart from the finger that moves.
    const other = [...this.fingers].find(([id]) => id !== event.pointerId)?.[1];
    this.fingers.set(event.pointerId, now);
    // Switches off the transition of an animated element, so that the content does not lag behind
    // the finger.
    this.content.classList.add('moving');
    if (other) {
      this.isPinched = true;
      this.move(middle(before, other), middle(now, other));
      // If one finger rests at x 100 and the other goes from 200 to 300, the distance grows from
      // 100 to 200 and the scale doubles around the new middle, 200. The `|| 1` avoids a division
      // by zero when both fingers were on the same point.
      this.zoomTo(this.scale * (distance(now, other) / (distance(before, other) || 1)), middle(now, other));
    } else if (this.scale > this.initScale) {
      this.move(before, now);
      // Adds up the length of the path, so a drag that returns to its start still counts as a
      // movement.
      this.moved += distance(before, now);
    }
  };

  private readonly onRelease = ({ pointerId }: PointerEvent): void => {
    // delete() is false for a pointer that was never accepted, so its release leaves clicks alone.
    if (this.fingers.delete(pointerId) && this.moved > TOLERANCE) swallowClick();
    if (this.fingers.size) return;
    this.content.classList.remove('moving');
    // The map is empty by now, so this event carries `isMoving: false` and marks the end of the
    // pinch.
    if (this.isPinched) this.tellScale();
    this.isPinched = false;
  };

  private readonly onWheel = (event: WheelEvent): void => {
    if (!this.allowWheelGesture || !this.accepts(event)) return;
    event.preventDefault();
    // The exponential makes equal turns cancel out: a deltaY of -100 multiplies the scale by about
    // 1.4, and 100 divides it by the same, as long as no limit is reached.
    this.zoomTo(this.scale * Math.exp(-event.deltaY / 300), { x: event.clientX, y: event.clientY });
  };

  private readonly onDoubleClick = (event: MouseEvent): void => {
    if (!this.accepts(event)) return;
    const isZoomed = this.scale > this.initScale;
    // With an initial scale of 1 and a maximum of 4, the first double tap gives 2 and the next
    // goes back to 1. With an initial scale of 3, the maximum holds it at 4.
    this.zoomTo(isZoomed ? this.initScale : Math.min(this.initScale * 2, this.maxScale), { x: event.clientX, y: event.clientY });
  };

  private move(from: Point, to: Point): void {
    this.offset = { x: this.offset.x + to.x - from.x, y: this.offset.y + to.y - from.y };
    this.place();
  }

  /** Zooms so that the point under the fingers stays where it is. */
  private zoomTo(wanted: number, { x, y }: Point): void {
    const scale = Math.min(Math.max(wanted, this.minScale), this.maxScale);
    const { left, top } = this.getBoundingClientRect();
    const factor = scale / this.scale;
    // With the frame at 0, no offset and the scale going from 1 to 2, a finger at x 100 gives 100
    // - 100 * 2 = -100. The point that was at 100 is then drawn at 100 * 2 - 100 = 100 again. The
    // factor needs the old scale, so `this.scale` may change only after this.
    this.offset = { x: x - left - (x - left - this.offset.x) * factor, y: y - top - (y - top - this.offset.y) * factor };
    const isChanged = scale !== this.scale;
    this.scale = scale;
    this.place();
    if (isChanged) this.tellScale();
  }

  /** `isMoving`: fingers are still on it. Once the last one is lifted, it is told again. */
  private tellScale(): void {
    const { fingers, initScale, scale } = this;
    this.emit('zoom', { scale, isZoomed: scale > initScale, isMoving: fingers.size > 0 });
  }

  /** Keeps the edges of enlarged content outside the frame, so that no gap appears. */
  private place(): void {
    // reset() is public and may be called before the first rendering, when there is nothing to
    // place yet.
    if (!this.content) return;
    // These sizes leave out the transform, which is why they are multiplied by the scale below.
    const { offsetWidth, offsetHeight } = this.content;
    // For content and frame of 320 pixels at scale 2, the offset may lie between -320 and 0.
    // Content smaller than the frame gets 0 for both limits and stays at the top left.
    const within = (value: number, size: number, room: number): number =>
      Math.min(Math.max(value, Math.min(room - size * this.scale, 0)), 0);
    this.offset = {
      x: within(this.offset.x, offsetWidth, this.clientWidth),
      y: within(this.offset.y, offsetHeight, this.clientHeight),
    };
    // A single finger scrolls the page, as long as the content is not enlarged.
    this.style.touchAction = this.disabled ? '' : this.scale > this.initScale ? 'none' : 'pan-x pan-y';
    // The order matters: with translate() first, the offset is not multiplied by the scale.
    this.content.style.transform = `translate(${this.offset.x}px, ${this.offset.y}px) scale(${this.scale})`;
  }
}
