/** What a condition of a filter says in one line: "is more than 5", "12/03/2026 – 18/03/2026", "in the last 3 weeks". */
import { DateFilterOperator } from '@design-system/foundation/helpers/date-filters';
import { type DateInput, formatDate } from '@design-system/foundation/helpers/dates';
import { NumberFilterOperator } from '@design-system/foundation/helpers/filter-operators';
import { compactList, isEmptyValue } from '@design-system/foundation/helpers/objects';
import { translateKey } from '@design-system/foundation/helpers/texts';

export interface FilterValue<Operator extends string = string> {
  operator: Operator;
  value?: unknown;
}

/** Conditions of forms speak of "at least" and "at most" under the names of these operators. */
const LABELS: Record<string, string> = {
  [NumberFilterOperator.greaterThan]: 'MORETHAN',
  [NumberFilterOperator.lessThan]: 'FEWERTHAN',
  all: 'HASALLOF',
};

/** What the relative operators of dates count. */
export const FILTER_UNITS: Record<string, string | undefined> = {
  [DateFilterOperator.relativeDay]: 'ZUVEXAD',
  [DateFilterOperator.relativeWeek]: 'ZUVEXAW',
  [DateFilterOperator.relativeMonth]: 'MONTHSAGO',
  [DateFilterOperator.relativeQuarter]: 'ZUVEXAQ',
  [DateFilterOperator.relativeYear]: 'ZUVEXAY',
};

export const operatorLabel = (operator: string): string => translateKey(LABELS[operator] ?? operator.toUpperCase());

/** Nothing while the condition lacks something. */
export function filterCaption({ operator, value }: FilterValue): string {
  if (isEmptyValue(value)) return '';
  const unit = FILTER_UNITS[operator];
  if (unit) return `${translateKey('INTHELAST')} ${String(value)} ${translateKey(unit, { smart_count: Number(value) })}`;
  const isPair = operator === NumberFilterOperator.between || operator === DateFilterOperator.absoluteRange;
  const parts = (Array.isArray(value) ? value : [value]).filter((part) => !isEmptyValue(part)) as unknown[];
  if (operator === NumberFilterOperator.between && parts.length) {
    // One end may be open.
    const bounds = [value].flat().map((bound) => (isEmptyValue(bound) ? '…' : String(bound)));
    return `${operatorLabel(operator)} ${bounds.join(` ${translateKey('ZUVEXAAND')} `)}`;
  }
  if (parts.length < (isPair ? 2 : 1)) return '';
  const isDate = Object.values<string>(DateFilterOperator).includes(operator);
  const texts = isDate ? compactList(parts as DateInput[]).map((day) => formatDate(day, 'L')) : parts.map(String);
  return isPair ? texts.join(' – ') : `${operatorLabel(operator)} ${texts.join(', ')}`;
}
