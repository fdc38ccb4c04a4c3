/** Lets the user choose one option from a short list beside a button, without loading a whole picker. */
import type { LocalChoice } from './local-picker';
import { showPicker } from './show-picker';
import './zux-form-autocomplete-dialog';
import type { ZuxFormAutocompleteDialog } from './zux-form-autocomplete-dialog';

/** Answers the id of the option, or undefined when the list was closed without a choice. */
export async function pickFrom(anchor: HTMLElement, values: readonly LocalChoice[], value: unknown): Promise<unknown> {
  const dialog = document.createElement('zux-form-autocomplete-dialog') as ZuxFormAutocompleteDialog;
  const options = { isLocal: true, idOnly: true, hideHeader: true, forceHideSearch: true, disableSingleDeselection: true };
  Object.assign(dialog, { ...options, values, value });
  let chosen: unknown;
  dialog.addEventListener('updateSelection', (event) => (chosen = (event as CustomEvent).detail));
  return (await showPicker(dialog, anchor)) ?? chosen;
}
