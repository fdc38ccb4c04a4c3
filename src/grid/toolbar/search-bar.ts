/** The search field of a list. It reports the text after a pause in typing, and at once when Enter is pressed. */
import { html, nothing } from 'lit';
import '@design-system/foundation/fields/zux-form-input';
import type { ZuxFormInput } from '@design-system/foundation/fields/zux-form-input';
import { isWebHost } from '@helpers/device';
import { translateStoredText } from '@helpers/text';
import { isMap, renderAddressSearch } from '../modes/map';
import type { ZuxGridComponent } from '../zux-grid';
import { hasDisplaySwitch } from './display-menu';

const PAUSE = 1200;
/** A dropdown with fewer rows does not scroll, so it needs no search. */
const FEW = 8;

/**
 * An explicit showSearch wins, even when it is false. Without one, a framed list has no search and
 * a list on its own has one. forceHideSearch beats both.
 */
export const hasSearch = ({ showSearch, forceHideSearch, isFramed }: ZuxGridComponent): boolean =>
  !forceHideSearch && (showSearch ?? !isFramed);

export function renderSearchInput(grid: ZuxGridComponent): unknown {
  // The map is asked first, so its address search appears even where hasSearch would hide the
  // normal field.
  if (isMap(grid)) return renderAddressSearch(grid);
  if (!hasSearch(grid)) return nothing;
  const isWeb = isWebHost(grid);
  const { isAutoComplete, gridExtraOptions, gridIsExpanded, shown, searchBarPlaceholder } = grid;
  // Entries whose condition fails are false or undefined, and the filter before the join drops
  // them. With 8 rows the list gets 'no-dropdown-scroll', with none it gets 'empty' as well, and
  // with 9 it gets neither.
  const classes = [
    ...['search', isWeb ? 'web' : 'flex', !isAutoComplete && 'grid-search', gridExtraOptions?.searchBarCssClass],
    ...[hasDisplaySwitch(grid) && 'with-toggle', isAutoComplete && isWeb && 'drop-down', gridIsExpanded && 'expanded-searchbar'],
    ...[shown.length <= FEW && 'no-dropdown-scroll', !shown.length && 'empty'],
  ];
  const label = searchBarPlaceholder ? translateStoredText(searchBarPlaceholder) : 'SEARCH';
  return html`
    <zux-form-input
      class=${classes.filter(Boolean).join(' ')}
      size=${isWeb ? 'medium' : 'large'}
      icon-prefix="search"
      placeholder=${label}
      autocapitalize="none"
      enterkeyhint="search"
      hideOptional
      ?focusOnRendered=${isWeb && gridExtraOptions?.focusesSearch}
      .debounce=${PAUSE}
      .value=${grid.searchText}
      ?disabled=${grid.isSelectAll}
      @inputChanged=${(event: CustomEvent<string | null>) => {
        event.stopPropagation();
        grid.onSearch(event.detail ?? '');
      }}
      @enterPressed=${async (event: Event) => {
        event.stopPropagation();
        // On a phone, the keyboard would cover the results.
        if (!isWeb) (event.target as ZuxFormInput).inputElement?.blur();
        grid.emit('searchInputEnterPressed', grid.searchText);
      }}
      @inputFocused=${stop}
      @inputBlurred=${stop}
      @validityChanged=${stop}
    ></zux-form-input>
  `;
}

/**
 * Keeps the field's own events from leaving the list, where a page could take them for events of
 * the list. It may stand below the function that uses it, because it is read when the field is
 * rendered, after the module has been evaluated.
 */
const stop = (event: Event): void => event.stopPropagation();
