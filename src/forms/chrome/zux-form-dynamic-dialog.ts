/** A form in a dialog, for elements that need more answers. It closes with the record, or with nothing when it is left. */
import { html, nothing } from 'lit';
import { customElement, property, query, state } from 'lit/decorators.js';
import { loadElement } from '@design-system/element-registry';
import '@design-system/foundation/components/zux-button';
import type { FormSession } from '@helpers/conditions/session-placeholders';
import { translateKey } from '@helpers/texts';
import { dismissTopModal, leaveModal } from '@design-system/foundation/overlays/presenters';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { css } from '@design-system/foundation/theme/css';
import { ZuxElement } from '@design-system/foundation/zux-element';
import '@design-system/widgets/overlays/zux-modal';
import type { FormData, FormPage } from '../engine/form-options';
import type { ZuxFormDynamic } from '../engine/zux-form-dynamic';

// Loaded through the registry, because an import would make a circle: the form imports what opens this dialog.
void loadElement('zux-form-dynamic');

/**
 * Passes its properties on to the inner form and has three ways out: close leaves without handing
 * over a record itself, save closes with the record once the form is valid, and handOver closes
 * with whatever has been filled in so far.
 */
@customElement('zux-form-dynamic-dialog')
export class ZuxFormDynamicDialog extends ZuxElement {
  static override styles = [
    baseStyles,
    css`
      :host {
        display: block;
        height: 100%;
      }
    `,
  ];

  @property({ attribute: false }) slides: FormPage[] = [];
  /** The record that the form shows. The form writes into this very object. */
  @property({ attribute: false }) data: FormData = {};
  /** The session of the form that opens the dialog. */
  @property({ attribute: false }) session?: FormSession;
  @property() suffix = '';
  /**
   * When empty, the element's own title is the heading.
   */
  @property() header = '';
  @property({ type: Boolean }) showTabs = false;
  @property({ type: Boolean }) showRecap = false;
  @property({ type: Boolean }) hideToolbar = false;
  /**
   * Besides locking the form, this removes the footer with its buttons and makes handOver do
   * nothing.
   */
  @property({ type: Boolean }) forceReadonly = false;
  /**
   * Looked up in the rendered content, so save and handOver can only use it after the first
   * render.
   */
  @query('zux-form-dynamic') private form!: ZuxFormDynamic;
  /**
   * Starts as false, which keeps the save button disabled until the form reports with
   * formValidityChanged that it is valid.
   */
  @state() private isComplete = false;

  protected override render() {
    return html`
      <zux-modal heading=${this.header || this.title} ?has-footer=${!this.forceReadonly} @closed=${this.close}>
        <zux-form-dynamic
          .slides=${this.slides}
          .data=${this.data}
          .session=${this.session}
          .suffix=${this.suffix}
          .showTabs=${this.showTabs}
          .showRecap=${this.showRecap}
          .hideToolbar=${this.hideToolbar}
          .forceReadonly=${this.forceReadonly}
          focusForm
          @formValidityChanged=${(event: CustomEvent<boolean>) => (this.isComplete = event.detail)}
        ></zux-form-dynamic>
        ${
          this.forceReadonly
            ? nothing
            : html`
                <div>
                  <zux-button @click=${this.close}>${translateKey('CANCEL')}</zux-button>
                  <zux-button color="app-color" ?disabled=${!this.isComplete} @click=${this.save}>
                    ${translateKey('ZUVEXASAVE')}
                  </zux-button>
                </div>
              `
        }
      </zux-modal>
    `;
  }

  /**
   * An arrow function, as it is handed over as a listener and still needs this dialog as "this".
   */
  private readonly close = (): Promise<void> => leaveModal(this);

  private readonly save = async (): Promise<void> => {
    // The validity is read after getData has finished, not before. If the form is not valid then,
    // the dialog stays open and the answers remain in it.
    const data = await this.form.getData();
    if (this.form.validity) await dismissTopModal(data, this);
  };

  /**
   * Closes the dialog with the answers as they stand, without asking for them through getData as
   * save does. A read-only or unchanged form returns early and leaves the dialog open. If the form
   * is not valid, the record goes along with the mark "unfinished", by which the opener can tell
   * it from a saved one.
   */
  async handOver(): Promise<void> {
    if (this.forceReadonly || !(await this.form.isDirty())) return;
    const { currentData, validity } = this.form;
    await dismissTopModal(currentData, this, validity ? undefined : 'unfinished');
  }
}
