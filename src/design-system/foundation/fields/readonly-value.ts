/** What a readonly input shows of its value. */
import { html, nothing } from 'lit';
import type { ColumnDefinition } from '@models/form-field';
import '../components/zux-icon';
import { NOT_APPLICABLE } from '../helpers/conditions/field-value';
import { isEmptyValue } from '../helpers/objects';
import { translateKey } from '../helpers/texts';
import { findCellRenderer } from './cell-renderers';
import { userMarkup } from './user-markup';

interface ReadonlyInput {
  type: string;
  columnDefinition?: ColumnDefinition;
  factor?: number;
  useTranslate: boolean;
  initialCheckboxParams: { header: string } | null;
  iconSuffix?: string;
  textSuffix?: string;
}

export function renderReadonlyValue(value: unknown, input: ReadonlyInput) {
  const { iconSuffix, textSuffix } = input;
  const icon = html`
    <zux-icon class="inline-left" name=${iconSuffix} size="small"></zux-icon>
  `;
  const text = html`
    <span class="inline-left">${textSuffix}</span>
  `;
  return html`
    <p>${contentOf(value, input)}${iconSuffix ? icon : nothing}${textSuffix ? text : nothing}</p>
  `;
}

function contentOf(value: unknown, input: ReadonlyInput): unknown {
  const { type, factor, columnDefinition: { cellRenderer, cellRendererParams } = {} } = input;
  const renderer = cellRenderer === 'truncateRenderer' ? undefined : findCellRenderer(cellRenderer);
  if (renderer) {
    const content = renderer({ value, ...cellRendererParams });
    return typeof content === 'string' ? userMarkup(content) : content;
  }
  if (isEmptyValue(value)) return '';
  if (type === 'password') return '••••••••';
  if (value === NOT_APPLICABLE && input.initialCheckboxParams) return translateKey(input.initialCheckboxParams.header);
  if (type === 'number' && typeof value === 'number' && factor) return Math.round(value / factor);
  return input.useTranslate ? translateKey(String(value)) : String(value);
}
