/**
 * The rows of a list, and how people use them: with a finger or the mouse, or with keys. The Tab key reaches the list only
 * once; then the arrow keys move from row to row, Enter opens a record and Space selects it.
 */
import { html, nothing } from 'lit';
import { repeat } from 'lit/directives/repeat.js';
import { isIOSDevice } from '@helpers/device';
import { readSession } from '@helpers/host-bridge';
import { closestElement, queryShadowSelector } from '@helpers/dom';
import { Press } from '@helpers/press';
import { translateStoredText } from '@helpers/text';
import { animationsDisabled } from '@helpers/timelines';
import { itemKeys } from '@design-system/widgets/lists/item-keys';
import '@design-system/widgets/lists/zux-virtual-scroll';
import type { ZuxVirtualScroll } from '@design-system/widgets/lists/zux-virtual-scroll';
import { hasColumnHead, hasOwnBox, isStacked } from '../state/display-types';
import type { GridItem } from '../state/grid-types';
import type { ZuxGridComponent } from '../zux-grid';
import { carryRow } from './carry-row';
import { renderRow } from './row';
import { renderSections, toSections } from './sections';
import { TileLines, isTile, tileWidth } from './tiles';

/** From this number of rows on, only the visible ones are drawn. */
const LONG = 100;
const PAGE = 8;
/** In pixels; used until the first posts have been measured. */
const POST_HEIGHT = 500;

export class RowList {
  readonly press = new Press();
  /** The index of the row that was reached with the keys. */
  private active = 0;
  private isLong = false;
  private isLeaving = false;
  /** Loaded with the first list that has columns, as few do. */
  private columns?: typeof import('./columns');
  /** For a long list of tiles. */
  private tiles?: TileLines;

  constructor(private readonly grid: ZuxGridComponent) {}

  render(items: GridItem[]): unknown {
    const rows = this.renderList(items);
    if (!hasColumnHead(this.grid)) this.columns = undefined;
    else if (!this.columns) void this.loadColumns();
    return this.columns ? this.columns.renderWithColumns(this.grid, rows) : rows;
  }

  private async loadColumns(): Promise<void> {
    this.columns = await import('./columns');
    this.grid.requestUpdate();
  }

  private renderList(items: GridItem[]) {
    const { grid } = this;
    const { cardType, multiple, heading, direction } = grid;
    return html`
      <div
        class="rows ${cardType} ${direction === 'horizontal' ? 'slides' : ''} ${hasOwnBox(cardType) ? 'own-boxes' : ''}"
        style=${isTile(cardType) ? `--tile:${tileWidth(grid)}px` : nothing}
        role="grid"
        tabindex="0"
        aria-label=${heading ? translateStoredText(heading) : nothing}
        aria-multiselectable=${multiple || nothing}
        aria-rowcount=${grid.total ?? items.length}
        aria-busy=${grid.isLoading}
        @click=${this.onClick}
        @pointerdown=${this.onPress}
        @keydown=${this.onKey}
        @focusin=${this.onFocus}
        @collapsed=${this.onCollapsed}
        @mediaSelected=${this.onMediaSelected}
      >
        ${this.renderRows(items)}
      </div>
    `;
  }

  /** Called before other records are shown. */
  reset(): void {
    this.isLong = false;
    this.active = 0;
  }

  /** Scrolls a row into the middle. On iOS without an animation, with which Safari would lose the place. */
  async scrollTo(index: number, glides = !isIOSDevice() && !animationsDisabled()): Promise<void> {
    if (!this.grid.shown[index]) return;
    const list = this.virtualList;
    if (list) await list.scrollToIndex(Math.floor(index / (this.tiles?.across ?? 1)));
    else this.rowAt(index)?.scrollIntoView({ block: 'center', behavior: glides ? 'smooth' : 'auto' });
  }

  /** The row to which the focus returns: the last focused one, the one in its place, or after far scrolling one in sight. */
  placeToReturn(): HTMLElement | null {
    const { active, grid } = this;
    const drawn = [...grid.renderRoot.querySelectorAll<HTMLElement>('.row[data-index]')];
    const inSight = () => drawn.find((row) => row.getBoundingClientRect().top >= 0) ?? null;
    return this.rowAt(Math.min(active, grid.shown.length - 1)) ?? inSight();
  }

  private renderRows(items: GridItem[]) {
    const { grid } = this;
    if (grid.headerFn) {
      const sections = toSections(items, grid.headerFn);
      return renderSections(grid, sections, (rows, from) => this.renderPlain(rows, from));
    }
    const hasTiles = isTile(grid.cardType);
    if (!hasTiles || !this.isVirtual(items)) this.tiles = undefined;
    if (!this.isVirtual(items)) return this.renderPlain(items, 0);
    if (hasTiles) return this.renderTiles(items, (this.tiles ??= new TileLines(grid)));
    // A new function each time, as the rows must be drawn again when something other than their records has changed.
    return html`
      <zux-virtual-scroll
        .items=${items}
        .renderItem=${(item: GridItem, index: number) => renderRow(grid, item, index, this.columns?.renderColumns(grid, item))}
        .approxItemHeight=${grid.cardType === 'card-feed' ? POST_HEIGHT : 80}
        .growsAtEnd=${grid.gridExtraOptions?.growsAtEnd === true}
      ></zux-virtual-scroll>
    `;
  }

  private renderTiles(items: GridItem[], tiles: TileLines) {
    const renderTile = (item: GridItem, index: number) => renderRow(this.grid, item, index);
    return html`
      <zux-virtual-scroll
        .items=${tiles.linesOf(items)}
        .renderItem=${(line: Parameters<TileLines['render']>[0]) => tiles.render(line, renderTile)}
        .approxItemHeight=${tileWidth(this.grid)}
      ></zux-virtual-scroll>
    `;
  }

  private renderPlain(items: GridItem[], from: number) {
    const keys = itemKeys(items);
    return repeat(
      items,
      (_, index) => keys[index],
      (item, index) => renderRow(this.grid, item, from + index, this.columns?.renderColumns(this.grid, item)),
    );
  }

  /** Whether only visible rows are drawn. Lists that can grow begin so, as a change would lose the reader's place. */
  private isVirtual(items: GridItem[]): boolean {
    const { grid } = this;
    const isPlain =
      grid.direction !== 'horizontal' && !grid.sortable && !grid.isFramed && (isTile(grid.cardType) || isStacked(grid.cardType));
    if (!isPlain || !(grid.scrollable || closestElement(grid, 'zux-ion-scroll,zux-ion-content'))) return false;
    const { enableVirtualScroll, isLowEndDevice } = readSession<{ user?: UserSettings }>()?.user ?? {};
    const mayGrow = !grid.isLocal && !grid.infiniteScrollDisabled;
    this.isLong ||= items.length >= LONG || mayGrow || (enableVirtualScroll ?? isLowEndDevice ?? false);
    return this.isLong;
  }

  private get virtualList(): ZuxVirtualScroll | null {
    return this.grid.renderRoot.querySelector('zux-virtual-scroll');
  }

  private rowAt(index: number): HTMLElement | null {
    return this.grid.renderRoot.querySelector(`.row[data-index="${index}"]`);
  }

  private readonly onPress = (event: PointerEvent): void => {
    if (this.grid.allowDragging) carryRow(this.grid, event);
    // Delays drawing until the press ends, except in sortable lists, which draw a moved row in its new place at once.
    if (!event.button && !this.grid.sortable) this.press.begin();
  };

  private readonly onClick = (event: Event): void => {
    this.select(event, elementsOf(event).some((element) => element.matches('.mark'))); // prettier-ignore
  };

  /** Cards with a picture have their tick box in the corner, and report whether that was pressed. */
  private readonly onMediaSelected = (event: CustomEvent<boolean>): void => {
    this.select(event, event.detail);
  };

  private select(event: Event, isMark: boolean): void {
    const row = elementsOf(event).find((element) => element.matches('.row'));
    if (!row || row.matches('.disabled')) return;
    event.stopPropagation();
    this.grid.onItemSelect(this.grid.shown[Number(row.dataset['index'])], isMark);
  }

  private readonly onCollapsed = (event: CustomEvent): void => {
    event.stopPropagation();
    this.grid.emit('entityCollapsed', event.detail);
  };

  /** When the list gets the focus by the Tab key, it passes it on to the row that had it last. */
  private readonly onFocus = ({ target, currentTarget }: FocusEvent): void => {
    const list = currentTarget as HTMLElement;
    const row = (target as Element).closest<HTMLElement>('.row');
    if (row) this.active = Number(row.dataset['index']);
    else if (target === list && !this.isLeaving && list.matches(':focus-visible')) void this.focusRow(this.active);
  };

  private readonly onKey = (event: KeyboardEvent): void => {
    const list = event.currentTarget as HTMLElement;
    if (event.key === 'Tab' && event.shiftKey && isAtStart(event)) {
      // With the focus on the list itself, the browser moves back to the element before the list.
      this.isLeaving = true;
      list.focus({ preventScroll: true });
      this.isLeaving = false;
    }
    const target = event.target as HTMLElement;
    if (event.defaultPrevented || !target.matches('.row, .rows')) return;
    if (event.key === 'Enter') target.click();
    else if (event.key === ' ') this.grid.onItemSelect(this.grid.shown[this.active], this.grid.choosing.hasMarks);
    else {
      const next = this.nextFor(event.key);
      if (next === undefined) return;
      void this.focusRow(Math.min(Math.max(next, 0), this.grid.shown.length - 1));
    }
    event.preventDefault();
  };

  private nextFor(key: string): number | undefined {
    const { active, grid } = this;
    const across = this.besides;
    const forward = document.dir === 'rtl' ? 'ArrowLeft' : 'ArrowRight';
    const backward = document.dir === 'rtl' ? 'ArrowRight' : 'ArrowLeft';
    const ways: Record<string, number> = {
      ArrowDown: active + across,
      ArrowUp: active - across,
      Home: 0,
      End: grid.shown.length - 1,
      PageDown: active + PAGE,
      PageUp: active - PAGE,
      ...(across > 1 && { [forward]: active + 1, [backward]: active - 1 }),
    };
    return ways[key];
  }

  /** How many tiles stand beside each other. */
  private get besides(): number {
    if (this.grid.direction !== 'horizontal' && !hasOwnBox(this.grid.cardType)) return 1;
    const tops = Array.from(this.grid.renderRoot.querySelectorAll('.entry'), (row) => row.getBoundingClientRect().top);
    return Math.max(tops.filter((top) => Math.abs(top - tops[0]) < 2).length, 1);
  }

  private async focusRow(index: number): Promise<void> {
    this.active = index;
    if (!this.rowAt(index)) {
      await this.scrollTo(index, false);
      await new Promise(requestAnimationFrame);
      await new Promise(requestAnimationFrame);
    }
    this.rowAt(index)?.focus();
  }
}

interface UserSettings {
  enableVirtualScroll?: boolean;
  isLowEndDevice?: boolean;
}

const PRESSED = ':is(button, a[href], input, [tabindex]):not(:disabled, [tabindex="-1"])';

/** Whether the keyboard leaves the list from here towards its beginning: from a row, and from the first button in it. */
function isAtStart(event: Event): boolean {
  const row = (event.target as Element).closest('.row');
  const [first = row?.querySelector(PRESSED)] = queryShadowSelector(row?.querySelector('.card'), PRESSED, true).filter((button) =>
    button.checkVisibility(),
  );
  return [row, first, event.currentTarget].includes(event.composedPath()[0] as Element);
}

const elementsOf = (event: Event): HTMLElement[] =>
  event.composedPath().filter((target): target is HTMLElement => target instanceof HTMLElement);
