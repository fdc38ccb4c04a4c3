/** The active filters of a list, each as a chip that can be removed. */
import { groupTitles } from '@design-system/cards/entries/session-titles';
import { html } from 'lit';
import '@design-system/foundation/components/zux-icon';
import { titleOfChoice } from '@design-system/foundation/fields/choices';
import { labelled } from '@helpers/format';
import { titleOfRecord, translateStoredText } from '@helpers/text';
import { translateKey } from '@helpers/texts';
import { type FilterValue, filterCaption, operatorLabel } from '@forms/filters/filter-captions';
import { type FilterInput, pickerOperator } from '@forms/rules/filter-form';
import { sendHostRequest } from '@helpers/host-bridge';
import type { FieldFilter } from '@models/sorts-and-filters';

/** If a filter has more values than this, only their number is shown. */
const NAMED = 2;

/**
 * A field without a title is looked up by its name in capitals, so size becomes the key SIZE.
 */
export const fieldTitle = ({ title, name }: FilterInput): string =>
  translateStoredText(translateKey(title ?? name.toUpperCase()));

/** Filters hold some records only by their ids. Names are kept, as lists show the same ones again. */
const names = new Map<string, string>();

export function describeFilter(field: FilterInput, filter: FieldFilter, redraw: () => void): string {
  const how = pickerOperator(filter);
  const text = describeValues(field, filter, redraw);
  // Only these two operators are put before the values; with others, the values stand alone.
  return how === 'notin' || how === 'all' ? `${operatorLabel(how)} ${text}` : text;
}

function describeValues(field: FilterInput, { values }: FieldFilter, redraw: () => void): string {
  // Makes a list of either form: 5 becomes [5], and [1, 2] stays as it is.
  const chosen = [values].flat() as unknown[];
  const [first] = chosen as (FilterValue | undefined)[];
  // A value with its own operator, such as a range, is described as a whole, and only the first
  // one counts.
  if (first && typeof first === 'object' && 'operator' in first) return filterCaption(first);
  // Two values read as 'A, B', three as '3'. Returning here also means that no names are requested
  // for long lists.
  if (chosen.length > NAMED) return String(chosen.length);
  return chosen.map((value) => titleOf(field, value, redraw)).join(', ');
}

function titleOf(field: FilterInput, value: unknown, redraw: () => void): string {
  if (typeof value === 'boolean') return translateKey(value ? 'ZUVEXATRUE' : 'FALSE');
  const known = field.values?.find((choice) => typeof choice === 'object' && choice._id === value);
  const { collectionName } = field;
  // Listed choices come first. What is not listed is looked up by id only if the field names a
  // collection and the value is a string.
  if (known || !collectionName || typeof value !== 'string') return titleOfChoice(known ?? value, field.translate);
  if (collectionName === 'groups') return groupTitles(value).join() || value;
  // findName stores '…' before it first waits, so the next line already finds it, and redraws in
  // the meantime don't ask again. If the request fails, the entry is removed without a redraw, and
  // the next drawing asks once more.
  if (!names.has(value)) void findName(collectionName, value).then(redraw, () => names.delete(value));
  return translateStoredText(names.get(value) ?? '');
}

async function findName(collectionName: string, id: string): Promise<void> {
  names.set(id, '…');
  const found = await sendHostRequest<Record<string, unknown>[]>({ type: 'get-by-ids', params: { collectionName, ids: [id] } });
  // If no record comes back, the title is made from the id alone, and it is kept like a found
  // name.
  names.set(id, String(titleOfRecord(found?.[0] ?? { _id: id })));
}

export function renderFilterChip(
  field: FilterInput,
  filter: FieldFilter,
  isLocked: boolean,
  remove: () => void,
  redraw: () => void,
) {
  // The same text is used for the label, the tooltip and the accessible name, so a caption that is
  // cut off can still be read in full.
  const text = labelled(fieldTitle(field), describeFilter(field, filter, redraw));
  return html`
    <button
      type="button"
      class="chip on"
      ?disabled=${isLocked}
      aria-label=${`${translateKey('REMOVE')} ${text}`}
      title=${text}
      @click=${remove}
    >
      <span class="name" dir="auto">${text}</span>
      <zux-icon name="cross" size="small"></zux-icon>
    </button>
  `;
}
