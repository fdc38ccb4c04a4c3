/** A tile that leads to something, with a picture or a colour, an icon and a text. Tiles lie on a grid of twelve columns. */
import { type PropertyValues, html, nothing } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import '../foundation/components/zux-icon';
import { baseStyles } from '../foundation/theme/base-styles';
import { colorValue, readableOn } from '../foundation/theme/color-value';
import { css } from '../foundation/theme/css';
import { ZuxElement } from '../foundation/zux-element';
import './zux-img';

/**
 * The button's background and the text colour start from the same expression,
 * `var(--tile,var(--surface))`, so the two must be changed together or the text may no longer suit
 * its ground. The rules for low tiles stand before the general `.with-picture .text` and still
 * win, because `:host([low])` makes them more specific.
 */
const styles = css`
  :host {
    display: block;
    min-width: 0;
  }
  button {
    all: unset;
    box-sizing: border-box;
    position: relative;
    display: flex;
    flex-direction: column;
    align-items: center;
    justify-content: center;
    gap: var(--spacing-08);
    width: 100%;
    height: 100%;
    padding: var(--spacing-08);
    overflow: hidden;
    border-radius: var(--border-radius-08);
    background: var(--tile, var(--surface));
    color: ${readableOn('var(--tile,var(--surface))')};
    box-shadow: var(--card-shadow);
    font-weight: var(--font-weight-700);
    text-align: center;
    cursor: pointer;
    transition: scale calc(var(--motion) * 0.15s);
  }
  button:active {
    scale: 0.98;
  }
  .icon {
    flex: none;
    display: grid;
    place-items: center;
    width: var(--spacing-40);
    height: var(--spacing-40);
    border-radius: 50%;
  }
  .text {
    max-width: 100%;
    max-height: 100%;
    overflow: hidden;
    overflow-wrap: anywhere;
  }
  /* Low tiles: icon and text side by side. */
  .flat {
    flex-direction: row;
    flex-wrap: wrap;
    place-content: center start;
    gap: var(--spacing-04) var(--spacing-12-deprecated);
    padding-inline: var(--spacing-12-deprecated);
    text-align: start;
  }
  /* A long word moves below the icon before it is broken. */
  .flat .text {
    flex: 1 1 min-content;
    overflow-wrap: break-word;
  }
  /* The text stands below the picture, beside the icon if there is one. */
  .with-picture {
    display: grid;
    grid-template: minmax(0, 1fr) auto / auto minmax(0, 1fr);
    gap: 0;
    padding: 0;
    text-align: start;
  }
  .picture {
    grid-column: 1 / -1;
    position: relative;
    align-self: stretch;
  }
  zux-img {
    position: absolute;
    inset: 0;
  }
  /* On the desktop, the picture stands beside the text. */
  :host([low]) {
    height: 5rem;
  }
  :host([low]) .with-picture {
    grid-template: 1fr / 5rem auto minmax(0, 1fr);
    align-items: center;
  }
  :host([low]) .with-picture .picture {
    grid-column: 1;
  }
  :host([low]) .with-picture .text {
    grid-column: 3;
  }
  .with-picture .icon {
    margin-inline-start: var(--spacing-08);
  }
  .with-picture .text {
    grid-column: 2;
    padding: var(--spacing-08) var(--spacing-16);
  }
`;

/**
 * The layout string is read in two places: `updated` turns it into the span and the proportions of
 * the host, and `render` uses it to choose how the inside is arranged.
 */
@customElement('zux-tile')
export class ZuxTile extends ZuxElement {
  static override styles = [baseStyles, styles];

  @property() text = '';
  @property() icon?: string;
  /** `backgroundColor` and the properties like it are names of colours. */
  @property() backgroundColor?: string;
  /**
   * Goes to `zux-icon` as it is, while the two background colours pass through `colorValue` first.
   */
  @property() iconColor?: string;
  /**
   * Colours the circle behind the icon, so it has no effect on a tile without an icon.
   */
  @property() iconBackgroundColor?: string;
  /**
   * The source of the picture. A tile with a photo takes the picture arrangement, even if its
   * layout would make it flat.
   */
  @property() photo?: string;
  /** Width and height in columns: "layout6x3" is half as wide as the page, and half as high as it is wide. */
  @property() layout = 'layout12x12';

  /** Makes the tile one of four in a row, whatever `layout` says. */
  @property({ type: Boolean, reflect: true }) low = false;

  private get size(): [width: number, height: number] {
    // Reads the two numbers at the end, so "layout12x3" gives 12 and 3. Without a match the empty
    // list lets both defaults apply, and the tile counts as 12 by 12.
    const [, width = 12, height = 12] = /(\d+)x(\d+)$/.exec(this.layout) ?? [];
    return [Number(width), Number(height)];
  }

  /**
   * The span and the proportions must stand on the host itself, as it is the host that lies in the
   * page's grid. The template reaches only what is inside the shadow root, so they are set here
   * after each update.
   */
  protected override updated(changed: PropertyValues): void {
    super.updated(changed);
    const [width, height] = this.size;
    // "layout12x3" becomes `span 12` and `12 / 3`, four times as wide as high. A low tile gets
    // empty strings, which take away the inline values of an earlier layout; otherwise these would
    // override the fixed height's free width and the row's own placement.
    const style = this.low
      ? { gridColumn: '', aspectRatio: '' }
      : { gridColumn: `span ${width}`, aspectRatio: `${width} / ${height}` };
    // Writes just these two inline properties, so other styles that the page has put on the tile
    // stay.
    Object.assign(this.style, style);
  }

  /**
   * The class follows a fixed order: a photo comes first, then `low` or a wide shape gives `flat`,
   * and the rest are stacked in the middle. So 12x3 is flat, 6x6 is not because it is as high as
   * wide, and 4x2 is not because it has fewer than six columns.
   */
  protected override render() {
    const { text, icon, photo, backgroundColor, iconBackgroundColor } = this;
    const [width, height] = this.size;
    // Without a usable colour the style attribute is left out, `--tile` is not set here, and the
    // stylesheet falls back to `--surface`.
    const ground = colorValue(backgroundColor);
    const circle = colorValue(iconBackgroundColor);
    return html`
      <button
        type="button"
        class=${photo ? 'with-picture' : this.low || (width >= 6 && height < width) ? 'flat' : ''}
        style=${ground ? `--tile:${ground}` : nothing}
      >
        ${
          photo
            ? html`
                <span class="picture"><zux-img src=${photo} type="background"></zux-img></span>
              `
            : nothing
        }
        ${
          icon
            ? html`
                <span class="icon" style=${circle ? `background:${circle}` : nothing}>
                  <zux-icon name=${icon} color=${this.iconColor ?? nothing}></zux-icon>
                </span>
              `
            : nothing
        }
        ${
          text
            ? html`
                <span class="text" dir="auto">${text}</span>
              `
            : nothing
        }
      </button>
    `;
  }
}
