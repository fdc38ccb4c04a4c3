/** What a list of sections shows. Its owner keeps the records, and finds them back in its events. */
import { compactList } from '../../foundation/helpers/objects';
import type { AvatarUser } from '../zux-avatar';

export interface SectionItem {
  /** What it is known by when its owner hands over new objects. */
  _id?: string;
  /** Markup. */
  title?: string;
  /** Plain text. */
  text?: string;
  /** How it goes, under all else. */
  note?: string;
  user?: AvatarUser;
  columns?: { icon?: string; color?: string; value?: string | number | null }[];
  /** False for an item that cannot be ticked. */
  isSelectable?: boolean;
  /** What its owner knows it by. */
  name?: string;
  data?: unknown;
}

export interface Section {
  uid?: string | null;
  title: string;
  items?: SectionItem[];
  /** False for a section that keeps its place. */
  isSortable?: boolean;
  /** False for a section without a menu. */
  hasActions?: boolean;
  /** Where the list shows it. */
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

/** True when a text stands in what an item shows or in the name of its user. */
export function itemMatches({ columns, title, text, user }: SectionItem, pattern: RegExp): boolean {
  const names = [compactList([user?.firstName, user?.lastName]).join(' '), user?.username];
  const values = [...(columns ?? []).map(({ value }) => value), title, text, ...names];
  return values.some((value) => (value || value === 0) && pattern.test(String(value)));
}
