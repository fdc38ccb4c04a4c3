/** How many rows a page of a list has, and how high the rows of its data grid are. */
import type { GridSettings, Row } from './grid-inputs';

const PAGE_SIZE = 20;
const FRAMED_SIZE = 3;
const TILE = 120;
const MEDIA_TILES: Record<string, number | undefined> = { medium: 140, large: 290 };

export interface Area {
  width: number;
  height: number;
}

/** As many tiles as the window holds; else what the page says. `current` stays unless tiles change. */
export function pageSizeOf(list: GridSettings, area: Area, current = 0): number {
  const { collectionName, displayType, displaySize = '', isFramed, framedPageSize, pageSize } = list;
  if (isFramed) return framedPageSize || FRAMED_SIZE;
  const isPhotos = collectionName === 'photos';
  const isCells = displayType === 'card-cell' && (isPhotos || collectionName === 'files');
  const tile = isCells ? TILE : isPhotos && displayType === 'card-media' ? (MEDIA_TILES[displaySize] ?? TILE) : 0;
  const tiles = tile && Math.round(area.width / tile) * Math.round(area.height / tile);
  return tiles || current || pageSize || PAGE_SIZE;
}

// prettier-ignore
const ROW_HEIGHTS: [height: number, entityTypes: string][] = [
  [50, 'locationtypes'],
  [70, 'aclPermission groups pages filesFolders folders files'],
  [80, 'custommodels aclPermissionList aclRole campaignfilters geofilters hierarchy locations plans publicAPITokens scorms user users'],
  [90, 'tenants dashboards'],
  [74, 'missiondescriptions missiondescriptiontemplates tagGroups liveshoppings catalogs translations coursecategories notes contacts incentives customapps'],
  [85, 'aisles'],
  [115, 'productbatch products'],
];
const HEIGHT_BY_TYPE = new Map(ROW_HEIGHTS.flatMap(([height, types]) => types.split(' ').map((type) => [type, height])));
const HEIGHT_BY_CARD: Record<string, number | undefined> = { 'card-battle': 80, 'card-course-row': 130 };
const MISSION_HEIGHTS: Record<string, number | undefined> = { poll: 80, visit: 130 };
const ANSWER_HEIGHT = 80;
const WORKFLOW_HEIGHT = 100;

/** In pixels. `hasProducts`: the records are described by a catalog. */
export function rowHeightOf(list: GridSettings, entityType: string, record: Row, hasProducts = false): number {
  const { gridRowHeight = 0, entityRendererDisplayType = '', emptyState = '' } = list;
  if (gridRowHeight > 0) return gridRowHeight;
  const byCard = HEIGHT_BY_CARD[entityRendererDisplayType];
  if (byCard) return byCard;
  if (entityType === 'missions') return MISSION_HEIGHTS[emptyState] ?? 100;
  if (entityType === 'missiondatas') return answerHeight(record);
  return HEIGHT_BY_TYPE.get(entityType) ?? (hasProducts ? 115 : 94);
}

/** A table that was filled in shows all its rows. */
function answerHeight(record: Row): number {
  const tables = Object.values(record ?? {}).map((answer: Row) =>
    answer?.type === 'table' && Array.isArray(answer.value) && answer.value.length ? answer.value.length * ANSWER_HEIGHT + 20 : 0,
  );
  const hasWorkflow = [record, record?.mission, record?.missiondescription].some((part) => part?.hasWorkflow || part?.workflow);
  return Math.max(ANSWER_HEIGHT, hasWorkflow ? WORKFLOW_HEIGHT : 0, ...tables);
}
