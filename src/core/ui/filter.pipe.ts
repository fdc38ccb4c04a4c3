import { Pipe, type PipeTransform, inject } from '@angular/core';
import { TranslateService } from '@core/services/translate.service';

type Item = string | Record<string, unknown>;

/** The items that hold a text: `missions | filter: search : ['title']`. */
@Pipe({ name: 'filter' })
export class FilterPipe implements PipeTransform {
  private readonly translate = inject(TranslateService);

  /**
   * A record is kept for any of its fields, or of those named, that holds the text; with `keepMatches` false, for any that
   * does not. With `translateValues` the values are keys, and their texts are searched.
   */
  transform<T extends Item>(
    items: T[] | null | undefined,
    search: unknown,
    fields?: string | string[] | null,
    keepMatches = true,
    translateValues = false,
  ): T[] | undefined {
    if (!search) return items ?? undefined;
    if (!items) return undefined;
    const wanted = typeof search === 'string' ? search.toLowerCase() : null;
    const holds = (value: string): boolean => {
      const text = translateValues ? this.translate.get(value.toUpperCase()) : value;
      return wanted !== null && text.toLowerCase().includes(wanted);
    };
    return items.filter((item) => {
      if (typeof item === 'string') return holds(item);
      if (wanted === null) return false;
      const names = fields ? [fields].flat() : Object.keys(item);
      return names.some((name) => {
        const value = item[name];
        return typeof value === 'string' && holds(value) === keepMatches;
      });
    });
  }
}
