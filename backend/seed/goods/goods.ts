/*
 * Chooses the goods table for an edition: “tolvarin” gets the Marigold goods, any other edition
 * the Quill goods.
 */
import type { DemoTenant } from '../../backend';
import type { GoodsTable } from './goods-table';
import { marigoldGoods } from './marigold.goods';
import { quillGoods } from './quill.goods';

export function goodsOf(edition: DemoTenant['edition']): GoodsTable {
  return edition === 'tolvarin' ? marigoldGoods : quillGoods;
}
