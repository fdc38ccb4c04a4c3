/** The graph library, changed so that lines run downwards from block to block, and so that it works with fingers. */
import Drawflow from 'drawflow';

export class GraphKit extends Drawflow {
  /** A line may end anywhere on a block: its button lies over the dot. */
  override force_first_input = true;

  /** The blocks have keys and menus of their own. */
  protected override key(): void {}

  protected override contextmenu(event: Event): void {
    event.preventDefault();
  }

  /** After a touch, the library would look for the end of a line outside the shadow root. */
  protected override dragEnd(event: MouseEvent | TouchEvent): void {
    if (event.type !== 'touchend') return super.dragEnd(event);
    const { mouse_x: clientX, mouse_y: clientY } = this;
    const target = (this.container.getRootNode() as ShadowRoot).elementFromPoint(clientX, clientY) ?? this.container;
    super.dragEnd({ type: 'mouseup', clientX, clientY, target } as unknown as MouseEvent);
  }

  /** Draws lines to the places that blocks have in the layout: while the dialog moves in, the measured ones are wrong. */
  protected override updateConnectionNodes(id: string): void {
    for (const line of this.precanvas.querySelectorAll(`.connection.node_in_${id}, .connection.node_out_${id}`)) {
      const [, into = '', from = '', output = '', input = ''] = line.classList;
      const [start, end] = [this.placeOf(from.slice(9), output), this.placeOf(into.slice(8), input)];
      if (start && end) line.firstElementChild?.setAttribute('d', this.createCurvature(...start, ...end));
    }
  }

  protected override createCurvature(fromX: number, fromY: number, toX: number, toY: number): string {
    const bend = Math.max(Math.abs(toY - fromY) / 2, 24);
    return `M ${fromX} ${fromY} C ${fromX} ${fromY + bend}, ${toX} ${toY - bend}, ${toX} ${toY}`;
  }

  private placeOf(id: string, name: string): [x: number, y: number] | undefined {
    const block = this.precanvas.querySelector<HTMLElement>(`#${id}`);
    const port = block?.querySelector<HTMLElement>(`.${name}`);
    if (!block || !port) return undefined;
    let [x, y] = [port.offsetWidth / 2, port.offsetHeight / 2];
    for (let part: HTMLElement | null = port; part && part !== this.precanvas; part = part.offsetParent as HTMLElement | null) {
      x += part.offsetLeft;
      y += part.offsetTop;
    }
    return [x, y];
  }
}
