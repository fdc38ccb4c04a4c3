/** Shows the question and the answer from which a to-do or a task was made. */
import { html, nothing } from 'lit';
import { lateElement } from '@design-system/cards/late-element';
import '@design-system/foundation/components/zux-icon';
import { translateKey } from '@helpers/texts';
import { css } from '@design-system/foundation/theme/css';
import type { FormPage } from '../engine/form-options';
import type { TodoTaskEntry } from './todo-tasks';

export type LinkedAnswer = Pick<TodoTaskEntry, 'field' | 'fieldValue' | 'fieldExtra'>;

/**
 * `renderLinked` returns a template without styles, so a component that renders it in its shadow
 * root has to include these in its own.
 */
export const linkedStyles = css`
  .linked > span {
    display: flex;
    align-items: center;
    gap: var(--spacing-04);
    color: var(--ink-soft);
    font-size: var(--font-size-14);
  }
`;

/** A small form that can only be read. */
export const renderForm = (slides: FormPage[], data: object) =>
  lateElement(
    'zux-form-dynamic',
    {
      slides,
      data,
      suffix: '.value',
      forceReadonly: true,
      scrollable: false,
      animated: false,
      showRecap: false,
      showTabs: false,
    },
    { listeners: { formValidityChanged: (event) => event.stopPropagation() } },
  );

export function renderLinked({ field, fieldValue, fieldExtra }: LinkedAnswer) {
  // The name is the key under which the form finds the answer, so without it there is nothing to
  // show.
  if (!field?.name) return nothing;
  // Leaves the condition out of a copy, since the form below holds just this one answer. The
  // task's own field object is not changed.
  const { condition: _, ...shown } = field as typeof field & { condition?: unknown };
  // With the name 'floor', the value 'wet' and the extra { note: 'x' } this is { floor: { value:
  // 'wet', note: 'x' } }, which fits the '.value' suffix in `renderForm`. The extra is spread
  // last, so a `value` in it would win.
  const data = { [field.name]: { value: fieldValue, ...fieldExtra } };
  return html`
    <div class="linked">
      <span>
        <zux-icon name="link" size="small"></zux-icon>
        ${translateKey('LINKEDTO')}
      </span>
      ${renderForm([{ title: translateKey('GENERAL'), items: [shown] } as FormPage], data)}
    </div>
  `;
}
