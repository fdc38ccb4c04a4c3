/** An icon by its name, or the heart that fills itself when a post is liked. */
import { html, nothing } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import { classMap } from 'lit/directives/class-map.js';
import { untilLoaded } from '@helpers/next-try';
import { assetUrl } from '../asset-url';
import { baseStyles } from '../theme/base-styles';
import { colorValue } from '../theme/color-value';
import { ZuxElement } from '../zux-element';
import { hasAllIcons, iconPath, loadAllIcons } from './icon-paths';
import { iconStyles } from './zux-icon.styles';

/** Icons that point along the direction of reading: they are mirrored in languages that run from right to left. */
export const DIRECTED = /^(z[uv]-)?((big-)?(arrow-)?(left|right)(-circle)?|forward|reply|undo|redo|send|logout)$/;

/**
 * Has two separate faces: with `allowHeartAnimation` it draws the heart and ignores `name` and
 * `color`, otherwise it draws the path that belongs to `name`.
 */
@customElement('zux-icon')
export class ZuxIcon extends ZuxElement {
  static override styles = [baseStyles, iconStyles];
  static override follows = [];

  @property() name?: string | null;
  @property({ reflect: true }) size = 'medium';
  @property({ reflect: true }) color?: string;
  @property({ type: Boolean }) allowHeartAnimation = false;
  @property({ type: Boolean }) bounceAnimation = false;
  @property({ type: Boolean }) isLiked?: boolean;

  /** Switches the heart between liked and not liked. */
  toggleIcon(): void {
    // Works on the classes of the drawn heart and leaves `isLiked` as it is. Only the way to liked
    // is animated; the way back is a jump. Without a heart, nothing happens.
    const heart = this.renderRoot.querySelector('.heart-container');
    const liked = heart?.classList.contains('liked');
    heart?.classList.toggle('is-animating', !liked);
    heart?.classList.toggle('liked', !liked);
  }

  protected override hostClasses() {
    // The pattern must match the whole name: `arrow-left` and `big-arrow-right-circle` are
    // mirrored, `arrow-up` is not.
    return { bounce: this.bounceAnimation, directed: DIRECTED.test(this.name ?? '') };
  }

  protected override render() {
    if (this.allowHeartAnimation) {
      return html`
        <div
          class=${classMap({ 'heart-container': true, liked: Boolean(this.isLiked) })}
          style="--sprite:url(${assetUrl('./assets/icon/like_animation.png')})"
          @click=${this.toggleIcon}
        ></div>
      `;
    }
    // The colour is set as `color`, because the stylesheet draws the lines with `currentColor`.
    // Without one, the icon takes the colour of the text around it.
    const color = colorValue(this.color);
    return html`
      <svg viewBox="0 0 24 24" aria-hidden="true" style=${color ? `color:${color}` : nothing}>
        <path d=${this.findPath() ?? nothing}></path>
      </svg>
    `;
  }

  /**
   * Looks the path up and, when it is missing, starts loading the full set as a side effect of
   * rendering. The icon stays blank until then.
   */
  private findPath(): string | undefined {
    const path = this.name ? iconPath(this.name) : undefined;
    if (!path && this.name && !hasAllIcons()) {
      // Nothing reactive changes when the icons arrive, so the update has to be requested by hand.
      // Once hasAllIcons() is true, an unknown name stays blank and no longer gets here, which
      // keeps this from repeating without end.
      void untilLoaded(loadAllIcons).then(() => this.requestUpdate());
    }
    return path;
  }
}
