/** Describes the condition of a filter in one line, such as "is more than 5", "12/03/2026 – 18/03/2026" or "in the last 3 weeks". */
import { DateFilterOperator } from '@helpers/date-filters';
import { type DateInput, formatDate } from '@helpers/dates';
import { NumberFilterOperator } from '@helpers/filter-operators';
import { compactList, isEmptyValue } from '@helpers/objects';
import { translateKey } from '@helpers/texts';

export interface FilterValue<Operator extends string = string> {
  operator: Operator;
  value?: unknown;
}

/** Keys for operators whose own names have another text: in the conditions of forms they mean "at least" and "at most". */
const LABELS: Record<string, string> = {
  [NumberFilterOperator.greaterThan]: 'MORETHAN',
  [NumberFilterOperator.lessThan]: 'FEWERTHAN',
  all: 'HASALLOF',
};

/** The units that the relative operators for dates count. */
export const FILTER_UNITS: Record<string, string | undefined> = {
  [DateFilterOperator.relativeDay]: 'ZUVEXAD',
  [DateFilterOperator.relativeWeek]: 'ZUVEXAW',
  [DateFilterOperator.relativeMonth]: 'MONTHSAGO',
  [DateFilterOperator.relativeQuarter]: 'ZUVEXAQ',
  [DateFilterOperator.relativeYear]: 'ZUVEXAY',
};

export const operatorLabel = (operator: string): string => translateKey(LABELS[operator] ?? operator.toUpperCase());

/** Empty while the condition is incomplete. */
export function filterCaption({ operator, value }: FilterValue): string {
  if (isEmptyValue(value)) return '';
  const unit = FILTER_UNITS[operator];
  if (unit) return `${translateKey('INTHELAST')} ${String(value)} ${translateKey(unit, { smart_count: Number(value) })}`;
  const isPair = operator === NumberFilterOperator.between || operator === DateFilterOperator.absoluteRange;
  const parts = (Array.isArray(value) ? value : [value]).filter((part) => !isEmptyValue(part)) as unknown[];
  if (operator === NumberFilterOperator.between && parts.length) {
    // One of the two bounds may be missing.
    const bounds = [value].flat().map((bound) => (isEmptyValue(bound) ? '…' : String(bound)));
    return `${operatorLabel(operator)} ${bounds.join(` ${translateKey('ZUVEXAAND')} `)}`;
  }
  if (parts.length < (isPair ? 2 : 1)) return '';
  const isDate = Object.values<string>(DateFilterOperator).includes(operator);
  const texts = isDate ? compactList(parts as DateInput[]).map((day) => formatDate(day, 'L')) : parts.map(String);
  return isPair ? texts.join(' – ') : `${operatorLabel(operator)} ${texts.join(', ')}`;
}
