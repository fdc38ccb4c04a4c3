/** Ready-made texts for notes on a picture. */
import { escapeMarkup } from '@helpers/escape-markup';
import { translateKey } from '@helpers/texts';
import { setMembers } from './overlay';
import { presentModal } from './presenters';

/** Above the photo editor, which in turn lies above the dialogs of a page. */
const OVERLAY_ID = 22001;
const READY_TEXTS = ['NOTEWELLDONE', 'NOTEREFILL', 'NOTETIDYUP', 'NOTEWRONGPLACE', 'NOTEPRICEMISSING', 'NOTECHECKDATE'];

/** Tooltips hold markup, all other elements plain text. */
type TextElement = HTMLElement & { getEditedText?(): Promise<string> };

/** Lets the user choose ready-made texts. Resolves with the text of the element, followed by the chosen ones. */
export async function openAutocompleteDialog(isWeb: boolean, element: TextElement, values: string[] = []): Promise<string> {
  const dialog = document.createElement('zux-form-autocomplete-dialog');
  setMembers(dialog, {
    multiple: true,
    isLocal: true,
    isLoading: false,
    showHeaderWeb: true,
    values: values.length ? values : READY_TEXTS.map((key) => translateKey(key)),
  });
  dialog.style.width = '100%';
  const motion = isWeb ? 'fade' : 'slideY';
  const outcome = await presentModal<string[]>(
    dialog,
    { overlayId: OVERLAY_ID, ...(isWeb ? { width: 350, height: 'small' } : { half: true }) },
    `hidden-overflow ${isWeb ? 'abs-center' : ''}`,
    `${motion}EnterAnimation`,
    `${motion}LeaveAnimation`,
    true,
  );
  const markup = await element.getEditedText?.();
  const chosen = outcome?.data ?? [];
  const texts = markup === undefined ? [element.innerText.trim(), ...chosen] : [markup, ...chosen.map(escapeMarkup)];
  return texts.filter(Boolean).join(' ');
}
