/** The key goes into a field, which decides what it means. */
export function isTyping(event: KeyboardEvent): boolean {
  const [target] = event.composedPath();
  return target instanceof HTMLElement && (target.isContentEditable || target.matches('input, textarea, select'));
}

/** Puts the caret behind the last character of an editable element and gives it the focus. */
export function focusContentEditableEnd(element: HTMLElement | null | undefined): void {
  if (!element?.isContentEditable) return;
  element.focus();
  if (!element.textContent) return;
  const range = document.createRange();
  range.selectNodeContents(element.lastElementChild ?? element);
  range.collapse(false);
  const selection = getSelection();
  selection?.removeAllRanges();
  selection?.addRange(range);
}
