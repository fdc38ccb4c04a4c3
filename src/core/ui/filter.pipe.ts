/*
 * Lets templates filter a list through `filterItems`. The pipe is pure, so a list changed in place
 * is not filtered again until an argument gets a new value.
 */
import { Pipe, type PipeTransform } from '@angular/core';
import { type FilteredItem, filterItems } from '@helpers/filter-items';

/** The items that contain a text: `missions | filter: search : ['title']`. */
@Pipe({ name: 'filter' })
export class FilterPipe implements PipeTransform {
  transform<T extends FilteredItem>(
    items: T[] | null | undefined,
    search: unknown,
    fields?: string | string[] | null,
    keepMatches = true,
    translateValues = false,
  ): T[] | undefined {
    return filterItems(items, search, { fields, keepMatches, translateValues });
  }
}
