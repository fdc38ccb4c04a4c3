/** The entries of the side menu and its panel, and the accordion in which they are drawn. */
import { type TemplateResult, html, nothing } from 'lit';
import { isDarkTheme } from '@helpers/colors';
import type { TagElement } from '../render-tag';
import './zux-accordion';
import type { AccordionEntry } from './zux-accordion';

/** The number of characters that fit into two lines of the menu. */
const MOST_CHARACTERS = 36;
const ARROWS: [string, string] = ['arrow-down', 'arrow-up'];

export interface WebMenuItem {
  /** A text key or a finished text. */
  text: string;
  icon?: string;
  color?: string;
  iconColor?: string;
  handler?: (event?: Event) => unknown;
  subMenu?: WebMenuItem[];
  hasDivider?: boolean;
  /** A number is shown as such; any other value shows a dot. */
  notif?: unknown;
  /** Marks the entry of the current page. */
  selected?: boolean;
  badge?: TagElement | null;
  tagElements?: TagElement | null;
  /** The entry is hidden only when this returns `false`. */
  isVisible?: () => boolean | void;
  /** Further data of the application, such as the route. */
  [name: string]: unknown;
}

export const visibleEntries = (entries?: WebMenuItem[] | null): WebMenuItem[] =>
  (entries ?? []).filter((entry) => entry.isVisible?.() !== false);

/** An entry is also marked when the current page is in its sub-menu. */
export const holdsCurrentPage = ({ selected, subMenu }: WebMenuItem): boolean =>
  Boolean(selected || subMenu?.some((entry) => entry.selected));

/** A company may call its own app like another entry. */
function slotOf({ text }: WebMenuItem, index: number, entries: readonly WebMenuItem[]): string {
  const before = entries.slice(0, index).filter((entry) => entry.text === text).length;
  return before ? `${text} ${before}` : text;
}

const toAccordionEntry = (entry: WebMenuItem, selected: boolean): AccordionEntry => {
  const { text: title, icon, color, iconColor, handler, hasDivider, notif, badge, tagElements } = entry;
  return { title, icon, color, iconColor, handler, hasDivider, notif, badge, tagElements, selected };
};

/** An accordion of the entries, with their sub-menus inside. `isSelected` is called for entries of the top level only. */
export function renderEntries(
  entries: WebMenuItem[],
  isNested = false,
  isSelected: (entry: WebMenuItem, index: number) => boolean = ({ selected }) => Boolean(selected),
): TemplateResult | typeof nothing {
  if (!entries.length) return nothing;
  return html`
    <zux-accordion
      class="${isNested ? 'side-menu-sub' : 'side-menu'} ${isDarkTheme() ? 'dark-mode' : ''}"
      .entries=${entries.map((entry, index) => ({
        ...toAccordionEntry(entry, isSelected(entry, index)),
        slot: slotOf(entry, index, entries),
      }))}
      .iconPairRight=${ARROWS}
      .isSubMenu=${isNested}
      .maxTitleCharacters=${MOST_CHARACTERS}
    >
      ${entries.map((entry, index) => {
        const below = visibleEntries(entry.subMenu);
        return below.length
          ? html`
              <div slot=${slotOf(entry, index, entries)}>${renderEntries(below, true)}</div>
            `
          : nothing;
      })}
    </zux-accordion>
  `;
}
