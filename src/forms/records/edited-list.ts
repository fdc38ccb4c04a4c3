/** Shared by fields whose answer is a list and whose entries are edited in a small form of their own. */
import { html } from 'lit';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-icon-button';
import '@design-system/foundation/components/zux-icon';
import type { FormSession } from '@helpers/conditions/session-placeholders';
import { modalAnimationName } from '@helpers/modal-animation';
import { deepCopy } from '@helpers/objects';
import { translateKey } from '@helpers/texts';
import { openActionSheet, presentInTurn, presentModal, showConfirm } from '@design-system/foundation/overlays/presenters';
import type { FormData, FormPage } from '../engine/form-options';
import { UNFINISHED } from '../rules/unfinished-entries';

interface EntryForm {
  header: string;
  slides: FormPage[];
  /** The entry to edit. The form works on a copy of it. */
  data: object;
  suffix?: string;
  /** The session of the form to which the list belongs. */
  session?: FormSession;
  /** Only shows the entry. */
  forceReadonly?: boolean;
}

/** Answers the entry as it was saved, or undefined when the form was cancelled. */
export async function askForEntry({ data, ...form }: EntryForm): Promise<FormData | undefined> {
  await import('../chrome/zux-form-dynamic-dialog');
  const properties = { ...form, data: deepCopy(data), showTabs: false, showRecap: false, height: 'medium' };
  const animations = (['Enter', 'Leave'] as const).map((way) => modalAnimationName(way, 'X', true));
  const present = () => presentModal<FormData>('zux-form-dynamic-dialog', properties, null, animations[0], animations[1], true);
  const { data: answers, role } = await presentInTurn(present);
  if (!answers) return undefined;
  const { [UNFINISHED]: _, ...entry } = answers;
  return role === 'unfinished' ? { ...entry, [UNFINISHED]: true } : entry;
}

/** The button of an entry. It opens a menu to edit or remove the entry. */
export const entryMenu = (label: string, edit: () => unknown, remove: () => unknown) => html`
  <zux-icon-button
    icon="more"
    icon-size="small"
    class="more"
    size="small"
    aria-label=${`${translateKey('MORE')} ${label}`}
    aria-haspopup="menu"
    @click=${(event: Event) => {
      const buttons = [
        { type: 'edit', icon: 'edit', text: translateKey('ZUVEXAEDIT'), handler: edit },
        { type: 'delete', icon: 'delete', text: translateKey('DELETE'), cssClass: 'danger', handler: remove },
      ];
      void openActionSheet(buttons, undefined, {}, event.currentTarget as Element, event);
    }}
  ></zux-icon-button>
`;

export const confirmRemoval = async (question: string): Promise<boolean> =>
  (await showConfirm(translateKey('DELETE'), [translateKey('CANCEL'), translateKey('ZUVEXAOK')], question, 'danger')) === true;

export const addButton = (text: string, add: () => unknown, disabled = false) => html`
  <zux-button class="newtask" color="stable-light-to-light-10" size="medium" ?disabled=${disabled} @click=${add}>
    <zux-icon slot="start" name="plus" size="small" color="app-color"></zux-icon>
    ${text}
  </zux-button>
`;
