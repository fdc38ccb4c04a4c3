/*
 * Shows the opened query builder in its two modes, with the same fields: one input for each field,
 * and inputs grouped in segments.
 */
import { html } from 'lit';
import { FormFieldType } from '@helpers/field-types';
import { examples } from '@design-system/testing/examples';
import type { FilterInput } from '@forms/rules/filter-form';
import './zux-entity-query-builder';

/**
 * The toggle is not sortable, so the sort menu offers only the other two, each in both directions.
 * In the second example the simple filter becomes the first segment on load.
 */
const fields: FilterInput[] = [
  { name: 'title', title: 'Title', type: FormFieldType.text, filterable: true, sortable: true },
  { name: 'due', title: 'Due', type: FormFieldType.date, filterable: true, sortable: true },
  { name: 'vip', title: 'Important', type: FormFieldType.toggle, filterable: true },
];

export default examples('zux-entity-query-builder', {
  'One filter a field': () => html`
    <zux-entity-query-builder isOpen .model=${{ fields }}></zux-entity-query-builder>
  `,
  'In segments': () => html`
    <zux-entity-query-builder
      isOpen
      showAdvancedQueryBuilder
      .model=${{ fields }}
      .values=${{ filters: [{ fieldname: 'title', fieldfiltername: 'title', type: 'filtertext', values: [{ operator: 'contains', value: 'shelf' }] }] }}
    ></zux-entity-query-builder>
  `,
});
