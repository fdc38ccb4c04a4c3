import { FormFieldType } from '@design-system/foundation/helpers/field-types';
import type { FormField } from '../form-field';
import { type Pages, type RenderedForm, datasetFilterModelOf, fieldOfFirstPage, filterModelOf } from './form-hooks';

/** Width by height of a tile, in twelfths of the page's width. */
export const tileLayouts = [
  'layout12x12',
  'layout12x6',
  'layout12x3',
  'layout6x12',
  'layout6x6',
  'layout6x3',
  'layout4x12',
  'layout4x6',
  'layout4x3',
];

/** Pixels of a tile's picture for each twelfth. */
const PIXELS = 30;

interface TileData {
  collectionName?: string;
  customModel?: { name?: string };
}

/** A tile's picture is cut to the size of the tile. */
export function onTileLayoutChange(value: unknown, data: TileData, _field: FormField, pages: Pages, form: RenderedForm): void {
  const [, width, height] = /^layout(\d+)x(\d+)$/.exec(String(value)) ?? ['', '12', '12'];
  const photo = pages[0]?.items.find(({ type }) => type === FormFieldType.photo);
  const size = { crop: 'square', maxWidth: Number(width) * PIXELS, maxHeight: Number(height) * PIXELS };
  onTileCollectionChange(data.collectionName, data, _field, pages);
  onTileDatasetChange(data.customModel, data, _field, pages);
  if (photo) form.forceFieldUpdate(Object.assign(photo, size));
}

/** The query and the record are chosen from the tile's collection. */
export function onTileCollectionChange(value: unknown, _data: TileData, _field: FormField, pages: Pages): void {
  if (!value || typeof value !== 'string') return;
  const query = fieldOfFirstPage(pages, 'query');
  const entity = fieldOfFirstPage(pages, 'entityId');
  if (query) Object.assign(query, { model: filterModelOf(value) });
  if (entity) entity.collectionName = value;
}

export function onTileDatasetChange(value: unknown, _data: TileData, _field: FormField, pages: Pages): void {
  const name = (value as TileData['customModel'])?.name;
  const query = name && fieldOfFirstPage(pages, 'query');
  if (query) Object.assign(query, { model: datasetFilterModelOf(name) });
}
