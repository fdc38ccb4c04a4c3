/** Everything that was done at one step of a workflow. */
import { html, nothing } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import { formatDate } from '@helpers/dates';
import { translateStoredText, userDisplayName } from '@helpers/text';
import { translateKey } from '@helpers/texts';
import { dialogHeading } from '@design-system/foundation/overlays/dialog-heading';
import { dialogStyles } from '@design-system/foundation/overlays/dialog.styles';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { css } from '@design-system/foundation/theme/css';
import { ZuxElement } from '@design-system/foundation/zux-element';
import '@design-system/widgets/zux-avatar';
import type { AvatarUser } from '@design-system/widgets/zux-avatar';
import '@design-system/widgets/zux-tag';
import type { WorkflowHistoryEntry } from './workflow-steps';

/**
 * Colour names for the tag, by the state of the deciding entry. A state that is not listed, such
 * as `sentback`, falls back to the colour for an active or inactive step.
 */
const COLORS: Record<string, string> = { completed: 'app-color', rejected: 'danger', booked: 'info' };

/**
 * Holds no logic for choosing entries: whoever opens the dialog assigns the properties, and
 * rendering only turns them into a tag and a list of people.
 */
@customElement('zux-workflow-state-dialog')
export class ZuxWorkflowStateDialogComponent extends ZuxElement {
  static override styles = [
    baseStyles,
    dialogStyles,
    css`
      :host {
        background: var(--surface);
      }
      .content {
        flex: 1;
        padding: var(--spacing-24);
        overflow-y: auto;
      }
      section {
        margin-top: var(--spacing-16);
      }
      h3 {
        margin: 0 0 var(--spacing-04);
        font-size: var(--font-size-14);
      }
      .who {
        display: flex;
        align-items: center;
        gap: var(--spacing-08);
        color: var(--ink-soft);
      }
    `,
  ];

  @property() heading = '';
  /** The entry that decides which state is shown. */
  @property({ attribute: false }) history?: WorkflowHistoryEntry | null;
  /**
   * Shown in the order given, without sorting. Entries without a user are skipped.
   */
  @property({ attribute: false }) histories?: WorkflowHistoryEntry[] | null;
  @property() status?: string;
  @property({ type: Boolean }) isActive = false;
  /**
   * Shown last, and only while the step is active. That section is drawn from an empty entry, so
   * it has a name and picture but no title, date or comment.
   */
  @property({ attribute: false }) owner?: AvatarUser | null;

  protected override render() {
    const { history, isActive, owner } = this;
    // The entry's state goes before `isActive`: a rejected entry gives `danger` even on an active
    // step, while an active step without an entry gives `info`.
    const color = COLORS[history?.state ?? ''] ?? (isActive ? 'info' : 'stable');
    return html`
      <header>${dialogHeading(this, this.heading)}</header>
      <div class="content">
        <zux-tag color=${color}>${this.stateText()}</zux-tag>
        ${(this.histories ?? []).map((entry) => (entry.user ? renderEntry(entry, entry.user) : nothing))}
        ${isActive && owner ? renderEntry({}, owner) : nothing}
      </div>
    `;
  }

  private stateText(): string {
    const { status, isActive, history } = this;
    // Checked before the history, so a booked workflow's active step reads as in progress even if
    // an entry with another state was passed in.
    if (status === 'booked' && isActive) return translateKey('INPROGRESS');
    // The state doubles as a text key once in capitals, so `completed` looks up `COMPLETED`. A new
    // state therefore needs a text under that key.
    return translateKey(history?.state?.toUpperCase() ?? (isActive ? 'INPROGRESS' : 'NOTSTARTED'));
  }
}

/**
 * The user is a separate argument because the caller has already checked that there is one, and
 * because the current owner has no entry to take it from.
 */
const renderEntry = ({ stepTitle, date, comments }: WorkflowHistoryEntry, user: AvatarUser) => html`
  <section>
    ${
      stepTitle
        ? html`
            <h3 dir="auto">${translateStoredText(stepTitle)}</h3>
          `
        : nothing
    }
    <div class="who">
      <zux-avatar size="small" aria-hidden="true" .user=${user}></zux-avatar>
      ${userDisplayName(user)} ${date ? `- ${formatDate(date, 'L LT')}` : nothing}
    </div>
    ${
      comments
        ? html`
            <p dir="auto">${comments}</p>
          `
        : nothing
    }
  </section>
`;
