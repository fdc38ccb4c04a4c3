/** Turns answers into the points of a chart, with their texts and colours. */
import { answerWords } from '@design-system/foundation/fields/answer-words';
import { FormFieldType } from '@helpers/field-types';
import { isDateLikeField } from '@helpers/conditions/field-kinds';
import type { FormField } from '@models/form-field';
import { KpiGridHelper } from '../../kpi-grid-helper';
import type { KpiDataRow } from '../../kpi-type';
import { nameOf } from '../base-kpi';

/**
 * Stands for a missing answer. The pipelines put it in through $ifNull and answerRows drops the
 * rows that carry it, so both have to use this same text.
 */
export const UNANSWERED = 'n/a';
const NUMBERS: (string | undefined)[] = [FormFieldType.number, FormFieldType.formula];
export const isNumber = (field?: FormField): boolean => NUMBERS.includes(field?.type);

interface Look {
  field?: FormField;
  numberPrecision?: number;
}

export function answerRows(rows: readonly KpiDataRow[], { field, numberPrecision = 2 }: Look): KpiDataRow[] {
  const colours = (field as { valuesColor?: { key: unknown; value?: string; color?: string }[] } | undefined)?.valuesColor ?? [];
  const colourOf = (answer: unknown): string | undefined => {
    const own = colours.find(({ key }) => key === answer);
    return own?.color ?? own?.value ?? (typeof answer === 'boolean' ? KpiGridHelper.getColor(answer)?.value : undefined);
  };
  const worded = rows
    .filter(({ _id }) => (isParted(_id) ? _id.title : _id) !== UNANSWERED)
    .map((row): KpiDataRow => {
      const { _id } = row;
      const answer: unknown = isParted(_id) ? _id.title : _id;
      // The colour is looked up with the raw answer, because key is compared strictly and would
      // not match the text from textOf. If the answer has no colour, that of the series is used.
      const color = colourOf(answer) ?? colourOf(row.serie);
      // A missing or non-numeric value becomes 0. With a precision of 2, 3.14159 becomes 3.14.
      return {
        ...row,
        _id: isParted(_id) ? { ..._id, title: textOf(answer, field) } : textOf(answer, field),
        serie: row.serie ? textOf(row.serie, field) : undefined,
        ...(color && { color }),
        value: Number((Number(row.value) || 0).toFixed(numberPrecision)),
      };
    });
  return isDateLikeField(field) ? joined(worded) : worded;
}

/** Adds up answers that have the same text, such as the same time on two days. */
function joined(rows: readonly KpiDataRow[]): KpiDataRow[] {
  const groups = new Map<string, KpiDataRow>();
  for (const row of rows) {
    // The key can be an object, and a Map compares objects by identity, so the JSON text of key
    // and series is used instead.
    const name = JSON.stringify([row._id, row.serie]);
    const { value = 0, keys } = groups.get(name) ?? {};
    // For the same time on two days, the values 2 and 3 give one row with 5 and the ids of both,
    // without duplicates. Other properties come from the last row.
    groups.set(name, {
      ...row,
      value: Number(value) + Number(row.value),
      keys: [...new Set([...(keys ?? []), ...(row.keys ?? [])])],
    });
  }
  return [...groups.values()];
}

/**
 * Whether the key consists of a date and the title of a series. Answers can be objects as well: choices also have a title,
 * and batches a date.
 */
const isParted = (_id: KpiDataRow['_id']): _id is { date?: string; title?: string } =>
  typeof _id === 'object' &&
  _id !== null &&
  'date' in _id &&
  Object.keys(_id).every((name) => name === 'date' || name === 'title');

/**
 * Choices are named by their title, plain values by themselves. A date can be a plain value too,
 * so the kind of the field decides that it goes through answerWords.
 */
function textOf(answer: unknown, field?: FormField): string {
  if (typeof answer === 'boolean') return nameOf(answer ? 'ZUVEXATRUE' : 'FALSE');
  const { title } = (answer ?? {}) as { title?: string };
  const isText = typeof answer !== 'object' && !isDateLikeField(field);
  return field && title === undefined && !isText ? answerWords(field, answer) : nameOf(title ?? answer);
}
