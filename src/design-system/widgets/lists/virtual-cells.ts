/** The cells of a long list that its page draws itself: items, headers before them and footers behind them. */
import type { Taker } from '@helpers/taker';

export interface VirtualCell {
  type: 'item' | 'header' | 'footer';
  value: unknown;
  /** The index of the item to which the cell belongs. */
  index: number;
}

/** A cell that has to be drawn, with its distance from the top of the list in pixels. */
export interface VirtualNode {
  cell: VirtualCell;
  top: number;
}

/** Returns nothing where an item has no header or footer. */
export type CellMaker = Taker<[item: unknown, index: number, items: readonly unknown[]]>;

export function cellsOf(items: readonly unknown[], header?: CellMaker, footer?: CellMaker): VirtualCell[] {
  return items.flatMap((item, index) => {
    const cell = (type: VirtualCell['type'], value: unknown): VirtualCell[] =>
      value === null || value === undefined ? [] : [{ type, value, index }];
    return [
      ...cell('header', header?.(item, index, items)),
      { type: 'item', value: item, index } satisfies VirtualCell,
      ...cell('footer', footer?.(item, index, items)),
    ];
  });
}
