/** Selects and sorts the records that a list shows. */
import { filterItemsByText } from '@helpers/filter-items';
import { isRecordId } from '@helpers/ids';
import type { Selection } from '@helpers/selection';
import type { GridProperties } from './grid-properties';
import type { GridItem } from './grid-types';

type Settings = Pick<
  GridProperties,
  | 'chosenOnly'
  | ('items' | 'selectedTab' | 'entityType' | 'isLocal' | 'isFormField' | 'dynamicOrdering' | 'pageSize')
  | ('allowCustomTag' | 'idOnlyInitialSelection' | 'idAttributeName')
>;

/** Whether an entry has a name, and not just an id. */
export function hasName(entry: GridItem): boolean {
  return !isRecordId(entry?.title ?? entry?._id ?? entry);
}

/** The record is still being loaded, or no longer exists. */
const isBareId = (record: GridItem): boolean => Object.keys(record).length === 1 && !hasName(record);

/** `opened` is the selection at the time when the list was opened. */
export function shownItems(list: Settings, searchText: string, opened: Selection<GridItem>): GridItem[] {
  const { selectedTab, entityType, isLocal, isFormField } = list;
  const given = list.chosenOnly ?? list.items ?? [];
  if (selectedTab?.filterItemsFn) return given.filter(selectedTab.filterItemsFn);
  let items = list.dynamicOrdering && !searchText && !list.chosenOnly ? chosenFirst(list, given, opened) : given;
  if (isLocal && isFormField && searchText) items = filterItemsByText(items, searchText);
  if (entityType === 'emails') items = typedFirst(items);
  return items.filter((item) => item !== null && item !== undefined && item._id !== null && item.tag !== null);
}

function chosenFirst(list: Settings, items: GridItem[], opened: Selection<GridItem>): GridItem[] {
  if (opened.isAllBut || !opened.count()) return items;
  const loaded = items.filter((item) => opened.has(item));
  const isMissing = loaded.length < opened.count() && loaded.length < (list.pageSize ?? Infinity);
  const missing = isMissing ? opened.entries.filter((entry) => !loaded.some((item) => isSame(list, item, entry))) : [];
  return [
    ...missing.map((entry) => toRecord(list, entry)).filter((record) => !isBareId(record)),
    ...loaded,
    ...items.filter((item) => !opened.has(item)),
  ];
}

const idOf = ({ idAttributeName = '_id' }: Settings, entry: GridItem): GridItem => entry?.[idAttributeName] ?? entry;
const isSame = (list: Settings, one: GridItem, other: GridItem): boolean => idOf(list, one) === idOf(list, other);

/** For an id, the record that the page has set, or else a record with nothing but the id. */
function toRecord(list: Settings, entry: GridItem): GridItem {
  if (typeof entry === 'object') return entry;
  const known = list.allowCustomTag ? undefined : list.idOnlyInitialSelection?.find((record) => isSame(list, record, entry));
  return known ?? { _id: entry };
}

/** Typed email addresses are plain texts, and stand before people. */
function typedFirst(items: GridItem[]): GridItem[] {
  const typed = items.filter((item) => !item?._id).map((item) => (typeof item === 'string' ? { _id: item } : item));
  const all = [...typed, ...items.filter((item) => item?._id)];
  const seen = new Set<unknown>();
  return all.filter((item) => {
    const key = item?._id ?? item;
    return !seen.has(key) && seen.add(key);
  });
}
