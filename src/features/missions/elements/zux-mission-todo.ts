/** The text of a to-do, and its tasks below. Previews use it with a campaign, which has the same `todo`. */
import { html, nothing } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import { lateElement } from '@design-system/cards/late-element';
import { isEmptyValue } from '@helpers/objects';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { css } from '@design-system/foundation/theme/css';
import { type Raising, ZuxElement } from '@design-system/foundation/zux-element';
import type { FormPage } from '@forms/engine/form-options';
import type { TodoTaskEntry } from '@forms/todos/todo-tasks';
import '@forms/todos/zux-form-todo-single';

/** The fields of the to-do that are shown here, because the card around its tasks does not show them. */
const OWN = ['description', 'videosSrc', 'documents'];

/** @fires update the whole list, and the index of the task that has changed */
@customElement('zux-mission-todo')
export class ZuxMissionTodoComponent extends ZuxElement {
  static override styles = [
    baseStyles,
    css`
      zux-form-dynamic {
        display: block;
        margin-block-end: var(--spacing-16);
      }
    `,
  ];

  @property({ attribute: false }) mission?: { ownerRef?: string | null; todo?: Record<string, unknown> } | null;
  /** The forms for a to-do and for one of its tasks. */
  @property({ attribute: false }) slidesTodo?: FormPage[] | null;
  @property({ attribute: false }) slidesTodoTask?: FormPage[] | null;
  @property({ type: Boolean }) readonly = false;
  @property({ type: Boolean }) isPreview = false;

  protected override render() {
    const { mission, slidesTodoTask, readonly, isPreview } = this;
    const values = mission?.todo?.['values'] as TodoTaskEntry[] | undefined;
    return html`
      ${this.renderAbout()}
      <zux-form-todo-single
        .values=${values}
        .ownerRef=${mission?.ownerRef}
        .slidesTodoTask=${slidesTodoTask}
        .readonly=${readonly}
        .isPreview=${isPreview}
      ></zux-form-todo-single>
    `;
  }

  private renderAbout() {
    const todo = this.mission?.todo ?? {};
    const items = (this.slidesTodo ?? []).flatMap((page) => page.items);
    const told = items.filter(({ name }) => OWN.includes(name) && !isEmptyValue(todo[name]));
    if (!told.length) return nothing;
    return lateElement('zux-form-dynamic', {
      slides: [{ items: told }],
      data: todo,
      forceReadonly: true,
      scrollable: false,
      animated: false,
      showRecap: false,
      showTabs: false,
    });
  }
}

declare global {
  interface HTMLElementTagNameMap {
    'zux-mission-todo': Raising<
      ZuxMissionTodoComponent,
      {
        update?: { values: TodoTaskEntry[]; index: number };
      }
    >;
  }
}
