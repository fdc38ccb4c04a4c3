/** The title and the icon of a picker, by the kind of record that it offers. */
import { rulesOf } from '@contract/collections';
import { isRecordId } from '@helpers/ids';
import { compactList } from '@helpers/objects';
import { translateKey } from '@helpers/texts';

/** The keys of the texts "choose one", "choose several", "one chosen" and "n chosen". */
type Titles = readonly [string, string, string, string];

const titlesOf = ([one, several]: readonly [string, string]): Titles => [
  `SELECT${one}`,
  `SELECT${several}`,
  `SELECTED${one}`,
  `SELECTED${several}`,
];

/**
 * The titles of kinds that are no collection, or whose titles do not follow the rule of `titlesOf`. For all others
 * `collections.ts` has the words.
 */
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

/** Finds a kind by the name of one record ("user") or of several ("users"). */
function findKind<T>(entityType: string | undefined, find: (name: string) => T | undefined): T | undefined {
  return entityType ? (find(entityType) ?? find(`${entityType}s`)) : undefined;
}

export const pickerIcon = (entityType: string | undefined, otherwise?: string): string | undefined =>
  findKind(entityType, (name) => ICONS[name] ?? rulesOf(name)?.icon) ?? otherwise;

/** Groups of which only the id is known have no name, so they are not counted. */
const isNamed = (entry: unknown): boolean => !isRecordId((entry as { title?: unknown }).title ?? entry);

/** The number of chosen entries. Only groups with a name are counted. */
export function countPicked(entityType: string | undefined, chosen: readonly unknown[]): number {
  const entries = compactList(chosen);
  return entityType === 'groups' ? entries.filter(isNamed).length : entries.length;
}

/** For example "Choose users", "1 user chosen" or "3 users chosen". `chosen` contains the chosen entries, or their number. */
export function pickerTitle(entityType: string | undefined, multiple: boolean, chosen: readonly unknown[] | number = 0): string {
  const words = findKind(entityType, (name) => rulesOf(name)?.words) ?? ['ITEM', 'ITEMS'];
  const titles = findKind(entityType, (name) => TITLES[name]) ?? titlesOf(words);
  const n = typeof chosen === 'number' ? chosen : countPicked(entityType, chosen);
  if (!n) return translateKey(titles[multiple ? 1 : 0]);
  return translateKey(titles[n === 1 ? 2 : 3], { n });
}
