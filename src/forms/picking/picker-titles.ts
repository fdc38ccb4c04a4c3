/** What a picker says of what it picks: the words of its title and its icon, by the kind of record. */
import { compactList } from '@design-system/foundation/helpers/objects';
import { translateKey } from '@design-system/foundation/helpers/texts';

interface Kind {
  /** Keys: to choose one, to choose several, one chosen, n chosen. */
  titles: readonly [string, string, string, string];
  icon?: string;
}

const titlesOf = (one: string, several: string): Kind['titles'] => [
  `SELECT${one}`,
  `SELECT${several}`,
  `SELECTED${one}`,
  `SELECTED${several}`,
];

const KINDS: Record<string, Kind> = {
  defaults: { titles: titlesOf('ITEM', 'ITEMS') },
  tags: { titles: titlesOf('TAG', 'TAGS'), icon: 'tag' },
  googlemaps: { titles: titlesOf('ADDRESS', 'ADDRESSES'), icon: 'map' },
  users: { titles: titlesOf('USER', 'USERS'), icon: 'user' },
  files: { titles: titlesOf('FILE', 'FILES'), icon: 'file' },
  products: { titles: titlesOf('PRODUCT', 'PRODUCTS'), icon: 'catalogue' },
  locations: { titles: titlesOf('STORE', 'STORES'), icon: 'store' },
  groups: { titles: titlesOf('GROUP', 'GROUPS'), icon: 'group' },
  missiondescriptions: {
    titles: ['SELECTCAMPAIGN', 'SELECTCAMPAIGNS2', 'SELECTEDCAMPAIGN', 'SELECTEDCAMPAIGNS'],
    icon: 'campaign',
  },
  tenants: { titles: titlesOf('COMPANY', 'COMPANIES'), icon: 'company' },
  emails: { titles: titlesOf('EMAIL', 'EMAILS'), icon: 'email' },
  catalogs: { titles: titlesOf('CATALOG', 'CATALOGS'), icon: 'catalogue' },
  markas: { titles: ['MARKAS', 'MARKAS', 'MARKAS', 'MARKAS'] },
  memos: { titles: titlesOf('MEMO', 'MEMOS') },
  plans: { titles: titlesOf('COURSE', 'COURSES'), icon: 'courses' },
};

/** Kinds that have only an icon of their own. */
const ICONS: Record<string, string> = {
  mediacapturedevices: 'camera',
  regex: 'scan',
  formfield: 'categories',
  scoring: 'scoring',
  hierarchy: 'categories',
  questions: 'todo-quelm',
  icons: 'image',
};

const kindOf = (entityType = ''): Kind | undefined => KINDS[entityType] ?? KINDS[`${entityType}s`];

export const pickerIcon = (entityType: string | undefined, otherwise?: string): string | undefined =>
  kindOf(entityType)?.icon ?? ICONS[entityType ?? ''] ?? otherwise;

const OBJECT_ID = /^[0-9a-f]{24}$/i;
export const isRecordId = (entry: unknown): boolean => typeof entry === 'string' && OBJECT_ID.test(entry);
/** A group that is known by its id alone has no name to count. */
const isNamed = (entry: unknown): boolean => !OBJECT_ID.test(String((entry as { title?: unknown }).title ?? entry));

/** How many of the chosen count: of groups those with a name. */
export function countPicked(entityType: string | undefined, chosen: readonly unknown[]): number {
  const entries = compactList(chosen);
  return entityType === 'groups' ? entries.filter(isNamed).length : entries.length;
}

/** "Choose users", "1 user chosen", "3 users chosen". `chosen`: the entries, or how many there are. */
export function pickerTitle(entityType: string | undefined, multiple: boolean, chosen: readonly unknown[] | number = 0): string {
  const { titles } = kindOf(entityType) ?? (KINDS['defaults'] as Kind);
  const n = typeof chosen === 'number' ? chosen : countPicked(entityType, chosen);
  if (!n) return translateKey(titles[multiple ? 1 : 0]);
  return translateKey(titles[n === 1 ? 2 : 3], { n });
}
