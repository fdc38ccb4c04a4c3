/** The lists on the page about sales rules, and the figures of its first tab. */
import type { SalesAiSummary, SalesRule } from '@contract/sales';
import { demandText } from '@design-system/cards/tags/batch-tags';
import { FormFieldType } from '@helpers/field-types';
import { formatNumber } from '@helpers/format';
import { storeNameOf } from '@helpers/sales-labels';
import { ModelRegistry } from '@models';
import type { FormField } from '@models/form-field';
import type { GridSettings, Row } from '@shell/lists/grid-inputs';

/**
 * The values are more than labels: `listOf` derives the names of collections from `topstores` and
 * `topskus`, so renaming one of them breaks the lookup of its model.
 */
export type SalesTab = 'insights' | 'topstores' | 'topskus' | 'activerules' | 'inactiverules' | 'publishedrules';

export const TABS: [title: string, value: SalesTab][] = [
  ['INSIGHTS', 'insights'],
  ['AITOPSTORES', 'topstores'],
  ['AITOPSKUS', 'topskus'],
  ['AIACTIVERULES', 'activerules'],
  ['AIINACTIVERULES', 'inactiverules'],
  ['AIPUBLISHEDRULES', 'publishedrules'],
];

/**
 * Both the collection of the rules and the beginning of the names of the two ranking collections.
 * It has to match the registered models, spelling included.
 */
const RULES = 'salesairecommandation';
/**
 * Lists of rules and of rankings are all sorted by this field, highest first.
 */
const GAIN = 'potential_revenue_increase';

const inCurrency = (symbol: string) => ({ cellRendererParams: { symbol, forceSymbol: true } });
/**
 * Rounds to whole units before formatting, so 1234.6 is shown as 1235 in the number format,
 * followed by the currency.
 */
const moneyText = (amount: number, currency: string): string => `${formatNumber(Math.round(amount))} ${currency}`;
/**
 * An amount is recognised by the renderer of its column and not by its field type. A field without
 * a column definition does not count as money.
 */
const isMoney = ({ columnDefinition }: FormField): boolean => columnDefinition?.cellRenderer === 'currencyRenderer';
/**
 * An unknown collection gives an empty list, so callers can go on without a check.
 */
const modelFields = (collectionName: string): FormField[] =>
  ModelRegistry.getModelByCollectionName(collectionName)?.formFields ?? [];

/** All fields of a rule, with their values as people read them. */
export function detailsOf(rule: SalesRule, currency: string): { formDefinition: FormField[]; data: object } {
  const fields = modelFields(RULES);
  // Pairs of field name and finished text. They are spread last into the data, where they replace
  // the raw numbers; for the same reason these fields become text fields in the form.
  const amounts = fields.filter(isMoney).map(({ name }) => [name, moneyText(Number(rule[name as keyof SalesRule]), currency)]);
  const { underperforming_store: store, underperforming_quantity: quantity } = rule;
  return {
    formDefinition: fields.map((field) => (isMoney(field) ? { ...field, type: FormFieldType.text } : field)),
    data: {
      ...rule,
      underperforming_store: storeNameOf(store),
      underperforming_quantity: demandText(quantity),
      ...Object.fromEntries(amounts),
    },
  };
}

/** One column shows the product together with the store that sells too little of it. */
const MERGED = [
  {
    name: 'underperforming_sku',
    title: 'AIPRODUCTANDSTORE',
    columnDefinition: { cellRenderer: 'salesAIRuleRenderer', minWidth: 200 },
  },
  { name: GAIN, title: 'AICOULDGAIN', columnDefinition: { width: 130 } },
  ...['number_of_stores_in_pattern', 'number_of_underperforming_stores', 'potential_quantity_increase'].map((name) => ({
    name,
    columnDefinition: { width: 170 },
  })),
  { name: 'underperforming_store', columnDefinition: { hide: true, cellRenderer: 'salesAIStoreRenderer' } },
];

/**
 * Gives each row an `_id`, which the summary does not supply under that name: the item for
 * rankings, the id as text for rules. The tab `insights` has no rows of its own and is turned away
 * in `listOf` before this is called.
 */
function rowsOf({ recommendations, topStores, topSkus, pictures }: SalesAiSummary, tab: SalesTab): Row[] {
  if (tab === 'topstores') return topStores.map((row) => ({ ...row, _id: row.item }));
  if (tab === 'topskus') return topSkus.map((row) => ({ ...row, _id: row.item, picture: pictures[row.item] }));
  // The published tab ignores `active`, so a rule that is both published and active appears in two
  // tabs. For the other two, `active` is compared with whether the active tab is asked for: an
  // inactive rule matches on `inactiverules`, because false equals false.
  return recommendations
    .filter(({ active, published }) => (tab === 'publishedrules' ? published : active === (tab === 'activerules')))
    .map((rule) => ({ ...rule, _id: String(rule.id), picture: pictures[rule.underperforming_sku] }));
}

/** The list of a tab; nothing for the tab with the figures. */
export function listOf(summary: SalesAiSummary, tab: SalesTab, currency: string): GridSettings | undefined {
  if (tab === 'insights') return undefined;
  // Cuts the plural from the tab: `topskus` becomes `topsku`, which gives
  // `salesairecommandationstopsku`. The three tabs with rules share one collection and differ only
  // in their rows.
  const collectionName = tab === 'topstores' || tab === 'topskus' ? `${RULES}s${tab.slice(0, -1)}` : RULES;
  const isOfRules = collectionName === RULES;
  const fields = modelFields(collectionName);
  // Used only for the `item` column of a ranking. The rules get their renderers from `MERGED`.
  const drawnBy = tab === 'topstores' ? 'salesAIStoreRenderer' : 'salesAIRuleRenderer';
  // The rows are handed over in `items` and come from the summary. A money field of a ranking has
  // two entries in `advancedFiltersFields`, the first with the currency and the second with the
  // width.
  return {
    collectionName,
    items: rowsOf(summary, tab),
    forceLocal: true,
    displayType: 'card-grid',
    extraClass: 'grid-alternate ggrid-font-small no-border',
    editable: false,
    hideRefreshButton: true,
    showGlobalActions: true,
    showSearch: false,
    // Without these two settings, users could not change the columns.
    forceTagFetch: true,
    hideTags: true,
    sorts: [{ colId: GAIN, sort: 'desc' }],
    firstFields: isOfRules ? ['underperforming_sku', 'underperforming_quantity', GAIN] : undefined,
    advancedFiltersFields: [
      ...fields.filter(isMoney).map(({ name }) => ({ name, columnDefinition: inCurrency(currency) })),
      // Wider columns, since the titles of rankings are longer than their figures.
      ...(isOfRules
        ? MERGED
        : fields.map(({ name }) => ({ name, columnDefinition: name === 'item' ? { cellRenderer: drawnBy } : { width: 180 } }))),
    ] as FormField[],
  };
}

/**
 * One tile of the first tab. With `isPercentage`, `value` is already multiplied by 100, so 25
 * means 25 percent.
 */
export interface SalesFigure {
  header: string;
  help?: string;
  value: number;
  isPercentage?: boolean;
  isMoney?: boolean;
  decimals?: number;
  /** The tab that shows the details behind a figure. */
  tab: SalesTab;
}

/**
 * Either number may be missing; `derivedOf` prefers `sales` and falls back on `qty`.
 */
interface TotalSales {
  sales?: number;
  qty?: number;
}
const MONTHS = 12;
const DAYS = 30;

/**
 * Gives 0 instead of dividing by zero. `figuresOf` then drops that figure, so an unknown share is
 * not shown as 0 percent.
 */
const share = (part: number, whole: number): number => (whole > 0 ? part / whole : 0);

/** Figures that follow from the summary. The growth is missing while the total sales are not known. */
export function derivedOf(summary: SalesAiSummary, total?: TotalSales) {
  // The revenue in the summary is for one month, so 1500 becomes 18000 for the year.
  const totalRevenueYear = MONTHS * summary.totalRevenue;
  // `||` and not `??`, so that sales of 0 also lead to the estimate from the quantity. With a
  // `qty` of 100 that is 30 * 100 * 12 = 36000, and a yearly gain of 18000 gives a lift of 0.5.
  // Without any total both are 0.
  const totalSales = total?.sales || DAYS * (total?.qty ?? 0) * MONTHS;
  // Looks only at the first character of the class. With 3 rules that start with 0 and 9 that
  // start with 1, the share is 3 / 12 = 0.25.
  const count = (start: string): number =>
    summary.recommendations.filter(({ underperforming_quantity }) => underperforming_quantity.startsWith(start)).length;
  return {
    totalRevenueYear,
    totalSales,
    lift: share(totalRevenueYear, totalSales),
    noDemandVsLowDemand: share(count('0'), count('0') + count('1')),
    recoCoverage: share(summary.totalStoresWithRecos, summary.totalStores),
  };
}

/** The figures of the first tab, without those that are 0. */
export function figuresOf(summary: SalesAiSummary, total?: TotalSales): SalesFigure[] {
  const { totalRevenueYear, lift, noDemandVsLowDemand, recoCoverage } = derivedOf(summary, total);
  const money = { isMoney: true };
  // Takes a fraction. Small ones keep a decimal, since rounding would hide too much: 0.054 becomes
  // 5.4 with one decimal, 0.25 becomes 25 with none. From 0.1 on there are no decimals.
  const inPercent = (value: number) => ({ value: 100 * value, isPercentage: true, decimals: value < 0.1 ? 1 : 0 });
  // The order here is the order of the result, as the filter below keeps it.
  const figures: SalesFigure[] = [
    { header: 'AITOTALRECOMMANDATIONS', value: summary.totalRecommandations, tab: 'activerules' },
    { header: 'AIAVERAGEREVENUE', help: 'AIAMONTH', value: summary.averageRevenue, ...money, tab: 'activerules' },
    { header: 'AIGAINOFMONTH', value: summary.totalRevenue, ...money, tab: 'activerules' },
    { header: 'AIGAINOFYEAR', value: totalRevenueYear, ...money, tab: 'activerules' },
    { header: 'AIPOTENTIALLIFT', help: 'AILIFTHELP', ...inPercent(lift), tab: 'topstores' },
    { header: 'AINODEMANDSHARE', help: 'AINODEMANDSHAREHELP', ...inPercent(noDemandVsLowDemand), tab: 'activerules' },
    { header: 'AISTORECOVERAGE', help: 'AISTORECOVERAGEHELP', ...inPercent(recoCoverage), tab: 'topstores' },
    { header: 'AIRULESPERSTORE', value: summary.averageRecosPerStore, decimals: 1, tab: 'topstores' },
    { header: 'AISKUSWITHRULES', value: summary.totalSkusWithRecos, tab: 'topskus' },
    { header: 'AIGAINPERSTORE', help: 'AIAMONTH', value: summary.averageStorePotential, ...money, tab: 'topstores' },
    { header: 'AIGAINPERSKU', help: 'AIAMONTH', value: summary.averageSkuPotential, ...money, tab: 'topskus' },
    { header: 'AIBESTSKUS', help: 'AIBESTSKUSHELP', ...inPercent(summary.coverageTopSkus), tab: 'topskus' },
  ];
  // Besides 0 this also drops negative values and those that are not a number, since neither is
  // greater than 0.
  return figures.filter(({ value }) => value > 0);
}
