/** The blocks from which authors put together pages and steps. */
import type { BlockData } from '@design-system/widgets/flow/flow-edits';
import type { BlockLook } from '@design-system/widgets/flow/zux-draw-flow';
import type { PaletteBlock } from '@forms/creator/zux-form-creator-field-selector';
import type { Tile } from '@models/tile.model';
import type { Feature } from '@shell/utils/feature';

export interface TileBlock extends PaletteBlock {
  type: string;
  config?: Partial<Tile>;
  /** Whether the block is added at once, because it has no form. */
  autoAdd?: boolean;
}

export const TILE_CATEGORIES = ['tiles', 'lists', 'content', 'widgets'];

const TILES: TileBlock[] = [
  { type: 'page', icon: 'pages', category: 'tiles' },
  { type: 'url', icon: 'link', category: 'tiles' },
  { type: 'entity', icon: 'document', category: 'tiles' },
  { type: 'button', icon: 'toggle', category: 'tiles' },
  { type: 'grid', icon: 'list', category: 'lists', config: { isFramed: true } },
  { type: 'dataset', icon: 'database', category: 'lists', config: { isFramed: true } },
  { type: 'text', icon: 'text-predefined', category: 'content' },
  { type: 'chart', icon: 'chart', category: 'content' },
  { type: 'chat', icon: 'chat', category: 'content', autoAdd: true },
  { type: 'updatebanner', icon: 'download', category: 'content', autoAdd: true },
  { type: 'waitlistgrid', icon: 'virtual-queuing', category: 'content', autoAdd: true },
].map((block) => ({ ...block, title: block.type.toUpperCase() }));

/** Widgets that are among the blocks above already, under other names. */
const IN_CONTENT = ['ZUVEXACHAT', 'VIRTUALQUEUING'];

/** The blocks for pages: those above, and the widgets of the phone's home page. */
export function tileBlocks(features: readonly Feature[]): TileBlock[] {
  const widgets = features
    .flatMap(({ homeWidgets = [] }) => homeWidgets)
    .filter(({ mobile, name }) => mobile && !IN_CONTENT.includes(name))
    .sort((one, other) => one.position - other.position);
  return [...TILES, ...widgets.map(({ name, icon }) => ({ type: name, title: name, icon, category: 'widgets', autoAdd: true }))];
}

export const FLOW_CATEGORIES = ['showandask', 'goods', 'data'];

const flowBlock = (type: string, icon: string, category: string): TileBlock => ({
  type,
  icon,
  category,
  title: type.toUpperCase(),
});

export const FLOW_BLOCKS = [
  flowBlock('openform', 'note', 'showandask'),
  flowBlock('openconfirm', 'question', 'showandask'),
  flowBlock('openactionsheet', 'list', 'showandask'),
  flowBlock('openalert', 'message', 'showandask'),
  flowBlock('openmodal', 'pages', 'showandask'),
  flowBlock('openscan', 'scan', 'goods'),
  flowBlock('fetchdata', 'database-search', 'data'),
  flowBlock('savetodb', 'save', 'data'),
];

/** How the drawing shows a step: with the text that it asks, or the dataset that it uses. */
export function lookOfBlock(
  { type, config }: BlockData,
  start: { title: string; photo?: string; icon?: string },
  translate: (key: string) => string,
): BlockLook {
  const block = FLOW_BLOCKS.find((known) => known.type === type);
  const kind = translate(type.toUpperCase());
  if (!block) return { ...start, note: kind, icon: start.icon ?? 'play', category: 'tiles' };
  const { title, description, customModel } = (config ?? {}) as {
    title?: string;
    description?: string;
    customModel?: { title?: string };
  };
  const name = title || customModel?.title || description;
  return { title: name ? translate(name) : kind, note: name ? kind : '', icon: block.icon, category: block.category };
}
