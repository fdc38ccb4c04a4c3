/**
 * Reports swipes on its content or, with `pan`, moves the content along with the finger.
 *
 * @fires swipedUp
 * @fires swipedDown
 * @fires swipedRight
 * @fires swipedLeft
 */
import { type PropertyValues, html, nothing } from 'lit';
import { customElement, property, query } from 'lit/decorators.js';
import {
  type GestureEvent,
  type GestureOptions,
  attachGesture,
  gestureDirections,
  isSwipeDown,
  isSwipeLeft,
  isSwipeRight,
  isSwipeUp,
} from '@helpers/gestures';
import { baseStyles } from '../../foundation/theme/base-styles';
import { css } from '../../foundation/theme/css';
import { ZuxElement } from '../../foundation/zux-element';

/**
 * Pairs each direction test with the event it raises. `onGesture` goes through all four, so a
 * direction that passes two tests would raise two events.
 */
const SWIPES = [
  [isSwipeUp, 'swipedUp'],
  [isSwipeDown, 'swipedDown'],
  [isSwipeRight, 'swipedRight'],
  [isSwipeLeft, 'swipedLeft'],
] as const;

@customElement('zux-swipe-container')
export class ZuxSwipeContainer extends ZuxElement {
  static override styles = [
    baseStyles,
    css`
      :host {
        display: block;
      }
      /* On the frame, so that areas within the moving content can still scroll. */
      .frame {
        height: 100%;
        touch-action: var(--touch-action);
      }
      .swipe-container-wrapper {
        height: 100%;
        border-radius: var(--wrapper-border-radius, 0);
        background: var(--swiper-background, transparent);
      }
      .swiper-control {
        display: flex;
        justify-content: center;
        padding: var(--spacing-08);
        cursor: grab;
      }
      .swiper-control-inner {
        width: var(--spacing-40);
        height: var(--spacing-04);
        border-radius: var(--border-radius-02);
        background: var(--stable-alt-to-text-color);
      }
    `,
  ];
  static override follows = [];

  /** Moves the content along with the finger, instead of waiting for a swipe. */
  @property({ type: Boolean }) pan = false;
  /**
   * Spread last in `follow`, so a key given here replaces the default there. Its `direction` also
   * decides which touches are left to the browser.
   */
  @property({ attribute: false }) hammerOptions: Partial<GestureOptions> = {};
  /** Shows a bar by which the content can be swiped. */
  @property({ type: Boolean }) showSwipeControl = false;
  /** Only this bar can be swiped. */
  @property({ type: Boolean }) controlOnly = false;

  @query('.swipe-container-wrapper') private wrapper!: HTMLElement;
  /**
   * Present only while `showSwipeControl` is set.
   */
  @query('.swiper-control') private grip?: HTMLElement;
  private gesture?: { destroy(): void };

  /**
   * On the first connection nothing is rendered yet, so `updated` attaches the first gesture. When
   * the element is put back later, its content still exists but `disconnectedCallback` has
   * destroyed the gesture, so it is attached again here.
   */
  override connectedCallback(): void {
    super.connectedCallback();
    if (this.hasUpdated) this.follow();
  }

  override disconnectedCallback(): void {
    super.disconnectedCallback();
    this.gesture?.destroy();
  }

  /**
   * A changed property can replace the element to listen on, the mode or the options, so the
   * gesture is built anew. An update without changed properties keeps the present one.
   */
  protected override updated(changed: PropertyValues): void {
    super.updated(changed);
    if (changed.size) this.follow();
  }

  protected override render() {
    return html`
      <div class="frame" style="--touch-action:${this.touchAction}">
        <div class="swipe-container-wrapper">
          ${
            this.showSwipeControl
              ? html`
                  <div class="swiper-control"><div class="swiper-control-inner"></div></div>
                `
              : nothing
          }
          <slot></slot>
        </div>
      </div>
    `;
  }

  /** The gestures that the browser still handles itself. */
  private get touchAction(): string {
    // The browser keeps the axis that the gesture doesn't use: a horizontal gesture gives 'pan-y',
    // so the page still scrolls up and down. Without a direction the result is 'none', which
    // matches the default of all directions in `follow`. With `controlOnly` the content scrolls as
    // usual.
    const { direction } = this.hammerOptions;
    if (this.controlOnly) return 'auto';
    return direction === gestureDirections.horizontal ? 'pan-y' : direction === gestureDirections.vertical ? 'pan-x' : 'none';
  }

  /**
   * Destroys the old gesture first, so that a movement isn't reported twice. It needs a rendered
   * wrapper.
   */
  private follow(): void {
    this.gesture?.destroy();
    // If `controlOnly` is set but no bar is shown, the whole wrapper takes the gesture.
    const element = (this.controlOnly && this.grip) || this.wrapper;
    this.gesture = attachGesture(element, this.pan ? 'pan' : 'swipe', {
      handleFn: (event) => this.onGesture(event),
      direction: gestureDirections.all,
      touchAction: this.controlOnly ? undefined : 'auto',
      velocity: this.controlOnly ? 0 : undefined, // A bar is also pulled slowly.
      ...this.hammerOptions,
    });
  }

  /**
   * With `pan`, the offsets go out as they come in, and `isFinal` lets the listener tell the last
   * one. No position is set here. Otherwise the direction alone selects the event, and the offsets
   * are dropped.
   */
  private onGesture({ deltaX, deltaY, isFinal, direction }: GestureEvent): void {
    if (this.pan) this.emit('panned', { x: deltaX, y: deltaY, isFinal });
    else for (const [isTowards, name] of SWIPES) if (isTowards(direction)) this.emit(name, true);
  }
}
