/** The part of the graph library that the client uses; the library has no types of its own. */
declare module 'drawflow' {
  export interface Connection {
    node: string;
    /** For the connection of an output: the input to which it leads. */
    output?: string;
    /** For the connection of an input: the output from which it comes. */
    input?: string;
  }

  export interface DrawnNode {
    id: number;
    name: string;
    data: object;
    class: string;
    html: string;
    typenode: boolean;
    inputs: Record<string, { connections: Connection[] }>;
    outputs: Record<string, { connections: Connection[] }>;
    pos_x: number;
    pos_y: number;
  }

  interface ConnectionEvent {
    output_id: string;
    input_id: string;
    output_class: string;
    input_class: string;
  }

  export default class Drawflow {
    constructor(container: HTMLElement);
    protected readonly container: HTMLElement;
    precanvas: HTMLElement;
    drawflow: { drawflow: Record<string, { data: Record<string, DrawnNode> }> };
    node_selected: HTMLElement | null;
    connection_selected: SVGElement | null;
    zoom: number;
    zoom_min: number;
    zoom_last_value: number;
    force_first_input: boolean;
    canvas_x: number;
    canvas_y: number;
    mouse_x: number;
    mouse_y: number;
    start(): void;
    import(graph: object, notify?: boolean): void;
    on(event: 'connectionCreated', listener: (event: ConnectionEvent) => void): void;
    on(event: 'nodeMoved' | 'nodeSelected', listener: (id: string) => void): void;
    on(event: 'connectionRemoved' | 'nodeUnselected' | 'zoom', listener: () => void): void;
    zoom_in(): void;
    zoom_out(): void;
    zoom_refresh(): void;
    removeConnection(): void;
    removeSingleConnection(from: string, to: string, output: string, input: string): boolean;
    protected key(event: KeyboardEvent): void;
    protected contextmenu(event: Event): void;
    protected dragEnd(event: MouseEvent | TouchEvent): void;
    protected updateConnectionNodes(id: string): void;
    protected createCurvature(fromX: number, fromY: number, toX: number, toY: number): string;
  }
}
