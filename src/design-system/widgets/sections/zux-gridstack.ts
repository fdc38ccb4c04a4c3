/**
 * Widgets on a grid of cells. Each covers a rectangle of whole cells, and its content stands in the slot with its id.
 * People who may change the grid can move and resize widgets; for all others it is a plain layout, without the library for
 * it.
 *
 * @fires initialized
 * @fires itemChanged for each widget whose place has changed
 * @fires configUpdated with the new layout, once after each change
 * @fires itemEdited
 * @fires itemRemoved
 * @fires itemDropped when an element from outside was released over the grid
 * @fires resizeStart
 * @fires resizing
 * @fires resizeEnd
 */
import type { GridItemHTMLElement, GridStack, GridStackNode } from 'gridstack';
import { type PropertyValues, type TemplateResult, html, nothing, render } from 'lit';
import { customElement, property, query, state } from 'lit/decorators.js';
import { repeat } from 'lit/directives/repeat.js';
import '../../foundation/components/zux-icon';
import '../../foundation/components/zux-loader';
import { reportUnlessOffline } from '@core/platform/missing-code';
import { createDebounced } from '@helpers/async';
import { isDeepEqual } from '@helpers/objects';
import { translateKey } from '@helpers/texts';
import { animationsDisabled } from '@helpers/timelines';
import { baseStyles } from '../../foundation/theme/base-styles';
import { adoptLibrarySheet } from '../../foundation/theme/library-sheet';
import { type Raising, ZuxElement } from '../../foundation/zux-element';
import { gridstackStyles } from './zux-gridstack.styles';

/** The place of a widget. Without `x` and `y`, the widget takes the first free place. */
export interface LayoutEntry {
  id: string;
  x?: number;
  y?: number;
  w?: number;
  h?: number;
  minW?: number;
  minH?: number;
  maxW?: number;
  maxH?: number;
  /** With `false`, the widget keeps its size. */
  resizable?: boolean;
}

const COLUMNS = 12;
const WIDTH = 6;
const HEIGHT = 4;
const PLACE = ['x', 'y', 'w', 'h'] as const;
const ENDS = ['pointerup', 'pointercancel', 'blur'] as const;
/** Milliseconds after which a change is reported, as a moved widget pushes others aside. */
const SETTLED = 150;

@customElement('zux-gridstack')
export class ZuxGridstackComponent extends ZuxElement {
  static override redrawsOnReturn = true;
  static override styles = [baseStyles, gridstackStyles];

  @property({ attribute: false }) config: readonly LayoutEntry[] = [];
  @property({ type: Number }) column = COLUMNS;
  /** In pixels. */
  @property({ type: Number }) cellHeight = 48;
  /** The distance on each side of a widget, in pixels. */
  @property({ type: Number }) itemMargin = 6;
  /** Widgets stay where they were dropped, instead of moving up into free places. */
  @property({ type: Boolean }) float = false;
  /** No widget can be moved. */
  @property({ type: Boolean }) static = false;
  @property({ attribute: false }) resizable = true;
  @property({ type: Boolean }) autoCompact = false;
  @property({ type: Boolean }) allowDelete = false;
  @property({ type: Boolean }) allowEdit = false;
  @property({ type: Boolean }) forceGridLines = false;
  @property({ type: Boolean }) noLoader = false;
  @state() private isInit = false;
  /** The library did not load. The widgets have a plain layout, until the next change of anything loads it again. */
  @state() private lacksLibrary = false;
  @state() private showGridLines = false;
  @query('.grid-stack') private container?: HTMLElement | null;
  private grid?: GridStack;
  private readonly hiddenWidgets = new Map<string, GridItemHTMLElement>();
  private opening?: Promise<void>;
  private readonly tellSoon = createDebounced(() => this.tell(), SETTLED);

  /** Moves all widgets up into free places. */
  async compact(): Promise<void> {
    this.grid?.compact();
  }

  /** Removes a widget from the grid. Its content stays unchanged until the widget is shown again. */
  async hideWidget(id: string, compact = false): Promise<void> {
    const element = this.grid?.getGridItems().find(({ gridstackNode: node }) => node?.id === id);
    if (!element || this.hiddenWidgets.has(id)) return;
    element.classList.add('hidden');
    this.hiddenWidgets.set(id, element);
    this.grid?.removeWidget(element, false);
    if (compact) await this.compact();
  }

  async showWidget(id: string, compact = false): Promise<void> {
    const element = this.hiddenWidgets.get(id);
    if (!element) return;
    this.hiddenWidgets.delete(id);
    element.classList.remove('hidden');
    const entry = this.config.find((one) => one.id === id);
    if (entry && this.grid) this.take(this.grid, element, entry);
    if (compact) await this.compact();
  }

  override disconnectedCallback(): void {
    super.disconnectedCallback();
    this.drop();
  }

  protected override hostClasses() {
    return {
      waiting: !this.isInit && !this.isPlain,
      'grid-lines': this.resizable && (this.showGridLines || this.forceGridLines),
    };
  }

  protected override updated(changed: PropertyValues): void {
    super.updated(changed);
    if (this.lacksLibrary && !changed.has('lacksLibrary')) this.lacksLibrary = false;
    else if (this.isPlain) this.drop();
    else if (!this.grid) this.opening ??= this.initGrid();
    else if (changed.has('config')) this.renderConfig(this.grid);
  }

  protected override render() {
    this.style.setProperty('--cell-height', `${this.cellHeight}px`);
    this.style.setProperty('--item-margin', `${this.itemMargin}px`);
    this.style.setProperty('--columns', String(this.column || COLUMNS));
    if (this.isPlain) {
      return html`
        <div class="plain">
          ${repeat(
            inOrder(this.config),
            ({ id }) => id,
            (entry) => this.renderPlain(entry),
          )}
        </div>
        <slot name="after"></slot>
      `;
    }
    return html`
      <div class="grid-stack" @pointerdown=${this.hold}></div>
      <slot name="after"></slot>
      ${
        this.isInit || this.noLoader
          ? nothing
          : html`
              <zux-loader size="large" class="absolute backdrop"></zux-loader>
            `
      }
    `;
  }

  private get isPlain(): boolean {
    return this.static || this.lacksLibrary;
  }

  private renderPlain({ id, x, y, w = WIDTH, h = HEIGHT }: LayoutEntry): TemplateResult {
    const columns = Math.min(w, this.column || COLUMNS);
    const place = `grid-area:${y === undefined ? 'auto' : y + 1}/${x === undefined ? 'auto' : x + 1}/span ${h}/span ${columns}`;
    return html`
      <div class="item" style=${place}><slot name=${id}></slot></div>
    `;
  }

  private async initGrid(): Promise<void> {
    const library = await Promise.all([import('gridstack'), import('../../../../.generated/library-styles/gridstack')]).catch(
      reportUnlessOffline,
    );
    this.opening = undefined;
    this.lacksLibrary = !library;
    if (!library) return;
    const [{ GridStack: Kit }, { gridstackStyles: sheet }] = library;
    const { container } = this;
    if (!container || !this.isConnected || this.static || this.grid) return;
    adoptLibrarySheet(this.renderRoot as ShadowRoot, sheet);
    const { column, cellHeight, float, resizable, itemMargin: margin } = this;
    const grid = Kit.init(
      {
        column: column || COLUMNS,
        cellHeight,
        margin,
        float,
        disableResize: !resizable,
        auto: false,
        acceptWidgets: '.newWidget',
        animate: !animationsDisabled(),
        resizable: { handles: 'e,s,w,se' },
        rtl: document.dir === 'rtl',
      },
      container,
    );
    this.grid = grid;
    this.renderConfig(grid);
    this.listen(grid);
    this.isInit = true;
    this.emit('initialized');
  }

  /**
   * Covers the whole grid while a widget is dragged: a frame within a widget would otherwise take the pointer's movements.
   * Changing a style of the widgets instead would be slow, as they contain thousands of elements.
   */
  private readonly hold = (event: Event): void => {
    const handle = handleOf(event);
    if (!handle) return;
    const shield = document.createElement('div');
    shield.className = 'shield';
    shield.style.cursor = getComputedStyle(handle).cursor;
    this.container?.append(shield);
    const letGo = (): void => {
      shield.remove();
      for (const name of ENDS) removeEventListener(name, letGo, true);
    };
    for (const name of ENDS) addEventListener(name, letGo, true);
  };

  private listen(grid: GridStack): void {
    const idOf = (element: Element): string => element.getAttribute('gs-id') ?? '';
    grid.on('change', (_: Event, nodes: GridStackNode[]) => {
      for (const node of nodes) this.emit('itemChanged', node);
      if (this.autoCompact) grid.compact();
      this.tellSoon();
    });
    grid.on('dropped', (_: Event, _before: GridStackNode | undefined, node: GridStackNode) => {
      if (node.el) grid.removeWidget(node.el, true, false);
      this.emit('itemDropped', node);
    });
    for (const name of ['dragstart', 'dragstop'] as const) grid.on(name, () => (this.showGridLines = name === 'dragstart'));
    grid.on('resizestart', (_: Event, element: GridItemHTMLElement) => {
      this.showGridLines = true;
      this.emit('resizeStart', idOf(element));
    });
    grid.on('resize', (_: Event, element: GridItemHTMLElement) => this.emit('resizing', idOf(element)));
    grid.on('resizestop', (_: Event, element: GridItemHTMLElement) => {
      this.showGridLines = false;
      this.emit('resizeEnd', idOf(element));
    });
  }

  /** Widgets that stay keep their element, and so their content. */
  private renderConfig(grid: GridStack): void {
    const wanted = new Map(this.config.map((entry) => [entry.id, entry]));
    grid.batchUpdate();
    for (const element of grid.getGridItems()) {
      const { id = '' } = element.gridstackNode ?? {};
      const entry = wanted.get(id);
      if (!entry) grid.removeWidget(element, true, false);
      else if (PLACE.some((name) => entry[name] !== undefined && entry[name] !== element.gridstackNode?.[name])) {
        grid.update(element, placeOf(entry));
      }
      wanted.delete(id);
    }
    for (const [id, element] of this.hiddenWidgets) {
      if (wanted.delete(id)) continue;
      element.remove();
      this.hiddenWidgets.delete(id);
    }
    for (const entry of wanted.values()) {
      this.container?.append(this.getItemTemplate(entry));
      this.take(grid, this.container?.lastElementChild as GridItemHTMLElement, entry);
    }
    grid.batchUpdate(false);
  }

  private take(grid: GridStack, element: GridItemHTMLElement, entry: LayoutEntry): void {
    const isFixed = entry.resizable === false || !this.resizable;
    grid.makeWidget(element, { ...placeOf(entry), id: entry.id, noResize: isFixed, ...limitsOf(entry) });
  }

  private getItemTemplate(entry: LayoutEntry): HTMLElement {
    const element = document.createElement('div');
    element.className = 'grid-stack-item';
    element.setAttribute('gs-id', entry.id);
    const icon = (name: string, text: string, event: string): TemplateResult => html`
      <zux-icon
        class=${event}
        name=${name}
        role="button"
        tabindex="0"
        aria-label=${translateKey(text)}
        @click=${() => this.emit(event, entry)}
      ></zux-icon>
    `;
    render(
      html`
        <div class="grid-stack-item-content">
          <slot name=${entry.id} @mousedown=${keepFromDragging} @touchstart=${keepFromDragging}></slot>
          ${this.allowDelete ? icon('delete', 'DELETE', 'itemRemoved') : nothing}
          ${this.allowEdit ? icon('settings', 'SETTINGS', 'itemEdited') : nothing}
        </div>
      `,
      element,
    );
    return element;
  }

  private tell(): void {
    const nodes = this.grid?.getGridItems().flatMap(({ gridstackNode: node }) => node ?? []) ?? [];
    if (!nodes.length) return;
    const known = new Map(this.config.map((entry) => [entry.id, entry]));
    const layout = nodes.map(({ id = '', x, y, w, h }): LayoutEntry => ({ ...known.get(id), id, x, y, w, h }));
    const byId = (entries: readonly LayoutEntry[]) => Object.fromEntries(entries.map((entry) => [entry.id, entry]));
    if (!isDeepEqual(byId(this.config), byId(layout))) this.emit('configUpdated', layout);
  }

  private drop(): void {
    // A page that was put aside draws into the same container when it comes back.
    this.grid?.destroy(false);
    this.container?.replaceChildren();
    this.hiddenWidgets.clear();
    this.grid = undefined;
    this.isInit = false;
  }
}

const placeOf = ({ x, y, w = WIDTH, h = HEIGHT }: LayoutEntry) => ({ x, y, w, h, autoPosition: x === undefined });
const limitsOf = ({ minW, minH, maxW, maxH }: LayoutEntry) => ({ minW, minH, maxW, maxH });

/** From top to bottom, and from left to right. */
const inOrder = (entries: readonly LayoutEntry[]): LayoutEntry[] =>
  [...entries].sort((one, other) => (one.y ?? Infinity) - (other.y ?? Infinity) || (one.x ?? 0) - (other.x ?? 0) || 0);

const handleOf = (event: Event): Element | undefined =>
  event
    .composedPath()
    .find((element): element is Element => element instanceof Element && element.matches('.draggable, .ui-resizable-handle'));

/** The library would start a drag anywhere on a card, so that moving a map moved the card. Only the card's handle starts one. */
const keepFromDragging = (event: Event): void => {
  if (!handleOf(event)) event.stopPropagation();
};

declare global {
  interface HTMLElementTagNameMap {
    'zux-gridstack': Raising<
      ZuxGridstackComponent,
      {
        itemChanged: GridStackNode;
        resizeStart: string;
        resizing: string;
        resizeEnd: string;
      }
    >;
  }
}
