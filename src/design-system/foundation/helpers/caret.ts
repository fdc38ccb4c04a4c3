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
