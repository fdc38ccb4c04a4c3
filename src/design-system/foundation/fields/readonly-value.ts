/** Draws the value of a readonly input. */
import { html, nothing } from 'lit';
import { until } from 'lit/directives/until.js';
import type { ColumnDefinition } from '@models/form-field';
import '../components/zux-icon';
import { NOT_APPLICABLE } from '@helpers/conditions/field-value';
import { withDecimalSign } from '@helpers/format';
import { isEmptyValue } from '@helpers/objects';
import { translateKey } from '@helpers/texts';
import { drawCell } from './cell-renderers';
import { phoneLink } from './phone-link';

interface ReadonlyInput {
  type: string;
  inputMode: string;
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
  // The `bdi` isolates the writing direction of the value, so a right-to-left text does not
  // reorder the suffix beside it.
  return html`
    <p>
      <bdi>${contentOf(value, input)}</bdi>
      ${iconSuffix ? icon : nothing}${textSuffix ? text : nothing}
    </p>
  `;
}

/** The value as lists draw it, where the field has a column definition with a renderer. */
function contentOf(value: unknown, input: ReadonlyInput): unknown {
  const { columnDefinition: column } = input;
  const plain = textOf(value, input);
  // Comes before the renderer, so a telephone number is a link even where the column has a
  // renderer. An empty value falls through, as there is nothing to call.
  if (input.inputMode === 'tel' && plain) return phoneLink(String(plain));
  if (!column?.cellRenderer || column.cellRenderer === 'truncateRenderer') return plain;
  // `until` shows the plain text while the cell is being drawn, and keeps it if the drawing yields
  // nothing.
  return until(
    drawCell(value, column).then((content) => content || plain),
    plain,
  );
}

function textOf(value: unknown, input: ReadonlyInput): string | number {
  const { type, factor } = input;
  // Has to come first: an empty password then shows nothing instead of dots.
  if (isEmptyValue(value)) return '';
  // The number of dots is fixed, so it does not tell how long the password is.
  if (type === 'password') return '••••••••';
  if (value === NOT_APPLICABLE && input.initialCheckboxParams) return translateKey(input.initialCheckboxParams.header);
  // Divides the stored value for display: 0.256 with a factor of 0.01 shows 26. Without a factor,
  // or with 0, the number goes on to the next step and keeps its decimals.
  if (type === 'number' && typeof value === 'number' && factor) return Math.round(value / factor);
  // As it was typed: a year has no thousands, and a weight keeps its decimals.
  if (typeof value === 'number') return withDecimalSign(String(value));
  return input.useTranslate ? translateKey(String(value)) : String(value);
}
