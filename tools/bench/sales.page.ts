/*
 * Times how soon the grid shows the first of 400 generated sales recommendations, once with the
 * columns' own cell renderers and once with plain values. The records go through `listOf`, whose
 * result supplies the items, the sorting and the names of the filter fields; both sets of columns
 * come from the same model fields. `draw` uses one shared page element and empties it at the
 * start, so two runs must not overlap.
 */
import '@design-system/foundation/components/zux-app';
import { type SalesAiSummary, SALES_CLASSES } from '@contract/sales';
import '@grid/table/zux-ag-grid';
import { ModelRegistry } from '@models';
import type { FormField } from '@models/form-field';
import { html, nothing, render } from 'lit';
import { listOf } from '../../src/features/analytics/sales/rule-lists';
import { nextFrame } from './next-frame';
import type { Works } from './page';

const PICTURE = 'data:image/gif;base64,R0lGODlhAQABAAAAACH5BAEKAAEALAAAAAABAAEAAAICTAEAOw==';
/**
 * The remainders have different periods, so stores, products and revenues do not repeat in step.
 * Record 50 has store 50, product 50 % 45 = 5 and revenue 1550 % 1009 = 541.
 */
const recommendations = Array.from({ length: 400 }, (_, at) => ({
  id: at,
  active: true,
  published: at % 20 === 0,
  underperforming_store: `MS${at} - Store ${at % 60}`,
  underperforming_sku: `Product ${at % 45}`,
  underperforming_quantity: SALES_CLASSES[at % 2],
  score_global: at / 7,
  number_of_stores_in_pattern: 12,
  number_of_underperforming_stores: 4,
  potential_quantity_increase: at,
  potential_revenue_increase: (at * 31) % 1009,
}));
/**
 * Repeated products fall onto the same key, which leaves 45 entries for 400 records.
 */
const pictures = Object.fromEntries(recommendations.map(({ underperforming_sku }) => [underperforming_sku, PICTURE]));
const list = listOf({ recommendations, pictures } as SalesAiSummary, 'activerules', '€');
const ruleFields = ModelRegistry.getFilterableFields('salesairecommandation', list?.advancedFiltersFields);
/** The same columns, showing the values without any decoration. */
const plainFields = ruleFields.map((field): FormField => ({
  ...field,
  columnDefinition: { ...field.columnDefinition, cellRenderer: undefined, cellRendererParams: undefined },
}));

const root = document.body.appendChild(document.createElement('app-root'));
root.className = 'web';
const page = root.appendChild(document.createElement('zux-app')).appendChild(document.createElement('main'));
page.style.cssText = 'display:block;height:100vh';

async function draw(fields: FormField[]): Promise<number> {
  // Without this, lit would update the grid of the previous run instead of creating a new one.
  render(nothing, page);
  await nextFrame();
  // Gives the grid new objects in each run, copied before the clock starts.
  const items = (list?.items ?? []).map((item: object) => ({ ...item }));
  const start = performance.now();
  render(
    html`
      <zux-ag-grid
        .fields=${fields}
        .columnOptions=${{ firstFields: list?.firstFields }}
        .items=${items}
        .order=${list?.sorts}
        isComplete
        hasFilters
      ></zux-ag-grid>
    `,
    page,
  );
  const first = (): Element | null | undefined => page.firstElementChild?.shadowRoot?.querySelector('[row-index="0"] .cell.main');
  // Waits for text, as the cell alone may still be empty. The list needs at least one row, or this
  // does not end.
  while (!first()?.textContent?.trim()) await nextFrame();
  return performance.now() - start;
}

export const works: Works = { rules: () => draw(ruleFields), plain: () => draw(plainFields) };
