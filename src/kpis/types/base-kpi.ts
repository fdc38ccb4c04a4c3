import { translateStoredText } from '@helpers/text';
import { standardLanguageTag } from '@helpers/locales';
import { asTitle, currentLanguageCode, translateKey } from '@helpers/texts';
import type { ChartDefinition, KpiDataRow, KpiFormValues } from '../kpi-type';
import { OTHERS } from '../pipelines/categories';
import { groupingOf, timeOf, timeTabOf } from '../pipelines/date-buckets';

/** The basis of all kinds of figures: takes the look of the chart and its period from the form. */
export abstract class BaseKpi {
  static getChartDefinition(values: KpiFormValues, definition: ChartDefinition): void {
    const { title, description, showAs, showValues, showLegend, accumulator } = values;
    const given = { title, description, showValues, legendValue: accumulator };
    for (const [name, value] of Object.entries(given)) if (value !== undefined) Object.assign(definition, { [name]: value });
    definition.showAs = showAs ?? definition.showAs ?? 'chart';
    definition.showLegend = showLegend ?? definition.showLegend ?? true;
    if (definition.showAs === 'calendar') {
      // In a calendar, each day is one square, so it can't have several series. It also needs a first day.
      values.groupBy = 'GLOBAL';
      if (!timeOf(values)) values.dates = { mode: 'dynamic', amount: 12, timescale: 'month' };
    }
    const tab = timeTabOf(values);
    if (tab) values.dates = timeOf(values);
    if (tab || values.customDates) definition.customDateGrouping = groupingOf(values);
  }

  /** The colour for a progress in per cent: good, medium or bad. */
  static getColor(progress: number): string {
    return `var(--${progress < 50 ? 'danger' : progress < 80 ? 'warning' : 'success'})`;
  }
}

/** What the names in charts were before they were translated. */
const origins = new Map<string, string>();

/** Translates a text key or a stored text. */
export function nameOf(text: unknown): string {
  const name = translateStoredText(translateKey(String(text)));
  if (name !== text) origins.set(name, String(text));
  return name;
}

export const TOTAL = 'TOTAL';

/** The name of a category, such as a campaign or a store: a campaign "FAQ" is called so, whatever the text key "FAQ" says. */
export const nameOfCategory = (text: unknown): string =>
  nameOf([OTHERS, TOTAL].includes(String(text)) ? text : asTitle(String(text)));

/** Rows in the order of their categories' names. The backend has sorted them by what is stored, which may be the key of a text. */
export function sortedByName(rows: readonly KpiDataRow[], name: '_id' | 'serie' = '_id'): KpiDataRow[] {
  const { compare } = new Intl.Collator(standardLanguageTag(currentLanguageCode()), { numeric: true });
  return [...rows].sort((one, other) => compare(String(one[name] ?? ''), String(other[name] ?? '')));
}

type ByName<Value> = Record<string, Value>;
const withNames = <Value>(settings: ByName<Value>, change: (name: string) => string): ByName<Value> =>
  Object.fromEntries(Object.entries(settings).map(([name, value]) => [change(name), value]));

/** Settings for the series and categories of a chart, as they are stored: they hold for readers in all languages. */
export const toStored = <Value>(settings: ByName<Value>): ByName<Value> =>
  withNames(settings, (name) => origins.get(name) ?? name);
/** The same by the names that are shown. */
export const toShown = <Value>(settings: ByName<Value> = {}): ByName<Value> => withNames(settings, nameOf);

/** The translation for a state or a name. If there is none, the text stays as it is. */
export function nameOfState(text: unknown): string {
  const key = String(text).toUpperCase();
  const name = nameOf(key);
  return name === key ? String(text) : name;
}

export const percentOf = (part: number, whole: number): number => (whole ? Math.round((part / whole) * 10_000) / 100 : 0);
