/**
 * The way to the renderers of list cells, in which readonly fields show their values too. They stand above the design
 * system, so the lists enter them here.
 */
/** Gives markup, in which it has escaped the values, or an element. */
export type CellRenderer = (params: Record<string, unknown>) => string | Node;
type Lookup = (name: string) => CellRenderer | undefined;

let lookup: Lookup | undefined;

export function provideCellRenderers(find: Lookup): void {
  lookup = find;
}

export const findCellRenderer = (name: string | undefined): CellRenderer | undefined => (name ? lookup?.(name) : undefined);
