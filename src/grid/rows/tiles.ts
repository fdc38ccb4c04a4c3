/** Puts as many tiles into a line as fit beside each other. In a long list, only the visible lines are drawn. */
import { html } from 'lit';
import type { GridItem } from '../state/grid-types';
import type { ZuxGridComponent } from '../zux-grid';

const TILES = ['card-cell', 'card-media', 'card-image', 'card-file', 'card-template', 'card-course'];
const GAP = 8;
/** The smallest width of a tile, in pixels. */
const WIDTH = 120;
const MEDIA_WIDTHS: Record<string, number | undefined> = { medium: 140, large: 290 };

interface Line {
  /** The id of the first record in the line. With it, the line keeps its elements when further ones are added. */
  _id: string;
  from: number;
  items: GridItem[];
}

export const isTile = (cardType: string): boolean => TILES.includes(cardType);

export const tileWidth = ({ cardType, finalDisplaySize }: ZuxGridComponent): number =>
  (cardType === 'card-media' && MEDIA_WIDTHS[finalDisplaySize]) || WIDTH;

export class TileLines {
  /** How many tiles stand beside each other. */
  across = 0;
  private readonly width = new ResizeObserver(() => this.measure() && this.grid.requestUpdate());

  constructor(private readonly grid: ZuxGridComponent) {
    this.width.observe(grid);
  }

  linesOf(items: readonly GridItem[]): Line[] {
    this.measure();
    const { across } = this;
    return Array.from({ length: Math.ceil(items.length / across) }, (_, line) => {
      const from = line * across;
      const shown = items.slice(from, from + across) as GridItem[];
      return { _id: String(shown[0]?._id ?? from), from, items: shown };
    });
  }

  render({ from, items }: Line, renderTile: (item: GridItem, index: number) => unknown) {
    return html`
      <div class="line" role="presentation" style="grid-template-columns:repeat(${this.across},minmax(0,1fr))">
        ${items.map((item, at) => renderTile(item, from + at))}
      </div>
    `;
  }

  /** Returns true when this number has changed. */
  private measure(): boolean {
    const before = this.across;
    this.across = Math.max(1, Math.floor((this.grid.clientWidth + GAP) / (tileWidth(this.grid) + GAP)));
    return before !== this.across;
  }
}
