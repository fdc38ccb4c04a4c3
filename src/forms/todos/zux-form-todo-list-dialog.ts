/**
 * The sheet in which a task is written on the phone. It contains the editor of the task, whose events `saveTask` and
 * `cancelTask` reach the list.
 */
import { html } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import { closeButton } from '@design-system/foundation/overlays/dialog-heading';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { css } from '@design-system/foundation/theme/css';
import { ZuxElement } from '@design-system/foundation/zux-element';
import { todoDialogStyles } from './dialog.styles';
import type { TodoTaskEntry } from './todo-tasks';
import './zux-form-todo-list-task';

/**
 * Keeps the latest state of the task in `value`, which the editor reports with each `dataChanged`.
 * Saving is left to the editor, whose `saveTask` isn't handled here.
 */
@customElement('zux-form-todo-list-dialog')
export class ZuxFormTodoListDialogComponent extends ZuxElement {
  static override styles = [
    baseStyles,
    todoDialogStyles,
    css`
      header {
        display: flex;
        align-items: center;
        gap: var(--spacing-08);
        padding: 0 var(--spacing-08);
      }
      h2 {
        margin: 0;
        font-size: var(--font-size-18);
        font-weight: var(--font-weight-900);
      }
      zux-form-todo-list-task {
        flex: 1;
        min-height: 0;
      }
    `,
  ];

  /**
   * Replaced by a new object with each change, so the task that was first handed in isn't altered.
   */
  @property({ attribute: false }) value: TodoTaskEntry = {};
  @property() header = '';
  /**
   * If this is empty, the editor shows its general text for saving.
   */
  @property() saveBtnText = '';
  @property() placeholder = '';
  /**
   * Passed on to the editor, which offers to assign the task only if there is exactly one.
   */
  @property({ attribute: false }) locations?: { _id: string }[] | null;

  /**
   * The close button sends `cancelTask` from here, because the editor has a cancel button of its
   * own only on the web. It carries the task as edited so far.
   */
  protected override render() {
    return html`
      <header>
        ${closeButton(() => this.emit('cancelTask', this.value))}
        <h2>${this.header}</h2>
      </header>
      <zux-form-todo-list-task
        isTaskEdited
        placeholder=${this.placeholder}
        .value=${this.value}
        .saveBtnText=${this.saveBtnText}
        .locations=${this.locations}
        @dataChanged=${({ detail }: CustomEvent<TodoTaskEntry>) => (this.value = detail)}
      ></zux-form-todo-list-task>
    `;
  }
}
