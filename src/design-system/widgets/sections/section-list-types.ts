/** The sections and items that a list of sections shows. The page keeps the records, and finds them again by the ids in events. */
import { compactList } from '@helpers/objects';
import { plainText } from '@helpers/plain-text';
import { translateStoredText } from '@helpers/text';
import { words } from '@helpers/words';
import type { AvatarUser } from '../zux-avatar';

export interface SectionItem {
  /** The id by which the list recognises the item when the page sets new objects. */
  _id?: string;
  /** May contain markup. */
  title?: string;
  /** Plain text, without markup. */
  text?: string;
  /** A last line under the item, for example about its state. */
  note?: string;
  user?: AvatarUser;
  columns?: { icon?: string; color?: string; value?: string | number | null }[];
  /** With `false`, the item can't be ticked. */
  isSelectable?: boolean;
  /** The name by which the page finds the section again. */
  name?: string;
  data?: unknown;
}

export interface Section {
  uid?: string | null;
  title: string;
  items?: SectionItem[];
  /** With `false`, the section can't be moved. */
  isSortable?: boolean;
  /** With `false`, the section has no menu. */
  hasActions?: boolean;
  /** The element in which the list shows the section. */
  el?: Element;
}

export interface SectionItemAction {
  text: string;
  icon?: string;
  handler: (item: SectionItem) => unknown;
  visible?: (item: SectionItem) => boolean;
}

export interface SectionItemMove {
  item: SectionItem;
  sectionFrom: Section;
  sectionTo: Section;
  indexFrom: number;
  indexTo: number;
}

/** Whether the text, which `plainText` has made, is in one of the values that an item shows, or in the name of its user. */
export function itemMatches({ columns, title, text, user }: SectionItem, wanted: string): boolean {
  const names = [compactList([user?.firstName, user?.lastName]).join(' '), user?.username];
  const values = [...(columns ?? []).map(({ value }) => value), title, text, ...names];
  return values.some((value) => (value || value === 0) && plainText(words(translateStoredText(String(value)))).includes(wanted));
}
