/** Groups of settings that most people never change. Each group is folded into one line that names the settings that are on. */
import { html, nothing } from 'lit';
import { repeat } from 'lit/directives/repeat.js';
import '@design-system/foundation/components/zux-icon';
import { titleOf } from '@design-system/foundation/fields/field-titles';
import { labelled, unitOf } from '@helpers/format';
import { getFieldValue } from '@helpers/conditions/field-value';
import { dayOf, formatDate } from '@helpers/dates';
import { FormFieldType } from '@helpers/field-types';
import { isEmptyValue } from '@helpers/objects';
import { translateStoredText } from '@helpers/text';
import { translateKey } from '@helpers/texts';
import type { FormPage, FormQuestion } from '../engine/form-options';
import type { DrawnField } from '../engine/page-drawing';
import { renderField } from '../engine/render-field';
import type { ZuxFormDynamic } from '../engine/zux-form-dynamic';

export function renderFolds(form: ZuxFormDynamic, page: FormPage, drawn: readonly DrawnField[]) {
  // A fold whose fields are all invisible is not offered, so no empty line is left for it.
  const offered = page.items.filter((field) => field.fold && form.answers.stateOf(field)?.visible);
  // The set keeps the order of first appearance: fields in the folds A, B, A give the sections A
  // and B.
  return [...new Set(offered.flatMap(({ fold }) => fold ?? []))].map((fold) => {
    const isOpen = form.openFolds.has(fold);
    const fields = drawn.filter(({ field }) => field.fold === fold);
    // The summary is only needed while the fields are out of sight. Drawn fields stay in the page
    // when the fold is closed and are merely hidden, so closing it does not remove their elements.
    const on = isOpen ? '' : whatIsOn(form, offered.filter((field) => field.fold === fold)); // prettier-ignore
    return html`
      <section class="fold">
        <button type="button" aria-expanded=${isOpen} @click=${() => toggle(form, fold)}>
          <b>${translateKey(fold)}</b>
          <span>${on}</span>
          <zux-icon name=${isOpen ? 'arrow-up' : 'arrow-down'} size="small" color="stable"></zux-icon>
        </button>
        ${
          fields.length
            ? html`
                <div class="fields" ?hidden=${!isOpen}>
                  ${repeat(
                    fields,
                    ({ key }) => key,
                    ({ field }, index) => renderField(form, page, field, index, false),
                  )}
                </div>
              `
            : nothing
        }
      </section>
    `;
  });
}

function toggle(form: ZuxFormDynamic, fold: string): void {
  // The delete call returns false when the fold was not open, and only then is it added. The set
  // is changed in place, which Lit does not notice, so the update has to be requested.
  if (!form.openFolds.delete(fold)) form.openFolds.add(fold);
  form.requestUpdate();
}

function whatIsOn(form: ZuxFormDynamic, fields: readonly FormQuestion[]): string {
  const words = fields.flatMap((field) => {
    const value = getFieldValue(field, form.currentData, form.suffix);
    // Settings without a value and switches that are off are left out of the line.
    if (isEmptyValue(value) || value === false) return [];
    const shown = shortly(field, value);
    // A switch that is on has no short value, so its title alone says that it is on.
    return shown ? labelled(titleOf(field), shown) : titleOf(field);
  });
  return words.join(' · ');
}

const nameOf = (entry: unknown): string[] => {
  // An entry is either a text or an object with a title. Others, null included, give an empty
  // list, which flatMap drops.
  const title = typeof entry === 'string' ? entry : (entry as { title?: unknown } | null)?.title;
  return typeof title === 'string' ? [translateStoredText(translateKey(title))] : [];
};

/** The value of a setting in a few words; empty for switches and for longer values. */
function shortly({ type, textSuffix }: FormQuestion, value: unknown): string {
  if (type === FormFieldType.date) return formatDate(dayOf(value), 'L');
  if (type === FormFieldType.datetime) return formatDate(value as string, 'L');
  // The number 15 with the unit 'min' gives '15 min'; without a unit the trim leaves '15'.
  if (typeof value === 'number') return `${value} ${unitOf(textSuffix) ?? ''}`.trim();
  // Wrapping and flattening treats one value and a list alike: 'A' gives one name, and ['A', {
  // title: 'B' }, null] gives two, joined by a comma.
  return [value].flat().flatMap(nameOf).join(', ');
}
