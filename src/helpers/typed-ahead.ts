/**
 * Keeps what somebody types while a dialog with a search field opens, and puts it into that field as soon as it has the focus: fast typing would
 * lose its first letters. Answers the function that ends this when the dialog has closed.
 */
export function keepTyped(): () => void {
  let typed = '';
  const keep = (event: KeyboardEvent): void => {
    const { key, ctrlKey, metaKey } = event;
    if (key.length !== 1 || ctrlKey || metaKey) return;
    event.preventDefault();
    typed += key;
  };
  const handOver = (event: FocusEvent): void => {
    const [field] = event.composedPath();
    if (!(field instanceof HTMLInputElement)) return;
    end();
    if (!typed) return;
    field.setRangeText(typed, field.value.length, field.value.length, 'end');
    field.dispatchEvent(new InputEvent('input', { data: typed, inputType: 'insertText', bubbles: true, composed: true }));
  };
  const end = (): void => {
    document.removeEventListener('keydown', keep, true);
    document.removeEventListener('focusin', handOver, true);
  };
  document.addEventListener('keydown', keep, true);
  document.addEventListener('focusin', handOver, true);
  return end;
}
