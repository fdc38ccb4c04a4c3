/** Shows the next dates of a schedule. The list slides over the dialog in which the schedule is edited. */
import { html, nothing } from 'lit';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-icon';
import { closestElement } from '@helpers/dom';
import { isEmptyValue } from '@helpers/objects';
import type { RecurrenceValue } from '@helpers/recurrence';
import { translateKey } from '@helpers/texts';
import { animationsDisabled } from '@helpers/timelines';
import { dismissTopModal, presentModal } from '@design-system/foundation/overlays/presenters';
import '@design-system/widgets/zux-tooltip';
import type { ZuxFormRecurrencePreview } from '../dates/zux-form-recurrence-preview';
import type { FormQuestion } from '../engine/form-options';
import type { ZuxFormDynamic } from '../engine/zux-form-dynamic';

const SLIDE = 300;
const ASIDE = 'translateX(100%)';

export function renderRightSide(form: ZuxFormDynamic, field: FormQuestion) {
  const state = form.answers.stateOf(field);
  const value = form.answers.valueOf(field) as RecurrenceValue | null;
  if (!state?.visible || (state.readonly && isEmptyValue(value))) return nothing;
  const isGood = state.validity !== false && !isEmptyValue(value);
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
  await import('../dates/zux-form-recurrence-preview');
  const wrapper = closestElement<HTMLElement>(button, '.modal-wrapper');
  if (wrapper) return slideIn(wrapper, value);
  const preview = Object.assign(document.createElement('zux-form-recurrence-preview'), { value });
  preview.addEventListener('close', () => void dismissTopModal(undefined, preview));
  await presentModal(preview);
}

/** Slides the list in. When it is closed, it stays hidden in the dialog for the next time. */
async function slideIn(wrapper: HTMLElement, value: RecurrenceValue): Promise<void> {
  const shown = wrapper.querySelector<HTMLElement>(':scope > .modal-view') ?? (wrapper.firstElementChild as HTMLElement);
  const known = wrapper.querySelector<ZuxFormRecurrencePreview>(':scope > zux-form-recurrence-preview');
  const preview = known ?? document.createElement('zux-form-recurrence-preview');
  Object.assign(preview, { value, hidden: false });
  if (!known) {
    Object.assign(preview.style, { position: 'absolute', inset: '0' });
    wrapper.append(preview);
    preview.addEventListener('close', async () => {
      await slide(preview, ['none', ASIDE]);
      preview.hidden = true;
      shown.style.visibility = '';
    });
  }
  // The form is only made invisible, because the height of the dialog depends on it.
  shown.style.visibility = 'hidden';
  await slide(preview, [ASIDE, 'none']);
}

const slide = (element: HTMLElement, transform: string[]): Promise<unknown> =>
  element.animate({ transform }, { duration: animationsDisabled() ? 0 : SLIDE, easing: 'ease-out', fill: 'forwards' }).finished;
