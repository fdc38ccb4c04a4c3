/** What the side menu and its panel show, and the accordion that draws it. */
import { type TemplateResult, html, nothing } from 'lit';
import { isDarkTheme } from '../../foundation/helpers/colors';
import type { TagElement } from '../render-tag';
import './zux-accordion';
import type { AccordionEntry } from './zux-accordion';

/** So many stand on a line of the menu. */
const MOST_CHARACTERS = 23;
const ARROWS: [string, string] = ['arrow-down', 'arrow-up'];

export interface WebMenuItem {
  /** A key or a finished text. */
  text: string;
  icon?: string;
  color?: string;
  iconColor?: string;
  handler?: (event?: Event) => unknown;
  subMenu?: WebMenuItem[];
  hasDivider?: boolean;
  /** A number is counted, anything else that is set shows a dot. */
  notif?: unknown;
  /** The current page. */
  selected?: boolean;
  badge?: TagElement | null;
  tagElements?: TagElement | null;
  /** Only false hides the entry. */
  isVisible?: () => boolean | void;
  /** What the application keeps with it, such as the route. */
  [name: string]: unknown;
}

export const visibleEntries = (entries?: WebMenuItem[] | null): WebMenuItem[] =>
  (entries ?? []).filter((entry) => entry.isVisible?.() !== false);

/** An entry also counts as current while the page is one of those below it. */
export const holdsCurrentPage = ({ selected, subMenu }: WebMenuItem): boolean =>
  Boolean(selected || subMenu?.some((entry) => entry.selected));

const toAccordionEntry = (entry: WebMenuItem, selected: boolean): AccordionEntry => {
  const { text: title, icon, color, iconColor, handler, hasDivider, notif, badge, tagElements } = entry;
  return { title, icon, color, iconColor, handler, hasDivider, notif, badge, tagElements, selected };
};

/** An accordion of the entries, with those of their sub-menus inside. `isSelected` is asked at the top level. */
export function renderEntries(
  entries: WebMenuItem[],
  isNested = false,
  isSelected: (entry: WebMenuItem, index: number) => boolean = ({ selected }) => Boolean(selected),
): TemplateResult | typeof nothing {
  if (!entries.length) return nothing;
  return html`
    <zux-accordion
      class="${isNested ? 'side-menu-sub' : 'side-menu'} ${isDarkTheme() ? 'dark-mode' : ''}"
      .entries=${entries.map((entry, index) => toAccordionEntry(entry, isSelected(entry, index)))}
      .iconPairRight=${ARROWS}
      .isSubMenu=${isNested}
      .maxTitleCharacters=${MOST_CHARACTERS}
    >
      ${entries.map(({ text, subMenu }) => {
        const below = visibleEntries(subMenu);
        return below.length
          ? html`
              <div slot=${text}>${renderEntries(below, true)}</div>
            `
          : nothing;
      })}
    </zux-accordion>
  `;
}
