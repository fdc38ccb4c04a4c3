/** The texts of the library for tables, under the library's own names. */
import { translateKey } from '@helpers/texts';

/**
 * The same ending may serve two slots, as FILTEROOO does for `filterOoo` and `ariaFilterMenuOpen`.
 */
const TEXTS: Record<string, string> = {
  contains: 'CONTAINS',
  equals: 'EQUALS',
  startsWith: 'STARTSWITH',
  endsWith: 'ENDSWITH',
  lessThan: 'LESSTHAN',
  greaterThan: 'GREATERTHAN',
  before: 'BEFORE',
  after: 'AFTER',
  filterOoo: 'FILTEROOO',
  noRowsToShow: 'NOROWSTOSHOW',
  ariaFilterMenuOpen: 'FILTEROOO',
  ariaSortableColumn: 'SORTCOLUMN',
  ariaFilterColumn: 'FILTERCOLUMN',
  ariaRowToggleSelection: 'TOGGLEROW',
};

/**
 * Puts AGGRID before each ending, so `contains` asks for AGGRIDCONTAINS. It translates at each
 * call, not when the module loads.
 */
export const gridTexts = (): Record<string, string> =>
  Object.fromEntries(Object.entries(TEXTS).map(([slot, name]) => [slot, translateKey(`AGGRID${name}`)]));
