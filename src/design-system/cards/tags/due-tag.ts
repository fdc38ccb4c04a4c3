/** By when something has to be done: red once it is late, orange when today or tomorrow is the day. */
import { type DateInput, dateDifference, formatDate, isDateBefore, startOfUnit } from '@helpers/dates';
import { translateKey } from '@helpers/texts';
import type { TagElement } from '../../widgets/render-tag';

const COLORS = { late: 'danger-to-danger-20', soon: 'warning-to-warning-20', later: 'stable-light-to-light-10' };

/** With `isWholeDay`, the work is late only after the end of that day. */
export function dueTag(date: DateInput, isWholeDay = false): TagElement {
  const now = new Date();
  const days = dateDifference(startOfUnit(date, 'day') ?? date, startOfUnit(now, 'day') ?? now, 'day');
  const isLate = isWholeDay ? days < 0 : isDateBefore(date, now);
  const due = isLate ? 'late' : days <= 1 ? 'soon' : 'later';
  return { innerHTML: textOf(date, days, isWholeDay), color: COLORS[due], isDate: true, due };
}

function textOf(date: DateInput, days: number, isWholeDay: boolean): string {
  if (days < 0) return translateKey('DAYSLATE', { n: -days, smart_count: -days });
  if (days > 1) return formatDate(date, isWholeDay ? 'L' : 'L LT');
  const day = translateKey(days ? 'TOMORROW' : 'TODAY');
  return isWholeDay ? day : `${day}, ${formatDate(date, 'LT')}`;
}
