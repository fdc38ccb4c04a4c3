/** Asks why a step of a workflow is rejected, sent back or reassigned, and to whom it is reassigned. Closes with the answers. */
import { html } from 'lit';
import { customElement, property, query, state } from 'lit/decorators.js';
import { loadElement } from '@design-system/element-registry';
import '@design-system/foundation/components/zux-button';
import { FormFieldType } from '@helpers/field-types';
import { translateKey } from '@helpers/texts';
import { dismissTopModal, leaveModal } from '@design-system/foundation/overlays/presenters';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { css } from '@design-system/foundation/theme/css';
import { ZuxElement } from '@design-system/foundation/zux-element';
import '@design-system/widgets/overlays/zux-modal';
import { userPicker } from '@models/shared/pickers';
import type { FormPage } from '../engine/form-options';
import type { ZuxFormDynamic } from '../engine/zux-form-dynamic';
import type { WorkflowMove } from './workflow-footer';

// Loaded through the registry, because an import would make a circle: the form imports what opens this dialog.
void loadElement('zux-form-dynamic');

/**
 * Wraps a form of one page in a modal. The answers are read from the form only on confirmation;
 * cancelling or closing leaves the modal without passing any.
 */
@customElement('zux-form-workflow-dialog')
export class ZuxFormWorkflowDialog extends ZuxElement {
  static override styles = [
    baseStyles,
    css`
      :host {
        display: block;
        height: 100%;
      }
    `,
  ];

  @property() heading = '';
  @property({ type: Boolean }) asksForUser = false;
  /** What the form begins with. */
  @property({ attribute: false }) move: WorkflowMove & Record<string, unknown> = {};
  @query('zux-form-dynamic') private form!: ZuxFormDynamic;
  /**
   * Enables the confirm button. It starts from the kind of question and then follows the validity
   * that the form reports.
   */
  @state() private isComplete = false;

  /**
   * Not reactive, so replacing it later would not render the form again.
   */
  private slides: FormPage[] = [];

  /**
   * Builds the fields once, so asksForUser has to be set before the dialog loads.
   */
  protected override componentWillLoad(): void {
    const user = { ...userPicker, name: 'assignedUser', title: 'REASSIGNTO', required: true };
    const comments = { name: 'comments', type: FormFieldType.textarea, title: 'COMMENTS' };
    this.slides = [{ items: this.asksForUser ? [user, comments] : [comments] }];
    // Comments are not required, so a dialog that asks only for them can be confirmed at once.
    // With a user to choose, the button waits until the form reports that it is valid.
    this.isComplete = !this.asksForUser;
  }

  protected override render() {
    return html`
      <zux-modal heading=${this.heading} has-footer @closed=${() => leaveModal(this)}>
        <zux-form-dynamic
          .slides=${this.slides}
          .data=${this.move}
          .showRecap=${false}
          focusForm
          @formValidityChanged=${(event: CustomEvent<boolean>) => (this.isComplete = event.detail)}
        ></zux-form-dynamic>
        <div>
          <zux-button @click=${() => leaveModal(this)}>${translateKey('CANCEL')}</zux-button>
          <zux-button color="app-color" ?disabled=${!this.isComplete} @click=${this.confirm}>${this.heading}</zux-button>
        </div>
      </zux-modal>
    `;
  }

  private readonly confirm = async (): Promise<void> => {
    // Only these two answers are handed back, although the move that fills the form may carry
    // other keys. The form is read before the modal is dismissed, and if reading fails the dialog
    // stays open.
    const { comments, assignedUser } = (await this.form.getData()) as WorkflowMove;
    await dismissTopModal({ comments, assignedUser } satisfies WorkflowMove, this);
  };
}
