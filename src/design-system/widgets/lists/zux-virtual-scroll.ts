/**
 * A long list with rows of any height, of which only the visible ones and some around them are in the document. It stands
 * in a `zux-ion-scroll` or `zux-ion-content`. Its rows are in no shadow root, so that the styles around the list apply to
 * them.
 */
import {
  type Range,
  Virtualizer,
  defaultRangeExtractor,
  elementScroll,
  observeElementOffset,
  observeElementRect,
} from '@tanstack/virtual-core';
import { type PropertyValues, html, nothing } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import { repeat } from 'lit/directives/repeat.js';
import { ZuxElement } from '../../foundation/zux-element';
import { isRunOf, itemKeys } from './item-keys';
import { scrollAreaOf } from './scroll-area';
import { type CellMaker, type VirtualCell, type VirtualNode, cellsOf } from './virtual-cells';
import './zux-virtual-item';
import type { ZuxVirtualItem } from './zux-virtual-item';
import type { Taker } from '@helpers/taker';

/** How many rows are drawn before and behind the visible ones. */
const SPARE = 4;
/** How many rows are drawn when somebody jumps to the end; they fill a screen. */
const SCREENFUL = 8;

@customElement('zux-virtual-scroll')
export class ZuxVirtualScroll extends ZuxElement {
  static override follows = [];

  @property({ attribute: false }) items?: readonly unknown[];
  @property({ attribute: false }) renderItem?: Taker<[item: unknown, index: number]>;
  /** The height of a row in pixels, where it is known in advance. */
  @property({ attribute: false }) itemHeight?: Taker<[item: unknown, index: number], number>;
  /** The assumed height of a row until the first ones are drawn. */
  @property({ type: Number }) approxItemHeight = 120;
  /** Shown until the first rows are drawn. */
  @property({ attribute: false }) renderPlaceholder?: () => unknown;
  /** Measures all rows again when the items change, as long as nobody has scrolled: the new ones may look different. */
  @property({ attribute: false }) shouldReRender = true;
  /** Always draws the last rows, for lists in which people add a row and go there at once. */
  @property({ type: Boolean }) growsAtEnd = false;

  /** With `nodeRender` or `domRender`, the page draws the cells itself. `nodeRender` also reports how high each cell has become. */
  @property({ attribute: false }) nodeRender?: (
    host: HTMLElement,
    nodes: VirtualNode[],
    setHeight: (node: VirtualNode, height: number) => void,
  ) => void;
  @property({ attribute: false }) domRender?: (nodes: VirtualNode[]) => void;
  /** Such a list can have headers and footers around some items, with their heights. */
  @property({ attribute: false }) headerFn?: CellMaker;
  @property({ attribute: false }) footerFn?: CellMaker;
  @property({ attribute: false }) headerHeight?: Taker<[value: unknown, index: number], number>;
  @property({ attribute: false }) footerHeight?: Taker<[value: unknown, index: number], number>;
  @property({ type: Number }) approxHeaderHeight = 30;
  @property({ type: Number }) approxFooterHeight = 30;

  private area: HTMLElement | null = null;
  private finding?: Promise<void>;
  private keys: string[] = [];
  private keyAt = (index: number): string => this.keys[index];
  /** The average height of the drawn rows, which is assumed for all others. */
  private averageHeight = 0;
  private isAverageOld = true;
  private wasScrolled = false;
  /** Somebody has jumped to the end, where no row was drawn before: the view stays there while their heights change. */
  private staysAtEnd = false;
  /** The cells of a list that its page draws itself. */
  private cells?: VirtualCell[];
  private frame = 0;
  private readonly virtualizer = new Virtualizer<HTMLElement, ZuxVirtualItem>(this.settings('start'));
  private readonly observed = new WeakSet<Element>();
  private readonly heights = new ResizeObserver((entries) => this.measure(entries));

  /** Called when items from `offset` on have changed within the same array. */
  checkRange(offset: number, length = -1): void {
    this.followItems();
    this.requestUpdate();
    for (const row of this.rows()) {
      if (row.index >= offset && (length < 0 || row.index < offset + length)) row.requestUpdate();
    }
  }

  /** Called when items were added at the end of the same array. */
  checkTail(): void {
    this.checkRange(this.keys.length);
  }

  /** Scrolls a row into the middle, even if it is not drawn yet. */
  async scrollToIndex(index: number): Promise<void> {
    await this.finding;
    await this.updateComplete;
    this.virtualizer.scrollToIndex(index, { align: 'center' });
    await this.updateComplete;
  }

  override connectedCallback(): void {
    super.connectedCallback();
    this.style.display = 'block';
    // Turns off the browser's own way to keep the place, which does not know the rows that are not in the document.
    this.style.setProperty('overflow-anchor', 'none');
    this.finding = this.findArea();
  }

  override disconnectedCallback(): void {
    super.disconnectedCallback();
    cancelAnimationFrame(this.frame);
    this.frame = 0;
    this.area = null;
    this.virtualizer._willUpdate();
  }

  protected override createRenderRoot(): HTMLElement {
    return this;
  }

  protected override willUpdate(changed: PropertyValues): void {
    super.willUpdate(changed);
    if (changed.has('items')) this.followItems();
    else this.virtualizer.setOptions(this.settings('start'));
  }

  protected override render() {
    const rows = this.virtualizer.getVirtualItems();
    const start = (rows[0]?.start ?? 0) - this.virtualizer.options.scrollMargin;
    this.style.height = rows.length ? `${this.virtualizer.getTotalSize()}px` : '';
    if (this.cells) return nothing;
    // Rows lie in the normal flow, so that one which grows moves the others down instead of covering them.
    return html`
      <div class="virtual-container" style="transform:translateY(${start}px)">
        ${
          rows.length
            ? repeat(
                rows,
                ({ key }) => key,
                ({ index, start }, at) => html`
                  <zux-virtual-item
                    .gap=${at ? start - rows[at - 1].end : 0}
                    .index=${index}
                    .item=${this.items?.[index]}
                    .renderItem=${this.renderItem}
                  ></zux-virtual-item>
                `,
              )
            : this.renderPlaceholder?.()
        }
      </div>
    `;
  }

  protected override updated(changed: PropertyValues): void {
    super.updated(changed);
    for (const row of this.rows()) {
      // Observing a row again would measure it again.
      if (!this.observed.has(row)) this.heights.observe(row);
      this.observed.add(row);
    }
    this.virtualizer._willUpdate();
    if (this.cells) this.renderCells(this.cells);
    if (this.staysAtEnd && this.area) this.area.scrollTop = this.area.scrollHeight;
    this.staysAtEnd = false;
  }

  protected override hostClasses() {
    return { 'not-loaded': !this.averageHeight };
  }

  private async findArea(): Promise<void> {
    const place = this.virtualizer.scrollOffset;
    const area = (await scrollAreaOf(this)) ?? null;
    if (!this.isConnected) return;
    this.area = area;
    // A page that was put aside shows the same place when it comes back.
    if (area && place) area.scrollTop = place;
    this.requestUpdate();
  }

  private renderCells(cells: VirtualCell[]): void {
    const { scrollMargin } = this.virtualizer.options;
    const places = new Map<VirtualNode, number>();
    for (const { index, start } of this.virtualizer.getVirtualItems()) {
      if (index < cells.length) places.set({ cell: cells[index], top: start - scrollMargin }, index);
    }
    const setHeight = (node: VirtualNode, height: number): void => {
      const place = places.get(node);
      if (place !== undefined && height) this.virtualizer.resizeItem(place, height);
    };
    if (this.nodeRender) this.nodeRender(this, [...places.keys()], setHeight);
    else this.domRender?.([...places.keys()]);
  }

  private rows(): ZuxVirtualItem[] {
    return Array.from(this.firstElementChild?.children ?? []).filter((row): row is ZuxVirtualItem => 'renderItem' in row);
  }

  /** When rows are added above, a reader in the middle of the list keeps the same rows on the screen. */
  private followItems(): void {
    const drawn = this.rows();
    const end = drawn.findIndex(({ gap }) => gap > 0);
    const seen = (end < 0 ? drawn : drawn.slice(0, end)).map(({ index }) => this.keys[index]);
    const isDrawnOutside = this.nodeRender ?? this.domRender;
    this.cells = isDrawnOutside && cellsOf(this.items ?? [], this.headerFn, this.footerFn);
    const keys = itemKeys(
      this.cells?.map(({ type, value }) => (type === 'item' ? value : `${type} ${String(value)}`)) ?? this.items ?? [],
    );
    const isReading = (this.virtualizer.scrollOffset ?? 0) > 0 && seen.length > 0 && isRunOf(keys, seen);
    this.keys = keys;
    this.keyAt = (index) => keys[index];
    this.wasScrolled ||= (this.virtualizer.scrollOffset ?? 0) > 0;
    if (this.shouldReRender && !this.wasScrolled) this.forgetHeights();
    this.virtualizer.setOptions(this.settings(isReading ? 'end' : 'start'));
  }

  private forgetHeights(): void {
    this.virtualizer.measure();
    this.isAverageOld = true;
    for (const row of this.rows()) {
      this.heights.unobserve(row);
      this.observed.delete(row);
    }
  }

  private settings(anchorTo: 'start' | 'end') {
    return {
      count: this.keys.length,
      anchorTo,
      overscan: SPARE,
      rangeExtractor: this.growsAtEnd ? withEnd : defaultRangeExtractor,
      scrollMargin: this.offsetInArea(),
      getScrollElement: () => this.area,
      getItemKey: this.keyAt,
      estimateSize: (index: number) => this.estimate(index),
      initialOffset: () => this.area?.scrollTop ?? 0,
      scrollToFn: elementScroll,
      observeElementRect,
      observeElementOffset,
      onChange: () => this.updateInFrame(),
    };
  }

  private estimate(index: number): number {
    const cell = this.cells?.[index];
    if (cell?.type === 'header') return this.headerHeight?.(cell.value, cell.index) || this.approxHeaderHeight;
    if (cell?.type === 'footer') return this.footerHeight?.(cell.value, cell.index) || this.approxFooterHeight;
    const place = cell?.index ?? index;
    return this.itemHeight?.(this.items?.[place], place) || this.averageHeight || this.approxItemHeight;
  }

  /** The height of everything above the list in its scroll area. */
  private offsetInArea(): number {
    if (!this.area) return 0;
    return this.getBoundingClientRect().top - this.area.getBoundingClientRect().top + this.area.scrollTop;
  }

  /** Updates the list once per frame, as scrolling and measuring report many changes at once. */
  private updateInFrame(): void {
    this.frame ||= requestAnimationFrame(() => {
      this.frame = 0;
      this.requestUpdate();
    });
  }

  private measure(entries: ResizeObserverEntry[]): void {
    const { virtualizer } = this;
    const { scrollOffset, scrollRect, options } = virtualizer;
    const seenUntil = (scrollOffset ?? 0) + (scrollRect?.height ?? 0) - options.scrollMargin;
    const isAtEnd = Boolean(scrollOffset) && seenUntil > virtualizer.getTotalSize() - 2;
    const isNew = ({ target }: ResizeObserverEntry): boolean =>
      !virtualizer.itemSizeCache.has(this.keys[(target as ZuxVirtualItem).index]);
    this.staysAtEnd ||= isAtEnd && entries.some(isNew);
    for (const { target, borderBoxSize } of entries) {
      const height = borderBoxSize[0].blockSize;
      if (!target.isConnected) {
        this.heights.unobserve(target);
        this.observed.delete(target);
      }
      // Rows of a hidden page have no height, so their old one is kept.
      else if (height) this.virtualizer.resizeItem((target as ZuxVirtualItem).index, height);
    }
    const known = this.virtualizer.itemSizeCache;
    if (!this.isAverageOld || !known.size) return;
    this.isAverageOld = false;
    this.averageHeight = [...known.values()].reduce((all, height) => all + height, 0) / known.size;
    this.virtualizer.measure({ keepMeasured: true });
  }
}

function withEnd(range: Range): number[] {
  const near = defaultRangeExtractor(range);
  const first = Math.max((near.at(-1) ?? -1) + 1, range.count - SCREENFUL);
  for (let index = first; index < range.count; index++) near.push(index);
  return near;
}
