/*
 * Shifts last year's rows onto this year's dates, so both years share one axis. Rows already split
 * by title keep their split, and others are named after their `serie` or the chart's title. Each
 * name gets the suffix "N-1".
 */
import { translateKey } from '@helpers/texts';
import { translateStoredText } from '@helpers/text';
import type { ChartDefinition, KpiDataRow } from '../kpi-type';

/** Turns the rows of the year before into separate series, with the dates of this year. */
export function asPreviousYear(rows: readonly KpiDataRow[], { title = '', groupByDate }: ChartDefinition): KpiDataRow[] {
  const named = (text: string): string => `${translateStoredText(translateKey(text))} N-1`;
  return rows.map((row) => {
    const { _id, serie } = row;
    const isParted = typeof _id === 'object' && _id !== null && 'title' in _id;
    if (isParted) return { ...row, isPreviousYear: true, _id: { title: named(_id.title ?? ''), date: yearLater(_id.date) } };
    return {
      ...row,
      isPreviousYear: true,
      ...(groupByDate && { _id: { title: named(serie ?? title), date: yearLater(_id as string) }, serie: undefined }),
    };
  });
}

/**
 * `2023-05` becomes `2024-05`; keys that aren't strings pass unchanged.
 */
const yearLater = <Key>(key: Key): Key | string =>
  typeof key === 'string' ? key.replace(/^\d{4}/, (year) => String(Number(year) + 1)) : key;
