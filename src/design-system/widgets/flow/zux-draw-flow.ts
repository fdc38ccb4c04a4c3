/** Draws the steps of a flow as blocks with lines between them. People can move, connect, add and remove them. */
import type { DrawnNode } from 'drawflow';
import { html, nothing, render } from 'lit';
import { customElement, property, state } from 'lit/decorators.js';
import '../../foundation/components/zux-icon';
import { iconButton, iconButtonStyles } from '../../foundation/fields/icon-button';
import { translateKey } from '@helpers/texts';
import { baseStyles } from '../../foundation/theme/base-styles';
import { type Given, type Raising, ZuxElement, type Watchers } from '../../foundation/zux-element';
import { categoryBadge, categoryBadgeStyles } from '../category-badge';
import { type BlockData, type OpenFlow, addBlock, closeFlow, isStart, openFlow, removeBlock } from './flow-edits';
import type { GraphKit } from './graph-kit';
import { drawFlowStyles } from './zux-draw-flow.styles';

/** How a block looks. */
export interface BlockLook {
  title: string;
  note?: string;
  /** Stands before title and note: a picture, or an icon in the colour of its category. */
  photo?: string;
  /**
   * Counts only without a `photo`.
   */
  icon?: string;
  category?: string;
}

/**
 * The keys are the class names of the outputs. Only blocks with two or more outputs get these
 * labels.
 */
const ANSWERS: Record<string, string> = { output_1: 'ZUVEXAYES', output_2: 'ZUVEXANO' };
/** Pixels of movement below which a press is a click, as hands tremble. */
const STILL = 4;

/**
 * @fires blockSelected with the block that shall be set up
 * @fires flowUpdated with the whole flow
 */
@customElement('zux-draw-flow')
export class ZuxDrawFlow extends ZuxElement {
  static override styles = [baseStyles, iconButtonStyles, categoryBadgeStyles, drawFlowStyles];
  /**
   * A new `config` replaces the blocks, so edits last only if the owner has put the flow from
   * `flowUpdated` into it.
   */
  static override watchers: Watchers<ZuxDrawFlow> = { config: (flow) => flow.open() };

  /** The flow in its stored form. */
  @property({ attribute: false }) config?: unknown;
  /** The event that starts a new flow. */
  @property() start: 'click' | 'itemselect' = 'click';
  /**
   * Called for every block each time the blocks are rendered, so it should be quick and change
   * nothing.
   */
  @property({ attribute: false }) look: (data: BlockData) => BlockLook = ({ type }) => ({ title: type });
  @state() private zoom = 100;

  /**
   * Replaced and not changed in place, because `change` compares the blocks by identity.
   */
  private flow: OpenFlow = openFlow(undefined, 'click');
  /**
   * Unset until the library has loaded; until then, edits change only `flow`.
   */
  private graph?: GraphKit;
  /**
   * May still hold the id of a block that has been removed, so check it against `flow.blocks`
   * before use.
   */
  private selected?: string;
  /**
   * Where the last press began, for `onPressed` to compare with the place of the click.
   */
  private pressed = { x: 0, y: 0 };
  /**
   * True while this class itself changes the drawing, so that `takeOver` ignores the library's
   * events.
   */
  private isImporting = false;

  /** Adds a block after the selected one, or else at the end. Resolves with its id. */
  async addBlock(data: BlockData): Promise<string> {
    // With undefined, the default applies: the end of the way that begins at block 1.
    const after = this.selected && this.selected in this.flow.blocks ? this.selected : undefined;
    const { blocks, id } = addBlock(this.flow.blocks, data, after);
    // Set before `change`, because `draw` marks the selected block. A second call then adds below
    // this one, so several calls in a row keep their order.
    this.selected = id;
    this.change(blocks);
    return id;
  }

  /**
   * Replaces the whole `config` of the block and keeps its type and title. An unknown id changes
   * nothing and raises no event.
   */
  async updateNodeConfig(id: string | number, config: object): Promise<void> {
    const block = this.flow.blocks[id];
    if (block) this.change({ ...this.flow.blocks, [id]: { ...block, data: { ...block.data, config } } });
  }

  protected open(): void {
    this.flow = openFlow(this.config, this.start);
    this.draw();
  }

  /** Zooms so that the whole flow can be seen. */
  fit(): void {
    const { graph, clientWidth, clientHeight } = this;
    const blocks = [...this.renderRoot.querySelectorAll<HTMLElement>('.drawflow-node')];
    // Without blocks, the minimum would be Infinity; an element without width would give a
    // negative zoom.
    if (!graph || !blocks.length || !clientWidth) return;
    const left = Math.min(...blocks.map(({ offsetLeft }) => offsetLeft));
    const top = Math.min(...blocks.map(({ offsetTop }) => offsetTop));
    const width = Math.max(...blocks.map((block) => block.offsetLeft + block.offsetWidth)) - left;
    const height = Math.max(...blocks.map((block) => block.offsetTop + block.offsetHeight)) - top;
    // Leaves 32 pixels on each side and never enlarges. A flow 600 wide in an element 464 wide
    // gives 400 / 600 = 0.67, which the next line rounds down to 0.6 so that it still fits, if the
    // height allows it.
    const room = Math.min((clientWidth - 64) / width, (clientHeight - 64) / height, 1);
    const zoom = Math.max(Math.floor(room * 10) / 10, graph.zoom_min);
    // The library scales the canvas position by the ratio of the new zoom to the last one. With
    // both equal, the position set below stays as it is.
    graph.zoom = graph.zoom_last_value = zoom;
    // Centres the flow across; its top goes 32 pixels below the edge. The places of blocks count
    // before zooming, hence `left * zoom`.
    graph.canvas_x = (clientWidth - width * zoom) / 2 - left * zoom;
    graph.canvas_y = 32 - top * zoom;
    graph.zoom_refresh();
  }

  protected override componentWillLoad(): void {
    this.open();
  }

  /**
   * The library needs the `.canvas` element, which exists only after the first render.
   */
  protected override componentDidLoad(): void {
    void this.startKit();
  }

  private async startKit(): Promise<void> {
    // Loaded on demand; the import at the top is only a type and loads nothing.
    const { GraphKit } = await import('./graph-kit');
    const graph = new GraphKit(this.renderRoot.querySelector('.canvas') as HTMLElement);
    this.graph = graph;
    graph.start();
    graph.on('nodeSelected', (id) => (this.selected = id));
    graph.on('nodeUnselected', () => (this.selected = undefined));
    graph.on('zoom', () => (this.zoom = Math.round(graph.zoom * 100)));
    graph.on('nodeMoved', () => this.takeOver());
    graph.on('connectionRemoved', () => this.takeOver());
    graph.on('connectionCreated', ({ output_id, output_class, input_id }) => {
      // Each output leads to only one block: a new line replaces the old one.
      const { outputs } = this.drawn[output_id];
      // Removing a line raises `connectionRemoved`, which would report a half-finished change. If
      // 1 leads to 2 and gets a line to 5, the line to 2 goes, and `flowUpdated` is raised once.
      this.isImporting = true;
      // A copy, because removing a line changes the list itself.
      for (const { node, output = '' } of [...outputs[output_class].connections])
        if (String(node) !== input_id) graph.removeSingleConnection(output_id, node, output_class, output);
      this.isImporting = false;
      this.takeOver();
    });
    // Blocks may have been added while the library loaded.
    this.draw();
    // Needs the drawn blocks, as it measures them.
    this.fit();
  }

  /**
   * The drawing always uses the name 'Home', whatever the part is called in the stored flow;
   * `flow.part` keeps that name for `closeFlow`.
   */
  private get drawn(): Record<string, DrawnNode> {
    return this.graph?.drawflow.drawflow['Home'].data ?? {};
  }

  /** Takes over what the user has changed in the drawing itself. */
  private takeOver(): void {
    if (this.isImporting) return;
    // A deep copy, as the library goes on changing its own objects. Nothing is drawn again: the
    // drawing already shows the change.
    this.flow = { ...this.flow, blocks: structuredClone(this.drawn) as OpenFlow['blocks'] };
    this.tell();
  }

  private change(blocks: OpenFlow['blocks']): void {
    // `removeBlock` returns the same blocks if there is nothing to remove, such as for the first
    // block; then no event is raised.
    if (blocks === this.flow.blocks) return;
    this.flow = { ...this.flow, blocks };
    this.draw();
    this.tell();
  }

  private tell(): void {
    this.emit('flowUpdated', closeFlow(this.config, this.flow));
  }

  /**
   * Imports the whole graph again for each change. The selected elements are forgotten first,
   * since the import replaces them, and the selected block is then found again by its id.
   */
  private draw(): void {
    const { graph, flow, selected } = this;
    if (!graph) return;
    this.isImporting = true;
    graph.node_selected = graph.connection_selected = null;
    graph.import({ drawflow: { Home: { data: flow.blocks } } });
    this.isImporting = false;
    this.drawBlocks();
    const element = selected ? this.renderRoot.querySelector<HTMLElement>(`#node-${selected}`) : null;
    element?.classList.add('selected');
    graph.node_selected = element;
  }

  /**
   * The library draws blocks without content, and Lit fills them here. Later calls update the same
   * content, so new texts need no new import.
   */
  private drawBlocks(): void {
    for (const [id, { data, outputs }] of Object.entries(this.flow.blocks)) {
      const element = this.renderRoot.querySelector<HTMLElement>(`#node-${id}`);
      const content = element?.querySelector<HTMLElement>('.drawflow_content_node');
      if (!element || !content) continue;
      render(this.renderBlock(id, data), content);
      if (Object.keys(outputs).length < 2) continue;
      // The second class of a port is its name, such as `output_1`.
      for (const port of element.querySelectorAll<HTMLElement>('.output'))
        port.dataset['label'] = translateKey(ANSWERS[port.classList[1]]);
    }
  }

  private renderBlock(id: string, data: BlockData) {
    const { title, note, photo, icon, category } = this.look(data);
    const picture = html`
      <img src=${photo ?? ''} alt="" />
    `;
    const remove = (event: Event): void => {
      event.stopPropagation();
      this.removeBlock(id);
    };
    // Focus selects too, so with the keyboard a new block goes below the focused one. On the first
    // block the Delete key has no effect, as `removeBlock` keeps it.
    return html`
      <button
        type="button"
        class="open"
        @click=${(event: MouseEvent) => this.onPressed(id, event)}
        @focus=${() => (this.selected = id)}
        @keydown=${({ key }: KeyboardEvent) => key === 'Delete' && this.removeBlock(id)}
      >
        ${photo ? picture : categoryBadge(icon, category)}
        <span class="words">
          <strong>${title}</strong>
          <small>${note}</small>
        </span>
      </button>
      ${isStart({ data }) ? nothing : iconButton({ icon: 'delete', label: `${translateKey('DELETE')}: ${title}`, cssClass: 'delete', action: remove })}
    `;
  }

  private removeBlock(id: string): void {
    this.change(removeBlock(this.flow.blocks, id));
  }

  /** Opens the settings of a block, unless the press has moved it. */
  private onPressed(id: string, { detail, clientX, clientY }: MouseEvent): void {
    // A click from the keyboard has `detail` 0 and no useful place, so it always counts as a
    // press. A pointer moved by 3 and 4 pixels has gone 5 and carried the block; one moved by 2
    // and 3 has gone 3.6 and opens it.
    const isCarried = detail > 0 && Math.hypot(clientX - this.pressed.x, clientY - this.pressed.y) > STILL;
    const block = this.flow.blocks[id];
    if (!isCarried && block && !isStart(block)) this.emit('blockSelected', { id, data: block.data });
  }

  /**
   * Runs for presses on blocks as well, before their click, so `onPressed` compares with the right
   * place.
   */
  private readonly onPress = ({ clientX: x, clientY: y, currentTarget }: PointerEvent): void => {
    this.pressed = { x, y };
    // Lines take no focus: the Delete key would still remove the block that was pressed before.
    (currentTarget as HTMLElement).focus({ preventScroll: true });
  };

  private readonly onWheel = (event: WheelEvent): void => {
    const { graph } = this;
    // With Ctrl, the wheel zooms, which the library does itself.
    if (!graph || event.ctrlKey) return;
    event.preventDefault();
    graph.canvas_x -= event.deltaX;
    graph.canvas_y -= event.deltaY;
    graph.zoom_refresh();
  };

  /**
   * Takes the place of the library's own keys, which `GraphKit` turns off. It acts only if the
   * canvas itself has the focus; in a block, Delete belongs to the block. The removed line comes
   * back through `connectionRemoved` to `takeOver`.
   */
  private readonly onKey = ({ key, target }: KeyboardEvent): void => {
    const isLine = (target as Element).matches('.parent-drawflow') && this.graph?.connection_selected;
    if (isLine && (key === 'Delete' || key === 'Backspace')) this.graph?.removeConnection();
  };

  protected override updated(): void {
    // An update may mean that texts have arrived, or another language.
    if (this.graph) this.drawBlocks();
  }

  /**
   * The canvas has no content in the template, so a new render leaves alone what the library has
   * drawn in it.
   */
  protected override render() {
    return html`
      <div class="canvas" @pointerdown=${this.onPress} @wheel=${this.onWheel} @keydown=${this.onKey}></div>
      <div class="zoom">
        ${iconButton({ icon: 'minus', label: translateKey('ZOOMOUT'), action: () => this.graph?.zoom_out() })}
        <output>${this.zoom} %</output>
        ${iconButton({ icon: 'plus', label: translateKey('ZOOMIN'), action: () => this.graph?.zoom_in() })}
        ${iconButton({ icon: 'minimize', label: translateKey('SHOWALL'), action: () => this.fit() })}
      </div>
    `;
  }
}

declare global {
  interface HTMLElementTagNameMap {
    'zux-draw-flow': Raising<
      ZuxDrawFlow,
      {
        blockSelected: { id: string; data: Given };
        flowUpdated: object;
      }
    >;
  }
}
