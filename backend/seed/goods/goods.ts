import type { DemoTenant } from '../../backend';
import { marigoldGoods } from './marigold.goods';
import { quillGoods } from './quill.goods';

export type Good = readonly [title: string, drawing: string, colour: string, price: number, line: string];
/** By catalogue and kind. */
export type GoodsTable = Record<string, Record<string, readonly Good[]>>;

export function goodsOf(edition: DemoTenant['edition']): GoodsTable {
  return edition === 'tolvarin' ? marigoldGoods : quillGoods;
}
