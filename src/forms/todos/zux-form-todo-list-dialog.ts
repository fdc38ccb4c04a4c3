/** The sheet in which one task is written on the phone: a frame around its editor, whose `saveTask` and `cancelTask` it has. */
import { html } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-icon';
import { translateKey } from '@design-system/foundation/helpers/texts';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { css } from '@design-system/foundation/theme/css';
import { ZuxElement } from '@design-system/foundation/zux-element';
import { todoDialogStyles } from './dialog.styles';
import type { TodoTaskEntry } from './todo-tasks';
import './zux-form-todo-list-task';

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

  @property({ attribute: false }) value: TodoTaskEntry = {};
  @property() header = '';
  @property() saveBtnText = '';
  @property() placeholder = '';
  @property({ attribute: false }) locations?: { _id: string }[] | null;

  protected override render() {
    return html`
      <header>
        <zux-button
          shape="circular"
          fill="transparent"
          color="ink"
          aria-label=${translateKey('CLOSE')}
          @click=${() => this.emit('cancelTask', this.value)}
        >
          <zux-icon name="close"></zux-icon>
        </zux-button>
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
