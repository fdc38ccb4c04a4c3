/**
 * A long list of rows of any height, of which only those around what is seen are in the document. It stands in a
 * `zux-ion-scroll` or `zux-ion-content`. The rows are drawn into the tree around the list, so that the styles there hold
 * for them.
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
import type { Taker } from '../../foundation/helpers/taker';

/** Rows before and behind those that are seen. */
const SPARE = 4;
/** Rows that fill a screen, for those who jump to the end. */
const SCREENFUL = 8;

@customElement('zux-virtual-scroll')
export class ZuxVirtualScroll extends ZuxElement {
  static override follows = [];

  @property({ attribute: false }) items?: readonly unknown[];
  @property({ attribute: false }) renderItem?: Taker<[item: unknown, index: number]>;
  /** The height of a row in pixels, where it is known before it is drawn. */
  @property({ attribute: false }) itemHeight?: Taker<[item: unknown, index: number], number>;
  /** The height that rows are taken to have until the first ones are drawn. */
  @property({ type: Number }) approxItemHeight = 120;
  /** What is shown until the first rows are. */
  @property({ attribute: false }) renderPlaceholder?: () => unknown;
  /** Other items are measured anew, until the list was scrolled: they may look different. */
  @property({ attribute: false }) shouldReRender = true;
  /** The last rows are always drawn: whoever adds one goes there at once. */
  @property({ type: Boolean }) growsAtEnd = false;

  /** Draw the cells themselves, instead of `renderItem`. The first one tells how high each has become. */
  @property({ attribute: false }) nodeRender?: (
    host: HTMLElement,
    nodes: VirtualNode[],
    setHeight: (node: VirtualNode, height: number) => void,
  ) => void;
  @property({ attribute: false }) domRender?: (nodes: VirtualNode[]) => void;
  /** What such a list has above or below some items, with its height. */
  @property({ attribute: false }) headerFn?: CellMaker;
  @property({ attribute: false }) footerFn?: CellMaker;
  @property({ attribute: false }) headerHeight?: Taker<[value: unknown, index: number], number>;
  @property({ attribute: false }) footerHeight?: Taker<[value: unknown, index: number], number>;
  @property({ type: Number }) approxHeaderHeight = 30;
  @property({ type: Number }) approxFooterHeight = 30;

  private area: HTMLElement | null = null;
  private keys: string[] = [];
  private keyAt = (index: number): string => this.keys[index];
  /** Of the rows that were drawn so far; it stands for the others. */
  private averageHeight = 0;
  private isAverageOld = true;
  private wasScrolled = false;
  /** Rows that were never drawn lie at the end, where somebody has jumped to. */
  private staysAtEnd = false;
  /** Of a list that is drawn by somebody else. */
  private cells?: VirtualCell[];
  private frame = 0;
  private readonly virtualizer = new Virtualizer<HTMLElement, ZuxVirtualItem>(this.settings('start'));
  private readonly observed = new WeakSet<Element>();
  private readonly heights = new ResizeObserver((entries) => this.measure(entries));

  /** Items from `offset` on have changed within the same array. */
  checkRange(offset: number, length = -1): void {
    this.followItems();
    this.requestUpdate();
    for (const row of this.rows()) {
      if (row.index >= offset && (length < 0 || row.index < offset + length)) row.requestUpdate();
    }
  }

  /** Items were added at the end of the same array. */
  checkTail(): void {
    this.checkRange(this.keys.length);
  }

  /** Brings a row into the middle, also one that is not drawn yet. */
  async scrollToIndex(index: number): Promise<void> {
    this.virtualizer.scrollToIndex(index, { align: 'center' });
    await this.updateComplete;
  }

  override connectedCallback(): void {
    super.connectedCallback();
    this.style.display = 'block';
    // The browser's own way to keep the place does not know the rows that are not there.
    this.style.setProperty('overflow-anchor', 'none');
    void this.findArea();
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
    // The rows push each other, so that one which grows covers none, not even for a moment.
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
      // Who is observed again is measured again.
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
    // A page that comes back shows what it showed.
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

  /** A reader in the middle of the list goes on reading the same rows when others come above them. */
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

  /** The height of what stands above the list in its scroll area. */
  private offsetInArea(): number {
    if (!this.area) return 0;
    return this.getBoundingClientRect().top - this.area.getBoundingClientRect().top + this.area.scrollTop;
  }

  /** Scrolling and measuring tell of many changes at once. */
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
      // The rows of a hidden page have no height, but will have theirs again.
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
