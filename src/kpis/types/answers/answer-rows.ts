/** What people have answered, as the points of a chart: in their words and colours. */
import { FormFieldType } from '@design-system/foundation/helpers/field-types';
import type { FormField } from '@models/form-field';
import { KpiGridHelper } from '../../kpi-grid-helper';
import type { KpiDataRow } from '../../kpi-type';
import { nameOf } from '../base-kpi';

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
  return rows
    .filter(({ _id }) => (isParted(_id) ? _id.title : _id) !== UNANSWERED)
    .map((row): KpiDataRow => {
      const { _id } = row;
      const answer: unknown = isParted(_id) ? _id.title : _id;
      const color = colourOf(answer) ?? colourOf(row.serie);
      return {
        ...row,
        _id: isParted(_id) ? { ..._id, title: textOf(answer) } : textOf(answer),
        serie: row.serie ? textOf(row.serie) : undefined,
        ...(color && { color }),
        value: Number((Number(row.value) || 0).toFixed(numberPrecision)),
      };
    });
}

/** Choices have a title, too, but no date. */
const isParted = (_id: KpiDataRow['_id']): _id is { date?: string; title?: string } =>
  typeof _id === 'object' && _id !== null && 'date' in _id;

const textOf = (answer: unknown): string =>
  nameOf(answer === true ? 'ZUVEXATRUE' : answer === false ? 'FALSE' : ((answer as { title?: string } | null)?.title ?? answer));
