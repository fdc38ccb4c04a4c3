/** The steps of a workflow: which are done and by whom, and which one is next. Pressing a step shows all about it. */
import { html, nothing } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import '@design-system/foundation/components/zux-icon';
import { formatDate } from '@helpers/dates';
import { translateStoredText, userDisplayName } from '@helpers/text';
import { presentModal } from '@design-system/foundation/overlays/presenters';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { css } from '@design-system/foundation/theme/css';
import { ZuxElement } from '@design-system/foundation/zux-element';
import '@design-system/widgets/zux-avatar';
import type { AvatarUser } from '@design-system/widgets/zux-avatar';
import type { WorkflowStep } from '@models/form-definition/definition';
import { type ShownStep, type WorkflowHistoryEntry, type WorkflowState, shownSteps } from './workflow-steps';
import './zux-workflow-state-dialog';

/** Steps that were sent back are not listed here, because they are not done. */
const VERDICTS: Partial<Record<string, { icon: string; color: string; mark: string }>> = {
  completed: { icon: 'check', color: 'success', mark: '✓' },
  rejected: { icon: 'cross', color: 'danger', mark: '✕' },
};

/**
 * `shownSteps` works out which steps appear, which is active and which entries and parts belong to
 * each. This class draws the result as one button per step and passes the same data to the dialog
 * when a button is pressed.
 */
@customElement('zux-workflow-state')
export class ZuxWorkflowStateComponent extends ZuxElement {
  /**
   * `all: unset` also resets `box-sizing`, so it has to be set again after it; otherwise the
   * padding would be added to the full width and the button would overflow.
   */
  static override styles = [
    baseStyles,
    css`
      :host {
        display: grid;
        gap: var(--spacing-08);
      }
      button {
        all: unset;
        box-sizing: border-box;
        display: block;
        width: 100%;
        padding: var(--spacing-12-deprecated);
        border-radius: var(--border-radius-08);
        background: var(--sunken);
        color: var(--ink-soft);
        cursor: pointer;
      }
      .shown {
        background: var(--surface);
        box-shadow: var(--card-shadow);
      }
      .active {
        box-shadow: 0 0 0 2px var(--app-color);
      }
      .title {
        display: flex;
        align-items: center;
        gap: var(--spacing-08);
        color: var(--ink);
        font-weight: var(--font-weight-700);
      }
      .title span,
      .who {
        overflow: hidden;
        text-overflow: ellipsis;
        white-space: nowrap;
      }
      .who {
        display: flex;
        align-items: center;
        gap: var(--spacing-08);
        margin-top: var(--spacing-04);
      }
      .parts {
        margin: var(--spacing-08) 0 0 var(--spacing-16);
      }
    `,
  ];

  @property({ attribute: false }) steps?: WorkflowStep[] | null;
  @property({ attribute: false }) history?: WorkflowHistoryEntry[] | null;
  @property({ attribute: false }) state?: WorkflowState | null;
  @property() status?: string;
  /**
   * Used for the active step only, where it takes precedence over the user of the latest entry.
   * The dialog receives it too.
   */
  @property({ attribute: false }) owner?: AvatarUser | null;

  protected override render() {
    const { steps, history, state, status } = this;
    // Of the status, only whether it is `finished` matters for choosing the steps; the full value
    // is needed again in the dialog.
    return shownSteps(steps, history, state, status === 'finished').map((step) => this.renderStep(step));
  }

  /**
   * A part's mark comes from its own latest entry, and the arrow for an active part appears only
   * when that entry gives no verdict. The parts lie inside the step's button, so pressing one
   * opens the whole step.
   */
  private renderStep(shown: ShownStep) {
    const { step, isActive, histories, parts } = shown;
    // Relies on the entries being ordered with the newest last. For an empty list this is
    // undefined, and date and comment are then left out.
    const latest = histories.at(-1);
    // After the step was passed on, its owner is somebody else than the latest entry says.
    const user = (isActive && this.owner) || latest?.user;
    // An active step gets no verdict, even if an earlier pass left a `completed` entry: a step
    // that was done and is now open again must not show a check.
    const verdict = isActive ? undefined : VERDICTS[latest?.state ?? ''];
    // Steps that are neither active nor decided keep the sunken look, which includes those that
    // were sent back.
    return html`
      <button class="${isActive || verdict ? 'shown' : ''} ${isActive ? 'active' : ''}" @click=${() => this.open(shown)}>
        <div class="title">
          ${
            verdict
              ? html`
                  <zux-icon size="small" name=${verdict.icon} color=${verdict.color}></zux-icon>
                `
              : nothing
          }
          <span dir="auto">${translateStoredText(step.title ?? '')}</span>
        </div>
        ${
          user
            ? html`
                <div class="who">
                  <zux-avatar size="extra-small" aria-hidden="true" .user=${user}></zux-avatar>
                  ${userDisplayName(user)} ${latest?.date ? formatDate(latest.date, 'L LT') : nothing}
                </div>
              `
            : nothing
        }
        ${
          latest?.comments
            ? html`
                <div dir="auto">${latest.comments}</div>
              `
            : nothing
        }
        ${parts.map(
          (part) => html`
            <div class="parts">
              ${VERDICTS[part.histories.at(-1)?.state ?? '']?.mark ?? (part.isActive ? '→' : '·')}
              ${translateStoredText(part.step.title ?? '')}
            </div>
          `,
        )}
      </button>
    `;
  }

  /**
   * The button's click passes the very object that was drawn, so the dialog and the strip agree on
   * whether the step is active.
   */
  private open({ step, isActive, histories, parts }: ShownStep): void {
    const dialog = document.createElement('zux-workflow-state-dialog');
    // The step's own entries come first, then those of each part in turn, without sorting by date.
    // With one entry of its own and parts holding two and none, the list has three, and the last
    // entry of the first part decides the state shown.
    const all = [...histories, ...parts.flatMap((part) => part.histories)];
    const { status, owner } = this;
    Object.assign(dialog, {
      heading: translateStoredText(step.title ?? ''),
      // A step that is under way again, or in one of its branches, is not completed.
      history: isActive ? undefined : all.at(-1),
      histories: all,
      status,
      isActive,
      owner,
    });
    // The properties are assigned before this call, so the dialog has its data when it is
    // presented. Nothing waits for it to close, because no result is used.
    void presentModal(dialog, { cssClass: 'small' });
  }
}
