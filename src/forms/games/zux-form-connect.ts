/** A game in which each tile of the left column is connected with one of the right column. */
import { type PropertyValues, html, nothing } from 'lit';
import { customElement, property, state } from 'lit/decorators.js';
import '@design-system/foundation/components/zux-icon';
import { fieldStyles } from '@design-system/foundation/fields/field.styles';
import { closestElement } from '@helpers/dom';
import { createDragHandle, dragHandleOf, putBack } from '@helpers/drag-handle';
import { isImageFile } from '@helpers/file-types';
import { translateStoredText } from '@helpers/text';
import { translateKey } from '@helpers/texts';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { css } from '@design-system/foundation/theme/css';
import '@design-system/widgets/zux-img';
import { ZuxGameField } from './game-field';
import { type Links, linksOf, pairsOf, withLink, withoutLink } from './pairs';
import { renderMark } from './render-mark';
import { shuffled } from './word-game';

/**
 * A pair takes its color from the index of its left tile, so both tiles agree. From the seventh
 * left tile on, the colors repeat.
 */
const COLORS = ['accent', 'success', 'warning', 'info', 'royal', 'danger'];
/**
 * The overlap that hitTest asks for before a tile on the right counts as the target of a drag.
 */
const OVERLAP = '65%';
/** The space between two rows, in pixels. */
const GAP = 8;

/**
 * Tiles are known by their index in the values, not by the place where they are shown, so links
 * stay valid when the columns are mixed. The stored value holds texts instead: willUpdate turns
 * them into links, and take turns links back into texts. Taps and drags both end in the method
 * link.
 */
@customElement('zux-form-connect')
export class ZuxFormConnectComponent extends ZuxGameField<string[][]> {
  /**
   * All tiles have the same fixed height, which fitHeight relies on when it measures only the
   * first one. The rule for .hit must follow the one for .linked, as both are equally specific and
   * a connected tile has to show that it is the target. The color --pair is set by renderTile.
   */
  static override styles = [
    baseStyles,
    fieldStyles,
    css`
      .columns {
        display: grid;
        align-items: stretch;
        grid-template-columns: 1fr 1fr;
        gap: var(--spacing-08) var(--spacing-24);
        padding: 0;
        border: 0;
        background: none;
      }
      .columns:focus-within {
        box-shadow: none;
      }
      section {
        display: grid;
        align-content: start;
        gap: var(--spacing-08);
        min-width: 0;
      }
      .tile {
        position: relative;
        display: flex;
        align-items: center;
        gap: var(--spacing-08);
        width: 100%;
        height: 4rem;
        padding: var(--spacing-04) var(--spacing-08);
        overflow: hidden;
        border: var(--border-width-01) solid var(--line);
        border-radius: var(--border-radius-08);
        background: var(--surface);
        color: var(--ink);
        font: inherit;
        font-size: var(--font-size-14);
        text-align: start;
        user-select: none;
      }
      .tile.linked {
        border-color: var(--pair);
        background: var(--pair);
        color: white;
      }
      .tile.hit {
        background: var(--stable-light);
        color: var(--dark);
      }
      .tile[aria-pressed='true'] {
        border-color: var(--app-color);
        box-shadow: 0 0 0 2px var(--app-color);
      }
      .text {
        display: -webkit-box;
        flex: 1;
        min-width: 0;
        overflow: hidden;
        overflow-wrap: anywhere;
        touch-action: inherit;
        -webkit-box-orient: vertical;
        -webkit-line-clamp: 2;
      }
      zux-img {
        position: absolute;
        inset: 0;
        width: 100%;
        height: 100%;
      }
      .tile.linked zux-img {
        inset: 0.25rem;
        width: auto;
        height: auto;
      }
      .mark {
        position: relative;
        flex: none;
        display: grid;
        place-items: center;
        width: 1.5rem;
        height: 1.5rem;
        margin-inline-start: auto;
        border-radius: 50%;
        background: white;
      }
    `,
  ];

  /** The tiles of the two columns, as texts or addresses of pictures. Tiles with the same index belong together. */
  @property({ attribute: false }) values: readonly (readonly string[])[] = [];
  /** The correct pairs. */
  @property({ attribute: false }) answer?: readonly (readonly string[])[] | null;
  /** The tile that was tapped first and waits for its partner. */
  @state() private chosen?: readonly [column: 0 | 1, at: number];
  /** The indexes of the tiles in the order in which they are shown. */
  private order: [left: number[], right: number[]] = [[], []];
  /**
   * Pairs of a left and a right index. This is not reactive state: willUpdate derives it from the
   * stored value.
   */
  private links: Links = [];

  /**
   * Entries that are no lists are skipped, so a flat list of texts gives two empty columns and the
   * game is not playable.
   */
  private get columns(): [string[], string[]] {
    // While an author makes another question into this one, its preview still has the former values.
    const [left = [], right = []] = (this.values ?? []).filter(Array.isArray);
    return [left.map(String), right.map(String)];
  }

  /** The greatest possible number of pairs. */
  private get most(): number {
    // Blank tiles do not count: three texts on the left and two texts with a blank on the right
    // allow two pairs.
    return Math.min(...this.columns.map((tiles) => tiles.filter(Boolean).length));
  }

  protected override get isPlayable(): boolean {
    return this.most > 0;
  }

  /**
   * The method take sets the links before it stores the value, so this is up to date by then and
   * does not wait for the next update.
   */
  protected override get isDone(): boolean {
    return this.links.length >= this.most;
  }

  protected override willUpdate(changed: PropertyValues): void {
    super.willUpdate(changed);
    // Compared by content, so a new list with equal texts does not mix the tiles again. The
    // initial empty string equals no JSON text, so the first update always fills the order.
    const key = JSON.stringify(this.values);
    if (key !== this.drawnValues) {
      this.drawnValues = key;
      // Blank tiles are left out, but the others keep their indexes. The column number is part of
      // the text to mix by, so equal texts in both columns do not get equal keys: "Lamp" at index
      // 1 is "0 Lamp" on the left and "1 Lamp" on the right.
      this.order = this.columns.map((tiles, column) =>
        shuffled(
          [...tiles.keys()].filter((at) => tiles[at]),
          (at) => `${column} ${tiles[at]}`,
        ),
      ) as [number[], number[]];
    }
    // Must follow the super call and runs on each update, so a value that was replaced from
    // outside also replaces the links.
    this.links = linksOf(this.columns, this.localValue);
  }
  private drawnValues = '';

  protected override renderEditable() {
    return html`
      <div class="input-container columns" role="group" aria-label=${this.ariaLabel ?? nothing}>${this.renderColumns()}</div>
    `;
  }

  protected override renderReadonly() {
    return html`
      <div class="columns">${this.renderColumns()}</div>
    `;
  }

  private renderColumns() {
    const [left, right] = this.order;
    return html`
      <section class="draggables">${left.map((at) => this.renderTile(0, at))}</section>
      <section class="connectables">${right.map((at) => this.renderTile(1, at))}</section>
    `;
  }

  /**
   * Draws one tile with its state: connected, waiting for a partner, or judged. Its accessible
   * name includes the partner, since the common color alone would not tell which tiles belong
   * together.
   */
  private renderTile(column: 0 | 1, at: number) {
    const text = this.columns[column][at];
    const link = this.links.find((pair) => pair[column] === at);
    // For the link [7, 2] this is 7 % 6 = 1, so both tiles get "success".
    const color = link ? COLORS[link[0] % COLORS.length] : undefined;
    const isPicture = isImageFile(text);
    const name = this.nameOf(column, at);
    // The partner is at the other position of the link: a tile of column 1 finds it at position 0.
    const partner = link && this.nameOf(column ? 0 : 1, link[column ? 0 : 1]);
    // Stays undefined while the game can be played, for a tile without a link, and without a known
    // answer. Then neither a mark nor a verdict is shown.
    const isRight = this.isFixed && link ? this.isRight(link) : undefined;
    const verdict = isRight === undefined ? '' : `, ${translateKey(isRight ? 'CORRECT' : 'INCORRECT')}`;
    const isChosen = this.chosen?.[0] === column && this.chosen[1] === at;
    return html`
      <button
        type="button"
        class="tile ${column ? 'connectable' : 'draggable'} ${link ? 'linked' : ''}"
        style=${color ? `--pair:var(--${color})` : nothing}
        data-at=${at}
        aria-label=${partner ? `${name}: ${partner}${verdict}` : name}
        aria-pressed=${this.isFixed ? nothing : String(isChosen)}
        ?disabled=${this.disabled}
        aria-disabled=${this.isFixed || nothing}
        tabindex=${this.isFixed ? -1 : nothing}
        @click=${() => this.onTile(column, at)}
      >
        ${
          isPicture
            ? html`
                <zux-img type="background" src=${text}></zux-img>
              `
            : html`
                <span class="text">${name}</span>
              `
        }
        ${
          isRight === undefined
            ? nothing
            : html`
                <span class="mark">${renderMark(isRight)}</span>
              `
        }
      </button>
    `;
  }

  private nameOf(column: 0 | 1, at: number): string {
    const text = this.columns[column][at];
    // A picture is named by its index in the values, so the tile at index 2 is number 3 wherever
    // the mixing puts it.
    return isImageFile(text) ? `${translateKey('IMAGE')} ${at + 1}` : translateStoredText(text);
  }

  /** Whether a pair is right; undefined where the correct pairs are not known. */
  private isRight([left, right]: Links[0]): boolean | undefined {
    const { answer, columns } = this;
    // Undefined differs from false here: false would mark each pair as wrong.
    if (!answer?.length) return undefined;
    // Sorting makes the direction irrelevant: "Lamp" with "Bulb" gives Bulb before Lamp on both
    // sides of the comparison. As texts are compared and not indexes, tiles with equal texts can
    // stand in for each other.
    const pair = [columns[0][left], columns[1][right]].sort().join('\n');
    return answer.some((expected) => [...expected].map(String).sort().join('\n') === pair);
  }

  // Connecting tiles

  /**
   * A tap on tiles of both columns connects them. A tap on a connected tile separates the pair. A tap on any other tile
   * makes it wait for its partner.
   */
  private onTile(column: 0 | 1, at: number): void {
    if (this.isFixed || this.disabled) return;
    // If no tile waits, both are undefined. The check below must compare with undefined, because 0
    // is a valid index.
    const [from, first] = this.chosen ?? [];
    const link = this.links.find((pair) => pair[column] === at);
    // A tap on a connected tile on the left always separates the pair, even if a tile on the right is waiting.
    const isPartner = first !== undefined && from !== column && !(link && !column);
    // The left index comes first, whichever tile was tapped first: if right tile 3 waits and left
    // tile 0 is tapped, this calls link(0, 3).
    if (isPartner) void this.link(column ? first : at, column ? at : first);
    else if (link) this.unlink(link[0]);
    else this.chosen = from === column && first === at ? undefined : [column, at];
  }

  private link(left: number, right: number): Promise<void> {
    // A drag can also connect tiles while another one waits, so the choice is dropped here and not
    // only after a tap.
    this.chosen = undefined;
    return this.take(withLink(this.links, [left, right], this.order));
  }

  private unlink(left: number): void {
    // Once all left tiles are connected, withoutLink also takes away the pair that withLink had
    // added by itself. With three pairs, separating one leaves one. A single pair has no such
    // companion, hence the check for more than one.
    const isWhole = this.links.length > 1 && this.links.length === this.order[0].length;
    void this.take(withoutLink(this.links, left, isWhole));
  }

  private async take(links: Links): Promise<void> {
    // Set at once, so that isDone and the next tap or drag see the new links without waiting for
    // an update.
    this.links = links;
    await this.setValue(pairsOf(this.columns, links));
  }

  /**
   * Needs the drawn tiles, both to measure them and to attach drag handles. An existing handle is
   * switched on or off and not created again, so a tile never gets a second one here.
   */
  protected override updated(changed: PropertyValues): void {
    super.updated(changed);
    this.fitHeight();
    for (const element of this.renderRoot.querySelectorAll<HTMLElement>('.draggable')) {
      const handle = dragHandleOf(element);
      if (this.isFixed || this.disabled) handle?.disable();
      else if (handle) handle.enable();
      else this.makeMovable(element);
    }
  }

  /** If the tiles do not fit into the form, they scroll by themselves, and the visible part ends with a whole row. */
  private fitHeight(): void {
    const { inputContainer: box } = this;
    const form = closestElement<HTMLElement>(this, 'zux-form-dynamic');
    const first = box?.querySelector('.draggable');
    // A first tile also means that there is at least one row, so the division by rows below is
    // never by zero.
    if (!box || !form || !first) return;
    // The limit of the last run must go before measuring, or the box would seem to fit and the
    // limit would be lost on every second update.
    box.style.maxHeight = '';
    // Only then: an area that could scroll would keep a dragged tile from scrolling the page.
    box.style.overflow = '';
    const { height, bottom } = form.getBoundingClientRect();
    // One pixel of tolerance absorbs rounding. A box that fits keeps no limit.
    if (box.getBoundingClientRect().bottom <= bottom + 1) return;
    const rows = this.order[0].length;
    // With tiles of 64 pixels and 8 rows, a row counts as 64 + 8 + 1 + 1 = 74. A form 510 pixels
    // high then fits 6 rows, and the box gets 6 * 74 + 8 * 8 = 508 pixels.
    const row = first.getBoundingClientRect().height + GAP + GAP / rows + 1;
    const fitting = Math.floor(height / row);
    // If not even one row fits, the box stays without a limit.
    if (fitting <= 0) return;
    box.style.maxHeight = `${Math.min(height, fitting * row + GAP * (fitting + 2))}px`;
    box.style.overflow = 'auto';
  }

  private makeMovable(element: HTMLElement): void {
    // Shared by the two callbacks below: onDrag sets the tile that would be hit, and onDragEnd
    // uses it.
    let target: HTMLElement | undefined;
    // Moves the highlight to another tile, or removes it when called without one.
    const mark = (tile?: HTMLElement): void => {
      if (tile === target) return;
      target?.classList.remove('hit');
      tile?.classList.add('hit');
      target = tile;
    };
    // Read from the element at each call, because Lit may reuse a button for another tile when the
    // order changes.
    const at = (tile: HTMLElement): number => Number(tile.dataset['at']);
    createDragHandle(element, {
      bounds: this.inputContainer ?? undefined,
      autoScroll: true,
      onDrag: (handle) => {
        // The present partner is no target, as connecting the two again would change nothing.
        const partner = this.links.find(([left]) => left === at(element))?.[1];
        const tiles = [...this.renderRoot.querySelectorAll<HTMLElement>('.connectable')].filter((tile) => at(tile) !== partner);
        // If several tiles are hit, the lowest one in the column wins.
        mark(tiles.findLast((tile) => handle.hitTest(tile, OVERLAP)));
      },
      onDragEnd: (handle) => {
        // Kept before mark clears the target. After a drop beside all tiles it is undefined, and
        // the tile only goes back to its place.
        const tile = target;
        mark();
        putBack(handle);
        if (tile) void this.link(at(element), at(tile));
      },
    });
  }
}
