import { FormFieldType } from '@helpers/field-types';
import type { FormField } from '../form-field';
import { type Pages, type RenderedForm, datasetFilterModelOf, fieldOfFirstPage, filterModelOf } from './form-hooks';

/** Width and height of a tile, in twelfths of the page's width. */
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

/** The collections that tiles can list and open. Each needs a row in the `recordOpeners` of a feature. */
// prettier-ignore
export const tileCollections = [
  'missiondescriptions', 'missions', 'missiondatas', 'locations', 'dashboards', 'feeds', 'questions', 'plans', 'photos', 'files',
  'memos', 'notes', 'contacts', 'calendarEvents',
];
/** The collections in which an action can look for records that refer to the one in the tile's list. */
export const actionCollections = ['missions', 'missiondatas'];

/** The size of a tile's picture, in pixels for each twelfth. */
const PIXELS = 30;

interface TileData {
  collectionName?: string;
  customModel?: { name?: string };
  query?: unknown;
  entityId?: string;
}

/** Cuts the picture to the new size of the tile. */
export function onTileLayoutChange(value: unknown, data: TileData, _field: FormField, pages: Pages, form: RenderedForm): void {
  const [, width, height] = /^layout(\d+)x(\d+)$/.exec(String(value)) ?? ['', '12', '12'];
  const photo = pages[0]?.items.find(({ type }) => type === FormFieldType.photo);
  const size = { crop: 'square', maxWidth: Number(width) * PIXELS, maxHeight: Number(height) * PIXELS };
  offerCollection(data.collectionName, pages, form);
  offerDataset(data.customModel, pages, form);
  if (photo) form.forceFieldUpdate(Object.assign(photo, size));
}

/** Query and record refer to the collection of the tile: when another one is chosen, they are removed. */
export function onTileCollectionChange(
  value: unknown,
  data: TileData,
  _field: FormField,
  pages: Pages,
  form: RenderedForm,
): void {
  delete data.query;
  delete data.entityId;
  offerCollection(value, pages, form);
}

export function onTileDatasetChange(value: unknown, data: TileData, _field: FormField, pages: Pages, form: RenderedForm): void {
  delete data.query;
  offerDataset(value, pages, form);
}

function offerCollection(collectionName: unknown, pages: Pages, form: RenderedForm): void {
  if (!collectionName || typeof collectionName !== 'string') return;
  const query = fieldOfFirstPage(pages, 'query');
  const entity = fieldOfFirstPage(pages, 'entityId');
  if (query) form.forceFieldUpdate(Object.assign(query, { model: filterModelOf(collectionName) }));
  if (entity) form.forceFieldUpdate(Object.assign(entity, { collectionName }));
}

function offerDataset(dataset: unknown, pages: Pages, form: RenderedForm): void {
  const name = (dataset as TileData['customModel'])?.name;
  const query = name && fieldOfFirstPage(pages, 'query');
  if (query) form.forceFieldUpdate(Object.assign(query, { model: datasetFilterModelOf(name) }));
}
