/** The active filters of a list, each as a chip that can be removed. */
import { html } from 'lit';
import '@design-system/foundation/components/zux-icon';
import { titleOfChoice } from '@design-system/foundation/fields/choices';
import { translateStoredText } from '@helpers/text';
import { translateKey } from '@helpers/texts';
import { type FilterValue, filterCaption, operatorLabel } from '@forms/filters/filter-captions';
import { type FilterInput, pickerOperator } from '@forms/rules/filter-form';
import type { FieldFilter } from '@models/sorts-and-filters';

/** If a filter has more values than this, only their number is shown. */
const NAMED = 2;

export const fieldTitle = ({ title, name }: FilterInput): string =>
  translateStoredText(translateKey(title ?? name.toUpperCase()));

export function describeFilter(field: FilterInput, filter: FieldFilter): string {
  const how = pickerOperator(filter);
  const text = describeValues(field, filter);
  return how === 'notin' || how === 'all' ? `${operatorLabel(how)} ${text}` : text;
}

function describeValues(field: FilterInput, { values }: FieldFilter): string {
  const chosen = [values].flat() as unknown[];
  const [first] = chosen as (FilterValue | undefined)[];
  if (first && typeof first === 'object' && 'operator' in first) return filterCaption(first);
  if (chosen.length > NAMED) return String(chosen.length);
  return chosen.map((value) => titleOf(field, value)).join(', ');
}

function titleOf(field: FilterInput, value: unknown): string {
  if (typeof value === 'boolean') return translateKey(value ? 'ZUVEXATRUE' : 'FALSE');
  const known = field.values?.find((choice) => typeof choice === 'object' && choice._id === value);
  return titleOfChoice(known ?? value, field.translate);
}

export function renderFilterChip(field: FilterInput, filter: FieldFilter, remove: () => void) {
  const text = `${fieldTitle(field)}: ${describeFilter(field, filter)}`;
  return html`
    <button type="button" class="chip on" aria-label=${`${translateKey('REMOVE')} ${text}`} title=${text} @click=${remove}>
      <span class="name" dir="auto">${text}</span>
      <zux-icon name="cross" size="small"></zux-icon>
    </button>
  `;
}
