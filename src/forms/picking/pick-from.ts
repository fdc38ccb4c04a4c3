/** Lets the user choose one entry of a short list beside a button, where a whole picker would weigh too much. */
import type { LocalChoice } from './local-picker';
import { showPicker } from './show-picker';
import './zux-form-autocomplete-dialog';
import type { ZuxFormAutocompleteDialog } from './zux-form-autocomplete-dialog';

/** The id of the entry; nothing when the list was left. */
export async function pickFrom(anchor: HTMLElement, values: readonly LocalChoice[], value: unknown): Promise<unknown> {
  const dialog = document.createElement('zux-form-autocomplete-dialog') as ZuxFormAutocompleteDialog;
  const options = { isLocal: true, idOnly: true, hideHeader: true, forceHideSearch: true, disableSingleDeselection: true };
  Object.assign(dialog, { ...options, values, value });
  let chosen: unknown;
  dialog.addEventListener('updateSelection', (event) => (chosen = (event as CustomEvent).detail));
  return (await showPicker(dialog, anchor)) ?? chosen;
}
