/** Shows the next dates of a schedule, in a dialog of their own. */
import { html, nothing } from 'lit';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-icon';
import { isWebHost } from '@helpers/device';
import { closestElement } from '@helpers/dom';
import { isEmptyValue } from '@helpers/objects';
import type { RecurrenceValue } from '@helpers/recurrence';
import { translateKey } from '@helpers/texts';
import { dismissTopModal, presentModal } from '@design-system/foundation/overlays/presenters';
import '@design-system/widgets/zux-tooltip';
import type { FormQuestion } from '../engine/form-options';
import type { ZuxFormDynamic } from '../engine/zux-form-dynamic';

export function renderRightSide(form: ZuxFormDynamic, field: FormQuestion) {
  const state = form.answers.stateOf(field);
  const value = form.answers.valueOf(field) as RecurrenceValue | null;
  // A read-only field without a schedule has nothing to preview, whereas an editable one keeps its
  // button, disabled, until there is a value.
  if (!state?.visible || (state.readonly && isEmptyValue(value))) return nothing;
  // Only an explicit false blocks the preview; a validity that is still open does not, as long as
  // there is a value.
  const isGood = state.validity !== false && !isEmptyValue(value);
  // The handler passes the element instead of the event, because currentTarget is null again once
  // the event has been dispatched, and showPreview waits before it uses the button.
  const button = html`
    <zux-button
      size="small"
      fill="transparent"
      color="app-color"
      animated
      ?disabled=${!isGood}
      @click=${(event: Event) => value && showPreview(event.currentTarget as HTMLElement, value)}
    >
      <zux-icon slot="start" name="eye" size="small"></zux-icon>
      ${translateKey('PREVIEW')}
    </zux-button>
  `;
  // The tooltip is only wrapped around a button that can be used; a disabled one stands alone.
  return html`
    <div class="right-side">
      ${
        isGood
          ? html`
              <zux-tooltip placement="top" hoverable .content=${translateKey('PREVIEWSCHEDULEDPUBLICATION')}>
                ${button}
              </zux-tooltip>
            `
          : button
      }
    </div>
  `;
}

async function showPreview(button: HTMLElement, value: RecurrenceValue): Promise<void> {
  // Waited for before the element is created, so that its class can be defined by the time the
  // value is set.
  await import('../dates/zux-form-recurrence-preview');
  const preview = Object.assign(document.createElement('zux-form-recurrence-preview'), { value });
  preview.addEventListener('close', () => void dismissTopModal(undefined, preview));
  // As wide as the dialog with the schedule, if there is one.
  const width = isWebHost(button) ? closestElement<HTMLElement>(button, '.modal-wrapper')?.offsetWidth : undefined;
  // Without a web host or a surrounding dialog the width is undefined and the last argument
  // becomes true. Inside a dialog 600 pixels wide, the preview gets a width of 600 and the
  // argument is false.
  await presentModal(preview, { width }, null, 'slideXEnterAnimation', 'slideXLeaveAnimation', !width);
}
