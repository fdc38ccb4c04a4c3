/** What a picker says of what it picks: the words of its title and its icon, by the kind of record. */
import { rulesOf } from '@contract/collections';
import { isRecordId } from '@design-system/foundation/helpers/ids';
import { compactList } from '@design-system/foundation/helpers/objects';
import { translateKey } from '@design-system/foundation/helpers/texts';

/** Keys: to choose one, to choose several, one chosen, n chosen. */
type Titles = readonly [string, string, string, string];

const titlesOf = ([one, several]: readonly [string, string]): Titles => [
  `SELECT${one}`,
  `SELECT${several}`,
  `SELECTED${one}`,
  `SELECTED${several}`,
];

/** What is chosen but is no collection, or has titles that follow no rule; all else stands in the row of the collection. */
const TITLES: Partial<Record<string, Titles>> = {
  missiondescriptions: ['SELECTCAMPAIGN', 'SELECTCAMPAIGNS2', 'SELECTEDCAMPAIGN', 'SELECTEDCAMPAIGNS'],
  emails: titlesOf(['EMAIL', 'EMAILS']),
  markas: ['MARKAS', 'MARKAS', 'MARKAS', 'MARKAS'],
};

const ICONS: Partial<Record<string, string>> = {
  emails: 'email',
  mediacapturedevices: 'camera',
  regex: 'scan',
  formfield: 'categories',
  scoring: 'scoring',
};

/** Callers name one record or many. */
function findKind<T>(entityType: string | undefined, find: (name: string) => T | undefined): T | undefined {
  return entityType ? (find(entityType) ?? find(`${entityType}s`)) : undefined;
}

export const pickerIcon = (entityType: string | undefined, otherwise?: string): string | undefined =>
  findKind(entityType, (name) => ICONS[name] ?? rulesOf(name)?.icon) ?? otherwise;

/** A group that is known by its id alone has no name to count. */
const isNamed = (entry: unknown): boolean => !isRecordId((entry as { title?: unknown }).title ?? entry);

/** How many of the chosen count: of groups those with a name. */
export function countPicked(entityType: string | undefined, chosen: readonly unknown[]): number {
  const entries = compactList(chosen);
  return entityType === 'groups' ? entries.filter(isNamed).length : entries.length;
}

/** "Choose users", "1 user chosen", "3 users chosen". `chosen`: the entries, or how many there are. */
export function pickerTitle(entityType: string | undefined, multiple: boolean, chosen: readonly unknown[] | number = 0): string {
  const words = findKind(entityType, (name) => rulesOf(name)?.words) ?? ['ITEM', 'ITEMS'];
  const titles = findKind(entityType, (name) => TITLES[name]) ?? titlesOf(words);
  const n = typeof chosen === 'number' ? chosen : countPicked(entityType, chosen);
  if (!n) return translateKey(titles[multiple ? 1 : 0]);
  return translateKey(titles[n === 1 ? 2 : 3], { n });
}
