/** A task with all that is known of it. It closes with what the user wants done. */
import { html, nothing } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import '../../foundation/components/zux-button';
import { translateKey } from '@helpers/texts';
import { dismissTopModal } from '../../foundation/overlays/presenters';
import { baseStyles } from '../../foundation/theme/base-styles';
import { css } from '../../foundation/theme/css';
import { ZuxElement } from '../../foundation/zux-element';
import '../../widgets/lists/zux-avatars';
import '../../widgets/overlays/zux-modal';
import { lateElement } from '../late-element';
import {
  type MemoListType,
  type MemoRecord,
  confirmDeletion,
  isAssignee,
  isCreator,
  memoStyles,
  renderDoneBy,
  renderDueDate,
} from './memo';

/**
 * What the dialog hands to its opener. For 'update' the new state already stands in the task
 * itself; the other answers only ask the opener to act.
 */
export interface MemoAnswer {
  action: 'edit' | 'delete' | 'update' | 'users';
}

/**
 * Every way out goes through dismissTopModal. The buttons close it with a MemoAnswer, which
 * zux-memo-list turns into an event; closing the frame gives no answer, and then nothing happens.
 */
@customElement('zux-memo-list-dialog')
export class ZuxMemoListDialogComponent extends ZuxElement {
  /**
   * memoStyles brings the look of `.due` and `.done-by` that the list shares; the rules after it
   * add the line above `.done-by`.
   */
  static override styles = [
    baseStyles,
    memoStyles,
    css`
      :host {
        display: block;
        height: 100%;
        color: var(--ink);
        background: var(--surface);
      }
      .content {
        display: grid;
        gap: var(--spacing-16);
        align-content: start;
        height: 100%;
        padding: var(--spacing-24);
        overflow: auto;
      }
      h3 {
        margin: 0;
        font-size: var(--font-size-24);
        font-weight: var(--font-weight-900);
        line-height: 1.3;
        overflow-wrap: anywhere;
      }
      .done {
        color: var(--ink-soft);
        text-decoration: line-through;
      }
      p {
        margin: 0;
        white-space: pre-wrap;
        overflow-wrap: anywhere;
      }
      .people {
        all: unset;
        cursor: pointer;
      }
      .people:focus-visible {
        outline: 2px solid var(--accent);
        border-radius: var(--border-radius-08);
      }
      .done-by {
        padding-top: var(--spacing-16);
        border-top: var(--border-width-01) solid var(--line);
      }
      zux-photo-view {
        overflow: clip;
        border-radius: var(--border-radius-08);
      }
      .actions {
        display: flex;
        flex-wrap: wrap;
        gap: var(--spacing-08);
      }
    `,
  ];

  /**
   * The same object that the list holds and not a copy, so a change made here is seen there.
   */
  @property({ attribute: false }) memo?: MemoRecord;
  /**
   * Passed on to renderDueDate, which never marks a date as late in a closed list.
   */
  @property() type: MemoListType = 'open';

  protected override render() {
    const { memo, type } = this;
    if (!memo) return nothing;
    const { title = '', description, imageData, imageEdit, users = [], done } = memo;
    // `imageEdit` may be null, so both names can be undefined from here on.
    const { drawings, annotations } = imageEdit ?? {};
    // The photo view gets the picture, the drawings and the annotations separately, while the list
    // shows one address made by pictureOfMemo. Annotations that are null or missing become an
    // empty list.
    return html`
      <zux-modal heading=${translateKey('ZUVEXATASK')} @closed=${() => dismissTopModal(undefined, this)}>
        <div class="content">
          <h3 class=${done ? 'done' : ''}>${title}</h3>
          ${renderDueDate(memo, type)}
          ${
            description
              ? html`
                  <p>${description}</p>
                `
              : nothing
          }
          ${
            imageData
              ? lateElement('zux-photo-view', {
                  preview: true,
                  src: imageData,
                  alt: title,
                  drawings,
                  annotations: annotations ?? [],
                })
              : nothing
          }
          ${
            users.length
              ? html`
                  <button class="people" type="button" @click=${() => this.answer('users')}>
                    <zux-avatars size="small" layout="list" .users=${users}></zux-avatars>
                  </button>
                `
              : nothing
          }
          ${this.renderActions(memo)} ${renderDoneBy(memo)}
        </div>
      </zux-modal>
    `;
  }

  /**
   * Two rights, checked apart: an assignee may complete or reopen, the creator may edit and
   * delete. Somebody who is both sees three buttons.
   */
  private renderActions(memo: MemoRecord) {
    // `text` is a key for translateKey and not the words on the button.
    const button = (text: string, color: string, run: () => unknown) => html`
      <zux-button color=${color} @click=${run}>${translateKey(text)}</zux-button>
    `;
    return html`
      <div class="actions">
        ${isAssignee(memo) ? button(memo.done ? 'REOPEN' : 'COMPLETE', 'app-color', () => this.turn(memo)) : nothing}
        ${
          isCreator(memo)
            ? html`
                ${button('ZUVEXAEDIT', 'light', () => this.answer('edit'))} ${button('DELETE', 'light', () => this.delete())}
              `
            : nothing
        }
      </div>
    `;
  }

  private turn(memo: MemoRecord): Promise<void> {
    // Must happen before the dialog closes, because the answer carries only the action and the
    // opener reads `done` from the shared task. A task without `done` becomes true.
    memo.done = !memo.done;
    return this.answer('update');
  }

  private async delete(): Promise<void> {
    // A refusal or a closed question leaves the dialog open with the task unchanged.
    if (await confirmDeletion()) await this.answer('delete');
  }

  private answer(action: MemoAnswer['action']): Promise<void> {
    // `satisfies` lets the compiler check the answer against MemoAnswer, the type that the opener
    // expects.
    return dismissTopModal({ action } satisfies MemoAnswer, this);
  }
}
