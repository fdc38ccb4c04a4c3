/** What stands in a long list that is drawn by somebody else: the items, and what comes before and behind each of them. */
import type { Taker } from '../../foundation/helpers/taker';

export interface VirtualCell {
  type: 'item' | 'header' | 'footer';
  value: unknown;
  /** Of the item that it belongs to. */
  index: number;
}

/** A cell near what is seen, with its place in the list in pixels. */
export interface VirtualNode {
  cell: VirtualCell;
  top: number;
}

/** Nothing where there is no header or footer. */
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
